#include "cardkit/card_body.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "cardkit/card_kit.h"
#include "cardkit/livery.h"

namespace qm {

namespace {

constexpr Color BOARD = Color::hex("16111f"), GROOVE = Color::hex("07040f");

// The layers of the edge from front to back, as shares of its thickness
struct Layer {
  float to;
  enum { bevel, metal, groove, board } of;
};
constexpr Layer LAYERS[] = {{0.18f, Layer::bevel}, {0.32f, Layer::metal},  {0.37f, Layer::groove},
                            {0.63f, Layer::board}, {0.68f, Layer::groove}, {0.82f, Layer::metal},
                            {1, Layer::bevel}};

constexpr Color INKED_METAL = Color::hex("474780");

Color lit(Color color, float light) { return {color.r * light, color.g * light, color.b * light, color.a}; }

Polygon grown_around_middle(const Polygon& outline, float scale) {
  Vec2 middle;
  for (Vec2 point : outline) middle += point / static_cast<float>(outline.size());
  Polygon grown;
  for (Vec2 point : outline) grown.push_back(middle + (point - middle) * scale);
  return grown;
}

}  // namespace

CardBody::CardBody(KitCard& card, const Camera3D& eye, Seen seen, Limits limits)
    : _card(card),
      _eye(eye),
      _seen(std::move(seen)),
      _limits(limits),
      _half(card.thickness / 2),
      _behind(card.shows_back(Vec3(eye.global_transform()[3]))) {}

// The lamp is up and to the left, a weaker light to the right.
float CardBody::light(Vec3 normal) {
  constexpr Vec3 LAMP(-0.5f, 0.6f, 0.75f), SECOND(0.7f, 0.1f, 0.7f);
  constexpr float ROOM = 0.42f, LEAST = 0.14f, FACING = ROOM + 0.6f * 0.75f + 0.26f * 0.7f;
  return std::max(LEAST, ROOM + 0.6f * glm::dot(normal, LAMP) + 0.26f * glm::dot(normal, SECOND)) / FACING;
}

float CardBody::light(const Camera3D& eye, const KitCard& card, float side) {
  return light(glm::normalize(Vec3(eye.view() * card.shown_transform() * glm::vec4(0, 0, side, 0))));
}

Color CardBody::_setting() const { return _limits.inked && !_behind ? INKED_METAL : lit(Livery::GOLD, 0.7f); }

Vec3 CardBody::_turned(Vec3 direction) const {
  return glm::normalize(Vec3(_eye.view() * _card.shown_transform() * glm::vec4(direction, 0)));
}

// The sides of a prism that can be seen, the farthest first
void CardBody::_wall(Canvas& canvas, const Polygon& outline, float from, float to, Color color) const {
  constexpr float OVERLAP = 0.8f;   // of neighboring sides, or the background would show between them
  constexpr float THINNEST = 0.7f;  // thinner lines would break up
  struct Side {
    Polygon corners;
    float distance;
    Color color;
  };
  std::vector<Side> sides;
  const Transform3D place = _card.shown_transform();
  for (size_t i = 0; i < outline.size(); ++i) {
    const Vec2 a = outline[i], b = outline[(i + 1) % outline.size()], along = (b - a).normalized();
    const Vec3 out = _turned({-along.y, along.x, 0});  // y points up here
    const Vec3 middle(_eye.view() * place * glm::vec4((a.x + b.x) / 2, (a.y + b.y) / 2, (from + to) / 2, 1));
    if (glm::dot(middle, out) >= 0) continue;
    Vec2 corners[] = {_seen(a, from).position, _seen(b, from).position, _seen(b, to).position, _seen(a, to).position};
    if ((corners[0].y + corners[2].y) / 2 > _limits.cut || (corners[3] - corners[0]).length() < THINNEST) continue;
    const Vec2 further = (corners[1] - corners[0]).normalized() * OVERLAP;
    for (int k : {0, 3}) corners[k] -= further;
    for (int k : {1, 2}) corners[k] += further;
    sides.push_back({{std::begin(corners), std::end(corners)}, glm::length(middle), lit(color, light(out))});
  }
  std::sort(sides.begin(), sides.end(), [](const Side& a, const Side& b) { return a.distance > b.distance; });
  for (const Side& side : sides) canvas.polygon(side.corners, side.color);
}

void CardBody::_edge(Canvas& canvas) const {
  const Color front = _limits.inked && !_behind ? INKED_METAL : Livery::of(get_text(_card.info(), "element")).metal;
  const Polygon outline = CardKit::outline(_card.frame_style());
  float from = 0;
  for (const Layer& layer : LAYERS) {
    const Color metal = from < 0.5f ? front : Livery::GOLD;  // matches the frames of front and back
    const Color color = layer.of == Layer::bevel    ? lit(metal, 1.35f)
                        : layer.of == Layer::metal  ? lit(metal, 0.85f)
                        : layer.of == Layer::groove ? GROOVE
                                                    : BOARD;
    _wall(canvas, outline, _half - from * 2 * _half, _half - layer.to * 2 * _half, color);
    from = layer.to;
  }
}

void CardBody::_plate(Canvas& canvas, const Polygon& outline, float z, Color color) const {
  Polygon seen;
  for (Vec2 point : outline) seen.push_back(_seen(point, z).position);
  canvas.polygon(seen, color);
}

void CardBody::_closed_setting(Canvas& canvas, const Polygon& outline) const {
  const float facing = light(_turned({0, 0, -1}));
  _plate(canvas, outline, -_half, lit(Livery::GOLD, facing));
  _plate(canvas, grown_around_middle(outline, 0.86f), -_half, lit(Livery::GOLD, 0.45f * facing));
  _plate(canvas, grown_around_middle(outline, 0.76f), -_half, GROOVE);
  _plate(canvas, grown_around_middle(outline, 0.7f), -_half, lit(BOARD, 1.3f * facing));
}

void CardBody::draw_below(Canvas& canvas) const {
  const float top = _half + _card.relief;
  if (_behind && _card.relief > 0)
    for (const Polygon& stone : _card.settings()) _wall(canvas, stone, top, _half, _setting());
  _edge(canvas);
  if (_card.relief <= 0) return;
  for (const Polygon& stone : _card.settings()) {
    _wall(canvas, stone, _half, -_half, _setting());
    if (_behind) _closed_setting(canvas, stone);
  }
}

void CardBody::draw_above(Canvas& canvas) const {
  _gleam(canvas);
  if (_behind || _card.relief <= 0) return;
  for (const Polygon& stone : _card.settings()) _wall(canvas, stone, _half + _card.relief, _half, _setting());
}

void CardBody::draw_stones(Canvas& canvas, const TextureRef& face) const {
  if (_behind || _card.relief <= 0) return;
  const float bright = light(_turned({0, 0, 1}));
  const auto seen = [&](Vec2 point) {
    constexpr Vec2 MARGIN{CardGeometry::MARGIN, CardGeometry::MARGIN};
    Vertex corner = _seen(point, _half + _card.relief);
    corner.uv = (CardGeometry::unit_to_share(CardGeometry::point_to_unit(point)) + MARGIN) / CardGeometry::WITH_MARGINS;
    corner.color = Color(bright, bright, bright, corner.color.a);
    return corner;
  };
  std::vector<Vertex> triangles;
  for (const Polygon& stone : _card.settings()) {
    Vec2 middle;
    for (Vec2 point : stone) middle += point / static_cast<float>(stone.size());
    const Vertex center = seen(middle);
    if (center.position.y > _limits.cut) continue;
    for (size_t i = 0; i < stone.size(); ++i)
      for (const Vertex& corner : {center, seen(stone[i]), seen(stone[(i + 1) % stone.size()])})
        triangles.push_back(corner);
  }
  if (!triangles.empty()) canvas.triangles(triangles, face);
}

// A wide band of light with a thin line beside it. They are off the card while it faces the viewer, and cross it in the
// first half of its turn to the edge.
void CardBody::_gleam(Canvas& canvas) const {
  constexpr Color WARM = Color::hex("ffe8b4");
  constexpr float LEANS = 0.2f, BESIDE = 2.05f, A_RADIAN = 6, SLANT = 0.53f, WIDE = 0.3f, LINE = 0.035f, GAP = 0.08f,
                  BRIGHT = 0.3f;
  const float flip = _behind ? -1.0f : 1.0f, turned = std::asin(std::clamp(_turned({0, 0, flip}).x, -1.0f, 1.0f));
  if (std::abs(turned) < LEANS) return;
  const float side = turned < 0 ? 1.0f : -1.0f, at = side * (BESIDE - (std::abs(turned) - LEANS) * A_RADIAN);
  if (std::abs(at) >= BESIDE) return;
  const Polygon outline = CardKit::outline(_card.frame_style());
  const auto band = [&](float from, float to, float left, float right) {
    constexpr float HIGH = CardGeometry::POINTS.y / 2;
    const auto corner = [&](float x, float y) { return Vec2{flip * (x + y * SLANT), y}; };
    const Polygon piece =
        shapes::clipped_band({corner(from, HIGH), corner(to, HIGH), corner(to, -HIGH), corner(from, -HIGH)}, outline);
    std::vector<Vertex> corners, triangles;
    for (Vec2 point : piece) {
      Vertex seen = _seen(point, flip * _half);
      const float share = std::clamp((flip * point.x - point.y * SLANT - from) / (to - from), 0.0f, 1.0f);
      seen.color = WARM.with_alpha((left + (right - left) * share) * seen.color.a), seen.w = 1;
      corners.push_back(seen);
    }
    for (size_t i = 2; i < corners.size(); ++i)
      triangles.insert(triangles.end(), {corners[0], corners[i - 1], corners[i]});
    if (!triangles.empty()) canvas.triangles(triangles, nullptr, Blend::add);
  };
  band(at - WIDE, at, 0, BRIGHT), band(at, at + WIDE, BRIGHT, 0);
  band(at + WIDE + GAP, at + WIDE + GAP + LINE, BRIGHT, BRIGHT);
}

}  // namespace qm
