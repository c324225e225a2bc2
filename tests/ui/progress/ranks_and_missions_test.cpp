// Missions, ranks and the profile as a member uses them; the service answers as the real one does.
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "platform/test_service.h"
#include "server/rules/game_service_memory.h"
#include "ui/detail/guest_prompt.h"
#include "ui/detail/ranked_ui.h"
#include "ui/menu/menu_hooks.h"
#include "ui/progress/mission_row.h"
#include "ui/progress/missions_screen.h"
#include "ui/progress/profile_screen.h"
#include "ui/progress/ranked_screen.h"
#include "ui/progress/wardrobe_tile.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class RanksAndMissionsTest : public PlayTest {
 protected:
  RanksAndMissionsTest() {
    for (const std::string_view scene : {ScreenNav::MAIN_MENU, AuthService::ONLINE_SCENE})
      ScreenNav::add_screen(scene, [scene] {
        auto screen = std::make_unique<Screen>();
        screen->name = scene;
        return screen;
      });
    ScreenNav::add_screen<MissionsScreen>();
    ScreenNav::add_screen<RankedScreen>();
    ScreenNav::add_screen<ProfileScreen>();
    Economy::forget();
    push(PadButton::up);  // from now on the focus shows
  }
  ~RanksAndMissionsTest() override { Economy::forget(); }
  template <class T>
  T& open() {
    ScreenNav::go(T::SCENE);
    stage.run_for(0.5);
    return dynamic_cast<T&>(*ScreenNav::current());
  }
  GameServiceMemory service;
};

struct MovingMissionsTest : RanksAndMissionsTest {
  MovingMissionsTest() { Fx::force_tweens = 1; }
};

// ---- Missions ----

TEST_F(RanksAndMissionsTest, AMissionIsClaimedByPadAndFillsThePass) {
  GamePlayer& player = service.player("wren");
  const int64_t today = DailyChallenge::today();
  player.missions = {{"daily_hunt", 1, Mission::assigned, {6}, today + 1},
                     {"daily_win", 1, Mission::completed, {1}, today + 1}};
  service.sign_in("wren");
  auto& screen = open<MissionsScreen>();
  const std::string win = "Mission_" + player.missions[1].id();
  const auto rows = screen.all<MissionRow>();
  ASSERT_FALSE(rows.empty());
  EXPECT_EQ(rows[0]->name, win);  // what can be claimed comes first
  EXPECT_EQ(rows[0]->swap, nullptr);
  EXPECT_TRUE(rows[1]->claim->disabled());
  ASSERT_NE(rows[1]->swap, nullptr);

  const int gold = player.gold, points = player.pass_points;
  ASSERT_EQ(focused(), rows[0]->claim->name);
  push(PadButton::a);
  push(PadButton::a);  // in a hurry: it is paid once
  stage.run_for(1.5);
  EXPECT_EQ(player.gold, gold + 40);
  EXPECT_GT(player.pass_points, points);
  EXPECT_EQ(screen.find_as<MissionRow>(win)->claim, nullptr);

  const std::string hunt = player.missions[0].id();
  screen.swap(hunt);
  stage.run_for(0.5);
  EXPECT_EQ(screen.find_as<Label>("Status")->text(), "");
  EXPECT_EQ(screen.find_as<MissionRow>("Mission_" + hunt), nullptr);
  for (const MissionRow* row : screen.all<MissionRow>()) EXPECT_EQ(row->swap, nullptr);  // one a day
}

TEST_F(RanksAndMissionsTest, AClaimAfterMidnightShowsWhatWasPaidAndTheNewMissions) {
  GamePlayer& player = service.player("wren");
  const int64_t today = DailyChallenge::today();
  player.missions = {{"daily_win", 1, Mission::completed, {1}, today + 1}};
  service.sign_in("wren");
  auto& screen = open<MissionsScreen>();
  const int gold = player.gold;
  set_unix_time(unix_time() + DailyChallenge::SECONDS_PER_DAY);
  screen.claim(*screen.all<MissionRow>()[0]);
  stage.run_for(1.5);
  EXPECT_EQ(Economy::gold(), gold + 40);
  EXPECT_NE(screen.find_as<Control>("AutoClaimed"), nullptr);
  for (const MissionRow* row : screen.all<MissionRow>()) EXPECT_TRUE(row->claim->disabled());
}

TEST_F(RanksAndMissionsTest, TheFirstTabIsThatWithSomethingToClaim) {
  const auto mission = [](const char* distribution, const char* state) {
    return Json{{"distribution", distribution}, {"state", state}};
  };
  EXPECT_EQ(MissionsScreen::first_tab(Json::array()), "DAILY");
  EXPECT_EQ(MissionsScreen::first_tab(Json::array({mission("MONTHLY", "ASSIGNED"), mission("WEEKLY", "CLAIMED")})),
            "WEEKLY");
  EXPECT_EQ(MissionsScreen::first_tab(Json::array({mission("DAILY", "ASSIGNED"), mission("WEEKLY", "COMPLETED")})),
            "WEEKLY");
  EXPECT_EQ(MissionsScreen::next_level_reward(5)->level, 7);
  EXPECT_EQ(MissionsScreen::next_level_reward(14)->kind, "back");
  EXPECT_FALSE(MissionsScreen::next_level_reward(25));
}

