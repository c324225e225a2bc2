/*
 * Plays short effects over a target by adding particles, rings and drawn pieces to a host control.
 * play looks up the effect's name in a table of kinds and shows that row's sparks, its extra
 * drawing if it has one, and its rings. play_card calls play once for each different effect of a
 * card, spaced in time, while projectile and plug go without the table. A Place carries host,
 * target rectangle, color and pace through the helpers, which multiply their times by that pace.
 * The pieces free themselves, so nobody keeps hold of them.
 */
#include "ui/shows/spell_vfx.h"

#include <algorithm>
#include <cmath>

#include "base/random.h"
#include "base/text.h"
#include "core/texts/text_colors.h"
#include "scene/particles.h"
#include "scene/tween.h"
#include "ui/board/slot_view.h"
#include "ui/cards/card_frame.h"
#include "ui/effects/impact_art.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float TURN = 6.2831853f;
// Keeps fades and rings from getting no time at all when the pace is tiny.
constexpr double LEAST_TIME = 0.05;

// Where an effect plays
struct Place {
  // Delayed calls keep copies of a Place, and those still refer to this one host; they run as the
  // host's own timers.
  Control& host;
  Rect rect;  // on the stage
  Color color;
  double pace;
  Vec2 at(Vec2 offset) const { return rect.center() + offset; }
};

// ----- Sparks and rings

constexpr Vec2 UP{0, -1}, DOWN{0, 1}, RIGHT{1, 0};

// The table below fills these fields by position, so a new order here would silently change what
// its numbers mean. `own` stays last because most rows leave it out.
struct Sparks {
  Vec2 offset;
  Color color;
  int count;
  double lifetime;
  float slowest, fastest;
  Vec2 gravity, direction;
  float spread;  // degrees to each side
  float smallest, largest;
  float own = 0;  // share of the effect's own color
};

// Filled by position too. `delay` is not read by show; play waits for it before calling show.
struct Ring {
  Color color;
  float from, to, width;
  double seconds;
  bool filled = false;
  double delay = 0;
  bool own = false;  // in the effect's own color
};

void emit(const Place& place, const Sparks& sparks) {
  constexpr float DRAWN = 1.6f;  // the dot is soft: it looks smaller than it is
  ParticleLook look;
  look.amount = Fx::particle_count(sparks.count);
  look.lifetime = std::max(sparks.lifetime * place.pace, 0.1);
  look.released_at_once = 0.9f;
  look.direction = sparks.direction.angle();
  // From degrees to radians: 180 becomes half a turn to each side, which is every direction.
  look.spread = sparks.spread * TURN / 360;
  look.speed_min = sparks.slowest, look.speed_max = sparks.fastest;
  look.gravity = sparks.gravity;
  look.size_min = sparks.smallest * DRAWN, look.size_max = sparks.largest * DRAWN;
  // A share of 0 keeps the listed color, 1 takes the effect's, and 0.3 mixes in a little of it.
  look.color = sparks.color.mixed(place.color, sparks.own);
  // Full strength at birth, transparent at the end of life, so that no dot vanishes abruptly.
  look.color_over_life = {{0, {1, 1, 1}}, {1, {1, 1, 1, 0}}};
  look.texture = Fx::dot(), look.blend = Fx::ADDITIVE;
  auto& emitter = place.host.add<Particles>(look);
  emitter.pointer = Pointer::ignore;
  emitter.set_position(place.host.to_local(place.at(sparks.offset)));
  emitter.set_layer(Fx::OVER_CHROME_Z);
  emitter.free_when_done = true;
}

void show(const Place& place, const Ring& ring) {
  ImpactArt::ring(place.host, place.rect.center(), ring.own ? place.color : ring.color, ring.from, ring.to, ring.width,
                  std::max(ring.seconds * place.pace, LEAST_TIME), ring.filled);
}

// ----- Drawn pieces. Each is a control at its point; its drawing never changes.

Control& piece(const Place& place, Vec2 at, std::function<void(Canvas&)> drawing) {
  auto& made = place.host.add<Control>();
  made.pointer = Pointer::ignore;
  made.set_position(place.host.to_local(at));
  made.set_layer(Fx::OVER_CHROME_Z);
  // The drawing runs long after the caller has returned, so it must capture by value. Its origin
  // is the point `at`.
  made.on_draw.connect(std::move(drawing));
  return made;
}

