#include "ui/progress/candle_row.h"

#include <algorithm>

#include "cardkit/livery.h"
#include "scene/tween.h"
#include "ui/scenery/flame.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/ui_motion.h"

namespace qm {

namespace {

constexpr float HEIGHT = 250, LOWEST = 66, GROWS = 20, WIDTH = 36, FLAME = 48;

void draw_dish(Canvas& canvas, Vec2 foot, Color color) {
  const Polygon dish = {
      {foot.x - 28, foot.y - 11}, {foot.x + 28, foot.y - 11}, {foot.x + 18, foot.y}, {foot.x - 18, foot.y}};
  canvas.polygon(dish, {color.lightened(0.35f), color, color.darkened(0.35f), color.darkened(0.1f)});
}

// Lit from the left, as everything is; warm wax where it burns.
void draw_wax(Canvas& canvas, const Rect& body, Color color) {
  canvas.rounded_rect({body.position - Vec2(3, 3), body.size + Vec2(6, 3)}, {6, 6, 0, 0}, Livery::CUT);
  const float third = body.size.x / 3;
  const Color shades[] = {color.lightened(0.35f), color, color.darkened(0.28f)};
  for (int i = 0; i < 3; ++i)
    canvas.rect({body.position + Vec2(third * static_cast<float>(i), 0), {third, body.size.y}}, shades[i]);
  canvas.polygon(shapes::ellipse({body.position - Vec2(0, 5), {body.size.x, 10}}, 24), color.lightened(0.5f));
}

}  // namespace

CandleRow::CandleRow() {
  name = "Candles";
  pointer = Pointer::ignore;
  set_minimum({0, HEIGHT});
}

void CandleRow::show_streak(int days, bool today_won) {
  constexpr double TAKES_FIRE = 0.3;
  if (_waiting && today_won && in_tree() && UIMotion::enabled())
    tween(*this).each(TAKES_FIRE, [this](float share) { _fire = share, redraw(); }).curve(Curve::back_out);
  _waiting = !today_won;
  _lit = std::clamp(days, 0, today_won ? PLACES : PLACES - 1);
  redraw();
}

void CandleRow::draw(Canvas& canvas) {
  const float step = size().x / PLACES, floor = HEIGHT - 14;
  const Color gold = Livery::GOLD, gone = gold.with_alpha(0);
  const auto place = [&](int index) { return Vec2(step * (static_cast<float>(index) + 0.5f), floor); };
  const auto fire = [this](int candle) { return candle == _lit - 1 ? _fire : 1; };
  for (int i = 0; i < _lit; ++i)
    draw_lamp(canvas, place(i) - Vec2(0, LOWEST + GROWS * static_cast<float>(i) + FLAME / 2), {180, 180},
              Color::hex("ffa630").with_alpha(0.34f * std::min(fire(i), 1.0f)));
  for (const float from : {0.0f, size().x / 2}) {  // the shelf fades out at both ends
    const Color left = from > 0 ? gold : gone, right = from > 0 ? gone : gold;
    canvas.polygon({{from, floor}, {from + size().x / 2, floor}, {from + size().x / 2, floor + 3}, {from, floor + 3}},
                   {left, right, right, left});
  }
  for (int i = 0; i < PLACES; ++i) {
    const bool burns = i < _lit, waits = i == _lit && _waiting;
    const Vec2 foot = place(i);
    const float height = LOWEST + GROWS * static_cast<float>(i);
    if (burns || waits)
      draw_wax(canvas, {foot - Vec2(WIDTH / 2, height + 8), {WIDTH, height}}, Color::hex(burns ? "efd9a8" : "5b5590"));
    if (burns && fire(i) > 0) draw_flame(canvas, foot - Vec2(0, height + 10), FLAME * fire(i));
    if (waits) canvas.line(foot - Vec2(0, height + 10), foot - Vec2(0, height + 20), Livery::CUT, 4);
    draw_dish(canvas, foot, burns ? gold : Color::hex("34325a"));
  }
}

}  // namespace qm
