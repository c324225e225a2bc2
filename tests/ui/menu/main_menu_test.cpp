/*
 * Plays the main menu the way a player does: a test opens it through ScreenNav, clicks or presses
 * keys and pad, and then reads the menu or the screen that follows. The fixture registers a bare
 * match screen whose factory stores the requested match in `started`, so a test can tell what
 * would be played. Screens are replaced as tests move about, so menu() looks up the current one at
 * each call. Offers, hooks, the forced style and the player's data are static, and tests set them
 * before they open the menu that reads them.
 */
#include "ui/menu/main_menu.h"

#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "core/settings.h"
#include "net/next_match.h"
#include "platform/auth_service.h"
#include "ui/choices/menu_badges.h"
#include "ui/choices/play_modal.h"
#include "ui/menu/coming_soon.h"
#include "ui/menu/member.h"
#include "ui/menu/menu_hooks.h"
#include "ui/menu/menu_layouts.h"
#include "ui/menu/menu_offers.h"
#include "ui/menu/tavern_modes.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

constexpr std::string_view ENTRIES[] = {"PlayButton",       "ProfileButton", "DeckEditorButton", "GlossaryButton",
                                        "CollectionButton", "ShopButton",    "MissionsButton",   "QuitButton"};

class MainMenuTest : public PlayTest {
 protected:
  MainMenuTest() {
    ScreenNav::add_screen<MainMenu>();
    // The factory runs when the menu leads on to a match. It keeps the request and returns an
    // empty control, which tests know by its name.
    ScreenNav::add_screen(NextMatch::SCENE, [this] {
      started = NextMatch::take();
      auto screen = std::make_unique<Control>();
      screen->name = "Match";
      return screen;
    });
    // Comes last, so that the two screens added above are not taken for gaps.
    ComingSoon::fill_gaps();
  }
  ~MainMenuTest() override { MenuLayouts::forced_style.clear(); }

  MainMenu& open(std::string_view style = MenuLayouts::TAVERN) {
    MenuLayouts::forced_style = style;
    ScreenNav::go(ScreenNav::MAIN_MENU);
    stage.run_for(0.5);
    return menu();
  }
  static MainMenu& menu() { return dynamic_cast<MainMenu&>(*ScreenNav::current()); }
  static Control* badge(std::string_view entry) {
    // Gives null for an entry without a badge, since a dynamic_cast of null is null. The entry
    // itself has to exist.
    return dynamic_cast<Control*>(menu().entry(entry)->child(MenuBadges::NAME));
  }

  NextMatch started;
};

TEST_F(MainMenuTest, OnePressOnBattleStartsTheMatchThatWasPlayedLast) {
  open();
  stage.click(*menu().find_as<Button>("TavernBattle"));
  stage.run_for(0.1);
  EXPECT_EQ(ScreenNav::current()->name, "Match");
  // No mode has been chosen yet, so Battle falls back to a match against the computer.
  EXPECT_EQ(started.kind, NextMatch::Kind::computer);

  open().modes_menu->choose("local_button");
  EXPECT_EQ(menu().find_as<Label>("TavernBattleMode")->text(), tr("menu.play_2_players_local"));
  open();  // comes back from the match
  EXPECT_EQ(menu().find_as<Label>("TavernBattleMode")->text(), tr("menu.play_2_players_local"));
  stage.click(*menu().find_as<Button>("TavernBattle"));
  stage.run_for(0.1);
  EXPECT_EQ(started.kind, NextMatch::Kind::hotseat);

  open();
  stage.click(*menu().find_as<Control>("TavernProfile"));
  stage.run_for(0.1);
  EXPECT_FALSE(dynamic_cast<MainMenu*>(ScreenNav::current())) << "the own name leads to the profile";
  open();
}

TEST_F(MainMenuTest, KeysAndPadGoRoundThePlaquesAndOverToBattle) {
  InputHub::force_source(InputHub::Source::keyboard);
  open();
  EXPECT_EQ(focused(), "PlayButton");
  push(PadButton::up);
  EXPECT_EQ(focused(), "ProfileButton");
  press(Key::down);
  press(Key::right);
  EXPECT_EQ(focused(), "TavernBattle");
  push(PadButton::left);
  EXPECT_EQ(focused(), "PlayButton");
  push(PadButton::a);
  // In this look Play unfolds the list of modes beside the plaques, and the play modal stays shut.
  EXPECT_TRUE(menu().modes_menu->visible());
  EXPECT_FALSE(menu().play_modal->is_open());
  push(PadButton::b);
  EXPECT_FALSE(menu().modes_menu->visible());

  // Cancel has put the focus back on Play, so one step down reaches the collection, and Enter
  // leaves the menu through it.
  press(Key::down);
  press(Key::enter);
  stage.run_for(0.2);
  open();
  EXPECT_EQ(focused(), "CollectionButton") << "the way goes on where it left the menu";
  // Nothing was chosen during this visit, so the next opening starts at Play again.
  open();
  EXPECT_EQ(focused(), "PlayButton");
}

