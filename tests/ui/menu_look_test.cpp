// The profile offers the looks of the menu one after the other; coming back shows the chosen one, also after a restart.
#include "ui/game.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_layouts.h"
#include "ui/progress/profile_screen.h"

namespace qm {
namespace {

class MenuLookTest : public GameTest {};

TEST_F(MenuLookTest, IsChosenInTheProfileAndStays) {
  std::string look(MenuLayouts::DEFAULT);
  ScreenNav::go(MainMenu::SCENE);
  for (size_t i = 0; i < std::size(MenuLayouts::ALL); ++i) {
    stage.run_for(0.2);
    stage.click(*dynamic_cast<MainMenu&>(*ScreenNav::current()).entry("ProfileButton"));
    stage.run_for(0.2);
    stage.click(*ScreenNav::current()->find_as<Button>("MenuLayout"));
    press(Key::escape);
    stage.run_for(0.2);
    look = MenuLayouts::next_style(look);
    ASSERT_EQ(dynamic_cast<MainMenu&>(*ScreenNav::current()).layout_style, look);
  }
  const std::string folder = user_path("");
  reset_process_state();
  set_user_folder(folder);
  EXPECT_EQ(MenuLayouts::saved_style(), look);
}

}  // namespace
}  // namespace qm
