/*
 * Plays matches by key and gamepad events alone and checks after the presses where the cursor
 * stands, what it carries and what became of the battle. The tests open a match, press through the
 * helpers of CursorTest and compare BattleNav with the battle state; where a rare situation is
 * needed, they write it straight into that state. A first press may only wake the cursor, which is
 * why many tests begin with one that seems to do nothing. Settings such as quick_start, the view
 * mode and fill_extras are made before the match opens. The last test presses random keys and
 * checks only rules that must hold at any time.
 */
#include "ui/battle/aiming.h"
#include "ui/battle/held_card.h"
#include "ui/battle/status_drawing.h"
#include "ui/extras/by_keys.h"
#include "ui/extras/essence_modal.h"
#include "ui/hud/card_pile.h"
#include "ui/hud/essence_picker.h"
#include "ui/hud/player_hud.h"

namespace qm {
namespace {

using Zone = BattleNav::Zone;
using Mode = BattleNav::Mode;

struct Device {
  // Becomes part of the test's name, so it has to be unique and made of letters, digits and
  // underscores.
  const char* name;
  bool by_pad;
  const char* view = "2d";
};
class WholeMatchTest : public CursorTest, public testing::WithParamInterface<Device> {
 protected:
  // Both are set before the body of a test opens its match or presses anything.
  WholeMatchTest() { by_pad = GetParam().by_pad, MatchConfig::save_view_mode(GetParam().view); }

