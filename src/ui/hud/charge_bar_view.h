// One counter of a unit as a segmented bar, with a marker at each threshold where a discharge fires.
#pragma once

#include <string>
#include <vector>

#include "core/battle/battle_unit.h"
#include "scene/control.h"

namespace qm {

class ChargeBarView : public Control {
 public:
  static constexpr float HEIGHT = 18, MARKER = 4, LABEL_WIDTH = 30;
  explicit ChargeBarView(ChargeBar bar = {});
  const ChargeBar bar;

  static std::vector<ChargeBar> shown(const std::vector<ChargeBar>& bars);  // those with a threshold or a value
  static int steps(const ChargeBar& bar);
  static std::string describe(const ChargeBar& bar);
  static std::string tip(const ChargeBar& bar);
  static Color color_of(Counter counter);

  void draw(Canvas& canvas) override;
};

}  // namespace qm
