#include "ui/shows/cinematic_scene.h"

#include <algorithm>

#include "cardkit/card_kit.h"
#include "core/i18n.h"
#include "scene/particles.h"
#include "scene/tween.h"
#include "ui/cards/card_figure.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/card_view.h"
#include "ui/effects/impact_art.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/metal_text.h"

namespace qm {

namespace {

constexpr Color INK = Color::hex("030208");

// The card's outline, so large that only its shoulders are seen: two bars of the faction's metal and a hairline. Beyond
// it there is nothing.
class GrownFrame : public Control {
 public:
  GrownFrame(Vec2 view, Color metal) : _metal(metal) {
    set_size(view);
    set_pivot(view / 2);
  }
  void draw(Canvas& canvas) override {
    constexpr float BAR = 26, INNER = 18, GAP = 14, LINE = 3, FAR = 12;
    constexpr Color GOLD = Color::hex("f0c060");
    const Polygon window = _outline(0);
    const Vec2 middle = size() / 2;
    for (size_t i = 0; i < window.size(); ++i) {
      const Vec2 a = window[i], b = window[(i + 1) % window.size()];
      canvas.polygon({a, b, middle + (b - middle) * FAR, middle + (a - middle) * FAR}, INK);
    }
    canvas.polyline(_outline(BAR / 2), _metal.lightened(0.65f), BAR, true);
    canvas.polyline(_outline(-INNER / 2), _metal.darkened(0.72f), INNER, true);
    canvas.polyline(_outline(-INNER - GAP), GOLD, LINE, true);
  }

 private:
  // Slopes are those of a card's shoulders; the sides lie just outside the window.
  Polygon _outline(float grown) const {
    constexpr float SHOULDER = 0.14f, SLOPE = 0.4f, OUTSIDE = 60;
    const Vec2 view = size();
    const float half = view.x / 2 + OUTSIDE, top = view.y * SHOULDER - grown, tip = top - half * SLOPE;
    const float left = -OUTSIDE, right = view.x + OUTSIDE;
    return {{view.x / 2, tip},          {right, top},         {right, view.y - top},
            {view.x / 2, view.y - tip}, {left, view.y - top}, {left, top}};
  }
  const Color _metal;
};

// A line that thins out to both sides, and the stone of the card's rarity on it
class Underline : public Control {
 public:
  explicit Underline(Color stone) : _stone(stone) {}
  void draw(Canvas& canvas) override {
    constexpr Color GOLD = Color::hex("e8b45a");
    constexpr float HALF = 1.5f, STONE = 17;
    const Vec2 middle = size() / 2;
    const auto arm = [&](float end) {
      canvas.polygon({middle - Vec2(0, HALF), {end, middle.y}, middle + Vec2(0, HALF)},
                     {GOLD, GOLD.with_alpha(0), GOLD});
    };
    arm(0), arm(size().x);
    const Vec2 corners[] = {{0, -STONE}, {STONE, 0}, {0, STONE}, {-STONE, 0}};
    constexpr float LIGHT[] = {0.35f, -0.25f, -0.5f, 0.1f};
    for (int i = 0; i < 4; ++i)
      canvas.polygon({middle, middle + corners[i], middle + corners[(i + 1) % 4]},
                     LIGHT[i] > 0 ? _stone.lightened(LIGHT[i]) : _stone.darkened(-LIGHT[i]));
    canvas.polyline({middle + corners[0], middle + corners[1], middle + corners[2], middle + corners[3]}, INK, 2, true);
  }

