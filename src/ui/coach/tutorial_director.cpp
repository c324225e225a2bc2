/*
 * Walks through a list of JSON steps: `start` sets the list, `_show` announces a step and puts it
 * on the layer, and `notify` moves on when the report equals the step's `wait_for`. The tour after
 * the match spans several screens, so its place is the static `post_index`, which outlives them.
 * `begin_post` opens the first screen, each screen calls `attach_screen` for a director with a
 * single step, and finishing that step leads through `_go_on` to the next screen.
 */
#include "ui/coach/tutorial_director.h"

#include "base/platform.h"
#include "platform/steam_platform.h"
#include "platform/telemetry.h"
#include "ui/coach/coach_layer.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

namespace {

void report(std::string_view name, const Json& props = Json::object()) { Telemetry::track("funnel", name, props); }

}  // namespace

// ----- On this device

std::string TutorialDirector::saved_state(const std::string& file) { return Settings::text(SETTING_KEY, file); }

void TutorialDirector::save_state(std::string_view state, const std::string& file) {
  Settings::save(SETTING_KEY, std::string(state), file);
}

bool TutorialDirector::offer_allowed() { return offer_headless || !no_display(); }

// ----- Step by step

void TutorialDirector::start(Json list, Lookup lookup) {
  steps = std::move(list);
  _lookup = std::move(lookup);
  index = steps.empty() ? -1 : 0;
  if (steps.empty()) return;
  SteamPlatform::instance()->set_status(SteamPlatform::PRESENCE_TUTORIAL);
  _show();
}

void TutorialDirector::_show() {
  const Json step = current();  // a listener may move on
  // Tour steps are counted on from the battle steps: with 8 of those, the tour's step 2 is
  // reported as 10.
  const int place = _on_tour ? static_cast<int>(TutorialScript::battle_steps().size()) + post_index : index;
  report("tutorial_step", {{"step", get_text(step, "id")}, {"index", place}});
  step_changed.emit(step);
  // If a listener moved on, the nested `_show` has already put up the newer step, and going on
  // here would cover it with the old one.
  if (!use_layer || step != current()) return;
  if (!layer) {
    layer = &add<CoachLayer>();
    layer->next_pressed.connect(*this, [this] { notify(TutorialScript::NEXT); });
    layer->skip_pressed.connect(*this, [this] { skip(); });
    layer->find_target = [this] { return _target(); };
  }
  layer->show_step(step, _target());
}

Control* TutorialDirector::_target() const {
  const std::string target = get_text(current(), "target");
  return target.empty() || !_lookup ? nullptr : _lookup(target);
}

bool TutorialDirector::notify(std::string_view wait) {
  // A report that doesn't match leaves the index alone. The check for running comes first, as
  // `steps[index]` is valid only then.
  if (!is_running() || get_text(steps[index], "wait_for") != wait) return false;
  ++index;
  if (is_running())
    _show();
  else
    _finish(false);
  return true;
}

void TutorialDirector::skip() {
  if (!is_running()) return;
  report("tutorial_skipped", {{"step", get_text(current(), "id")}});
  // Moved past the end before `_finish`, so that listeners of `finished` find the director no
  // longer running. Skipping drops the rest of the tour as well.
  index = static_cast<int>(steps.size());
  post_index = -1;
  save_state(SKIPPED, settings_path);
  _finish(true);
}

void TutorialDirector::match_over(bool won) {
  if (is_running()) {
    index = static_cast<int>(steps.size());
    _finish(false);
  }
  // A lost match saves nothing here, so the tutorial can still be offered again.
  if (!won) return;
  report("tutorial_done");
  save_state(DONE, settings_path);
}

void TutorialDirector::_finish(bool skipped) {
  if (layer) layer->clear();
  finished.emit(skipped);
}

// ----- The tour

// Its back button leads to the menu, from wherever the tour came.
void TutorialDirector::_open(Screen& from, const Json& step) {
  const std::string scene = TutorialScript::scene_of(step);
  ScreenNav::set_return(scene, ScreenNav::MAIN_MENU);
  from.go(scene);
}

void TutorialDirector::begin_post(Screen& from) {
  const Json tour = TutorialScript::after_steps();
  post_index = tour.empty() ? -1 : 0;
  if (tour.empty()) return from.go(ScreenNav::MAIN_MENU);
  _open(from, tour.front());
}

TutorialDirector* TutorialDirector::attach_screen(Screen& screen, std::string_view name, Lookup lookup) {
  const Json tour = TutorialScript::after_steps();
  if (post_index < 0 || post_index >= static_cast<int>(tour.size())) return nullptr;
  if (get_text(tour[post_index], "screen") != name) return nullptr;
  auto& director = screen.add<TutorialDirector>();
  director.name = "Tutorial";
  // Must be set before `start`, whose first `_show` reads it to number the step.
  director._on_tour = true;
  director.finished.connect(director, [&screen](bool skipped) {
    if (!skipped) _go_on(screen);
  });
  director.start(Json::array({tour[post_index]}), std::move(lookup));
  return &director;
}

void TutorialDirector::_go_on(Screen& from) {
  const Json tour = TutorialScript::after_steps();
  // `post_index` moves on at once, though the screen changes later: the next screen's
  // `attach_screen` compares its name with this step.
  if (++post_index >= static_cast<int>(tour.size())) {
    post_index = -1;
    return report("onboarding_done");
  }
  // Deferred, since leaving the screen destroys it and whoever is still reporting.
  from.at_end_of_step([&from, step = tour[post_index]] {
    // The screen may have been left by other means before this runs; then nothing is opened over
    // it.
    if (from.in_tree()) _open(from, step);
  });
}

}  // namespace qm
