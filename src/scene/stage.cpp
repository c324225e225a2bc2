// The frame, the tree as a whole, and the layout pass.
#include "scene/stage.h"

#include <algorithm>
#include <stdexcept>

#include "base/clock.h"
#include "base/platform.h"
#include "base/task.h"
#include "base/warm_memory.h"
#include "scene/gl_context.h"
#include "scene/stage_impl.h"

namespace qm {

namespace {
Stage* the_stage = nullptr;
constexpr Vec2 REFERENCE{1920, 1080};
// Listeners that react to new sizes may change the layout again, which the next pass settles. If that never ends, it
// stops here and goes on in the next frame.
constexpr int MOST_PASSES = 10;
}  // namespace

// ---- Beginning and end ----

Stage::Stage(const WindowOptions& options) : _impl(std::make_unique<Impl>(*this, options)) {
  if (the_stage) throw std::logic_error("There is a stage already");
  the_stage = this;
  Impl& impl = *_impl;
  impl.pixels = options.pixels;
  impl.input = scene_detail::make_input_state();
  const bool unseen = options.display && options.hidden && use_hidden_gl_context();
  if (options.display && !unseen) impl.window = scene_detail::open_window(options);
  set_no_display(!impl.window && !unseen);
  if (!no_display()) WarmMemory::give_back();
  if (!no_display()) impl.renderer = scene_detail::make_renderer(*this);
  impl.styles_seen = Style::changes;
  impl.root = std::make_unique<Control>();
  impl.root->name = "root";
  impl.root->pointer = Pointer::ignore;
  impl.root->set_size(size());
  impl.root->_enter();
  if (impl.window) scene_detail::poll_window(*impl.window, *this);  // so that the first screen can ask for the device
}

Stage::~Stage() {
  Impl& impl = *_impl;
  impl.root->clear();
  impl.root->_leave();
  scene_detail::drop_tweens();
  scene_detail::delete_freed();
  impl.root.reset();
  Scheduler::main().set_paused(false);
  impl.renderer.reset();
  impl.window.reset();
  the_stage = nullptr;
}

Stage& Stage::get() {
  if (!the_stage) throw std::logic_error("There is no stage");
  return *the_stage;
}
bool Stage::exists() { return the_stage != nullptr; }

// ---- Frames ----

void Stage::run() {
  _impl->running = true;
  scene_detail::run_frames(*this);
}
void Stage::quit() { _impl->running = false; }

void Stage::frame(double dt) {
  Impl& impl = *_impl;
  const double began = steady_seconds();
  ++impl.frame;
  if (impl.window) scene_detail::poll_window(*impl.window, *this);
  impl.settle();  // calls for the next frame find all sizes settled, even after input
  impl.step([&] {
    Scheduler::main().step(dt);
    scene_detail::poll_sound();
  });
  impl.step([&] { impl.update_nodes(dt); });
  impl.step([&] { scene_detail::advance_tweens(dt, impl.paused); });
  impl.settle();
  impl.step([&] { scene_detail::input_frame(*this, dt); });
  impl.settle();  // something may have changed because the pointer is over another control now
  if (!impl.renderer || impl.puts_off(steady_seconds() - began)) return;
  if (impl.window && scene_detail::rests(*impl.window)) return;
  scene_detail::draw_stage(*impl.renderer, *this);
  if (impl.window) scene_detail::present(*impl.window);
}

// In a web page, a frame that has taken long already, for example to build a screen, leaves the drawing to the next
// one: together they would block the browser for too long.
bool Stage::Impl::puts_off(double seconds) {
  constexpr double LONG = 0.016;
  return put_off = window && scene_detail::keeps_picture() && !put_off && seconds > LONG;
}

void Stage::Impl::next_frame() {
  constexpr double LONGEST = 0.1;  // so that animations don't jump to their end after the program was paused
  const double now = steady_seconds(), before = std::exchange(last_frame, now);
  stage.frame(before > 0 ? std::min(now - before, LONGEST) : 0);
}

void Stage::run_for(double seconds, double dt) {
  for (; seconds > dt / 1000; seconds -= dt) frame(std::min(dt, seconds));
}

void Stage::settle() { _impl->settle(); }

void Stage::Impl::settle() {
  constexpr int ROUNDS = 4;  // calls that listeners postpone during the layout still run before drawing
  for (int i = 0; i < ROUNDS; ++i) {
    end_step();
    if (!layout()) return;
  }
}

void Stage::Impl::end_step() {
  constexpr int ROUNDS = 8;  // postponed calls may postpone others to the end of the same step
  if (busy) return;
  ++busy;
  for (int i = 0; i < ROUNDS; ++i) Scheduler::main().end_step();
  scene_detail::stop_left_tasks();
  scene_detail::delete_freed();
  --busy;
}

void Stage::Impl::update_nodes(double dt) {
  const auto& updating = lists().updating;
  update_round.assign(updating.begin(), updating.end());
  for (size_t i = 0; i < update_round.size(); ++i)
    if (Node* node = update_round[i]; node && node->_updates && node->_in_tree) node->update(dt);
  update_round.clear();
}

void Stage::set_paused(bool on) {
  if (on == _impl->paused) return;
  _impl->paused = on;
  ++_impl->tree_version;
  Scheduler::main().set_paused(on);
}
bool Stage::paused() const { return _impl->paused; }
uint64_t Stage::frame_number() const { return _impl->frame; }
double Stage::time() const { return Scheduler::main().time(); }

// ---- The tree ----

Control& Stage::root() { return *_impl->root; }
Node* Stage::at_path(std::string_view path) const { return _impl->root->at_path(path); }

std::vector<Node*> Stage::group(std::string_view group, const Node* below) const {
  return scene_detail::members(group, below);
}
Node* Stage::first_in_group(std::string_view group) const {
  const auto all = scene_detail::members(group, nullptr);
  return all.empty() ? nullptr : all.front();
}

const Stage::Impl::TreeLists& Stage::Impl::lists() {
  if (lists_version == tree_version) return tree_lists;
  lists_version = tree_version;
  tree_lists.updating.clear();
  tree_lists.listening.clear();
  tree_lists.controls.clear();
  list_below(*root, !paused, true);
  return tree_lists;
}

void Stage::Impl::list_below(Node& node, bool runs, bool shown) {
  runs = runs || node._while_paused;
  if (node._frozen) frozen_depth++;
  if (node._updates && runs && frozen_depth == 0) tree_lists.updating.push_back(&node);
  if (node._listens) tree_lists.listening.push_back(&node);
  if (Control* control = node.as_control()) {
    shown = shown && control->_visible;
    if (shown) tree_lists.controls.push_back(control);
  }
  for (const auto& child : node._children) list_below(*child, runs, shown);
  if (node._frozen) frozen_depth--;
}

// ---- Layout ----

namespace scene_detail {

Stage::Impl* stage() { return the_stage ? &the_stage->impl() : nullptr; }

void tree_changed() {
  if (the_stage) ++the_stage->impl().tree_version;
}

void tell_needs(Control& control) {
  if (!the_stage) return;
  auto& list = the_stage->impl().needs_to_tell;
  if (std::none_of(list.begin(), list.end(), [&](const auto& told) { return told.get() == &control; }))
    list.emplace_back(control);
}

}  // namespace scene_detail

// From the top down: a container places its children before they place theirs, so each is arranged once. Visits only
// marked branches.
void Stage::Impl::settle_below(Node& node) {
  if (Control* control = node.as_control()) control->_settle_now();
  if (!node._layout_below) return;
  node._layout_below = false;
  for (size_t i = 0; i < node._children.size(); ++i) {
    Node& child = *node._children[i];
    const Control* control = child.as_control();
    if (child._layout_below || (control && (control->_follow_needed || control->_arrange_needed))) settle_below(child);
  }
}

bool Stage::Impl::layout() {
  if (styles_seen != Style::changes) {
    styles_seen = Style::changes;
    root->each_below([](Node& node) {
      if (Control* control = node.as_control()) control->_check_styles();
    });
  }
  if (!root->_layout_below) return false;
  ++busy;  // nodes that a listener frees stay valid
  for (int i = 0; i < MOST_PASSES && (root->_layout_below || !needs_to_tell.empty()); ++i) {
    const auto tell = std::exchange(needs_to_tell, {});
    for (const Ref<Control>& control : tell) {
      if (!control) continue;
      const Vec2 needs = control->minimum_size();
      if (needs != std::exchange(control->_told_needs, needs)) control->on_needs_changed.emit();
    }
    settle_below(*root);
  }
  --busy;
  ++tree_version;  // invalidates places that were looked up before
  return true;
}

void scene_detail::layout_tree(Control& root, Vec2 units) {
  root.set_size(units);
  Stage::Impl::settle_tree(root);
}

void Stage::Impl::settle_tree(Control& top) {
  for (int i = 0; i < MOST_PASSES && top._layout_below; ++i) settle_below(top);
}

// ---- Screen ----

float Stage::pixels_a_unit() const {
  const Vec2 fits = _impl->pixels / REFERENCE;
  return std::max(0.01f, std::min(fits.x, fits.y) * _impl->unit_scale);
}
Vec2 Stage::pixels() const { return _impl->pixels; }
Vec2 Stage::size() const { return _impl->pixels / pixels_a_unit(); }

void Stage::set_pixels(Vec2 pixels) {
  if (_impl->window) scene_detail::set_window_pixels(*_impl->window, pixels);
  _impl->window_resized(pixels);
}

void Stage::set_unit_scale(UnitScale factor) {
  _impl->unit_rule = std::move(factor);
  _impl->window_resized(_impl->pixels);
}
void Stage::set_unit_scale(float factor) {
  set_unit_scale([factor](Vec2) { return factor; });
}

void Stage::Impl::window_resized(Vec2 new_pixels) {
  const Vec2 before = root->size();
  pixels = new_pixels;
  if (unit_rule) unit_scale = unit_rule(pixels);
  root->set_size(stage.size());
  const bool new_density = std::exchange(drawn_for, stage.pixels_a_unit()) != stage.pixels_a_unit();
  root->each_below([new_density](Node& node) {
    Control* control = node.as_control();
    if (control && new_density) control->redraw();
    if (control && control->_screen_placed) control->_follow();  // the root's direct children have followed already
  });
  if (root->size() != before) stage.on_resized.emit();
}

bool Stage::is_whole() const { return !_impl->renderer || scene_detail::is_frame_whole(*_impl->renderer); }
Image Stage::screenshot() { return _impl->renderer ? scene_detail::read_frame(*_impl->renderer) : Image(); }
void Stage::vibrate(int ms) { scene_detail::vibrate(_impl->window.get(), ms); }

}  // namespace qm
