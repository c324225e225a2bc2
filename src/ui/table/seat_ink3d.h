// The glowing ink in the channel around a seat. It shows whose seat it is, what happens there and where a dragged card
// may go.
#pragma once

#include "scene/tween.h"
#include "ui/table/table_eye.h"

namespace qm {

class SeatInk3D : public Control {
 public:
  SeatInk3D(const TableEye& eye, Vec3 middle);
  // `cover`: how much of the stone's own color the ink hides. Light alone would turn green into white on blue stone.
  void glow_to(Color color, float strength, double seconds, float cover = 0);
  void run_around(Color color, double seconds);  // once, from the top
  void drain();                                  // empty until flow_in
  void flow_in(double delay, double seconds);
  Color color() const { return _color; }
  float strength() const { return _strength; }
  void draw(Canvas& canvas) override;

 private:
  void _add_ink(std::vector<Vertex>& corners, Color light, float from, float to) const;  // shares of a turn

  const TableEye& _eye;
  const Vec3 _middle;
  Color _color{1, 1, 1}, _runner{1, 1, 1};
  float _strength = 0, _cover = 0, _filled = 1, _run = 0;
  TweenRef _changing, _running;
};

}  // namespace qm
