// The tavern look for one hand, on phones held upright and in all other tall windows. From the top: the player, the
// table with the logo, the deck of the next match, and the buttons, in reach of the thumb.
#pragma once

#include "base/listeners.h"
#include "scene/widgets.h"
#include "ui/menu/menu_look.h"

namespace qm {

class BattleButton;
class TavernMagic;
struct ActiveDeck;

class MenuTavernUpright : public MenuLook {
 public:
  static constexpr float WIDTH = 1080;  // of the window, in this layout's units
  explicit MenuTavernUpright(MainMenu& menu);
  void ready() override;
  static Rect painting_in(Vec2 window);  // the painting's place; the gate moves its own painting there

 private:
  void _add_hall();
  void _add_player(const ActiveDeck& deck);
  void _tell_player();
  void _add_deck(const ActiveDeck& deck);
  void _add_entries();
  Task<> _refresh_missions();
  void _make_room();
  void _place() override;

  PictureBox *_hall, *_shade;
  ColorBox* _night;
  TavernMagic* _magic;
  Control* _logo;
  Panel *_profile, *_purse, *_deck;
  Column* _player;
  Row* _wealth;
  std::vector<Button*> _plaques;
  BattleButton* _battle;
  Button* _quit = nullptr;  // phones have none
  Listening _account;
};

}  // namespace qm
