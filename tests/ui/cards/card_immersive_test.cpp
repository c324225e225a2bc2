/*
 * Opens the large view of a card's art on a moving stage and checks where it looks, how it closes
 * and when it reports its arrival. Views come from the fixture's open(), which adds their closed
 * and finished signals to two counters, so the counts run on over all views of one test. The last
 * test stands apart and checks how ArtFacts tells a figure from a ground in a picture painted by
 * hand.
 */
#include "ui/cards/card_immersive.h"

#include "core/catalogue/card_db.h"
#include "ui/cards/art_facts.h"
#include "ui/cards/card_skins.h"
#include "ui/toolkit/metal_text.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class ImmersiveTest : public PlayTest {
 protected:
  ImmersiveTest() : PlayTest(true) { stage.settle(); }
  CardImmersive& open(const char* card = "Kraken") {
    // The counters are connected after the view has opened, so a signal sent inside
    // CardImmersive::open() itself would not be counted.
    auto& view = *CardImmersive::open(stage.root(), CardDB::card_named(card));
    view.closed.connect([this] { ++closed; });
    view.finished.connect([this] { ++finished; });
    return view;
  }
  int closed = 0, finished = 0;
};

TEST_F(ImmersiveTest, TheEyeGlidesOverTheArtAndNeverBeyondIt) {
  // A wide, a tall and a square window leave different amounts of art beyond the edges, and the
  // shares below test the start, the way and the end of the move.
  for (const Vec2 window : {Vec2{1920, 1080}, {1080, 1920}, {800, 800}}) {
    stage.set_pixels(window);
    for (CardRef card : CardDB::load_cards()) {
      CardImmersive& view = open(card->name.c_str());
      stage.frame();
      ASSERT_TRUE(view.lab()) << card->name;
      for (const float share : {0.0f, 0.4f, 1.0f}) {
        view.seek_move(share);
        const Rect seen = view.visible_rect(), art = view.art_rect();
        EXPECT_GE(seen.left(), art.left()) << card->name;
        EXPECT_LE(seen.right(), art.right()) << card->name;
        EXPECT_GE(seen.top(), art.top()) << card->name;
        EXPECT_LE(seen.bottom(), art.bottom()) << card->name;
        // Not all art has a focus. Where there is one, it must stay in sight during the whole
        // move.
        if (view.focus()) EXPECT_TRUE(seen.contains(*view.focus())) << card->name;
      }
      view.close();
    }
  }
}

TEST_F(ImmersiveTest, ATapClosesItAndADragLooksAround) {
  CardImmersive& view = open();
  stage.settle();
  stage.drag({400, 400}, {500, 400});
  EXPECT_EQ(closed, 0);
  // 100 pixels turn the look by 0.4. At that rate the next 400 would bring it to 2, but the offset
  // stops at 1.
  EXPECT_NEAR(view.look_offset().x, 0.4f, 0.01f);
  view.drag_by({400, 0});
  EXPECT_EQ(view.look_offset().x, 1);
  // A drag of 8 pixels still counts as a tap and closes the view.
  stage.drag({400, 400}, {408, 400});
  EXPECT_EQ(closed, 1);
  open();
  press(Key::escape);
  EXPECT_EQ(closed, 2);
  stage.run_for(6);
  EXPECT_EQ(finished, 0) << "it had not arrived";
}

TEST_F(ImmersiveTest, ItArrivesOnceAndWithoutMotionAtOnce) {
  open();
  // The two runs end 0.2 s before and 0.2 s after the arrival, so the signal must fall between
  // them and come once.
  stage.run_for(CardImmersive::MOVE_TIME - 0.2);
  EXPECT_EQ(finished, 0);
  stage.run_for(0.4);
  EXPECT_EQ(finished, 1);
  Fx::set_reduced(true, false);
  const CardImmersive& still = open();
  // With reduced motion there is no glide, yet finished still has to come, or whoever waits for it
  // would hang.
  EXPECT_FALSE(still.is_moving());
  stage.settle();
  EXPECT_EQ(still.title()->ancestor<Control>()->tint.a, 1);
  EXPECT_EQ(finished, 2);

  // The root is shared by all tests, so it is set back at the end. The checks in between are
  // EXPECTs, which do not leave the test early.
  CardSkins::skins_root = "nowhere";
  CardImmersive& none = open();
  stage.run_for(0.5);
  EXPECT_FALSE(none.lab());
  EXPECT_EQ(finished, 2) << "nobody may wait for one that cannot be shown";
  CardSkins::skins_root = CardSkins::ROOT;
}

TEST_F(ImmersiveTest, TheDarkBehindTheCrossGrowsWithItsButton) {
  auto& button = *open().find("Close")->as_control();
  button.set_minimum({62, 62});  // as on a phone
  stage.settle();
  EXPECT_EQ(button.size(), Vec2(62, 62));
  EXPECT_EQ(button.parent()->as_control()->size(), button.size());
}

TEST_F(ImmersiveTest, FiguresAreToldFromGrounds) {
  Image picture(40, 60);
  const auto fill = [&](int left, int top, int right, int bottom) {
    // Right and bottom are exclusive, and later fills add to the same picture.
    for (int y = top; y < bottom; ++y)
      for (int x = left; x < right; ++x) picture.set_pixel(x, y, {1, 1, 1});
  };
  fill(10, 30, 30, 60);
  const ArtFacts figure = ArtFacts::read(picture);
  EXPECT_EQ(figure.opaque, (std::array{false, true, false, false}));
  // Shares of the picture: 10/40 and 30/60 for the corner, 20/40 and 30/60 for the size.
  EXPECT_EQ(figure.figure, Rect(0.25f, 0.5f, 0.5f, 0.5f));
  fill(30, 30, 40, 60);
  const ArtFacts cut_off = ArtFacts::read(picture);
  // The left side of the figure is as uncut as in an empty ArtFacts; only the edge that the new
  // fill touches changes.
  EXPECT_EQ(cut_off.cut[0], ArtFacts().cut[0]);
  EXPECT_EQ(cut_off.cut[1].front(), 0);
  EXPECT_EQ(cut_off.cut[1].back(), 1) << "its lower half reaches the right edge";
  fill(0, 0, 40, 60);
  EXPECT_TRUE(ArtFacts::read(picture).figure.empty()) << "a whole ground";
}

}  // namespace
}  // namespace qm
