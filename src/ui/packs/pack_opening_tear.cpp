// The sealed pack: how it waits, how a swipe tears it, and the burst that throws out its cards.

#include <algorithm>

#include "base/random.h"
#include "core/i18n.h"
#include "scene/stage.h"
#include "ui/cards/card_view.h"
#include "ui/effects/impact_art.h"
#include "ui/packs/pack_light.h"
#include "ui/packs/pack_opening.h"
#include "ui/packs/sealed_pack.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

// The generator is static: it is seeded at random on the first call and then runs on through all
// later bursts.
float between(float from, float to) {
  static Rng rng = Rng::random();
  return static_cast<float>(rng.real(from, to));
}

}  // namespace

// ----- Waiting

void PackOpening::_idle() {
  _pack->wait();
  // The glow settles at 0.55 and stays there, while the hint dips and returns in rounds of 1.6 s.
  _idling.on(*_glow).to(1, alpha_of(*_glow), 0.55f);
  _idling.on(*_hint).to(0.8, alpha_of(*_hint), 0.45f).to(0.8, alpha_of(*_hint), 1.0f).loops();
}

// The loop can be cut off in mid-dip, so the hint's alpha is put back to 1 by hand.
void PackOpening::_stop_idle() {
  _idling.stop();
  _hint->set_alpha(1);
  _pack->stop_waiting();
}

// ----- The swipe

void PackOpening::_pack_input(InputEvent& event) {
  if (_phase != Phase::sealed) return;
  if (event.left_press()) {
    event.take();
    // The path starts with the pressed point, so that _note() and _let_go() can read its back()
    // without a test. `start` stays in global units, while the path is in local ones.
    _swipe = Swipe{.start = event.global, .path = {to_local(event.global)}, .seam = _pack->seam()};
    _trail->show_path({});
    _trail->set_alpha(1);
  } else if (_swipe && event.type == InputEvent::Type::motion) {
    _swipe_to(event.global);
  } else if (_swipe && event.left_release()) {
    event.take();
    _let_go(event.global);
  }
}

// The direction is settled once, when the sideways travel exceeds the tap slop, and nothing tears
// before that. On a pack 400 wide the tear is complete after 340, and 170 gives a progress of 0.5.
void PackOpening::_swipe_to(Vec2 global) {
  constexpr float REACH = 0.85f;  // of the pack's width
  _note(global);
  const float way = to_local(global).x - to_local(_swipe->start).x;
  if (_swipe->direction == 0 && std::abs(way) > TouchKit::tap_slop()) _swipe->direction = way > 0 ? 1 : -1;
  if (_swipe->direction == 0) return;
  _swipe->progress = std::min(1.0f, std::abs(way) / std::max(1.0f, REACH * _pack->size().x));
  _set_tear(_swipe->progress, _swipe->direction, to_local(global).x);
  if (_swipe->progress >= 1) _open_pack(animated());  // although the pointer is still down
}

// Points within 1.5 units of the last one are dropped, so a trembling pointer neither lengthens
// the path nor sets off splinters. Once the direction is settled, splinters fly as the path
// reaches 5, 10, 15 points and so on.
void PackOpening::_note(Vec2 global) {
  constexpr float LEAST_STEP = 1.5f;
  const Vec2 at = to_local(global);
  if ((at - _swipe->path.back()).length() <= LEAST_STEP) return;
  constexpr size_t SPLINTERS = 5;  // points of the path between two bursts
  _swipe->path.push_back(at);
  if (_swipe->direction != 0 && _swipe->path.size() % SPLINTERS == 0 && animated())
    ImpactArt::splinters(*_sparks, global, Palette::CANDLE, 3, 0.13f * size().y, 0.5);
  _trail->show_path(_swipe->path);
}

// Keeps the beams on the pack's mouth and as bright as the tear is long. The swipe and the spring
// back both go through here, so the two can't drift apart.
void PackOpening::_set_tear(float share, int direction, float pen) {
  _pack->set_tear(share, direction, pen);
  _beams->set_position(_pack->mouth());
  _beams->shine(share, _pack->size().x);
}

