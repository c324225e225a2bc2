// The tavern's list of modes: it opens beside the menu's plaques, remembers the last choice, shows the options of those
// modes that have some, and starts the chosen one through the signals of the menu's chooser, which stays closed.
#pragma once

#include <string>
#include <string_view>

#include "scene/widgets.h"

namespace qm {

class PlayModal;

class TavernModes : public Row {
 public:
  // `toggle`: the menu's Play entry, which opens and closes the list. `screen` gets the list's dialogs.
  TavernModes(PlayModal& chooser, Button& toggle, Control& screen);

  // The choice, by the names of the chooser's tiles: "ai_button"
  static std::string saved_mode();
  static std::string title_of(std::string_view mode);  // empty when there is no such mode
  const std::string& selected() const { return _selected; }
  void choose(std::string_view mode);
  Signal<std::string> mode_chosen;  // also when the same one is chosen again

  void toggle();  // opens or closes
  void close();
  void launch();  // closes, and starts the chosen mode: the Battle button's

 private:
  std::string _selected;
};

}  // namespace qm
