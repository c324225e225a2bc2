#include "ui/extras/intro_half.h"

#include <algorithm>
#include <cmath>

#include "cardkit/livery.h"
#include "core/i18n.h"
#include "scene/stage.h"
#include "scene/viewport.h"
#include "ui/cards/avatar_view.h"
#include "ui/cards/card_back_view.h"
#include "ui/cards/card_figure.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Vec2 EYES{0.5f, 0.33f};  // their place in a figure's picture, as shares of its size
constexpr CardFigure::Inks BLUE{Color::hex("03040f"), Color::hex("0a1c4a"), Color::hex("1a3f96"), Color::hex("3f86dc"),
                                Color::hex("b8e2ff")};
constexpr CardFigure::Inks RED{Color::hex("0a0308"), Color::hex("3d0a1c"), Color::hex("8a1a2c"), Color::hex("d8504c"),
                               Color::hex("ffd0b4")};
constexpr Color BLUE_EDGE{0.45f, 0.72f, 1}, RED_EDGE{1, 0.52f, 0.48f};

// Something drawn by a function that gets its size.
class Drawn : public Control {
 public:
  explicit Drawn(std::function<void(Canvas&, Vec2)> how) : _how(std::move(how)) { pointer = Pointer::ignore; }
  void draw(Canvas& canvas) override { _how(canvas, size()); }

 private:
  const std::function<void(Canvas&, Vec2)> _how;
};

void draw_cloth(Canvas& canvas, Color color) {
  constexpr float HALF = 150, TOP = -500, SIDE = 802, FOOT = 860, INNER = 10;
  const auto outline = [&](float in) {
    return Polygon{{-HALF + in, TOP},
                   {HALF - in, TOP},
                   {HALF - in, SIDE - in * 0.6f},
                   {0, FOOT - in},
                   {-HALF + in, SIDE - in * 0.6f}};
  };
  canvas.polygon(outline(0), color.with_alpha(0.7f));
  canvas.polyline(outline(0), Livery::CUT, 7, true);
  canvas.polyline(outline(0), Livery::GOLD, 3.5f, true);
  canvas.polyline(outline(INNER), Livery::GOLD.with_alpha(0.5f), 1.2f, true);
}

void draw_plate(Canvas& canvas, Vec2 size, Color color) {
  constexpr float TIP = 22;
  const Polygon plate{{0, size.y / 2},        {TIP, 0},     {size.x - TIP, 0}, {size.x, size.y / 2},
                      {size.x - TIP, size.y}, {TIP, size.y}};
  const Color low = color.mixed(Livery::CUT, 0.45f);
  canvas.polyline(plate, Livery::CUT, 7, true);
  canvas.polygon(plate, {color.mixed(low, 0.5f), color, color, color.mixed(low, 0.5f), low, low});
  canvas.polyline(plate, Livery::HAIRLINE, 1.8f, true);
}

// The outline's bounds in whole pixels, so that a picture of this part aligns with the window's pixels.
Rect pixels_around(const Polygon& outline) {
  const float scale = Stage::get().pixels_a_unit();
  Vec2 low = outline[0], high = low;
  for (const Vec2 point : outline) {
    low = {std::min(low.x, point.x), std::min(low.y, point.y)};
    high = {std::max(high.x, point.x), std::max(high.y, point.y)};
  }
  low = Vec2{std::floor(low.x * scale), std::floor(low.y * scale)} / scale;
  high = Vec2{std::ceil(high.x * scale), std::ceil(high.y * scale)} / scale;
  return {low, high - low};
}

std::unique_ptr<Label> heading(std::string words, float size, Color color, float outline) {
  auto label = UITheme::text_label(std::move(words), size, color, 800);
  label->set_align(Align::center, Align::center);
  label->override_number("outline_size", outline);
  label->override_color("outline_color", {0, 0, 0, 0.8f});
  label->pointer = Pointer::ignore;
  return label;
}

}  // namespace

IntroHalf::IntroHalf(const IntroPlayer& who, bool own) : _own(own) {
  name = own ? "OwnHalf" : "RivalHalf";
  cover();
  updates(true);
  pointer = Pointer::ignore;
  _scenery = std::make_unique<Control>();
  const CardFigure::Inks& inks = own ? BLUE : RED;
  _ground = &_scenery->add<CardFigure>(who.character, CardFigure::Layer::ground);
  _ground->set_inks(inks);
  _night = &_scenery->add<Drawn>([own](Canvas& canvas, Vec2 size) {
    constexpr Color NIGHT = Color::hex("03030c");
    const Color outer = NIGHT.with_alpha(0.86f), inner = NIGHT.with_alpha(0);
    const Color left = own ? outer : inner, right = own ? inner : outer;
    canvas.polygon({{}, {size.x, 0}, size, {0, size.y}}, {left, right, right, left});
  });
  auto& stand = _scenery->add<Control>();
  stand.pointer = Pointer::ignore;
  _cloth = &stand.add<Drawn>([color = inks[2]](Canvas& canvas, Vec2) { draw_cloth(canvas, color); });
  _figure = &_scenery->add<CardFigure>(who.character);
  _eyes = &_scenery->add<CardFigure>(who.character);
  const bool fades_left = own != who.twin;  // toward the edge of the window
  for (CardFigure* figure : {_figure, _eyes}) {
    figure->fade({fades_left ? 0.25f : 0, 0, fades_left ? 0 : 0.25f, 0.2f});
    if (who.twin) figure->set_scale({-1, 1});
  }
  if (who.twin) _figure->set_inks(inks, 0.85f);
  _eyes->glow_only(0.62f, {EYES - Vec2(0.13f, 0.01f), {0.26f, 0.044f}});
  _build_column(who);
}