// Expects times already multiplied by the pace. It also frees the control, so callers must not do
// that again.
Tween& fade(Control& shown, double seconds, double delay = 0) {
  return tween(shown).to(std::max(seconds, LEAST_TIME), alpha_of(shown), 0.0f).delay(delay).call([&shown] {
    shown.free_later();
  });
}

void bolt(const Place& place, Vec2 from, Vec2 to, Color color, double seconds) {
  constexpr int PARTS = 6;
  constexpr double ASTRAY = 16;
  // The shape is rolled once and captured as points; rolling it while drawing would make the bolt
  // jump with every redraw.
  Rng rng = Rng::random();
  Polygon points;
  for (int i = 0; i <= PARTS; ++i) {
    // Seven points, of which the five inner ones move up to 16 to the side. The ends stay exact,
    // so the bolt still meets its target.
    const bool end = i == 0 || i == PARTS;
    const auto aside = end ? 0.0f : static_cast<float>(rng.real(-ASTRAY, ASTRAY));
    points.push_back(from.lerp(to, static_cast<float>(i) / PARTS) + Vec2(aside, 0));
  }
  fade(piece(place, place.at({}), [=](Canvas& canvas) { canvas.polyline(points, color, 5, false, true); }),
       seconds * place.pace);
}

enum class Sign { plus, star };

void draw_sign(Canvas& canvas, Sign sign, Color color) {
  if (sign == Sign::plus) {
    canvas.line({-9, 0}, {9, 0}, color, 5);
    canvas.line({0, -9}, {0, 9}, color, 5);
    return;
  }
  Polygon star;
  // Ten corners 36 degrees apart, in turn 12 and 5 from the middle, make a star of five points
  // with one pointing up.
  for (int i = 0; i < 10; ++i)
    star.push_back(UP.rotated(TURN * static_cast<float>(i) / 10) * (i % 2 == 0 ? 12.0f : 5.0f));
  canvas.polygon(star, color);
}

void sign(const Place& place, Sign which, Vec2 offset, Color color, double seconds, float rise) {
  Control& glyph = piece(place, place.at(offset), [=](Canvas& canvas) { draw_sign(canvas, which, color); });
  const double time = seconds * place.pace;
  glyph.set_scale({0.3f, 0.3f});
  // Three tweens run side by side. A sign of 0.9 s grows until 0.18, rises all the time and fades
  // from 0.54 to 0.9.
  tween(glyph).to(0.2 * time, scale_of(glyph), Vec2(1, 1)).curve(Curve::back_out);
  tween(glyph).to(time, position_of(glyph), glyph.position() + UP * rise).curve(Curve::sine_out);
  fade(glyph, 0.4 * time, 0.6 * time);
}

void cracks(const Place& place, Color color, double seconds) {
  constexpr int LINES = 6, STEPS = 4;
  constexpr float STEP = 20;
  Rng rng = Rng::random();
  const auto astray = [&rng](double most) { return static_cast<float>(rng.real(-most, most)); };
  for (int i = 0; i < LINES; ++i) {
    // The lines are 60 degrees apart, and each may turn by up to a fifth of that, 12 degrees, so
    // neighbors never swap places at the root.
    const float angle = TURN * (static_cast<float>(i) + astray(0.2)) / LINES;
    // Begins with one point, the middle, since the loop builds on line.back().
    Polygon line{{}};
    for (int step = 0; step < STEPS; ++step) {
      const float across = astray(0.5), down = astray(0.5);
      line.push_back(line.back() + Vec2(std::cos(angle + across), std::sin(angle + down)) * STEP);
    }
    const double time = seconds * place.pace;
    // The delay comes on top of the fade: with 0.7 s the cracks stand for 0.21 s and are gone
    // after 0.91 s.
    fade(piece(place, place.at({}), [=](Canvas& canvas) { canvas.polyline(line, color, 3); }), time, 0.3 * time);
  }
}

