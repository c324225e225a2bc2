#include "ui/toolkit/glow_overlay.h"

#include <algorithm>

#include "ui/toolkit/fx.h"

namespace qm {

GlowOverlay::GlowOverlay(int shape, float corner, float inset, float width) {
  pointer = Pointer::ignore;
  cover();
  hide();
  const bool moves = Fx::motion_on();
  material = Fx::material("outline_glow");
  material->set("shape", shape);
  material->set("corner_px", corner);
  material->set("inset_px", inset);
  material->set("width_px", width);
  material->set("intensity", 0.0f);
  material->set("pulse_amount", moves ? 0.3f : 0);
  material->set("shimmer", moves ? 0.5f : 0);
  material->set("rect_size", Vec2{});
  material->set("glow_color", _color);
}

// Level

void GlowOverlay::set_level(float level) {
  constexpr float LEAST_SHOWN = 0.01f;
  _level = level;
  material->set("intensity", level);
  set_visible(level > LEAST_SHOWN);
}

void GlowOverlay::set_glow_color(Color color) {
  _color = color;
  material->set("glow_color", color);
}

Property<float> GlowOverlay::_level_property() {
  return {[this] { return _level; }, [this](float level) { set_level(level); }};
}

void GlowOverlay::_stop() {
  if (_animation) _animation->stop();
  _animation = nullptr;
}

TweenRef GlowOverlay::_begin() {
  material->set("rect_size", size());
  _stop();
  return _animation = make_tween(*this);
}

void GlowOverlay::glow_to(Color color, float target, double seconds) {
  _rest_level = target, _rest_color = color;
  set_glow_color(color);
  const TweenRef animation = _begin();
  if (target > 0) show();
  animation->to(std::max(seconds, 0.01), _level_property(), target);
}

void GlowOverlay::snap_to(Color color, float target) {
  _rest_level = target, _rest_color = color;
  set_glow_color(color);
  _stop();
  set_level(target);
}

void GlowOverlay::pulse(Color color, float peak, double seconds) {
  set_glow_color(color);
  const TweenRef animation = _begin();
  show();
  animation->to(0.25 * seconds, _level_property(), peak)
      .curve(Curve::quad_out)
      .to(0.75 * seconds, _level_property(), _rest_level)
      .curve(Curve::sine_in)
      .call([this] { set_glow_color(_rest_color); });
}

// Drawing

void GlowOverlay::resized() {
  material->set("rect_size", size());
  redraw();
}

void GlowOverlay::draw(Canvas& canvas) {
  if (!material->shader.empty()) canvas.rect({{}, size()}, {1, 1, 1});
}

}  // namespace qm
