// The motions of a card on the 3D table. Each matches the flat slot's motion of the same name, in table units.

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "ui/effects/card_moment_fx.h"
#include "ui/table/card3d.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

constexpr Vec3 even(float scale) { return {scale, scale, scale}; }
// So narrow that the face can hardly be seen, which is when flip() swaps it.
constexpr Vec3 EDGE_ON{0.02f, 1, 1.06f};

// Times are in seconds at pace 1. The card covers `share` of the distance, but no more than
// `reach` units.
struct Lunge {
  double wind_up, strike, rest, back;
  float share, reach;
};
// The usual blow lands after 0.44 s and is over after 0.98; the mighty one lands after 0.56 and is
// over after 1.3.
constexpr Lunge USUAL{0.3, 0.14, 0.14, 0.4, 0.42f, 1.6f}, MIGHTY{0.46, 0.1, 0.24, 0.5, 0.5f, 1.9f};

}  // namespace

// Each change refreshes, since overlay, shadow and glow are drawn from where the pivot is.
Property<Vec3> Card3D::_spot() {
  return {[this] { return _pivot->position; }, [this](Vec3 at) { _pivot->position = at, refresh(); }};
}
Property<Vec3> Card3D::_size() {
  return {[this] { return _pivot->scale; }, [this](Vec3 size) { _pivot->scale = size, refresh(); }};
}
// One factor of the card's alpha, so it has to go through the tint.
Property<float> Card3D::_presence() {
  return {[this] { return _there; }, [this](float there) { _there = there, _apply_feedback(); }};
}

// Every action that moves the card starts here. Older ones are stopped first, because they write
// to the same pivot; it stays where they left it, and the new action goes on from there unless it
// sets a start.
Tween& Card3D::_act(bool raised) {
  if (_action) _action->stop();
  if (_posing) _posing->stop();
  // The tween that would have brought it to 1 has just been stopped, and the card would stay half
  // faded.
  if (_there < 1) _there = 1, _apply_feedback();  // it was still arriving
  _action = make_tween(*this);
  if (raised) set_layer(1);
  return *_action;
}

// Up as the camera sees it; otherwise the outermost cards would leave the window as they rise.
Vec3 Card3D::_up(float height) const { return {-_place->position.x * height / _eye.camera().position.y, height, 0}; }

// Reads the hover as it is now: _pose() leaves the pivot alone during an action, so a change of
// hover takes effect here. A back keeps its rotation, as hovering may have it leaning.
void Card3D::_to_rest() {
  _pivot->position = {0, _lift, 0}, _pivot->scale = even(_hovered ? hover_scale : 1);
  if (lab_card()) _pivot->rotation = {0, 0, 0};
  set_layer(_hovered ? 1 : 0);
  refresh();
}

// ----- Striking

