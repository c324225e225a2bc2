/*
 * Runs animations from one list of live tweens, which the frame update walks in the order of their
 * making. Each tween holds its steps in a queue and plays them in groups: neighbours joined by
 * with() share one clock, and time left over when a group ends goes to the next one. A step first
 * runs its begin function, then gets eased progress up to exactly 1. The properties at hand wrap a
 * control or material as a getter and setter for such steps to drive. Ending a tween only marks
 * it; the list is cleaned after the walk.
 */
#include "scene/tween.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "scene/stage_impl.h"

namespace qm {

namespace {

// Holds a reference to each tween until it is over, which is why a caller may drop its own. Later
// entries write after earlier ones within a frame.
std::vector<TweenRef> running;  // in the order in which they were made

// ---- Curves ----

float bounce_out(float t) {
  // Four parabolas of equal steepness, shifted so that they meet at 1. For t = 0.5 the second
  // applies: 0.5 - 1.5 / 2.75 is about -0.045, and the result about 0.766.
  constexpr float STEEP = 7.5625f, PART = 2.75f;
  if (t < 1 / PART) return STEEP * t * t;
  if (t < 2 / PART) return t -= 1.5f / PART, STEEP * t * t + 0.75f;
  if (t < 2.5f / PART) return t -= 2.25f / PART, STEEP * t * t + 0.9375f;
  return t -= 2.625f / PART, STEEP * t * t + 0.984375f;
}

// Each family is defined by its ease-in curve. Ease-out is its mirror image, and in-out is one after the other.
using StartOfCurve = float (*)(float t);
struct Family {
  std::string_view name;
  StartOfCurve start;
};
// The order must match the Curve enum, which lists in, out and in-out for each family after
// linear; ease and curve_named compute their places from it.
constexpr std::array<Family, 8> FAMILIES{{
    {"sine", [](float t) { return 1 - std::cos(t * PI / 2); }},
    {"quad", [](float t) { return t * t; }},
    {"cubic", [](float t) { return t * t * t; }},
    {"quart", [](float t) { return t * t * t * t; }},
    {"expo", [](float t) { return std::pow(2.0f, 10 * (t - 1)); }},
    {"back", [](float t) { return t * t * (2.70158f * t - 1.70158f); }},
    {"bounce", [](float t) { return 1 - bounce_out(1 - t); }},
    {"elastic", [](float t) { return -std::pow(2.0f, 10 * (t - 1)) * std::sin((t - 1.075f) * 2 * PI / 0.3f); }},
}};

}  // namespace

// The ends are pinned because a curve need not reach them by itself: expo starts at 2^-10, not 0.
// In between, quad_out is 5, so place 4 selects family 1 and way 1, and t = 0.5 gives 1 - 0.25 =
// 0.75.
float ease(Curve curve, float t) {
  if (t <= 0) return 0;
  if (t >= 1) return 1;
  if (curve == Curve::linear) return t;
  const int place = static_cast<int>(curve) - 1;
  const StartOfCurve start = FAMILIES[place / 3].start;
  switch (place % 3) {
    case 0: return start(t);
    case 1: return 1 - start(1 - t);
    default: return t < 0.5f ? start(2 * t) / 2 : 1 - start(2 - 2 * t) / 2;
  }
}

// The name may have the family or the way first: "quad_out", "out_quad".
Curve curve_named(std::string_view name, Curve fallback) {
  if (name == "linear") return Curve::linear;
  for (size_t i = 0; i < FAMILIES.size(); ++i) {
    const size_t at = name.find(FAMILIES[i].name);
    if (at == name.npos) continue;
    // What remains without the family and the underscores is the way: "quad_in_out" and
    // "in_out_quad" both leave "inout". An unknown remainder lets the search go on and end in the
    // fallback.
    std::string way(name);
    way.erase(at, FAMILIES[i].name.size());
    std::erase(way, '_');
    const int first = static_cast<int>(i) * 3 + 1;
    if (way == "in") return Curve(first);
    if (way == "out") return Curve(first + 1);
    if (way.empty() || way == "inout") return Curve(first + 2);
  }
  return fallback;
}

// ---- Properties ----

namespace {

// Once the control is gone, reading gives a default value and writing does nothing, so a property
// may outlive its control.
template <class T, class Get, class Set>
Property<T> property(Control& control, Get get, Set set) {
  const Ref<Control> held(control);
  return {[held, get] { return held ? get(*held) : T{}; },
          [held, set](T value) {
            if (held) set(*held, value);
          }};
}

}  // namespace

// Shares the tint with tint_of, which writes the alpha as well; tweens of both on one control
// therefore compete for it.
Property<float> alpha_of(Control& control) {
  return property<float>(
      control, [](Control& c) { return c.tint.a; }, [](Control& c, float value) { c.tint.a = value; });
}
Property<Color> tint_of(Control& control) {
  return property<Color>(
      control, [](Control& c) { return c.tint; }, [](Control& c, Color value) { c.tint = value; });
}
Property<Vec2> position_of(Control& control) {
  return property<Vec2>(
      control, [](Control& c) { return c.position(); }, [](Control& c, Vec2 to) { c.set_position(to); });
}
Property<Vec2> scale_of(Control& control) {
  return property<Vec2>(
      control, [](Control& c) { return c.scale(); }, [](Control& c, Vec2 to) { c.set_scale(to); });
}
Property<float> rotation_of(Control& control) {
  return property<float>(
      control, [](Control& c) { return c.rotation(); }, [](Control& c, float to) { c.set_rotation(to); });
}
Property<Vec2> shift_of(Control& control) {
  return property<Vec2>(
      control, [](Control& c) { return c.display().pixels; }, [](Control& c, Vec2 to) { c.display().pixels = to; });
}
Property<Vec2> share_of(Control& control) {
  return property<Vec2>(
      control, [](Control& c) { return c.display().share; }, [](Control& c, Vec2 to) { c.display().share = to; });
}
Property<Vec2> zoom_of(Control& control) {
  return property<Vec2>(
      control, [](Control& c) { return c.display().scale; }, [](Control& c, Vec2 to) { c.display().scale = to; });
}
Property<float> turn_of(Control& control) {
  return property<float>(
      control, [](Control& c) { return c.display().rotation; },
      [](Control& c, float to) { c.display().rotation = to; });
}
// A null material reads as 0 and ignores writes.
Property<float> parameter_of(const MaterialRef& material, std::string parameter) {
  return {[material, parameter] { return material ? material->number(parameter) : 0; },
          [material, parameter](float value) {
            if (material) material->set(parameter, value);
          }};
}

// ---- Building ----

TweenRef make_tween(Node& owner) {
  auto made = std::make_shared<Tween>();
  made->_owner = owner;
  running.push_back(made);
  return made;
}

Tween& Tween::step(double seconds, std::function<void(float)> apply, std::function<void()> begin) {
  // Adding at the end of a deque leaves references to its elements valid, so a step's own function
  // may add further steps while it runs.
  Step& added = _steps.emplace_back();
  added.seconds = seconds;
  added.apply = std::move(apply);
  added.begin = std::move(begin);
  // The exchange uses up the request of with(), so it joins just this one step to the one before.
  added.with_last = std::exchange(_with_next, false);
  return *this;
}

Tween& Tween::each(double seconds, std::function<void(float)> call) { return step(seconds, std::move(call)); }
Tween& Tween::each(double seconds, float from, float target, std::function<void(float)> call) {
  return step(seconds, [from, target, call = std::move(call)](float t) { call(mix(from, target, t)); });
}
// With no duration the step is over as soon as its turn comes, and its function runs once per
// round.
Tween& Tween::call(std::function<void()> call) { return step(0, nullptr, std::move(call)); }
Tween& Tween::wait(double seconds) { return step(seconds, nullptr); }

Tween& Tween::with() {
  // Without a step before it there is nothing to join, so the first step always opens a group.
  _with_next = !_steps.empty();
  return *this;
}
Tween& Tween::curve(Curve curve) {
  if (!_steps.empty()) _steps.back().curve = curve;
  return *this;
}
Tween& Tween::delay(double seconds) {
  if (!_steps.empty()) _steps.back().delay = seconds;
  return *this;
}
Tween& Tween::loops(int times) {
  _loops = times;
  return *this;
}
Tween& Tween::while_paused() {
  _paused_too = true;
  return *this;
}
Tween& Tween::speed(float factor) {
  _speed = factor;
  return *this;
}

// ---- Running ----

bool Tween::running() const { return _running; }
void Tween::stop() { _over(false); }

// The flag falls before anyone is told, so a handler that calls stop or finish again has no
// effect. A stopped tween skips on_finished but still completes done.
void Tween::_over(bool finished) {
  if (!_running) return;
  _running = false;
  if (finished) on_finished.emit();
  done.finish({});
}

bool Tween::_run_together(size_t end, bool to_end, double& length) {
  bool all_over = true;
  for (size_t i = _at; i < end && _running; ++i) {
    Step& step = _steps[i];
    // Finished steps count too, since the caller subtracts the length of the longest one in the
    // group.
    length = std::max(length, step.delay + step.seconds);
    if (step.over) continue;
    const double time = _time - step.delay;
    if (time < 0 && !to_end) {
      all_over = false;
      continue;
    }
    // Marked before the callbacks run. With a delay of 0.1 and 0.3 seconds, a group time of 0.25
    // gives progress 0.15 / 0.3 = 0.5.
    step.over = to_end || time >= step.seconds;
    if (!step.begun) {
      step.begun = true;
      if (step.begin) step.begin();
    }
    // The begin function may have stopped the tween, hence the second check. A step that is over
    // gets 1 directly, which also avoids dividing by a duration of 0.
    if (step.apply && _running) step.apply(step.over ? 1 : ease(step.curve, static_cast<float>(time / step.seconds)));
    all_over = all_over && step.over;
  }
  return all_over;
}

// After the last step: starts the next loop, or ends.
bool Tween::_next_round() {
  double length = 0;
  for (Step& step : _steps) {
    length += step.delay + step.seconds;
    // Begin functions run again in the new round, so a step made by to() reads its starting value
    // afresh.
    step.begun = step.over = false;
  }
  _at = 0;
  // The count includes the round just played: loops(3) goes from 3 to 2 to 1 and ends after the
  // third.
  if (_loops == 1 || _steps.empty()) return false;
  if (_loops > 1)
    --_loops;
  else if (length <= 0)
    _time = 0;  // an endless loop without any duration runs once a frame
  return true;
}

// One call can pass through several groups. With steps of 0.3 and 0.2 seconds and 0.4 to spend,
// the first ends and the second gets the remaining 0.1, half its way.
void Tween::_advance(double dt) {
  _time += dt * _speed;
  while (_running) {
    if (_at >= _steps.size()) {
      if (!_next_round()) return _over(true);
      // Without time left the new round waits for the next frame; this is also what breaks an
      // endless loop of no duration.
      if (_time <= 0) return;
    }
    size_t end = _at + 1;
    while (end < _steps.size() && _steps[end].with_last) ++end;
    double length = 0;
    if (!_run_together(end, false, length)) return;
    _time -= length;  // what is left of the frame belongs to the next steps
    _at = end;
  }
}

// Takes the steps one by one, even joined ones, and skips those already over. Rounds still due are
// not played.
void Tween::finish() {
  if (!_running) return;
  double length = 0;
  while (_running && _at < _steps.size()) _run_together(_at + 1, true, length), ++_at;
  _over(true);
}

namespace scene_detail {

void advance_tweens(double dt, bool paused) {
  const size_t count = running.size();  // those made meanwhile start with the next frame
  for (size_t i = 0; i < count && i < running.size(); ++i) {
    // The copy keeps the tween alive if a callback changes or clears the list.
    const TweenRef tween = running[i];
    const Node* owner = tween->_owner.get();
    // An owner that has not entered the tree yet merely holds its tween back; one that was ready
    // and has left ends it.
    if (!owner || (!owner->in_tree() && owner->was_ready()))
      tween->_over(false);
    else if (owner->in_tree() && runs(*owner, paused && !tween->_paused_too))
      tween->_advance(dt);
  }
  // Removal waits until here so that the indices above stay valid.
  std::erase_if(running, [](const TweenRef& tween) { return !tween->_running; });
}

// Only lets go of the references; no tween is marked as over or reports its end here.
void drop_tweens() { running.clear(); }

}  // namespace scene_detail
}  // namespace qm
