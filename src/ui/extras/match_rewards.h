// What an online match has earned. The game server counts it after the match: until then, and for players who earn
// nothing, a note says so.
#pragma once

#include "ui/packs/rewards_panel.h"

namespace qm {

class MatchRewards : public RewardsPanel {
 public:
  static constexpr int ATTEMPTS = 4;
  static constexpr double FIRST_WAIT = 1.5, WAIT = 2;  // seconds before each look at the collection

  void ready() override;

 private:
  Task<> _ask();
};

// The same after a ranked match, and before it how the player's rank has moved, as soon as the server tells.
class RankedRewards : public MatchRewards {
 public:
  explicit RankedRewards(bool draw) : _draw(draw) {}  // a draw may leave wins and losses as they were
  void ready() override;

 private:
  Task<> _ask_rank();
  const bool _draw;
};

}  // namespace qm
