/*
 * Draws a halo that follows the shown face of a frame. `update` compares the face's place and tilt
 * with those of the last redraw and stores the edge that `draw` uses. Without a face or a usable
 * edge, `draw` falls back to the flat outline. The frame is held by reference and must outlive the
 * halo.
 */
#include "ui/cards/card_halo.h"

#include "ui/cards/card_face_lab.h"

namespace qm {

namespace {
constexpr float STRENGTH = 1.3f;
}

CardHalo::CardHalo(CardFrame& frame, Color color) : _frame(frame), _color(color) {
  name = "PlayableHalo";
  pointer = Pointer::ignore;
  cover();
  updates(true);
}

void CardHalo::update(double) {
  CardFaceLab* face = _frame.shown_face();
  if (!face) {
    if (!_edge.empty()) redraw();
    _edge.clear();
    _face = nullptr;
    return;
  }
  const Transform2D place = global_transform().inverse() * face->global_transform();
  const Vec3 key = face->tilt_key();
  const bool moved =
      (place.origin - _place.origin).length() > 0.05f || (place.axis_x - _place.axis_x).length() > 0.001f;
  // The stored values are those of the last redraw, not of the last frame, so a slow drift adds up
  // until it counts.
  if (_face.get() == face && !moved && !CardFaceLab::key_changed(_key, key)) return;
  _face = face;
  _key = key;
  _place = place;
  _edge = face->tilted_outline();
  for (Vec2& point : _edge) point = place * point;
  redraw();
}

void CardHalo::draw(Canvas& canvas) {
  const Color line = _color.with_alpha(0.9f);
  if (_edge.size() < 4 || !_face.alive()) {
    const std::vector<Polygon> shapes = _frame.outline_shapes(size());
    CardFrame::draw_soft_glow(canvas, shapes, _color, STRENGTH);
    for (const Polygon& shape : shapes) canvas.polyline(shape, line, 2.5f, true);
    return;
  }
  for (const Polygon& outline : _frame.outline_shapes(_face->size()))
    CardFrame::draw_leaning_glow(canvas, *_face, outline, _place, _color, STRENGTH, _light);
  canvas.polyline(_edge, line, 2.5f);
}

}  // namespace qm
