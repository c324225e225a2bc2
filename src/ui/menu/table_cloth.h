// The cloth of the table look: the light around Play, the shadows of the stones, the brass between them, and the place
// that is printed on it for a hand of cards.
#pragma once

#include <vector>

#include "scene/control.h"

namespace qm {

class TableCloth : public Control {
 public:
  TableCloth();
  void show_stones(Vec2 play, float radius, const std::vector<Vec2>& around);
  void show_place(Vec2 middle, Vec2 half, float bow);  // `half` of its size; `bow`: how far the middle bends upward
  void press(size_t stone, bool down);                 // the shadow of a pressed stone moves closer
  void draw(Canvas& canvas) override;
  Control* glow;  // the light below the stones

  static constexpr Color LIGHT = Color::hex("ffce6e");
  static void draw_light(Canvas& canvas, Vec2 at, float radius, float strength, Blend blend);

 private:
  class Shadow;
  void _draw_brass(Canvas& canvas) const;
  void _draw_place(Canvas& canvas) const;

  Vec2 _play;
  float _radius = 0;
  std::vector<Shadow*> _shadows;
  Vec2 _place, _half;
  float _bow = 0;
};

}  // namespace qm
