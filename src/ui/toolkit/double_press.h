// The second press of a double press is meant for the same control as the first, not for what the first one has opened
// under the pointer. A control that opens there keeps one of these:
//
//   _opened.begin();                       // as it opens
//   if (!_opened.goes_on()) close_view();  // when it is pressed
#pragma once

namespace qm {

class DoublePress {
 public:
  static constexpr double SECONDS = 0.4;
  void begin();
  bool goes_on() const;  // a press now is the second one
  bool keeps_on();       // the same, and begins again: a row of quick presses never gets through

 private:
  double _since = -1;  // in the stage's time
};

}  // namespace qm
