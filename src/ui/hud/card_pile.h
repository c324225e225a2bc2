// A seat's deck as a stack of backs whose height tells how many cards are left, or its graveyard with the latest card
// on top.
#pragma once

#include <string>

#include "core/catalogue/card_db.h"
#include "scene/widgets.h"

namespace qm {

class CardPile : public Control {
 public:
  enum Kind { DECK, GRAVEYARD };
  static constexpr float CARD_SCALE = 0.42f;
  static constexpr int MAX_LAYERS = 10;
  static constexpr Vec2 LAYER_STEP{2, 1};
  static Vec2 card_size();
  static Vec2 pile_size();
  static int layers(int count);

  explicit CardPile(Kind kind = DECK);  // in the theme's muted color
  CardPile(Kind kind, Color accent);

  // Showing
  void set_deck(int cards, int fatigue = 0);
  void set_graveyard(const Cards& cards);  // the last one is on top
  void set_back(std::string_view id);
  void set_large(float share);  // for phones: scaled to this share, with a large number; 0: the usual pile

  // Clicks
  void set_clickable(bool on);
  void activate();            // like a click: emits `pressed` or opens the glossary entry
  Signal<> pressed, changed;  // clicked; rebuilt

  Vec2 top_centre() const;  // of the top card, on the stage
  Kind kind;
  int side = 0;  // 0 own, 1 rival: whose card outline it follows
  int count = 0, fatigue = 0;
  CardRef top_card = no_card();
  std::string back_id = "default";
  bool clickable = false;

  void draw(Canvas& canvas) override;
  void input(InputEvent& event) override;

 private:
  void _show(int cards, CardRef top);
  void _rebuild();
  Color _accent;
  Ref<Control> _top;
  Label* _count = nullptr;
};

}  // namespace qm
