// Shows a reprisal that interrupts the turn: its card flies out of the lost life, stays before the dimmed board under a
// title, and flies back.
#pragma once

#include <string>
#include <vector>

#include "base/task.h"
#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class ReprisalReveal : public Control {
 public:
  static constexpr int LAYER = 46;
  static constexpr double IN_TIME = 0.34, OUT_TIME = 0.26;

  static Vec2 card_size(float height);  // of the window

  ReprisalReveal();
  // The whole show, with `hold` seconds to read the card. `clear` ends it at once.
  Task<> play(CardRef card, std::string title, Vec2 icon, double hold, double pace);
  void clear();
  bool shows() const { return _body.alive(); }
  std::vector<std::string> history;  // names of all cards shown so far

 private:
  void _build(CardRef card, const std::string& title);
  void _fly_in(Vec2 icon, double pace);
  void _leave(Vec2 icon, double pace);

  Ref<Control> _sheet, _body;
  Completion<> _over;
};

}  // namespace qm
