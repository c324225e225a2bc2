// Lays out one side's cells of a lane: in a row, or as a honeycomb in tall windows. There every other cell stands in a
// second row, farther from the lane's strip, that interlocks with the first.
#pragma once

#include "scene/containers.h"

namespace qm {

class CellField : public Container {
 public:
  explicit CellField(bool own) : _own(own) {}
  void set_gap(float gap);
  void fold(bool on);
  static Vec2 span(int cells, bool folded);  // width and height, in cells

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;

 private:
  static constexpr float ROW = 0.965f;  // distance between rows, as a share of a cell's height
  Vec2 _cell() const;
  bool _own, _folded = false;
  float _gap = 0;
};

}  // namespace qm
