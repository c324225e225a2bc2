#include "scene/style.h"

#include "scene/canvas.h"
#include "scene/recording.h"

namespace qm {

namespace {

Rect beyond(const Rect& rect, const Sides& by) {
  return {rect.position - Vec2{by.left, by.top}, rect.size + by.total()};
}

}  // namespace

void FlatStyle::draw(Canvas& canvas, const Rect& rect) const {
  BoxLook look;
  look.fill = draw_center ? fill : Color(0, 0, 0, 0);
  look.border_color = border_color, look.border = border, look.radius = radius;
  look.shadow_color = shadow_color, look.shadow_size = shadow_size, look.shadow_offset = shadow_offset;
  canvas.recording().box(beyond(rect, expand), look);
}

// Where the box is too small for its corners they shrink together.
void PictureStyle::draw(Canvas& canvas, const Rect& rect) const {
  const Rect box = beyond(rect, reach);
  if (!texture || box.empty()) return;
  const Vec2 corners = border.total();
  const float shrink =
      std::min({1.0f, corners.x > 0 ? box.size.x / corners.x : 1, corners.y > 0 ? box.size.y / corners.y : 1});
  const float xs[] = {box.left(), box.left() + border.left * shrink, box.right() - border.right * shrink, box.right()};
  const float ys[] = {box.top(), box.top() + border.top * shrink, box.bottom() - border.bottom * shrink, box.bottom()};
  const float us[] = {0, border.left * picture_scale, texture->width() - border.right * picture_scale,
                      texture->width()};
  const float vs[] = {0, border.top * picture_scale, texture->height() - border.bottom * picture_scale,
                      texture->height()};
  for (int y = 0; y < 3; ++y)
    for (int x = 0; x < 3; ++x) {
      if (x == 1 && y == 1 && !draw_center) continue;
      const Rect to(xs[x], ys[y], xs[x + 1] - xs[x], ys[y + 1] - ys[y]);
      if (to.size.x < 0.01f || to.size.y < 0.01f) continue;
      Rect from(us[x], vs[y], us[x + 1] - us[x], vs[y + 1] - vs[y]);
      if (const float seen = to.size.x * picture_scale;
          x == 1 && seen < from.size.x)  // cut, not squeezed: it stays sharp
        from.position.x += (from.size.x - seen) / 2, from.size.x = seen;
      canvas.picture_part(texture, to, from, tint);
    }
}

void LineStyle::draw(Canvas& canvas, const Rect& rect) const {
  const Vec2 half = vertical ? Vec2{width / 2, rect.size.y / 2} : Vec2{rect.size.x / 2, width / 2};
  canvas.rect({rect.center() - half, half * 2}, color);
}

}  // namespace qm
