/*
 * Paints lane backgrounds from back to front: a vertical gradient or plate first, then the
 * outline, and for the strip a light on top. Both styles get their phone look from the same
 * notched outline and slim frame, so fill and line share one shape. The gradients are colors
 * computed for each vertex from its height in the rect.
 */
#include "ui/board/lane_style.h"

#include <cmath>

#include "core/presentation/presentation_tokens.h"
#include "scene/canvas.h"
#include "ui/toolkit/panel_art.h"

namespace qm {

namespace {

// A box with notched corners
Polygon notched(const Rect& rect, float line, float bite) {
  // Each corner is a quarter circle around the box's corner point, curving inward, sampled at five
  // points. For the top left the angle runs from 90 to 0 degrees; with y pointing down that leads
  // from the left edge to the top edge, so the corners join up clockwise.
  constexpr int STEPS = 4;
  const Rect box = rect.grown(-line);
  const Vec2 corners[] = {box.position, {box.right(), box.top()}, box.end(), {box.left(), box.bottom()}};
  Polygon shape;
  for (int i = 0; i < 4; ++i)
    for (int k = 0; k <= STEPS; ++k) {
      const float quarter = 1.5707963f, angle = quarter * (static_cast<float>(i) + 1 - static_cast<float>(k) / STEPS);
      shape.push_back(corners[i] + Vec2{std::cos(angle), std::sin(angle)} * bite);
    }
  return shape;
}

constexpr float PAINTED_LINE = 5, PAINTED_BITE = 13, SLIM_LINE = 1, SLIM_BITE = 5;

// A thin line of steel, a stud of gold in each corner
void draw_slim_frame(Canvas& canvas, const Rect& rect, Color line, float width) {
  constexpr Color CUT = Color::hex("07040f"), GOLD = Color::hex("d9ab4e");
  const Polygon shape = notched(rect, SLIM_LINE, SLIM_BITE);
  // The dark line goes first and is 1.6 wider, which leaves a rim of 0.8 on both sides of the
  // colored one.
  canvas.polyline(shape, CUT.with_alpha(0.8f), width + 1.6f, true);
  canvas.polyline(shape, line, width, true);
  const Rect studs = rect.grown(-2.2f);
  for (const Vec2 at :
       {studs.position, Vec2{studs.right(), studs.top()}, studs.end(), Vec2{studs.left(), studs.bottom()}})
    canvas.polygon({at - Vec2{0, 1.7f}, at + Vec2{1.7f, 0}, at + Vec2{0, 1.7f}, at - Vec2{1.7f, 0}}, GOLD);
}

}  // namespace

void CellStyle::draw(Canvas& canvas, const Rect& rect) const {
  if (_strip.a > 0) {
    const Polygon shape = slim    ? notched(rect, SLIM_LINE, SLIM_BITE)
                          : frame ? notched(rect, PAINTED_LINE, PAINTED_BITE)
                                  : shapes::rounded(rect, radius);
    std::vector<Color> colors;
    for (Vec2 point : shape) {
      // The player's own cells get the edge color at the bottom, the rival's at the top. In a rect
      // 100 high, a point 25 down is mixed by 0.25 for the player and 0.75 for the rival. The
      // lower limit of 1 avoids dividing by zero.
      const float down = (point.y - rect.top()) / std::max(rect.size.y, 1.0f);
      colors.push_back(_strip.mixed(_edge, _own ? down : 1 - down));
    }
    canvas.polygon(shape, colors);
  }
  if (slim) {
    constexpr Color STEEL = Color::hex("a4a9c6");
    return draw_slim_frame(canvas, rect, border_width > 1 ? border : STEEL, border_width > 1 ? 2 : 1.2f);
  }
  if (frame) return canvas.style(*frame, rect);
  FlatStyle line;
  line.draw_center = false;
  line.border = border_width, line.border_color = border, line.radius = radius;
  canvas.style(line, rect);
}

void StripStyle::draw(Canvas& canvas, const Rect& rect) const {
  if (slim) {
    constexpr Color TOP = Color::hex("151434"), LOW = Color::hex("0c0a22"), STEEL = Color::hex("7f84a8");
    const Polygon shape = notched(rect, SLIM_LINE, SLIM_BITE);
    std::vector<Color> colors;
    for (Vec2 point : shape) colors.push_back(TOP.mixed(LOW, (point.y - rect.top()) / std::max(rect.size.y, 1.0f)));
    canvas.polygon(shape, colors);
    draw_slim_frame(canvas, rect, STEEL, 1.2f);
  } else if (const StyleRef plate = PanelArt::board_strip()) {
    canvas.style(*plate, rect);
  } else {
    FlatStyle flat;
    flat.fill = PresentationTokens::color("arena.look.strip.bg");
    flat.border = 1, flat.border_color = PresentationTokens::color("arena.look.strip.border");
    flat.radius = 4;
    canvas.style(flat, rect);
  }
  const Rect inside = rect.grown(-3);
  const float middle = rect.center().x;
  // Two quads run out from the middle and fade to nothing one strip height short of the inset
  // sides. A strip 200 by 30 has its middle at 100 and its ends at 33 and 167.
  for (const float end : {inside.left() + rect.size.y, inside.right() - rect.size.y})
    canvas.quad({Vertex{{middle, inside.top()}, {}, light}, Vertex{{end, inside.top()}, {}, light.with_alpha(0)},
                 Vertex{{end, inside.bottom()}, {}, light.with_alpha(0)}, Vertex{{middle, inside.bottom()}, {}, light}},
                nullptr);
}

}  // namespace qm
