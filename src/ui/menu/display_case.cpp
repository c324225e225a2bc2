/*
 * Paints a display case in layers that all scale with `_unit`. The control itself draws glow,
 * plinth and frame, reaching beyond its own rectangle; the children of `inside` follow with the
 * country's picture, the walls, the card and the glass. `place` has to come first, since it sets
 * the size and the unit that every drawing method reads. `show_card` and `set_studs` then change
 * the content without moving anything. Whether the case is lit is fixed at construction and picks
 * sizes and colors throughout.
 */
#include "ui/menu/display_case.h"

#include <utility>

#include "cardkit/livery.h"
#include "ui/cards/art_variant.h"
#include "ui/cards/card_art.h"
#include "ui/cards/card_holder.h"
#include "ui/scenery/card_ground.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

constexpr float POST = 7, ASLEEP_CARD = 0.78f, ASLEEP_FLOOR = 34;
constexpr Color LIGHT = Color::hex("ffe9c8"), MOON = Color::hex("8cc4d6");

// Clockwise from the upper left: 0 upper left, 1 upper right, 2 lower right, 3 lower left.
// `_draw_room` relies on these indices.
Polygon corners(const Rect& box) {
  return {box.position, {box.right(), box.top()}, box.end(), {box.left(), box.bottom()}};
}

Control& add_part(Control& parent, std::function<void(Canvas&)> draw) {
  Control& part = parent.add<Control>();
  part.pointer = Pointer::ignore;
  part.cover();
  part.on_draw.connect(std::move(draw));
  return part;
}

// The inks run from darkest to lightest and are set as `ink_0` to `ink_4`, so their order matters.
MaterialRef moonlight() {
  constexpr Color INKS[] = {Color::hex("040a18"), Color::hex("0c2034"), Color::hex("1c3f58"), Color::hex("3a6e88"),
                            MOON};
  const MaterialRef material = Fx::material("figure");
  for (size_t i = 0; i < std::size(INKS); ++i) material->set("ink_" + std::to_string(i), INKS[i]);
  material->set("inked", 1.0f);
  return material;
}

}  // namespace

DisplayCase::DisplayCase(bool lit) : _lit(lit) {
  name = lit ? "LitCase" : "DarkCase";
  pointer = Pointer::ignore;
  inside = &add<Control>();
  inside->pointer = Pointer::ignore;
  inside->cover();
  // The order of adding is the order of painting: the walls are partly transparent and need the
  // picture behind them, and the sheen of the glass must lie over the card.
  _land = &add_part(*inside, [this](Canvas& canvas) {
    if (const TextureRef& shown = _country.picture())
      canvas.picture_part(shown, {{}, size()}, CardArt::crop(shown->size(), size()));
  });
  if (!lit) _land->material = moonlight();
  _room = &add_part(*inside, [this](Canvas& canvas) { _draw_room(canvas); });
  holder = &inside->add<CardHolder>(1.0f);
  _glass = &add_part(*inside, [this](Canvas& canvas) { _draw_glass(canvas); });
}

// The rectangle is the pane alone; frame and plinth are painted outside it. With a lit case,
// `foot` (400, 500) and `unit` 0.5, the pane is 340 by 358 with its upper left corner at (230,
// 142), and the card at scale 1.3 ends 3.5 above the lower edge.
void DisplayCase::place(Vec2 foot, float unit) {
  const Vec2 front = (_lit ? LIT_SIZE : ASLEEP_SIZE) * unit;
  _unit = unit;
  set_rect({foot - Vec2(front.x / 2, front.y), front});
  const float scale = unit * (_lit ? CARD_SCALE : ASLEEP_CARD);
  const Vec2 card = CardView::SIZE * scale;
  holder->set_card_scale(scale);
  holder->set_rect({{(front.x - card.x) / 2, front.y - card.y - unit * (_lit ? POST : ASLEEP_FLOOR)}, card});
  // The drawings read `_unit` and not just their size, so each part is told to draw again. The
  // cast gives the list a single element type.
  for (Control* part : {static_cast<Control*>(this), _land, _room, _glass}) part->redraw();
}

void DisplayCase::show_card(CardRef card, std::unique_ptr<CardView> view) {
  holder->show_card(std::move(view));
  _country.show_card(card, *_land);
}

// `lit` counts from 0; a number that matches no stud leaves them all dim. Only the case itself is
// redrawn, because the studs belong to the plinth.
void DisplayCase::set_studs(int count, int lit) {
  _studs = count, _lit_stud = lit;
  redraw();
}

// ---- Inside ----

