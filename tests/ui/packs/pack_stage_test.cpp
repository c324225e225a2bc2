/*
 * Runs the shop, the picker and the opening on a hidden stage with real drawing, where packs are
 * shown in 3D if GL, the models and the effects settings allow it, and flat otherwise. The fixture
 * signs a player in with packs in stock, and `open_one` walks the whole way from the shop's button
 * to the summary, checking at each screen which of the two forms is used. Other tests project
 * points of the 3D scene back onto the stage, to tap packs and to compare the torn edge with the
 * reported seam. The last one counts nodes, GL objects and heap bytes before and after a hundred
 * openings.
 */
#include <GLES3/gl3.h>
#include <malloc.h>

#include <cmath>

#include "base/platform.h"
#include "scene/stage.h"
#include "server/rules/game_service_memory.h"
#include "support/fixture.h"
#include "ui/packs/pack_carousel.h"
#include "ui/packs/pack_finish_picker.h"
#include "ui/packs/pack_opening.h"
#include "ui/packs/pack_stage_3d.h"
#include "ui/packs/pack_tile.h"
#include "ui/packs/sealed_pack.h"
#include "ui/packs/shop_screen.h"
#include "ui/toolkit/agents.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {
namespace {

// A shop that is really drawn, on a hidden stage.
class PackStageTest : public Fixture {
 protected:
  explicit PackStageTest(bool display = true) : stage({.pixels = {480, 270}, .display = display, .hidden = true}) {
    install_agents(stage);
    service.sign_in("Wren");
    service.player("Wren").packs["standard"] = 3;
  }
  // The folder is shared by the whole program, so it is restored here even when a failed ASSERT
  // leaves a test early.
  ~PackStageTest() override { PackModel::folder = "assets/board3d/"; }
  ShopScreen& shop() {
    ScreenNav::show(std::make_unique<ShopScreen>());
    stage.run_for(0.2);
    return static_cast<ShopScreen&>(*ScreenNav::current());
  }
  // Opens a pack, from the button to the last card. It has to be shown in 3D when `in_space`, else flat.
  void open_one(bool in_space) {
    ShopScreen& screen = shop();
    EXPECT_EQ(screen.find("PackStage3D") != nullptr, in_space);
    stage.click(*screen.tile("standard")->stock);
    stage.run_for(0.5);
    // ASSERT, because the pointer is used next; it returns from this helper alone, not from the
    // test that called it.
    ASSERT_NE(screen.picker(), nullptr);
    EXPECT_EQ(screen.picker()->carousel().space() != nullptr, in_space);
    stage.click(*screen.picker()->find_as<Button>("PackFinishOpen"));
    stage.run_for(0.5);
    PackOpening* ceremony = screen.ceremony();
    ASSERT_NE(ceremony, nullptr);
    EXPECT_EQ(ceremony->find("PackStage3D") != nullptr, in_space);
    EXPECT_EQ(ceremony->cards().size(), 5u);
    ceremony->reveal_next();
    stage.run_for(0.5);
    ceremony->skip();
    EXPECT_EQ(ceremony->phase(), PackOpening::Phase::summary);
    EXPECT_TRUE(ceremony->all_revealed());
    ceremony->finish();
    stage.run_for(0.1);
  }
  Stage stage;
  GameServiceMemory service;
};

TEST_F(PackStageTest, PacksOpenInSpaceWithoutModelsAndWithFewEffects) {
  if (no_display()) GTEST_SKIP() << "no OpenGL here";
  open_one(true);
  // Without model files the same walk has to fall back to the flat form.
  PackModel::folder = "assets/no_models/";
  open_one(false);
  // The models are back before effects are reduced, so the flat form can now come from that
  // setting alone.
  PackModel::folder = "assets/board3d/";
  Fx::set_reduced(true, false);
  open_one(false);
  Fx::set_reduced(false, false);
}

class NoDisplayTest : public PackStageTest {
 protected:
  // With the display switched off on purpose this test does not skip, and so it also runs on
  // machines without OpenGL.
  NoDisplayTest() : PackStageTest(false) {}
};
TEST_F(NoDisplayTest, PacksOpenWithoutADisplay) { open_one(false); }

// A tap brings a pack at the side to the front, takes the one in front, and changes nothing beside the packs.
TEST_F(PackStageTest, ATapChoosesAPackOfTheRing) {
  if (no_display()) GTEST_SKIP() << "no OpenGL here";
  auto& picker = shop().add<PackFinishPicker>();
  // Keeps the picker open after a choice, so that a second tap on the front pack can show whether
  // it reports twice.
  picker.hold_until_closed = true;
  std::vector<std::string> taken;
  picker.chosen.connect([&](const std::string& finish) { taken.push_back(finish); });
  ASSERT_TRUE(picker.open("standard", "crimson", 3));
  stage.settle();
  const PackCarousel& carousel = picker.carousel();
  const PackRing& ring = carousel.ring();
  const int count = static_cast<int>(ring.ids().size()), first = ring.front();
  const auto tap = [&](int index) {
    const auto* holder = carousel.find_as<Node3D>("PackHolder_" + std::to_string(index % count));
    // Goes from the holder's position in space to a place in the 3D view, then to one on the
    // stage, where a pointer can click.
    stage.click(carousel.space()->to_global(carousel.space()->place_of(holder->position)));
    stage.run_for(0.5);
  };
  // Counted from whichever pack is in front at that time; `count - 2` forward is the same as 2
  // back.
  for (const int aside : {1, 2, count - 2}) {  // to the right, farther to the right, and to the left
    const int wanted = (ring.front() + aside) % count;
    tap(wanted);
    EXPECT_EQ(ring.front(), wanted);
    EXPECT_NEAR(ring.angle(wanted), 0, 1e-3f);
    EXPECT_EQ(picker.selected_id(), ring.ids()[static_cast<size_t>(wanted)]);
  }
  stage.click(carousel.global_rect().position + Vec2(2, 0.5f * carousel.size().y));
  stage.run_for(0.5);
  // The three taps moved on by 1 + 2 + (count - 2), a full round and one more, and the click at
  // the left edge added nothing.
  EXPECT_EQ(ring.front(), (first + 1) % count);
  EXPECT_TRUE(taken.empty());
  tap(ring.front()), tap(ring.front());
  EXPECT_EQ(taken, std::vector{picker.selected_id()}) << "once";
}

// The pen follows the line that the stage reports, so the foil must tear there, however the pack leans.
TEST_F(PackStageTest, TheSeamIsWhereTheFoilTears) {
  if (no_display()) GTEST_SKIP() << "no OpenGL here";
  stage.set_pixels({1920, 1080});
  for (const int direction : {1, -1}) {
    auto& shown = stage.root().add<PackStage3D>();
    EXPECT_EQ(shown.seam_line_local()[0], shown.seam_line_local()[1]) << "nothing is set up yet";
    ASSERT_TRUE(shown.setup("standard", true));
    shown.cover();
    shown.set_framing(0.75f, 0.055f);
    shown.set_tear_dir(direction), shown.set_tear(0.6f);
    shown.view.set_update(Viewport::Update::never);
    stage.settle();
    // Plays 1.2 seconds by hand, as the pack moves with time and the seam has to fit wherever it
    // leans by then.
    for (int i = 0; i < 60; ++i) shown.update(0.02);
    const auto* seam = shown.find_as<Item3D>("PackSeam");
    ASSERT_NE(seam, nullptr);
    const TearSwipe::Seam line = shown.seam_line_local();
    const Vec2 along = (line[1] - line[0]).normalized();
    float apart = 0, count = 0;
    for (const Shape3D::Corner& corner : seam->shape->corners()) {
      if (std::abs(corner.uv.y - 0.75f) > 0.01f) continue;  // the body's edge
      const Vec2 at = shown.place_of(Vec3(seam->global_transform() * glm::vec4(corner.position, 1)));
      // The cross product with a unit vector is the signed distance from the line, so corners on
      // either side of it cancel out and the average tells whether the line runs through the
      // middle of the tear.
      apart += (at - line[0]).cross(along), ++count;
    }
    // Too few matching corners would make the average meaningless, and none at all would divide by
    // zero.
    ASSERT_GT(count, 12);
    EXPECT_LT(std::abs(apart / count), 2) << direction;
    EXPECT_EQ(shown.pack()->seam->number("dir"), direction);
    shown.free_later();
  }
}

// What GL and the program keep.
struct Kept {
  int nodes = 0, buffers = 0, textures = 0;
  size_t bytes = 0;
};
TEST_F(PackStageTest, AHundredPacksLeaveNothingBehind) {
  if (no_display()) GTEST_SKIP() << "no OpenGL here";
  stage.set_pixels({64, 36});
  ShopScreen& screen = shop();
  const Json pulls = Json::array({{{"item", "card:Gate Warden"}, {"rarity", "rare"}}});
  // Holding these references keeps the pictures loaded throughout, so they count equally before
  // and after.
  std::vector<TextureRef> read{Texture::load(PackFinishes::entry("crimson", "standard").texture)};  // once is enough
  for (const PackFinish& finish : PackFinishes::for_kind("standard")) read.push_back(PackModel::small_picture(finish));
  const auto open = [&](int times) {
    for (int i = 0; i < times; ++i) {
      auto& picker = screen.add<PackFinishPicker>();
      picker.open("standard", "crimson", 1);
      stage.frame();
      picker.close_quietly();
      auto& pack = screen.add<PackOpening>();
      pack.open(pulls, i % 2 ? "standard" : "collection", "crimson");
      stage.run_for(0.2, 0.1);
      pack.reveal_next();
      stage.run_for(0.6, 0.2);
      pack.finish();
      stage.frame();
    }
  };
  const auto kept = [&] {
    // GL cannot list its objects, so names from 1 to 19999 are probed; an object with a higher
    // name would go unnoticed.
    constexpr unsigned NAMES = 20000;
    Kept now;
    stage.root().each_below([&](Node&) { ++now.nodes; });
    for (unsigned name = 1; name < NAMES; ++name) now.buffers += glIsBuffer(name), now.textures += glIsTexture(name);
    const auto memory = mallinfo2();
    // Large blocks are mapped separately by malloc and appear in `hblkhd`, not in `uordblks`, so
    // both are needed.
    now.bytes = memory.uordblks + memory.hblkhd;
    return now;
  };
  // Two rounds with each kind of pack fill whatever is kept for reuse, so that the first count
  // does not mistake it for growth.
  open(4);
  const Kept before = kept();
  // With a limit of 10 MB further down, a lasting loss of more than about 100 kB per round would
  // show.
  open(100);
  const Kept after = kept();
  EXPECT_EQ(after.nodes, before.nodes);
  EXPECT_LE(after.buffers, before.buffers);
  EXPECT_LE(after.textures, before.textures + 2) << "some wait to be used again";
  // Pictures are read a few milliseconds a frame: on a busy machine some are still on their way.
  EXPECT_LT(static_cast<double>(after.bytes), static_cast<double>(before.bytes) + 10e6);
}

}  // namespace
}  // namespace qm
