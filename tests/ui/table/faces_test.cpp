/*
 * Checks what the table in space shows, from the pictures of single faces to whole cards and the
 * titles of lanes. The first tests ask a CardFaceRenderer for pictures by key and follow them from
 * the request through drawing to reuse; nothing is drawn until a frame or flush() comes. The next
 * ones put a unit on a Board3D, start its actions and look at where the card is once time has
 * passed. The last one measures the texts on every preset board against the room they have.
 */
#include "core/battle/battle_state.h"
#include "core/catalogue/card_db.h"
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "ui/cards/art_motion_host.h"
#include "ui/cards/card_view.h"
#include "ui/table/board3d.h"
#include "ui/table/card_face_renderer.h"
#include "ui/table/quality3d.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class FacesTest : public PlayTest {
 protected:
  FacesTest() {
    // Saved before the renderer is made. The numbers expected below, two faces a frame and a pool
    // of 24, hold under this setting.
    MatchConfig::save_quality("low");
    faces = &stage.root().add<CardFaceRenderer>();
    faces->face_drawn.connect([this](const std::string& key) { drawn.push_back(key); });
  }
  // Each call takes one more reference, which release() gives back. The face itself is an empty
  // control, as these tests are about the bookkeeping and not the picture.
  TextureRef ask(const std::string& key, int priority = 0) {
    return faces->acquire(
        key, [] { return std::make_unique<Control>(); }, priority);
  }
  CardFaceRenderer* faces;
  std::vector<std::string> drawn;
};

TEST_F(FacesTest, WhoShowsTheSameSharesOnePicture) {
  const TextureRef first = ask("a");
  EXPECT_EQ(ask("a"), first);
  EXPECT_TRUE(faces->is_pending("a"));
  faces->flush();
  EXPECT_FALSE(faces->is_pending("a"));
  // Two requests for one key: the first causes a render, the second is a hit, and only one picture
  // is drawn.
  EXPECT_EQ(std::tuple(faces->counts().renders, faces->counts().hits, faces->counts().draws), std::tuple(1, 1, 1));
  faces->release("a");
  EXPECT_EQ(faces->referenced_count(), 1);
  // One reference is left, so the second of these releases is too many and the last names a key
  // never asked for. Neither may push the count below zero.
  faces->release("a"), faces->release("a"), faces->release("unknown");
  EXPECT_EQ(faces->referenced_count(), 0);
  EXPECT_EQ(ask("a"), first) << "it is kept";
}

TEST_F(FacesTest, FewAreDrawnInAFrameTheMostUrgentFirst) {
  // A lower number is more urgent, and equal ones go in the order of asking. Without "gone" that
  // makes a, a2, b, c, two to a frame.
  for (const auto& [key, priority] : {std::pair("c", 2), {"a", 0}, {"gone", 0}, {"b", 1}, {"a2", 0}})
    ask(key, priority);
  faces->release("gone");
  stage.frame();
  EXPECT_EQ(drawn, (std::vector<std::string>{"a", "a2"})) << "what nobody wants any more takes no turn";
  stage.frame();
  EXPECT_EQ(drawn, (std::vector<std::string>{"a", "a2", "b", "c"}));
  // Its release must not have barred the key: asked for again, it is drawn after all.
  ask("gone");
  stage.frame();
  EXPECT_EQ(drawn.back(), "gone");
}

TEST_F(FacesTest, AFullPoolGivesWhatWasUnseenForLongest) {
  for (int i = 0; i < 24; ++i) ask(std::to_string(i));
  // All 24 places are in use, so the answer is an empty reference and an overflow is counted.
  EXPECT_FALSE(ask("one more"));
  EXPECT_EQ(faces->counts().overflows, 1);
  faces->flush();
  // "5" is released first and yet "3" has to give way, because it was asked for and drawn earlier;
  // the order of release does not decide.
  for (const char* key : {"5", "3"}) faces->release(key);
  EXPECT_TRUE(ask("one more"));
  EXPECT_TRUE(faces->has_face("5") && !faces->has_face("3"));
  EXPECT_EQ(faces->viewport_count(), 24);
  // Comes to 126464 bytes for each of the 24.
  EXPECT_EQ(faces->texture_bytes(), 3035136u);
}

