#include "scene/viewport.h"

#include "base/platform.h"
#include "scene/gl_textures.h"
#include "scene/renderer.h"
#include "scene/stage_impl.h"
#include "scene/target.h"

namespace qm {

namespace {

constexpr int COMPOSE_SAMPLES = 4;  // drawn once, so its edges may cost something
constexpr float LARGE_VIEW = 1e6f;  // pixels; in larger ones the memory for smooth edges costs more than the drawing

Renderer* renderer() {
  Stage::Impl* stage = scene_detail::stage();
  return stage ? stage->renderer.get() : nullptr;
}

}  // namespace

Viewport::Viewport(Vec2 pixels, Vec2 units) : _pixels(pixels), _units(units) {
  _role = Role::viewport;
  _root = &add<Control>();
  _root->pointer = Pointer::ignore;
  _root->set_size(units == Vec2() ? pixels : units);
}

void Viewport::set_pixels(Vec2 pixels) {
  if (pixels == _pixels) return;
  _pixels = pixels;
  _due = _due || _update != Update::never;
  if (_units == Vec2()) _root->set_size(pixels);
}

void Viewport::set_update(Update update) {
  _update = update == Update::once ? Update::never : update;
  _due = update != Update::never;
}

void Viewport::draw_once() { _due = true; }

Target& Viewport::_make_target() const {
  if (!_target) _target = std::make_shared<Target>(_pixels, mipmaps, samples);
  _target->reshape(_pixels, mipmaps, samples);
  return *_target;
}

bool Viewport::_changed() {
  if (!look_3d || !_root->children().empty()) return true;
  const uint64_t before = _look;
  _look = look_3d();
  return _due || _look != before || !_target || !GlTextures::has(*_target);
}

TextureRef Viewport::texture() const {
  _make_target();
  return _target;
}

Image Viewport::read_pixels() const { return _target && renderer() ? _target->read() : Image(); }

std::vector<Viewport*>& Viewport::_in_tree() {
  static std::vector<Viewport*> all;
  return all;
}
void Viewport::entered() { _in_tree().push_back(this); }
void Viewport::left() { std::erase(_in_tree(), this); }

TextureRef compose(Control& root, Vec2 units, Vec2 pixels, bool mipmaps, bool may_wait) {
  const bool large = pixels.x * pixels.y > LARGE_VIEW;
  auto target = std::make_shared<Target>(pixels, mipmaps, large ? 0 : COMPOSE_SAMPLES);
  scene_detail::layout_tree(root, units);
  Renderer* const drawing = renderer();
  const bool drawn = !drawing || drawing->draw_tree(root, *target, units, {0, 0, 0, 0}, nullptr, may_wait);
  return drawn ? target : nullptr;
}

TextureRef screen_part(const Rect& region) {
  if (!renderer()) return nullptr;
  const float scale = Stage::get().pixels_a_unit();
  return renderer()->part({region.position * scale, region.size * scale});
}

}  // namespace qm
