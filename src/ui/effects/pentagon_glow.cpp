/*
 * Draws soft rings and a thin outline around a card's shape, brighter with the level, and redraws
 * when level, color or size changes.
 */
#include "ui/effects/pentagon_glow.h"

#include <algorithm>

namespace qm {

namespace {
constexpr float LEAST_LEVEL = 0.01f;
}

PentagonGlow::PentagonGlow() : GlowOverlay(SHAPE_RECT, 0, 0, 0) { material = std::make_shared<Material>(); }

void PentagonGlow::resized() {
  _rings.clear();
  redraw();
}

void PentagonGlow::set_level(float level) {
  GlowOverlay::set_level(level);
  redraw();
}

void PentagonGlow::set_glow_color(Color color) {
  GlowOverlay::set_glow_color(color);
  redraw();
}

void PentagonGlow::draw(Canvas& canvas) {
  constexpr float SOFT = 1.5f, LINE = 2, MOST = 0.95f;
  if (level() <= LEAST_LEVEL || size().x < 1) return;
  // Built at the first draw after a change of size, then reused.
  if (_rings.empty()) _rings = CardFrame::glow_rings(CardFrame::shapes(size(), side));
  CardFrame::draw_glow_rings(canvas, _rings, glow_color(), level() / SOFT);
  // Level 1 gives 0.5. From level 1.9 on the line stays at 0.95.
  const float alpha = std::clamp(0.5f * std::min(level(), 2.0f), 0.0f, MOST);
  canvas.polyline(CardFrame::pentagon(size(), side), glow_color().with_alpha(alpha), LINE, true);
}

}  // namespace qm
