// Card moments: the presets, their built-in motions, when a card touches down, and a card's pose at any time of its
// moment. Board slots and 3D cards play them.
#pragma once

#include <string_view>
#include <vector>

#include "base/geometry.h"
#include "core/catalogue/card_def.h"
#include "core/presentation/card_moments.h"

namespace qm {

class CardMomentFx {
 public:
  using Sequences = std::vector<MotionSequence>;
  static constexpr std::array<std::string_view, 5> IN_PLACE = {"double_spin", "ascend", "pulse", "flare", "drain"};
  static constexpr std::array<std::string_view, 2> LANDINGS = {"slam", "float"}, ATTACKS = {"heavy", "dash"},
                                                   FULL_SCREEN = {"takeover", "cinematic"};
  // Seconds at pace 1 until a card touches down, by landing style
  static double land_at(std::string_view landing);         // after a deploy: 0.3, "slam" 0.2, "float" 0.7
  static double reveal_land_at(std::string_view landing);  // after a reveal: 0.72, 0.69, 0.92

  struct Pose {
    Vec2 scale{1, 1};
    float rotation = 0;  // degrees
    Vec2 offset;         // in pixels of a slot of 152 x 208
    float opacity = 1;
  };

  static bool active();  // false: no moment plays anywhere
  static CardMoment value_for(CardRef card, std::string_view kind);
  static std::string_view landing_of(const CardMoment& moment);  // empty: none
  static std::string_view attack_of(const CardMoment& moment);
  static Sequences sequences_of(const CardMoment& moment);
  static const MotionSequence& preset_sequence(std::string_view preset);  // empty when it has none
  static Sequences delayed(Sequences sequences, double seconds);
  static double length_of(const Sequences& sequences);
  static Pose pose(const Sequences& sequences, double time);
};

}  // namespace qm
