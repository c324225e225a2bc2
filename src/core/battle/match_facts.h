// What a match is made of besides its two seats: the turn, the locations, the cards outside the decks, and what has
// been used up. Plain values, which copies for simulations assign as a whole.
#pragma once

#include <array>
#include <memory>

#include "base/random.h"
#include "core/battle/board_layout.h"
#include "core/battle/types.h"

namespace qm {

struct MatchFacts {
  static constexpr int RESERVE_SIZE = 3;
  static constexpr int NO_WINNER = -2, DRAW = -1;

  LayoutRef layout;
  int turn = 0;
  int reveal_first = 0;    // the seat whose orders resolve first this turn
  bool turn_mode = false;  // alternating turns; set by the driver before set-up
  int active = 0;          // in turn_mode, the seat whose turn it is
  int winner = NO_WINNER;
  Rng rng;  // every draw of the match

  // Locations
  template <class T>
  using PerLane = std::array<T, MAX_LOCATIONS>;
  LaneEffects lane_effects;
  SmallMap<int, int, MAX_LOCATIONS> rifts;  // location -> turns until it changes, in the order they opened
  SmallVec<LaneEffect, 10> rift_pool;       // lane effects that rifts draw from
  std::array<PerLane<bool>, 2> breach_armed{}, lane_was_full{};
  std::array<bool, 2> bastion_used{};               // this turn
  PerLane<bool> lane_energy_used{};                 // this turn, by either seat
  std::array<PerLane<bool>, 2> lane_deploy_used{};  // this turn
  PerLane<bool> lane_foundry_used{};                // this turn, by cards played at once
  std::array<bool, 2> crypt_used{};                 // in this match
  int moon_start = 0;                               // the round at which the clock started; 0 while the moon sleeps

  // Cards outside the decks
  SmallVec<CardRef, RESERVE_SIZE> reserve;    // mercenaries on offer
  std::shared_ptr<const Cards> reserve_pool;  // where new offers come from; null when nobody can hire
  std::array<WornEquipment, 2> equipment;
  std::array<bool, 2> mulliganed{};

  // The turn so far
  std::array<int, 2> orders_resolved{};  // of each seat
  struct Revival {
    int player;
    NameId card;
    bool operator==(const Revival&) const = default;
  };
  SmallVec<Revival, 2> revived_cards;           // by abilities
  SmallVec<PendingReprisal, 2> open_reprisals;  // may wait for the next turn
};

}  // namespace qm
