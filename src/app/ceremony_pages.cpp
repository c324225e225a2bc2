#include "app/ceremony_pages.h"

#include "core/player/match_config.h"
#include "net/played_match.h"
#include "scene/stage.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/game_over.h"

namespace qm {

namespace {

constexpr int64_t VICTORY = 389, DEFEAT = 388;  // seeds of matches that end so

std::unique_ptr<BattleView> match_of(const PlayedMatch& match) {
  NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = match.play()});
  return std::make_unique<BattleView>();
}

// The end of a match that two computers have played, as its loser or its winner sees it.
std::unique_ptr<Control> result_page(int64_t seed, std::string_view summary) {
  constexpr int LAST = 99;
  MatchConfig::save_summary_mode(summary);
  auto events = std::make_shared<Events>();
  NextMatch::set(
      {.kind = NextMatch::Kind::sandbox, .session = PlayedMatch{.seed = seed, .turn = LAST}.play(events.get())});
  auto screen = std::make_unique<BattleView>();
  screen->after(0.3, [view = screen.get(), events] {
    view->battle().log().log_all(*events);
    view->battle().game_over().show();
  });
  return screen;
}

}  // namespace

std::unique_ptr<Control> make_objectives_page() {
  auto screen = match_of({.turn = 1, .with_orders = false});
  screen->after(0.3, [view = screen.get()] { view->start(view->battle().extras().intro->play_objectives()); });
  return screen;
}

std::unique_ptr<Control> make_match_settings_page() {
  auto screen = match_of({});
  screen->after(0.3, [view = screen.get()] { view->battle().extras().settings->open(); });
  return screen;
}

std::unique_ptr<Control> make_history_page() {
  const PlayedMatch match;
  auto screen = match_of(match);
  screen->after(0.3, [view = screen.get(), match] {
    Battle& battle = view->battle();
    Events events;
    match.play(&events);
    battle.log().log_all(events);
    for (int turn = 1; turn < match.turn; ++turn)  // the next one begins with the board that it left
      battle.log().boards[turn] = TurnBoard::of(*PlayedMatch{.turn = turn + 1, .with_orders = false}.play()->state);
    battle.log().open_history();
  });
  screen->after(0.8, [] { Stage::get().press_key(Key::enter); });  // on the first turn's details
  return screen;
}

std::unique_ptr<Control> make_match_cursor_page() {
  auto screen = match_of({});
  screen->after(0.6, [] { Stage::get().press_key(Key::enter); });
  return screen;
}

std::unique_ptr<Control> make_victory_page() { return result_page(VICTORY, "cards"); }
std::unique_ptr<Control> make_defeat_page() { return result_page(DEFEAT, "rows"); }

}  // namespace qm
