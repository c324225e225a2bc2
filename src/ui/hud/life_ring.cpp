/*
 * Draws a seat's lives as arcs of a ring and animates their loss. It holds two states: the true
 * one, changed at once by a render or a blow, and the drawn one, which tweens bring into line with
 * it. A render compares the new player state with the stored one and then jumps to it, lets a
 * trail drain or plays the loss of a life. The layout turns the life totals into spans, and arcs,
 * labels, icons and breaking pieces all take their places from those, so it has to run after a
 * change of lives and before anything is placed.
 */
#include "ui/hud/life_ring.h"

#include <cmath>
#include <numeric>

#include "base/text.h"
#include "cardkit/facets.h"
#include "cardkit/livery.h"
#include "core/catalogue/characters.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/character_avatar.h"
#include "ui/cards/mastery_emblem.h"
#include "ui/cards/reprisal_icon.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/ui_theme.h"
#include "ui/toolkit/ui_widgets.h"

namespace qm {

namespace {

constexpr Vec2 LABEL_SIZE{28, 16};
constexpr float PILL_BELOW_CENTER = 29;

Vec2 direction(float angle) { return {std::cos(angle), std::sin(angle)}; }

// A thin gold bar around the ring, lit like all metal. Its pieces overlap a little, so that no seams show.
void draw_bevel(Canvas& canvas, Vec2 middle, float radius, float width) {
  constexpr int PIECES = 32;
  constexpr float PIECE = 2 * PI / PIECES;
  for (int i = 0; i < PIECES; ++i) {
    const float from = PIECE * static_cast<float>(i);
    // The outward direction at the piece's middle stands for its surface: how far it faces the
    // lamp picks the shade of gold.
    const Color color = Livery::gold().at(direction(from + PIECE / 2).dot(Facets::LAMP));
    canvas.arc(middle, radius, from, from + PIECE * 1.15f, color, width, 2);
  }
}

// The foot of the portrait is dark, so that the number on it can be read.
void shade_foot(Canvas& canvas, float radius) {
  constexpr int STEPS = 16;
  const Vec2 middle{radius, radius};
  Polygon points;
  std::vector<Color> colors;
  for (int i = 0; i <= STEPS; ++i) {
    // Angles from 0 to PI cover the lower half, as y points down. The shade follows the sine:
    // clear at both sides, 0.85 at the very bottom, so it fades out towards the middle of the
    // portrait.
    const Vec2 on_rim = direction(PI * static_cast<float>(i) / STEPS);
    points.push_back(middle + on_rim * radius);
    colors.push_back({0.02f, 0.02f, 0.05f, 0.85f * on_rim.y});
  }
  canvas.polygon(points, colors);
}

// All four offsets are the same point, so the pill has no size of its own. It grows from there to
// both sides to fit its text and stays centered when the number gets longer.
void place_pill(Control& pill, float below) {
  const Vec2 at = LifeRing::SIZE / 2 + Vec2{0, below};
  pill.set_offsets(at.x, at.y, at.x, at.y);
}

StyleRef pill_box(Color accent) {
  auto box = UITheme::flat_box({0.04f, 0.05f, 0.08f, 0.9f}, accent.with_alpha(0.9f), 1, 11);
  box->content = {7, 0, 7, 0};
  return box;
}

}  // namespace

LifeRing::LifeRing(Color accent, bool mirrored_) : mirrored(mirrored_), _accent(accent) {
  pointer = Pointer::ignore;
  set_minimum(SIZE);
  set_size(SIZE);
  fit(Fit::begin, Fit::center);

  avatar = &add<CharacterAvatar>(AVATAR);
  avatar->set_position((SIZE - Vec2{AVATAR, AVATAR}) / 2);
  avatar->on_draw.connect([](Canvas& canvas) { shade_foot(canvas, AVATAR / 2); });

  Panel& pill = add<Panel>(pill_box(accent));
  pill.pointer = Pointer::ignore;
  pill.set_anchors(0, 0, 0, 0);
  place_pill(pill, PILL_BELOW_CENTER);
  pill.set_grow(Grow::both, Grow::both);
  value_label = &pill.add<Label>();
  value_label->pointer = Pointer::ignore;
  value_label->set_align(Align::center, Align::center);
  value_label->override_font_size("font_size", 17);
  value_label->override_color("font_color", UITheme::TEXT);
  // Makes spans and labels for the default lives, so that the ring can be drawn before its first
  // render.
  _lay_out();
}

void LifeRing::set_large(float share) {
  constexpr float NUMBER = 27, BELOW_CENTER = 42;  // at the usual size of a unit
  _large = share > 0;
  const float scale = _large ? share : 1;
  set_minimum(SIZE * scale);
  set_scale({scale, scale});
  // The pill is reached through its label, so the label must stay a direct child of the panel.
  Panel& pill = *static_cast<Panel*>(value_label->parent());
  place_pill(pill, _large ? BELOW_CENTER : PILL_BELOW_CENTER);
  pill.override_style("panel", _large ? std::make_shared<EmptyStyle>() : pill_box(_accent));
  // The whole ring is scaled, its text included, so the font size is divided by the scale first.
  // At a share of 1.5 the size is 27 / 1.5 = 18, which appears as 27 again.
  value_label->override_font_size("font_size", _large ? std::round(NUMBER / scale) : 22);
  _lay_out();
  for (ReprisalIcon* icon : _icons) icon->set_visible(!_large);
  if (_emblem) _emblem->set_visible(!_large);
}

// Showing a state

void LifeRing::render(const PlayerState& player, bool own, bool animate) {
  const std::vector<int> lives(player.life_max.begin(), player.life_max.end());
  const int taken = player.lives_taken(), hp = player.lost ? 0 : player.base_hp();
  const bool same_lives = lives == _lives, same = same_lives && taken == _taken && hp == _hp;
  // A trail needs the same lives, the same life and less health. Healing or changed totals jump
  // straight to the new state.
  const bool drains = animate && same_lives && taken == _taken && hp < _hp;
  const bool loses = animate && same_lives && taken > _taken && Fx::tweens_on();
  // Both old values are read before the fields change, because ratio() works from _lives, _taken
  // and _hp, and the animations start from where the ring stood.
  const float before = ratio();
  const int taken_before = _taken;
  _lives = lives;
  _taken = taken;
  _hp = hp;

  if (_character.empty() || _character != player.character) {
    _character = player.character;
    avatar->show_character(_character);
  }
  const bool moves = (_losing && _losing->running()) || (_draining && _draining->running());
  // A render that brings nothing new must not cut off a running animation. If take_blow went from
  // 20 to 14 and the render then reports 14, the drain simply goes on. Any real change stops both
  // tweens and starts from a clean state.
  if (!same || !moves) {
    if (_losing) _losing->stop();
    if (_draining) _draining->stop();
    _trail = 0, _broken = 1;
    if (loses)
      _lose_life(taken_before, before);
    else
      _show(_taken, ratio());
    if (drains) _drain(before);
  }
  // Has to follow the step above, which renews the spans that the icons are placed by.
  _place_icons(player, own);
  _place_emblem(own);
}

void LifeRing::take_blow(int damage) {
  if (_taken >= segment_count() || damage <= 0) return;
  if (_losing) _losing->stop();  // a skipped turn strikes the next life while the last one still breaks
  // A stopped tween leaves this value halfway, and the loose pieces would stay on the ring.
  _broken = 1;
  const float before = ratio();
  // Damage beyond the current life is not carried over: 8 against 5 leaves 0, and _taken waits for
  // the next render.
  _hp = std::max(_hp - damage, 0);
  _show(_taken, ratio());
  _drain(before);
}

void LifeRing::_show(int taken, float share) {
  _shown_taken = taken, _shown_share = share;
  // With every life taken, the text keeps the last life's total, as in "0/25". Without any lives
  // `current` is -1 and the text is "0/0".
  const int current = std::min(taken, segment_count() - 1), most = current < 0 ? 0 : _lives[current];
  // The number is worked out from the share, so it counts along with a tween. Half of 25 is 12.5
  // and shows as 13.
  const int left = taken < segment_count() ? static_cast<int>(std::lround(share * static_cast<float>(most))) : 0;
  value_label->set_text(qm::fill("%d/%d", {left, most}));
  // Needed on each step because the labels' colors depend on the drawn number of lost lives.
  _lay_out();
  redraw();
}

void LifeRing::_drain(float from) {
  if (_draining) _draining->stop();
  // The bar itself has already jumped; only the trail behind it moves. From 20 to 15 of 25 the bar
  // stands at 0.6 while the trail waits and then shrinks from 0.8 to 0.6, where it vanishes. With
  // tweens off it stays at 0 and is not drawn.
  _trail = 0;
  if (!Fx::tweens_on()) return;
  _trail = from;
  _draining = make_tween(*this);
  _draining->wait(0.3).each(DRAIN, from, ratio(), [this](float share) { _trail = share, redraw(); });
}

void LifeRing::_lose_life(int taken, float share) {
  // `taken` and `share` are the old state, while _taken is already the new one. The steps run one
  // after another; the call in the middle switches the drawing to the new count with an empty arc,
  // which the last step fills. At a pace of 1 that takes 0.2 + 0.2 + 0.3 + 0.4 = 1.1 seconds.
  // After the final life ratio() is 0, so nothing fills.
  _show(taken, share);
  _losing = make_tween(*this);
  _losing->each(RUN_OUT * pace, share, 0, [this, taken](float left) { _show(taken, left); });
  _losing->wait(HOLD * pace).call([this] { _show(_taken, 0); });
  _losing->each(BREAK * pace, 0, 1, [this](float broken) { _broken = broken, redraw(); });
  _losing->each(FILL * pace, 0, ratio(), [this](float left) { _show(_taken, left); }).curve(Curve::cubic_out);
}

float LifeRing::ratio() const {
  // Keeps the lookup below inside _lives. There, a total of 0 is divided as 1, and health above
  // the total counts as a full life.
  if (_taken >= segment_count()) return 0;
  return std::clamp(static_cast<float>(_hp) / static_cast<float>(std::max(_lives[_taken], 1)), 0.0f, 1.0f);
}

float LifeRing::fill(int life) const { return life < _taken ? 0 : life == _taken ? ratio() : 1; }

// Places along the ring. A turn starts at the top; the rival's ring runs the other way round.

float LifeRing::_angle(float turn) const { return -PI / 2 + (mirrored ? -turn : turn); }

void LifeRing::_lay_out() {
  const auto total = static_cast<float>(std::max(std::accumulate(_lives.begin(), _lives.end(), 0), 1));
  // Each life gets MIN_SPAN, so that even a small one has room for its label, and the rest is
  // shared out by size. Lives of 10 and 30 leave 6.28 - 0.84 = 5.44 and get about 1.78 and 4.50,
  // together the full circle.
  const float free = 2 * PI - MIN_SPAN * static_cast<float>(_lives.size());
  _spans.clear();
  for (int life : _lives) _spans.push_back(MIN_SPAN + free * static_cast<float>(life) / total);

  while (_labels.size() > _lives.size()) _labels.back()->free_later(), _labels.pop_back();
  // Labels are kept and only added or dropped as the number of lives changes, since this runs on
  // every step of some tweens.
  while (_labels.size() < _lives.size()) {
    Label& label = add<Label>();
    label.pointer = Pointer::ignore;
    label.set_size(LABEL_SIZE);
    label.set_align(Align::center, Align::center);
    if (const FontRef font = GlyphFonts::display_font()) label.override_font("font", font);
    label.override_font_size("font_size", 11);
    label.override_color("outline_color", {0, 0, 0, 0.85f});
    label.override_number("outline_size", 4);
    _labels.push_back(&label);
  }
  float turn = 0;
  for (int life = 0; life < segment_count(); ++life) {
    Label& label = *_labels[life];
    label.set_text(std::to_string(_lives[life]));
    label.set_visible(!_large);
    label.override_color("font_color", life < _shown_taken ? Color(0.75f, 0.45f, 0.45f) : UITheme::TEXT);
    label.set_position(SIZE / 2 + direction(_angle(turn + _spans[life] / 2)) * RADIUS - LABEL_SIZE / 2);
    turn += _spans[life];
  }
}

std::string LifeRing::label_of(int life) const { return _labels[life]->text(); }

void LifeRing::_place_icons(const PlayerState& player, bool own) {
  // Reprisals sit on the seams between lives, so there is at most one fewer than lives: 3 lives
  // have room for 2. The outer max covers a ring without lives.
  const int count = std::max(std::min(static_cast<int>(player.reprisals.size()), segment_count() - 1), 0);
  while (icon_count() > count) _icons.back()->free_later(), _icons.pop_back();
  while (icon_count() < count) {
    ReprisalIcon& icon = add<ReprisalIcon>();
    icon.pressed.connect(*this, [this](CardRef card) { reprisal_pressed(card); });
    _icons.push_back(&icon);
    icon_added(icon);
  }
  float turn = 0;
  for (int life = 0; life < count; ++life) {
    // Added before placing, so the icon lands at the end of its life's arc and not at the start.
    turn += _spans[life];
    CardRef card = own ? player.reprisals[life] : no_card();
    bool used = false;
    // A revealed card overrides the choice above, so a rival's reprisal is known, and marked as
    // used, once it is revealed.
    for (const Revealed& revealed : player.revealed)
      if (revealed.life == life) card = revealed.card, used = true;
    ReprisalIcon& icon = *_icons[life];
    icon.set_position(SIZE / 2 + direction(_angle(turn)) * RADIUS - ReprisalIcon::SIZE / 2);
    icon.show_state(life, card, used, _accent);
    icon.set_visible(!_large);
    icon.move_to(-1);
  }
}

void LifeRing::_place_emblem(bool own) {
  // Level 0 stands for no emblem and covers the rival's seat and a missing character. The emblem
  // is rebuilt only when the level differs from the last one.
  int level = own && !_character.empty() ? CardSkins::mastery_of(Characters::card(_character)) : 0;
  if (!MasteryEmblem::shows(level)) level = 0;
  if (level == _emblem_level) return;
  _emblem_level = level;
  if (_emblem) _emblem->free_later();
  _emblem = level > 0 ? &add<MasteryEmblem>(level, EMBLEM) : nullptr;
  if (_emblem) _emblem->set_visible(!_large);
  if (_emblem) _emblem->set_position({mirrored ? SIZE.x - EMBLEM.x : 0, -4});
}

// Reprisals

Vec2 LifeRing::icon_point(int life) const {
  if (life < 0 || life >= icon_count()) return to_global(size() / 2);
  return _icons[life]->to_global(ReprisalIcon::SIZE / 2);
}

CardRef LifeRing::inspectable() const {
  for (const bool used : {false, true})
    for (const ReprisalIcon* icon : _icons)
      if (!icon->card->empty() && icon->used == used) return icon->card;
  return no_card();
}

// Drawing

void LifeRing::draw(Canvas& canvas) {
  const Vec2 middle = SIZE / 2;
  constexpr float OUTER = RADIUS + BAND / 2, INNER = RADIUS - BAND / 2;
  canvas.disc(middle, OUTER + 4.5f, Livery::CUT);
  draw_bevel(canvas, middle, OUTER + 2.5f, 2.6f);
  float turn = 0;
  for (int life = 0; life < segment_count(); ++life) {
    // Half the gap comes off each end of an arc, which makes one GAP at a seam. A single life has
    // no seam and closes the circle.
    const float gap = segment_count() > 1 ? GAP / 2 : 0;
    _draw_life(canvas, life, turn + gap, turn + _spans[life] - gap);
    turn += _spans[life];
  }
  // Drawn after all arcs, so that the flying pieces pass over them.
  _draw_break(canvas);
  canvas.circle(middle, OUTER - 0.75f, {1, 1, 1, 0.3f}, 1.5f);
  canvas.circle(middle, INNER + 1.5f, {0, 0, 0, 0.22f}, 3);
  canvas.circle(middle, INNER - 1, _accent.with_alpha(0.95f), 2);
}

void LifeRing::_draw_life(Canvas& canvas, int life, float from, float to) const {
  const Vec2 middle = SIZE / 2;
  // `start` and `end` are turns from the top. Mirroring reverses their angles, so they are sorted
  // before drawing. The arc gets about 12 segments per radian and at least 4; a span next to
  // nothing is skipped.
  const auto arc = [&](float start, float end, Color color, float width, float outward = 0) {
    if (end - start < 0.001f) return;
    const float a = _angle(start), b = _angle(end);
    canvas.arc(middle, RADIUS + outward, std::min(a, b), std::max(a, b), color, width,
               std::max(static_cast<int>((end - start) * 12), 4));
  };
  if (life < _shown_taken) {
    arc(from, to, SPENT, BAND);
    for (const float lean : {-0.09f, 0.09f}) {
      const float at = (from + to) / 2;
      canvas.line(middle + direction(_angle(at + lean)) * (RADIUS - BAND / 2),
                  middle + direction(_angle(at - lean)) * (RADIUS + BAND / 2), {0.85f, 0.3f, 0.3f, 0.55f}, 1.5f);
    }
    return;
  }
  if (life > _shown_taken) return arc(from, to, LOCKED.mixed(_accent, 0.35f).darkened(0.25f), BAND);
  const float length = to - from, left = _shown_share;
  arc(from, to, TRACK.lightened(0.08f), BAND);
  // Health lies at the end of the arc and drains from its start. On an arc from 0 to 3 with 0.6
  // left and a trail of 0.8, the trail covers 0.6 to 1.2 and the health 1.2 to 3. The color is
  // chosen by health rounded up, so the last sliver counts as 1.
  if (_trail > left) arc(to - length * _trail, to - length * left, TRAIL, BAND);
  arc(to - length * left, to,
      UIWidgets::health_color(static_cast<int>(std::ceil(left * static_cast<float>(_lives[life]))), _lives[life]),
      BAND);
  arc(from, to, {1, 1, 1, 0.4f}, 1.5f, BAND / 2 - 0.75f);  // along its outer edge
}

// The arc of the life that was just lost: it glows, then its pieces fly apart.
void LifeRing::_draw_break(Canvas& canvas) const {
  if (_broken >= 1 || _shown_taken < 1) return;
  constexpr int PIECES = 9;
  constexpr float AWAY = 46;
  float from = 0;
  // Finds the start of the last crossed-out arc. When several lives go at once, only that one
  // breaks.
  for (int life = 0; life + 1 < _shown_taken; ++life) from += _spans[life];
  const float piece = _spans[_shown_taken - 1] / PIECES, fade = 1 - _broken;
  for (int i = 0; i < PIECES; ++i) {
    // i % 3 varies the pieces without randomness, so each frame draws the same ones: they tilt by
    // up to half a radian either way or not at all, and fly 0.6, 0.8 or 1.0 of AWAY.
    const float at = from + piece * (static_cast<float>(i) + 0.5f), lean = (i % 3 - 1) * 0.5f * _broken;
    const Vec2 out = direction(_angle(at)), along = Vec2(-out.y, out.x).rotated(lean);
    const Vec2 middle = SIZE / 2 + out * (RADIUS + AWAY * _broken * (0.6f + 0.2f * static_cast<float>(i % 3)));
    // Half a piece would be 0.5 of its arc length, so 0.46 leaves thin cracks from the start. It
    // shrinks to 40% as the piece fades.
    const float half = 0.46f * piece * RADIUS * (0.4f + 0.6f * fade);
    canvas.line(middle - along * half, middle + along * half, Color(1, 0.5f + 0.4f * fade, 0.4f * fade + 0.3f, fade),
                BAND * (0.35f + 0.65f * fade));
  }
}

}  // namespace qm
