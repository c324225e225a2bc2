// The hub look's square at sunrise. The painting and the rails under the ranks of cards are one cached picture; the
// cards' long shadows and the commander's standard are drawn on it.
#pragma once

#include <vector>

#include "core/catalogue/card_db.h"
#include "scene/control.h"

namespace qm {

class MenuHall;

class HubSquare : public Control {
 public:
  HubSquare(const Control& look, Faction faction);  // the painting covers `look`; this control shows a part of it

  // The controls that stand on the square. The look owns them and keeps them.
  const Control *title = nullptr, *commander = nullptr;
  std::vector<Control*> places;  // the cards' places, in order
  void draw(Canvas& canvas) override;
  void draw_anew();                // after one of these has moved
  void set_shadows(float length);  // 0: none, 1: full length

 private:
  struct Rank {  // a row of cards
    float rail;
    std::vector<Rect> cards;
  };
  std::vector<Rank> _ranks() const;
  Rect _own_place(const Control& part) const;
  void _draw_sun(Canvas& canvas, Vec2 sun) const;
  void _draw_ranks(Canvas& canvas) const;
  void _draw_rail(Canvas& canvas, const Rank& rank) const;
  void _draw_shadows(Canvas& canvas) const;
  void _draw_standard(Canvas& canvas) const;

  const Control& _look;
  const Faction _faction;
  Control *_shadows, *_standard;
  float _length = 1;
  Vec2 _sun;
};

}  // namespace qm
