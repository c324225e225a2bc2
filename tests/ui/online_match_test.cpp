// Two players on their own screens, brought together by the real server.
#include "base/config_file.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "core/player/progression_data.h"
#include "net/remote_session.h"
#include "scene/clipboard.h"
#include "server/account_service.h"
#include "server/game_server.h"
#include "server/rivals.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/game_over.h"
#include "ui/battle/player_actions.h"
#include "ui/battle/result_overlay.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/slot_view.h"
#include "ui/coach/tutorial_director.h"
#include "ui/detail/ranked_ui.h"
#include "ui/game.h"
#include "ui/hud/setup_screen.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/missed_match.h"
#include "ui/online/online_screen.h"
#include "ui/online/room_code.h"
#include "ui/toolkit/focus_kit.h"

namespace qm {
namespace {

// What the test does to a connection from outside.
struct Wire : RemoteSession {
  // Naming the members through Wire gives access to protected ones, yet the pointers also work on
  // a session that is no Wire. With an empty socket and an address that isn't the server's,
  // attempts to connect again fail until mend() is called.
  static void cut(RemoteSession& session) {
    session.*(&Wire::_socket) = WebSocket();
    session.*(&Wire::_url) = "ws://127.0.0.1:1";
  }
  static void mend(RemoteSession& session, const std::string& url) { session.*(&Wire::_url) = url; }
};

// One side of a match. The stage owns the screens, these are plain pointers: waiting is cleared
// when its screen leaves, and a test that frees match must set it to null, or run() would go on
// playing on a freed view.
struct Player {
  OnlineScreen* waiting = nullptr;
  BattleView* match = nullptr;
  std::string left_to;  // the scene to which it went otherwise
  int ordered = 0;      // the turn in which it has given an order
  Battle& table() const { return match->battle(); }
  RemoteSession& session() const { return static_cast<RemoteSession&>(*table().session); }
  bool over() const { return match && table().game_over().was_shown(); }
};

class OnlineMatchTest : public GameTest {
 protected:
  // Port 0 leaves the choice of a free port to the system, so the address is known only after
  // open(). It has to be in MatchConfig before the first screen connects.
  OnlineMatchTest() : GameTest(true) {
    MatchConfig::dev_anonymous = true;
    const int port = server.open(0);
    url = "ws://127.0.0.1:" + std::to_string(port);
    MatchConfig::server_url = url;
  }
  // The views go while the server still exists, and free_later() needs one more frame to take
  // effect. The static pending_start would otherwise begin something in the next test.
  ~OnlineMatchTest() override {
    for (Player& player : players)
      if (player.match) player.match->free_later();
    stage.frame();
    OnlineScreen::pending_start.reset();
  }

  // Each player has a guest's name of its own.
  Player& arrive(int number, std::optional<OnlineScreen::Start> wanted = std::nullopt, const std::string& guest = "") {
    // Both players share one user folder, so the file holds the guest who came last. An empty text
    // makes a new guest. A test that needs the token of player 0 has to read it before player 1
    // arrives.
    write_user_file(RemoteSession::GUEST_FILE, guest);
    OnlineScreen::pending_start = wanted;
    Player& player = players[number];
    player.waiting = &stage.root().add<OnlineScreen>();
    // Both players live on one stage, so no scene is really changed: the screen is freed, but
    // later, as the call comes out of it, and a battle view is added or the scene's name is noted.
    player.waiting->scene_changer = [this, &player](std::string_view scene) {
      player.waiting->free_later();
      player.waiting = nullptr;
      if (scene == NextMatch::SCENE)
        player.match = &stage.root().add<BattleView>();
      else
        player.left_to = scene;
    };
    // The result is not checked: whoever is signed out has neither the button nor a session, and
    // then the two seconds simply run out.
    run([&] { return player.waiting->quick_button->shown() || player.waiting->session(); }, 2);
    return player;
  }

