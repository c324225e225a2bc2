// The match's part that puts the 3D table over the flat board while the player has chosen it. Tall windows keep the
// flat board, since the table would end far from the hands; tablets then ask to be turned.
#pragma once

#include "ui/battle/battle_extras.h"
#include "ui/table/board3d_view.h"

namespace qm {

class BattleBoard;
class RotateHint;

class MatchTable : public TablePart {
 public:
  using TablePart::TablePart;
  ~MatchTable() override;
  void build() override;

  void set_view_mode(std::string_view mode, bool save = true) override;
  void set_quality(std::string_view level) override;
  bool is_attached() const override { return _view.alive(); }
  Control* view() override;
  void form_changed() override;
  void board_changed() override;
  void presentation_changed() override;
  bool touch_drag_over(Vec2 finger, const DragData& data) override;
  Polygon element_quad(const SlotView& view, std::string_view element) override;
  Polygon seat_outline(const SlotView& view) override;
  bool fly_to_hand(const HandFlight& flight) override;
  int flight_count() const override;
  void clear_flights() override;

 private:
  void _sync();  // attaches or detaches the table, by the player's choice and the window's shape
  void _attach();
  void _detach();
  void _rebuild();
  void _show_sky(bool on) const;
  void _push_lanes() const;
  void _place_names(bool on_table) const;  // tells effects where the lanes' names are
  Board3DView::Frame _frame(BattleBoard& board);
  std::array<double, 3> _measures() const;  // presentation tokens that the table is built from

  std::string _mode;
  RotateHint* _turn = nullptr;
  bool _opens = false;  // the table opens when the first planning begins
  Ref<Board3DView> _view;
  std::array<double, 3> _built_for{};
};

}  // namespace qm
