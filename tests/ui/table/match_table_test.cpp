/*
 * Plays matches with the flat board and the 3D table showing the same battle, and checks that they
 * agree. TwinTest hooks a MatchTable into BattleView and asks for the "3d" mode before a match
 * opens; expect_twins then compares the slots and expect_hands the hands. Pointer and finger aim
 * at the places Fx::rect_of gives for the flat controls, so the input tests also check how the two
 * views are tied together. The parameterised test plays whole matches on several boards, and the
 * others cover single gestures, flights of cards, and switching or turning the view away and back.
 */
#include "ui/table/match_table.h"

#include "cardkit/kit_card.h"
#include "ui/battle/card_flights.h"
#include "ui/battle/player_actions.h"
#include "ui/battle/table.h"
#include "ui/battle/turn_playback.h"
#include "ui/hud/player_hud.h"
#include "ui/table/board3d_view.h"
#include "ui/table/hand3d.h"
#include "ui/toolkit/rotate_hint.h"

namespace qm {
namespace {

using Slot = Board3DView::Slot;

// A match on the flat board and on the table of stone at once.
class TwinTest : public Table {
 protected:
  // The hook and the view mode are static settings read on the way to a match, so they are set
  // here, before a test calls open().
  explicit TwinTest(bool motion = false) : Table(motion) {
    BattleView::fill_extras = [](BattleExtras& extras) { extras.table = std::make_unique<MatchTable>(extras.battle); };
    MatchConfig::save_view_mode("3d");
  }
  // The hook is static and would outlive this test; without the reset, later tests in the same
  // program would get a table too.
  ~TwinTest() override { BattleView::fill_extras = nullptr; }
  TablePart& table() { return *battle().extras().table; }
  // Null while the match is shown flat, so a test that may have lost the table checks this before
  // using it.
  Board3DView* view() { return static_cast<Board3DView*>(table().view()); }
  // While the table is up, Fx::rect_of gives the place where the slot is seen on it, not the flat
  // control's own rectangle; a click there goes through the 3D view.
  Vec2 at(Slot slot) { return Fx::rect_of(flat(slot)).center(); }
  SlotView& flat(Slot slot) { return *battle().views_of(slot.side == Board3DLayout::OWN)[slot.slot]; }
  // The rival's side comes first, then the own side, each from slot 0 upwards. The click test
  // compares its list of hits with this very order.
  std::vector<Slot> all_slots() {
    std::vector<Slot> slots;
    for (const int side : {Board3DLayout::FOE, Board3DLayout::OWN})
      for (int slot = 0; slot < battle().slot_count(); ++slot) slots.push_back({side, slot});
    return slots;
  }

  // Every card on the table shows what its flat twin shows.
  void expect_twins() {
    // A failed ASSERT leaves this helper alone and not the test, so long tests wrap the call in
    // ASSERT_NO_FATAL_FAILURE to stop at the first difference.
    ASSERT_TRUE(view());
    const Board3D& board = view()->board();
    for (const Slot slot : all_slots()) {
      const SlotView& twin = flat(slot);
      const std::string where = std::to_string(slot.side) + "/" + std::to_string(slot.slot);
      Card3D* card = board.card_at(slot);
      const SlotView::Face face = SlotView::lab_of(twin.face_args());
      // On the flat board a unit fades, or leaves a ghost; here its card has left the slot and burns away beside it.
      const bool fallen = twin.shown_text().hint == tr("battle.defeated") || (!card && twin.tint.r > 1);
      // A hidden order and a visible unit or placed card both need a 3D card, but the hidden one
      // must have no lab card. That is why the checks of its face end early below.
      const bool hidden = twin.shows_hidden_order(),
                 shown = !fallen && (twin.shown_unit() || !twin.shown_placed()->empty());
      ASSERT_EQ(card != nullptr, hidden || shown) << where;
      if (!card) {
        // An empty slot must give the same hint in both views. This is not asked while the flat
        // slot still shows its fallen unit, since the 3D slot is already empty by then.
        if (!fallen) EXPECT_EQ(board.slot_hint(slot), twin.shown_text().hint) << where;
        continue;
      }
      EXPECT_FALSE(card->dissolving()) << where;
      // The card is compared with the key the board holds for the slot, and further down with a
      // key made afresh from the flat slot. The second check catches a card and a board that agree
      // with each other but are both out of date.
      EXPECT_EQ(card->face_key(), board.slot_key(slot)) << where;
      ASSERT_EQ(card->lab_card() != nullptr, shown) << where;
      if (!shown) continue;
      EXPECT_EQ(card->face_key(), CardFaceRenderer::slot_key(twin.face_args())) << where;
      // The expected content is built from the flat slot's face, without a cost, and with the
      // slot's own look when it has one.
      FaceRequest wanted{.card = face.card, .stats = face.stats, .show_cost = false};
      if (twin.look_for) wanted.look = twin.look_for(face.card);
      EXPECT_EQ(card->lab_card()->info(), CardSkins::content_for(wanted)) << where;
    }
  }

