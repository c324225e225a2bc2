// The small set of answers from which all effects of a playback are built: impacts, hits, floating texts, sparks,
// shakes and banners. Their pace follows the playback's speed.
#pragma once

#include <string>
#include <string_view>

#include "base/random.h"
#include "core/battle/event.h"
#include "scene/tween.h"
#include "ui/battle/battle.h"

namespace qm {

class Feedback {
 public:
  explicit Feedback(Battle& battle) : _battle(battle), _rng(Rng::random()) {}

  // The whole effect of a blow. `shielded`: the part that the unit's shield takes.
  void impact(Control& target, Color color, int amount, Vec2 offset = {}, Vec2 direction = {}, int shielded = 0);
  void shield_took(const Control& unit, int amount, Vec2 offset = {});
  void reach_base(const Control& attacker, const PlayerHud& base, int amount);  // a line of light crosses the board
  void base_falls(bool own);                                                    // its last life is gone
  void life_lost(bool own);                                                     // as its arc breaks
  Vec2 knock_direction(const Event& event) const;  // from the source to the target, or zero
  void hit(Control& target, Color color, double hold = 0);
  void float_text(const Control& anchor, const std::string& text, std::string_view category, int weight = 1,
                  Vec2 offset = {});
  void burst(const Control& anchor, Color color, int count, float strength);
  void shake_board(float strength, Vec2 direction = {}, double hold = 0);
  void banner(const std::string& text, std::string_view kind = "combat");
  void announce(const std::string& text, std::string_view kind);  // a short banner, while what it names begins already
  static Color effect_color(EventKind kind);

 private:
  Battle& _battle;
  Rng _rng;
  TweenRef _board_shake;
};

}  // namespace qm
