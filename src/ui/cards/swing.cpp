/*
 * Turns the raw speed of a card into a lean, a roll and a lift. Each small step smooths the speed,
 * derives a smoothed acceleration from its change, and makes goals of both, which damped springs
 * then chase.
 */
#include "ui/cards/swing.h"

#include <algorithm>
#include <cmath>

namespace qm {

namespace {

// One step of a damped spring. The new speed moves the value, which keeps long runs stable.
template <class T>
void pull(T& value, T& speed, T goal, float frequency, float damping, float h) {
  speed += (goal - value) * (frequency * frequency * h) - speed * (2 * damping * frequency * h);
  value += speed * h;
}

}  // namespace

void Swing::step(Vec2 raw, double dt) {
  // A frame of 1/60 second gives four steps. A remainder gets a shorter step, a long pause counts
  // as 0.1 seconds, and zero or negative time changes nothing.
  for (float left = std::clamp(static_cast<float>(dt), 0.0f, MAX_DELTA); left > 0; left -= STEP) {
    const float h = std::min(STEP, left);
    const Vec2 before = velocity;
    velocity += (raw - velocity) * (1 - std::exp(-VELOCITY_EASE * h));
    accel += ((velocity - before) / h - accel) * (1 - std::exp(-ACCEL_EASE * h));

    Vec2 lean = velocity / VELOCITY_FULL * VELOCITY_GAIN + accel / ACCEL_FULL * ACCEL_GAIN;
    if (lean.length() > TILT_LIMIT) lean = lean.normalized() * TILT_LIMIT;
    const float turn = velocity.x / VELOCITY_FULL * ROLL_LIMIT + accel.x / ACCEL_FULL * ROLL_ACCEL;
    pull(tilt, tilt_speed, lean, TILT_FREQ, TILT_DAMP, h);
    pull(roll, roll_speed, std::clamp(turn, -ROLL_LIMIT, ROLL_LIMIT), ROLL_FREQ, ROLL_DAMP, h);
    pull(lift, lift_speed, held ? 1.0f : 0.0f, LIFT_FREQ, LIFT_DAMP, h);
  }
  // The goal is limited to 0.8, but a spring this lightly damped swings past it.
  tilt = {std::clamp(tilt.x, -1.0f, 1.0f), std::clamp(tilt.y, -1.0f, 1.0f)};
}

void Swing::reset() {
  const bool still_held = held;
  *this = {};
  held = still_held;
}

bool Swing::is_settled() const {
  // The speed must be below 900 * 0.04 / 2 = 18 pixels a second.
  return tilt.length() < REST_TILT && tilt_speed.length() < REST_SPEED &&
         velocity.length() < VELOCITY_FULL * REST_TILT / 2;
}

}  // namespace qm
