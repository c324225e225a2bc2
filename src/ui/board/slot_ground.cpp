/*
 * Draws the layer of a slot that follows the card's outline, choosing by the state in the slot's
 * content. An empty slot gets a plate with a rose, a hidden order a shadow and a ring, a ghost a
 * shadow and a grey stone. Units and placed cards get a shadow and a glow in their side's color,
 * then, where needed, a ring and a dark ground. Everything is derived from one polygon, so the
 * parts keep to the same shape.
 */
#include "cardkit/facets.h"
#include "ui/board/slot_parts.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr Color GROUND = Color::hex("12131f"), BACK_RING = Color::hex("8e8ea8");

// A light that grows fainter away from a convex outline
void soft_band(Canvas& canvas, const Polygon& outline, float reach, Color color) {
  struct Step {
    float at, share;
  };
  // Distance from the outline as a share of the reach, and the share of the color's alpha left
  // there. With a reach of 15 and an alpha of 0.42, the glow is at 0.231 after 4.5 and at about
  // 0.076 after 9.3.
  constexpr Step STEPS[] = {{0, 1}, {0.3f, 0.55f}, {0.62f, 0.18f}, {1, 0}};
  std::vector<Vertex> corners;
  for (size_t i = 0; i + 1 < std::size(STEPS); ++i) {
    // A negative inset grows the outline. Both rings are read with the outline's indices, so
    // inset() has to keep the number and order of points.
    const Polygon near = inset(outline, -reach * STEPS[i].at), far = inset(outline, -reach * STEPS[i + 1].at);
    const Color bright = color.with_alpha(color.a * STEPS[i].share),
                dim = color.with_alpha(color.a * STEPS[i + 1].share);
    for (size_t k = 0, next = 1; k < outline.size(); ++k, next = (k + 1) % outline.size())
      for (const Vertex& corner :
           {Vertex{near[k], {}, bright}, Vertex{near[next], {}, bright}, Vertex{far[next], {}, dim},
            Vertex{near[k], {}, bright}, Vertex{far[next], {}, dim}, Vertex{far[k], {}, dim}})
        corners.push_back(corner);
  }
  canvas.triangles(corners);
}

}  // namespace

SlotView::Ground::Ground(SlotView& slot) : _slot(slot) {
  name = "Ground";
  pointer = Pointer::ignore;
  cover();
}

void SlotView::Ground::draw(Canvas& canvas) {
  constexpr float GLOW = 15, GLOW_ALPHA = 0.42f;
  if (_slot.overlay_only) return;
  const Polygon card = _slot.card_polygon();
  const SlotState state = _slot._parts->content.state;
  // Also protects the helpers below, which read card[0] without a check.
  if (card.size() < 3) return;
  if (state == SlotState::empty) return _draw_empty(canvas, card);
  _draw_shadow(canvas, card);
  if (state == SlotState::hidden_order) return canvas.polyline(card, BACK_RING, 4.2f, true);
  const Color color = _slot._side_color();
  if (state == SlotState::ghost) return _draw_ghost(canvas, card);
  soft_band(canvas, card, GLOW, color.with_alpha(GLOW_ALPHA));
  // A unit gets the ring and ground only if it fills the silhouette; a placed card always gets
  // them.
  if (state == SlotState::unit && !_slot.fills_silhouette()) return;
  // The ground is painted over the inner half of the ring, so only its outer half stays visible.
  // The order matters.
  canvas.polyline(card, color, RING, true);
  canvas.polygon(card, GROUND);
}

void SlotView::Ground::_draw_shadow(Canvas& canvas, const Polygon& card) const {
  constexpr float WIDTH = 1.3f, HEIGHT = 0.15f;
  float left = card[0].x, right = left, bottom = card[0].y;
  for (Vec2 point : card)
    left = std::min(left, point.x), right = std::max(right, point.x), bottom = std::max(bottom, point.y);
  // Half the size of the shadow, measured from half the card's width: a card 100 wide gets a
  // shadow 130 wide and 15 high, centered on its lowest edge.
  const Vec2 half = Vec2{WIDTH, HEIGHT} * ((right - left) / 2);
  canvas.picture(Fx::dot(), {Vec2{(left + right) / 2, bottom} - half, half * 2}, {0, 0, 0, 0.85f});
}

