// Three buttons for menu looks, with the loadout of the next match's deck: character, reprisal and equipment. The first
// two open the dialog that chooses both. Where the buttons don't fit side by side, they take two lines.
#pragma once

#include <functional>

#include "base/listeners.h"
#include "scene/widgets.h"

namespace qm {

class LoadoutDialog;

class MenuLoadout : public Flow {
 public:
  static constexpr std::string_view NAME = "MenuLoadout";

  // The dialog covers the whole menu; the equipment button calls `open_editor`.
  static MenuLoadout& add_to(Control& menu, Node& parent, std::function<void()> open_editor);
  MenuLoadout(Control& menu, std::function<void()> open_editor);
  void refresh();
  void open_picker();

  Button *character_button, *reprisal_button, *modules_button;
  LoadoutDialog* picker;
};

}  // namespace qm