TEST_F(FacesTest, AKeyNamesAllThatAFaceShows) {
  const CardRef warden = CardDB::card_named("Gate Warden"), plate = CardDB::card_named("Iron Plate");
  EXPECT_EQ(CardFaceRenderer::back_key("default", "unit", {1, 1, 1}), "b|default|unit|ffffff");
  EXPECT_EQ(CardFaceRenderer::hand_overlay_key(warden, plate), "ho|Gate Warden|Iron Plate");
  SlotFaceArgs unit;
  // An empty slot has an empty key.
  EXPECT_EQ(CardFaceRenderer::slot_key(unit), "");
  unit.unit = BattleUnit::make(warden, 0, 0, BoardLayout::classic());
  const std::string before = CardFaceRenderer::slot_key(unit);
  // Another object with the same content. The key has to depend on what is shown and not on which
  // unit shows it, or equal faces would not share a picture.
  unit.unit = BattleUnit::make(warden, 0, 0, BoardLayout::classic());
  EXPECT_EQ(CardFaceRenderer::slot_key(unit), before);
  // Whatever changes the look has to change the key; otherwise the old picture would be shown for
  // the poisoned unit.
  unit.unit->poison = 1;
  EXPECT_NE(CardFaceRenderer::slot_key(unit), before);
}

TEST_F(FacesTest, WhatLiesOnAHandCardCoversAllOfIt) {
  const CardRef taunts = CardDB::card_named("Shield Recruit"), module = CardDB::equipment_named("Thorn Casing");
  // The builder returns a function, which is called here at once to get the control.
  const auto overlay = CardFaceRenderer::build_hand_overlay(taunts, module, HandNotes::of(taunts, false, 2))();
  const Node& parts = *overlay->children()[0];
  EXPECT_EQ(parts.children().size(), 3u);
  for (const auto& part : parts.children()) EXPECT_EQ(part->as_control()->size(), CardView::SIZE);
}

// ----- The card on the table

class Card3DTest : public PlayTest {
 protected:
  Card3DTest() : PlayTest(true), board(stage.root().add<Board3D>(BoardLayout::classic())) {
    // Switched off before the unit is set, so that the card lies still from the beginning and
    // moves only when a test starts something.
    board.animated = false;
    SlotSpec spec;
    spec.kind = SlotSpec::Kind::unit;
    spec.face.unit = BattleUnit::make(CardDB::card_named("Gate Warden"), 0, SLOT.slot, board.layout);
    board.set_slot(SLOT, spec);
  }
  static constexpr Board3D::Slot SLOT{Board3DLayout::OWN, 4};
  // Asked of the board each time, since setting the slot again may put another card there.
  Card3D& card() { return *board.card_at(SLOT); }
  Board3D& board;
};

TEST_F(Card3DTest, EveryActionEndsWhereTheCardRests) {
  struct Act {
    const char* name;
    std::function<void(Card3D& card)> begin;
  };
  int struck = 0, swapped = 0;
  card().impacted.connect([&](const Card3D::Blow&) { ++struck; });
  const Vec3 across = board.slot_point({Board3DLayout::FOE, 4});
  const Act acts[] = {{"lunge", [&](Card3D& card) { card.lunge(across); }},
                      {"heavy", [&](Card3D& card) { card.lunge(across, 1, true, "heavy"); }},
                      {"dash", [&](Card3D& card) { card.lunge(across, 1, false, "dash"); }},
                      {"pop", [](Card3D& card) { card.pop_in(); }},
                      {"slam", [](Card3D& card) { card.pop_in(1, "slam"); }},
                      {"float", [](Card3D& card) { card.pop_in(1, "float"); }},
                      {"fly",
                       [](Card3D& card) {
                         card.fly_from({0, 0, 4});
                       }},
                      {"flip", [&](Card3D& card) { card.flip([&] { ++swapped; }); }},
                      {"turn", [](Card3D& card) { card.turn_down(); }},
                      {"reveal", [](Card3D& card) { card.reveal_slam(); }},
                      {"shake", [](Card3D& card) { card.shake(); }}};
  for (const Act& act : acts)
    for (const bool cut_short : {false, true}) {
      act.begin(card());
      stage.run_for(0.15);
      if (cut_short) card().turn_down();  // one action at a time: the next one takes the card over
      stage.run_for(2);
      EXPECT_EQ(card().pivot_node().position, Vec3(0, 0, 0)) << act.name;
      EXPECT_EQ(card().pivot_node().scale, Vec3(1, 1, 1)) << act.name;
      EXPECT_EQ(card().tint.a, 1) << act.name;
    }
  // Three lunges and one flip run to their end. The ones cut short add nothing: neither a blow nor
  // a swap may come after the action has been taken over.
  EXPECT_EQ(std::pair(struck, swapped), std::pair(3, 1));
}

