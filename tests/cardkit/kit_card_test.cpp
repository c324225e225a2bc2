/*
 * Checks how a card's flat face is measured, filled and turned into a picture, and how the same
 * card stands in a 3D view. The fixture opens a stage without a display, and load() gives a card
 * its skin, then a title, then content; the tests then read zones, problems or faces from it.
 * Pictures come from FaceCache, which the cards share, so the sharing test compares its count with
 * an earlier one instead of expecting a fixed total. The view tests reuse this fixture and hold
 * projected points against the flat geometry.
 */
#include "cardkit/kit_card.h"

#include "cardkit/card_kit.h"
#include "cardkit/face_painter.h"
#include "cardkit/kit_card_view.h"
#include "scene/gl_context.h"
#include "scene/stage.h"
#include "support/fixture.h"

namespace qm {
namespace {

class KitCardTest : public Fixture {
 protected:
  KitCardTest() { root.add<Control>().set_size({10, 10}); }
  // ASSERT_TRUE needs a void function and leaves just this one: if the skin fails to load, the
  // calling test still goes on, with a card that has neither title nor content.
  static void load(KitCard& card, Json info = {{"cost", 3}, {"attack", 2}, {"health", 4}}) {
    ASSERT_TRUE(card.load_card("card_skins/_template/default"));
    card.set_title("Gate Warden");
    card.set_card_content(std::move(info));
  }
  static constexpr float PIXELS = 148;
  Stage stage{{.display = false}};
  Control& root = stage.root();
};

// Corners are compared by index, so PANEL and the outline must agree in order as well as in size.
// The size is asserted first because the loop indexes PANEL by the outline's count.
TEST_F(KitCardTest, TheGridsOfAFaceAgree) {
  const Polygon outline = CardKit::outline(CardKit::default_frame_style());
  ASSERT_EQ(outline.size(), CardGeometry::PANEL.size());
  for (size_t i = 0; i < outline.size(); ++i) {
    const Vec2 unit = CardGeometry::PANEL[i], share = CardGeometry::unit_to_share(unit);
    EXPECT_NEAR((CardGeometry::share_to_point(share) - outline[i]).length(), 0, 1e-4f);
    // The round trip shows that the two conversions undo each other, but an error made in both
    // would cancel out. The fixed numbers after the loop pin the first corner itself.
    const Vec2 box{148, 218}, at = CardGeometry::point_to_box(outline[i], box);
    EXPECT_NEAR((CardGeometry::box_to_point(at, box) - outline[i]).length(), 0, 1e-4f);
  }
  EXPECT_NEAR(outline[0].x, -0.916f, 1e-4f);
  EXPECT_NEAR(outline[0].y, 1.0212f, 1e-4f);
}

TEST_F(KitCardTest, SmallCardsReadSmallPictures) {
  for (const char* name : {"owl.png", "small/owl.png", "fox.png"}) write_user_file(name, "");
  ASSERT_TRUE(Image(64, 94).save_png(user_path("owl.png")));
  ASSERT_TRUE(Image(64, 94).save_png(user_path("fox.png")));
  ASSERT_TRUE(Image(32, 47).save_png(user_path("small/owl.png")));
  const auto width = [](const char* name, float card) { return CardKit::load_tex(user_path(name), card)->width(); };
  // The limit itself still counts as small: at SMALL_IS_ENOUGH the copy of the same name in small/
  // is read, 32 wide, and one more takes the full picture, 64 wide.
  EXPECT_EQ(width("owl.png", CardKit::SMALL_IS_ENOUGH), 32);
  EXPECT_TRUE(CardKit::textures().empty()) << "quickly read again, and not kept";
  EXPECT_EQ(width("owl.png", CardKit::SMALL_IS_ENOUGH + 1), 64);
  EXPECT_EQ(width("fox.png", 10), 64) << "it has no smaller copy";
}

TEST_F(KitCardTest, SkinsLoadAndContentDoesNotLinger) {
  auto& card = root.add<KitCard>();
  int rebuilt = 0;
  card.on_rebuilt.connect(card, [&] { ++rebuilt; });
  EXPECT_FALSE(card.load_card("card_skins/nobody/default"));
  EXPECT_FALSE(card.load_variant("card_skins", "_template", "gold"));
  EXPECT_EQ(rebuilt, 0);
  load(card, {{"cost", 3}, {"shield", 2}});
  // The skin, the title and the content set by load() add up to one rebuild, and the two failed
  // loads before it gave none.
  EXPECT_EQ(rebuilt, 1);
  // New content replaces the old as a whole. If it were merged, the shield of 2 would stay on a
  // card that no longer has one.
  card.set_card_content({{"cost", 4}});
  EXPECT_FALSE(card.info().contains("shield"));
  EXPECT_EQ(card.element("nothing"), -1);
  EXPECT_TRUE(card.art_window().on);
  card.set_layout("Full art");
  EXPECT_FALSE(card.art_window().on);
}

TEST_F(KitCardTest, GemsThatShowAreFreeOfEffects) {
  KitCard card;
  // An empty text and a shield of 0 show no gem, so cost and health are left, which makes two
  // zones.
  load(card, {{"cost", 3}, {"attack", ""}, {"health", 4}, {"shield", 0}});
  EXPECT_EQ(card.effect_zones().size(), 2u);
  card.set_card_content({{"cost", ""}, {"attack", "5→3"}, {"health", 4}, {"shield", 1}});
  EXPECT_EQ(card.effect_zones().size(), 3u);
  // The cost is empty now, so the attack gem moves up to index 0. Zones are measured in shares of
  // UNITS and must be scaled before they compare with PANEL.
  const Vec2 attack = card.effect_zones()[0].center() * CardGeometry::UNITS;
  EXPECT_NEAR((attack - CardGeometry::PANEL[5]).length(), 0, 0.01f);
  card.show_gems(false);
  EXPECT_TRUE(card.effect_zones().empty());
}

// Cards that look the same share one picture, and a change makes one new picture.
TEST_F(KitCardTest, EqualCardsShareOnePicture) {
  // Being static, the string can be read by a lambda without captures, and it outlives this test's
  // body as long as the resolver stays installed.
  static std::string picture;
  picture = "one.webp";
  CardKit::art_resolver = [](std::string_view, KitCard&) { return picture; };
  KitCard a, b, other;
  for (KitCard* card : {&a, &b, &other}) load(*card);
  other.set_title("Somebody else");
  const size_t before = FaceCache::composed();
  EXPECT_EQ(a.face(PIXELS), b.face(PIXELS));
  EXPECT_EQ(a.face(PIXELS), b.face(PIXELS, {.matt = true})) << "it has no finish";
  EXPECT_NE(a.face(PIXELS), other.face(PIXELS));
  EXPECT_EQ(FaceCache::composed() - before, 2u);

  // Two changes before the next face() cost one picture, not two: the count goes from 2 to 3. Card
  // b keeps the face that it shared with a.
  Json info = a.info();
  info["health"] = 1;
  a.set_card_content(info);
  a.set_layout("Detail");
  EXPECT_NE(a.face(PIXELS), b.face(PIXELS));
  EXPECT_EQ(FaceCache::composed() - before, 3u);

  const FaceRef old = b.face(PIXELS);
  picture = "two.webp";
  // Setting the layer again makes the card take the resolver's new answer, so its face no longer
  // matches the one held in old.
  b.set_layer_texture(0, "art", "@card_art_background");  // its picture has arrived
  EXPECT_NE(b.face(PIXELS), old);
  EXPECT_EQ(b.layer_file(0), "two.webp");
  EXPECT_EQ(FaceCache::composed() - before, 4u);
}

TEST_F(KitCardTest, ACardStaysInViewWhileAPageLoadsItsArt) {
  write_user_file("owl.png", "");
  ASSERT_TRUE(Image(64, 94).save_png(user_path("owl.png")));
  static std::string picture;
  picture = "";
  CardKit::art_resolver = [](std::string_view, KitCard&) { return picture; };
  KitCard card;
  load(card);
  const TextureRef before = card.face(PIXELS)->picture;
  ASSERT_TRUE(before);
  // While this is set the new art does not arrive, and the card must go on showing its old
  // picture, also at sizes and finishes that it was not asked for before.
  all_is_late = true;
  picture = user_path("owl.png");
  card.set_layer_texture(0, "art", "@card_art_background");
  for (const float pixels : {PIXELS, PIXELS * 1.2f})  // under the pointer it is lit, and larger
    for (const bool lit : {false, true})
      EXPECT_EQ(card.face(pixels, {.matt = lit})->picture, before) << pixels << ", " << lit;
  all_is_late = false;
  EXPECT_NE(card.face(PIXELS)->picture, before);
  // After the cache has let go, the local variable is the one owner left. A higher count would
  // mean that the card still keeps the replaced picture alive.
  FaceCache::clear();
  EXPECT_EQ(before.use_count(), 1) << "nothing holds the old picture any more";
}

TEST_F(KitCardTest, AFullCacheKeepsWhatIsOnTheScreen) {
  KitCard card;
  load(card);
  // Holding this reference is what marks the face as in use. The large faces in the loop are
  // released at the end of each round, so they may be dropped.
  const FaceRef shown = card.face(PIXELS);
  for (int i = 0; i < 6; ++i) {
    card.set_title("Title " + std::to_string(i));
    const FaceRef newest = card.face(3000);
    EXPECT_EQ(newest->picture->size(), FaceCache::shown_size(3000));
  }
  EXPECT_LE(FaceCache::bytes(), FaceCache::most_bytes() + size_t{3840} * 5622 * 6);
  // A second card with equal content gets the very same face, which proves that it was kept and
  // not composed again.
  KitCard again;
  load(again);
  EXPECT_EQ(again.face(PIXELS), shown);
}

TEST_F(KitCardTest, TextsThatDoNotFitAreTold) {
  KitCard card;
  load(card, {{"rules_bbcode", "Deal [b]2[/b] damage"}});
  EXPECT_EQ(card.problems(), std::vector<std::string>{});
  std::string endless;
  for (int i = 0; i < 90; ++i) endless += "and then once more ";
  // Two separate problems are expected: 90 repeats of 19 characters make a rules text of 1710, too
  // long for its box, and the tag has the missing character.
  card.set_card_content({{"rules_bbcode", endless}, {"tag", "\xF4\x80\x80\x80"}});  // a character that no font has
  EXPECT_EQ(card.problems().size(), 2u);
}

// Views
class KitCardViewTest : public KitCardTest {
 protected:
  KitCardViewTest() : view(root.add<KitCardView>()) {
    view.set_fit_margin(1.28f);
    view.set_size(BOX * 1.28f);
    load(view.card());
  }
  Vec2 seen(Vec2 point) const {
    const KitCard& card = view.card();
    return view.project(Vec3(card.shown_transform() * glm::vec4(point.x, point.y, card.thickness / 2, 1))) -
           BOX * 0.14f;
  }
  static constexpr Vec2 BOX{148, 218};
  KitCardView& view;
};

TEST_F(KitCardViewTest, ACardAtRestLiesWhereTheFlatFaceIs) {
  for (Vec2 corner : CardKit::outline({}))
    EXPECT_LT((seen(corner) - CardGeometry::point_to_box(corner, BOX)).length(), 0.5f);
}

TEST_F(KitCardViewTest, TheFrontTurnsTowardTheTarget) {
  KitCard& card = view.card();
  card.tilt({1, 0}, KitCard::SNAP);
  EXPECT_GT(Vec3(card.shown_transform()[2]).x, 0);
  // These are the heights of the left and right edges on the screen, where y grows downward. The
  // right edge has moved away from the camera and so comes out shorter.
  const float left = seen({-1, -1}).y - seen({-1, 1}).y, right = seen({1, -1}).y - seen({1, 1}).y;
  EXPECT_GT(left, right) << "what turns away looks smaller";
  card.tilt({0, 1}, KitCard::SNAP);
  EXPECT_LT(Vec3(card.shown_transform()[2]).y, 0);
  // A short step moves only part of the way, so some of the earlier tilt must be left; SNAP jumps
  // to the target at once.
  card.tilt({}, 0.1);
  EXPECT_GT(card.rotation.x, 0) << "it eases back";

  card.tilt({}, KitCard::SNAP);
  card.set_turn(0.4f, 0);
  EXPECT_GT(Vec3(card.shown_transform()[2]).x, 0);
  // A positive second value turns the front up here, while a positive y in tilt() turned it down.
  card.set_turn(0, 0.4f);
  EXPECT_GT(Vec3(card.shown_transform()[2]).y, 0);
  EXPECT_FALSE(card.shows_back(view.camera().position));
  card.set_turn(2, 0);
  EXPECT_TRUE(card.shows_back(view.camera().position));
}

}  // namespace
}  // namespace qm
