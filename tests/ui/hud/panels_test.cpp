/*
 * Plays the panels of a battle as a person would, with clicks, drags, touches and keys, and checks
 * what they show and whom they tell. The fixtures build on each other: one puts up an empty themed
 * screen, one adds motion, and one opens the choice of the first hand. A test hands a player's
 * state to a widget, drives the stage, and then reads the widget itself, its signals or the
 * callbacks of a battle host. Time is part of many checks, because a form ignores presses that
 * were meant for the one before it.
 */
#include "core/i18n.h"
#include "core/presentation/presentation_tokens.h"
#include "ui/cards/avatar_view.h"
#include "ui/cards/card_cell.h"
#include "ui/cards/card_view.h"
#include "ui/cards/reprisal_icon.h"
#include "ui/hud/card_pile.h"
#include "ui/hud/essence_row.h"
#include "ui/hud/life_ring.h"
#include "ui/hud/lives_modal.h"
#include "ui/hud/mana_crystals.h"
#include "ui/hud/pending_orders.h"
#include "ui/hud/pile_modal.h"
#include "ui/hud/player_hud.h"
#include "ui/hud/priority_coin.h"
#include "ui/hud/setup_screen.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {
namespace {

// Without motion unless a fixture asks for it. The screen has to be shown before anything else,
// since screen() hands out whatever ScreenNav holds at the moment.
class HudTest : public PlayTest {
 protected:
  explicit HudTest(bool motion = false) : PlayTest(motion) {
    ScreenNav::show(std::make_unique<Control>());
    ScreenNav::current()->cover();
    ScreenNav::current()->set_theme(UITheme::make());
  }
  Control& screen() { return *ScreenNav::current(); }
  // The panel takes over both piles. Tests reach them afterwards through deck_pile and grave_pile.
  PlayerHud& add_hud(bool own = true) {
    auto& hud = screen().add<PlayerHud>(own ? UITheme::PLAYER : UITheme::ENEMY, !own);
    hud.add_piles(std::make_unique<CardPile>(CardPile::DECK), std::make_unique<CardPile>(CardPile::GRAVEYARD));
    return hud;
  }
  PlayerState seat() {
    PlayerState player;
    player.index = 0;
    player.set_loadout(Characters::resolve(Characters::default_loadout()));
    return player;
  }
  static Cards cards(std::initializer_list<const char*> names) {
    Cards list;
    for (const char* name : names) list.push_back(CardDB::card_named(name));
    return list;
  }
  // Settling comes first because the click aims at the place the layout gives the control. The
  // time afterwards lets whatever the press has started move on before the next check.
  void click(Control& control) {
    stage.settle();
    stage.click(control);
    stage.run_for(0.3);
  }
};

class MovingHudTest : public HudTest {
 protected:
  MovingHudTest() : HudTest(true) {}
};

// ----- A seat's panel

TEST_F(HudTest, ATouchOnAPhonesRingLeadsToTheLivesAndWhatIsKnownOfTheirReprisals) {
  PlayerHud& hud = add_hud();
  PlayerState player = seat();
  hud.render(player, "Wren");
  hud.set_form(PlayerHud::Form::strip);
  auto& lives = screen().add<LivesModal>();
  hud.lives_pressed.connect([&] { lives.open(player, true, "Wren"); });
  stage.settle();
  // The press begins on the ring and ends far away, so it must not count as a tap.
  stage.drag(hud.life_ring->global_rect().center(), {1500, 900});
  EXPECT_FALSE(lives.is_open()) << "the finger has left it";
  click(*hud.life_ring);
  ASSERT_TRUE(lives.is_open());
  EXPECT_EQ(lives.all<CardCell>().size(), player.reprisals.size());

  lives.open(player, false, "Mistral");
  EXPECT_EQ(lives.all<CardCell>().size(), 0u) << "the rival's are secret";
  // One reprisal has now been revealed, and exactly that one may appear among the rival's lives.
  player.revealed.push_back({0, player.reprisals[0], 2});
  lives.open(player, false, "Mistral");
  EXPECT_EQ(lives.all<CardCell>().size(), 1u);
}

TEST_F(HudTest, EverythingOnAPanelIsItsBase) {
  BattleHost host;
  std::vector<std::pair<bool, int>> dropped;
  // The host takes only hand card 2, and only on the rival's base. std::get throws on any other
  // kind of drag, so the panel must pass on nothing but hand cards here.
  host.can_drop_on_base = [](bool own, const DragData& data) {
    return !own && std::get<HandCardDrag>(data).hand_index == 2;
  };
  host.drop_on_base = [&](bool own, const DragData& data) {
    dropped.emplace_back(own, std::get<HandCardDrag>(data).hand_index);
  };
  PlayerHud& hud = add_hud(false);
  hud.render(seat(), "Mistral");
  ASSERT_GT(hud.life_ring->icon_count(), 0);
  const std::any taken = DragData(HandCardDrag{2}), refused = DragData(HandCardDrag{1});
  // The icon exists only after a render with reprisals, which is why its count is asserted before
  // this.
  Control* const parts[] = {&hud, hud.deck_pile, hud.grave_pile, hud.life_ring->icon(0)};
  for (Control* part : parts) EXPECT_FALSE(part->accepts_drop({}, taken)) << "nobody to ask";
  hud.drop_board = &host;
  hud.drop_own = false;
  for (Control* part : parts) {
    EXPECT_TRUE(part->accepts_drop({}, taken));
    EXPECT_FALSE(part->accepts_drop({}, refused));
    // A plain number is no DragData at all. It has to be refused before the host is asked.
    EXPECT_FALSE(part->accepts_drop({}, std::any(2)));
    part->dropped({}, taken);
  }
  // One drop for each of the four parts, all reported as the rival's base.
  EXPECT_EQ(dropped, (std::vector<std::pair<bool, int>>(4, {false, 2})));
}

TEST_F(HudTest, APanelTellsHowManyLivesAreLeft) {
  PlayerHud& hud = add_hud();
  PlayerState player = seat();
  ASSERT_EQ(player.life_max.size(), 2u);
  // Each pass ends with a blow that takes exactly one life, so the panel tells of 2, 1 and 0 left.
  // Only 1 uses the singular.
  for (const char* lives : {"battle.lives", "battle.life", "battle.lives"}) {
    hud.render(player, "Wren");
    const int left = 2 - player.lives_taken();
    // The cast is unchecked: the text must stay the last child of the header line, and it must be
    // a Label.
    EXPECT_EQ(static_cast<Label*>(hud.header_line->children().back().get())->text(),
              tr("battle.s_n_s_left", "Wren", left, tr(lives)));
    player.damage_base(99);
  }
  hud.set_avatar("no such avatar");
  EXPECT_EQ(hud.avatar->avatar_id, Cosmetics::DEFAULT_ID);
}

TEST_F(HudTest, PresentationChoosesHowManaShows) {
  struct Case {
    std::string mana;
    bool crystals, number;
    float size;
  };
  PlayerHud& hud = add_hud();
  // The number is large, 26, only where it stands alone; beside the crystals it shrinks to 17.
  for (const Case& given :
       {Case{"both", true, true, 17}, Case{"counter", false, true, 26}, Case{"crystals", true, false, 17}}) {
    PresentationTokens::use(
        {{"format", PresentationTokens::FORMAT}, {"version", 1}, {"base", {{"hud.own.mana", given.mana}}}});
    hud.refresh_presentation();
    EXPECT_EQ(hud.mana_crystals->visible(), given.crystals) << given.mana;
    EXPECT_EQ(hud.mana_value->visible(), given.number) << given.mana;
    EXPECT_EQ(hud.mana_value->theme_font_size(), given.size) << given.mana;
  }
}

TEST_F(MovingHudTest, OnlyLossesOfTheSameSeatShakeItsPanel) {
  PlayerHud& hud = add_hud();
  PlayerState player = seat();
  // Renders the player and follows the panel for 15 frames. More than 5 pixels to either side is a
  // shake, and by the last frame the panel must be back at 0. A panel that has never moved may
  // have no offset at all, hence the check for null.
  const auto shakes = [&] {
    hud.render(player, "Wren");
    float furthest = 0;
    for (int i = 0; i < 15; ++i) {
      stage.frame();
      if (const DisplayOffset* offset = hud.display_if_any()) furthest = std::max(furthest, std::abs(offset->pixels.x));
    }
    EXPECT_EQ(hud.display_if_any() ? hud.display_if_any()->pixels.x : 0, 0);
    return furthest > 5;
  };
  EXPECT_FALSE(shakes()) << "the first time";
  player.damage_base(5);
  EXPECT_TRUE(shakes());
  player.heal_base(2);
  EXPECT_FALSE(shakes());
  EXPECT_NE(hud.life_ring->value_label->theme_color("font_color"), UITheme::TEXT) << "but it lights up";
  player.damage_base(99);
  EXPECT_TRUE(shakes()) << "a life is lost, although the next one is full";
  // Another index makes it another seat, so its lower life is no loss to the one shown before.
  player.index = 1;
  player.damage_base(3);
  EXPECT_FALSE(shakes()) << "another seat";
  // Each blow lands while the panel is still off its place. If a new shake took that place for its
  // resting point, the panel would end up beside where it belongs.
  for (int i = 0; i < 3; ++i) {  // faster than the shake
    player.damage_base(1);
    hud.render(player, "Wren");
    stage.run_for(0.05);
  }
  stage.run_for(0.4);
  EXPECT_EQ(hud.display().pixels, Vec2());
}

TEST_F(MovingHudTest, PriorityPulsesWhenItArrives) {
  PlayerHud& hud = add_hud();
  struct Step {
    bool first, pulses;
  };
  // Only the change from without to with pulses, the fourth step. The very first call merely sets
  // the state, and a repeated one doesn't start the pulse again.
  for (const Step& step :
       {Step{true, false}, Step{true, false}, Step{false, false}, Step{true, true}, Step{true, false}}) {
    hud.set_priority(step.first);
    EXPECT_EQ(hud.priority_chip->visible(), step.first);
    EXPECT_EQ(hud.has_priority(), step.first);
    stage.run_for(0.1);
    EXPECT_EQ(hud.priority_chip->scale().x > 1, step.pulses);
  }
}

TEST_F(MovingHudTest, TheCoinFliesOnceAndTellsWhenItLands) {
  int landed = 0;
  const auto land = [&] { ++landed; };
  PriorityCoin* coin = PriorityCoin::fly(screen(), {0, 500}, {400, 500}, 1, land);
  ASSERT_TRUE(coin);
  // Halfway the coin is midway between the two points but 90 higher, 500 - 90 = 410, and larger
  // than it is at rest.
  coin->place({0, 500}, {400, 500}, 0.5f);
  EXPECT_EQ(coin->global_rect().center(), Vec2(200, 410));
  EXPECT_NEAR(coin->scale().x, 1.35f, 1e-4);
  stage.run_for(0.8);
  EXPECT_EQ(landed, 0);
  stage.run_for(0.1);
  EXPECT_EQ(landed, 1);
  PriorityCoin::fly(screen(), {}, {400, 500}, 0, land);
  stage.run_for(0.05);
  EXPECT_EQ(landed, 2) << "without a pace it is only very fast";
  // On a hidden screen no coin is made, yet the callback still runs. Whoever waits for the landing
  // is therefore not left waiting.
  screen().hide();
  EXPECT_FALSE(PriorityCoin::fly(screen(), {}, {400, 500}, 1, land));
  EXPECT_EQ(landed, 3);
}

TEST_F(HudTest, EssenceIsTappedAndDragged) {
  auto& row = screen().add<EssenceRow>();
  row.set_rect({100, 100, 400, 40});
  row.set_essence({1, 1, 0, 0}, {EssenceKind::green, EssenceKind::red});
  std::vector<EssenceKind> pressed;
  row.chip_pressed.connect([&](EssenceKind color) { pressed.push_back(color); });
  click(*row.chip(EssenceKind::red));
  EXPECT_TRUE(pressed.empty()) << "it only shows";
  // The function supplies the data for a drag. Only from here on do chips answer, and the one for
  // any color appears.
  row.make_interactive([](EssenceKind color) { return std::any(DragData(EssenceDrag{color})); });
  click(*row.chip(EssenceKind::red));
  click(*row.chip(EssenceKind::any));
  EXPECT_EQ(pressed, (std::vector{EssenceKind::red, EssenceKind::any}));

  auto& target = screen().add<Control>();
  target.set_rect({600, 600, 200, 200});
  EssenceKind arrived = EssenceKind::none;
  target.drag.accepts = [](Vec2, const std::any&) { return true; };
  target.drag.drop = [&](Vec2, const std::any& data) { arrived = std::get<EssenceDrag>(*drag_of(data)).color; };
  stage.settle();
  stage.drag(row.chip(EssenceKind::green)->global_rect().center(), {700, 700});
  EXPECT_EQ(arrived, EssenceKind::green);
  // The drag hasn't counted as a press: the two are still those of the clicks.
  EXPECT_EQ(pressed.size(), 2u);
}

TEST_F(HudTest, APendingCardOpensAndMovesAsFarAsTheBoardAllows) {
  BattleHost host;
  std::vector<std::string> calls;
  int movable = 1;
  host.open_card_detail = [&](CardRef card, const ShownStats&) { calls.push_back(card->name); };
  // Only order 1 may be moved. The click on card 0 opens its detail, the drag of card 0 leaves no
  // trace in the log, and the drag of card 1 is framed by its begin and its end.
  host.can_drag_order = [&](int order) { return order == movable; };
  host.begin_order_drag = [&](int order) { calls.push_back("drag " + std::to_string(order)); };
  host.end_drag = [&] { calls.push_back("end"); };
  auto& column = screen().add<Control>();
  column.set_rect({1000, 300, 300, 400});
  auto& pending = screen().add<PendingOrders>();
  pending.board = &host;
  pending.panel = &column;
  Orders orders(2);
  for (Order& order : orders) order.kind = OrderKind::spell, order.card = CardDB::card_named("Rally Cry");
  pending.set_orders(orders);
  // Gives the cards time to take their places in the column, from which the pointer's targets are
  // read.
  stage.run_for(0.1);
  EXPECT_TRUE(column.global_rect().contains(pending.stack_rect().center()));
  click(*pending.card_for(0));
  stage.drag(pending.card_for(0)->global_rect().center(), {200, 200});
  stage.drag(pending.card_for(1)->global_rect().center(), {200, 200});
  EXPECT_EQ(calls, (std::vector<std::string>{"Rally Cry", "drag 1", "end"}));
}

// ----- Piles

TEST_F(HudTest, ThePilesShowOnlyWhatASeatMayKnow) {
  auto& modal = screen().add<PileModal>();
  PlayerState player = seat();
  player.deck = cards({"Oathbound Knight", "Rally Cry", "Lance Rider", "Field Medic"});
  // A card that nobody knows. It lies in the deck but is missing from the list below, which has
  // only the four named ones.
  player.deck.push_back(no_card());
  player.graveyard = cards({"Field Medic", "Rally Cry", "Line Captain"});
  player.played.push_back({.card = player.deck[1], .turn = 3});

  modal.open(true, player);
  EXPECT_EQ(modal.current, PileModal::TAB_DECK);
  Cards sorted = cards({"Oathbound Knight", "Rally Cry", "Lance Rider", "Field Medic"});
  // By cost and then by name, so the list gives nothing away about the next draw.
  std::sort(sorted.begin(), sorted.end(),
            [](CardRef a, CardRef b) { return std::pair(a->cost, a->name) < std::pair(b->cost, b->name); });
  EXPECT_EQ(modal.shown_cards(), sorted) << "not in the order in which they will be drawn";
  click(*modal.tab_buttons.find(PileModal::TAB_GRAVEYARD)->second);
  // The graveyard is listed from its newest card to its oldest, the reverse of how it is stored.
  EXPECT_EQ(modal.shown_cards(), cards({"Line Captain", "Rally Cry", "Field Medic"}));
  CardRef opened = nullptr;
  modal.card_pressed.connect([&](CardRef card) { opened = card; });
  click(*modal.card_views()[1]);
  EXPECT_EQ(opened->name, "Rally Cry");

  // For the rival, asking for the deck leads to the cards played, and the deck's total reads 0.
  // select() can't get round this either: the one card shown afterwards is still the one played.
  modal.open(false, player, PileModal::TAB_DECK);
  EXPECT_EQ(modal.current, PileModal::TAB_PLAYED);
  EXPECT_EQ(modal.tab_total(PileModal::TAB_DECK), 0);
  EXPECT_EQ(modal.tab_buttons.size(), 2u);
  modal.select(PileModal::TAB_DECK);
  EXPECT_EQ(modal.shown_cards().size(), 1u);
  int closed = 0;
  modal.closed.connect([&] { ++closed; });
  press(Key::escape);
  stage.run_for(0.5);
  EXPECT_FALSE(modal.visible());
  EXPECT_EQ(closed, 1);
}

// ----- Before the match

class SetupTest : public HudTest {
 protected:
  // Both members are ready before this body runs, so the signal is connected before the hand is
  // shown. Every confirmation is kept, in order, for the tests to compare.
  SetupTest() {
    setup.confirmed.connect([this](const std::vector<int>& indices) { confirmed.push_back(indices); });
    setup.show_mulligan("Wren", cards({"Field Medic", "Lance Rider", "Rally Cry", "Gate Warden"}));
  }
  SetupScreen& setup = screen().add<SetupScreen>();
  std::vector<std::vector<int>> confirmed;
};

TEST_F(SetupTest, MarkedCardsAreReplacedInTheirOrder) {
  EXPECT_EQ(setup.button->text(), tr("setup.keep_hand"));
  // The second click on card 0 takes its mark away again, which leaves two. They are reported in
  // the order they were marked, 3 before 1, and not sorted.
  for (int card : {3, 1, 0, 0}) click(*setup.cards()[card]);
  EXPECT_EQ(setup.button->text(), tr("setup.replace_n_card_s", 2));
  EXPECT_TRUE(setup.cards()[1]->find(SetupScreen::MARK_NAME));
  click(*setup.button);
  EXPECT_EQ(confirmed, (std::vector<std::vector<int>>{{3, 1}}));
  EXPECT_FALSE(setup.visible());

  setup.show_gate("Pass the device");
  // Each of these presses, 0.3 s apart, is ignored, because the gate opened under a hand that was
  // still pressing. After the further pause below, the same button confirms with an empty list.
  for (int again = 0; again < 3; ++again) {
    click(*setup.button);
    EXPECT_TRUE(setup.visible()) << "whoever replaced the cards is still pressing";
  }
  stage.run_for(0.3);
  click(*setup.button);
  EXPECT_EQ(confirmed.back(), std::vector<int>());
  setup.show_mulligan("Wren", cards({"Field Medic", "Lance Rider"}));
  // The hand has just replaced the gate, so this click must not mark a card.
  click(*setup.cards()[0]);
  EXPECT_EQ(setup.button->text(), tr("setup.keep_hand")) << "this press was the gate's";
}

TEST_F(SetupTest, TwoThumbsMarkTwoCards) {
  stage.settle();
  const auto touch = [&](int card, bool pressed) {
    InputEvent made = event(InputEvent::Type::touch, pressed);
    made.position = setup.cards()[card]->global_rect().center(), made.finger = card;
    stage.input(made);
  };
  // The second finger goes down before the first is lifted, and they leave in reverse order. Each
  // has to be followed by its own number, or one of the marks would be lost.
  touch(0, true), touch(1, true), touch(1, false), touch(0, false);
  EXPECT_EQ(setup.button->text(), tr("setup.replace_n_card_s", 2));
}

TEST_F(SetupTest, TheDarkThatGivesWayToTheBoardCoversNoGate) {
  Fx::force_tweens = 1;
  click(*setup.button);
  setup.show_gate("Pass the device");
  // The box that fades was added last, so it is the last child. Its layer has to be lower than the
  // setup's, or it would darken the gate that opens while it still fades.
  const Control& last = static_cast<const Control&>(*screen().children().back());
  ASSERT_TRUE(dynamic_cast<const ColorBox*>(&last));
  EXPECT_LT(last.layer(), setup.layer());
}

TEST_F(SetupTest, WhatACardSaysIsExplainedBeforeItIsKept) {
  std::vector<std::string> read;
  setup.read.connect([&](CardRef card, CardRef) { read.push_back(card->name); });
  stage.settle();
  stage.move_pointer(setup.cards()[3]->global_rect().center());
  stage.run_for(1);
  ASSERT_TRUE(stage.tooltip());
  EXPECT_NE(stage.tooltip()->all<RichText>().front()->plain_text().find(tr("effect.enemy_spells_must_target_unit")),
            std::string::npos);
  // The right button reads the card under the pointer, and the key reads the one that has the
  // focus. Neither marks a card, as the button's text shows at the end.
  stage.press_pointer(MouseButton::right);
  stage.release_pointer(MouseButton::right);
  press(Key::tab);
  press(Key('i'));
  EXPECT_EQ(read, (std::vector<std::string>{"Gate Warden", "Lance Rider"}));
  EXPECT_EQ(setup.cards()[3]->layer(), 0) << "the card under the pointer covers nothing that opens";
  EXPECT_EQ(setup.button->text(), tr("setup.keep_hand"));
}

TEST_F(SetupTest, CardsAreLargerInATallWindow) {
  // The width is taken as a share of the stage, so that windows of different sizes can be
  // compared.
  const auto width = [this] {
    stage.settle();
    return setup.cards()[0]->global_rect().size.x / stage.size().x;
  };
  const float usual = width();
  stage.set_pixels({1080, 1920});
  EXPECT_GT(width(), 1.8f * usual);

  constexpr float COACH = 400;
  // The room is handed over as a function, and the title must start below the 400 it returns.
  setup.leave_room([] { return COACH; });
  stage.settle();
  EXPECT_GT(setup.title->global_rect().top(), COACH);
  EXPECT_LT(setup.button->global_rect().bottom(), stage.size().y);

  force_touch_device(true);  // a phone held across: no more than cards and their hint below what others say
  stage.device.scale = 2.5f;
  stage.set_pixels({2400, 1080});
  stage.settle();
  EXPECT_GT(setup.subtitle->global_rect().top(), COACH);
  EXPECT_LT(setup.button->global_rect().bottom(), stage.size().y);
  // The setting is global, so it is put back for the tests that follow.
  force_touch_device(false);
}

TEST_F(MovingHudTest, NothingCanBeChangedWhileCardsAreDiscarded) {
  auto& setup = screen().add<SetupScreen>();
  std::vector<int> confirmed;
  setup.confirmed.connect([&](const std::vector<int>& indices) { confirmed = indices; });
  setup.pace = 2;
  setup.show_mulligan("Wren", cards({"Field Medic", "Lance Rider"}));
  click(*setup.cards()[1]);
  // The stage's own click is used because the fixture's would also run 0.3 s and spoil the timing.
  // At this pace the discard is still going on after 0.4 s and over after 0.6 s, so the press and
  // the click in between fall into it and must change nothing.
  stage.click(*setup.button);
  stage.run_for(0.4);
  setup.button->press();
  stage.click(*setup.cards()[0]);
  EXPECT_TRUE(setup.visible());
  EXPECT_LT(setup.cards()[1]->tint.a, 0.5f);
  EXPECT_EQ(setup.cards()[0]->tint.a, 1);
  stage.run_for(0.2);
  EXPECT_FALSE(setup.visible());
  EXPECT_EQ(confirmed, std::vector{1});
}

TEST_F(SetupTest, AWindowOfAnotherSizeLaysTheHandOutAnew) {
  stage.settle();
  const float before = setup.card_scale;
  // First a tall window, then a wide one: no card may reach beyond the stage in either, whatever
  // size it had before.
  for (const Vec2 window : {Vec2(1080, 1920), Vec2(1280, 720)}) {
    stage.set_pixels(window);
    stage.run_for(0.1);
    for (Control* card : setup.cards()) {
      const Rect place = card->global_rect();
      EXPECT_TRUE(place.left() >= 0 && place.top() >= 0 && place.right() <= stage.size().x &&
                  place.bottom() <= stage.size().y);
    }
  }
  EXPECT_GT(before, 1);
}

TEST_F(SetupTest, AListOfDecksThatHasRoomIsShownWholeOnPhonesToo) {
  force_touch_device(true);
  stage.device.scale = 2.5f;
  screen().add<TouchHub>();
  stage.set_pixels({1080, 1920});
  stage.settle();
  Deck deck;
  deck.cards = DeckStore::default_names();
  DeckData data;
  // Six decks are few enough to fit in the tall window, so the list must have nothing left to
  // scroll.
  data.decks.assign(6, deck);
  setup.show_deck_choice("Wren", SetupScreen::deck_options(data, CardDB::load_cards()));
  stage.settle();
  EXPECT_EQ(setup.all<Scroll>().front()->scroll_range().y, 0);
  force_touch_device(false);
}

TEST_F(SetupTest, OnlyValidDecksCanBeChosen) {
  DeckData data;
  Deck deck;
  deck.name = "Mine";
  deck.cards = DeckStore::default_names();
  deck.equipment = {{"Gate Warden", "Iron Plate"}};
  data.decks.push_back(deck);
  // Three decks from one object: a full one, the same with a card missing, and one with the right
  // number of cards but all of them copies. The second is offered as a draft with its count, the
  // third only as not valid.
  deck.name = "Short";
  deck.cards.pop_back();
  data.decks.push_back(deck);
  deck.cards.assign(DeckStore::DECK_SIZE, "Rally Cry");
  data.decks.push_back(deck);
  const auto options = SetupScreen::deck_options(data, CardDB::load_cards());
  EXPECT_EQ(std::vector({options[0].enabled, options[1].enabled, options[2].enabled}),
            (std::vector{true, false, false}));
  EXPECT_EQ(options[1].label, tr("setup.s_draft", "Short", DeckStore::DECK_SIZE - 1));
  EXPECT_EQ(options[2].label, tr("setup.s_not_valid", "Short"));

  std::vector<std::string> chosen;
  setup.deck_chosen.connect([&](const std::vector<std::string>& names) { chosen = names; });
  // Confirms the hand first, so that the choice of decks opens right after a press.
  click(*setup.button);
  setup.show_deck_choice("Wren", options);
  stage.settle();
  std::vector<Button*> buttons;
  // What remains besides the confirming button are the decks, in the order of the options.
  for (Button* button : setup.all<Button>())
    if (button != setup.button) buttons.push_back(button);
  ASSERT_EQ(buttons.size(), 3u);
  EXPECT_NE(buttons[0]->text().find("  ·  " + tr("setup.n_equipped", 1) + "\n"), std::string::npos);
  click(*buttons[0]);
  EXPECT_TRUE(setup.visible()) << "this press was that of the form before";
  stage.run_for(0.5);
  // The pause has passed, so this click is ignored only because the deck is disabled.
  click(*buttons[1]);
  EXPECT_TRUE(setup.visible());
  click(*buttons[0]);
  EXPECT_EQ(chosen, data.decks[0].cards);
  EXPECT_EQ(setup.chosen_deck, "Mine");
  EXPECT_EQ(setup.chosen_equipment, data.decks[0].equipment);
}

}  // namespace
}  // namespace qm
