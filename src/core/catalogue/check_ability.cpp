// Limits, charges, prices and composed abilities.
#include <algorithm>

#include "core/catalogue/checks.h"

namespace qm::checks {

namespace {

// limit_problems checks a limit against this list and the next one. It treats "times" and
// "unlimited" specially: the first needs a count, the second takes no period.
constexpr std::array<std::string_view, 3> LIMIT_MODES = {"once", "times", "unlimited"};
constexpr std::array<std::string_view, 1> LIMIT_PERIODS = {"turn"};
// Format text with one placeholder, which price_problems fills with the label of the ability.
constexpr std::string_view NOTHING_TO_PAY = "%s: a standing bonus never fires, so there is nothing to pay";

// Of the parts of a composed ability, how many pass a test.
template <class Test>
int count_parts(const Json& ability, Test test) {
  // Entries that are not objects are skipped before the test runs, so a test may read its part as
  // a record, and a broken entry counts on neither side.
  const Json& parts = get_list(ability, "effects");
  return static_cast<int>(
      std::count_if(parts.begin(), parts.end(), [&](const Json& p) { return p.is_object() && test(p); }));
}
// Whether a part is standing depends on its effect together with the trigger of the whole ability,
// so the trigger is read from the ability and not from the part.
bool has_standing_part(const Json& ability) {
  return count_parts(ability, [&](const Json& part) { return is_standing(trigger_of(ability), part); }) > 0;
}
// On "on_take_damage" a reduction acts before the damage, everything else after it: one use cannot count for both.
bool mixes_moments(const Json& ability) {
  // Effects of reduce_damage plus one other give 1 and 1, so the ability is mixed; two
  // reduce_damage parts give 2 and 0, so it is not. With another trigger the order of the parts
  // does not matter here.
  if (trigger_of(ability) != Trigger::on_take_damage) return false;
  const auto reduces = [](const Json& part) { return effect_of(part) == Effect::reduce_damage; };
  const auto acts = [](const Json& part) { return effect_of(part) != Effect::reduce_damage; };
  return count_parts(ability, reduces) > 0 && count_parts(ability, acts) > 0;
}

// The part of charge_problems that is special to discharges. Messages about the ability use label,
// which names its effect; messages about a part use where and the number of the part.
void check_discharge(Problems& problems, const std::string& where, const std::string& label, const Json& ability) {
  if (trigger_of(ability) == Trigger::on_counter_threshold) {
    // The threshold belongs to on_counter_threshold alone. With a different trigger its mere
    // presence is refused, whatever its value.
    if (!in_range(ability, "threshold", 1, MAX_AMOUNT))
      tell(problems, "%s: on_counter_threshold needs a threshold of 1..%d", label, MAX_AMOUNT);
  } else if (has(ability, "threshold")) {
    tell(problems, "%s: on_counter_full fires at the card's counter value; it takes no threshold", label);
  }
  if (has(ability, "condition")) tell(problems, "%s: a discharge takes no condition", label);
  // The range 0..0 lets an amount of 0 stand and refuses any other: the real amounts are in the
  // parts.
  if (has(ability, "amount") && !in_range(ability, "amount", 0, 0))
    tell(problems, "%s: the amounts of a discharge go in its effects", label);
  // Without parts there is nothing left to look at, so the check ends here.
  if (!is_filled_list(find(ability, "effects")))
    return tell(problems, "%s: a discharge needs a non-empty 'effects' array", label);
  // Parts are numbered from 0, in the order of the array.
  int index = 0;
  for (const Json& part : get_list(ability, "effects"))
    add(problems, part_problems(fill("%s: discharge effect %d", {where, index++}), part, {Place::Kind::discharge}));
}

// Words for a mismatch that composed_card_problems has already found. Given spell, the trigger is
// something other than on_cast; otherwise it is on_cast, so the second text needs no trigger name.
std::string wrong_cast(Trigger trigger, bool spell) {
  return spell ? fill("a spell only acts when it is cast: it never reaches %s", {text_of(trigger)})
               : "only a spell is cast: a unit is deployed (on_deploy)";
}

// Rules for the composed ability of a spell that need the card itself. composed_card_problems
// calls this after it has made sure that the trigger is on_cast.
void check_spell_parts(Problems& problems, const Json& card, const std::string& label, const Json& ability) {
  if (has(ability, "condition")) tell(problems, "%s: a spell has no unit of its own for a condition to read", label);
  if (has(ability, "limit"))
    tell(problems, "%s: a spell is gone once cast: nothing counts the uses of its limit", label);
  // composed_problems judges the parts by the trigger alone, since it does not get the card. Here
  // the target of the spell is known too, so a part can be refused for not fitting that target.
  const Place place = {Place::Kind::ability, trigger_of(ability), true, word(card, "target", SpellTarget::unit)};
  for (const Json& part : get_list(ability, "effects")) {
    // A part that names no effect has no meaning to judge; composed_problems hands the parts to
    // part_problems for their own form.
    if (!has(part, "effect")) continue;
    if (const std::string reason = part_meaning(part, place); !reason.empty())
      tell(problems, "%s (%s): %s", label, as_text(part, "effect"), reason);
  }
}

}  // namespace

// Shared by charges and composed abilities. Apart from a limit that is not an object, the checks
// do not stop at the first problem. {"mode": "once", "period": "turn"} passes; {"mode": "once",
// "count": 1} is refused for its count, and {"mode": "unlimited", "period": "turn"} for its
// period.
Problems limit_problems(const std::string& where, const Json& limit) {
  if (!limit.is_object()) return {where + ": limit must be an object"};
  Problems problems;
  for (const auto& [key, value] : limit.items())
    if (key != "mode" && key != "count" && key != "period")
      tell(problems, "%s: unknown limit parameter '%s'", where, key);
  const std::string mode = as_text(limit, "mode");
  if (!contains(LIMIT_MODES, mode))
    tell(problems, "%s: limit mode must be one of %s, not '%s'", where,
         in_brackets({LIMIT_MODES.begin(), LIMIT_MODES.end()}), mode);
  // A count is required for "times" and refused elsewhere, so a count that would have no effect is
  // reported and not silently ignored.
  if (mode == "times" && !in_range(limit, "count", 1, MAX_AMOUNT))
    tell(problems, "%s: a 'times' limit needs a count of 1..%d", where, MAX_AMOUNT);
  else if (mode != "times" && has(limit, "count"))
    tell(problems, "%s: only a 'times' limit has a count", where);
  // A period says when the uses start afresh, which means nothing without a limit on them; hence
  // "unlimited" is refused even with a known period.
  if (has(limit, "period") && (mode == "unlimited" || !contains(LIMIT_PERIODS, as_text(limit, "period"))))
    tell(problems, "%s: limit period must be one of %s on a limited mode", where,
         in_brackets({LIMIT_PERIODS.begin(), LIMIT_PERIODS.end()}));
  return problems;
}

// Charges come in two forms: a discharge, which carries parts, and a source, which carries an
// amount. The checks up to the limit hold for both; then the two go separate ways.
Problems charge_problems(const std::string& where, const Json& ability) {
  Problems problems;
  const std::string label = fill("%s (%s)", {where, as_text(ability, "effect")});
  if (has(ability, "mode") || has(ability, "scope"))
    tell(problems, "%s: charges use 'limit', not 'mode' or 'scope'", label);
  if (word<Counter>(ability, "counter") == Counter::none)
    tell(problems, "%s: unknown counter '%s' (known: %s)", label, as_text(ability, "counter"), joined(COUNTERS));
  if (const Json* limit = find(ability, "limit")) add(problems, limit_problems(label, *limit));
  // This must return before the amount check below: a discharge may have no amount but 0, while a
  // source needs at least 1. A condition is refused outright for a discharge, so
  // condition_problems is left to sources.
  if (effect_of(ability) == Effect::discharge) {
    check_discharge(problems, where, label, ability);
    return problems;
  }
  if (!in_range(ability, "amount", 1, MAX_SOURCE_AMOUNT))
    tell(problems, "%s: parameter 'amount' must be a whole number 1..%d", label, MAX_SOURCE_AMOUNT);
  if (has(ability, "threshold") || has(ability, "effects"))
    tell(problems, "%s: a source has no threshold or effects", label);
  add(problems, condition_problems(where, ability));
  return problems;
}

// The first refusals end the check, because no price could be right on such an ability. After them
// the price itself is checked, then how it fits with the mode and the parts.
Problems price_problems(const std::string& label, const Json& ability) {
  if (is_essence(ability)) return {label + ": spending essence never generates it, so a generator takes no price"};
  if (trigger_of(ability) == Trigger::passive)
    return {label + ": a standing state never fires, so there is nothing to pay"};
  if (trigger_of(ability) == Trigger::on_cast) return {label + ": a spell is paid with its essence_cost"};
  const Json* price = find(ability, "price");
  if (!is_filled_record(price)) return {label + ": a price names at least one essence"};
  Problems problems = essence_cost_problems(label, price, "price");
  // A missing mode counts as "always", so leaving it out and writing "always" are both accepted.
  if (as_text(ability, "mode", "always") != "always")
    tell(problems, "%s: a priced ability counts its uses with a limit: use a limit, not a mode", label);
  // The remaining rules look at parts, which a charge is not judged by here.
  if (!is_composed(ability)) return problems;
  if (has_standing_part(ability)) tell(problems, NOTHING_TO_PAY, label);
  // One payment would have to cover a reduction before the damage and another effect after it.
  if (mixes_moments(ability))
    tell(problems, "%s: a price pays one moment: keep reduce_damage in an ability apart", label);
  return problems;
}

// Checks what can be known without the card. What depends on the type or target of the card is
// left to composed_card_problems.
Problems composed_problems(const std::string& where, const Json& ability) {
  Problems problems;
  const std::string label = where + " (composed)";
  const Trigger trigger = trigger_of(ability);
  if (has(ability, "amount") && !in_range(ability, "amount", 0, 0))
    tell(problems, "%s: the amounts of a composed ability go in its effects", label);
  if (has(ability, "scope")) tell(problems, "%s: takes no scope", label);
  // An empty list also ends the checks of limit, mode and condition: those rules judge an ability
  // that does something.
  if (!is_filled_list(find(ability, "effects"))) {
    tell(problems, "%s: needs a non-empty 'effects' array", label);
    return problems;
  }
  int index = 0;
  for (const Json& part : get_list(ability, "effects"))
    add(problems, part_problems(fill("%s: effect %d", {where, index++}), part, {Place::Kind::ability, trigger}));

  const Json* limit = find(ability, "limit");
  if (limit) add(problems, limit_problems(label, *limit));
  // A limit and a mode other than "always" both count uses, so the same two restrictions hold for
  // either.
  if (limit || as_text(ability, "mode", "always") != "always") {
    if (has_standing_part(ability))
      tell(problems, "%s: a standing bonus is never used up, so it takes no limit", label);
    if (mixes_moments(ability))
      tell(problems, "%s: a limit counts one moment: keep reduce_damage in an ability apart", label);
  }
  if (has(ability, "mode")) add(problems, mode_problems(where, ability));
  add(problems, condition_problems(where, ability));
  return problems;
}

// Called through card_problems. Goes over plain abilities too, since the match of card type and
// trigger concerns them as well.
Problems composed_card_problems(const Json& card) {
  Problems problems;
  const CardType type = word<CardType>(card, "type");
  const bool spell = type == CardType::spell;
  for (const Json& ability : get_list(card, "abilities")) {
    if (!ability.is_object()) continue;
    const Trigger trigger = trigger_of(ability);
    // True when exactly one side is about casting: on_cast on a unit, or on_deploy on a spell. A
    // spell with on_cast gives true != true, so it is fine.
    const bool wrong = (trigger == Trigger::on_cast) != spell;
    const std::string label = fill("'%s' (%s)", {as_text(card, "name", "?"), as_text(ability, "effect")});
    if (!is_composed(ability)) {
      // A plain ability with the wrong trigger on a tactical module is passed over here, not
      // reported.
      if (wrong && type != CardType::tactical_module) tell(problems, "%s: %s", label, wrong_cast(trigger, spell));
      continue;
    }
    if (wrong) {
      tell(problems, "%s: %s", label, wrong_cast(trigger, spell));
      // Stops before check_spell_parts, which judges the parts as cast and would give misleading
      // reasons for another trigger.
      continue;
    }
    if (type == CardType::tactical_module) tell(problems, "%s: a tactical module carries no composed ability", label);
    if (spell) check_spell_parts(problems, card, label, ability);
  }
  return problems;
}

// Covers both places where counters occur: the starting values in 'counters' and the charges among
// the abilities. check_rules calls it, so tokens go through it too.
Problems counter_problems(const Json& card, const std::string& label) {
  Problems problems;
  const bool unit = word<CardType>(card, "type") == CardType::unit;
  const Json* counters = find(card, "counters");
  // One message covers a wrong card type and a wrong form, and the entries are read only when both
  // are right.
  if (counters && (!unit || !counters->is_object())) {
    tell(problems, "%s: field 'counters' is an object and only belongs to a unit", label);
  } else if (counters) {
    for (const auto& [id, value] : counters->items())
      if (known_word(id, Counter::none) == Counter::none || !in_range(value, 1, MAX_AMOUNT))
        tell(problems, "%s: counter '%s' must be known (%s) with a value of 1..%d", label, id, joined(COUNTERS),
             MAX_AMOUNT);
  }
  const Json& abilities = get_list(card, "abilities");
  if (!unit && std::any_of(abilities.begin(), abilities.end(), is_charge))
    tell(problems, "%s: only a unit has charges of its own; a spell grants them with grant_ability", label);
  return problems;
}

}  // namespace qm::checks