TEST_F(MainMenuTest, KeysGoDownThroughAModesOptionsToBattle) {
  InputHub::force_source(InputHub::Source::keyboard);
  const struct {
    const char *mode, *first;
    // The number of presses on Down that lead from the first option of the mode to Battle.
    int lines;
  } cases[] = {
      {"ai_button", "Choose_easy", 4}, {"local_button", "BoardButton", 2}, {"online_button", "RankedButton", 3}};
  for (const auto& [mode, first, lines] : cases) {
    // The reference holds for this round only, as the next open() may replace the menu and its
    // list.
    TavernModes& modes = *open().modes_menu;
    modes.toggle();
    modes.choose(mode);
    stage.settle();
    modes.find_as<Control>(first)->grab_focus();
    for (int line = 0; line < lines; ++line) press(Key::down);
    EXPECT_EQ(focused(), "TavernBattle") << mode;
  }
}

TEST_F(MainMenuTest, NothingLeavesTheWindowOrLiesOverAnother) {
  // Large numbers and the Spanish texts make the parts about as wide as they get, which is when
  // they would run into each other.
  sign_in_member({{"level", 99}, {"gold", 999999}, {"dust", 999999}, {"packs", {{"standard", 99}}}});
  for (const Vec2 window : {Vec2(1920, 1080), Vec2(1280, 720), Vec2(1440, 1080), Vec2(1080, 1920), Vec2(2560, 1080)}) {
    SCOPED_TRACE(window.x / window.y);
    stage.set_pixels(window);
    I18n::use_language("es");
    open();
    // One unit of tolerance on each side, so that rounding in the layout does not count as leaving
    // the window.
    const Rect screen = Rect({}, stage.size()).grown(1);
    std::vector<std::pair<std::string, Rect>> parts;
    for (const char* name : {"TavernProfile", "TavernPurse", "TavernNav", "QuitButton", "TavernMissions", "TavernDeck",
                             "TavernLogo", "TavernMagic"}) {
      const auto* part = menu().find_as<Control>(name);
      if (!part || !part->shown()) continue;  // tall windows do without some
      const Rect place = part->global_rect();
      // Clipping leaves a rectangle unchanged only if it lies wholly within the screen.
      EXPECT_EQ(place.clipped(screen), place) << name;
      // Ends the loop before the overlap check, so this name has to stay the last in the list:
      // names after it would not be looked at.
      if (name == std::string_view("TavernMagic")) break;  // the cards on the table may lie behind the deck's panel
      // Each part is compared with those before it, which covers every pair once.
      for (const auto& [other, taken] : parts) EXPECT_FALSE(place.overlaps(taken)) << name << " over " << other;
      parts.emplace_back(name, place);
    }
  }
}

TEST_F(MainMenuTest, ATurnedWindowGetsItsOtherFormOnceNoDialogIsOpen) {
  open();
  // A Ref does not keep the menu alive. It turns false when the menu is destroyed, which tells a
  // rebuilt menu from one that was merely laid out again.
  const Ref<MainMenu> before(menu());
  menu().play_modal->open();
  stage.set_pixels({1080, 1920});
  stage.run_for(0.2);
  // The window is upright by now, but an open dialog holds the rebuilding back, so that the player
  // does not lose it.
  ASSERT_TRUE(before);
  EXPECT_TRUE(menu().play_modal->is_open());
  // Closing the dialog releases the change that was held back, and the old menu goes.
  press(Key::escape);
  stage.run_for(0.2);
  EXPECT_FALSE(before);
  EXPECT_EQ(menu().find("TavernNav"), nullptr) << "it has no list of plaques there";

  Fx::force_tweens = 1;  // so that the way to the next screen takes a while
  menu().play_modal->open();
  stage.set_pixels({1920, 1080});
  stage.run_for(0.2);
  // Closing the dialog makes the waiting rebuild due at the very moment the menu is told to go to
  // the match. With tweens running, the two overlap, and a rebuilt menu must not take the place of
  // the match.
  menu().play_modal->close_view();
  menu().go(NextMatch::SCENE);
  stage.run_for(2);
  EXPECT_EQ(ScreenNav::current()->name, "Match") << "what was chosen there comes first";
}

