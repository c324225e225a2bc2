#include "ui/online/search_ring.h"

#include <cmath>

#include "core/battle/board_layout.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "ui/choices/board_schematic.h"
#include "ui/detail/ranked_ui.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"

namespace qm {

namespace {

constexpr float USUAL_HEIGHT = 484, INNER = 186, OUTER = 203, OUTER_OF_FIVE = 211, NIB = 74;
constexpr Color CUT = Color::hex("07060f"), OPEN = Color::hex("2f2c52"), OLD = Color::hex("9d752d");
constexpr int FADE_STEPS = 26;

Vec2 direction(int stroke) {
  const float angle = 6.2831853f * static_cast<float>(stroke) / SearchRing::STROKES;
  return {std::sin(angle), -std::cos(angle)};
}

// The pen writes from outside the ring, with its point on the newest stroke.
void draw_nib(Canvas& canvas, Vec2 point, Vec2 out) {
  constexpr Color LIGHT = Color::hex("ffe9b0"), SHADE = Color::hex("b98a3a");
  const Vec2 aside{-out.y, out.x};
  const auto at = [&](float along, float across) { return point + out * (along * NIB) + aside * (across * NIB); };
  for (const Polygon& rim : shapes::grown({at(0, 0), at(0.6f, 0.2f), at(1, 0), at(0.6f, -0.2f)}, 3))
    canvas.polygon(rim, CUT);
  canvas.polygon({at(0, 0), at(0.6f, 0.2f), at(1, 0)}, SHADE);
  canvas.polygon({at(0, 0), at(0.6f, -0.2f), at(1, 0)}, LIGHT);
  canvas.line(at(0, 0), at(0.5f, 0), CUT, 2);
  canvas.disc(at(0.56f, 0), 4.5f, CUT);
}

}  // namespace

SearchRing::SearchRing() {
  constexpr float ZOOM = 1.7f;
  name = "SearchRing";
  pointer = Pointer::ignore;
  _board = &add<BoardSchematic>(BoardLayout::get_layout(MatchConfig::saved_board()), ZOOM);
  _board->pointer = Pointer::ignore;
}

void SearchRing::show_board() {
  if (RankEmblem* old = std::exchange(_emblem, nullptr)) old->free_later();
  _board->show_layout(BoardLayout::get_layout(MatchConfig::saved_board()));
  _board->show();
  resized();
}

void SearchRing::show_rank() {
  constexpr float EMBLEM = 178;
  const Json& rank = get_record(Economy::ranked, "rank");
  if (_emblem || rank.empty()) return;
  _board->hide();
  _emblem = &adopt(RankedUI::emblem(rank, EMBLEM));
  _emblem->breathe();
  resized();
}

float SearchRing::_zoom() const { return std::min(size().y / USUAL_HEIGHT, 1.0f); }

void SearchRing::resized() {
  const auto put_inside = [this](Control& what) {
    what.set_rect({(size() - what.minimum_size()) / 2, what.minimum_size()});
    what.set_pivot(what.size() / 2);
    what.set_scale({_zoom(), _zoom()});
  };
  put_inside(*_board);
  if (_emblem) put_inside(*_emblem);
}

void SearchRing::show_time(double seconds) {
  const int second = static_cast<int>(seconds);
  if (std::exchange(_second, second) != second) redraw();
}

void SearchRing::draw(Canvas& canvas) {
  constexpr float WIDTH = 4.5f, CUT_WIDTH = 9, GLOW = 46;
  canvas.transform(Transform2D::moved(size() / 2) * Transform2D::scaled({_zoom(), _zoom()}));
  const Vec2 middle;
  const int head = _second % STROKES;
  for (const bool cut : {true, false})
    for (int i = 0; i < STROKES; ++i) {
      const Vec2 out = direction(i);
      const float age = static_cast<float>(std::min(head - i, FADE_STEPS)) / FADE_STEPS;
      const Color color = cut ? CUT : i > head ? OPEN : Palette::IVORY.mixed(OLD, age);
      canvas.polyline({middle + out * INNER, middle + out * (i % 5 == 0 ? OUTER_OF_FIVE : OUTER)}, color,
                      cut ? CUT_WIDTH : WIDTH, false, true);
    }
  const Vec2 out = direction(head), point = middle + out * (OUTER + 4);
  canvas.picture(Fx::dot(), {point - Vec2(GLOW, GLOW) / 2, {GLOW, GLOW}}, Palette::GLOW.with_alpha(0.6f), Blend::add);
  draw_nib(canvas, point, out);
}

}  // namespace qm
