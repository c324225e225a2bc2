// A rank's emblem on its own, outside of any card: the crest of a mastered card, the mark at a life ring. It is drawn
// from an element record as skins hold them, whose place and size are pixels here, and made of parts that an animation
// can move.
#pragma once

#include <string>
#include <string_view>

#include "base/json.h"
#include "base/motion.h"
#include "scene/control.h"

namespace qm {

class RankElement : public Control {
 public:
  // `sharpness`: pixels of its pictures for each of its own
  RankElement(std::string id, Json record, float sharpness = 1);
  const std::string id;
  int level() const { return _level; }

  // What the tracks of an animation name: the halves "left" and "right", "core" and "pips", which are the emblem, and
  // "ember", "heat", "halo", "spark", "splinters" and "glint", lights that show only while a track lifts them. "card"
  // is all of it. Null: there is no such part.
  Control* part(std::string_view layer);
  void rest();  // as if nothing had moved it

  const MotionSequence& animation() const { return _animation; }  // how it comes, stays and goes
  // That of a level in the rank table; one of ours when the table has none.
  static MotionSequence animation_of(std::string_view rank, int level);
  static const Json* level_record(std::string_view rank, int level);  // the highest known one for higher levels

 private:
  int _level;
  MotionSequence _animation;
};

}  // namespace qm
