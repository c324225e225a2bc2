// The motions of a board slot. They change how the slot is displayed, never its place in the layout. Most write the
// display offset; card moments write the control's own scale and rotation, so that a moment can run during an arrival.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "ui/board/slot_parts.h"
#include "ui/cards/art_motion_host.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color WHITE{1, 1, 1}, UNSEEN{1, 1, 1, 0}, STRUCK{1.7f, 0.45f, 0.45f};
constexpr Vec2 both(float scale) { return {scale, scale}; }

struct Blow {  // how far and how fast a lunge goes
  float share, most;
  double wind_up, strike, rest, back;
};
constexpr Blow NORMAL{0.42f, 110, 0.3, 0.14, 0.14, 0.4}, HEAVY{0.5f, 130, 0.46, 0.1, 0.24, 0.5};

}  // namespace

void SlotView::_emit(SlotEvent::Kind kind, double pace, double hold) {
  SlotEvent event;
  event.kind = kind, event.pace = pace, event.hold = hold;
  view_event(event);
}

void SlotView::_raise(bool on, bool attacking) {
  set_layer(on ? Fx::OVER_CHROME_Z : 0);
  _attacking = attacking;
  _update_glow();
}

void SlotView::_at_rest() {
  DisplayOffset& offset = display();
  offset.scale = {1, 1}, offset.pixels = {};
  tint = WHITE;
}

void SlotView::_intro_art() {
  if (CardFaceLab* face = _parts->face.get(); face && face->view())
    ArtMotionHost::play_on_face(*face, ArtMotionHost::BOARD);
}

// ----- Arriving

void SlotView::pop_in(double pace, std::string_view landing) {
  SlotEvent event;
  event.kind = SlotEvent::Kind::pop_in;
  event.pace = pace, event.landing = landing;
  view_event(event);
  if (!Fx::tweens_on()) return _at_rest();

  DisplayOffset& offset = display();
  tint = UNSEEN;
  Tween& motion = tween(*this);
  if (landing == "slam") {
    offset.scale = both(1.55f), offset.pixels = {0, -40};
    motion.to(0.2 * pace, zoom_of(*this), both(0.9f)).curve(Curve::quad_in);
    motion.with().to(0.2 * pace, shift_of(*this), Vec2()).curve(Curve::quad_in);
    motion.with().to(0.08 * pace, tint_of(*this), WHITE);
    motion.to(0.24 * pace, zoom_of(*this), both(1)).curve(Curve::back_out);
  } else if (landing == "float") {
    offset.scale = both(1.06f), offset.pixels = {0, -44};
    motion.to(0.7 * pace, shift_of(*this), Vec2()).curve(Curve::sine_out);
    motion.with().to(0.7 * pace, zoom_of(*this), both(1)).curve(Curve::sine_out);
    motion.with().to(0.4 * pace, tint_of(*this), WHITE);
  } else {
    offset.scale = both(0.55f);
    motion.to(0.5 * pace, zoom_of(*this), both(1)).curve(Curve::back_out);
    motion.with().to(0.3 * pace, tint_of(*this), WHITE);
  }
  at_end_of_step([this] { _intro_art(); });
}

// The hidden order rises, turns over in the air and drops on its place as the unit.
void SlotView::reveal_slam(const Unit& unit, double pace, std::function<void()> on_impact, std::string_view landing) {
  cancel_reveal();
  SlotShow show;
  show.unit = unit;
  if (!Fx::flights_on()) return render(show);
  SlotEvent event;
  event.kind = SlotEvent::Kind::reveal_slam;
  event.pace = pace, event.landing = landing;
  view_event(event);

  constexpr Color DAZZLING{1.5f, 1.5f, 1.7f};
  const bool slams = landing == "slam", floats = landing == "float";
  const double drop = (slams ? 0.07 : floats ? 0.3 : 0.1) * pace;
  const Curve fall = floats ? Curve::sine_out : Curve::quad_in;
  _raise(true);
  _parts->reveal = make_tween(*this);
  Tween& motion = *_parts->reveal;
  motion.to(0.22 * pace, zoom_of(*this), both(1.3f)).curve(Curve::back_out);
  motion.with().to(0.22 * pace, shift_of(*this), Vec2(0, -26)).curve(Curve::sine_out);
  motion.to(0.12 * pace, zoom_of(*this), Vec2(0, 1.3f)).curve(Curve::sine_in);
  motion.call([this, show] { render(show); });
  motion.to(0.16 * pace, zoom_of(*this), both(1.36f)).curve(Curve::back_out);
  motion.with().to(0.1 * pace, tint_of(*this), DAZZLING);
  motion.to(0.12 * pace, tint_of(*this), WHITE);
  motion.to(drop, zoom_of(*this), both(slams ? 0.86f : floats ? 1 : 0.95f)).curve(fall);
  motion.with().to(drop, shift_of(*this), Vec2()).curve(fall);
  motion.call([this, on_impact] {
    if (on_impact) on_impact();
    _intro_art();
  });
  if (!floats) motion.to((slams ? 0.24 : 0.18) * pace, zoom_of(*this), both(1)).curve(Curve::back_out);
  motion.call([this] { cancel_reveal(); });
}

