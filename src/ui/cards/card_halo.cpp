#include "ui/cards/card_halo.h"

#include <array>

#include "scene/stage.h"
#include "scene/viewport.h"
#include "ui/cards/card_face_lab.h"

namespace qm {

namespace {
constexpr float STRENGTH = 1.3f;
constexpr float REACH = CardFrame::GLOW_STEP * CardFrame::GLOW_RINGS + 4;  // of its light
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
  const bool moved = (place.origin - _place.origin).length() > 0.05f || (place.axis_x - _place.axis_x).length() > 0.001f;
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
  const Vec2 box = _face->size();
  const std::vector<Polygon> shapes = _frame.outline_shapes(box);
  _light = shapes.empty() ? nullptr : _light_around(shapes[0]);
  if (_light) {
    const Rect lit = Rect({}, box).grown(REACH);
    const Polygon corners =
        _face->project_flat({lit.position, {lit.right(), lit.top()}, lit.end(), {lit.left(), lit.bottom()}});
    const Vec2 uvs[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    std::array<Vertex, 4> quad;
    for (size_t i = 0; i < 4; ++i) quad[i] = {_place * corners[i], uvs[i], _color};
    canvas.quad(quad, _light);
  }
  canvas.polyline(_edge, line, 2.5f);
}

// Drawn as rings for each card anew, the halos of a hand would cost more than its cards.
TextureRef CardHalo::_light_around(const Polygon& outline) {
  static std::vector<std::pair<Polygon, std::weak_ptr<Texture>>> lights;
  std::erase_if(lights, [](const auto& light) { return light.second.expired(); });
  for (const auto& [shape, light] : lights)
    if (shape == outline) return light.lock();
  Control light;
  light.on_draw.connect([&](Canvas& canvas) {
    Polygon moved = outline;
    for (Vec2& point : moved) point += {REACH, REACH};
    CardFrame::draw_soft_glow(canvas, {moved}, {1, 1, 1}, STRENGTH);
  });
  const Vec2 units = _face->size() + Vec2{REACH, REACH} * 2;
  TextureRef picture = compose(light, units, units * Stage::get().pixels_a_unit(), false);
  lights.emplace_back(outline, picture);
  return picture;
}

}  // namespace qm
