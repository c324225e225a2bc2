// The match as pages: the one that `quillmark` opens, and moments of a match that always is the same, for pictures.
#include "app/pages.h"
#include "base/platform.h"
#include "core/ai/ai_profile.h"
#include "core/player/match_config.h"
#include "net/played_match.h"
#include "net/tutorial_match.h"
#include "scene/stage.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/player_actions.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/hand_fan.h"
#include "ui/coach/coach_layer.h"
#include "ui/coach/tutorial_director.h"
#include "ui/hud/setup_screen.h"

namespace qm {

namespace {

// A level of the computer, by difficulty or by name; empty: the player's choice
std::string rival_level() {
  const std::string asked = option("--ai");
  // The two lists run in parallel: a difficulty found at place i is answered with the level at the
  // same place, so they must keep the same order and length.
  for (size_t i = 0; i < MatchConfig::AI_DIFFICULTIES.size(); ++i)
    if (MatchConfig::AI_DIFFICULTIES[i] == asked) return std::string(MatchConfig::AI_LEVELS[i]);
  // Text that is neither a difficulty nor a known level also ends as empty.
  return contains(AIProfile::LEVELS, asked) ? asked : "";
}

// Plays a copy far past its end and reads the turn at which the state stopped. The caller's match
// keeps its own turn. This holds as long as a match ends before turn 99.
int last_turn(PlayedMatch match) {
  match.turn = 99;
  return match.play()->state->turn;
}

// Turn 0 stands for the last one.
std::unique_ptr<BattleView> screen_of(PlayedMatch match) {
  // The board must be settled before last_turn runs, since the match is played on it to find its
  // length.
  match.board = option("--board", match.board);
  if (match.turn == 0) match.turn = last_turn(match);
  // BattleView is built without arguments, so the match has to be left in NextMatch beforehand.
  NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = match.play()});
  return std::make_unique<BattleView>();
}

// The same match with the coach at one of his steps.
std::unique_ptr<Control> coached_at(const std::string& id) {
  auto screen = screen_of({});
  screen->after(0.3, [view = screen.get(), id] {
    // The director gets a script of just the steps with this id, so the coach has nothing to move
    // on to. An unknown id leaves the script empty.
    Json shown = Json::array();
    for (const Json& step : TutorialScript::battle_steps())
      if (get_text(step, "id") == id) shown.push_back(step);
    auto& director = view->add<TutorialDirector>();
    director.start(shown, [view](std::string_view target) { return view->coach_target(target); });
    director.layer->free_from = [] { return 0.0f; };
  });
  return screen;
}

// Puts each card of the hand on the first slot that takes it, and passes over cards that fit
// nowhere.
void place_cards(Battle& battle) {
  for (int card = 0; card < static_cast<int>(battle.me().hand.size()); ++card)
    for (int slot = 0; slot < battle.slot_count(); ++slot) {
      if (!battle.actions().can_drop_on_slot(slot, HandCardDrag{card})) continue;
      // A drop takes the card out of the hand, so the next one moves into its place. With card at
      // 0, the drop uses 0 and leaves -1, and the loop's ++ returns to 0. Without the step back
      // every second card would be missed.
      battle.actions().drop_on_slot(slot, HandCardDrag{card--});
      break;
    }
}

// A newcomer who does what the coach asks for, up to one of his steps.
Task<> follow_coach(BattleView* screen, std::string last_step) {
  // Looks at the match every tenth of a second and takes at most one action each time. Reaching
  // last_step is the only way out of the loop. That id is held by value, because the coroutine
  // outlives its caller's string.
  constexpr double PAUSE = 0.1;
  Battle& battle = screen->battle();
  for (;;) {
    // Waiting comes first, so that each `continue` below passes through it; otherwise the loop
    // would spin without letting a frame run.
    co_await seconds(PAUSE);
    auto* coach = screen->find_as<TutorialDirector>("Tutorial");
    if (!coach || !coach->is_running()) continue;
    const bool there = get_text(coach->current(), "id") == last_step;
    battle.playback_speed = there ? 1 : TurnPlayback::SKIP_SPEED;
    // Ends before the coach is notified, so the wanted step stays on show, with playback back at
    // normal speed.
    if (there) co_return;
    // A step that accepts NEXT needs no move in the match. The match is touched only when the
    // coach refuses it and nothing is playing.
    if (coach->notify(TutorialScript::NEXT) || battle.busy()) continue;
    if (battle.ui.setup_screen->visible()) {
      battle.ui.setup_screen->button->press();
    } else if (battle.may_act()) {
      // Read before the cards are placed, since placing them can move the coach to another step.
      // At a step that waits for an order the turn stays open; at others it is locked in too.
      const bool asked_to_place = get_text(coach->current(), "wait_for") == "order_programmed";
      place_cards(battle);
      if (!asked_to_place) battle.flow().lock_pressed();
    }
  }
}

