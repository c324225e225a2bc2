// Small red marks on the menu's buttons: something waits there for a signed-in player.
#pragma once

#include <string_view>
#include <utility>
#include <vector>

#include "base/color.h"

namespace qm {

class Button;

class MenuBadges {
 public:
  static constexpr std::string_view NAME = "MenuBadge";
  static constexpr Color RED{0.86f, 0.14f, 0.18f};

  // What waits
  static std::vector<std::pair<std::string_view, int>> counts();  // by the entries' names; all 0 for guests
  static int missions_ready();                                    // whose reward can be taken
  static int packs_waiting();
  static bool daily_pending();

  // Showing badges, in the button's upper right corner. A button of another shape has this mark: the middle of the
  // badge, as a Vec2 of shares of the button's size.
  static constexpr std::string_view PLACE = "menu_badge_place",
                                    SIDE = "menu_badge_side";  // a float, where the usual size is too small
  template <class Menu>
  static void apply(Menu& menu) {
    for (const auto& [name, count] : counts())
      if (Button* button = menu.entry(name)) set_count(*button, count, name == "PlayButton");
  }
  static void set_count(Button& button, int count, bool as_dot = false);
  static void mark_waiting(Button& daily, Button& tutorial);  // those modes, wherever they are offered
};

}  // namespace qm
