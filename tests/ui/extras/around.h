// A match with its real parts around it.
#pragma once

#include "ui/battle/battle_extras.h"
#include "ui/battle/table.h"
#include "ui/extras/extras.h"

namespace qm {

class Around : public Table {
 protected:
  explicit Around(bool motion = false) : Table(motion) { BattleView::fill_extras = fill_extras; }
  ~Around() override { BattleView::fill_extras = nullptr; }

  BattleExtras& extras() { return battle().extras(); }
  template <class T>
  T* widget() {
    const std::vector<T*> found = screen().all<T>();
    return found.empty() ? nullptr : found.front();
  }
};

}  // namespace qm
