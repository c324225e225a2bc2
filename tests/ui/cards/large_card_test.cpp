// A card that is turned over in the hand, and what follows it: its marks, its crest and the motion of its art.
#include "base/json.h"
#include "cardkit/keyword_layer.h"
#include "cardkit/kit_card_view.h"
#include "core/catalogue/card_db.h"
#include "core/player/economy.h"
#include "ui/cards/art_motion_host.h"
#include "ui/cards/card_art_flip.h"
#include "ui/cards/mastery_crest_fx.h"
#include "ui/cards/mastery_emblem.h"
#include "ui/cards/tilt_overlay.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

// Tests here share one stage. Each call of flip adds another card at the same place, and the
// stage's root owns it, so the references stay good without any clean-up.
class LargeCardTest : public PlayTest {
 protected:
  LargeCardTest() : PlayTest(true) {}
  CardArtFlip& flip(const char* name = "Sentinel Prime") {
    auto& made = stage.root().add<CardArtFlip>(CARD, CardArtFlip::Shown{CardDB::card_named(name)});
    made.set_position({600, 200});
    // The pointer would otherwise add its own lean to the angles that the tests set;
    // ItLeansTowardThePointerInALightThatStays switches this on again.
    made.hover_tilt = false;
    stage.run_for(0.1);
    return made;
  }
  static constexpr Vec2 CARD{342, 504};
  // Angles are in radians, with the yaw in turn.x and the pitch in turn.y.
  static constexpr float HALF_TURN = 3.14159265f;
};

TEST_F(LargeCardTest, MarksAndCrestStayOnTheirPlacesAsItTurns) {
  CardArtFlip& card = flip("Grand Paladin");
  ASSERT_TRUE(card.keyword_layer());
  auto& crest = stage.root().add<MasteryCrestFx>(
      3, [&card] { return card.element_quad(MasteryCrestFx::ELEMENT); }, MasteryCrestFx::Options{.stays = true});
  // Steps of 15 degrees go once around, while the pitch runs from -0.36 to 0.36 and starts over
  // every seven steps. The last check has close cases on both sides: step 2 gives cos(30°) *
  // cos(0.12) = 0.860 and the marks are there, step 22 gives cos(330°) * cos(0.24) = 0.841 and
  // they are gone.
  for (int step = 0; step < 24; ++step) {
    const Vec2 turn{HALF_TURN / 12 * static_cast<float>(step), 0.12f * static_cast<float>(step % 7 - 3)};
    card.turn_to(turn);
    // No frame runs inside this loop, so marks and crest are brought after the card by hand;
    // update(0) does it without any time passing.
    card.lay_keywords();
    crest.update(0);
    SCOPED_TRACE(turn.x);
    const KeywordLayer& marks = *card.keyword_layer();
    // Facing the player, each shown mark is compared; turned away, only the first place is.
    for (size_t place = 0; place < (card.front_facing() > 0 ? marks.shown_ids().size() : 1); ++place) {
      const Vec2 mark = marks.badge_middle(static_cast<int>(place)), on_card = CardGeometry::box_to_point(mark, CARD);
      // Two ways to the same point must agree within one unit: through the transform of the layer
      // of marks, and through the projection of the face.
      EXPECT_LT((marks.to_global(mark) - card.face->to_global(card.face->project_unit(on_card))).length(), 1) << place;
    }
    const Polygon place = card.element_quad(MasteryCrestFx::ELEMENT);
    ASSERT_EQ(place.size(), 4u);
    // The corners run around the quad: 0 is the crest's origin, 1 the end of its width, 3 the end
    // of its height.
    EXPECT_LT((crest.to_global({}) - place[0]).length(), 1);
    EXPECT_LT((crest.to_global({crest.size().x, 0}) - place[1]).length(), 1);
    EXPECT_LT((crest.to_global({0, crest.size().y}) - place[3]).length(), 1);
    EXPECT_EQ(card.front_facing() > 0, std::cos(turn.x) * std::cos(turn.y) > 0.85f) << "seen from aside they are gone";
  }
}

