/*
 * Plays the opening of a pack on a stage whose time advances in fixed steps, from the sealed pack
 * through the pile of cards to the summary grid. Most tests compare two ways to the same end:
 * `at_once` records the grid as it looks without motion, and a run that was skipped, cancelled,
 * resized or hurried must give the identical text from `seen`. The sweeps start a fresh opening
 * for each moment they try, so a failure names the time at which the interruption came. The
 * remaining tests cover gestures, keys, cleaning up and the small functions that rate tears and
 * describe cards.
 */
#include "ui/packs/pack_opening.h"

#include <cmath>

#include "base/platform.h"
#include "core/i18n.h"
#include "ui/detail/card_detail.h"
#include "ui/packs/pack_art.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {
namespace {

using Phase = PackOpening::Phase;
// Seconds per frame, and also the distance between the moments that the sweeps try.
constexpr double STEP = 0.05;

// The legendary comes first on purpose: the opening has to sort by rank itself to put it last.
const Json PULLS = Json::array({{{"item", "card:Storm Titan"}, {"rarity", "legendary"}, {"isNew", true}},
                                {{"item", "card:Gate Warden"}, {"rarity", "rare"}, {"preset", "repeat:foil"}},
                                {{"item", "card:Venom Weaver"}, {"rarity", "common"}},
                                {{"item", "card:Nobody Knows"}, {"rarity", "epic"}, {"preset", "holo"}}});

class PackOpeningTest : public PlayTest {
 protected:
  PackOpeningTest() : PlayTest(true) {}

  PackOpening& open() {
    auto screen = std::make_unique<Control>();
    screen->cover();
    screen->set_theme(UITheme::make());
    ScreenNav::show(std::move(screen));
    auto& pack = ScreenNav::current()->add<PackOpening>();
    pack.open(PULLS, "standard");
    stage.settle();
    return pack;
  }
  void wait(double seconds) { stage.run_for(seconds, STEP); }
  Control& sealed(PackOpening& pack) { return *pack.find_as<Control>("Pack"); }
  // `share` and `from_edge` are parts of the pack's width: 0.7 from 0.05 ends at 0.75, and a
  // negative `from_edge` starts left of the pack. Without `let_go` the pointer stays pressed, and
  // the caller must release it.
  void swipe(PackOpening& pack, float share, bool let_go = true, float from_edge = 0.05f) {
    const Rect place = sealed(pack).global_rect();
    const Vec2 from = place.position + place.size * Vec2(from_edge, PackArt::CUT);
    stage.move_pointer(from);
    stage.press_pointer();
    for (int i = 1; i <= 10; ++i) stage.move_pointer(from + Vec2(place.size.x * share * static_cast<float>(i) / 10, 0));
    if (let_go) stage.release_pointer();
    stage.settle();
  }

  // Gives up after 30 seconds, so an opening that hangs fails instead of looping forever. The 2
  // seconds after the summary begins let the cards come to rest before they are compared.
  bool reaches_the_grid(const PackOpening& pack) {
    for (double waited = 0; pack.phase() != Phase::summary && waited < 30; waited += STEP) wait(STEP);
    wait(2);
    return pack.phase() == Phase::summary;
  }

