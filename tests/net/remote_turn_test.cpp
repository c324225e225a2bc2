// A turn as a server tells it: what happened in it, and how the next one began.
#include <gtest/gtest.h>

#include "core/battle/event.h"
#include "core/battle/seat_view.h"
#include "core/i18n.h"
#include "core/player/deck_store.h"
#include "net/remote_session.h"
#include "support/fixture.h"

namespace qm {
namespace {

struct RemoteTurnTest : Fixture {};

TEST_F(RemoteTurnTest, TheMirrorFollowsOnceTheTurnWasSeen) {
  using enum EventKind;
  BattleState match;
  const Cards deck = DeckStore::match_deck().cards;
  match.setup(deck, deck, false, 1);
  RemoteSession session;
  session.take_text(Protocol::encode(Protocol::match_start(0, SeatView::view_for(match, 0))));
  session.drain();

  struct Case {
    std::vector<EventKind> told;
    size_t resolution;
  };
  for (const Case& given : {Case{{reveal, hit, energy, draw, fatigue, turn}, 4}, Case{{hit, energy, fatigue, turn}, 1},
                            Case{{reveal, hit, life_lost, game_over}, 4}, Case{{}, 0}}) {
    Json events = Json::array();
    for (EventKind kind : given.told) events.push_back(Event(kind, "").record());
    const int now = match.turn++;
    session.take_text(Protocol::encode(Protocol::events(events, SeatView::view_for(match, 0), now)));
    ASSERT_TRUE(session.has_turn());
    EXPECT_EQ(session.resolve_turn().size(), given.resolution);
    EXPECT_EQ(session.state->turn, now);
    session.turn_was_shown();
    EXPECT_EQ(session.state->turn, now + 1);
    EXPECT_EQ(session.start_turn().size(), given.told.size() - given.resolution);
    EXPECT_FALSE(session.has_updates());
  }
}

// The server speaks English, and every player reads their own language.
TEST_F(RemoteTurnTest, WhoFellIsNamedInThePlayersLanguage) {
  BattleState match;
  const Cards deck = DeckStore::match_deck().cards;
  match.setup(deck, deck, false, 1);
  const Json fallen = Event(EventKind::death, "").with("name", "Shield Recruit").record();
  I18n::use_language("es");
  RemoteSession session;
  session.take_text(Protocol::encode(Protocol::match_start(0, SeatView::view_for(match, 0))));
  session.drain();
  session.take_text(
      Protocol::encode(Protocol::events(Json::array({fallen}), SeatView::view_for(match, 0), match.turn)));
  ASSERT_TRUE(session.has_turn());
  const std::string name = session.resolve_turn().front().word("name");
  EXPECT_EQ(name, I18n::card_name("Shield Recruit"));
  EXPECT_NE(name, "Shield Recruit");
}

}  // namespace
}  // namespace qm
