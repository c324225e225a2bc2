// Notes every event of the match: lines for the log, entries for the history, damage for the summary, and the board
// after each turn.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/battle/event.h"
#include "core/battle/match_stats.h"
#include "ui/battle/battle.h"

namespace qm {

struct HistoryEntry {
  int turn = 0;
  EventKind kind = EventKind::none;
  std::string text;
  int player = -1;
  std::optional<int> to_player, amount;
};
struct TurnBoard {  // the board as a turn left it
  LayoutRef layout = BoardLayout::classic();
  LaneEffects lanes;
  std::array<Field, 2> units;  // copies for showing
  static TurnBoard of(const BattleState& match);
};

class BattleLog {
 public:
  explicit BattleLog(Battle& battle) : _battle(battle) {}

  void log_all(const Events& events);
  void log(const Event& event);
  void record_board(int turn);

  static Event localized(Event event);  // counters by their shown names

  std::vector<HistoryEntry> entries;
  std::map<int, TurnBoard> boards;  // by turn
  MatchStats stats;
  std::string text;       // all lines, marked up
  int last_turn() const;  // that the history may show; -1: no limit
  void open_history();

 private:
  Battle& _battle;
  int _turn = 0;  // of the last event that had one
};

}  // namespace qm
