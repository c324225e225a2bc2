// Parts of both forms of the tavern look: for wide windows and for phones held upright. Sizes are in pixels of a window
// whose shorter side has 1080.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "scene/widgets.h"

namespace qm {

class MainMenu;

class TavernParts {
 public:
  static constexpr Color IVORY{0.99f, 0.95f, 0.84f}, INK{0.16f, 0.09f, 0.01f};
  static constexpr int BOLD = 800, STRONG = 700, MEDIUM = 600;
  static constexpr float PHONE_TEXT = 30, PHONE_TARGET = 112, PHONE_BADGE = 50;  // minimum sizes on phones

  static bool is_upright();  // whether the window is tall: the menu then has the phone form
  static bool is_small();    // on a phone or in a tall window

  static Label& add_label(Node& parent, std::string text, float size, Color color, float outline = 4,
                          int weight = MEDIUM);
  static Panel& add_panel(Node& parent, const char* name, std::string_view look,
                          const Sides& margins = {18, 14, 18, 14});
  static Column& add_lines(Node& parent, float gap);
  static void lead_to(std::string_view entry, Panel& plate, MainMenu& menu);  // a press on the plate presses the entry
  // Darkness that fades out from one side of its box
  static PictureBox& add_shade(Node& parent, bool vertical, bool from_end, float strength);
  // An entry of the menu: its emblem, its name and a line about it
  static void dress_plaque(Button& button, const std::string& line, bool primary, Vec2 size);
  static std::string line_of(std::string_view entry);
  static void tell_missions(MainMenu& menu);     // updates their plaque after the server's answer
  static std::vector<Json> missions_of_today();  // that are not claimed yet
};

// Starts a match in the mode that it names. When a mode is chosen in the menu's list, a spark flies from there to this
// button. The list must exist first.
class BattleButton : public Button {
 public:
  BattleButton(MainMenu& menu, float title_size, float mode_size);

 private:
  void _point_here(const Control& chosen);
  void _light();
  MainMenu& _menu;
};

}  // namespace qm
