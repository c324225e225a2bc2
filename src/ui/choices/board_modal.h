// The dialog for where a match is played: the board, and what the player's side of it wears. Choosing a board closes
// it; styles can be tried one after the other.
#pragma once

#include <string>

#include "ui/toolkit/modal.h"

namespace qm {

class BoardPicker;
class BoardSkinPicker;

class BoardModal : public Modal {
 public:
  explicit BoardModal(int layer);
  void open();
  Signal<std::string> chosen;  // a board
  BoardPicker* picker;
  BoardSkinPicker* skin_picker;
  void resized() override;

 protected:
  Control* first_focus() override;

 private:
  void _arrange();
  Scroll* _scroll;
  Margin* _inside;
  Box* _halves;
};

}  // namespace qm
