/*
 * Keeps one waiting match, which `set` overwrites and `take` swaps for a default one, so it is
 * handed out once.
 */
#include "net/next_match.h"

#include <utility>

#include "base/platform.h"
#include "core/player/match_config.h"
#include "net/match_session.h"

namespace qm {

namespace {

NextMatch& waiting() {
  static NextMatch match = [] {
    // Registered once, on first use.
    on_reset([] { waiting() = {}; });
    return NextMatch();
  }();
  return match;
}

}  // namespace

void NextMatch::set(NextMatch match) { waiting() = std::move(match); }
NextMatch NextMatch::take() { return std::exchange(waiting(), {}); }

LayoutRef NextMatch::layout() const {
  // A session's own board wins over `board`.
  if (session && session->state) return session->state->layout;
  return BoardLayout::get_layout(board.empty() ? MatchConfig::saved_board() : board);
}

std::string_view NextMatch::mode() const {
  // Indexed by `Kind`, so the order must match: sandbox is 2. A new kind needs its name at the
  // same place.
  constexpr std::string_view MODES[] = {"ai", "hotseat", "sandbox", "tutorial", "daily", "expedition", "online"};
  return MODES[static_cast<int>(kind)];
}

NextMatch NextMatch::once_more() const {
  return {.kind = kind == Kind::hotseat ? Kind::hotseat : Kind::computer,
          .board = board,
          .rival_level = rival_level,
          .turn_mode = turn_mode};
}

}  // namespace qm
