#include "ui/board/slot_marker.h"

#include <algorithm>

#include "base/text.h"

namespace qm {

SlotMarker::SlotMarker() {
  pointer = Pointer::ignore;
  cover();
  hide();
}

std::string_view SlotMarker::mode_at(const Layout& layout, int slot) {
  const std::string key = BoardLayout::position_key(layout, slot);
  for (std::string_view mode : {"left", "right", "unique", "center"})
    if (ends_with(key, mode)) return mode;
  return "";
}

void SlotMarker::show_mode(std::string_view value) {
  if (value == mode) return;
  mode = value;
  set_visible(!mode.empty());
  redraw();
}

void SlotMarker::draw(Canvas& canvas) {
  constexpr Color INK{0.74f, 0.87f, 1, 0.56f};
  constexpr float CHEVRON = 3, LINE = 2.6f;
  if (mode.empty()) return;
  const Vec2 c = size() / 2;
  const float u = std::clamp(std::min(size().x, size().y) * 0.075f, 7.0f, 14.0f);
  if (mode == "left" || mode == "right") {
    const float side = mode == "left" ? -1 : 1;
    for (const float k : {-1.0f, 1.0f}) {
      const float x = c.x + side * k * 0.55f * u + 0.35f * u;
      canvas.polyline({{x - side * 0.55f * u, c.y - u}, {x + side * 0.5f * u, c.y}, {x - side * 0.55f * u, c.y + u}},
                      INK, CHEVRON);
    }
    return;
  }
  if (mode == "unique")
    canvas.polyline({c - Vec2{0, u}, c + Vec2{0.78f * u, 0}, c + Vec2{0, u}, c - Vec2{0.78f * u, 0}}, INK, LINE, true);
  else
    canvas.circle(c, 1.15f * u, INK, LINE);
  canvas.disc(c, 0.32f * u, INK.with_alpha(0.7f));
}

}  // namespace qm
