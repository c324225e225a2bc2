/*
 * Checks that the row of loadout buttons in the menu mirrors its picker. The picker is opened by a
 * click on the row, choices are then made on it directly, and the texts of the buttons have to
 * follow each choice at once, while the picker is still open.
 */
#include "ui/menu/menu_loadout.h"

#include "core/i18n.h"
#include "ui/choices/loadout_picker.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {
namespace {

class MenuLoadoutTest : public PlayTest {};

TEST_F(MenuLoadoutTest, FollowsWhatIsChosenInItsPicker) {
  ScreenNav::show(std::make_unique<Control>());
  Control& menu = *ScreenNav::current();
  menu.cover();
  menu.set_theme(UITheme::make());
  MenuLoadout& row = MenuLoadout::add_to(menu, menu, [] {});
  stage.click(*row.character_button);
  stage.run_for(0.3);
  ASSERT_TRUE(row.picker->is_open());
  row.picker->picker->choose_character("greenmantle");
  row.picker->picker->choose_reprisal("levy");
  EXPECT_EQ(row.character_button->text(), tr("menu.loadout_character_s", "Thessa Greenmantle"));
  EXPECT_EQ(row.character_button->tooltip, "12 / 11 / 10");
  EXPECT_EQ(row.reprisal_button->text(), tr("menu.loadout_reprisal_s", "Village Levy"));
  // Another character drops the reprisal chosen before, and the button shows a dash.
  row.picker->picker->choose_character("hermit");
  EXPECT_EQ(row.reprisal_button->text(), tr("menu.loadout_reprisal_s", "-"));
  EXPECT_EQ(row.modules_button->text(), tr("menu.loadout_modules_n", 0));
}

}  // namespace
}  // namespace qm
