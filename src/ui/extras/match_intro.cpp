#include "ui/extras/match_intro.h"

#include <algorithm>
#include <cmath>

#include "cardkit/livery.h"
#include "core/battle/board_layout.h"
#include "core/i18n.h"
#include "scene/particles.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/battle/battle_layout.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color GOLD = Color::hex("e8b84a"), WARM = Color::hex("ffd58a");

bool is_wide(Vec2 window) { return window.x >= window.y; }

// Both ends of the line where the halves meet.
std::pair<Vec2, Vec2> divide(Vec2 window) {
  const float lean = MatchIntro::SKEW * std::max(window.x, window.y);
  const Vec2 middle = window / 2;
  if (is_wide(window)) return {{middle.x + lean, 0}, {middle.x - lean, window.y}};
  return {{0, middle.y + lean}, {window.x, middle.y - lean}};
}

Vec2 way_apart(Vec2 window) {  // of the rival's half
  const float lean = MatchIntro::SKEW * std::max(window.x, window.y);
  return is_wide(window) ? Vec2(window.x / 2 + lean, 0) : Vec2(0, window.y / 2 + lean);
}

}  // namespace

std::array<Polygon, 2> MatchIntro::halves(Vec2 window, float slide) {
  const auto [from, to] = divide(window);
  std::array<Polygon, 2> both = {
      is_wide(window) ? Polygon{{}, from, to, {0, window.y}} : Polygon{{}, {window.x, 0}, to, from},
      is_wide(window) ? Polygon{from, {window.x, 0}, window, to} : Polygon{from, to, window, {0, window.y}}};
  const Vec2 away = way_apart(window) * (1 - std::clamp(slide, 0.0f, 1.0f));
  for (Vec2& point : both[0]) point = point - away;
  for (Vec2& point : both[1]) point = point + away;
  return both;
}

// ----- What lies on the divide

class MatchIntro::Blade : public Control {
 public:
  Blade() { cover(), pointer = Pointer::ignore; }
  void draw(Canvas& canvas) override {
    const auto [from, to] = divide(size());
    canvas.blend(Blend::add);
    for (const float side : {-1.0f, 1.0f}) {
      const Vec2 along = to - from, out = Vec2(-along.y, along.x) / along.length() * side * (44 + 146 * flash);
      const Color bright = WARM.with_alpha(0.45f + 0.5f * flash), none = WARM.with_alpha(0);
      canvas.polygon({from, to, to + out, from + out}, {bright, bright, none, none});
    }
    canvas.blend(Blend::normal);
    canvas.line(from, to, Livery::CUT, 17);
    canvas.line(from, to, GOLD, 12);
    canvas.line(from, to, {1, 1, 1}, 7.2f);
  }
  float flash = 0;
};

class MatchIntro::Seal : public Control {
 public:
  static constexpr float SIDE = 144;
  Seal() {
    name = "Seal";
    pointer = Pointer::ignore;
    auto& words = adopt(UITheme::text_label(tr("intro.vs"), 66, Color(0.12f, 0.08f, 0.02f), 800));
    words.set_align(Align::center, Align::center);
    words.pointer = Pointer::ignore;
    words.cover();
    set_size({SIDE, SIDE});
  }
  void draw(Canvas& canvas) override {
    constexpr int RAYS = 16;
    constexpr float RIM = SIDE / 2, FOOT = RIM - 4, HALF = 11;
    const Vec2 middle = size() / 2;
    for (const float edge : {3.5f, 0.0f})
      for (int i = 0; i < RAYS; ++i) {
        const float angle = 2 * PI * (i + 0.5f) / RAYS, tip = RIM + (i % 2 ? 20 : 30) + edge * 1.6f, half = HALF + edge;
        const Vec2 out{std::cos(angle), std::sin(angle)}, aside{-out.y, out.x};
        canvas.polygon({middle + out * FOOT - aside * half, middle + out * tip, middle + out * FOOT + aside * half},
                       edge > 0 ? Livery::CUT : GOLD);
      }
    canvas.disc(middle, RIM + 3, Livery::CUT);
    canvas.disc(middle, RIM, Color::hex("8a5416"));
    canvas.disc(middle, RIM - 4, Color::hex("c98f2e"));
    canvas.disc(middle, RIM - 11, Livery::CUT.with_alpha(0.7f));
    canvas.disc(middle, RIM - 13, Color::hex("f0bd4e"));
    canvas.disc(middle - Vec2(5, 8), RIM - 24, Color::hex("ffd877").with_alpha(0.55f));
  }
};

