// A streak of days as candles on a shelf: one burns for each day won, and today's waits to be lit.
#pragma once

#include "scene/control.h"

namespace qm {

class CandleRow : public Control {
 public:
  static constexpr int PLACES = 7;

  CandleRow();
  void show_streak(int days, bool today_won);
  void draw(Canvas& canvas) override;

 private:
  int _lit = 0;
  bool _waiting = true;  // the candle after the last one that burns
  float _fire = 1;       // of the newest flame
};

}  // namespace qm
