/*
 * Tests how abilities, spells and placement effects change a battle. Units are put on chosen
 * slots, then a test either runs whole steps such as resolve_turn and next_turn or calls a single
 * internal method, and reads the result from units, hands, essence or events. The helpers source
 * and discharge form the two halves of a charge bar: one adds points to the charge counter, the
 * other fires at a threshold. Methods called on their own skip the normal flow of a turn, so such
 * tests call refresh_auras or resolve_deaths themselves where the outcome depends on them.
 */
#include <gtest/gtest.h>

#include "match_maker.h"

namespace qm {

namespace {

Json source(const char* trigger, int amount, const Json& more = {}) {
  Json record = ability(trigger, "gain_counter", amount, {{"counter", "charge"}});
  // The default argument is null, which cannot be merged like an object. Fields in more are merged
  // last and so replace the ones set above.
  if (more.is_object()) record.update(more);
  return record;
}
Json discharge(int threshold, std::vector<Json> parts, const Json& more = {}) {
  Json record = ability("on_counter_threshold", "discharge", 0,
                        {{"counter", "charge"}, {"threshold", threshold}, {"effects", parts}});
  if (more.is_object()) record.update(more);
  return record;
}

}  // namespace

// ----- Standing effects

TEST(Auras, HealthComesAndGoesWithoutHealingOrKilling) {
  Duel match;
  const CardRef priest =
      unit_card("Priest", 0, 9, {composed("passive", {part("buff_health", "other_allies_in_lane", 2)})});
  const Unit ox = match.put(0, 0, unit_card("Ox", 3, 5));
  const Unit holder = match.put(0, 1, priest);
  // Refreshes the auras before it compares, because a change of silence shows in the hit points
  // only after that.
  const auto expect = [&](int hp, int max_hp, int withheld) {
    match.refresh_auras();
    EXPECT_EQ(ox->hp, hp);
    EXPECT_EQ(ox->max_hp, max_hp);
    EXPECT_EQ(ox->aura_withheld, withheld);
  };
  expect(7, 7, 0);
  ox->take(3);
  holder->silence = 1;
  // The ox has 4 of 7 left. Its maximum drops to 5, but 4 still fits below that, so no hit point
  // is taken and the 2 are noted as withheld.
  expect(4, 5, 2);
  holder->silence = 0;
  // The maximum rises again, but the withheld 2 are not handed out a second time. Without that
  // note, switching the aura off and on would heal the ox from 4 to 6.
  expect(4, 7, 0);
  ox->heal(9);
  holder->silence = 1;
  // From full health at 7 the loss of the aura really takes 2 hit points, so nothing has to be
  // withheld.
  expect(5, 5, 0);
}

TEST(Auras, WhoLiesDeadOrIsTooWeakGivesHealthBackLater) {
  Duel match;
  const Unit holder = match.put(
      0, 0, unit_card("Priest", 0, 9, {composed("passive", {part("buff_health", "other_allies_in_lane", 2)})}));
  const Unit bird = match.put(0, 1, unit_card("Phoenix", 1, 3)), ox = match.put(0, 2, unit_card("Ox", 3, 5));
  match.refresh_auras();
  bird->reborn = true;
  // With a maximum of 1 the ox cannot give back the 2 that the aura lent it, as it would drop
  // below zero.
  ox->max_hp = ox->hp = 1;
  for (const Unit& unit : {holder, bird}) unit->take(9);
  match.resolve_deaths();
  // The bird returns with its own maximum of 3, free of the aura it had when it fell.
  EXPECT_EQ(bird->max_hp, 3);
  ox->max_hp += 4;
  match.refresh_auras();
  // The debt is settled once there is room for it: 1 + 4 - 2 = 3.
  EXPECT_EQ(ox->max_hp, 3);
}

TEST(Auras, BannersStayInTheirLocation) {
  Duel match;
  match.put(0, 2, unit_card("Bearer", 1, 5, {ability("passive", "banner", 2)}));
  const Unit beside = match.put(0, 1, unit_card("A", 1, 5)), beyond = match.put(0, 3, unit_card("B", 1, 5));
  match.put(0, 0, unit_card("Bearer", 1, 5, {ability("passive", "banner", 2)}));
  // The second refresh must not add the bonuses again. Slots 0 to 2 share a location, so the unit
  // between two bearers has 1 + 2 + 2 = 5, while slot 3 belongs to the next location and gets
  // nothing.
  match.refresh_auras();
  match.refresh_auras();
  EXPECT_EQ(beside->atk(), 5);
  EXPECT_EQ(beyond->atk(), 1);
}

// ----- Charges

TEST(Charges, PointsFillOneThresholdAfterTheOther) {
  Duel match;
  const Unit coil = match.put(0, 0,
                              unit_card("Coil", 0, 9,
                                        {source("on_spell_cast", 3), discharge(2, {part("shield", "self", 1)}),
                                         discharge(4, {part("buff_attack", "self", 5, {{"duration", "permanent"}})})}));
  // One point is there and three arrive. The first of them reaches 2 and fires the shield, the
  // other two go on to 4 and fire the buff, and then the bar is empty. If it were emptied at 2
  // already, the second threshold would not be reached.
  coil->counters[Counter::charge] = 1;
  match._charge(coil, Trigger::on_spell_cast);
  EXPECT_EQ(coil->shield, 1);
  EXPECT_EQ(coil->attack, 5);
  EXPECT_EQ(coil->counter_value(Counter::charge), 0);
  EXPECT_EQ(kinds_of(match.flush_events()),
            (std::vector<std::string>{"charge", "discharge", "shield", "charge", "discharge", "buff"}));
}

TEST(Charges, WhatTheCleanUpWouldTakeIsHeldBack) {
  Duel match;
  const Unit coil = match.put(
      0, 0, unit_card("Coil", 1, 9, {source("on_turn_end", 1), discharge(1, {part("buff_attack", "self", 2)})}));
  match.put(1, 0, unit_card("Wall", 0, 30));
  match.resolve_turn();
  // The buff has no permanent duration and comes at the very end of the turn, where the clean-up
  // would remove it at once. It must still be there: 1 + 2 = 3.
  EXPECT_EQ(coil->atk(), 3);
  match.next_turn();
  EXPECT_EQ(coil->atk(), 3);
}

TEST(Charges, DamageOfADischargeIsAnsweredAfterwards) {
  Duel match;
  const Unit bomb =
      match.put(0, 0,
                unit_card("Bomb", 0, 9,
                          {source("on_turn_start", 1),
                           discharge(1, {part("damage", "all_enemy_units", 1), part("shield", "self", 5)})}));
  const Unit wasp =
      match.put(1, 5, unit_card("Wasp", 0, 9, {composed("on_take_damage", {part("damage", "attacker", 2)})}));
  // Rock stands opposite Wasp, so the later turn brings an ordinary strike, and the answer to it
  // costs Rock 2.
  match.put(0, 5, unit_card("Rock", 1, 9));
  match.next_turn();
  EXPECT_EQ(wasp->hp, 8);
  EXPECT_EQ(bomb->hp, 9);  // damage from abilities triggers no answers
  match.resolve_turn();
  EXPECT_EQ(match.players[0].field[5]->hp, 7);  // a strike does
}

TEST(Charges, OnlyTheFirstHitOfATurn) {
  Duel match;
  const Json first = {{"condition", {{"first_hit_this_turn", true}}}};
  // Each strike of 4 is reduced by 2, and the armour takes one more point from one of them, so 1 +
  // 2 = 3 get through.
  const Unit tank = match.put(1, 4,
                              unit_card("Tank", 0, 20,
                                        {ability("on_take_damage", "reduce_damage", 2, first),
                                         ability("on_take_damage", "reactive_armor", 1)}));
  match.put(0, 4, unit_card("Twin", 4, 9, {}, {{"keywords", {"double_attack"}}}));
  match.resolve_turn();
  // Both strikes are worked out before the first lands, so both are first hits; the armour acts once.
  EXPECT_EQ(tank->hp, 20 - 1 - 2);
  // This hit comes later in the same turn and is not the first any more, so all 4 points arrive.
  match._apply_spell_effect(spell_card("Bolt", "unit", {}), *intern_ability(ability("on_cast", "damage", 4)), tank);
  EXPECT_EQ(tank->hp, 17 - 4);
}

// ----- Composed abilities

TEST(Parts, PricesAreOnlyPaidForUsesThatAreLeft) {
  Duel match;
  const Json terms = {{"price", {{"red", 1}, {"any", 1}}}, {"limit", {{"mode", "once"}, {"period", "turn"}}}};
  const Unit mage =
      match.put(0, 0, unit_card("Mage", 0, 9, {composed("on_spell_cast", {part("shield", "self", 1)}, terms)}));
  const Abilities abilities = match._abilities(*mage, Trigger::on_spell_cast);
  Essence& held = match.players[0].essence;
  // The price asks for one red point, which is the second number, and one of any colour. Without
  // red nothing is paid at all, not even the part that could be, and the one use of the turn is
  // kept.
  held = {0, 0, 0, 3};
  match._run_composed(mage, abilities);
  EXPECT_EQ(held, (Essence{0, 0, 0, 3}));
  held = {0, 1, 0, 2};
  match._run_composed(mage, abilities);
  // Red pays for itself, and the free part of the price comes from the fullest colour, which goes
  // from 2 to 1.
  EXPECT_EQ(held, (Essence{0, 0, 0, 1}));
  held = {0, 2, 0, 2};
  match._run_composed(mage, abilities);
  // There is enough essence, but the use for this turn is spent, so nothing may be paid.
  EXPECT_EQ(sum(held), 4);
  EXPECT_EQ(mage->shield, 1);
}

TEST(Parts, EssenceIsTakenFromTheFullestColour) {
  Duel match;
  match.players[1].essence = {1, 2, 0, 0};
  // More is asked for than is there, so the theft ends at the 3 points the rival holds.
  match._steal_essence(0, EssenceKind::any, 5, 0);
  EXPECT_EQ(match.players[0].essence, (Essence{1, 2, 0, 0}));
  // Red points are not turned into red again. Of the 3 asked for, only the one green point
  // changes, which makes 2 + 1 = 3 red.
  match._convert_essence(0, EssenceKind::any, EssenceKind::red, 3, 0);
  EXPECT_EQ(match.players[0].essence, (Essence{0, 3, 0, 0}));
  std::vector<std::string> reasons;
  for (const Event& event : match.flush_events())
    if (event.kind == EventKind::essence) reasons.push_back(event.word("reason") + " " + event.word("color"));
  EXPECT_EQ(reasons, (std::vector<std::string>{"stolen green", "steal green", "stolen red", "steal red",
                                               "convert_out green", "convert_in red"}));
}

TEST(Parts, StolenPointsAreNotAnnouncedAfterwards) {
  Duel match;
  PlayerState& robbed = match.players[1];
  robbed.essence_revealed = {EssenceKind::red};
  robbed.essence_unassigned = 1;
  ASSERT_FALSE(match.assign_essence(1, {EssenceKind::red}));
  // The only point is taken after it was assigned a colour. The assignment must go with it, or a
  // later announcement would name a point that the seat no longer has.
  match._steal_essence(0, EssenceKind::any, 1, 0);
  EXPECT_EQ(match.public_essence(1), Essence{});
  EXPECT_EQ(robbed.essence_assigned, Essence{});
}

TEST(Parts, TheDeadStillActOnTheirDeath) {
  Duel match;
  const Unit bomb = match.put(0, 4,
                              unit_card("Bomb", 0, 1,
                                        {composed("on_death", {part("damage", "enemy_base", 3)}),
                                         composed("on_attack", {part("damage", "enemy_base", 9)})}));
  // The unit is dead but not yet cleared away. Its attack ability must stay silent, while its
  // death ability still runs, so the base loses 3 and not 3 + 9.
  bomb->take(1);
  match._run_composed(bomb, match._abilities(*bomb, Trigger::on_attack));
  match.resolve_deaths();
  EXPECT_EQ(match.base(1), 17);
}

TEST(Parts, AUnitBringsEachCardBackOnceATurn) {
  Duel match;
  const CardRef wolf = unit_card("Wolf", 1, 1);
  // Two copies of the same card lie there. The second call in a turn finds a card that this unit
  // has already brought back, so the other copy has to wait for the next turn.
  match.players[0].graveyard = {wolf, wolf};
  const Unit witch = match.put(0, 0, unit_card("Witch", 0, 9, {composed("on_spell_cast", {part("revive", "")})}));
  const Abilities abilities = match._abilities(*witch, Trigger::on_spell_cast);
  match._run_composed(witch, abilities);
  match._run_composed(witch, abilities);
  EXPECT_EQ(match.players[0].graveyard.size(), 1u);
  match.next_turn();
  match._run_composed(witch, abilities);
  EXPECT_TRUE(match.players[0].graveyard.empty());
}

// ----- Spells

TEST(Parts, AUnitThatLeftIsLeftAlone) {
  Duel match;
  match.put(1, 4, unit_card("Owl", 1, 3));
  const CardRef gust = spell_card("Gust", "enemy_unit",
                                  {composed("on_cast", {part("return_to_hand", "chosen"), part("push", "chosen")})});
  // A result that counts as false means that the order was accepted. The first part of the spell
  // takes the target off the field, and the second must then do nothing instead of pushing it back
  // into play.
  ASSERT_FALSE(match.order(0, gust, 4, 1));
  match.resolve_turn();
  EXPECT_EQ(match.players[1].hand.size(), 1u);
  EXPECT_EQ(match.players[1].alive_count(), 0);
}

TEST(Spells, AimedAtASlotNotAtAUnit) {
  Duel match;
  match.reveal_first = 1;
  const Unit first = match.put(1, 4, unit_card("First", 0, 5)), second = match.put(1, 5, unit_card("Second", 0, 5));
  ASSERT_FALSE(match.order(0, spell_card("Bolt", "enemy_unit", {ability("on_cast", "damage", 2)}), 4, 1));
  // A unit's place is stored twice, in the field and in the unit itself, so both are swapped. The
  // spell then hits whoever stands in slot 4: 5 - 2 = 3.
  std::swap(match.players[1].field[4], match.players[1].field[5]);
  std::swap(first->slot, second->slot);
  match.resolve_turn();
  EXPECT_EQ(first->hp, 5);
  EXPECT_EQ(second->hp, 3);
}

TEST(Spells, TheCasterIsServedThoughTheTargetIsGone) {
  Duel match;
  match.put(1, 4, unit_card("Wisp", 0, 1));
  const CardRef feast =
      spell_card("Feast", "enemy_unit",
                 {ability("on_cast", "damage", 1), ability("on_cast", "stun", 1), ability("on_cast", "draw_cards", 2)});
  // The first ability kills the target. The stun then has nobody to hold and may not report a
  // status, but the two cards are for the caster and still come.
  ASSERT_FALSE(match.order(0, feast, 4, 1));
  const Events events = match.resolve();
  EXPECT_EQ(match.players[0].hand.size(), 2u);
  EXPECT_EQ(count_kind(events, EventKind::status), 0);
}

TEST(Spells, OfTheGameDrawTheirCardsThoughTheTargetFalls) {
  int tried = 0;
  for (CardRef card : CardDB::load_cards()) {
    const bool ally = card->target == SpellTarget::ally_unit;
    if (!card->is_spell() || (!ally && card->target != SpellTarget::enemy_unit)) continue;
    // Adds up the cards that a spell promises, whether by an ability of its own or by a part
    // inside a composed one.
    size_t promised = 0;
    for (AbilityRef ability : card->abilities) {
      if (ability->effect == Effect::draw_cards) promised += ability->amount;
      for (AbilityRef part : ability->effects)
        if (part->effect == Effect::draw_cards) promised += part->amount;
    }
    if (promised == 0) continue;
    Duel match;
    // One hit point makes the target fall to even the smallest damage that comes before the draw.
    match.put(ally ? 0 : 1, 4, unit_card("Frail", 1, 1));
    EXPECT_EQ(match.order(0, card, 4, ally ? 0 : 1), ACCEPTED) << card->name;
    match.resolve();
    EXPECT_EQ(match.players[0].hand.size(), promised) << card->name;
    ++tried;
  }
  // Without this the test would pass even if no card of the catalog had matched the conditions.
  EXPECT_GT(tried, 0);
}

TEST(Spells, AStatusComesFromOneSourceOnceALife) {
  Duel match;
  const CardRef venom = spell_card("Venom", "unit", {});
  const Unit ox = match.put(0, 0, unit_card("Ox", 1, 9));
  // The second application from the same source is refused, so the poison stays at 2 instead of
  // rising to 4.
  for (int expected : {2, 2}) {
    match._apply_status(*ox, Effect::poison, 2, venom);
    EXPECT_EQ(ox->poison, expected);
  }
  match._apply_status(*ox, Effect::poison, 1, spell_card("Other", "unit", {}));
  // Another source has added 1, which makes 3. With the next life the first source may act again
  // and adds 2, for 5 in all.
  match.players[0].life_index = 1;
  match._apply_status(*ox, Effect::poison, 2, venom);
  EXPECT_EQ(ox->poison, 5);
  EXPECT_EQ(count_kind(match.flush_events(), EventKind::status_blocked), 1);
}

TEST(Spells, AStateGrantedForTheTurnHoldsAndEnds) {
  Duel match;
  const Unit ox = match.put(0, 0, unit_card("Ox", 1, 9));
  match.put(1, 0, unit_card("Bear", 4, 9));
  ASSERT_FALSE(match.order(
      0, spell_card("Ward", "ally_unit", {ability("on_cast", "grant_keyword", 0, {{"keyword", "stealth"}})}), 0));
  ASSERT_FALSE(match.order(
      0, spell_card("Bubble", "ally_unit", {ability("on_cast", "grant_keyword", 0, {{"keyword", "barrier"}})}), 0));
  match.resolve_turn();
  // The strike of 4 from the opposite slot does not reach the ox. Both states are gone after the
  // turn, whether they were used up or not.
  EXPECT_EQ(ox->hp, 9);
  EXPECT_FALSE(ox->stealth || ox->barrier);
  EXPECT_TRUE(ox->temp_keywords.empty());
}

// ----- Places

TEST(Placements, ContractsReserveAndPlunder) {
  Duel match;
  const CardRef guard = unit_card("Sellsword", 3, 3, {}, {{"contract", 1}});
  match.put(0, 4, guard)->contract = 1;
  match.reserve = {guard};
  match.players[1].graveyard = {unit_card("Relic", 1, 1)};
  match._hire(0);
  // The reserve and the rival's graveyard hold one card each, so the second call of either method
  // finds nothing and leaves the hand at 2.
  match._hire(0);
  match._plunder(0);
  match._plunder(0);
  EXPECT_EQ(match.players[0].hand.size(), 2u);
  match.resolve_turn();
  EXPECT_FALSE(match.players[0].field[4]);
  EXPECT_TRUE(match.players[0].graveyard.empty());  // the hireling leaves without dying
}

TEST(Placements, ARiftTurnsItsLocationAgainAndAgain) {
  Duel match;
  match.lane_effects[2] = LaneEffect::bastion;
  match._open_rift(2);
  // Opening a rift that is already open must not start its count again, and a location that does
  // not exist is ignored.
  match._open_rift(2);
  match._open_rift(9);
  for (int turn = 0; turn < 2; ++turn) match.next_turn();
  EXPECT_EQ(match.lane_effects[2], LaneEffect::bastion);
  // After two quiet turns the third one changes the location and sets the count back to its full
  // length, so the rift goes on.
  EXPECT_EQ(count_kind(match.next_turn(), EventKind::rift), 1);
  EXPECT_NE(match.lane_effects[2], LaneEffect::bastion);
  EXPECT_EQ(match.rifts.get(2), BattleState::RIFT_TURNS);

  // With a single effect in the pool, the next turning of the rift has to bring that one.
  match.rift_pool = {LaneEffect::dark_forest};
  while (match.lane_effects[2] != LaneEffect::dark_forest) match.next_turn();
  EXPECT_TRUE(match.moon_awake()) << "its nights come";
}

TEST(Placements, PushesKeepClearOfOrdersAndTitans) {
  Duel match;
  const CardRef gust = spell_card("Gust", "unit", {});
  const Unit ox = match.put(0, 4, unit_card("Ox", 1, 9));
  ASSERT_FALSE(match.order(0, unit_card("Planned", 1, 1), 3));
  // Slots 3 to 5 form the location. Slot 3 is kept for the planned unit, so 5 is the only way out,
  // and the next push leads back to 4.
  match._push(ox, gust);
  EXPECT_EQ(ox->slot, 5);
  match._push(ox, gust);
  EXPECT_EQ(ox->slot, 4);
  match.put(0, 5, unit_card("Colossus", 5, 5, {}, {{"family", "titan"}}));
  // Now 3 is reserved and 5 holds a titan, which cannot be pushed aside, so the ox stays where it
  // is.
  match._push(ox, gust);
  EXPECT_EQ(ox->slot, 4);
  // A move to the next location is not bound to the neighbouring slots and takes its first free
  // one, slot 6.
  match._move_lane(ox, gust, LaneMove::next);
  EXPECT_EQ(ox->slot, 6);
}

}  // namespace qm
