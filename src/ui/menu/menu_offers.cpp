/*
 * Takes the player through what the menu has to tell and ask when it opens: the last match, the
 * tutorial, the name, and consent to usage data. begin() awaits one step after the other, so that
 * the dialogs don't pile up. If the tutorial is offered, it stops there, and the handler of the
 * skip button goes on with the rest. For signed-in players, the badges and the watch for a new day
 * run beside this as tasks of their own.
 */
#include "ui/menu/menu_offers.h"

#include <utility>

#include "base/clock.h"
#include "core/i18n.h"
#include "core/player/daily_challenge.h"
#include "core/player/economy.h"
#include "net/remote_session.h"
#include "platform/auth_service.h"
#include "platform/telemetry.h"
#include "ui/choices/menu_badges.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_hooks.h"
#include "ui/menu/menu_hub.h"
#include "ui/menu/missed_match.h"
#include "ui/menu/tavern_modes.h"
#include "ui/toolkit/first_moment.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/modal.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

struct Answer {
  const char *name, *text;
  std::function<void()> chosen;
};

// A question that only its two buttons close.
class Offer : public Modal {
 public:
  Offer(const char* own_name, const char* title_text, const char* body_text, float width, Answer no, Answer yes)
      : Modal({.least = {TouchKit::scaled(width + PanelArt::USUAL_CONTENT.total().x) + 2 * MARGIN, 0},
               .margin = MARGIN,
               .gap = 16,
               .layer = 110,
               .dark = 0.7f,
               .beside = false,
               .cancel = Cancel::never}) {
    name = own_name;
    content->adopt(UITheme::title_label(tr(title_text), 36)).set_wrap(Wrap::words);
    Label& body = content->adopt(UITheme::text_label(tr(body_text), 20, UITheme::TEXT));
    body.set_wrap(Wrap::words);
    Row& row = add_buttons(12);
    row.set_align(Align::end);
    _add_answer(row, std::move(no), UITheme::BUTTON_GHOST);
    _yes = &_add_answer(row, std::move(yes), UITheme::BUTTON_PRIMARY);
    // Freed later and not at once, because a button's handler closes the view and then still calls
    // `chosen`, which that button owns.
    closed.connect([this] { free_later(); });
    _asked.begin();
  }

 protected:
  Control* first_focus() override { return _yes; }

 private:
  Button& _add_answer(Row& row, Answer answer, std::string_view variant) {
    Button& button = row.adopt(UITheme::button(tr(answer.text), variant, [this, chosen = std::move(answer.chosen)] {
      // For a first moment presses do nothing, so that one meant for the menu doesn't answer a
      // question that has just appeared.
      if (_asked.goes_on()) return;
      // Closes first, since the answer may open the next dialog.
      close_view();
      chosen();
    }));
    button.name = answer.name;
    button.set_minimum({170, 56});
    button.override_font_size("font_size", 19);
    return button;
  }
  static constexpr float MARGIN = 28;
  Button* _yes;
  FirstMoment _asked;
};

}  // namespace

MenuOffers::MenuOffers(MainMenu& menu) : _menu(menu) { name = "MenuOffers"; }

Task<> MenuOffers::begin() {
  MenuBadges::apply(_menu);
  if (Economy::signed_member()) {
    auto collection = Economy::refresh();
    co_await collection;
    start(_refresh_badges());
    start(_follow_day());
  }
  Task<> match = _tell_last_match();
  co_await match;
  Task<> tutorial = _offer_tutorial();
  co_await tutorial;
  // _offer_tutorial() returns when its dialog opens, not when it is answered, so a set `_tutorial`
  // means that the question is still on the screen.
  if (_tutorial) co_return;
  Task<> rest = _ask_the_rest();
  co_await rest;
}

Task<> MenuOffers::_ask_the_rest() {
  Task<> name = _offer_name();
  co_await name;
  _ask_for_usage();
}

// Runs beside the dialogs, so that these don't wait for two more answers of the server.
Task<> MenuOffers::_refresh_badges() {
  auto missions = Economy::refresh_missions();
  co_await missions;
  auto ranked = Economy::refresh_ranked();
  co_await ranked;
  MenuBadges::apply(_menu);
  MenuHub::refresh(_menu);
}