TEST_F(MainMenuTest, BadgesTellMembersWhatWaits) {
  open();
  for (const std::string_view entry : ENTRIES) EXPECT_FALSE(badge(entry)) << entry;  // a guest

  sign_in_member({{"tutorialDone", true}, {"packs", {{"standard", 2}, {"collection", 0}, {"gift", 10}}}},
                 R"({"missions": [{"state": "COMPLETED"}, {"state": "ACTIVE"}, {"state": "CLAIMED"}]})");
  open();
  const auto text = [&](std::string_view entry) { return badge(entry)->all<Label>().front()->text(); };
  // All kinds of packs are added up: 2 + 0 + 10 = 12, and counts above 9 are cut to 9+.
  EXPECT_EQ(text("ShopButton"), "9+");
  // Of the three missions only the completed one counts, as its reward still waits to be claimed.
  EXPECT_EQ(text("MissionsButton"), "1");
  EXPECT_TRUE(badge("PlayButton")->all<Label>().empty());  // a dot
  EXPECT_FALSE(badge("CollectionButton"));

  // The open menu follows new data at once: its own pack badge shows 3 without another open().
  Economy::set_collection({{"packs", {{"standard", 3}}}});
  EXPECT_EQ(menu().entry("ShopButton")->child("TavernPackBadge")->all<Label>().front()->text(), "+3");

  // Applying badges repeatedly has to replace the old one. Otherwise each refresh would hang
  // another badge on the same button.
  MenuBadges::apply(menu());
  MenuBadges::apply(menu());
  int shown = 0;
  for (const auto& child : menu().entry("ShopButton")->children()) shown += child->name == MenuBadges::NAME;
  EXPECT_EQ(shown, 1);
  // A count of 0 takes the badge away instead of showing a zero.
  MenuBadges::set_count(*menu().entry("ShopButton"), 0);
  EXPECT_FALSE(badge("ShopButton"));
}

TEST_F(MainMenuTest, TheMissionsOfTodayAreCountedAsSoonAsTheServerAnswers) {
  // One mission is daily and one weekly, so the count for today is 1.
  sign_in_member({}, R"({"missions": [{"distribution": "DAILY"}, {"distribution": "WEEKLY"}]})");
  for (const Vec2 window : {Vec2(1920, 1080), Vec2(1080, 1920)}) {
    // Emptied before each opening, so that the number can only come from the answer the menu gets
    // after it has opened. Left over from the first window, the missions would hide a label that
    // is not refreshed.
    Economy::missions = Json::object();  // the game has just been started
    stage.set_pixels(window);
    open();
    EXPECT_EQ(menu().entry("MissionsButton")->all<Label>().back()->text(), tr("menu.tavern_missions_n", 1)) << window.x;
  }
}

TEST_F(MainMenuTest, AMenuThatStaysOpenOvernightShowsTheNewDay) {
  constexpr double DAY = DailyChallenge::SECONDS_PER_DAY;
  // With the daily challenge won today and the tutorial done, nothing waits behind Play, so it has
  // no badge.
  sign_in_member({{"tutorialDone", true}, {"daily", {{"last_won_day", DailyChallenge::today()}, {"streak", 1}}}});
  open();
  EXPECT_FALSE(badge("PlayButton"));
  menu().modes_menu->toggle();
  set_unix_time(unix_time() + DAY);
  // Long enough for the menu to look at the date again. The open list of modes holds the change
  // back.
  stage.run_for(11);
  EXPECT_TRUE(menu().modes_menu->visible()) << "the player may be typing a friend's code there";
  menu().modes_menu->close();
  // With the list closed, the next look at the date finds that the last win was yesterday, and the
  // badge appears.
  stage.run_for(11);
  EXPECT_TRUE(badge("PlayButton"));
}