void SlotView::Ground::_draw_empty(Canvas& canvas, const Polygon& card) const {
  constexpr Color TOP{0.14f, 0.185f, 0.285f, 0.96f}, BOTTOM{0.022f, 0.03f, 0.058f, 0.96f};
  const Color side = _slot.is_own ? Color(0.34f, 0.76f, 1) : Color(1, 0.48f, 0.58f);
  float top = card[0].y, bottom = top;
  for (Vec2 point : card) top = std::min(top, point.y), bottom = std::max(bottom, point.y);
  if (TouchKit::is_phone()) return _draw_quiet(canvas, card, side);
  std::vector<Color> colors;
  for (Vec2 point : card)
    colors.push_back(
        TOP.mixed(side.with_alpha(TOP.a), 0.055f).mixed(BOTTOM, (point.y - top) / std::max(bottom - top, 1.0f)));
  canvas.polygon(card, colors);
  canvas.polyline(_slot.polygon_scaled(card, 0.965f), {1, 1, 1, 0.16f}, 2, true);
  canvas.polyline(_slot.polygon_scaled(card, 0.9f), {1, 1, 1, 0.06f}, 2, true);
  canvas.polyline(_slot.polygon_scaled(card, 0.835f), side.with_alpha(0.22f), 1.6f, true);
  _draw_rose(canvas, middle_of(card), 0.17f * std::min(size().x, size().y), side);
  // Each stud is three discs, from large to small: a dark rim, gold, and a bright core.
  for (Vec2 corner : _slot.polygon_scaled(card, 0.865f)) {
    canvas.disc(corner, 3.3f, {0, 0, 0, 0.55f});
    canvas.disc(corner, 2.4f, {0.84f, 0.72f, 0.44f, 0.78f});
    canvas.disc(corner, 1.05f, {1, 0.96f, 0.82f, 0.9f});
  }
}

// Phone boards are crowded, so empty slots are faint.
void SlotView::Ground::_draw_quiet(Canvas& canvas, const Polygon& card, Color side) const {
  canvas.polygon(card, {0.02f, 0.025f, 0.06f, 0.34f});
  canvas.polyline(_slot.polygon_scaled(card, 0.96f), side.with_alpha(0.3f), 1.4f, true);
  canvas.polyline(_slot.polygon_scaled(card, 0.9f), {1, 1, 1, 0.05f}, 1.4f, true);
  _draw_rose(canvas, middle_of(card), 0.17f * std::min(size().x, size().y), side);
}

// All sizes are multiples of r, so the rose scales with the slot. The four diamonds sit at 1.32 r,
// between the circles at 1.12 r and 1.55 r.
void SlotView::Ground::_draw_rose(Canvas& canvas, Vec2 middle, float r, Color side) {
  canvas.circle(middle, 1.55f * r, side.with_alpha(0.085f), 2);
  canvas.circle(middle, 1.12f * r, side.with_alpha(0.17f), 1.7f);
  for (const Vec2 way : {Vec2{1, 1}, Vec2{-1, 1}, Vec2{-1, -1}, Vec2{1, -1}}) {
    const Vec2 at = middle + way.normalized() * 1.32f * r;
    const float half = 0.17f * r;
    canvas.polygon({at - Vec2{0, half}, at + Vec2{half, 0}, at + Vec2{0, half}, at - Vec2{half, 0}},
                   side.with_alpha(0.22f));
  }
  canvas.disc(middle, 0.22f * r, side.with_alpha(0.18f));
}

// A fallen unit leaves a grey stone with a cross.
void SlotView::Ground::_draw_ghost(Canvas& canvas, const Polygon& card) const {
  const Vec2 middle = middle_of(card), arm = Vec2{0.17f, 0.17f} * size().x;
  // The lighter stone at 0.9 of the size leaves a dark rim of the first one around it.
  canvas.polygon(card, {0.07f, 0.07f, 0.09f});
  canvas.polygon(_slot.polygon_scaled(card, 0.9f), {0.15f, 0.15f, 0.18f});
  for (const Vec2 way : {Vec2{1, 1}, Vec2{1, -1}})
    canvas.line(middle - arm * way, middle + arm * way, {0.36f, 0.36f, 0.42f}, 9);
  canvas.polyline(card, MUTED_GREY, 2.1f, true);
}

}  // namespace qm
