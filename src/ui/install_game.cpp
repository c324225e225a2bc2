/*
 * Connects rooms that meet only through hooks: it adds the screens to the navigation, then fills
 * the hooks through which the menu, the battle view, the deck editor's model and the navigation
 * call out. The menu starts an online match in two steps: a hook leaves the request in the static
 * `OnlineScreen::pending_start`, and the online screen has it from there. Nothing runs here beyond
 * this wiring; the lambdas do their work when the rooms call them.
 */
#include "ui/install_game.h"

#include "core/player/deck_editor_model.h"
#include "core/player/economy.h"
#include "net/protocol.h"
#include "net/remote_session.h"
#include "net/tutorial_match.h"
#include "platform/telemetry.h"
#include "ui/account/account_hooks.h"
#include "ui/account/account_screen.h"
#include "ui/account/auth_gate.h"
#include "ui/battle/battle_view.h"
#include "ui/coach/tutorial_director.h"
#include "ui/collection/collection_screen.h"
#include "ui/decks/deck_editor.h"
#include "ui/detail/collection_parts.h"
#include "ui/detail/glossary_screen.h"
#include "ui/extras/extras.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_hooks.h"
#include "ui/online/online_screen.h"
#include "ui/packs/shop_screen.h"
#include "ui/progress/conquest_path_screen.h"
#include "ui/progress/daily_challenge_screen.h"
#include "ui/progress/expedition_screen.h"
#include "ui/progress/missions_screen.h"
#include "ui/progress/profile_screen.h"
#include "ui/progress/ranked_screen.h"

namespace qm {

namespace {

void add_screens() {
  ScreenNav::add_screen<AuthGate>();
  ScreenNav::add_screen<AccountScreen>();
  ScreenNav::add_screen<MainMenu>();
  ScreenNav::add_screen<BattleView>();
  ScreenNav::add_screen<OnlineScreen>();
  ScreenNav::add_screen<DeckEditor>();
  ScreenNav::add_screen<CollectionScreen>();
  ScreenNav::add_screen<GlossaryScreen>();
  ScreenNav::add_screen<ShopScreen>();
  ScreenNav::add_screen<ProfileScreen>();
  ScreenNav::add_screen<MissionsScreen>();
  ScreenNav::add_screen<RankedScreen>();
  ScreenNav::add_screen<ExpeditionScreen>();
  ScreenNav::add_screen<DailyChallengeScreen>();
  ScreenNav::add_screen<ConquestPathScreen>();
}

// The menu's: what it asks of matches
void answer_menu() {
  MenuHooks::prepare_online = [](const std::string& mode, const std::string& code) {
    OnlineScreen::pending_start = {mode, code};
  };
  // Answers whether there is a match to go back to. On false `pending_start` keeps what it held;
  // on true it asks for a quick match with an empty code, and its third value, which
  // `prepare_online` leaves at the default, marks the return.
  MenuHooks::prepare_return = [] {
    if (!RemoteSession::left_a_match()) return false;
    OnlineScreen::pending_start = {std::string(Protocol::MODE_QUICK), "", true};
    return true;
  };
  MenuHooks::prepare_tutorial = TutorialMatch::prepare_local;
  MenuHooks::begin_tour = TutorialDirector::begin_post;
  // The tests run from left to right and stop at the first that fails: at level 2 the director is
  // not asked at all.
  MenuHooks::tutorial_due = [] {
    return Economy::level() <= 1 && TutorialDirector::offer_allowed() &&  // who has a level is not new on a new device
           TutorialDirector::should_offer(Economy::tutorial_done(), TutorialDirector::saved_state());
  };
  MenuHooks::decline_tutorial = [] { TutorialDirector::save_state(TutorialDirector::SKIPPED); };
}

}  // namespace

void install_game() {
  add_screens();
  answer_menu();
  install_account_hooks();
  install_collection_parts();
  BattleView::fill_extras = fill_extras;
  ScreenNav::on_view = Telemetry::screen_view;
  // Reports the number of cards and the dominant faction, not the deck itself.
  DeckEditorModel::on_used = [](const Cards& deck) {
    Telemetry::track("funnel", "deck_saved", {{"cards", deck.size()}, {"faction", Telemetry::dominant_faction(deck)}});
  };
}

}  // namespace qm