// The card leans into the blow, its face toward the target.
void Card3D::lunge(Vec3 target, double pace, bool heavy, std::string_view style) {
  // Wind up, strike, rest and return run one after the other on the pivot, while the place stays
  // put. `impacted` is sent once the strike has arrived, from where the pivot then is.
  constexpr float LEAN = 10;  // degrees
  constexpr double DASH = 0.06;
  Vec3 way = target - _place->position;
  way.y = 0;
  const float distance = glm::length(way);
  // A target at the card's own place gives no direction, and dividing by its length would fail;
  // the blow then goes toward negative z.
  const Vec3 ahead = distance > 0.001f ? way / distance : Vec3(0, 0, -1);
  constexpr float HALF = 0.62f;  // of a card, to its edge
  const auto strike = [this, ahead, heavy, pace] {
    const Vec3 middle = _place->position + _pivot->position;
    impacted({Vec3(middle.x, 0, middle.z) + ahead * HALF, heavy, pace});
  };
  // Without motion the blow still counts: listeners get `impacted` at once, within this call.
  if (!Fx::tweens_on()) return strike();

  const Lunge& blow = heavy ? MIGHTY : USUAL;
  // For a target 3 units away that leaves 1.76. Very near ones still get 0.3, so that a movement
  // can be seen.
  const float room = std::max(distance - 2 * HALF, 0.3f);  // it stops where the edges meet: the target stays readable
  const auto at = [this, ahead](float along, float up) { return ahead * along + _up(up); };
  // The axis lies on the table, at right angles to the way, so that the top side tips toward the
  // target.
  const Vec3 lean = Vec3(ahead.z, 0, -ahead.x) * glm::radians(LEAN);
  // Does not refresh by itself: wherever it runs, the spot is moved beside it and does so.
  const Property<Vec3> turn{[this] { return _pivot->rotation; }, [this](Vec3 to) { _pivot->rotation = to; }};
  Tween& motion = _act();
  if (style == "dash") {
    // The crouch fills the time of wind-up and strike except for the dash, so a dash lands at the
    // same moment as the other styles: 0.38 and 0.06 s make the usual 0.44.
    const double crouch = (blow.wind_up + blow.strike - DASH) * pace;
    motion.to(crouch, _spot(), at(-0.1f, 0.12f)).curve(Curve::sine_out);
    motion.with().to(crouch, _size(), Vec3(1.04f, 1, 0.94f));
    motion.to(DASH * pace, _spot(), at(std::min({0.6f * distance, 2.3f, room}), 0.15f)).curve(Curve::expo_in);
    motion.with().to(DASH * pace, _size(), even(1.06f));
    motion.with().to(DASH * pace, turn, lean);
  } else {
    // The style sets the swing, whereas `heavy` sets the times and, without a swing, the share and
    // reach.
    const bool swings = style == "heavy";
    const float back = swings ? 0.65f : heavy ? 0.5f : 0.28f, up = swings ? 0.8f : heavy ? 0.6f : 0.35f;
    // With the usual blow a target at 3 units gives 1.26, one at 5 units is held to 1.6, and one
    // at 1.5 to the 0.3 of `room`.
    const float reach =
        std::min(swings ? std::min(0.58f * distance, 2.2f) : std::min(blow.share * distance, blow.reach), room);
    motion.to(blow.wind_up * pace, _spot(), at(-back, up)).curve(Curve::sine_out);
    motion.with().to(blow.wind_up * pace, _size(), even(swings ? 1.24f : heavy ? 1.17f : 1.08f));
    motion.to(blow.strike * pace, _spot(), at(reach, 0.2f)).curve(Curve::quart_in);
    motion.with().to(blow.strike * pace, turn, lean).curve(Curve::quart_in);
  }
  motion.call(strike);
  motion.wait(blow.rest * pace);
  // The way back starts from where the card is when this step begins, and _lift is read as it
  // goes, so a hover that changed meanwhile does not make it jump at the end.
  motion.step(
      blow.back * pace,
      [this, spot = _spot()](float t) { spot.set(_struck_at + (Vec3(0, _lift, 0) - _struck_at) * t); },
      [this] { _struck_at = _pivot->position; });
  motion.curve(Curve::back_out);
  motion.with().to(blow.back * pace, _size(), even(1));
  motion.with().to(blow.back * pace, turn, Vec3(0, 0, 0));
  motion.call([this] { _to_rest(); });
}

// Has a tween of its own instead of _act(), so it runs beside an action. The flash stands at full
// strength during `hold` and only then fades.
void Card3D::hit_flash(Color color, double pace, double hold) {
  constexpr float STRENGTH = 0.5f;  // its face can still be read
  const Color bright = color.lightened(0.3f);
  if (!Fx::tweens_on()) return;
  flash(STRENGTH, bright);
  Tween& fading = tween(*this);
  if (hold > 0) fading.wait(hold);
  fading.each(0.3 * pace, STRENGTH, 0, [this, bright](float amount) { flash(amount, bright); }).curve(Curve::quad_out);
}

void Card3D::shake(double pace, double hold) {
  constexpr double STEP = 0.04;
  if (!Fx::tweens_on()) return;
  Tween& motion = tween(*this);
  if (hold > 0) motion.wait(hold);
  const Property<float> x{[this] { return _pivot->position.x; },
                          [this](float to) { _pivot->position.x = to, refresh(); }};
  // Five steps, 0.2 s at pace 1. The values are places around the middle, not offsets from where
  // the card is, and the last brings x back to 0.
  for (const float to : {-0.09f, 0.09f, -0.06f, 0.06f, 0.0f}) motion.to(STEP * pace, x, to);
}

// ----- Arriving

