// Essence: what generates it, what it pays for, and the evolutions it buys.
#include <set>

#include "core/catalogue/card_def.h"
#include "core/catalogue/checks.h"

namespace qm::checks {

namespace {

// evolution_triggers hands this list out for an ability that is not an essence, composed or charge
// one. Those three kinds keep the lists of upgrade_triggers.
constexpr std::array EVOLUTION_PLAIN_TRIGGERS = {Trigger::on_attack,   Trigger::on_take_damage, Trigger::on_turn_start,
                                                 Trigger::on_turn_end, Trigger::passive,        Trigger::on_death,
                                                 Trigger::on_targeted};

// What an evolution gives its own unit as an ability: a regeneration or any granted one.
Problems gained_ability_problems(const std::string& where, const Json& effect) {
  // Two shapes share this check. A regeneration holds 'effect' and 'amount'; a granted ability
  // holds 'effect', 'ability' and an optional 'target'. evolution_effect_problems sends a
  // regeneration here whatever its target, so a 'target' written on one is reported as an unknown
  // parameter.
  Problems problems;
  const std::string name = as_text(effect, "effect");
  const bool regeneration = effect_of(effect) == Effect::regeneration;
  for (const auto& [key, value] : effect.items())
    if (key != "effect" && key != (regeneration ? "amount" : "ability") && (regeneration || key != "target"))
      tell(problems, "%s (%s): unknown parameter '%s'", where, name, key);
  if (regeneration) {
    if (!in_range(effect, "amount", 1, MAX_AMOUNT))
      tell(problems, "%s (%s): parameter 'amount' must be a whole number 1..%d", where, name, MAX_AMOUNT);
    return problems;
  }
  const Json* granted = find(effect, "ability");
  // The object test guards the reads of the trigger, and the schema runs once the trigger fits, so
  // a wrong trigger gives one message. The allowed list depends on the kind of the granted
  // ability, not on the effect that grants it.
  if (!granted || !granted->is_object()) {
    tell(problems, "%s (%s): parameter 'ability' must be an object", where, name);
  } else if (const Words<Trigger> triggers = evolution_triggers(*granted); !contains(triggers, trigger_of(*granted))) {
    tell(problems, "%s: a granted ability needs one of the triggers %s, not '%s'", where, listed(triggers),
         as_text(*granted, "trigger"));
  } else {
    add(problems, ability_schema_problems(where + " granted ability", 0, *granted));
  }
  return problems;
}

Problems evolution_effect_problems(const std::string& where, const Json& effect) {
  if (!effect.is_object()) return {where + " is not an object"};
  const Effect kind = effect_of(effect);
  if (kind == Effect::gain_counter) {
    // The size test does the work of an unknown-key check: effect, counter and amount make 3, so a
    // fourth key such as 'target' fails here. One message then covers an extra key, an unknown
    // counter and an amount out of range.
    const bool sound = effect.size() == 3 && word<Counter>(effect, "counter") != Counter::none &&
                       in_range(effect, "amount", 1, MAX_AMOUNT);
    if (sound) return {};
    return {fill("%s (gain_counter): it takes a known counter (%s) and an amount of 1..%d",
                 {where, joined(COUNTERS), MAX_AMOUNT})};
  }
  // A missing target reads as 'self'. A grant to another unit skips gained_ability_problems and
  // goes on to part_problems, where check_parameters measures the granted trigger against
  // upgrade_triggers instead of evolution_triggers.
  const bool to_itself = as_text(effect, "target", "self") == "self";
  if (kind == Effect::regeneration || (kind == Effect::grant_ability && to_itself))
    return gained_ability_problems(where, effect);
  if (!is_part_effect(kind) && !contains(COMPOSED_ONLY, kind))
    return {fill("%s: an evolution cannot use effect '%s'", {where, as_text(effect, "effect")})};
  return part_problems(where, effect, {Place::Kind::route});
}

void check_route(Problems& problems, const std::string& place, const Json& route, std::set<std::string>& ids) {
  for (const auto& [key, value] : route.items())
    if (key != "id" && key != "name" && key != "cost" && key != "effects")
      tell(problems, "%s: unknown field '%s'", place, key);
  for (const char* key : {"id", "name"})
    if (is_blank(find(route, key))) tell(problems, "%s: field '%s' must be a non-empty string", place, key);
  const std::string id = as_text(route, "id");
  // ids is shared by the routes of one card. insert gives false as its second value when the id is
  // already there, so the later of two equal ids is the one reported.
  if (!ids.insert(id).second) tell(problems, "%s: repeated id '%s'", place, id);
  add(problems, essence_cost_problems(place, find(route, "cost")));
  if (!is_filled_list(find(route, "effects"))) return tell(problems, "%s: needs a non-empty 'effects' array", place);
  int index = 0;
  for (const Json& effect : get_list(route, "effects"))
    add(problems, evolution_effect_problems(fill("%s effect %d", {place, index++}), effect));
}

}  // namespace

Words<Trigger> upgrade_triggers(const Json& ability) {
  if (is_essence(ability)) return ESSENCE_UPGRADE_TRIGGERS;
  if (is_composed(ability)) return COMPOSED_UPGRADE_TRIGGERS;
  if (is_charge(ability)) return CHARGE_UPGRADE_TRIGGERS;
  return UPGRADE_TRIGGERS;
}

Words<Trigger> evolution_triggers(const Json& ability) {
  const bool plain = !is_essence(ability) && !is_composed(ability) && !is_charge(ability);
  return plain ? Words<Trigger>(EVOLUTION_PLAIN_TRIGGERS) : upgrade_triggers(ability);
}

// Each entry maps an essence word to its points. Two-colour keys are accepted under the field
// 'essence_cost' alone; under another field name such a key must pass as a known essence kind. A
// null price is reported like an empty object.
Problems essence_cost_problems(const std::string& where, const Json* price, std::string_view field) {
  if (!is_filled_record(price)) return {fill("%s: field '%s' must be a non-empty object", {where, field})};
  Problems problems;
  int hybrids = 0;
  for (const auto& [key, points] : price->items()) {
    const bool hybrid = field == "essence_cost" && hybrid_colors(key);
    hybrids += hybrid;
    // The points are tested for hybrids too: a two-colour key with value 0 is reported although
    // its name is fine.
    if ((!hybrid && known_word(key, EssenceKind::none) == EssenceKind::none) || !in_range(points, 1, MAX_AMOUNT))
      tell(problems, "%s: %s '%s' must be one of %s or any, with a value of 1..%d", where, field, key,
           listed(ESSENCE_COLORS), MAX_AMOUNT);
  }
  if (hybrids > 1) tell(problems, "%s: %s may hold one two-colour part", where, field);
  return problems;
}

Problems essence_problems(const std::string& where, const Json& ability) {
  Problems problems;
  const std::string label = where + " (gain_essence)";
  if (!contains(ESSENCE_TRIGGERS, trigger_of(ability)))
    tell(problems, "%s: trigger must be one of %s", label, listed(ESSENCE_TRIGGERS));
  if (!names_essence(ability, "essence"))
    tell(problems, "%s: parameter 'essence' must be one of %s or any, not '%s'", label, listed(ESSENCE_COLORS),
         as_text(ability, "essence"));
  if (!in_range(ability, "amount", 1, MAX_ESSENCE_GAIN))
    tell(problems, "%s: parameter 'amount' must be a whole number 1..%d", label, MAX_ESSENCE_GAIN);
  if (has(ability, "mode") || has(ability, "scope"))
    tell(problems, "%s: essence uses 'limit', not 'mode' or 'scope'", label);
  if (const Json* limit = find(ability, "limit")) add(problems, limit_problems(label, *limit));
  add(problems, condition_problems(where, ability));
  return problems;
}

Problems essence_card_problems(const Json& card, const std::string& label) {
  Problems problems;
  if (const Json* cost = find(card, "essence_cost")) add(problems, essence_cost_problems(label, cost));
  const bool spell = word<CardType>(card, "type") == CardType::spell;
  ColorSet colors;
  for (const Json& ability : get_list(card, "abilities")) {
    if (!is_essence(ability)) continue;
    colors.add(word<EssenceKind>(ability, "essence"));
    // Both sides are yes-or-no values and must agree. A unit with on_cast gives true != false and
    // a spell with on_death gives false != true: both are reported. A spell with on_cast gives
    // true != true and passes.
    if ((trigger_of(ability) == Trigger::on_cast) != spell)
      tell(problems, "%s: a spell, and only a spell, generates essence on cast", label);
    if (spell && as_text(get_record(ability, "limit"), "mode", "unlimited") != "unlimited")
      tell(problems, "%s: a spell is gone once cast: nothing counts the uses of its limit", label);
  }
  // colors gathers over the whole card, so two abilities of one colour each pass, and a third with
  // a new colour is reported once, after the loop.
  if (colors.count() > 2) tell(problems, "%s: one card cannot generate three colours", label);
  return problems;
}

Problems evolution_problems(const Json& card, const std::string& label) {
  const Json* routes = find(card, "evolutions");
  if (!routes) return {};
  // A card without the field is fine, but an empty list is not, and neither is the field on
  // another card type. Either one ends the check, so the loop below runs on the filled list of a
  // unit.
  if (word<CardType>(card, "type") != CardType::unit || !is_filled_list(routes))
    return {label + ": field 'evolutions' is a non-empty array and only belongs to a unit"};
  Problems problems;
  std::set<std::string> ids;
  int index = 0;
  for (const Json& route : *routes) {
    const std::string place = fill("%s: evolution %d", {label, index++});
    if (route.is_object())
      check_route(problems, place, route, ids);
    else
      tell(problems, "%s is not an object", place);
  }
  return problems;
}

}  // namespace qm::checks
