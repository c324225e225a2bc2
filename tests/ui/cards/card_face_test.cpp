/*
 * Builds card faces on a test stage and checks when they load, when their views process frames,
 * and how reveal, tilt and outline act on them. Nearly all faces come from the fixture's face(),
 * which reads the member card at each call and hands the face to a cell of its own. Tests move
 * that cell to bring a face on or off the screen, run the stage so that time passes, then read the
 * face's state. The later tests check the swing, frame, back and keyword layer that work beside a
 * face.
 */
#include "ui/cards/card_face_lab.h"

#include "cardkit/kit_card_view.h"
#include "core/catalogue/card_db.h"
#include "core/player/match_config.h"
#include "ui/cards/card_back_view.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/keyword_layers.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class CardFaceTest : public PlayTest {
 protected:
  CardFaceTest() : card(CardDB::card_named("Grand Paladin")) {}
  // Each call adds a new cell of card size and lets it adopt the face, so the returned reference
  // lives as long as the cell keeps it. The face fills its cell, which is why tests move the
  // parent and not the face.
  CardFaceLab& face(const CardFaceLab::Options& options = {}, Vec2 at = {100, 100}) {
    auto& cell = stage.root().add<Control>();
    cell.set_rect({at, BOX});
    auto made = std::make_unique<CardFaceLab>();
    made->setup(card, true, options);
    return cell.adopt(std::move(made));
  }
  static constexpr Vec2 BOX = CardGeometry::CARD_SIZE;
  CardRef card;
};

TEST_F(CardFaceTest, WhenAFaceLoads) {
  EXPECT_TRUE(face().is_loaded()) << "at once";
  // A face that loads later is still empty when setup returns. It gets its turn within 0.05 s even
  // while hidden, and load_now() does not wait for that turn.
  CardFaceLab& later = face({.load_later = true});
  later.hide();
  EXPECT_FALSE(later.is_loaded());
  stage.run_for(0.05);
  EXPECT_TRUE(later.is_loaded()) << "in its turn, seen or not";
  CardFaceLab& needed = face({.load_later = true});
  needed.load_now();
  EXPECT_TRUE(needed.is_loaded());

  const CardFaceLab::Options defer{.defer_load = true};
  // Deferring has no effect here although x = 5000 is off the screen, because earlier faces have
  // already shown this card. The next line therefore changes the member card, so that the
  // following face has something left to wait for.
  EXPECT_TRUE(face(defer, {5000, 100}).is_loaded()) << "it was shown before";
  card = CardDB::card_named("Plague Queen");
  CardFaceLab& deferred = face(defer, {5000, 100});
  stage.run_for(0.2);
  EXPECT_TRUE(deferred.is_waiting());
  // Bringing the cell onto the screen ends the wait. Before this, 0.2 s off the screen had not
  // loaded the face.
  static_cast<Control*>(deferred.parent())->set_position({100, 100});
  stage.run_for(0.05);
  EXPECT_TRUE(deferred.is_loaded());
  EXPECT_FALSE(deferred.is_waiting());
  EXPECT_EQ(face({.draw_card = false}).view(), nullptr);
}

TEST_F(CardFaceTest, OnlySeenFacesWork) {
  CardFaceLab& seen = face();
  stage.run_for(0.2);
  EXPECT_TRUE(seen.view()->processing());
  // Leaving the screen is noticed only as time runs, so the stage runs before the check. Hovering
  // and pausing below act at once, and a pause wins over a hover.
  static_cast<Control*>(seen.parent())->set_position({9000, 0});
  stage.run_for(0.2);
  EXPECT_FALSE(seen.view()->processing());
  seen.set_hovered(true);
  EXPECT_TRUE(seen.view()->processing()) << "the pointer is on it";
  seen.set_paused(true);
  EXPECT_FALSE(seen.view()->processing());
  seen.set_hovered(false);
  seen.set_paused(false);
  stage.run_for(0.2);
  EXPECT_FALSE(seen.view()->processing()) << "still off the screen";
}

TEST_F(CardFaceTest, TheRevealCutsAtAHeightOfTheView) {
  CardFaceLab& one = face();
  one.set_reveal(0.5f);
  // Half a reveal puts the edge at 0.64 / 1.28 = 0.5.
  EXPECT_NEAR(one.view()->canvas_material()->number("edge"), 0.64f / 1.28f, 1e-4f);
  one.set_reveal(CardFaceLab::REVEAL_FULL);
  // A full reveal trades the reveal material for the one from premultiplied(). With keep_reveal
  // the material stays, with its edge at 2.
  EXPECT_EQ(one.view()->canvas_material(), CardFaceLab::premultiplied());
  CardFaceLab& kept = face({.keep_reveal = true});
  kept.set_reveal(CardFaceLab::REVEAL_FULL);
  EXPECT_EQ(kept.view()->canvas_material()->number("edge"), 2);
}

