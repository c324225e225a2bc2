/*
 * Ends a match on screen and handles the ways out of a battle. show() chooses between the online,
 * tutorial, run and local endings; the last three open the result overlay, then dress and animate
 * it, then add the summary and any note on rewards. capture_own_deck() has to be called early in
 * the match, because the summary wants the deck as it was before cards were played. The questions
 * asked before leaving use the same overlay as the result, so handle_back() treats both alike.
 */
#include "ui/battle/game_over.h"

#include <algorithm>

#include "base/page.h"
#include "core/player/economy.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_layout.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/event_effects.h"
#include "ui/battle/feedback.h"
#include "ui/battle/match_setup.h"
#include "ui/battle/result_overlay.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/hud/setup_screen.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/music_agent.h"
#include "ui/toolkit/screen_nav.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

std::string turns_text(const BattleState& match) {
  return tr("battle.match_finished_after_n_turns", match.round_num());
}

}  // namespace

// ----- The result

void GameOver::show() {
  // Common steps come first, then exactly one ending. The order of the checks matters: an online
  // match is handed over before its kind is looked at, and a tutorial before a run.
  _shown = true;
  const BattleState& match = *_battle.state();
  const bool won = match.winner == _battle.local, hot_seat = !_battle.vs_ai && !_battle.online;
  // With two players at one device any winner earns the winning sound. A draw gets the losing one
  // in every mode.
  Sfx::play(won || (hot_seat && match.winner != BattleState::DRAW) ? "win" : "lose");
  _battle.extras().essence->reset();
  _battle.extras().cards->prepare({});  // no turn follows: the memory kept for its pictures serves the result
  _battle.extras().reports->match_ended(_battle.setup().mode(), match.winner);
  keep_page(false);
  _battle.extras().tutorial->match_over(won);
  if (_battle.online) return _battle.extras().online->show_result();
  if (_battle.match.kind == NextMatch::Kind::tutorial) return _show_tutorial();
  if (_battle.match.is_run()) return _show_run();
  _show_local();
}

// Against the AI the person sits in seat 0, so only winner 0 is celebrated. With two people at one
// device either winner is, and the title names the side.
void GameOver::_show_local() {
  const int winner = _battle.state()->winner;
  const bool drawn = winner == BattleState::DRAW, celebrated = !drawn && (!_battle.vs_ai || winner == 0);
  if (celebrated) _battle.effects().confetti();
  const std::string title = drawn            ? tr("battle.draw")
                            : !_battle.vs_ai ? tr("battle.s_wins", _battle.side_name(winner))
                                             : tr(winner == 0 ? "battle.you_win" : "battle.ai_wins");
  // The next match is set before the new view is built, so that the view can find it.
  const auto rematch = [this] {
    NextMatch::set(_battle.match.once_more());
    ScreenNav::show(std::make_unique<BattleView>());
  };
  _battle.ui.result->open(title, turns_text(*_battle.state()), {tr("battle.rematch"), rematch},
                          {tr("battle.main_menu"), [this] { leave(std::string(ScreenNav::MAIN_MENU)); }});
  ceremony(drawn ? "draw" : celebrated ? "win" : "loss");
  show_summary();
  // Two people at one device get no note on rewards.
  if (!_battle.vs_ai) return;
  const char* note = Economy::signed_member() ? "rewards.local_note" : "rewards.local_guest_note";
  _battle.ui.result->show_rewards(_battle.extras().result->rewards_note(tr(note)));
}

// A draw counts as not won: the callback receives false and the ceremony is that of a loss, though
// the title still says draw.
void GameOver::_show_run() {
  const NextMatch& run = _battle.match;
  const BattleState& match = *_battle.state();
  const bool won = match.winner == 0;
  // The run is told its outcome before anything is shown, with the turn reached and the lives that
  // seat 0 has taken.
  if (run.on_finished) run.on_finished(won, match.turn, match.players[0].lives_taken());
  if (won) _battle.effects().confetti();
  // Without a scene to return to, both buttons lead to the main menu. The name is copied into the
  // button's action because this local is gone by the time of the press.
  const std::string scene = run.return_scene.empty() ? std::string(ScreenNav::MAIN_MENU) : run.return_scene;
  _battle.ui.result->open(tr(won                 ? "battle.you_win"
                             : match.winner == 1 ? "battle.ai_wins"
                                                 : "battle.draw"),
                          turns_text(match), {run.return_label, [this, scene] { leave(scene); }},
                          {tr("battle.main_menu"), [this] { leave(std::string(ScreenNav::MAIN_MENU)); }});
  ceremony(won ? "win" : "loss");
  show_summary();
  _battle.ui.result->show_rewards(_battle.extras().result->rewards_note(tr("rewards.run_none")));
}

