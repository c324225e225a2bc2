/*
 * Checks the computer opponent from its profile to whole matches. A profile carries level,
 * personality, seed and time budget; a planner turns the match and the profile into a list of
 * orders, and take_turn() enters them and locks the seat. The planner tests set up a small board
 * and read the plan without resolving it, so they judge the choice and not the outcome. The clock
 * and the device features are set for the whole process, and the tests that change them put them
 * back.
 */
#include <gtest/gtest.h>

#include "../battle/match_maker.h"
#include "base/clock.h"
#include "base/platform.h"
#include "core/ai/ai_decks.h"
#include "core/ai/ai_novice.h"
#include "core/ai/ai_player.h"
#include "core/ai/ai_veteran.h"
#include "core/player/deck_store.h"

namespace qm {

namespace {

// Fields in more are applied last and win over the cost given here. A value that is not an object
// is skipped.
CardRef cheap(std::string_view name, int attack, int health, int cost, const Json& more = {}) {
  Json fields = {{"cost", cost}};
  if (more.is_object()) fields.update(more);
  return unit_card(name, attack, health, {}, fields);
}
CardRef bolt(int damage, int cost = 1) {
  return spell_card("Bolt " + std::to_string(damage), "enemy_unit", {ability("on_cast", "damage", damage)},
                    {{"cost", cost}});
}

// ----- Profiles

TEST(AIProfile, UnknownWordsBecomeTheDefaults) {
  const AIProfile odd = AIProfile::make("grandmaster", 5, "chaotic", -20);
  EXPECT_EQ(odd.level, "apprentice");
  EXPECT_EQ(odd.personality, "balanced");
  // A budget below zero is raised to 1, so a profile always has some time to start with.
  EXPECT_EQ(odd.time_budget_ms, 1);
  EXPECT_EQ(odd.seed_value, 5);
  EXPECT_EQ(AIProfile::make("master").fallback_level(), "expert");
  EXPECT_EQ(AIProfile::make("apprentice").fallback_level(), "apprentice");
  const EvalWeights tempo = AIProfile::make("expert", 0, "tempo").eval_weights();
  EXPECT_EQ(tempo, (EvalWeights{0.5, 0.3, 1.0, 2.2, 0.2, 0.9}));
}

TEST(AIProfile, ATurnsLuckForgetsEarlierTurns) {
  AIProfile a = AIProfile::make("novice", 7), b = AIProfile::make("novice", 7);
  a.rng.next();
  // Reseeding starts from the profile's seed and the two numbers given, not from the generator's
  // present state, so the extra draw above leaves no trace. Another second number gives another
  // sequence.
  a.reseed_for(3, 1);
  b.reseed_for(3, 1);
  EXPECT_EQ(a.rng, b.rng);
  b.reseed_for(3, 0);
  EXPECT_FALSE(a.rng == b.rng);
}

TEST(AIProfile, OnlyARunningClockRunsOut) {
  set_steady_ms(1000);
  AIProfile profile = AIProfile::make("veteran", 0, "balanced", 50);
  // Before the clock starts the whole budget is left. Once started at 1000, 49 ms are within the
  // budget of 50 and 60 are not, and what remains stops at 0 instead of going to -10.
  EXPECT_EQ(profile.remaining_ms(), 50);
  profile.start_clock();
  set_steady_ms(1049);
  EXPECT_FALSE(profile.out_of_time());
  set_steady_ms(1060);
  EXPECT_TRUE(profile.out_of_time());
  EXPECT_EQ(profile.remaining_ms(), 0);
  profile.stop_clock();
  EXPECT_FALSE(profile.out_of_time());
  // Without this the time would stand still at 1060 for the tests that run later in the same
  // process.
  use_system_clocks();
}

// ----- The greedy planner

TEST(Apprentice, SpendsItsManaOnTheBestOrderFirst) {
  Duel match;
  match.players[0].mana = 2;
  match.put(1, 3, cheap("Foe", 2, 2, 1));
  match.players[0].hand = {cheap("Big", 9, 9, 3), bolt(1)};
  const Plan plan = AIPlayer()._plan(match, 0);
  ASSERT_EQ(plan.size(), 1u);  // the unit is too dear; the spell is played whatever its score
  EXPECT_EQ(plan[0].card->name, "Bolt 1");
  EXPECT_EQ(plan[0].slot, 3);
  EXPECT_EQ(plan[0].target_side, 1);
}

TEST(Apprentice, ATitanTakesTwoSlots) {
  Duel match("line5");
  const CardRef titan = cheap("Colossus", 5, 9, 2, {{"family", "titan"}});
  match.put(0, 1, cheap("Ally", 1, 1, 1));
  // A titan needs two neighboring slots. With slot 1 taken these are 2 and 3, or 3 and 4, and
  // either choice leaves no pair for the second titan.
  match.players[0].hand = {titan, titan};
  const Plan plan = AIPlayer()._plan(match, 0);
  ASSERT_EQ(plan.size(), 1u);  // of slots 0, 2, 3 and 4 only one pair is free for it, then nothing
  EXPECT_GE(plan[0].slot, 2);
}

TEST(Apprentice, OneStructureATurnIsCheaperInAFoundry) {
  Duel match;
  match.lane_effects[1] = LaneEffect::foundry;
  // Two towers at full price cost 6, so 5 mana pays for both only if one of them gets the
  // foundry's discount. The discount must not be counted twice, so the second order is not marked.
  match.players[0].mana = 5;
  match.players[0].hand = Cards(2, cheap("Tower", 0, 6, 3, {{"structure", true}}));
  const Plan plan = AIPlayer()._plan(match, 0);
  ASSERT_EQ(plan.size(), 2u);
  EXPECT_EQ(match.layout->lane(plan[0].slot), 1);
  EXPECT_TRUE(plan[0].foundry);
  EXPECT_FALSE(plan[1].foundry);
}

TEST(Apprentice, ARevivalGivesWayToAUnit) {
  Duel match;
  const CardRef revival = spell_card("Return", "empty_ally_slot", {ability("on_cast", "revive")});
  // The unit and the first revival both want slot 2, and the revival is dropped. The one for slot
  // 3 stays, which leaves two orders.
  const Plan plan = {{cheap("Ally", 1, 1, 1), 2}, {revival, 2, 0}, {revival, 3, 0}};
  EXPECT_EQ(AIPlayer::_without_taken_revives(match, 0, plan).size(), 2u);
}

// ----- The veteran

TEST(Veteran, CombinesCardsInsteadOfTakingTheBiggest) {
  Duel match;
  match.players[0].mana = 4;
  // Four mana buys either one unit of 4/4 or two of 3/3, together 6/6. A planner that takes the
  // biggest card first would miss the pair.
  match.players[0].hand = {cheap("Heavy", 4, 4, 4), cheap("Twin", 3, 3, 2), cheap("Twin", 3, 3, 2)};
  const std::optional<Plan> plan = AIVeteran::plan(match, 0, AIProfile::make("veteran"));
  ASSERT_TRUE(plan);
  ASSERT_EQ(plan->size(), 2u);
  EXPECT_EQ((*plan)[0].card->name, "Twin");
}

TEST(Veteran, BlocksWhatWouldKillIt) {
  Duel match;
  for (PlayerState& player : match.players) player.life_index = 1;
  match.players[0].life_hp[1] = 2;  // so little that its loss alone weighs less than that of the unit
  match.put(1, 7, cheap("Killer", 6, 6, 1));
  match.players[0].mana = 1;
  match.players[0].hand = {cheap("Bear", 3, 3, 1)};
  // Slot 7 is the one that Killer holds on the other side, so the Bear has to stand in its way.
  EXPECT_EQ((*AIVeteran::plan(match, 0, AIProfile::make("veteran")))[0].slot, 7);
}

TEST(Veteran, StrikesTheLastBlowInsteadOfBlocking) {
  Duel match;
  match.players[1].life_index = 1;
  // The Bear's attack of 3 is just enough for the 3 points left, if no unit is in front of it.
  // Blocking looks good as well, since a 3/4 beats the 3/3 Prey and survives, so the plan must
  // rate the win higher.
  match.players[1].life_hp[1] = 3;
  match.put(1, 0, cheap("Prey", 3, 3, 1));
  match.players[0].mana = 1;
  match.players[0].hand = {cheap("Bear", 3, 4, 1)};
  EXPECT_NE((*AIVeteran::plan(match, 0, AIProfile::make("veteran")))[0].slot, 0);
}

TEST(Veteran, CandidatesComeBestFirstAndEqualOnesInOrder) {
  Duel match;
  const CardRef card = cheap("Same", 2, 2, 1);
  match.players[0].mana = 1;
  match.players[0].hand = {card, card, card};
  const auto candidates = AIVeteran::candidates(match, 0, AIProfile::make("veteran"), 3);
  ASSERT_EQ(candidates.size(), 3u);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(candidates[i].index, i + 1);  // behind them the empty plan, found first

  match.players[0].hand.clear();
  // With an empty hand there is still one candidate, the plan without orders, so the list does not
  // come back empty.
  const auto idle = AIVeteran::candidates(match, 0, AIProfile::make("veteran"), 3);
  ASSERT_EQ(idle.size(), 1u);
  EXPECT_TRUE(idle[0].orders.empty());
}

TEST(Veteran, PutsOneModuleATurnOnAUnit) {  // the rules refuse a second one, even if it replaces
  Duel match;
  match.put(0, 0, cheap("Host", 3, 3, 1));
  match.players[0].hand = {module_card("Plate", {ability("on_install", "shield", 2)}),
                           module_card("Refit", {ability("on_install", "replace_module")})};
  EXPECT_EQ(AIVeteran::plan(match, 0, AIProfile::make("veteran"))->size(), 1u);
}

TEST(Veteran, NeverWastesADestroySpell) {
  Duel match;
  match.put(0, 0, cheap("Own", 3, 3, 1));
  match.players[0].hand = {spell_card("Sacrifice", "ally_unit", {ability("on_cast", "destroy")}, {{"cost", 1}})};
  // The planner does return a plan here, one without orders, which is not the same as returning
  // none. The single legal target is its own unit, and the greedy planner must refuse it too.
  EXPECT_TRUE(AIVeteran::plan(match, 0, AIProfile::make("veteran"))->empty());
  EXPECT_TRUE(AIPlayer()._plan(match, 0).empty());
}

TEST(Veteran, HealsOnlyWhatIsWounded) {
  Duel match;
  const Unit unit = match.put(0, 0, cheap("Own", 3, 4, 1));
  match.put(1, 0, cheap("Rival", 4, 9, 1));
  match.players[0].max_mana = 10;
  match.players[0].hand = {CardDB::card_named("Mend")};
  EXPECT_TRUE(AIVeteran::plan(match, 0, AIProfile::make("veteran"))->empty());
  // The unit has 4 points, so a higher maximum makes it wounded without a fight. The handle refers
  // to the unit on the board, so the match sees the change.
  unit->max_hp = 8;
  EXPECT_EQ(AIVeteran::plan(match, 0, AIProfile::make("veteran"))->size(), 1u);
}

TEST(Veteran, SacrificesWhatIsLostAnyway) {
  Duel match;
  // Killer's attack of 2 would destroy this 1/1 in any case, so giving it up costs nothing and the
  // cards are pure gain.
  match.put(0, 0, cheap("Doomed", 1, 1, 1));
  match.put(1, 0, cheap("Killer", 2, 9, 1));
  match.players[0].hand = {CardDB::card_named("Soul Tithe")};  // for two cards
  EXPECT_EQ(AIVeteran::plan(match, 0, AIProfile::make("veteran"))->size(), 1u);
}

TEST(Veteran, TurnsGiantsIntoToads) {
  Duel match;
  match.put(1, 2, cheap("Frog", 1, 1, 1));
  match.players[0].hand = {CardDB::card_named("Twist Flesh")};
  // Changing a 1/1 gains nothing, so the spell is kept. Once the 8/8 arrives it is cast, and at
  // the Giant rather than the Frog.
  EXPECT_TRUE(AIVeteran::plan(match, 0, AIProfile::make("veteran"))->empty());
  match.put(1, 6, cheap("Giant", 8, 8, 8));
  const Plan plan = *AIVeteran::plan(match, 0, AIProfile::make("veteran"));
  ASSERT_EQ(plan.size(), 1u);
  EXPECT_EQ(plan[0].slot, 6);
}

// ----- Whole turns

TEST(AIPlayer, EveryLevelLocksInOrdersThatTheRulesAccept) {
  const auto& decks = AIDecks::all();
  for (std::string_view level : AIProfile::LEVELS) {
    // Each level plays every fourth deck, and the budget of 20 ms and the limit on turns keep the
    // many matches short.
    for (size_t deck = 0; deck < decks.size(); deck += 4) {
      BattleState match;
      match.sim_mode = true;
      const Cards cards = CardDB::deck_from_names(CardDB::load_cards(), decks[deck].names);
      match.setup(cards, cards, false, 11);
      std::array<AIPlayer, 2> players = {AIPlayer::for_level(level, 1, decks[deck].personality, 20),
                                         AIPlayer::for_level(level, 2, "balanced", 20)};
      int played = 0;
      while (!match.is_over() && match.turn < 12) {
        for (int seat : {0, 1}) {
          players[seat].take_turn(match, seat);
          played += static_cast<int>(match.players[seat].orders.size());
        }
        // Resolving needs both seats locked, so a player that failed to lock in would stop the
        // test here. The next turn starts only if the match is not over.
        ASSERT_TRUE(match.both_locked());
        match.resolve_turn();
        if (!match.is_over()) match.start_turn();
      }
      EXPECT_GT(played, 10) << level;
      // At most one refused order is allowed for every twenty entered, in whole numbers: 59 played
      // allow 2. The check above makes sure that enough was played for this to mean something.
      EXPECT_LE(players[0].rejected + players[1].rejected, played / 20) << level << " " << decks[deck].id;
    }
  }
}

TEST(AIPlayer, TheLastStepComesBeforeLockingIn) {
  Duel match;
  AIPlayer player;
  bool open = false;
  // The hook runs while the seat can still be programmed, so a last order could be added in it;
  // afterwards the seat is locked.
  player.before_lock = [&](BattleState& state, int seat) { open = state.can_program(seat); };
  player.take_turn(match, 0);
  EXPECT_TRUE(open);
  EXPECT_TRUE(match.players[0].locked);
}

TEST(Novice, StopsAtEightOrdersAndSkipsCardsByChance) {
  const CardRef card = cheap("Free", 1, 1, 0);
  int passed = 0;
  for (int seed = 0; seed < 200; ++seed) {
    Duel match;
    match.players[0].hand = Cards(12, card);
    AIProfile profile = AIProfile::make("novice", seed);
    EXPECT_EQ(AINovice::play(match, 0, profile), 0);
    EXPECT_LE(match.players[0].orders.size(), 8u);
    // The same match is used again, so the old orders must go first, or they would hide a skipped
    // card.
    match.players[0].orders.clear();
    match.players[0].hand = {card};
    AINovice::play(match, 0, profile);
    passed += match.players[0].orders.empty();
  }
  // About three cards in ten are skipped. Over 200 seeds the check accepts 40 to 80 passes.
  EXPECT_NEAR(passed / 200.0, 0.3, 0.1);
}

// ----- Decks

TEST(AIDecks, EveryOpponentBringsALegalDeck) {
  int random = 0;
  for (int seed = 0; seed < 200; ++seed) {
    const ComputerOpponent opponent = AIDecks::opponent("novice", "random", seed);
    // A random personality is settled when the opponent is made and does not come out as the plain
    // one.
    EXPECT_NE(opponent.personality, "balanced");
    EXPECT_EQ(DeckStore::problem(opponent.deck), "");
    EXPECT_EQ(Characters::loadout_problem(opponent.loadout.record()), "");
    random += opponent.deck_id == AIDecks::RANDOM_ID;
    // The same level, settled personality and seed must lead to the same deck again, so an
    // opponent can be rebuilt from these three.
    const AIDecks::Pick again = AIDecks::pick("novice", opponent.personality, seed);
    EXPECT_EQ(again.names, opponent.deck);
  }
  // Six in ten opponents should bring a random deck, so 100 to 140 of the 200 are accepted.
  EXPECT_NEAR(random / 200.0, 0.6, 0.1);
  const AIDecks::Pick plain = AIDecks::pick("expert", "", 3);
  EXPECT_EQ(computer_deck(plain.id).personality, "balanced");
  EXPECT_EQ(AIDecks::resolve_personality("tempo", 1), "tempo");
}

TEST(AIDecks, SmallDevicesThinkShorter) {
  EXPECT_EQ(AIDecks::opponent("veteran", "tempo", 1).budget_ms, 300);
  set_feature("mobile", true);
  EXPECT_EQ(AIDecks::opponent("veteran", "tempo", 1).budget_ms, 150);
  // The feature holds for the process, and later tests would otherwise get the halved budget, 150
  // instead of 300.
  reset_process_state();
}

}  // namespace

}  // namespace qm
