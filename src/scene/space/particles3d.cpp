/*
 * Draws a whole swarm as one item, whose shader gets the clock, the moment when emitting stopped
 * and a seed. The constructor passes the look to the material once, and `restart` sets the clock.
 * `update` moves it on and ends a one-shot's release; when `_show` finds the last lifetime over,
 * updates stop and `on_finished` is sent.
 */
#include "scene/space/particles3d.h"

#include <glm/geometric.hpp>
#include <map>

#include "base/random.h"

namespace qm {

namespace {

// A quad or box for each particle; the weight of its corners is the particle's number.
Shape3DRef swarm(int amount, bool boxes) {
  // Emitters of equal amount and kind share a shape. The weak pointer lets it go with the last of
  // them.
  static std::map<std::pair<int, bool>, std::weak_ptr<const Shape3D>> known;
  std::weak_ptr<const Shape3D>& kept = known[{amount, boxes}];
  if (Shape3DRef shape = kept.lock()) return shape;
  const Shape3DRef one = boxes ? Shape3D::box({1, 1, 1}) : Shape3D::upright({1, 1});
  std::vector<Shape3D::Corner> corners;
  std::vector<uint32_t> indices;
  for (int i = 0; i < amount; ++i) {
    const auto first = static_cast<uint32_t>(corners.size());
    for (Shape3D::Corner corner : one->corners()) corner.weight = float(i), corners.push_back(corner);
    for (uint32_t index : one->indices()) indices.push_back(first + index);
  }
  const Shape3DRef shape = Shape3D::triangles(std::move(corners), std::move(indices));
  kept = shape;
  return shape;
}

Color as_color(Vec3 v, float last = 1) { return {v.x, v.y, v.z, last}; }

}  // namespace

Particles3D::Particles3D(ParticleLook3D look) : _look(std::move(look)) {
  const bool boxes = _look.box != Vec3(0);
  shape = swarm(_look.amount, boxes);
  solid = boxes;
  surface = boxes ? _look.surface : nullptr;
  blend = boxes ? Blend::normal : Blend::add;
  tint = _look.color;
  updates(true);
  material = Material::load("particles_3d");
  if (material) {
    material->set("amount", _look.amount);
    material->set("one_shot", int{_look.one_shot}), material->set("boxes", int{boxes});
    material->set("lifetime", static_cast<float>(_look.lifetime));
    // A lifetime of 2 with 0.25 released at once leaves 2 * 0.75 = 1.5 seconds of release.
    material->set("release", static_cast<float>(_look.lifetime * (1 - _look.released_at_once)));
    material->set("start", Color{_look.radius, _look.ring, _look.ring_height});
    material->set("way", as_color(glm::normalize(_look.direction), _look.spread));
    material->set("gravity", as_color(_look.gravity));
    material->set("speed", Vec2{_look.speed_min, _look.speed_max});
    material->set("size", Vec2{_look.size_min, _look.size_max});
    material->set("spin", Vec2{_look.spin_min, _look.spin_max});
    material->set("box", as_color(_look.box));
  }
  restart();
}

void Particles3D::restart() {
  constexpr uint64_t SEEDS = 1000;  // few enough that a shader's numbers tell them apart
  _time = _look.run_ahead;
  _stopped_at = -1;
  _emitting = true;
  const uint64_t seed = _look.seed ? _look.seed : Rng::random().next();
  if (material) material->set("seed", static_cast<float>(seed % SEEDS));
  updates(true);
  _show();
}

void Particles3D::set_emitting(bool on) {
  if (on == _emitting) return;
  // Turning it on again starts afresh and drops the particles still in the air.
  if (on) return restart();
  _emitting = false;
  _stopped_at = _time;
}

void Particles3D::_show() {
  visible = _emitting || _time < _stopped_at + _look.lifetime;
  if (!material) return;
  material->set("now", static_cast<float>(_time));
  material->set("stopped_at", static_cast<float>(_stopped_at));
}

void Particles3D::update(double dt) {
  _time += dt;
  const double release = _look.lifetime * (1 - _look.released_at_once);
  // Set to the planned end, not to `_time`, so a late frame or a run-ahead doesn't lengthen the
  // burst.
  if (_emitting && _look.one_shot && _time >= release) _emitting = false, _stopped_at = release;
  _show();
  if (visible) return;
  updates(false);
  // Comes last: a listener may free this emitter, or restart it, which `updates(false)` afterwards
  // would undo.
  on_finished.emit();
}

}  // namespace qm
