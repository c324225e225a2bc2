// The phrases of plain effects, long for rules text and short for modules.

#include "base/json.h"
#include "base/text.h"
#include "core/battle/battle_state.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/text_colors.h"

namespace qm {

namespace {

using Kind = TextLine::Kind;

// " this turn", unless the change lasts
std::string for_turn(const Ability& effect) {
  // The result brings its own leading space, so callers insert it without adding one. Everything
  // but permanent counts as passing, so an effect with no duration at all also reads as lasting
  // this turn.
  return effect.duration == Duration::permanent ? "" : " " + tr("battle.turn");
}

// The text for one, which has no number, or the text for more.
std::string counted(int amount, const char* one, const char* many) { return amount == 1 ? tr(one) : tr(many, amount); }

// Two texts are nested: the scope's text is translated first and then filled into the sentence
// chosen by the trigger. Any scope other than temporary and permanent reads as any module, and a
// trigger without its own sentence gets the plain one.
std::string removed_module(const Ability& effect) {
  const char* scope = effect.scope == ModuleScope::temporary   ? "effect.module_temporary"
                      : effect.scope == ModuleScope::permanent ? "effect.module_permanent"
                                                               : "effect.module_any";
  const char* key = effect.trigger == Trigger::on_attack        ? "effect.on_attack_removes_s"
                    : effect.trigger == Trigger::on_deploy      ? "effect.on_deploy_removes_s"
                    : effect.trigger == Trigger::on_death       ? "effect.on_death_removes_s"
                    : effect.trigger == Trigger::on_take_damage ? "effect.on_take_damage_removes_s"
                                                                : "effect.removes_s";
  return tr(key, tr(scope));
}

// Triggers other than deploy and attack share the plain pair of texts, so a new trigger that must
// be named needs its own line here.
std::string drawn_cards(Trigger trigger, int amount) {
  if (trigger == Trigger::on_deploy) return counted(amount, "effect.deploy_draw_1", "effect.deploy_draw_n");
  if (trigger == Trigger::on_attack) return counted(amount, "effect.attack_draw_1", "effect.attack_draw_n");
  return counted(amount, "battle.draw_1_card", "battle.draw_n_cards");
}

// Amounts of 1 or less take the text without a number, so 0 reads like 1. That differs from
// counted(), which sends 0 to the text for more.
std::string grown_damage(Trigger trigger, int amount) {
  if (trigger == Trigger::on_attack)
    return amount > 1 ? tr("effect.attack_grow_poison_burn_n", amount) : tr("effect.attack_grow_poison_burn_ticks");
  return amount > 1 ? tr("battle.proliferate_n_ticks", amount) : tr("battle.proliferate_1_tick_each_poison");
}

// The default covers each lane value without its own case, so the function never returns null.
const char* lane_key(LaneMove lane) {
  switch (lane) {
    case LaneMove::left: return "effect.moves_unit_left";
    case LaneMove::center: return "effect.moves_unit_center";
    case LaneMove::right: return "effect.moves_unit_right";
    default: return "effect.moves_unit_next";
  }
}

// Says that the effect wears out with use. The phrase of a consumed bonus says so itself.
std::string once_note(const Ability& effect) {
  // Any mode other than none and always counts as wearing out, so a mode added later gets the note
  // unless it is listed here.
  const bool lasts = effect.mode == UseMode::none || effect.mode == UseMode::always;
  return lasts || effect.effect == Effect::consume_bonus ? "" : " " + tr("effect.limit_once");
}

// The trigger on_edge is settled first, then the effect picks the text, and for some effects the
// trigger picks between variants. Results without a Kind keep the default of TextLine. The
// category is not set here: EffectText::line fills it in. Use limits are left out as well, since
// raw_line appends them.
TextLine phrase_of(const Ability& effect) {
  // A negative cap means that none was given, and the amount then stands in for it: amount 2 with
  // cap -1 gives a cap of 2. A cap of 0 is kept as 0.
  const int n = effect.amount, cap = effect.cap >= 0 ? effect.cap : n;
  const Trigger trigger = effect.trigger;
  const auto turns = [&] { return BattleState::turns_text(n); };
  // This comes before the switch because an edge ability reads the same whatever effect it names.
  // Further down it would be worded by that effect, and line() would still class it as attack.
  if (trigger == Trigger::on_edge) return {tr("effect.n_atk_side_slot", n), Kind::buff};
  switch (effect.effect) {
    // Damage and destruction
    case Effect::damage: return {tr("effect.deals_n_damage", n), Kind::debuff};
    case Effect::damage_lane: return {tr("effect.n_damage_enemy_lane", n), Kind::debuff};
    case Effect::damage_all: return {tr("effect.n_damage_all_units", n), Kind::debuff};
    case Effect::damage_enemy_base: return {tr("effect.damage_enemy_base_n", n), Kind::debuff};
    case Effect::destroy: return {tr("effect.destroys_unit"), Kind::debuff};
    // Any trigger other than on_deploy is worded as a death effect.
    case Effect::damage_opposing:
      return {tr(trigger == Trigger::on_deploy ? "effect.deploy_n_damage_foe" : "effect.death_n_damage_foe", n)};
    case Effect::damage_opposing_lane: return {tr("effect.death_n_damage_opposing_lane", n)};
    case Effect::extra_base_damage: return {tr("effect.n_damage_base_attack", n)};
    case Effect::return_damage: return {tr("effect.returns_n_damage_attackers", n)};
    case Effect::consume_bonus: return {tr("effect.attack_n_damage_then_consumed", n)};

    // Attack and health
    case Effect::buff_attack: return {tr("battle.n_atk_s", n, for_turn(effect)), Kind::buff};
    case Effect::debuff_attack: return {tr("battle.n_atk_s_2", n, for_turn(effect)), Kind::debuff};
    case Effect::buff_health: return {tr("effect.n_max_hp", n), Kind::buff};
    case Effect::debuff_health: return {tr("effect.n_max_hp_loss", n), Kind::debuff};
    // The sign decides the kind: -2 is a debuff, while 0 and above count as a buff.
    case Effect::bonus_attack: return {tr("effect.n_atk_install", n), n < 0 ? Kind::debuff : Kind::buff};
    case Effect::bonus_health: return {tr("effect.n_max_hp_install", n), n < 0 ? Kind::debuff : Kind::buff};
    case Effect::swap_stats: return {tr("effect.swaps_attack_health"), Kind::debuff};
    case Effect::swap_stats_opposing: return {tr("effect.deploy_swaps_facing"), Kind::debuff};
    case Effect::edge_bonus: return {tr("effect.deploy_at_edge_n_atk", n)};
    case Effect::combo_attack: return {tr("effect.combo_n_atk_turn", n), Kind::buff};
    case Effect::banner: return {tr("effect.banner_adjacent_allies_n_atk", n), Kind::buff};
    // The text needs both numbers, the gain of each step and the ceiling: amount 1 with cap 3
    // passes 1 and 3. Only on_spell_cast has its own wording; other triggers read as the end of
    // the turn.
    case Effect::ritual:
      return {tr(trigger == Trigger::on_spell_cast ? "effect.spell_n_atk_max" : "effect.end_turn_n_atk_max", n, cap),
              Kind::buff};
    // Any stat other than health reads as attack.
    case Effect::buff_all_own:
      return {tr(effect.stat == Stat::health ? "battle.all_units_n_max_hp" : "battle.all_units_n_atk_s", n,
                 for_turn(effect)),
              Kind::buff};

    // Protection and healing
    case Effect::shield:
      // A shield with neither of these triggers, such as one cast directly, takes the plain text
      // that names no moment.
      return {tr(trigger == Trigger::on_targeted ? "effect.when_attacked_n_shield"
                 : trigger == Trigger::on_deploy ? "effect.deploy_n_shield_self"
                                                 : "effect.n_shield",
                 n),
              Kind::shield};
    case Effect::shield_lane: return {tr("effect.deploy_n_shield_ally_lane", n), Kind::shield};
    case Effect::plated:
      return {
          tr(trigger == Trigger::on_spell_cast ? "effect.spell_n_shield_max" : "effect.end_turn_n_shield_max", n, cap),
          Kind::shield};
    case Effect::reactive_armor: return {tr("effect.armor_n_first_hit_each", n)};
    case Effect::reduce_damage: return {tr("effect.reduces_damage_taken_by_n", n)};
    case Effect::heal: return {tr("effect.heals_n", n), Kind::buff};
    case Effect::heal_lane: return {tr("effect.deploy_heal_allies_lane_n", n), Kind::buff};
    case Effect::heal_base:
      // Here the default is the death wording, so a direct heal of the base must carry on_cast to
      // be described rightly.
      return {tr(trigger == Trigger::on_cast ? "battle.heal_base_n" : "effect.death_heal_base_n", n), Kind::buff};
    case Effect::regenerate: return {tr("effect.start_turn_heal_n", n), Kind::buff};
    case Effect::cleanse: return {tr("battle.cleanses_poison_burn"), Kind::buff};
    case Effect::revive: return {tr("effect.revives_last_unit"), Kind::buff};

    // Statuses
    case Effect::burn:
      return {tr(trigger == Trigger::on_attack ? "effect.burn_n_hit" : "effect.burn_n", n), Kind::status};
    case Effect::poison:
      return {tr(trigger == Trigger::on_attack ? "effect.poison_n_hit" : "effect.poison_n", n), Kind::status};
    case Effect::proliferate: return {grown_damage(trigger, n), Kind::status};
    // For this status and those below that call turns(), the amount is a length in turns, not a
    // strength.
    case Effect::stun: return {tr("battle.stun_s", turns()), Kind::debuff};
    case Effect::silence: return {tr("battle.silence_s", turns()), Kind::debuff};
    case Effect::immobilize: return {tr("battle.immobilize_s", turns()), Kind::debuff};
    case Effect::vulnerable: return {tr("effect.vulnerable_s_1_damage_per", turns()), Kind::debuff};
    case Effect::frostbite:
      return {tr(trigger == Trigger::on_attack ? "effect.attack_frostbite_s" : "effect.frostbite_s", turns()),
              Kind::debuff};
    case Effect::terror:
      // The length comes from the battle rules' constant, so the amount written on the card does
      // not show in the text.
      return {tr("effect.terror_line", BattleState::turns_text(BattleState::TERROR_TURNS)), Kind::debuff};
    case Effect::mark_prey: return {tr("effect.mark_prey_line"), Kind::debuff};

    // Keywords, abilities and forms
    case Effect::grant_keyword:
      // The duration picks between two whole sentences here, where the effect on all own units
      // fills for_turn's note into one. In both, anything but permanent reads as lasting for the
      // turn.
      return {tr(
          effect.duration == Duration::permanent ? "effect.gains_keyword_permanent_s" : "effect.gains_keyword_turn_s",
          EffectText::keyword_name(effect.keyword))};
    case Effect::grant_keyword_all_own:
      return {tr("battle.all_units_gain_s_s", EffectText::keyword_name(effect.keyword), for_turn(effect)), Kind::buff};
    case Effect::grant_ability:
      // The granted ability is worded by line(), which may come back to this case, so nested
      // grants unfold inside each other. The chain has to end: an ability that granted itself
      // would recurse forever. Without a granted ability the slot stays empty.
      return {tr("effect.upgrade_s", effect.granted ? EffectText::line(effect.granted).text : ""), Kind::buff};
    case Effect::mutate: return {tr("effect.mutates_into_s", I18n::card_name(effect.card))};

    // Board moves
    case Effect::return_to_hand: return {tr("effect.returns_unit_to_hand"), Kind::debuff};
    case Effect::return_opposing: return {tr("effect.deploy_returns_facing"), Kind::debuff};
    case Effect::move_lane: return {tr(lane_key(effect.lane)), Kind::debuff};
    case Effect::push: return {tr("battle.push_free_slot_lane"), Kind::debuff};

    // Modules
    case Effect::replace_module: return {tr("effect.replaces_unit_s_module")};
    case Effect::remove_module: return {removed_module(effect), Kind::debuff};
    case Effect::reactivate_module: {
      // Only a start of turn is named in front. With any other trigger the sentence stands alone,
      // so the colon must be part of this piece.
      const std::string when =
          trigger == Trigger::on_turn_start ? tr("effect.trigger_turn_start") + ": " : std::string();
      const bool all = effect.scope == ModuleScope::all_own;
      return {when + tr(all ? "effect.re_enables_modules_all_units" : "effect.re_enables_unit_s_spent"), Kind::buff};
    }

    // Cards, mana and recruits
    case Effect::draw_cards: return {drawn_cards(trigger, n)};
    // The singular text is for exactly 1; the number is passed only to the other one.
    case Effect::draw_on_base_hit: return {counted(n, "effect.base_hit_draw_1", "effect.base_hit_draw_n")};
    case Effect::mana_crystal: return {tr("effect.mana_crystal")};
    case Effect::summon: return {counted(n, "effect.death_summon_1_token", "effect.death_summon_n_tokens")};
    case Effect::hire: return {tr("effect.hires_a_mercenary")};
    case Effect::plunder: return {tr("effect.plunders_a_card")};
    case Effect::open_rift: return {tr("effect.opens_a_rift")};
    default: break;
  }
  // Effects without a case end here. The raw record is preferred because it keeps the word as
  // written, even one that the enum does not tell apart; the enum's own word serves when there is
  // no record.
  const std::string id = effect.raw ? get_text(*effect.raw, "effect") : std::string(text_of(effect.effect));
  if (id == "fatigue") return {tr("effect.fatigue_take_n_damage", n), Kind::debuff};  // of the fatigue card only
  // With no wording, the bare word itself becomes the text, untranslated, so the line is not
  // blank.
  return {id};
}

}  // namespace

// This is the wording without condition prefix or category. line() adds both for whole abilities,
// while part_text uses the text alone for the parts of composed ones.
TextLine EffectText::raw_line(const Ability& effect) {
  TextLine phrase = phrase_of(effect);
  phrase.text += once_note(effect);
  return phrase;
}

// ----- Modules in a few words

namespace {

// Empty when the effect has no short phrase: then its full line serves.
std::string short_phrase(const Ability& ability) {
  const int n = ability.amount;
  // The trigger matters only for effects with two short forms. Burn and poison, for example, name
  // the hit when they come from an attack.
  const bool strikes = ability.trigger == Trigger::on_attack, casts = ability.trigger == Trigger::on_spell_cast;
  switch (ability.effect) {
    case Effect::bonus_attack: return tr("effect.n_atk", n);
    case Effect::bonus_health: return tr("effect.n_hp", n);
    case Effect::shield: return tr("effect.n_shield", n);
    case Effect::consume_bonus: return tr("effect.next_hit_n", n);
    case Effect::reactive_armor: return tr("effect.armor_n", n);
    case Effect::reduce_damage: return tr("effect.n_damage_taken", n);
    case Effect::return_damage: return tr("effect.thorns_n", n);
    case Effect::regenerate: return tr("effect.regen_n", n);
    case Effect::damage_opposing:
      return tr(ability.trigger == Trigger::on_deploy ? "effect.deploy_n_dmg_foe" : "effect.death_n_dmg_foe", n);
    case Effect::heal_base: return tr("effect.death_heal_base_n_2", n);
    case Effect::poison: return tr(strikes ? "effect.poison_n_hit" : "effect.poison_n", n);
    case Effect::burn: return tr(strikes ? "effect.burn_n_hit" : "effect.burn_n", n);
    case Effect::frostbite:
      // On a hit the short form drops the number of turns; otherwise it keeps it.
      return strikes ? tr("effect.frostbite_hit") : tr("effect.frostbite_s", BattleState::turns_text(n));
    // The short text has no number, so it serves only up to 1. With 2 the result is empty, and
    // short_parts falls back to the full line, which shows the 2.
    case Effect::proliferate: return n <= 1 ? tr("effect.proliferate_hit") : std::string();
    case Effect::combo_attack: return tr("effect.combo_n_atk", n);
    case Effect::banner: return tr("effect.banner_n_atk", n);
    case Effect::ritual: return tr(casts ? "effect.spell_n_atk" : "effect.ritual_n_atk", n);
    case Effect::plated: return tr(casts ? "effect.spell_n_shield" : "effect.plated_n_shield", n);
    case Effect::reactivate_module:
      return tr(ability.scope == ModuleScope::all_own ? "effect.reactivates_all_modules"
                                                      : "effect.reactivates_modules");
    default: return {};
  }
}

}  // namespace

// Keywords come first, then the abilities in their order on the module. A module with neither, or
// with nothing but replace_module, gives an empty list, and the joined texts below are then empty
// too.
std::vector<EffectText::ShortPart> EffectText::short_parts(CardRef module) {
  std::vector<ShortPart> parts;
  for (Keyword keyword : module->keywords) parts.push_back({keyword_name(keyword), "keyword"});
  for (AbilityRef ability : module->abilities) {
    if (ability->effect == Effect::replace_module) continue;
    const std::string phrase = short_phrase(*ability);
    if (phrase.empty()) {
      // The full line already carries its conditions and its note on use, so nothing is added to
      // it here; adding them would show them twice.
      const TextLine full = line(ability);
      // A composed ability keeps the category that line() took from its first part, since its own
      // effect does not describe what the parts do. Others are classed by their effect and amount.
      parts.push_back({full.text, ability->is_composed()
                                      ? full.category
                                      : TextColors::category_of_effect(text_of(ability->effect), ability->amount)});
    } else {
      // short_phrase bypasses both line() and raw_line(), so the conditions and the note on use
      // must be added by hand. The short form of the prefix is asked for, which shortens the
      // conditions on kills and on health.
      parts.push_back({condition_prefix(ability, true) + phrase + once_note(*ability),
                       TextColors::category_of_effect(text_of(ability->effect), ability->amount)});
    }
  }
  return parts;
}

// Plain text without markup, for places that do not draw colours; short_bbcode gives the same
// parts with tags.
std::string EffectText::short_for(CardRef module) {
  std::vector<std::string> texts;
  for (const ShortPart& part : short_parts(module)) texts.push_back(part.text);
  return join(texts, " · ");
}

std::string EffectText::short_bbcode(CardRef module) {
  std::vector<std::string> texts;
  for (const ShortPart& part : short_parts(module))
    texts.push_back(TextColors::tag(part.category, escape_markup(part.text)));
  // Each part was escaped before it was tagged. The other way round, the tags themselves would be
  // escaped and appear as text, while brackets inside a phrase would need no escaping to be taken
  // for markup.
  return join(texts, " · ");
}

}  // namespace qm
