/*
 * Computes the silhouettes and soft glows of cards, and draws the outline and glow of a card
 * widget with them. A silhouette is grown step by step into rings, whose wide, faint lines add up
 * to a glow. For a leaning card the rings are drawn once into a white picture, which is then
 * tinted and stretched over the card's projected corners. A frame passes its color, width and hot
 * state on to its registered faces, and takes its shape from the face that is shown.
 */
#include "ui/cards/card_frame.h"

#include <array>
#include <cmath>

#include "cardkit/card_kit.h"
#include "cardkit/kit_card.h"
#include "scene/stage.h"
#include "scene/viewport.h"
#include "ui/cards/card_face_lab.h"
#include "ui/cards/card_shape.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glow_overlay.h"

namespace qm {

namespace {

constexpr float HOT_LEVEL = 1.5f;
constexpr double HOT_SECONDS = 0.14;

// Repeats the first point, so that a ring can be drawn as an open line. An empty polygon has no
// first point and stays empty.
Polygon closed(Polygon polygon) {
  if (!polygon.empty()) polygon.push_back(polygon.front());
  return polygon;
}

// Effects on a card without a shape of its own use the silhouette of the deck.
const bool HOOKED = (
    Fx::card_outline = [](Vec2 box) { return CardFrame::pentagon(box); }, true);

}  // namespace

// ---- Silhouettes ----

Polygon CardFrame::silhouette(Vec2 box, const Json& frame_style, int side) {
  (void)HOOKED;
  // An empty style falls back to that of `side`. The kit's points are then mapped into the box, so
  // the result is only valid for a box of this size.
  Polygon shape = CardKit::outline(frame_style.empty() ? CardShape::style(side) : frame_style);
  for (Vec2& point : shape) point = CardGeometry::point_to_box(point, box);
  return shape;
}
Polygon CardFrame::pentagon(Vec2 box, int side) { return silhouette(box, Json::object(), side); }

// ---- Glows ----

std::vector<GlowRing> CardFrame::glow_rings(const std::vector<Polygon>& polygons) {
  // Each ring lies a pixel further out than its `distance` says: ring 0 is grown by 1, and ring 11
  // by 23 with a distance of 22. One shape can grow into several polygons, which then share a
  // distance.
  std::vector<GlowRing> rings;
  for (int i = 0; i < GLOW_RINGS; ++i)
    for (const Polygon& polygon : polygons)
      for (Polygon& grown : shapes::grown(polygon, GLOW_STEP * i + 1, true))
        rings.push_back({GLOW_STEP * i, closed(std::move(grown))});
  return rings;
}

void CardFrame::draw_glow_rings(Canvas& canvas, const std::vector<GlowRing>& rings, Color color, float strength) {
  const float level = std::clamp(strength, 0.0f, 2.0f);
  if (level <= 0.01f) return;
  for (const GlowRing& ring : rings) {  // as wide as their distance: the soft edges add up to an even glow
    // The first term falls quickly and makes the bright rim, the second makes the long tail. At
    // level 1 the innermost ring gets (0.62 + 0.26) * 0.7 = 0.62, the outermost about 0.04. At
    // level 2 the innermost would get 1.23 and is held at 0.9.
    const float d = ring.distance, alpha = (0.62f * std::exp(-d / 4.5f) + 0.26f * std::exp(-d / 13)) * level * 0.7f;
    if (alpha >= 0.01f) canvas.polyline(ring.line, color.with_alpha(std::min(alpha, 0.9f)), GLOW_STEP);
  }
}
void CardFrame::draw_soft_glow(Canvas& canvas, const std::vector<Polygon>& polygons, Color color, float strength) {
  draw_glow_rings(canvas, glow_rings(polygons), color, strength);
}

namespace {

// The innermost ring reaches 0.616 * 1.34 = 0.83 here, below the limit of 0.9, so no ring in the
// picture is cut short.
constexpr float STRONGEST = 1.34f;  // strength of the glow's picture; weaker glows are drawn fainter
// This is 28: along a straight edge the outermost line ends 24 outside the shape, which leaves 4
// to spare.
constexpr float REACH = CardFrame::GLOW_STEP * CardFrame::GLOW_RINGS + 4;

// White, with room for the glow around the card's box
TextureRef light_around(const Polygon& outline, Vec2 box) {
  // The entries are weak: a picture lives only as long as some caller keeps the reference it got.
  // Expired entries go before the search, so a match still has its picture. An entry made from a
  // null picture counts as expired too, and the next call composes it anew.
  static std::vector<std::pair<Polygon, std::weak_ptr<Texture>>> lights;
  std::erase_if(lights, [](const auto& light) { return light.second.expired(); });
  for (const auto& [shape, light] : lights)
    if (shape == outline) return light.lock();
  Control glow;
  glow.on_draw.connect([&](Canvas& canvas) {
    // Moves the card's box inward by the margin; the rings outside it would otherwise fall off the
    // picture's top and left.
    canvas.transform({{1, 0}, {0, 1}, {REACH, REACH}});
    CardFrame::draw_soft_glow(canvas, {outline}, {1, 1, 1}, STRONGEST);
  });
  const Vec2 units = box + Vec2{REACH, REACH} * 2;
  TextureRef picture = compose(glow, units, units * Stage::get().pixels_a_unit(), false);
  lights.emplace_back(outline, picture);
  return picture;
}

}  // namespace

void CardFrame::draw_leaning_glow(Canvas& canvas, const CardFaceLab& face, const Polygon& outline,
                                  const Transform2D& place, Color color, float strength, TextureRef& light) {
  // Fetched again on each draw, so a changed outline gets another picture. Keeping it in the
  // caller's `light` is what keeps the shared picture alive between frames.
  light = light_around(outline, face.size());
  const Rect lit = Rect({}, face.size()).grown(REACH);
  // The corners go around from the top left in the same order as `UVS` below; another order would
  // twist the picture.
  const Polygon corners =
      face.project_flat({lit.position, {lit.right(), lit.top()}, lit.end(), {lit.left(), lit.bottom()}});
  constexpr Vec2 UVS[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
  // The picture already has the full strength, so the tint can only weaken it: a strength of 0.67
  // halves the alpha, and 1.34 or more leaves it as it is.
  const Color tint = color.with_alpha(color.a * std::min(strength / STRONGEST, 1.0f));
  std::array<Vertex, 4> quad;
  for (size_t i = 0; i < quad.size(); ++i) quad[i] = {place * corners[i], UVS[i], tint};
  canvas.quad(quad, light);
}

// ---- The glow of a hot frame: it follows the leaning card ----

class CardFrame::Glow : public GlowOverlay {
 public:
  explicit Glow(CardFrame& frame) : _frame(frame) {
    material->shader.clear();  // the glow draws itself
    updates(true);
  }

  // Redraws only when the tilt differs enough from that of the last redraw. `NOWHERE` takes the
  // place of the tilt while there is no face. The first visible update finds `_key` empty and
  // therefore always redraws.
  void update(double) override {
    if (!visible()) return;
    const CardFaceLab* face = _frame.shown_face();
    const Vec3 key = face ? face->tilt_key() : Vec3(CardFaceLab::NOWHERE);
    if (_key && !CardFaceLab::key_changed(*_key, key)) return;
    _key = key;
    redraw();
  }

  void draw(Canvas& canvas) override {
    if (!visible()) return;
    // At the full level of 1.5 the strength is 1 and the line's alpha 0.5 * 1.5 = 0.75.
    const float strength = level() / HOT_LEVEL;
    const Color line = glow_color().with_alpha(std::clamp(0.5f * std::min(level(), 2.0f), 0.0f, 0.95f));
    const CardFaceLab* face = _frame.shown_face();
    if (!face) {
      const std::vector<Polygon> flat = _frame.outline_shapes(size());
      draw_soft_glow(canvas, flat, glow_color(), strength);
      for (const Polygon& shape : flat) canvas.polyline(shape, line, 2, true);
      return;
    }
    // Leads from the face's space through the global one into this control's, where the canvas
    // draws. The glow and the line below must both use it, or they would drift apart.
    const Transform2D place = global_transform().inverse() * face->global_transform();
    for (const Polygon& outline : _frame.outline_shapes(face->size()))
      draw_leaning_glow(canvas, *face, outline, place, glow_color(), strength, _light);
    Polygon edge = face->tilted_outline();
    for (Vec2& point : edge) point = place * point;
    if (edge.size() > 3) canvas.polyline(edge, line, 2);
  }

 protected:
  void set_level(float level) override { GlowOverlay::set_level(level), redraw(); }
  void set_glow_color(Color color) override { GlowOverlay::set_glow_color(color), redraw(); }

 private:
  CardFrame& _frame;
  std::optional<Vec3> _key;
  TextureRef _light;
};

// ---- The outline ----

// Faces draw their own outline; without shaders a wide, faint line replaces the glow.
class CardFrame::Outline : public Control {
 public:
  explicit Outline(CardFrame& frame) : _frame(frame) {
    pointer = Pointer::ignore;
    cover();
  }
  void draw(Canvas& canvas) override {
    // A registered face replaces the main line only; the wide, faint one is still drawn without
    // shaders. With a border of 2 the main line is 4 wide, 7 when hot, and the faint one 18.
    const bool faces = !_frame._faces.empty(), hot = _frame._hot, shaders = Fx::shaders_on();
    const float width = _frame.border_width * 2;
    const Color color = _frame.border_color, bright = color.lightened(0.45f);
    for (const Polygon& shape : _frame.outline_shapes(size())) {
      if (hot && !shaders) canvas.polyline(shape, color.with_alpha(0.45f), width + 14, true);
      if (!faces) canvas.polyline(shape, hot ? bright : color, hot ? width + 3 : width, true);
    }
  }

 private:
  CardFrame& _frame;
};

// ---- A frame ----

CardFrame::CardFrame() : _body(&add<Margin>()), _outline(&add<Outline>(*this)) {
  pointer = _body->pointer = Pointer::ignore;
  cover(), _body->cover();
}
Control& CardFrame::outline() const { return *_outline; }

CardFrame& CardFrame::setup(Color color, float width) {
  border_color = color, border_width = width;
  for (CardFaceLab* face : faces()) face->set_outline(color, width, _hot);
  _outline->redraw();
  return *this;
}

// The face takes over the present color, width and hot state at once, so it may also join while
// the frame is hot. The frame's outline is redrawn to drop its own line.
void CardFrame::register_face(CardFaceLab& face) {
  _faces.emplace_back(face);
  face.outline_at_rest = false;
  face.set_outline(border_color, border_width, _hot);
  _outline->redraw();
}

std::vector<CardFaceLab*> CardFrame::faces() const {
  std::vector<CardFaceLab*> alive;
  for (const Ref<CardFaceLab>& face : _faces)
    if (face.alive()) alive.push_back(face.get());
  return alive;
}

// The first visible face that is loaded wins. If all loaded ones are hidden, the first of them
// still gives the shape: with A hidden and B visible the answer is B, with both hidden it is A.
CardFaceLab* CardFrame::shown_face() const {
  CardFaceLab* first = nullptr;
  for (CardFaceLab* face : faces()) {
    if (!face->is_loaded() || !face->lab()) continue;
    if (face->visible()) return face;
    if (!first) first = face;
  }
  return first;
}

std::vector<Polygon> CardFrame::outline_shapes(Vec2 box) const {
  const CardFaceLab* face = shown_face();
  return face ? std::vector<Polygon>{silhouette(box, face->lab()->frame_style())} : shapes(box);
}

void CardFrame::set_hot(bool on, bool instant) {
  _hot = on;
  // Without shaders the level stays 0, so no glow is ever created for it and the wide line of
  // `Outline` takes its place. Cooling down goes the same way: an existing glow fades to 0 and is
  // kept for the next time.
  const float level = on && Fx::shaders_on() ? HOT_LEVEL : 0;
  if (!_glow && level > 0) _glow = &adopt(std::make_unique<Glow>(*this), 0);  // behind the card and its stones
  if (_glow) {
    const Color color = border_color.lightened(0.35f);
    if (instant)
      _glow->snap_to(color, level);
    else
      _glow->glow_to(color, level, HOT_SECONDS);
  }
  for (CardFaceLab* face : faces()) face->set_outline(border_color, border_width, on);
  _outline->redraw();
}

// Children are drawn in their order: index 0 puts the outline below the others, -1 puts it last
// again, as the constructor left it.
void CardFrame::set_outline_under(bool on) { _outline->move_to(on ? 0 : -1); }

}  // namespace qm
