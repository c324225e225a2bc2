// The simulator's part for balancing essence: decks made around essence cards, opponents that evolve their units, and a
// meter of how each seat gains, holds, moves, spends and loses essence.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "core/sim/sim_game.h"

namespace qm {

class SimEssence {
 public:
  static constexpr std::string_view PREFIX = "essence:";
  static constexpr std::array<std::string_view, 3> MONO = {"green", "red", "yellow"};
  static constexpr std::array<std::string_view, 3> BI = {"green+red", "green+yellow", "red+yellow"};
  struct Core {
    std::string_view kind;
    std::vector<std::pair<std::string_view, int>> cards;  // names and copies
  };
  static const std::vector<Core>& cores();

  static SimDeck resolve(std::string_view spec, const Cards& catalog, int64_t seed, int side);
  static bool in_play(const std::array<SimDeck, 2>& decks, const Cards& catalog);
  static void evolve(BattleState& match, int seat);  // the step before locking in
};

// What happened to the copies of one card of a side's deck.
struct SimCardRow {
  int copies = 0, drawn = 0;
  std::vector<int> played_turns;
  int deck_end = 0, hand_end = 0, grave_end = 0;
};
using SimCardRows = std::map<std::string, SimCardRow>;

// Follows the essence of one match. Points whose gain was not seen are counted, but have no retention time.
class EssenceMeter {
 public:
  void programmed(const BattleState& match);                      // after both seats have locked in
  void resolved(const BattleState& match, const Events& events);  // after a resolution
  void passed(const Events& events);                              // after the set-up and after each start of a turn
  Json side_record(const BattleState& match, int seat, const std::string& deck_id, const SimCardRows& cards,
                   const Cards& catalog) const;

 private:
  struct HeldPoint {  // without a color yet
    bool converted;
    int turn;
  };
  struct Seat {
    Essence gained{}, spent{}, refunded{}, moved{};
    int evolutions = 0;
    int generators = 0, generators_lost_turn1 = 0, generators_turn2 = 0, generators_lost_turn2 = 0;
    int orders = 0, credit_orders = 0, credit_points = 0, credit_lost = 0;
    int generator_orders_failed = 0, orders_lost_with_them = 0;
    int retention_turns = 0, retention_points = 0;
    // The turns in which the points now held were gained, oldest first
    std::array<std::vector<int>, 4> gain_turns;
    std::vector<int> carried;  // of points that are being converted
    std::vector<HeldPoint> held;
  };
  void _read(const Event& event);
  void _read_essence(Seat& seat, const Event& event);
  void _follow_generators(const BattleState& match);
  void _read_credits(const CreditLog& log);

  std::array<Seat, 2> _seats;
  SmallVec<Unit, 4> _watched;  // generators deployed in the last resolution
};

}  // namespace qm
