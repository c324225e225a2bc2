// How a card in motion leans, rolls and lifts: springs that follow its speed across the screen. Time runs in small
// fixed steps, so it swings the same at every frame rate.
#pragma once

#include "base/geometry.h"

namespace qm {

class Swing {
 public:
  static constexpr float STEP = 1 / 240.0f, MAX_DELTA = 0.1f;
  static constexpr float VELOCITY_EASE = 22, ACCEL_EASE = 12;
  static constexpr float VELOCITY_FULL = 900, ACCEL_FULL = 7000, VELOCITY_GAIN = 0.6f, ACCEL_GAIN = 0.35f;
  static constexpr float TILT_LIMIT = 0.8f, TILT_FREQ = 14, TILT_DAMP = 0.5f;
  static constexpr float ROLL_LIMIT = 0.12f, ROLL_ACCEL = 0.03f, ROLL_FREQ = 10, ROLL_DAMP = 0.38f;
  static constexpr float LIFT_FREQ = 22, LIFT_DAMP = 0.42f;
  static constexpr float REST_TILT = 0.04f, REST_SPEED = 0.4f;

  void step(Vec2 raw_velocity, double dt);  // pixels a second
  void reset();                             // at rest; `held` stays
  bool is_settled() const;

  bool held = false;
  Vec2 tilt, tilt_speed;           // each from -1 to 1
  float roll = 0, roll_speed = 0;  // radians
  float lift = 0, lift_speed = 0;  // 0 at rest, 1 held
  Vec2 velocity, accel;            // smoothed
};

}  // namespace qm
