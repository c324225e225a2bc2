/*
 * Tests the chooser of modes behind Play, the dialog for the opponent and the tavern's list, which
 * starts matches through that same chooser. hear() connects the chooser's signals to one string,
 * so a test acts, calls take() and compares the words with what should have been asked for. take()
 * also empties the string, so each check sees only what has happened since the last.
 * TavernModesTest adds the list and two plain buttons in place of the tavern's own.
 */
#include "ui/choices/play_modal.h"

#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "ui/choices/ai_modal.h"
#include "ui/choices/ai_setup.h"
#include "ui/choices/board_modal.h"
#include "ui/choices/board_picker.h"
#include "ui/choices/match_options.h"
#include "ui/choices/mode_tile.h"
#include "ui/choices/online_modes.h"
#include "ui/menu/match_starts.h"
#include "ui/menu/tavern_modes.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/screen.h"

namespace qm {
namespace {

// Says what a chooser asks for.
void hear(PlayModal& chooser, std::string& said) {
  // `said` is held by reference, so it has to outlive the signals. Each word ends with a space, so
  // that several requests can be told apart in one string.
  const auto say = [&said](const char* word) { return [&said, word] { said += std::string(word) + " "; }; };
  chooser.conquest_requested.connect(say("conquest"));
  chooser.ai_started.connect(say("ai"));
  chooser.local_started.connect(say("local"));
  chooser.ranked_requested.connect(say("ranked"));
  chooser.daily_requested.connect(say("daily"));
  chooser.expedition_requested.connect(say("expedition"));
  chooser.closed.connect(say("closed"));
  // Modes without a signal of their own arrive here by name: a quick match gives "quick ", a room
  // with a code "join:ABCD2 ".
  chooser.online_requested.connect([&said](const std::string& mode, const std::string& code) {
    said += mode + (code.empty() ? "" : ":" + code) + " ";
  });
}

class ChooserTest : public PlayTest {
 protected:
  ChooserTest() {
    // ScreenNav takes over the screen, so the pointer is fetched before the move. `hall` and
    // `chooser` own nothing and hold as long as this screen stays.
    auto made = std::make_unique<Screen>();
    made->dress();
    hall = made.get();
    ScreenNav::show(std::move(made));
    chooser = &hall->add<PlayModal>();
    hear(*chooser, said);
  }
  std::string take() { return std::exchange(said, ""); }
  Screen* hall;
  PlayModal* chooser;
  std::string said;
};

TEST_F(ChooserTest, EachTileLeadsWhereItSays) {
  const struct {
    ModeTile* tile;
    const char* asked;
  } tiles[] = {{chooser->campaign_button, "conquest "},
               {chooser->local_button, "local "},
               {chooser->tutorial_tile, "tutorial "},
               {chooser->daily_tile, "daily "},
               {chooser->expedition_tile, "expedition "}};
  for (const auto& [tile, asked] : tiles) {
    chooser->open();
    stage.settle();
    stage.click(*tile);
    // The chooser closes after a choice but does not say "closed ", which is kept for leaving it
    // without one.
    EXPECT_EQ(take(), asked);
    EXPECT_FALSE(chooser->is_open());
  }
}

TEST_F(ChooserTest, ADoubleTapOnATileOnlyOpensItsPage) {
  chooser->open();
  stage.run_for(0.5);
  // The place is noted before the first tap. That tap changes the page, so the second one lands on
  // whatever lies there now, and it must not start anything.
  const Vec2 tile = chooser->online_button->global_rect().center();
  for (int i = 0; i < 2; ++i) tap(tile), stage.run_for(0.15);
  EXPECT_EQ(chooser->page(), PlayModal::Page::online);
  EXPECT_EQ(take(), "");
}

TEST_F(ChooserTest, CancelGoesBackPageByPageAndLeavesTheBoardsFirst) {
  chooser->open();
  chooser->show_page(PlayModal::Page::ai);
  chooser->board_modal->open();
  stage.settle();
  // Three cancels undo one layer each: the boards, then the page for the computer, then the
  // chooser itself.
  press(Key::escape);
  EXPECT_FALSE(chooser->board_modal->is_open());
  EXPECT_EQ(chooser->page(), PlayModal::Page::ai);
  push(PadButton::b);
  EXPECT_EQ(chooser->page(), PlayModal::Page::main);
  press(Key::escape);
  // Closing what is already closed must not report it again: "closed " may appear just once.
  chooser->close_view();
  stage.settle();
  EXPECT_EQ(take(), "closed ");
}

TEST_F(ChooserTest, RoomCodesAreReadAsPeopleWriteThem) {
  const struct {
    // Case, dashes and spaces do not matter, so "ab-c d2" asks for ABCD2. What remains must have
    // five characters: four and six are refused, and so are codes with the letter O or with the
    // digits 0 and 1, which are easily mixed up.
    const char *typed, *asked;
  } codes[] = {{"ab-c d2", "join:ABCD2 "}, {"ABCD", ""}, {"ABCD23", ""}, {"ABCO2", ""}, {"ABC01", ""}};
  for (const auto& [typed, asked] : codes) {
    chooser->open();
    chooser->show_page(PlayModal::Page::online);
    stage.settle();
    chooser->online->code_field->set_text("");
    stage.click(*chooser->online->code_field);
    stage.type(typed);
    // The field keeps the dash and the space as typed and only turns letters into capitals. They
    // are taken out when the code is sent.
    EXPECT_EQ(chooser->online->code_field->text(), upper(typed));
    press(Key::enter);
    EXPECT_EQ(take(), asked) << typed;
    // An empty `asked` means the code was refused: the chooser stays open and says what is
    // missing.
    EXPECT_EQ(chooser->is_open(), !*asked);
    EXPECT_EQ(chooser->online->status_label->text(), *asked ? "" : tr("online.enter_room_code"));
  }
}

TEST_F(ChooserTest, OptionsCountAtOnceAndAllButTurnsAreKept) {
  MatchOptions& options = *chooser->options;
  chooser->open();
  stage.settle();
  stage.click(*options.objectives_button);
  stage.click(*options.turn_mode_button);
  EXPECT_EQ(options.objectives_button->text(), tr("menu.objectives_off"));
  EXPECT_EQ(options.turn_mode_button->text(), tr("menu.turn_mode_on"));
  // Turn mode lives in a static variable and is not written to the settings, while the objectives
  // are stored at once.
  EXPECT_TRUE(MatchOptions::turn_mode);
  EXPECT_FALSE(MatchConfig::saved_objectives());
  EXPECT_EQ(read_user_file("settings.cfg").find("turn"), std::string::npos);
}

TEST_F(ChooserTest, AChosenStrengthStaysPressedAndUnknownOnesAreIgnored) {
  AISetup& setup = *chooser->chooser;
  std::string heard;
  setup.changed.connect(
      [&](const std::string& level, const std::string& style) { heard += level + "/" + style + " "; });
  chooser->open();
  chooser->show_page(PlayModal::Page::ai);
  stage.settle();
  // The second press on the same button reports the choice again instead of releasing it.
  for (int i = 0; i < 2; ++i) stage.click(*setup.difficulty.buttons[2]);
  // An unknown level changes nothing and is not reported, so `heard` holds just the two presses.
  setup.choose_difficulty("master");
  EXPECT_EQ(heard, "hard/random hard/random ");
  EXPECT_TRUE(setup.difficulty.buttons[2]->pressed());
  EXPECT_FALSE(setup.difficulty.buttons[0]->pressed());
  EXPECT_EQ(setup.difficulty.about->text(), tr("ai.level_hard_desc"));
  // For an unknown level the name falls back to that of the normal one.
  EXPECT_EQ(AISetup::level_name("master"), tr("ai.level_normal"));
}

TEST_F(ChooserTest, TheOpponentsOwnDialogStartsOrIsLeft) {
  auto& dialog = hall->add<AIModal>();
  dialog.started.connect([&] { said += "started "; });
  dialog.closed.connect([&] { said += "left "; });
  for (const bool start : {true, false}) {
    dialog.open();
    stage.settle();
    stage.click(start ? *dialog.start_button : *dialog.close_button);
    EXPECT_FALSE(dialog.is_open());
  }
  // Starting closes the dialog without "left ", so each of the two rounds adds exactly one word.
  EXPECT_EQ(take(), "started left ");
}

// ---- The tavern's list ----

class TavernModesTest : public ChooserTest {
 protected:
  TavernModesTest() {
    play = &button(*hall, {20, 20, 300, 80}, "PlayButton");
    battle = &button(*hall, {1500, 900, 300, 80}, "Battle");
    modes = &hall->add<TavernModes>(*chooser, *play, *hall);
    // Beside the Play button, which ends at x = 320, so that the list does not cover it and Play
    // can be clicked again.
    modes->set_position({380, 100});
    play->on_pressed.connect([this] { modes->toggle(); });
    battle->on_pressed.connect([this] { modes->launch(); });
    stage.settle();
  }
  Button *play, *battle;
  TavernModes* modes;
};

TEST_F(TavernModesTest, TheChosenModeIsKeptAndStartsWithOnePressOnBattle) {
  const struct {
    const char *mode, *asked;
    // Whether the mode has options. If so, choosing it unfolds them and the list stays open. If
    // not, the list closes at once.
    bool options;
  } cases[] = {{"campaign_button", "conquest ", false}, {"ai_button", "ai ", true},
               {"online_button", "quick ", true},       {"expedition_tile", "expedition ", false},
               {"daily_tile", "daily ", false},         {"local_button", "local ", true},
               {"tutorial_tile", "tutorial ", false}};
  for (const auto& [mode, asked, options] : cases) {
    stage.click(*play);
    stage.settle();
    EXPECT_FALSE(modes->options_panel->visible()) << "it opens folded";
    stage.click(*modes->row(mode));
    stage.settle();
    EXPECT_EQ(modes->visible(), options) << mode;
    EXPECT_EQ(modes->options_panel->visible(), options) << mode;
    EXPECT_EQ(TavernModes::saved_mode(), mode);
    // Where the list is still open, Battle starts the mode all the same and closes it.
    stage.click(*battle);
    stage.settle();
    EXPECT_EQ(take(), asked);
    EXPECT_FALSE(modes->visible() || chooser->is_open());
  }
  // "ranked" is not the name of a row, so the saved mode falls back to the computer.
  write_user_file("settings.cfg", "[game]\ntavern_mode=\"ranked\"\n");
  EXPECT_EQ(TavernModes::saved_mode(), "ai_button");
}

TEST_F(TavernModesTest, CancelAndPressesBesideCloseItButNotWhileBoardsAreChosen) {
  modes->toggle();
  modes->choose("ai_button");
  stage.settle();
  stage.click(*modes->find_as<Button>("BoardButton"));
  stage.settle();
  // The first Escape closes the boards and leaves the list open. The second reaches the list.
  press(Key::escape);
  EXPECT_TRUE(modes->visible());
  press(Key::escape);
  EXPECT_FALSE(modes->visible());
  stage.click(*play);
  for (const bool stays : {true, false}) {  // the first may be half of a double press
    stage.click(*play);
    EXPECT_EQ(modes->visible(), stays) << "the entry closes what it opened";
    stage.run_for(0.5);
  }
}

}  // namespace
}  // namespace qm
