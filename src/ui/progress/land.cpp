#include "ui/progress/land.h"

#include <algorithm>
#include <cmath>

#include "cardkit/livery.h"
#include "scene/tween.h"
#include "ui/cards/card_art.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/ui_motion.h"

namespace qm {

namespace {

constexpr float SLANT = 16;  // of the lines between neighbours, to each side
constexpr float DARK = 0.5f, BRIGHT = 0.8f;
constexpr double TURN_ON = 0.2;

}  // namespace

Land::Land(CardRef card) {
  pointer = Pointer::ignore;
  clip = Clip::rect;
  _land.show_card(card, *this);
}

void Land::set_lit(bool on) {
  if (on == _lit) return;
  _lit = on;
  const float from = _light, to = on ? 1 : 0;
  if (!UIMotion::enabled() || !in_tree()) {
    _light = to;
    return redraw();
  }
  tween(*this).each(TURN_ON, from, to, [this](float light) { _light = light, redraw(); });
}

void Land::draw(Canvas& canvas) {
  const Vec2 box = size();
  if (box.x <= 1 || box.y <= 1) return;
  const TextureRef& shown = _land.picture();
  const Rect source = shown ? CardArt::crop(shown->size(), box) : Rect(0, 0, 1, 1);
  const Vec2 picture = shown ? shown->size() : Vec2(1, 1);
  const Color plain = _land.tint();
  const float light = DARK + (BRIGHT - DARK) * _light;
  const Color tint =
      Color(plain.r * light, plain.g * light, plain.b * light).mixed(plain * Palette::LAMP, 0.16f * _light);
  const auto corner = [&](float across, float down, float alpha) {
    const float lean = SLANT * (1 - 2 * down), from = open_left ? 0 : lean, to = box.x + (open_right ? 0 : lean);
    const Vec2 uv = (source.position + source.size * Vec2(across, down)) / picture;
    return Vertex{{from + (to - from) * across, box.y * down}, uv, tint.with_alpha(alpha)};
  };
  constexpr std::pair<float, float> ROWS[] = {{0.0f, 0.0f}, {0.14f, 0.16f}, {0.42f, 0.9f}, {0.8f, 1.0f}, {1.0f, 0.55f}};
  for (size_t i = 0; i + 1 < std::size(ROWS); ++i) {
    const auto [top, thin] = ROWS[i];
    const auto [bottom, thick] = ROWS[i + 1];
    const Vertex a = corner(0, top, thin), b = corner(1, top, thin), c = corner(1, bottom, thick),
                 d = corner(0, bottom, thick);
    canvas.triangles({a, b, c, a, c, d}, shown);
  }
  if (_light > 0) _draw_rays(canvas);
  if (open_right) return;
  const Vec2 top(box.x + SLANT * 0.6f - 2, box.y * 0.2f), foot(box.x - SLANT - 2, box.y);
  for (const auto& [width, color] : {std::pair{4.0f, Livery::CUT}, {1.5f, Livery::HAIRLINE.with_alpha(0.5f)}}) {
    const Vec2 half(width / 2, 0);
    const Color gone = color.with_alpha(0);
    canvas.polygon({top - half, top + half, foot + half, foot - half}, {gone, gone, color, color});
  }
}

void Land::_draw_rays(Canvas& canvas) const {
  constexpr int RAYS = 14;
  const Vec2 middle(size().x / 2, size().y * 0.72f);
  const float reach = size().y * 0.75f;
  for (int i = 0; i < RAYS; ++i) {
    const float angle = 3.1415927f * (static_cast<float>(i) + 0.5f) / RAYS, half = 0.035f + 0.02f * (i % 3);
    const float inside = (middle.x - SLANT) / std::max(std::abs(std::cos(angle)), 0.01f);
    const auto tip = [&](float turn) {
      return middle - Vec2(std::cos(angle + turn), std::sin(angle + turn)) * std::min(reach, inside);
    };
    canvas.triangles({{middle, {}, Palette::LAMP.with_alpha(0.26f * _light)},
                      {tip(-half), {}, Palette::LAMP.with_alpha(0)},
                      {tip(half), {}, Palette::LAMP.with_alpha(0)}},
                     nullptr, Blend::add);
  }
}

}  // namespace qm
