/*
 * Draws a stage's tree in each frame, repainting only regions that changed. `draw` renders
 * viewports, then `draw_tree` records the controls' calls, gathers each visible control with its
 * mesh, place and a hash of its look, and compares these with the last frame. `_paint` puts the
 * items into a draw list and runs it for each region. When much of the screen changes, controls
 * that have stood still come from three kept pictures. The items, cuts and draw list are shared by
 * all trees, so nested trees must be drawn before the outer one's items are collected.
 */
#include "scene/renderer.h"

#include <GLES3/gl3.h>

#include <array>
#include <cstring>
#include <numeric>

#include "scene/gl_context.h"
#include "scene/gl_textures.h"
#include "scene/gpu_name.h"
#include "scene/look_hash.h"
#include "scene/recording.h"
#include "scene/stage_impl.h"
#include "scene/viewport.h"

namespace qm {

namespace {

constexpr float STRETCHES = 1.35f;  // a mesh may be stretched by this factor while its control changes its size
// Scales this close count as equal, so rounding does not lead to new meshes.
constexpr float SAME_SIZE = 1.0005f;
constexpr uint64_t STILL_AFTER = 12;  // frames without a change
constexpr float TAKEN_IN = 0.25f;     // share of the screen by which kept pictures grow in a frame
constexpr float MUCH = 0.25f;         // share of the screen from which on drawing kept pictures saves time

// Takes a place from units to pixels. Its axes are scaled too, since the mesh's points stay in
// units; a motion that is applied to pixels needs only its origin scaled.
Transform2D to_pixels(const Transform2D& t, Vec2 scale) {
  return {t.axis_x * scale, t.axis_y * scale, t.origin * scale};
}

// Converts a motion from the stage's units to pixels.
Transform2D motion_in_pixels(const Transform2D& t, Vec2 scale) { return {t.axis_x, t.axis_y, t.origin * scale}; }

// The whole pixels that a rectangle touches.
Rect touched(const Rect& rect) {
  // An edge pair of 10.2 and 20.7 becomes 10 and 21, so partly covered pixels are included.
  const Vec2 low{std::floor(rect.left()), std::floor(rect.top())};
  return {low, Vec2{std::ceil(rect.right()), std::ceil(rect.bottom())} - low};
}
float area(const Rect& rect) { return rect.size.x * rect.size.y; }
float area(const std::vector<Rect>& rects) {
  return std::accumulate(rects.begin(), rects.end(), 0.0f,
                         [](float sum, const Rect& rect) { return sum + area(rect); });
}

// Tells the holders of GL objects that these ended with their context. This is needed when a
// window's renderer starts and again when it ends, because names from one context mean nothing in
// the next.
void forget_context() {
  GlProgram::context_gone();
  GlTextures::context_gone();
  Target::context_gone();
  ++gl_contexts_gone;
}

}  // namespace

// A window has its own GL context, which ends with it; the hidden one stays for the whole run. A software renderer
// needs as long to get memory for a picture of the window as to draw a frame, so it gets it before the first one.
Renderer::Renderer(bool to_window, Vec2 pixels)
    : _screen(pixels, false, 0), _to_window(to_window), _software(draws_in_software()) {
  if (to_window) forget_context();
  _list = std::make_unique<DrawList>();
  if (_software) {
    _list->fit_copy(pixels);
    for (Kept* kept : {&_ground, &_piece, &_upper}) _fit(*kept);
  }
  if (!links_beside()) return;
  GlProgram::cover();  // linking starts now, while the first screen is built
  for (const GlProgram* usual : {GlProgram::plain(), GlProgram::flat(), GlProgram::bright()}) usual->cut_version();
}

Renderer::~Renderer() {
  // The draw list goes first, while its context still counts as present.
  _list.reset();
  if (_to_window) forget_context();
}

// ---- Frames ----

void Renderer::draw(Stage& stage) {
  ++_frame, _counts = {};
  _time = stage.time();
  _atlas.begin_frame();
  GlTextures::collect();
  // Viewports that update only while shown get their turn in `_prepare`, once the order of the
  // tree that shows them is known.
  for (Viewport* viewport : Viewport::_in_tree())
    if (viewport->_due || viewport->_update == Viewport::Update::always) _draw_viewport(*viewport);
  _screen.reshape(stage.pixels(), false, 0);
  // `draw_tree` sets this for the screen only, when a region changed or the shift did. An
  // unchanged frame is then not presented again where the window keeps its picture.
  _looks_new = false;
  draw_tree(stage.root(), _screen, stage.size(), stage.clear_color);
  if (_to_window && (_looks_new || !scene_detail::keeps_picture())) _present();
}

// Shows the picture as it is, and a shifted one on top of it, so that no edge stays empty.
void Renderer::_present() {
  const int width = static_cast<int>(_screen.width()), height = static_cast<int>(_screen.height());
  _screen.bind_for_reading();
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
  // Targets hold their top row first, while a window's rows count from the bottom, so the
  // destination's y runs from `height` down to 0.
  glBlitFramebuffer(0, 0, width, height, 0, height, width, 0, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  if (_shift_x == 0 && _shift_y == 0) return;
  // With a height of 100 and a shift of 10 down, the top row lands at 90 and the bottom one at
  // -10, outside the window.
  glBlitFramebuffer(0, 0, width, height, _shift_x, height - _shift_y, width + _shift_x, -_shift_y, GL_COLOR_BUFFER_BIT,
                    GL_NEAREST);
}

// Gives the frame as `_present` shows it, with the shifted picture on top of the unshifted one. It
// copies from a second image, since moving pixels within one would read some that were already
// overwritten.
Image Renderer::read() const {
  Image still = _screen.read();
  if (_shift_x == 0 && _shift_y == 0) return still;
  Image image = still;
  for (int y = 0; y < image.height; ++y)
    for (int x = 0; x < image.width; ++x) {
      const int from_x = x - _shift_x, from_y = y - _shift_y;
      // Without a source the pixel keeps its unshifted color, so the edge is not empty.
      if (from_x < 0 || from_y < 0 || from_x >= image.width || from_y >= image.height) continue;
      std::memcpy(&image.rgba[(size_t(y) * image.width + x) * 4],
                  &still.rgba[(size_t(from_y) * image.width + from_x) * 4], 4);
    }
  return image;
}

// Copies a part of the screen into a texture of its own, without the shift. Fractions of pixels
// are cut off, and null is returned when less than one whole pixel is left in either direction.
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
  // A viewport can be reached from `draw` and from `_prepare` in the same frame. Marking it before
  // its tree is drawn also stops the recursion if that tree leads back to it.
  if (viewport._drawn_in == _frame) return;
  viewport._drawn_in = _frame;
  if (!viewport._changed()) return;
  viewport._due = false;
  const Color clear = viewport.transparent ? Color(0, 0, 0, 0) : viewport.clear_color;
  Target& target = viewport._make_target();
  draw_tree(*viewport._root, target, viewport._root->size(), clear, viewport.draw_3d);
  target._solid = clear.a >= 1;  // then it hides all below
}

// Returns false only if `may_wait` is set and a shader or texture is not ready; nothing is painted
// then. For the screen it may also return without painting, when no region changed.
bool Renderer::draw_tree(Node& root, Target& target, Vec2 units, Color clear, const std::function<void()>& first,
                         bool may_wait) {
  // Each depth of nesting has its own order, because `_prepare` can draw other trees while it
  // still walks through this one.
  if (_orders.size() <= _depth) _orders.push_back(std::make_unique<DrawOrder>());
  DrawOrder& order = *_orders[_depth];
  order.collect(root);
  _prepare(order);

  const Job job{order, target.size() / units, clear, first};
  // Must follow `_prepare`, as trees drawn in there set both flags for themselves. Things that are
  // not ready are left out on the screen and where the caller can wait; other targets are drawn
  // with everything.
  _leaves_out = &target == &_screen || may_wait, _lacks = false;
  _collect_items(order, job.scale, target.size());
  if (may_wait && _lacks) return false;
  if (&target == &_screen) _screen_lacks = _lacks;
  std::vector<Rect> regions{{{}, target.size()}};
  if (&target == &_screen) {
    // The shift is applied in `_present` and not painted. A change of it alone therefore leaves
    // `regions` empty, but still makes the frame look new.
    const int old_x = std::exchange(_shift_x, static_cast<int>(std::round(order.shift().x * job.scale.x)));
    const int old_y = std::exchange(_shift_y, static_cast<int>(std::round(order.shift().y * job.scale.y)));
    regions = _changed(clear);
    _looks_new = !regions.empty() || old_x != _shift_x || old_y != _shift_y;
    if (regions.empty()) return true;
    // On a screen of 1000 by 800 pixels, this is the case for regions of more than 200000 pixels
    // together.
    if (area(regions) > area(Rect({}, target.size())) * MUCH) return _paint_much(job, regions), true;
  }
  std::vector<int> all(_items.size());
  std::iota(all.begin(), all.end(), 0);
  _paint(job, target, regions, {{.items = std::move(all)}});
  return true;
}

// ---- Busy frames ----

// Draws what stands still from kept pictures.
void Renderer::_paint_much(const Job& job, const std::vector<Rect>& regions) {
  const std::vector<StillPart> parts = _sort_still(regions[0].size == _screen.size());
  std::array<std::vector<int>, 5> items;
  for (int i = 0; i < static_cast<int>(_items.size()); ++i) {
    items[static_cast<size_t>(parts[i])].push_back(i);
    // Remembered for later frames, where `_sort_still` lets items that are already in a kept
    // picture stay without using up room.
    _items[i].control->_canvas.recording().kept = parts[i] != StillPart::behind && parts[i] != StillPart::front;
  }
  const auto in = [&](StillPart part) -> std::vector<int>& { return items[static_cast<size_t>(part)]; };
  // The two upper pictures are cleared to transparent, so that what lies below shows through; only
  // the ground gets the clear color.
  const Job glass{job.order, job.scale, {0, 0, 0, 0}, job.first};
  // `_keep` may paint with the shared draw list, so all three pictures are brought up to date
  // before the screen's own `_paint` begins.
  Layer ground = _keep(_ground, job, in(StillPart::ground)), piece = _keep(_piece, glass, in(StillPart::piece)),
        upper = _keep(_upper, glass, in(StillPart::upper));
  // A layer draws its picture before its items, so the order from below is: ground, items behind,
  // piece, upper, items in front.
  ground.items = std::move(in(StillPart::behind)), upper.items = std::move(in(StillPart::front));
  // The piece is kept as it looks at rest and moved as one picture, so its motion alone does not
  // repaint it.
  piece.moved = motion_in_pixels(job.order.piece_moved(), job.scale);
  _paint(job, _screen, regions, {std::move(ground), std::move(piece), std::move(upper)});
}

// The kept pictures take in more items only in frames that redraw the whole screen, and then a little at a time; never
// while a shader reads the whole screen.
std::vector<StillPart> Renderer::_sort_still(bool take_in) {
  const auto recording = [&](size_t i) -> const Canvas::Recording& { return _items[i].control->_canvas.recording(); };
  std::vector<StillItem> items;
  for (size_t i = 0; i < _items.size(); ++i) {
    const Item& item = _items[i];
    // A look that was new in frame 100 counts as still from frame 112 on.
    const bool still = recording(i).state_since + STILL_AFTER <= _frame;
    // What such a shader shows depends on the pixels below it, so its item never counts as still.
    const bool reads = item.program && item.program->reads_screen();
    items.push_back({item.now.bounds, item.spots(), still && !reads, item.in_piece, reads});
    take_in = take_in && !reads;
  }
  StillSorter sorter(std::move(items), _screen.size());
  const size_t first_upper = sorter.best_first_upper();
  const std::vector<StillPart> wanted = sorter.sort(first_upper);
  // Without room, only items that are already kept stay in the pictures.
  float room = take_in ? area(Rect({}, _screen.size())) * TAKEN_IN : 0;
  bool all = true;
  for (size_t i = 0; i < _items.size(); ++i) {
    if (wanted[i] == StillPart::behind || wanted[i] == StillPart::front || recording(i).kept) continue;
    // Room is checked before it is used up, so the last item may exceed it. Otherwise an item
    // larger than a quarter of the screen could never be taken in.
    if (room <= 0) sorter.let_move(i), all = false;
    room -= area(_items[i].now.bounds);
  }
  // Sorted again, because items that now have to move can change where others may go without
  // upsetting the drawing order.
  return all ? wanted : sorter.sort(first_upper);
}

// A new picture starts with an empty record of changes, so nothing from the old one counts as
// already drawn.
void Renderer::_fit(Kept& kept) {
  if (kept.picture && kept.picture->size() == _screen.size()) return;
  kept = {std::make_shared<Target>(_screen.size(), false, 0), {}};
  kept.picture->begin(false);
}

// Brings a kept picture up to date and returns it as a layer. It compares and paints the resting
// looks, so the piece's motion does not count as a change. Without items the layer has no picture.
Renderer::Layer Renderer::_keep(Kept& kept, const Job& job, const std::vector<int>& items) {
  if (items.empty()) return {};
  _fit(kept);
  std::vector<Changes::Item> looks;
  Rect shown;
  for (int i : items) {
    const Look& look = _items[i].resting;
    looks.push_back({look.bounds, look.state, {}, {}});
    shown = shown.empty() ? look.bounds : shown.merged(look.bounds);
  }
  const std::vector<Rect> regions = kept.changes.since(looks, _screen.size(), job.clear);
  if (!regions.empty()) _paint(job, *kept.picture, regions, {{.items = items, .resting = true}});
  kept.picture->_solid = job.clear.a >= 1;
  // The clear color is part of a solid picture, so all of it is needed and not just the area
  // around its items.
  if (kept.picture->_solid) shown = {{}, _screen.size()};
  return {.picture = kept.picture, .shown = shown};
}

// ---- Painting ----

void Renderer::_paint(const Job& job, Target& target, const std::vector<Rect>& regions,
                      const std::vector<Layer>& layers) {
  // The list is filled and uploaded once and then run for each region, so painting several regions
  // does not gather the items again.
  _list->begin(target.size());
  for (Cut& cut : _cuts) cut.mask = -1;  // the masks were in another target's draw list
  for (const Layer& layer : layers) {
    if (layer.picture) _add_picture(layer);
    for (int i : layer.items) {
      const Look& look = layer.resting ? _items[i].resting : _items[i].now;
      // Each region clears and redraws only itself, so items that touch none of them can be left
      // out.
      if (std::any_of(regions.begin(), regions.end(), [&](const Rect& region) { return region.overlaps(look.bounds); }))
        _add(job, _items[i], look);
    }
  }
  // Comes after the loop, since meshes for masks and kept pictures are made in there and use the
  // atlas too.
  _list->upload(_atlas);

  target.begin(job.first != nullptr);
  // `glClear` obeys the color and depth masks, so they have to be open whatever was drawn before.
  glDisable(GL_DEPTH_TEST), glDisable(GL_CULL_FACE), glDisable(GL_BLEND);
  glColorMask(true, true, true, true), glDepthMask(true);
  const Color& clear = job.clear;
  // Targets hold premultiplied colors: red with an alpha of 0.5 is cleared as (0.5, 0, 0, 0.5).
  glClearColor(clear.r * clear.a, clear.g * clear.a, clear.b * clear.a, clear.a);
  for (const Rect& region : regions) {
    // `glClear` also obeys the scissor, which keeps the pixels of the last frame outside the
    // region.
    glEnable(GL_SCISSOR_TEST);
    glScissor(static_cast<int>(region.left()), static_cast<int>(region.top()), static_cast<int>(region.size.x),
              static_cast<int>(region.size.y));
    glClear(GL_COLOR_BUFFER_BIT | (job.first ? GL_DEPTH_BUFFER_BIT : 0));
    glDisable(GL_SCISSOR_TEST);
    // `first` draws below the controls, and may leave depth testing and culling switched on, which
    // would make parts of them vanish. It runs once per region, as each clear removes its picture.
    if (job.first) {
      job.first();
      glDisable(GL_DEPTH_TEST), glDisable(GL_CULL_FACE), glDepthMask(true);
    }
    _counts.calls += _list->run(target, region, [this](const GlProgram& program) { return _time_for(program); });
  }
  target.finish();
  // Adds up over all targets of a frame, so a fully drawn viewport and a fully drawn screen give
  // 2.
  _counts.share += area(regions) / area(Rect({}, target.size()));
  _counts.vertices += _list->vertices();
}

// A kept picture has the screen's size in pixels, so the same rectangle serves as place and as
// source, at a scale of 1. It counts as exact only while it is not moved.
void Renderer::_add_picture(const Layer& layer) {
  Canvas canvas;
  canvas.picture_part(layer.picture, layer.shown, layer.shown);
  Mesh mesh;
  mesh.make(canvas.recording(), {1, 1}, true, false, _atlas);
  const Rect all({}, _screen.size());
  _list->add({.mesh = &mesh,
              .part = &mesh.parts[0],
              .place = layer.moved,
              .tint = {1, 1, 1},
              .room = all,
              .exact = layer.moved == Transform2D()});
}

void Renderer::_add(const Job& job, const Item& item, const Look& look) {
  const int mask = _mask(job.order, item.clip, job.scale);
  const Material* material = item.program ? item.material : nullptr;
  // A control's own blend mode wins over its material's unless it is the normal one.
  const Blend own = item.control->blend, blend = own == Blend::normal && material ? material->blend : own;
  for (const MeshPart& part : item.mesh->parts)
    if (!_is_late(part))
      _list->add({item.mesh, &part, look.place, item.tint, material, item.program, blend, item.room, mask});
}

// Runs first what may draw other trees: viewports, and controls that compose a picture in `draw`.
void Renderer::_prepare(const DrawOrder& order) {
  ++_depth;
  for (Viewport* viewport : order.viewports())
    if (viewport->_due || viewport->_update == Viewport::Update::while_shown) _draw_viewport(*viewport);
  // Controls under a fully transparent tint are not recorded; they keep their `_draw_needed` until
  // they can be seen.
  for (const DrawOrder::Item& item : order.items())
    if (item.tint.a > 0) _record(*item.control);
  --_depth;
}

void Renderer::_record(Control& control) {
  if (!control._draw_needed) return;
  // Cleared before `draw`, so a redraw that is asked for in there is not lost but happens in the
  // next frame.
  control._draw_needed = false;
  control._canvas.clear();
  control.draw(control._canvas);
  control.on_draw.emit(control._canvas);
  // Comes after the handlers, whose calls belong to the drawing. If all calls are the same as
  // before, the old version returns and the mesh stays valid.
  control._canvas.recording().finish();
}

// ---- Controls and their places ----

std::vector<Rect> Renderer::Item::spots() const {
  std::vector<Rect> spots;
  for (const Rect& spot : mesh->spots) {
    const Rect pixels = touched(now.place.bounds(spot)).clipped(now.bounds);
    if (!pixels.empty()) spots.push_back(pixels);
  }
  return spots;
}

void Renderer::_collect_items(const DrawOrder& order, Vec2 scale, Vec2 pixels) {
  _items.clear();
  // One cut for each item in the order, worked out when first asked for, and one more at the end.
  _cuts.assign(order.items().size() + 1, {});
  _cuts.back() = {true, {{}, pixels}};  // for items that nothing clips
  for (int index : order.order()) _counts.items += _collect_item(order, index, scale);
}

// Works out how an item looks in this frame and adds it to `_items`. Returns false if it shows
// nothing or has to be left out.
bool Renderer::_collect_item(const DrawOrder& order, int index, Vec2 scale) {
  const DrawOrder::Item& drawn = order[index];
  Control& control = *drawn.control;
  const Color tint = drawn.tint * control.own_tint;
  if (tint.a <= 0 || control.clip == Clip::drawn_hidden || control._canvas.empty()) return false;
  const Cut& cut = _cut(order, drawn.clipped_by, scale);
  const auto is_late = [&](const MaterialRef& material) {
    return _leaves_out && material && GlProgram::is_late(*material, cut.shape >= 0);
  };
  Canvas::Recording& seen = control._canvas.recording();
  // While a new material's shader is not ready, the control keeps the material it was last drawn
  // with. It is left out if it has none, or if that one is not ready either. This must be settled
  // before `_mesh_of`, which reads the recorded material.
  if (!is_late(control.material)) {
    seen.material = control.material;
  } else {
    _lacks = true;
    if (!seen.material || is_late(*seen.material)) return false;
  }
  const Material* material = seen.material->get();
  const GlProgram* program = material ? GlProgram::of(*material) : nullptr;
  // Clipped items do not count as part of the piece, so the kept picture of it needs no clipping
  // of its own.
  const bool in_piece = drawn.in_piece && drawn.clipped_by < 0,
             moves = in_piece && order.piece_moved() != Transform2D();
  Look resting{.place = to_pixels(moves ? drawn.resting : drawn.drawn, scale)};
  bool still = true;
  const Mesh& mesh = _mesh_of(control, resting.place, still);
  if (mesh.parts.empty()) return false;
  // Whole pixels keep edges and text sharp at rest. In motion the origin keeps its fractions, as
  // rounding would make slow movements jerk.
  if (still && mesh.upright)
    resting.place.origin = {std::round(resting.place.origin.x), std::round(resting.place.origin.y)};

  // A shader that moves gets its time into the hash, so its item counts as changed whenever that
  // time goes on.
  LookHash shaded;
  if (program) {
    shaded.add(material->version);
    if (program->moves(*material)) shaded.add(_time_for(*program));
  }
  // Fills in the pixels that a look touches and a hash of what decides their colors: mesh, place,
  // tint, textures, shader and clipping.
  const auto look_at = [&](Look& look) {
    look.bounds = look.place.bounds(mesh.parts[0].bounds);
    for (const MeshPart& part : mesh.parts) look.bounds = look.bounds.merged(look.place.bounds(part.bounds));
    look.bounds = touched(look.bounds).clipped(cut.room);
    const uint64_t drawn = _state_of(control, mesh, look.place, tint);
    look.state = LookHash().add(drawn).add(shaded).add(cut.room).add(cut.state).value();
  };
  look_at(resting);
  Look now = resting;
  // Derived from the resting place, so that it agrees with the kept picture, which is moved in the
  // same way.
  if (moves) now.place = motion_in_pixels(order.piece_moved(), scale) * resting.place, look_at(now);
  if (now.bounds.empty()) return false;
  // The resting state is compared, so the items of a moving piece still count as still. A change
  // starts the wait anew and takes the item out of its kept picture.
  if (seen.state != resting.state) seen.state = resting.state, seen.state_since = _frame, seen.kept = false;
  _items.push_back({&control, &mesh, tint, material, program, cut.room, cut.shape, now, resting, in_piece});
  return true;
}

// Whether a texture is late is part of the state, so that its arrival counts as a change and the
// item is painted again.
uint64_t Renderer::_state_of(const Control& control, const Mesh& mesh, const Transform2D& place, Color tint) const {
  LookHash state;
  state.add(mesh.making).add(place).add(tint).add(static_cast<int>(control.blend));
  for (const MeshPart& part : mesh.parts)
    if (part.texture) state.add(part.texture->_drawings).add(int{_is_late(part)});
  return state.value();
}

// Also notes in `_lacks` that something is missing, which `draw_tree` reads after all items are
// collected.
bool Renderer::_is_late(const MeshPart& part) const {
  const bool late = _leaves_out && part.texture && GlTextures::is_late(*part.texture);
  _lacks = _lacks || late;
  return late;
}

// A slow shader's time stands still between its pictures.
double Renderer::_time_for(const GlProgram& program) const {
  // With 10 pictures a second, a time of 1.27 becomes 1.2. Without a software renderer the time
  // runs smoothly.
  return _software && program.slow() > 0 ? std::floor(_time * program.slow()) / program.slow() : _time;
}

// Returns the control's mesh, made anew only if it no longer fits, and sets `still` if the place
// is the same as when last drawn.
const Mesh& Renderer::_mesh_of(Control& control, const Transform2D& place, bool& still) {
  Canvas::Recording& recording = control._canvas.recording();
  // A control that clips others can be asked for twice in a frame, as an item and for its cut. One
  // that was not there in the last frame counts as still, so it gets an exact mesh at once.
  const bool seen_before = recording.last_frame + 1 == _frame || recording.last_frame == _frame;
  still = !seen_before || recording.last_drawn == place;

  Mesh& mesh = recording.mesh;
  const Vec2 scale = place.scale();
  const bool upright = place.axis_aligned() && place.axis_x.x > 0 && place.axis_y.y > 0;
  const bool own_uvs = recording.material.value_or(nullptr) != nullptr;
  bool fits = mesh.version == recording.version && mesh.atlas_age == _atlas.age() && mesh.own_uvs == own_uvs;
  // The largest factor on either axis, in either direction. From a scale of 2 to 2.5 it is 1.25:
  // the mesh is stretched while the control moves, and made anew once it stands still.
  const float ratio =
      std::max({scale.x / mesh.scale.x, mesh.scale.x / scale.x, scale.y / mesh.scale.y, mesh.scale.y / scale.y});
  if (fits && (ratio > SAME_SIZE || mesh.upright != upright)) {
    // A mesh made for upright drawing is not used for a turned control, but the other way round is
    // good enough in motion.
    fits = !still && ratio < STRETCHES && (mesh.upright == upright || !mesh.upright);
  }
  if (!fits && scale.x > 0 && scale.y > 0) mesh.make(recording, scale, upright, own_uvs, _atlas), ++_counts.meshes;
  recording.last_drawn = place, recording.last_frame = _frame;
  return mesh;
}

// ---- Clipping ----

const Renderer::Cut& Renderer::_cut(const DrawOrder& order, int index, Vec2 scale) {
  // Combines the clipping of an item's clipping controls, found by following `clipped_by` upwards.
  // `room` is the rectangle left over, `shape` the nearest control that needs a mask, and `state`
  // a hash of what such shapes look like.
  if (index < 0) return _cuts.back();
  Cut& cut = _cuts[index];
  if (cut.known) return cut;
  const DrawOrder::Item& item = order[index];
  // Starts as a copy of the cut above, with `known` already set, and is narrowed from there.
  cut = _cut(order, item.clipped_by, scale);
  cut.mask = -1;
  Control& control = *item.control;
  const Transform2D place = to_pixels(item.drawn, scale);
  if (control.clip == Clip::rect) {
    const Rect box = place.bounds(control.clip_box());
    // The edges are rounded and not the size, so that boxes which share an edge still meet without
    // a gap.
    const Vec2 low{std::round(box.left()), std::round(box.top())},
        high{std::round(box.right()), std::round(box.bottom())};
    cut.room = cut.room.clipped({low, high - low});
    // The rectangle alone does the clipping here, so `shape` stays that of the cut above.
    if (place.axis_aligned()) return cut;
    // A box can turn while its `room` stays the same, so its place has to be in the state.
    cut.state = LookHash().add(cut.state).add(place).add(control.clip_box().size).value();
  } else {
    bool still = true;
    const Mesh& mesh = _mesh_of(control, place, still);
    Rect bounds;
    for (const MeshPart& part : mesh.parts)
      bounds = bounds.empty() ? place.bounds(part.bounds) : bounds.merged(place.bounds(part.bounds));
    cut.room = cut.room.clipped(touched(bounds));
    // White stands in for the tint, so a change of the control's color does not count as a change
    // of the shape.
    cut.state = LookHash().add(cut.state).add(_state_of(control, mesh, place, {1, 1, 1})).value();
  }
  cut.shape = index;
  return cut;
}

// The draw list's mask for a control that clips others.
int Renderer::_mask(const DrawOrder& order, int index, Vec2 scale) {
  if (index < 0) return -1;
  Cut& cut = _cuts[index];
  if (cut.mask >= 0) return cut.mask;
  const DrawOrder::Item& item = order[index];
  // Goes on from the `shape` of the cut above, which skips controls that clip by their rectangle
  // alone; these are already in `room`.
  const int above = _mask(order, _cut(order, item.clipped_by, scale).shape, scale);
  const Transform2D place = to_pixels(item.drawn, scale);
  Control& control = *item.control;
  // Uses the mesh that `_cut` prepared, so the cut must be known before its mask is asked for.
  if (control.clip != Clip::rect) return cut.mask = _list->add_mask(control._canvas.recording().mesh, place, above);
  Canvas box;  // a rotated one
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
    items.push_back({item.now.bounds, item.now.state, _hidden_by(item), item.spots()});
    whole = whole || (item.program && item.program->reads_screen());
  }
  // Asked even if the whole screen is redrawn anyway, so that the next frame is compared with this
  // one.
  std::vector<Rect> regions = _changes.since(items, _screen.size(), clear);
  return whole ? std::vector<Rect>{{{}, _screen.size()}} : regions;
}

// The area where the item's shader promises to hide all below.
Rect Renderer::_hidden_by(const Item& item) {
  // A negative `solid` promises nothing. A tint with transparency or a mask would let things below
  // show through.
  if (!item.program || item.program->solid() < 0 || item.tint.a < 1 || item.clip >= 0) return {};
  if (!item.now.place.axis_aligned() || item.control->blend != Blend::normal) return {};
  // The shader's margin is in units: 3 at a scale of 1.5 is 4.5, so the bounds shrink by 5 pixels.
  return item.now.bounds.grown(-std::ceil(item.program->solid() * item.now.place.scale().x));
}

// ---- What the stage asks of it ----

namespace scene_detail {

std::shared_ptr<Renderer> make_renderer(Stage& stage) {
  return std::make_shared<Renderer>(stage.impl().window != nullptr, stage.pixels());
}
void draw_stage(Renderer& renderer, Stage& stage) { renderer.draw(stage); }
Image read_frame(Renderer& renderer) { return renderer.read(); }
bool is_frame_whole(const Renderer& renderer) { return renderer.is_whole(); }

}  // namespace scene_detail

}  // namespace qm
