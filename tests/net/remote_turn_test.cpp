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

// The server speaks English and numbers its seats. Every player reads their own language, and is "You".
TEST_F(RemoteTurnTest, EventsSpeakToThePlayer) {
  BattleState match;
  const Cards deck = DeckStore::match_deck().cards;
  match.setup(deck, deck, false, 1);
  Json events = Json::array({Event(EventKind::death, "").with("name", "Shield Recruit").record()});
  for (const PlayerState& player : match.players)
    events.push_back(Event(EventKind::crystal, tr("battle.s_gains_a_mana_crystal", player.label())).record());
  I18n::use_language("es");
  RemoteSession session;
  session.take_text(Protocol::encode(Protocol::match_start(1, SeatView::view_for(match, 1))));
  session.drain();
  session.take_text(Protocol::encode(Protocol::events(events, SeatView::view_for(match, 1), match.turn)));
  ASSERT_TRUE(session.has_turn());
  const Events told = session.resolve_turn();
  EXPECT_EQ(told[0].word("name"), I18n::card_name("Shield Recruit"));
  EXPECT_NE(told[0].word("name"), "Shield Recruit");
  EXPECT_EQ(told[1].text, tr("battle.s_gains_a_mana_crystal", tr("battle.rival")));
  EXPECT_EQ(told[2].text, tr("battle.s_gains_a_mana_crystal", tr("battle.you")));
}

}  // namespace
}  // namespace qm
