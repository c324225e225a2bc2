// Puts the shield badge above the health badge.
#pragma once

#include <memory>

#include "scene/containers.h"

namespace qm {

class StatLayout {
 public:
  static constexpr float GAP = 2;
  static constexpr Rect shield_rect(const Rect& health, float side, float gap = GAP) {
    return {health.center().x - side / 2, health.top() - gap - side, side, side};
  }
  // `health`: measured from the parent's bottom right corner.
  static void pin_shield(Control& shield, const Rect& health, float gap = GAP) {
    shield.pin({1, 1}, shield_rect(health, shield.custom_minimum().x, gap));
  }
  // Both in a column, at its foot.
  static std::unique_ptr<Column> hp_column(std::unique_ptr<Control> health, std::unique_ptr<Control> shield);
};

}  // namespace qm