void Card3D::pop_in(double pace, std::string_view landing) {
  if (!Fx::tweens_on()) return play_art_intro();
  Tween& motion = _act();
  // Only after _act(), which would set a lower presence back to 1.
  _presence().set(0);
  const auto begin = [this](float scale, float up) { _pivot->scale = even(scale), _pivot->position = _up(up); };
  if (landing == "slam") {
    begin(1.3f, 2.4f);
    motion.to(0.2 * pace, _spot(), Vec3(0, 0, 0)).curve(Curve::quad_in);
    // Lands pressed flat, a little more in its height than in its width, and springs back below.
    motion.with().to(0.2 * pace, _size(), Vec3(0.94f, 0.94f, 0.846f)).curve(Curve::quad_in);
    motion.with().to(0.08 * pace, _presence(), 1.0f);
    // The shake takes 0.2 s and the springing back 0.24, so x is at rest before the action ends.
    motion.call([this, pace] { play_art_intro(), shake(pace); });
    motion.to(0.24 * pace, _size(), even(1)).curve(Curve::back_out);
  } else {
    const bool floats = landing == "float";
    const double fall = floats ? 0.7 : 0.45, grow = floats ? 0.7 : 0.5;
    begin(floats ? 1.05f : 0.55f, floats ? 1.1f : 1.4f);
    motion.to(fall * pace, _spot(), Vec3(0, 0, 0)).curve(floats ? Curve::sine_out : Curve::bounce_out);
    motion.with().to(grow * pace, _size(), even(1)).curve(floats ? Curve::sine_out : Curve::back_out);
    motion.with().to((floats ? 0.4 : 0.3) * pace, _presence(), 1.0f);
    // The art starts while the card is still coming down, 0.3 s into a fall of 0.45, or 0.5 into
    // 0.7 when it floats.
    motion.with().call([this] { play_art_intro(); }).delay((floats ? 0.5 : 0.3) * pace);
  }
  motion.call([this] { _to_rest(); });
}

void Card3D::fly_from(Vec3 start, double pace) {
  if (!Fx::tweens_on()) return play_art_intro();
  constexpr double FLIGHT = 0.34, SHOWN = 0.3;
  Tween& motion = _act();
  _presence().set(0.85f);
  // The place must already be the card's new one: the flight is an offset from it that shrinks to
  // nothing.
  const Vec3 from = start - _place->position + Vec3(0, 0.5f, 0);
  _pivot->position = from, _pivot->scale = even(0.8f);
  // Runs evenly, as the way across and the height each have a curve of their own: the card glides
  // sideways but bounces as it comes down.
  motion.each(FLIGHT * pace, [this, from](float t) {
    const float way = 1 - ease(Curve::sine_out, t);
    _pivot->position = {from.x * way, from.y * (1 - ease(Curve::bounce_out, t)), from.z * way};
    refresh();
  });
  motion.with().to(FLIGHT * pace, _size(), even(1)).curve(Curve::back_out);
  motion.with().to(SHOWN * pace, _presence(), 1.0f);
  motion.call([this] { play_art_intro(), _to_rest(); });
}

// As with a flight, the owner sets the new place first. If flights are off, the card is simply
// there.
void Card3D::slide_from(Vec3 start, double pace) {
  constexpr double TIME = 0.35;
  if (!Fx::flights_on()) return;
  Tween& motion = _act();
  _pivot->position = start - _place->position, _pivot->scale = even(1);
  refresh();
  motion.to(TIME * pace, _spot(), Vec3(0, 0, 0)).curve(Curve::cubic_out);
  motion.call([this] { _to_rest(); });
}

// ----- Turning over

void Card3D::flip(std::function<void()> swap, double pace) {
  // The swap is carried out even without motion, since it changes what the card shows.
  if (!Fx::tweens_on()) return swap();
  Tween& motion = _act();
  motion.to(0.22 * pace, _size(), EDGE_ON).curve(Curve::sine_in);
  motion.call(std::move(swap));
  motion.to(0.32 * pace, _size(), even(1)).curve(Curve::back_out);
  motion.with().each(0.4 * pace, 0.7f, 0, [this](float amount) { flash(amount); });
  motion.call([this] { _to_rest(); });
}

// Swaps nothing itself; the whole turn takes 0.28 s at pace 1.
void Card3D::turn_down(double pace) {
  if (!Fx::tweens_on()) return;
  Tween& motion = _act();
  motion.to(0.1 * pace, _size(), EDGE_ON).curve(Curve::sine_in);
  motion.to(0.11 * pace, _size(), Vec3(1.04f, 1, 1.04f)).curve(Curve::back_out);
  motion.to(0.07 * pace, _size(), even(1)).curve(Curve::quad_out);
  motion.call([this] { _to_rest(); });
}

