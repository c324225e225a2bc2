/*
 * Turns JSON records into the typed definitions that the rules share. A record is first reduced to
 * its canonical text and looked up in a store that lives as long as the program; a new text is
 * parsed field by field, and nested abilities, tokens and given cards go through the same store.
 * Card facts such as colors, triggers and hiring are worked out last, once everything they read is
 * in place. Definitions point into their records, so an outermost record is copied and kept, while
 * nested ones use the memory of the record around them.
 */
#include "core/catalogue/card_def.h"

#include <algorithm>
#include <deque>
#include <memory>
#include <unordered_map>

#include "base/digest.h"
#include "base/json.h"
#include "base/text.h"
#include "core/catalogue/rule_tables.h"

namespace qm {

namespace {

// Gives each text a number for as long as the program runs.
class Texts {
 public:
  // Numbers are handed out in order of first request, so they hold within one run only; what is
  // stored or sent has to be the text.
  uint32_t id(std::string_view text) {
    const auto found = _ids.find(text);
    if (found != _ids.end()) return found->second;
    const uint32_t id = static_cast<uint32_t>(_texts.size());
    _texts.emplace_back(text);
    // The key must be a view of the stored string: the argument's memory may be gone after the
    // call.
    _ids.emplace(_texts.back(), id);
    return id;
  }
  // A number that was never handed out gives the empty text of entry 0.
  const std::string& text(uint32_t id) const { return _texts[id < _texts.size() ? id : 0]; }

