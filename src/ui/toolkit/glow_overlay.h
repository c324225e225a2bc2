// A glow around the outline of the control it lies in. Cards, board slots and the tutorial light up with it.
#pragma once

#include "scene/tween.h"
#include "scene/widgets.h"

namespace qm {

class GlowOverlay : public Control {
 public:
  static constexpr int SHAPE_RECT = 0;
  explicit GlowOverlay(int shape = SHAPE_RECT, float corner = 10, float inset = 0, float width = 10);

  float level() const { return _level; }
  void glow_to(Color color, float target, double seconds = 0.12);  // and rests there
  void snap_to(Color color, float target);
  void pulse(Color color, float peak, double seconds);  // and back to the resting level and color

  void draw(Canvas& canvas) override;
  void resized() override;

 protected:
  // Where every level takes effect; a glow that draws itself replaces it and begins with this one.
  virtual void set_level(float level);
  virtual void set_glow_color(Color color);
  Color glow_color() const { return _color; }

 private:
  void _stop();
  Property<float> _level_property();
  TweenRef _begin();
  float _level = 0, _rest_level = 0;
  Color _color{1, 1, 1}, _rest_color{1, 1, 1};
  TweenRef _animation;
};

}  // namespace qm
