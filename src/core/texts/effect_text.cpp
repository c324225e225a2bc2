/*
 * Turns cards, abilities, evolution routes and prices into translated lines, each with a kind and
 * a colour category. A card's abilities go through line(), which puts the conditions in front and
 * then splits by sort: composed abilities and those on essence or counters are built here, plain
 * ones get their wording from raw_line(). The parts of a composed ability pass through outcome(),
 * which settles duration and target, and may lead back to line() when a part grants another
 * ability. Nothing is stored between calls, so the functions can be used in any order. Markup is
 * added only at the end, by bbcode().
 */
#include "core/texts/effect_text.h"

#include <algorithm>

#include "base/json.h"
#include "base/text.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "core/i18n.h"
#include "core/texts/text_colors.h"

namespace qm {

namespace {

using Kind = TextLine::Kind;
using KeyedWord = EffectText::KeyedWord;

// The words must match text_of() for the aims exactly. The aim at the unit itself is absent on
// purpose of lookup: outcome() treats it apart. An aim missing from the table is simply not named
// in the text.
constexpr KeyedWord AIM_NAMES[] = {{"enemy_base", "effect.aim_enemy_base"},
                                   {"own_base", "effect.aim_own_base"},
                                   {"opposing_unit", "effect.aim_opposing_unit"},
                                   {"opposing_lane_units", "effect.aim_opposing_lane"},
                                   {"all_units", "effect.aim_all_units"},
                                   {"ally_in_lane", "effect.aim_ally_in_lane"},
                                   {"other_allies_in_lane", "effect.aim_other_allies"},
                                   {"chosen", "effect.aim_chosen"},
                                   {"attacker", "effect.aim_attacker"},
                                   {"attacked_unit", "effect.aim_attacked"},
                                   {"all_enemy_units", "effect.aim_all_enemy"},
                                   {"own_family", "effect.aim_own_family"},
                                   {"own_faction", "effect.aim_own_faction"},
                                   {"all_own_units", "effect.aim_all_own"}};
// These words are matched against the raw target of a spell card, in kind_line().
constexpr KeyedWord TARGET_NAMES[] = {{"ally_unit", "effect.allied_unit"},
                                      {"enemy_unit", "effect.enemy_unit"},
                                      {"unit", "effect.any_unit"},
                                      {"empty_ally_slot", "effect.empty_allied_slot"},
                                      {"none", "effect.no_target"},
                                      {"ally_unit_or_base", "effect.allied_unit_or_base"},
                                      {"enemy_unit_or_base", "effect.enemy_unit_or_base"},
                                      {"enemy_lane", "effect.enemy_lane"}};
// Effects that always serve their holder's side: aimed at the holder, their text need not say so.
constexpr std::array OWN_BY_NATURE = {
    Effect::heal,      Effect::shield,         Effect::buff_attack,   Effect::buff_health,     Effect::grant_keyword,
    Effect::cleanse,   Effect::draw_cards,     Effect::reduce_damage, Effect::banner,          Effect::ritual,
    Effect::plated,    Effect::combo_attack,   Effect::gain_essence,  Effect::convert_essence, Effect::steal_essence,
    Effect::give_card, Effect::next_turn_mana, Effect::mana_crystal};

// The search is linear and the first match wins. The returned view points into the table's own
// text, so the table must outlive it.
template <class Table>
std::string_view key_in(const Table& table, std::string_view word) {  // empty when the table lacks it
  for (const auto& [known, key] : table)
    if (known == word) return key;
  return {};
}

// The translation key is built from the trigger's word without its leading "on_": "on_cast" gives
// "effect.trigger_cast". A word without that start is used whole, so each trigger needs a text
// under the matching key.
std::string trigger_name(Trigger trigger) {
  const std::string id(text_of(trigger));
  // These two never need a name of their own: resource_text asks for one before it looks at the
  // trigger, then words the counter itself.
  if (trigger == Trigger::on_counter_full || trigger == Trigger::on_counter_threshold) return id;
  return tr("effect.trigger_" + (starts_with(id, "on_") ? id.substr(3) : id));
}

// The result is empty or starts with a space, so callers append it as it is.
std::string limit_text(AbilityRef ability) {
  // Essence without a limit comes once a turn, which goes without saying unless its trigger may come more often.
  const bool may_recur = ability->trigger == Trigger::on_take_damage || ability->trigger == Trigger::on_targeted;
  // Two cases pass: a limit that was written down, and essence whose trigger may come several
  // times in a turn. Essence on any other trigger without a written limit stays silent.
  if (!ability->has_limit && !(ability->is_essence() && may_recur)) return {};
  // Essence can get here with has_limit false, when the plain limit field says nothing, so it has
  // to ask essence_limit() instead.
  const Limit limit = ability->is_essence() ? ability->essence_limit() : ability->limit;
  if (limit.mode == Limit::Mode::once) return " " + tr(limit.per_turn ? "effect.limit_once_turn" : "effect.limit_once");
  if (limit.mode == Limit::Mode::times)
    return " " + tr(limit.per_turn ? "effect.limit_n_times_turn" : "effect.limit_n_times", limit.count);
  // What is left is a limit that is neither once nor a number of times, which is stated outright.
  return " " + tr("effect.limit_each_time");
}

// Like the limit, this is empty or starts with a space. A free ability has an empty price text and
// so gets no note.
std::string price_note(AbilityRef ability) {
  const std::string price = EffectText::price_text(ability->price);
  return price.empty() ? price : " " + tr("effect.pays_s", price);
}

// A standing bonus lasts as long as its ability, whatever the other parts' duration.
std::string outcomes(const std::vector<AbilityRef>& parts, Duration duration, Trigger trigger = Trigger::none) {
  // The duration handed on is only a default: outcome() applies it to parts that have none of
  // their own. No parts give an empty text.
  std::vector<std::string> texts;
  for (AbilityRef part : parts)
    texts.push_back(EffectText::outcome(part, CardDB::is_standing(trigger, *part) ? Duration::permanent : duration));
  return join(texts, "; ");
}

// The use mode is consulted only if the limit gave no text. An ability limited to once a turn
// therefore does not also say that it works once.
std::string composed_text(AbilityRef ability) {
  std::string limit = limit_text(ability);
  if (limit.empty() && ability->mode != UseMode::none && ability->mode != UseMode::always)
    limit = " " + tr("effect.limit_once");
  // The order is fixed: trigger, results, limit, price. Parts without their own duration last for
  // the turn, unless outcomes() finds them to be standing bonuses.
  return trigger_name(ability->trigger) + ": " + outcomes(ability->effects, Duration::turn, ability->trigger) + limit +
         price_note(ability);
}

// Serves abilities that gain essence, gain counters or fire from counters. The order of the tests
// matters: essence leaves first, then counter gains, and what remains is taken to be triggered by
// a counter.
std::string resource_text(AbilityRef ability) {
  const std::string limit = limit_text(ability);
  // Essence and counters answer enemy spells alone, other abilities answer attacks too.
  const std::string when = ability->trigger == Trigger::on_targeted ? tr("effect.trigger_targeted_by_spell")
                                                                    : trigger_name(ability->trigger);
  // Essence leaves before the counter is looked up, and its text shows no price.
  if (ability->is_essence())
    return tr("effect.s_gain_n_s_essence", when, ability->amount, EffectText::essence_name(ability->essence)) + limit;
  const std::string counter = EffectText::counter_name(ability->counter);
  if (ability->effect == Effect::gain_counter)
    return tr("effect.s_n_s_counter", when, ability->amount, counter) + limit + price_note(ability);
  // Without the threshold trigger the ability is described as firing when the counter is full, and
  // the threshold is not shown.
  const std::string head = ability->trigger == Trigger::on_counter_threshold
                               ? tr("effect.at_n_s", ability->threshold, counter)
                               : tr("effect.when_s_full", counter);
  // As in composed_text, results without a duration of their own read as lasting for the turn.
  return head + ": " + outcomes(ability->effects, Duration::turn) + limit + price_note(ability);
}

// The short form changes only the conditions on kills and on health; the others read the same in
// both.
std::string condition_text(const ConditionValue& entry, bool short_form) {
  switch (entry.condition) {
    case Condition::killed_unit: return tr("effect.killed_unit_turn");
    case Condition::survived_turns:
      // Exactly 1 has its own text without a number; 0 would take the one for several turns.
      return entry.value == 1 ? tr("effect.after_surviving_1_turn") : tr("effect.after_surviving_n_turns", entry.value);
    case Condition::min_kills: return tr(short_form ? "effect.n_kills" : "effect.with_n_kills", entry.value);
    case Condition::hp_at_most: return tr(short_form ? "effect.n_hp_or_less" : "effect.with_n_hp_or_less", entry.value);
    case Condition::in_edge_slot: return tr("effect.on_an_edge_slot");
    case Condition::first_hit_this_turn: return tr("effect.first_hit_each_turn");
    case Condition::family_allies: return tr("effect.with_n_family_allies", entry.value);
    case Condition::faction_allies: return tr("effect.with_n_faction_allies", entry.value);
    case Condition::flanked_by_allies: return tr("effect.formation");
    case Condition::at_night: return tr("effect.at_night");
    case Condition::mana_left: return tr("effect.tide_n", entry.value);
    // A condition without a wording adds nothing, so it disappears from the prefix without a
    // trace.
    default: return {};
  }
}

// The phrase of a part, without its target. Parts without their own phrase read like a plain ability.
std::string part_text(const Ability& part) {
  const int amount = part.amount, cap = part.cap >= 0 ? part.cap : amount;
  switch (part.effect) {
    // The token's name is shown here, where the plain phrase only counts tokens. Without a token
    // an empty name is looked up instead of following a null.
    case Effect::summon:
      return tr(amount == 1 ? "effect.summons_n_s" : "effect.summons_n_s_tokens", amount,
                I18n::card_name(part.token ? part.token->name : ""));
    // The trigger already stands in front of the whole ability, so this text and those of ritual
    // and plated name no moment. The plain phrases would choose one by the part's own trigger.
    case Effect::proliferate:
      return amount <= 1 ? tr("effect.grows_poison_burn") : tr("effect.grows_poison_burn_n", amount);
    case Effect::ritual: return tr("effect.n_atk_max_n", amount, cap);
    case Effect::plated: return tr("effect.n_shield_max_n", amount, cap);
    case Effect::buff_health:
      // The plain phrase for health has no place for a duration, so it is added here, and only for
      // exactly one turn. This relies on outcome() having filled in the default duration first.
      return EffectText::raw_line(part).text +
             (part.duration == Duration::turn ? " " + tr("battle.turn") : std::string());
    case Effect::gain_essence: return tr("effect.gain_n_s_essence", amount, EffectText::essence_name(part.essence));
    case Effect::convert_essence:
      // Only when both sides are open are the colours dropped; if one side is fixed, both are
      // named.
      if (part.from == EssenceKind::any && part.to == EssenceKind::any) return tr("effect.convert_n_essence", amount);
      return tr("effect.convert_n_s_essence_into_s", amount, EffectText::essence_name(part.from),
                EffectText::essence_name(part.to));
    case Effect::steal_essence:
      return tr("effect.take_n_s_essence_from_rival", amount, EffectText::essence_name(part.essence));
    case Effect::combo_attack: return tr("effect.combo_n_atk_turn", amount);
    case Effect::give_card: return tr("effect.gives_n_s", amount, I18n::card_name(part.card));
    case Effect::next_turn_mana: return tr("effect.n_mana_next_turn", amount);
    case Effect::gain_counter: return tr("effect.gain_n_s_counter", amount, EffectText::counter_name(part.counter));
    default: return EffectText::raw_line(part).text;
  }
}

// Shared by cards and evolutions, so that keywords look alike in both.
void add_keywords(TextLines& lines, const std::vector<Keyword>& keywords) {
  for (Keyword keyword : keywords) lines.push_back({EffectText::keyword_name(keyword), Kind::ability, "keyword"});
}

}  // namespace

// ----- Cards

TextLines EffectText::lines_for(CardRef card) {
  // An objective shows its own card text and nothing else; abilities or keywords in its record are
  // not listed.
  if (card->raw && get_bool(*card->raw, "objective")) return {{I18n::card_text(*card->raw), Kind::ability, "neutral"}};
  TextLines lines;
  if (card->type == CardType::character) {
    std::vector<int> lives;
    // The lives are read from the raw record, which must be present for a character. An entry that
    // is not a number counts as 0 but keeps its place: "x" and -5 give two lives of 0, and the
    // count still says two.
    for (const Json& life : get_list(*card->raw, "lives")) {
      const double health = life.is_number() ? life.get<double>() : 0;  // any record may come from a peer
      // The clamp comes before the cast because turning a double outside the range of int into an
      // int is undefined.
      lives.push_back(static_cast<int>(std::clamp(health, 0.0, double{Characters::MAX_LIFE_HP})));
    }
    lines.push_back({tr("effect.character_lives_s", Characters::lives_count_text(static_cast<int>(lives.size())),
                        Characters::lives_text(lives)),
                     Kind::ability, "health"});
  }
  // The order on the card is abilities, keywords, structure, contract, siege. A contract or siege
  // of 0 means that the card has none.
  for (AbilityRef ability : card->abilities) lines.push_back(line(ability));
  add_keywords(lines, card->keywords);
  if (card->structure) lines.push_back({tr("effect.structure_line"), Kind::ability, "neutral"});
  if (card->contract > 0) lines.push_back({tr("effect.contract_n", card->contract), Kind::ability, "neutral"});
  if (card->siege > 0) lines.push_back({tr("effect.siege_n", card->siege), Kind::ability, "keyword"});
  return lines;
}

TextLines EffectText::lines_for(const std::vector<AbilityRef>& abilities) {
  TextLines lines;
  for (AbilityRef ability : abilities) lines.push_back(line(ability));
  return lines;
}

// Conditions go in front whatever the sort of ability. The composed test comes first, then
// essence, then charge, and only what is left is worded by raw_line(). The raw record must be set,
// as the category helper reads it without a test.
TextLine EffectText::line(AbilityRef ability) {
  const std::string prefix = condition_prefix(ability);
  const auto category = [](const Ability& effect) {
    // Without an amount an effect counts as one that gains.
    return TextColors::category_of_effect(text_of(effect.effect), effect.raw->contains("amount") ? effect.amount : 1);
  };
  // A composed ability takes its colour from its first part, so the order of the parts decides it.
  // With no parts it is neutral.
  if (ability->is_composed())
    return {prefix + composed_text(ability), Kind::ability,
            ability->effects.empty() ? "neutral" : category(*ability->effects[0])};
  if (ability->is_essence()) return {prefix + resource_text(ability), Kind::buff, category(*ability)};
  if (ability->is_charge()) return {prefix + resource_text(ability), Kind::ability, category(*ability)};
  TextLine plain = raw_line(*ability);
  plain.text = prefix + plain.text;
  // The edge trigger settles the category as it settles the wording, without regard to the effect.
  // Where the effect is none, the raw word is used, since the enum value no longer tells which
  // word was written.
  if (ability->trigger == Trigger::on_edge)
    plain.category = "attack";
  else if (ability->effect == Effect::none)
    plain.category = TextColors::category_of_effect(get_text(*ability->raw, "effect"));
  else
    plain.category = category(*ability);
  return plain;
}

// The outer loop runs over CONDITIONS, so the texts follow that order and not the record's: two
// cards with the same conditions read alike. No separator is added between them, so each text has
// to bring its own.
std::string EffectText::condition_prefix(AbilityRef ability, bool short_form) {
  std::string prefix;
  for (Condition condition : CONDITIONS)
    for (const ConditionValue& entry : ability->condition)
      if (entry.condition == condition) prefix += condition_text(entry, short_form);
  return prefix;
}

// The duration is a default for parts that state none: the turn for abilities, permanent for
// routes.
std::string EffectText::outcome(AbilityRef part, Duration duration) {
  // Leaves before the target is looked at, so regeneration never names one.
  if (part->effect == Effect::regeneration) return tr("effect.regeneration_n", part->amount);
  const std::string_view aim = key_in(AIM_NAMES, text_of(part->target));
  if (part->effect == Effect::grant_ability) {
    // The text names who gets the ability only if that is not the unit itself.
    const std::string granted = part->granted ? line(part->granted).text : std::string();
    // No target is added for the unit itself, which has no entry in the table, nor for a chosen
    // one.
    return aim.empty() || part->target == Aim::chosen ? granted : granted + " (" + tr(aim) + ")";
  }
  // Drawing aimed at the enemy base means that the rival draws, which a target in brackets after
  // the usual text would not make clear.
  if (part->effect == Effect::draw_cards && part->target == Aim::enemy_base)
    return tr("effect.rival_draws_n", part->amount);
  // A copy is changed, so the shared ability keeps its own duration. The default must be set
  // before part_text runs: for_turn treats a missing duration as this turn, and a lasting bonus
  // from a route would be described wrongly.
  Ability timed = *part;
  if (timed.duration == Duration::none && contains(DISCHARGE_TIMED, timed.effect)) timed.duration = duration;
  const std::string phrase = part_text(timed);
  // Healing aimed at the holder stands alone, while burn aimed at the holder says so, since a
  // reader would expect it to hit a foe.
  if (part->target == Aim::self)
    return contains(OWN_BY_NATURE, part->effect) ? phrase : phrase + " (" + tr("effect.aim_self") + ")";
  return aim.empty() ? phrase : phrase + " (" + tr(aim) + ")";
}

// The kind's value is the index, so the words must stay in the order of the enum, and a new kind
// needs its word here.
std::string_view EffectText::text_of_kind(Kind kind) {
  constexpr std::string_view TEXTS[] = {"ability", "buff", "debuff", "shield", "status"};
  return TEXTS[static_cast<size_t>(kind)];
}

// Text is escaped before the colour markup goes around it, so only the markup added here takes
// effect. No line break follows the last line.
std::string EffectText::bbcode(const TextLines& lines) {
  std::vector<std::string> marked;
  for (const TextLine& line : lines) marked.push_back(TextColors::rules_line(line.category, escape_markup(line.text)));
  return join(marked, "\n");
}

Color EffectText::color_of(Kind kind) { return TextColors::color(TextColors::category_of_kind(text_of_kind(kind))); }

// Being an objective is tested before the type, because such a card has a type as well and would
// otherwise be named by it.
std::string EffectText::kind_line(CardRef card) {
  if (card->raw && get_bool(*card->raw, "objective")) return tr("effect.objective");
  switch (card->type) {
    case CardType::character: return tr("effect.character_card");
    case CardType::reprisal: return tr("effect.reprisal_card");
    case CardType::unit: return tr("effect.unit_atk_n_hp_n", card->attack, card->health);
    case CardType::tactical_module:
      // The temporary flag wins over a permanent mark in the raw record.
      if (card->temporary) return tr("effect.temporary_module");
      return tr(get_bool(*card->raw, "permanent") ? "effect.permanent_module" : "effect.tactical_module");
    case CardType::spell: {
      // There are two fallbacks: a card without a target is read as "unit", which the table knows,
      // while a word that the table lacks ends in the general text for a unit.
      const std::string_view key = key_in(TARGET_NAMES, get_text(*card->raw, "target", "unit"));
      return tr("effect.spell_s", tr(key.empty() ? "common.unit" : key));
    }
    default: return {};
  }
}

// ----- Evolutions

TextLines EffectText::evolution_lines(const Route& taken) {
  // The heading comes first, then keywords before abilities, the reverse of the order on cards.
  TextLines lines = {{tr("effect.evolved_s", I18n::card_name(taken.name)), Kind::ability, "buff"}};
  add_keywords(lines, taken.keywords);
  for (AbilityRef ability : taken.abilities) lines.push_back(line(ability));
  return lines;
}

// An evolution stays, so bonuses without a duration of their own are worded as lasting.
std::string EffectText::route_effects_text(const Route& route) { return outcomes(route.effects, Duration::permanent); }

std::string EffectText::route_text(const Route& route) {
  return tr("effect.route_s_s_s", I18n::card_name(route.name), price_text(route.cost), route_effects_text(route));
}

// ----- Names

std::string EffectText::keyword_name(std::string_view keyword) {
  const std::string_view key = key_in(KEYWORD_NAMES, keyword);
  return tr(key.empty() ? keyword : key);
}

// Siege is tested by its word first, ahead of the lookup among the keywords. An unknown word gives
// an empty help text.
std::string EffectText::keyword_help(std::string_view keyword) {
  if (keyword == SIEGE.first) return tr("effect.siege_help");
  const Keyword known = known_word(keyword, Keyword::none);
  // The table has no row for none, so a keyword's row is its value less one: value 1 reads row 0.
  // The rows must keep the order of the enum.
  return known == Keyword::none ? std::string() : tr(KEYWORD_TABLE[static_cast<size_t>(known) - 1].help_key);
}

// A hybrid is split first and each half named by the same function. A single known word becomes a
// key under "essence."; an unknown one is looked up as it stands.
std::string EffectText::essence_name(std::string_view color) {
  if (const auto either = hybrid_colors(color))
    return tr("essence.s_or_s", essence_name(either->first), essence_name(either->second));
  const bool known = known_word(color, EssenceKind::none) != EssenceKind::none;
  return tr(known ? "essence." + std::string(color) : std::string(color));
}

// Only real colours have a plural, so "any" always takes the plain name. For a colour, each number
// except 1 takes the plural, 0 included.
std::string EffectText::essence_name(EssenceKind color, int points) {
  if (points == 1 || !is_color(color)) return essence_name(text_of(color));
  return tr("effect.several_" + std::string(text_of(color)));
}

std::string EffectText::counter_name(Counter counter) {
  if (counter == Counter::charge) return tr("counter.charge");
  if (counter == Counter::evolution) return tr("counter.evolution");
  // The qm:: is needed: inside this class the bare name means this very function, which would call
  // itself without end.
  return qm::counter_name(counter);
}

// Fixed colours come first, then hybrids, then the part payable with any colour. Parts of 0 are
// left out, so a free price gives an empty text, which price_note relies on. For example, 2 of one
// colour and 1 of any give two pieces joined by a plus sign.
std::string EffectText::price_text(const Price& price) {
  std::vector<std::string> pieces;
  const auto add = [&](int points, const std::string& name) {
    if (points > 0) pieces.push_back(std::to_string(points) + " " + name);
  };
  for (EssenceKind color : ESSENCE_COLORS) {
    // The array is indexed by the colour's enum value, not by its place in ESSENCE_COLORS.
    const int points = price.fixed[static_cast<size_t>(color)];
    add(points, essence_name(color, points));
  }
  // Both halves get the hybrid's number of points, so they agree in singular or plural.
  for (const auto& [first, second, points] : price.hybrids)
    add(points, tr("essence.s_or_s", essence_name(first, points), essence_name(second, points)));
  add(price.any, essence_name(EssenceKind::any));
  return join(pieces, " + ");
}

// ----- Fatigue

CardRef FatigueCard::card_def(int amount) {
  // The card is written as a record and normalized, so it has the same form as other cards. Its
  // effect word is the one that phrase_of picks out by name after its switch. The amount appears
  // twice and has to agree: 3 gives the icon "-3" and an ability with amount 3.
  return intern_card(CardDB::normalize_card(
      Json{{"id", "fatigue"},
           {"name", "Fatigue"},
           {"art_name", "Dread Visage"},
           {"cost", 0},
           {"faction", "neutral"},
           {"type", "spell"},
           {"attack", 0},
           {"health", 0},
           {"integrated_module", ""},
           {"keywords", Json::array()},
           {"target", "none"},
           {"icon_text", "-" + std::to_string(amount)},
           {"icon_color", "#b3262d"},
           {"abilities", Json::array({{{"trigger", "on_cast"}, {"effect", "fatigue"}, {"amount", amount}}})}}));
}

}  // namespace qm
