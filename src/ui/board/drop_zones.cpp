#include "ui/board/drop_zones.h"

#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color OPEN{0.3f, 0.9f, 0.5f}, CLOSED{0.5f, 0.5f, 0.55f};
constexpr float BORDER = 3, RADIUS = 14;

}  // namespace

DropZone::DropZone(const BattleHost& board) : _board(board) { hide(); }

void DropZone::show_for_drag(bool ok, const Rect& on_stage) {
  _ok = ok;
  const Color tint = ok ? OPEN : CLOSED;
  override_style("panel", UITheme::panel_box(tint.with_alpha(0.14f), tint.with_alpha(0.8f), BORDER, RADIUS));
  if (!on_stage.empty()) {
    set_anchors(0, 0, 0, 0);
    set_rect(on_stage);
  }
  show();
}

void DropZone::hide_after_drag() {
  _ok = false;
  hide();
}

bool DropZone::accepts_drop(Vec2, const std::any& data) {
  const DragData* drag = drag_of(data);
  return drag && ask(_board.can_drop_on_zone, *drag);
}

void DropZone::dropped(Vec2, const std::any& data) { ask(_board.drop_on_zone, *drag_of(data)); }

HandDrop::HandDrop(const BattleHost& board) : Panel(std::make_shared<EmptyStyle>()), _board(board) {
  pointer = Pointer::pass;
}

void HandDrop::show_for_drag() {
  _lit = true;
  if (mirrored) return;
  const std::shared_ptr<FlatStyle> frame = UITheme::flat_box(OPEN.with_alpha(0.18f), OPEN, BORDER, RADIUS);
  frame->content = {};  // no padding, so that neither hand nor board moves
  override_style("panel", frame);
}

void HandDrop::hide_after_drag() {
  if (!std::exchange(_lit, false)) return;
  override_style("panel", std::make_shared<EmptyStyle>());
}

bool HandDrop::accepts_drop(Vec2, const std::any& data) {
  const DragData* drag = drag_of(data);
  return drag && ask(_board.can_drop_on_hand, *drag);
}

void HandDrop::dropped(Vec2, const std::any& data) { ask(_board.drop_on_hand, *drag_of(data)); }

}  // namespace qm
