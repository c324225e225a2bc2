// A match on this device: against the computer, or between two players who share it.
#pragma once

#include <memory>
#include <string_view>

#include "core/ai/ai_player.h"
#include "core/player/prepared_match.h"
#include "net/match_session.h"

namespace qm {

class LocalSession : public MatchSession {
 public:
  explicit LocalSession(std::string_view board = BoardLayout::DEFAULT_ID);
  // A run's match, set up and started with its own seed.
  static std::shared_ptr<LocalSession> prepared(const PreparedMatch& match);

  bool vs_ai = true;  // seat 1 is the computer
  // To be set before the match starts
  AIPlayer ai;                           // how the computer plays
  bool objectives;                       // at first the player's choice
  bool turn_mode = false;                // the seats alternate; never with a fixed seed
  static constexpr int COSTLY_CARD = 4;  // the computer returns opening cards of this cost or more

  Look look_for(int seat, CardRef card) const override;
  Events start_match(const Side& own, const Side& rival, bool vs_ai, int64_t seed = -1) override;
  std::string mulligan(int player, const std::vector<int>& hand_indices) override;
  std::string mulligan_opponent() override;
  static std::vector<int> costly_cards(const Cards& hand);  // what the computer puts back

  bool can_program(int player) const override { return state->can_program(player); }
  std::string validate_order(int player, int hand_index, int slot, int target_side, const Payment& payment,
                             const GainColors& gain_colors) const override;
  std::string program_order(int player, int hand_index, int slot, int target_side, const Payment& payment,
                            const GainColors& gain_colors) override;
  std::string validate_evolution(int player, int slot, std::string_view route_id,
                                 const Payment& payment) const override;
  std::string program_evolution(int player, int slot, std::string_view route_id, const Payment& payment) override;
  bool cancel_order(int player, int order_index) override { return state->cancel_order(player, order_index); }
  std::string validate_retarget(int player, int order_index, int slot, int target_side, const Payment& payment,
                                const GainColors& gain_colors) const override;
  std::string retarget_order(int player, int order_index, int slot, int target_side, const Payment& payment,
                             const GainColors& gain_colors) override;
  int order_index_at(int player, int slot) const override { return state->order_index_at(player, slot); }
  std::string validate_assignment(int player, const GainColors& colors) const override;
  std::string assign_essence(int player, const GainColors& colors) override;

  void think_ahead(double milliseconds) override;
  bool lock_in(int player) override;  // the computer finishes its plan and locks in here
  bool both_locked() const override { return state->both_locked(); }
  Events resolve_turn() override;
  Events start_turn() override;

  std::string play_now(int player, int hand_index, int slot, int target_side, const Payment& payment,
                       const GainColors& gain_colors) override;
  std::string attack(int player, int slot, int target_slot) override;
  std::string end_turn(int player) override;  // the computer plays its whole turn here

  Events forfeit(int player) override;
  Events flush_events() override { return state->flush_events(); }
  bool is_over() const override { return state->is_over(); }
  SnapshotRef snapshot() const override { return state->snapshot(); }
};

}  // namespace qm
