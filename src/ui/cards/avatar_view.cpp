#include "ui/cards/avatar_view.h"

#include "ui/toolkit/cosmetic_shapes.h"

namespace qm {

AvatarView::AvatarView(float side) {
  pointer = Pointer::ignore;
  clip = Clip::drawn;
  set_minimum({side, side});
  set_size({side, side});
  _art = &add<Control>();
  _art->cover();
  _art->pointer = Pointer::ignore;
  _art->on_draw.connect(*this, [this](Canvas& canvas) {
    const Vec2 c = size() / 2;
    const float r = std::min(c.x, c.y), width = std::max(r / 10, 1.5f);
    canvas.disc(c, r, {1, 1, 1, 0.07f});
    canvas.disc(c + Vec2(0, 0.15f * r), 0.8f * r, {0, 0, 0, 0.12f});
    CosmeticShapes::draw(canvas, spec().glyph, c, 0.5f * r, spec().glyph_color);
    canvas.circle(c, r - width / 2, ring.a > 0 ? ring : spec().glyph_color.with_alpha(0.4f), width);
  });
}

AvatarView& AvatarView::setup(const std::string& id, Color ring_color) {
  avatar_id = Cosmetics::sanitize_avatar(id);
  ring = ring_color;
  redraw();
  _art->redraw();
  return *this;
}

void AvatarView::draw(Canvas& canvas) { canvas.disc(size() / 2, std::min(size().x, size().y) / 2, spec().disc); }

}  // namespace qm
