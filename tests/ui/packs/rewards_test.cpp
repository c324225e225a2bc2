#include "core/i18n.h"
#include "core/player/progression_data.h"
#include "ui/packs/pack_art.h"
#include "ui/packs/reward_reveal.h"
#include "ui/packs/rewards_panel.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

Json item(int copies, int xp, int level) { return {{"copies", copies}, {"mastery", {{"xp", xp}, {"level", level}}}}; }

class RewardsTest : public PlayTest {
 protected:
  RewardsTest() : PlayTest(true) {
    ScreenNav::show(std::make_unique<Control>());
    host().cover();
    host().set_theme(UITheme::make());
  }
  static Control& host() { return *ScreenNav::current(); }
};

TEST_F(RewardsTest, TheDifferenceOfTwoCollections) {
  const Json before = {{"gold", 50},
                       {"xp", 380},
                       {"level", 2},
                       {"packs", {{"standard", 1}}},
                       {"items", {{"card:Alpha", item(1, 40, 0)}, {"card:Omega", item(1, 10, 0)}}},
                       {"campaign", {{"bedrock", 1}}}};
  Json after = {{"gold", 20}, {"dust", 5}, {"xp", 450}, {"level", 3}, {"packs", {{"standard", 3}}}};
  after["campaign"] = {{"bedrock", 3}};
  after["items"] = {{"card:Zeta", item(1, 0, 0)}, {"card:Alpha", item(2, 60, 0)}, {"card:Omega", item(1, 130, 1)}};
  const RewardDelta delta = RewardDelta::between(before, after);
  EXPECT_EQ(delta.gold, -30);
  EXPECT_EQ(delta.xp, 70);
  EXPECT_EQ(delta.packs, (std::vector<std::pair<std::string, int>>{{"standard", 2}}));
  EXPECT_EQ(delta.items, (std::vector<std::string>{"card:Zeta", "card:Alpha"})) << "in the newer order";
  ASSERT_EQ(delta.mastery.size(), 2u);
  EXPECT_EQ(delta.mastery[0].item, "card:Omega") << "what gained most is first";
  EXPECT_EQ(delta.campaign.at(0).to, 3);
  EXPECT_TRUE(RewardDelta::between(after, after).empty());
  EXPECT_FALSE(RewardDelta::between({{"gold", 5}}, {{"gold", 0}}).empty()) << "spending is a change";
}

TEST_F(RewardsTest, AFewCoinsTakeLessRoomThanMany) {
  auto& panel = host().add<RewardsPanel>();
  const auto height = [&](int gold) {
    RewardDelta delta;
    delta.gold = gold;
    panel.show_delta(delta);
    stage.settle();
    return panel.minimum_size().y;
  };
  EXPECT_LT(height(5), height(100));
}

TEST_F(RewardsTest, TheBarFillsOnceForEachLevel) {
  const int64_t per = get_int(ProgressionData::config("account"), "xp_per_level");
  auto& panel = host().add<RewardsPanel>();
  panel.set_size({1100, 500});
  RewardDelta delta;
  delta.gold = 120, delta.xp_from = per * 2 + per / 2, delta.xp = per * 2, delta.level_from = 3, delta.level_to = 5;
  panel.show_delta(delta);
  auto& bar = *panel.find_as<ProgressBar>("Bar");
  int emptied = 0;
  for (int frame = 0; frame < 240; ++frame) {
    const auto last = bar.value();
    stage.frame();
    if (bar.value() < last - 0.3) ++emptied;
  }
  EXPECT_EQ(emptied, 2);
  EXPECT_NEAR(bar.value(), 0.5, 0.01);
  EXPECT_EQ(panel.find_as<Label>("Caption")->text(), tr("rewards.level_up_n", 5));
  EXPECT_EQ(panel.find_as<Label>("Number")->text(), tr("rewards.gold_n", 120));
  EXPECT_EQ(panel.find("Dust"), nullptr);

  const auto gold_first = [&] {
    panel.show_delta(delta);
    stage.settle();
    return panel.find_as<Control>("Gold")->global_rect().top() < panel.find_as<Control>("Level")->global_rect().top();
  };
  force_touch_device(true);
  stage.device.scale = 2.5f;
  panel.set_size({560, 500});
  stage.set_pixels({2400, 1080});
  EXPECT_FALSE(gold_first());
  stage.set_pixels({1080, 1920});
  EXPECT_TRUE(gold_first()) << "before anything scrolls";
  force_touch_device(false);
}

TEST_F(RewardsTest, APackStandsOnTheDaisAsOne) {
  const RewardReveal* reveal = RewardReveal::open(&host(), {.pack = "standard"});
  EXPECT_TRUE(reveal->find_as<PackView>("Item"));
}

TEST_F(RewardsTest, ARewardIsContinuedOnce) {
  int finished = 0, called = 0;
  Control hidden;
  EXPECT_EQ(RewardReveal::open(nullptr, {}), nullptr);
  EXPECT_EQ(RewardReveal::open(&hidden, {}), nullptr);
  RewardReveal* reveal = RewardReveal::open(&host(), {.progress = 1.4f, .on_continue = [&] { ++called; }});
  ASSERT_NE(reveal, nullptr);
  reveal->finished.connect([&] { ++finished; });
  stage.run_for(0.5);
  EXPECT_EQ(reveal->find_as<ProgressBar>("Progress")->value(), 1);
  stage.set_pixels({1080, 1920});
  stage.run_for(0.1);
  EXPECT_NEAR(reveal->global_rect().size.y, stage.size().y, 0.01) << "also where it is enlarged";
  InputHub::force_source(InputHub::Source::keyboard);
  stage.run_for(0.1);
  for (int i = 0; i < 2; ++i) press(Key::enter);
  EXPECT_EQ(finished, 1);
  EXPECT_EQ(called, 1);
  stage.run_for(0.5);
  EXPECT_EQ(host().find(RewardReveal::NAME), nullptr);
}

}  // namespace
}  // namespace qm