// A win offers a match with default settings, anything else another try at the tutorial. As in a
// run, a draw gets the ceremony of a loss.
void GameOver::_show_tutorial() {
  const int winner = _battle.state()->winner;
  const ResultOverlay::Choice menu = {tr("battle.main_menu"), [this] { leave(std::string(ScreenNav::MAIN_MENU)); }};
  if (winner == 0) {
    _battle.effects().confetti();
    const auto play_on = [this] {
      NextMatch::set({});
      leave(std::string(NextMatch::SCENE));
    };
    _battle.ui.result->open(tr("battle.you_win"), tr("tutorial.won_local"), {tr("tutorial.next_vs_ai"), play_on}, menu);
  } else {
    _battle.ui.result->open(tr(winner == 1 ? "battle.ai_wins" : "battle.draw"), turns_text(*_battle.state()),
                            {tr("tutorial.try_again"), [this] { _battle.extras().tutorial->start_again(); }}, menu);
  }
  ceremony(winner == 0 ? "win" : "loss");
  show_summary();
  // Started after the summary, since it brings the rewards tab to the front, and as a task because
  // it may wait for an answer.
  if (winner == 0) _battle.screen.start(_offer_pack());
}

// For a guest with an account on the server the victory is kept until a sign-in method is added; others must win again.
Task<> GameOver::_offer_pack() {
  // An account id marks the guest whose win can be kept; without one the plain note is final.
  const bool guest = !Economy::account_id().empty();
  // The hopeful note is shown before the answer is there. If keeping the win fails, the plain note
  // is shown below in its turn.
  lead_to_account(
      _battle.extras().result->rewards_note(tr(guest ? "tutorial.guest_note_kept" : "tutorial.guest_note")));
  if (!guest) co_return;
  Task<bool> keeping = Economy::keep_tutorial_win();
  const bool kept = co_await keeping;
  if (!kept) lead_to_account(_battle.extras().result->rewards_note(tr("tutorial.guest_note")));
}

// Without a note there is neither a button nor a change of tab.
void GameOver::lead_to_account(std::unique_ptr<Control> note) {
  if (!note) return;
  // Taken before the move, because `note` is empty afterwards and the button must still be added
  // to the control.
  Control& shown = *note;
  _battle.ui.result->show_rewards(std::move(note));
  Button& add = shown.adopt(UITheme::button(tr("account.create_account"), UITheme::BUTTON_SECONDARY, [this] {
    constexpr std::string_view ACCOUNT = "scenes/account_screen";
    // The way back is set before leaving, so that the account screen returns to the main menu and
    // not to a finished battle.
    ScreenNav::set_return(ACCOUNT, ScreenNav::MAIN_MENU);
    leave(std::string(ACCOUNT));
  }));
  add.name = "AddAccount";
  add.set_minimum({280, 56});
  add.fit(Fit::center, Fit::begin);
  _battle.ui.result->select_tab("rewards");
}

// The battle scene is the exception: going there asks for no menu music.
void GameOver::leave(const std::string& scene) {
  if (scene != NextMatch::SCENE) MusicAgent::ask("menu");  // other screens keep the music that is playing
  _battle.screen.go(scene);
}

// ----- How it comes in

void GameOver::ceremony(std::string_view result) {
  _battle.extras().result->dress(*_battle.ui.result, result);
  if (!Fx::tweens_on()) return;
  ResultOverlay& overlay = *_battle.ui.result;
  overlay.hold(HOLD);
  tween(overlay).from_to(FADE, alpha_of(overlay), 0.0f, 1.0f).curve(Curve::sine_out);
  if (Fx::is_reduced()) return;

  const auto grow = [&](Control& control, float from, double seconds, double delay) {
    // Set at once and not left to the tween: the title's tween starts after half a FADE, and until
    // then the title would stand at full size and then jump.
    control.display().scale = {from, from};
    tween(overlay).from_to(seconds, zoom_of(control), Vec2(from, from), Vec2(1, 1)).curve(Curve::back_out).delay(delay);
  };
  grow(*overlay.panel, 0.9f, FADE * 1.2, 0);
  // The title shrinks to its size from above, from further for a win, while the panel grows from
  // 0.9.
  grow(*overlay.title, result == "win" ? 1.35f : 1.15f, FADE * 1.6, FADE * 0.5);
  if (result != "loss") return;
  _battle.feedback().shake_board(12);
  ColorBox& flash = _battle.screen.add<ColorBox>(UITheme::ENEMY);
  flash.cover();
  // The flash covers the screen for 0.9 seconds and must not catch presses meant for the buttons.
  // One layer below the modal, it also leaves the result readable.
  flash.pointer = Pointer::ignore;
  flash.set_layer(BattleLayout::MODAL_Z - 1);
  tween(flash).from_to(0.9, alpha_of(flash), 0.4f, 0.0f).curve(Curve::quad_out).call([&flash] { flash.free_later(); });
}

// ----- The summary of both sides

