// A bar filled with something that moves. After a loss the lost part stays for a moment and drains away.
#pragma once

#include "scene/tween.h"

namespace qm {

class LiquidBar : public Control {
 public:
  static constexpr double DAMAGE_WAIT = 0.3, DRAIN = 0.45, FLASH = 0.4;
  explicit LiquidBar(int ticks = 0);

  void set_amount(float value, float maximum, Color fill, bool animate = true);
  void set_ticks(int ticks) { material->set("segments", static_cast<float>(ticks)); }
  void refit();  // follows a new size; it does so by itself
  float ratio() const { return _value; }
  float trail_ratio() const { return _trail; }
  float amount = 0, max_amount = 1;  // as last set
  Color trail_color{1, 0.45f, 0.4f};

  void draw(Canvas& canvas) override;
  void resized() override { refit(); }

 private:
  void _set_value(float value);
  void _set_trail(float trail);
  void _flash(Color color);
  float _value = 0, _trail = 0;  // shares of the whole
  bool _seen = false;
  TweenRef _animation, _flashing;
};

}  // namespace qm
