// The looks of the main menu: their names, the player's choice, and what all of them are built with. A look takes over
// the menu's own entry buttons: they keep handler, name, marks and badge wherever it puts them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/catalogue/card_db.h"
#include "core/settings.h"
#include "scene/widgets.h"

namespace qm {

class CardView;
class MainMenu;

class MenuLayouts {
 public:
  // In the order in which the player goes through them
  static constexpr std::string_view STAGE = "stage", TAVERN = "tavern", TABLE = "table", HUB = "hub", CARDS = "cards",
                                    SHOWCASE = "showcase", CLASSIC = "classic";
  static constexpr std::string_view ALL[] = {STAGE, TAVERN, TABLE, HUB, CARDS, SHOWCASE, CLASSIC};
  static constexpr std::string_view DEFAULT = TAVERN, KEY = "menu_layout";

  // The choice. It counts when the menu is built the next time.
  static std::string saved_style(const std::string& file = Settings::path());
  static void save_style(std::string_view style, const std::string& file = Settings::path());
  static std::string next_style(std::string_view style);
  static std::string label(std::string_view style);
  static inline std::string forced_style;  // not empty: this one, whatever is saved

  // Gives the menu's entries to a look, which stands above the background and below the title.
  static void build(std::string_view style, MainMenu& menu);

  // The parts that looks are made of
  static constexpr std::string_view ROOT_NAME = "MenuLayoutRoot", SWITCHER_NAME = "MenuLayoutSwitcher";
  static constexpr int FAN_CARDS = 5;
  static constexpr float LOGO_HEIGHT = 190;
  static Button& add_switcher(MainMenu& menu, std::string_view style);  // hidden: the profile offers the choice
  static void adopt(Button& button, Node& parent);
  static void style_entry(Button& button, Vec2 size, float font_size, std::string_view variant);
  static void bare(Button& button);        // no frame, text or least size of its own: the look draws it
  static Cards showcase_cards(int count);  // the costliest of the active deck
  static std::unique_ptr<CardView> card_of(MainMenu& menu, CardRef card, bool small = true);  // it opens in large
  static std::vector<CardView*> add_fan(MainMenu& menu, Control& root);                       // each in a CardHolder
  static void place_fan(const std::vector<CardView*>& cards, float width, float top, float bottom);
  static std::string two_lines(const std::string& text);  // as even as its words allow; short ones stay

  // Tall windows: a look lays itself out in a smaller area and is shown enlarged. On phones everything is already.
  static float zoom_for(Vec2 area);
  static Vec2 apply_zoom(MainMenu& menu, Control& root, bool with_title = true);  // that area
  // For looks whose tall form is made for a phone. `room`: what a wide window needs more than usual.
  static Vec2 apply_phone_zoom(MainMenu& menu, Control& root, float room = 1);
  static float title_bottom(const MainMenu& menu, const Control& root);  // below the subtitle, in that area
};

}  // namespace qm
