// Large cards, drawn on a hidden stage: once their pictures are there, a frame that moves them makes no new ones.
#include "cardkit/face_cache.h"
#include "core/catalogue/card_db.h"
#include "scene/gl_context.h"
#include "scene/stage.h"
#include "support/fixture.h"
#include "support/gl_watch.h"
#include "ui/cards/art_motion_host.h"
#include "ui/cards/card_art_flip.h"
#include "ui/cards/card_immersive.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/fx.h"

namespace qm {
namespace {

// Counts what drawing creates, on a small hidden stage with a real GL context behind it.
class LargeDrawingTest : public Fixture {
 protected:
  // What the second of two equal runs makes
  template <class Move>
  int made_by(Move move) {
    constexpr int FRAMES = 40;
    // Frames 0 to 39 fill the caches, and the counters are noted at frame 40. Both runs pass the
    // same shares, 0, 0.025 up to 0.975, so the second one meets only poses that were drawn
    // before.
    int before = 0;
    size_t composed = 0;
    for (int frame = 0; frame < 2 * FRAMES; ++frame) {
      if (frame == FRAMES) before = GlWatch::made, composed = FaceCache::composed();
      move(static_cast<float>(frame % FRAMES) / FRAMES);
      stage.frame(0.05);  // what comes by itself is there after the first run
    }
    EXPECT_EQ(FaceCache::composed(), composed);
    return GlWatch::made - before;
  }
  Stage stage{{.pixels = {480, 270}, .hidden = true}};
};

TEST_F(LargeDrawingTest, AMovingCardMakesNoPictures) {
  auto& card = stage.root().add<CardArtFlip>(Vec2{342, 504}, CardArtFlip::Shown{CardDB::card_named("Sentinel Prime")});
  card.set_position({700, 200});
  ArtMotionHost::play_on_face(*card.face, ArtMotionHost::DETAIL);
  // Proves that the watch counts at all; without it the zeros below would mean nothing.
  EXPECT_GT(GlWatch::made, 0);
  EXPECT_EQ(made_by([&card](float share) { card.turn_to({6.28f * share, 0.3f * share}); }), 0);
  // Gone before the next view is measured, so that its drawing does not mix into those numbers.
  card.free_later();

  CardImmersive& view = *CardImmersive::open(stage.root(), CardDB::card_named("Line Captain"));
  EXPECT_EQ(made_by([&view](float share) { view.seek_move(share); }), 0);
}

TEST_F(LargeDrawingTest, TheArtStaysUntilAPageHasLoadedTheText) {
  // Once with the faces changing gradually and once with reduced motion, where they switch at
  // once: both have to wait for the text.
  for (const auto& [name, reduced] : {std::pair{"Line Captain", false}, {"Sentinel Prime", true}}) {
    Fx::set_reduced(reduced, false);
    auto& card = stage.root().add<CardView>();
    card.setup(CardDB::card_named(name), {.art_face = true, .lazy_detail = true});
    auto& large = stage.root().add<CardArtFlip>(Vec2{342, 504}, CardArtFlip::Shown{card.def});
    const CardFaceLab &art = *card.faces().back(), &large_art = *large.face;
    stage.run_for(0.5);
    // From here on loading is held back, so the text face has nothing to show and the art must not
    // give way to it.
    all_is_late = true;
    card.set_detail(true), large.set_full_art(false);
    stage.run_for(0.5);
    EXPECT_TRUE(art.visible() && large_art.visible()) << name;
    large.set_full_art(true);
    // Turning back during the wait must leave no half-faded art behind.
    EXPECT_EQ(large_art.tint.a, 1) << "the player turns back meanwhile";
    large.set_full_art(false);
    // As soon as loading goes on, the pending change is carried out without another call.
    all_is_late = false;
    stage.run_for(0.5);
    EXPECT_FALSE(art.visible() || large_art.visible()) << name;
  }
}

}  // namespace
}  // namespace qm
