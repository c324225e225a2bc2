// A rank's emblem outside of any card: the crest of a mastered card, the mark at a life ring. It is drawn from an
// element record as skins have them, but with place and size in pixels. An animation can move its parts.
#pragma once

#include <string>
#include <string_view>

#include "base/json.h"
#include "base/motion.h"
#include "scene/control.h"

namespace qm {

class RankElement : public Control {
 public:
  // `sharpness`: pixels of its pictures for each pixel of its size
  RankElement(std::string id, Json record, float sharpness = 1);
  const std::string id;
  int level() const { return _level; }

  // The parts that an animation's tracks name: "left", "right", "core" and "pips" make up the emblem; "ember", "heat",
  // "halo", "spark", "splinters" and "glint" are lights that show only while a track raises their opacity; "card" is
  // the whole. Null: there is no such part.
  Control* part(std::string_view layer);
  void rest();  // back to the pose before any animation

  const MotionSequence& animation() const { return _animation; }  // how it enters, holds and exits
  // The animation of a level in the rank table, or a default one when the table has none.
  static MotionSequence animation_of(std::string_view rank, int level);
  static const Json* level_record(std::string_view rank, int level);  // clamped to the highest known level

 private:
  int _level;
  MotionSequence _animation;
};

}  // namespace qm
