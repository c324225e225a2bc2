// A coarse grid of the screen's covered areas: a cheap test of whether rectangles may touch.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "base/geometry.h"

namespace qm {

class Cells {
 public:
  explicit Cells(Vec2 screen) : _scale(Vec2{SIDE, SIDE} / screen) {}

  void add(const Rect& pixels) {
    _visit(_rows, pixels, [](uint64_t& cells, uint64_t covered) { return cells |= covered, false; });
  }
  bool touches(const Rect& pixels) const {
    return _visit(_rows, pixels, [](uint64_t cells, uint64_t covered) { return (cells & covered) != 0; });
  }

 private:
  static constexpr int WORD = 64, SIDE = 2 * WORD;

  // Goes row by row, in two halves, until `call` returns true.
  template <class Rows, class Call>
  bool _visit(Rows& rows, const Rect& pixels, const Call& call) const {
    const auto cell = [](float at) { return std::clamp(static_cast<int>(at), 0, SIDE - 1); };
    const int left = cell(pixels.left() * _scale.x), right = cell(std::ceil(pixels.right() * _scale.x) - 1);
    const int top = cell(pixels.top() * _scale.y), bottom = cell(std::ceil(pixels.bottom() * _scale.y) - 1);
    for (int half = left / WORD; half <= right / WORD; ++half) {
      const int from = std::max(left - half * WORD, 0), to = std::min(right - half * WORD, WORD - 1);
      const uint64_t covered = (~0ull >> (WORD - 1 - (to - from))) << from;
      for (int y = top; y <= bottom; ++y)
        if (call(rows[half][y], covered)) return true;
    }
    return false;
  }

  std::array<std::array<uint64_t, SIDE>, 2> _rows{};
  Vec2 _scale;
};

}  // namespace qm