TEST_F(RanksAndMissionsTest, GuestsAreInvitedToSignIn) {
  EXPECT_NE(open<MissionsScreen>().child_as<GuestPrompt>(GuestPrompt::NAME), nullptr);
  EXPECT_NE(open<RankedScreen>().child_as<GuestPrompt>(GuestPrompt::NAME), nullptr);
}

// ---- Ranks ----

TEST_F(RanksAndMissionsTest, RankedPlayStartsFromItsLevelOn) {
  static std::string mode;
  mode.clear();
  MenuHooks::prepare_online = [](const std::string& asked, const std::string&) { mode = asked; };
  GamePlayer& player = service.player("wren");
  player.level = 4;
  service.sign_in("wren");
  auto& locked = open<RankedScreen>();
  EXPECT_TRUE(locked.find_as<Button>("Play")->disabled());
  locked.play();
  EXPECT_EQ(mode, "");

  player.level = 5;
  player.ranked.rating = player.ranked.best = 830;  // the first division of gold
  player.ranked.wins = player.ranked.streak = 2;
  ScreenNav::go(ScreenNav::MAIN_MENU);
  stage.run_for(0.3);
  auto& screen = open<RankedScreen>();
  EXPECT_NE(screen.find_as<Control>("Streak"), nullptr);
  EXPECT_EQ(screen.find_as<Control>("Tier_gold")->tint.a, 1);
  EXPECT_LT(screen.find_as<Control>("Tier_platinum")->tint.a, 1);
  EXPECT_NE(screen.find_as<Control>("Player_1"), nullptr);
  ASSERT_EQ(focused(), "Play");
  push(PadButton::a);
  stage.run_for(0.3);
  EXPECT_EQ(mode, "ranked");
  EXPECT_EQ(ScreenNav::current()->name, AuthService::ONLINE_SCENE);
  MenuHooks::prepare_online = nullptr;
}

TEST_F(RanksAndMissionsTest, ThePurseHoldsWhatASeasonHasPaid) {
  GamePlayer& player = service.player("wren");
  player.ranked = {900, 900, 3, 1};  // gold
  service.sign_in("wren");
  open<MissionsScreen>();
  const int gold = Economy::gold();
  constexpr int SEASON_DAYS = 60;
  set_unix_time(unix_time() + SEASON_DAYS * DailyChallenge::SECONDS_PER_DAY);
  EXPECT_NE(open<RankedScreen>().find_as<Control>("SeasonEnded"), nullptr);
  EXPECT_EQ(Economy::gold(), gold + 150);
}

TEST_F(RanksAndMissionsTest, NamesOfRanks) {
  const std::string gold = tr("ranked.tier_gold");
  EXPECT_EQ(RankedUI::rank_name({{"tier", "gold"}, {"division", 2}}), gold + " II");
  EXPECT_EQ(RankedUI::rank_name({{"tier", "gold"}, {"division", nullptr}}), gold);
  EXPECT_EQ(RankedUI::rank_name({{"tier", "gold"}, {"division", 9}}), gold + " V");
  EXPECT_EQ(RankedUI::rank_name({{"tier", "tin"}}), tr("ranked.tier_bronze"));
}

TEST_F(RanksAndMissionsTest, AMatchMovesTheRankOverDivisions) {
  const auto record = [](const char* tier, int index, int points) {
    return Json{{"rank", {{"tier", tier}, {"index", index}, {"points", points}}}, {"pointsPerDivision", 100}};
  };
  struct Case {
    Json before, after;
    std::string delta, status;
  };
  const Case cases[] = {
      {record("silver", 5, 80), record("gold", 6, 10), "+30", tr("ranked.promoted")},
      {record("gold", 6, 10), record("silver", 5, 90), "-20", tr("ranked.demoted")},
      {record("gold", 6, 10), record("gold", 6, 35), "+25", ""},
      {Json::object(), record("gold", 6, 35), "", ""},
  };
  for (const Case& one : cases) {
    const auto panel = RankedUI::change_panel(one.before, one.after);
    const auto text_in = [&](const char* chip) {
      const auto* found = panel->find_as<Panel>(chip);
      return found ? found->all<Label>().front()->text() : "";
    };
    EXPECT_EQ(text_in("Delta"), one.delta);
    EXPECT_EQ(text_in("Status"), one.status);
  }
}

