/*
 * Turns an amount and its maximum into two shares, the fill and a trail that is never shorter, and
 * hands both to the shader's material. set_amount decides whether they jump or move; its tweens
 * write through _set_value and _set_trail, which keep the trail from falling behind the fill.
 * Without a shader, draw paints a plain bar of the fill alone.
 */
#include "ui/toolkit/liquid_bar.h"

#include <algorithm>
#include <cmath>

#include "ui/toolkit/fx.h"

namespace qm {

namespace {

constexpr float LEAST = 0.0001f;
// Relative above 1, absolute below: at 1000 a difference of 0.005 still counts as the same amount.
bool same(float a, float b) { return std::abs(a - b) <= 1e-5f * std::max({1.0f, std::abs(a), std::abs(b)}); }

}  // namespace

LiquidBar::LiquidBar(int ticks) {
  pointer = Pointer::ignore;
  set_minimum({120, 18});
  const bool moves = Fx::motion_on();
  material = Fx::material("bar_fill_liquid");
  set_ticks(ticks);
  material->set("wave_amp", moves ? 0.012f : 0);
  material->set("pulse_amount", moves ? 0.25f : 0);
  material->set("flash", 0.0f);
  _set_value(0);
}

void LiquidBar::refit() {
  material->set("rect_size", size());
  material->set("corner_px", std::min(0.45f * size().y, 12.0f));
  redraw();
}

void LiquidBar::draw(Canvas& canvas) {
  if (!material->shader.empty()) return canvas.rect({{}, size()}, {1, 1, 1});
  canvas.rounded_rect({{}, size()}, size().y * 0.45f, {0, 0, 0, 0.45f});  // a plain bar without the shader
  const auto* fill = material->get("fill_color");
  if (fill && _value > 0)
    canvas.rounded_rect({{}, {size().x * _value, size().y}}, size().y * 0.45f, std::get<Color>(*fill));
}

void LiquidBar::_set_value(float value) {
  _value = value;
  material->set("value", value);
  _set_trail(std::max(_trail, value));
  if (material->shader.empty()) redraw();
}
void LiquidBar::_set_trail(float trail) {
  _trail = std::max(trail, _value);
  material->set("trail", _trail);
}

void LiquidBar::set_amount(float value, float maximum, Color fill, bool animate) {
  // LEAST keeps a maximum of 0 from dividing by zero: 0 of 0 gives 0, 5 of 0 gives 1.
  const float target = std::clamp(value / std::max(maximum, LEAST), 0.0f, 1.0f);
  const bool changed = !same(value, amount) || !same(maximum, max_amount);
  amount = value, max_amount = maximum;
  material->set("fill_color", fill);
  material->set("fill_color_hi", fill.lightened(0.45f));
  material->set("trail_color", trail_color);
  if (_animation) _animation->stop();
  _animation = nullptr;
  if (!animate || !_seen || !changed || !Fx::motion_on()) {
    _seen = true;
    _set_value(target);
    // _set_value only ever pushes the trail up, so after a jump down it has to be brought to the
    // target here.
    return _set_trail(target);
  }

  _animation = make_tween(*this);
  if (target < _value - LEAST) {
    // From 0.8 to 0.5 the fill jumps at once, while the trail waits at 0.8 for 0.3 s and then
    // drains for 0.45 s. Hit again on the way, it starts from where it stands.
    const float from = std::max(_trail, _value);
    _set_value(target);
    _set_trail(from);
    _flash(trail_color);
    _animation->each(DRAIN, from, target, [this](float now) { _set_trail(now); })
        .curve(Curve::cubic_in_out)
        .delay(DAMAGE_WAIT);
  } else {
    _set_trail(_value);
    _flash({0.6f, 1, 0.8f});
    _animation->each(DRAIN, _value, target, [this](float now) { _set_value(now); }).curve(Curve::cubic_out);
  }
}

void LiquidBar::_flash(Color color) {
  if (_flashing) _flashing->stop();
  material->set("flash_color", color.lightened(0.3f));
  _flashing = make_tween(*this);
  _flashing->from_to(FLASH, parameter_of(material, "flash"), 1.0f, 0.0f).curve(Curve::quad_out);
}

}  // namespace qm
