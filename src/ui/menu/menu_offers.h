// Asks the player, once each and one after the other: whether to play the tutorial, which name to use, and whether
// usage may be counted. Before that it shows how a match ended that the player left. It also updates the badges. A
// child of the menu, which ends its tasks with it.
#pragma once

#include <functional>
#include <string>

#include "scene/node.h"
#include "scene/ref.h"

namespace qm {

class MainMenu;

class MenuOffers : public Node {
 public:
  explicit MenuOffers(MainMenu& menu);
  Task<> begin();
  static inline bool tutorial_offered = false;  // since the game started
  Signal<> name_changed;

  // The open questions, or null
  Control* tutorial_offer() const { return _tutorial.get(); }
  Control* name_prompt() const { return _name.get(); }

 private:
  Task<> _refresh_badges();
  Task<> _follow_day();
  Task<> _tell_last_match();
  Task<> _offer_tutorial();
  Task<> _offer_name();
  void _ask_for_usage();
  Task<> _ask_the_rest();
  MainMenu& _menu;
  Ref<Control> _tutorial, _name, _usage;
};

}  // namespace qm
