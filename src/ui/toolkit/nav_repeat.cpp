/*
 * Turns a held direction into steps with a countdown that each update lowers.
 */
#include "ui/toolkit/nav_repeat.h"

namespace qm {

std::vector<Vec2> NavRepeat::update(Vec2 direction, double dt) {
  if (direction == Vec2()) {
    reset();
    return {};
  }
  if (direction != held) {
    held = direction;
    _timer = INITIAL;
    return {direction};
  }
  std::vector<Vec2> steps;
  // From 0.35, a dt of 0.5 gives two steps: the timer goes to -0.15, -0.03, then 0.09.
  for (_timer -= dt; _timer <= 0 && steps.size() < MAX_STEPS; _timer += REPEAT) steps.push_back(direction);
  if (steps.size() == MAX_STEPS) _timer = std::max(_timer, REPEAT);  // drops further missed steps
  return steps;
}

}  // namespace qm
