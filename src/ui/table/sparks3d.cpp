/*
 * Keeps a small ring of bursts, ages them each update and draws them as added light through the
 * TableEye. A burst holds only its start values and a seed; _add() recomputes every splinter from
 * these each frame, so no splinter has state of its own. burst() turns updates on, and update()
 * turns them off once all bursts have reached LIFETIME.
 */
#include "ui/table/sparks3d.h"

#include <algorithm>
#include <cmath>

#include "base/random.h"

namespace qm {

Sparks3D::Sparks3D(const TableEye& eye) : _eye(eye) {
  name = "Sparks";
  pointer = Pointer::ignore;
  cover();
}

void Sparks3D::burst(Vec3 at, Color color, int amount, float speed) {
  _bursts[_next] = {at, color, std::max(amount, 1), speed, 0, ++_seed};
  _next = (_next + 1) % POOL;
  updates(true);
}

int Sparks3D::active_count() const {
  return static_cast<int>(
      std::count_if(_bursts.begin(), _bursts.end(), [](const Burst& burst) { return burst.age < LIFETIME; }));
}

void Sparks3D::update(double dt) {
  // The cap leaves a finished burst at exactly LIFETIME, where the "age < LIFETIME" tests count it
  // as over.
  for (Burst& burst : _bursts) burst.age = std::min(burst.age + dt, LIFETIME);
  if (active_count() == 0) updates(false);
  // Also needed in the step that ends the last burst, or its splinters would stay on the view.
  redraw();
}

void Sparks3D::draw(Canvas& canvas) {
  std::vector<Vertex> corners;
  for (const Burst& burst : _bursts)
    if (burst.age < LIFETIME) _add(burst, corners);
  if (!corners.empty()) canvas.triangles(corners, nullptr, Blend::add);
}

// A splinter is a thin rhombus along its path. Its age determines its position.
void Sparks3D::_add(const Burst& burst, std::vector<Vertex>& corners) const {
  constexpr float SPREAD = 1.309f, SLOW = 1.2f, FAST = 3.4f, FALL = 7, LENGTH = 0.13f, WIDTH = 0.035f;
  // The same seed gives the same splinters in every frame, as long as the number and order of
  // draws don't depend on the age.
  Rng rng(static_cast<int64_t>(burst.seed));
  const auto between = [&](float low, float high) { return low + (high - low) * static_cast<float>(rng.real()); };
  const float age = static_cast<float>(burst.age), left = 1 - age / static_cast<float>(LIFETIME);
  for (int i = 0; i < burst.amount; ++i) {
    // The square root keeps the splinters from crowding around the vertical.
    const float turn = between(0, 6.2832f), lean = SPREAD * std::sqrt(between(0, 1));
    const float speed = between(SLOW, FAST) * burst.speed, size = between(0.5f, 1.3f), bright = between(0.7f, 1.25f);
    const Vec3 way = Vec3(std::sin(lean) * std::cos(turn), std::cos(lean), std::sin(lean) * std::sin(turn)) * speed;
    // Position and velocity come straight from the age, so the frame rate doesn't change the path.
    const Vec3 at = burst.at + way * age - Vec3(0, FALL * age * age / 2, 0), now = way - Vec3(0, FALL * age, 0);
    const Vec2 middle = _eye.pixel_of(at), ahead = (_eye.pixel_of(at + now * 0.05f) - middle).normalized();
    const float unit = _eye.pixels_a_unit(at) * size * std::sqrt(left);
    const Vec2 along = ahead * (LENGTH * unit), across = Vec2{-ahead.y, ahead.x} * (WIDTH * unit);
    const Color light(burst.color.r * bright, burst.color.g * bright, burst.color.b * bright, left);
    for (const Vec2 corner : {along, across, -along, along, -along, -across})
      corners.push_back({middle + corner, {}, light});
  }
}

}  // namespace qm