  template <class Until>
  bool run(Until until, double most_seconds, double frame = 0.05) {
    // The seconds are those of the test's clocks: 5 seconds at 0.05 are about 100 passes. The
    // condition is asked before each pass and once more at the end. It may also act, as in
    // go_on(), and one that is never true lets the full time go by.
    for (double passed = 0; passed < most_seconds; passed += frame) {
      if (until()) return true;
      run_server(frame);
      stage.frame(frame);
      for (Player& player : players)
        if (player.match && plays) _play(player);
    }
    return until();
  }
  // Also called alone, to let the server's time pass while no screen gets a frame. Both clocks are
  // set from the same sum, but only the calendar adds skipped, so a token can grow old without a
  // turn running out.
  void run_server(double seconds) {
    for (int i = 0; i < 3; ++i) server.step(0);
    _now += seconds;
    set_steady_ms(static_cast<int64_t>(_now * 1000));
    set_unix_time(START + _now + skipped);
  }
  // Both see two more turns, or the end.
  bool turns_pass() {
    const int turn = players[0].table().state()->turn;
    // Counted from player 0's turn: at turn 4 both have to reach turn 6. The end counts as well,
    // since no further turn comes after it.
    const auto went_on = [&](const Player& player) { return player.over() || player.table().state()->turn > turn + 1; };
    return run([&] { return went_on(players[0]) && went_on(players[1]); }, 400, 0.2);
  }
  bool both_play() {
    return run(
        [&] {
          return players[0].match && players[1].match && players[0].table().state() && players[1].table().state();
        },
        5);
  }

  GameServer server{{.anonymous = true}};
  std::string url;
  Player players[2];
  bool plays = true;   // both, by themselves
  double skipped = 0;  // seconds that only the calendar's clock has skipped