// The button is off until the reward is paid. The bar of the season pass goes on from where it stood.
TEST_F(MovingMissionsTest, AClaimTurnsItsButtonOffAndMovesThePassBar) {
  GamePlayer& player = service.player("wren");
  player.pass_points = 60;
  player.missions = {{"daily_win", 1, Mission::completed, {1}, DailyChallenge::today() + 1}};
  service.sign_in("wren");
  auto& screen = open<MissionsScreen>();
  stage.run_for(1.5);
  const auto bar = [&screen] { return screen.find_as<ProgressBar>("PassBar")->value(); };
  EXPECT_FLOAT_EQ(bar(), 0.6f);
  auto& claim = *screen.find_as<Button>("Claim_" + player.missions[0].id());
  claim.press();
  EXPECT_TRUE(claim.disabled());
  float least = 1;
  for (int i = 0; i < 120; ++i) stage.frame(1.0 / 60), least = std::min(least, bar());
  EXPECT_FLOAT_EQ(least, 0.6f);
  EXPECT_FLOAT_EQ(bar(), 0.7f);
}

// ---- Profile ----

TEST_F(RanksAndMissionsTest, TheWardrobeKeepsWhatWasEarned) {
  auto& screen = open<ProfileScreen>();
  auto* gilded = screen.find_as<WardrobeTile>("back_gilded");
  EXPECT_FALSE(gilded->visible());
  screen.find_as<Button>("ShowLocked")->press();
  EXPECT_TRUE(gilded->visible());
  gilded->press();
  EXPECT_FALSE(gilded->pressed());
  EXPECT_EQ(screen.worn().card_back, "default");

  screen.set_unlocks({"back:gilded"});
  gilded->press();
  screen.choose_avatar("moon");
  stage.run_for(0.2);
  EXPECT_TRUE(gilded->pressed());
  EXPECT_EQ(MatchConfig::my_cosmetics(), (WornCosmetics{"gilded", "moon"}));
  EXPECT_EQ(screen.find_as<Label>("Status")->text(), tr("profile.saved_device"));
}

// With an account that answers after a moment.
class ProfileTest : public RanksAndMissionsTest {
 protected:
  ProfileTest() {
    accounts.add("ann");
    accounts.accounts["ann"].name = "ann";
    accounts.most_frames = 30;
  }
  ProfileScreen& open_signed_in() {
    TaskScope scope;
    scope.start([]() -> Task<> { co_await AuthService::client()->password_login("ann", "password of ann"); });
    stage.run_for(2);
    EXPECT_TRUE(AuthService::client()->is_signed_in());
    auto& screen = open<ProfileScreen>();
    stage.run_for(5);
    accounts.asked.clear();
    return screen;
  }
  TestService accounts;
};

TEST_F(ProfileTest, QuickChoicesAreTwoRequestsAndTheLastOneCounts) {
  for (const bool leaves : {false, true}) {
    SCOPED_TRACE(leaves);
    ProfileScreen& screen = open_signed_in();
    for (const char* back : {"crimson", "umbral", leaves ? "foundry" : "verdant"}) screen.choose_back(back);
    if (leaves) ScreenNav::go(ScreenNav::MAIN_MENU);
    stage.run_for(5);
    const std::string last = leaves ? "foundry" : "verdant";
    EXPECT_EQ(accounts.count("PATCH /game/me"), 2);
    EXPECT_EQ(accounts.accounts["ann"].player["cardBack"], last);
    EXPECT_EQ(MatchConfig::my_cosmetics().card_back, last);
  }
}

TEST_F(ProfileTest, ANameIsCheckedBeforeItIsSaved) {
  const auto change = [this](ProfileScreen& screen, const char* name) {
    screen.find_as<TextField>("PlayerName")->set_text(name);
    screen.find_as<Button>("SaveName")->press();
    stage.run_for(6);
    return screen.find_as<Label>("NameStatus")->text();
  };
  ProfileScreen& offline = open<ProfileScreen>();
  EXPECT_TRUE(offline.find_as<Button>("SaveName")->disabled());
  EXPECT_EQ(offline.find_as<Label>("NameStatus")->text(), tr("profile.name_sign_in"));

  ScreenNav::go(ScreenNav::MAIN_MENU);
  ProfileScreen& screen = open_signed_in();
  EXPECT_EQ(screen.find_as<TextField>("PlayerName")->text(), "ann");
  EXPECT_EQ(change(screen, "an"), tr("profile.name_length"));
  EXPECT_EQ(change(screen, "ann lee"), tr("profile.name_chars"));
  EXPECT_EQ(change(screen, " Ann "), tr("profile.name_unchanged"));
  EXPECT_EQ(accounts.count("PATCH /account/username"), 0);
  EXPECT_EQ(change(screen, "Nova_1"), tr("profile.name_saved_s", "nova_1"));
  EXPECT_EQ(accounts.accounts["ann"].name, "nova_1");
}

}  // namespace
}  // namespace qm
