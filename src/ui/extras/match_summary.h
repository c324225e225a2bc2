// What each card did in a match: its damage to units and to the base, side by side for both players, as a list or as
// cards. The choice between list and cards is saved.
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
  std::vector<Column*> lists;  // one for each side
  std::vector<Control*> rows;  // of both sides, in build order
  Button* toggle = nullptr;
  bool wide = false;  // the sides are next to each other

  void resized() override;

 private:
  void _build_toolbar();
  static Label& _add_legend(Node& parent);  // returns its last line, which explains the numbers
  float _card_scale() const;
  bool _scroll_by(float distance);
  void _show_mode();
  void _rebuild();
  void _add_side(Box& holder, const Side& side, bool own);
  Control& _row(Node& list, const MatchStats::Row& row, int side_total);
  Control& _cell(Node& cards, const MatchStats::Row& row, int side_total);
  void _enter(Control& row);

  Label* _note = nullptr;  // hidden in tall windows, which have no room for it
  std::vector<Side> _sides;
  TouchKit::Form _built_for{};
  std::string _mode;
};

}  // namespace qm
