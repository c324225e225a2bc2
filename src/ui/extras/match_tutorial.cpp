// The coach beside a newcomer's first match.
#include "base/log.h"
#include "core/i18n.h"
#include "net/tutorial_match.h"
#include "platform/telemetry.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/hand_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/board/drop_zones.h"
#include "ui/board/hand_fan.h"
#include "ui/coach/coach_layer.h"
#include "ui/coach/tutorial_director.h"
#include "ui/extras/extras.h"
#include "ui/hud/setup_screen.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

// A phone has no room for the coach's words but that of the objectives, or of the hand while a turn plays. What they
// cover sinks below them, or fades where there is no room below.
class Yielding : public Node {
 public:
  Yielding(Control& part, const CoachLayer& coach) : _part(part), _coach(coach) { updates(true); }
  void update(double) override {
    constexpr float GAP = 8;
    constexpr double TIME = 0.25;
    const Rect words = TouchKit::is_phone() && _coach.bubble->shown() ? _coach.bubble->global_rect() : Rect();
    const Rect home = _part.global_layout_transform().bounds({{}, _part.size()});
    const bool covered = words.overlaps(home), fades = covered && TouchKit::is_upright_phone();
    const Vec2 shift{0, covered && !fades ? words.bottom() + GAP - home.top() : 0};
    const float alpha = fades ? 0 : 1;
    if (shift == _shift && alpha == _alpha) return;
    _shift = shift, _alpha = alpha;
    _part.display().moves_input = true;
    if (_moving) _moving->stop();
    if (!Fx::tweens_on()) {
      _part.display().pixels = shift;
      return _part.set_alpha(alpha);
    }
    _moving = make_tween(_part);
    _moving->to(TIME, shift_of(_part), shift).with().to(TIME, alpha_of(_part), alpha);
  }

 private:
  Control& _part;
  const CoachLayer& _coach;
  Vec2 _shift;
  float _alpha = 1;
  TweenRef _moving;
};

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
    _battle.extras().intro->finished.once(*_director, [this] { _begin(); });  // the coach would hide both names
  }
  void match_over(bool won) override {
    if (_director) _director->match_over(won);
  }
  void start_again() override {
    TutorialMatch::prepare_local();
    _battle.screen.go(NextMatch::SCENE);
  }
  void go_on() override { TutorialDirector::begin_post(_battle.screen); }
  float head() const override {  // the coach's words make way for a finger, and lie lower while a turn plays
    if (!InputHub::keys_active() || _battle.busy()) return 0;
    const CoachLayer* layer = _director && _director->is_running() ? _director->layer : nullptr;
    return layer && layer->bubble->shown() ? layer->bubble->global_rect().bottom() : 0;
  }
  Control* skip_stop() override {
    const CoachLayer* layer = _director && _director->is_running() ? _director->layer : nullptr;
    return layer && layer->visible() && !layer->next->visible() ? layer->skip : nullptr;
  }
  bool holds_lock() override {
    if (!_waits_for(CARD) || !_can_play() || !_battle.me().orders.empty()) return false;
    Sfx::play("error");
    _battle.status().teach([] { return tr("battle.first_card"); }, true);
    _director->layer->remind();
    return true;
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
    // A quick player has settled the hand, or locked in, before the coach speaks of it.
    _director->step_changed.connect(*_director, [this](const Json& step) {
      const std::string wait = get_text(step, "wait_for");
      const bool settled = wait == HAND && (_hand_settled || _battle.phase() != Battle::Phase::opening);
      if (settled || (wait == LOCK && _locked)) _director->at_end_of_step([this, wait] { _director->notify(wait); });
    });
    report(screen.order_programmed, CARD);
    screen.locked_in.connect(*_director, [this] {
      _locked = true;
      _director->notify(LOCK);
    });
    screen.playback_started.connect(*_director, [this](int) { _director->notify("playback_started"); });
    screen.playback_ended.connect(*_director, [this](int) {
      _locked = false;
      _director->notify("playback_ended");
    });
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
    _director->layer->free_from = [this] {  // over the hand while nothing can be played
      return _battle.busy() ? _battle.ui.hand_zone->global_rect().top() : 0;
    };
    _director->add<Yielding>(*_battle.ui.hand_box, *_director->layer);
    if (Control* goals = _battle.extras().objectives->panel()) _director->add<Yielding>(*goals, *_director->layer);
    _join_hand();
    _director->layer->raised = [this] {
      const HandFan& hand = *_battle.ui.hand_box;
      if (_battle.busy()) return _battle.extras().cards->shown();
      const bool held = hand.hovered() >= 0;
      if (TouchKit::is_phone() && (held || hand.is_dragging())) return Rect({}, Stage::get().size());
      return held ? hand.drawn_rect(hand.hovered()) : Rect();
    };
    _director->layer->makes_way = [this] {  // not to the opening hand, but to the objectives after it
      const bool other = FocusKit::open_modal() != _battle.ui.setup_screen;
      if (_battle.screen.is_modal_open() && (other || _battle.extras().intro->is_open())) return true;
      return !_battle.may_act() && _waits_for(CARD);  // no card can be placed now
    };
  }

  // The opening hand keeps the focus: from its cards the way up leads to the bubble.
  void _join_hand() {
    if (!_director->is_running()) return;
    SetupScreen& hand = *_battle.ui.setup_screen;
    CoachLayer& layer = *_director->layer;
    hand.lead_up_to({layer.skip, layer.next});
    hand.leave_room([&layer] {
      if (!layer.bubble->visible()) return 0.0f;
      layer.place();
      return layer.bubble->global_rect().bottom();
    });
  }
  bool _can_play() const {
    for (int card = 0; card < static_cast<int>(_battle.me().hand.size()); ++card)
      if (_battle.hand().can_play(card)) return true;
    return false;
  }
  bool _waits_for(std::string_view what) const {
    return _director && _director->is_running() && get_text(_director->current(), "wait_for") == what;
  }

  static constexpr std::string_view HAND = "mulligan_done", CARD = "order_programmed", LOCK = "locked_in";
  TutorialDirector* _director = nullptr;  // the screen owns it, like this part
  bool _hand_settled = false, _locked = false;
};

}  // namespace

std::unique_ptr<TutorialPart> make_tutorial(Battle& battle) { return std::make_unique<TutorialInMatch>(battle); }

}  // namespace qm