TEST_F(Card3DTest, ItRisesUnderThePointerAndIsFreeWhenItHasBurnt) {
  const Vec2 middle = board.screen_rect(SLOT).center();
  EXPECT_EQ(board.set_pointer(middle), SLOT);
  stage.run_for(0.5);
  EXPECT_FLOAT_EQ(card().live_lift(), Card3D::HOVER_LIFT);
  EXPECT_TRUE(board.face_point(SLOT, middle));

  // Lets the test see when the card is destroyed, after the board no longer gives access to it.
  const Ref<Card3D> old(card());
  SlotSpec next;
  next.kind = SlotSpec::Kind::hidden;
  board.dissolve(SLOT, 1, "poison");
  // The slot is already empty by then, so the second call must not start another burning card.
  board.dissolve(SLOT);
  EXPECT_EQ(std::pair(board.card_count(), board.dying_count()), std::pair(0, 1));
  // The slot is free as soon as the old card begins to burn, so the new one counts at once while
  // the other is still dying.
  board.set_slot(SLOT, next);  // beside the one that burns
  stage.run_for(1);
  EXPECT_FALSE(old.alive());
  EXPECT_EQ(std::pair(board.card_count(), board.dying_count()), std::pair(1, 0));
}

TEST_F(Card3DTest, TheArtOfALegendaryMovesOnOnlyInHighQuality) {
  SlotSpec kraken;
  kraken.kind = SlotSpec::Kind::unit;
  kraken.face.unit = BattleUnit::make(CardDB::card_named("Kraken"), 0, SLOT.slot, board.layout);
  board.set_slot(SLOT, kraken);
  // The intro plays in both qualities. After three seconds it is over, and only in high quality
  // does the art keep moving.
  for (const std::string_view quality : {Quality3D::HIGH, Quality3D::LOW}) {
    MatchConfig::save_quality(quality);
    card().play_art_intro();
    const ArtMotionHost* host = ArtMotionHost::find_on(&card());
    ASSERT_TRUE(host);
    EXPECT_TRUE(host->is_animating());
    stage.run_for(3);
    EXPECT_EQ(host->is_animating(), quality == Quality3D::HIGH);
  }
}

TEST_F(Card3DTest, TheOutermostCardsStayInTheWindowAsTheyRise) {
  constexpr float CUT = 0.1f;  // of a card, at most
  SlotSpec spec;
  spec.kind = SlotSpec::Kind::hidden;
  // The first and the last slot lie nearest to the sides of the window.
  for (const int slot : {0, board.layout->size - 1}) {
    board.set_slot({Board3DLayout::OWN, slot}, spec);
    Card3D& card = *board.card_at({Board3DLayout::OWN, slot});
    for (const bool slams : {false, true}) {
      slams ? card.pop_in(1, "slam") : card.reveal_slam();
      // Every frame is looked at, because the card comes closest to the eye somewhere in the
      // middle of the action and not at its end.
      for (int i = 0; i < 120; ++i) {
        stage.frame();
        const Rect seen = board.eye().bounds(card.pivot_node().global_transform(), Board3DLayout::CARD);
        // The smaller of the gaps at the left and right, negative once the card passes the edge. A
        // card 200 wide may stick out by less than 20.
        EXPECT_GT(std::min(seen.left(), board.size().x - seen.right()), -CUT * seen.size.x) << slot << " " << i;
      }
    }
  }
}

// ----- The names of lanes

using LaneTitleTest = PlayTest;

TEST_F(LaneTitleTest, EveryNameAndRuleStaysInsideItsBand) {
  constexpr float AROUND = 0.22f, CORNERS_FROM = 0.2f, CUT = 0.9f;  // of the band in a plate
  for (const char* language : {"en", "es"})
    for (const std::string& id : BoardLayout::preset_ids()) {
      // Set before the rule is translated for this board.
      I18n::set_language(language);
      auto& board = stage.root().add<Board3D>(BoardLayout::get_layout(id));
      for (int lane = 0; lane < board.layout->locations; ++lane)
        for (const LaneEffect effect : BattleState::ALL_LANE_EFFECTS) {
          board.set_lane_title(lane, BattleState::lane_name(effect), {});
          board.set_lane_rule(lane, tr(BattleState::lane_short_key(effect)));
          const LaneTitle3D& texts = *board.lane_title(lane);
          // The width of the lane's plate less the margin on both sides.
          const float band = Board3DLayout::lane_width(*board.layout, lane) + Board3DLayout::PLATE_PAD - 2 * AROUND;
          for (const LaneTitle3D::Block& block : {texts.title_block(), texts.rule_block()}) {
            // The plate has slanted corners, so a tall block has less width. One 0.5 high lies 0.3
            // above the limit of 0.2 and loses 2 * 0.9 * 0.3 = 0.54; up to 0.2 the whole band is
            // free.
            EXPECT_LE(block.size.x, band - 2 * CUT * std::max(block.size.y - CORNERS_FROM, 0.0f)) << texts.title;
            EXPECT_LE(block.size.y, LaneTitle3D::HEADER_HALF_HEIGHT) << texts.title;
          }
        }
      board.free_later();
    }
}

}  // namespace
}  // namespace qm
