// Animations: a chain of steps bound to a node and gone with it.
//
//   tween(card).to(0.3, alpha_of(card), 0.0f).curve(Curve::quad_out).with().to(0.3, shift_of(card), {0, -40});
//   tween(card).wait(0.2).call([&] { ... });
//
// Steps run one after the other; `with()` starts the next one together with the one before. Properties hold their
// control weakly. When several tweens write one property, the one that was made last wins.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "base/task.h"
#include "scene/control.h"
#include "scene/shader.h"

namespace qm {

namespace scene_detail {
void advance_tweens(double dt, bool paused);
}

enum class Curve {
  linear,
  sine_in,
  sine_out,
  sine_in_out,
  quad_in,
  quad_out,
  quad_in_out,
  cubic_in,
  cubic_out,
  cubic_in_out,
  quart_in,
  quart_out,
  quart_in_out,
  expo_in,
  expo_out,
  expo_in_out,
  back_in,
  back_out,
  back_in_out,
  bounce_in,
  bounce_out,
  bounce_in_out,
  elastic_in,
  elastic_out,
  elastic_in_out,
};
float ease(Curve curve, float t);
Curve curve_named(std::string_view name, Curve fallback = Curve::linear);  // "quad_out", "out_quad"; "quad": in and out

template <class T>
struct Property {
  std::function<T()> get;
  std::function<void(T)> set;
};
Property<float> alpha_of(Control& control);
Property<Color> tint_of(Control& control);
Property<Vec2> position_of(Control& control);
Property<Vec2> scale_of(Control& control);  // of the layout transform
Property<float> rotation_of(Control& control);
Property<Vec2> shift_of(Control& control);  // display offset in pixels
Property<Vec2> share_of(Control& control);  // display offset as a share of the size
Property<Vec2> zoom_of(Control& control);   // display scale
Property<float> turn_of(Control& control);  // display rotation
Property<float> parameter_of(const MaterialRef& material, std::string parameter);
// One component alone: part_of(position_of(card), &Vec2::x)
template <class T>
Property<float> part_of(Property<T> whole, float T::*part) {
  return {[whole, part] { return whole.get().*part; },
          [whole, part](float value) {
            T now = whole.get();
            now.*part = value;
            whole.set(now);
          }};
}

class Tween {
 public:
  template <class T>
  Tween& to(double seconds, Property<T> property, T target) {
    auto from = std::make_shared<T>();
    return step(
        seconds, [property, from, target](float t) { property.set(mix(*from, target, t)); },
        [property, from] { *from = property.get(); });
  }
  template <class T>
  Tween& from_to(double seconds, Property<T> property, T from, T target) {
    return step(seconds, [property, from, target](float t) { property.set(mix(from, target, t)); });
  }
  Tween& each(double seconds, std::function<void(float)> call);  // with a value from 0 to 1, eased
  Tween& each(double seconds, float from, float target, std::function<void(float)> call);
  Tween& call(std::function<void()> call);
  Tween& wait(double seconds);
  Tween& with();                 // the next step runs together with the last one
  Tween& curve(Curve curve);     // of the last step
  Tween& delay(double seconds);  // of the last step
  Tween& loops(int times = 0);   // 0: without end
  Tween& while_paused();
  Tween& speed(float factor);  // may change while it runs
  void stop();                 // leaves every value where it is
  void finish();               // jumps to the end and runs the remaining calls in order
  bool running() const;
  Signal<> on_finished;
  Completion<Done> done;  // co_await animation.done waits until the tween ends in any way

  Tween& step(double seconds, std::function<void(float)> apply, std::function<void()> begin = nullptr);

 private:
  friend std::shared_ptr<Tween> make_tween(Node& owner);
  friend void scene_detail::advance_tweens(double dt, bool paused);
  struct Step {
    double seconds, delay = 0;
    Curve curve = Curve::linear;
    bool with_last = false, begun = false, over = false;
    std::function<void(float)> apply;
    std::function<void()> begin;
  };
  template <class T>
  static T mix(const T& a, const T& b, float t) {
    if constexpr (std::is_same_v<T, Color>)
      return a.mixed(b, t);
    else
      return a + (b - a) * t;
  }
  void _advance(double dt);
  bool _run_together(size_t end, bool to_end, double& length);  // true when all steps up to `end` are over
  bool _next_round();
  void _over(bool finished);

  std::deque<Step> _steps;  // steps may be added while one runs
  Ref<Node> _owner;
  size_t _at = 0;    // first of the steps that run together now
  double _time = 0;  // since these steps began
  float _speed = 1;
  int _loops = 1;
  bool _running = true, _with_next = false, _paused_too = false;
};
using TweenRef = std::shared_ptr<Tween>;

// Starts at the next update after the steps were added. Keep the reference only to stop or await it.
TweenRef make_tween(Node& owner);
inline Tween& tween(Node& owner) { return *make_tween(owner); }  // kept alive until it is over

}  // namespace qm