TEST_F(CardFaceTest, PointsFollowTheLeaningCard) {
  CardFaceLab& one = face();
  stage.settle();
  const Polygon flat = one.outline_polygon(), resting = one.tilted_outline();
  // The tilted outline has one point more than the flat one, so the loop compares only the points
  // that both have.
  ASSERT_EQ(resting.size(), flat.size() + 1);
  for (size_t i = 0; i < flat.size(); ++i) EXPECT_LT((flat[i] - resting[i]).length(), 0.5f);
  const Vec3 key = one.tilt_key();
  // Driving the tilt from outside stops the view's own processing until release_tilt(). Hiding and
  // showing in between must not disturb the driven tilt.
  one.drive_tilt({1, 1}, 0, true);
  EXPECT_TRUE(CardFaceLab::key_changed(key, one.tilt_key()));
  EXPECT_FALSE(one.view()->processing()) << "who drives the tilt does all of it";
  const Vec3 driven = one.tilt_key();
  one.hide(), one.show();
  stage.run_for(0.1);
  EXPECT_EQ(one.tilt_key(), driven);
  const Vec2 middle = BOX / 2;
  // The transform and project_flat() have to agree on the middle of the card, while the corner
  // must really have moved under the tilt.
  EXPECT_LT((one.tilt_transform() * middle - one.project_flat({middle})[0]).length(), 0.01f);
  EXPECT_GT((one.project_flat({Vec2{0, 0}})[0]).length(), 0.5f);

  const Polygon emblem = one.element_quad("mastery");
  ASSERT_EQ(emblem.size(), 4u);
  // The points run so that point 1 lies to the right of point 0 and point 3 below it. A name the
  // face does not have gives an empty polygon.
  EXPECT_GT(emblem[1].x, emblem[0].x);
  EXPECT_GT(emblem[3].y, emblem[0].y);
  EXPECT_TRUE(one.element_quad("nothing").empty());
  one.release_tilt();
  EXPECT_TRUE(one.view()->processing());

  // Without a loaded view there is nothing to project: flat points come back unchanged, and unit
  // points land at NOWHERE.
  CardFaceLab unloaded;
  EXPECT_EQ(unloaded.project_flat({{3, 4}}), (Polygon{{3, 4}}));
  EXPECT_EQ(unloaded.project_unit({}).x, CardFaceLab::NOWHERE);
}

TEST_F(CardFaceTest, SwingsRunInFixedSteps) {
  Swing still, fast, slow;
  still.step({500, 0}, 0);
  EXPECT_EQ(still.tilt, Vec2());
  // Both swings are held, so the two steps differ only in their time. A step of 1 s must end where
  // one of MAX_DELTA does.
  fast.held = slow.held = true;
  fast.step({900, 0}, 1), slow.step({900, 0}, Swing::MAX_DELTA);
  EXPECT_EQ(fast.tilt, slow.tilt) << "a long frame counts for a tenth of a second";
  EXPECT_GT(fast.tilt.x, 0);
  EXPECT_GT(fast.lift, 0);
  EXPECT_FALSE(fast.is_settled());
  for (int i = 0; i < 60; ++i) fast.step({}, 0.1);
  EXPECT_TRUE(fast.is_settled());
  fast.reset();
  EXPECT_TRUE(fast.held);
}

TEST_F(CardFaceTest, FramesLeaveTheOutlineToTheirFaces) {
  auto& frame = stage.root().add<CardFrame>().setup({1, 0, 0}, 3);
  EXPECT_EQ(frame.shown_face(), nullptr);
  CardFaceLab &first = face(), &second = face();
  frame.register_face(first), frame.register_face(second);
  EXPECT_FALSE(first.outline_at_rest);
  frame.set_hot(true);
  EXPECT_TRUE(second.outline_hot());
  EXPECT_EQ(second.outline_width(), 3);
  // Hiding the first face passes the frame on to the second. Once both are hidden, it falls back
  // to the first.
  first.hide();
  EXPECT_EQ(frame.shown_face(), &second);
  second.hide();
  EXPECT_EQ(frame.shown_face(), &first);

  const std::vector<GlowRing> rings = CardFrame::glow_rings({CardFrame::pentagon(BOX)});
  ASSERT_EQ(rings.size(), size_t(CardFrame::GLOW_RINGS));
  EXPECT_EQ(rings[3].distance, 6);
  // Each ring repeats its first point at the end, so that the line closes.
  EXPECT_EQ(rings[3].line.front(), rings[3].line.back());
  Canvas canvas;
  CardFrame::draw_glow_rings(canvas, rings, {1, 1, 1}, 0.005f);
  EXPECT_TRUE(canvas.empty());
}

TEST_F(CardFaceTest, BacksThatNobodyKnowsAreTheUsualOne) {
  auto& back = stage.root().add<CardBackView>().setup("nothing like it");
  EXPECT_EQ(back.back_id, "default");
  EXPECT_TRUE(back.is_lab());
  EXPECT_TRUE(back.lab_card()->shows_back({0, 0, 9}));
  EXPECT_TRUE(back.pentagon);
  back.setup("crimson", true, {}, false);
  EXPECT_EQ(back.back_id, "crimson");
  EXPECT_FALSE(back.pentagon);
}

TEST_F(CardFaceTest, KeywordsKeepOffTheGems) {
  auto& layer = stage.root().add<KeywordLayer>();
  KeywordLayers::fit(layer, card);
  // fit() measures the layer as it is now, so it has to be called again after the size is set.
  EXPECT_TRUE(layer.outline().empty()) << "it has no size yet";
  layer.set_size(BOX);
  KeywordLayers::fit(layer, card);
  EXPECT_EQ(layer.clear_rects().size(), 4u);
  KeywordLayers::fit(layer, card, &face());
  EXPECT_EQ(layer.clear_rects().size(), 1u);
  EXPECT_EQ(layer.effect_zones().size(), 3u);
}

}  // namespace
}  // namespace qm
