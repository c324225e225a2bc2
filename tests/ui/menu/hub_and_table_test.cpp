/*
 * Checks the hub and table styles of the main menu, partly through static functions that need no
 * screen (places, best_grid, preview_mission) and partly on a menu opened on the stage. The
 * fixture's open() forces a style, shows a new MainMenu and lets time pass, so that the layout has
 * settled before a test reads it. The forced style and Economy::missions are static and would
 * outlast a test, so the fixture's destructor puts both back.
 */
#include "core/i18n.h"
#include "core/player/economy.h"
#include "ui/menu/hex_stone.h"
#include "ui/menu/hub_promos.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_hub.h"
#include "ui/menu/menu_layouts.h"
#include "ui/menu/menu_table.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class HubAndTableTest : public PlayTest {
 protected:
  ~HubAndTableTest() override {
    MenuLayouts::forced_style.clear();
    Economy::missions = Json::object();
  }
  MainMenu& open(std::string_view style) {
    MenuLayouts::forced_style = style;
    ScreenNav::show(std::make_unique<MainMenu>());
    stage.run_for(0.2);
    // A current screen of another type makes this cast throw std::bad_cast instead of handing back
    // a wrong reference.
    return dynamic_cast<MainMenu&>(*ScreenNav::current());
  }
};

TEST_F(HubAndTableTest, AStoneIsPressedWithinItsSixSidesOnly) {
  MenuHexButton stone;
  // With a radius of 100 the stone is about 173 wide and 200 high and stands on a corner. Its left
  // side is upright from y = 50 to y = 150 and slopes inwards above that: at x = 2 the edge lies
  // near y = 48.8, so (2, 55) is inside and (2, 45) is not.
  const float radius = 100, width = MenuTable::SQRT3 * radius;
  stone.set_size({width, 2 * radius});
  EXPECT_TRUE(stone.hit({2, 2}));  // a box, until a look cuts it
  stone.six_sided = true;
  for (const auto& [at, inside] :
       {std::pair(Vec2(width / 2, radius), true), std::pair(Vec2(width / 2, 1), true), std::pair(Vec2(2, 55), true),
        std::pair(Vec2(2, 45), false), std::pair(Vec2(width - 2, 2 * radius - 45), false),
        std::pair(Vec2(-1, radius), false)})
    EXPECT_EQ(stone.hit(at), inside) << at.x << " " << at.y;
}

TEST_F(HubAndTableTest, StonesLieClockwiseAroundPlayAndApart) {
  for (size_t count = 1; count <= 9; ++count) {
    std::vector<Vec2> places = MenuTable::places(count);
    ASSERT_EQ(places.size(), count);
    // With y pointing down, a growing atan2 means clockwise. The angle jumps from pi to -pi on the
    // left of the centre, so the ring has to begin just past that jump for the angles to keep
    // rising.
    for (size_t i = 1; i < count; ++i)
      EXPECT_GT(std::atan2(places[i].y, places[i].x), std::atan2(places[i - 1].y, places[i - 1].x)) << i;
    // Play lies at the origin and joins after the check of the angles, since it has none of its
    // own. Two stones of radius 1 that touch side by side are SQRT3 apart, so the factor 1.05 asks
    // for a visible gap.
    places.push_back({});  // Play
    for (size_t i = 0; i < count; ++i)
      for (size_t j = i + 1; j <= count; ++j)
        EXPECT_GT((places[i] - places[j]).length(), MenuTable::SQRT3 * 1.05f) << count << ": " << i << ", " << j;
  }
}

TEST_F(HubAndTableTest, StonesKeepTheirTwoLinesThroughEverySize) {
  I18n::use_language("es");
  MainMenu& menu = open(MenuLayouts::TABLE);
  Button& entry = *menu.entry("DeckEditorButton");
  for (const Vec2 window : {Vec2(1280, 720), Vec2(1080, 1920), Vec2(1920, 1080)}) {
    // The tile is styled by hand before the window changes, and its text must come through both
    // with the line break in place.
    MenuTable::style_tile(entry, false, 100, 20);
    stage.set_pixels(window);
    stage.run_for(0.1);
    EXPECT_EQ(entry.text(), MenuLayouts::two_lines(tr("deck_editor.title")));
  }
}