 private:
  void _play(Player& player) {
    Battle& table = player.table();
    if (!table.state() || table.busy() || player.over()) return;
    if (table.ui.setup_screen->visible()) return table.ui.setup_screen->button->press();
    if (!table.may_act()) return;
    const int turn = table.state()->turn;
    const std::vector<Wish> allowed = wishes(*table.session, table.local, _rng);
    // In turn 5 the first call finds 4 in ordered, stores 5 and gives one order; the next call
    // finds 5 and locks the turn. With nothing allowed it locks at once, so a poor hand can't hold
    // up the match.
    if (std::exchange(player.ordered, turn) == turn || allowed.empty()) return table.flow().lock_pressed();
    const Wish& wish = allowed[0];
    table.actions().try_program(wish.hand_index, wish.slot, wish.side == table.local);
  }
  Rng _rng{11};
  double _now = 0;
};

TEST_F(OnlineMatchTest, TwoWhoSearchPlayToTheResult) {
  arrive(0).waiting->quick_button->press();
  ASSERT_TRUE(run([&] { return players[0].waiting->session() && players[0].waiting->session()->queued; }, 5));
  EXPECT_FALSE(players[0].waiting->play_group->visible());
  const std::string guest = RemoteSession::guest_token();
  arrive(1, OnlineScreen::Start{"quick", ""});  // as the menu asks for it: without a press
  ASSERT_TRUE(both_play());
  // The server's own state: it is over while player 0 still watches the last turn. Just this gap
  // is wanted for confirm_leave(), which must not open the result then.
  const BattleState& there = server.match_of(guest)->state;
  const Battle& table = players[0].table();
  ASSERT_TRUE(run([&] { return there.is_over() && table.playback().is_playing(); }, 6000, 0.25));
  table.game_over().confirm_leave();
  EXPECT_FALSE(table.ui.result->is_open()) << "in the last turn nothing is left to lose";
  ASSERT_TRUE(run([&] { return players[0].over() && players[1].over(); }, 100, 0.25));
  EXPECT_EQ(players[0].table().state()->winner, players[1].table().state()->winner);
  EXPECT_TRUE(run([] { return !RemoteSession::left_a_match(); }, 1)) << "whoever closes the game now";
  for (const Player& player : players) {
    EXPECT_TRUE(player.table().ui.result->is_open());
    EXPECT_TRUE(player.session().errors.empty());
    EXPECT_GT(player.table().state()->turn, 3);
    EXPECT_TRUE(starts_with(player.table().ui.result->body->text(), "The match ended")) << "nobody gave up";
    const bool won = player.table().state()->winner == player.table().local;
    EXPECT_EQ(player.table().ui.result->find("AddAccount") != nullptr, won) << "a guest's way to what others earn";
  }
}

TEST_F(OnlineMatchTest, WhoWinsTheTutorialIsLedOnToTheShop) {
  plays = false;
  Player& newcomer = arrive(0, OnlineScreen::Start{"tutorial", ""});
  ASSERT_TRUE(run([&] { return newcomer.match && newcomer.table().state(); }, 5));
  Economy::signed_member_answer = [] { return true; };
  auto* coach = newcomer.match->find_as<TutorialDirector>("Tutorial");
  ASSERT_TRUE(coach);
  const auto places_something = [](Battle& table) {
    for (int card = 0; card < static_cast<int>(table.me().hand.size()); ++card)
      for (int slot = 0; slot < table.slot_count(); ++slot)
        if (table.actions().can_drop_on_slot(slot, HandCardDrag{card}))
          return table.actions().drop_on_slot(slot, HandCardDrag{card}), true;
    return false;
  };
  // A condition that also plays: each pass moves the coach on and then takes one step, the opening
  // hand, a card or the lock. The turn is locked only when no card fits any slot.
  const auto follows_the_coach = [&] {
    Battle& table = newcomer.table();
    coach->notify(TutorialScript::NEXT);
    if (table.ui.setup_screen->visible())
      table.ui.setup_screen->button->press();
    else if (!newcomer.over() && table.may_act() && !places_something(table))
      table.flow().lock_pressed();
    return newcomer.over();
  };
  ASSERT_TRUE(run(follows_the_coach, 2000, 0.2));
  EXPECT_EQ(newcomer.table().state()->winner, newcomer.table().local);
  const std::string& told = newcomer.table().log().text;
  EXPECT_TRUE(told.find(tr("battle.rival")) != std::string::npos) << told;
  EXPECT_EQ(told.find(tr("battle.ai")), std::string::npos) << "the screen names the computer otherwise";
  EXPECT_FALSE(coach->is_running());
  EXPECT_EQ(TutorialDirector::saved_state(), "done");
  newcomer.match->scene_changer = [&](std::string_view scene) { newcomer.left_to = scene; };
  stage.run_for(1);  // the result wants to be seen first
  newcomer.table().ui.result->primary->press();
  EXPECT_EQ(newcomer.left_to, "scenes/shop_screen");
  EXPECT_EQ(std::exchange(TutorialDirector::post_index, -1), 0);
}

TEST_F(OnlineMatchTest, AFriendJoinsWithTheCodeAsItWasWritten) {
  // The saved board is shared by both players, so it changes between the two: the room is made
  // with "duo", the guest comes with "classic", and the layouts at the end tell whose choice
  // counted.
  MatchConfig::save_board("duo");
  OnlineScreen& host = *arrive(0).waiting;
  host.create_button->press();
  ASSERT_TRUE(run([&] { return host.room_code->shown(); }, 5));
  const std::string code = host.room_code->code();
  host.copy_button->press();
  EXPECT_EQ(clipboard_text(), code);

  MatchConfig::save_board("classic");
  OnlineScreen& guest = *arrive(1).waiting;
  // A digit in place of the first letter is turned down by the screen itself: the message is there
  // right after the press, before the server has had a step.
  guest.code_field->set_text("1" + code.substr(1));
  guest.join_button->press();
  EXPECT_EQ(guest.status_label->text(), tr("online.enter_room_code"));
  // Well formed, but surely not the host's code: one that starts with A is met with B's, all
  // others with A's. This time the server has to answer.
  guest.code_field->set_text(code[0] == 'A' ? "BBBBB" : "AAAAA");
  guest.join_button->press();
  ASSERT_TRUE(run([&] { return guest.status_label->text() == tr("server.room_code_does_not_exist"); }, 5));
  EXPECT_EQ(focused(), "CodeField");
  guest.code_field->set_text(lower(code.substr(0, 2)) + " - " + code.substr(2));
  guest.join_button->press();
  ASSERT_TRUE(both_play());
  for (const Player& player : players) EXPECT_EQ(player.table().layout->id, "duo");  // the host's
}

TEST_F(OnlineMatchTest, ALostConnectionIsAPause) {
  stage.set_pixels({1080, 1920});  // both hold phones
  arrive(0, OnlineScreen::Start{"quick", ""});
  arrive(1, OnlineScreen::Start{"quick", ""});
  ASSERT_TRUE(both_play());
  for (const bool in_playback : {false, true}) {
    SCOPED_TRACE(in_playback);
    ASSERT_TRUE(run([&] { return players[0].table().busy() == in_playback; }, 100));
    Wire::cut(players[0].session());
    run([] { return false; }, 3);
    EXPECT_TRUE(players[0].table().ui.reconnect->visible());
    EXPECT_TRUE(players[1].table().ui.rival_label->visible());
    Wire::mend(players[0].session(), url);
    ASSERT_TRUE(run([&] { return !players[0].session().is_reconnecting; }, 10));
    EXPECT_TRUE(turns_pass());
    EXPECT_FALSE(players[0].table().ui.reconnect->visible() || players[1].table().ui.rival_label->visible());
    EXPECT_NE(players[1].table().ui.toast->text(), tr("battle.rival_back")) << "a turn later it is no news";
  }
}

TEST_F(OnlineMatchTest, AnOpeningHandThatGotLostIsChosenAgain) {
  arrive(0, OnlineScreen::Start{"quick", ""});
  arrive(1, OnlineScreen::Start{"quick", ""});
  // Switched off before both_play(), or run() would press the button of the opening hand itself as
  // soon as the state is there.
  plays = false;
  ASSERT_TRUE(both_play());
  SetupScreen& choice = *players[0].table().ui.setup_screen;
  Wire::cut(players[0].session());
  // The choice hides at once, but with the socket gone it can't reach the server. After the return
  // the server still waits for it, so the screen has to ask again.
  choice.button->press();
  EXPECT_FALSE(choice.visible());
  Wire::mend(players[0].session(), url);
  EXPECT_TRUE(run([&] { return choice.visible(); }, 10));
  plays = true;
  EXPECT_TRUE(turns_pass());
}

// The server may refuse an order that the screen allowed: the hand must go on working. And the clock of the turn runs
// on behind a dialog.
TEST_F(OnlineMatchTest, ARefusalAndAQuestionStopNothing) {
  arrive(0, OnlineScreen::Start{"quick", ""});
  arrive(1, OnlineScreen::Start{"quick", ""});
  plays = false;
  ASSERT_TRUE(both_play());
  Battle& table = players[0].table();
  table.ui.setup_screen->button->press();
  run([] { return false; }, 0.5);
  EXPECT_NE(table.ui.phase_label->text().find(tr("battle.waiting_rival_s_mulligan")), std::string::npos);
  players[1].table().ui.setup_screen->button->press();
  ASSERT_TRUE(run([&] { return table.may_act(); }, 10));
  PlayerState& me = table.state()->players[table.local];  // whatever was drawn, there is something to play
  me.mana = 30;
  me.hand[0] = CardDB::card_named("Field Medic");
  table.drawing().refresh();
  ASSERT_FALSE(table.status().lock_ready);
  // From here to the toast no server step runs, only frames. So the lock is seen before there is
  // an answer, and the refusal given to take_text() is the first one to arrive, in the form the
  // protocol gives it.
  table.session->lock_in(table.local);
  stage.frame();
  EXPECT_TRUE(table.status().lock_ready);
  EXPECT_TRUE(table.ui.lock_button->disabled());
  EXPECT_EQ(table.ui.lock_button->text(), tr("battle.waiting_opponent"));
  players[0].session().take_text(Protocol::encode(Protocol::error("phase", "net.action_not_available_right_now")));
  stage.frame();
  EXPECT_FALSE(table.status().lock_ready || table.ui.lock_button->disabled());
  EXPECT_EQ(table.ui.toast->text(), tr("net.action_not_available_right_now"));

  table.game_over().confirm_leave();
  const double left = table.flow().time_left;
  run([] { return false; }, 2);
  EXPECT_NEAR(table.flow().time_left, left - 2, 0.2);
}

// The server's answers take their time, the player doesn't.
TEST_F(OnlineMatchTest, OrdersShowAtOnceAndThoseThatComeTooLateAreNamed) {
  const CardRef medic = CardDB::card_named("Field Medic");
  plays = false;
  arrive(0, OnlineScreen::Start{"quick", ""});
  const std::string guest = RemoteSession::guest_token();
  arrive(1, OnlineScreen::Start{"quick", ""});
  ASSERT_TRUE(both_play());
  Battle& table = players[0].table();
  // The server's own hand and mana are set before the opening hands are confirmed, so the screen
  // gets them from the server.
  PlayerState& there = server.match_of(guest)->state.players[table.local];
  const CardRef saint = CardDB::card_named("Saint of the Long Watch");
  there.hand = {medic, medic, medic, saint, CardDB::card_named("Admiral of the Black Flag")};
  there.mana = 30;
  for (const Player& player : players) player.table().ui.setup_screen->button->press();
  ASSERT_TRUE(run([&] { return table.may_act() && players[1].table().may_act(); }, 10));
  for (const int slot : {0, 1, 2}) table.actions().drop_on_slot(slot, HandCardDrag{0});
  table.actions().cancel_order(1);
  for (const int slot : {0, 1, 2})
    EXPECT_EQ(table.slot_view(table.local, slot)->shown_placed(), slot == 1 ? no_card() : medic) << slot;
  // No server step has run since the drops, so the server knows of no order, while the screen
  // already shows them.
  EXPECT_TRUE(there.orders.empty());
  EXPECT_TRUE(run([&] { return there.orders.size() == 2; }, 2));

  run([&] { return table.flow().time_left < 1; }, 100);
  // Two seconds pass for the server alone. Its turn ends, while the screen, without a frame, still
  // counts less than one second left and accepts what follows.
  for (int i = 0; i < 20; ++i) run_server(0.1);
  table.actions().drop_on_slot(3, HandCardDrag{0});
  // Two orders sent before and three late ones from the hand make five; moving the medic from slot
  // 2 to slot 1 adds none. The message names the saint and counts the other two late cards as +2,
  // while the move is undone, so slot 1 is empty again.
  table.actions().drop_on_slot(1, OrderDrag{2});
  for (const int slot : {3, 4}) table.actions().drop_on_slot(slot, HandCardDrag{0});
  EXPECT_EQ(table.me().orders.size(), 5u);
  const std::string told = tr("battle.too_late_for_s", I18n::card_name(saint->name) + " +2");
  stage.frame();
  EXPECT_EQ(table.slot_view(table.local, 1)->shown_placed(), no_card());
  ASSERT_TRUE(run([&] { return table.flow().phase() == Battle::Phase::watching; }, 10));
  stage.frame();
  EXPECT_EQ(table.ui.toast->text(), told) << "while the rival is waited for";
  ASSERT_TRUE(run([&] { return table.playback().is_playing(); }, 10));
  EXPECT_EQ(table.ui.toast->text(), told) << "there is time to read it";
  ASSERT_TRUE(run(
      [&] {
        EXPECT_NE(table.ui.toast->text(), tr("net.action_not_available_right_now"));
        return table.may_act();
      },
      100));
  EXPECT_EQ(table.ui.toast->text(), "") << "a new turn";
  // Nobody plays here, so the turns have to end by their clocks within the 400 seconds of
  // turns_pass().
  EXPECT_TRUE(turns_pass());
}

// Closing the window is not giving up: the match waits for the game to start again.
TEST_F(OnlineMatchTest, AClosedWindowIsAPauseToo) {
  arrive(0, OnlineScreen::Start{"quick", ""});
  const std::string guest = read_user_file(RemoteSession::GUEST_FILE);
  arrive(1, OnlineScreen::Start{"quick", ""});
  ASSERT_TRUE(both_play());
  ASSERT_TRUE(turns_pass());
  stage.on_close_request.emit();  // both windows live on this stage
  for (Player& player : players) std::exchange(player.match, nullptr)->free_later();
  run([] { return false; }, 5);
  arrive(0);
  // Written after arrive(), which has emptied the file: the screen takes the guest's token only
  // when it connects. A turn above 1 then shows that the press led back to the old match.
  write_user_file(RemoteSession::GUEST_FILE, guest);
  players[0].waiting->quick_button->press();  // whatever is asked for
  ASSERT_TRUE(run([&] { return players[0].match && players[0].table().state(); }, 5));
  EXPECT_GT(players[0].table().state()->turn, 1);
  EXPECT_FALSE(players[0].over());

  // A restarted game returns to its match by itself. When that match is over, it opens the menu instead of finding a
  // new rival.
  stage.on_close_request.emit();
  std::exchange(players[0].match, nullptr)->free_later();
  run([] { return false; }, 1);
  EXPECT_TRUE(RemoteSession::left_a_match());
  const auto player = std::exchange(Economy::account_id_answer, [] { return std::string("another"); });
  EXPECT_FALSE(RemoteSession::left_a_match()) << "who signs in after the player has no match to return to";
  Economy::account_id_answer = player;
  // Neither a start nor a press is given: the flag alone has to lead the screen back to the match.
  OnlineScreen::begins_run = true;
  arrive(0, std::nullopt, guest);
  EXPECT_TRUE(run([&] { return players[0].match && players[0].table().state(); }, 5));
  // Once with the token of the guest who is playing, once as a new guest. Both end in the menu,
  // and the mark of an unfinished match shows only for the guest whose match it is.
  for (const std::string& of : {guest, std::string()}) {  // nor does a second window take the match from the first
    players[1].left_to.clear();
    arrive(1, OnlineScreen::Start{"quick", "", true}, of);
    EXPECT_TRUE(run([&] { return players[1].left_to == ScreenNav::MAIN_MENU; }, 5));
    EXPECT_EQ(RemoteSession::left_a_match(), of == guest);
    EXPECT_FALSE(players[0].session().is_closed());
  }
}

TEST_F(OnlineMatchTest, AWaitCanBeCancelledAlsoWithoutAnAnswer) {
  OnlineScreen& screen = *arrive(0).waiting;
  for (const bool answered : {true, false}) {
    screen.quick_button->press();
    ASSERT_TRUE(run([&] { return screen.session() && screen.session()->queued; }, 5));
    screen.cancel_button->press();
    EXPECT_TRUE(screen.cancel_button->disabled());
    // Without an answer, 45 frames of 50 ms make 2.25 seconds, after which the screen has to give
    // up the session by itself. _now doesn't follow this clock, so a later run() would set it
    // back; this case therefore comes last.
    if (answered)
      EXPECT_TRUE(run([&] { return !screen.session(); }, 1));
    else
      for (int i = 0; i < 45; ++i) set_steady_ms(steady_ms() + 50), stage.frame(0.05);  // the server stands still
    EXPECT_EQ(screen.session(), nullptr);
    EXPECT_TRUE(screen.play_group->visible());
    EXPECT_EQ(screen.status_label->text(), "");
  }
}

// Ann at her screen, bob anywhere, both with accounts.
class RankedOnlineTest : public OnlineMatchTest {
 protected:
  // The base has allowed players without an account; here they need one. The accounts are written
  // to the file first, and only then does the service open it.
  RankedOnlineTest() {
    MatchConfig::dev_anonymous = false;
    link.base_url = "http" + url.substr(2);
    set_build_setting(MatchConfig::AUTH_URL_SETTING, link.base_url);
    const std::string file = user_path("server.db");
    add_members(file);
    EXPECT_EQ(service.open(file), "");
    server.use_accounts(&service, &link);
    server.use_pages(&service);
  }
  // A function of its own because ASSERT_ checks need one that returns void, which a constructor
  // can't offer. The store is local, so it is gone before the service opens the file.
  static void add_members(const std::string& file) {
    AccountStore store;
    ASSERT_EQ(store.open(file), "");
    for (const std::string name : {"ann", "bob"}) {
      GamePlayer player = GameService().new_member();
      player.level = 5;
      player.ranked.rating = player.ranked.best = 190;
      for (const std::string& item : ProgressionData::published_items()) player.items[item].copies = 4;
      const std::string id = store.add_account(name);
      store.add_login({"", id, "stub", name, "", ""});
      store.save(id, player);
      store.sign_in({name, id, "Linux", 0, false}, name);
      store.renew(name, "token of " + name, int64_t{1} << 40, 0);
      if (name == "ann")
        AuthService::client()->store.open_session({{"accountId", id}, {"refreshToken", name}, {"accessToken", "old"}});
    }
    ASSERT_TRUE(store.commit());
  }
  void bob_searches() {
    bob.emplace();
    ASSERT_TRUE(bob->connect_to_server(url, RemoteSession::own_hello("token of bob", "ranked")));
    bob->auto_play = true;
  }
  // Bob has no screen, so his messages must be fetched here. He exchanges no card and locks each
  // turn without an order, so he doesn't hold up the match.
  void bob_plays() {
    bob->poll();
    bob->drain();
    if (bob->phase == "mulligan") bob->mulligan(bob->seat, {});
    if (bob->state && bob->can_program(bob->seat)) bob->lock_in(bob->seat);
  }
  template <class Until>
  bool go_on(Until until, double most_seconds = 20) {
    // run() knows nothing of bob, so he moves within the condition, before it is asked.
    // bob_searches() has to come first, as bob is empty until then.
    return run([&] { return bob_plays(), until(); }, most_seconds);
  }