// Ends a swipe in one of two ways: a tap or a long enough tear opens the pack, and anything else
// springs back. A lost press has no usable position, so the last noted point stands in for it.
void PackOpening::_let_go(Vec2 global) {
  const bool lost = global == InputEvent::NOWHERE;  // the press was taken away: the pack stays closed
  if (!lost) _note(global);
  const Vec2 at = lost ? _swipe->path.back() : to_local(global);
  // A tap counts only if it began on the pack itself, since the press may land beside it.
  const bool tap =
      (at - to_local(_swipe->start)).length() < TouchKit::tap_slop() && _pack->global_rect().contains(_swipe->start);
  if (!lost && (tap || _swipe->progress >= TearSwipe::TEAR_AT)) return _open_pack(animated());
  // The tween below outlives the swipe, so it captures this copy by value. _swipe is empty from
  // here on, and further motion does nothing until the next press.
  const Swipe over = *std::exchange(_swipe, std::nullopt);
  _trail->show_path({});
  // `left` falls from 1 to 0 and shrinks tear and pen together. With a start at 100, a pen at 300
  // and a progress of 0.4, halfway gives a tear of 0.2 with the pen at 200.
  const float from = to_local(over.start).x, pen = at.x;
  _tweens.on(*_pack).each(0.2, 1, 0, [this, from, pen, over](float left) {
    _set_tear(left * over.progress, over.direction, from + (pen - from) * left);
  });
}

// ----- The burst

void PackOpening::_burst(float precision) {
  // Without this, the spring back would go on setting the tear and the beams against the burst.
  _tweens.stop();  // a tear that springs back
  // Once faded, the trail is emptied before its alpha returns to 1. The other way round, the old
  // path would flash up again.
  _tweens.on(*_trail).to(0.36, alpha_of(*_trail), 0.0f).curve(Curve::cubic_out).call([this] {
    _trail->show_path({});
    _trail->set_alpha(1);
  });
  _show_grade(precision);
  if (TouchKit::is_touch()) Stage::get().vibrate(35);
  Fx::screen_flash(*_sparks, 0.32f);
  // Read once, before the pack bursts, so that light, sparks, scraps and cards all start from the
  // same point.
  const Vec2 pack = _pack->size(), mouth = _pack->mouth();
  _pack->burst();
  _blast(mouth);
  _beams->shine(1, pack.x);
  _tweens.on(*_beams).to(0.9, alpha_of(*_beams), 0.0f).delay(0.3).call([this] { _beams->hide(); });

  _rays->show();
  _rays->spin(true);
  _rays->set_scale({0.2f, 0.2f});
  // The rays belong to _shining, not to _tweens, so stopping _tweens leaves them alone. They flare
  // to 0.9 and then settle at 0.45, without being hidden here.
  _shining.on(*_rays).to(0.6, scale_of(*_rays), Vec2(1, 1)).curve(Curve::cubic_out);
  _shining.on(*_rays).to(0.25, alpha_of(*_rays), 0.9f).to(0.9, alpha_of(*_rays), 0.45f);
  _tweens.on(*_glow).to(0.4, scale_of(*_glow), Vec2(1.6f, 1.6f)).curve(Curve::cubic_out);
  _tweens.on(*_glow).to(0.7, alpha_of(*_glow), 0.0f).call([this] { _glow->hide(); });
  _spark(mouth, _best, 80);
  _spark(mouth - Vec2(0, 0.04f * pack.y), _best.lightened(0.45f), 46);
  ImpactArt::splinters(*_sparks, to_global(mouth), _best.lightened(0.2f), 40, 0.55f * size().x, 0.9);
  _scatter(mouth);
  for (int i = 0; i < static_cast<int>(_cards.size()); ++i) _eject(*_cards[i], i, mouth);
}

