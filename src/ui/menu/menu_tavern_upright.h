// The tavern in one hand, for phones held upright and all other tall windows: the player above, the table with the
// logo, the deck of the next match, and what is pressed in the lower half, where the thumb is.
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
  static constexpr float WIDTH = 1080;  // of its window, in the pixels that its measures count
  explicit MenuTavernUpright(MainMenu& menu);
  void ready() override;
  static Rect painting_in(Vec2 window);  // where the painting stands: the gate's ends there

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
