// A card that stands on a rail before the land it comes from, as large as there is room. It comes forward into the
// light while it is looked at.
#pragma once

#include <memory>

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class Land;

class CardStand : public Control {
 public:
  static constexpr float HEAD = 30, FOOT = 14;  // above the card, and below the rail's upper edge

  CardStand(CardRef card, std::unique_ptr<Control> shown, float largest = 2.25f);
  void follow(Control& pressed);  // it is lit while that one has the pointer or the focus
  void set_lit(bool on);
  void set_ends(bool left, bool right);  // no neighbour on that side
  void hide_land();                      // where the whole panel shows it

  void resized() override;
  void draw(Canvas& canvas) override;

 private:
  const float _largest;
  Land* _land;
  Control* _shown;
};

}  // namespace qm
