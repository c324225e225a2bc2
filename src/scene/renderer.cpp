#include "scene/renderer.h"

#include <GLES3/gl3.h>

#include <cstring>

#include "scene/gl_textures.h"
#include "scene/particles.h"
#include "scene/recording.h"
#include "scene/stage_impl.h"
#include "scene/viewport.h"

namespace qm {

namespace {

constexpr float STRETCHES = 1.35f;  // while a control changes its size its triangles serve that much longer
constexpr float SAME_SIZE = 1.0005f;
constexpr int GROUND_AFTER = 10;      // frames in which much was drawn
constexpr float GROUND_SAVES = 1.5f;  // screens to draw that it has to save

Transform2D to_pixels(const Transform2D& t, Vec2 scale) {
  return {t.axis_x * scale, t.axis_y * scale, t.origin * scale};
}

// The whole pixels that a rectangle touches.
Rect touched(const Rect& rect) {
  const Vec2 low{std::floor(rect.left()), std::floor(rect.top())};
  return {low, Vec2{std::ceil(rect.right()), std::ceil(rect.bottom())} - low};
}
float area(const Rect& rect) { return rect.size.x * rect.size.y; }

class State {
 public:
  template <class T>
  State& add(const T& value) {
    static_assert(std::is_trivially_copyable_v<T> && sizeof(T) % 4 == 0);
    uint32_t words[sizeof(T) / 4];
    std::memcpy(words, &value, sizeof(T));
    for (uint32_t word : words) _hash = (_hash ^ word) * 0x9E3779B97F4A7C15ull, _hash ^= _hash >> 32;
    return *this;
  }
  uint64_t value() const { return _hash; }

