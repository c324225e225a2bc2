/*
 * Tests the planners that look ahead, on positions taken from real decks and on small hand-built
 * duels. Many of the tests build the same position twice, change something that must not matter,
 * and compare the digests or the orders written as text. running_match supplies the played-in
 * position, change_secrets alters what seat 0 cannot know, and the text helpers make plans and
 * orders comparable. Some tests set the shared clock or a static search limit by hand, and they
 * put the normal state back before they end, because later tests use the same globals.
 */
#include <gtest/gtest.h>

#include "../battle/match_maker.h"
#include "../battle/random_match.h"
#include "base/clock.h"
#include "core/ai/ai_decks.h"
#include "core/ai/ai_expert.h"
#include "core/ai/ai_master.h"
#include "core/ai/ai_player.h"
#include "core/battle/seat_view.h"

namespace qm {

namespace {

// A match in its fifth turn between two opponent decks with reprisals; seat 1 has programmed its orders, if it may.
std::unique_ptr<BattleState> running_match(int64_t seed, bool rival_first = true) {
  auto match = std::make_unique<BattleState>();
  match->sim_mode = true;
  match->objectives_enabled = true;
  const auto& decks = AIDecks::all();
  // The index wraps around the deck list, so a seed larger than the list still picks a deck. The
  // second seat uses seed + 3 for both its cards and its loadout, which keeps the two matched.
  const auto cards = [&](int64_t deck) {
    return CardDB::deck_from_names(CardDB::load_cards(), decks[deck % decks.size()].names);
  };
  match->setup(cards(seed), cards(seed + 3), false, seed, {}, {}, decks[seed % decks.size()].loadout,
               decks[(seed + 3) % decks.size()].loadout);
  AIPlayer a, b;
  // Both seats order before a turn is resolved. The loop ends right after start_turn has opened
  // turn 5, so at that point nobody has ordered in it.
  while (match->turn < 5) {
    a.take_turn(*match, 0);
    b.take_turn(*match, 1);
    match->resolve_turn();
    match->start_turn();
  }
  // Seat 0 is left without orders in this turn, since its planning is what the tests look at. Two
  // calls with the same arguments must give equal matches, or the comparisons built on them mean
  // nothing.
  if (rival_first) b.take_turn(*match, 1);
  return match;
}

std::string text_of_plan(const std::optional<Plan>& plan) {
  std::string text;
  // A missing plan is read as an empty one, so both give the same empty text.
  for (const PlannedOrder& order : plan.value_or(Plan()))
    text += order.card->name + "@" + std::to_string(order.slot) + "/" + std::to_string(order.target_side) + " ";
  return text;
}

std::string text_of_orders(const BattleState& match) {  // of seat 0
  std::string text;
  for (const Order& order : match.players[0].orders)
    text += order.card->name + "@" + std::to_string(order.slot) + "/" + std::to_string(order.target_side) + " ";
  return text;
}

// The same match as far as seat 0 can tell: the rival's orders go back where they came from, every card that it holds
// or hides becomes another one, and the seat's own deck is in another order.
void change_secrets(BattleState& match) {
  PlayerState& rival = match.players[1];
  // Cards lying in orders count as held again. Each order then takes back what it drew: the hand
  // loses the cards that landed there, the deck regains all that were drawn. With 3 cards in hand,
  // 1 in an order and 2 drawn and landed, the hand goes to 3 + 1 - 2 = 2 and the deck grows by 2.
  size_t hand = rival.hand.size() + rival.cards_in_orders(), deck = rival.deck.size();
  for (const Order& order : rival.orders) {
    rival.mana += order.cost;
    hand -= order.drawn_landed;
    deck += order.drawn_n;
  }
  rival.orders.clear();
  rival.hand.assign(hand, unit_card("Secret", 9, 9));
  rival.deck.assign(deck, unit_card("Hidden", 1, 1));
  // Reprisals are exchanged one for one, so their number stays the same and only their identity
  // changes.
  for (CardRef& card : rival.reprisals) card = Characters::playable("retribution");
  std::reverse(match.players[0].deck.begin(), match.players[0].deck.end());
  // This uses up one number of the match's own generator. A planner that drew from it, or copied
  // it, would now come to other results than in the untouched match.
  match.rng.next();
}

TEST(Searches, SeeTheMatchAsAPlayerWould) {
  for (int64_t seed : {1, 4, 9}) {
    const auto match = running_match(seed), other = running_match(seed);
    change_secrets(*other);
    // Both matches get the same public facts after the secrets were changed, so the checks below
    // compare values that were really set.
    for (BattleState* state : {match.get(), other.get()}) {
      state->wake_moon();
      state->reserve = {CardDB::card_named("Sellsword")};
      state->rifts[1] = 2;
      state->crypt_used[1] = true;
      state->equipment[1] = WornEquipment({{"Tide Crab", CardDB::load_equipment().front()}});
    }
    const auto known = AIExpert::_client_state(*match, 0), known_too = AIExpert::_client_state(*other, 0);
    // The two matches differ in secrets alone, so what is left for seat 0 must be identical down
    // to the digest.
    EXPECT_EQ(MatchDigest::of(*known), MatchDigest::of(*known_too));
    const Json seen = SeatView::view_for(*match, 0), kept = SeatView::view_for(*known, 0);
    for (const char* fact : {"lane_effects", "rifts", "moon_start", "reserve", "units"})
      EXPECT_EQ(seen[fact], kept[fact]) << fact;
    EXPECT_EQ(known->crypt_used, match->crypt_used);
    // The count is compared with the other match, where the rival's orders were taken back. In
    // this one its hand is already short of the cards it has ordered, and that difference would
    // give the orders away.
    EXPECT_EQ(known->players[1].hand.size(), other->players[1].hand.size());
    for (const auto& zone : {known->players[1].hand, known->players[1].deck})
      for (CardRef card : zone) EXPECT_TRUE(card->empty());
    for (CardRef card : known->players[1].reprisals) EXPECT_TRUE(card->empty());
    EXPECT_TRUE(known->players[1].orders.empty());
    EXPECT_TRUE(known->equipment[1].empty());
  }
}

TEST(EveryLevel, PlansTheSameWhateverIsHidden) {
  for (std::string_view level : AIProfile::LEVELS) {
    for (int64_t seed = 1; seed <= 8; ++seed) {
      const auto match = running_match(seed), other = running_match(seed);
      change_secrets(*other);
      // The large time budget keeps the clock from cutting a search short, which would make the
      // plans depend on the speed of the machine.
      for (BattleState* state : {match.get(), other.get()})
        AIPlayer::for_level(level, 3, AIProfile::BALANCED, 60000).take_turn(*state, 0);
      EXPECT_EQ(text_of_orders(*match), text_of_orders(*other)) << level << " " << seed;
    }
  }
}

TEST(EveryLevel, AboveTheApprenticeKeepsSpellsThatFindNobody) {
  for (std::string_view level : {"veteran", "expert", "master"})
    for (const char* spell : {"Rally Cry", "Shield Wall", "Burnout Pulse", "Spore Cloud"}) {
      Duel match;
      match.players[0].mana = match.players[0].max_mana = 4;
      // The board is empty on both sides, so the spell has no unit to work on and must stay in the
      // hand.
      match.players[0].hand = {CardDB::card_named(spell)};
      AIPlayer::for_level(level, 3, AIProfile::BALANCED, 60000).take_turn(match, 0);
      EXPECT_TRUE(match.players[0].orders.empty()) << level << " " << spell;
    }
}

TEST(Searches, WithoutTimeTheVeteransFirstPlanIsPlayed) {
  const auto match = running_match(2);
  for (auto plan : {AIExpert::plan, AIMaster::plan}) {
    // The budget is 1 ms and the clock jumps from 5000 to 6000 after it was started, so the time
    // is used up before the search begins. What remains is the first candidate of the veteran.
    AIProfile profile = AIProfile::make("master", 3, "balanced", 1);
    set_steady_ms(5000);
    profile.start_clock();
    set_steady_ms(6000);
    const auto first = AIVeteran::candidates(*match, 0, profile, 1);
    EXPECT_EQ(text_of_plan(plan(*match, 0, profile)), text_of_plan(first.front().orders));
  }
  use_system_clocks();
}

// Planning ahead in slices gives the same turn, whatever the rival orders meanwhile and however long the pauses are.
// Only when the seat sees something new is the turn planned anew, with new random numbers.
TEST(Searches, MayBeginWhileTheRivalPlans) {
  for (int64_t seed : {2, 10, 15}) {
    for (const bool changed : {false, true}) {
      const auto match = running_match(seed, false), other = running_match(seed, false);
      AIPlayer early = AIPlayer::for_level("master", 3), late = AIPlayer::for_level("master", 3);
      for (int slice = 0; slice < 60; ++slice) {
        // The clock stands still within a slice and jumps by a second between slices, which
        // imitates long pauses.
        set_steady_ms(1000 * slice);
        early.think(*match, 0, 0);
      }
      for (BattleState* state : {match.get(), other.get()}) {
        AIPlayer().take_turn(*state, 1);
        // A new hand is something that seat 0 sees, unlike the rival's orders, so the work done
        // ahead no longer fits.
        if (changed) state->players[0].hand = {unit_card("Newcomer", 3, 3)};
      }
      early.take_turn(*match, 0);
      late.take_turn(*other, 0);
      EXPECT_EQ(MatchDigest::of(*match), MatchDigest::of(*other));
      // This profile shows where the generator stands at the start of the turn. If nothing
      // changed, the early player must still stand there, as it played its finished plan without
      // drawing again. After a change it must have moved on.
      AIProfile unused = AIProfile::make("master", 3);
      unused.reseed_for(match->turn, 0);
      EXPECT_EQ(early.profile.rng == unused.rng, !changed);
    }
  }
  use_system_clocks();
}

// Two units are about to end the match; no wall stops both.
TEST(Searches, TakeTheWinThatComesInTime) {
  Duel match;
  for (PlayerState& player : match.players) {
    player.life_index = 1;
    player.life_hp[1] = 3;
  }
  for (int slot : {1, 5}) match.put(1, slot, unit_card("Killer", 4, 9));
  // The mana pays for one of the two cards. Giant stops one Killer while the other deals 4 to a
  // base with 3 left, but Finish takes exactly the 3 that the rival has left.
  match.players[0].mana = 3;
  match.players[0].hand = {unit_card("Giant", 1, 9, {}, {{"cost", 3}}),
                           spell_card("Finish", "none", {ability("on_cast", "damage_enemy_base", 3)}, {{"cost", 3}})};
  for (auto plan : {AIExpert::plan, AIMaster::plan}) {
    AIProfile profile = AIProfile::make("master", 1);
    EXPECT_EQ((*plan(match, 0, profile))[0].card->name, "Finish");
  }
}

// On the last life, two units face an empty side. One of them strikes through whatever it kills: only the big wall
// stops it. The veteran does not know that and puts the big wall where it comes first.
TEST(Master, PutsTheSameCardsInOtherPlaces) {
  Duel match;
  match.players[0].life_index = 1;
  match.players[0].life_hp[1] = 5;
  match.put(1, 1, unit_card("Killer", 7, 9));
  match.put(1, 5, unit_card("Trampler", 7, 7, {}, {{"keywords", {"overwhelm"}}}));
  // Small Wall in front of Trampler would let 7 - 1 = 6 through, enough for the 5 that are left,
  // while Big Wall survives the strike with 2. Killer has no such keyword, so Small Wall is enough
  // against it.
  match.players[0].mana = 2;
  match.players[0].hand = {unit_card("Big Wall", 9, 9), unit_card("Small Wall", 9, 1)};
  AIProfile profile = AIProfile::make("master", 1);
  const Plan plan = *AIMaster::plan(match, 0, profile);
  ASSERT_EQ(plan.size(), 2u);
  for (const PlannedOrder& order : plan) EXPECT_EQ(order.slot, order.card->name == "Big Wall" ? 5 : 1);
  EXPECT_EQ(AIVeteran::plan(match, 0, profile)->front().slot, 1);
}

TEST(Master, KnowsWhatACardInTheHandIsWorth) {
  Duel match;
  match.players[0].mana = 3;
  match.players[0].hand = {unit_card("Small Beast", 2, 2, {}, {{"cost", 3}}),
                           spell_card("Two Cards", "none", {ability("on_cast", "draw_cards", 2)}, {{"cost", 3}})};
  const int turns = std::exchange(AIMaster::max_turns, 0);  // before any of them can be played
  // Both rounds call the same plan method with the same mana for one card, so the level in the
  // profile alone makes the choice differ.
  for (const auto& [level, card] : {std::pair{"expert", "Small Beast"}, {"master", "Two Cards"}}) {
    AIProfile profile = AIProfile::make(level, 1);
    EXPECT_EQ(AIMaster::plan(match, 0, profile)->front().card->name, card);
  }
  AIMaster::max_turns = turns;
}

TEST(Searches, NearlyEqualValuesKeepTheirOrder) {
  // The result lists indices from the highest value down. Values 1 and 2 differ by 1e-10 and count
  // as equal, so index 1 stays ahead of index 2, where an exact comparison would swap them.
  EXPECT_EQ(AIExpert::_ranked({1.0, 2.0, 2.0 + 1e-10, 3.0, 1.0}), (std::vector<int>{3, 1, 2, 0, 4}));
}

TEST(Searches, HiddenCardsComeFromWhatHasNotBeenSeen) {
  Duel match;
  const Cards& catalog = CardDB::load_cards();
  const CardRef seen = catalog[0];
  const Cards before = AIExpert::_unseen_cards(match, 1);
  match.players[1].graveyard = {seen};
  // The copy shows up in two zones but must be taken off once, so the list shrinks by one card and
  // not by two.
  match.players[1].played.push_back({seen, OrderKind::unit, 1, 0, 1});  // the same copy, played and fallen
  const Cards unseen = AIExpert::_unseen_cards(match, 1);
  EXPECT_EQ(unseen.size() + 1, before.size());
  EXPECT_EQ(std::count(unseen.begin(), unseen.end(), seen), CardDB::copy_limit(seen) - 1);

  match.players[1].hand.assign(3, no_card());
  match.players[1].deck.assign(4, no_card());
  Rng rng(1);
  AIExpert::_fill_hidden(match, 0, {catalog[1], catalog[2]}, rng);  // a short list is dealt again and again
  EXPECT_EQ(match.players[1].hand.size(), 3u);
  EXPECT_EQ(match.players[1].deck.size(), 4u);
  // The list of two runs out after the second place, so the third place gets the same card as the
  // first.
  EXPECT_EQ(match.players[1].hand[0], match.players[1].hand[2]);
}

}  // namespace

}  // namespace qm