void chains(const Place& place, Color color, double seconds) {
  const Vec2 size = place.rect.size;
  const double time = seconds * place.pace;
  Control& frame = piece(place, place.at({}), [=](Canvas& canvas) {
    Polygon outline = CardFrame::pentagon(size);
    // Moves the outline's middle to the origin, so that the frame shrinks around the center of the
    // target.
    for (Vec2& corner : outline) corner = corner - size / 2;
    canvas.polyline(outline, color, 6, true);
  });
  frame.set_scale({1.6f, 1.6f});
  frame.set_alpha(0);
  tween(frame).to(0.3 * time, scale_of(frame), Vec2(0.96f, 0.96f)).curve(Curve::back_out);
  // The shares 0.2, 0.5 and 0.3 add up to the whole time. This chain frees the frame itself, so
  // fade isn't used.
  tween(frame)
      .to(0.2 * time, alpha_of(frame), 1.0f)
      .wait(0.5 * time)
      .to(0.3 * time, alpha_of(frame), 0.0f)
      .call([&frame] { frame.free_later(); });
}

void wave(const Place& place, Vec2 offset, Color color, double seconds) {
  constexpr int POINTS = 12;
  constexpr float LENGTH = 60, HEIGHT = 10, WAY = 150;
  const double time = seconds * place.pace;
  Control& shown = piece(place, place.at(offset), [=](Canvas& canvas) {
    Polygon line;
    for (int i = 0; i < POINTS; ++i) {
      // Divided by 11, not 12, so that the last point reaches t = 1 and the line shows one full
      // period.
      const float t = static_cast<float>(i) / (POINTS - 1);
      line.push_back({LENGTH * t, HEIGHT * std::sin(TURN * t)});
    }
    canvas.polyline(line, color, 6);
  });
  tween(shown).to(time, position_of(shown), shown.position() + RIGHT * WAY).curve(Curve::quad_out);
  fade(shown, time);
}

void pillar(const Place& place, Color color, double seconds) {
  constexpr Rect BOX{-35, -200, 70, 260};
  const double time = seconds * place.pace;
  Control& light = piece(place, place.at({}), [=](Canvas& canvas) { canvas.rect(BOX, color.with_alpha(0.55f)); });
  // The pivot is at the lower edge, -200 + 260 = 60 below the target's middle, so the light shoots
  // upward from there.
  light.set_pivot({0, BOX.bottom()});
  light.set_scale({0.2f, 0});
  tween(light).to(0.3 * time, scale_of(light), Vec2(1, 1)).curve(Curve::back_out);
  // Starts when the growth ends, at 0.3 of the time, and is over at 0.9.
  fade(light, 0.6 * time, 0.3 * time);
}

void later(const Place& place, double seconds, std::function<void(const Place&)> what) {
  // Without a delay the effect starts within this very call instead of waiting for a timer.
  if (seconds <= 0) return what(place);
  place.host.after(seconds * place.pace, [place, what = std::move(what)] { what(place); });
}

// ----- What each kind shows

void show_heal(const Place& place) {
  constexpr Color GREEN{0.5f, 1, 0.6f};
  for (int i = 0; i < 4; ++i) {
    const auto n = static_cast<float>(i);
    // Four signs at -45, -15, 15 and 45; those further right rise higher, from 90 up to 135.
    sign(place, Sign::plus, {-45 + 30 * n, 30}, GREEN, 0.9, 90 + 15 * n);
  }
}

void show_stun(const Place& place) {
  constexpr Color YELLOW{1, 0.95f, 0.4f}, PALE{1, 1, 0.7f};
  bolt(place, {-10, -150}, {4, 0}, YELLOW, 0.35);
  later(place, 0.1, [=](const Place& there) { bolt(there, {30, -140}, {-8, 10}, PALE, 0.3); });
  for (int i = 0; i < 3; ++i) {
    const float angle = TURN * static_cast<float>(i) / 3;
    // An ellipse half as high as wide, 40 above the middle, makes the stars look like a circle
    // seen at a slant.
    sign(place, Sign::star, {48 * std::cos(angle), 24 * std::sin(angle) - 40}, YELLOW, 1.1, 0);
  }
}

void show_push(const Place& place) {
  constexpr Color BLUE{0.45f, 0.75f, 1};
  // Waves at heights -34, 0 and 34, started 0, 0.1 and 0.2 s after the call at pace 1.
  for (int i = 0; i < 3; ++i)
    later(place, 0.1 * i, [=](const Place& there) { wave(there, {-70, 34 * static_cast<float>(i - 1)}, BLUE, 0.55); });
}

