// A card on a rail, in front of the land it comes from and as large as there is room. While it is hovered or focused,
// it comes forward into the light.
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
  void follow(Control& pressed);  // the card is lit while `pressed` has the pointer or the focus
  void set_lit(bool on);
  void set_ends(bool left, bool right);  // no neighbour on that side
  void hide_land();                      // for a panel that shows the land itself

  void resized() override;
  void draw(Canvas& canvas) override;

 private:
  const float _largest;
  Land* _land;
  Control* _shown;
};

}  // namespace qm