TEST_F(LargeCardTest, ADragTurnsItOntoItsNearerSideAndAClickAsksForItsOtherFace) {
  CardArtFlip& card = flip();
  int clicks = 0;
  card.clicked.connect([&] { ++clicks; });
  const Vec2 middle = card.global_rect().center();
  const auto land = [&](Vec2 by) {
    stage.drag(middle, middle + by);
    // Long enough for the card to come to rest after the release; a shorter run would read a side
    // in the middle of the motion.
    stage.run_for(1.5);
    return card.showing_back();
  };
  // 120 to the side falls back to the front and 140 goes over to the back, so the point of no
  // return lies between the two.
  EXPECT_FALSE(land({120, 0}));
  EXPECT_TRUE(land({140, 2000})) << "also when it ends far outside of the card";
  EXPECT_TRUE(card.is_resting());
  EXPECT_EQ(card.turn().y, 0);
  stage.click(middle);
  stage.run_for(1.5);
  EXPECT_FALSE(card.showing_back()) << "a click on the back only turns it";
  EXPECT_EQ(clicks, 0);
  stage.click(middle);
  EXPECT_EQ(clicks, 1);
  // Called directly, without a pointer. Dragging up gives a positive pitch, which stops at
  // MAX_PITCH; settle_now then ends the motion, so that the touches below start from rest.
  card.drag_by({0, -900});
  EXPECT_FLOAT_EQ(card.turn().y, CardArtFlip::MAX_PITCH);
  card.settle_now();

  // A finger goes down, makes six moves of the given step and lifts. With 1.5 that is 9 in all and
  // still a tap; with 30 it is 180, more than the 140 that turned the card above.
  const auto touch = [&](float step) {
    InputEvent finger = event(InputEvent::Type::touch);
    finger.position = finger.global = middle;
    stage.input(finger);
    finger.type = InputEvent::Type::touch_drag;
    finger.relative = {step, 0};
    for (int i = 0; i < 6; ++i) finger.position.x += step, finger.global = finger.position, stage.input(finger);
    finger.type = InputEvent::Type::touch, finger.pressed = false;
    stage.input(finger);
    stage.run_for(1.5);
  };
  int holds = 0;
  card.held.connect([&] { ++holds; });
  touch(1.5f);
  EXPECT_EQ(clicks, 2) << "no finger lies still";
  stage.move_pointer(middle);
  stage.press_pointer();
  // One single frame of two seconds. A hold is not counted from such a jump, only from the 0.6
  // seconds of ordinary frames that follow, and the release after a hold is no click: clicks stays
  // at 2.
  stage.frame(2);
  EXPECT_EQ(holds, 0) << "a frame took long, not the press";
  stage.run_for(0.6);
  stage.release_pointer();
  EXPECT_EQ(std::pair(holds, clicks), std::pair(1, 2));
  touch(30);
  EXPECT_TRUE(card.showing_back()) << "by touch as well";
}

TEST_F(LargeCardTest, ItFollowsNoFingerThatHasGoneOrGivenWay) {
  CardArtFlip& card = flip();
  int clicks = 0, holds = 0;
  card.clicked.connect([&] { ++clicks; });
  card.held.connect([&] { ++holds; });
  // Something beside the card for the other finger to land on; the card itself begins at x = 600.
  stage.root().add<Control>().set_rect({0, 0, 200, 200});
  const Vec2 middle = card.global_rect().center(), beside{100, 100};
  const auto touch = [&](Vec2 at, bool pressed, int finger) {
    InputEvent made = event(InputEvent::Type::touch, pressed);
    made.position = at, made.finger = finger;
    stage.input(made);
  };
  touch(beside, true, 0);
  touch(middle, true, 1);
  touch(middle, false, 1);  // a tap, while the first finger rests
  stage.run_for(0.6);
  touch(beside, false, 0);
  // The tap of finger 1 counts although finger 0 is down. Finger 0 rests for 0.6 seconds, but not
  // on the card, so no hold comes of it.
  EXPECT_EQ(std::pair(clicks, holds), std::pair(1, 0));

  touch(middle, true, 0);
  stage.run_for(0.45);
  // The second finger lands before the hold is due and ends the press: 0.45 + 0.3 seconds would
  // have been enough for one finger alone.
  touch(beside, true, 1);
  stage.run_for(0.3);
  EXPECT_EQ(std::pair(clicks, holds), std::pair(1, 0));
}

TEST_F(LargeCardTest, KeysAndPadTurnItWhileTheyAreHeld) {
  CardArtFlip& card = flip();
  card.steer({40, 10});
  stage.run_for(0.2);
  EXPECT_NEAR(card.turn().x, 40 * CardArtFlip::DRAG_YAW, 0.001f) << "it stays where it is held";
  card.steer({140, 0});
  // An empty vector means that the keys are let go; from then on the card settles onto a side as
  // after a drag.
  card.steer({});
  stage.run_for(1.5);
  EXPECT_TRUE(card.is_resting());
  EXPECT_TRUE(card.showing_back());
}