void show_cleanse(const Place& place) {
  for (const float x : {-40.0f, 0.0f, 40.0f}) sign(place, Sign::star, {x, -20}, {0.85f, 1, 1}, 0.9, 30);
}

// A row may leave out any part: no sparks, no rings or no extra drawing just shows less.
struct Kind {
  std::vector<std::string_view> names;
  std::vector<Sparks> sparks;
  std::vector<Ring> rings;
  void (*more)(const Place&) = nullptr;
};

// clang-format off
const std::vector<Kind>& kinds() {
  // Built at the first call and kept, so references to its rows stay valid. The last row has no
  // names and must stay last, as it stands for unknown kinds.
  static const std::vector<Kind> KINDS = {
      {{"damage", "burn", "damage_enemy_base", "damage_lane"},
       {{{0, 0}, {1, 0.55f, 0.15f}, 30, 0.8, 70, 170, {0, -140}, UP, 38, 4, 9},
        {{0, 0}, {1, 0.9f, 0.4f}, 14, 0.6, 40, 110, {0, -90}, UP, 25, 3, 6}},
       {{{1, 0.45f, 0.15f}, 8, 78, 6, 0.45}}},
      {{"shield"},
       {{{0, 0}, {0.7f, 0.9f, 1}, 14, 0.7, 40, 90, {}, UP, 180, 3, 5}},
       {{{0.4f, 0.7f, 1}, 14, 88, 5, 0.55, true}, {{0.7f, 0.9f, 1}, 14, 100, 3, 0.5, false, 0.18}}},
      {{"buff_health", "heal"},
       {{{0, 30}, {0.4f, 0.95f, 0.5f}, 24, 1, 40, 110, {0, -50}, UP, 30, 3, 6}},
       {{{0.4f, 0.95f, 0.5f}, 10, 70, 4, 0.5}}, show_heal},
      {{"buff_attack"},
       {{{0, 40}, {1, 0.8f, 0.3f}, 24, 0.7, 120, 240, {}, UP, 12, 3, 6}},
       {{{1, 0.75f, 0.25f}, 10, 70, 5, 0.4}}},
      {{"debuff_attack"},
       {{{0, -60}, {0.7f, 0.3f, 1}, 26, 0.8, 60, 150, {0, 260}, DOWN, 20, 3, 7, 0.3f}},
       {{{0.7f, 0.35f, 1}, 90, 10, 5, 0.55}}},
      {{"stun"}, {}, {{{1, 0.95f, 0.4f}, 8, 64, 4, 0.4}}, show_stun},
      {{"poison"}, {{{0, 40}, {0.5f, 0.9f, 0.3f}, 18, 1.1, 20, 60, {0, -40}, UP, 40, 5, 10}}, {}},
      {{"silence"},
       {{{0, 0}, {0.75f, 0.77f, 0.85f}, 14, 1, 10, 40, {}, UP, 180, 6, 12}},
       {{{0.7f, 0.72f, 0.8f}, 10, 70, 6, 0.7, true}, {{0.7f, 0.72f, 0.8f}, 10, 84, 6, 0.7, false, 0.15},
        {{0.7f, 0.72f, 0.8f}, 10, 98, 6, 0.7, false, 0.3}}},
      {{"vulnerable"}, {}, {{{1, 0.3f, 0.3f}, 80, 14, 4, 0.5}},
       [](const Place& place) { cracks(place, {1, 0.3f, 0.3f}, 0.7); }},
      {{"immobilize"}, {}, {{{0.78f, 0.7f, 0.55f}, 12, 70, 5, 0.4}},
       [](const Place& place) { chains(place, {0.78f, 0.7f, 0.55f}, 0.8); }},
      {{"push"}, {{{0, 0}, {0.6f, 0.85f, 1}, 16, 0.6, 80, 180, {}, RIGHT, 30, 3, 6}}, {}, show_push},
      {{"revive"},
       {{{0, 50}, {0.8f, 0.55f, 1}, 26, 1.1, 40, 130, {0, -60}, UP, 25, 3, 7}},
       {{{0.75f, 0.45f, 1}, 100, 12, 5, 0.7}},
       [](const Place& place) { pillar(place, {0.75f, 0.45f, 1}, 1); }},
      {{"cleanse"},
       {{{0, -60}, {0.8f, 1, 1}, 24, 0.9, 40, 120, {0, 40}, DOWN, 60, 3, 6}},
       {{{0.7f, 0.95f, 1}, 10, 80, 4, 0.5}}, show_cleanse},
      // Any other kind
      {{}, {{{0, 0}, {}, 14, 0.6, 60, 140, {}, UP, 180, 3, 6, 1}}, {{{}, 10, 70, 5, 0.45, false, 0, true}}},
  };
  return KINDS;
}
// clang-format on

