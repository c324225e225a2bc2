#include "app/ceremony_pages.h"

#include "app/pages.h"
#include "base/platform.h"
#include "core/player/match_config.h"
#include "net/played_match.h"
#include "scene/stage.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/game_over.h"
#include "ui/hud/player_hud.h"

namespace qm {

namespace {

std::unique_ptr<BattleView> match_of(const PlayedMatch& match) {
  NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = match.play()});
  return std::make_unique<BattleView>();
}

// The result of a match between two computers: the first match that this seat wins.
std::unique_ptr<Control> result_page(int winner, std::string_view summary) {
  MatchConfig::save_summary_mode(summary);
  PlayedMatch match{.turn = 99};
  auto events = std::make_shared<Events>();
  std::shared_ptr<MatchSession> session;
  do {
    events->clear();
    session = match.play(events.get());
    ++match.seed;
  } while (session->state->winner != winner);
  NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = session});
  auto screen = std::make_unique<BattleView>();
  screen->after(0.3, [view = screen.get(), events] {
    view->battle().log().log_all(*events);
    view->battle().game_over().show();
  });
  return screen;
}

std::unique_ptr<Control> make_versus_page() {
  auto screen = match_of({.turn = 1, .with_orders = false});
  screen->after(0.1, [view = screen.get()] {
    std::array<PlayerState, 2>& players = view->battle().state()->players;
    players[1].character = has_option("--twins") ? players[0].character : "lantern_widow";
    view->battle().extras().intro->play(
        {IntroSide{"Wren", {"default", "star"}}, IntroSide{"Mistral", {"crimson", "moon"}}},
        std::string(BoardLayout::DEFAULT_ID));
  });
  return screen;
}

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

std::unique_ptr<Control> make_match_lives_page() {
  auto screen = match_of({});
  screen->after(0.3, [view = screen.get()] { view->battle().ui.you_hud->lives_pressed(); });
  return screen;
}

std::unique_ptr<Control> make_match_glossary_page() {
  auto screen = match_of({});
  screen->after(0.3, [view = screen.get()] { view->battle().extras().detail->open_glossary(); });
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
    for (int turn = 1; turn < match.turn; ++turn)  // the next turn begins with the board that this one left
      battle.log().boards[turn] = TurnBoard::of(*PlayedMatch{.turn = turn + 1, .with_orders = false}.play()->state);
    battle.log().open_history();
  });
  screen->after(0.8, [] { Stage::get().press_key(Key::enter); });  // opens the first turn's details
  return screen;
}

std::unique_ptr<Control> make_match_cursor_page() {
  auto screen = match_of({});
  screen->after(0.6, [] { Stage::get().press_key(Key::enter); });
  return screen;
}

}  // namespace

std::unique_ptr<Control> make_victory_page() { return result_page(0, "cards"); }
namespace {

std::unique_ptr<Control> make_defeat_page() { return result_page(1, "rows"); }

const AddPages CEREMONY_PAGES{
    {"versus", "both players meet before a match; --twins: with the same character", make_versus_page, 1.3},
    {"match-objectives", "the goals of a match before its first turn", make_objectives_page, 2},
    {"victory", "the result of a match that was won", make_victory_page, 2.6},
    {"defeat", "the result of one that was lost", make_defeat_page, 2.6},
    {"match-settings", "the options within a match", make_match_settings_page, 2},
    {"match-lives", "the player's lives and their reprisals, as a touch on a phone's ring opens them",
     make_match_lives_page, 2},
    {"match-glossary", "the glossary over a match", make_match_glossary_page, 2},
    {"history", "all turns before this one, the lines of the last one open", make_history_page, 2},
    {"match-cursor", "a card that is carried by keys or gamepad", make_match_cursor_page, 2},
};

}  // namespace
}  // namespace qm
