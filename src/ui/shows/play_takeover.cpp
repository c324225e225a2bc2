/*
 * Builds a short full-screen show on top of the host and lets it take itself away. `play` replaces
 * a running show, then stacks the layers in the order in which they are drawn: dark ground, light,
 * then either the figure with its metal name or the whole card with plain words. The helpers add
 * their controls to the overlay and start the tweens at once, so nothing has to step the show from
 * outside. The overlay's own tween fades and frees it at the end. Times are in seconds and are
 * multiplied by `pace`.
 */
#include "ui/shows/play_takeover.h"

#include <algorithm>
#include <cmath>

#include "core/i18n.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/cards/card_figure.h"
#include "ui/cards/card_view.h"
#include "ui/cards/mastery_crest_fx.h"
#include "ui/cards/scene_dress.h"
#include "ui/effects/impact_art.h"
#include "ui/effects/impact_fx.h"
#include "ui/shows/edge_cards.h"
#include "ui/toolkit/display_name.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/metal_text.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/sfx.h"

namespace qm {

namespace {

struct FactionLight {
  std::string_view faction;
  int spokes;
  float second_beam;  // degrees
};
constexpr FactionLight LIGHTS[] = {{"empire", 12, -24},     {"forge", 16, 20},    {"wild", 10, 40}, {"veil", 14, -46},
                                   {"primordials", 18, 72}, {"corsairs", 12, 18}, {"", 14, 18}};
const FactionLight& light_of(CardRef card) {
  // The search leaves out the last entry, whose faction is empty. A card of no listed faction gets
  // that one, so it must stay last.
  return *std::find_if(std::begin(LIGHTS), std::end(LIGHTS) - 1,
                       [&](const FactionLight& light) { return light.faction == text_of(card->faction); });
}

// How a control springs into view. Scales are absolute, and `rest` is the one it keeps; times are
// before `pace`.
struct Pop {
  float start, peak, rest;
  double delay, rise, settle;
};
constexpr Pop CARD_POP{0.72f, 1.08f, PlayTakeover::CARD_SCALE, 0, 0.11, 0.09},
    NAME_POP{0.55f, 1.08f, 1, 0.03, 0.1, 0.09}, ATTACK_POP{0.35f, 1.18f, 1, 0.07, 0.09, 0.07},
    HEALTH_POP{0.35f, 1.18f, 1, 0.09, 0.09, 0.07};

void pop(Control& shown, const Pop& how, double pace) {
  // The control itself gets the scale it keeps, and the display scale multiplies that. So start
  // and peak are divided by `rest`, and the animation ends at a plain 1.
  const auto of_rest = [&how](float scale) { return Vec2(scale, scale) / how.rest; };
  shown.set_scale({how.rest, how.rest});
  shown.display().scale = of_rest(how.start);
  shown.set_alpha(0);
  // The steps run in turn and have to fit into HOLD. The latest to settle, HEALTH_POP, takes 0.09
  // + 0.054 + 0.09 + 0.07 = 0.304 of the 0.34 seconds.
  tween(shown)
      .wait(how.delay * pace)
      .to(std::max(how.rise * 0.6, 0.02) * pace, alpha_of(shown), 1.0f)
      .to(how.rise * pace, zoom_of(shown), of_rest(how.peak))
      .curve(Curve::back_out)
      .to(how.settle * pace, zoom_of(shown), Vec2(1, 1))
      .curve(Curve::sine_out);
}

void add_rays(Control& overlay, Color accent, int spokes, double pace) {
  Control& rays = overlay.adopt(ImpactArt::rays(overlay.size(), accent.with_alpha(0.2f), spokes));
  rays.set_alpha(0);
  tween(rays)
      .to(0.07 * pace, alpha_of(rays), 1.0f)
      .with()
      .to(0.5 * pace, rotation_of(rays), 0.26f)
      .curve(Curve::quad_out);
}

void add_beam(Control& overlay, float length, Color color, float degrees, float thickness, double start, double stays,
              double fades, double pace) {
  Control& beam = overlay.adopt(ImpactArt::beam(overlay.size() / 2, length, color, degrees, thickness));
  beam.set_alpha(0);
  tween(beam)
      .wait(start * pace)
      .to(0.04 * pace, alpha_of(beam), 1.0f)
      .wait(stays * pace)
      .to(fades * pace, alpha_of(beam), 0.0f);
}

void add_light(Control& overlay, CardRef card, Color accent, const TakeoverOverride& instead, double pace) {
  const Vec2 center = overlay.size() / 2;
  if (instead.draw) return instead.draw(overlay, center, accent, pace);
  const std::string& effect = instead.effect;
  // Text that names no known effect counts as the full light, and so does an empty one.
  const bool full = effect != "rays" && effect != "beams" && effect != "burst" && effect != "none";
  const FactionLight& light = light_of(card);
  const float diagonal = overlay.size().length();
  if (full || effect == "rays") add_rays(overlay, accent, light.spokes, pace);
  if (full || effect == "beams") {
    // The second beam starts 0.02 later but stays and fades for less time, so both are gone at
    // 0.26.
    add_beam(overlay, 1.2f * diagonal, accent.lightened(0.35f).with_alpha(0.85f), -24, 30, 0.03, 0.05, 0.14, pace);
    add_beam(overlay, 1.05f * diagonal, accent.lightened(0.55f).with_alpha(0.5f), light.second_beam, 14, 0.05, 0.04,
             0.13, pace);
  }
  if (full || effect == "burst") overlay.adopt(ImpactArt::burst(center, accent.lightened(0.2f), 30));
}

Rect add_card(Control& overlay, CardRef card, double pace) {
  const Vec2 view = overlay.size(), size = CardView::SIZE;
  const Vec2 middle{view.x / 2, view.y * 0.44f};
  auto& holder = overlay.add<Control>();
  holder.name = "CardHolder";
  holder.set_size(size);
  holder.set_pivot(size / 2);
  holder.set_position(middle - size / 2);
  holder.adopt(CardView::ghost_of(card));
  Pop how = CARD_POP;
  for (float* scale : {&how.start, &how.peak, &how.rest}) *scale *= EdgeCards::zoom();
  pop(holder, how, pace);
  // The rectangle at rest, not the present one, since the pop has only begun. `add_numbers` lines
  // up with it.
  const Vec2 shown = size * how.rest;
  return {middle - shown / 2, shown};
}

void add_words(Control& overlay, std::string_view name, std::string text, float size, Color color, const Rect& place,
               const Pop& how, double pace) {
  Label& label = overlay.adopt(DisplayName::make(std::move(text), size, color));
  label.name = name;
  label.set_align(Align::center, Align::center);
  label.set_rect(place);
  label.set_pivot(place.size / 2);
  pop(label, how, pace);
}

// `down` is the share of the face's height at which the middle of the numbers lies: 0 is the upper
// edge, 1 the lower.
void add_numbers(Control& overlay, CardRef card, const Rect& face, float down, double pace) {
  constexpr float WIDTH = 130, INSIDE = 18;
  if (!card->is_unit()) return;
  // The limits hold before the zoom: a height of 720 gives 54, and one of 1080 gives 64 instead of
  // 81. In a zoomed window the result can exceed 64.
  const float size = std::floor(std::clamp(overlay.size().y * 0.075f, 28.0f, 64.0f) * EdgeCards::zoom());
  const Vec2 box{WIDTH, size * 1.5f};
  const float y = face.top() + face.size.y * down - box.y / 2;
  // Each number is centered 18 inside the face's edge: with the left edge at 100, its box runs
  // from 53 to 183.
  add_words(overlay, "Attack", std::to_string(card->attack), size, UITheme::ACCENT,
            {{face.left() + INSIDE - WIDTH / 2, y}, box}, ATTACK_POP, pace);
  add_words(overlay, "Health", std::to_string(card->health), size, UITheme::ENEMY,
            {{face.right() - INSIDE - WIDTH / 2, y}, box}, HEALTH_POP, pace);
}

// The figure alone: it rushes at the player out of the light behind it, and two shadows of it follow.
void add_figure(Control& overlay, CardRef card, double pace) {
  constexpr float HIGH = 1.06f, TOP = 0.02f, FROM = 0.8f, PEAK = 1.07f, SHADOWS[] = {0.22f, 0.4f, 1};
  constexpr double LATE = 0.022;
  const Vec2 view = overlay.size();
  const float width = std::min(HIGH * view.y / CardFigure::RATIO, 0.94f * view.x);
  const Rect place{{(view.x - width) / 2, TOP * view.y}, {width, width * CardFigure::RATIO}};
  // The shadows are added first and so lie below the leading figure, which is the last.
  for (size_t i = 0; i < std::size(SHADOWS); ++i) {
    auto& figure = overlay.add<CardFigure>(card, CardFigure::Layer::figure, CardFigure::Detail::great);
    figure.set_width(width);
    figure.set_position(place.position);
    figure.set_pivot(place.size * Vec2(0.5f, 0.4f));
    figure.fade({0.14f, 0, 0.14f, 0.3f});
    const bool leads = i + 1 == std::size(SHADOWS);
    // Gives 0.044, 0.022 and 0, so the faintest shadow trails the most.
    const double late = LATE * static_cast<double>(std::size(SHADOWS) - 1 - i);
    figure.display().scale = {FROM, FROM};
    figure.set_alpha(0);
    Tween& acts = tween(figure);
    acts.wait(late * pace).to(0.05 * pace, alpha_of(figure), SHADOWS[i]);
    acts.with().to(0.1 * pace, zoom_of(figure), Vec2(PEAK, PEAK)).curve(Curve::cubic_out);
    // The leader settles at its true size. The shadows stay at 1.07 and fade out instead.
    if (leads)
      acts.to(0.12 * pace, zoom_of(figure), Vec2(1, 1)).curve(Curve::sine_out);
    else
      acts.to(0.12 * pace, alpha_of(figure), 0.0f);
  }
}

// Night below, the name in metal on it, and the unit's numbers at both ends of its line
void add_metal_name(Control& overlay, CardRef card, const std::string& instead, double pace) {
  constexpr float FALLS = 1.25f, LINE = 0.904f, APART = 0.6f;
  const Vec2 view = overlay.size();
  Control& night = overlay.adopt(SceneDress::night());
  night.set_alpha(0);
  tween(night).to(0.08 * pace, alpha_of(night), 1.0f);
  auto& letters = overlay.add<Control>();
  letters.name = "Name";
  letters.cover();
  MetalText& title = SceneDress::add_name(letters, card, view, instead);
  letters.set_alpha(0);
  tween(letters).wait(0.04 * pace).to(0.05 * pace, alpha_of(letters), 1.0f);
  tween(title).from_to(0.12 * pace, scale_of(title), {FALLS, FALLS}, {1, 1}).delay(0.04 * pace).curve(Curve::quad_in);
  // In wide windows the height sets the limit, so that the numbers stay near the name: 907 at 1920
  // by 1080, not 1152.
  const float width = APART * std::min(view.x, 1.4f * view.y);
  // The height of 100 cancels out: with `down` at 1 the numbers are centered on the line at 0.904
  // of the window's height.
  add_numbers(overlay, card, {{(view.x - width) / 2, LINE * view.y - 100}, {width, 100}}, 1, pace);
}

void add_name(Control& overlay, CardRef card, const std::string& instead, Color accent, double pace) {
  const Vec2 view = overlay.size();
  const std::string title = instead.empty() ? I18n::card_name(card->name) : instead;
  // A height of 1080 asks for 112 and one of 720 for 90. The next line then fits the title into
  // 84% of the width.
  const int wished = static_cast<int>(std::clamp(view.y * 0.125f, 44.0f, 112.0f));
  const auto size = static_cast<float>(DisplayName::fit_size(title, view.x * 0.84f, wished));
  add_words(overlay, "Name", title, size, Color(1, 1, 1).mixed(accent.lightened(0.35f), 0.35f),
            {0, view.y * 0.665f, view.x, size * 1.5f}, NAME_POP, pace);
}

}  // namespace

bool PlayTakeover::shows(const Control& host) { return host.mark<Ref<Control>>(MARK).alive(); }

void PlayTakeover::dismiss(Control& host) {
  const auto running = host.mark<Ref<Control>>(MARK);
  host.remove_mark(MARK);
  if (running) running->free_later();
}

Control* PlayTakeover::play(Control& host, CardRef card, double wished_pace, const TakeoverOverride& instead) {
  constexpr float DIMMED = 0.42f, DARK = 0.8f, ON_CARD = 0.86f;  // the last: where a card has its numbers
  if (!host.in_tree() || card->empty() || !Fx::flights_on()) return nullptr;
  dismiss(host);
  const double pace = std::max(wished_pace, 0.01);
  const Color accent = Color::parse(instead.color).value_or(SceneDress::accent_of(card));

  auto& overlay = host.add<Control>();
  overlay.name = NAME;
  overlay.set_screen_placed(true);
  overlay.set_rect({{}, Stage::get().size()});
  // One layer below CinematicStage, which therefore covers a takeover that runs at the same time.
  overlay.set_layer(Fx::OVER_CHROME_Z + 4);
  overlay.join_group(MasteryCrestFx::CINEMATIC_GROUP);
  host.set_mark(MARK, Ref<Control>(overlay));
  Sfx::play_moment("takeover");

  auto& dim = overlay.add<ColorBox>(Palette::INK);
  dim.cover();
  dim.set_alpha(0);
  // Asked of a temporary figure that is never shown. The answer picks the darkness as well as the
  // layout below.
  const bool has_figure = CardFigure(card).has_art();
  tween(dim).to(0.08 * pace, alpha_of(dim), has_figure ? DARK : DIMMED);
  add_light(overlay, card, accent, instead, pace);
  if (has_figure) {
    add_figure(overlay, card, pace);
    add_metal_name(overlay, card, instead.name, pace);
  } else {
    const Rect face = add_card(overlay, card, pace);
    add_name(overlay, card, instead.name, accent, pace);
    add_numbers(overlay, card, face, ON_CARD, pace);
  }
  overlay.set_pointer_below(Pointer::ignore);
  tween(overlay).wait(HOLD * pace).to(FADE * pace, alpha_of(overlay), 0.0f).call([&host, &overlay] {
    // The mark goes only while it still refers to this overlay; that of a later takeover must
    // stay.
    if (host.mark<Ref<Control>>(MARK).get() == &overlay) host.remove_mark(MARK);
    overlay.free_later();
  });
  return &overlay;
}

}  // namespace qm
