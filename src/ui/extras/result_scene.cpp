#include "ui/extras/result_scene.h"

#include <algorithm>
#include <cmath>

#include "scene/tween.h"
#include "ui/cards/card_figure.h"
#include "ui/extras/pen_stroke.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/metal_text.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/screen.h"

namespace qm {

namespace {

using Outcome = ResultScene::Outcome;

constexpr Vec2 SUN{0, -300};   // from the middle of the panel's upper edge
constexpr float ABOVE = 462;   // room over the panel in a wide window
constexpr float FIGURE = 548;  // width
constexpr float FIGURE_TOP = -476;
constexpr CardFigure::Inks ASH{Color::hex("05040c"), Color::hex("12101f"), Color::hex("26243c"), Color::hex("45455f"),
                               Color::hex("9a9cb8")};

// Light that fills the window behind everything else.
class Glow : public Control {
 public:
  explicit Glow(std::vector<GradientStop> stops) : _light(radial_gradient(stops)) { pointer = Pointer::ignore; }
  void draw(Canvas& canvas) override {
    constexpr float REACH = 1150;
    canvas.picture(_light, {SUN - Vec2(REACH, REACH), {2 * REACH, 2 * REACH}});
  }

 private:
  const TextureRef _light;
};

// Broad rays that turn once a minute.
class Rays : public Control {
 public:
  Rays() {
    pointer = Pointer::ignore;
    set_position(SUN);
    updates(Fx::flights_on());
  }
  void update(double dt) override {
    constexpr double TURN = 60, STEP = 1.0 / 12;  // seconds; each step redraws the whole window
    _time += dt;
    if (_time - _shown < STEP) return;
    _shown = _time;
    set_rotation(2 * PI * static_cast<float>(_time / TURN));
  }
  void draw(Canvas& canvas) override {
    constexpr int COUNT = 14;
    constexpr float REACH = 1100, MIDDLE = 0.45f;
    for (int i = 0; i < COUNT; ++i) {
      const float angle = 2 * PI * i / COUNT, half = PI / COUNT / 2;
      const auto at = [&](float turned) { return Vec2(std::cos(angle + turned), std::sin(angle + turned)) * REACH; };
      const Color near = Palette::CANDLE.with_alpha(0.5f), far = Palette::GLOW.with_alpha(0.18f);
      const Vec2 a = at(-half), b = at(half), c = a * MIDDLE, d = b * MIDDLE;
      const Vertex begin{{}, {}, near}, left{c, {}, far}, right{d, {}, far};
      const Vertex last{a, {}, far.with_alpha(0)}, end{b, {}, far.with_alpha(0)};
      canvas.triangles({begin, left, right, left, last, right, last, end, right}, nullptr, Blend::add);
    }
  }

 private:
  double _time = 0, _shown = 0;
};

// A thin double ring with points around it, long and short.
class Sun : public Control {
 public:
  Sun() { pointer = Pointer::ignore, set_position(SUN); }
  void draw(Canvas& canvas) override {
    constexpr int POINTS = 28;
    constexpr float RING = 277, FOOT = 300, HALF = 13;
    constexpr Color IVORY = Color::hex("f6e3b4");
    canvas.circle({}, RING, IVORY.with_alpha(0.85f), 5);
    canvas.circle({}, RING - 10, IVORY.with_alpha(0.45f), 1.5f);
    for (int i = 0; i < POINTS; ++i) {
      const float angle = 2 * PI * (i + 0.5f) / POINTS, length = i % 2 ? 34 : 62;
      const Vec2 out{std::cos(angle), std::sin(angle)}, aside{-out.y, out.x};
      const float half = i % 2 ? HALF * 0.7f : HALF;
      canvas.polygon({out * FOOT - aside * half, out * (FOOT + length), out * FOOT + aside * half},
                     IVORY.with_alpha(0.8f));
    }
  }
};

// Covers the whole overlay and holds `place`, whose origin is the middle of the panel's upper edge. Its content is as
// large as the window's width and the room above the panel allow. On phones in landscape, it is left of the panel.
class Stand : public Control {
 public:
  Stand(ResultOverlay& overlay, Vec2 usual, float most) : _overlay(overlay), _usual(usual), _most(most) {
    pointer = Pointer::ignore;
    cover();
    place = &add<Control>();
    place->pointer = Pointer::ignore;
    for (Signal<>* changed : {&overlay.panel->on_moved, &overlay.panel->on_resized, &overlay.on_resized})
      changed->connect(*this, [this] { _follow(); });
    _follow();
  }
  Control* place;

