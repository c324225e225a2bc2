// The options dialog of a match. Most buttons change a setting at once and show its new value; the others open
// something else.
#pragma once

#include "ui/toolkit/modal.h"

namespace qm {

class SettingsModal : public Modal {
 public:
  static constexpr float WIDTH = 560;

  SettingsModal();
  Signal<> history_requested;

  // The match connects these buttons, and sets the texts of speed and effects.
  Button *speed_button = nullptr, *fx_button = nullptr, *glossary_button = nullptr, *menu_button = nullptr,
         *forfeit_button = nullptr;
  // These buttons work by themselves.
  Button *sound_button = nullptr, *art_button = nullptr, *hints_button = nullptr, *usage_button = nullptr,
         *errors_button = nullptr, *history_button = nullptr;

 private:
  Button& _row(std::string_view node, std::string_view variant = "secondary");
  // A button that shows a setting and moves it to its next value.
  Button& _setting(std::string_view node, std::string (*text)(), void (*change)());
};

}  // namespace qm
