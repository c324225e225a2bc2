#include "ui/toolkit/stat_layout.h"

namespace qm {

std::unique_ptr<Column> StatLayout::hp_column(std::unique_ptr<Control> health, std::unique_ptr<Control> shield) {
  auto column = std::make_unique<Column>(GAP);
  column->pointer = Pointer::ignore;
  column->set_align(Align::end);
  column->adopt(std::move(shield)).fit(Fit::center, Fit::fill);
  column->adopt(std::move(health));
  return column;
}

}  // namespace qm
