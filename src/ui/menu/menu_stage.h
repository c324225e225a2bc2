// A look of the menu: the costliest cards of the deck take a bow in a theatre, Play stands in the lip of the stage, the
// other entries wait in the pit.
#pragma once

#include <vector>

#include "ui/menu/menu_look.h"

namespace qm {

class CardView;
class MenuLoadout;
class StageLights;

class MenuStage : public MenuLook {
 public:
  static constexpr Vec2 PLAY_SIZE{460, 84}, ENTRY_SIZE{196, 58};
  explicit MenuStage(MainMenu& menu);
  void ready() override;

 private:
  void _add_hero();
  void _add_dock();
  void _link_focus();
  void _place() override;
  void _opens() override;
  void _bow();

  StageLights* _lights;
  std::vector<CardView*> _cards;
  Column* _hero;
  MenuLoadout* _loadout;
  Flow* _dock;
  std::vector<Control*> _others;
};

}  // namespace qm
