// A look of the menu: the deck stands in ranks on a square, before its gate, under the standard of its commander. Tabs
// lead to the other screens; notices on the left tell what is going on.
#pragma once

#include <string>
#include <vector>

#include "ui/menu/menu_deck_view.h"
#include "ui/menu/menu_look.h"

namespace qm {

class CardView;
class HubSquare;

class MenuHub : public MenuLook {
 public:
  static constexpr float PROMO_WIDTH = 300, COMMANDER_WIDTH = 232;
  static constexpr float NARROW_WIDTH = 1200, ACCOUNT_WIDTH = 1400;  // below these widths: fewer columns, no purse
  static constexpr float HERO_PAD_X = 28, HERO_PAD_Y = 20, BAR_PAD_X = 24, BAR_PAD_Y = 14;

  explicit MenuHub(MainMenu& menu);
  void ready() override;
  static void refresh(MainMenu& menu);  // updates the notices after the server's answer; other looks have none

  struct CardGrid {
    int columns = 1;
    float scale = 0;
  };
  static CardGrid best_grid(int count, Vec2 room);

 private:
  void _add_top_bar(Column& column);
  void _add_account(Row& bar);
  void _tell_player();
  void _add_commander(Row& hero);
  void _add_reprisals(Column& column);
  void _add_deck(Row& hero);
  void _add_card(CardRef card, int copies);
  void _add_bottom_bar(Column& column);
  void _share_tabs(Vec2 area);
  void _link_focus();
  void _place() override;
  void _opens() override { start(_muster()); }
  Task<> _muster();
  void _fit_cards(Vec2 area, bool narrow);
  CardView& _show(Control& holder, CardRef card, float scale, bool with_text = false);  // a press opens its detail

  const ActiveDeck _shown_deck;
  HubSquare* _square;
  Column *_column, *_promos, *_commander = nullptr;
  Flow* _tabs;
  Row *_account, *_standing;
  Listening _economy;
  Grid* _grid;
  std::vector<Control*> _places;  // of the cards
  Control* _studs;
  Label *_title, *_deck_name;
  Button* _change;
};

}  // namespace qm
