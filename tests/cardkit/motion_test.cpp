/*
 * Checks how keyed tracks become poses, how a player takes layers and emblems through their
 * phases, and how keyword effects come and go. The sampler tests pass a time in directly; the
 * others start something and let the stage run, so what they expect depends on the sum of the
 * run_for calls so far. Signals are counted to show that an ending is told once and not early.
 */
#include "base/json.h"
#include "cardkit/card_kit.h"
#include "cardkit/keyword_layer.h"
#include "cardkit/motion_player.h"
#include "scene/stage.h"
#include "support/fixture.h"

namespace qm {
namespace {

class MotionTest : public Fixture {
 protected:
  Stage stage{{.display = false}};
};

TEST_F(MotionTest, KeysHoldOutsideAndEaseBetween) {
  const MotionSequence sequence = read_motion(parse_json(R"({"enter": 1, "hold": 2, "exit": 0.5, "tracks": [
      {"layer": "card", "prop": "rotation", "keys": [[0.2, 0], [1, 720]]},
      {"layer": "card", "prop": "scale", "keys": [[0, 1.22], [1, 1, "out_quad"]]},
      {"layer": "card", "prop": "scale_x", "keys": [[0, 2]]},
      {"layer": "card", "prop": "offset_y", "keys": [[0, -34], [1, 0]]}]})"));
  EXPECT_EQ(MotionSampler::value(sequence.tracks[0], 0), 0);
  // 0.6 lies halfway between the keys at 0.2 and 1, which gives half of 720. Before the first key
  // and after the last one the nearest value holds.
  EXPECT_NEAR(MotionSampler::value(sequence.tracks[0], 0.6), 360, 0.01);
  EXPECT_EQ(MotionSampler::value(sequence.tracks[0], 9), 720);
  // An even pace would give 1.11 at the middle; out_quad has done three quarters of the way by
  // then, 1.22 - 0.75 * 0.22 = 1.055.
  EXPECT_LT(MotionSampler::value(sequence.tracks[1], 0.5), 1.11) << "it is faster at first";
  const MotionPose start = MotionSampler::pose(sequence, "card", 0);
  // scale and scale_x multiply: 1.22 * 2 = 2.44 across, while the height keeps 1.22.
  EXPECT_FLOAT_EQ(start.scale.x, 2.44f);
  EXPECT_FLOAT_EQ(start.scale.y, 1.22f);
  EXPECT_FLOAT_EQ(start.offset.y, -34);
  EXPECT_EQ(MotionSampler::pose(sequence, "art", 0), MotionPose());
  EXPECT_DOUBLE_EQ(MotionSampler::key_time(sequence, 2.5), 2.5);
  // The exit starts at 1 + 2 = 3 and lasts 0.5, so 3.25 is halfway out and maps to the middle of
  // the enter time, 0.5.
  EXPECT_NEAR(MotionSampler::key_time(sequence, 3.25), 0.5, 1e-9) << "leaving runs the keys back";
}

TEST_F(MotionTest, ArtPlaysItsIntroThenIdlesAndReturnsToRest) {
  auto& card = stage.root().add<KitCard>();
  auto& player = card.add<MotionPlayer>();
  const Json idle = {{"enter", 1},
                     {"tracks", {{{"layer", "Character"}, {"prop", "offset_y"}, {"keys", {{0, 0}, {1, 5}}}}}}};
  player.setup(
      card,
      ArtMotion::read(
          {{"intro",
            {{"enter", 0.5}, {"tracks", {{{"layer", "Character"}, {"prop", "scale"}, {"keys", {{0, 2}, {0.5, 1}}}}}}}},
           {"idle", idle}}));
  int intros = 0;
  player.on_intro_finished.connect(player, [&] { ++intros; });
  player.chain_idle = true;
  player.play_intro();
  // The first pose is applied by play_intro() itself, before any time has passed, so the layer
  // never shows at rest first.
  EXPECT_FLOAT_EQ(card.pose("Character").scale.x, 2);
  // This passes the intro's 0.5 seconds, and chain_idle lets the idle follow, which is why the
  // player is still playing.
  stage.run_for(0.6);
  EXPECT_EQ(intros, 1);
  EXPECT_TRUE(player.playing());
  stage.run_for(0.4);
  EXPECT_GT(card.pose("Character").offset.y, 0);
  player.restore_rest();
  EXPECT_FALSE(player.playing());
  EXPECT_FALSE(card.in_layers());

  // Starting at the end tells that the intro is finished at once, without the stage running.
  player.play_intro(MotionPlayer::Start::at_end);
  EXPECT_EQ(intros, 2);
}

TEST_F(MotionTest, AnEmblemStaysUntilItIsToldToLeave) {
  CardKit::set_ranks(parse_json(R"([{"id": "mastery", "levels": [{"color": "#b0794a"}]}])"));
  // The rank lists a single level and the element asks for level 3, yet it must still get an
  // animation.
  auto& element =
      stage.root().add<RankElement>("mastery", Json{{"rank", "mastery"}, {"level", "3"}, {"w", 50}, {"h", 40}});
  EXPECT_GT(element.animation().length(), 0);
  auto& player = element.add<MotionPlayer>();
  player.setup(element);
  // With loop_hold the hold phase does not run out, so ten seconds bring no finish; leave() is
  // what lets the exit play.
  player.loop_hold = true;
  int finished = 0;
  player.on_finished.connect(player, [&] { ++finished; });
  player.play_intro();
  stage.run_for(10);
  EXPECT_EQ(finished, 0);
  player.leave();
  stage.run_for(1);
  EXPECT_EQ(finished, 1);
}

TEST_F(MotionTest, KeywordMomentsPass) {
  auto& layer = stage.root().add<KeywordLayer>();
  layer.set_size({148, 218});
  KeywordEffect barrier{.id = "barrier", .effect = "dome", .color = "5fa8ff"};
  // The layer with the moment "lost" is what gives the barrier something to play when it goes;
  // gain_red has none.
  barrier.layers.push_back({"dome", "lost", nullptr, Json::object()});
  layer.set_looks({barrier, {.id = "gain_red", .moment_only = true}});
  EXPECT_EQ(layer.shown_ids(), (std::vector<std::string>{"barrier", "gain_red"}));
  EXPECT_TRUE(layer.has_lost_moment("barrier"));
  EXPECT_FALSE(layer.has_lost_moment("gain_red"));
  EXPECT_FALSE(layer.flash("gain_blue"));
  EXPECT_TRUE(layer.flash("gain_red", 0.5));
  layer.shatter("barrier");
  EXPECT_EQ(layer.moments(), 2u);
  layer.set_looks({});  // the state is gone, its shell still bursts
  // The flash of 0.5 seconds is over by 0.6, while the burst lasts longer and is gone by 0.9.
  stage.run_for(0.6);
  EXPECT_EQ(layer.moments(), 1u);
  stage.run_for(0.3);
  EXPECT_EQ(layer.moments(), 0u);
}

}  // namespace
}  // namespace qm
