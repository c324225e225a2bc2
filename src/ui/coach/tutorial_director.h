// Guides a newcomer through the steps of a first match, and after it over other screens. Code that shows something
// which a step may wait for reports it with `notify`; a report that the present step doesn't wait for is lost.
//
// A screen of the tour asks for its director once it is built, and keeps it to report to:
//
//   _coach = TutorialDirector::attach_screen(*this, "shop", [this](std::string_view target) { return ...; });
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "core/player/tutorial_script.h"
#include "core/settings.h"
#include "scene/control.h"

namespace qm {

class CoachLayer;
class Screen;

class TutorialDirector : public Node {
 public:
  using Lookup = std::function<Control*(std::string_view target)>;

  // Whether there is still something to teach on this device
  static constexpr std::string_view SETTING_KEY = "tutorial", DONE = "done", SKIPPED = "skipped";
  static std::string saved_state(const std::string& file = Settings::path());  // empty: neither
  static void save_state(std::string_view state, const std::string& file = Settings::path());
  static bool should_offer(bool done_on_account, std::string_view saved) { return !done_on_account && saved.empty(); }
  static bool offer_allowed();
  static inline bool offer_headless = false;  // also without a display

  // A list of steps
  void start(Json steps, Lookup lookup = nullptr);
  bool is_running() const { return index >= 0 && index < static_cast<int>(steps.size()); }
  Json current() const { return is_running() ? steps[index] : Json::object(); }
  bool notify(std::string_view wait);  // true: the present step waited for it
  void skip();
  void match_over(bool won);
  Signal<const Json&> step_changed;
  Signal<bool> finished;  // whether it was skipped

  Json steps = Json::array();
  int index = -1;
  std::string settings_path = Settings::path();
  bool use_layer = true;
  CoachLayer* layer = nullptr;  // made for the first step

  // The tour after the match, kept until the program ends
  static inline int post_index = -1;  // -1: none
  static void begin_post(Screen& from);
  static TutorialDirector* attach_screen(Screen& screen, std::string_view name, Lookup lookup);  // null: not its turn

 private:
  void _show();
  Control* _target() const;  // of the current step, or null
  void _finish(bool skipped);
  static void _go_on(Screen& from);
  static void _open(Screen& from, const Json& step);

  Lookup _lookup;
  bool _on_tour = false;
};

}  // namespace qm
