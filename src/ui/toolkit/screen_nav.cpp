#include "ui/toolkit/screen_nav.h"

#include <map>
#include <optional>

#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "base/platform.h"
#include "core/i18n.h"
#include "core/settings.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "scene/widgets.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/screen_transition.h"
#include "ui/toolkit/sfx.h"

namespace qm {

namespace {

struct Request {
  std::string scene;
  ScreenNav::Hook hook;
};

}  // namespace

// Covers the window during a change of screens and carries it out. Made for the first animated change, then kept.
class ScreenNav::Layer : public CanvasLayer {
 public:
  static constexpr int ORDER = 120;
  static constexpr Color SHADE{0.02f, 0.03f, 0.06f};

  Layer();
  void begin() { start(_run()); }
  float shade_alpha() const { return _shade->tint.a; }
  void set_wipe(float progress);
  void early_input(InputEvent& event) override;
  void left() override;

 private:
  Task<> _run();
  Task<> _files_come();
  Task<> _new_screen_settles(Ref<Control> leaving);
  Completion<> _fade(double seconds, Curve curve, float to_alpha, float wipe_from, float wipe_to, Control* screen,
                     Vec2 slide_to);
  ColorBox* _shade;
  ColorBox* _wipe = nullptr;
};

namespace {

struct Nav {
  std::map<std::string, ScreenNav::Maker, std::less<>> screens;
  std::map<std::string, std::string*, std::less<>> returns;  // the `return_scene` of those that have one
  Ref<Control> current;
  Ref<ScreenNav::Layer> layer;
  std::string wanted;             // the screen that comes at the end of this step
  bool busy = false;              // a transition runs
  bool switched = false;          // and has already changed the screen
  Request pending;                // what it changes to
  std::optional<Request> queued;  // came after that: gets a transition of its own
};

Nav& nav() {
  static Nav all = [] {
    on_reset([] {
      nav() = Nav();
      ScreenNav::on_view = nullptr;
    });
    return Nav();
  }();
  return all;
}

// Whether the files that a screen needs are there. A web page still fetches some while the player is already in the
// menu, whose default layout needs none of them.
bool has_files(std::string_view scene) {
  if (scene == "scenes/auth_gate") return true;
  if (scene == ScreenNav::MAIN_MENU && Settings::text("menu_layout") == "tavern") return true;
  const std::string_view part = scene == "scenes/battle_scene" ? "match" : "more";
  if (has_part(part)) return true;
  fetch_parts(part);
  return false;
}

void change(const Request& request) {
  if (request.hook) return request.hook(request.scene);
  nav().wanted = request.scene;
  // The screen that asked finishes what it is doing first.
  Stage::get().root().once_at_end_of_step("change screen", [] {
    const auto found = nav().screens.find(nav().wanted);
    if (found == nav().screens.end()) return QM_ERROR("There is no screen " + nav().wanted);
    if (Control* old = ScreenNav::current())
      old->free_later();  // first: the old screen may affect the scale at which the next one is built
    ScreenNav::show(found->second());
  });
}

}  // namespace

// ---- Screens ----

void ScreenNav::add_screen(std::string_view scene, Maker make) {
  nav().screens.insert_or_assign(std::string(scene), std::move(make));
}

bool ScreenNav::has_screen(std::string_view scene) { return nav().screens.find(scene) != nav().screens.end(); }

void ScreenNav::_add_return(std::string_view scene, std::string& return_scene) {
  nav().returns.insert_or_assign(std::string(scene), &return_scene);
}

void ScreenNav::set_return(std::string_view scene, std::string_view back_to) {
  if (const auto found = nav().returns.find(scene); found != nav().returns.end()) *found->second = back_to;
}

Control* ScreenNav::current() { return nav().current.get(); }

void ScreenNav::show(std::unique_ptr<Control> screen) {
  if (Control* old = current()) old->free_later();
  Control& shown = *screen;
  nav().current = shown;
  Stage::get().root().adopt(std::move(screen));
  Stage::get().end_double_press();
  if (nav().layer) nav().layer->move_to(-1);  // the last child gets presses first, and takes them
  Stage::get().on_screen_changed.emit(&shown);
}

void ScreenNav::go(std::string_view scene, Hook hook) {
  if (on_view) on_view(scene);
  Request request{std::string(scene), std::move(hook)};
  if (!enabled() && has_files(scene)) return change(request);
  Nav& now = nav();
  if (now.busy && now.switched) {
    now.queued = std::move(request);
  } else if (now.busy) {
    now.pending = std::move(request);
  } else {
    now.busy = true;
    now.switched = false;
    now.pending = std::move(request);
    now.queued.reset();
    Sfx::play_moment("transition");
    if (!now.layer.in_tree()) now.layer = Stage::get().root().add<Layer>();
    now.layer->begin();
  }
}

// ---- The transition ----

bool ScreenNav::enabled() { return Fx::flights_on(); }
bool ScreenNav::is_busy() { return nav().busy; }
float ScreenNav::shade_alpha() { return nav().layer ? nav().layer->shade_alpha() : 0; }

ScreenNav::Layer::Layer() : CanvasLayer(ORDER) {
  name = "TransitionLayer";
  run_while_paused(true);
  listen(early);
  _shade = &add<ColorBox>(SHADE);
  _shade->cover();
  _shade->set_alpha(0);
  _shade->pointer = Pointer::ignore;
  const MaterialRef material = Fx::shaders_on() ? ScreenTransition::material() : nullptr;
  if (!material) return;
  _wipe = &add<ColorBox>();
  _wipe->name = "Wipe";
  _wipe->cover();
  _wipe->pointer = Pointer::ignore;
  _wipe->material = material;
  _wipe->hide();
}

void ScreenNav::Layer::left() {
  if (nav().layer.get() == this || !nav().layer) nav().busy = nav().switched = false;  // its steps end with it
}

void ScreenNav::Layer::set_wipe(float progress) {
  constexpr float LEAST = 0.001f;
  if (!_wipe) return;
  ScreenTransition::apply(_wipe->material, progress);
  _wipe->set_visible(progress > LEAST);
}

void ScreenNav::Layer::early_input(InputEvent& event) {
  using Type = InputEvent::Type;
  const bool presses = event.type == Type::key || event.type == Type::text || event.type == Type::pad_button ||
                       event.type == Type::touch || event.type == Type::mouse_button || event.type == Type::wheel;
  if (presses && blocks_input()) event.take();
}

// Shade, wipe and screen move together.
Completion<> ScreenNav::Layer::_fade(double seconds, Curve curve, float to_alpha, float wipe_from, float wipe_to,
                                     Control* screen, Vec2 slide_to) {
  const TweenRef fade = make_tween(*this);
  fade->while_paused();
  fade->to(seconds, alpha_of(*_shade), to_alpha).curve(curve);
  fade->with().each(seconds, wipe_from, wipe_to, [this](float progress) { set_wipe(progress); }).curve(curve);
  if (screen) fade->with().to(seconds, shift_of(*screen), slide_to).curve(curve);
  return fade->done;
}

Task<> ScreenNav::Layer::_run() {
  constexpr float START = ScreenTransition::START, END = ScreenTransition::END;
  _shade->pointer = Pointer::stop;
  while (true) {
    nav().switched = false;
    const Ref<Control> leaving = nav().current;
    const float travel = TRAVEL * Stage::get().size().x;
    const Completion<> covered = _fade(OUT_TIME, Curve::sine_in, 1, START, END, leaving.get(), {-travel, 0});
    co_await covered;
    co_await next_frame();  // shows the closed shade while the new screen is built
    Task<> ready = _files_come();
    co_await ready;

    change(nav().pending);
    nav().switched = true;
    Task<> settled = _new_screen_settles(leaving);
    co_await settled;

    const Ref<Control> arriving = nav().current;
    const bool is_new = arriving && !(arriving == leaving);
    if (is_new) arriving->display().pixels = {travel, 0};
    const Completion<> open = _fade(IN_TIME, Curve::sine_out, 0, END, START, is_new ? arriving.get() : nullptr, {});
    co_await open;
    if (arriving) arriving->display().pixels = {};
    if (!nav().queued) break;
    nav().pending = std::move(*nav().queued);
    nav().queued.reset();
  }
  _shade->pointer = Pointer::ignore;
  nav().busy = nav().switched = false;
}

// Waits for the screen's files, and tells the player when a slow connection makes that take a while.
Task<> ScreenNav::Layer::_files_come() {
  constexpr double PATIENCE = 0.5;
  const double asked = steady_seconds();
  Ref<Label> note;
  while (!has_files(nav().pending.scene)) {
    if (!note && steady_seconds() - asked > PATIENCE) {
      note = &add<Label>(tr("page.loading"));  // above the wipe too
      note->cover();
      note->set_align(Align::center, Align::center);
      note->override_font_size("font_size", 22);
    }
    co_await next_frame();
  }
  if (note) note->free_later();
}

// Keeps a new screen's slow first frames behind the shade: one that draws everything, then those until it runs
// smoothly.
Task<> ScreenNav::Layer::_new_screen_settles(Ref<Control> leaving) {
  for (int i = 0; i < APPEAR_FRAMES && nav().current == leaving; ++i) {
    const DrawsHidden ahead;
    co_await next_frame();
  }
  constexpr double PATIENCE = 1;  // seconds, in case a browser is still reading pictures
  const double begun = steady_seconds();
  for (int i = 0; i < SETTLE_FRAMES || !Stage::get().is_whole(); ++i) {
    const double before = steady_seconds();
    co_await next_frame();
    const double now = steady_seconds();
    if (now - begun > PATIENCE || (i > 0 && now - before < SETTLED_DELTA && Stage::get().is_whole())) break;
  }
}

}  // namespace qm
