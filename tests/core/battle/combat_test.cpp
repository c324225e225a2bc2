/*
 * Plays small set-up boards through the engine and checks the numbers that come out of strikes,
 * deaths and lost lives. A typical test puts units on a Duel, resolves a turn or just the deaths,
 * and then reads the units, the bases or the flushed events. A unit handle from put stays readable
 * after the unit has left the field, which is how the tests look at the dead. Bases start at 20,
 * and unless a test says otherwise the expected values are traced from there.
 */
#include <gtest/gtest.h>

#include "match_maker.h"

namespace qm {

namespace {
CardRef with_keywords(std::string_view name, int attack, int health, const Json& keywords,
                      std::vector<Json> abilities = {}) {
  return unit_card(name, attack, health, std::move(abilities), {{"keywords", keywords}});
}
}  // namespace

// Both units deal 3 to 3 health, so both die although one blow is applied before the other. The
// deaths are still reported in order, with seat 0 first.
TEST(Combat, EveryStrikeIsFixedBeforeAnyDamageLands) {
  Duel match;
  const Unit a = match.put(0, 0, unit_card("A", 3, 3)), b = match.put(1, 0, unit_card("B", 3, 3));
  const Events events = match.resolve();
  EXPECT_TRUE(a->dead && b->dead);
  EXPECT_EQ(a->kills + b->kills, 2);
  const Event* death = find_event(events, EventKind::death);
  ASSERT_TRUE(death);
  EXPECT_EQ(death->player, 0);
  EXPECT_EQ(death->word("killer_card"), "B");
}

// Expected numbers follow from the strikes. Overwhelm passes on 5 - 3 = 2, so the base has 18;
// with a double attack the whole second strike of 5 follows, leaving 13. A barrier stops the first
// 2 of a double attack, so 5 becomes 3. Reduction by 2 turns a strike of 3 into 1 unless it
// pierces. Thorns answer both strikes, 9 - 2 - 2 = 5. A shield raised on being targeted already
// counts against that same strike: 3 - 2 = 1.
TEST(Combat, KeywordsOfStrikes) {
  const struct {
    CardRef attacker, target;
    int target_hp, attacker_hp, base;
  } cases[] = {
      {unit_card("Plain", 5, 4), unit_card("Prey", 0, 3), 0, 4, 20},
      {with_keywords("Overwhelm", 5, 4, {"overwhelm"}), unit_card("Prey", 0, 3), 0, 4, 18},
      // the second strike finds nothing left to stop it
      {with_keywords("Both", 5, 4, {"overwhelm", "double_attack"}), unit_card("Prey", 0, 3), 0, 4, 13},
      {with_keywords("Double", 2, 4, {"double_attack"}), with_keywords("Barrier", 0, 5, {"barrier"}), 3, 4, 20},
      {with_keywords("Drain", 5, 4, {"lifesteal"}), unit_card("Soft", 1, 2), 0, 3 + 1, 20},
      {with_keywords("Pierce", 3, 4, {"piercing"}),
       unit_card("Plated", 0, 5, {ability("on_take_damage", "reduce_damage", 2)}), 2, 4, 20},
      {unit_card("Blunt", 3, 4), unit_card("Plated", 0, 5, {ability("on_take_damage", "reduce_damage", 2)}), 4, 4, 20},
      {with_keywords("Double", 3, 9, {"double_attack"}),
       unit_card("Thorns", 0, 9, {ability("on_take_damage", "return_damage", 2)}), 3, 5, 20},
      {unit_card("Late", 3, 4), unit_card("Wary", 0, 5, {ability("on_targeted", "shield", 2)}), 4, 4, 20},
  };
  // Each row gets its own match, so no damage or module carries over, and the trace names the row
  // that failed.
  for (const auto& entry : cases) {
    SCOPED_TRACE(entry.attacker->name + " on " + entry.target->name);
    Duel match;
    const Unit attacker = match.put(0, 4, entry.attacker), target = match.put(1, 4, entry.target);
    match.resolve_turn();
    EXPECT_EQ(target->hp, entry.target_hp);
    EXPECT_EQ(attacker->hp, entry.attacker_hp);
    EXPECT_EQ(match.base(1), entry.base);
  }
}

// The bonus counts for the first strike, 1 + 4 = 5, and is gone for the second, which deals the
// plain 1. The spent module goes to its owner's graveyard.
TEST(Combat, AModuleUsedUpByTheFirstStrikeHelpsThatStrikeOnly) {
  Duel match;
  const Unit fighter = match.put(0, 4, with_keywords("Twin", 1, 4, {"double_attack"}));
  fighter->module = module_card("Charge", {ability("on_attack", "consume_bonus", 4)});
  const Unit wall = match.put(1, 4, unit_card("Wall", 0, 20));
  match.resolve_turn();
  EXPECT_EQ(wall->hp, 20 - 5 - 1);
  EXPECT_FALSE(fighter->module);
  EXPECT_EQ(match.players[0].graveyard.size(), 1u);
}

// The ability destroys the prey before the blow lands. The strike of 3 is then dropped instead of
// going through to the base, and the destruction still counts as a kill for the hunter.
TEST(Combat, AStrikeWhoseTargetIsGoneDoesNothing) {
  Duel match;
  match.lane_effects[1] = LaneEffect::unstable;
  const Unit hunter =
      match.put(0, 4, unit_card("Hunter", 3, 4, {composed("on_attack", {part("destroy", "attacked_unit")})}));
  const Unit prey = match.put(1, 4, unit_card("Prey", 3, 4));
  match.resolve_turn();
  EXPECT_TRUE(prey->dead);
  EXPECT_EQ(match.base(1), 20);
  EXPECT_EQ(hunter->hp, 3);  // damage from the location's recoil, not from the prey
  EXPECT_EQ(hunter->kills, 1);
}

// Frost laid during combat comes too late for the strike of 4 already fixed, 9 - 4 = 5, so it has
// to last through the next turn's combat to matter.
TEST(Combat, FrostFromCombatOutlivesTheTurn) {
  Duel match;
  match.put(0, 4, unit_card("Chill", 1, 9, {ability("on_attack", "frostbite", 1)}));
  const Unit brute = match.put(1, 4, unit_card("Brute", 4, 9));
  match.resolve_turn();
  EXPECT_EQ(match.players[0].field[4]->hp, 5);  // its own strike was fixed before
  EXPECT_EQ(brute->atk(), 0);
  match.next_turn();
  // Without Chill on the board nothing renews the frost, so the second turn shows it running out.
  match.players[0].field[4] = nullptr;
  match.resolve_turn();
  EXPECT_EQ(brute->atk(), 4);
}

// A ram hits the open base for 2 + 1 siege = 3. On the first turn the first hit gains 2 from the
// breach and loses 1 to the bastion: 20 - 4 - 3 - 3 = 10. On the second turn the bastion still
// takes its 1 but the breach adds nothing: 10 - 2 - 3 - 3 = 2.
TEST(Combat, PlacesThatGuardAndBreach) {
  Duel match;
  match.lane_effects[0] = LaneEffect::breach;
  match.lane_effects[1] = LaneEffect::bastion;
  for (int slot : {0, 1, 2}) match.put(0, slot, unit_card("Ram", 2, 5, {}, {{"siege", 1}}));
  match.put(1, 3, unit_card("Idle", 0, 5));
  match.put(1, 4, unit_card("Idle", 0, 5));
  match.resolve_turn();
  EXPECT_EQ(match.base(1), 20 - (3 + 2 - 1) - 3 - 3);
  match.next_turn();
  match.resolve_turn();
  EXPECT_EQ(match.base(1), 10 - (3 - 1) - 3 - 3);  // the breach arms only once while the location stays full
}

// Quick has 1 health against an attack of 9 and survives only because it kills Slow in the earlier
// window. Dazed faces an empty slot, so a base still at 20 proves that it did not strike. Terror
// is reported with the same event kind as a stun, hence two of them.
TEST(Combat, QuickUnitsFirstAndTheHelpless) {
  Duel match;
  const Unit quick = match.put(0, 0, with_keywords("Quick", 3, 1, {"quick_attack"}));
  match.put(1, 0, unit_card("Slow", 9, 3));
  match.put(0, 1, unit_card("Dazed", 5, 5))->stun = 1;
  match.put(0, 2, unit_card("Scared", 2, 9))->terror = 1;
  match.put(1, 2, unit_card("Bear", 3, 9));
  const Events events = match.resolve();
  EXPECT_FALSE(quick->dead);
  EXPECT_EQ(count_kind(events, EventKind::window), 2);
  EXPECT_EQ(count_kind(events, EventKind::stunned), 2);
  EXPECT_EQ(match.base(1), 20);
}

// The module lends the quick attack and is used up by it, so afterwards the fighter looks like a
// normal unit that has yet to strike. It must not attack again: 3 + 2 = 5 is dealt once, and a
// second strike would take 3 more.
TEST(Combat, AModuleThatQuickensOneAttackGivesNoSecondOne) {
  Duel match;
  const Unit fighter = match.put(0, 0, unit_card("Fighter", 3, 5));
  fighter->module = module_card("Spring", {ability("on_attack", "consume_bonus", 2)}, {{"keywords", {"quick_attack"}}});
  match.resolve_turn();
  EXPECT_FALSE(fighter->module);
  EXPECT_EQ(match.base(1), 20 - 5);
}

// Slot 0 empties when the two quick units kill each other, while the third one kills the nest in
// the same window. The wasp summoned there was not present for the quick window, and its 2 damage
// must still land in the normal one.
TEST(Combat, ATokenOfTheQuickWindowStillFightsInTheNormalOne) {
  Duel match;
  for (int player : {0, 1}) match.put(player, 0, with_keywords("Quick", 3, 1, {"quick_attack"}));
  match.put(0, 1, with_keywords("Quick", 3, 9, {"quick_attack"}));
  match.put(1, 1,
            unit_card("Nest", 0, 1, {ability("on_death", "summon", 1, {{"token", *unit_card("Wasp", 2, 1)->raw}})}));
  match.resolve_turn();
  EXPECT_EQ(match.base(0), 20 - 2);  // it stands where the first two have fallen
}

// ----- Deaths

TEST(Deaths, RebornOnceInACascade) {
  // The effect on death runs even though the unit comes back, 10 + 2 = 12. It returns with 1
  // health and without its poison, and the next death is final.
  Duel match;
  const CardRef phoenix = with_keywords("Phoenix", 1, 3, {"reborn"}, {ability("on_death", "heal_base", 2)});
  const Unit bird = match.put(0, 4, phoenix);
  // The life starts below its full 20 so that the healing can be seen.
  match.players[0].life_hp[0] = 10;
  bird->poison = 2;
  bird->take(3);
  match.resolve_deaths();
  EXPECT_EQ(bird->hp, 1);
  EXPECT_EQ(bird->poison, 0);
  EXPECT_EQ(bird->charge_life, 1);
  EXPECT_EQ(match.base(0), 12);
  bird->take(1);
  match.resolve_deaths();
  EXPECT_FALSE(match.players[0].field[4]);
  EXPECT_EQ(match.players[0].graveyard, Cards{phoenix});
}

TEST(Deaths, ABannerHelpsTheRisenOnce) {
  // The auras are refreshed again while the bird is dead, which must neither lose the bonus nor
  // add it twice: 1 + 2 = 3, not 5.
  Duel match;
  const Unit bird = match.put(0, 4, with_keywords("Phoenix", 1, 3, {"reborn"}));
  match.put(0, 5, unit_card("Bearer", 1, 5, {ability("passive", "banner", 2)}));
  match.refresh_auras();
  bird->take(3);
  match.refresh_auras();  // while it lies dead
  match.resolve_deaths();
  EXPECT_EQ(bird->atk(), 3);
}

TEST(Deaths, TheCryptReturnsOneUnitOfEachSeat) {
  // Both units fall in the same pass, and the one in the lower slot is the one that returns.
  Duel match;
  match.lane_effects[1] = LaneEffect::crypt;
  const Unit first = match.put(0, 3, unit_card("First", 1, 2)), second = match.put(0, 4, unit_card("Second", 1, 2));
  first->take(2);
  second->take(2);
  match.resolve_deaths();
  EXPECT_EQ(first->hp, 1);
  EXPECT_TRUE(second->dead);
}

TEST(Deaths, TokensFillTheRoomThatIsLeft) {
  // The fillers leave just the nest's own slot, so the dead nest must clear it before a token can
  // enter. One of the three imps fits there.
  Duel match;
  const Json token = {{"name", "Imp"}, {"type", "unit"}, {"attack", 1}, {"health", 1}};
  const Unit nest = match.put(0, 0, unit_card("Nest", 0, 1, {ability("on_death", "summon", 3, {{"token", token}})}));
  match.put(0, 1, unit_card("Filler", 1, 1));
  match.put(0, 2, unit_card("Filler", 1, 1));
  nest->take(1);
  match.resolve_deaths();
  ASSERT_TRUE(match.players[0].field[0]);
  EXPECT_EQ(match.players[0].field[0]->def->name, "Imp");
  match.players[0].field[0]->take(1);
  match.resolve_deaths();
  EXPECT_EQ(match.players[0].graveyard.size(), 1u);  // the nest, no token
}

// ----- Lives

TEST(Lives, DamageBeyondALifeIsLostAndAReprisalAnswers) {
  // The giant hits an empty slot's base for 25. The first life takes 20, the other 5 are dropped,
  // and the next life is whole at 20.
  Duel match;
  const CardRef revenge =
      make_card("reprisal", "Revenge", {composed("on_life_lost", {part("destroy", "attacker")})}, {});
  match.players[1].reprisals = {revenge};
  const Unit giant = match.put(0, 4, unit_card("Giant", 25, 5));
  const Events events = match.resolve();
  EXPECT_EQ(match.players[1].life_index, 1);
  EXPECT_EQ(match.base(1), 20);
  EXPECT_TRUE(giant->dead);
  EXPECT_EQ(match.players[1].revealed.size(), 1u);
  EXPECT_EQ(count_kind(events, EventKind::reprisal), 1);
}

// Across slot 0 both sides break through for more than the 3 health left: 5 - 1 = 4 one way and 9
// - 5 = 4 the other. Neither seat may win for being handled first.
TEST(Lives, BothLastLivesInOneClashAreADraw) {
  Duel match;
  for (PlayerState& seat : match.players) {
    seat.life_index = 1;
    seat.life_hp[1] = 3;
  }
  match.put(0, 4, unit_card("A", 1, 5, {ability("on_attack", "extra_base_damage", 1)}));
  match.put(0, 0, with_keywords("B", 5, 5, {"overwhelm"}));
  match.put(1, 0, with_keywords("C", 9, 1, {"overwhelm"}));
  const Events events = match.resolve();
  EXPECT_EQ(match.winner, BattleState::DRAW);
  EXPECT_EQ(count_kind(events, EventKind::clash), 1);
  // A finished match stays as it is: another turn or a forfeit changes no result and reports no
  // event.
  match.resolve_turn();
  match.forfeit(0);
  EXPECT_EQ(match.winner, BattleState::DRAW);
  EXPECT_TRUE(match.flush_events().empty());
}

TEST(Lives, FatigueGrowsWithEveryEmptyDraw) {
  // One card is drawn and two draws find the deck empty, costing 1 + 2 = 3. The draw is reported
  // once, after the fatigue, with the number of cards really drawn.
  Duel match;
  match.players[0].deck = {unit_card("Last", 1, 1)};
  match._draw_cards(0, 3);
  EXPECT_EQ(match.base(0), 17);
  const Events events = match.flush_events();
  EXPECT_EQ(kinds_of(events), (std::vector<std::string>{"fatigue", "fatigue", "draw"}));
  EXPECT_EQ(events.back().text, tr("battle.s_draws_n_card", match.players[0].label(), 1));
}

}  // namespace qm
