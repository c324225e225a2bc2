#include "net/local_session.h"

#include <gtest/gtest.h>

#include "core/player/daily_challenge.h"
#include "core/player/deck_store.h"
#include "core/player/match_config.h"
#include "net/next_match.h"
#include "support/fixture.h"

namespace qm {
namespace {

struct LocalSessionTest : Fixture {
  MatchSession::Side side() { return {DeckStore::match_deck().cards, {}, Characters::default_loadout()}; }
};

TEST_F(LocalSessionTest, TheComputerAnswersALockInAndTheMatchComesToAnEnd) {
  LocalSession session;
  session.ai = AIPlayer::for_level("novice", 3);
  EXPECT_FALSE(session.start_match(side(), side(), true, 3).empty());
  EXPECT_EQ(session.mulligan(0, {0}), "");
  EXPECT_EQ(session.mulligan_opponent(), "");
  EXPECT_NE(session.mulligan(1, {}), "");  // its one mulligan is used
  for (int turn = 0; turn < 80 && !session.is_over(); ++turn) {
    ASSERT_TRUE(session.lock_in(0));
    const SnapshotRef before = session.snapshot();
    const Events events = session.resolve_turn();
    ASSERT_FALSE(events.empty());
    EXPECT_TRUE(before && events.front().snap);
    if (!session.is_over()) session.start_turn();
  }
  EXPECT_TRUE(session.is_over());
}

TEST_F(LocalSessionTest, TwoPlayersOnOneDeviceLockInOneAfterTheOther) {
  LocalSession session;
  session.start_match(side(), side(), false, 1);
  session.start_match(side(), side(), false, 2);  // with the decks they have chosen
  EXPECT_EQ(session.state->turn, 1);
  EXPECT_EQ(session.mulligan(1, {}), "");
  EXPECT_FALSE(session.lock_in(0));
  EXPECT_TRUE(session.lock_in(1));
}

TEST_F(LocalSessionTest, AlternatingTurnsNeedAnOpenSeedAndComeBackToThePlayer) {
  LocalSession fixed, open;
  fixed.turn_mode = open.turn_mode = true;
  fixed.start_match(side(), side(), true, 42);
  open.start_match(side(), side(), true);
  EXPECT_FALSE(fixed.is_turn_mode());
  EXPECT_EQ(fixed.end_turn(0), tr("battle.turn_mode_only"));
  ASSERT_TRUE(open.is_turn_mode());
  EXPECT_EQ(open.end_turn(0), "");
  EXPECT_EQ(open.state->active, 0);
  EXPECT_EQ(open.state->turn, 3);
}

TEST_F(LocalSessionTest, APreparedMatchIsTakenOnce) {
  const auto session = LocalSession::prepared(DailyChallenge::prepare(DailyChallenge::for_day(20000)));
  EXPECT_FALSE(session->flush_events().empty());  // the opening waits for the battle screen
  NextMatch::set({.kind = NextMatch::Kind::daily, .session = session, .names = {"", "Oro"}});
  const NextMatch match = NextMatch::take();
  EXPECT_EQ(match.session, session);
  EXPECT_EQ(match.layout(), session->state->layout) << "not the board that the player has chosen";
  EXPECT_EQ(match.names[1], "Oro");
  EXPECT_FALSE(match.once_more().session) << "a match is played once";
  EXPECT_FALSE(NextMatch::take().session);
}

TEST_F(LocalSessionTest, WithoutAMatchEveryQuestionHasANeutralAnswer) {
  MatchSession session;
  EXPECT_FALSE(session.is_turn_mode());
  EXPECT_EQ(sum(session.essence_pool(0).total), 0);
  EXPECT_EQ(session.gain_points(0, 0, 0), 0);
  EXPECT_EQ(session.cosmetic(-1), WornCosmetics());
  EXPECT_EQ(session.program_order(0, 0, 0), tr("session.not_available"));
}

}  // namespace
}  // namespace qm
