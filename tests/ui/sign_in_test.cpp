// A player signs in: gate, account screen and prompts, with the real account service behind its door.
#include <optional>

#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "server/account_service.h"
#include "server/game_server.h"
#include "support/own_port.h"
#include "ui/account/account_screen.h"
#include "ui/account/auth_gate.h"
#include "ui/account/name_prompt.h"
#include "ui/detail/guest_prompt.h"
#include "ui/game.h"
#include "ui/menu/main_menu.h"
#include "ui/progress/missions_screen.h"
#include "ui/progress/profile_screen.h"

namespace qm {
namespace {

// One password serves every account here, so log_in() needs nothing but a name.
const std::string PASSWORD = "correct horse";

// The account service runs inside the test itself, on the same thread as the game. It answers only
// while run() steps the server; time passed with stage.run_for() alone leaves requests open. A
// device is a folder below _home, so starting twice with the same number is the same device coming
// back.
class SignInTest : public GameTest {
 protected:
  // user_path() is read before any start_on() moves the user folder, so _home stays the common
  // root of all devices.
  SignInTest() : _home(user_path()) { start_service(); }

  // May be called again after stop_service(): it opens the same database and listens on the same
  // port, so accounts and sessions outlive a restart and the game finds the service where it was.
  void start_service() {
    service.emplace(AccountService::Options{"secret", true, PasswordKeeper::LEAST_MEMORY});
    ASSERT_EQ(service->open(_home + "/server.db"), "");
    server.emplace(GameServer::Options{});
    server->use_pages(&*service);
    ASSERT_EQ(server->open(port), port);
    set_build_setting(MatchConfig::AUTH_URL_SETTING, "http://127.0.0.1:" + std::to_string(port));
  }
  void stop_service() {
    // The server goes first because it was handed a pointer to the service.
    server.reset();
    service.reset();
  }
  // The program starts on a device, whose folder may be new.
  void start_on(int device) {
    // What AuthService holds in memory is dropped before the folder changes, so that the gate
    // begins with what this device has stored, as a newly started program would.
    AuthService::reset();
    set_user_folder(_home + "/device" + std::to_string(device));
    ScreenNav::show(std::make_unique<AuthGate>());
  }
  // For starts that stay on the gate, be it for want of a session or of a service. With a working
  // session the gate gives way to the menu, and there is no loader to ask about.
  void start_with_forms(int device) {
    start_on(device);
    ASSERT_TRUE(run([this] { return !shown("Loader"); }));
  }

  // The game's clock stops while a password is checked, which takes long on a busy machine.
  template <class Until>
  bool run(Until until, int most = 3000) {
    // The condition is asked before each pass, so one that holds already costs no time. 3000
    // passes of a sixtieth of a second are at most 50 seconds of game time.
    for (; most > 0 && !until(); --most) {
      if (server) server->step(0);
      while (server && service->checks_passwords()) server->step(5);
      stage.run_for(1.0 / 60);
    }
    return until();
  }
  // The name alone is not enough: ScreenNav must also have finished the change, or the next step
  // of a test would fall into the middle of it.
  bool reaches(std::string_view screen) {
    return run([screen] { return ScreenNav::current()->name == screen && !ScreenNav::is_busy(); });
  }
  // Looks only in the current screen. A name that must be there but is not fails the test, so
  // shown() is for parts that exist and may be hidden.
  template <class T = Control>
  static T& part(std::string_view name) {
    T* found = ScreenNav::current()->find_as<T>(name);
    EXPECT_TRUE(found) << name;
    return *found;
  }
  static bool shown(std::string_view name) { return part(name).shown(); }
  static std::string status() { return shown("Status") ? part<Label>("Status").text() : ""; }
  // Text fields are told apart by their placeholder, which is also their name. Where two forms
  // have the same one, `which` counts them: on the gate password 0 belongs to the sign-in and
  // password 1 to the new account. at() throws if there are too few.
  static TextField& field(std::string_view placeholder, int which = 0) {
    std::vector<TextField*> all = ScreenNav::current()->all<TextField>();
    std::erase_if(all, [&](TextField* field) { return field->name != placeholder; });
    return *all.at(which);
  }
  void click(std::string_view name) { stage.click(part(name)); }
  // Fills in the form and presses its button without waiting. The caller awaits the outcome with
  // reaches() or run(), as the service has to be stepped for it.
  void create_account(const char* email, const char* name) {
    field("email").set_text(email);
    field("username").set_text(name);
    field("password", 1).set_text(PASSWORD);
    field("confirm_password").set_text(PASSWORD);
    part<Button>("create_account").press();
  }
  void log_in(const char* name) {
    field("email_or_username").set_text(name);
    field("password").set_text(PASSWORD);
    part<Button>("sign").press();
  }

