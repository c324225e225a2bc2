// The usual look of the menu: a tavern hall at night. Entries stand as plaques down the left side, the player's deck
// and the Battle button at the bottom right, card backs float over the table.
#pragma once

#include <string>
#include <vector>

#include "base/json_fwd.h"
#include "base/listeners.h"
#include "scene/widgets.h"
#include "ui/menu/menu_deck_view.h"
#include "ui/menu/menu_look.h"

namespace qm {

class CardHolder;
class TavernMagic;

class MenuTavern : public MenuLook {
 public:
  static constexpr std::string_view BACKGROUND = "assets/ui/menu/tavern.webp";
  static constexpr Vec2 TABLE_AT{0.519f, 0.69f};  // in the background picture, as shares of its size
  static constexpr float DESIGN_HEIGHT = 1080;    // of a wide window; a tall one is PORTRAIT_WIDTH wide
  static constexpr float NAV_WIDTH = 380, NAV_HEIGHT = 100, STAGE_LEFT = 824;
  static constexpr Vec2 DECK_PANEL{760, 372}, PHONE_DECK_PANEL{960, 480};
  static constexpr std::string_view NAV_ORDER[] = {"PlayButton",   "CollectionButton", "DeckEditorButton",
                                                   "ShopButton",   "MissionsButton",   "GlossaryButton",
                                                   "ProfileButton"};

  explicit MenuTavern(MainMenu& menu);
  void ready() override;

 private:
  // Building
  void _add_hall();
  void _add_profile(const std::string& character);
  void _tell_player();  // name, level and purse
  void _add_entries();
  void _tell_packs();  // the unopened ones, on the shop's plaque
  void _add_missions();
  void _fill_missions();
  Task<> _refresh_missions();
  void _add_deck(const ActiveDeck& deck);
  void _add_deck_head(Column& column, const ActiveDeck& deck);
  void _add_preview(Column& column, const ActiveDeck& deck);
  void _add_battle_button(Column& column);
  void _link_focus();

  // Placing: everything depends on the minimum sizes of the parts.
  void _place() override;
  void _place_hall(Vec2 area, float zoom);
  void _fold_deck(Vec2 area);
  void _place_stage(Vec2 area);

  PictureBox *_hall, *_logo;
  PictureBox *_left_shade, *_low_shade, *_top_shade;
  TavernMagic* _magic;
  Panel *_profile, *_missions, *_deck, *_packs = nullptr;
  Row *_purse, *_mission_row, *_preview;
  CardHolder* _character = nullptr;  // of the deck
  Column *_nav, *_player;
  std::vector<Control*> _plaques;
  Listening _account;
  Button *_battle = nullptr, *_change = nullptr, *_quit = nullptr;
};

}  // namespace qm