  static constexpr const char* SECRET = "a secret of at least thirty-two letters";
  ProgressionLink link{"", SECRET};
  AccountService service{{SECRET, true, PasswordKeeper::LEAST_MEMORY, true}};
  std::optional<RemoteSession> bob;
};

// Even if the match outlasts the token that began it.
TEST_F(RankedOnlineTest, AMatchMovesThePointsThatItsResultShows) {
  arrive(0, OnlineScreen::Start{"ranked", ""});
  Player& ann = players[0];
  ASSERT_TRUE(run([&] { return ann.waiting->find("Emblem") && !Economy::collection().empty(); }, 10));
  EXPECT_EQ(ann.waiting->find_as<RankEmblem>("Emblem")->division, 3);
  bob_searches();
  ASSERT_TRUE(go_on([&] { return ann.match && ann.session().phase == "planning"; }));

  // The calendar jumps a minute past the life of the access token, while the turn's clock stays.
  // The connection is then cut and mended at once, so ann has to come back although her token has
  // run out.
  skipped = AccountService::ACCESS_SECONDS + 60;
  Wire::cut(ann.session());
  Wire::mend(ann.session(), url);
  // Two waits, because right after the cut the session hasn't noticed it yet: the second condition
  // alone would be true at once.
  ASSERT_TRUE(go_on([&] { return ann.session().is_reconnecting; }));
  ASSERT_TRUE(go_on([&] { return !ann.session().is_reconnecting; }));
  EXPECT_TRUE(ann.session().errors.empty());
  ASSERT_TRUE(go_on([&] { return ann.table().state()->turn >= 3; }, 300));

  stage.on_close_request.emit();
  std::exchange(ann.match, nullptr)->free_later();
  run([] { return false; }, 1);
  Economy::ranked = Json::object();  // a new run of the program
  arrive(0, OnlineScreen::Start{"quick", "", true});
  ASSERT_TRUE(go_on([&] { return ann.match && ann.table().state(); }));

  const int gold = Economy::gold();
  bob->forfeit(0);
  ASSERT_TRUE(go_on([&] { return ann.over(); }));
  EXPECT_TRUE(starts_with(ann.table().ui.result->body->text(), tr("battle.rival_gave_up")));
  ASSERT_TRUE(go_on([&] { return ann.match->find("Delta") && !ann.match->find("Note"); })) << "rewards and rank";
  EXPECT_EQ(ann.match->find_as<Panel>("Delta")->all<Label>().front()->text(), "+25");
  EXPECT_GT(Economy::gold(), gold);
  ann.match->start([]() -> Task<> { co_await Economy::refresh_leaderboard(); });
  ASSERT_TRUE(go_on([] { return !Economy::leaderboard.empty(); }));
  const Json& ladder = get_list(Economy::leaderboard, "players");
  ASSERT_EQ(ladder.size(), 2u);
  EXPECT_EQ(get_text(ladder[0], "name"), "ann");
  EXPECT_EQ(ladder[0]["rank"], Economy::ranked["rank"]);
  EXPECT_EQ(get_int(ladder[1], "losses"), 1);
}

TEST_F(RankedOnlineTest, TheMenuTellsOnceHowAMatchEndedWithoutThePlayer) {
  // Starts like a program that was closed during a match: with the third field of Start set and no
  // match to return to, the screen goes to the menu. There the note gets 3 seconds to appear, and
  // the caller checks the result for null.
  const auto start_again = [&]() -> MissedMatch* {
    players[0].left_to.clear();
    arrive(0, OnlineScreen::Start{"quick", "", true});
    EXPECT_TRUE(run([&] { return players[0].left_to == ScreenNav::MAIN_MENU; }, 5));
    ScreenNav::show(std::make_unique<MainMenu>());
    run([] { return ScreenNav::current()->find("MissedMatch") != nullptr; }, 3);
    return ScreenNav::current()->find_as<MissedMatch>("MissedMatch");
  };
  struct Case {
    bool rival_leaves;
    const char *story, *points;
  };
  // In the first case bob gives up and ann wins 25 points. In the second nobody does, so the match
  // ends when her time to return has run out, and costs her 20.
  for (const Case& one : {Case{true, "battle.rival_gave_up", "+25"}, Case{false, "menu.missed_match_lost", "-20"}}) {
    SCOPED_TRACE(one.story);
    arrive(0, OnlineScreen::Start{"ranked", ""});
    bob_searches();
    ASSERT_TRUE(go_on([&] { return players[0].match && players[0].table().state(); }));
    ASSERT_TRUE(go_on([&] { return players[0].table().state()->turn >= 3; }, 300));
    stage.on_close_request.emit();
    std::exchange(players[0].match, nullptr)->free_later();
    if (one.rival_leaves) bob->forfeit(0);
    ASSERT_TRUE(go_on([&] { return bob->ended; }, HostedMatch::RETURN_SECONDS + 5));
    write_setting(Settings::path(), "online", "known_end", false);  // bob's, who shares ann's folder here
    const MissedMatch* told = start_again();
    ASSERT_TRUE(told);
    const std::string& story = told->find_as<Label>("Story")->text();
    EXPECT_TRUE(story.find(tr(one.story)) != std::string::npos) << story;
    EXPECT_EQ(told->find_as<Panel>("Delta")->all<Label>().front()->text(), one.points);
  }
  const MissedMatch* told = start_again();  // nobody knows of a match, as after a restart of the server
  ASSERT_TRUE(told);
  EXPECT_EQ(told->find_as<Label>("Story")->text(), tr("server.there_no_match_come_back"));
}

TEST_F(OnlineMatchTest, KeysAndPadReachEverything) {
  OnlineScreen& screen = *arrive(0).waiting;
  FocusKit::grab(screen.quick_button);
  for (const char* next : {"CreateButton", "CodeField"}) {
    push(PadButton::down);
    EXPECT_EQ(focused(), next);
  }
  push(PadButton::right);
  EXPECT_EQ(focused(), "JoinButton");
  for (const char* next : {"CreateButton", "QuickButton", "BoardButton"}) {
    press(Key::up);
    EXPECT_EQ(focused(), next);
  }
  press(Key::down);
  for (int half = 0; half < 2; ++half) press(Key::enter), run([] { return false; }, 0.2);  // the second cancels nothing
  ASSERT_TRUE(run([&] { return screen.session() && screen.session()->queued; }, 5));
  EXPECT_EQ(focused(), "CancelButton");
  push(PadButton::b);
  EXPECT_EQ(players[0].left_to, ScreenNav::MAIN_MENU);
}

TEST_F(OnlineMatchTest, OnlyAServersAddressIsTaken) {
  struct {
    const char *typed, *taken;
  } const cases[] = {{" ws://host:1 ", "ws://host:1"},
                     {"wss://host", "wss://host"},
                     {"ws://", ""},
                     {"ws://a b", ""},
                     {"http://host", ""}};
  for (const auto& [typed, taken] : cases) EXPECT_EQ(OnlineScreen::valid_address(typed), taken);
}

TEST_F(OnlineMatchTest, WhoIsSignedOutIsAskedToSignInFirst) {
  MatchConfig::dev_anonymous = false;
  // The wish to join outlasts the way to the account screen: pending_start still has to hold the
  // code after the player has left this one.
  OnlineScreen& screen = *arrive(0, OnlineScreen::Start{"join", "ABCDE"}).waiting;
  EXPECT_EQ(screen.account_line->text(), tr("online.sign_to_start_match"));
  EXPECT_FALSE(screen.play_group->visible());
  screen.account_button->press();
  EXPECT_EQ(players[0].left_to, OnlineScreen::ACCOUNT_SCENE);
  ASSERT_TRUE(OnlineScreen::pending_start);  // it begins when the player comes back signed in
  EXPECT_EQ(OnlineScreen::pending_start->code, "ABCDE");
}

}  // namespace
}  // namespace qm