  const std::string _home;
  std::optional<AccountService> service;
  std::optional<GameServer> server;
  // One port for the whole test, so that the address set by start_service() is still right after a
  // restart.
  const OwnPort port;
  // Declared last and therefore destroyed first, before the server and the service that its tasks
  // talk to.
  TaskScope scope;
};

TEST_F(SignInTest, EveryWayLeadsToTheMenuAndTheNextStartGoesStraightThere) {
  MatchConfig::social_provider = "stub";
  // The order counts: the third way signs in to the account that the second one has created, from
  // another device.
  const std::function<void()> ways[] = {
      [this] { click("continue_as_guest"); },
      [this] { create_account("ann@home.org", "ann"); },
      [this] { log_in("ann"); },
      [this] {
        // Takes the place of the browser: instead of showing the page it sends the page's form, as
        // a player named bob would. The opener belongs to this one gate and so is set only after
        // the start.
        dynamic_cast<AuthGate&>(*ScreenNav::current()).opener = [this](const std::string& url) {
          // The address is passed as an argument because a coroutine keeps its parameters, while
          // the captures of a temporary lambda are gone once it has been started.
          scope.start([](std::string page) -> Task<> {
            HttpRequest form{"POST", page, {{"Content-Type", "text/plain"}}, "name=bob\r\n"};
            const HttpReply reply = co_await http(form);
            EXPECT_EQ(reply.status, 200);
          }(url));
        };
        click("sign_with_google");
      },
  };
  for (int way = 0; way < static_cast<int>(std::size(ways)); ++way) {
    SCOPED_TRACE(way);
    start_with_forms(way);
    EXPECT_EQ(status(), "");
    ways[way]();
    ASSERT_TRUE(reaches("MainMenu")) << status();
    // The same number again, hence the same folder, which now holds the session of the way just
    // taken.
    start_on(way);
    // The menu is asked for first, as it has no loader to look for. If the forms appear instead,
    // the wait ends at once and the next line reports it.
    ASSERT_TRUE(run([this] { return ScreenNav::current()->name == "MainMenu" || !shown("Loader"); }));
    EXPECT_EQ(ScreenNav::current()->name, "MainMenu");
  }
  // A device not used above, so there is no session that could sign in by itself.
  start_with_forms(9);
  click("play_offline");
  EXPECT_TRUE(reaches("MainMenu"));
  EXPECT_FALSE(AuthService::client()->is_signed_in());
}

TEST_F(SignInTest, AFormThatIsRefusedSaysWhyAboveItsButton) {
  stage.set_pixels({1080, 1920});  // the form to create an account begins low there
  start_with_forms(0);
  // There is a single status label for both forms. It has to move into the form whose button was
  // pressed, which shows in their common parent.
  const auto told_in = [](const char* button) { return part("Status").parent() == part(button).parent(); };
  click("sign");
  EXPECT_EQ(status(), tr("account.fill_all_fields"));
  EXPECT_TRUE(told_in("sign"));
  // "jo" has two letters and is too short; "Zoë" is long enough with three, but the ë is not
  // allowed. Each round expects another text than the one before, so an old message cannot end the
  // wait.
  for (const auto& [name, why] : {std::pair("jo", "profile.name_length"), std::pair("Zoë", "profile.name_chars")}) {
    create_account("ann@home.org", name);
    ASSERT_TRUE(run([why = why] { return status() == tr(why); })) << status();
  }
  EXPECT_TRUE(told_in("create_account"));
  // One pixel is allowed for rounding, here and in the check of the window's lower edge.
  EXPECT_LT(part("Status").global_rect().bottom(), part("create_account").global_rect().top() + 1);
  stage.run_for(0.1);
  EXPECT_LT(part("create_account").global_rect().bottom(), stage.size().y + 1);
  // The refused field has the focus, and typing replaces its text: "Zoëann" would be refused
  // again, whereas "ann" leads to the menu.
  EXPECT_EQ(focused(), "username");
  stage.type("ann");  // all else stays as it was typed
  EXPECT_EQ(status(), "") << "it is corrected already";
  part<Button>("create_account").press();
  EXPECT_TRUE(reaches("MainMenu")) << status();
}

TEST_F(SignInTest, KeysAndPadSignInToo) {
  InputHub::force_source(InputHub::Source::pad);
  start_with_forms(0);
  EXPECT_EQ(focused(), "continue_as_guest");
  // Walks outwards from the first focus: each control found is asked for its neighbours on all
  // four sides. The list grows while it is read, hence the index rather than an iterator, and a
  // control already in it is not added again, so the walk ends.
  std::vector<Control*> reached = {stage.focused()};
  for (size_t i = 0; i < reached.size(); ++i)
    for (const Edge side : {Edge::left, Edge::top, Edge::right, Edge::bottom}) {
      Control* next = stage.focus_neighbour(*reached[i], side);
      if (next && !contains(reached, next)) reached.push_back(next);
    }
  // A control that can have the focus but is missing from the walk could not be reached with a pad
  // at all.
  for (const Control* control : stage.focusable()) EXPECT_TRUE(contains(reached, control)) << control->name;
  push(PadButton::a);
  ASSERT_TRUE(reaches("MainMenu"));

  InputHub::force_source(InputHub::Source::keyboard);
  // This device only creates the account that the next one signs in to by keyboard.
  start_with_forms(1);
  create_account("ann@home.org", "ann");
  ASSERT_TRUE(reaches("MainMenu"));
  start_with_forms(2);
  EXPECT_EQ(focused(), "email_or_username");
  stage.run_for(0.5);
  stage.type("ann");
  // Enter in the first field moves on to the password; in the password it sends the form.
  press(Key::enter);
  EXPECT_EQ(focused(), "password");
  stage.type(PASSWORD);
  press(Key::enter);
  EXPECT_TRUE(reaches("MainMenu")) << status();
}

TEST_F(SignInTest, WithoutAServiceThereIsRetryAndPlayingOffline) {
  stop_service();
  start_with_forms(0);
  // The reference stays good through the retry, which works on this same gate. Its primary button
  // changes with what can be done: playing offline without a service, going on as a guest with
  // one.
  auto& gate = dynamic_cast<AuthGate&>(*ScreenNav::current());
  EXPECT_EQ(status(), tr("account.account_service_not_reachable"));
  EXPECT_EQ(gate.primary_button().name, "play_offline");
  // The service comes back on the same port, but the gate asks again only when told to.
  start_service();
  click("retry");
  ASSERT_TRUE(run([this] { return !shown("Loader"); }));
  EXPECT_FALSE(shown("retry"));
  EXPECT_EQ(gate.primary_button().name, "continue_as_guest");
  // Now the service is lost while the forms are already shown; the gate has to say so and still
  // let the player go on offline.
  stop_service();
  click("continue_as_guest");
  ASSERT_TRUE(run([] { return status() == tr("account.account_service_not_reachable"); }));
  click("play_offline");
  EXPECT_TRUE(reaches("MainMenu"));

  start_service();
  start_on(0);
  stage.run_for(4);  // it is there, but does not answer
  EXPECT_TRUE(shown("Loader"));
  click("GiveUp");
  EXPECT_TRUE(reaches("MainMenu"));

  // Giving up has created no account, so the forms appear again. This time the device gets a guest
  // session for the next start.
  start_with_forms(0);
  click("continue_as_guest");
  ASSERT_TRUE(reaches("MainMenu"));
  start_on(0);
  // run() stops as soon as the session is back, and from then on nobody steps the server, so what
  // the gate asks next stays unanswered.
  ASSERT_TRUE(run([] { return AuthService::client()->is_signed_in(); }));
  stage.run_for(4);  // the session is back, the player's profile is not
  click("GiveUp");
  // Two more seconds in which nothing may lead the player away from the menu.
  stage.run_for(2);
  EXPECT_EQ(ScreenNav::current()->name, "MainMenu");
}

TEST_F(SignInTest, AGuestWhomARestartingServiceDidNotAnswerKeepsTheAccount) {
  start_with_forms(0);
  click("continue_as_guest");
  ASSERT_TRUE(reaches("MainMenu"));
  const std::string account = AuthService::client()->account_id();
  // The guest goes first, since in the second round the account gets a password and is a guest's
  // no longer.
  for (const bool adds_password : {false, true}) {
    stop_service();
    // The service is away during the start, so the stored guest session cannot be confirmed and
    // the forms are shown. It returns before any of them is used.
    start_with_forms(0);
    start_service();
    // Each of these ways leads to another account, so each has to ask first. Answering with
    // StaySignedIn leaves the gate as it was for the next one.
    for (const char* way : {"sign", "sign_with_google", "continue_with_steam"}) {
      field("email_or_username").set_text("bob");
      field("password").set_text(PASSWORD);
      part<Button>(way).press();
      stage.settle();
      ASSERT_TRUE(shown("StaySignedIn")) << way << ": another account would take the place";
      click("StaySignedIn");
      stage.run_for(1);  // the next press is no second half
    }
    // A refused attempt must not cost the guest the account either.
    create_account("ann@home.org", "jo");
    ASSERT_TRUE(run([] { return status() == tr("profile.name_length"); })) << status();
    adds_password ? create_account("ann@home.org", "ann") : click("continue_as_guest");
    ASSERT_TRUE(reaches("MainMenu")) << status();
    // The same id in both rounds: going on as a guest takes up the old account, and the form adds
    // a login to it instead of creating a second one.
    EXPECT_EQ(AuthService::client()->account_id(), account);
    EXPECT_EQ(AuthService::is_guest(), !adds_password);
  }
}

TEST_F(SignInTest, OneDeviceTooManyTakesThePlaceOfAnother) {
  start_with_forms(0);
  create_account("ann@home.org", "ann");
  ASSERT_TRUE(reaches("MainMenu"));
  // Device 0 is signed in already, so this loop fills the remaining places up to MOST_DEVICES.
  // Device 9 below is then the one too many, provided that its number lies outside this range.
  for (int device = 1; device < static_cast<int>(AccountService::MOST_DEVICES); ++device) {
    start_with_forms(device);
    log_in("ann");
    ASSERT_TRUE(reaches("MainMenu"));
  }
  start_with_forms(9);
  log_in("ann");
  ASSERT_TRUE(run([] { return shown("Devices"); }));
  EXPECT_EQ(status(), tr("account.account_signed_too_many_devices_2"));
  EXPECT_EQ(part<DropDown>("Devices").count(), static_cast<int>(AccountService::MOST_DEVICES));
  // The value of the chosen entry is the installation id of a device, which is how the loop below
  // recognises the one that was replaced.
  const std::string replaced = part<DropDown>("Devices").value();
  click("replace_sign");
  EXPECT_TRUE(reaches("MainMenu"));

  int device = 0;
  // Starts one device after the other until its stored installation is the replaced one. The
  // assertion ends the search once the numbers of the signed-in devices are used up.
  for (start_on(device); AuthService::client()->store.installation != replaced; start_on(++device))
    ASSERT_LT(device, static_cast<int>(AccountService::MOST_DEVICES));
  ASSERT_TRUE(run([this] { return !shown("Loader"); }));
  create_account("bob@home.org", "bob");
  EXPECT_TRUE(reaches("MainMenu")) << "somebody else can begin there: " << status();
}

TEST_F(SignInTest, ASessionThatEndsElsewhereIsToldOnEveryScreen) {
  // Searches the whole stage and not just the current screen, so a notice counts wherever it is
  // shown.
  const auto shows = [this](const std::string& text) {
    const std::vector<Label*> all = stage.root().all<Label>();
    return std::any_of(all.begin(), all.end(),
                       [&](const Label* label) { return label->shown() && label->text() == text; });
  };
  const auto told = [&] { return shows(tr("account.session_ended_sign_again")); };
  // Signs out through a client of its own with the stored refresh token. The game's client is not
  // told and can learn of it only from its next request.
  const auto end_session = [&] {  // a copy of the player's folder signs out
    scope.start([](std::string token) -> Task<> {
      QKHttpClient other;
      co_await other.post_json("/auth/logout", {{"refreshToken", token}});
    }(AuthService::client()->store.refresh_token));
    ASSERT_TRUE(run([&] { return scope.idle(); }));
  };
  start_with_forms(0);
  create_account("ann@home.org", "ann");
  // Each round begins on the menu with ann signed in; its last lines restore that for the next.
  for (const std::string_view scene : {ScreenNav::MAIN_MENU, ProfileScreen::SCENE, MissionsScreen::SCENE}) {
    SCOPED_TRACE(scene);
    ASSERT_TRUE(reaches("MainMenu"));
    ScreenNav::go(scene);
    // Waits until the notice of the round before is gone too, or the check further down could be
    // met by the old one.
    ASSERT_TRUE(run([&] { return !ScreenNav::is_busy() && shows("ann") && Economy::limited() && !told(); }));
    end_session();
    // This request is what makes the game find out that its session has ended.
    scope.start([]() -> Task<> { co_await Economy::refresh(); }());
    EXPECT_TRUE(run(told));
    EXPECT_FALSE(shows("ann")) << "it still greets the player who is signed out";
    start_with_forms(0);
    log_in("ann");
  }
  ASSERT_TRUE(reaches("MainMenu"));
  ASSERT_TRUE(run([] { return !Economy::ranked.empty(); }));  // the last thing that the menu asks for
  end_session();
  // With its stored replies dropped, the client has to ask the service again and is told there
  // that the session is over.
  AuthService::client()->http.invalidate_prefix("");  // as after half a minute
  ScreenNav::go(AuthService::ONLINE_SCENE);
  ASSERT_TRUE(reaches("OnlineScreen"));
  EXPECT_TRUE(run([&] { return shows(tr("online.sign_play_online")); }));
  EXPECT_FALSE(shown("AccountAction")) << "nobody is signed in who could sign out";
}

TEST_F(SignInTest, ACopyOfThePlayersFolderBecomesADeviceOfItsOwn) {
  start_with_forms(0);
  create_account("ann@home.org", "ann");
  ASSERT_TRUE(reaches("MainMenu"));
  // Both folders now hold the same session and the same installation.
  ASSERT_TRUE(copy_file(_home + "/device0/qk_auth.dat", _home + "/device1/qk_auth.dat"));
  start_on(1);
  ASSERT_TRUE(reaches("MainMenu"));
  scope.start([]() -> Task<> { co_await AuthService::client()->logout(); }());
  ASSERT_TRUE(run([this] { return scope.idle(); }));
  // Both get the forms: the copy's logout ended the session that the two shared.
  for (int device : {1, 0}) {
    start_with_forms(device);
    log_in("ann");
    ASSERT_TRUE(reaches("MainMenu")) << status();
  }
  // Checked only after both have signed in, since the later sign-in on device 0 must not have
  // pushed out device 1.
  for (int device : {1, 0}) {
    start_on(device);
    EXPECT_TRUE(reaches("MainMenu")) << "device " << device << " is still signed in";
  }
}

TEST_F(SignInTest, AGuestAddsAPasswordAndSignsOut) {
  start_with_forms(0);
  click("continue_as_guest");
  ASSERT_TRUE(reaches("MainMenu"));
  const std::string account = AuthService::client()->account_id();
  ScreenNav::go(AccountScreen::SCENE);
  ASSERT_TRUE(reaches("AccountScreen"));
  ASSERT_TRUE(run([] { return !AuthService::profile.empty(); }));
  // A guest is named by the first eight characters of the account's id.
  EXPECT_EQ(part<Label>("Identity").text(), tr("account.guest_account_s", cut(account, 0, 8)));

  part<Button>("create_account").press();
  EXPECT_EQ(status(), tr("account.fill_all_fields"));
  create_account("ann@home.org", "ann");
  ASSERT_TRUE(run([] { return part<Label>("Identity").text() == tr("common.signed_as_s", "ann"); })) << status();
  EXPECT_EQ(status(), tr("account.email_password_added"));
  // The account is extended, not replaced, so whatever the guest had stays with it.
  EXPECT_EQ(AuthService::client()->account_id(), account);
  for (const TextField* each : ScreenNav::current()->all<TextField>())
    if (each->masked()) EXPECT_EQ(each->text(), "");
  EXPECT_TRUE(run([] { return shown("FirstPack"); })) << "won now, the tutorial pays";
  // The password fields were emptied after the success above, so this asks for removal without a
  // password and has to be refused.
  part<Button>("remove").press();
  EXPECT_TRUE(run([] { return status() == tr("account.wrong_email_username_or_password"); })) << status();

  click("sign_out");
  stage.settle();
  // "sign_out" opens a question and "SignOut" is the answer in it. Escape closes the question and
  // leaves the player signed in.
  press(Key::escape);
  EXPECT_TRUE(AuthService::client()->is_signed_in());
  click("sign_out");
  stage.settle();
  click("SignOut");
  ASSERT_TRUE(reaches("AuthGate"));
  EXPECT_FALSE(AuthService::client()->is_signed_in());
  ASSERT_TRUE(run([] { return !shown("Loader"); }));
  EXPECT_TRUE(field("email_or_username").has_focus()) << "a mouse player, too, may type at once";
}

TEST_F(SignInTest, OnAnUprightPhoneAGuestFindsTheNewAccountAboveTheSignIn) {
  stage.set_pixels({1080, 1920});
  start_with_forms(0);
  click("continue_as_guest");
  ASSERT_TRUE(reaches("MainMenu"));
  ScreenNav::go(AccountScreen::SCENE);
  ASSERT_TRUE(reaches("AccountScreen"));
  // The lower edge of one button against the upper edge of the other. On the gate the order at
  // this size is the reverse.
  EXPECT_LT(part("create_account").global_rect().end().y, part("sign").global_rect().position.y);
}

TEST_F(SignInTest, AGuestsTutorialLeadsToItsPackOnceThereIsALogin) {
  start_with_forms(0);
  click("continue_as_guest");
  ASSERT_TRUE(reaches("MainMenu"));
  // The coroutine writes to this variable through a reference, so it has to live until the wait
  // below is over.
  bool kept = false;
  scope.start([](bool& kept) -> Task<> { kept = co_await Economy::keep_tutorial_win(); }(kept));
  ASSERT_TRUE(run([&] { return kept; }));
  ScreenNav::go(AccountScreen::SCENE);
  ASSERT_TRUE(reaches("AccountScreen"));
  ASSERT_TRUE(run([] { return !AuthService::profile.empty(); }));
  EXPECT_FALSE(shown("FirstPack"));
  create_account("ann@home.org", "ann");
  ASSERT_TRUE(run([] { return shown("FirstPack"); })) << status();
  click("continue");
  EXPECT_TRUE(reaches("ShopScreen"));
  EXPECT_EQ(Economy::packs("standard"), 1);

  ScreenNav::go(AccountScreen::SCENE);
  ASSERT_TRUE(reaches("AccountScreen"));
  // A second for anything that might still open the notice late.
  stage.run_for(1);
  EXPECT_FALSE(shown("FirstPack")) << "it is told once";
}

TEST_F(SignInTest, AGuestIsAskedBeforeAnotherAccountTakesThePlace) {
  start_with_forms(0);
  create_account("ann@home.org", "ann");
  ASSERT_TRUE(reaches("MainMenu"));
  start_with_forms(1);
  click("continue_as_guest");
  ASSERT_TRUE(reaches("MainMenu"));
  ScreenNav::go(AccountScreen::SCENE);
  ASSERT_TRUE(reaches("AccountScreen"));
  ASSERT_TRUE(run([] { return !AuthService::profile.empty(); }));
  // The order matters: the first answer keeps the guest, which the next round checks, and only the
  // second lets ann take the place.
  for (const char* answer : {"StaySignedIn", "SignOut"}) {
    EXPECT_TRUE(AuthService::is_guest());
    log_in("ann");
    stage.settle();
    click(answer);
    stage.settle();
  }
  EXPECT_TRUE(run([] { return AuthService::display_name() == "ann"; })) << status();
}

TEST_F(SignInTest, WaitingForAProvidersPageEndsAtOnce) {
  MatchConfig::social_provider = "stub";
  start_with_forms(0);
  bool opened = false;
  // The page is only noted and never answered, so the gate keeps waiting until it is cancelled.
  dynamic_cast<AuthGate&>(*ScreenNav::current()).opener = [&](const std::string&) { opened = true; };
  click("sign_with_google");
  ASSERT_TRUE(run([&] { return opened; }));
  stage.settle();
  click("Cancel");
  // Read without run() in between: cancelling may not depend on an answer from the service.
  EXPECT_EQ(status(), tr("account.google_login_cancelled"));
  EXPECT_EQ(part<Button>("sign_with_google").text(), tr("account.google_retry"));
}

TEST_F(SignInTest, AMemberConfirmsAName) {
  start_with_forms(0);
  create_account("ann@home.org", "ann");
  ASSERT_TRUE(reaches("MainMenu"));
  ASSERT_TRUE(run([] { return !AuthService::profile.empty(); }));
  auto& prompt = ScreenNav::current()->add<NamePrompt>();
  bool confirmed = false;
  prompt.confirmed.connect([&] { confirmed = true; });
  stage.settle();
  auto& name = *prompt.find_as<TextField>("NameField");
  auto& button = *prompt.find_as<Button>("ConfirmName");
  // Escape must not close this prompt; a name has to be confirmed.
  press(Key::escape);
  EXPECT_TRUE(prompt.is_open());
  name.set_text("an");
  // The signal is sent by hand to stand for typing; the prompt judges the name when it hears it.
  // "an" is one letter too short.
  name.on_changed.emit(name.text());
  EXPECT_TRUE(button.disabled());
  name.set_text("anna");
  name.on_changed.emit(name.text());
  button.press();
  // The button is disabled while the request is under way, so its return marks the answer. That
  // works only if press() disables it at once, as run() asks before its first pass.
  ASSERT_TRUE(run([&] { return !button.disabled(); }));  // without the password
  EXPECT_FALSE(confirmed);
  prompt.find_as<TextField>("PasswordField")->set_text(PASSWORD);
  button.press();
  ASSERT_TRUE(run([&] { return confirmed; }));
  EXPECT_EQ(get_text(AuthService::profile, "username"), "anna");
}

TEST_F(SignInTest, ScreensForMembersLeadGuestsToTheirAccount) {
  auto screen = std::make_unique<Screen>();
  Screen& host = *screen;
  ScreenNav::show(std::move(screen));
  GuestPrompt& prompt = GuestPrompt::attach(host);
  // Attaching twice gives back the first prompt instead of laying a second over it.
  EXPECT_EQ(&GuestPrompt::attach(host), &prompt);
  stage.settle();
  std::string went;
  // Only notes the scene, so the host stays the current screen and the second button can be
  // clicked as well.
  prompt.scene_changer = [&](std::string_view scene) { went = scene; };
  prompt.back_to = AuthService::ONLINE_SCENE;
  click("GuestSignIn");
  EXPECT_EQ(went, AccountScreen::SCENE);
  EXPECT_EQ(AuthService::return_scene, AuthService::ONLINE_SCENE);
  click("GuestBack");
  EXPECT_EQ(went, AuthService::MENU_SCENE);
  // On upright windows the width is divided by 1040 and the result ends at 2: 1500 gives about
  // 1.44, while 3000 would give 2.88. The wide window stays at 1 although 1920 / 1040 is about
  // 1.85.
  EXPECT_FLOAT_EQ(GuestPrompt::zoom_for({1500, 2600}), 1500.0f / 1040);
  EXPECT_FLOAT_EQ(GuestPrompt::zoom_for({3000, 4000}), 2);
  EXPECT_FLOAT_EQ(GuestPrompt::zoom_for({1920, 1080}), 1);
}

}  // namespace
}  // namespace qm
