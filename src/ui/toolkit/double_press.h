// The second half of a double press is meant for what the first has met, not for what that has opened or brought under
// the pointer. Whoever may be found there instead keeps one of these:
//
//   _opened.begin();                       // as it comes
//   if (!_opened.goes_on()) close_view();  // when it is pressed
#pragma once

namespace qm {

class DoublePress {
 public:
  static constexpr double SECONDS = 0.4;
  void begin();
  bool goes_on() const;  // whoever presses now does it for the second time
  bool keeps_on();       // the same, and the next press has to wait as long again: quick presses never get through

 private:
  double _since = -1;  // in the stage's time
};

}  // namespace qm