void GameOver::capture_own_deck() {
  if (!_own_deck.empty() || !_battle.state() || !(_battle.online || _battle.vs_ai)) return;
  const PlayerState& me = _battle.me();
  if (!me.played.empty() || _battle.state()->turn > 1) return;
  for (const Cards* cards : {&me.deck, &me.hand})
    for (CardRef card : *cards)
      if (!card->empty()) _own_deck.push_back(card);
}

// The captured deck is used where there is one. Otherwise the cards are collected from deck, hand,
// graveyard and played cards, each name_id once, so three copies of a card appear as one.
Cards GameOver::_deck_for_summary(int seat) const {
  if (seat == _battle.local && (_battle.online || _battle.vs_ai) && !_own_deck.empty()) return _own_deck;
  const PlayerState& player = _battle.state()->players[seat];
  Cards distinct;
  const auto add = [&](CardRef card) {
    const bool known =
        std::any_of(distinct.begin(), distinct.end(), [&](CardRef other) { return other->name_id == card->name_id; });
    if (!card->empty() && !known) distinct.push_back(card);
  };
  for (const Cards* cards : {&player.deck, &player.hand, &player.graveyard})
    for (CardRef card : *cards) add(card);
  for (const Played& played : player.played) add(played.card);
  return distinct;
}

void GameOver::show_summary() {
  if (!_battle.state()) return;
  const bool hot_seat = !_battle.online && !_battle.vs_ai;
  std::vector<ResultPart::Side> sides;
  // The local seat comes first, and the other is 1 minus it.
  for (int seat : {_battle.local, 1 - _battle.local}) {
    const PlayerState& player = _battle.state()->players[seat];
    const bool own = seat == _battle.local;
    Cards played;
    for (const Played& entry : player.played) played.push_back(entry.card);
    // A rival's deck stays empty unless both people share the device, so the summary gives away
    // only what the rival played.
    const Cards deck = own || hot_seat ? _deck_for_summary(seat) : Cards();
    sides.push_back({hot_seat ? player.label() : tr(own ? "result.you" : "result.rival"),
                     _battle.log().stats.summary(seat, deck, played, !deck.empty())});
  }
  _battle.ui.result->show_summary(_battle.extras().result->summary(sides));
}

// ----- Leaving

void GameOver::confirm_leave(bool forfeit) {
  // A result counts once it was shown.
  if (_battle.busy() && _battle.session->is_decided()) return _battle.playback().hurry();
  // Nothing is left to lose once the match is over, so no question is asked.
  if (_battle.is_over()) return leave(std::string(ScreenNav::MAIN_MENU));
  // A forfeit is not taken while events are still playing; the request is dropped, not kept for
  // later.
  if (forfeit && _battle.busy()) return;
  // Closing the question also redraws the battle that was covered by it.
  const ResultOverlay::Choice stay = {tr("battle.keep_playing"), [this] {
                                        _battle.ui.result->hide();
                                        _battle.drawing().refresh();
                                      }};
  _battle.ui.setup_screen->lower_cards();
  if (forfeit)
    _battle.ui.result->open(tr("battle.forfeit_match"), tr("battle.rival_wins_match_ends"),
                            {tr("battle.forfeit"), [this] { _forfeit(); }}, stay);
  else
    _battle.ui.result->open(tr("battle.leave_match"), tr("battle.match_lost_you_return_main"),
                            {tr("battle.back_menu"), [this] { leave(std::string(ScreenNav::MAIN_MENU)); }}, stay);
  // The first choice of either question is the one that ends the match.
  _battle.ui.result->advise_against_first();
}

// An online forfeit is left to the online part, and no result is opened here. Locally the session
// returns the closing events, which are logged before show() because the summary is drawn from the
// log's statistics.
void GameOver::_forfeit() {
  _battle.ui.result->hide();
  if (_battle.online) return _battle.extras().online->forfeit();
  // Against the AI the person in seat 0 gives up, otherwise the local seat.
  _battle.log().log_all(_battle.session->forfeit(_battle.vs_ai ? 0 : _battle.local));
  _battle.flow().stop();
  show();
}

// One press undoes one thing, the most immediate first: a drag, the open essence view, a chosen
// essence, then the overlay. Only when none of these applies does it ask about leaving.
void GameOver::handle_back() {
  if (Stage::get().dragging()) {
    Stage::get().cancel_drag();
    return _battle.status().show_toast("");  // no refusal: the target under the pointer was not meant
  }
  EssencePart& essence = *_battle.extras().essence;
  if (essence.is_open()) return essence.close_view();
  if (essence.selected() != EssenceKind::none) return essence.cancel_selection();
  if (_battle.ui.result->is_open()) {
    _battle.ui.result->back();
    return;
  }
  // While the reconnect display is visible the press is swallowed, so no question opens beneath
  // it.
  if (_battle.ui.reconnect && _battle.ui.reconnect->visible()) return;
  confirm_leave();
}

}  // namespace qm
