// The player's standing in the ranked season, what it will bring, and the best players. A ranked match starts here.
#pragma once

#include <string>

#include "base/json.h"
#include "ui/progress/road_screen.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

class RankedScreen : public RoadScreen {
 public:
  static constexpr std::string_view SCENE = "scenes/ranked_screen";
  static constexpr float PORTRAIT_WIDTH = 900;
  static constexpr size_t BOARD_ROWS = 20;
  static inline std::string return_scene{ScreenNav::MAIN_MENU};

  RankedScreen();
  void entered() override;
  void play();  // nothing happens while ranked play is locked

 protected:
  void fit_body(Vec2 room) override;

 private:
  Task<> _load();
  void _render();
  void _add_hero();
  void _add_standing(Column& in);
  void _add_rewards();
  void _add_tier(Grid& in, const std::string& tier, bool reached);
  void _add_badges();
  void _show_seasons();
  void _show_leaderboard();

  Column *_seasons, *_hero, *_rewards, *_board;
  bool _narrow = false, _has_entered = false;
};

}  // namespace qm
