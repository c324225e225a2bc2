// The campaign: a map of rivals, one of them shown at its side. Their matches run on the game server, which also keeps
// the stars; this screen reads them from the player's collection.
#pragma once

#include "ui/progress/conquest_map.h"
#include "ui/progress/road_screen.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

class CardListModal;
class RivalPanel;

class ConquestPathScreen : public RoadScreen {
 public:
  static constexpr std::string_view SCENE = "scenes/conquest_path_screen";
  static constexpr float PORTRAIT_WIDTH = 1000, DETAIL_WIDTH = 470;
  static inline std::string return_scene{ScreenNav::MAIN_MENU};

  ConquestPathScreen();
  void select(std::string_view challenge);  // an unknown one changes nothing
  void play();
  // Starts the match through the online screen. False when the path has no such challenge.
  static bool start_challenge(Screen& from, std::string_view challenge);

  std::string selected;  // the selected challenge; empty until the player's stars are known
  ConquestMap* map = nullptr;
  RivalPanel* panel = nullptr;

 protected:
  void fit_body(Vec2 room) override;

 private:
  Task<> _open();
  void _build();
  void _press(std::string_view challenge);
  void _show_cards();

  WonMap _won;  // as the map shows it
  Box* _parts = nullptr;
  Scroll* _frame = nullptr;
  Ref<Control> _cards;  // the list of cards to win, while it is open
};

}  // namespace qm