class MatchIntro::Sweep : public Control {
 public:
  Sweep() {
    pointer = Pointer::ignore;
    fit(Fit::center, Fit::center);
  }
  void draw(Canvas& canvas) override {
    constexpr float SHARE = 0.32f, PACE = 0.85f;
    canvas.rect({{}, size()}, {1, 1, 1, 0.12f});
    const float length = SHARE * size().x, phase = std::fmod(time * PACE, 1.0f);
    const float left = -length + (size().x + length) * phase;
    const float from = std::max(left, 0.0f), to = std::min(left + length, size().x);
    const Color dark = GOLD.with_alpha(0.35f);
    canvas.polygon({{from, 0}, {to, 0}, {to, size().y}, {from, size().y}}, {dark, WARM, WARM, dark});
  }
  float time = 0;
};

// ----- Building

MatchIntro::MatchIntro(const IntroPlayer& you, const IntroPlayer& rival, const std::string& board) {
  name = "MatchIntro";
  set_layer(BattleLayout::INTRO_Z);
  constexpr float BEYOND = -100;  // reaches past the window, to hide the match while the screen slides in
  auto& ground = add<ColorBox>(Color(0.03f, 0.04f, 0.07f));
  ground.cover({BEYOND, 0, BEYOND, 0});
  ground.pointer = Pointer::ignore;
  _halves = {&add<IntroHalf>(you, true), &add<IntroHalf>(rival, false)};
  _blades = {&add<Blade>(), &add<Blade>()};
  _night = &add<Control>();
  _night->pointer = Pointer::ignore;
  _night->on_draw.connect([this](Canvas& canvas) {  // darkens the ground behind the footer
    constexpr float CLEAR = 0.4f;
    const Vec2 size = _night->size();
    const Color dark = Color::hex("04040d").with_alpha(0.94f), none = dark.with_alpha(0);
    const float line = size.y * CLEAR, left = size.x * 0.2f, right = size.x * 0.8f, middle = size.x / 2;
    canvas.polygon({{}, {size.x, 0}, {size.x, line}, {0, line}}, {none, none, dark, dark});
    canvas.rect({{0, line}, {size.x, size.y - line}}, dark);
    const Color gold = GOLD.with_alpha(0.9f), gone = GOLD.with_alpha(0);
    canvas.polygon({{left, line}, {middle, line}, {middle, line + 2}, {left, line + 2}}, {gone, gold, gold, gone});
    canvas.polygon({{middle, line}, {right, line}, {right, line + 2}, {middle, line + 2}}, {gold, gone, gone, gold});
  });
  _build_footer(board);
  _seal = &add<Seal>();
  listen(early);
  InputHub::set_hints(*this, {{std::string(GameInput::CONFIRM), tr("hints.skip")}});
  updates(true);
  cover();
}

void MatchIntro::_build_footer(const std::string& board) {
  _footer = &add<Column>(10.0f);
  _footer->pointer = Pointer::ignore;
  add_line(*_footer, tr("board.picker_button_s", BoardLayout::display_name(BoardLayout::get_layout(board)->id)), 38,
           UITheme::ACCENT, {.weight = 800, .align = Align::center});
  _sweep = &_footer->add<Sweep>();
  _sweep->set_minimum({576, 9.6f});
  _status = &add_line(*_footer, tr("intro.preparing"), 26, UITheme::TEXT, {.weight = 600, .align = Align::center});
  _hint = &add_line(*_footer, "", 21, UITheme::MUTED, {.align = Align::center});
  InputHub::write(*_hint, [] { return tr("intro.skip_hint", InputHub::sign(GameInput::CONFIRM)); });
  _hint->set_alpha(0);
}

void MatchIntro::_lay_out() {
  constexpr float NIGHT = 320;
  if (!in_tree() || size().x < 8 || size().y < 8) return;
  const std::array<Polygon, 2> outlines = halves(size());
  for (int i : {0, 1}) _halves[i]->place(size(), outlines[i]);
  const auto [from, to] = divide(size());
  const float height = is_wide(size()) ? 0.415f : 0.5f;  // of the seal
  const Vec2 at = is_wide(size()) ? from + (to - from) * height : size() / 2;
  const float scale = std::clamp(std::min(size().x, size().y) / 1080, 0.5f, 1.7f);
  _seal->set_pivot(_seal->size() / 2);
  _seal->set_scale({scale, scale});
  _seal->set_position(at - _seal->size() / 2);
  _place_footer();
  _night->set_rect({{0, size().y - NIGHT}, {size().x, NIGHT}});
  _slide_to(_slide);
}

