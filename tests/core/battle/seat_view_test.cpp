/*
 * Checks what a seat is told about a match, and what is rebuilt from such a telling. SeatView
 * turns a match or an event into JSON for one viewer, leaving out what the rival has secretly
 * programmed, and reads JSON back into seats, units and the course of a match. One test sends
 * views of random matches through a mirror and back; another feeds it malformed records, which
 * must still give a usable seat.
 */
#include "core/battle/seat_view.h"

#include <gtest/gtest.h>

#include "match_maker.h"
#include "random_match.h"

namespace qm {

namespace {

// Returns a reference into the view. Where the view is a temporary, the result has to be copied or
// used within the same expression.
const Json& player_in(const Json& view, int seat) { return view["players"][seat]; }

TEST(SeatView, TheRivalLooksAsBeforeItProgrammed) {
  Duel match;
  PlayerState& rival = match.players[1];
  rival.mana = 6;
  rival.deck.assign(10, unit_card("Filler", 1, 1));
  // Taken before Insight draws its two cards, because the view must show the deck at this size.
  const size_t deck = rival.deck.size();
  ASSERT_FALSE(match.order(1, unit_card("Two", 1, 1, {}, {{"cost", 2}}), 0));
  ASSERT_FALSE(match.order(1, spell_card("Insight", "none", {ability("on_cast", "draw_cards", 2)}, {{"cost", 3}}), 0));
  ASSERT_EQ(rival.mana, 1);
  ASSERT_EQ(rival.hand.size(), 2u);

  const Json seen = player_in(SeatView::view_for(match, 0), 1);
  // The seat really has 1 mana left after paying 2 and 3, but the viewer sees the 6 from before.
  EXPECT_EQ(seen["mana"], 6);
  EXPECT_EQ(seen["hand_count"], 2);  // the two cards that it played
  EXPECT_EQ(seen["deck_count"], deck);
  for (const char* hidden : {"hand", "deck", "orders", "reprisals", "essence", "essence_public"})
    EXPECT_FALSE(seen.contains(hidden)) << hidden;
  EXPECT_EQ(player_in(SeatView::view_for(match, 1), 1)["orders"].size(), 2u);
}

TEST(SeatView, TheOwnDeckIsSorted) {
  const auto cards = {unit_card("b", 1, 1, {}, {{"cost", 3}}), unit_card("z", 1, 1), unit_card("a", 1, 1)};
  std::string names;
  for (CardRef card : SeatView::sort_cards(cards)) names += card->name;
  // Cost comes before name: a and z are cheaper than b, and among equals the name decides.
  EXPECT_EQ(names, "azb");
}

TEST(SeatView, AFailedCardOfTheRivalIsNotNamed) {
  Event event(EventKind::invalid, "Secret fails", 1, 0);
  EXPECT_EQ(SeatView::event_for(event, 1)["text"], "Secret fails");
  EXPECT_NE(SeatView::event_for(event, 0)["text"], "Secret fails");
  EXPECT_FALSE(SeatView::event_for(event, 0).contains("snap"));
}

// What a view says of the seat itself gives the same seat again, units and orders included.
TEST(SeatView, AMirrorAnswersWithTheSameView) {
  // The matches stop at different points, from turn 4 to turn 8 unless they end sooner.
  for (uint64_t seed = 0; seed < 40; ++seed) {
    RandomMatch random(seed);
    while (!random.done() && random.state.turn < 4 + static_cast<int>(seed % 5)) random.turn();
    // Leaves orders that are programmed but not resolved, so the mirror has to carry them too.
    if (!random.state.is_over() && !random.state.turn_mode) random.act();
    BattleState& match = random.state;
    for (int viewer : {0, 1}) {
      const Json view = SeatView::view_for(match, viewer);
      BattleState mirror(match.layout);
      SeatView::read_course(view, mirror);
      SeatView::read_seats(view, mirror);
      mirror.players[1 - viewer].orders.clear();
      Json again = SeatView::view_for(mirror, viewer);
      for (const char* member : {"turn", "reveal_first", "winner", "lane_effects", "breach_armed", "units"})
        EXPECT_EQ(again[member], view[member]) << seed << " " << member;
      EXPECT_EQ(player_in(again, viewer), player_in(view, viewer)) << seed;
    }
  }
}

TEST(SeatView, RecordsFromAPeerCannotBreakASeat) {
  const LayoutRef board = BoardLayout::classic();
  const PlayerState empty = SeatView::player_from(Json::object(), board);
  EXPECT_EQ(empty.life_hp.size(), 2u);
  // A huge count must not turn into a huge allocation.
  EXPECT_LE(SeatView::player_from({{"hand_count", 1e12}}, board).hand.size(), 1000u);
  const PlayerState wild = SeatView::player_from({{"index", 99},
                                                  {"life_hp", {"x", -5}},
                                                  {"life_index", 7},
                                                  {"hand", Json::array()},
                                                  {"orders",
                                                   {{{"slot", 99}},
                                                    {{"slot", -1}},
                                                    {{"kind", "evolve"}},
                                                    {{"id", 7},
                                                     {"essence_from", {{{"color", "pink"}, {"amount", 2}}}},
                                                     {"credit", {{{"color", "pink"}, {"amount", 2}}}}}}},
                                                  {"deck_count", -3},
                                                  {"essence_mask", {"pink", 4}},
                                                  {"graveyard", "no list"},
                                                  {"played", {1, nullptr}}},
                                                 board);
  EXPECT_EQ(wild.index, 1);
  EXPECT_LT(wild.life_index, 2);
  EXPECT_EQ(wild.base_hp(), 0);
  // Three of the four orders are dropped for a bad slot or a missing target. The one with id 7
  // stays without its unknown colors, and the next id must be 8 so that no id is given twice.
  ASSERT_EQ(wild.orders.size(), 1u);
  EXPECT_EQ(wild.next_order_id, 8);
  EXPECT_TRUE(wild.orders[0].credit.empty() && wild.orders[0].essence_from.empty());
  EXPECT_TRUE(wild.deck.empty());
  const Field row = SeatView::units_from(Json::parse(R"([null, {"slot": 40, "owner": 7}, 3])"), 1, board);
  EXPECT_EQ(row.size(), 9u);
  // The place in the list and the seat passed in decide slot and owner; the 40 and the 7 in the
  // record are ignored. The short list is filled up to the nine slots of the board.
  EXPECT_EQ(row[1]->slot, 1);
  EXPECT_EQ(row[1]->owner, 1);
  BattleState mirror;
  // Even after a negative turn number, starting a turn must give a valid seat to reveal first.
  SeatView::read_course({{"turn", -3}}, mirror);
  mirror.start_turn();
  EXPECT_EQ(mirror.reveal_first, 0);
}

}  // namespace

}  // namespace qm
