#include "app/battle_pages.h"

#include "base/platform.h"
#include "core/ai/ai_profile.h"
#include "core/player/match_config.h"
#include "net/played_match.h"
#include "net/tutorial_match.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/coach/tutorial_director.h"

namespace qm {

namespace {

void read_options() {
  MatchConfig::load_ai();
  MatchConfig::objectives = MatchConfig::saved_objectives();
  MatchConfig::board = option("--board", MatchConfig::saved_board());
  MatchConfig::turn_mode = has_option("--turn-mode");
  const std::string level = option("--ai");
  if (contains(MatchConfig::AI_DIFFICULTIES, level)) MatchConfig::ai_difficulty = level;
  if (!contains(AIProfile::LEVELS, level)) return;
  static std::string chosen;
  chosen = level;  // one of the computer's own levels, two of which no difficulty stands for
  static const auto usual = MatchConfig::choose_opponent;
  MatchConfig::choose_opponent = [](const std::string&, const std::string& personality, int64_t seed) {
    return usual(chosen, personality, seed);
  };
}

int last_turn(PlayedMatch match) {
  match.turn = 99;
  return match.play()->state->turn;
}

// Turn 0: the last one.
std::unique_ptr<BattleView> screen_of(PlayedMatch match) {
  match.board = option("--board", match.board);
  if (match.turn == 0) match.turn = last_turn(match);
  NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = match.play()});
  return std::make_unique<BattleView>();
}

// The same match with the coach at one of his steps.
std::unique_ptr<Control> coached_at(const std::string& id) {
  auto screen = screen_of({});
  screen->after(0.3, [view = screen.get(), id] {
    Json shown = Json::array();
    for (const Json& step : TutorialScript::battle_steps())
      if (get_text(step, "id") == id) shown.push_back(step);
    view->add<TutorialDirector>().start(shown, [view](std::string_view target) { return view->coach_target(target); });
  });
  return screen;
}

void lock_soon(BattleView& screen) {
  screen.after(0.2, [&screen] { screen.battle().flow().lock_pressed(); });
}

}  // namespace

std::unique_ptr<Control> make_battle_page() {
  read_options();
  if (has_option("--tutorial"))
    TutorialMatch::prepare_local();
  else
    NextMatch::set({.kind = has_option("--hotseat") ? NextMatch::Kind::hotseat : NextMatch::Kind::computer});
  return std::make_unique<BattleView>();
}

std::unique_ptr<Control> make_battle_planning_page() { return screen_of({}); }

std::unique_ptr<Control> make_tutorial_page() { return coached_at(option("--step", "lives")); }
std::unique_ptr<Control> make_tutorial_lock_page() { return coached_at("lock"); }

std::unique_ptr<Control> make_battle_combat_page() {
  auto screen = screen_of({});
  lock_soon(*screen);
  return screen;
}

std::unique_ptr<Control> make_battle_result_page() {
  auto screen = screen_of({.turn = 0});
  lock_soon(*screen);
  screen->playback_started.connect(
      [view = screen.get()](int) { view->battle().playback_speed = TurnPlayback::SKIP_SPEED; });
  return screen;
}

}  // namespace qm
