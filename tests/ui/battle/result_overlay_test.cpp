#include "ui/battle/result_overlay.h"

#include "core/player/economy.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {
namespace {

class ResultOverlayTest : public PlayTest {
 protected:
  static ResultOverlay& open_screen() {
    ScreenNav::show(std::make_unique<Control>());
    ScreenNav::current()->cover();
    ScreenNav::current()->set_theme(UITheme::make());
    return ScreenNav::current()->add<ResultOverlay>();
  }
  void click(Control& control) {
    stage.settle();
    stage.click(control);
    stage.run_for(0.1);
  }
  ResultOverlay& overlay = open_screen();
};

TEST_F(ResultOverlayTest, TheResultShowsOnlyTheTabsThatItHas) {
  std::string pressed;
  const auto choice = [&](const char* name) {
    return ResultOverlay::Choice{name, [&pressed, name] { pressed = name; }};
  };
  overlay.open("Won", "After 6 turns", choice("again"));
  EXPECT_FALSE(overlay.back()) << "there is nothing to go back to";
  auto summary = std::make_unique<Control>(), rewards = std::make_unique<Control>();
  Control &stats = *summary, &gains = *rewards;
  gains.set_minimum({100, 5000});
  overlay.show_summary(std::move(summary));
  EXPECT_TRUE(stats.shown());
  Button& tab = *overlay.find_as<Button>("TabRewards");
  EXPECT_FALSE(tab.shown());
  overlay.show_rewards(std::move(rewards));
  click(tab);
  EXPECT_TRUE(gains.shown());
  EXPECT_FALSE(stats.shown());
  EXPECT_LE(overlay.panel->global_rect().bottom(), stage.size().y);
  EXPECT_GE(overlay.panel->global_rect().top(), 0);

  overlay.open("Leave?", "", choice("leave"), choice("stay"));
  EXPECT_FALSE(tab.shown());
  EXPECT_TRUE(overlay.back());
  EXPECT_EQ(pressed, "stay");
  click(*overlay.primary);
  EXPECT_EQ(pressed, "leave");
}

TEST_F(ResultOverlayTest, WhoTakesUpTheKeysFindsTheAdvisedAnswerFirst) {
  std::string pressed;
  overlay.open("Leave?", "", {"leave", [&] { pressed = "leave"; }}, {"stay", [&] { pressed = "stay"; }});
  overlay.advise_against_first();
  stage.click({5, 5});
  while (pressed.empty()) press(Key::enter);
  EXPECT_EQ(pressed, "stay");
}

// Rewards arrive last, but members look for them first.
TEST_F(ResultOverlayTest, MembersSeeTheirRewardsFirst) {
  const auto answer = std::exchange(Economy::signed_member_answer, [] { return true; });
  overlay.open("Won", "", {"again"});
  Economy::signed_member_answer = answer;
  auto rewards = std::make_unique<Control>();
  const Control& gains = *rewards;
  overlay.show_summary(std::make_unique<Control>());
  overlay.show_rewards(std::move(rewards));
  EXPECT_TRUE(gains.shown());
}

}  // namespace
}  // namespace qm