// Above the bar with the key hints, which grows once the match below has set its hints.
void MatchIntro::_place_footer() {
  constexpr float FOOT = 33.6f, BAR_GAP = 8, WIDTH = 1080;
  const Vec2 needs = _footer->minimum_size(), room{std::min(0.9f * size().x, WIDTH), needs.y};
  const float foot = std::max(FOOT, InputHub::bar_room() + BAR_GAP);
  _footer->set_rect({{(size().x - room.x) / 2, size().y - foot - room.y}, room});
}

void MatchIntro::_slide_to(float share) {
  _slide = share;
  const Vec2 away = way_apart(size()) * (1 - std::clamp(share, 0.0f, 1.0f));
  for (int i : {0, 1}) {
    const Vec2 shift = i == 0 ? away * -1 : away;
    _halves[i]->display().pixels = _blades[i]->display().pixels = shift;
  }
}

// ----- Motion

void MatchIntro::entered() {
  _animated = Fx::flights_on();
  if (!Fx::motion_on() && min_seconds == MIN_SECONDS) min_seconds = STATIC_MIN_SECONDS;
  _lay_out();
  if (_animated) _animate();
}

void MatchIntro::_animate() {
  constexpr double FOOTER_AFTER = 0.8 * SLIDE_TIME, FOOTER_FADE = 0.25;
  for (IntroHalf* half : _halves) half->light(false);
  Sfx::play("whoosh");
  _slide_to(0);
  tween(*this).each(SLIDE_TIME, [this](float share) { _slide_to(share); }).curve(Curve::cubic_out).call([this] {
    _meet();
  });
  _seal->display().scale = {0, 0};
  tween(*_seal).to(POP_TIME, zoom_of(*_seal), Vec2(1, 1)).curve(Curve::back_out).delay(0.7 * SLIDE_TIME);
  for (Control* part : {static_cast<Control*>(_footer), _night}) {
    part->set_alpha(0);
    tween(*part).to(FOOTER_FADE, alpha_of(*part), 1.0f).delay(FOOTER_AFTER);
  }
}

void MatchIntro::_meet() {
  constexpr double FLASH = 0.35;
  for (IntroHalf* half : _halves) half->light(true);
  Sfx::play("slam");
  Sfx::play("turn");
  tween(*_blades[1]).each(FLASH, 1, 0, [blade = _blades[1]](float share) {
    blade->flash = share;
    blade->redraw();
  });
  const auto [from, to] = divide(size());
  ParticleLook splinters;
  splinters.amount = 160;
  splinters.released_at_once = 1;
  splinters.lifetime = 2.2;
  splinters.box = {(to - from).length() / 2, 4};
  splinters.speed_min = 30, splinters.speed_max = 420, splinters.damping = 160;
  splinters.size_min = 3, splinters.size_max = 11;
  splinters.spin_min = -4, splinters.spin_max = 4;
  splinters.gravity = {0, 60};
  splinters.color_over_life = {{0, {1, 1, 1}}, {0.3f, WARM}, {1, WARM.with_alpha(0)}};
  auto& burst = add<Particles>(splinters);
  burst.pointer = Pointer::ignore;
  burst.set_position((from + to) / 2);
  burst.set_rotation(std::atan2(to.y - from.y, to.x - from.x));
  burst.move_to(_night->index());
}

void MatchIntro::update(double dt) {
  if (is_finished) return;
  elapsed += dt;
  _sweep->time = static_cast<float>(elapsed);
  _sweep->redraw();
  _hint->set_alpha(skippable() ? 1 : 0);
  _place_footer();
  if (elapsed < min_seconds) return;
  if (_ready) return finish();
  _status->set_text(tr("intro.waiting"));
}

// ----- Its end

bool MatchIntro::skip() {
  if (!skippable()) return false;
  finish();
  return true;
}

void MatchIntro::finish() {
  if (std::exchange(is_finished, true)) return;
  InputHub::clear_hints(*this);
  Stage::get().end_double_press();
  finished.emit();
  if (!_animated) return free_later();
  tween(*this).to(FADE_TIME, alpha_of(*this), 0.0f).call([this] { free_later(); });
}

void MatchIntro::input(InputEvent& event) {
  if (!event.left_press()) return;
  event.take();
  skip();
}

// Takes these keys even when it can't be skipped, so that they mark no card of the hand below.
void MatchIntro::early_input(InputEvent& event) {
  const bool pad = event.type == InputEvent::Type::pad_button;
  const bool key = event.type == InputEvent::Type::key && !event.repeat &&
                   (event.key == Key::enter || event.key == Key::keypad_enter || event.key == Key::space ||
                    event.key == Key::escape);
  if (!event.pressed || !(pad || key)) return;
  event.take();
  skip();
}

}  // namespace qm
