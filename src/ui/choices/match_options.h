// The options of the next match: its board, whether it has objectives, whether the players take turns. They fill one
// line, or two where there is less room.
#pragma once

#include <functional>

#include "scene/widgets.h"

namespace qm {

class BoardModal;
class BoardSchematic;

class MatchOptions : public Flow {
 public:
  // `boards` opens to choose a board. `variant` and `height` apply to the buttons.
  MatchOptions(BoardModal& boards, std::string_view variant, float height);
  void refresh();
  static inline bool turn_mode = false;  // the players take turns; kept until the program ends
  Button *board_button, *objectives_button, *turn_mode_button;

 private:
  Button& _add(const char* name, std::string_view variant, float height, std::function<void()> pressed);
  BoardSchematic* _drawing;
  Label* _board;
};

}  // namespace qm
