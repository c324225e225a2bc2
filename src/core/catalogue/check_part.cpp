// Parts: the steps of composed abilities, discharges, evolutions and reprisals.
#include "core/catalogue/checks.h"

namespace qm::checks {

namespace {

using Kind = Place::Kind;

// The union of the keys that parts may carry; which effect may hold which key is settled by the
// later checks. The size 14 must match the list: a longer list does not compile, and a shorter one
// leaves empty entries at the end.
constexpr std::array<std::string_view, 14> PART_KEYS = {"effect",  "amount", "target", "duration", "keyword",
                                                        "lane",    "scope",  "token",  "ability",  "cap",
                                                        "essence", "from",   "to",     "card"};

bool is_essence_part(Effect effect) { return effect == Effect::gain_essence || contains(ESSENCE_MOVES, effect); }
bool is_name(const Json* value) { return value && value->is_string() && *value != ""; }

Problems reprisal_part_problems(const std::string& label, const Json& part) {
  const Effect effect = effect_of(part);
  // most is 0 for a reprisal effect that takes no amount, and least follows it: min(1, 0) = 0,
  // while a counted effect gets min(1, most) = 1. So an uncounted effect may leave the amount out
  // or write 0, and a counted one must give 1..most.
  const int most = effect == Effect::give_card ? MAX_GIVEN : effect == Effect::next_turn_mana ? MAX_NEXT_TURN_MANA : 0;
  const int least = std::min(1, most);
  Problems problems;
  for (const auto& [key, value] : part.items())
    if (key != "effect" && key != "amount" && !(key == "card" && effect == Effect::give_card))
      tell(problems, "%s: takes no '%s'", label, key);
  if ((most > 0 || has(part, "amount")) && !in_range(part, "amount", least, most))
    tell(problems, "%s: parameter 'amount' must be a whole number %d..%d", label, least, most);
  if (effect == Effect::give_card && !is_name(find(part, "card")))
    tell(problems, "%s: needs the 'card' it gives", label);
  return problems;
}

Problems move_problems(const std::string& label, const Json& part) {
  Problems problems;
  if (!in_range(part, "amount", 1, MAX_ESSENCE_MOVE))
    tell(problems, "%s: takes an amount of 1..%d", label, MAX_ESSENCE_MOVE);
  // Stealing names one 'essence'; the other branch needs a 'from' and a 'to'. The two are compared
  // once both are known to be valid names, and 'any' to 'any' is let through.
  if (effect_of(part) == Effect::steal_essence) {
    if (!names_essence(part, "essence"))
      tell(problems, "%s: takes an 'essence' of %s or any", label, listed(ESSENCE_COLORS));
  } else if (!names_essence(part, "from") || !names_essence(part, "to")) {
    tell(problems, "%s: needs a 'from' and a 'to' of %s or any", label, listed(ESSENCE_COLORS));
  } else if (as_text(part, "from") == as_text(part, "to") && as_text(part, "from") != "any") {
    tell(problems, "%s: turning %s into itself changes nothing", label, as_text(part, "from"));
  }
  return problems;
}

void check_amount(Problems& problems, const std::string& label, const Json& part) {
  const Effect effect = effect_of(part);
  if (contains(ESSENCE_MOVES, effect)) return add(problems, move_problems(label, part));
  if (effect == Effect::gain_essence) {
    if (!names_essence(part, "essence") || !in_range(part, "amount", 1, MAX_ESSENCE_GAIN))
      tell(problems, "%s: takes an 'essence' of %s or any and an amount of 1..%d", label, listed(ESSENCE_COLORS),
           MAX_ESSENCE_GAIN);
    return;
  }
  const bool none = contains(DISCHARGE_NO_AMOUNT, effect);
  const int least = none ? 0 : 1, most = none ? 0 : MAX_AMOUNT;
  // An effect from DISCHARGE_NO_AMOUNT has the range 0..0: no amount passes, 0 passes and 3 is
  // reported. For the others the range is 1..MAX_AMOUNT and the amount is required.
  if (!(none && !has(part, "amount")) && !in_range(part, "amount", least, most))
    tell(problems, "%s: parameter 'amount' must be a whole number %d..%d", label, least, most);
}

void check_duration(Problems& problems, const std::string& label, const Json& part) {
  if (!has(part, "duration")) return;
  const std::string duration = as_text(part, "duration");
  if (!contains(PART_DURATIONS, effect_of(part)) || !contains(DISCHARGE_DURATIONS, duration))
    tell(problems, "%s: parameter 'duration' must be one of %s on %s", label,
         in_brackets({DISCHARGE_DURATIONS.begin(), DISCHARGE_DURATIONS.end()}), listed(PART_DURATIONS));
  // A debuff_health with duration 'turn' is refused here even where that word is a valid duration
  // for other parts. Leaving the duration out passes, because the function has returned by then.
  if (effect_of(part) == Effect::debuff_health && duration != "permanent")
    tell(problems, "%s: debuff_health takes max HP for good: its duration can only be 'permanent'", label);
}

// A parameter that belongs to certain effects: they need it and nothing else may have it.
bool misplaced(const Json& part, std::string_view key, bool belongs, bool sound) {
  // Four cases: needed but missing is a problem, present but not belonging is one too, present and
  // belonging depends on sound, and absent where it does not belong is fine. Callers work out
  // sound beforehand even when the key is absent, so that expression must cope with a missing
  // value.
  return has(part, key) != belongs || (has(part, key) && !sound);
}

// misplaced does not fit here because 'scope' is required on remove_module, optional on
// reactivate_module and refused elsewhere. An omitted scope on reactivate_module is read as 'unit'
// by timing_meaning.
void check_scope(Problems& problems, const std::string& label, const Json& part) {
  const ModuleScope scope = word<ModuleScope>(part, "scope");
  if (effect_of(part) == Effect::remove_module) {
    if (!contains(REMOVE_SCOPES, scope)) tell(problems, "%s: needs a scope of %s", label, listed(REMOVE_SCOPES));
  } else if (effect_of(part) == Effect::reactivate_module) {
    if (has(part, "scope") && !contains(REACTIVATE_SCOPES, scope))
      tell(problems, "%s: needs a scope of %s", label, listed(REACTIVATE_SCOPES));
  } else if (has(part, "scope")) {
    tell(problems, "%s: takes no scope", label);
  }
}

void check_parameters(Problems& problems, const std::string& label, const Json& part) {
  const Effect effect = effect_of(part);
  if (misplaced(part, "lane", effect == Effect::move_lane, word<LaneMove>(part, "lane") != LaneMove::none))
    tell(problems, "%s: move_lane, and only it, takes a 'lane' of %s", label, listed(MOVE_LANES));
  check_scope(problems, label, part);
  if (misplaced(part, "cap", effect == Effect::ritual || effect == Effect::plated,
                in_range(part, "cap", 1, MAX_AMOUNT)))
    tell(problems, "%s: ritual and plated, and only they, take a 'cap' of 1..%d", label, MAX_AMOUNT);

  const Json* token = find(part, "token");
  if (misplaced(part, "token", effect == Effect::summon, token && token->is_object()))
    tell(problems, "%s: summon, and only it, takes a 'token' card", label);
  else if (token)
    add(problems, schema_problems(*token, fill("%s token '%s'", {label, as_text(*token, "name", "?")}), true));

  const Json* granted = find(part, "ability");
  if (misplaced(part, "ability", effect == Effect::grant_ability, granted && granted->is_object())) {
    tell(problems, "%s: grant_ability, and only it, takes an 'ability'", label);
  } else if (granted) {
    // The granted ability's own kind picks the list. Its schema is checked once the trigger fits,
    // so a wrong trigger is not followed by messages that stem from it.
    const Words<Trigger> triggers = upgrade_triggers(*granted);
    if (!contains(triggers, trigger_of(*granted)))
      tell(problems, "%s: a granted ability needs one of the triggers %s, not '%s'", label, listed(triggers),
           as_text(*granted, "trigger"));
    else
      add(problems, ability_schema_problems(label + " granted ability", 0, *granted));
  }
}

// For an ability this lists the unit, base and slot aims whatever the effect is; part_meaning
// later refuses the pairs that make no sense. In a discharge or an evolution the list is already
// narrowed by the effect.
std::vector<Aim> known_aims(Effect effect, Kind kind) {
  std::vector<Aim> aims;
  if (kind == Kind::ability) {
    aims.assign(UNIT_AIMS.begin(), UNIT_AIMS.end());
    aims.insert(aims.end(), BASE_AIMS.begin(), BASE_AIMS.end());
    aims.insert(aims.end(), SLOT_AIMS.begin(), SLOT_AIMS.end());
  } else if (contains(COMPOSED_ONLY, effect)) {
    aims = {Aim::self};
  } else {
    // begin and end come from two calls, so part_aims must hand out the same stored sequence both
    // times; a new container per call would give iterators that do not belong together.
    aims.assign(part_aims(effect).begin(), part_aims(effect).end());
  }
  return aims;
}

// False when the target is no aim at all: then the part is not checked any further.
bool check_target(Problems& problems, const std::string& label, const Json& part, Kind kind) {
  // True does not mean that nothing was reported: a stray target on an essence part adds a message
  // and the result is still true. part_problems asks for the meaning only while its list is empty,
  // so such a part stops there. A known aim outside known_aims gives false, like an unknown word.
  const Effect effect = effect_of(part);
  if (is_essence_part(effect)) {
    if (has(part, "target")) tell(problems, "%s: essence goes to its owner: it takes no target", label);
  } else if (contains(UNTARGETED_PARTS, effect)) {
    if (has(part, "target")) tell(problems, "%s: '%s' takes no target", label, text_of(effect));
  } else if (has(part, "target")) {
    const std::vector<Aim> aims = known_aims(effect, kind);
    const Aim aim = word<Aim>(part, "target");
    if (aim != Aim::none && contains(aims, aim)) return true;
    tell(problems, "%s: target must be one of %s, not '%s'", label, listed(aims), as_text(part, "target"));
    return false;
  } else if (kind == Kind::ability) {
    // A discharge or an evolution may leave the target out: part_meaning then fills in default_aim
    // for the effect.
    tell(problems, "%s: a composed ability names the target of each effect", label);
  }
  return true;
}

// Meaning: what a well-formed part would do in its place. Each function gives the first reason that applies.

constexpr std::string_view EVENT_IN_PASSIVE =
    "a passive is a standing state while the unit is in play: '%s' is an event and needs a trigger";

// An empty text means no objection. The other meaning functions keep the same convention, and the
// callers test it with empty().
std::string discharge_meaning(Effect effect) {
  if (effect == Effect::reduce_damage) return "there is no incoming damage to reduce when a discharge fires";
  if (effect == Effect::combo_attack)
    return "a combo is about the orders being revealed: a discharge is not one of its moments";
  if (effect == Effect::banner) return "a banner is a standing bonus: a discharge happens once";
  return "";
}

std::string route_meaning(const Json& part, Effect effect, Aim aim) {
  // A missing duration reads as 'permanent', so the refusal needs a written one such as 'turn'.
  // Aims other than self are not bound by this rule.
  if (contains(EVOLUTION_LASTING, effect) && aim == Aim::self && as_text(part, "duration", "permanent") != "permanent")
    return "what an evolution gives its own unit is permanent, not for the turn";
  if (effect == Effect::combo_attack)
    return "a combo is about the orders being revealed: buying an evolution is not one of its moments";
  if (effect == Effect::gain_essence)
    return "gain_essence cannot come from buying an evolution: spending essence never generates it";
  // These two are refused as direct effects; the way in is grant_ability aimed at the unit itself,
  // which gained_ability_problems checks.
  if (effect == Effect::reduce_damage || effect == Effect::banner)
    return fill("an evolution gets '%s' as a lasting ability of the unit itself", {text_of(effect)});
  return "";
}

std::string standing_meaning(const Json& part, Effect effect, Aim aim, Trigger trigger, bool held) {
  if (trigger == Trigger::passive && !contains(STANDING_EFFECTS, effect))
    return fill(EVENT_IN_PASSIVE, {text_of(effect)});
  if (trigger == Trigger::passive && contains(KEYWORD_STATES, word<Keyword>(part, "keyword")))
    return fill("%s is used up, so a standing one would never end: give it with an event", {as_text(part, "keyword")});
  if (effect == Effect::banner && !held)
    return "a banner is a standing bonus: only a passive or an edge holds it (use buff_stat for an event)";
  if (effect == Effect::banner && aim != Aim::self)
    return "a banner always reaches the allies next to its holder: it takes no other target";
  return "";
}

std::string timing_meaning(const Json& part, Effect effect, Aim aim, Trigger trigger) {
  // Timing trouble concerns the unit acting on itself: another unit may already be poisoned, spent
  // or yet to strike, so the remaining aims pass.
  if (aim != Aim::self) return "";
  if (trigger == Trigger::on_deploy && effect == Effect::proliferate)
    return "a unit that is only now deployed has no poison or burn of its own to grow";
  if (trigger == Trigger::on_deploy && effect == Effect::reactivate_module &&
      as_text(part, "scope", "unit") != "all_own")
    return "a unit that is only now deployed has no spent or disabled module of its own to reactivate";
  // Here a missing duration counts as 'turn', unlike in route_meaning, where it counts as
  // 'permanent'. So quick_attack given to self on attack without a duration is refused, and with
  // 'permanent' it passes, being of use for later strikes.
  if (trigger == Trigger::on_attack && word<Keyword>(part, "keyword") == Keyword::quick_attack &&
      as_text(part, "duration", "turn") != "permanent")
    return "quick attack given for the turn as the unit attacks comes too late: its strike is already being made";
  return "";
}

// The first reason ends the search, so the order decides which one is shown: the source of
// essence, then standing effects, damage reduction, combos, the reach of a standing bonus and last
// the timing. on_life_lost is the one trigger under which a composed part may gain essence.
std::string ability_meaning(const Json& part, Effect effect, Aim aim, const std::string& aim_text, Trigger trigger) {
  const bool held = is_standing(trigger, part);
  if (effect == Effect::gain_essence && trigger != Trigger::on_life_lost)
    return "gain_essence is a source of its own, not part of another ability";
  if (std::string reason = standing_meaning(part, effect, aim, trigger, held); !reason.empty()) return reason;
  if (effect == Effect::reduce_damage && !held && trigger != Trigger::on_take_damage)
    return fill("there is no incoming damage to reduce on %s", {text_of(trigger)});
  if (effect == Effect::reduce_damage && trigger == Trigger::on_take_damage && aim != Aim::self)
    return "the damage being taken is the unit's own: only 'self' can reduce it";
  if (effect == Effect::combo_attack && !contains(COMBO_TRIGGERS, trigger))
    return fill("a combo is about the orders being revealed: %s is not one of its moments", {text_of(trigger)});
  if (held && !contains(FIELD_AIMS, aim))
    return fill("a standing bonus reaches units on the board around its holder, not '%s'", {aim_text});
  return timing_meaning(part, effect, aim, trigger);
}

// What the aim can reach with this effect.
std::string reach_meaning(Effect effect, Aim aim, const std::string& aim_text, Trigger trigger) {
  // Effects that fill a slot are settled inside this branch and do not reach the base and unit
  // tests below. on_life_lost is tested first, because there even same_location_slots has no
  // location to refer to.
  if (contains(SLOT_EFFECTS, effect)) {
    if (trigger == Trigger::on_life_lost)
      return fill("a reprisal has no location or chosen slot, so '%s' has nowhere to put a unit (use give_card)",
                  {text_of(effect)});
    if (!contains(SLOT_AIMS, aim))
      return fill("%s needs a free slot: same_location_slots (or the chosen empty slot of a spell), not '%s'",
                  {text_of(effect), aim_text});
    return "";
  }
  if (aim == Aim::same_location_slots) return fill("'%s' acts on units, not on empty slots", {text_of(effect)});
  if (contains(BASE_AIMS, aim) && effect != Effect::damage && effect != Effect::heal)
    return fill("a base only takes damage or healing: '%s' means nothing on it", {text_of(effect)});
  if (!contains(BASE_AIMS, aim) && !contains(UNIT_AIMS, aim)) return fill("the game has no target '%s'", {aim_text});
  return "";
}

// The order goes from the trigger to the spell's target and then to the effect, so a trigger other
// than on_cast is explained as such rather than blamed on the spell target.
std::string chosen_meaning(Effect effect, const Place& place) {
  if (place.trigger != Trigger::on_cast)
    return fill("nobody chooses a target when %s fires: only a spell's cast has a chosen target",
                {text_of(place.trigger)});
  if (place.spell_target == SpellTarget::none_)
    return "this spell has no target (spell target 'none'), so there is no chosen one";
  // An empty-slot target and a slot effect must come together. Damage on 'empty_ally_slot' gives
  // true != false, summon on another target gives false != true, and both are refused.
  if ((place.spell_target == SpellTarget::empty_ally_slot) != contains(SLOT_EFFECTS, effect))
    return "the chosen target is an empty slot (spell target 'empty_ally_slot'): "
           "only summon and revive use it, and only they do";
  const Effect base_effect = base_spell_effect(place.spell_target);
  if (base_effect != Effect::none && effect != base_effect)
    return fill("the chosen target may be a base: a '%s' spell can only %s it",
                {text_of(place.spell_target), text_of(base_effect)});
  return "";
}

std::string aim_meaning(Effect effect, Aim aim, const std::string& aim_text, const Place& place) {
  const bool in_ability = place.kind == Kind::ability;
  // Essence parts have no target, so the aim passed in for them is a mere default and must not be
  // judged.
  if (is_essence_part(effect)) return "";
  if (!in_ability && aim == Aim::chosen)
    return fill("nobody chooses a target when %s resolves",
                {place.kind == Kind::route ? "an evolution" : "a discharge"});
  if (!in_ability && (aim == Aim::attacker || aim == Aim::attacked_unit))
    return fill("there is no attack when a discharge or an evolution resolves, so '%s' names nobody", {aim_text});
  // Draw effects are settled here in both cases. They must come before reach_meaning, which
  // refuses an effect other than damage and heal on a base aim, while a draw needs a player as its
  // target.
  if (effect == Effect::draw_cards)
    return contains(DRAW_AIMS, aim)
               ? ""
               : fill("only a player draws cards: the target is you or the enemy base, not '%s'", {aim_text});
  if (std::string reason = reach_meaning(effect, aim, aim_text, place.trigger); !reason.empty()) return reason;
  if (in_ability && aim == Aim::chosen)
    if (std::string reason = chosen_meaning(effect, place); !reason.empty()) return reason;
  if (in_ability && aim == Aim::attacker && !contains(ATTACKER_TRIGGERS, place.trigger))
    return fill("there is no attacker on %s: only on_take_damage and on_targeted have one", {text_of(place.trigger)});
  if (in_ability && aim == Aim::attacked_unit && place.trigger != Trigger::on_attack)
    return fill("there is no unit being hit on %s: only on_attack has one", {text_of(place.trigger)});
  if (place.spell && contains(HOLDER_AIMS, aim))
    return fill("a spell stands nowhere on the board: '%s' is relative to a unit", {aim_text});
  if (in_ability && place.trigger == Trigger::on_death && aim == Aim::self)
    return "the unit is gone when it dies: nothing can act on itself";
  return "";
}

}  // namespace

std::string part_meaning(const Json& part, const Place& place) {
  const Effect effect = effect_of(part);
  // A missing target is read as the effect's default aim. The text is kept next to the aim because
  // an unknown word becomes Aim::none, and the messages quote what was written.
  const std::string aim_text = as_text(part, "target", text_of(default_aim(effect)));
  const Aim aim = known_word(aim_text, Aim::none);
  // These effects have no target, so they leave before the aim tests. They still have two rules:
  // open_rift needs a unit as its carrier, and a passive ability cannot hold them because they are
  // events.
  if (contains(UNTARGETED_PARTS, effect)) {
    if (effect == Effect::open_rift && (place.spell || place.trigger == Trigger::on_life_lost))
      return "only a unit stands in a location: nothing else can open a rift";
    const bool passive = place.kind == Kind::ability && place.trigger == Trigger::passive;
    return passive ? fill(EVENT_IN_PASSIVE, {text_of(effect)}) : "";
  }
  std::string reason = place.kind == Kind::discharge ? discharge_meaning(effect)
                       : place.kind == Kind::route   ? route_meaning(part, effect, aim)
                                                     : ability_meaning(part, effect, aim, aim_text, place.trigger);
  return reason.empty() ? aim_meaning(effect, aim, aim_text, place) : reason;
}

// Runs in stages. The early returns sort out parts that do not belong in this place, then the
// checks of form gather their messages together, and the meaning comes last and adds one reason at
// most.
Problems part_problems(const std::string& where, const Json& part, const Place& place) {
  if (!part.is_object()) return {where + " is not an object"};
  const Effect effect = effect_of(part);
  const std::string effect_text = as_text(part, "effect"), label = fill("%s (%s)", {where, effect_text});
  if (effect == Effect::gain_counter)
    return {where + (place.kind == Kind::discharge
                         ? ": a discharge cannot gain charges: it would feed itself and loop"
                         : ": gain_counter is a source of its own, not part of another effect")};
  // Reprisal effects have their own short set of keys, so they go to reprisal_part_problems and
  // skip the rest. The place must be an ability on on_life_lost.
  if (contains(REPRISAL_EFFECTS, effect)) {
    if (place.kind == Kind::ability && place.trigger == Trigger::on_life_lost)
      return reprisal_part_problems(label, part);
    return {fill("%s: only a reprisal card can use '%s' (trigger %s)",
                 {where, effect_text, text_of(Trigger::on_life_lost)})};
  }
  if (!is_part_effect(effect) && !contains(COMPOSED_ONLY, effect)) {
    const char* holder = place.kind == Kind::ability     ? "a composed ability"
                         : place.kind == Kind::discharge ? "a discharge"
                                                         : "an evolution";
    return {fill("%s: %s cannot use effect '%s'", {where, holder, effect_text})};
  }

  Problems problems;
  for (const auto& [key, value] : part.items())
    if (!contains(PART_KEYS, key)) tell(problems, "%s: unknown parameter '%s'", where, key);
  if (effect != Effect::convert_essence && (has(part, "from") || has(part, "to")))
    tell(problems, "%s: only convert_essence takes a 'from' and a 'to'", label);
  if (effect != Effect::gain_essence && effect != Effect::steal_essence && has(part, "essence"))
    tell(problems, "%s: only gain_essence and steal_essence take an 'essence'", label);
  check_amount(problems, label, part);
  check_duration(problems, label, part);
  if (misplaced(part, "keyword", effect == Effect::grant_keyword, word<Keyword>(part, "keyword") != Keyword::none))
    tell(problems, "%s: grant_keyword, and only it, takes a 'keyword' of %s", label, listed(EQUIPMENT_KEYWORDS));
  // give_card takes a 'card' too, but as a reprisal effect it has left above, so mutate is the one
  // remaining owner of the key.
  if (misplaced(part, "card", effect == Effect::mutate, is_name(find(part, "card"))))
    tell(problems, "%s: mutate, and only it, takes a 'card' (the name of the form)", label);
  if (effect == Effect::open_rift && place.spell)
    tell(problems, "%s: only a unit has a location to open a rift in", label);
  check_parameters(problems, label, part);
  if (!check_target(problems, label, part, place.kind)) return problems;

  // A composed ability on a cast may belong to a spell. The card's own check then repeats this with the spell's target.
  const bool undecided = place.kind == Kind::ability && place.trigger == Trigger::on_cast && !place.spell;
  // The meaning functions read parameters through fallbacks, so a malformed part could earn a
  // misleading reason. They run on a part with no problem of form.
  if (problems.empty() && !undecided)
    if (const std::string reason = part_meaning(part, place); !reason.empty()) tell(problems, "%s: %s", label, reason);
  return problems;
}

}  // namespace qm::checks