// Shows the word for a precision of 0 or more; a negative one shows nothing. The word springs up
// to full size and is hidden again after about 2 s: 0.12 to appear, 1.37 to stand, 0.55 to fade.
void PackOpening::_show_grade(float precision) {
  if (precision < 0) return;
  const TearGrade& grade = TearSwipe::grade(precision);
  constexpr float LEAN = -2 * 3.14159265f / 180;
  _grade->set_word(tr(grade.key), grade.color);
  _lay_out_texts();
  _grade->set_rotation(LEAN);
  _grade->show();
  _grade->set_alpha(0);
  _grade->set_scale({0.55f, 0.55f});
  _tweens.on(*_grade).to(0.34, scale_of(*_grade), Vec2(1, 1)).curve(Curve::back_out);
  _tweens.on(*_grade).to(0.12, alpha_of(*_grade), 1.0f).wait(1.37).to(0.55, alpha_of(*_grade), 0.0f).call([this] {
    _grade->hide();
  });
}

// Lays two glows and two rings over the mouth. Each is a node of its own that frees itself when
// its fade ends.
void PackOpening::_blast(Vec2 at) {
  const Vec2 pack = _pack->size();
  const Color energy = _best.mixed({0.52f, 0.86f, 1}, 0.45f);
  // `size` is in units, but `pivot` is a share of it: the point that lies on the mouth and from
  // which the light grows. For a pack of 400 by 600 the second light is 300 by 1260, with its
  // pivot at 150, 567.
  struct Light {
    Color color;
    Vec2 size, pivot, from, to;
    float alpha;
    double grows, fades, after;
  };
  const Light lights[] = {{_best.lightened(0.45f),
                           Vec2(1.7f, 1.7f) * pack.x,
                           {0.5f, 0.5f},
                           {0.15f, 0.15f},
                           {1.15f, 1.15f},
                           0.8f,
                           0.4,
                           0.42,
                           0.06},
                          {_best.lightened(0.55f),
                           pack * Vec2(0.75f, 2.1f),
                           {0.5f, 0.45f},
                           {0.6f, 0.4f},
                           {1.15f, 1.1f},
                           0.7f,
                           0.3,
                           0.55,
                           0.1}};
  for (const Light& light : lights) {
    Control& glow = _blasts->adopt(ImpactArt::radial_glow(light.color, light.size));
    glow.blend = Blend::add;
    // Position and pivot use the same offset, so the mouth stays under the pivot at whatever scale
    // the light has.
    glow.set_position(at - light.size * light.pivot);
    glow.set_pivot(light.size * light.pivot);
    glow.set_scale(light.from);
    glow.set_alpha(light.alpha);
    tween(glow).to(light.grows, scale_of(glow), light.to).curve(Curve::cubic_out);
    // The fade frees the glow, so it has to end after the growth. The first light grows until 0.4
    // and fades until 0.48, the second until 0.3 and 0.65. Keep that order when changing the
    // table.
    tween(glow).to(light.fades, alpha_of(glow), 0.0f).delay(light.after).call([&glow] { glow.free_later(); });
  }
  // `radius` and `to` are in widths of the pack, while `width` and `thin`, the line's thickness at
  // the start and the end, are plain units. Here too the fade ends last: at 0.46 against 0.36, and
  // at 0.40 against 0.32.
  struct Wave {
    Color color;
    float seed, radius, to, width, thin;
    double begins, grows, fades, after;
  };
  const Wave waves[] = {{energy, 0.7f, 0.14f, 1.15f, 9, 1.2f, 0, 0.36, 0.34, 0.12},
                        {energy.lightened(0.35f), 2.4f, 0.1f, 0.68f, 5, 0.8f, 0.04, 0.28, 0.26, 0.14}};
  for (const Wave& wave : waves) {
    auto& ring = _blasts->add<BurstRing>(wave.color, wave.seed);
    ring.set_position(at);
    tween(ring)
        .from_to(wave.grows, ring.radius(), wave.radius * pack.x, wave.to * pack.x)
        .curve(Curve::cubic_out)
        .delay(wave.begins)
        .with()
        .from_to(wave.grows, ring.width(), wave.width, wave.thin)
        .delay(wave.begins);
    tween(ring).to(wave.fades, alpha_of(ring), 0.0f).delay(wave.after).call([&ring] { ring.free_later(); });
  }
}

