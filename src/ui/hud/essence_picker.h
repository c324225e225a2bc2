// Chooses an amount of each essence color with "-" and "+", within bounds and up to a total.
#pragma once

#include <array>
#include <string>

#include "core/battle/order.h"
#include "scene/widgets.h"

namespace qm {

class EssencePicker : public Column {
 public:
  EssencePicker();
  void configure(const Essence& minimums, const Essence& maximums, int target, const Essence& initial = {},
                 const std::array<std::string, 4>& notes = {});
  int assigned(EssenceKind color) const { return at(_values, color); }
  int total() const { return sum(_values); }
  bool complete() const { return total() == _target; }
  const Essence& value() const { return _values; }
  GainColors colors() const;  // each color as often as it was chosen
  Button* minus_button(EssenceKind color) const { return _rows[static_cast<int>(color)].minus; }
  Button* plus_button(EssenceKind color) const { return _rows[static_cast<int>(color)].plus; }
  Signal<> changed;

 private:
  struct Line {
    Row* row = nullptr;
    Label *count = nullptr, *note = nullptr;
    Button *minus = nullptr, *plus = nullptr;
  };
  void _step(int color, int by);
  void _show();
  std::array<Line, 4> _rows;
  Essence _minimums{}, _maximums{}, _values{};
  int _target = 0;
  Label* _footer = nullptr;
};

}  // namespace qm
