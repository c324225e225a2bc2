/*
 * Holds the tables that say which effects a trigger allows on a card or an equipment module, which
 * aims a part's effect may take, and which effects a spell may have on a base. Switches map each
 * trigger or effect to its table, and an empty result means that nothing is allowed there. Order
 * matters in the aim and base spell tables, because default_aim() and base_spell_effect() take the
 * first entry; in the tables by trigger, membership is what counts in this code. The counters'
 * names and thresholds stand at the end.
 */
#include "core/catalogue/rule_tables.h"

#include "base/text.h"

namespace qm {

namespace {

using E = Effect;
using A = Aim;

// Effects of a card's ability, by trigger
// clang-format off
constexpr std::array CARD_ON_CAST = {
    E::damage, E::burn, E::cleanse, E::debuff_attack, E::buff_health, E::immobilize, E::proliferate, E::push,
    E::remove_module, E::revive, E::shield, E::silence, E::stun, E::vulnerable, E::draw_cards, E::buff_all_own,
    E::heal_base, E::grant_keyword_all_own, E::damage_enemy_base, E::heal, E::damage_lane, E::poison, E::buff_attack,
    E::frostbite, E::grant_keyword, E::grant_ability, E::swap_stats, E::return_to_hand, E::move_lane, E::damage_all,
    E::destroy, E::debuff_health, E::gain_essence, E::mana_crystal, E::mark_prey, E::terror, E::composed};
// clang-format on
constexpr std::array CARD_ON_ATTACK = {E::extra_base_damage, E::poison,       E::remove_module, E::consume_bonus,
                                       E::frostbite,         E::proliferate,  E::draw_cards,    E::draw_on_base_hit,
                                       E::gain_counter,      E::gain_essence, E::composed};
// replace_module is allowed under this trigger alone, and GEAR_ON_INSTALL is the same set without
// it.
constexpr std::array CARD_ON_INSTALL = {E::bonus_attack,   E::bonus_health, E::combo_attack,
                                        E::replace_module, E::shield,       E::reactivate_module,
                                        E::gain_counter,   E::gain_essence, E::composed};
constexpr std::array CARD_ON_TAKE_DAMAGE = {E::reactive_armor, E::reduce_damage, E::remove_module, E::return_damage,
                                            E::gain_counter,   E::gain_essence,  E::composed};
constexpr std::array CARD_ON_TURN_END = {E::plated, E::ritual, E::gain_counter, E::gain_essence, E::composed};
constexpr std::array CARD_PASSIVE = {E::banner, E::composed};
// Death may give essence but not counters: gain_counter is absent here and from GEAR_ON_DEATH.
constexpr std::array CARD_ON_DEATH = {E::damage_opposing, E::damage_opposing_lane, E::heal_base, E::remove_module,
                                      E::summon,          E::gain_essence,         E::composed};
constexpr std::array CARD_ON_DEPLOY = {E::edge_bonus,      E::heal_lane,    E::remove_module, E::shield_lane,
                                       E::damage_opposing, E::shield,       E::draw_cards,    E::swap_stats_opposing,
                                       E::return_opposing, E::gain_counter, E::gain_essence,  E::composed};
constexpr std::array CARD_ON_EDGE = {E::buff_attack, E::gain_counter, E::gain_essence, E::composed};
constexpr std::array CARD_ON_TARGETED = {E::shield, E::gain_counter, E::gain_essence, E::composed};
constexpr std::array CARD_ON_TURN_START = {E::regenerate, E::reactivate_module, E::gain_counter, E::gain_essence,
                                           E::composed};
// Shared by three card triggers, so an effect added here becomes legal for on_spell_cast,
// on_hit_base and on_nightfall at once. Equipment follows for the last two, while its
// on_spell_cast has a table of its own.
constexpr std::array COUNTER_OR_COMPOSED = {E::gain_counter, E::composed};
constexpr std::array DISCHARGE = {E::discharge};
constexpr std::array COMPOSED = {E::composed};

// Effects of an equipment module's ability, by trigger
constexpr std::array GEAR_ON_INSTALL = {E::bonus_attack,      E::bonus_health, E::shield,       E::combo_attack,
                                        E::reactivate_module, E::gain_counter, E::gain_essence, E::composed};
// Equipment gets the card's effects for this trigger without remove_module, which no equipment
// trigger allows.
constexpr std::array GEAR_ON_TAKE_DAMAGE = {E::reduce_damage, E::reactive_armor, E::return_damage,
                                            E::gain_counter,  E::gain_essence,   E::composed};
constexpr std::array GEAR_ON_ATTACK = {E::poison,       E::extra_base_damage, E::frostbite, E::proliferate,
                                       E::gain_counter, E::gain_essence,      E::composed};
constexpr std::array GEAR_ON_DEATH = {E::damage_opposing, E::damage_opposing_lane, E::heal_base, E::gain_essence,
                                      E::composed};
constexpr std::array GEAR_ON_TURN_END = {E::ritual, E::plated, E::gain_counter, E::gain_essence, E::composed};
// Wider than the card's table for the same trigger, which lacks ritual and plated. An effect
// allowed on equipment is thus not always allowed on a card.
constexpr std::array GEAR_ON_SPELL_CAST = {E::ritual, E::plated, E::gain_counter, E::composed};
constexpr std::array GEAR_SOURCES = {E::gain_counter, E::gain_essence, E::composed};

// Aims of a part, the default first
constexpr std::array DAMAGE_AIMS = {A::enemy_base, A::opposing_unit,   A::opposing_lane_units,  A::all_units,
                                    A::self,       A::ally_in_lane,    A::other_allies_in_lane, A::all_own_units,
                                    A::own_base,   A::all_enemy_units, A::own_family,           A::own_faction};
// The same twelve aims as DAMAGE_AIMS in another order: heal defaults to self, damage to
// enemy_base. An aim added to one table does not reach the other.
constexpr std::array HEAL_AIMS = {A::self,          A::own_base,        A::ally_in_lane,        A::other_allies_in_lane,
                                  A::all_own_units, A::opposing_unit,   A::opposing_lane_units, A::all_units,
                                  A::enemy_base,    A::all_enemy_units, A::own_family,          A::own_faction};
constexpr std::array OWN_UNITS = {A::self,          A::ally_in_lane,    A::other_allies_in_lane,
                                  A::all_own_units, A::opposing_unit,   A::opposing_lane_units,
                                  A::all_units,     A::all_enemy_units, A::own_family,
                                  A::own_faction};
// The same ten aims as OWN_UNITS, only led by the opposing ones. The choice between the two tables
// therefore changes a part's default aim, not what an author may write.
constexpr std::array ENEMY_UNITS = {A::opposing_unit,        A::opposing_lane_units, A::self,      A::ally_in_lane,
                                    A::other_allies_in_lane, A::all_own_units,       A::all_units, A::all_enemy_units,
                                    A::own_family,           A::own_faction};
constexpr std::array FREE_SLOTS = {A::same_location_slots};
// A list holding `none` differs from an empty list: the effect is a valid part that takes no
// target, whereas an empty list means the effect has no aims as a part.
constexpr std::array NO_TARGET = {A::none};

// The first entry is the one base_spell_effect() returns, so damage must stay in front here and
// heal in the next table.
constexpr std::array ENEMY_BASE_SPELL = {E::damage, E::draw_cards, E::mana_crystal};
constexpr std::array OWN_BASE_SPELL = {E::heal, E::draw_cards, E::mana_crystal};

}  // namespace

// A missing or misspelt trigger is read as `none` by trigger_of() and so ends with the empty list.
// The switch has no default label, which lets the compiler warn when a new trigger has no case.
Words<Effect> card_effects(Trigger trigger) {
  switch (trigger) {
    case Trigger::on_cast: return CARD_ON_CAST;
    case Trigger::on_attack: return CARD_ON_ATTACK;
    case Trigger::on_install: return CARD_ON_INSTALL;
    case Trigger::on_take_damage: return CARD_ON_TAKE_DAMAGE;
    case Trigger::on_turn_end: return CARD_ON_TURN_END;
    case Trigger::passive: return CARD_PASSIVE;
    case Trigger::on_death: return CARD_ON_DEATH;
    case Trigger::on_deploy: return CARD_ON_DEPLOY;
    case Trigger::on_edge: return CARD_ON_EDGE;
    case Trigger::on_targeted: return CARD_ON_TARGETED;
    case Trigger::on_turn_start: return CARD_ON_TURN_START;
    case Trigger::on_spell_cast:
    case Trigger::on_hit_base:
    case Trigger::on_nightfall: return COUNTER_OR_COMPOSED;
    case Trigger::on_counter_full:
    case Trigger::on_counter_threshold: return DISCHARGE;
    case Trigger::on_life_lost: return COMPOSED;
    case Trigger::none: break;
  }
  return {};
}

// Triggers with narrower or different rules for equipment have their own tables; the others are
// handed on to card_effects(), so a change to those card tables changes equipment too. on_cast and
// on_life_lost allow nothing here, although cards have effects for both.
Words<Effect> equipment_effects(Trigger trigger) {
  switch (trigger) {
    case Trigger::on_install: return GEAR_ON_INSTALL;
    case Trigger::on_take_damage: return GEAR_ON_TAKE_DAMAGE;
    case Trigger::on_attack: return GEAR_ON_ATTACK;
    case Trigger::on_death: return GEAR_ON_DEATH;
    case Trigger::on_turn_end: return GEAR_ON_TURN_END;
    case Trigger::on_spell_cast: return GEAR_ON_SPELL_CAST;
    case Trigger::on_deploy: return GEAR_SOURCES;
    case Trigger::on_edge: return GEAR_SOURCES;
    case Trigger::on_turn_start:
    case Trigger::on_targeted:
    case Trigger::passive:
    case Trigger::on_hit_base:
    case Trigger::on_nightfall:
    case Trigger::on_counter_full:
    case Trigger::on_counter_threshold: return card_effects(trigger);  // the same as on cards
    case Trigger::on_cast:
    case Trigger::on_life_lost:
    case Trigger::none: break;
  }
  return {};
}

// The cases name the effects whose aims differ from the usual enemy-first list.
Words<Aim> part_aims(Effect effect) {
  switch (effect) {
    case E::damage: return DAMAGE_AIMS;
    case E::heal: return HEAL_AIMS;
    case E::shield:
    case E::buff_attack:
    case E::buff_health:
    case E::grant_keyword:
    case E::cleanse:
    case E::reactivate_module:
    case E::grant_ability:
    case E::ritual:
    case E::plated:
    case E::mutate: return OWN_UNITS;
    case E::draw_cards: return DRAW_AIMS;
    case E::summon:
    case E::revive: return FREE_SLOTS;
    case E::gain_essence:
    case E::convert_essence:
    case E::steal_essence:
    case E::open_rift:
    case E::hire:
    case E::plunder: return NO_TARGET;
    // A part effect without a case of its own lands here and aims at opposing_unit by default, so
    // a new effect meant for its owner's side needs a case above. Effects that are no parts get no
    // aims.
    default: return is_part_effect(effect) ? Words<Aim>(ENEMY_UNITS) : Words<Aim>();
  }
}

// For example, damage gives enemy_base, summon gives same_location_slots and gain_essence gives
// none. The test for an empty list must come first, as there is no first entry to read; such
// effects fall back to self.
Aim default_aim(Effect effect) {
  const Words<Aim> aims = part_aims(effect);
  return aims.empty() ? Aim::self : *aims.begin();
}

Words<Effect> base_target_effects(SpellTarget target) {
  if (target == SpellTarget::enemy_unit_or_base) return ENEMY_BASE_SPELL;
  if (target == SpellTarget::ally_unit_or_base) return OWN_BASE_SPELL;
  return {};
}

// enemy_unit_or_base gives damage and ally_unit_or_base gives heal; a target that includes no base
// gives none.
Effect base_spell_effect(SpellTarget target) {
  const Words<Effect> effects = base_target_effects(target);
  return effects.empty() ? Effect::none : *effects.begin();
}

// Counters

std::string counter_name(Counter counter) {
  // The evolution counter is shown under a name unlike its id, so this text cannot serve to look
  // the counter up again.
  if (counter == Counter::charge) return "Charge";
  if (counter == Counter::evolution) return "Level";
  return title_case(text_of(counter));
}

// Any counter other than evolution gets 3, including one added later without a rule here.
int counter_threshold(Counter counter) { return counter == Counter::evolution ? 2 : 3; }

}  // namespace qm
