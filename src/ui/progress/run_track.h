// The fights of an expedition as coins on a road: green ones are won, the next one has the compass star behind it.
#pragma once

#include "scene/control.h"

namespace qm {

class RunTrack : public Control {
 public:
  RunTrack(int fights, int won, bool over);
  void draw(Canvas& canvas) override;

 private:
  void _draw_coin(Canvas& canvas, Vec2 center, int index) const;
  const int _fights, _won;
  const bool _over;
};

}  // namespace qm
