// The expedition. As the saved run stands, it shows the choice of a starter deck, the next fight, the choice of a card
// after a won fight, or the end. Fights report to the saved run, since this screen no longer exists then.
#pragma once

#include "core/player/expedition.h"
#include "ui/progress/road_screen.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

class CardDetail;
class CardStand;

class ExpeditionScreen : public RoadScreen {
 public:
  static constexpr std::string_view SCENE = "scenes/expedition_screen";
  static constexpr float PORTRAIT_WIDTH = 760;
  static inline std::string return_scene{ScreenNav::MAIN_MENU};

  ExpeditionScreen();
  void refresh();  // shows the view that fits the run

  // What the player does
  void start_fight();
  void choose_reward(const std::string& card);  // on phones, before it is taken
  void take_reward(std::string card);
  void new_expedition();
  void abandon() { new_expedition(); }

  ExpeditionRun run;  // empty when there is none

 private:
  bool _is_current();
  void _show_starters();
  void _show_fight();
  void _show_reward();
  void _show_end();

  void _add_track();
  void _add_take(Row& in);
  Control& _add_ledge();
  Column& _add_table(const std::vector<std::string>& hero_of);  // shows a deck's best card; returns the room beside it
  CardStand& _add_starter(Row& stage, const std::string& deck);
  void _give_focus(Control* control);
  CardDetail* _detail;
  Button* _take = nullptr;  // the chosen reward, on phones
  std::string _chosen;
};

}  // namespace qm
