// What happened in each turn of a match, as one of its players sees it: both sides' cards and their targets, their
// losses, the log's lines and the board at the end of the turn. Rebuilt whenever the player opens the history.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/battle/battle_state.h"
#include "ui/battle/battle_log.h"

namespace qm {

enum class PlayKind { unit, module, spell, reprisal };

struct HistoryPlay {
  enum class Side { none, own, foe };  // of the board, as seen by the card's player; none: not on the board
  CardRef card = no_card();
  PlayKind kind = PlayKind::unit;
  int lane = -1, pos = -1;  // location, and slot within it
  std::string pos_key;      // text key of the slot's name
  Side side = Side::none;
  int life = -1;  // the life whose loss revealed a reprisal
};

struct HistorySide {
  std::vector<HistoryPlay> cards;
  int base_damage = 0, units_lost = 0, lives_lost = 0;
};

struct HistoryCell {
  Unit unit;                    // null: the slot is empty
  std::vector<PlayKind> marks;  // kinds of cards played there this turn, each once
};

struct HistoryPicture {  // the board; the viewer's side comes first
  struct Chip {          // a card played without a slot
    HistoryPlay play;
    int side;
  };
  LayoutRef layout = BoardLayout::classic();
  LaneEffects lanes;
  std::array<std::vector<HistoryCell>, 2> cells;
  std::vector<Chip> chips;
};

struct HistoryRow {
  struct Line {
    EventKind kind;
    std::string text;
  };
  int turn = 0;
  std::array<HistorySide, 2> sides;  // the viewer's first
  std::vector<Line> lines;
  std::optional<HistoryPicture> board;  // none: it wasn't recorded for this turn
};

class MatchHistory {
 public:
  static constexpr EventKind SKIP_LINES[] = {EventKind::clash, EventKind::sync};  // kinds without a line

  // Newest turn first. Leaves out turns after `last_turn`, which playback hasn't shown yet; -1: none.
  static std::vector<HistoryRow> build(const BattleState& match, const std::vector<HistoryEntry>& log, int viewer,
                                       const std::map<int, TurnBoard>& boards = {}, int last_turn = -1);
};

}  // namespace qm
