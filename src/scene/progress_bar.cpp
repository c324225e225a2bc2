/*
 * Draws a background and on it either a fill for a share from 0 to 1 or, in endless mode, a piece
 * that runs through the bar again and again, moved on by `update`.
 */
#include <algorithm>
#include <cmath>

#include "scene/widgets.h"

namespace qm {

ProgressBar::ProgressBar() {
  kind = "ProgressBar";
  pointer = Pointer::ignore;
}

void ProgressBar::set_value(float share) {
  const float value = std::clamp(share, 0.0f, 1.0f);
  if (value == _value) return;
  _value = value;
  redraw();
}

void ProgressBar::set_endless(bool on) {
  _endless = on;
  updates(on);
  redraw();
}

void ProgressBar::update(double dt) {
  _time += dt;
  redraw();
}

float ProgressBar::content_width() const { return theme_style("background")->minimum_size().x; }
float ProgressBar::content_height(float) const { return theme_style("background")->minimum_size().y; }

void ProgressBar::draw(Canvas& canvas) {
  constexpr float ROUND = 1.6f, PIECE = 0.3f;  // seconds for one run of the piece; its share of the bar
  canvas.style(*theme_style("background"), {{}, size()});
  const StyleRef fill = theme_style("fill");
  if (_endless) {
    // Runs from -0.3 to 1, so the piece slides in and out at the ends: after 0.8 seconds it covers
    // 0.35 to 0.65.
    const float at = std::fmod(static_cast<float>(_time) / ROUND, 1.0f) * (1 + PIECE) - PIECE;
    const float from = std::max(0.0f, at), to = std::min(1.0f, at + PIECE);
    canvas.style(*fill, {from * size().x, 0, (to - from) * size().x, size().y});
  } else if (_value > 0) {
    // Small values still get the style's minimum width.
    canvas.style(*fill, {0, 0, std::max(size().x * _value, fill->minimum_size().x), size().y});
  }
}

}  // namespace qm
