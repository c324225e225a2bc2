/*
 * Darkens the stage for an aimed card and sends its figure to the target. darken puts up a Night
 * that ends by itself after a while; aim opens a hole in it around the target and sets a new end,
 * then either flies the figure along a curve into strike or lets it sink onto the target. _night
 * is the link between the two calls and may be empty, in which case aim still shows the figure.
 * Figures free themselves at the end of their tweens.
 */
#include "ui/shows/spell_scene.h"

#include <algorithm>
#include <cmath>

#include "scene/tween.h"
#include "ui/cards/card_figure.h"
#include "ui/effects/arrow_layer.h"
#include "ui/effects/arrow_ribbon.h"
#include "ui/effects/impact_art.h"
#include "ui/shows/spell_vfx.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Shared with SpellVfx::play_card, which starts its first effect after the same time, so that blow
// and effect fall together.
constexpr double BLOW = SpellVfx::FIRST;  // seconds from the aim until the target is hit

}  // namespace

// Darkness with one hole that opens
class SpellScene::Night : public Control {
 public:
  Night() {
    pointer = Pointer::ignore;
    cover();
  }
  void open_at(const Rect& target, double seconds) {
    constexpr Vec2 LEAST{125, 135};  // half of what can be seen around a slot
    _middle = to_local(target.center());
    // Half axes of the hole's ellipse. A target of 200 x 200 gives 150 x 140; below about 167 wide
    // or 193 high the least size counts.
    _reach = {std::max(LEAST.x, target.size.x * 0.75f), std::max(LEAST.y, target.size.y * 0.7f)};
    tween(*this).each(seconds, [this](float open) { _open = open, redraw(); }).curve(Curve::quad_out);
  }
  void draw(Canvas& canvas) override {
    constexpr Color DARK = Color::hex("05040e").with_alpha(0.56f);
    constexpr int PARTS = 40;
    constexpr float SOFT = 1.5f;  // where the dark is whole, in sizes of the hole
    // Until the hole opens, one plain rectangle is enough.
    if (_open <= 0) return canvas.rect({{}, size()}, DARK);
    // Width plus height is more than the diagonal, so the outermost ring lies beyond the corners
    // wherever the hole's middle is on the stage.
    const float far = size().x + size().y;
    const auto corner = [&](int i, int ring) {
      const float angle = 6.2831853f * static_cast<float>(i) / PARTS;
      const Vec2 out{std::cos(angle), std::sin(angle)};
      // Ring 0 is clear, ring 1 fully dark, ring 2 far outside. With a reach of 150 and the hole
      // open, the dark begins at 112.5 and is whole at 225; inside ring 0 nothing is drawn.
      const Vec2 at = ring == 2 ? out * far : out * _reach * (_open * (ring == 0 ? 0.75f : SOFT));
      return Vertex{_middle + at, {}, DARK.with_alpha(ring == 0 ? 0 : DARK.a)};
    };
    std::vector<Vertex> corners;
    // Two bands of 40 quads, two triangles for a quad: 480 corners. The last part uses i + 1 = 40,
    // a full turn, which closes the ring.
    for (int i = 0; i < PARTS; ++i)
      for (int ring = 0; ring < 2; ++ring)
        for (const Vertex& next : {corner(i, ring), corner(i, ring + 1), corner(i + 1, ring + 1), corner(i, ring),
                                   corner(i + 1, ring + 1), corner(i + 1, ring)})
          corners.push_back(next);
    canvas.triangles(corners);
  }

 private:
  Vec2 _middle, _reach;
  float _open = 0;
};

SpellScene::SpellScene() {
  name = NAME;
  pointer = Pointer::ignore;
  cover();
  set_layer(LAYER);
}

void SpellScene::clear() {
  tasks().stop_all();
  Node::clear();
}

void SpellScene::darken(bool own, bool from_right, double pace) {
  constexpr Vec2 LIGHT{760, 820};
  constexpr double COMES = 0.2, LONGEST = 2;
  if (!Fx::flights_on()) return;
  clear();
  auto& night = add<Night>();
  _night = night;
  // The light is a child of the night, so it needs no end of its own.
  Control& light = night.adopt(ImpactArt::radial_glow(own ? UITheme::PLAYER : UITheme::ENEMY, LIGHT));
  light.blend = Fx::ADDITIVE;
  light.set_alpha(0.5f);
  light.set_position(Vec2(from_right ? size().x : 0, size().y / 2) - LIGHT / 2);
  night.set_alpha(0);
  tween(night).to(COMES * pace, alpha_of(night), 1.0f);
  // The end if no aim follows; aim replaces it with its own.
  _end_after(LONGEST * pace, pace);
}

void SpellScene::_end_after(double seconds, double pace) {
  constexpr double GOES = 0.25;
  // Drops an end set earlier, so the latest call alone decides when the night goes.
  tasks().stop_all();
  after(seconds, [this, pace] {
    if (!_night) return;
    Control& night = *_night;
    tween(night).to(GOES * pace, alpha_of(night), 0.0f).call([&night] { night.free_later(); });
  });
}