TEST_F(LargeCardTest, ItsFacesChangeIntoEachOther) {
  CardArtFlip& card = flip();
  const CardFaceLab* art = card.face;
  // The art stays visible while it changes into the other face; it is hidden only once the change
  // is over, or at once with reduced motion, as the end of this test shows.
  card.set_full_art(false);
  EXPECT_TRUE(card.is_morphing());
  EXPECT_TRUE(art->visible());
  stage.run_for(0.1);
  card.set_full_art(true);
  EXPECT_TRUE(card.is_morphing()) << "back again, from the end that was under way";
  card.set_full_art(true);
  EXPECT_FALSE(card.is_morphing()) << "the same side once more: at once";
  EXPECT_EQ(card.face, art);
  Fx::set_reduced(true, false);
  card.set_full_art(false);
  EXPECT_FALSE(card.is_morphing());
  EXPECT_FALSE(art->visible());
}

TEST_F(LargeCardTest, ItLeansTowardThePointerInALightThatStays) {
  CardArtFlip& card = flip();
  card.hover_tilt = true;
  const Vec2 middle = card.global_rect().center();
  // The lean grows with the distance from the middle: 270 of the 1080 in height gives 0.5, so half
  // the height gives a full 1.
  card.pointer_override = middle + Vec2{270, 0};
  stage.run_for(0.1);
  EXPECT_NEAR(card.last_drive().target.x, 0.5f, 0.01f) << "a quarter of the window's height";
  const float light = card.last_drive().light.x;
  card.turn_to({HALF_TURN, 0});
  stage.run_for(0.1);
  // The light is given in the card's own share from 0 to 1. Seen from behind, left and right are
  // swapped, so a light that stays in the room must read 1 - light.
  EXPECT_NEAR(card.last_drive().light.x, 1 - light, 0.01f);
  // A pointer outside of the window is not followed; what remains is the small sway, far below the
  // lean of 0.5 above.
  card.pointer_override = Vec2{-50, 0};
  stage.run_for(0.2);
  EXPECT_LE(card.last_drive().target.length(), CardFaceLab::SWAY * 1.5f) << "it sways by itself";
}

TEST_F(LargeCardTest, AFlatPictureLeansAsFarAsItsEdge) {
  auto& overlay =
      stage.root().add<TiltOverlay>(Vec2{100, 200}, [] { return std::make_unique<ColorBox>(Color(1, 0, 0)); });
  overlay.set_scale({2, 2});
  int ready = 0;
  overlay.ready_to_show.connect([&] { ++ready; });
  // Half of the width of 100 from the middle is the right edge. to_global takes the scale of 2
  // into account, so the lean of 1 belongs to the edge as it is drawn.
  stage.set_test_pointer(overlay.to_global(overlay.size() / 2 + Vec2{50, 0}));
  stage.run_for(1);
  EXPECT_EQ(ready, 1);
  EXPECT_NEAR(overlay.lean().x, 1, 0.01f);
  EXPECT_NEAR(overlay.lean().y, 0, 0.01f);
  overlay.follow = false;
  stage.run_for(0.05);
  // The lean fades rather than snapping back: about half is left after 0.05 seconds.
  EXPECT_NEAR(overlay.lean().x, 0.5f, 0.06f);
}

// ---- The crest ----

TEST_F(LargeCardTest, WhoHasMasteredACardSeesItsCrest) {
  const CardRef card = CardDB::card_named("Grand Paladin");
  // The Ref turns empty when its crest is freed, which is how the checks below see that one has
  // gone. With placed = false the crest gets an empty polygon, so it has no place.
  const auto spawn = [&](MasteryCrestFx::Options options, bool placed = true) {
    return Ref<MasteryCrestFx>(MasteryCrestFx::spawn(
        stage.root(), card,
        [placed] {
          return placed ? Polygon{{0, 0}, {50, 0}, {50, 40}, {0, 40}} : Polygon();
        },
        options));
  };
  // No mastery is recorded yet, so nothing is made and the duration is 0.
  EXPECT_FALSE(spawn({}));
  EXPECT_EQ(MasteryCrestFx::duration_for(card), 0);
  Economy::set_collection({{"items", {{"card:Grand Paladin", {{"mastery", {{"level", 3}}}}}}}});
  const double length = MasteryCrestFx::duration_for(card);
  EXPECT_GT(length, 1);

  const Ref<MasteryCrestFx> passing = spawn({}), lost = spawn({}, false), staying = spawn({.stays = true});
  ASSERT_TRUE(passing && lost && staying);
  EXPECT_TRUE(passing->visible());
  stage.run_for(length + 0.1);
  EXPECT_FALSE(passing);
  EXPECT_TRUE(staying);
  // Together with the run above this makes PLACE_TIMEOUT + 0.1 seconds, just past the limit for a
  // crest without a place.
  stage.run_for(MasteryCrestFx::PLACE_TIMEOUT - length);
  EXPECT_FALSE(lost) << "nothing to hold on to";

  auto& cinematic = stage.root().add<Control>();
  // A crest with waits stays hidden as long as a member of this group is on the stage, and appears
  // by itself when the last one is freed.
  cinematic.join_group(MasteryCrestFx::CINEMATIC_GROUP);
  const Ref<MasteryCrestFx> waiting = spawn({.waits = true});
  stage.run_for(1);
  EXPECT_FALSE(waiting->visible());
  cinematic.free_later();
  stage.run_for(0.1);
  EXPECT_TRUE(waiting->visible());
  // Clearing frees the waiting crest at once but spares one that stays; that one has to be told to
  // leave.
  MasteryCrestFx::clear_in(stage.root());
  EXPECT_FALSE(waiting);
  EXPECT_TRUE(staying);
  staying->leave();
  EXPECT_TRUE(staying) << "it goes as it came";
  stage.run_for(1);
  EXPECT_FALSE(staying);

  Fx::set_reduced(true, false);
  const Ref<MasteryCrestFx> still = spawn({.stays = true});
  stage.run_for(5);
  ASSERT_TRUE(still) << "also where nothing moves";
  // With reduced motion there is no fading out, so leave frees it within the call.
  still->leave();
  EXPECT_FALSE(still);
}

