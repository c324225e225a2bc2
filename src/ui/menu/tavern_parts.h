// What both forms of the menu's tavern are made of: that of wide windows and that of a phone held upright. Sizes are
// pixels of a window whose shorter side has 1080 of them.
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
  static constexpr float PHONE_TEXT = 30, PHONE_TARGET = 112, PHONE_BADGE = 50;  // the least on a phone

  static bool is_upright();  // the window: its menu has the form of a phone's
  static bool is_small();    // a phone, or such a window

  static Label& add_label(Node& parent, std::string text, float size, Color color, float outline = 4,
                          int weight = MEDIUM);
  static Panel& add_panel(Node& parent, const char* name, std::string_view look,
                          const Sides& margins = {18, 14, 18, 14});
  static Column& add_lines(Node& parent, float gap);
  static void lead_to(std::string_view entry, Panel& plate, MainMenu& menu);  // a press on all that it holds so far
  // Night that fades out, seen from one side of its box
  static PictureBox& add_shade(Node& parent, bool vertical, bool from_end, float strength);
  // An entry of the menu: its emblem, its name and a line about it
  static void dress_plaque(Button& button, const std::string& line, bool primary, Vec2 size);
  static std::string line_of(std::string_view entry);
  static void tell_missions(MainMenu& menu);     // on their plaque, once the server has answered
  static std::vector<Json> missions_of_today();  // that are not claimed yet
};

// Begins a match in the mode that it names. A mode is chosen in the menu's list of modes, which is there before it: a
// spark leads the eye from there to here.
class BattleButton : public Button {
 public:
  BattleButton(MainMenu& menu, float title_size, float mode_size);

 private:
  void _point_here(const Control& chosen);
  void _light();
  MainMenu& _menu;
};

}  // namespace qm