void IntroHalf::_build_column(const IntroPlayer& who) {
  constexpr float PLATE_WIDTH = 420, PLATE_HEIGHT = 82, MOST_WIDTH = 760, NAME = 60, PAD = 80, AVATAR = 170;
  constexpr Rect BACK{{-106, 442}, {212, 310}};
  constexpr float PLATE_TOP = 148, AVATAR_TOP = 239, TAG_FOOT = 140, TAG_HEIGHT = 34;
  const float tag_size = !TouchKit::is_phone() ? 24.0f : TouchKit::is_upright_phone() ? 42.0f : 33.0f;
  const Color edge = _own ? BLUE_EDGE : RED_EDGE, enamel = (_own ? BLUE : RED)[2];
  _column = &add<Control>();
  _column->pointer = Pointer::ignore;

  auto& tag =
      _column->adopt(heading(tr(_own ? "battle.you" : "battle.rival"), tag_size, edge.mixed({1, 1, 1}, 0.55f), 6));
  tag.set_uppercase(true);
  const float high = std::max(TAG_HEIGHT, tag_size * 1.25f);
  tag.set_rect({-200, TAG_FOOT - high, 400, high});

  std::unique_ptr<Label> shown = heading(who.name.empty() ? tr("intro.player") : who.name, NAME, {1, 1, 1}, 8);
  const float needs = shown->minimum_width() + PAD, width = std::clamp(needs, PLATE_WIDTH, MOST_WIDTH);
  auto& plate = _column->add<Drawn>([enamel](Canvas& canvas, Vec2 size) { draw_plate(canvas, size, enamel); });
  plate.set_rect({{-width / 2, PLATE_TOP}, {width, PLATE_HEIGHT}});
  if (needs > width) shown->override_font_size("font_size", NAME * width / needs);
  shown->name = "ContenderName";
  plate.adopt(std::move(shown)).cover();

  auto& avatar = _column->add<AvatarView>(AVATAR);
  avatar.setup(who.worn.avatar, edge);
  avatar.set_rect({{-AVATAR / 2, AVATAR_TOP}, {AVATAR, AVATAR}});
  auto& back = _column->add<CardBackView>();
  back.setup(who.worn.card_back, true, edge);
  back.set_rect(BACK);
  _column->set_pointer_below(Pointer::ignore);
}

void IntroHalf::place(Vec2 window, const Polygon& outline) {
  constexpr float ON_PHONE = 1.28f;
  const bool wide = window.x >= window.y;
  const float unit = wide ? std::min(window.x / 1920, window.y / 1080) : window.x / 1920, side = _own ? -1 : 1;
  const Vec2 middle = window / 2;
  _outline = outline;
  _shown = pixels_around(outline);
  // In a tall window the characters stand on opposite sides and the columns between them.
  const float column_x = wide ? middle.x + side * 480 * unit : middle.x;
  const float column_top = wide ? 0 : _own ? 224 * unit : middle.y + 173 * unit;
  const Vec2 eyes = wide ? Vec2(middle.x + (_own ? -204 : 252) * unit, (_own ? 380 : 360) * unit)
                         : window * (_own ? Vec2(0.8f, 0.2f) : Vec2(0.21f, 0.687f));
  const float scale = wide ? unit : (TouchKit::is_phone() ? ON_PHONE : 1.13f) * unit;
  for (Control* each : {_column, static_cast<Control*>(_cloth->parent())}) {
    each->set_position({column_x, column_top});
    each->set_scale({scale, scale});
  }
  for (CardFigure* figure : {_figure, _eyes}) {
    figure->set_width((wide ? 870 : 1427) * unit);
    figure->set_pivot(figure->size() / 2);
    figure->set_position(eyes - figure->size() * EYES);
  }
  _ground->set_width(wide ? std::max(1180 * unit, middle.x * 1.25f) : window.x);
  const Vec2 center = wide ? Vec2(column_x, middle.y) : Vec2(middle.x, window.y * (_own ? 0.25f : 0.75f));
  _ground->set_position(center - _ground->size() / 2);
  const float night = wide ? middle.x / 2 : middle.x;
  _night->set_rect({{_own ? 0 : window.x - night, 0}, {night, window.y}});
  _bright.is_old = _dark.is_old = true;
  update(0);
}

// Renders the visible picture first and the other one in a later frame, since a match that begins has much to do at
// once. Both are rendered again when more art has loaded.
void IntroHalf::update(double dt) {
  constexpr float HARDLY = 0.1f;
  if (const int arts = _figure->has_art() + _ground->has_art(); arts != _arts)
    _arts = arts, _bright.is_old = _dark.is_old = true;
  Picture &seen = _lit ? _bright : _dark, &other = _lit ? _dark : _bright, &next = seen.is_old ? seen : other;
  if (!next.is_old || (&next == &_dark && !Fx::flights_on())) return;
  if (const TextureRef drawn = _draw_scenery(&next == &_bright ? 1 : HARDLY)) next = {drawn}, redraw();
}

TextureRef IntroHalf::_draw_scenery(float light) {
  _figure->tint = _cloth->tint = Color(light, light, light);
  _scenery->set_position(_shown.position * -1);
  return compose(*_scenery, _shown.size, _shown.size * Stage::get().pixels_a_unit(), false, true);
}

void IntroHalf::light(bool on) {
  _lit = on;
  redraw();
}

void IntroHalf::draw(Canvas& canvas) {
  std::vector<Vec2> uvs;
  for (const Vec2 point : _outline) uvs.push_back((point - _shown.position) / _shown.size);
  if (const TextureRef& picture = (_lit ? _bright : _dark).drawn) canvas.polygon(_outline, uvs, picture);
}

}  // namespace qm
