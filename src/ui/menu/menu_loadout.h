// What the next match's deck brings beside its cards, in three buttons for looks of the menu: its character, its
// reprisal and its equipment. The first two open the choice of both. Where they don't fit side by side, they take two
// lines.
#pragma once

#include <functional>

#include "base/listeners.h"
#include "scene/widgets.h"

namespace qm {

class LoadoutDialog;

class MenuLoadout : public Flow {
 public:
  static constexpr std::string_view NAME = "MenuLoadout";

  // The dialog covers the whole menu; `open_editor` is what the equipment's button does.
  static MenuLoadout& add_to(Control& menu, Node& parent, std::function<void()> open_editor);
  MenuLoadout(Control& menu, std::function<void()> open_editor);
  void refresh();
  void open_picker();

  Button *character_button, *reprisal_button, *modules_button;
  LoadoutDialog* picker;
};

}  // namespace qm
