/*
 * Draws an avatar in two layers. The control itself paints the disc with a shaded rim, and a child
 * that covers it draws the coin, clipped to that disc. Both layers read the avatar's spec, and the
 * coin also reads the ring color, so setup() stores the two values and then redraws both controls.
 */
#include "ui/cards/avatar_view.h"

#include <cmath>

#include "cardkit/livery.h"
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
  _art->on_draw.connect(*this, [this](Canvas& canvas) { _draw_coin(canvas); });
}

// A struck coin: strokes run to a rim of metal, the glyph stands out from cut ink.
void AvatarView::_draw_coin(Canvas& canvas) const {
  constexpr int STROKES = 24;
  constexpr float RIM = 0.13f, GLYPH = 0.5f;
  const Vec2 middle = size() / 2;
  // Half the shorter side. Lengths below are shares of it, so the coin scales with the control and
  // stays round in a box that is not square.
  const float r = std::min(middle.x, middle.y);
  const Color metal = spec().glyph_color;
  for (int i = 0; i < STROKES; ++i) {
    const float angle = 6.2831853f * static_cast<float>(i) / STROKES;
    const Vec2 way(std::cos(angle), std::sin(angle));
    canvas.line(middle + way * (0.6f * r), middle + way * ((1 - RIM) * r), metal.with_alpha(0.16f),
                std::max(0.02f * r, 0.6f));
  }
  // Painted back to front: a deep shadow, a dark edge on the same side, then a light edge on the
  // opposite side. The slightly smaller glyph drawn afterwards covers their middle and leaves the
  // edges showing.
  for (const auto& [shift, color] : {std::pair{Vec2(0.045f, 0.06f), Livery::CUT.with_alpha(0.85f)},
                                     {Vec2(0.015f, 0.02f), metal.darkened(0.45f)},
                                     {Vec2(-0.012f, -0.018f), metal.lightened(0.3f)}})
    CosmeticShapes::draw(canvas, spec().glyph, middle + shift * r, GLYPH * r, color);
  CosmeticShapes::draw(canvas, spec().glyph, middle, GLYPH * 0.96f * r, metal);
  Facets facets(canvas);
  // A visible ring takes the outer 6% of the radius: with r = 32 the metal begins at 30.08, and
  // the ring fills the band outside it.
  const float rim = ring.a > 0 ? 0.94f * r : r;
  facets.bevel_band(middle, rim, (1 - RIM * 0.6f) * rim, Livery::gold(), 1);
  facets.bevel_band(middle, (1 - RIM * 0.6f) * rim, (1 - RIM) * rim, Livery::gold(), -1);
  if (ring.a > 0) facets.band(middle, r, rim, 0, 6.2831853f, ring);
}

AvatarView& AvatarView::setup(const std::string& id, Color ring_color) {
  avatar_id = Cosmetics::sanitize_avatar(id);
  ring = ring_color;
  redraw();
  _art->redraw();
  return *this;
}

void AvatarView::draw(Canvas& canvas) {
  const Vec2 middle = size() / 2;
  const float r = std::min(middle.x, middle.y);
  canvas.disc(middle, r, spec().disc);  // its outline clips the coin
  const Polygon rim = shapes::ellipse({middle - Vec2(r, r), {2 * r, 2 * r}}, 40);
  std::vector<Color> light;
  for (const Vec2 point : rim) {
    // Dividing by r takes the size out, so the shade depends on the direction of the point. Facing
    // is negative on the side away from the lamp, hence the minus sign in the darkening.
    const float facing = (point - middle).dot(Facets::LAMP) / r;
    light.push_back(facing > 0 ? spec().disc.lightened(0.38f * facing) : spec().disc.darkened(-0.45f * facing));
  }
  canvas.polygon(rim, light);
}

}  // namespace qm
