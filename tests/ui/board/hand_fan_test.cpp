#include "ui/board/hand_fan.h"

#include "core/catalogue/card_db.h"
#include "ui/board/drop_zones.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class HandFanTest : public PlayTest {
 protected:
  HandFanTest() {
    host.begin_drag = [this](CardView&) { fan().set_dragging(true); };
    host.end_drag = [this] { fan().set_dragging(false); };
    host.can_drop_on_zone = [this](const DragData& data) {
      return std::get<HandCardDrag>(data).hand_index == taken_card;
    };
    host.drop_on_zone = [this](const DragData& data) { dropped.push_back(std::get<HandCardDrag>(data).hand_index); };
    ScreenNav::show(std::make_unique<Control>());
    Control& screen = *ScreenNav::current();
    screen.cover();
    zone = &screen.add<DropZone>(host);
    zone->show_for_drag(true, {500, 100, 900, 300});
    _fan = &screen.add<HandFan>(true);
    _fan->set_rect({500, 840, 900, 236});
    for (const char* name : {"Field Medic", "Lance Rider", "Rally Cry", "Gate Warden"}) deal(name);
    stage.settle();
  }
  HandFan& fan() { return *_fan; }

  // Draws a card; the others stay the widgets that they are.
  void deal(const char* name) {
    std::vector<CardView*> order = fan().card_views();
    std::vector<std::unique_ptr<CardView>> fresh;
    fresh.push_back(std::make_unique<CardView>());
    fresh.back()->setup(CardDB::card_named(name), {.hand_index = fan().card_count(), .board = &host});
    fresh.back()->clicked_card.connect([this](int card) { clicked.push_back(card); });
    order.push_back(fresh.back().get());
    fan().set_cards(std::move(fresh), order);
  }
  void touch(InputEvent::Type type, bool pressed, Vec2 at, int finger = 0) {
    InputEvent made = event(type, pressed);
    made.position = at;
    made.finger = finger;
    stage.input(made);
  }
  Vec2 middle(int card) { return fan().slot_target(card).centre; }

  BattleHost host;
  DropZone* zone = nullptr;
  int taken_card = 1;
  std::vector<int> clicked, dropped;

 private:
  HandFan* _fan = nullptr;
};

TEST_F(HandFanTest, TheMouseLiftsACardAndTakesItByItsLiftedPart) {
  const Rect resting = fan().drawn_rect(1);
  stage.move_pointer(middle(1));
  EXPECT_EQ(fan().hovered(), 1);
  const Rect lifted = fan().drawn_rect(1);
  EXPECT_NEAR(lifted.size.x, resting.size.x * 1.89f, 0.01f);
  const Vec2 top{lifted.center().x, lifted.top() + 10};
  EXPECT_EQ(stage.control_at(top), fan().get_card(1)) << "it reaches as far as it is drawn";
  EXPECT_GT(fan().get_card(0)->layer(), 0) << "no panel covers a raised card";
  stage.click(top);
  EXPECT_EQ(clicked, std::vector{1});
  stage.drag(top, zone->global_rect().center());
  EXPECT_EQ(dropped, std::vector{1});
  EXPECT_EQ(fan().hovered(), -1);
  EXPECT_FALSE(fan().is_dragging());

  stage.drag(middle(0), middle(2));
  EXPECT_EQ(fan().hovered(), 2) << "let go over another card";

  fan().card_views()[0]->draggable = false;
  stage.move_pointer(middle(0));
  stage.press_pointer();
  for (const Vec2& passed : {middle(1), middle(2), Vec2(960, 300)}) stage.move_pointer(passed), stage.frame();
  EXPECT_EQ(fan().hovered(), -1) << "pressed elsewhere, the pointer leaves it without a word";
  stage.release_pointer();
}

TEST_F(HandFanTest, CardsStayWhoTheyAreAndWaitForTheirFlight) {
  const std::vector<CardView*> before = fan().card_views();
  deal("Iron Plate");
  fan().hold_back_last(1);
  EXPECT_EQ(fan().held_indices(), std::vector{4});
  EXPECT_EQ(fan().get_card(4)->tint.a, 0);
  EXPECT_EQ(fan().get_card(0), before[0]);
  stage.move_pointer(middle(4));
  EXPECT_EQ(fan().hovered(), -1);
  fan().reveal(4);
  EXPECT_EQ(fan().next_held(), -1);
  EXPECT_EQ(fan().get_card(4)->tint.a, 1);

  fan().set_cards({}, {before[2], before[0]});
  EXPECT_EQ(fan().card_count(), 2);
  EXPECT_LT(before[2]->index(), before[0]->index()) << "later cards lie over earlier ones";
  EXPECT_EQ(fan().slot_target(5).tilt, 0);
  EXPECT_EQ(fan().slot_target(5).centre, fan().global_rect().center());
}

TEST_F(HandFanTest, TheCardUnderThePointerStaysLiftedInAnotherHand) {
  const std::vector<CardView*> cards = fan().card_views();
  stage.move_pointer(middle(2));
  fan().set_cards({}, {cards[1], cards[2], cards[3]});
  EXPECT_EQ(fan().hovered(), 1);

  for (CardView* card : fan().card_views()) card->refresh_state(0, false, false, false, 1);  // a turn plays out
  stage.move_pointer({0, 0});
  stage.move_pointer(middle(0));
  EXPECT_EQ(fan().hovered(), -1);
  for (CardView* card : fan().card_views()) card->refresh_state(0, true, true, true, 1);
  fan().set_cards({}, fan().card_views());
  stage.settle();
  EXPECT_EQ(fan().hovered(), 0) << "nobody has to leave it first";
}