void lock_soon(BattleView& screen) {
  screen.after(0.2, [&screen] { screen.battle().flow().lock_pressed(); });
}

// Shows this view, whatever the player has chosen.
void show_in(BattleView& screen, const std::string& view) {
  if (has_option("--quality")) MatchConfig::save_quality(option("--quality"));
  // The name is captured by value, because the call comes a frame later, when the caller's string
  // may be gone.
  screen.next_frame_call([&screen, view] { screen.battle().extras().table->set_view_mode(view, false); });
}

std::unique_ptr<Control> make_battle_page() {
  // The tutorial takes precedence: --hotseat, --board, --ai and --turn-mode are not read here
  // beside it, while --view works with both.
  if (has_option("--tutorial"))
    TutorialMatch::prepare_local();
  else
    NextMatch::set({.kind = has_option("--hotseat") ? NextMatch::Kind::hotseat : NextMatch::Kind::computer,
                    .board = option("--board"),
                    .rival_level = rival_level(),
                    .turn_mode = has_option("--turn-mode")});
  auto screen = std::make_unique<BattleView>();
  if (has_option("--view")) show_in(*screen, option("--view"));
  return screen;
}

std::unique_ptr<Control> make_battle_planning_page() { return screen_of({}); }

std::unique_ptr<Control> make_held_card_page() {
  auto screen = screen_of({});
  screen->after(0.5, [view = screen.get()] {
    HandFan& hand = *view->battle().ui.hand_box;
    hand.focus();
    // The last card but one: in a hand of 5 that is index 3.
    hand.set_hovered(hand.card_count() - 2);
  });
  return screen;
}

std::unique_ptr<Control> make_tutorial_step_page() {
  MatchConfig::skip_intro = true;
  TutorialMatch::prepare_local();
  auto screen = std::make_unique<BattleView>();
  screen->start(follow_coach(screen.get(), option("--step", "welcome")));
  return screen;
}
std::unique_ptr<Control> make_tutorial_page() { return coached_at("lives"); }
std::unique_ptr<Control> make_tutorial_lock_page() { return coached_at("lock"); }

std::unique_ptr<Control> make_battle_combat_page() {
  auto screen = screen_of({});
  lock_soon(*screen);
  return screen;
}

std::unique_ptr<Control> make_battle_result_page() {
  // Turn 0 makes screen_of play the match twice, once to learn its last turn and once to stop
  // there.
  auto screen = screen_of({.turn = 0});
  lock_soon(*screen);
  // Speed is raised when playback starts, so the turn rushes by and leaves time for the result.
  screen->playback_started.connect(
      [view = screen.get()](int) { view->battle().playback_speed = TurnPlayback::SKIP_SPEED; });
  return screen;
}

// The same on the table of stone
template <std::unique_ptr<Control> (*make)()>
std::unique_ptr<Control> on_table() {
  auto page = make();
  // The cast is unchecked, so `make` must return a BattleView behind its Control pointer, as the
  // three makers used with it do.
  show_in(static_cast<BattleView&>(*page), "3d");
  return page;
}
std::unique_ptr<Control> make_rotate_hint_page() {
  // Touch and the upright size, 1200 by 1600, are set before the view exists, so it is built under
  // them.
  force_touch_device(true);
  Stage::get().set_pixels({1200, 1600});
  return on_table<make_battle_planning_page>();
}

const AddPages BATTLE_PAGES{
    {"battle", "a match: --ai LEVEL, --board ID, --deck ID, --view 3d, --hotseat, --turn-mode, --tutorial",
     make_battle_page, 2},
    {"battle-planning", "a match some turns in, with orders placed", make_battle_planning_page, 2},
    {"battle-tall-card", "the same on a phone, with a finger on a card of the hand", make_held_card_page, 2},
    {"battle-combat", "the same turn as it is played back", make_battle_combat_page, 6},
    {"table-planning", "the same match on the table of stone; --quality low", on_table<make_battle_planning_page>, 2},
    {"table-card", "the same with a card of the hand raised", on_table<make_held_card_page>, 2},
    {"table-combat", "and its next turn there", on_table<make_battle_combat_page>, 6},
    {"rotate-hint", "a tablet held upright, which asks to be turned for that table", make_rotate_hint_page, 2},
    {"battle-result", "the last turn of that match, and its result", make_battle_result_page, 12},
    {"tutorial", "the coach explains the rival's lives", make_tutorial_page, 2},
    {"tutorial-lock", "he asks to lock in the orders", make_tutorial_lock_page, 2},
    {"tutorial-step", "a newcomer's first match, played up to --step ID of data/tutorial.json", make_tutorial_step_page,
     12},
};

}  // namespace
}  // namespace qm
