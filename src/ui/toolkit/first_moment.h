// A moment in which no press counts, whatever it presses and where. A question that comes unasked, or hides another
// player's hand, keeps one of these, since the player may still be pressing something else:
//
//   _asked.begin();                   // as it appears
//   if (!_asked.goes_on()) answer();  // when it is pressed
//
// Elsewhere Stage::end_double_press and Button::ignore_double_presses are enough, and lose no press that was meant.
#pragma once

namespace qm {

class FirstMoment {
 public:
  void begin();
  bool goes_on() const;
  bool keeps_on();  // the same, and begins again: a row of quick presses never gets through

 private:
  double _since = -1;  // in the stage's time
};

}  // namespace qm
