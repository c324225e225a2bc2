#include "scene/space/world_view.h"

#include <cmath>

#include "scene/stage.h"

namespace qm {

WorldView::WorldView() : view(add<Viewport>(Vec2{64, 64})), world(view.add<World3D>()) { pointer = Pointer::ignore; }

bool WorldView::seen() const {
  for (const Node* node = this; node; node = node->parent())
    if (const Control* control = node->as_control(); control && control->tint.a <= 0) return false;
  return shown();
}

void WorldView::set_samples(int samples) { view.samples = samples, view.draw_once(); }

void WorldView::resized() {
  constexpr float LEAST = 64;
  const float scale = Stage::exists() ? Stage::get().pixels_a_unit() : 1;
  view.set_pixels({std::max(LEAST, std::round(size().x * scale)), std::max(LEAST, std::round(size().y * scale))});
  redraw();
}

void WorldView::draw(Canvas& canvas) { canvas.picture(view.texture(), {{}, size()}); }

}  // namespace qm