  // Every card of both hands is seen where its flat twin lies, and shows the same.
  void expect_hands() {
    // Unlike expect_twins, this helper moves the stage on by two frames, so it does not suit a
    // check within an event.
    stage.frame(), stage.frame();
    ASSERT_TRUE(view());
    const Hand3D& hands = *view()->board().hand();
    for (const bool own : {false, true}) {
      const HandFan& fan = *ui().fan(own);
      ASSERT_EQ(hands.card_count(own), fan.card_count());
      for (int i = 0; i < fan.card_count(); ++i) {
        SCOPED_TRACE((own ? "own card " : "rival's card ") + std::to_string(i));
        const Control& flat = *fan.get_card(i);
        const Card3D& card = *hands.card_at(own, i);
        // The bounds are taken after the card's whole transform, so its tilt and scale in the fan
        // count as well.
        const Rect seen = hands.live_screen_rect(own, i),
                   touched = flat.global_transform().bounds({{}, CardView::SIZE});
        // The tolerance is a share of the card's height as seen: a card 200 pixels high may be up
        // to 8 pixels off. Perspective keeps the two from matching exactly.
        EXPECT_LT((seen.center() - touched.center()).length(), 0.04f * seen.size.y);
        EXPECT_NEAR(seen.size.x / touched.size.x, 1, 0.06f);
        EXPECT_EQ(card.tint.a, flat.tint.a);
        // For the rival's cards, place, size and opacity are all there is to compare; the checks
        // below need the faces of the own hand.
        if (!own) continue;
        const CardView& twin = *fan.card_views()[i];
        EXPECT_EQ(card.lab_card()->info(),
                  CardSkins::content_for({.card = twin.def, .stats = twin.stats, .cost = twin.shown_cost()}));
        EXPECT_EQ(card.glow_level() > 0, twin.playable());
        EXPECT_EQ(card.hovered(), i == fan.hovered());
      }
    }
  }
};

// One way to play the whole match: the board, whether motion is on, and whether a finger replaces
// the mouse.
struct Way {
  std::string_view board;
  bool animated = false, by_finger = false;
};
// GoogleTest finds this by its name and uses it for the parameter in its messages, in place of a
// dump of the bytes.
void PrintTo(const Way& way, std::ostream* out) { *out << way.board; }

class MatchTableTest : public TwinTest, public testing::WithParamInterface<Way> {
 protected:
  MatchTableTest() : TwinTest(GetParam().animated) { force_touch_device(GetParam().by_finger); }

