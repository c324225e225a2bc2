// The square of the hub look at sunrise: the painting and the rails that the ranks stand on, drawn into one picture;
// on it the long shadows of the cards, and the commander's standard.
#pragma once

#include <vector>

#include "core/catalogue/card_db.h"
#include "scene/control.h"

namespace qm {

class MenuHall;

class HubSquare : public Control {
 public:
  HubSquare(const Control& look, Faction faction);  // the look is what the painting covers; this shows a part of it

  // What stands on it; all of it belongs to the look and stays.
  const Control *title = nullptr, *commander = nullptr;
  std::vector<Control*> places;  // of the cards, in order
  void draw(Canvas& canvas) override;
  void draw_anew();                // a part of it has moved
  void set_shadows(float length);  // 0: none yet, 1: all there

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
