// The challenge of the day: the same match for every player. The screen shows the rival, the player's streak and the
// time until the next challenge. The game server keeps the streak.
#pragma once

#include <functional>

#include "core/player/daily_challenge.h"
#include "ui/progress/road_screen.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

class CandleRow;

class DailyChallengeScreen : public RoadScreen {
 public:
  static constexpr std::string_view SCENE = "scenes/daily_challenge_screen";
  static constexpr float PORTRAIT_WIDTH = 760;
  static inline std::string return_scene{ScreenNav::MAIN_MENU};
  static inline void (*recorder)(int64_t day, bool won) = nullptr;  // gets results in place of the server

  explicit DailyChallengeScreen(int64_t shown_day = -1);  // less than 0: today
  int64_t day() const;
  void start_play();

  const DayChallenge challenge;

 protected:
  void fit_body(Vec2 room) override;

 private:
  void _build_rival();
  void _build_side();
  void _fill();
  void _fill_countdown();
  Task<> _follow_time();

  const int64_t _shown_day;
  int _left = DailyChallenge::SECONDS_PER_DAY;  // as the countdown shows it
  Panel* _rival;
  Box* _parts;
  CandleRow* _candles;
  Label *_date, *_streak, *_best, *_status, *_countdown;
  Button* _play;
};

}  // namespace qm
