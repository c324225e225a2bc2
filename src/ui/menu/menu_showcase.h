// A look of the menu: a museum at night. The entries stand in a panel at its side, one case is lit, and every few
// seconds the next of the deck's costliest cards stands in it.
#pragma once

#include "core/catalogue/card_db.h"
#include "ui/menu/menu_look.h"

namespace qm {

class CardView;
class DisplayCase;

class MenuShowcase : public MenuLook {
 public:
  static constexpr double SHOWCASE_SECONDS = 4;
  static constexpr int SHOWN_CARDS = 8;
  explicit MenuShowcase(MainMenu& menu);
  void ready() override;

 private:
  void _add_panel();
  void _add_stage();

  // Cards take turns. The next one waits hidden behind the visible one, so that its faces are loaded in time.
  void _show(int index);
  void _tuck_next();
  void _change();
  void _wait_for_next();
  CardRef _card(int index) const;
  std::unique_ptr<CardView> _view_of(CardRef card) const;

  void _place() override;
  void _size_entries(float factor);
  void _place_title(float zoom, float width);
  void _place_stage();

  std::shared_ptr<Style> _frame;
  Panel* _panel;
  Control* _stage;
  DisplayCase *_case, *_before, *_after;
  Label* _caption;
  Cards _cards;
  int _index = 0;
  CardView* _next = nullptr;
};

}  // namespace qm
