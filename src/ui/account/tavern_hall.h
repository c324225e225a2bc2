// The tavern of the main menu, as the gate shows it: the table with its floating card backs, and ink where the forms
// stand.
#pragma once

#include "scene/widgets.h"

namespace qm {

class TavernMagic;

class TavernHall : public Control {
 public:
  static constexpr float TALL_SHARE = 0.5f;  // of the height of a tall one
  TavernHall();
  static TextureRef painting();
  void resized() override { _place(); }
  void set_forms_from(float left);  // where they begin in a wide window
  void approach_menu(float way);    // from 0, as the gate shows it, to 1, as the menu does

 private:
  void _place();
  PictureBox *_painting, *_ink;
  TavernMagic* _magic;
  float _way = 0, _forms_from = 0;
};

}  // namespace qm