TEST_F(MainMenuTest, ANewcomerIsOfferedTheTutorialOnce) {
  // Static, so that the hooks below can reach it without a capture. It is cleared by hand because
  // a static keeps its value if the test is repeated in one process.
  static std::string state;
  state.clear();
  MenuOffers::tutorial_offered = false;
  MenuHooks::tutorial_due = [] { return state.empty(); };
  MenuHooks::decline_tutorial = [] { state = "skipped"; };
  MenuHooks::prepare_tutorial = [] { NextMatch::set({.kind = NextMatch::Kind::tutorial}); };

  // Does not use open(), which would let 0.5 seconds pass. The offer ignores presses just after it
  // appears, and the click below has to fall into that time.
  ScreenNav::go(ScreenNav::MAIN_MENU);
  stage.run_for(0.2);
  ASSERT_TRUE(menu().offers->tutorial_offer());
  stage.click(*menu().find_as<Button>("PlayTutorial"));
  ASSERT_TRUE(menu().offers->tutorial_offer()) << "this press was meant for the menu";
  press(Key::escape);  // only its buttons close it
  ASSERT_TRUE(menu().offers->tutorial_offer());
  stage.run_for(0.5);
  stage.click(*menu().find_as<Button>("PlayTutorial"));
  stage.run_for(0.1);
  EXPECT_EQ(started.kind, NextMatch::Kind::tutorial);
  open();
  // The state is still empty, so the tutorial is still due: what prevents a second offer is
  // tutorial_offered, which holds for the whole run.
  EXPECT_FALSE(menu().offers->tutorial_offer());

  MenuOffers::tutorial_offered = false;  // the next run
  open();
  stage.click(*menu().find_as<Button>("SkipTutorial"));
  EXPECT_EQ(state, "skipped");
  MenuOffers::tutorial_offered = false;
  open();
  // Here the flag is cleared as for a new run, but the refusal has been stored, so tutorial_due
  // answers no.
  EXPECT_FALSE(menu().offers->tutorial_offer());
  // The hooks are static too and would otherwise reach into the tests that follow.
  MenuHooks::tutorial_due = nullptr, MenuHooks::decline_tutorial = MenuHooks::prepare_tutorial = nullptr;
}

TEST_F(MainMenuTest, AMemberWithoutANameIsAskedForOne) {
  // Keeps the callback that the menu hands to its prompt, so that the test can confirm a name
  // without a real dialog.
  static std::function<void()> confirm;
  MenuHooks::name_prompt = [](std::function<void()> confirmed) {
    confirm = std::move(confirmed);
    return std::make_unique<Control>();
  };
  open();
  EXPECT_FALSE(menu().offers->name_prompt());  // a guest
  sign_in_member({{"nameConfirmed", true}});
  open();
  EXPECT_FALSE(menu().offers->name_prompt());
  sign_in_member({{"nameConfirmed", false}});
  AuthService::profile = {{"username", "wren"}};  // else whatever service runs on this machine is asked for it
  open();
  EXPECT_TRUE(menu().offers->name_prompt());
  // The prompt has to go as soon as the name is confirmed, without the menu being opened again.
  confirm();
  EXPECT_FALSE(menu().offers->name_prompt());
  MenuHooks::name_prompt = nullptr;
}

TEST_F(MainMenuTest, TheLookIsKeptAndAStrangeOneIsTheUsual) {
  EXPECT_EQ(MenuLayouts::saved_style(), MenuLayouts::TAVERN);
  MenuLayouts::save_style("palace");
  // A style that is not known can be stored, but reading it gives the tavern.
  EXPECT_EQ(MenuLayouts::saved_style(), MenuLayouts::TAVERN);
  MenuLayouts::save_style(MenuLayouts::CLASSIC);
  EXPECT_EQ(MenuLayouts::saved_style(), MenuLayouts::CLASSIC);
  EXPECT_EQ(MenuLayouts::next_style(MenuLayouts::CLASSIC), MenuLayouts::STAGE);
  // An empty style is not a known one and still has a successor, the same as that of CLASSIC.
  EXPECT_EQ(MenuLayouts::next_style(""), MenuLayouts::STAGE);
}

TEST_F(MainMenuTest, LabelsBreakWhereBothLinesAreAlike) {
  // Short labels stay on one line even if they have spaces. Otherwise the break goes where the
  // lines differ least: "Play versus" and "computer" are 11 and 8 letters long, against 4 and 15
  // for the other break. "Open the shop" gives 4 and 8 or 8 and 4, and the earlier break wins.
  for (const auto& [text, shown] :
       {std::pair("Collection", "Collection"), std::pair("Play vs AI", "Play vs AI"),
        std::pair("Open the shop", "Open\nthe shop"), std::pair("Play versus computer", "Play versus\ncomputer")})
    EXPECT_EQ(MenuLayouts::two_lines(text), shown);
}

}  // namespace
}  // namespace qm