TEST_F(HubAndTableTest, CardsOfTheHubAreAsLargeAsTheirRoomAllows) {
  struct Case {
    int cards;
    Vec2 room;
    int columns;
    float scale;
  };
  // No cards give the same grid as one card. Where two grids are equally large, the one with fewer
  // columns wins, and the scale stops at 1.05 even in a room of 5000 by 5000.
  for (const Case& each : {Case{1, {1480, 218}, 1, 1}, Case{0, {1480, 218}, 1, 1}, Case{16, {1284, 507.6f}, 8, 1.025f},
                           Case{5, {700, 446}, 3, 1},  // four would be as large
                           Case{1, {5000, 5000}, 1, 1.05f}, Case{25, {100, 100}, 5, 0.24f}}) {
    const MenuHub::CardGrid grid = MenuHub::best_grid(each.cards, each.room);
    EXPECT_EQ(grid.columns, each.columns) << each.cards;
    EXPECT_NEAR(grid.scale, each.scale, 0.001f) << each.cards;
  }
}

TEST_F(HubAndTableTest, TheHubPreviewsTheMissionToGoOnWith) {
  const auto mission = [](const char* id, const char* distribution, const char* state) {
    return Json{{"id", id}, {"distribution", distribution}, {"state", state}};
  };
  const Json weekly = mission("weekly", "WEEKLY", "ASSIGNED"), daily = mission("daily", "DAILY", "ASSIGNED"),
             done = mission("done", "DAILY", "COMPLETED"), other = mission("other", "WEEKLY", "ACTIVE"),
             claimed = mission("claimed", "DAILY", "CLAIMED");
  // An assigned mission comes first, daily before weekly, then a completed one that waits to be
  // claimed, then what is left. A claimed mission is not shown, even if it is the only one. The
  // order in the list does not decide: the first case has the weekly one in front.
  for (const auto& [missions, shown] :
       {std::pair(Json::array({weekly, daily, done}), "daily"), std::pair(Json::array({done, weekly}), "weekly"),
        std::pair(Json::array({claimed, other, done}), "done"), std::pair(Json::array({claimed, other}), "other"),
        std::pair(Json::array({claimed}), ""), std::pair(Json::array(), "")}) {
    Economy::missions = {{"missions", missions}};
    EXPECT_EQ(get_text(HubPromos::preview_mission(), "id"), shown);
  }
}

TEST_F(HubAndTableTest, NewsFromTheServerFillTheNoticesAnew) {
  MainMenu& menu = open(MenuLayouts::HUB);
  EXPECT_EQ(menu.find_as<Label>("MissionPreviewNote")->text(), tr("menu.tavern_sign_in"));
  Economy::missions = parse_json(R"({"missions": [{"state": "ASSIGNED", "objectives": [
      {"event": "MATCH_WON", "target": 3, "progress": 1}, {"event": "CARD_PLAYED", "target": 2, "progress": 2}]}]})");
  MenuHub::refresh(menu);
  EXPECT_FALSE(menu.find("MissionPreviewNote"));
  bool counted = false;
  // The count is summed over the objectives: progress 1 + 2 out of targets 3 + 2 reads 3 / 5.
  for (const Label* label : menu.find_as<Button>("HubMissions")->all<Label>()) counted |= label->text() == "3 / 5";
  EXPECT_TRUE(counted);
  // Both have to stay out of the focusable controls, so that keys and pad pass them by.
  for (const char* still_to_come : {"HubPass", "HubNews"})
    EXPECT_FALSE(contains(stage.focusable(), menu.find_as<Control>(still_to_come)));
  MenuHub::refresh(open(MenuLayouts::TABLE));  // nothing to fill there
}

}  // namespace
}  // namespace qm
