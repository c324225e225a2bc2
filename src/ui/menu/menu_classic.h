// The plain look of the menu: the entries in a column on the left, all cards of the player's deck beside them.
#pragma once

#include "scene/widgets.h"

namespace qm {

class MainMenu;
class MenuDeckView;

class MenuClassic : public Control {
 public:
  static constexpr Vec2 ENTRY_SIZE{350, 56};
  static constexpr float ENTRY_FONT = 24, SIDE_MARGIN = 64, DECK_GAP = 48, DECK_BOTTOM = 70;
  explicit MenuClassic(MainMenu& menu);
  void ready() override;

 private:
  void _place();
  MainMenu& _menu;
  Column* _entries;
  MenuDeckView* _deck;
};

}  // namespace qm
