// Paints a player's board skin behind their side of the board.
#pragma once

#include <string>

#include "scene/widgets.h"

namespace qm {

class SideBackdrop : public Control {
 public:
  SideBackdrop();
  void set_skin(std::string_view id);
  std::string skin = "none";
  void resized() override;

 private:
  ColorBox* _pattern = nullptr;
  PictureBox* _picture = nullptr;
};

}  // namespace qm
