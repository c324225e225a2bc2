// Finds the regions where a screen differs from the one before, by comparing its items.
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
    uint64_t state;           // items with the same state look the same
    Rect hides;               // area where the item hides all that is below it
    std::vector<Rect> spots;  // the parts it draws on, if they are a small share of its bounds
  };
  // The regions to redraw: a few that don't touch each other.
  std::vector<Rect> since(const std::vector<Item>& items, Vec2 pixels, Color clear);

 private:
  std::vector<Rect> _differences(const std::vector<Item>& items);
  static void _add(std::vector<Rect>& regions, const std::vector<Item>& items, size_t above, const Item& changed);

  std::vector<Item> _seen;
  Vec2 _pixels;
  Color _clear;
};

}  // namespace qm
