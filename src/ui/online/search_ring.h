// Shows how long a search has lasted: sixty strokes of a pen, one a second, the newest the brightest. After a minute
// the ring begins again. Inside it is the board of the match, or the player's rank.
#pragma once

#include "scene/control.h"

namespace qm {

class BoardSchematic;
class RankEmblem;

class SearchRing : public Control {
 public:
  static constexpr int STROKES = 60;
  SearchRing();
  void show_time(double seconds);
  void show_board();  // the player's choice
  void show_rank();   // as soon as it is known
  void draw(Canvas& canvas) override;
  void resized() override;

 private:
  float _zoom() const;
  int _second = 0;
  BoardSchematic* _board;
  RankEmblem* _emblem = nullptr;
};

}  // namespace qm
