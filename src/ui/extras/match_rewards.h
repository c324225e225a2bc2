// The rewards of an online match. The game server computes them after the match; until then, and for players who earn
// nothing, a note says so.
#pragma once

#include "ui/packs/rewards_panel.h"

namespace qm {

class MatchRewards : public RewardsPanel {
 public:
  static constexpr int ATTEMPTS = 4;
  static constexpr double FIRST_WAIT = 1.5, WAIT = 2;  // seconds before the first and each later request

  void ready() override;

 private:
  Task<> _ask();
};

// The rewards of a ranked match, below the change of the player's rank, which shows as soon as the server reports it.
class RankedRewards : public MatchRewards {
 public:
  explicit RankedRewards(bool draw) : _draw(draw) {}  // a draw may leave wins and losses as they were
  void ready() override;

 private:
  Task<> _ask_rank();
  const bool _draw;
};

}  // namespace qm
