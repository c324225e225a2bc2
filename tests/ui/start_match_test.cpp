// From the choice of a match to its table, with every device that a player may hold.
#include "core/battle/battle_state.h"
#include "core/player/match_config.h"
#include "ui/battle/battle_view.h"
#include "ui/choices/ai_setup.h"
#include "ui/choices/board_modal.h"
#include "ui/choices/board_picker.h"
#include "ui/choices/match_options.h"
#include "ui/choices/mode_tile.h"
#include "ui/choices/play_modal.h"
#include "ui/game.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/tavern_modes.h"

namespace qm {
namespace {

enum class Device { mouse, keys, pad, touch };

// Every test runs once per device. The tests only say what is chosen; choose() does it by click,
// tap, keys or pad.
class StartMatchTest : public GameTest, public testing::WithParamInterface<Device> {
 protected:
  StartMatchTest() {
    // Set before come_home() builds the menu, so that it is built for the right kind of device.
    force_touch_device(GetParam() == Device::touch);
    come_home();
  }
  void come_home() {
    ScreenNav::show(std::make_unique<MainMenu>());
    chooser().open();
    stage.settle();
    if (by_focus()) step(Edge::top);  // the first key shows where the focus is
  }
  // Looked up anew on each call, because come_home() shows a new menu and a reference to the old
  // chooser would dangle. Outside the main menu the cast throws.
  PlayModal& chooser() { return *dynamic_cast<MainMenu&>(*ScreenNav::current()).play_modal; }
  static bool by_focus() { return GetParam() == Device::keys || GetParam() == Device::pad; }

  void step(Edge side) {
    // Both tables are indexed by Edge and so have to keep its order: left, top, right, bottom.
    constexpr Key KEYS[] = {Key::left, Key::up, Key::right, Key::down};
    constexpr PadButton BUTTONS[] = {PadButton::left, PadButton::up, PadButton::right, PadButton::down};
    if (GetParam() == Device::keys)
      press(KEYS[static_cast<int>(side)]);
    else
      push(BUTTONS[static_cast<int>(side)]);
  }
  // Steps along the longer part of the way, or along the other part where that leads nowhere.
  void walk_to(Control& target) {
    // At most 30 rounds, so a target that cannot be reached ends in a failure and not in an
    // endless loop.
    for (int steps = 0; steps < 30 && stage.focused() != &target; ++steps) {
      Control* before = stage.focused();
      ASSERT_NE(before, nullptr);
      const Vec2 way = target.global_rect().center() - before->global_rect().center();
      // With the target 300 to the right and 100 down, the first step goes right. If the focus has
      // not moved after it, the second goes down.
      const Edge across = way.x > 0 ? Edge::right : Edge::left, along = way.y > 0 ? Edge::bottom : Edge::top;
      const bool upright = std::abs(way.y) > std::abs(way.x);
      step(upright ? along : across);
      if (stage.focused() == before) step(upright ? across : along);
    }
    ASSERT_EQ(focused(), target.name);
  }
  void choose(Control& target) {
    SCOPED_TRACE(target.name);
    switch (GetParam()) {
      case Device::mouse: stage.click(target); break;
      case Device::touch: tap(target.global_rect().center()); break;
      case Device::keys:
        walk_to(target);
        press(Key::enter);
        break;
      case Device::pad: walk_to(target); push(PadButton::a);
    }
    // Half a second for a page or dialog to open or close, as the next choice needs its controls
    // in place.
    stage.run_for(0.5);
  }
  const Battle& table() { return dynamic_cast<BattleView&>(*ScreenNav::current()).battle(); }
};

TEST_P(StartMatchTest, EachDifficultyOnAChosenBoardIsPlayedAndFoundAgain) {
  // One row for each difficulty, read by its index: level 1, for example, is played on "line7"
  // with the style "control". A further difficulty needs a further row.
  struct {
    const char *board, *style;
  } const cases[] = {{"duo", "aggressive"}, {"line7", "control"}, {"narrow_flank", "tempo"}};
  for (size_t level = 0; level < MatchConfig::AI_DIFFICULTIES.size(); ++level) {
    const auto& [board, style] = cases[level];
    choose(*chooser().options->board_button);
    choose(*chooser().board_modal->picker->entry_button(board));
    ASSERT_FALSE(chooser().board_modal->is_open());
    choose(*chooser().ai_button);
    choose(*chooser().chooser->difficulty.buttons[level]);
    // The buttons carry their style in the name, such as "Choose_tempo", so they are found without
    // relying on their order.
    for (Button* button : chooser().chooser->personality.buttons)
      if (button->name == std::string("Choose_") + style) choose(*button);
    choose(*chooser().ai_start_button);
    stage.run_for(0.1);
    ASSERT_NE(dynamic_cast<BattleView*>(ScreenNav::current()), nullptr);
    EXPECT_EQ(table().layout->id, board);
    EXPECT_TRUE(table().vs_ai);
    const ComputerOpponent rival = MatchConfig::ai_setup(1);
    EXPECT_EQ(rival.level, MatchConfig::AI_LEVELS[level]);
    EXPECT_EQ(rival.personality, style);

    // A new menu has to find the choices in what was saved, as nothing of the old one is left.
    come_home();
    chooser().show_page(PlayModal::Page::ai);
    EXPECT_TRUE(chooser().chooser->difficulty.buttons[level]->pressed());
    EXPECT_EQ(MatchConfig::saved_ai_personality(), style);
    EXPECT_EQ(MatchConfig::saved_board(), board);
    // Back to the first page, where the next round looks for the board button.
    chooser().show_page(PlayModal::Page::main);
    stage.settle();
  }
}

TEST_P(StartMatchTest, TheTavernsListLeadsThereToo) {
  // The chooser opened by the constructor is closed first, since this way begins at the menu's own
  // play button.
  chooser().close_view();
  stage.frame();
  auto& menu = dynamic_cast<MainMenu&>(*ScreenNav::current());
  ASSERT_NE(menu.modes_menu, nullptr);
  choose(*menu.play_button);
  choose(*menu.modes_menu->row("ai_button"));
  choose(*menu.modes_menu->find_as<Button>("Choose_hard"));
  choose(*menu.modes_menu->find_as<Button>("BoardButton"));
  // The menu may hold more than one of these dialogs, so the entry is taken from the one that is
  // open.
  for (BoardModal* boards : menu.all<BoardModal>())
    if (boards->is_open()) choose(*boards->picker->entry_button("wide_flank"));
  choose(*menu.find_as<Button>("TavernBattle"));
  stage.run_for(0.1);
  ASSERT_NE(dynamic_cast<BattleView*>(ScreenNav::current()), nullptr);
  EXPECT_EQ(table().layout->id, "wide_flank");
  EXPECT_EQ(MatchConfig::saved_ai_difficulty(), "hard");
}

TEST_P(StartMatchTest, TwoShareTheDevice) {
  bool closed = false;
  chooser().closed.connect([&] { closed = true; });
  choose(*chooser().local_button);
  stage.run_for(0.1);
  ASSERT_NE(dynamic_cast<BattleView*>(ScreenNav::current()), nullptr);
  EXPECT_FALSE(table().vs_ai);
  // Starting a match must not be reported as closing the chooser, or a listener would take it for
  // a player who has turned back.
  EXPECT_FALSE(closed);
}

INSTANTIATE_TEST_SUITE_P(With, StartMatchTest,
                         testing::Values(Device::mouse, Device::keys, Device::pad, Device::touch));

}  // namespace
}  // namespace qm
