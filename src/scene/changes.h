// Where a screen differs from the one before, told by what each item on it looked like.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "base/color.h"
#include "base/geometry.h"

namespace qm {

class Changes {
 public:
  struct Item {
    Rect bounds;              // in pixels
    uint64_t state;           // equal: it looks the same
    Rect hides;               // what lies below it here cannot be seen
    std::vector<Rect> spots;  // where it draws, when that is little of its bounds
  };
  // The regions to draw anew: few, none touching another.
  std::vector<Rect> since(const std::vector<Item>& items, Vec2 pixels, Color clear);

 private:
  std::vector<Rect> _differences(const std::vector<Item>& items);
  static void _add(std::vector<Rect>& regions, const std::vector<Item>& items, size_t above, const Item& changed);

  std::vector<Item> _seen;
  Vec2 _pixels;
  Color _clear;
};

}  // namespace qm