  // Attacks once with each unit that can, from the left slot to the right, and adds to attacks[0]
  // for a unit as target or to attacks[1] for the base. The match may end with any of these
  // attacks, so the loop asks each time.
  void attack_with_all(std::array<int, 2>& attacks) {
    for (int slot = 0; slot < battle().slot_count() && !battle().is_over(); ++slot) {
      go(Zone::OWN_BOARD, slot);
      // Taken before the attack, since the slot may be empty afterwards while attacks_left is
      // still to be compared.
      const Unit attacker = battle().me().field[slot];
      if (!nav().order_at || nav().order_at(slot) < 0) continue;
      act(GameInput::CONFIRM);
      ASSERT_EQ(nav().mode, Mode::CARRY_ORDER);
      act(GameInput::UP);
      // If up does not lead to the rival's board there is no target there; the order is put down
      // again, or the next go would start with it in hand.
      if (nav().zone != Zone::RIVAL_BOARD) {
        act(GameInput::CANCEL);
        continue;
      }
      const int left = attacker->attacks_left;
      // Counted before the confirm, because the attack may remove the unit by which the two cases
      // are told apart.
      ++attacks[battle().foe().field[nav().index] ? 0 : 1];
      act(GameInput::CONFIRM);
      EXPECT_LT(attacker->attacks_left, left);
      EXPECT_FALSE(nav().is_carrying());
      wait();
    }
  }
};

TEST_P(WholeMatchTest, IsPlayedWithoutAPointer) {
  open();
  keep_hand();
  wait();

  // Orders on both sides of the board, one moved and one taken back, and a spell on everything
  const Orders& orders = battle().me().orders;
  // The reference above follows the live list, so each size below is the current one.
  deal({"Field Medic", "Field Medic", "Rally Cry", "Spore Cloud"});
  play_card(0);
  // After a card is played the cursor rests on the slot it went to, so the next confirm lifts that
  // same order.
  const int slot = nav().index;
  ASSERT_EQ(orders.back().slot, slot);
  act(GameInput::CONFIRM);
  ASSERT_EQ(nav().mode, Mode::CARRY_ORDER);
  act(GameInput::RIGHT);
  act(GameInput::CONFIRM);
  EXPECT_EQ(std::pair(orders.size(), orders.back().slot), std::pair(size_t{1}, slot + 1));
  // Lifts the order, carries it down to the hand and lets go, which takes it back. The cursor then
  // stands on the returned card.
  for (const auto& press : {GameInput::CONFIRM, GameInput::DOWN, GameInput::CONFIRM}) act(press);
  EXPECT_EQ(orders.size(), 0u) << "it is back in the hand";
  EXPECT_EQ(battle().hand_card(nav().index)->name, "Field Medic");
  play_card(nav().index);
  play_card(0);
  // The message is put up by hand to see that a successful undo clears it.
  battle().status().show_toast("not enough mana", true);
  act(GameInput::UNDO);
  EXPECT_EQ(orders.size(), 1u);
  EXPECT_EQ(ui().toast->text(), "") << "it is back";
  deal({"Rally Cry", "Spore Cloud"});
  play_card(0);
  play_card(0);
  // One order was left after the undo, and two spells make three.
  ASSERT_EQ(orders.size(), 3u);
  EXPECT_EQ(orders.back().target_side, 1);
  deal({"Field Medic", "Standing Orders"});
  play_card(0);
  play_card(0);
  // Two more orders make five and the undo leaves four. It passes over Standing Orders, though
  // that was played last, and takes back the Field Medic before it.
  act(GameInput::UNDO);
  EXPECT_EQ(orders.size(), 4u) << "what a spell has drawn stays drawn, but the unit before it comes back";
  EXPECT_EQ(orders.back().card->name, "Standing Orders");
  end_turn();

  for (int turn = 2; turn < 80 && !battle().is_over(); ++turn) {
    play_all();
    if (!battle().is_over()) end_turn();
    // A failed ASSERT in a helper leaves only that helper, so the test has to stop itself here.
    if (HasFatalFailure()) return;
  }
  EXPECT_GT(skipped, 2);
  start_again();
}

// One match may offer only one kind of target, so up to six are played until both a unit and the
// base were attacked. Each match is still played to its end, because start_again expects the
// result.
TEST_P(WholeMatchTest, AlternatesWithAttacksOnUnitsAndOnTheBase) {
  open({.turn_mode = true});
  std::array<int, 2> attacks{};  // on units, on the base
  for (int match = 0; match < 6 && !(attacks[0] && attacks[1]); ++match) {
    keep_hand();
    for (int turn = 1; turn < 80 && !battle().is_over(); ++turn) {
      // In this mode the rival acts between two turns of the player, so nothing is pressed until
      // that has been shown.
      wait();
      play_all();
      attack_with_all(attacks);
      if (!battle().is_over()) end_turn();
      if (HasFatalFailure()) return;
    }
    start_again();
  }
  EXPECT_GT(attacks[0], 0);
  EXPECT_GT(attacks[1], 0);
}

// Pays for an evolution through the dialog: it chooses the route, takes one green point away and
// places a yellow one instead. The order ends with 1 + 1 + 1 + 0 = 3 points out of the 2 + 1 + 1 +
// 0 = 4 that were given.
TEST_P(WholeMatchTest, SpendsEssence) {
  open_played();
  BattleState& match = *battle().state();
  match.players[0].field[1] = match.preview_unit_of(CardDB::card_named("Rootbound Champion"), 0, 1);
  match.players[0].essence = {2, 1, 1, 0};
  deal({"Essence Lance"});
  EssenceModal& dialog = *widget<EssenceModal>();
  // Presses the given way and then checks where the focus is, so a changed layout of the dialog
  // fails at the step that went astray.
  const auto go_to = [this](const Control& button, std::initializer_list<std::string_view> way) {
    for (std::string_view step : way) act(step);
    ASSERT_TRUE(button.has_focus()) << focused();
  };

  // Another route, and another color for one of its points
  act(GameInput::UP);
  go(Zone::OWN_BOARD, 1);
  act(GameInput::CONFIRM);
  stage.run_for(0.1);
  ASSERT_TRUE(dialog.is_open());
  ASSERT_TRUE(dialog.confirm_button->has_focus());
  go_to(*dialog.route_buttons.at("thorn"), {GameInput::UP});
  act(GameInput::CONFIRM);
  ASSERT_TRUE(dialog.picker->visible());
  go_to(*dialog.picker->minus_button(EssenceKind::green), {GameInput::DOWN});
  act(GameInput::CONFIRM);
  go_to(*dialog.picker->plus_button(EssenceKind::yellow), {GameInput::DOWN, GameInput::DOWN});
  act(GameInput::CONFIRM);
  // Placing the last open point moves the focus to the confirm button by itself; the next confirm
  // relies on it.
  ASSERT_TRUE(dialog.confirm_button->has_focus()) << "every point is placed";
  act(GameInput::CONFIRM);
  ASSERT_EQ(battle().me().orders.size(), 1u) << ui().toast->text();
  EXPECT_EQ(battle().me().orders[0].essence, (Essence{1, 1, 1, 0}));
  EXPECT_FALSE(dialog.is_open());
}

TEST_P(WholeMatchTest, ChoosesColorsThatWereLeftForLater) {
  open_played();
  battle().state()->players[0].essence_unassigned = 1;
  deal({"Field Medic"});
  stage.run_for(0.1);
  ASSERT_TRUE(extras().essence->is_open()) << "they are asked for at once";
  // Cancelling only puts the choice off. The point stays unassigned, and confirming on the own
  // base in the HUD asks for it again.
  act(GameInput::CANCEL);
  stage.run_for(0.1);
  ASSERT_FALSE(extras().essence->is_open());
  go(Zone::HUD, nav().own_base);
  act(GameInput::CONFIRM);
  EXPECT_TRUE(extras().essence->is_open());
}

// Each test of the suite runs four times: with keys and with a gamepad, on the 2d and on the 3d
// view.
INSTANTIATE_TEST_SUITE_P(Devices, WholeMatchTest,
                         testing::Values(Device{"keys", false}, Device{"pad", true},
                                         Device{"keys_on_stone", false, "3d"}, Device{"pad_on_stone", true, "3d"}),
                         [](const auto& info) { return std::string(info.param.name); });

// ----- What it does with a carried card

TEST_F(CursorTest, WhatIsCarriedWaitsForDialogsAndGivesWayToTheMouse) {
  open_played();
  deal({"Field Medic", "Rally Cry"});
  act(GameInput::RIGHT);
  EXPECT_EQ(nav().index, 0) << "the key that wakes it does not move it";
  act(GameInput::CONFIRM);
  ASSERT_EQ(nav().mode, Mode::CARRY_CARD);
  // The dialog hides the cursor but does not end the carrying, which goes on once it is closed.
  act(GameInput::DETAIL);
  EXPECT_FALSE(cursor().is_shown());
  act(GameInput::CANCEL);
  stage.run_for(0.5);
  EXPECT_TRUE(cursor().is_shown());
  EXPECT_EQ(nav().mode, Mode::CARRY_CARD);
  act(GameInput::LOCK);
  EXPECT_FALSE(battle().busy()) << "it must be put down first";

  // Moving the mouse ends the carrying and hides the cursor, yet its zone stays the hand, from
  // where the keys later go on.
  stage.move_pointer({900, 500});
  stage.move_pointer({905, 500});
  stage.frame(0.02);
  EXPECT_FALSE(cursor().is_shown());
  EXPECT_EQ(std::pair(nav().mode, nav().zone), std::pair(Mode::BROWSE, Zone::HAND));
  EXPECT_EQ(ui().hand_box->hovered(), -1);

  act(GameInput::CONFIRM);
  EXPECT_FALSE(nav().is_carrying()) << "the key that wakes it presses nothing that was unseen";
  // The press before only woke the cursor; this one picks the card up, so that a click beside the
  // dialog can end the carrying in a second way.
  act(GameInput::CONFIRM);
  act(GameInput::DETAIL);
  stage.move_pointer({900, 500});
  stage.click({5, 5});  // beside the dialog
  stage.run_for(0.5);
  EXPECT_FALSE(screen().is_modal_open());
  EXPECT_FALSE(nav().is_carrying());
  EXPECT_FALSE(battle().views_of(false)[0]->is_dimmed());
}

// The large picture of the focused card lies over the board in such a window. It has to go while a
// place is being chosen and come back on cancel.
TEST_F(CursorTest, InTallWindowsACarriedCardUncoversTheBoard) {
  stage.set_pixels({1080, 1920});
  open_played();
  deal({"Field Medic"});
  act(GameInput::CONFIRM);
  const auto& picture = *widget<HeldCard>();
  EXPECT_TRUE(picture.visible());
  act(GameInput::CONFIRM);
  ASSERT_TRUE(nav().is_carrying());
  EXPECT_FALSE(picture.visible());
  act(GameInput::CANCEL);
  EXPECT_TRUE(picture.visible());
}

// As when a server's answer comes late
TEST_F(CursorTest, ACarriedCardStaysInHandUntilAnotherTakesItsPlace) {
  open_played();
  deal({"Field Medic", "Rally Cry"});
  act(GameInput::CONFIRM);  // wakes the cursor
  act(GameInput::CONFIRM);
  Cards& hand = battle().state()->players[0].hand;
  // The hand becomes Medic, Rally, Rally: its size changes, but the carried place still holds the
  // same card. The erase below leaves Rally, Rally, so another card stands at that place and the
  // carrying ends.
  hand.push_back(hand.back());
  stage.frame(0.02);
  EXPECT_EQ(nav().mode, Mode::CARRY_CARD);
  hand.erase(hand.begin());
  stage.frame(0.02);
  EXPECT_FALSE(nav().is_carrying());
}

// Press, release and press again arrive without a frame between them, and each press has to move
// the cursor: from 0 to 2. The key is then still held.
TEST_F(CursorTest, TapsBetweenTwoFramesCount) {
  open();
  keep_hand();
  wait();
  go(Zone::HAND, 0);
  InputEvent tap = event(InputEvent::Type::key);
  tap.key = tap.position_key = Key::right;
  for (const bool pressed : {true, false, true}) {
    tap.pressed = pressed;
    stage.input(tap);
  }
  EXPECT_EQ(nav().index, 2);
  // One long frame must not pass for a long hold. Only the next one, just over NavRepeat::INITIAL,
  // repeats the press and leads to 3.
  stage.frame(1);  // a slow one, and the second press goes on
  EXPECT_EQ(nav().index, 2);
  stage.frame(NavRepeat::INITIAL + 0.01);
  EXPECT_EQ(nav().index, 3);
}

TEST_F(CursorTest, AnEmptySlotStandsForTheBase) {
  open_played();
  deal({"Tidal Blessing"});
  act(GameInput::CONFIRM);  // wakes the cursor
  act(GameInput::CONFIRM);
  // Walks left to a slot without a unit, at most once past every slot.
  for (int i = 0; i < MAX_SLOTS && battle().me().field[nav().index]; ++i) act(GameInput::LEFT);
  ASSERT_FALSE(battle().me().field[nav().index]);
  act(GameInput::CONFIRM);
  ASSERT_EQ(battle().me().orders.size(), 1u);
  // A slot of -1 in the order means the base, not the empty slot that the cursor was on.
  EXPECT_EQ(battle().me().orders[0].slot, -1);
}

TEST_F(CursorTest, AFullBoardDoesNotHideTheBase) {
  MatchConfig::quick_start = true;
  open({.turn_mode = true});
  wait();
  BattleState& match = *battle().state();
  for (int slot = 0; slot < battle().slot_count(); ++slot)
    match.players[1].field[slot] = match.preview_unit_of(CardDB::card_named("Field Medic"), 1, slot);
  // The field and the local name share one unit, so what the attack does to it can be read here.
  const Unit attacker = match.players[0].field[4] = match.preview_unit_of(CardDB::card_named("Field Medic"), 0, 4);
  attacker->attacks_left = 1;
  // Makes sure the rules allow this attack, so that a failure further down is the cursor's.
  ASSERT_TRUE(battle().attacks().can_attack_target(4, BattleNav::BASE));
  act(GameInput::UP);
  go(Zone::OWN_BOARD, 4);
  // The first up reaches the full row of the rival, the second goes beyond it to the base, whose
  // target is the rival's HUD.
  for (std::string_view step : {GameInput::CONFIRM, GameInput::UP, GameInput::UP}) act(step);
  EXPECT_EQ(cursor().target_rect(), ui().rival_hud->global_rect());
  act(GameInput::CONFIRM);
  EXPECT_EQ(attacker->attacks_left, 0);
  EXPECT_FALSE(nav().is_carrying());
}

TEST_F(CursorTest, TheHintsCoverNothing) {
  open_played();
  // Measured before any key is pressed, while no room is taken for the bar of hints.
  const float usual = ui().own_grave->global_rect().bottom();
  act(GameInput::UP);
  stage.run_for(0.2);
  ASSERT_TRUE(InputHub::bar_visible());
  const auto& layer = *stage.root().all<InputHub>().front()->all<CanvasLayer>().front();
  const float hints = layer.all<Panel>().front()->global_rect().top();
  EXPECT_LE(ui().you_hud->global_rect().bottom(), hints);
  for (int card = 0; card < ui().hand_box->card_count(); ++card)
    EXPECT_LE(ui().hand_box->drawn_rect(card).bottom(), hints);
  // When the mouse takes over, the bar goes at once but the layout keeps its place, so that a
  // click aimed at the button still hits it. The room is given back by the time the turn has been
  // played.
  const Rect lock = ui().lock_button->global_rect();
  stage.move_pointer({900, 500});
  stage.move_pointer({905, 500});
  stage.run_for(0.2);
  ASSERT_FALSE(InputHub::bar_visible());
  EXPECT_EQ(ui().lock_button->global_rect(), lock) << "it does not slip away from the pointer";
  stage.click(lock.center());
  ASSERT_TRUE(battle().busy());
  wait();
  stage.run_for(0.2);
  EXPECT_EQ(ui().own_grave->global_rect().bottom(), usual);
}

TEST_F(CursorTest, ALiftedCardGivesWayToTheTurn) {
  open_played();
  act(GameInput::LEFT);
  ASSERT_GE(ui().hand_box->hovered(), 0);
  act(GameInput::LOCK);
  stage.frame(0.02);
  ASSERT_TRUE(battle().busy());
  EXPECT_EQ(ui().hand_box->hovered(), -1);
  // Locking in lowers the card only once; it is not forbidden to lift one while the turn plays.
  act(GameInput::RIGHT);
  EXPECT_GE(ui().hand_box->hovered(), 0) << "whoever wants to read it can";
}

// Hammering the lock key through a turn may hurry it, but must not lock the next one before
// anything was planned in it.
TEST_F(CursorTest, WhoHurriesATurnLocksNoEmptyOne) {
  open();
  keep_hand();
  wait();
  int turn = 0;
  // Not every turn has something that can be skipped, so up to eight are tried. The variable turn
  // keeps the number of the one locked last.
  for (int i = 0; i < 8 && !battle().playback().can_skip(); ++i) {
    wait();
    play_all();
    turn = battle().state()->turn;
    // Eight frames of half a second, 4 seconds in all, let the announcement pass.
    for (int each = 0; each < 8; ++each) stage.frame(0.5);  // it was announced
    act(GameInput::LOCK);
    stage.run_for(0.1);
  }
  ASSERT_TRUE(battle().playback().can_skip());
  act(GameInput::LOCK);
  EXPECT_TRUE(battle().playback().can_skip()) << "a double press only locks in";
  // Each press takes two frames of 0.02 s, so this hurries for at most 20 seconds. The three
  // presses after it come within 0.12 s of the new turn and have to be ignored.
  for (int i = 0; i < 500 && !battle().may_act(); ++i) act(GameInput::LOCK);
  for (int i = 0; i < 3; ++i) act(GameInput::LOCK);
  EXPECT_TRUE(battle().may_act());
  EXPECT_EQ(battle().state()->turn, turn + 1);
}

// The same press under the same announcement is ignored while nothing is planned, and accepted
// once an order was made after the announcement appeared.
TEST_F(CursorTest, WhoPlansWhileATurnIsAnnouncedCanLockAtOnce) {
  open_played();
  deal({"Field Medic"});
  ui().banner->announce("Turn 2", "turn");
  act(GameInput::LOCK);
  ASSERT_TRUE(battle().may_act());
  ui().banner->announce("Turn 2", "turn");
  for (int i = 0; i < 2; ++i) act(GameInput::CONFIRM);
  ASSERT_EQ(battle().me().orders.size(), 1u);
  act(GameInput::LOCK);
  EXPECT_TRUE(battle().busy());
}

// The counterpart for alternating turns: here the player's own card is being shown, and going on
// to press the lock key first skips that and then ends the turn.
TEST_F(CursorTest, WhoHurriesTheirLastCardCanEndTheTurnInTheSameBreath) {
  MatchConfig::quick_start = true;
  open({.turn_mode = true});
  wait();
  deal({"Field Medic"});
  for (int i = 0; i < 3; ++i) act(GameInput::CONFIRM);  // the first wakes the cursor
  ASSERT_TRUE(battle().playback().can_skip());
  for (int i = 0; i < 100 && !battle().flow().rival_plays; ++i) act(GameInput::LOCK);
  EXPECT_TRUE(battle().flow().rival_plays);
}

TEST_F(CursorTest, TimeThatRunsOutTakesTheCardBack) {
  open_played();
  deal({"Field Medic"});
  act(GameInput::CONFIRM);  // wakes the cursor
  act(GameInput::CONFIRM);
  ASSERT_TRUE(nav().is_carrying());
  // Less than one frame of 0.05 s, so the time runs out with the card still in hand and the turn
  // is locked without it.
  battle().flow().time_left = 0.01;
  stage.frame(0.05);
  stage.frame(0.05);
  ASSERT_TRUE(battle().busy());
  EXPECT_FALSE(nav().is_carrying());
}

// Two players share one device. If time runs out while one carries a card, the carrying must be
// over before the other sees the board, since the same place in the hand would now be a card of
// theirs.
TEST_F(CursorTest, NobodyIsHandedTheOthersCard) {
  MatchConfig::quick_start = true;
  open({.kind = NextMatch::Kind::hotseat});
  stage.run_for(0.5);
  act(GameInput::CONFIRM);
  stage.run_for(0.5);
  deal({"Field Medic"});
  act(GameInput::CONFIRM);
  ASSERT_TRUE(nav().is_carrying());
  battle().flow().time_left = 0.01;
  stage.run_for(0.7);
  ASSERT_TRUE(ui().result->is_open()) << "the device changes hands";
  act(GameInput::CONFIRM);
  EXPECT_EQ(battle().local, 1);
  EXPECT_FALSE(nav().is_carrying());
}

// An evolution that can be chosen for one slot, and a price that is asked for when a card is dropped
class Essences : public EssencePart {
 public:
  using EssencePart::EssencePart;
  // Accepts only the own slot in evolving, and only for no particular color: with evolving at 4,
  // slot 4 passes for EssenceKind::any and fails for green.
  bool can_drop(int slot, EssenceKind color, bool own) const override {
    return own && color == EssenceKind::any && slot == evolving;
  }
  void drop(int slot, EssenceKind) override { opened = slot; }
  bool wants_choice(int, int) const override { return asks; }
  void open_play(int, int, bool) override { open = true; }
  bool is_open() const override { return open; }
  // Static, because the part is created inside fill_extras, where the test holds no pointer to it.
  // The values outlast the match.
  static inline int evolving = -1, opened = -1;
  static inline bool asks = false, open = false;
};

TEST_F(CursorTest, ConfirmLeadsToEvolutionsAndPrices) {
  BattleView::fill_extras = [](BattleExtras& extras) {
    // The usual parts come first and the one for essence is replaced after that; the other way
    // round it would be overwritten. It has to be in place before the match opens.
    fill_extras(extras);
    extras.essence = std::make_unique<Essences>(extras.battle);
  };
  open_played();
  BattleState& match = *battle().state();
  match.players[0].field[4] = match.preview_unit_of(CardDB::card_named("Field Medic"), 0, 4);
  deal({"Field Medic"});
  act(GameInput::UP);
  Essences::evolving = 4;
  go(Zone::OWN_BOARD, 4);
  act(GameInput::DETAIL);
  EXPECT_EQ(Essences::opened, -1) << "details show the unit";
  EXPECT_TRUE(extras().detail->is_open());
  act(GameInput::CANCEL);
  act(GameInput::CONFIRM);
  // Setting it back to -1 lets the check further down prove a second drop instead of seeing the
  // first one again.
  EXPECT_EQ(std::exchange(Essences::opened, -1), 4);

  // Now the unit can both attack and evolve. The first confirm lifts its order, and a second on
  // the same slot chooses the evolution.
  match.turn_mode = true, match.active = 0;
  match.players[0].field[4]->attacks_left = 1;
  act(GameInput::CONFIRM);
  ASSERT_EQ(nav().mode, Mode::CARRY_ORDER) << "it could attack as well";
  act(GameInput::CONFIRM);
  EXPECT_EQ(Essences::opened, 4);
  // Back to planned turns, so that the card dropped below is found among the orders.
  match.turn_mode = false;

  Essences::asks = true;
  go(Zone::HAND, 0);
  act(GameInput::CONFIRM);
  act(GameInput::CONFIRM);
  ASSERT_TRUE(Essences::open);
  // The frame after this lets the cursor notice that the dialog is gone. As nothing was chosen,
  // the card is still carried and can be dropped again.
  Essences::open = false;  // closed without a choice
  stage.frame(0.02);
  EXPECT_EQ(nav().mode, Mode::CARRY_CARD);
  Essences::asks = false;  // and this time it is paid
  act(GameInput::CONFIRM);
  EXPECT_FALSE(nav().is_carrying());
  EXPECT_EQ(battle().me().orders.size(), 1u);
}

// ----- Any keys at all

class RandomKeysTest : public CursorTest, public testing::WithParamInterface<std::string> {};

TEST_P(RandomKeysTest, NeverLoseTheCursor) {
  constexpr int STEPS = 10'000;
  MatchConfig::quick_start = true;
  bool alternating = false;
  // Keys may lead out of the match; an empty screen stands for the menu, and the next step opens a
  // new match.
  ScreenNav::add_screen(ScreenNav::MAIN_MENU, [] { return std::make_unique<Control>(); });
  // A fixed seed, so a failure comes back with the same keys.
  Rng rng(7);
  int turn = 1, turns = 0;
  for (int i = 0; i < STEPS; ++i) {
    if (!dynamic_cast<BattleView*>(ScreenNav::current()) || battle().is_over()) {
      alternating = !alternating;
      open({.board = GetParam(), .turn_mode = alternating});
      turn = 1;
    }
    by_pad = rng.chance(0.5);
    // Without the moment of rest, presses follow each other with a single frame for each.
    act(SIGNS[rng.range(0, std::size(SIGNS) - 1)], false);
    if (!dynamic_cast<BattleView*>(ScreenNav::current())) continue;  // the keys led out of the match
    ASSERT_GE(nav().index, 0);
    // An empty zone has size 0 but the index still rests at 0, hence the lower limit of 1.
    ASSERT_LT(nav().index, std::max(nav().zone_size(nav().zone), 1));
    if (!battle().state() || battle().state()->turn == turn) continue;
    turn = battle().state()->turn;
    ++turns;
    // Reached only when the turn number has changed: whatever was carried must not last into the
    // new turn.
    ASSERT_FALSE(nav().is_carrying()) << "turn " << turn;
  }
  // Guards against keys that never get a match going, with which the checks above would prove
  // little.
  EXPECT_GT(turns, 20);
}

// One run for each preset board. The ids serve as test names, so they too may hold only letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P(Boards, RandomKeysTest, testing::ValuesIn(BoardLayout::preset_ids()),
                         [](const auto& info) { return info.param; });

}  // namespace
}  // namespace qm
