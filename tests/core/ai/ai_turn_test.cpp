/*
 * Tests the AI that plays a classic turn step by step, with cards and attacks taking effect at
 * once. Each duel gets its hand, mana and units by hand, then AITurn::take_turn plays a seat, and
 * the outcome is read from hit points, hands and lives. Units that are meant to attack go through
 * ready, while plain put serves for targets and bystanders.
 */
#include <gtest/gtest.h>

#include "../battle/match_maker.h"
#include "core/ai/ai_turn.h"

namespace qm {

namespace {

CardRef costs(std::string_view name, int attack, int health, int cost, const Json& more = {}) {
  Json fields = {{"cost", cost}};
  // The default argument is null and not an object, so it must not be merged. Fields in more
  // replace the cost given before.
  if (more.is_object()) fields.update(more);
  return unit_card(name, attack, health, {}, fields);
}
Unit ready(Duel& match, int slot, CardRef card) {
  const Unit unit = match.put(0, slot, card);
  // One attack is granted by hand, so the unit can strike in the turn under test.
  unit->attacks_left = 1;
  return unit;
}

TEST(AITurn, PlaysTheDearestCardsAndEndsItsTurn) {
  Duel match("classic", true);
  // Dear comes first and leaves 8 - 5 = 3, which pays for one of the two others. Of equal costs
  // the earlier card in the hand is taken.
  match.players[0].mana = 8;
  match.players[0].hand = {costs("First", 1, 1, 3), costs("Dear", 1, 1, 5), costs("Second", 1, 1, 3)};
  AITurn::take_turn(match, 1);  // not its turn
  EXPECT_EQ(match.players[0].hand.size(), 3u);
  AITurn::take_turn(match, 0);
  ASSERT_EQ(match.players[0].hand.size(), 1u);
  EXPECT_EQ(match.players[0].hand[0]->name, "Second");
  EXPECT_EQ(match.active, 1);
}

TEST(AITurn, PrefersAKillThatItsUnitSurvives) {
  Duel match("classic", true);
  // Either target would fall to 4 damage. Strong strikes back for 3 and would kill the attacker,
  // whereas Safe strikes back for 2 and leaves it at 3 - 2 = 1.
  const Unit attacker = ready(match, 0, costs("Attacker", 4, 3, 1));
  const Unit strong = match.put(1, 0, costs("Strong", 3, 2, 1)), safe = match.put(1, 1, costs("Safe", 2, 4, 1));
  AITurn::take_turn(match, 0);
  EXPECT_TRUE(safe->dead);
  EXPECT_FALSE(strong->dead);
  EXPECT_EQ(attacker->hp, 1);

  for (int life : {0, 1}) {  // but not to the end of the match, however many lives are left
    Duel last("classic", true);
    last.players[1].life_index = life;
    // Both cases need exactly the two attacks of 2: either 2 for each of two lives, or 4 for the
    // last one. Spending one on Easy would miss the win.
    last.players[1].life_hp = {2, life == 0 ? 2 : 4};
    for (int slot : {0, 1}) ready(last, slot, costs("Attacker", 2, 3, 1));
    last.put(1, 0, costs("Easy", 1, 1, 1));
    AITurn::take_turn(last, 0);
    EXPECT_EQ(last.winner, 0) << life;
  }
}

// Two attacks on the base would win if the reprisal after the first one did not kill the attackers.
TEST(AITurn, DoesNotKnowTheRivalsReprisal) {
  Duel match("classic", true);
  match.players[1].life_hp = {2, 2};
  match.players[1].reprisals = {Characters::playable("shockwave")};
  for (int slot : {0, 1}) {
    ready(match, slot, costs("Frail", 2, 1, 1));
    match.put(1, slot, costs("Easy", 0, 1, 1));
  }
  AITurn::take_turn(match, 0);
  // The Easy units have no attack and could be killed for free, so a lost life shows that the base
  // was chosen.
  EXPECT_EQ(match.players[1].life_index, 1);
}

TEST(AITurn, AttacksTheBaseUnlessARivalTaunts) {
  Duel match("classic", true);
  ready(match, 0, costs("A", 2, 2, 1));
  ready(match, 1, costs("B", 2, 2, 1));
  match.put(1, 4, costs("Big", 5, 9, 1));
  AITurn::take_turn(match, 0);
  // Without a taunt the large unit is ignored and both attacks land on the base: 20 - 2 - 2 = 16.
  EXPECT_EQ(match.base(1), 16);

  Duel held("classic", true);
  ready(held, 0, costs("A", 2, 2, 1))->terror = 1;
  const Unit guard = held.put(1, 4, costs("Guard", 5, 9, 1, {{"keywords", {"taunt"}}}));
  AITurn::take_turn(held, 0);
  EXPECT_EQ(held.base(1), 20);
  EXPECT_EQ(guard->hp, 9);  // stronger than a frightened attacker
}

TEST(AITurn, SpellsThatMayHitABaseTakeTheStrongestUnitFirst) {
  const CardRef bolt = spell_card("Bolt", "enemy_unit_or_base", {composed("on_cast", {part("damage", "chosen", 3)})});
  Duel match("classic", true);
  const Unit weak = match.put(1, 2, costs("Weak", 1, 9, 1)), strong = match.put(1, 5, costs("Strong", 6, 9, 1));
  match.players[0].hand = {bolt};
  AITurn::take_turn(match, 0);
  EXPECT_EQ(strong->hp, 6);
  EXPECT_EQ(weak->hp, 9);

  // With no unit on the other side the same spell falls back to the base: 20 - 3 = 17.
  Duel open("classic", true);
  open.players[0].hand = {bolt};
  AITurn::take_turn(open, 0);
  EXPECT_EQ(open.base(1), 17);
}

TEST(AITurn, KeepsSpellsThatWouldHelpNobody) {
  // Returns true if the spell is still in the hand after the turn. The units are at full health,
  // so healing has nothing to restore.
  const auto keeps = [](const char* spell, int units) {
    Duel match("classic", true);
    for (int slot = 0; slot < units; ++slot) match.put(0, slot, costs("Healthy", 6, 6, 1));
    match.players[0].hand = {CardDB::card_named(spell)};
    match.players[0].mana = 3;
    AITurn::take_turn(match, 0);
    return match.players[0].hand.size() == 1;
  };
  EXPECT_TRUE(keeps("Soul Tithe", 2));  // destroys the unit
  EXPECT_TRUE(keeps("Mend", 2));
  EXPECT_TRUE(keeps("Spore Cloud", 2));  // no rival is there
  EXPECT_TRUE(keeps("Rally Cry", 0));
  EXPECT_TRUE(keeps("Shield Wall", 0));
  // Rally Cry is played once there are units, so the mana was not what held it back above.
  EXPECT_FALSE(keeps("Rally Cry", 2));
}

}  // namespace

}  // namespace qm