// The card rises, narrows to its edge, opens again with a flash, hangs for a moment and drops.
// `landing` sets how fast it falls and how far it is pressed together.
void Card3D::reveal_slam(double pace, std::string_view landing) {
  if (!Fx::tweens_on()) return play_art_intro();
  const bool slams = landing == "slam", floats = landing == "float";
  const double drop = (slams ? 0.07 : floats ? 0.3 : 0.1) * pace;
  const Curve fall = floats ? Curve::sine_out : Curve::quad_in;
  Tween& motion = _act();
  motion.to(0.22 * pace, _spot(), _up(1.1f)).curve(Curve::back_out);
  motion.with().to(0.22 * pace, _size(), even(1.3f)).curve(Curve::back_out);
  motion.to(0.12 * pace, _size(), Vec3(0.02f, 1.3f, 1.3f)).curve(Curve::sine_in);
  motion.to(0.16 * pace, _size(), even(1.36f)).curve(Curve::back_out);
  motion.with().each(0.3 * pace, 0.8f, 0, [this](float amount) { flash(amount); });
  motion.wait(0.12 * pace);
  motion.to(drop, _spot(), Vec3(0, 0, 0)).curve(fall);
  motion.with().to(drop, _size(), even(slams ? 0.86f : floats ? 1 : 0.95f)).curve(fall);
  motion.call([this, floats] {
    if (!floats) shake();
    play_art_intro();
  });
  // A floating card comes down at its full size and has nothing to spring back from.
  if (!floats) motion.to((slams ? 0.24 : 0.18) * pace, _size(), even(1)).curve(Curve::back_out);
  motion.call([this] { _to_rest(); });
}

// ----- Moments

void Card3D::play_moment(const std::vector<MotionSequence>& sequences, double pace) {
  // Keeps a moment without length from becoming a tween of no duration.
  constexpr double SHORTEST = 0.01;
  _end_moment();
  if (sequences.empty()) return;
  const double length = CardMomentFx::length_of(sequences);
  _moment_run = make_tween(*this);
  _moment_run->each(std::max(length * pace, SHORTEST), [this, sequences, length](float t) {
    // The pace stretches only the tween, while the pose is asked for in the sequences' own time:
    // 0.6 s at pace 2 run for 1.2, and halfway the pose is that of 0.3.
    const CardMomentFx::Pose pose = CardMomentFx::pose(sequences, length * t);
    // From pixels of the face to units of the table. Down on the face becomes z, and the rotation
    // changes its sign because the table is seen from above.
    const Vec2 offset = pose.offset / CardFaceRenderer::FACE_SIZE * card_size;
    _moment->rotation.y = -glm::radians(pose.rotation);
    _moment->scale = {pose.scale.x, 1, pose.scale.y};
    _moment->position = {offset.x, 0, offset.y};
    _moment_alpha = pose.opacity;
    _apply_feedback();
  });
  _moment_run->call([this] { _end_moment(); });
}

// Serves both to break off a moment and as its last step. _moment_run is emptied before the stop,
// so is_playing_moment() is already false by then.
void Card3D::_end_moment() {
  if (const TweenRef running = std::exchange(_moment_run, nullptr)) running->stop();
  _moment->position = _moment->rotation = {0, 0, 0}, _moment->scale = even(1);
  if (std::exchange(_moment_alpha, 1.0f) != 1) _apply_feedback();
  refresh();
}

// ----- Burning away

void Card3D::dissolve(double pace, std::string_view cause, float seed) {
  constexpr double SECONDS = 0.7;
  constexpr float HEAT = 0.5f, RISE = 0.5f;
  // Nothing in the class takes this or _burnt back: a card that has burnt stays so.
  _dissolving = true;
  if (_pulse) _pulse->stop();
  set_glow({1, 0.4f, 0.3f}, 0);
  _burn = burn_color(cause), _seed = seed;
  // `finished` then comes within this call, so listeners have to be connected before it.
  if (!Fx::tweens_on()) return finished();
  // Not faded: the heat stays on the face while it burns.
  flash(HEAT, {1, 0.4f, 0.4f});
  // Without raising it, so a burning card keeps its layer.
  Tween& motion = _act(false);
  motion.each(SECONDS * pace, [this](float t) { _burnt = t, _apply_feedback(); }).curve(Curve::sine_in_out);
  motion.with().to(SECONDS * pace, _spot(), Vec3(_pivot->position.x, RISE, _pivot->position.z));
  // Needs no redraw of its own, as the rising spot beside it refreshes the shadow.
  motion.with().each(SECONDS * pace, 1, 0, [this](float strength) { _shadow_strength = strength; });
  motion.call([this] { finished(); });
}

}  // namespace qm
