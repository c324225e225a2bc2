#include "core/catalogue/card_db.h"
#include "scene/stage.h"
#include "ui/battle/turn_playback.h"
#include "ui/extras/around.h"
#include "ui/extras/essence_controller.h"
#include "ui/extras/essence_modal.h"
#include "ui/hud/essence_picker.h"
#include "ui/hud/essence_row.h"
#include "ui/hud/player_hud.h"

namespace qm {
namespace {

constexpr EssenceKind GREEN = EssenceKind::green, RED = EssenceKind::red, YELLOW = EssenceKind::yellow;

class EssenceTest : public Around {
 protected:
  explicit EssenceTest(bool motion = false) : Around(motion) {}

  EssenceController& essence() { return static_cast<EssenceController&>(*extras().essence); }
  EssenceModal& dialog() { return *essence().modal; }
  Vec2 middle(int slot) { return battle().slot_view(0, slot)->global_rect().center(); }
  Control& chip(EssenceKind color) { return *ui().you_hud->essence_row->chip(color); }
  void drag_color(EssenceKind color, int slot) {
    stage.drag(chip(color).global_rect().center(), middle(slot));
    stage.settle();
  }
  void press(Control& control) {
    stage.click(control);
    stage.settle();
  }
  using PlayTest::press;

  // It is all the player has in hand, and goes onto the first place that takes it.
  void play_named(const char* name) {
    deal({name});
    ASSERT_TRUE(play_something()) << name << ": " << ui().toast->text();
  }
  void place(int slot, CardRef card, int seat = 0) {
    battle().state()->players[seat].field[slot] = battle().state()->preview_unit_of(card, seat, slot);
  }
  void hold(const Essence& points, int unassigned = 0) {
    PlayerState& me = battle().state()->players[0];
    me.essence = points;
    me.essence_unassigned = unassigned;
    me.essence_mask = ColorSet::all();
    battle().drawing().refresh();
    stage.settle();
  }
  size_t orders() { return battle().me().orders.size(); }
  static CardRef card_of(const Json& record) { return intern_card(CardDB::normalize_card(record)); }
};

// ----- A match with a deck that lives on essence, by pointer alone

class EssenceMatchTest : public EssenceTest, public testing::WithParamInterface<bool> {
 protected:
  void SetUp() override {
    set_arguments({"--deck", "three_inks"});
    MatchConfig::quick_start = true;
    open({.turn_mode = GetParam()});
    wait();
    for (CardRef card : battle().me().deck) ASSERT_NE(card->name, "Field Medic") << "that is the base deck's";
    screen().event_started.connect([this](EventKind kind) { evolved += kind == EventKind::evolve; });
  }
  void play_and_wait(const char* name) {
    ASSERT_NO_FATAL_FAILURE(play_named(name));
    wait();
  }
  int evolved = 0;
};

TEST_P(EssenceMatchTest, SpendsItOnUnitsAndCards) {
  const bool alternating = GetParam();
  for (const int slot : {0, 1}) place(slot, CardDB::card_named("Field Medic"), 1);  // somebody to strike sparks from
  for (const char* card : {"Prism Adept", "Bloodforged Duelist", "Insight Flux", "Rite of Sparks", "Bloom Ritual"})
    ASSERT_NO_FATAL_FAILURE(play_and_wait(card));
  const auto slot_of = [this](std::string_view name) {
    for (int slot = 0; slot < battle().slot_count(); ++slot) {
      const Unit unit = battle().state()->living_at(0, slot);
      if (unit && unit->def->name == name) return slot;
      for (const Order& order : battle().me().orders)
        if (order.kind == OrderKind::unit && order.slot == slot && order.card->name == name) return slot;
    }
    return -1;
  };
  const int adept = slot_of("Prism Adept"), duelist = slot_of("Bloodforged Duelist");
  ASSERT_TRUE(adept >= 0 && duelist >= 0);

  // Dropped on a unit
  drag_color(YELLOW, adept);
  ASSERT_TRUE(dialog().is_open());
  press(*dialog().confirm_button);
  EXPECT_FALSE(dialog().is_open());
  wait();

  // Chosen by a press, given by another
  press(chip(RED));
  EXPECT_EQ(essence().selected(), RED);
  EXPECT_TRUE(battle().slot_view(0, duelist)->is_highlighted());
  EXPECT_TRUE(battle().slot_view(0, adept)->is_dimmed());
  stage.click(middle(duelist));
  ASSERT_TRUE(dialog().is_open());
  press(*dialog().confirm_button);
  wait();
  EXPECT_EQ(essence().badge_for(duelist) != nullptr, !alternating);

  // A price in colors of the player's choice
  ASSERT_NO_FATAL_FAILURE(play_and_wait("Rite of Sparks"));
  const size_t before = orders() + battle().me().played.size();
  ASSERT_NO_FATAL_FAILURE(play_named("Essence Lance"));
  ASSERT_TRUE(dialog().is_open());
  EXPECT_EQ(orders() + battle().me().played.size(), before) << "only the confirmation programs it";
  ASSERT_EQ(dialog().picker->value(), (Essence{1, 1, 0, 0}));
  press(*dialog().picker->minus_button(GREEN));
  EXPECT_TRUE(dialog().confirm_button->disabled());
  press(*dialog().picker->plus_button(RED));
  press(*dialog().confirm_button);
  wait();
  EXPECT_EQ(battle().session->essence_pool(0).total, (Essence{2, 0, 0, 0})) << ui().toast->text();
  if (alternating) {
    EXPECT_EQ(evolved, 2);
    return;
  }

  // Moved to another unit that can take it, and taken back
  ASSERT_NO_FATAL_FAILURE(play_named("Prism Adept"));
  const int second = battle().me().orders.back().slot;
  ASSERT_NE(second, adept);
  ASSERT_TRUE(essence().badge_for(adept));
  stage.drag(essence().badge_for(adept)->global_rect().center(), middle(second));
  stage.settle();
  ASSERT_TRUE(essence().badge_for(second)) << ui().toast->text();
  EXPECT_FALSE(essence().badge_for(adept));
  const size_t standing = orders();
  press(*essence().badge_for(second));
  EXPECT_EQ(orders(), standing - 1);
  EXPECT_FALSE(essence().badge_for(second));
  drag_color(YELLOW, second);
  press(*dialog().confirm_button);

  // A point without a color asks for one as the next turn begins
  ASSERT_NO_FATAL_FAILURE(play_named("Chromatic Well"));
  press(*ui().lock_button);
  wait();
  EXPECT_EQ(evolved, 2);
  stage.run_for(0.1);
  ASSERT_TRUE(dialog().is_assigning());
  const int greens = at(battle().me().essence, GREEN);
  press(*dialog().gain_picker->plus_button(GREEN));
  press(*dialog().confirm_button);
  EXPECT_EQ(at(battle().me().essence, GREEN), greens + 1);
  EXPECT_EQ(battle().session->unassigned_essence(0), 0);
}

INSTANTIATE_TEST_SUITE_P(Modes, EssenceMatchTest, testing::Bool(),
                         [](const auto& info) { return std::string(info.param ? "alternating" : "secret"); });

// ----- What the dialog offers

TEST_F(EssenceTest, OnlyARealChoiceIsAsked) {
  Price price, hybrid;
  price.present = hybrid.present = true;
  at(price.fixed, RED) = 1;
  price.any = 2;
  hybrid.any = 1;
  hybrid.hybrids = {{GREEN, RED, 1}};
  EXPECT_TRUE(EssenceModal::has_choice(price, {2, 1, 0, 1}));
  EXPECT_FALSE(EssenceModal::has_choice(price, {2, 1, 0, 0})) << "nothing to spare";
  EXPECT_FALSE(EssenceModal::has_choice(price, {9, 1, 0, 0})) << "one colour alone";
  EXPECT_FALSE(EssenceModal::has_choice(hybrid, {9, 9, 9, 9}));
}

TEST_F(EssenceTest, TheColorThatWasDroppedDecides) {
  open_played();
  const Json grows = {{{"effect", "buff_attack"}, {"amount", 1}}};
  place(0, card_of({{"name", "Two Ways"},
                    {"type", "unit"},
                    {"cost", 1},
                    {"attack", 1},
                    {"health", 3},
                    {"evolutions",
                     {{{"id", "red"}, {"name", "Red"}, {"cost", {{"red", 1}}}, {"effects", grows}},
                      {{"id", "yellow"}, {"name", "Yellow"}, {"cost", {{"yellow", 2}}}, {"effects", grows}}}}}));
  hold({2, 1, 1, 0});
  press(chip(GREEN));
  EXPECT_EQ(ui().toast->text(), tr("essence.no_target")) << "nobody is lit";
  press(chip(GREEN));
  place(1, CardDB::card_named("Rootbound Champion"));
  hold({2, 1, 1, 0});

  // A route that takes it, although it misses a point
  press(chip(YELLOW));
  EXPECT_EQ(static_cast<Label*>(essence().mark_for(0))->text(), "Missing essence: 1");
  EXPECT_FALSE(battle().slot_view(0, 0)->is_highlighted() || battle().slot_view(0, 0)->is_dimmed());
  stage.click(middle(0));
  EXPECT_TRUE(dialog().route_buttons.at("yellow")->pressed());
  EXPECT_TRUE(dialog().confirm_button->disabled());
  EXPECT_NE(dialog().plain_text().find("You are missing 1 essence."), std::string::npos) << dialog().plain_text();
  press(*dialog().route_buttons.at("red"));
  EXPECT_FALSE(dialog().confirm_button->disabled());
  press(*dialog().cancel_button);

  // Any color: the one that serves the unit best counts. A second press takes the choice back.
  press(chip(EssenceKind::any));
  EXPECT_TRUE(battle().slot_view(0, 0)->is_highlighted());
  press(chip(EssenceKind::any));
  EXPECT_FALSE(battle().slot_view(0, 0)->is_highlighted());

  // One of the free points is of that color, the others go by the session's plan.
  for (const auto& [color, paid] : {std::pair(YELLOW, Essence{2, 0, 1, 0}), {RED, Essence{2, 1, 0, 0}}}) {
    drag_color(color, 1);
    EXPECT_TRUE(dialog().route_buttons.at("thorn")->pressed());
    EXPECT_EQ(dialog().picker->value(), paid);
    press(*dialog().cancel_button);
  }

  // Nothing happens on a side that is not the player's.
  press(chip(RED));
  stage.click(battle().slot_view(1, 0)->global_rect().center());
  EXPECT_FALSE(dialog().is_open());
  EXPECT_EQ(essence().selected(), EssenceKind::none);
}

TEST_F(EssenceTest, OnAPhoneWhatAUnitLacksIsWrittenOnItAlone) {
  for (const Vec2 pixels : {Vec2(2400, 1080), Vec2(1440, 1080), Vec2(1080, 1920)}) {
    hold_phone(pixels);
    open_played();
    place(0, CardDB::card_named("Bloodforged Duelist"));
    hold({0, 1, 0, 0});
    essence().toggle(RED);
    stage.settle();
    ASSERT_TRUE(essence().mark_for(0));
    const Rect mark = essence().mark_for(0)->global_rect();
    EXPECT_EQ(mark.clipped(battle().slot_view(0, 0)->global_rect()), mark) << pixels.x;
  }
}

TEST_F(EssenceTest, PointsWithoutAColorAskOnceATurn) {
  open_played({.turn = 3, .with_orders = false});
  hold({1, 0, 0, 0}, 2);
  stage.run_for(0.1);
  ASSERT_TRUE(dialog().is_assigning());
  press(*dialog().cancel_button);
  stage.run_for(1);
  EXPECT_FALSE(dialog().is_open());
  press(*ui().you_hud->essence_row->unassigned_button);
  EXPECT_TRUE(dialog().is_assigning());
  Button& more = *dialog().gain_picker->plus_button(RED);
  const Vec2 place = more.global_rect().position;
  press(more), press(more);
  EXPECT_FALSE(dialog().confirm_button->disabled());
  EXPECT_EQ(more.global_rect().position, place) << "the last point moves nothing from under the pointer";
  press(Key::escape);
  press(*ui().lock_button);
  wait();
  ASSERT_EQ(battle().session->unassigned_essence(0), 0) << "the colours were chosen at the lock-in";

  extras().settings->open();
  hold({1, 0, 0, 0}, 1);
  stage.run_for(0.1);
  EXPECT_FALSE(dialog().is_open()) << "it waits for other dialogs";
  press(Key::escape);
  stage.run_for(0.5);
  EXPECT_TRUE(dialog().is_assigning());
}

TEST_F(EssenceTest, ACardThatPromisesAnyEssenceAsksForItsColors) {
  open_played();
  const CardRef gift = card_of(
      {{"name", "Gift"},
       {"type", "spell"},
       {"cost", 0},
       {"target", "none"},
       {"abilities", {{{"trigger", "on_cast"}, {"effect", "gain_essence"}, {"essence", "any"}, {"amount", 2}}}}});
  deal({"Field Medic"});
  battle().state()->players[0].hand.push_back(gift);
  battle().drawing().refresh();
  stage.settle();
  play(1, *ui().board);
  ASSERT_TRUE(dialog().is_open());
  EXPECT_FALSE(dialog().picker->visible());
  press(*dialog().gain_picker->plus_button(RED));
  press(*dialog().gain_picker->plus_button(YELLOW));
  press(*dialog().confirm_button);
  ASSERT_EQ(orders(), 1u) << ui().toast->text();
  EXPECT_EQ(battle().session->essence_pool(0).credit, (Essence{0, 1, 1, 0}));

  // A hand that changes meanwhile closes the dialog.
  battle().state()->players[0].hand.push_back(gift);
  battle().drawing().refresh();
  stage.settle();
  play(1, *ui().board);
  ASSERT_TRUE(dialog().is_open());
  battle().state()->players[0].hand.erase(battle().state()->players[0].hand.begin());
  battle().drawing().refresh();
  EXPECT_FALSE(dialog().is_open());
}

// ----- A pending evolution

TEST_F(EssenceTest, ABadgeLeavesTheSlotBelowItAsItIs) {
  open_played();
  for (int slot : {0, 1}) place(slot, CardDB::card_named("Rootbound Champion"));
  hold({2, 0, 0, 0});
  drag_color(GREEN, 0);
  press(*dialog().confirm_button);
  ASSERT_TRUE(essence().badge_for(0));

  deal({"Warforge Emblem"});
  stage.drag(grip(0), essence().badge_for(0)->global_rect().center());
  stage.settle();
  ASSERT_EQ(orders(), 2u) << ui().toast->text();
  EXPECT_EQ(battle().me().orders.back().slot, 0);

  // All badges are made anew while one is on its way.
  stage.move_pointer(essence().badge_for(0)->global_rect().center());
  stage.press_pointer();
  stage.move_pointer(middle(0));
  ASSERT_TRUE(stage.dragging());
  battle().drawing().refresh();
  stage.frame();
  stage.move_pointer(middle(1));
  stage.release_pointer();
  stage.settle();
  EXPECT_TRUE(essence().badge_for(1)) << ui().toast->text();
  EXPECT_FALSE(essence().badge_for(0) || battle().slot_view(0, 2)->is_dimmed());
}

// ----- Ways out of the dialog. Animations take their time here.

class WaysOutTest : public EssenceTest {
 protected:
  WaysOutTest() : EssenceTest(true) {}
};

TEST_F(WaysOutTest, TheNextCardCanBeTakenAtOnce) {
  struct Way {
    const char* name;
    std::function<void()> leave;
  };
  const Way ways[] = {
      {"confirm", [this] { stage.click(*dialog().confirm_button); }},
      {"cancel", [this] { stage.click(*dialog().cancel_button); }},
      {"close", [this] { stage.click(*dialog().close_button); }},
      {"escape", [this] { stage.press_key(Key::escape); }},
      {"beside", [this] { stage.click(Vec2(20, 540)); }},
      {"lock-in", [this] { battle().flow().lock_pressed(); }},
      {"clock", [this] { battle().flow().time_left = 0.001, stage.frame(0.02); }},
  };
  open_played();
  for (const Way& way : ways) {
    SCOPED_TRACE(way.name);
    BattleState& match = *battle().state();
    match.players[0].orders.clear();
    for (int slot = 0; slot < battle().slot_count(); ++slot) match.players[0].field[slot] = nullptr;
    place(0, CardDB::card_named("Rootbound Champion"));
    hold({2, 1, 1, 0});
    deal({"Field Medic"});
    stage.run_for(1);
    drag_color(RED, 0);
    stage.run_for(0.5);
    ASSERT_TRUE(dialog().is_open());
    way.leave();
    EXPECT_FALSE(dialog().is_open());
    wait();
    if (battle().is_over()) break;
    if (battle().me().hand.size() != 1) deal({"Field Medic"});
    const size_t before = orders();
    play(0, *battle().slot_view(0, 4));
    EXPECT_EQ(orders(), before + 1) << ui().toast->text();
  }
}

}  // namespace
}  // namespace qm