TEST_F(HandFanTest, AFingerRaisesTheHandSwipesACardOutAndDropsIt) {
  force_touch_device(true);
  fan().refresh_presentation();
  stage.settle();
  const Vec2 place{middle(1).x, fan().resting_rect().top() + 20};
  for (const bool seen : {false, true}) {  // it has faded while the coach speaks
    fan().set_alpha(seen ? 1 : 0);
    touch(InputEvent::Type::touch, true, place);
    touch(InputEvent::Type::touch, false, place);
    EXPECT_EQ(fan().is_focused(), seen);
  }
  EXPECT_EQ(fan().hovered(), 1);
  const Vec2 card = fan().drawn_rect(1).center();
  touch(InputEvent::Type::touch, true, card);
  touch(InputEvent::Type::touch, false, InputEvent::NOWHERE);  // the system has taken it for a gesture
  EXPECT_TRUE(clicked.empty());

  touch(InputEvent::Type::touch, true, card);
  touch(InputEvent::Type::touch_drag, true, card - Vec2(0, 60));
  EXPECT_TRUE(fan().is_dragging() && stage.dragging());
  EXPECT_FALSE(fan().is_focused()) << "it makes room for the board";
  touch(InputEvent::Type::touch_drag, true, zone->global_rect().center());
  touch(InputEvent::Type::touch, false, zone->global_rect().center());
  EXPECT_EQ(dropped, std::vector{1});
  EXPECT_FALSE(fan().is_dragging() || stage.dragging());
}

TEST_F(HandFanTest, AFingerPressesWhatLiesOverTheHand) {
  force_touch_device(true);
  fan().refresh_presentation();
  stage.settle();
  int pressed = 0;
  auto& layer = stage.root().add<CanvasLayer>(20);
  layer.add<Button>("Next", [&] { ++pressed; }).set_rect(fan().resting_rect());
  const Vec2 place = fan().resting_rect().center();
  fan().focus();
  touch(InputEvent::Type::touch, true, place);
  touch(InputEvent::Type::touch, false, place);
  EXPECT_EQ(pressed, 1);
  EXPECT_FALSE(fan().is_focused()) << "a raised card makes way";
  layer.free_later();
  ScreenNav::current()->add<Button>("Lock in", [&] { ++pressed; }).set_rect({0, 0, 100, 100});
  stage.settle();
  touch(InputEvent::Type::touch, true, {50, 50});
  touch(InputEvent::Type::touch, true, place, 1);
  touch(InputEvent::Type::touch, false, {50, 50});
  EXPECT_EQ(pressed, 2) << "also when another finger has touched the hand since";

  touch(InputEvent::Type::touch, false, place, 1);
  fan().unfocus();
  auto& dialog = stage.root().add<Control>();
  dialog.cover();
  dialog.hide();
  for (CardView* card : fan().card_views()) card->clicked_card.connect([&](int) { dialog.show(); });
  touch(InputEvent::Type::touch, true, {50, 50});
  for (const bool down : {true, false}) touch(InputEvent::Type::touch, down, place, 1);
  const Vec2 raised = fan().drawn_rect(fan().hovered()).center();
  for (const bool down : {true, false}) touch(InputEvent::Type::touch, down, raised, 1);
  EXPECT_TRUE(dialog.visible());
  touch(InputEvent::Type::touch, false, {50, 50});
  EXPECT_EQ(pressed, 2) << "but not below the card that it has opened";
}

TEST_F(HandFanTest, OnPhonesASecondFingerPressesNoUnitBehindTheLargeCard) {
  force_touch_device(true);
  stage.device.scale = 2.5f;
  stage.set_pixels({2400, 1080});
  fan().set_rect({0, 300, stage.size().x, 120});
  fan().refresh_presentation();
  int units = 0, locks = 0;
  ScreenNav::current()->add<Button>("Unit", [&] { ++units; }).set_rect({100, 100, 100, 100});
  ScreenNav::current()->add<Button>("Lock in", [&] { ++locks; }).set_rect({100, 570, 100, 60});
  stage.settle();
  touch(InputEvent::Type::touch, true, fan().resting_rect().center());
  ASSERT_TRUE(fan().is_focused());
  for (const Vec2& at : {Vec2(150, 150), Vec2(150, 600)})
    for (const bool down : {true, false}) touch(InputEvent::Type::touch, down, at, 1);
  EXPECT_EQ(std::pair(units, locks), std::pair(0, 1));
}

TEST_F(HandFanTest, TheRivalsHandTellsItsNumber) {
  auto& rival = ScreenNav::current()->add<HandFan>(false);
  rival.set_rect({500, 0, 900, 160});
  EXPECT_FALSE(rival.badge_control()->visible());
  rival.set_count(5);
  const Control* first = rival.get_card(0);
  rival.set_count(5);
  rival.set_back("no such back");
  EXPECT_EQ(rival.get_card(0), first) << "nothing changed";
  rival.set_back("crimson");
  EXPECT_NE(rival.get_card(0), first);
  EXPECT_EQ(rival.badge_control()->text(), "5");
  EXPECT_EQ(rival.get_card(0)->tooltip, rival.badge_control()->tooltip);
  EXPECT_NEAR(rival.slot_target(0).scale, 0.7052f, 1e-5);
  rival.set_scale({0.5f, 0.5f});  // as on the table of stone
  EXPECT_NEAR(rival.slot_target(0).scale, 0.3526f, 1e-5);
  rival.set_count(-3);
  EXPECT_EQ(rival.card_count(), 0);
  EXPECT_FALSE(rival.badge_control()->visible());
}

}  // namespace
}  // namespace qm
