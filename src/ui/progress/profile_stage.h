// What the player wears, as others see it: avatar, card back, and that back on a card in play, side by side on a rail.
#pragma once

#include "core/player/cosmetics.h"
#include "scene/widgets.h"

namespace qm {

class ProfileStage : public Panel {
 public:
  ProfileStage();
  void show_worn(const WornCosmetics& worn);
  void draw(Canvas& canvas) override;

 private:
  void _put_on(Control& thing);
  Control& _add_pack();
  Control& _add_card_in_play();
  Row* _things;
  WornCosmetics _worn{"", ""};
  float _flash = 0;  // of the rail
};

}  // namespace qm
