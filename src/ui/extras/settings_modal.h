// The options within a match. Most buttons change a setting at once and say its new value, the others lead away.
#pragma once

#include "ui/toolkit/modal.h"

namespace qm {

class SettingsModal : public Modal {
 public:
  static constexpr float WIDTH = 560;

  SettingsModal();
  Signal<> history_requested;

  // What they do, and what speed and effects say, is for the match to tell.
  Button *speed_button = nullptr, *fx_button = nullptr, *glossary_button = nullptr, *menu_button = nullptr,
         *forfeit_button = nullptr;
  // These act by themselves.
  Button *sound_button = nullptr, *art_button = nullptr, *hints_button = nullptr, *usage_button = nullptr,
         *errors_button = nullptr, *history_button = nullptr;

 private:
  Button& _row(std::string_view node, std::string_view variant = "secondary");
  // A setting that the button reads and moves on.
  Button& _setting(std::string_view node, std::string (*text)(), void (*change)());
};

}  // namespace qm