  // Each event gets a frame of its own, so press, drag and release reach the interface one after
  // another.
  void touch(InputEvent::Type type, bool pressed, Vec2 at) {
    InputEvent finger = event(type, pressed);
    finger.position = at;
    stage.input(finger);
    stage.frame();
  }
  // A finger raises the hand, takes a card out of it and carries it there.
  void play(int index, Control& target) override {
    if (!GetParam().by_finger) return TwinTest::play(index, target);
    HandFan& hand = *ui().hand_box;
    const Vec2 resting{hand.drawn_rect(index).left() + 12, hand.resting_rect().top() + 20};
    touch(InputEvent::Type::touch, true, resting);
    touch(InputEvent::Type::touch, false, resting);
    // The grip is asked for after the tap, because raising the hand moves its cards and the
    // resting point no longer fits.
    const Vec2 card = grip(index);
    touch(InputEvent::Type::touch, true, card);
    touch(InputEvent::Type::touch_drag, true, card - Vec2(0, 60));
    touch(InputEvent::Type::touch_drag, true, Fx::rect_of(target).center());
    touch(InputEvent::Type::touch, false, Fx::rect_of(target).center());
    stage.settle();
  }
};

TEST_P(MatchTableTest, AMatchIsPlayedInBothViewsAtOnce) {
  open({.board = std::string(GetParam().board)});
  keep_hands();
  int orders = 0, events = 0;
  // The views are also compared at the start of each event, in the middle of the playback. During
  // the flat spell of turn 2 there is no table, and the event is neither checked nor counted.
  screen().event_started.connect([&](EventKind kind) {
    SCOPED_TRACE(text_of(kind));
    if (view()) ++events, expect_twins();
  });
  for (int turn = 1; turn < 80 && !battle().is_over(); ++turn) {
    wait();
    ASSERT_NO_FATAL_FAILURE(expect_twins());
    ASSERT_NO_FATAL_FAILURE(expect_hands());
    // At most eight cards a turn; the loop ends sooner when play_something finds nothing to play,
    // and orders counts just the successful ones.
    for (int card = 0; card < 8 && play_something(); ++card, ++orders) {
      wait();
      ASSERT_NO_FATAL_FAILURE(expect_twins());
    }
    if (battle().is_over()) break;
    stage.click(*ui().lock_button);
    if (turn == 2) {  // in the middle of what happens the view may change
      stage.run_for(0.5);
      table().set_view_mode("2d", false);
      EXPECT_FALSE(view());
      stage.run_for(0.5);
      table().set_view_mode("3d", false);
    }
    // The rest of the playback is cut short, so the comparison at the top of the next turn sees a
    // board at rest.
    battle().playback().skip();
    wait();
  }
  // Without these lower bounds the test could pass on a match in which hardly anything was played
  // or compared.
  EXPECT_GT(orders, 5);
  EXPECT_GT(events, 20);
  ASSERT_TRUE(battle().is_over());
  ASSERT_NO_FATAL_FAILURE(expect_twins());
}

INSTANTIATE_TEST_SUITE_P(Boards, MatchTableTest,
                         testing::Values(Way{"classic"}, Way{"duo"}, Way{"wide_flank"}, Way{"line5"},
                                         Way{"narrow_flank"}, Way{"big_center"}, Way{"line7"}, Way{"classic", true},
                                         Way{"classic", false, true}),
                         [](const auto& info) {
                           // GoogleTest needs a distinct name for each parameter, and "classic"
                           // occurs three times; the endings make it classic, classic_animated and
                           // classic_by_finger.
                           return std::string(info.param.board) + (info.param.animated ? "_animated" : "") +
                                  (info.param.by_finger ? "_by_finger" : "");
                         });

TEST_F(TwinTest, ClicksDropsAndDragsFindTheSameSlot) {
  open_played();
  std::vector<Slot> clicked;
  int lane = -1;
  battle().host.slot_clicked = [&](int slot, bool own) {
    clicked.push_back({own ? Board3DLayout::OWN : Board3DLayout::FOE, slot});
  };
  view()->lane_clicked = [&](int hit) { lane = hit; };
  int explained = 0;
  for (const Slot slot : all_slots()) {
    stage.move_pointer(at(slot));
    // The pointer rests for a second to give a tooltip time to appear. Slots without one are
    // passed over, and the count below makes sure that some had one.
    stage.run_for(1);
    if (const Control* text = stage.tooltip()) {
      ++explained;
      // The tooltip must leave the card free and still be close: grown by 15 pixels it has to
      // touch it.
      const Rect beside = text->global_rect(), card = flat(slot).effect_rect();
      EXPECT_TRUE(!beside.overlaps(card) && beside.grown(15).overlaps(card)) << slot.slot;
    }
  }
  for (const Slot slot : all_slots()) stage.click(at(slot));
  EXPECT_GT(explained, 0);
  EXPECT_EQ(clicked, all_slots());
  // The lane's centre goes from the table to a pixel of the view and then to the screen, so the
  // click tests the way back from pixel to lane.
  stage.click(view()->to_global(view()->board().eye().pixel_of(Board3DLayout::lane_center(*battle().layout, 1))));
  EXPECT_EQ(lane, 1);

  // Three equal cards, so index 0 stands for the same card on each pass, wherever a card taken
  // back is put in the hand.
  deal({"Line Captain", "Line Captain", "Line Captain"});
  for (const Slot slot : all_slots()) {
    if (slot.side == Board3DLayout::FOE || !battle().actions().can_drop_on_slot(slot.slot, HandCardDrag{0})) continue;
    stage.move_pointer({5, 500});  // off the hand
    stage.settle();
    play(0, flat(slot));
    ASSERT_FALSE(battle().me().orders.empty()) << slot.slot << " " << ui().toast->text();
    EXPECT_EQ(battle().me().orders.back().slot, slot.slot);
    stage.drag(at(slot), ui().hand_box->global_rect().center());  // and it is taken back
    stage.settle();
    EXPECT_TRUE(battle().me().orders.empty());
    ASSERT_NO_FATAL_FAILURE(expect_twins());
  }
}

TEST_F(TwinTest, TheHandInSpaceFollowsTheFlatOne) {
  open_played();
  deal({"Line Captain", "Mend", "Shield Recruit", "Line Captain", "Line Captain", "Line Captain", "Mend", "Mend"});
  const Hand3D& hands = *view()->board().hand();
  const auto moved = [&] { stage.settle(), expect_hands(); };
  moved();
  // Measured before the pointer arrives, as the size that the hovered card is compared with.
  const Rect rests = hands.live_screen_rect(true, 2);
  stage.move_pointer(grip(2));
  moved();
  EXPECT_EQ(ui().hand_box->hovered(), 2);
  EXPECT_GT(hands.live_screen_rect(true, 2).size.y, 1.5f * rests.size.y);
  EXPECT_FLOAT_EQ(hands.card_at(true, 2)->live_lift(), Hand3D::HOVER_LIFT);

  // Looks for the first own slot that accepts card 2; the search counts on there being one.
  int slot = 0;
  while (!battle().actions().can_drop_on_slot(slot, HandCardDrag{2})) ++slot;
  stage.press_pointer();  // taken out of the hand
  stage.move_pointer(at({Board3DLayout::OWN, slot}));
  moved();
  EXPECT_LT(hands.card_at(true, 2)->tint.a, 1);
  EXPECT_FALSE(hands.glow_visible());
  stage.release_pointer();
  moved();

  ASSERT_EQ(hands.card_count(true), 7);
  // The pointer still rests on the slot where the card was dropped, so this press picks that card
  // up again.
  stage.press_pointer();  // and taken back
  stage.move_pointer(ui().hand_box->global_rect().center());
  moved();
  // The glow belongs to a placed card held over the hand; while a card was carried out of the hand
  // it stayed dark.
  EXPECT_TRUE(hands.glow_visible());
  stage.release_pointer();
  moved();
  EXPECT_FALSE(hands.glow_visible());
  EXPECT_EQ(hands.card_count(true), 8);
}

TEST_F(TwinTest, OnATabletTheWholeHandLiesOnTheTable) {
  force_touch_device(true);
  open_played();
  const HandFan& fan = *ui().hand_box;
  // Raises the hand, notes the top of card 1 and lowers the hand again, so that the same measure
  // can be taken in both views.
  const auto raised = [&] {
    ui().hand_box->focus(), ui().hand_box->set_hovered(1);
    stage.settle();
    const float top = fan.drawn_rect(1).top();
    ui().hand_box->unfocus();
    return top;
  };
  // On the table the resting hand ends above the lower edge of the window; on the flat board it
  // reaches past it. Raised, it must stand equally high in both.
  EXPECT_LT(fan.resting_rect().bottom(), stage.size().y);
  const float on_table = raised();
  table().set_view_mode("2d", false);
  stage.settle();
  EXPECT_GT(fan.resting_rect().bottom(), stage.size().y);
  EXPECT_FLOAT_EQ(raised(), on_table);
}

TEST_F(TwinTest, WhileTwoPlayersLookOnTheHandLiesFaceDown) {
  MatchConfig::quick_start = true;
  open({.kind = NextMatch::Kind::hotseat});
  // Each seat first confirms the panel with its main button and then locks in. After the second
  // one the hand is closed to both players.
  for (int seat = 0; seat < 2; ++seat) {
    stage.run_for(0.5);
    stage.click(*ui().result->primary);
    stage.settle();
    stage.click(*ui().lock_button);
    stage.settle();
  }
  ASSERT_FALSE(battle().hand_is_open());
  const Hand3D& hands = *view()->board().hand();
  ASSERT_GT(hands.card_count(true), 0);
  for (int i = 0; i < hands.card_count(true); ++i) {
    EXPECT_FALSE(hands.card_at(true, i)->lab_card());
    EXPECT_TRUE(hands.card_at(true, i)->face_key().starts_with("hb|"));
  }
}

// Motion is switched on here, since a flight has to last some frames for its middle to be checked.
class MovingTwinTest : public TwinTest {
 protected:
  MovingTwinTest() : TwinTest(true) {}
};

TEST_F(MovingTwinTest, DrawnCardsFlyOverTheTableAndLand) {
  open_played();
  stage.run_for(1);
  const HandFan& fan = *ui().hand_box;
  const int last = fan.card_count() - 1;
  // The card is looked up at each call, so no pointer to a 3D card is kept across frames.
  const auto alpha = [&] { return view()->board().hand()->card_at(true, last)->tint.a; };
  battle().flights().play_draw(true, 1);
  stage.frame();
  EXPECT_EQ(battle().flights().draw_flights(), 1);
  // The card in the hand stays invisible while its flight is under way, or it would be seen twice.
  EXPECT_EQ(alpha(), 0);
  stage.run_for(3);
  EXPECT_EQ(battle().flights().draw_flights(), 0);
  EXPECT_EQ(alpha(), 1);
  expect_hands();

  battle().flights().play_draw(true, 1);  // the table goes while it flies
  stage.frame();
  table().set_view_mode("2d", false);
  // A flight cut off by the change of view must release the card it held back, or the card would
  // stay invisible in the flat hand.
  EXPECT_EQ(fan.held_count(), 0);
  EXPECT_EQ(fan.get_card(last)->tint.a, 1);

  table().set_view_mode("3d", false);  // or the whole match
  battle().flights().play_draw(true, 1);
  stage.frame();
  open_played();
  stage.run_for(1);
  EXPECT_EQ(battle().flights().draw_flights(), 0);
}

TEST_F(TwinTest, NothingOfItIsLeftWhenTheFlatBoardReturns) {
  open_played();
  // Measured while the table is up. The last check compares it with the flat place, which proves
  // that the table had really moved the slot's rectangle.
  const Rect on_table = Fx::rect_of(flat({Board3DLayout::OWN, 4}));
  table().set_view_mode("2d", false);
  stage.settle();
  EXPECT_FALSE(table().view());
  EXPECT_FALSE(screen().find("Board3DView"));
  EXPECT_EQ(ui().board->tint.a, 1);
  EXPECT_EQ(ui().rival_fan->scale(), Vec2(1, 1));
  for (const CardView* card : ui().hand_box->card_views()) EXPECT_TRUE(card->frame()->shown());
  for (const Slot slot : all_slots()) {
    // A flat slot still tied to the table would go on reporting to a view that is gone.
    EXPECT_FALSE(flat(slot).mirror3d() || flat(slot).view_event.connected());
    EXPECT_EQ(Fx::rect_of(flat(slot)), flat(slot).global_rect());
  }
  EXPECT_NE(Fx::rect_of(flat({Board3DLayout::OWN, 4})), on_table);
}

TEST_F(TwinTest, ATallWindowKeepsTheFlatBoard) {
  open_played();
  ASSERT_TRUE(view());
  // Turning the window does not change the chosen mode, so the table comes back by itself once the
  // window is wide again.
  stage.set_pixels({1080, 1920});
  stage.run_for(0.2);
  EXPECT_FALSE(view());
  stage.set_pixels({1920, 1080});
  stage.run_for(0.2);
  ASSERT_TRUE(view());
  expect_twins();
}

// Nobody else gains the table by turning: a phone's match is flat both ways, and a desktop has nothing to turn.
TEST_F(TwinTest, OnlyATabletHeldUprightAsksToBeTurnedForTheTable) {
  constexpr Vec2 UPRIGHT{1200, 1600}, ACROSS{1600, 1200};
  const auto asks = [this] { return screen().find_as<RotateHint>(RotateHint::NAME)->shown(); };
  const auto turn = [this](Vec2 pixels) {
    stage.set_pixels(pixels);
    stage.run_for(0.2);
  };
  open_played();
  turn(UPRIGHT);
  EXPECT_FALSE(asks()) << "no touch screen";
  force_touch_device(true);
  // At 1200 pixels across, density 3 leaves 400 units, which counts as a phone, and density 1
  // leaves 1200, a tablet. The match is opened anew after each change.
  for (const auto& [density, tablet] : {std::pair{3.0f, false}, {1.0f, true}}) {
    stage.device.scale = density;
    open_played();
    EXPECT_EQ(asks(), tablet) << density;
  }
  table().set_view_mode("2d", false);
  EXPECT_FALSE(asks());
  table().set_view_mode("3d", false);
  EXPECT_TRUE(asks());
  const Rect banner = screen().find_as<RotateHint>(RotateHint::NAME)->global_rect();
  for (const Control* part : std::initializer_list<Control*>{ui().board, ui().hand_box, ui().you_hud, ui().lock_button})
    EXPECT_FALSE(part->global_rect().overlaps(banner)) << part->name;
  turn(ACROSS);
  EXPECT_FALSE(asks());
  EXPECT_TRUE(view()) << "what was promised";

  turn(UPRIGHT);
  EXPECT_TRUE(asks());
  // The first escape closes the banner and must go no further. Once dismissed, the banner stays
  // away even when the window is turned again.
  press(Key::escape);
  EXPECT_FALSE(asks());
  EXPECT_FALSE(ui().result->is_open()) << "that press meant the banner alone";
  turn(ACROSS), turn(UPRIGHT);
  EXPECT_FALSE(asks());
}

}  // namespace
}  // namespace qm