const Kind& kind_named(std::string_view name) {
  // The search leaves out the last row. If no name matches, find_if returns the end it was given,
  // which is that very row, so the result can always be dereferenced.
  return *std::find_if(kinds().begin(), kinds().end() - 1,
                       [&](const Kind& kind) { return contains(kind.names, name); });
}

}  // namespace

void SpellVfx::play(Control& host, std::string_view name, Control& target, Color color, double pace) {
  if (!host.in_tree() || !Fx::tweens_on()) return;
  // Only slots can glow. The glow's color comes from the effect's category, not from `color`.
  if (auto* slot = dynamic_cast<SlotView*>(&target))
    slot->glow_pulse(TextColors::color(TextColors::category_of_effect(name)), 1.9f,
                     (name == "shield" ? 1 : 0.7) * pace);
  const Place place{host, Fx::rect_of(target), color, pace};
  const Kind& kind = kind_named(name);
  for (const Sparks& sparks : kind.sparks) emit(place, sparks);
  if (kind.more) kind.more(place);
  // Captures a copy of the ring. A shield shows its first ring at once and the second 0.18 s later
  // at pace 1.
  for (const Ring& ring : kind.rings) later(place, ring.delay, [ring](const Place& there) { show(there, ring); });
}

void SpellVfx::play_card(Control& host, CardRef card, Control& target, double pace) {
  // Seen only in kinds that use the effect's own color: partly in debuff_attack, fully in the row
  // for unknown kinds.
  const Color color = UITheme::faction_color(text_of(card->faction));
  std::vector<std::string_view> shown;
  for (AbilityRef ability : card->abilities) {
    const std::string_view kind = text_of(ability->effect);
    if (contains(shown, kind)) continue;
    // Counts the kinds shown so far, not the abilities: damage, damage, stun gives damage at FIRST
    // and stun at FIRST + NEXT. The target is held by a Ref because it may be gone by then.
    host.after((FIRST + NEXT * static_cast<double>(shown.size())) * pace,
               [&host, kind, at = Ref<Control>(target), color, pace] {
                 if (at) play(host, kind, *at, color, pace);
               });
    shown.push_back(kind);
  }
}

void SpellVfx::projectile(Control& host, Vec2 from, Vec2 to, Color color, double pace) {
  if (!host.in_tree() || !Fx::flights_on()) return;
  // piece doesn't read the rectangle, so an empty one will do.
  Control& orb = piece({host, {}, color, pace}, from, [color](Canvas& canvas) {
    canvas.disc({}, 30, color.with_alpha(0.18f));
    canvas.disc({}, 20, color.with_alpha(0.45f));
    canvas.disc({}, 11, {1, 1, 1, 0.95f});
  });
  orb.set_screen_placed(true);
  // Replaces the local position set by piece, since both ends of the path are points of the
  // screen.
  orb.set_position(from);
  tween(orb).to(ORB_TIME * pace, position_of(orb), to).curve(Curve::cubic_in).call([&orb] { orb.free_later(); });
}

void SpellVfx::plug(Control& host, Control& target, Color color, double pace) {
  if (!host.in_tree() || !Fx::tweens_on()) return;
  if (auto* slot = dynamic_cast<SlotView*>(&target)) slot->glow_pulse(color, 2, 0.8 * pace);
  const Rect rect = Fx::rect_of(target);
  // Moves the effect down by a quarter of the height: on a target 300 high its center is at 225
  // instead of 150.
  const Place place{host, rect.moved({0, rect.size.y / 4}), color, pace};
  show(place, {color, 10, 80, 6, 0.45, true});
  emit(place, {{}, color.lightened(0.3f), 22, 0.6, 80, 190, {}, UP, 180, 3, 6});
}

}  // namespace qm