// A menu that stays open overnight opens anew, with the missions and the challenge of the new day. It waits while the
// player chooses a mode or types a room's code.
Task<> MenuOffers::_follow_day() {
  constexpr double LOOK = 10, LATER = 60;  // seconds; the server's clock may be a little behind
  // Looks at the day of a minute ago: 30 seconds after the change it is still the old day, and
  // after 60 the new one.
  const auto day = [] { return DailyChallenge::day_of(unix_time() - LATER); };
  const int64_t shown = day();
  const auto choosing = [this] { return _menu.modes_menu && _menu.modes_menu->visible(); };
  while (day() == shown || choosing() || FocusKit::open_modal() || ScreenNav::is_busy()) co_await seconds(LOOK);
  _menu.go(MainMenu::SCENE);
}

Task<> MenuOffers::_tell_last_match() {
  // The match is taken out of `last_match` only after this wait, so leaving the menu here loses
  // nothing.
  if (!get_list(Economy::last_match, "ranks").empty()) {
    auto ranked = Economy::refresh_ranked();
    co_await ranked;  // a player who leaves the menu meanwhile sees the message next time
  }
  // Taking it out means it is told once. It is also used up when the session already knows the end
  // and nothing is shown.
  const Json last = std::exchange(Economy::last_match, Json::object());
  if (last.empty() || RemoteSession::knows_end(get_text(last, "match"))) co_return;
  auto& told = _menu.add<MissedMatch>(last);
  // The handler holds a copy that finishes the same completion, so this task goes on when the
  // message is closed.
  const Completion<> read;
  told.closed.connect([read] { read.finish(); });
  told.open_view();
  co_await read;
}

Task<> MenuOffers::_offer_tutorial() {
  // A function, because it is asked again after the wait for the server, during which the answer
  // may change.
  const auto due = [] { return !tutorial_offered && MenuHooks::tutorial_due && MenuHooks::tutorial_due(); };
  if (!due()) co_return;
  if (Economy::signed_member() && !Economy::limited()) {
    auto collection = Economy::refresh();
    co_await collection;
  }
  if (!due() || Economy::tutorial_done()) co_return;
  // Set before the dialog opens and not tied to this menu, so a menu that is built anew doesn't
  // offer the tutorial a second time.
  tutorial_offered = true;
  auto& offer = _menu.add<Offer>("TutorialOffer", "tutorial.offer_title", "tutorial.offer_body", 520.0f,
                                 Answer{"SkipTutorial", "tutorial.offer_skip",
                                        [this] {
                                          MenuHooks::decline_tutorial();
                                          start(_ask_the_rest());
                                        }},
                                 Answer{"PlayTutorial", "tutorial.offer_play", [this] { _menu.start_tutorial(); }});
  _tutorial = offer;
  offer.open_view();
}

Task<> MenuOffers::_offer_name() {
  // `_name` is set while the prompt is open and keeps a second one from opening over it.
  if (!MenuHooks::name_prompt || _name || !Economy::signed_member()) co_return;
  if (!Economy::limited()) {
    auto collection = Economy::refresh();
    co_await collection;
  }
  if (Economy::name_confirmed()) co_return;
  // The profile is fetched before the prompt is made, and only if there is none yet.
  if (AuthService::profile.empty()) {
    auto profile = AuthService::refresh_profile();
    co_await profile;
  }
  Completion<> confirmed;
  _name = _menu.adopt(MenuHooks::name_prompt([confirmed]() mutable { confirmed.finish(); }));
  co_await confirmed;
  // Cleared before the signal, so that its listeners find no prompt open.
  _name = {};
  name_changed.emit();
}

void MenuOffers::_ask_for_usage() {
  if (_usage || !Telemetry::consent_prompt_due()) return;
  // Both answers are stored, a refusal too. The dialog can't be cancelled, so it closes with one
  // of the two.
  const auto answer = [](bool yes) { return [yes] { Telemetry::set_usage(yes); }; };
  auto& question = _menu.add<Offer>("TelemetryConsent", "telemetry.consent_title", "telemetry.consent_body", 560.0f,
                                    Answer{"DeclineTelemetry", "telemetry.consent_decline", answer(false)},
                                    Answer{"AcceptTelemetry", "telemetry.consent_accept", answer(true)});
  _usage = question;
  question.open_view();
}

}  // namespace qm