  // All that can be seen of the cards, in whole hundredths.
  static std::string seen(const PackOpening& pack) {
    std::string all;
    // Rounding hides the tiny differences that tweens leave in floats: 0.5001 and 0.4999 both
    // become 50. Flags pass through here too, so true reads 100.
    const auto add = [&](double value) { all += std::to_string(std::lround(value * 100)) + " "; };
    for (const PulledCard* card : pack.cards()) {
      const Control &halo = *card->find_as<Control>("Halo"), &badges = *card->find_as<Control>("Badges");
      for (float value : {card->position().x, card->position().y, card->scale().x, card->scale().y, card->rotation(),
                          card->tint.r, card->tint.a, halo.tint.a, halo.scale().x, badges.scale().x})
        add(value);
      for (int value : {card->layer(), int(card->visible()), int(card->face_shown()), int(badges.visible()),
                        int(halo.visible()), int(card->held), int(card->pointer)})
        add(value);
      all += "\n";
    }
    return all + pack.find_as<Label>("Hint")->text() + "/" + pack.find_as<Button>("Action")->text();
  }
  // Motion must be switched on again before returning, or the run to be compared would jump to the
  // grid as well. The result is text, so it outlasts the opening it describes.
  std::string at_once() {
    Fx::force_tweens = 0;
    const std::string shown = seen(open());
    Fx::force_tweens = 1;
    return shown;
  }
};

TEST_F(PackOpeningTest, WithoutMotionAllCardsLieInTheGridAtOnceTheBestLast) {
  Fx::force_tweens = 0;
  PackOpening& pack = open();
  EXPECT_EQ(pack.phase(), Phase::summary);
  std::vector<int> ranks;
  for (const PulledCard* card : pack.cards()) {
    ranks.push_back(card->rank);
    EXPECT_TRUE(card->face_shown());
  }
  // Common, rare, epic and legendary rank 0 to 3, though the pulls list them in another order.
  EXPECT_EQ(ranks, (std::vector<int>{0, 1, 2, 3}));
  bool over = false;
  pack.finished.connect([&] { over = true; });
  press(Key::escape);
  EXPECT_TRUE(over);
  EXPECT_EQ(ScreenNav::current()->find("PackOpening"), nullptr);
}

// Skipping at any moment leads to the same grid as waiting until everything is revealed.
TEST_F(PackOpeningTest, EveryWayAndMomentLeadsToTheSameGrid) {
  const std::string expected = at_once();
  double length = 0;
  {
    // This run without interruption also measures how long the ceremony takes, which bounds the
    // sweep below.
    PackOpening& pack = open();
    pack.reveal_all();
    for (; pack.phase() != Phase::summary && length < 30; length += STEP) wait(STEP);
    wait(2);
    EXPECT_EQ(seen(pack), expected);
  }
  // At 30 the loop above would have stopped without reaching the summary, and the sweep would rest
  // on a wrong length.
  ASSERT_LT(length, 30);
  for (double moment = 0; moment < length; moment += STEP) {
    PackOpening& pack = open();
    pack.reveal_all();
    wait(moment);
    pack.skip();
    ASSERT_EQ(seen(pack), expected) << "skipped after " << moment;
    // A tween or timer that outlived the skip would move something during this second.
    wait(1);
    ASSERT_EQ(seen(pack), expected) << "a second after it was skipped at " << moment;
  }
}

TEST_F(PackOpeningTest, AWindowThatChangesMeanwhileChangesOnlyThePlaces) {
  stage.set_pixels({1080, 1920});
  // Recorded in the upright window, because each run below ends in it after starting in the wide
  // one.
  const std::string expected = at_once();
  bool over = false;
  for (double moment = 0; !over; moment += STEP) {
    stage.set_pixels({1920, 1080});
    PackOpening& pack = open();
    pack.reveal_all();
    wait(moment);
    // Read before the resize, so the last round is the one that resizes a grid already reached.
    over = pack.phase() == Phase::summary;
    stage.set_pixels({1080, 1920});
    ASSERT_TRUE(reaches_the_grid(pack));
    ASSERT_EQ(seen(pack), expected) << "resized after " << moment;
  }
}

// While turning cards over by hand, the player can have the rest revealed at any moment.
TEST_F(PackOpeningTest, TheCancelKeyLeadsToTheSameGrid) {
  const std::string expected = at_once();
  constexpr int PRESS_EVERY = 18;  // steps: often in the middle of something
  for (int moment = 0;; ++moment) {
    PackOpening& pack = open();
    for (int step = 0; step < moment; ++step) {
      // A press every 18 steps is one every 0.9 seconds, the first at step 0; with `moment` 0 the
      // cancel key meets a pack that is still sealed.
      if (step % PRESS_EVERY == 0) pack.reveal_next();
      wait(STEP);
    }
    // This has to come before the key: in the summary, escape closes the opening instead of
    // revealing the rest.
    if (pack.phase() == Phase::summary) break;
    press(Key::escape);
    ASSERT_TRUE(reaches_the_grid(pack));
    ASSERT_EQ(seen(pack), expected) << "cancelled after " << moment * STEP;
  }
}

TEST_F(PackOpeningTest, LeavingAtAnyMomentLeavesNothingBehind) {
  const auto nodes = [&] {
    size_t count = 0;
    stage.root().each_below([&](Node&) { ++count; });
    return count;
  };
  // The baseline is counted after one finished opening and the same short wait as in the loop, so
  // both counts see an equally bare screen.
  open().finish();
  wait(0.1);
  const size_t before = nodes();
  for (double moment = 0; moment < 6; moment += STEP) {
    PackOpening& pack = open();
    pack.reveal_all();
    wait(moment);
    pack.finish();
    wait(0.1);
    ASSERT_EQ(nodes(), before) << moment;
  }
}

TEST_F(PackOpeningTest, ASwipeTearsTheSealAndATapOpensIt) {
  PackOpening& pack = open();
  swipe(pack, 0.4f);
  EXPECT_EQ(pack.phase(), Phase::sealed) << "too short";
  wait(0.5);
  EXPECT_EQ(pack.find_as<PackArt>("PackTop")->tear(), 0) << "it springs back";
  swipe(pack, 0.7f);
  EXPECT_EQ(pack.phase(), Phase::pile);
  EXPECT_TRUE(pack.find_as<Control>("TearGrade")->visible());

  wait(0.5);
  PackOpening& torn = open();
  swipe(torn, 0.9f, false);
  EXPECT_EQ(torn.phase(), Phase::pile) << "torn to its end it does not wait for the release";
  // The pointer is still down from the swipe above and must not carry over into the next pack.
  stage.release_pointer();

  PackOpening& from_beside = open();
  swipe(from_beside, 0, true, -0.08f);
  EXPECT_EQ(from_beside.phase(), Phase::sealed) << "a tap beside it is none on it";
  // From 0.08 beside the pack the stroke ends at 0.62 of its width: a tear may begin outside,
  // while a tap may not.
  swipe(from_beside, 0.7f, true, -0.08f);
  EXPECT_EQ(from_beside.phase(), Phase::pile);

  PackOpening& tapped = open();
  stage.click(sealed(tapped));
  EXPECT_EQ(tapped.phase(), Phase::pile);
  EXPECT_FALSE(tapped.find_as<Control>("TearGrade")->visible());
}

TEST_F(PackOpeningTest, DragsTurnTheFrontCardOverAndSendItAway) {
  PackOpening& pack = open();
  pack.reveal_next();
  wait(2);
  const auto drag = [&](PulledCard& card, float widths) {
    // Read anew for each drag, since another card may be meant or the card may have moved.
    const Vec2 middle = card.global_rect().center();
    stage.drag(middle, middle + Vec2(widths * card.global_rect().size.x, 0));
    wait(0.8);
  };
  PulledCard &first = *pack.cards()[0], &second = *pack.cards()[1];
  drag(first, 0.3f);
  EXPECT_FALSE(first.revealed) << "too short";
  EXPECT_FALSE(first.face_shown());
  drag(first, 0.6f);
  EXPECT_TRUE(first.revealed);
  // The card now lies face up, so a drag no longer turns it but sends it away, and 0.2 of its
  // width is too little for that.
  drag(first, 0.2f);
  EXPECT_EQ(pack.front(), 0) << "it comes back";
  drag(first, 0.6f);
  EXPECT_EQ(pack.front(), 1);
  stage.click(second);
  wait(1);
  EXPECT_TRUE(second.face_shown()) << "a tap turns it over";
  stage.click(second);
  EXPECT_FALSE(pack.all<CardDetail>().empty()) << "and the next one shows it in large";
  press(Key::escape);
  wait(0.5);
  EXPECT_EQ(pack.phase(), Phase::pile) << "escape closes the innermost";
}

TEST_F(PackOpeningTest, KeysAndPadAloneLeadThroughAll) {
  for (const bool pad : {false, true}) {
    SCOPED_TRACE(pad);
    const auto accept = [&] { pad ? push(PadButton::a) : press(Key::enter); };
    PackOpening& pack = open();
    InputHub::force_source(pad ? InputHub::Source::pad : InputHub::Source::keyboard);
    int presses = 0;
    // A bound of 20 presses ends the loop if a key is not taken; nine are expected for four cards.
    for (; pack.phase() != Phase::summary && presses < 20; ++presses) {
      wait(1.6);
      accept();
    }
    EXPECT_EQ(presses, 9) << "the seal, and two for each card";
    // Follows the ninth press with no time between, so the summary must ignore it; the same key
    // works 1.6 seconds later.
    accept();
    ASSERT_NE(ScreenNav::current()->find("PackOpening"), nullptr) << "the second half of a double press";
    wait(1.6);
    EXPECT_EQ(focused(), "Action");
    accept();
    EXPECT_EQ(ScreenNav::current()->find("PackOpening"), nullptr);
    wait(0.5);
  }
}

TEST_F(PackOpeningTest, AFingerTearsThePackAndTurnsItsCards) {
  force_touch_device(true);
  PackOpening& pack = open();
  const auto stroke = [&](Vec2 from, float way, bool taken = false) {
    InputEvent finger = event(InputEvent::Type::touch);
    finger.position = from;
    stage.input(finger);
    finger.type = InputEvent::Type::touch_drag;
    for (int i = 1; i <= 10; ++i) {
      finger.position = from + Vec2(way * static_cast<float>(i) / 10, 0);
      stage.input(finger);
    }
    // Lifting the finger is a touch event again, told from the first by `pressed`.
    finger.type = InputEvent::Type::touch, finger.pressed = false;
    if (taken) finger.position = InputEvent::NOWHERE;  // for a gesture of the system, which means nothing here
    stage.input(finger);
    wait(2);
  };
  const Rect seal = sealed(pack).global_rect();
  const Vec2 edge = seal.position + seal.size * Vec2(0.95f, PackArt::CUT);
  stroke(edge, -0.7f * seal.size.x, true);
  EXPECT_EQ(pack.phase(), Phase::sealed);
  // The same stroke, now ended normally, runs from 0.95 to 0.25 of the width, so a tear may also
  // go from right to left.
  stroke(edge, -0.7f * seal.size.x);
  EXPECT_EQ(pack.phase(), Phase::pile);
  const PulledCard& first = *pack.cards()[0];
  const Rect card = first.global_rect();
  stroke(card.center(), 0.6f * card.size.x, true);
  EXPECT_FALSE(first.face_shown());
  // An interrupted stroke must put the card back exactly, and the strokes below reuse this
  // rectangle.
  EXPECT_EQ(first.global_rect(), card);
  stroke(card.center(), 0.6f * card.size.x);
  EXPECT_TRUE(first.face_shown());
  stroke(card.center(), -0.6f * card.size.x);
  EXPECT_EQ(pack.front(), 1);
  // The override is global and would otherwise reach into later tests.
  force_touch_device(std::nullopt);
}

// Drawing what nobody sees would cost as much as the ceremony.
TEST_F(PackOpeningTest, WhatLiesBelowIsDrawnAgainAfterwards) {
  // Used just for the themed screen it leaves behind, on which the box and a new opening are
  // placed.
  open().finish();
  auto& shop = ScreenNav::current()->add<ColorBox>(Color(1, 1, 1));
  auto& pack = ScreenNav::current()->add<PackOpening>();
  pack.open(PULLS, "standard");
  EXPECT_EQ(shop.tint.a, 0);
  pack.finish();
  EXPECT_EQ(shop.tint.a, 1);
}

// A card counts as revealed from the first moment on, so it can be sent away while it still trembles.
TEST_F(PackOpeningTest, ACardSentAwayDuringItsRevealLiesInItsPlaceAsAllOthers) {
  const std::string expected = at_once();
  for (double moment : {0.05, 0.3, 0.55, 0.65, 0.8}) {
    PackOpening& pack = open();
    pack.reveal_next();
    wait(2);
    // Turns over and sends away three of the four cards, so what follows concerns the last one,
    // the legendary.
    for (int i = 0; i < 3; ++i) pack.reveal_next(), wait(1.5), pack.reveal_next(), wait(0.5);
    pack.reveal_next();
    wait(moment);
    pack.reveal_next();
    EXPECT_TRUE(pack.cards().back()->face_shown());
    wait(2);
    EXPECT_EQ(seen(pack), expected) << moment;
  }
}

class PulledCardTest : public Fixture {};
TEST_F(PulledCardTest, TellsWhatIsSpecialAboutIt) {
  const auto badges = [](const Json& pull) {
    std::vector<std::string> texts;
    for (const auto& badge : PulledCard::badges_of(pull)) texts.push_back(badge.text);
    return texts;
  };
  using Texts = std::vector<std::string>;
  EXPECT_EQ(badges({{"isNew", true}, {"preset", "repeat:foil"}}),
            (Texts{tr("pack_opening.new"), tr("pack_opening.dust_n", 50)}));
  EXPECT_EQ(badges({{"preset", nullptr}}), Texts());
  // A repeat is worth dust and so has no look to show, whereas a preset that is no repeat gives
  // one.
  EXPECT_EQ(PulledCard::look_of({{"preset", "repeat:foil"}}), std::nullopt);
  EXPECT_EQ(PulledCard::look_of({{"preset", "holo"}}), Look{"holo"});
  // An unknown rarity falls back to the lowest rank, that of a common card.
  EXPECT_EQ(PulledCard::rank_of({{"rarity", "mythical"}}), 0);
}

TEST(TearSwipe, IsRatedByHowItFollowsTheSeam) {
  const TearSwipe::Seam seam{Vec2(0, 0), Vec2(100, 0)};
  struct Case {
    Polygon path;
    std::string_view grade;  // empty: none
  };
  // On a seam 100 long, a path 13 beside it is still good and one 26 beside it is bad. Going back
  // from 75 to 50 costs the perfect grade although the path stays on the seam. A path of 11, or a
  // single point, is too short to be rated.
  const Case cases[] = {{{{0, 0}, {50, 0}, {100, 0}}, "pack_opening.grade_perfect"},
                        {{{0, 13}, {100, 13}}, "pack_opening.grade_good"},
                        {{{0, 26}, {100, 26}}, "pack_opening.grade_bad"},
                        {{{0, 0}, {75, 0}, {50, 0}, {100, 0}}, "pack_opening.grade_great"},
                        {{{0, 0}, {11, 0}}, ""},
                        {{{0, 0}}, ""}};
  for (const Case& one : cases) {
    // A negative precision means that there is no rating, so no grade is asked for.
    const float precision = TearSwipe::precision(one.path, seam);
    EXPECT_EQ(precision < 0 ? "" : TearSwipe::grade(precision).key, one.grade);
  }
}

TEST_F(PackOpeningTest, TheStripRisesWhereTheTearBegan) {
  PackArt strip(true), body(false);
  for (PackArt* half : {&strip, &body}) half->set_size({200, 300});
  EXPECT_EQ(strip.lift(0), 0);
  strip.set_tear(1, 1), body.set_tear(1, 1);
  // The full lift is 7% of the height, 300 * 0.07 = 21, at the side where the tear began, and
  // falls evenly to 0 at the other end.
  EXPECT_NEAR(strip.lift(0), 21, 0.01);
  EXPECT_NEAR(strip.lift(100), 10.5, 0.01);
  EXPECT_EQ(strip.lift(200), 0);
  EXPECT_EQ(body.lift(0), 0);
  strip.set_tear(0.3f, -1);
  EXPECT_NEAR(strip.lift(200), 300 * 0.07 * 0.48, 0.01);
  // Torn by 0.3 from the right, the strip is loose from x = 200 to 140, so at 139 it still lies
  // flat.
  EXPECT_EQ(strip.lift(139), 0);
}

}  // namespace
}  // namespace qm