 private:
  uint64_t _hash = 11;
};

bool draws_in_software() {
  const std::string name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  return name.find("llvmpipe") != name.npos || name.find("softpipe") != name.npos ||
         name.find("SwiftShader") != name.npos;
}

void forget_context() {
  GlProgram::context_gone();
  GlTextures::context_gone();
  Target::context_gone();
}

}  // namespace

// A window brings a GL context of its own and takes it away again; the hidden one stays for the whole run.
Renderer::Renderer(bool to_window) : _screen({1, 1}, false, 0), _to_window(to_window), _software(draws_in_software()) {
  if (to_window) forget_context();
  _list = std::make_unique<DrawList>();
}

Renderer::~Renderer() {
  _list.reset();
  if (_to_window) forget_context();
}

// ---- Frames ----

void Renderer::draw(Stage& stage) {
  ++_frame, _counts = {};
  _time = stage.time();
  _atlas.begin_frame();
  GlTextures::collect();
  for (Viewport* viewport : Viewport::_in_tree())
    if (viewport->_due || viewport->_update == Viewport::Update::always) _draw_viewport(*viewport);
  _screen.reshape(stage.pixels(), false, 0);
  draw_tree(stage.root(), _screen, stage.size(), stage.clear_color);
  if (!_to_window) return;
  const int width = static_cast<int>(_screen.width()), height = static_cast<int>(_screen.height());
  _screen.bind_for_reading();
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
  glBlitFramebuffer(0, 0, width, height, 0, height, width, 0, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

TextureRef Renderer::part(const Rect& pixels) {
  const Rect inside = pixels.clipped({{}, _screen.size()});
  const int left = static_cast<int>(inside.left()), top = static_cast<int>(inside.top());
  const int width = static_cast<int>(inside.size.x), height = static_cast<int>(inside.size.y);
  if (width < 1 || height < 1) return nullptr;
  auto copy = std::make_shared<Target>(Vec2(float(width), float(height)), false, 0);
  copy->begin(false);
  _screen.bind_for_reading();
  glBlitFramebuffer(left, top, left + width, top + height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  return copy;
}

void Renderer::_draw_viewport(Viewport& viewport) {
  if (viewport._drawn_in == _frame) return;
  viewport._drawn_in = _frame;
  viewport._due = false;
  const Color clear = viewport.transparent ? Color(0, 0, 0, 0) : viewport.clear_color;
  draw_tree(*viewport._root, viewport._make_target(), viewport._root->size(), clear, viewport.draw_3d);
}

void Renderer::draw_tree(Node& root, Target& target, Vec2 units, Color clear, const std::function<void()>& first) {
  if (_orders.size() <= _depth) _orders.push_back(std::make_unique<DrawOrder>());
  DrawOrder& order = *_orders[_depth];
  order.collect(root);
  _prepare(order);

  const Job job{order, target.size() / units, clear, first};
  _collect_items(order, job.scale, target.size());
  if (&target != &_screen) return _paint(job, target, {{{}, target.size()}}, 0, _items.size());
  const std::vector<Rect> regions = _changed(clear);
  if (!regions.empty()) _paint(job, target, regions, _ground_items(job), _items.size());
}

// Draws items onto a target, the first ones (up to `from`) as the picture kept of them.
void Renderer::_paint(const Job& job, Target& target, const std::vector<Rect>& regions, size_t from, size_t to) {
  _list->begin(target.size());
  Canvas ground;
  Mesh mesh;
  if (from > 0) {
    ground.picture(_ground, {{}, target.size()});
    mesh.make(ground.recording(), {1, 1}, true, false, _atlas);
    _list->add({.mesh = &mesh, .part = &mesh.parts[0], .place = {}, .tint = {1, 1, 1}, .room = {{}, target.size()}});
  }
  const auto needed = [&](const Rect& region, const Item& item) { return region.overlaps(item.bounds); };
  for (size_t i = from; i < to; ++i)
    if (std::any_of(regions.begin(), regions.end(), [&](const Rect& region) { return needed(region, _items[i]); }))
      _add(job, _items[i]);
  _list->upload(_atlas);

  target.begin(job.first != nullptr);
  glDisable(GL_DEPTH_TEST), glDisable(GL_CULL_FACE), glDisable(GL_BLEND);
  glColorMask(true, true, true, true), glDepthMask(true);
  const Color& clear = job.clear;
  glClearColor(clear.r * clear.a, clear.g * clear.a, clear.b * clear.a, clear.a);
  for (const Rect& region : regions) {
    glEnable(GL_SCISSOR_TEST);
    glScissor(static_cast<int>(region.left()), static_cast<int>(region.top()), static_cast<int>(region.size.x),
              static_cast<int>(region.size.y));
    if (from == 0) glClear(GL_COLOR_BUFFER_BIT | (job.first ? GL_DEPTH_BUFFER_BIT : 0));
    glDisable(GL_SCISSOR_TEST);
    if (job.first) {
      job.first();
      glDisable(GL_DEPTH_TEST), glDisable(GL_CULL_FACE), glDepthMask(true);
    }
    _list->run(target, region, [this](const GlProgram& program) { return _time_for(program); });
    _counts.share += area(region) / area({{}, target.size()});
  }
  target.finish();
  _counts.calls += _list->calls() * static_cast<int>(regions.size()), _counts.vertices += _list->vertices();
}

void Renderer::_add(const Job& job, const Item& item) {
  const int mask = _mask(job.order, item.clip, job.scale);
  const Material* material = item.program ? item.control->material.get() : nullptr;
  const bool adds = item.control->blend == Blend::add || (material && material->blend == Blend::add);
  for (const MeshPart& part : item.mesh->parts)
    _list->add({item.mesh, &part, item.place, item.tint, material, item.program, adds, item.room, mask});
}

// Runs what may draw other trees on the way: small stages, and controls that compose a picture while they draw.
void Renderer::_prepare(const DrawOrder& order) {
  ++_depth;
  for (Viewport* viewport : order.viewports())
    if (viewport->_due || viewport->_update == Viewport::Update::while_shown) _draw_viewport(*viewport);
  for (const DrawOrder::Item& item : order.items())
    if (item.tint.a > 0) _record(*item.control);
  --_depth;
}

void Renderer::_record(Control& control) {
  if (!control._draw_needed) return;
  control._draw_needed = false;
  control._canvas.clear();
  control.draw(control._canvas);
  control.on_draw.emit(control._canvas);
}

// ---- Controls and their places ----

void Renderer::_collect_items(const DrawOrder& order, Vec2 scale, Vec2 pixels) {
  _items.clear();
  _cuts.assign(order.items().size() + 1, {});
  _cuts.back() = {true, {{}, pixels}};  // what nothing cuts
  for (int index : order.order()) _counts.items += _collect_item(order, index, scale);
}

bool Renderer::_collect_item(const DrawOrder& order, int index, Vec2 scale) {
  const DrawOrder::Item& drawn = order[index];
  Control& control = *drawn.control;
  const Color tint = drawn.tint * control.own_tint;
  if (tint.a <= 0 || control.clip == Clip::drawn_hidden || control._canvas.empty()) return false;
  Transform2D place = to_pixels(drawn.drawn, scale);
  bool still = true;
  const Mesh& mesh = _mesh_of(control, place, still);
  if (mesh.parts.empty()) return false;
  if (still && mesh.upright) place.origin = {std::round(place.origin.x), std::round(place.origin.y)};

  Rect bounds = place.bounds(mesh.parts[0].bounds);
  for (const MeshPart& part : mesh.parts) bounds = bounds.merged(place.bounds(part.bounds));
  const Cut& cut = _cut(order, drawn.clipped_by, scale);
  bounds = touched(bounds).clipped(cut.room);
  if (bounds.empty()) return false;
  const GlProgram* program = control.material ? GlProgram::of(*control.material) : nullptr;
  const uint64_t state = State().add(_state_of(control, mesh, place, tint)).add(cut.room).add(cut.state).value();
  _items.push_back({&control, &mesh, place, tint, program, cut.room, cut.shape, bounds, state});
  return true;
}

uint64_t Renderer::_state_of(const Control& control, const Mesh& mesh, const Transform2D& place, Color tint) const {
  State state;
  state.add(mesh.making).add(place).add(tint).add(static_cast<int>(control.blend));
  for (const MeshPart& part : mesh.parts)
    if (part.texture) state.add(part.texture->_drawings);
  if (const Material* material = control.material.get()) {
    state.add(material->version);
    const GlProgram* program = GlProgram::of(*material);
    if (program && program->moves(*material)) state.add(_time_for(*program));
  }
  return state.value();
}

// A slow program stands still between its pictures.
double Renderer::_time_for(const GlProgram& program) const {
  return _software && program.slow() > 0 ? std::floor(_time * program.slow()) / program.slow() : _time;
}

const Mesh& Renderer::_mesh_of(Control& control, const Transform2D& place, bool& still) {
  Canvas::Recording& recording = control._canvas.recording();
  const bool seen_before = recording.last_frame + 1 == _frame || recording.last_frame == _frame;
  still = !seen_before || recording.last_drawn == place;

  Mesh& mesh = recording.mesh;
  const Vec2 scale = place.scale();
  const bool upright = place.axis_aligned() && place.axis_x.x > 0 && place.axis_y.y > 0;
  const bool own_uvs = control.material != nullptr;
  bool fits = mesh.version == recording.version && mesh.atlas_age == _atlas.age() && mesh.own_uvs == own_uvs;
  const float ratio =
      std::max({scale.x / mesh.scale.x, mesh.scale.x / scale.x, scale.y / mesh.scale.y, mesh.scale.y / scale.y});
  if (fits && (ratio > SAME_SIZE || mesh.upright != upright)) {
    fits = !still && ratio < STRETCHES && (mesh.upright == upright || !mesh.upright);
  }
  if (!fits && scale.x > 0 && scale.y > 0) mesh.make(recording, scale, upright, own_uvs, _atlas), ++_counts.meshes;
  recording.last_drawn = place, recording.last_frame = _frame;
  return mesh;
}

// ---- Clipping ----

const Renderer::Cut& Renderer::_cut(const DrawOrder& order, int index, Vec2 scale) {
  if (index < 0) return _cuts.back();
  Cut& cut = _cuts[index];
  if (cut.known) return cut;
  const DrawOrder::Item& item = order[index];
  cut = _cut(order, item.clipped_by, scale);
  cut.mask = -1;
  Control& control = *item.control;
  const Transform2D place = to_pixels(item.drawn, scale);
  if (control.clip == Clip::rect) {
    const Rect box = place.bounds(control.clip_box());
    const Vec2 low{std::round(box.left()), std::round(box.top())},
        high{std::round(box.right()), std::round(box.bottom())};
    cut.room = cut.room.clipped({low, high - low});
    if (place.axis_aligned()) return cut;
    cut.state = State().add(cut.state).add(place).add(control.clip_box().size).value();
  } else {
    bool still = true;
    const Mesh& mesh = _mesh_of(control, place, still);
    Rect bounds;
    for (const MeshPart& part : mesh.parts)
      bounds = bounds.empty() ? place.bounds(part.bounds) : bounds.merged(place.bounds(part.bounds));
    cut.room = cut.room.clipped(touched(bounds));
    cut.state = State().add(cut.state).add(_state_of(control, mesh, place, {1, 1, 1})).value();
  }
  cut.shape = index;
  return cut;
}

// The shape of a control that cuts others, in the draw list.
int Renderer::_mask(const DrawOrder& order, int index, Vec2 scale) {
  if (index < 0) return -1;
  Cut& cut = _cuts[index];
  if (cut.mask >= 0) return cut.mask;
  const DrawOrder::Item& item = order[index];
  const int above = _mask(order, _cut(order, item.clipped_by, scale).shape, scale);
  const Transform2D place = to_pixels(item.drawn, scale);
  Control& control = *item.control;
  if (control.clip != Clip::rect) return cut.mask = _list->add_mask(control._canvas.recording().mesh, place, above);
  Canvas box;  // a turned one
  box.rect(control.clip_box(), {1, 1, 1});
  Mesh mesh;
  mesh.make(box.recording(), place.scale(), false, false, _atlas);
  return cut.mask = _list->add_mask(mesh, place, above);
}

// ---- What changed ----

std::vector<Rect> Renderer::_changed(Color clear) {
  std::vector<Changes::Item> items;
  items.reserve(_items.size());
  bool whole = false;
  for (const Item& item : _items) {
    items.push_back({item.bounds, item.state, _hidden_by(item), _spots(item)});
    whole = whole || (item.program && item.program->reads_screen());
  }
  std::vector<Rect> regions = _changes.since(items, _screen.size(), clear);
  return whole ? std::vector<Rect>{{{}, _screen.size()}} : regions;
}

// Where its own program promises to let nothing through.
Rect Renderer::_hidden_by(const Item& item) {
  if (!item.program || item.program->solid() < 0 || item.tint.a < 1 || item.clip >= 0) return {};
  if (!item.place.axis_aligned() || item.control->blend != Blend::normal) return {};
  return item.bounds.grown(-std::ceil(item.program->solid() * item.place.scale().x));
}

// Particles cover little of the box they fly in.
std::vector<Rect> Renderer::_spots(const Item& item) {
  constexpr size_t MOST = 128;
  std::vector<Rect> spots;
  const std::vector<MeshVertex>& corners = item.mesh->vertices;
  if (corners.size() > MOST * 6 || !dynamic_cast<const Particles*>(item.control)) return spots;
  for (size_t i = 0; i + 6 <= corners.size(); i += 6) {  // two triangles each
    Vec2 low = item.place * corners[i].position, high = low;
    for (size_t k = i + 1; k < i + 6; ++k) {
      const Vec2 at = item.place * corners[k].position;
      low = {std::min(low.x, at.x), std::min(low.y, at.y)}, high = {std::max(high.x, at.x), std::max(high.y, at.y)};
    }
    const Rect spot = touched({low, high - low}).grown(1).clipped(item.bounds);
    if (!spot.empty()) spots.push_back(spot);
  }
  return spots;
}

// How many items, from the back, the ground shows. It is made when it would have saved a lot for some time.
size_t Renderer::_ground_items(const Job& job) {
  const Rect all({}, _screen.size());
  bool good = _ground && _ground->size() == _screen.size() && _ground_clear == job.clear &&
              _ground_states.size() <= _items.size();
  for (size_t i = 0; good && i < _ground_states.size(); ++i) good = _ground_states[i] == _items[i].state;
  if (!good) _ground_states.clear();

  if (_changes.busy() < GROUND_AFTER) return _ground_states.size();
  size_t steady = std::min(_changes.steady(), _items.size());
  _changes.forget_steady();
  float saved = 0;
  for (size_t i = _ground_states.size(); i < steady; ++i) {
    if (_items[i].program && _items[i].program->reads_screen())
      steady = i;
    else
      saved += area(_items[i].bounds);
  }
  if (saved < area(all) * GROUND_SAVES) return _ground_states.size();
  auto ground = std::make_shared<Target>(_screen.size(), false, 0);
  _paint(job, *ground, {all}, _ground_states.size(), steady);
  for (Cut& cut : _cuts) cut.mask = -1;  // they lay on the draw list of the ground
  _ground = ground, _ground->_solid = job.clear.a >= 1, _ground_clear = job.clear;
  _ground_states.clear();
  for (size_t i = 0; i < steady; ++i) _ground_states.push_back(_items[i].state);
  return steady;
}

// ---- What the stage asks of it ----

namespace scene_detail {

std::shared_ptr<Renderer> make_renderer(Stage& stage) {
  return std::make_shared<Renderer>(stage.impl().window != nullptr);
}
void draw_stage(Renderer& renderer, Stage& stage) { renderer.draw(stage); }
Image read_frame(Renderer& renderer) { return renderer.read(); }

}  // namespace scene_detail

}  // namespace qm