void SlotView::cancel_reveal() {
  const TweenRef running = std::exchange(_parts->reveal, nullptr);
  if (!running) return;
  running->stop();
  if (_attacking) return;  // a unit that strikes right away stays raised; its lunge brings it back
  _at_rest();
  _raise(false);
}

void SlotView::turn_face_down(std::function<void()> show_back, double pace) {
  cancel_turn();
  if (!Fx::flights_on()) return show_back();
  _emit(SlotEvent::Kind::turn_down, pace);
  _parts->turn = make_tween(*this);
  Tween& motion = *_parts->turn;
  motion.to(0.1 * pace, zoom_of(*this), Vec2(0, 1.06f)).curve(Curve::sine_in);
  motion.call([this, show_back] {
    _parts->turning_render = true;
    show_back();
    _parts->turning_render = false;
  });
  motion.to(0.11 * pace, zoom_of(*this), both(1.04f)).curve(Curve::back_out);
  motion.to(0.07 * pace, zoom_of(*this), both(1)).curve(Curve::quad_out);
  motion.call([this] { cancel_turn(); });
}

void SlotView::cancel_turn() {
  const TweenRef running = std::exchange(_parts->turn, nullptr);
  if (!running) return;
  running->stop();
  display().scale = {1, 1};
}

// ----- Leaving

// True when a picture of the card burns away above the slot, which can show something else at once.
bool SlotView::_dissolve(double pace, std::string_view cause, double seconds) {
  SlotEvent event;
  event.kind = SlotEvent::Kind::dissolve;
  event.pace = pace, event.cause = cause;
  view_event(event);
  if (!board || !board->layer || _mirrored) return false;
  return Fx::dissolve(*this, *board->layer, cause, seconds * pace, static_cast<float>(slot_index)) != nullptr;
}

// Called when the slot renders something new: a unit that rises again in its slot must not fade with the fallen one.
void SlotView::_stop_fading() {
  const TweenRef running = std::exchange(_parts->fading, nullptr);
  if (running) running->stop();
  if (running || _parts->content.state == SlotState::ghost) display().scale = {1, 1};
}

void SlotView::vanish(double pace, std::string_view cause) {
  const bool burns = _dissolve(pace, cause, 0.6);
  if (burns || !Fx::tweens_on()) {
    _at_rest();
    return render({});
  }
  _stop_fading();
  display().scale = both(1.1f);
  tint = STRUCK;
  _parts->fading = make_tween(*this);
  _parts->fading->to(0.6 * pace, tint_of(*this), Color(1.2f, 0.5f, 0.5f, 0)).curve(Curve::sine_in);
  _parts->fading->with().to(0.6 * pace, zoom_of(*this), both(0.8f)).curve(Curve::sine_in);
  _parts->fading->call([this] {
    _at_rest();
    render({});
  });
}

void SlotView::show_ghost(const std::string& unit_name, double pace, std::string_view cause) {
  constexpr Color FAINT{1, 1, 1, 0.55f};
  const bool burns = _dissolve(pace, cause, 0.7);
  _stop_fading();
  _parts->key.clear();
  const Content before = _parts->content;
  Content ghost = Content::ghost(unit_name);
  ghost.numbers = before.numbers, ghost.tips = before.tips, ghost.tooltip = before.tooltip, ghost.terms = before.terms;
  _show(std::move(ghost));
  _fit_keywords();
  _update_glow();
  if (Fx::tweens_on())
    for (Label* words : {_parts->name, _parts->hint}) {  // the damage number is still there
      words->set_alpha(0);
      tween(*words).wait(0.85 * pace).to(0.25 * pace, alpha_of(*words), 1.0f);
    }
  if (burns || !Fx::tweens_on()) {
    display().scale = {1, 1};
    tint = FAINT;
    return;
  }
  display().scale = both(1.1f);
  tint = STRUCK;
  _parts->fading = make_tween(*this);
  _parts->fading->to(0.7 * pace, tint_of(*this), FAINT).curve(Curve::sine_out);
  _parts->fading->with().to(0.7 * pace, zoom_of(*this), both(0.9f)).curve(Curve::sine_out);
  _parts->fading->to(0.2 * pace, zoom_of(*this), both(1));
}