// Walls and floor in perspective: the country hangs on the back wall and is seen darker on the sides.
void DisplayCase::_draw_room(Canvas& canvas) const {
  const Vec2 front = size();
  const Sides depth = _lit ? Sides(58, 39, 58, 107) : Sides(20, 18, 20, 50);
  // The back wall is the front less the depth on each side. Lit at unit 1, 680 by 716 leaves 564
  // by 570, set at (58, 39); the larger depth below makes the floor look long.
  const Rect back({depth.left * _unit, depth.top * _unit}, front - depth.total() * _unit);
  const Polygon outer = corners({{}, front}), inner = corners(back);
  const Color near = Livery::NIGHT.with_alpha(0.86f), far = Livery::NIGHT.with_alpha(0.6f);
  // Joins one edge of the front to the same edge of the back wall. The corners go front, front,
  // back, back, and the colors have to follow that order.
  const auto wall = [&](int from, int to, Color at_front, Color at_back) {
    canvas.polygon({outer[from], outer[to], inner[to], inner[from]}, {at_front, at_front, at_back, at_back});
  };
  // Without a picture the wall is opaque night; otherwise a thin veil lets the picture through,
  // thinner in the dark case, where the moonlight inks already dim it.
  canvas.polygon(inner, Livery::NIGHT.with_alpha(!_country.picture() ? 1 : _lit ? 0.3f : 0.1f));
  // The picture spans the whole pane, so it also shows through the side walls, more strongly
  // toward the back. The floor is opaque and hides it.
  wall(3, 0, near, far);
  wall(1, 2, near, far);
  wall(0, 1, Livery::CUT, Livery::NIGHT);
  if (_lit)
    wall(2, 3, Color::hex("3a1020"), Color::hex("7a2438"));
  else
    wall(2, 3, Color::hex("0a1c2a"), Color::hex("14384c"));
  const Color edge = (_lit ? Livery::HAIRLINE : MOON).with_alpha(0.4f);
  canvas.polyline(inner, edge, 1.5f, true);
  for (int i = 0; i < 4; ++i) canvas.line(outer[i], inner[i], edge, 1.5f);
  if (_lit) _draw_light(canvas);
}

void DisplayCase::_draw_light(Canvas& canvas) const {
  const Vec2 front = size();
  const float middle = front.x / 2, floor = front.y - 20 * _unit;
  // Four cones, one inside the other, add up, so the light is strongest in the middle. Their half
  // widths grow from 70 to 178 units at the top and from 130 to 286 at the foot, where each fades
  // to nothing.
  for (int i = 0; i < 4; ++i) {
    const float top = (70 + 36 * static_cast<float>(i)) * _unit, foot = (130 + 52 * static_cast<float>(i)) * _unit;
    const Color above = LIGHT.with_alpha(0.08f), gone = LIGHT.with_alpha(0);
    const Vertex a{{middle - top, 0}, {}, above}, b{{middle + top, 0}, {}, above}, c{{middle + foot, floor}, {}, gone},
        d{{middle - foot, floor}, {}, gone};
    canvas.triangles({a, b, c, a, c, d}, nullptr, Blend::add);
  }
  draw_lamp(canvas, {middle, 14 * _unit}, Vec2(430, 50) * _unit, LIGHT.with_alpha(0.4f));
  draw_lamp(canvas, {middle, front.y - 44 * _unit}, Vec2(560, 100) * _unit, LIGHT.with_alpha(0.4f));
}

// Two sheens lean across the pane.
void DisplayCase::_draw_glass(Canvas& canvas) const {
  const Vec2 front = size();
  const Color bright = Color(1, 1, 1, _lit ? 0.17f : 0.1f), gone = Color(1, 1, 1, 0);
  const float lean = front.x * 0.17f;
  // Shares of the width at the upper edge; the foot lies 0.17 further left. The first sheen thus
  // runs from 0.27–0.4 down to 0.1–0.23 and stays within the pane.
  for (const auto& [from, to] : {std::pair(0.27f, 0.4f), std::pair(0.43f, 0.475f)}) {
    const float left = front.x * from, right = front.x * to;
    const Vertex a{{left, 0}, {}, bright}, b{{right, 0}, {}, bright}, c{{right - lean, front.y}, {}, gone},
        d{{left - lean, front.y}, {}, gone};
    canvas.triangles({a, b, c, a, c, d}, nullptr, Blend::add);
  }
}

// ---- Frame and plinth ----

