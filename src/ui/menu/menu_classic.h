// The plain look of the menu: the entries in a column on the left, all cards of the player's deck beside them. On
// phones the entries take two columns, below the cards when held upright.
#pragma once

#include "ui/menu/menu_look.h"

namespace qm {

class MenuDeckView;

class MenuClassic : public MenuLook {
 public:
  static constexpr Vec2 ENTRY_SIZE{350, 56};
  static constexpr float ENTRY_FONT = 24, SIDE_MARGIN = 64, DECK_GAP = 48, DECK_BOTTOM = 70;
  explicit MenuClassic(MainMenu& menu);

 private:
  void _place() override;
  void _place_on_phone(Vec2 area, float top);
  Container* _entries;
  MenuDeckView* _deck;
};

}  // namespace qm
