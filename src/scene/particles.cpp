#include "scene/particles.h"

#include <algorithm>
#include <cmath>

namespace qm {

namespace {

// The distance covered at a speed that falls steadily to 0.
float way(float speed, float damping, float age) {
  const float moving = damping > 0 ? std::min(age, speed / damping) : age;
  return speed * moving - damping * moving * moving / 2;
}

}  // namespace

Particles::Particles(ParticleLook look_) : look(std::move(look_)) {
  pointer = Pointer::ignore;
  blend = look.blend;
  updates(true);
  restart();
}

void Particles::restart() {
  _time = look.run_ahead;
  _stopped_at = -1;
  _emitting = true;
  _seed = look.seed ? look.seed : Rng::random().next() | 1ull;
  updates(true);
  redraw();
}

void Particles::set_emitting(bool on) {
  if (on == _emitting) return;
  if (on) return restart();
  _emitting = false;
  _stopped_at = _time;
}

void Particles::update(double dt) {
  _time += dt;
  redraw();
  const double release = look.lifetime * (1 - look.released_at_once);
  if (_emitting && look.one_shot && _time >= release) set_emitting(false);
  if (_emitting || _time < _stopped_at + look.lifetime) return;
  updates(false);
  const Ref<Particles> self(this);
  on_finished.emit();
  if (self && free_when_done && !_emitting) free_later();
}

void Particles::draw(Canvas& canvas) {
  std::vector<Vertex> corners;
  corners.reserve(static_cast<size_t>(look.amount) * 6);
  for (int i = 0; i < look.amount; ++i) _add(i, corners);
  if (!corners.empty()) canvas.triangles(corners, look.texture, look.blend);
}

// Each particle starts at its own moment of the cycle, and again after each lifetime with new random values.
void Particles::_add(int index, std::vector<Vertex>& corners) const {
  const double moment = look.lifetime * (1 - look.released_at_once) * index / std::max(look.amount, 1);
  if (_time < moment || look.lifetime <= 0) return;
  double round = std::floor((_time - moment) / look.lifetime);
  if (look.one_shot) {
    if (_stopped_at >= 0 && moment > _stopped_at) return;
    round = 0;
  }
  // A particle that would start after the emitter stopped still shows its last round.
  else if (_stopped_at >= 0 && moment + round * look.lifetime > _stopped_at)
    round -= 1;
  const auto age = static_cast<float>(_time - moment - round * look.lifetime);
  if (round < 0 || age >= look.lifetime) return;

  Rng luck(_seed + static_cast<uint64_t>(index) * 7919 + static_cast<uint64_t>(round) * 104729);
  const auto between = [&](float from, float to) { return static_cast<float>(luck.real(from, to)); };
  const Vec2 start{between(-look.box.x, look.box.x), between(-look.box.y, look.box.y)};
  const float angle = look.direction + between(-look.spread, look.spread);
  const float distance = way(between(look.speed_min, look.speed_max), look.damping, age);
  const float size = between(look.size_min, look.size_max), turn = between(look.spin_min, look.spin_max) * age;

  const Vec2 at = start + Vec2{std::cos(angle), std::sin(angle)} * distance + look.gravity * (age * age / 2);
  Color color = look.color;
  if (!look.color_over_life.empty())
    color = color * color_at(look.color_over_life, age / static_cast<float>(look.lifetime));
  Vec2 half{size / 2, size / 2};
  if (look.texture && look.texture->width() > 0)
    half.y *= look.texture->height() / look.texture->width();
  else if (turn != 0)  // a scrap of paper: it shows its face, then its edge
    half = {half.x * 1.3f, half.y * (0.12f + 0.88f * std::abs(std::cos(1.7f * turn + static_cast<float>(index))))};
  const auto corner = [&](float x, float y) {
    return Vertex{at + (half * Vec2{x, y}).rotated(turn), {(x + 1) / 2, (y + 1) / 2}, color};
  };
  const Vertex a = corner(-1, -1), b = corner(1, -1), c = corner(1, 1), d = corner(-1, 1);
  corners.insert(corners.end(), {a, b, c, a, c, d});
}

}  // namespace qm
