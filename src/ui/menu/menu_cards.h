// A look of the menu: a reading by starlight. The entries lie on the table as a hand of cards, the deck's costliest
// ones above them.
#pragma once

#include <vector>

#include "ui/menu/menu_look.h"

namespace qm {

class CardView;
class EntryCard;
class MenuHall;
class StarWheel;

class MenuCards : public MenuLook {
 public:
  static constexpr Vec2 CARD_SIZE{176, 236};
  explicit MenuCards(MainMenu& menu);

 private:
  struct Entry {
    Button* button;
    EntryCard* face;
    bool raised = false;
  };
  void _add_table();
  void _add_entry(Button& button);
  void _check_raised();  // raises the hovered or focused entries, or Play when there is none
  void _raise(Entry& entry, bool on);
  void _place() override;
  void _opens() override;
  Task<> _prepare_colors();
  // In a tall window the hand takes two lines, so that every name is readable: Play and its neighbours, then the rest.
  using Line = std::vector<Entry*>;
  std::vector<Line> _lines(bool tall);
  float _place_hand(Vec2 area);  // returns the top of the hand
  void _place_line(const Line& line, Vec2 card, Vec2 area, float top);
  void _link_focus(const std::vector<Line>& lines);
  void _draw_candles(Canvas& canvas) const;

  MenuHall* _hall;
  StarWheel* _wheel;
  Control* _candles;
  float _breath = 0;  // of the candle flames, 0 to 1
  Panel* _table;
  std::vector<CardView*> _fan;
  Control* _hand;
  std::vector<Entry> _entries;
};

}  // namespace qm
