// The 3D table in a match. It lies over the flat board, whose hidden slots stay the source of truth: they still receive
// every change, and the view mirrors them. Pointer events, drags, drops and tooltips on the table are passed to the
// flat slots, and effects that aim at a slot find its card's place here.
#pragma once

#include <array>
#include <optional>
#include <utility>
#include <vector>

#include "ui/hud/battle_host.h"
#include "ui/table/board3d.h"

namespace qm {

class Board3DView : public Control {
 public:
  using Slot = Board3D::Slot;
  using Slots = std::vector<SlotView*>;

  explicit Board3DView(const BattleHost& host);
  ~Board3DView() override;
  void setup(LayoutRef layout, const Slots& rival, const Slots& own);  // shows everything at once, without entrances
  void teardown();                                                     // restores the flat slots; the view frees itself
  Board3D& board() const { return *_board; }
  std::function<void(int lane)> lane_clicked;
  struct Frame {                // state of the flat board, read each frame
    float top = 0, bottom = 0;  // heights covered by panels
    float night = 0;            // opacity of the night over the stone
    int lane = -1;              // where something happens; -1: none
  };
  std::function<Frame()> frame;
  std::function<Control*(int lane)> lane_strip;  // the flat board's, which has the lane's tooltip

  struct LaneTexts {
    std::string title, rule;
    Color tint;
  };
  void set_lanes(const std::vector<LaneTexts>& lanes);
  Polygon element_quad(const SlotView& view, std::string_view element) const;  // of the card on its slot, on the stage
  Polygon seat_outline(const SlotView& view) const;                            // on the stage too
  bool touch_drag_over(Vec2 finger, const DragData& data);  // `finger` is on the stage; true: it is over the table

  void update(double dt) override;
  void input(InputEvent& event) override;
  Cursor cursor_at(Vec2 at) const override;
  std::any drag_data(Vec2 at) override;
  bool accepts_drop(Vec2 at, const std::any& data) override;
  void dropped(Vec2 at, const std::any& data) override;
  void drag_ended(bool accepted) override;
  std::string tooltip_at(Vec2 at) const override;
  std::unique_ptr<Control> make_tooltip(const std::string& text) override;
  Rect tooltip_about() const override;

 private:
  struct Twin {  // a flat slot that is shown here
    Ref<SlotView> view;
    ConnectionId link = 0;
    Board3D::Mark base = Board3D::Mark::none;
  };
  Twin* _twin(Slot slot);
  SlotView* _flat(Slot slot) const;  // null when it is gone
  std::optional<Slot> _slot_of(const SlotView& view) const;
  void _mirror(Slot slot);
  void _follow(Slot slot, const SlotEvent& event);
  void _lunge(Card3D& card, Slot slot, const SlotEvent& event);
  void _set_base(Slot slot, Board3D::Mark mark);
  void _apply_mark(Slot slot);
  void _hover_drag(std::optional<Slot> slot);
  void _clicked(Vec2 at);
  Vec2 _within(Slot slot, Vec2 at) const;  // the same point on the flat slot
  Control* _part_at(Slot slot, Vec2 at) const;
  static bool _is_own(Slot slot) { return slot.side == Board3DLayout::OWN; }

  const BattleHost& _host;
  Board3D* _board = nullptr;
  std::array<std::vector<Twin>, 2> _twins;  // by side
  std::optional<Slot> _drag_hover;
  std::optional<Vec2> _finger;  // the dragging finger, used in place of the pointer
  Vec2 _press;
  mutable Ref<Control> _explains;  // the control that provided the tooltip
};

}  // namespace qm