namespace {

// The figure of a card in flight, its middle at a point of the stage
struct Flier {
  static constexpr float WIDTH = 272, FOOT = 0.34f, FADE = 0.06f;
  Control* control;
  Flier(Control& host, CardRef card, float alpha) {
    auto& figure = host.add<CardFigure>(card);
    figure.set_width(WIDTH);
    figure.cut_foot(FOOT);
    figure.fade({0, 0, 0, FADE});
    // The pivot sits at 33% of the height, (1 - 0.34) / 2, the middle of what is left above the
    // cut foot. place relies on it.
    figure.set_pivot(figure.size() * Vec2(0.5f, (1 - FOOT) / 2));
    figure.set_layer(Fx::OVER_CHROME_Z - SpellScene::LAYER);
    figure.set_alpha(alpha);
    control = &figure;
  }
  // Static, because the tweens go on placing the figure long after the temporary Flier is gone;
  // the host owns the figure.
  static void place(Control& figure, Vec2 at) { figure.set_position(at - figure.pivot()); }
};

// The figure strikes and breaks into splinters.
void strike(Control& host, Control& figure, Vec2 at, Color color, double pace) {
  constexpr double LANDS = 0.08, STAYS = 0.22, BREAKS = 0.3;
  constexpr float GROWN = 1.25f;
  constexpr Color FIRE{1, 0.62f, 0.25f};
  constexpr Vec2 LIGHT{620, 620};
  Control& light = host.adopt(ImpactArt::radial_glow(FIRE, LIGHT));
  light.blend = Fx::ADDITIVE;
  // `at` is a point of the screen, not of the host, hence no to_local here.
  light.set_screen_placed(true);
  light.set_position(at - LIGHT / 2);
  tween(light).from_to(STAYS * 3 * pace, alpha_of(light), 1.0f, 0.0f).curve(Curve::quad_in).call([&light] {
    light.free_later();
  });
  ImpactArt::splinters(host, at, color, 34, 190, 0.6 * pace);
  ImpactArt::splinters(host, at, FIRE, 26, 260, 0.9 * pace);
  ImpactArt::ring(host, at, FIRE, 40, 124, 3, 0.5 * pace);
  figure.tint = {2.4f, 2.4f, 2.4f};
  // The scale starts from 1.25, not from the smaller size in flight, and drops to 1 as the figure
  // lands. Only after the pause do the splinters fly and the figure fade.
  tween(figure)
      .from_to(LANDS * pace, scale_of(figure), {GROWN, GROWN}, {1, 1})
      .with()
      .to(2 * LANDS * pace, tint_of(figure), Color(1, 1, 1))
      .wait(STAYS * pace)
      .call([&host, at, color, pace] { ImpactArt::splinters(host, at, color, 26, 150, 0.7 * pace); })
      .to(BREAKS * pace, alpha_of(figure), 0.0f)
      .call([&figure] { figure.free_later(); });
}

}  // namespace

void SpellScene::aim(CardRef card, const Rect& from, Control& target, double pace) {
  constexpr float ABOVE = 104, SINKS = 40, IN_FLIGHT = 220 / Flier::WIDTH;
  constexpr double OPENS = 0.2, STAYS = 0.75;
  if (!Fx::flights_on()) return;
  const Rect struck = Fx::rect_of(target);
  if (_night) {
    _night->open_at(struck, OPENS * pace);
    _end_after((BLOW + STAYS) * pace, pace);
  }
  const std::string_view category = ArrowRibbon::category_of_card(card);
  const Color color = ArrowRibbon::colour_for(category);
  const Vec2 goal = to_local(struck.center()) - Vec2(0, ABOVE);
  constexpr float HELPS = 1;
  if (ArrowRibbon::style_for(category).pattern == HELPS) {
    constexpr double TIME = 0.25;
    Control& figure = *Flier(*this, card, 0).control;
    // Starts 40 above the goal and waits BLOW - TIME, so that it has sunk into place exactly at
    // the blow.
    Flier::place(figure, goal - Vec2(0, SINKS));
    figure.tint = color.lightened(0.4f).with_alpha(0);
    tween(figure)
        .wait((BLOW - TIME) * pace)
        .to(TIME * pace, position_of(figure), figure.position() + Vec2(0, SINKS))
        .curve(Curve::sine_out)
        .with()
        .to(TIME * pace, alpha_of(figure), 0.9f)
        .wait(TIME * pace)
        .to(TIME * pace, alpha_of(figure), 0.0f)
        .call([&figure] { figure.free_later(); });
    return;
  }
  const Vec2 start = to_local(from.center()), bend = ArrowRibbon::control_point(start, goal, ArrowRibbon::BEND);
  constexpr float TRAIL[] = {0.18f, 0.32f, 1};  // two shadows of it fly behind
  for (size_t i = 0; i < std::size(TRAIL); ++i) {
    const bool leads = i + 1 == std::size(TRAIL);
    Control& figure = *Flier(*this, card, TRAIL[i]).control;
    figure.set_scale({IN_FLIGHT, IN_FLIGHT});
    Flier::place(figure, start);
    // The shadows start 0.05 and 0.025 s late at pace 1 and the leading figure at once, so it
    // alone arrives on time.
    const double late = 0.025 * static_cast<double>(std::size(TRAIL) - 1 - i);
    Tween& way = tween(figure);
    way.each(BLOW * pace,
             [&figure, start, bend, goal](float t) { Flier::place(figure, ArrowLayer::bezier(start, bend, goal, t)); })
        .curve(Curve::cubic_in)
        .delay(late * pace);
    // Only the leader strikes; the shadows just vanish on arrival.
    way.call([this, &figure, leads, at = to_global(goal), color, pace] {
      if (leads)
        strike(*this, figure, at, color.lightened(0.3f), pace);
      else
        figure.free_later();
    });
  }
}

}  // namespace qm
