// Which trigger may carry which effect, where the parts of an ability may aim, and the groups of words that the rules
// and the checks of the card data refer to. Every list is in the order in which it is shown.
#pragma once

#include <algorithm>
#include <array>
#include <initializer_list>
#include <string>
#include <string_view>

#include "core/catalogue/vocab.h"

namespace qm {

// A read-only view of one of the constant lists below.
template <class Word>
struct Words {
  // The view owns nothing: it points into the array it was made from, so that array must outlive
  // it. The inline constexpr lists in this header last for the whole program; a view of a local or
  // temporary array would dangle.
  const Word* first = nullptr;
  size_t count = 0;
  // With no list, first is null and count is 0, so begin() equals end() and a loop over the view
  // runs zero times. Callers need no separate null check.
  constexpr Words() = default;
  // Not explicit, so a function that returns Words can return an array as it stands. N is deduced
  // here and kept in count, which lets lists of different lengths share one type.
  template <size_t N>
  constexpr Words(const std::array<Word, N>& list) : first(list.data()), count(N) {}
  constexpr const Word* begin() const { return first; }
  constexpr const Word* end() const { return first + count; }
  constexpr size_t size() const { return count; }
  constexpr bool empty() const { return count == 0; }
};

// Cards
inline constexpr std::array CARD_TYPES = {CardType::unit, CardType::spell, CardType::tactical_module};
// Neutral is left out and has its own constant below; a loop over this list does not reach it.
inline constexpr std::array CARD_FACTIONS = {Faction::empire, Faction::forge,       Faction::wild,
                                             Faction::veil,   Faction::primordials, Faction::corsairs};
inline constexpr Faction NEUTRAL_FACTION = Faction::neutral;
inline constexpr std::string_view CORE_SET = "core";

// Keywords, by the traits in their rows (keywords.h)
template <class Chosen>
constexpr auto keywords_that(Chosen chosen) {
  // The count has to be a constant, since it sizes the array, so the predicate is created anew
  // from its type instead of being read from the parameter. That works for lambdas without
  // captures; one with a capture has no default constructor and does not compile here.
  constexpr size_t COUNT = std::count_if(std::begin(KEYWORD_TABLE), std::end(KEYWORD_TABLE),
                                         [](const KeywordRow& row) { return Chosen()(row.traits); });
  std::array<Keyword, COUNT> list{};
  size_t place = 0;
  // The same stateless predicate as in the count decides here, so place ends exactly at COUNT and
  // no entry stays at its default. The result keeps the order of the rows.
  for (const KeywordRow& row : KEYWORD_TABLE)
    if (chosen(row.traits)) list[place++] = row.keyword;
  return list;
}
inline constexpr auto EQUIPMENT_KEYWORDS = keywords_that([](const KeywordTraits&) { return true; });
// This list and KEYWORD_STATES split the table by is_state: each row is in exactly one of them,
// and EQUIPMENT_KEYWORDS holds both halves.
inline constexpr auto GRANTABLE_KEYWORDS = keywords_that([](const KeywordTraits& traits) { return !traits.is_state; });
inline constexpr auto KEYWORD_STATES = keywords_that([](const KeywordTraits& traits) { return traits.is_state; });
// Tests needs_blows alone, without a look at is_state, so a state with that trait would be listed
// too.
inline constexpr auto STRUCTURE_FORBIDDEN_KEYWORDS =
    keywords_that([](const KeywordTraits& traits) { return traits.needs_blows; });

// Effects by trigger. A trigger without a list carries nothing.
Words<Effect> card_effects(Trigger trigger);
Words<Effect> equipment_effects(Trigger trigger);

// Parts: the aims that a discharge or an evolution may name for an effect, the default first; empty when the effect is
// no such part. `none` is the aim of parts that take no target.
Words<Aim> part_aims(Effect effect);
// Compares enum values, so it depends on the order of the Effect list in vocab.h: damage is 1 and
// plunder is 39. With that, none (0) and combo_attack (40) give false. An effect inserted between
// the two becomes a part, and one moved out stops being one.
constexpr bool is_part_effect(Effect effect) { return effect >= Effect::damage && effect <= Effect::plunder; }
Aim default_aim(Effect effect);  // "self" for an effect outside the table

// Aims
inline constexpr std::array FIELD_AIMS = {
    Aim::self,          Aim::opposing_unit, Aim::opposing_lane_units, Aim::ally_in_lane, Aim::other_allies_in_lane,
    Aim::all_own_units, Aim::all_units,     Aim::all_enemy_units,     Aim::own_family,   Aim::own_faction};
// FIELD_AIMS without all_own_units, all_units, all_enemy_units and own_faction.
inline constexpr std::array HOLDER_AIMS = {Aim::self,         Aim::opposing_unit,        Aim::opposing_lane_units,
                                           Aim::ally_in_lane, Aim::other_allies_in_lane, Aim::own_family};
// Repeats the ten FIELD_AIMS in the same order and adds chosen, attacker and attacked_unit. The
// lists are written out separately, so an aim added to one does not appear in the other by itself.
inline constexpr std::array UNIT_AIMS = {
    Aim::self,          Aim::opposing_unit, Aim::opposing_lane_units, Aim::ally_in_lane, Aim::other_allies_in_lane,
    Aim::all_own_units, Aim::all_units,     Aim::all_enemy_units,     Aim::own_family,   Aim::own_faction,
    Aim::chosen,        Aim::attacker,      Aim::attacked_unit};
inline constexpr std::array BASE_AIMS = {Aim::own_base, Aim::enemy_base};
// The aim chosen is also in UNIT_AIMS, so the aim alone does not tell whether a slot or a unit is
// meant.
inline constexpr std::array SLOT_AIMS = {Aim::same_location_slots, Aim::chosen};
inline constexpr std::array DRAW_AIMS = {Aim::self, Aim::own_base, Aim::enemy_base};

// Groups of effects
inline constexpr std::array COMPOSED_ONLY = {Effect::combo_attack, Effect::reduce_damage, Effect::banner};
// The last three values in the range of is_part_effect. They are in DISCHARGE_NO_AMOUNT as well.
inline constexpr std::array UNTARGETED_PARTS = {Effect::open_rift, Effect::hire, Effect::plunder};
// All three lie after plunder in the enum, so is_part_effect is false for them.
inline constexpr std::array REPRISAL_EFFECTS = {Effect::give_card, Effect::next_turn_mana, Effect::mana_crystal};
// Here grant_keyword is listed although it is in DISCHARGE_TIMED too: having no amount does not
// rule out a duration.
inline constexpr std::array DISCHARGE_NO_AMOUNT = {Effect::cleanse,    Effect::grant_keyword, Effect::destroy,
                                                   Effect::push,       Effect::move_lane,     Effect::return_to_hand,
                                                   Effect::swap_stats, Effect::remove_module, Effect::reactivate_module,
                                                   Effect::revive,     Effect::grant_ability, Effect::mark_prey,
                                                   Effect::terror,     Effect::mutate,        Effect::open_rift,
                                                   Effect::hire,       Effect::plunder};
inline constexpr std::array PART_DURATIONS = {Effect::buff_attack, Effect::debuff_attack, Effect::grant_keyword,
                                              Effect::buff_health, Effect::debuff_health};
// PART_DURATIONS without the two health effects.
inline constexpr std::array DISCHARGE_TIMED = {Effect::buff_attack, Effect::debuff_attack, Effect::grant_keyword};
// Also drawn from PART_DURATIONS, but with buff_health in and both debuffs out.
inline constexpr std::array EVOLUTION_LASTING = {Effect::buff_attack, Effect::buff_health, Effect::grant_keyword};
// The five PART_DURATIONS plus reduce_damage and banner from COMPOSED_ONLY; combo_attack, the
// third of that group, is not among them.
inline constexpr std::array STANDING_EFFECTS = {Effect::buff_attack,   Effect::buff_health,   Effect::debuff_attack,
                                                Effect::debuff_health, Effect::grant_keyword, Effect::reduce_damage,
                                                Effect::banner};
inline constexpr std::array SLOT_EFFECTS = {Effect::summon, Effect::revive};
// Leaves out gain_essence, so a test against this list does not cover every essence effect.
inline constexpr std::array ESSENCE_MOVES = {Effect::convert_essence, Effect::steal_essence};
inline constexpr std::array CHARGE_EFFECTS = {Effect::gain_counter, Effect::discharge};
// Exactly the overlap of LANE_TARGET_EFFECTS and GLOBAL_EFFECTS below, so these two pass a check
// against either list.
inline constexpr std::array CASTER_EFFECTS = {Effect::draw_cards, Effect::mana_crystal};  // serve the caster
inline constexpr std::array LANE_TARGET_EFFECTS = {Effect::damage_lane, Effect::stun,        Effect::burn,
                                                   Effect::poison,      Effect::frostbite,   Effect::debuff_attack,
                                                   Effect::draw_cards,  Effect::mana_crystal};
inline constexpr std::array GLOBAL_EFFECTS = {
    Effect::draw_cards, Effect::mana_crystal,          Effect::buff_all_own,
    Effect::heal_base,  Effect::grant_keyword_all_own, Effect::damage_enemy_base,
    Effect::damage_all};
Words<Effect> base_target_effects(SpellTarget target);  // of a spell that may aim at a base; else empty
Effect base_spell_effect(SpellTarget target);           // what its parts may do to the chosen base; else none

// Groups of triggers
inline constexpr std::array UPGRADE_TRIGGERS = {Trigger::on_attack, Trigger::on_take_damage, Trigger::on_turn_start,
                                                Trigger::on_turn_end, Trigger::passive};
// The one trigger list here with on_counter_full and on_counter_threshold. Unlike UPGRADE_TRIGGERS
// it has no passive.
inline constexpr std::array CHARGE_UPGRADE_TRIGGERS = {
    Trigger::on_attack,       Trigger::on_take_damage,       Trigger::on_turn_start, Trigger::on_turn_end,
    Trigger::on_spell_cast,   Trigger::on_hit_base,          Trigger::on_targeted,   Trigger::on_edge,
    Trigger::on_counter_full, Trigger::on_counter_threshold, Trigger::on_nightfall};
// Shares nine triggers with CHARGE_UPGRADE_TRIGGERS; on_death and passive stand in place of the
// two counter triggers.
inline constexpr std::array COMPOSED_UPGRADE_TRIGGERS = {
    Trigger::on_attack,   Trigger::on_death,      Trigger::on_take_damage, Trigger::on_turn_start,
    Trigger::on_turn_end, Trigger::passive,       Trigger::on_targeted,    Trigger::on_edge,
    Trigger::on_hit_base, Trigger::on_spell_cast, Trigger::on_nightfall};
inline constexpr std::array ESSENCE_UPGRADE_TRIGGERS = {Trigger::on_attack,      Trigger::on_death,
                                                        Trigger::on_take_damage, Trigger::on_turn_start,
                                                        Trigger::on_turn_end,    Trigger::on_targeted};
// ESSENCE_UPGRADE_TRIGGERS plus on_edge and the three COMBO_TRIGGERS.
inline constexpr std::array ESSENCE_TRIGGERS = {
    Trigger::on_deploy,   Trigger::on_attack, Trigger::on_take_damage, Trigger::on_death,    Trigger::on_turn_start,
    Trigger::on_turn_end, Trigger::on_cast,   Trigger::on_install,     Trigger::on_targeted, Trigger::on_edge};
inline constexpr std::array LIMITED_MODE_TRIGGERS = {Trigger::on_attack, Trigger::on_turn_start, Trigger::on_turn_end,
                                                     Trigger::on_deploy, Trigger::on_death};
// A list of exceptions: a trigger newly added to the vocabulary is not forbidden until it is
// entered here.
inline constexpr std::array CONDITION_FORBIDDEN_TRIGGERS = {Trigger::on_install, Trigger::on_cast, Trigger::on_edge};
inline constexpr std::array REMOVE_TRIGGERS = {Trigger::on_deploy, Trigger::on_attack, Trigger::on_death,
                                               Trigger::on_take_damage, Trigger::on_cast};
inline constexpr std::array COMBO_TRIGGERS = {Trigger::on_cast, Trigger::on_deploy, Trigger::on_install};
inline constexpr std::array ATTACKER_TRIGGERS = {Trigger::on_take_damage, Trigger::on_targeted, Trigger::on_life_lost};

// Groups of conditions
inline constexpr std::array CONDITIONS = {
    Condition::killed_unit,   Condition::survived_turns, Condition::min_kills,
    Condition::hp_at_most,    Condition::in_edge_slot,   Condition::first_hit_this_turn,
    Condition::family_allies, Condition::faction_allies, Condition::flanked_by_allies,
    Condition::at_night,      Condition::mana_left};
// Condition has no none, unlike most vocabularies: value 0 is killed_unit, the first entry here. A
// zeroed Condition therefore reads as a real one, and "no condition" has to be kept in some other
// way.
inline constexpr std::array FLAG_CONDITIONS = {Condition::killed_unit, Condition::in_edge_slot,
                                               Condition::first_hit_this_turn, Condition::flanked_by_allies,
                                               Condition::at_night};
inline constexpr std::array UNMET_ON_DEPLOY = {Condition::killed_unit, Condition::min_kills, Condition::survived_turns};
// This group, MATCH_CONDITIONS and SOURCE_CONDITIONS do not overlap, and they do not cover
// everything: killed_unit, survived_turns, min_kills, hp_at_most and mana_left are in none of the
// three.
inline constexpr std::array BOARD_CONDITIONS = {Condition::family_allies, Condition::faction_allies,
                                                Condition::flanked_by_allies};
inline constexpr std::array MATCH_CONDITIONS = {Condition::at_night};
inline constexpr std::array SOURCE_CONDITIONS = {Condition::in_edge_slot, Condition::first_hit_this_turn};

// Counters
std::string counter_name(Counter counter);  // "Charge"
int counter_threshold(Counter counter);     // the value that fills it on a card that names none

}  // namespace qm
