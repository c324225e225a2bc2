// The interface to any match: the battle screen asks a session, and never knows whether the rules engine on this device
// or a server answers. A session serves one match. Requests give a refusal in the active language, empty when accepted.
// Queries and functions named validate_... do not change the match.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/battle/battle_state.h"
#include "core/battle/event.h"
#include "core/player/card_look.h"
#include "core/player/cosmetics.h"

namespace qm {

using SnapshotRef = std::shared_ptr<const Snapshot>;

class MatchSession {
 public:
  virtual ~MatchSession() = default;

  // The match to draw, and how each seat looks
  std::unique_ptr<BattleState> state;  // null until there is one
  std::array<WornCosmetics, 2> cosmetics;
  std::array<SharedLooks, 2> looks;  // that each seat shows to the other
  std::array<std::string, 2> board_skins = {"none", "none"};
  std::array<std::string, 2> names;  // as a server reports them; empty in local matches
  WornCosmetics cosmetic(int seat) const;
  virtual Look look_for(int seat, CardRef card) const { return CardLook::tagged(card, looks[seat == 1]); }

  // Opening. Starting a second time starts a new match on the same session.
  struct Side {
    Cards deck;
    EquipmentMap equipment;
    Loadout loadout;
  };
  virtual Events start_match(const Side& own, const Side& rival, bool vs_ai, int64_t seed = -1) { return {}; }
  virtual std::string mulligan(int player, const std::vector<int>& hand_indices);
  virtual std::string mulligan_opponent() { return {}; }  // the computer's opening hand

  // Orders. A slot of -1 is a base; a side of -1 is the seat's own.
  virtual bool can_program(int player) const { return false; }
  virtual std::string validate_order(int player, int hand_index, int slot, int target_side = -1,
                                     const Payment& payment = {}, const GainColors& gain_colors = {}) const;
  virtual std::string program_order(int player, int hand_index, int slot, int target_side = -1,
                                    const Payment& payment = {}, const GainColors& gain_colors = {});
  virtual std::string validate_evolution(int player, int slot, std::string_view route_id,
                                         const Payment& payment = {}) const;
  virtual std::string program_evolution(int player, int slot, std::string_view route_id, const Payment& payment = {});
  virtual bool cancel_order(int player, int order_index) { return false; }
  virtual std::string validate_retarget(int player, int order_index, int slot, int target_side = -1,
                                        const Payment& payment = {}, const GainColors& gain_colors = {}) const;
  virtual std::string retarget_order(int player, int order_index, int slot, int target_side = -1,
                                     const Payment& payment = {}, const GainColors& gain_colors = {});
  virtual int order_index_at(int player, int slot) const { return -1; }

  // Essence and evolutions
  EssencePool essence_pool(int player) const;
  std::vector<OpenCredit> essence_credits(int player) const;
  EssencePlan essence_plan(int player, const Price& price, const Payment& payment = {}) const;
  virtual std::vector<EvolutionOption> evolution_options(int player, int slot) const;
  std::vector<EssenceTarget> essence_targets(int player, EssenceKind color) const;
  std::vector<int> order_dependencies(int player, int order_index) const;
  int unassigned_essence(int player) const;
  int gain_points(int player, int hand_index, int slot) const;  // of free color that the card would promise there
  Essence public_essence(int player) const;                     // what the rival may know, also of the other seat
  virtual std::string validate_assignment(int player, const GainColors& colors) const;
  virtual std::string assign_essence(int player, const GainColors& colors);

  // The turn: lock in, resolve when both seats are locked, show what happened, start the next one
  virtual void think_ahead(double milliseconds) {}    // lets the computer plan while the player does
  virtual bool lock_in(int player) { return false; }  // whether both seats are locked now
  virtual bool both_locked() const { return false; }
  virtual Events resolve_turn() { return {}; }
  virtual bool may_show_turn() const { return true; }  // online, false until both players can watch it
  virtual void turn_was_shown() {}                     // online, `state` only advances now
  virtual Events start_turn() { return {}; }           // does nothing after the end of the match

  // Alternating turns. Take the events with flush_events after each accepted action.
  bool is_turn_mode() const { return state && state->turn_mode; }
  virtual std::string play_now(int player, int hand_index, int slot, int target_side = -1, const Payment& payment = {},
                               const GainColors& gain_colors = {});
  virtual std::string attack(int player, int slot, int target_slot);  // -1: the rival's base
  virtual std::string end_turn(int player);

  // The end of the match, and its state
  virtual Events forfeit(int player) { return {}; }
  virtual Events flush_events() { return {}; }
  virtual bool is_over() const { return false; }
  virtual bool is_decided() const { return is_over(); }  // online also while the last turn is shown
  virtual SnapshotRef snapshot() const { return nullptr; }
  virtual bool is_online() const { return false; }

 protected:
  bool _has_seat(int player) const { return state && (player == 0 || player == 1); }
  virtual bool _answers_for(int player) const { return _has_seat(player); }
};

}  // namespace qm
