// The boards that a match can be played on, each with a small drawing. A choice applies at once, to the next match and
// all later ones.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "scene/widgets.h"

namespace qm {

class BoardPicker : public Column {
 public:
  static constexpr float ENTRY_HEIGHT = 90;
  BoardPicker();
  void choose(const std::string& id);  // does nothing for an unknown board
  void show_choice();                  // for when the choice may have changed elsewhere
  const std::string& selected() const { return _selected; }
  Signal<std::string> chosen;  // sent even if it was chosen already

  Button* entry_button(std::string_view id) const;  // null when there is none
  static std::string button_text();                 // "Board: Classic", for the buttons that open the choice

 private:
  struct Entry {
    Button* button;
    Label* title;
  };
  Entry _build_entry(const std::string& id);
  void _mark();
  std::map<std::string, Entry, std::less<>> _entries;
  std::string _selected;
};

}  // namespace qm
