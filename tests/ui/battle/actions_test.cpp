#include "ui/battle/aiming.h"
#include "ui/battle/player_actions.h"
#include "ui/battle/table.h"
#include "ui/board/drop_zones.h"
#include "ui/effects/arrow_layer.h"
#include "ui/hud/pending_orders.h"
#include "ui/hud/pile_modal.h"
#include "ui/hud/player_hud.h"

namespace qm {
namespace {

// A match some turns in. The player holds what a test deals, with mana for all of it; a Gate Warden stands on the first
// own slot, a Soul Leech on the first one of the rival, all other slots are free.
class ActionsTest : public Table {
 protected:
  ActionsTest() {
    open_played();
    place(0, "Gate Warden");
    place(1, "Soul Leech");
  }
  void place(int seat, const char* name) {
    Field& field = battle().state()->players[seat].field;
    for (Unit& unit : field) unit = nullptr;
    field[0] = BattleUnit::make(CardDB::card_named(name), seat, 0, battle().layout);
  }
  Vec2 middle(bool own, int slot) { return battle().views_of(own)[slot]->global_rect().center(); }
  void take(int card) {  // and holds it over the middle of the screen
    stage.move_pointer(grip(card));
    stage.press_pointer();
    stage.move_pointer(grip(card) - Vec2(0, 40));
    stage.move_pointer({960, 500});
  }
  const Orders& orders() { return battle().me().orders; }
};

TEST_F(ActionsTest, EachKindOfCardHasItsPlaces) {
  enum Place { own_unit, own_free, rival_unit, rival_free, own_base, rival_base, zone };
  struct Case {
    const char* card;
    std::vector<Place> places;
  };
  const Case cases[] = {{"Line Captain", {own_free}},
                        {"Iron Plate", {own_unit}},
                        {"Mend", {own_unit}},
                        {"Trial by Steel", {rival_unit}},
                        {"Tidal Blessing", {own_unit, own_base}},
                        {"Rally Cry", {zone}}};
  std::vector<const char*> names;
  for (const Case& given : cases) names.push_back(given.card);
  deal(names);
  const PlayerActions& actions = battle().actions();
  for (int i = 0; i < static_cast<int>(names.size()); ++i) {
    const DragData card = HandCardDrag{i};
    const bool accepted[] = {actions.can_drop_on_slot(0, card),
                             actions.can_drop_on_slot(1, card),
                             actions.can_drop_on_slot(0, card, false),
                             actions.can_drop_on_slot(1, card, false),
                             actions.can_drop_on_base(true, card),
                             actions.can_drop_on_base(false, card),
                             actions.can_drop_on_zone(card)};
    for (int place = own_unit; place <= zone; ++place)
      EXPECT_EQ(accepted[place], contains(cases[i].places, static_cast<Place>(place))) << names[i] << " on " << place;
    EXPECT_FALSE(actions.can_drop_on_hand(card));
    battle().flow().watch();
    EXPECT_FALSE(actions.can_drop_on_slot(cases[i].places.front() == own_free, card) || actions.can_drop_on_zone(card));
    battle().flow().plan();
  }
  battle().actions().try_program(0, 1, false);
  EXPECT_EQ(ui().toast->text(), "Units and modules go on your own side.");
  EXPECT_TRUE(orders().empty());
}

TEST_F(ActionsTest, ARefusedDropSaysWhyAndTheHintGoesWithTheDrag) {
  deal({"Line Captain"});
  for (const auto& [own, slot, message] :
       {std::tuple{false, 1, "Units and modules go on your own side."}, {true, 0, "That slot is already taken."}}) {
    take(0);
    EXPECT_EQ(ui().toast->text(), "Drop it on a glowing target.");
    ui().hand_box->release_all();  // a drawn card lands meanwhile, or the rival does something
    battle().drawing().refresh();
    EXPECT_LT(ui().hand_box->get_card(0)->tint.a, 1) << "what is dragged is dim in the hand";
    stage.move_pointer(middle(own, slot));
    stage.release_pointer();
    stage.settle();
    EXPECT_EQ(ui().toast->text(), message);
    EXPECT_EQ(ui().hand_box->get_card(0)->tint.a, 1);
  }
  take(0);
  stage.move_pointer({960, 1060});
  stage.release_pointer();
  stage.settle();
  EXPECT_EQ(ui().toast->text(), "");
}

TEST_F(ActionsTest, ACardThatCannotBePlayedSaysWhyWhenItIsDragged) {
  deal({"Line Captain", "Trial by Steel"});
  battle().state()->players[1].field[0] = nullptr;
  battle().state()->players[0].mana = 1;
  battle().drawing().refresh();
  take(0);
  EXPECT_FALSE(stage.dragging());
  EXPECT_EQ(ui().toast->text(), tr("battle.not_enough_mana_n_needed", CardDB::card_named("Line Captain")->cost));
  stage.release_pointer();
  battle().state()->players[0].mana = 9;
  battle().drawing().refresh();
  take(1);
  EXPECT_EQ(ui().toast->text(), tr("hints.no_target"));
  stage.move_pointer(ui().you_hud->global_rect().center());
  stage.release_pointer();
  stage.settle();
  EXPECT_EQ(ui().toast->text(), tr("battle.invalid_target"));
}

TEST_F(ActionsTest, ATargetedSpellIsAimedWithAnArrowThatSnaps) {
  deal({"Trial by Steel", "Tidal Blessing", "Spore Cloud", "Line Captain", "Rally Cry"});
  take(0);
  EXPECT_EQ(battle().aiming().aimed_card(), 0);
  EXPECT_TRUE(ui().arrows->has_arrow(Aiming::ARROW));
  EXPECT_TRUE(battle().views_of(false)[0]->is_highlighted());
  EXPECT_TRUE(battle().views_of(true)[0]->is_dimmed());
  EXPECT_TRUE(battle().aiming().aim_snap_rect().empty());
  stage.move_pointer(middle(false, 0));
  EXPECT_EQ(battle().aiming().aim_snap_rect(), battle().views_of(false)[0]->global_rect());
  stage.move_pointer(middle(false, 1));
  EXPECT_TRUE(battle().aiming().aim_snap_rect().empty()) << "nobody stands there";
  stage.release_pointer();
  EXPECT_EQ(battle().aiming().aimed_card(), -1);
  EXPECT_FALSE(ui().arrows->has_arrow(Aiming::ARROW) || battle().views_of(false)[0]->is_highlighted());

  take(1);
  const Rect panel = ui().you_hud->global_rect();
  EXPECT_TRUE(ui().you_hud->has_drop_glow());
  EXPECT_FALSE(ui().rival_hud->has_drop_glow());
  stage.move_pointer({panel.center().x, panel.top() - Aiming::BASE_DROP_PAD + 1});
  EXPECT_EQ(battle().aiming().aim_snap_rect(), panel);
  stage.release_pointer();

  take(2);
  stage.move_pointer(middle(false, 1));
  stage.frame();
  for (const SlotView* view : battle().views_of(false)) EXPECT_EQ(view->is_highlighted(), view->lane == 0);
  EXPECT_GT(battle().aiming().aim_snap_rect().size.x, 2 * battle().views_of(false)[0]->size().x) << "the whole lane";
  stage.release_pointer();
  EXPECT_EQ(orders().size(), 1u);

  for (const int card : {3, 4}) {
    deal({"Trial by Steel", "Tidal Blessing", "Spore Cloud", "Line Captain", "Rally Cry"});
    take(card);
    EXPECT_EQ(battle().aiming().aimed_card(), -1);
    EXPECT_EQ(ui().global_zone->is_highlighted(), card == 4);
    stage.cancel_drag();
    EXPECT_FALSE(ui().global_zone->visible());
  }
}

TEST_F(ActionsTest, AnOrderIsMovedAndTakenBackWithWhatDependsOnIt) {
  deal({"Line Captain", "Iron Plate", "Mend"});
  play(0, *battle().views_of(true)[1]);
  ASSERT_EQ(orders().size(), 1u);
  play(0, *battle().views_of(true)[1]);  // the module goes on the unit that will stand there
  ASSERT_EQ(orders().size(), 2u);
  EXPECT_EQ(ui().pending->card_count(), 1);

  const Rect board = ui().board->global_rect();
  stage.move_pointer(middle(true, 1));
  stage.press_pointer();
  stage.move_pointer(middle(true, 1) + Vec2(0, 30));
  stage.settle();
  EXPECT_TRUE(ui().hand_zone->is_highlighted());
  EXPECT_EQ(ui().board->global_rect(), board) << "the frame around the hand takes no room";
  EXPECT_TRUE(battle().views_of(true)[1]->is_dimmed()) << "it stands there already";
  EXPECT_TRUE(battle().views_of(true)[2]->is_highlighted());
  EXPECT_NE(ui().toast->text().find("cancelled with it: 1"), std::string::npos) << ui().toast->text();
  stage.move_pointer(ui().hand_box->slot_target(0).centre);
  stage.settle();
  EXPECT_EQ(ui().hand_box->hovered(), -1) << "no card rises over the slots";
  stage.move_pointer(middle(true, 2));
  stage.release_pointer();
  EXPECT_EQ(battle().actions().pending_order_at(1), -1);
  EXPECT_GE(battle().actions().pending_order_at(2), 0);

  stage.drag(middle(true, 2), ui().hand_zone->global_rect().center());
  EXPECT_TRUE(orders().empty());
  EXPECT_EQ(battle().me().hand.size(), 3u);
  EXPECT_FALSE(ui().hand_zone->is_highlighted());
}

TEST_F(ActionsTest, ADragEndsAlthoughItsCardWasMadeAnew) {
  deal({"Prismatic Colossus", "Line Captain"});
  take(0);
  ASSERT_TRUE(ui().hand_box->is_dragging());
  deal({"Line Captain"});
  stage.release_pointer();
  stage.settle();
  set_steady_ms(steady_ms() + 1000);
  stage.frame();
  EXPECT_FALSE(ui().hand_box->is_dragging());
  EXPECT_FALSE(battle().views_of(false)[0]->is_dimmed());
  EXPECT_NE(ui().toast->text(), tr("battle.drop_glowing_target"));
}

TEST_F(ActionsTest, EscapeOrADialogPutsBackWhatIsDragged) {
  deal({"Line Captain"});
  for (const bool dialog : {false, true}) {
    take(0);
    ASSERT_TRUE(stage.dragging());
    stage.move_pointer(middle(false, 1));
    if (dialog)
      screen().open_own_pile();
    else
      press(Key::escape);
    stage.settle();
    EXPECT_FALSE(stage.dragging());
    EXPECT_FALSE(ui().result->is_open()) << "nobody asked to leave";
    EXPECT_EQ(ui().toast->text(), "");
    ui().pile_modal->close_view();
    stage.move_pointer(middle(true, 1));
    stage.release_pointer();
    EXPECT_TRUE(orders().empty());
  }
}

TEST_F(ActionsTest, AttacksAreDraggedInTurns) {
  battle().state()->turn_mode = true;
  battle().state()->active = 0;
  const Unit warden = battle().me().field[0];
  struct Case {
    const char* what;
    int attacks, stun, minus;
    bool can;
  };
  for (const Case& given : {Case{"ready", 1, 0, 0, true}, Case{"has attacked", 0, 0, 0, false},
                            Case{"stunned", 1, 1, 0, false}, Case{"without attack", 1, 0, 20, false}}) {
    warden->attacks_left = given.attacks, warden->stun = given.stun, warden->temp_attack = -given.minus;
    EXPECT_EQ(battle().attacks().can_attack_from(0), given.can) << given.what;
    battle().drawing().refresh();
    EXPECT_EQ(battle().views_of(true)[0]->is_highlighted(), given.can) << given.what;
  }
  EXPECT_FALSE(battle().attacks().can_attack_from(1));

  warden->attacks_left = 1, warden->stun = warden->temp_attack = 0;
  battle().drawing().refresh();
  stage.move_pointer(middle(true, 0));
  stage.press_pointer();
  stage.move_pointer(middle(true, 0) - Vec2(0, 30));
  EXPECT_TRUE(battle().views_of(false)[0]->is_highlighted());
  EXPECT_TRUE(battle().views_of(false)[1]->is_dimmed());
  stage.move_pointer(middle(false, 0));
  stage.release_pointer();
  wait();
  EXPECT_EQ(warden->attacks_left, 0);
  EXPECT_FALSE(battle().views_of(true)[0]->is_highlighted());

  stage.drag(middle(true, 0), middle(false, 0));
  EXPECT_EQ(ui().toast->text(), tr("battle.unit_cannot_attack_now"));
  warden->attacks_left = 1;
  stage.drag(middle(true, 0), middle(false, 1));
  EXPECT_EQ(ui().toast->text(), tr("battle.there_no_unit_target_there"));
  EXPECT_EQ(warden->attacks_left, 1);
}

}  // namespace
}  // namespace qm