// ----- Striking and being struck

void SlotView::lunge(Vec2 toward, double pace, bool heavy, std::string_view style) {
  SlotEvent event;
  event.kind = SlotEvent::Kind::lunge;
  event.pace = pace, event.toward = toward, event.heavy = heavy, event.style = style;
  view_event(event);
  if (!Fx::tweens_on()) return impacted();
  _raise(true, true);

  const Blow& blow = heavy ? HEAVY : NORMAL;
  const Vec2 way = toward - global_layout_transform() * (size() / 2), ahead = way.normalized();
  const float length = way.length();
  Tween& motion = tween(*this);
  if (style == "dash") {
    constexpr double DASH = 0.06;
    const double crouch = (blow.wind_up + blow.strike - DASH) * pace;
    motion.to(crouch, shift_of(*this), ahead * -6).curve(Curve::sine_out);
    motion.with().to(crouch, zoom_of(*this), Vec2(1.04f, 0.94f)).curve(Curve::sine_out);
    motion.to(DASH * pace, shift_of(*this), ahead * std::min(0.6f * length, 170.0f)).curve(Curve::expo_in);
    motion.with().to(DASH * pace, zoom_of(*this), both(1.06f));
  } else {
    const bool swings = style == "heavy";
    const float pull = swings ? 36 : heavy ? 28 : 16, grow = swings ? 1.24f : heavy ? 1.17f : 1.08f;
    const float reach = swings ? std::min(0.58f * length, 160.0f) : std::min(blow.share * length, blow.most);
    motion.to(blow.wind_up * pace, shift_of(*this), ahead * -pull).curve(Curve::sine_out);
    motion.with().to(blow.wind_up * pace, zoom_of(*this), both(grow)).curve(Curve::sine_out);
    motion.to(blow.strike * pace, shift_of(*this), ahead * reach).curve(Curve::quart_in);
  }
  motion.call([this] { impacted(); });
  motion.wait(blow.rest * pace);
  motion.to(blow.back * pace, shift_of(*this), Vec2()).curve(Curve::back_out);
  motion.with().to(blow.back * pace, zoom_of(*this), both(1)).curve(Curve::back_out);
  motion.call([this] { _raise(false); });
}

void SlotView::flash(Color color, double pace, double hold) {
  SlotEvent event;
  event.kind = SlotEvent::Kind::flash;
  event.color = color, event.pace = pace, event.hold = hold;
  view_event(event);
  if (Fx::tweens_on()) {
    Tween& motion = tween(*this).to(0.1 * pace, tint_of(*this), color);
    if (hold > 0) motion.wait(hold);
    motion.to(0.4 * pace, tint_of(*this), WHITE);
  }
  glow_pulse(color);
  if (Fx::motion_on() && _parts->face) _parts->face->flash(color.lightened(0.4f));
}

void SlotView::glow_pulse(Color color, float peak, double seconds) {
  SlotEvent event;
  event.kind = SlotEvent::Kind::glow;
  event.color = color;
  view_event(event);
  if (_parts->glow && _parts->content.state == SlotState::unit)
    _parts->glow->pulse(color.lightened(0.2f), peak, seconds);
}

void SlotView::shake(double pace, double hold) {
  constexpr double STEP = 0.04;
  _emit(SlotEvent::Kind::shake, pace, hold);
  if (!Fx::tweens_on()) return;
  Tween& motion = tween(*this);
  if (hold > 0) motion.wait(hold);
  for (const float x : {-7, 7, -5, 5, 0}) motion.to(STEP * pace, shift_of(*this), Vec2(x, 0));
}

void SlotView::slide_from(const SlotView& other, double pace) {
  constexpr double TIME = 0.35;
  SlotEvent event{.kind = SlotEvent::Kind::slide, .pace = pace};
  event.toward = other.effect_rect().center();
  view_event(event);
  if (!Fx::flights_on()) return;
  _raise(true);
  display().pixels = event.toward - effect_rect().center();
  tween(*this).to(TIME * pace, shift_of(*this), Vec2()).curve(Curve::cubic_out).call([this] { _raise(false); });
}

