// A glass case on a plinth, with a card and the country it comes from. One case of the museum look is lit, the others
// stand in moonlight.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/control.h"
#include "ui/cards/card_land.h"

namespace qm {

class CardHolder;
class CardView;

class DisplayCase : public Control {
 public:
  // Sizes in the usual window; `place` scales them.
  static constexpr float CARD_SCALE = 2.6f;  // of the card in the lit case
  static constexpr Vec2 LIT_SIZE{680, 716}, ASLEEP_SIZE{200, 314};

  explicit DisplayCase(bool lit);
  void place(Vec2 foot, float unit);  // `foot`: the middle of the lower edge
  void show_card(CardRef card, std::unique_ptr<CardView> view);
  void set_studs(int count, int lit);  // in the plinth: one for each card that takes its turn
  CardHolder* holder;
  Control* inside;  // what goes dark when the light goes out
  void draw(Canvas& canvas) override;

 private:
  void _draw_room(Canvas& canvas) const;
  void _draw_light(Canvas& canvas) const;
  void _draw_glass(Canvas& canvas) const;
  void _draw_plinth(Canvas& canvas) const;
  void _draw_studs(Canvas& canvas, float height) const;

  const bool _lit;
  Control *_land, *_room, *_glass;
  CardLand _country;
  float _unit = 1;
  int _studs = 0, _lit_stud = 0;
};

}  // namespace qm
