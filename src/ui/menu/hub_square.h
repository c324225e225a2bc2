// The square of the hub look at sunrise: the painting, the rails that the ranks stand on with the long shadows of their
// cards, and the commander's standard. All of it stands still and is drawn into one picture.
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

 private:
  struct Rank {  // a row of cards
    float rail;
    std::vector<Rect> cards;
  };
  std::vector<Rank> _ranks() const;
  Rect _own_place(const Control& part) const;
  void _draw_sun(Canvas& canvas, Vec2 sun) const;
  void _draw_ranks(Canvas& canvas, Vec2 sun) const;
  void _draw_shadows(Canvas& canvas, const Rank& rank, Vec2 sun) const;
  void _draw_standard(Canvas& canvas) const;

  const Control& _look;
  const Faction _faction;
};

}  // namespace qm
