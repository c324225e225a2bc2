/*
 * Opens a match in two steps: the players' meeting, and later the goals, which are shown large and
 * then return to their panel. Each show is added to the battle's screen, and a Ref to it tells
 * is_open() whether it is still going on.
 */
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/status_drawing.h"
#include "ui/board/hand_fan.h"
#include "ui/extras/extras.h"
#include "ui/extras/match_intro.h"
#include "ui/extras/objective_intro.h"
#include "ui/extras/objective_panel.h"

namespace qm {

namespace {

class IntroInMatch : public IntroPart {
 public:
  using IntroPart::IntroPart;

  void play(const std::array<IntroSide, 2>& sides, const std::string& board) override {
    const auto contender = [&](int seat) {
      return IntroPlayer{sides[seat].name, sides[seat].worn, _battle.face_of(seat),
                         seat != _battle.local && _battle.are_twins()};
    };
    auto& intro = _battle.screen.add<MatchIntro>(contender(_battle.local), contender(1 - _battle.local), board);
    intro.finished.connect([this] { finished.emit(); });
    // The intro frees itself, so it is held by a Ref that can tell whether it is alive.
    _meeting = Ref<MatchIntro>(intro);
  }
  Task<> play_objectives() override {
    auto* panel = dynamic_cast<ObjectivePanel*>(_battle.extras().objectives->panel());
    // Leaving here does not set `_goals_shown`, so a later call can still play the goals.
    if (_goals_shown || !panel || !BattleView::intro_enabled()) co_return;
    _goals_shown = true;
    _battle.status().refresh_objectives(true);
    if (panel->card_count() == 0) co_return;
    _battle.ui.hand_box->set_hovered(-1);  // a raised card would reach between the goals
    panel->set_alpha(0);
    co_await next_frame();  // only then its cards have their places
    std::vector<ObjectiveIntro::Goal> goals;
    for (int i = 0; i < panel->card_count(); ++i) goals.push_back({panel->card_for(i), panel->card_place(i)});
    auto& intro = _battle.screen.add<ObjectiveIntro>();
    _goals = Ref<Control>(intro);
    Task<> show = intro.play(std::move(goals), _battle.playback_speed);
    co_await show;
    panel->set_alpha(1);
  }
  // A meeting that has finished no longer counts, even while it still fades.
  bool is_open() const override { return _goals.alive() || (_meeting.alive() && !_meeting->is_finished); }

 private:
  bool _goals_shown = false;
  Ref<Control> _goals;
  Ref<MatchIntro> _meeting;
};

}  // namespace

std::unique_ptr<IntroPart> make_intro(Battle& battle) { return std::make_unique<IntroInMatch>(battle); }

}  // namespace qm