void SlotView::plug_module(CardRef module, double pace) {
  if (!TouchKit::is_phone()) _drop_chip(module, pace);  // a phone's card is too narrow for the chip's text
  flash(ModuleChip::slot_color(ModuleChip::TACTICAL));
  shake();
}

void SlotView::_drop_chip(CardRef module, double pace) {
  constexpr Color BRIGHT{2, 2, 2.2f};
  if (!_parts->chip) {
    _parts->chip = &_parts->overlay->add<ModuleChip>();
    _place_parts();
  }
  ModuleChip& chip = *_parts->chip;
  chip.show_module(module, ModuleChip::TACTICAL, _whole_box().x - 8);
  if (!Fx::tweens_on()) return;
  chip.display().pixels = {0, -34}, chip.display().scale = both(1.35f);
  chip.tint = BRIGHT;
  Tween& motion = tween(chip);
  motion.to(0.35 * pace, shift_of(chip), Vec2()).curve(Curve::bounce_out);
  motion.with().to(0.35 * pace, zoom_of(chip), both(1)).curve(Curve::back_out);
  motion.with().to(0.5 * pace, tint_of(chip), WHITE);
}

// ----- Card moments

void SlotView::play_moment(const CardMomentFx::Sequences& sequences, double pace) {
  constexpr double SHORTEST = 0.01;
  _stop_moment();
  if (sequences.empty() || !CardMomentFx::active()) return;
  SlotEvent event;
  event.kind = SlotEvent::Kind::moment;
  event.pace = pace, event.sequences = sequences;
  view_event(event);

  const DisplayOffset& offset = display();
  const bool arriving = tint.a < 1 && (_parts->reveal || offset.scale != Vec2(1, 1) || offset.pixels != Vec2());
  const bool fades = std::any_of(sequences.begin(), sequences.end(), [](const MotionSequence& sequence) {
    return std::any_of(sequence.tracks.begin(), sequence.tracks.end(),
                       [](const MotionTrack& track) { return track.prop == "opacity"; });
  });
  const Parts::Pose rest{scale(), offset.share, rotation(), arriving ? 1 : tint.a, fades};
  _parts->moment_rest = rest;
  set_pivot(size() / 2);
  const double length = CardMomentFx::length_of(sequences);
  _parts->moment = make_tween(*this);
  _parts->moment->each(std::max(length * pace, SHORTEST), [this, sequences, rest, length](float t) {
    const CardMomentFx::Pose pose = CardMomentFx::pose(sequences, length * t);
    set_scale(rest.scale * pose.scale);
    set_rotation(rest.rotation + pose.rotation * std::numbers::pi_v<float> / 180);
    display().share = rest.share + pose.offset / SIZE;
    if (rest.fades) tint.a = rest.alpha * pose.opacity;
  });
  _parts->moment->call([this] { _stop_moment(); });
}

bool SlotView::is_playing_moment() const { return _parts->moment && _parts->moment->running(); }

void SlotView::_stop_moment() {
  if (const TweenRef running = std::exchange(_parts->moment, nullptr)) running->stop();
  const std::optional<Parts::Pose> rest = std::exchange(_parts->moment_rest, std::nullopt);
  if (!rest) return;
  set_scale(rest->scale);
  set_rotation(rest->rotation);
  display().share = rest->share;
  if (rest->fades) tint.a = rest->alpha;
}

// ----- While something is dragged

void SlotView::highlight(bool on) {
  constexpr Color GREENISH{0.75f, 1, 0.8f};
  constexpr double BEAT = 0.45;
  if (on == _valid) return;
  _valid = on;
  SlotEvent event;
  event.kind = SlotEvent::Kind::highlight, event.on = on;
  view_event(event);
  if (const TweenRef running = std::exchange(_parts->pulse, nullptr)) running->stop();
  tint = WHITE;
  if (on && !_parts->glow && Fx::tweens_on()) {
    _parts->pulse = make_tween(*this);
    _parts->pulse->to(BEAT, tint_of(*this), GREENISH).to(BEAT, tint_of(*this), WHITE).loops();
  }
  _apply_outline();
  _parts->ground->redraw();
  _parts->overlay->redraw();
  _update_glow();
}

void SlotView::dim(bool on) {
  if (on == _dimmed) return;
  _dimmed = on;
  SlotEvent event;
  event.kind = SlotEvent::Kind::dim, event.on = on;
  view_event(event);
  if (!_valid) tint = on ? DIMMED : WHITE;
}

}  // namespace qm