void PackOpening::_spark(Vec2 at, Color color, int count) {
  auto& sparks = _sparks->add<Particles>(spark_look(color, count));
  sparks.set_position(at);
  sparks.free_when_done = true;
}

// Scraps of the torn foil.
void PackOpening::_scatter(Vec2 from) {
  constexpr float TURNS = 9;
  // Two swarms of equal size, one in the lightened foil colour and one in pale gold.
  for (const Color& color : {_pack->foil.lightened(0.15f), Palette::PALE_GOLD}) {
    ParticleLook look;
    look.amount = Fx::particle_count(18);
    look.lifetime = 1.6;
    look.released_at_once = 1;
    look.box = {0.4f * _pack->size().x, 4};
    look.spread = 1.1f;
    look.speed_min = 200, look.speed_max = 760;
    look.damping = 300;
    look.gravity = {0, 620};
    look.size_min = 7, look.size_max = 17;
    look.spin_min = -TURNS, look.spin_max = TURNS;
    // The colour holds for 70 % of the life, about 1.1 of 1.6 s, and then fades to nothing, so
    // scraps don't vanish at once.
    look.color_over_life = {{0, color}, {0.7f, color}, {1, color.with_alpha(0)}};
    auto& scraps = _sparks->add<Particles>(look);
    scraps.set_position(from);
    scraps.free_when_done = true;
  }
}

// Out of the mouth, up, and down onto the pile.
void PackOpening::_eject(PulledCard& card, int index, Vec2 mouth) {
  // A place names the card's middle, but the tweens move its corner, hence the half card taken off
  // each target.
  const Vec2 half = CardView::SIZE / 2;
  const auto scaled = [&](float share) { return Vec2(_card_scale, _card_scale) * share; };
  const Vec2 apex = mouth + Vec2(between(-0.07f, 0.07f) * size().x, -0.035f * size().y);
  const PulledCard::Place goal = _place_of(index);
  // The card waits in the mouth, tiny, turned at random and hidden, until its turn in the flight
  // below shows it.
  card.put({mouth, 0.12f * _card_scale, between(-0.8f, 0.8f)});
  card.hide();
  card.held = true;
  card.tint = {1.6f, 1.6f, 1.6f};
  // Earlier cards lie higher: of five cards the first gets layer 5 and the last layer 1.
  card.set_layer(static_cast<int>(_cards.size()) - index);
  _tweens.on(card).to(0.5, tint_of(card), Color(1, 1, 1));
  const TweenRef flight = card.animate();
  // The cards leave one after another: the first after 0.26 s, the fourth after 0.425 s. From the
  // sixth on they leave together at 0.535 s, so a large pack doesn't take longer.
  flight->wait(0.26 + 0.055 * std::min(index, 5)).call([this, &card, mouth] {
    card.show();
    if (&card == _front_card()) _show_phase();  // keys can reach it now
    _spark(mouth, _best, 14);
  });
  // Two stages of three parallel movements each: 0.22 s up to the apex at about half size, then
  // 0.44 s down to the pile. The last card lands about 1.2 s after the burst.
  flight->to(0.22, position_of(card), apex - half).curve(Curve::cubic_out);
  flight->with().to(0.22, scale_of(card), scaled(0.55f)).curve(Curve::cubic_out);
  flight->with().to(0.22, rotation_of(card), between(-0.3f, 0.3f)).curve(Curve::sine_in_out);
  flight->to(0.44, position_of(card), goal.middle - half).curve(Curve::back_out);
  flight->with().to(0.44, scale_of(card), Vec2(goal.scale, goal.scale)).curve(Curve::back_out);
  flight->with().to(0.44, rotation_of(card), goal.turn).curve(Curve::sine_in_out);
  flight->call([this, &card, index] {
    card.held = false;
    if (!card.revealed) card.put(_place_of(index));  // the window may have another size by now
  });
}

}  // namespace qm
