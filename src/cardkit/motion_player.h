// Plays the motion of a skin's art or of a rank's emblem: an intro, then perhaps an idle loop. It moves layers of a kit
// card, or the control of an emblem.
#pragma once

#include "base/motion.h"
#include "cardkit/kit_card.h"
#include "cardkit/rank_element.h"

namespace qm {

// The motion of a skin's art. Its tracks name layers of the skin, or "card" for all of it; offsets are in hundredths of
// the card's width.
struct ArtMotion {
  MotionSequence intro, idle;
  bool empty() const { return intro.empty() && idle.empty(); }
  bool operator==(const ArtMotion&) const = default;
  static ArtMotion read(const Json& record);
};

class MotionPlayer : public Node {
 public:
  // What it plays. Setting it up stops what was playing.
  void setup(KitCard& card, ArtMotion motion);
  void setup(RankElement& element);  // with its own animation
  const ArtMotion& motion() const { return _motion; }
  KitCard* card() const { return _card.get(); }

  // Playing
  enum class Start { moving, at_end, still };  // still: shows one pose for as long as its hold
  void play_intro(Start start = Start::moving);
  void play_idle();
  void seek(double time);
  double time() const { return _time; }
  void stop();          // keeps the current pose
  void restore_rest();  // back to the pose before anything played
  void leave();         // plays the exit, then finishes
  bool playing() const { return _playing != Playing::nothing; }
  bool chain_idle = false;  // the idle loop follows the intro
  bool loop_hold = false;   // repeats its hold until leave()
  Signal<> on_intro_finished, on_finished;

  void update(double dt) override;

 private:
  enum class Playing { nothing, intro, idle, leaving };
  void _begin(Playing what, double time);
  void _apply();
  void _end();
  const MotionSequence& _sequence() const { return _playing == Playing::idle ? _motion.idle : _motion.intro; }

  ArtMotion _motion;
  Ref<KitCard> _card;
  Ref<RankElement> _element;
  Playing _playing = Playing::nothing;
  double _time = 0;
  bool _still = false;
};

}  // namespace qm
