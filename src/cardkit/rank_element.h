// A rank's emblem on its own, outside of any card: the crest of a mastered card, the mark at a life ring. It is drawn
// from an element record as skins hold them, whose place and size are pixels here.
#pragma once

#include <string>
#include <string_view>

#include "base/json.h"
#include "base/motion.h"
#include "scene/control.h"

namespace qm {

class RankElement : public Control {
 public:
  RankElement(std::string id, Json record);
  const std::string id;
  int level() const { return _level; }
  const MotionSequence& animation() const { return _animation; }  // how it comes, stays and goes
  // That of a level in the rank table; one of ours when the table has none.
  static MotionSequence animation_of(std::string_view rank, int level);
  static const Json* level_record(std::string_view rank, int level);  // the highest known one for higher levels

  void draw(Canvas& canvas) override;

 private:
  std::string _rank;
  int _level;
  MotionSequence _animation;
};

}  // namespace qm
