// The looks of the main menu: their names, the player's choice, and the parts they share. A look moves the menu's own
// entry buttons, which keep their handler, name, marks and badge.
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
  // In the order in which the player cycles through them
  static constexpr std::string_view STAGE = "stage", TAVERN = "tavern", TABLE = "table", HUB = "hub", CARDS = "cards",
                                    SHOWCASE = "showcase", CLASSIC = "classic";
  static constexpr std::string_view ALL[] = {STAGE, TAVERN, TABLE, HUB, CARDS, SHOWCASE, CLASSIC};
  static constexpr std::string_view DEFAULT = TAVERN, KEY = "menu_layout";

  // The player's choice. It takes effect when the menu is next built.
  static std::string saved_style(const std::string& file = Settings::path());
  static void save_style(std::string_view style, const std::string& file = Settings::path());
  static std::string next_style(std::string_view style);
  static std::string label(std::string_view style);
  static inline std::string forced_style;  // when set, overrides the saved choice

  // Adds the look between background and title, and gives it the menu's entries.
  static void build(std::string_view style, MainMenu& menu);

  // Parts for looks
  static constexpr std::string_view ROOT_NAME = "MenuLayoutRoot", SWITCHER_NAME = "MenuLayoutSwitcher";
  static constexpr int FAN_CARDS = 5;
  static constexpr float LOGO_HEIGHT = 190;
  static Button& add_switcher(MainMenu& menu, std::string_view style);  // hidden, since the profile offers the choice
  static void adopt(Button& button, Node& parent);
  static void style_entry(Button& button, Vec2 size, float font_size, std::string_view variant);
  static void bare(Button& button);        // removes frame, text and minimum size, for looks that draw the entry
  static Cards showcase_cards(int count);  // the costliest of the active deck
  static std::unique_ptr<CardView> card_of(MainMenu& menu, CardRef card, bool small = true);  // a press opens it
  static std::vector<CardView*> add_fan(MainMenu& menu, Control& root);                       // each in a CardHolder
  static void place_fan(const std::vector<CardView*>& cards, float width, float top, float bottom);
  static std::string two_lines(const std::string& text);  // split as evenly as words allow; short texts stay whole

  // Puts the news of an update at the top of this part of the menu, in the middle. Returns its lower edge; 0: no news.
  static float place_news(MainMenu& menu, const Rect& place, float zoom);

  // In tall windows a look is laid out in a smaller area and scaled up. Phones enlarge the whole interface already.
  static float zoom_for(Vec2 area);
  static Vec2 apply_zoom(MainMenu& menu, Control& root, bool with_title = true);  // returns that area
  // For looks whose tall form is made for phones. `room`: factor by which wide windows need a larger area.
  static Vec2 apply_phone_zoom(MainMenu& menu, Control& root, float room = 1);
  static float title_bottom(const MainMenu& menu, const Control& root);  // below the subtitle, in that area
};

}  // namespace qm
