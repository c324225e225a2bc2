/*
 * Checks single battle units, mostly outside any match, and the codec that turns them into records
 * and back. Units are built from a card, changed through their methods or by writing to their
 * fields, and then asked for the numbers that follow. Only the test of conditions needs a Duel,
 * since its answers depend on neighbours, lane effects and mana.
 */
#include <gtest/gtest.h>

#include "core/battle/unit_codec.h"
#include "match_maker.h"

namespace qm {

namespace {
BattleUnit wounded(CardRef card, int damage) {
  BattleUnit unit(card);
  unit.take(damage);
  return unit;
}
}  // namespace

TEST(BattleUnit, MutationKeepsDamageAndGains) {
  // Damage is carried over, not the remaining health: 3 damage against Hare's 3 health kills it,
  // although Ox still had 2 left.
  BattleUnit hurt = wounded(unit_card("Ox", 3, 5), 3);
  hurt.mutate(unit_card("Hare", 2, 3));
  EXPECT_EQ(hurt.max_hp, 3);
  EXPECT_TRUE(hurt.dead);

  BattleUnit strong(unit_card("Hare", 2, 3));
  // Two more than the printed 2, and this gain moves to the new card: 5 + 2 = 7.
  strong.attack = 4;
  strong.mutate(unit_card("Ox", 5, 5));
  EXPECT_EQ(strong.attack, 7);
}

TEST(BattleUnit, ShieldSoaksUnlessPiercing) {
  // Piercing damage passes the shield and leaves it whole, so all 4 reach a unit with 3 health.
  // Otherwise the shield takes 2 and is gone, and the remaining 2 leave the unit at 1.
  for (const auto& [piercing, through, shield, dead] : {std::tuple(true, 4, 2, true), std::tuple(false, 2, 0, false)}) {
    BattleUnit unit(unit_card("Ox", 1, 3));
    unit.shield = 2;
    EXPECT_EQ(unit.take(4, piercing), through);
    EXPECT_EQ(unit.shield, shield);
    EXPECT_EQ(unit.dead, dead);
  }
}

TEST(BattleUnit, ARemovedModuleTakesItsGiftsAlongButNeverKills) {
  BattleUnit unit(unit_card("Ox", 1, 3));
  // The snapshot has to come before the module's gifts and bonus_since after them: the difference
  // is what take_module takes back.
  const Bonus before = unit.bonus_snapshot();
  unit.module = module_card("Plate", {}, {{"keywords", {"barrier"}}});
  unit.gain_keyword_states(unit.module);
  unit.max_hp += 3;
  // Losing the module's 3 health would give 2 - 3 = -1, so hp stops at 1 while max_hp goes from 6
  // back to 3.
  unit.hp = 2;
  unit.module_bonus = unit.bonus_since(before);
  unit.take_module();
  EXPECT_EQ(unit.hp, 1);
  EXPECT_EQ(unit.max_hp, 3);
  EXPECT_FALSE(unit.barrier);
}

TEST(BattleUnit, ConditionsAskTheBoard) {
  Duel match;
  match.lane_effects[1] = LaneEffect::parade_ground;
  const CardRef guard = unit_card("Guard", 2, 4, {}, {{"family", "soldier"}});
  const Unit left = match.put(0, 0, guard), middle = match.put(0, 1, guard), drill = match.put(0, 3, guard);
  match.put(0, 4, guard);
  // _met takes an interned ability, so the condition is wrapped in one. Its trigger and effect
  // play no part, as nothing is carried out.
  const auto holds = [&](const BattleUnit& unit, const Json& condition) {
    const AbilityRef asked = intern_ability(ability("on_attack", "poison", 1, {{"condition", condition}}));
    return match._met(unit, asked);
  };
  EXPECT_FALSE(holds(*middle, {{"flanked_by_allies", true}}));
  EXPECT_TRUE(holds(*drill, {{"flanked_by_allies", true}}));  // one neighbour is enough on the parade ground
  // Four guards stand on the board, but a unit does not count itself, so each has three allies of
  // its family.
  EXPECT_TRUE(holds(*left, {{"family_allies", 3}}));
  EXPECT_FALSE(holds(*left, {{"family_allies", 4}}));
  // All entries of a condition must hold, and mana_left asks for at least that much: 10 is met,
  // while 11 fails even though the slot is right.
  EXPECT_TRUE(holds(*left, {{"in_edge_slot", true}, {"mana_left", 10}}));
  EXPECT_FALSE(holds(*left, {{"in_edge_slot", true}, {"mana_left", 11}}));
  EXPECT_TRUE(holds(*left, {{"phase_of_the_moon", 3}}));  // an unknown condition always holds
}

TEST(BattleUnit, ChargeBars) {
  const auto discharge = [](int threshold, const Json& more = {}) {
    Json record = {{"counter", "charge"}, {"threshold", threshold}, {"effects", {part("shield", "self", 1)}}};
    if (more.is_object()) record.update(more);
    return ability("on_counter_threshold", "discharge", 0, record);
  };
  const Json once_a_turn = {{"limit", {{"mode", "once"}, {"period", "turn"}}}};
  BattleUnit unit(
      unit_card("Coil", 1, 3, {discharge(4), discharge(2, once_a_turn)}, {{"counters", {{"evolution", 2}}}}));
  // Discharges come sorted by threshold, so the first is the one at 2, although the card lists it
  // second.
  const AbilityRef limited = unit.discharges_of(Counter::charge)[0].ability;
  unit.spend_use(BattleUnit::use_key(limited), limited->limit);
  // Three charges reach the threshold of 2, but its use for this turn is spent, and 4 is still out
  // of reach. So nothing is pending.
  unit.counters[Counter::charge] = 3;
  EXPECT_EQ(unit.active_thresholds(Counter::charge), Thresholds{4});
  EXPECT_EQ(unit.pending_threshold(Counter::charge), 0);

  const std::vector<ChargeBar> bars = unit.charge_bars();
  ASSERT_EQ(bars.size(), 2u);
  EXPECT_TRUE(bars[0].inert);  // the counter that the card names without a discharge
  // The spent threshold stays on the bar; only next skips it.
  EXPECT_EQ(bars[1].thresholds, (std::vector<int>{2, 4}));
  EXPECT_EQ(bars[1].next, 4);

  unit.upgrades.push_back(limited);  // the same ability again shares its uses
  EXPECT_EQ(unit.charge_abilities().size(), 2u);
  // Dropping the charges does not give the spent use back.
  unit.drop_charges();
  EXPECT_EQ(unit.uses_left(BattleUnit::use_key(limited), limited->limit), 0);
}

TEST(UnitCodec, EveryFieldSurvivesTheWayThroughARecord) {
  const CardRef card = unit_card(
      "Sage", 2, 6, {ability("on_turn_start", "gain_essence", 1, {{"essence", "red"}})},
      {{"evolutions",
        {{{"id", "elder"},
          {"name", "Elder"},
          {"cost", {{"red", 1}}},
          {"effects", {{{"effect", "buff_attack"}, {"amount", 2}}, {{"effect", "regeneration"}, {"amount", 1}}}}}}}});
  // Fields are moved away from their defaults, so that one the codec forgets makes a difference.
  BattleUnit unit(card, 1, 4);
  unit.apply_evolution(card->evolutions[0]);
  unit.module = module_card("Lens", {});
  unit.module_state = ModuleState::spent;
  unit.equipment = equipment_card("Robe", {});
  unit.equipment_state = ModuleState::disabled;
  unit.granted_keywords.add(Keyword::taunt);
  unit.temp_keywords.add(word_of("future_keyword", Keyword::none));
  unit.upgrades.push_back(card->abilities[0]);
  unit.mark_altered(spell_card("Blessing", "unit", {}));
  unit.counters[Counter::charge] = 2;
  unit.charge_handled.push_back({Counter::charge, card->abilities[0]->id});
  unit.spend_use(BattleUnit::essence_key(Holder::card, 0, card->abilities[0]), DEFAULT_ESSENCE_LIMIT);
  unit.poison = 3;
  unit.prey = unit.barrier = true;

  const Json record = unit_record(unit);
  // A record has three entries besides those in UNIT_FIELDS, so an entry added outside that table
  // is noticed here.
  EXPECT_EQ(record.size(), UNIT_FIELDS.size() + 3);
  // The record goes through written text, so numbers and unknown words must survive that as well.
  const Unit back = unit_from_record(parse_json(write_json(record)), unit.layout);
  EXPECT_TRUE(same_json(unit_record(*back), record)) << write_json_pretty(unit_record(*back));
  EXPECT_EQ(back->display_signature(), unit.display_signature());
  EXPECT_EQ(back->atk(), unit.atk());
  EXPECT_EQ(back->uses_left(BattleUnit::essence_key(Holder::card, 0, card->abilities[0]), DEFAULT_ESSENCE_LIMIT), 0);
}

TEST(UnitCodec, ABrokenRecordGivesASoundUnit) {
  // Numbers out of range are pulled to the nearest valid one: owner 9 becomes 1 and the huge slot
  // becomes 8, the last on the classic board. Values of a wrong type do not stop the reading; only
  // a null record gives no unit.
  const Unit unit = unit_from_record({{"owner", 9}, {"slot", 1e12}, {"hp", "many"}, {"upgrades", 3}, {"counters", {1}}},
                                     BoardLayout::classic());
  ASSERT_TRUE(unit);
  EXPECT_EQ(unit->owner, 1);
  EXPECT_EQ(unit->slot, 8);
  EXPECT_FALSE(unit_from_record(nullptr, BoardLayout::classic()));
}

}  // namespace qm
