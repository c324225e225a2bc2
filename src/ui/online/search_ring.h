// How long a search has lasted: sixty strokes of a pen, one a second, the newest the brightest. After a minute the ring
// begins anew. Inside stands the board that will be played on.
#pragma once

#include "scene/control.h"

namespace qm {

class BoardSchematic;

class SearchRing : public Control {
 public:
  static constexpr int STROKES = 60;
  SearchRing();
  void show_time(double seconds);
  void show_board();  // the player's choice
  void draw(Canvas& canvas) override;
  void resized() override;

 private:
  int _second = 0;
  BoardSchematic* _board;
};

}  // namespace qm