 private:
  void _follow() {
    const auto& stand = *static_cast<const Control*>(_overlay.panel->parent());
    const float zoom = Screen::zoom_of(_overlay);
    const Vec2 corner = stand.position() + _overlay.panel->position() * zoom;
    constexpr float FOOT = 0.74f;  // of the window's height, beside the panel
    const bool beside = _overlay.has_scene_beside();
    const Vec2 foot =
        beside ? Vec2(corner.x / 2, _overlay.size().y * FOOT) : corner + Vec2(_overlay.panel->size().x / 2 * zoom, 0);
    const float width = beside ? corner.x : _overlay.size().x;
    const float scale = std::min(foot.y / _usual.y, width / _usual.x) / zoom;
    place->set_position(foot);
    place->set_scale(Vec2(zoom, zoom) * std::clamp(scale, 0.1f, _most));
  }
  ResultOverlay& _overlay;
  const Vec2 _usual;  // width and room for which its parts are drawn
  const float _most;  // largest scale
};

void put_light(Control& place, Outcome outcome) {
  if (outcome != Outcome::win) {
    place.add<Glow>(std::vector<GradientStop>{{0, Color::hex("34365c").with_alpha(0.75f)},
                                              {0.6f, Color::hex("1a1a36").with_alpha(0.4f)},
                                              {1, Color::hex("0a0a18").with_alpha(0)}});
    return;
  }
  place.add<Glow>(std::vector<GradientStop>{{0, Color::hex("ffefc4").with_alpha(0.9f)},
                                            {0.24f, Color::hex("d99432").with_alpha(0.5f)},
                                            {0.55f, Color::hex("6e4210").with_alpha(0.28f)},
                                            {1, Color::hex("2a1606").with_alpha(0)}});
  place.add<Rays>();
  place.add<Sun>();
}

CardFigure& put_figure(Control& place, Outcome outcome, CardRef character) {
  auto& figure = place.add<CardFigure>(character);
  figure.set_width(FIGURE);
  figure.set_position({-FIGURE / 2, FIGURE_TOP});
  const bool lost = outcome == Outcome::loss;
  figure.cut_foot(lost ? 0.41f : 0);  // a bright part of it between the title's words would look like a comma
  figure.fade({0.12f, 0.05f, 0.12f, lost ? 0.25f : 0.42f});  // below where a low panel ends, above in tall windows
  if (lost) figure.set_inks(ASH);
  if (outcome == Outcome::draw) figure.tint = {0.62f, 0.62f, 0.7f};
  return figure;
}

MetalText& put_title(Control& place, Outcome outcome, const std::string& words) {
  constexpr float WON = 156, ELSE = 120, MOST_WIDTH = 1000;
  const bool won = outcome == Outcome::win;
  auto& title = place.add<MetalText>(words, won ? WON : ELSE, won ? MetalText::Metal::gold : MetalText::Metal::steel);
  title.fit_width(MOST_WIDTH);
  title.set_position({-title.size().x / 2, (won ? -16 : -27) - title.baseline()});
  return title;
}

PenStroke& put_stroke(Control& place, Outcome outcome) {
  if (outcome == Outcome::win)
    return place.add<PenStroke>(PenStroke::Path{Vec2(-373, 13), Vec2(-140, 50), Vec2(170, 40), Vec2(411, -53)}, 8.0f,
                                Color::hex("f6c766"));
  return place.add<PenStroke>(PenStroke::Path{Vec2(-353, -132), Vec2(-110, -205), Vec2(140, -310), Vec2(372, -445)},
                              13.0f, Color::hex("c81f38"));
}

// ----- Entrances

void rise(CardFigure& figure) {
  constexpr float FROM = 40;
  figure.display().pixels = {0, FROM};
  tween(figure).to(0.42, shift_of(figure), Vec2()).curve(Curve::cubic_out);
}

void lose_color(CardFigure& figure) {
  figure.set_inked(0);
  tween(figure).each(0.6, [&figure](float share) { figure.set_inked(share); });
}

void fall(MetalText& title, Outcome outcome) {
  const float from = outcome == Outcome::win ? 1.35f : 1.15f;
  title.display().scale = {from, from};
  tween(title)
      .to(0.56, zoom_of(title), Vec2(1, 1))
      .curve(outcome == Outcome::win ? Curve::back_out : Curve::cubic_out)
      .delay(0.18);
}

void write(PenStroke& stroke, Outcome outcome, CardFigure& figure) {
  constexpr float JOLT = 6;
  const bool won = outcome == Outcome::win;
  stroke.write(0);
  Tween& writing = tween(stroke);
  writing.each(won ? 0.45 : 0.18, [&stroke](float share) { stroke.write(share); }).delay(won ? 0.6 : 0.35);
  if (won) return;
  writing.call([&figure] { tween(figure).from_to(0.3, shift_of(figure), {JOLT, JOLT}, {}).curve(Curve::elastic_out); });
}

}  // namespace

void ResultScene::put_around(ResultOverlay& overlay, Outcome outcome, CardRef character) {
  constexpr Color NIGHT = Color::hex("040309").with_alpha(0.66f);  // with the overlay's shade, nearly hides the board
  auto& behind = overlay.add<Stand>(overlay, Vec2(800, ABOVE), 2.0f);
  behind.move_to(0);
  auto& dark = behind.add<ColorBox>(NIGHT);
  dark.cover();
  dark.pointer = Pointer::ignore;
  dark.move_to(0);
  put_light(*behind.place, outcome);
  CardFigure& figure = put_figure(*behind.place, outcome, character);

  auto& before = overlay.add<Stand>(overlay, Vec2(1080, ABOVE), 1.0f);  // above the words of a low panel
  PenStroke* stroke = outcome == Outcome::loss ? &put_stroke(*before.place, outcome) : nullptr;
  MetalText& title = put_title(*before.place, outcome, overlay.title->text());
  if (outcome == Outcome::win) stroke = &put_stroke(*before.place, outcome);
  if (!Fx::flights_on()) return;
  if (outcome == Outcome::loss)
    lose_color(figure);
  else
    rise(figure);
  fall(title, outcome);
  if (stroke) write(*stroke, outcome, figure);
}

}  // namespace qm
