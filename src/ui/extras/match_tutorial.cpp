// The coach beside a newcomer's first match.
#include "base/log.h"
#include "net/tutorial_match.h"
#include "platform/telemetry.h"
#include "scene/stage.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/board/drop_zones.h"
#include "ui/board/hand_fan.h"
#include "ui/coach/coach_layer.h"
#include "ui/coach/tutorial_director.h"
#include "ui/extras/extras.h"
#include "ui/hud/setup_screen.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/touch_kit.h"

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
  Control* skip_stop() override {
    const CoachLayer* layer = _director && _director->is_running() ? _director->layer : nullptr;
    return layer && !layer->next->visible() ? layer->skip : nullptr;
  }

 private:
  void _listen() {
    BattleView& screen = _battle.screen;
    const auto report = [this](Signal<>& signal, std::string_view wait) {
      signal.connect(*_director, [this, wait] { _director->notify(wait); });
    };
    screen.mulligan_shown.connect(*_director, [this] {
      if (!_director->notify("mulligan_shown") && _director->is_running()) _director->layer->offer_focus();
      _join_hand();
    });
    screen.mulligan_done.connect(*_director, [this] {
      _hand_settled = true;
      _director->notify(HAND);
    });
    // Who is quick with the keys has settled the hand before the coach speaks of it.
    _director->step_changed.connect(*_director, [this](const Json& step) {
      if (get_text(step, "wait_for") == HAND && (_hand_settled || _battle.phase() != Battle::Phase::opening))
        _director->at_end_of_step([this] { _director->notify(HAND); });
    });
    report(screen.order_programmed, "order_programmed");
    report(screen.locked_in, "locked_in");
    screen.playback_started.connect(*_director, [this](int) { _director->notify("playback_started"); });
    screen.playback_ended.connect(*_director, [this](int) { _director->notify("playback_ended"); });
    screen.event_started.connect(*_director, [this](EventKind kind) { _director->notify(text_of(kind)); });
  }

  void _begin() {
    if (_battle.is_over()) return;
    const Json script = TutorialScript::load_data();
    const std::vector<std::string> problems = TutorialScript::problems(script);
    for (const std::string& problem : problems) QM_ERROR("The tutorial plays without its coach: " + problem);
    if (!problems.empty()) return;
    _director->start(get_list(script, "battle"),
                     [this](std::string_view target) { return _battle.screen.coach_target(target); });
    if (!_director->is_running()) return;
    _director->layer->free_from = [this] {  // the hand, while nothing can be played
      return _battle.busy() ? _battle.ui.hand_zone->global_rect().top() : 0;
    };
    _join_hand();
    _director->layer->raised = [this] {
      const HandFan& hand = *_battle.ui.hand_box;
      const bool held = hand.hovered() >= 0;
      if (TouchKit::is_upright_phone() && (held || hand.is_dragging())) return Rect({}, Stage::get().size());
      return held ? hand.drawn_rect(hand.hovered()) : Rect();
    };
    _director->layer->makes_way = [this] {  // not to the opening hand, but to the objectives after it
      const bool other = FocusKit::open_modal() != _battle.ui.setup_screen;
      return _battle.screen.is_modal_open() && (other || _battle.extras().intro->is_open());
    };
  }

  // The opening hand keeps the focus: from its cards the way up leads to the bubble.
  void _join_hand() {
    if (!_director->is_running()) return;
    SetupScreen& hand = *_battle.ui.setup_screen;
    const CoachLayer& layer = *_director->layer;
    hand.lead_up_to({layer.skip, layer.next});
    hand.leave_room([&layer] { return layer.bubble->visible() ? layer.bubble->global_rect().bottom() : 0; });
  }

  static constexpr std::string_view HAND = "mulligan_done";
  TutorialDirector* _director = nullptr;  // the screen's, like this part
  bool _hand_settled = false;
};

}  // namespace

std::unique_ptr<TutorialPart> make_tutorial(Battle& battle) { return std::make_unique<TutorialInMatch>(battle); }

}  // namespace qm
