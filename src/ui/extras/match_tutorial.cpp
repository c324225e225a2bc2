// The coach beside a newcomer's first match.
#include "base/log.h"
#include "net/tutorial_match.h"
#include "platform/telemetry.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/coach/coach_layer.h"
#include "ui/coach/tutorial_director.h"
#include "ui/extras/extras.h"

namespace qm {

namespace {

class TutorialInMatch : public TutorialPart {
 public:
  using TutorialPart::TutorialPart;

  void attach() override {
    if (_director) return;
    _director = &_battle.screen.add<TutorialDirector>();
    _director->name = "Tutorial";
    _listen();
    Telemetry::track("funnel", "tutorial_started");
    if (!BattleView::intro_enabled()) return _begin();
    _battle.extras().intro->finished.once(*_director, [this] { _begin(); });  // his first words would hide both names
  }
  void match_over(bool won) override {
    if (_director) _director->match_over(won);
  }
  void start_again() override {
    TutorialMatch::prepare_local();
    _battle.screen.go(NextMatch::SCENE);
  }
  void go_on() override { TutorialDirector::begin_post(_battle.screen); }

 private:
  void _listen() {
    BattleView& screen = _battle.screen;
    const auto report = [this](Signal<>& signal, std::string_view wait) {
      signal.connect(*_director, [this, wait] { _director->notify(wait); });
    };
    screen.mulligan_shown.connect(*_director, [this] {
      if (!_director->notify("mulligan_shown") && _director->is_running()) _director->layer->offer_focus();
    });
    report(screen.mulligan_done, "mulligan_done");
    report(screen.order_programmed, "order_programmed");
    report(screen.locked_in, "locked_in");
    screen.playback_started.connect(*_director, [this](int) { _director->notify("playback_started"); });
    screen.playback_ended.connect(*_director, [this](int) { _director->notify("playback_ended"); });
    screen.event_started.connect(*_director, [this](std::string_view kind) { _director->notify(kind); });
  }

  void _begin() {
    if (_battle.is_over()) return;
    const Json script = TutorialScript::load_data();
    const std::vector<std::string> problems = TutorialScript::problems(script);
    for (const std::string& problem : problems) QM_ERROR("The tutorial plays without its coach: " + problem);
    if (!problems.empty()) return;
    _director->start(get_list(script, "battle"),
                     [this](std::string_view target) { return _battle.screen.coach_target(target); });
  }

  TutorialDirector* _director = nullptr;  // the screen's, like this part
};

}  // namespace

std::unique_ptr<TutorialPart> make_tutorial(Battle& battle) { return std::make_unique<TutorialInMatch>(battle); }

}  // namespace qm
