// The dialog with every past turn of the match, the newest on top: the board at the end of the turn, both sides' cards
// and their targets, their losses, and the lines of the battle log. The match fills it from MatchHistory.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "ui/extras/match_history.h"
#include "ui/toolkit/modal.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

class CardCell;
class HistoryBoard;

class HistoryModal : public Modal {
 public:
  static constexpr float THUMB_SCALE = 0.62f, PHONE_THUMB_SCALE = 0.79f, ITEM_WIDTH = 124;
  static float thumb_scale();

  HistoryModal();
  void open(std::vector<HistoryRow> rows);
  Signal<CardRef> card_pressed;

  static std::string target_text(const HistoryPlay& play);
  static std::string outcome_text(const HistorySide& side);

  // The content, in build order. After the first turns, one more is built each frame.
  std::vector<HistoryRow> history;
  std::vector<Control*> turn_blocks, detail_views;
  std::vector<Button*> detail_buttons;
  std::vector<CardCell*> thumbs;
  std::vector<HistoryBoard*> boards;
  Label* empty = nullptr;
  Scroll* scroll = nullptr;

  void resized() override;
  void update(double dt) override;

 private:
  class Fold;
  void _show_turns();
  void _add_turn(const HistoryRow& row);
  Button& _add_head(Node& block, int turn);
  void _add_side(Node& row, const HistorySide& side, bool own);
  void _add_play(Node& plays, const HistoryPlay& play);
  Fold& _add_lines(Node& block, const std::vector<HistoryRow::Line>& lines);
  Box& _add_parts(Node& holder, float gap);
  Column* _list;
  TouchKit::Form _built_for{};
  std::set<int> _unfolded;  // turns whose lines are open
  std::vector<Box*> _parts;
};

}  // namespace qm