// ---- The art's motion ----

TEST_F(LargeCardTest, ArtMovesWhereItMay) {
  struct Case {
    std::string_view context;
    bool idles;
  };
  // In the detail the art goes on moving after its intro; on the board it comes to a stop but
  // keeps its layers.
  for (const auto& [context, idles] : {Case{ArtMotionHost::DETAIL, true}, {ArtMotionHost::BOARD, false}}) {
    SCOPED_TRACE(context);
    CardFaceLab& face = *flip("Kraken").face;
    ArtMotionHost* host = ArtMotionHost::play_on_face(face, context);
    ASSERT_TRUE(host);
    EXPECT_EQ(ArtMotionHost::find_on(&face), host);
    EXPECT_TRUE(face.lab()->in_layers());
    stage.run_for(3);
    EXPECT_EQ(host->is_animating(), idles);
    EXPECT_EQ(face.lab()->pose("Character").scale == Vec2(1, 1), !idles);

    host->hold(true);
    // No frame runs between holding and letting go, so the time must be exactly equal.
    const double time = host->motion()->time();
    host->hold(false);
    EXPECT_EQ(host->motion()->time(), time) << "it goes on where it stopped";
    face.hide();
    stage.run_for(0.1);
    EXPECT_EQ(face.lab()->in_layers(), !idles) << "one that moves goes to its rest pose";
    face.show();
    stage.run_for(0.1);
    EXPECT_EQ(host->is_animating(), idles);
    // A start from zero gives about 0.1 here; had the motion gone on from before, it would be past
    // 3.
    if (idles) EXPECT_LT(host->motion()->time(), 0.2) << "afresh, and without its intro";
    host->clear();
    EXPECT_FALSE(face.lab()->in_layers());
  }
  // This card has no motion of its own, so there is no host; callers have to expect null.
  EXPECT_FALSE(ArtMotionHost::play_on_face(*flip("Mend").face, ArtMotionHost::DETAIL));
}

TEST_F(LargeCardTest, WithoutMotionTheLastPoseOfAnIntroShows) {
  Fx::set_reduced(true, false);
  CardFaceLab& face = *flip("Duchess of Echoes").face;
  const ArtMotionHost* host = ArtMotionHost::play_on_face(face, ArtMotionHost::DETAIL);
  EXPECT_FALSE(host->is_animating());
  // The intro's end must be shown, not its beginning, or the figure could stay faded out for good.
  EXPECT_EQ(face.lab()->pose("Character").opacity, 1);
}

// Every authored motion begins its loop where its intro ends, and the loop ends where it began.
TEST_F(LargeCardTest, NoArtJumps) {
  int moving = 0;
  for (CardRef card : CardDB::load_cards()) {
    KitCard kit;
    CardSkins::load_skin(kit, card);
    const ArtMotion motion = ArtMotion::read(kit.art_motion());
    if (motion.empty()) continue;
    ++moving;
    for (const Json& layer : kit.layers()) {
      const std::string name = get_text(layer, "name");
      // The start of the loop is the measure for both seams, from intro to loop and from the
      // loop's end to its start. Poses are compared exactly, layer by layer.
      const MotionPose first = MotionSampler::pose(motion.idle, name, 0);
      EXPECT_EQ(MotionSampler::pose(motion.intro, name, motion.intro.enter), first) << card->name;
      EXPECT_EQ(MotionSampler::pose(motion.idle, name, motion.idle.length()), first) << card->name;
    }
  }
  // Cards without motion are skipped, so if none could be read the loop would pass with nothing
  // compared. Adjust the number when a card gains or loses its motion.
  EXPECT_EQ(moving, 20);
}

}  // namespace
}  // namespace qm