void DisplayCase::draw(Canvas& canvas) {
  const Rect front({}, size());
  const float post = (_lit ? POST : 4) * _unit;
  if (_lit)
    draw_lamp(canvas, {front.center().x, front.bottom() + 200 * _unit}, Vec2(1500, 420) * _unit,
              Color::hex("ffaa78").with_alpha(0.42f));
  _draw_plinth(canvas);
  // Painted after the plinth to cover its upper rim; the children of `inside` later cover all but
  // the border.
  canvas.rect(front.grown(post + 2), Livery::CUT);
  Facets facets(canvas);
  const Ramp metal = _lit ? Livery::gold() : Ramp::metal(Color::hex("2c5468"));
  // Two bevels of opposite slope meet halfway across the post, so that it looks like a raised bar.
  facets.bevel(corners(front.grown(post)), corners(front.grown(post / 2)), metal, 1);
  facets.bevel(corners(front.grown(post / 2)), corners(front.grown(1)), metal, -1);
}

void DisplayCase::_draw_plinth(Canvas& canvas) const {
  // Heights of the three slabs, and how far each stands out beyond the case on either side, in
  // units. A lit head at unit 1 is 680 + 2 * 26 = 732 wide.
  struct Shape {
    float head, head_out, body, body_out, foot, foot_out;
  };
  const Shape shape = _lit ? Shape{50, 26, 160, 11, 26, 30} : Shape{12, 13, 94, 5, 15, 14};
  const Color stone = Color::hex(_lit ? "4c5872" : "1f4356");
  const float width = size().x;
  // `top` counts down from the lower edge of the case. The box is returned so that the later parts
  // can be fitted to it.
  const auto slab = [&](float top, float height, float out, Color above, Color below) {
    const Rect box(-out * _unit, size().y + top * _unit, width + 2 * out * _unit, height * _unit);
    canvas.polygon(corners(box), {above, above, below, below});
    return box;
  };
  const Rect body =
      slab(shape.head, shape.body, shape.body_out, stone.darkened(0.45f), stone.darkened(_lit ? 0.4f : 0.6f));
  CardGround::draw_waves(canvas, body, stone.lightened(0.4f).with_alpha(0.22f));
  canvas.rect_outline(body.grown(-14 * _unit * (_lit ? 1 : 0.5f)), stone.lightened(0.3f).with_alpha(0.3f), 1.5f);
  // Leaves the first 4 units to the frame, which is painted later and is at least that thick. The
  // body is already there, so the head's shadow can fall on it.
  const Rect head = slab(4, shape.head - 4, shape.head_out, stone.lightened(0.2f), stone.darkened(0.1f));
  canvas.rect({head.position, {head.size.x, 2}}, stone.lightened(0.6f));
  canvas.rect({{body.left(), head.bottom()}, {body.size.x, 8 * _unit}}, Livery::CUT.with_alpha(0.5f));
  // `foot_out` also counts from the case, so the body's overhang is taken off: the lit foot flares
  // by 30 - 11 = 19 units a side.
  const float out = (shape.foot_out - shape.body_out) * _unit, low = body.bottom() + shape.foot * _unit;
  const Color foot = stone.darkened(_lit ? 0.1f : 0.35f);
  canvas.polygon({{body.left(), body.bottom()},
                  {body.right(), body.bottom()},
                  {body.right() + out, low},
                  {body.left() - out, low}},
                 {foot, foot, foot.darkened(0.3f), foot.darkened(0.3f)});
  if (_studs > 0) _draw_studs(canvas, body.top() + 70 * _unit);
}

void DisplayCase::_draw_studs(Canvas& canvas, float height) const {
  // Centers the row: three studs at unit 1 in a width of 680 stand at 300, 340 and 380, a single
  // one at 340.
  const float apart = 40 * _unit, first = size().x / 2 - apart * static_cast<float>(_studs - 1) / 2;
  for (int i = 0; i < _studs; ++i) {
    const Vec2 at(first + apart * static_cast<float>(i), height);
    const bool lit = i == _lit_stud;
    if (lit) draw_lamp(canvas, at, Vec2(64, 64) * _unit, Color::hex("ffce6e").with_alpha(0.8f));
    const auto diamond = [&](float half) {
      half *= _unit;
      return Polygon{{at.x, at.y - half}, {at.x + half, at.y}, {at.x, at.y + half}, {at.x - half, at.y}};
    };
    Facets facets(canvas);
    facets.fill(diamond(lit ? 15 : 10), Livery::CUT);
    facets.pyramid(diamond(lit ? 12 : 7.5f), at, lit ? Livery::gold() : Ramp::metal(Livery::GOLD.darkened(0.3f)));
  }
}

}  // namespace qm
