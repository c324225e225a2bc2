// The online screen and an online match in their states, without a server.
#include "app/menu_page.h"
#include "app/pages.h"
#include "base/platform.h"
#include "core/battle/seat_view.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "net/played_match.h"
#include "net/protocol.h"
#include "net/remote_session.h"
#include "ui/battle/battle_view.h"
#include "ui/online/online_screen.h"

namespace qm {

namespace {

// The online screen of a release build, with the sample player signed in.
std::unique_ptr<Control> online_page(std::function<void(OnlineScreen&)> and_then = nullptr) {
  make_menu_page();  // signs in the sample player
  set_feature("release", true);
  MatchConfig::dev_anonymous = true;
  auto screen = std::make_unique<OnlineScreen>();
  screen->after(0.4, [page = screen.get(), and_then] {
    if (and_then) and_then(*page);
    page->account_line->set_text(tr("common.signed_as_s", "Wren"));
    page->account_button->set_text(tr("common.account"));
    page->account_action->show();
  });
  return screen;
}

// A running match against another player, made from a server's messages.
std::unique_ptr<Control> match_page(std::function<void(RemoteSession&)> and_then) {
  const auto match = PlayedMatch{.with_orders = false}.play();
  auto session = std::make_shared<RemoteSession>();
  const Json view = SeatView::view_for(*match->state, 0);
  session->take_text(Protocol::encode(Protocol::match_start(0, view)));
  Json go = Protocol::go(view, 90);
  go["phase"] = "planning";
  session->take_text(Protocol::encode(go));
  MatchConfig::skip_intro = true;
  NextMatch::set({.kind = NextMatch::Kind::online, .session = session});
  auto screen = std::make_unique<BattleView>();
  screen->after(0.5, [session, and_then] { and_then(*session); });
  return screen;
}

std::unique_ptr<Control> make_online_page() { return online_page(); }

std::unique_ptr<Control> make_online_search_page() {
  return online_page([](OnlineScreen& screen) {
    Economy::ranked = {{"rank", {{"tier", "gold"}, {"division", 2}}}};
    screen.show_search(Protocol::MODE_RANKED, 42);
  });
}

std::unique_ptr<Control> make_online_room_page() {
  return online_page([](OnlineScreen& screen) {
    screen.show_room_code("K7RMQ");
    screen.show_search(Protocol::MODE_CREATE, 18);
  });
}

std::unique_ptr<Control> make_online_reconnecting_page() {
  return match_page([](RemoteSession& session) { session.is_reconnecting = true; });
}

std::unique_ptr<Control> make_online_rival_away_page() {
  return match_page([](RemoteSession& session) {
    session.take_text(Protocol::encode(Protocol::rival_status(Protocol::RIVAL_DISCONNECTED, 42)));
  });
}

const AddPages ONLINE_PAGES{
    {"online", "the screen for matches against other players", make_online_page, 1.5},
    {"online-search", "while another player is looked for", make_online_search_page, 1.5},
    {"online-room", "while a friend is waited for", make_online_room_page, 1.5},
    {"online-reconnecting", "an online match whose connection was lost", make_online_reconnecting_page, 2},
    {"online-rival-away", "an online match whose rival has lost the connection", make_online_rival_away_page, 2},
};

}  // namespace
}  // namespace qm