 private:
  const Color _stone;
};

class NightBelow : public Control {
 public:
  void draw(Canvas& canvas) override {
    constexpr float FROM = 0.52f;
    const float top = size().y * FROM;
    canvas.polygon({{0, top}, {size().x, top}, {size().x, size().y}, {0, size().y}},
                   {INK.with_alpha(0), INK.with_alpha(0), INK.with_alpha(0.96f), INK.with_alpha(0.96f)});
  }
};

// What turns steel into the metal of a faction, without making it darker
Color tinted_steel(Color accent) {
  constexpr float BRIGHT = 1.25f, OF_STEEL = 0.45f;
  const float scale = BRIGHT / std::max({accent.r, accent.g, accent.b, 0.01f});
  const Color pure(accent.r * scale, accent.g * scale, accent.b * scale);
  return pure.mixed({BRIGHT, BRIGHT, BRIGHT}, OF_STEEL);
}

// Light that comes and goes
template <class T>
void flicker(Control& lit, Property<T> property, std::initializer_list<T> levels, double seconds) {
  Tween& way = tween(lit);
  for (const T& level : levels) way.to(seconds / static_cast<double>(levels.size()), property, level);
}

}  // namespace

CinematicScene::CinematicScene(CardRef card, Color accent, Vec2 view, double pace) : _view(view) {
  name = "CinematicScene";
  set_size(view);
  if (CardFigure(card, CardFigure::Layer::figure, CardFigure::Detail::great).has_art())
    _add_art(card, accent, pace);
  else
    _add_card(card, accent);
  _add_name(card, accent, pace);
}

// It covers the window several times over: whatever is plain is drawn without a shader, and the eyes alone a second
// time.
void CinematicScene::_add_art(CardRef card, Color accent, double pace) {
  constexpr double LENGTH = 1.1, GROWS = 0.12;
  constexpr float DRIFT = 14, CARD_SIZED = 0.2f;
  constexpr Rect EYES{0.2f, 0.16f, 0.6f, 0.2f};  // shares of the figure
  const auto add_layer = [card](Control& to, CardFigure::Layer layer, const Rect& place) -> CardFigure& {
    auto& art = to.add<CardFigure>(card, layer, CardFigure::Detail::great);
    art.set_rect(place);
    return art;
  };
  const auto picture = [this](float width, float top) {
    return Rect((_view.x - width) / 2, top, width, width * CardFigure::RATIO);
  };
  const float wide = std::max(_view.x * 1.0625f, _view.y * 1.1f / CardFigure::RATIO);
  auto& ground =
      add_layer(*this, CardFigure::Layer::ground, picture(wide, -0.22f * (wide * CardFigure::RATIO - _view.y)));
  ground.material = nullptr;
  const auto lit = [](float level) { return Color(level, level, level); };
  flicker(ground, tint_of(ground), {lit(1), lit(1.2f), lit(1.03f), lit(1.12f)}, LENGTH * pace);

  auto& frame = add<GrownFrame>(_view, accent);
  tween(frame).from_to(GROWS * pace, scale_of(frame), {CARD_SIZED, CARD_SIZED}, {1, 1}).curve(Curve::quad_in);

  const float width = std::min(_view.y * 1.2315f, _view.x * 1.25f);
  const Rect place = picture(width, 0.45f * _view.y - 0.39f * width);
  auto& figure = add_layer(*this, CardFigure::Layer::figure, place);
  figure.fade({0.16f, 0, 0.16f, 0});
  auto& window = add<Control>();
  window.set_rect({place.position + EYES.position * place.size, EYES.size * place.size});
  window.clip = Clip::rect;
  auto& eyes = add_layer(window, CardFigure::Layer::figure, {place.position - window.position(), place.size});
  eyes.glow_only(0.9f, EYES);
  flicker(eyes, alpha_of(eyes), {0.2f, 1.0f, 0.35f}, LENGTH * pace);
  for (Control* part : {static_cast<Control*>(&figure), &window})
    tween(*part).from_to(LENGTH * pace, shift_of(*part), {-DRIFT, 0}, {0, 0}).curve(Curve::sine_out);
  add<NightBelow>().cover();
}

void CinematicScene::_add_card(CardRef card, Color accent) {
  constexpr Color PLATE{0.04f, 0.035f, 0.11f};
  constexpr double TURNS = 42;
  constexpr float FULL_TURN = 6.2831853f;
  add<ColorBox>(PLATE).cover();
  const float side = 1.1f * std::max(_view.x, _view.y);
  Control& glow = adopt(ImpactArt::radial_glow(accent, {side, side}));
  glow.set_position((_view - Vec2(side, side)) / 2);
  glow.set_alpha(0.5f);
  Control& rays = adopt(ImpactArt::rays(_view, accent.with_alpha(0.16f)));
  rays.set_alpha(0.9f);
  tween(rays).from_to(TURNS, rotation_of(rays), 0.0f, FULL_TURN).loops();
  CardView& face = adopt(CardView::ghost_of(card));
  const float scale = std::clamp(0.62f * _view.y / CardView::SIZE.y, 1.2f, 2.4f);
  face.set_pivot(CardView::SIZE / 2);
  face.set_scale({scale, scale});
  face.set_position(_view * Vec2(0.5f, 0.46f) - CardView::SIZE / 2);
}

void CinematicScene::_add_name(CardRef card, Color accent, double pace) {
  constexpr float LETTERS = 0.152f, BASE_LINE = 0.844f, LINE = 0.904f, FALLS = 1.25f;
  auto& title = add<MetalText>(I18n::card_name(card->name), _view.y * LETTERS, MetalText::Metal::steel);
  title.fit_width(_view.x * 0.82f);
  title.set_position({(_view.x - title.size().x) / 2, _view.y * BASE_LINE - title.baseline()});
  title.set_pivot(title.size() / 2);
  title.tint = tinted_steel(accent);
  tween(title).from_to(0.14 * pace, scale_of(title), {FALLS, FALLS}, {1, 1}).delay(0.1 * pace).curve(Curve::quad_in);

  const std::string rarity = CardSkins::rarity_of(card, CardSkins::variant_for(card));
  auto& line = add<Underline>(CardKit::rarity_color(rarity));
  const Vec2 box{_view.x * 0.52f, 40};
  line.set_rect({{(_view.x - box.x) / 2, _view.y * LINE - box.y / 2}, box});
}

void CinematicScene::add_air(Control& scene, Color accent) {
  const Vec2 view = scene.size();
  auto& air = scene.add<Control>();
  air.name = AIR;
  air.cover();
  if (const MaterialRef vignette = Fx::shader("vignette")) {
    vignette->set("strength", 0.5f);
    vignette->set("inner", 0.45f);
    auto& dark = air.add<ColorBox>();
    dark.cover();
    dark.material = vignette;
  }
  ParticleLook look;
  look.amount = Fx::particle_count(20);
  look.lifetime = 2.6, look.run_ahead = 1.4;
  look.one_shot = false;
  look.box = view / 2;
  look.spread = 0.61f;
  look.gravity = {0, -10};
  look.speed_min = 8, look.speed_max = 34;
  look.size_min = 0.4f * Fx::DOT_SIZE, look.size_max = 1.2f * Fx::DOT_SIZE;
  look.color = accent.lightened(0.25f);
  look.texture = Fx::dot(), look.blend = Fx::ADDITIVE;
  air.add<Particles>(look).set_position(view / 2);
}

}  // namespace qm
