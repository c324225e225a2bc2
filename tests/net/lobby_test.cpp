#include "net/lobby.h"

#include <gtest/gtest.h>

#include "net/heartbeat.h"
#include "support/fixture.h"

namespace qm {
namespace {

using Kind = Lobby::Happened::Kind;

struct LobbyTest : Fixture {
  std::vector<Lobby::Happened> take(Kind kind) {
    std::vector<Lobby::Happened> events = lobby.take_events();
    std::erase_if(events, [&](const auto& event) { return event.kind != kind; });
    return events;
  }
  Lobby lobby;
};

TEST_F(LobbyTest, TheLongestWaitingPlayersOfOneBoardMeet) {
  lobby.enqueue("a", 1, {"classic"});
  lobby.enqueue("b", 2, {"duo"});
  EXPECT_EQ(lobby.enqueue("a", 9), "already_waiting");
  EXPECT_EQ(lobby.position_of(2), 1);
  lobby.enqueue("c", 3, {"classic"});
  const auto paired = take(Kind::paired);
  ASSERT_EQ(paired.size(), 1u);
  EXPECT_EQ(paired[0].first.handle, 1);
  EXPECT_EQ(paired[0].second.handle, 3);
  EXPECT_EQ(lobby.queue_size(), 1u);
  lobby.tick(119.9);
  EXPECT_EQ(take(Kind::queued).size(), 1u);
  lobby.tick(0.1);
  EXPECT_EQ(take(Kind::timeout).size(), 1u);
  EXPECT_FALSE(lobby.is_waiting("b"));
}

TEST_F(LobbyTest, RankedPlayersMeetWithinAGapThatWidens) {
  lobby.enqueue("a", 1, {"classic", "ranked", 1000});
  lobby.enqueue("b", 2, {"classic", "ranked", 1150});
  lobby.enqueue("c", 3, {"classic", "ranked", 9000});
  lobby.enqueue("d", 4, {"classic", "quick", 1000});
  lobby.tick(9.9);
  EXPECT_TRUE(take(Kind::paired).empty());
  lobby.tick(0.1);
  EXPECT_EQ(take(Kind::paired).size(), 1u);
  lobby.enqueue("e", 5, {"classic", "ranked", 0});
  lobby.tick(49.9);
  EXPECT_TRUE(take(Kind::paired).empty());
  lobby.tick(0.1);
  EXPECT_EQ(take(Kind::paired).size(), 1u);
}

TEST_F(LobbyTest, ARoomIsJoinedOnceAndItsCodeStaysReserved) {
  const std::string code = lobby.create("host", 1, {"duo"});
  ASSERT_TRUE(Lobby::is_code(code));
  EXPECT_EQ(lobby.create("host", 1), "");
  EXPECT_EQ(lobby.join(code, "host", 1), "already_waiting");
  EXPECT_EQ(lobby.join("?", "guest", 2), "bad_code");
  EXPECT_EQ(lobby.join(" " + code.substr(0, 2) + "-" + code.substr(2), "guest", 2), "");
  const auto paired = take(Kind::paired);
  ASSERT_EQ(paired.size(), 1u);
  EXPECT_EQ(paired[0].first.data.board, "duo");
  EXPECT_EQ(lobby.join(code, "late", 3), "room_full");

  const std::string left = lobby.create("host", 1);
  EXPECT_TRUE(lobby.leave(1));
  EXPECT_EQ(lobby.join(left, "late", 3), "room_expired");
  lobby.create("other", 4);
  lobby.tick(600);
  EXPECT_EQ(take(Kind::expired).size(), 1u);
  EXPECT_EQ(lobby.join(code, "late", 3), "bad_code");
  EXPECT_EQ(Lobby::normalize_code(" ab-3 de "), "AB3DE");
  for (const char* none : {"AB3D", "AB3DEF", "AB0DE", "ABIDE", "ab3de"}) EXPECT_FALSE(Lobby::is_code(none)) << none;
}

TEST_F(LobbyTest, AHeartbeatTellsPingsAndSilence) {
  using Verdict = Heartbeat::Verdict;
  Heartbeat silent(0, 30);
  EXPECT_EQ(silent.tick(29, false), Verdict::OK);
  EXPECT_EQ(silent.tick(60, true), Verdict::OK);
  EXPECT_EQ(silent.tick(30, false), Verdict::DEAD);
  Heartbeat pinging(5, 100);
  std::string told;
  for (int i = 0; i < 6; ++i) told += pinging.tick(2, false) == Verdict::PING ? 'p' : '-';
  EXPECT_EQ(told, "--p--p");
}

}  // namespace
}  // namespace qm
