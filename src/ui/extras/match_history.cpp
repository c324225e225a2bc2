#include "ui/extras/match_history.h"

#include <algorithm>
#include <set>

#include "base/text.h"

namespace qm {

namespace {

PlayKind kind_of(const Played& played) {
  return played.kind == OrderKind::spell    ? PlayKind::spell
         : played.kind == OrderKind::module ? PlayKind::module
                                            : PlayKind::unit;
}

HistoryPlay play_of(const Played& played, int caster, const Layout& layout) {
  HistoryPlay play;
  play.card = played.card;
  play.kind = kind_of(played);
  const bool aimless = play.kind == PlayKind::spell && played.card->target == SpellTarget::none_;
  if (played.slot < 0 || aimless) return play;
  const bool foe = play.kind != PlayKind::unit && played.target_side >= 0 && played.target_side != caster;
  play.side = foe ? HistoryPlay::Side::foe : HistoryPlay::Side::own;
  play.lane = layout.lane(played.slot);
  play.pos = layout.column(played.slot);
  play.pos_key = BoardLayout::position_key(layout, played.slot);
  return play;
}

void count(HistoryRow& row, const HistoryEntry& entry, int viewer) {
  const auto side = [&](int seat) -> HistorySide& { return row.sides[std::max(seat, 0) != viewer]; };
  using enum EventKind;
  if (entry.kind == base_hit || entry.kind == base_damage || entry.kind == fatigue)
    side(entry.to_player.value_or(entry.player)).base_damage += entry.amount.value_or(0);
  else if (entry.kind == death)
    ++side(entry.player).units_lost;
  else if (entry.kind == life_lost)
    ++side(entry.player).lives_lost;
}

HistoryPicture picture_of(const TurnBoard& board, const HistoryRow& row, int viewer) {
  HistoryPicture picture;
  picture.layout = board.layout;
  picture.lanes = board.lanes;
  for (const int side : {0, 1})
    for (const Unit& unit : board.units[side == 0 ? viewer : 1 - viewer]) picture.cells[side].push_back({unit, {}});
  for (const int side : {0, 1})
    for (const HistoryPlay& play : row.sides[side].cards) {
      if (play.lane < 0) {
        picture.chips.push_back({play, side});
        continue;
      }
      std::vector<HistoryCell>& cells = picture.cells[play.side == HistoryPlay::Side::own ? side : 1 - side];
      const auto slot = static_cast<size_t>(board.layout->lane_slots(play.lane)[play.pos]);
      if (slot < cells.size() && !contains(cells[slot].marks, play.kind)) cells[slot].marks.push_back(play.kind);
    }
  return picture;
}

}  // namespace

std::vector<HistoryRow> MatchHistory::build(const BattleState& match, const std::vector<HistoryEntry>& log, int viewer,
                                            const std::map<int, TurnBoard>& boards, int last_turn) {
  std::map<int, HistoryRow, std::greater<>> turns;
  std::set<int> resolved;
  for (const int seat : {0, 1}) {
    const size_t side = seat != viewer;
    for (const Played& played : match.players[seat].played)
      if (played.turn > 0) turns[played.turn].sides[side].cards.push_back(play_of(played, seat, *match.layout));
    for (const Revealed& revealed : match.players[seat].revealed) {
      if (revealed.turn <= 0) continue;
      HistoryPlay play;
      play.card = revealed.card;
      play.kind = PlayKind::reprisal;
      play.life = revealed.life;
      turns[revealed.turn].sides[side].cards.push_back(play);
    }
  }
  for (const HistoryEntry& entry : log) {
    if (entry.turn <= 0) continue;
    HistoryRow& row = turns[entry.turn];
    if (entry.kind == EventKind::reveal) resolved.insert(entry.turn);
    if (!entry.text.empty() && !contains(SKIP_LINES, entry.kind)) row.lines.push_back({entry.kind, entry.text});
    count(row, entry, viewer);
  }

  std::vector<HistoryRow> rows;
  for (auto& [turn, row] : turns) {
    const bool quiet = row.sides[0].cards.empty() && row.sides[1].cards.empty();
    if ((last_turn >= 0 && turn > last_turn) || (quiet && !resolved.count(turn))) continue;
    row.turn = turn;
    if (const auto board = boards.find(turn); board != boards.end()) row.board = picture_of(board->second, row, viewer);
    rows.push_back(std::move(row));
  }
  return rows;
}

}  // namespace qm
