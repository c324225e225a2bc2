// What happened in each turn of a match, told for one of its players: the cards that both sides played and where they
// went, what that cost them, the turn's lines and the board as it was left. It is made anew for each look at it.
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
  enum class Side { none, own, foe };  // of the board, seen by who played it; none: it has no place there
  CardRef card = no_card();
  PlayKind kind = PlayKind::unit;
  int lane = -1, pos = -1;  // location, and slot within it
  std::string pos_key;      // what that slot is called
  Side side = Side::none;
  int life = -1;  // whose loss revealed a reprisal
};

struct HistorySide {
  std::vector<HistoryPlay> cards;
  int base_damage = 0, units_lost = 0, lives_lost = 0;
};

struct HistoryCell {
  Unit unit;                    // null: nobody stands there
  std::vector<PlayKind> marks;  // what went there in this turn, each kind once
};

struct HistoryPicture {  // of the board; the looking player's side is the first one
  struct Chip {          // a play without a place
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
  std::array<HistorySide, 2> sides;  // the looking player's is the first one
  std::vector<Line> lines;
  std::optional<HistoryPicture> board;  // none: nobody has kept one of this turn
};

class MatchHistory {
 public:
  static constexpr EventKind SKIP_LINES[] = {EventKind::clash, EventKind::sync};  // kinds that are no lines

  // Newest turn first. `last_turn`: later ones are left out, since their playback has not shown them yet; -1: none are.
  static std::vector<HistoryRow> build(const BattleState& match, const std::vector<HistoryEntry>& log, int viewer,
                                       const std::map<int, TurnBoard>& boards = {}, int last_turn = -1);
};

}  // namespace qm
