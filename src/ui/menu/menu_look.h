// Base of the main menu's looks. A look moves the menu's entries into its own containers (menu_layouts.h) and places
// everything once all minimum sizes are known, and again at each resize.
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
  virtual void _opens() {}  // the menu is first seen, and animations are on: lights go on, actors bow
  void _place_soon();
  void _follow(Control& part);  // places everything again when this part's minimum size changes
  MainMenu& _menu;

 private:
  Task<> _wait_for_curtain();
};

}  // namespace qm
