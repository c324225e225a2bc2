// What ties an ability to its carrier: equipment modules, use modes, conditions, spells and tactical modules.
#include <set>

#include "core/catalogue/checks.h"

namespace qm::checks {

namespace {

constexpr std::array<std::string_view, 2> LASTING = {"this_turn", "permanent"};  // of modules and of global effects

std::string quoted_name(const Json& card) { return "'" + as_text(card, "name", "?") + "'"; }

// Equipment modules

void check_keywords(Problems& problems, const std::string& label, const Json& module, const char* field,
                    std::string_view unknown) {
  // A missing field is fine, as find gives null. unknown is a format with two places, filled with
  // the label and the keyword, which lets one checker serve both keyword fields. A non-string
  // entry is tested first because get<std::string>() throws on another JSON type.
  const Json* keywords = find(module, field);
  if (keywords && !keywords->is_array()) return tell(problems, "%s: %s must be an array", label, field);
  for (const Json& keyword : get_list(module, field))
    if (!keyword.is_string() || known_word(keyword.get<std::string>(), Keyword::none) == Keyword::none)
      tell(problems, unknown, label, as_text(keyword));
}

Problems module_ability_problems(const std::string& label, const Json& ability) {
  if (!has(ability, "trigger") || !has(ability, "effect")) return {label + ": an ability needs trigger and effect"};
  const std::string effect = as_text(ability, "effect");
  // Which effects are allowed depends on the trigger: equipment_effects returns the list for this
  // one. A misfit ends the check, so the later ones see allowed pairs alone.
  if (effect_of(ability) == Effect::none || !contains(equipment_effects(trigger_of(ability)), effect_of(ability)))
    return {fill("%s: effect '%s' is not allowed on trigger '%s'", {label, effect, as_text(ability, "trigger")})};
  Problems problems;
  const bool plain = !is_charge(ability) && !is_essence(ability) && !is_composed(ability);
  // Charge, essence and composed abilities may carry a price; a plain ability that has one is
  // reported instead of having the price checked.
  if (has(ability, "price")) {
    if (plain)
      tell(problems, "%s: '%s' takes no price", label, effect);
    else
      add(problems, price_problems(label, ability));
  }
  if (is_charge(ability)) add(problems, charge_problems(label, ability));
  if (is_essence(ability)) add(problems, essence_problems(label, ability));
  if (is_composed(ability)) add(problems, composed_problems(label, ability));
  // essence_problems already looks at the condition itself, so running condition_problems for such
  // an ability here would report it twice.
  if (plain) {
    add(problems, mode_problems(label, ability));
    add(problems, condition_problems(label, ability));
  }
  return problems;
}

void check_module(Problems& problems, const std::string& label, const Json& module) {
  if (as_text(module, "kind") != "equipment") tell(problems, "%s: kind must be \"equipment\"", label);
  if (is_blank(find(module, "description"))) tell(problems, "%s: missing description", label);
  if (has(module, "deploy_cost") && !in_range(module, "deploy_cost", -MAX_DEPLOY_COST_DELTA, MAX_DEPLOY_COST_DELTA))
    tell(problems, "%s: deploy_cost must be a whole number from -%d to %d", label, MAX_DEPLOY_COST_DELTA,
         MAX_DEPLOY_COST_DELTA);
  check_keywords(problems, label, module, "keywords", "%s: unknown keyword '%s'");
  check_keywords(problems, label, module, "incompatible_keywords", "%s: unknown keyword '%s' in incompatible_keywords");
  if (const Json* abilities = find(module, "abilities"); abilities && !abilities->is_array())
    tell(problems, "%s: abilities must be an array", label);
  for (const Json& ability : get_list(module, "abilities")) add(problems, module_ability_problems(label, ability));
}

// Conditions

std::string condition_problem(const std::string& label, const Json& ability, const std::string& key,
                              const Json& value) {
  // known_word needs a fallback that is no real condition. The number of texts serves, being one
  // past the last as long as conditions are numbered from 0 in the order of TEXTS; keep them in
  // step.
  constexpr auto UNKNOWN = static_cast<Condition>(Vocabulary<Condition>::TEXTS.size());
  const Condition condition = known_word(key, UNKNOWN);
  const Effect effect = effect_of(ability);
  const bool source = effect == Effect::gain_counter || effect == Effect::gain_essence;
  if (condition == UNKNOWN) return fill("%s: unknown condition '%s'", {label, key});
  if (contains(SOURCE_CONDITIONS, condition) && !source && effect != Effect::composed)
    return fill("%s: condition %s belongs to a charge or essence source", {label, key});
  if (contains(BOARD_CONDITIONS, condition) && effect == Effect::gain_essence)
    return fill("%s: condition %s counts units on the board: an essence source cannot take it", {label, key});
  if (contains(MATCH_CONDITIONS, condition) && effect == Effect::gain_essence)
    return fill("%s: condition %s reads the moon of the match: an essence source cannot take it", {label, key});
  if (condition == Condition::first_hit_this_turn && trigger_of(ability) != Trigger::on_take_damage)
    return fill("%s: condition first_hit_this_turn belongs to on_take_damage", {label});
  // A flag must be the JSON value true. false is refused as well: leave the condition out instead.
  // The number 1 and the text "true" do not compare equal to it.
  if (contains(FLAG_CONDITIONS, condition))
    return value == true ? "" : fill("%s: condition %s must be true", {label, key});
  // is_number comes first because get<double>() throws on a text. 1 and 2.5 pass, 0 and "3" are
  // refused.
  const bool counts = value.is_number() && value.get<double>() >= 1;
  return counts ? "" : fill("%s: condition %s must be a number of at least 1", {label, key});
}

// Spells

void check_global_effect(Problems& problems, const std::string& label, const Json& ability) {
  const Effect effect = effect_of(ability);
  const std::string duration = as_text(ability, "duration");
  const bool grants = effect == Effect::grant_keyword_all_own, buffs = effect == Effect::buff_all_own;
  // Grants and mana_crystal need no amount at this point. Buffs and the remaining global effects
  // need at least 1, so 0 is refused.
  if (!grants && effect != Effect::mana_crystal && get_int(ability, "amount") < 1)
    tell(problems, "%s: %s needs an amount of at least 1", label, text_of(effect));
  if (buffs && word<Stat>(ability, "stat") == Stat::none)
    tell(problems, "%s: unknown stat '%s'", label, as_text(ability, "stat"));
  // No fallback is given for the duration, so leaving it out is reported, while
  // module_rule_problems reads a missing one on a tactical module as 'permanent'.
  if ((buffs || grants) && !contains(LASTING, duration)) tell(problems, "%s: unknown duration '%s'", label, duration);
  if (grants && !contains(GRANTABLE_KEYWORDS, word<Keyword>(ability, "keyword")))
    tell(problems, "%s: keyword '%s' cannot be granted", label, as_text(ability, "keyword"));
}

void check_spell_ability(Problems& problems, const std::string& label, SpellTarget target,
                         const std::string& target_text, const Json& ability) {
  const Effect effect = effect_of(ability);
  const std::string effect_text = as_text(ability, "effect");
  if (effect == Effect::composed || effect == Effect::gain_essence) return;
  if (effect == Effect::destroy && target != SpellTarget::ally_unit)
    tell(problems, "%s: destroy only works on an allied unit (target ally_unit), not '%s'", label, target_text);
  if (target == SpellTarget::enemy_lane && !contains(LANE_TARGET_EFFECTS, effect))
    tell(problems, "%s: a 'enemy_lane' spell can only use %s, not '%s'", label, joined(LANE_TARGET_EFFECTS),
         effect_text);
  // An empty list from base_target_effects means that the target sets no limit, so emptiness must
  // be tested as well as membership: otherwise such a target would refuse every effect.
  if (const Words<Effect> allowed = base_target_effects(target); !allowed.empty() && !contains(allowed, effect))
    tell(problems, "%s: a '%s' spell can only use %s, not '%s'", label, target_text, joined(allowed), effect_text);
  if (effect == Effect::mana_crystal && target == SpellTarget::empty_ally_slot)
    return tell(problems, "%s: a spell aimed at an empty slot cannot give a mana crystal", label);

  const bool aimless = target == SpellTarget::none_;
  // An aimed spell may carry a caster effect, so it leaves before the test that ties global
  // effects to target "none". A spell with no target goes on, and there the effect must also be in
  // GLOBAL_EFFECTS.
  if (contains(CASTER_EFFECTS, effect) && !aimless) {
    if (effect == Effect::draw_cards && get_int(ability, "amount") < 1)
      tell(problems, "%s: draw_cards needs an amount of at least 1", label);
    return;
  }
  // Target "none" and global effects go together, tested in both directions. The details of a
  // global effect are checked even when the target was wrong.
  const bool global = contains(GLOBAL_EFFECTS, effect);
  if (aimless && !global)
    tell(problems, "%s: a spell with no target can only use global effects, not '%s'", label, effect_text);
  if (!aimless && global) tell(problems, "%s: global effect '%s' needs target \"none\"", label, effect_text);
  if (global) check_global_effect(problems, label, ability);
}

}  // namespace

Problems equipment_problems(const Json& entries) {
  Problems problems;
  std::set<std::string> names;
  int index = 0;
  for (const Json& module : entries) {
    // The index moves on for broken entries too, so 'entry 3' is the fourth element of the array.
    const std::string entry = fill("entry %d", {index++});
    if (!module.is_object()) {
      tell(problems, "%s is not an object", entry);
      continue;
    }
    const std::string name = as_text(module, "name");
    const std::string label = name.empty() ? entry : "'" + name + "'";
    // A nameless entry is reported as such and skips the duplicate test, so two of them are not
    // called duplicates of each other. Its remaining fields are still checked.
    if (name.empty())
      tell(problems, "%s has no name", label);
    else if (names.count(name))
      tell(problems, "%s: duplicate name", label);
    names.insert(name);
    check_module(problems, label, module);
  }
  return problems;
}

Problems mode_problems(const std::string& label, const Json& ability) {
  Problems problems;
  const std::string mode = as_text(ability, "mode", "always");
  // A missing mode reads as 'always', which passes on every trigger. An unknown mode gets one
  // message, as the trigger is tested for known modes.
  if (known_word(mode, UseMode::none) == UseMode::none)
    tell(problems, "%s: unknown mode '%s'", label, mode);
  else if (mode != "always" && !contains(LIMITED_MODE_TRIGGERS, trigger_of(ability)))
    tell(problems, "%s: mode '%s' needs a trigger that fires once per event, not '%s'", label, mode,
         as_text(ability, "trigger"));
  if (effect_of(ability) == Effect::reactivate_module &&
      !contains(REACTIVATE_SCOPES, known_word(as_text(ability, "scope", "unit"), ModuleScope::none)))
    tell(problems, "%s: unknown reactivate scope '%s'", label, as_text(ability, "scope"));
  return problems;
}

Problems condition_problems(const std::string& label, const Json& ability) {
  const Json* condition = find(ability, "condition");
  if (!condition) return {};
  if (!is_filled_record(condition)) return {label + ": condition must be a non-empty object"};
  Problems problems;
  const Effect effect = effect_of(ability);
  const Trigger trigger = trigger_of(ability);
  // Composed, charge and essence abilities are refused a condition on on_cast alone; the other
  // effects use the list CONDITION_FORBIDDEN_TRIGGERS. The keys are still checked after a
  // forbidden trigger, so both can be reported.
  const bool only_cast = effect == Effect::composed || effect == Effect::gain_counter || effect == Effect::gain_essence;
  if (only_cast ? trigger == Trigger::on_cast : contains(CONDITION_FORBIDDEN_TRIGGERS, trigger))
    tell(problems, "%s: trigger '%s' cannot carry a condition", label, text_of(trigger));
  for (const auto& [key, value] : condition->items()) {
    // The key is compared as text before it is turned into a condition. A match does not end the
    // check of that key, so condition_problem may add a message of its own.
    if (trigger == Trigger::on_deploy && contains(texts_of(UNMET_ON_DEPLOY), key))
      tell(problems,
           "%s: a unit that is only now deployed has not killed or survived anything yet: %s never holds on on_deploy",
           label, key);
    if (std::string problem = condition_problem(label, ability, key, value); !problem.empty())
      problems.push_back(std::move(problem));
  }
  return problems;
}

Problems spell_problems(const Json& card) {
  if (word<CardType>(card, "type") != CardType::spell) return {};
  Problems problems;
  const std::string label = quoted_name(card), target_text = as_text(card, "target", "unit");
  // An unknown target falls back to unit, whose text differs from what was written: "foo" becomes
  // unit, and "unit" != "foo" brings the message. The abilities are then judged as for a unit
  // target.
  const SpellTarget target = known_word(target_text, SpellTarget::unit);
  if (text_of(target) != target_text) tell(problems, "%s: unknown target '%s'", label, target_text);
  for (const Json& ability : get_list(card, "abilities"))
    check_spell_ability(problems, label, target, target_text, ability);
  return problems;
}

Problems module_rule_problems(const Json& card) {
  Problems problems;
  const std::string label = quoted_name(card);
  const CardType type = word<CardType>(card, "type");
  const std::string duration = as_text(card, "duration", "permanent");
  if (type == CardType::tactical_module && !contains(LASTING, duration))
    tell(problems, "%s: unknown module duration '%s'", label, duration);
  for (const Json& ability : get_list(card, "abilities")) {
    if (effect_of(ability) != Effect::remove_module) continue;
    const Trigger trigger = trigger_of(ability);
    if (!contains(REMOVE_SCOPES, word<ModuleScope>(ability, "scope")))
      tell(problems, "%s: remove_module needs a scope of temporary, permanent or both, not '%s'", label,
           as_text(ability, "scope"));
    // After the trigger list, the carrier has to fit: on_cast needs a spell, and another allowed
    // trigger needs a unit. A tactical module therefore cannot remove modules with either.
    if (!contains(REMOVE_TRIGGERS, trigger))
      tell(problems, "%s: remove_module cannot use trigger '%s'", label, as_text(ability, "trigger"));
    else if (trigger == Trigger::on_cast && type != CardType::spell)
      tell(problems, "%s: only a spell can remove a module on cast", label);
    else if (trigger != Trigger::on_cast && type != CardType::unit)
      tell(problems, "%s: only a unit can remove a module on '%s'", label, text_of(trigger));
    // A missing target reads as 'unit' and passes; the written word 'none' is what is refused.
    if (type == CardType::spell && as_text(card, "target", "unit") == "none")
      tell(problems, "%s: remove_module needs a unit target", label);
  }
  return problems;
}

}  // namespace qm::checks
