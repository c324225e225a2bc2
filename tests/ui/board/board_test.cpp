#include "ui/board/battle_board.h"

#include "core/player/board_skins.h"
#include "ui/board/side_backdrop.h"
#include "ui/board/turn_timer_bar.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {
namespace {

class BoardTest : public PlayTest {
 protected:
  BattleBoard& board(const char* id) {
    auto& made = stage.root().adopt(std::make_unique<BattleBoard>(BoardLayout::get_layout(id), host, backs));
    made.cover();
    made.set_cell_size({60, 82});
    stage.run_for(0.1);
    return made;
  }
  static const SideBackdrop& backdrop(const BattleBoard& board, const char* name) {
    return *board.find_as<SideBackdrop>(name);
  }
  BattleHost host;
  std::array<std::string, 2> backs{"default", "crimson"};
};

TEST_F(BoardTest, LanesShareTheWidthByTheirSlots) {
  const BattleBoard& narrow = board("narrow_flank");  // 1, 3, 1
  const auto width = [&](int lane) { return narrow.lane_strips[lane]->parent()->parent()->as_control()->size().x; };
  EXPECT_NEAR(width(1) / width(0), 3.7f / 1.7f, 0.01f);
  EXPECT_EQ(width(0), width(2));
  ASSERT_EQ(narrow.player_slots.size(), 5u);
  for (int slot = 0; slot < 5; ++slot) {
    EXPECT_EQ(narrow.player_slots[slot]->slot_index, slot);
    EXPECT_GT(narrow.player_slots[slot]->global_rect().top(), narrow.enemy_slots[slot]->global_rect().bottom());
    EXPECT_EQ(narrow.enemy_slots[slot]->back_id, "crimson");
  }
  EXPECT_EQ(board("line7").lane_strips.size(), 1u);
}

TEST_F(BoardTest, ASkinLiesUnderItsOwnSideOnly) {
  BattleBoard& classic = board("classic");
  EXPECT_FALSE(backdrop(classic, "BackdropOwn").visible());
  BoardSkins::wear(0, "frost_hex");
  classic.refresh_side_skins();
  stage.run_for(0.1);
  EXPECT_TRUE(backdrop(classic, "BackdropOwn").visible());
  EXPECT_FALSE(backdrop(classic, "BackdropFoe").visible());
  const Rect skin = backdrop(classic, "BackdropOwn").global_rect();
  EXPECT_LT(skin.left(), classic.lane_strips.front()->global_rect().left());
  EXPECT_GT(skin.right(), classic.lane_strips.back()->global_rect().right());
  EXPECT_EQ(skin.top(), classic.lane_boxes_own[0]->global_rect().top());
  BoardSkins::reset_worn();
}

TEST_F(BoardTest, AFocusedLaneTakesItsColourBackAfterwards) {
  BattleBoard& classic = board("classic");
  classic.set_lane(1, LaneEffect::regen);
  const auto title = [&] { return classic.lane_headers[1]->theme_color("font_color"); };
  const Color usual = title();
  EXPECT_NE(usual, classic.lane_headers[0]->theme_color("font_color"));
  classic.focus_lane(1);
  EXPECT_EQ(title(), UITheme::ACCENT);
  classic.focus_lane(-1);
  EXPECT_EQ(title(), usual);
}

TEST_F(BoardTest, TheTimerBarWarnsInTime) {
  TurnTimerBar bar;
  const struct {
    double left, total;
    float used;
    Color color;
  } cases[] = {{30, 60, 0.5f, UITheme::PLAYER},
               {12, 60, 0.8f, UITheme::ACCENT},
               {5, 60, 0.9167f, UITheme::ENEMY},
               {0, 0, 0, UITheme::PLAYER},
               {-5, 60, 1, UITheme::ENEMY}};
  for (const auto& c : cases) {
    bar.set_time(c.left, c.total);
    EXPECT_NEAR(bar.used, c.used, 1e-4f);
    EXPECT_EQ(TurnTimerBar::color_for(bar.used), c.color);
  }
}

}  // namespace
}  // namespace qm
