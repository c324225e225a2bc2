// SlotView's pointer input, drags and drops, and its shape for other views.

#include <algorithm>

#include "base/text.h"
#include "core/texts/text_colors.h"
#include "scene/stage.h"
#include "ui/board/slot_parts.h"
#include "ui/cards/card_view.h"
#include "ui/cards/explain_popup.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

// ----- Hover and glow

void SlotView::set_finger_hover(bool on) {
  if (on == _finger_hover) return;
  _finger_hover = on;
  _update_glow();
}

void SlotView::_hover_face() {
  const bool on = _hover && Fx::motion_on();
  if (CardFaceLab* face = _parts->face.get(); face && face->is_hovered() != on) face->set_hovered(on);
}

void SlotView::_update_glow() {
  constexpr double SECONDS = 0.15;
  if (!_parts->glow) return;
  std::pair<Color, float> look{{1, 1, 1}, 0};
  if (_attacking)
    look = {TextColors::color("attack"), 1.7f};
  else if (_valid && is_hovered())
    look = {UITheme::ACCENT, 2.0f};
  else if (_valid)
    look = {UITheme::GOOD, 1.2f};
  else if (is_hovered() && _parts->content.state == SlotState::unit)
    look = {_side_color().lightened(0.35f), 1.1f};
  if (look == _parts->glow_key) return;
  _parts->glow_key = look;
  _parts->glow->glow_to(look.first, look.second, SECONDS);
}

// ----- Clicks, drags and drops

void SlotView::input(InputEvent& event) {
  if (event.left_press()) _parts->press_at = event.position;
  if (!event.left_release() || !board) return;
  if ((event.position - _parts->press_at).length() <= TouchKit::tap_slop())
    ask(board->slot_clicked, slot_index, is_own);
}

int SlotView::drag_order_index() const {
  const bool has_order = board && board->pending_order_at && is_own && _parts->content.state == SlotState::placed;
  return has_order ? board->pending_order_at(slot_index) : -1;
}

std::any SlotView::drag_data(Vec2 at) {
  if (is_own && board)
    if (std::any attack = ask(board->attack_drag, slot_index, at); attack.has_value()) {
      _parts->attack_dragging = true;
      return attack;
    }
  const int order = drag_order_index();
  if (order < 0) return {};
  auto ghost = CardView::ghost_of(shown_placed(), {.face_sway = CardFaceLab::SWAY_CALM});
  ghost->tint = CardView::DRAG_GHOST_MODULATE;
  const Vec2 grab = TouchKit::grab_fraction(at, size());
  ghost->hold(grab);
  Stage::get().set_drag_preview(TouchKit::preview(std::move(ghost), CardView::SIZE, grab));
  _parts->order_dragging = true;
  ask(board->begin_order_drag, order);
  return DragData(OrderDrag{order});
}

void SlotView::drag_ended(bool) {
  const bool order = std::exchange(_parts->order_dragging, false),
             attack = std::exchange(_parts->attack_dragging, false);
  if (order && board) ask(board->end_drag);
  if (attack && board) ask(board->attack_drag_ended);
}

bool SlotView::accepts_drop(Vec2, const std::any& data) {
  const DragData* drag = drag_of(data);
  return drag && board && ask(board->can_drop_on_slot, slot_index, *drag, is_own);
}

void SlotView::dropped(Vec2, const std::any& data) {
  if (const DragData* drag = drag_of(data); drag && board) ask(board->drop_on_slot, slot_index, *drag, is_own);
}

std::string SlotView::tooltip_at(Vec2) const {
  return _parts->content.tips.empty() ? tooltip : join(_parts->content.tips, "\n");
}

std::unique_ptr<Control> SlotView::make_tooltip(const std::string&) {
  return _parts->content.tips.empty() ? nullptr : ExplainPopup::panel_tooltip(_parts->content.tips);
}

// ----- Shape

Polygon SlotView::card_polygon() const {
  const Rect place = _face_rect();
  const CardFaceLab* face = _parts->face.get();
  Polygon card = face && face->is_loaded() ? face->outline_polygon() : CardFrame::pentagon(place.size, is_own ? 0 : 1);
  for (Vec2& point : card) point += place.position;
  return card;
}

Polygon SlotView::polygon_scaled(const Polygon& polygon, float factor) {
  const Vec2 middle = middle_of(polygon);
  Polygon scaled;
  for (Vec2 point : polygon) scaled.push_back(middle + (point - middle) * factor);
  return scaled;
}

Polygon SlotView::closed_polygon(Polygon polygon) {
  if (!polygon.empty()) polygon.push_back(polygon.front());
  return polygon;
}

bool SlotView::fills_silhouette() const {
  const CardFaceLab* face = _parts->face.get();
  return !face || !face->is_loaded();
}

Polygon SlotView::element_quad(std::string_view element) const {
  const CardFaceLab* face = _parts->face.get();
  return face ? face->element_quad(element) : Polygon();
}

// While the card lunges, effects aim at its resting place.
Rect SlotView::effect_rect() const {
  return _screen_rect.size == Vec2() ? global_layout_transform().bounds({{}, size()}) : _screen_rect;
}

Control* SlotView::part_at(Vec2 at) const {
  const Parts& parts = *_parts;
  const Vec2 global = to_global(at);
  for (Control* part : {parts.atk, parts.hp, parts.shield, static_cast<Control*>(parts.chip),
                        static_cast<Control*>(parts.modules[0]), static_cast<Control*>(parts.modules[1])})
    if (part && part->visible() && part->global_rect().contains(global)) return part;
  return nullptr;
}

}  // namespace qm
