// A look of the main menu: it takes the menu's entries into its own containers (menu_layouts.h) and places everything
// once all least sizes are known, again at each resize.
#pragma once

#include "scene/widgets.h"

namespace qm {

class MainMenu;

class MenuLook : public Control {
 public:
  explicit MenuLook(MainMenu& menu) : _menu(menu) {}
  void ready() override;

 protected:
  virtual void _place() = 0;
  virtual void _opens() {}  // it is seen for the first time, and may move: lights go on, actors bow
  void _place_soon();
  void _follow(Control& part);  // places anew when this part needs another size
  MainMenu& _menu;

 private:
  Task<> _wait_for_curtain();
};

}  // namespace qm
