// Names the present day or night of a match and how much of it is left.
#pragma once

#include "scene/widgets.h"

namespace qm {

class MoonChip : public Panel {
 public:
  static constexpr Color DAY_COLOR{0.98f, 0.8f, 0.4f}, NIGHT_COLOR{0.66f, 0.75f, 1};
  MoonChip();
  void show_phase(bool is_night, int left, bool rounds);  // hidden while nothing is left
  bool night = false;
  void set_plain(bool on);  // one line without a frame, for phones

 private:
  void _show();
  int _turns = 0;
  bool _rounds = false, _plain = false;
  PictureBox* _icon;
  Label *_phase, *_left;
};

}  // namespace qm
