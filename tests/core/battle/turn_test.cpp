/*
 * Plays small scripted matches against the battle rules and checks the state they leave behind.
 * Tests put units straight onto slots, queue cards with order, and let resolve, next_turn or
 * resolve_turn carry them out; the returned events and the players' fields show the result. A
 * player's action returns something that reads as true when it is refused, with the reason in its
 * key, so EXPECT_FALSE on such a call means that it was accepted. Where whole matches are
 * compared, MatchDigest turns each into one number.
 */
#include "base/platform.h"
#include "core/catalogue/card_sets.h"
#include "match_maker.h"
#include "random_match.h"
#include "support/fixture.h"

namespace qm {

class Turn : public Fixture {};

TEST_F(Turn, AMatchSetUpTwiceIsAFreshMatch) {
  const Cards deck(25, unit_card("Filler", 1, 1));
  BattleState match, once;
  match.objectives_enabled = once.objectives_enabled = true;
  match.setup(deck, deck, false, 5);
  EXPECT_FALSE(match.mulligan(0, {0, 1}));
  // The first match is dirtied by a mulligan and a forfeit before it is set up again. Whatever
  // setup failed to reset would show in the digest, since once has only ever seen seed 6.
  match.forfeit(0);
  match.setup(deck, deck, false, 6);
  once.setup(deck, deck, false, 6);
  EXPECT_EQ(MatchDigest::of(match), MatchDigest::of(once));
  EXPECT_EQ(match.turn, 1);
  EXPECT_EQ(match.players[0].max_mana, 1);
  EXPECT_TRUE(match.objectives_enabled);
  EXPECT_EQ(match.flush_events().back().kind, EventKind::turn);
  // Player 0 used a mulligan before the second set-up, so being accepted here shows that the new
  // match gives it back. Player 1's second try is refused although it names no card.
  EXPECT_FALSE(match.mulligan(0, {}));
  EXPECT_FALSE(match.mulligan(1, {3, 0}));
  EXPECT_TRUE(match.mulligan(1, {}));
}

TEST_F(Turn, AMulliganWithARepeatedCardChangesNothing) {
  BattleState match;
  const Cards deck(25, unit_card("Filler", 1, 1));
  match.setup(deck, deck, false, 5);
  const uint64_t before = MatchDigest::of(match);
  // A repeated index, one below zero and one too high are refused alike. The digest taken before
  // proves that no part of a refused choice was carried out.
  for (const std::vector<int>& chosen : {std::vector<int>{0, 0}, {-1}, {5}})
    EXPECT_STREQ(match.mulligan(0, chosen).key, "battle.invalid_card_choice");
  EXPECT_EQ(MatchDigest::of(match), before);
}

TEST_F(Turn, EquipmentChangesTheCostWithinBounds) {
  const CardRef cheap = unit_card("Cheap", 1, 1, {}, {{"cost", 2}}), dear = unit_card("Dear", 1, 1, {}, {{"cost", 9}});
  const EquipmentMap worn = {{"Cheap", equipment_card("Feather", {}, {{"deploy_cost", -3}})},
                             {"Dear", equipment_card("Anvil", {}, {{"deploy_cost", 3}})}};
  BattleState match;
  match.setup({cheap, dear, cheap, dear, cheap, dear}, Cards(6, cheap), false, 1, worn);
  // Feather would bring Cheap to 2 - 3 = -1 and Anvil would bring Dear to 9 + 3 = 12; the cost is
  // held between 1 and 10. The equipment belongs to player 0 alone, so the same card costs its
  // plain 2 for the opponent.
  for (CardRef card : match.players[0].hand) EXPECT_EQ(card->cost, card->name == "Cheap" ? 1 : 10);
  EXPECT_EQ(match.players[1].hand[0]->cost, 2);
}

TEST_F(Turn, ManaGrowsWithTheRound) {
  Duel match;
  match.players[0].energy = 2;
  match.players[1].bonus_mana = 1;
  const Json rich = {{"condition", {{"mana_left", 4}}}};
  const Unit banker =
      match.put(0, 0, unit_card("Banker", 1, 1, {composed("passive", {part("buff_attack", "self", 2)}, rich)}));
  // Without mana the bonus is off before the turn starts. An attack of 1 + 2 = 3 afterwards shows
  // that next_turn works out the auras again once the new mana is there.
  match.players[0].mana = 0;
  match.refresh_auras();
  const Events events = match.next_turn();
  EXPECT_EQ(banker->atk(), 3);  // bonuses that depend on mana follow it
  // The maximum of this turn is 2. Stored energy adds to the mana alone, 2 + 2 = 4, while
  // bonus_mana raises the maximum itself, 2 + 1 = 3.
  EXPECT_EQ(match.players[0].mana, 4);
  EXPECT_EQ(match.players[0].max_mana, 2);
  EXPECT_EQ(match.players[1].max_mana, 3);
  EXPECT_EQ(match.reveal_first, 1);
  EXPECT_EQ(count_kind(events, EventKind::energy), 1);
  // Enough turns to run past the limit: player 1's maximum stops at 10, with the bonus counted in.
  for (int turn = 0; turn < 12; ++turn) match.next_turn();
  EXPECT_EQ(match.players[1].max_mana, 10);
}

TEST_F(Turn, TheMoonCountsRounds) {
  // Two rounds of day are followed by two of night: 3 and 4 are dark, 5 is light again.
  EXPECT_EQ(std::vector<bool>({false, false, true, true, false}),
            std::vector<bool>({BattleState::night_on(1), BattleState::night_on(2), BattleState::night_on(3),
                               BattleState::night_on(4), BattleState::night_on(5)}));
  Duel match;
  match.lane_effects[0] = LaneEffect::dark_forest;
  const Unit lurker = match.put(0, 0, unit_card("Lurker", 1, 9));
  const Unit owl = match.put(0, 3, unit_card("Owl", 1, 9, {composed("on_nightfall", {part("shield", "self", 2)})}));
  match.wake_moon();
  EXPECT_EQ(match.moon_turns_left(), 2);
  match.next_turn();
  EXPECT_FALSE(lurker->stealth);
  const Events night = match.next_turn();
  EXPECT_TRUE(lurker->stealth);
  EXPECT_EQ(owl->shield, 2);
  EXPECT_EQ(count_kind(night, EventKind::moon_phase), 1);
  match.resolve();
  EXPECT_FALSE(lurker->stealth);  // until the end of the turn
  // Round 4 is night as well, so a trigger tied to the night itself and not to its fall would run
  // again here.
  match.next_turn();
  EXPECT_EQ(owl->shield, 2);  // night falls once
}

TEST_F(Turn, WhatIsGainedForGoodOutlastsWhatTheNightLends) {
  Duel match;
  match.lane_effects[0] = LaneEffect::dark_forest;
  const Unit cloaked = match.put(0, 0, unit_card("Cat", 1, 9)), blessed = match.put(0, 1, unit_card("Fox", 1, 9));
  match.wake_moon();
  match.next_turn();
  match.next_turn();
  ASSERT_TRUE(cloaked->stealth && blessed->stealth);
  // Both units already have the stealth that the dark forest lends when a second source arrives: a
  // module for Cat, a permanent grant for Fox. The end of the turn must drop the loan and leave
  // the rest. Cat's stealth then lasts as long as its module.
  match.players[0].mana = 10;
  ASSERT_FALSE(match.order(0, module_card("Cloak", {}, {{"keywords", {"stealth"}}}), 0));
  const Json for_good = {{"keyword", "stealth"}, {"duration", "permanent"}};
  ASSERT_FALSE(match.order(0, spell_card("Veil", "ally_unit", {ability("on_cast", "grant_keyword", 0, for_good)}), 1));
  match.resolve_turn();
  EXPECT_TRUE(cloaked->stealth && blessed->stealth);
  cloaked->take_module();
  EXPECT_FALSE(cloaked->stealth);
}

TEST_F(Turn, LocationsOfExpansionsCanBeLeftOut) {
  set_environment(CardSets::ENVIRONMENT, "all");
  EXPECT_EQ(BattleState::drawn_lane_effects().size(), BattleState::ALL_LANE_EFFECTS.size());
  // The first variable still says all, so the one for locations has to win over it.
  set_environment(CardSets::LOCATIONS_ENVIRONMENT, "core");
  EXPECT_EQ(BattleState::drawn_lane_effects().size(), BattleState::BASE_LANE_EFFECTS);
}

TEST_F(Turn, SimulationsGoOnAsTheMatchWould) {
  RandomMatch match(0);
  for (int turn = 0; turn < 5; ++turn) match.turn();
  match.state.capture_snapshots = true;
  BattleState used;
  match.state.copy_for_sim(used);
  // The copy is worn first, with another seed and a turn played, so that the second copy_for_sim
  // has leftovers to overwrite, the random state among them. From there it, the fresh duplicate
  // and the match must stay equal turn by turn.
  used.reseed_sim(99);
  used.resolve_turn();
  match.state.copy_for_sim(used);
  const auto fresh = match.state.duplicate_for_sim();
  for (int turn = 0; turn < 3; ++turn) {
    for (BattleState* state : {&match.state, &used, fresh.get()}) {
      state->resolve_turn();
      state->start_turn();
    }
    EXPECT_EQ(MatchDigest::of(used), MatchDigest::of(match.state));
    EXPECT_EQ(MatchDigest::of(*fresh), MatchDigest::of(match.state));
  }
  // The match it was copied from had snapshots switched on, yet the simulation ends without
  // events.
  EXPECT_TRUE(used.events.empty());
}

TEST_F(Turn, SnapshotsShowNightAndParadeGroundAsTheyAre) {
  Duel match;
  match.capture_snapshots = true;
  match.lane_effects[0] = LaneEffect::parade_ground;
  const auto held = [](const char* condition) {
    return composed("passive", {part("buff_attack", "self", 3)}, {{"condition", {{condition, true}}}});
  };
  const Unit wolf = match.put(0, 8, unit_card("Werewolf", 1, 5, {held("at_night")}));
  const Unit drill = match.put(0, 0, unit_card("Drill", 1, 5, {held("flanked_by_allies")}));
  match.put(0, 1, unit_card("Filler", 1, 1));
  match.wake_moon();
  match.next_turn();
  const Events night = match.next_turn();
  // The live units are checked first, 1 + 3 = 4 each, so that a failure further down points to the
  // snapshot. Its units are copies, as the differing pointer shows, and must still give the
  // bonuses of the night and the parade ground.
  ASSERT_EQ(wolf->atk(), 4);
  ASSERT_EQ(drill->atk(), 4);
  const Snapshot& shown = *night.back().snap;
  EXPECT_EQ(shown.units[0][8]->atk(), 4);
  EXPECT_EQ(shown.units[0][0]->atk(), 4);
  EXPECT_NE(shown.units[0][0], drill);
}

TEST_F(Turn, AlternatingSeats) {
  Duel match("classic", true);
  EXPECT_EQ(match.players[1].deck.size(), 20u);  // one card more to start with
  const Unit hawk = match.put(0, 0, unit_card("Hawk", 2, 5, {}, {{"keywords", {"double_attack"}}}));
  const Unit wall = match.put(1, 5, unit_card("Wall", 1, 9, {}, {{"keywords", {"taunt"}}}));
  // Hawk cannot attack in the round in which it was put down. Once both seats have ended their
  // turn, round 2 begins and it can.
  EXPECT_STREQ(match.attack(0, 0, 5).key, "battle.unit_cannot_attack_now");
  EXPECT_STREQ(match.end_turn(1).key, "battle.not_your_turn");
  ASSERT_FALSE(match.end_turn(0));
  ASSERT_FALSE(match.end_turn(1));
  EXPECT_EQ(match.round_num(), 2);
  EXPECT_STREQ(match.attack(0, 0, -1).key, "battle.taunt_attack_must_target");
  ASSERT_FALSE(match.attack(0, 0, 5));  // one strike an attack, and the target strikes back
  EXPECT_EQ(wall->hp, 7);
  EXPECT_EQ(hawk->hp, 4);
  // A taunting unit in stealth no longer protects the base, which is target -1. This is the second
  // attack that double_attack allows, so the third is refused.
  wall->stealth = true;
  ASSERT_FALSE(match.attack(0, 0, -1));
  EXPECT_EQ(match.base(1), 18);
  EXPECT_STREQ(match.attack(0, 0, -1).key, "battle.unit_cannot_attack_now");
  match.winner = 1;
  EXPECT_STREQ(match.play_now(0, 0, 0).key, "battle.match_over");
}

TEST_F(Turn, AlternatingSeatsMeetNoBreach) {  // nothing arms it there
  const Cards deck(25, unit_card("Filler", 1, 1));
  BattleState match;
  match.turn_mode = true;
  // The lane effects depend on the seed, so a single set-up would prove little.
  for (int seed = 0; seed < 30; ++seed) {
    match.setup(deck, deck, false, seed);
    EXPECT_FALSE(match.lane_effects.has(LaneEffect::breach)) << seed;
  }
}

TEST_F(Turn, AlternatingSeatsKeepFrostDiscountsAndBonusesInOrder) {
  Duel match("classic", true);
  match.lane_effects[0] = LaneEffect::foundry;
  const CardRef tower = unit_card("Tower", 0, 4, {}, {{"structure", true}, {"cost", 3}});
  ASSERT_FALSE(match.order(0, tower, 0));
  ASSERT_FALSE(match.order(0, tower, 1));
  // The foundry takes one off the first tower, 3 - 1 = 2, and the second costs its full 3.
  EXPECT_EQ(match.players[0].mana, 10 - 2 - 3);

  const Unit chill = match.put(0, 4, unit_card("Chill", 1, 9, {ability("on_attack", "frostbite", 1)}));
  const Unit brute = match.put(1, 4, unit_card("Brute", 4, 9));
  // Attacks are handed out directly, as a unit that was just put down could not attack yet.
  chill->attacks_left = 2;
  ASSERT_FALSE(match.attack(0, 4, 4));
  ASSERT_FALSE(match.end_turn(0));
  // The end of player 0's turn must not use up the frost, or Brute would have its 4 attack back in
  // the very turn that the frost is for.
  EXPECT_EQ(brute->atk(), 0);
  ASSERT_FALSE(match.end_turn(1));
  EXPECT_EQ(brute->atk(), 4);  // one turn of frost is one turn of its own

  // A unit that appears after an attack gets standing bonuses at once.
  const Json token = {{"token", {{"name", "Chick"}, {"type", "unit"}, {"attack", 1}, {"health", 1}}}};
  match.put(1, 0, unit_card("Hen", 0, 1, {ability("on_death", "summon", 1, token)}));
  match.put(1, 8, unit_card("Captain", 0, 9, {composed("passive", {part("buff_health", "all_own_units", 2)})}));
  // Captain's bonus covers Hen too, 1 + 2 = 3 health, so Chill needs more than its attack of 1 to
  // kill her and set off the summon. The Chick then stands at 1 + 2 = 3 as well.
  chill->attack = 5;
  ASSERT_FALSE(match.attack(0, 4, 0));
  ASSERT_TRUE(match.players[1].field[0]);
  EXPECT_EQ(match.players[1].field[0]->hp, 3);
}

// ----- Orders as they resolve

TEST_F(Turn, AUnitThatDiesArrivingGetsNoWelcome) {
  Duel match;
  match.lane_effects[0] = LaneEffect::deploy;
  const CardRef martyr = unit_card("Martyr", 1, 1, {composed("on_deploy", {part("destroy", "self")})});
  // Martyr destroys itself while arriving, so the lane's shield of 1 must go to Second, which is
  // ordered after it.
  ASSERT_FALSE(match.order(0, martyr, 0));
  ASSERT_FALSE(match.order(0, unit_card("Second", 1, 1), 1));
  match.resolve_turn();
  EXPECT_EQ(match.players[0].field[1]->shield, 1);
}

TEST_F(Turn, AFailedOrderGivesEverythingBack) {
  Duel match;
  match.reveal_first = 1;
  const CardRef wolf = unit_card("Wolf", 1, 1), plate = module_card("Plate", {});
  ASSERT_FALSE(match.order(0, wolf, 4));
  ASSERT_FALSE(match.order(0, plate, 4));
  // The slot is taken after both orders were accepted, so they can fail only while resolving. Wolf
  // finds no room, and Plate, meant for Wolf, must not end up on Intruder. Each order reports its
  // own invalid event, and the cards return in the order in which they were played.
  match.put(0, 4, unit_card("Intruder", 1, 1));
  const Events events = match.resolve();
  EXPECT_EQ(match.players[0].hand, (Cards{wolf, plate}));
  EXPECT_EQ(match.players[0].mana, 10);
  EXPECT_TRUE(match.players[0].played.empty());
  EXPECT_EQ(count_kind(events, EventKind::invalid), 2);
}

TEST_F(Turn, AModuleForAUnitThatHasLeftComesBack) {
  Duel match;
  const CardRef shy = unit_card("Shy", 1, 1, {composed("on_deploy", {part("return_to_hand", "self")})});
  const CardRef plate = module_card("Plate", {});
  ASSERT_FALSE(match.order(0, shy, 4));
  // Plate is accepted for a unit that is itself still an order. Shy arrives first and leaves
  // again, so there is nothing to install on when Plate's turn comes.
  ASSERT_FALSE(match.order(0, plate, 4));
  match.resolve_turn();
  EXPECT_EQ(match.players[0].hand, (Cards{shy, plate}));
}

TEST_F(Turn, AReplacedModuleLeavesItsGifts) {
  Duel match;
  const Unit ox = match.put(0, 4, unit_card("Ox", 1, 5));
  const CardRef plate = module_card("Plate", {ability("on_install", "bonus_health", 2)});
  const CardRef blade =
      module_card("Blade", {ability("on_install", "replace_module"), ability("on_install", "combo_attack", 3)});
  ASSERT_FALSE(match.order(0, plate, 4));
  match.resolve_turn();
  match.next_turn();
  match.players[0].mana = 10;
  // Ox already holds a module, and a second Plate is refused. Blade is accepted below because it
  // carries replace_module.
  EXPECT_TRUE(match.order(0, plate, 4));
  ASSERT_FALSE(match.order(0, unit_card("Other", 1, 1), 0));
  ASSERT_FALSE(match.order(0, blade, 4));
  const Events events = match.resolve();
  EXPECT_EQ(ox->max_hp, 7);
  EXPECT_EQ(match.players[0].graveyard, Cards{plate});
  EXPECT_TRUE(find_event(events, EventKind::buff));  // the second order of the turn is a combo
  // Plate's 2 health stayed with Ox when Blade replaced it, 5 + 2 = 7. It must not be counted
  // among Blade's gifts, or removing Blade would take it away.
  ox->take_module();
  EXPECT_EQ(ox->max_hp, 7);
}

}  // namespace qm
