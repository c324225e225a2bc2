// What each card did in a match: its damage to units and to the base, side by side for both players, as a list or as
// cards. The player's choice between the two is kept.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "scene/widgets.h"
#include "ui/battle/battle_extras.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

class MatchSummary : public Column {
 public:
  static constexpr float WIDE_FROM = 1100, CARD_SCALE = 0.9f;
  static constexpr Color MVP_COLOR{1, 0.82f, 0.3f};

  MatchSummary();

  using Side = ResultPart::Side;
  void show_sides(std::vector<Side> sides);  // the local player's first
  void set_mode(std::string_view mode);      // "rows", "cards"
  void toggle_mode();
  const std::string& mode() const { return _mode; }

  Scroll* scroll = nullptr;
  std::vector<Column*> lists;  // one a side
  std::vector<Control*> rows;  // of both sides, as they were built
  Button* toggle = nullptr;
  bool wide = false;  // the sides stand beside each other

  void resized() override;

 private:
  void _build_toolbar();
  static Label& _add_legend(Node& parent);  // gives its last line: how to read the numbers
  float _card_scale() const;
  bool _scroll_by(float distance);
  void _show_mode();
  void _rebuild();
  void _add_side(Box& holder, const Side& side, bool own);
  Control& _row(Node& list, const MatchStats::Row& row, int side_total);
  Control& _cell(Node& cards, const MatchStats::Row& row, int side_total);
  void _enter(Control& row);

  Label* _note = nullptr;  // there is no room for it in tall windows
  std::vector<Side> _sides;
  TouchKit::Form _built_for{};
  std::string _mode;
};

}  // namespace qm
