#include "ui/board/turn_timer_bar.h"

#include <algorithm>
#include <cmath>

#include "ui/toolkit/ui_theme.h"

namespace qm {

TurnTimerBar::TurnTimerBar() {
  pointer = Pointer::ignore;
  set_anchors(0, 1, 1, 1);
  set_offsets(0, -HEIGHT, 0, 0);
  set_layer(LAYER);
}

void TurnTimerBar::set_time(double left, double total) {
  constexpr float SAME = 1e-5f;
  const float now = total <= 0 ? 0 : static_cast<float>(std::clamp(1 - left / total, 0.0, 1.0));
  if (std::abs(now - used) < SAME) return;
  used = now;
  redraw();
}

Color TurnTimerBar::color_for(float used) {
  return used >= DANGER_AT ? UITheme::ENEMY : used >= WARN_AT ? UITheme::ACCENT : UITheme::PLAYER;
}

void TurnTimerBar::draw(Canvas& canvas) {
  canvas.rect({{}, size()}, {0, 0, 0, 0.35f});
  canvas.rect({{}, {size().x * used, size().y}}, color_for(used));
}

}  // namespace qm
