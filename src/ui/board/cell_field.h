// Lays out the cells of one lane on one side: in a row, or folded like a honeycomb where the window is tall. Then every
// other cell stands in a second row, away from the lane's strip, between the shoulders of its neighbours.
#pragma once

#include "scene/containers.h"

namespace qm {

class CellField : public Container {
 public:
  explicit CellField(bool own) : _own(own) {}
  void set_gap(float gap);
  void fold(bool on);
  static Vec2 span(int cells, bool folded);  // across and down, in cells

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;

 private:
  static constexpr float ROW = 0.965f;  // of a cell's height, from one row to the next
  Vec2 _cell() const;
  bool _own, _folded = false;
  float _gap = 0;
};

}  // namespace qm
