#include "ui/scenery/country.h"

#include "scene/tween.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"

namespace qm {

namespace {

constexpr float CORNER = 22;                               // cut away for the frame's corners
constexpr float LIGHT = 0.86f;                             // of the picture in the open
constexpr float FADE_FROM = 0.74f, FADE_DOWN_FROM = 0.6f;  // shares of its width and height where the fade begins
constexpr float RIM = 140, RIM_DARK = 0.85f;
constexpr float CLOSER = 1.08f;                     // enlarges the picture more than needed to fill the control
constexpr float FOOT_FROM = 0.62f, FOOT_TO = 0.8f;  // fades to plain ink below the card, for the content there
constexpr int STEPS = 14;
constexpr double ARRIVAL = 0.5;
constexpr float ARRIVAL_ZOOM = 1.06f;

float smooth(float from, float to, float value) {
  const float t = std::clamp((value - from) / (to - from), 0.0f, 1.0f);
  return t * t * (3 - 2 * t);
}

// The lamp stands up and to the left: two shafts of its light fall over the country.
void draw_light(Canvas& canvas, float middle) {
  constexpr Vec2 FALL{300, 620};
  const Color gone = Palette::CANDLE.with_alpha(0);
  for (const auto& [x, width, strength] : {std::tuple{-190.0f, 170.0f, 0.07f}, std::tuple{-20.0f, 90.0f, 0.05f}}) {
    const Vec2 top{middle + x, 0}, center = top + Vec2(width / 2, 0), foot = center + FALL;
    for (const Vec2 side : {top, top + Vec2(width, 0)})  // it fades to both sides and downward
      canvas.triangles({{center, {}, Palette::CANDLE.with_alpha(strength)}, {side, {}, gone}, {foot, {}, gone}},
                       nullptr, Blend::add);
  }
}

// The mesh's rows; the first and the last are as high as the corners.
float row_at(int row, float height) {
  if (row == 0 || row == STEPS) return row == 0 ? 0 : height;
  return CORNER + (height - 2 * CORNER) * static_cast<float>(row - 1) / (STEPS - 2);
}

}  // namespace

void Country::set_inked(bool on) {
  if (on == (material != nullptr)) return;
  material = on ? Fx::material("figure") : nullptr;
  constexpr Color INKS[] = {Color::hex("05040d"), Color::hex("120f21"), Color::hex("1f1c3b"), Color::hex("2e2e57"),
                            Color::hex("424575")};
  if (on) {
    for (size_t i = 0; i < std::size(INKS); ++i) material->set("ink_" + std::to_string(i), INKS[i]);
    material->set("inked", 1.0f);
  }
  redraw();
}

void Country::arrive() {
  if (!Fx::flights_on() || !in_tree()) return;
  tween(*this)
      .from_to(ARRIVAL, alpha_of(*this), 0.0f, 1.0f)
      .with()
      .each(ARRIVAL, ARRIVAL_ZOOM, 1, [this](float zoom) { _zoom = zoom, redraw(); })
      .curve(Curve::cubic_out);
}

Country::Point Country::_at(Vec2 place) const {
  const bool down = fades_to == Edge::bottom;
  const float along = down ? place.y / size().y : place.x / size().x;
  const float rim = std::min({place.x, place.y, down ? size().x - place.x : size().y - place.y});
  const float foot = down ? 0 : smooth(FOOT_FROM, FOOT_TO, place.y / size().y);
  return {(1 - smooth(down ? FADE_DOWN_FROM : FADE_FROM, 1, along)) * (1 - 0.94f * foot),
          LIGHT * (1 - RIM_DARK * (1 - smooth(0, RIM, rim)))};
}

// Draws a mesh whose corners set the picture's brightness and opacity.
void Country::draw(Canvas& canvas) {
  const Vec2 box = size();
  if (box.x < CORNER || box.y < CORNER) return;
  const bool down = fades_to == Edge::bottom;
  const TextureRef& shown = _land.picture();
  const Vec2 picture = shown ? shown->size() : box;
  const Vec2 reach = {std::max(middle.x, 1 - middle.x), std::max(middle.y, 1 - middle.y)};  // to the farther edges
  const float scale = 2 * std::max(box.x * reach.x / picture.x, box.y * reach.y / picture.y) * CLOSER * _zoom;
  const Color plain = _land.tint();

  const auto vertex = [&](int column, int row) {
    const float y = row_at(row, box.y), cut = std::max({0.0f, CORNER - y, down ? 0 : CORNER - box.y + y});
    const float right = down ? box.x - cut : box.x;
    const Vec2 place{cut + (right - cut) * static_cast<float>(column) / STEPS, y};
    const Point point = _at(place);
    const Vec2 uv = Vec2(0.5f, 0.5f) + (place - box * middle - shift) / (picture * scale);
    return Vertex{place,
                  {std::clamp(uv.x, 0.0f, 1.0f), std::clamp(uv.y, 0.0f, 1.0f)},
                  Color(plain.r * point.light, plain.g * point.light, plain.b * point.light, point.alpha)};
  };
  std::vector<Vertex> mesh;
  for (int row = 0; row < STEPS; ++row)
    for (int column = 0; column < STEPS; ++column) {
      const Vertex a = vertex(column, row), b = vertex(column + 1, row), c = vertex(column + 1, row + 1),
                   d = vertex(column, row + 1);
      for (const Vertex& corner : {a, b, c, a, c, d}) mesh.push_back(corner);
    }
  canvas.triangles(mesh, shown);
  draw_light(canvas, box.x * middle.x);
}

}  // namespace qm