 private:
  // Adding at the end of a deque moves no element. In a vector, growth would move short strings
  // together with their characters and leave the views dangling.
  std::deque<std::string> _texts = {""};  // a deque: the index holds views of the texts
  // Must agree with the first entry of _texts: the empty text is number 0, which is also the
  // default of name_id and of an ability's id.
  std::unordered_map<std::string_view, uint32_t> _ids = {{std::string_view(), 0}};
};

// Everything that was ever interned. It is never destroyed: definitions outlive every match and every static object.
struct Store {
  std::unordered_map<std::string, CardRef> cards;  // by canonical text
  std::unordered_map<std::string, AbilityRef> abilities;
  // Two separate series: the same number stands for one text among keys and for another among
  // names.
  Texts keys, names;
};
Store& store() {
  // Made on the first call, so static objects elsewhere may intern cards while the program is
  // still starting.
  static Store* everything = new Store;
  return *everything;
}

// Declared ahead because the two kinds nest in each other: an ability may hold a token card, which
// has abilities of its own.
AbilityRef intern_kept_ability(const Json& record);
CardRef intern_kept_card(const Json& record);

// Reading fields. Peers may send any number; it is limited far above what the rules use, so that sums cannot overflow.

int number(const Json& record, std::string_view key, int fallback = 0) {
  // The limit is applied in 64 bits, before the narrowing to int: 5'000'000'000 becomes 1'000'000
  // instead of wrapping around.
  return static_cast<int>(std::clamp<int64_t>(get_int(record, key, fallback), -1'000'000, 1'000'000));
}

template <class Word>
Word word(const Json& record, std::string_view key, Word fallback) {
  const Json* value = find(record, key);
  return value && value->is_string() ? word_of(value->get_ref<const std::string&>(), fallback) : fallback;
}

std::vector<Keyword> read_keywords(const Json& record, std::string_view key) {
  std::vector<Keyword> keywords;
  // Entries that are not text are dropped, while an unknown word stays in the list as
  // Keyword::none.
  for (const Json& entry : get_list(record, key))
    if (entry.is_string()) keywords.push_back(word_of(entry.get_ref<const std::string&>(), Keyword::none));
  return keywords;
}

Duration read_duration(const Json& record) {
  const std::string text = get_text(record, "duration");
  if (text == "turn" || text == "this_turn") return Duration::turn;
  return text == "permanent" ? Duration::permanent : Duration::none;
}

Price read_price(const Json& record, std::string_view field) {
  Price price;
  const Json* value = find(record, field);
  // An empty object counts as no price, so `present` stays false.
  if (!value || !value->is_object() || value->empty()) return price;
  price.present = true;
  // Example: {"green": 2, "green_or_blue": 1, "any": 1} gives fixed green 2, one hybrid of 1 point
  // and any 1, a total of 4. Keys that fit none of the three forms add nothing.
  for (const auto& [key, points] : value->items()) {
    const int count = number(*value, key);
    const EssenceKind kind = word_of(key, EssenceKind::none);
    if (is_color(kind)) price.fixed[static_cast<size_t>(kind)] += count;
    if (kind == EssenceKind::any) price.any += count;
    if (const auto pair = hybrid_colors(key)) price.hybrids.push_back({pair->first, pair->second, count});
  }
  return price;
}

Limit read_limit(const Json& record) {
  Limit limit;
  const std::string mode = get_text(record, "mode", "unlimited");
  // Returns before the period is read, so an unlimited ability is never per_turn.
  if (mode == "unlimited") return limit;
  // Every other word than "once" counts as `times`. {"mode": "times", "count": 2, "period":
  // "turn"} allows two uses in each turn; with "once" a count in the record is ignored.
  limit.mode = mode == "once" ? Limit::Mode::once : Limit::Mode::times;
  limit.count = limit.mode == Limit::Mode::once ? 1 : number(record, "count", 1);
  limit.per_turn = get_text(record, "period") == "turn";
  return limit;
}

std::vector<ConditionValue> read_condition(const Json& record) {
  std::vector<ConditionValue> conditions;
  for (const auto& [key, value] : get_record(record, "condition").items()) {
    const auto& texts = Vocabulary<Condition>::TEXTS;
    const auto found = std::find(texts.begin(), texts.end(), key);
    if (found == texts.end()) continue;  // an unknown condition always holds
    // A value that is not a number, such as true, asks for 1.
    const int needed = value.is_number() ? number(get_record(record, "condition"), key) : 1;
    // The position in TEXTS is taken as the enum value, so the table must keep the order of
    // Condition.
    conditions.push_back({static_cast<Condition>(found - texts.begin()), needed});
  }
  return conditions;
}

std::vector<AbilityRef> read_abilities(const Json& record, std::string_view key) {
  std::vector<AbilityRef> abilities;
  for (const Json& entry : get_list(record, key))
    if (entry.is_object()) abilities.push_back(intern_kept_ability(entry));
  return abilities;
}

// The record must already be one that is kept for good: `raw` and all nested definitions point
// into it.
Ability read_ability(const Json& record) {
  Ability ability;
  ability.raw = &record;
  ability.trigger = word(record, "trigger", Trigger::none);
  ability.effect = word(record, "effect", Effect::none);
  // Only a missing target takes the default of the effect; one that is present but unknown becomes
  // Aim::none.
  ability.target = find(record, "target") ? word(record, "target", Aim::none) : default_aim(ability.effect);
  ability.amount = number(record, "amount");
  ability.cap = number(record, "cap", -1);
  ability.threshold = number(record, "threshold");
  ability.mode = word(record, "mode", ability.effect == Effect::consume_bonus ? UseMode::consumed : UseMode::always);
  ability.scope =
      word(record, "scope", ability.effect == Effect::reactivate_module ? ModuleScope::unit : ModuleScope::none);
  ability.duration = read_duration(record);
  ability.stat = word(record, "stat", Stat::none);
  ability.lane = word(record, "lane", LaneMove::none);
  ability.keyword = word(record, "keyword", Keyword::none);
  ability.counter = word(record, "counter", Counter::none);
  ability.essence = word(record, "essence", EssenceKind::none);
  ability.from = word(record, "from", EssenceKind::none);
  ability.to = word(record, "to", EssenceKind::none);
  // Kept apart from the limit itself, because a missing limit also reads as unlimited, whereas
  // essence_limit() then needs to fall back to once per turn.
  ability.has_limit = find(record, "limit") != nullptr;
  ability.limit = read_limit(get_record(record, "limit"));
  ability.price = read_price(record, "price");
  ability.condition = read_condition(record);
  ability.effects = read_abilities(record, "effects");
  if (const Json* granted = find(record, "ability"); granted && granted->is_object())
    ability.granted = intern_kept_ability(*granted);
  if (const Json* token = find(record, "token"); token && token->is_object()) ability.token = intern_kept_card(*token);
  ability.card = get_text(record, "card");
  if (const Json* given = find(record, "def"); given && given->is_object()) ability.given = intern_kept_card(*given);
  return ability;
}

// Evolutions

// What an evolution's effect gives for good goes into the route; everything else runs once, when it is bought.
void add_effect(Route& route, AbilityRef effect) {
  const Json& record = *effect->raw;
  const bool on_self = effect->target == Aim::self;
  // Keywords that are states are not gained for good: even on the unit itself they end up in
  // `once`.
  const bool is_state = contains(KEYWORD_STATES, effect->keyword);
  const auto gain = [&](AbilityRef ability) {
    // Equal abilities are one pointer, so this comparison is enough to keep an ability that two
    // effects give from being listed twice.
    if (!contains(route.abilities, ability)) route.abilities.push_back(ability);
  };
  if (effect->effect == Effect::regeneration) {
    // An amount of 2 becomes an ability that regenerates 2 at each start of turn. The record built
    // here is temporary, so it needs intern_ability, which copies it.
    gain(intern_ability({{"trigger", "on_turn_start"}, {"effect", "regenerate"}, {"amount", effect->amount}}));
  } else if (effect->effect == Effect::grant_ability && on_self) {
    // Without an ability to grant, the effect is dropped; it does not go into `once` either.
    if (effect->granted) gain(effect->granted);
  } else if (effect->effect == Effect::shield && on_self) {
    // Numbers of several effects add up: shields of 1 and 2 make a route shield of 3.
    route.shield += effect->amount;
  } else if (effect->effect == Effect::buff_attack && on_self) {
    route.attack += effect->amount;
  } else if (effect->effect == Effect::buff_health && on_self) {
    route.health += effect->amount;
  } else if (effect->effect == Effect::grant_keyword && on_self && !is_state) {
    if (!contains(route.keywords, effect->keyword)) route.keywords.push_back(effect->keyword);
  } else if (contains(DISCHARGE_TIMED, effect->effect) && !find(record, "duration")) {
    // Works on a copy because the record belongs to a shared definition. A duration that the
    // record names, whatever it is, prevents this branch and stays as written.
    Json lasting = record;
    lasting["duration"] = "permanent";
    route.once.push_back(intern_ability(lasting));
  } else {
    route.once.push_back(effect);
  }
}

// Essence colors

void add_price(const Price& price, ColorSet& colors, bool& any) {
  for (EssenceKind color : ESSENCE_COLORS)
    if (price.fixed[static_cast<size_t>(color)]) colors.add(color);
  for (const HybridPrice& hybrid : price.hybrids) {
    colors.add(hybrid.first);
    colors.add(hybrid.second);
  }
  // "any" is only flagged here, not spread over the colors; which colors it covers is left to the
  // reader of the flag.
  any = any || price.any;
}

// The colors that an effect names itself: what it gains, steals or turns into another.
void add_named(const Ability& ability, ColorSet& colors, bool& any) {
  const auto add = [&](EssenceKind kind) {
    // The kind may also be `none` or `any`, so ColorSet::add has to accept kinds that are not
    // colors.
    colors.add(kind);
    any = any || kind == EssenceKind::any;
  };
  if (ability.effect == Effect::convert_essence) {
    add(ability.from);
    add(ability.to);
  } else if (ability.effect == Effect::gain_essence || ability.effect == Effect::steal_essence) {
    add(ability.essence);
  }
}

void add_uses(const Ability& ability, ColorSet& colors, bool& any) {
  add_price(ability.price, colors, any);
  add_named(ability, colors, any);
  // Parts and granted abilities come from nested records, so there can be no cycle and the
  // recursion ends.
  for (AbilityRef part : ability.effects) add_uses(*part, colors, any);
  if (ability.granted) add_uses(*ability.granted, colors, any);
  if (!ability.token) return;
  // The token was completely read before this ability existed, so its own color facts are final
  // and need no second walk.
  colors |= ability.token->essence_colors;
  any = any || ability.token->essence_any;
}

// Playing a card reveals plain colors only: neither a choice of two nor "any", and nothing of tokens and evolutions.
ColorSet shown_colors(const Price& price, const std::vector<AbilityRef>& abilities) {
  ColorSet colors;
  bool any = false;
  // Passes on the fixed points alone. A cost of {"green": 2, "green_or_blue": 1} shows green,
  // while essence_colors gets green and blue.
  add_price({price.fixed, {}, 0, true}, colors, any);
  for (AbilityRef ability : abilities) {
    // `any` is filled only because the helpers demand it; the result is dropped.
    add_named(*ability, colors, any);
    colors |= shown_colors(ability->price, ability->effects);
    // Wrapped in a list of one so that the granted ability's named colors, price and parts are all
    // visited.
    if (ability->granted) colors |= shown_colors({}, {ability->granted});
  }
  return colors;
}

// Derived facts

bool mentions_night(const Json& value) {
  // Walks the raw record instead of the typed fields, so a mention at any depth counts, as a key
  // or as a text, also inside tokens and fields that the rules do not know.
  if (value.is_string()) return value == "on_nightfall" || value == "at_night";
  if (value.is_array()) return std::any_of(value.begin(), value.end(), mentions_night);
  if (!value.is_object()) return false;
  for (const auto& [key, member] : value.items())
    if (key == "on_nightfall" || key == "at_night" || mentions_night(member)) return true;
  return false;
}

// Looks into parts and granted abilities, but not into the abilities of a token.
bool hires(const std::vector<AbilityRef>& abilities) {
  return std::any_of(abilities.begin(), abilities.end(), [](AbilityRef ability) {
    return ability->effect == Effect::hire || hires(ability->effects) ||
           (ability->granted && hires({ability->granted}));
  });
}

bool only_draws(const CardDef& card) {
  int draws = 0;
  for (AbilityRef ability : card.abilities) {
    // Abilities with other triggers do not matter. Two draws on cast give true; a draw beside
    // another effect on cast, or nothing on cast at all, gives false.
    if (ability->trigger != Trigger::on_cast) continue;
    if (ability->effect != Effect::draw_cards) return false;
    ++draws;
  }
  return draws > 0;
}

// Runs once for each card, on fresh defaults: the facts are only added to, never reset.
void answer_questions(CardDef& card) {
  for (AbilityRef ability : card.abilities) {
    // Trigger values must stay below 32 to fit the bits; keywords beyond that are handled by
    // has_keyword through the list.
    card.triggers |= 1u << static_cast<int>(ability->trigger);
    card.has_charges |= ability->is_charge();
    card.has_essence |= ability->is_essence();
    card.has_composed |= ability->is_composed();
    card.has_passive |=
        ability->trigger == Trigger::passive || (ability->trigger == Trigger::on_edge && ability->is_composed());
    if (ability->trigger == Trigger::on_edge && ability->effect == Effect::buff_attack)
      card.edge_attack += ability->amount;
    card.replaces_module |= ability->trigger == Trigger::on_install && ability->effect == Effect::replace_module;
    if (ability->is_composed())
      for (AbilityRef part : ability->effects) card.only_revives &= part->effect == Effect::revive;
    add_uses(*ability, card.essence_colors, card.essence_any);
  }
  for (Keyword keyword : card.keywords)
    if (static_cast<unsigned>(keyword) < 32) card.keyword_bits |= 1u << static_cast<unsigned>(keyword);

  card.hires = hires(card.abilities);
  add_price(card.essence_cost, card.essence_colors, card.essence_any);
  for (const Route& route : card.evolutions) {
    // Uses the effects as written, since those that add_effect sorted into the route's lasting
    // gains are missing from `once`.
    card.hires |= hires(route.effects);
    add_price(route.cost, card.essence_colors, card.essence_any);
    for (AbilityRef effect : route.effects) add_uses(*effect, card.essence_colors, card.essence_any);
  }
  // Evolutions are left out: each route holds the colors that buying it reveals.
  card.shown_colors = shown_colors(card.essence_cost, card.abilities);
  // Limited to these two lists so that a card's name or other texts cannot count as a mention.
  card.reads_moon =
      mentions_night(get_list(*card.raw, "abilities")) || mentions_night(get_list(*card.raw, "evolutions"));
  // A spell whose record names no target reads as SpellTarget::unit and therefore does not count
  // as a pure draw spell.
  card.draws_now = card.is_spell() && card.target == SpellTarget::none_ && only_draws(card);
  card.aims_at_base = card.is_spell() &&
                      (card.target == SpellTarget::ally_unit_or_base || card.target == SpellTarget::enemy_unit_or_base);
}

Route read_route(const Json& record) {
  Route route;
  route.raw = &record;
  route.id = get_text(record, "id");
  route.name = get_text(record, "name");
  route.cost = read_price(record, "cost");
  route.effects = read_abilities(record, "effects");
  // add_effect fills the other lists of the route and must leave `effects` alone, which is being
  // walked here.
  for (AbilityRef effect : route.effects) add_effect(route, effect);
  route.shown_colors = shown_colors(route.cost, route.effects);
  return route;
}

void read_card(CardDef& card, const Json& record) {
  card.raw = &record;
  card.name = get_text(record, "name");
  card.name_id = name_id(card.name);
  card.id = get_text(record, "id");
  card.type = word(record, "type", CardType::none);
  card.faction = word(record, "faction", Faction::none);
  card.family = word(record, "family", Family::none);
  card.set = get_text(record, "set", CORE_SET);

  card.cost = number(record, "cost");
  card.attack = number(record, "attack");
  card.health = number(record, "health");
  // Siege alone is kept from going below zero; the other numbers may be negative.
  card.siege = std::max(0, number(record, "siege"));
  card.contract = number(record, "contract");
  card.deploy_cost = number(record, "deploy_cost");

  card.equipment = get_text(record, "kind") == "equipment";
  card.structure = get_bool(record, "structure");
  card.temporary = get_text(record, "duration") == "this_turn";
  card.target = word(record, "target", SpellTarget::unit);

  card.keywords = read_keywords(record, "keywords");
  card.incompatible_keywords = read_keywords(record, "incompatible_keywords");
  card.abilities = read_abilities(record, "abilities");
  card.essence_cost = read_price(record, "essence_cost");
  const Json& counters = get_record(record, "counters");
  for (const auto& [key, value] : counters.items())
    card.counters.emplace_back(word_of(key, Counter::none), number(counters, key));
  for (const Json& entry : get_list(record, "evolutions"))
    if (entry.is_object()) card.evolutions.push_back(read_route(entry));
  // Has to stay last: it reads the keywords, abilities, costs and evolutions filled in above.
  answer_questions(card);
}

// The definition that equal records share. A new one points into the record that `keep` gives, which is never deleted.
// A record inside another definition's record needs no copy.
template <class Keep>
CardRef find_or_make_card(const Json& record, Keep keep) {
  std::string text = canonical_json(record);
  auto& cards = store().cards;
  // On a hit `keep` is not called, so nothing is copied or parsed.
  if (const auto found = cards.find(text); found != cards.end()) return found->second;
  auto card = std::make_unique<CardDef>();
  // May add nested cards to this same map, so no iterator may be held across it.
  read_card(*card, keep(record));
  // Always inserts, since a nested record is smaller than the one around it and cannot have taken
  // this text. The map then holds the pointer for good.
  return cards.emplace(std::move(text), card.release()).first->second;
}
template <class Keep>
AbilityRef find_or_make_ability(const Json& record, Keep keep) {
  std::string text = canonical_json(record);
  auto& abilities = store().abilities;
  if (const auto found = abilities.find(text); found != abilities.end()) return found->second;
  auto ability = std::make_unique<Ability>(read_ability(keep(record)));
  // The same key that ability_key(record) gives, made from the text at hand.
  ability->id = ability_id(md5(text));
  return abilities.emplace(std::move(text), ability.release()).first->second;
}

const Json& same_record(const Json& record) { return record; }
const Json& lasting_copy(const Json& record) { return *new Json(restore_ints(record)); }
// Only for records inside one that is already kept; with a temporary, `raw` would dangle.
CardRef intern_kept_card(const Json& record) { return find_or_make_card(record, same_record); }
AbilityRef intern_kept_ability(const Json& record) { return find_or_make_ability(record, same_record); }

}  // namespace

int Price::total() const {
  // A hybrid counts once, although two colors can pay it.
  int sum = any;
  for (int points : fixed) sum += points;
  for (const HybridPrice& hybrid : hybrids) sum += hybrid.points;
  return sum;
}

// The first match wins. The pointer stays good because the definition never changes.
const Route* CardDef::route(std::string_view route_id) const {
  for (const Route& route : evolutions)
    if (route.id == route_id) return &route;
  return nullptr;
}

std::optional<std::pair<EssenceKind, EssenceKind>> hybrid_colors(std::string_view key) {
  constexpr std::string_view OR = "_or_";
  // For "green_or_blue" this is 5, so the second color starts at 5 + 4 = 9. "green_or_green" gives
  // nothing, as it offers no choice.
  const size_t at = key.find(OR);
  if (at == std::string_view::npos) return {};
  const EssenceKind first = word_of(key.substr(0, at), EssenceKind::none);
  const EssenceKind second = word_of(key.substr(at + OR.size()), EssenceKind::none);
  if (!is_color(first) || !is_color(second) || first == second) return {};
  return std::pair(first, second);
}

// Making definitions

CardRef intern_card(const Json& record) { return find_or_make_card(record, lasting_copy); }

CardRef no_card() {
  // An empty record interned from anywhere gives this same pointer, so comparing with no_card() is
  // reliable.
  static const CardRef nothing = intern_card(Json::object());
  return nothing;
}

CardRef card_with(CardRef card, std::string_view key, const Json& value) {
  // A copy, so the original card stays as it is. Setting a field to the value it already has leads
  // back to the same definition.
  Json record = *card->raw;
  record[std::string(key)] = value;
  return intern_card(record);
}

AbilityRef intern_ability(const Json& record) { return find_or_make_ability(record, lasting_copy); }

// Ids and texts

AbilityId ability_id(std::string_view key) { return store().keys.id(key); }
const std::string& ability_key(AbilityId id) { return store().keys.text(id); }
// Works out the key without interning the ability or giving it a number.
std::string ability_key(const Json& record) { return md5(canonical_json(record)); }
// Registers a name that is new; the empty name is always 0.
NameId name_id(std::string_view name) { return store().names.id(name); }
const std::string& name_of(NameId id) { return store().names.text(id); }

}  // namespace qm
