/*
 * Drives a CardView with pointer, touch and keys of time, and checks which signals and host calls
 * come out and in which order. show() connects a card to the fixture's host, both write words into
 * one list, and heard() returns that list and empties it. A test therefore compares short texts
 * such as begin, back, end. Later tests look at the card's states, its two faces, and the tooltips
 * and deck pictures that other screens make of cards.
 */
#include "ui/cards/card_view.h"

#include "core/battle/match_maker.h"
#include "ui/cards/card_tooltip.h"
#include "ui/cards/explain_popup.h"
#include "ui/cards/hero_card.h"
#include "ui/cards/moon_mark.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/touch_hub.h"

namespace qm {
namespace {

class CardViewTest : public PlayTest {
 protected:
  explicit CardViewTest(bool motion = false) : PlayTest(motion) {
    host.begin_drag = [this](CardView&) { told.push_back("begin"); };
    // Writes its word and returns flying, the card that is to travel back to the hand. It is null
    // unless a test sets it.
    host.snap_back = [this](CardRef, Vec2, const Rect&) { return told.push_back("back"), flying; };
    host.end_drag = [this] { told.push_back("end"); };
  }
  // The board and the hand index are set here whatever the options say, so all cards report index
  // 7. With the usual x, the point 470, 400 that the tests press lies on the card.
  CardView& show(CardRef def, CardOptions options = {}, float x = 400) {
    CardView& card = stage.root().add<CardView>();
    options.board = &host;
    options.hand_index = 7;
    card.setup(def, options);
    card.set_position({x, 300});
    card.clicked_card.connect([this](int index) { told.push_back("click " + std::to_string(index)); });
    card.long_pressed.connect([this, &card](int index) {
      told.push_back((card.layer() == 0 ? "long " : "raised ") + std::to_string(index));  // what opens lies above it
    });
    card.inspect_toggled.connect([this](bool detail) { told.push_back(detail ? "text" : "art"); });
    stage.settle();
    return card;
  }
  // Each check sees only what came since the last one. A test that does not care about earlier
  // words calls this just to drop them.
  std::string heard() { return join(std::exchange(told, {}), ", "); }
  void press_at(Vec2 at) { stage.move_pointer(at), stage.press_pointer(); }

  const CardRef owl = unit_card("Owl", 3, 4);
  CardHost host;
  CardView* flying = nullptr;
  std::vector<std::string> told;
};

TEST_F(CardViewTest, TapsAndLongPresses) {
  // A long press needs about half a second of holding: 0.6 s is enough, 0.1 s is not. Where long
  // presses are disabled, the same hold is a click. Moving by 4 is still taken as trembling, while
  // 25 spoils both the click and the long press.
  struct {
    double held;
    float moved;
    bool long_press;
    const char* heard;
  } const cases[] = {{0.1, 0, true, "click 7"}, {0.6, 0, true, "long 7"}, {0.6, 0, false, "click 7"},
                     {0.1, 4, true, "click 7"}, {0.1, 25, true, ""},      {0.6, 25, true, ""}};
  CardView& card = show(owl);
  // With dragging off, a moved press can end only as a click, a long press or nothing.
  card.draggable = false;
  for (const auto& c : cases) {
    card.long_press_enabled = c.long_press;
    press_at({470, 400});
    stage.move_pointer({470 + c.moved, 400});
    stage.run_for(c.held, 0.05);
    stage.release_pointer();
    EXPECT_EQ(heard(), c.heard) << c.held << " s, moved " << c.moved;
  }
}

TEST_F(CardViewTest, OnlyTheDraggedCardTellsItsHost) {
  // A second card on the same host must stay silent while the other is dragged. It also serves as
  // the place to drop on at the end.
  show(owl, {}, 700);
  show(owl);
  const Vec2 middle{470, 400}, nowhere{1200, 900};
  stage.drag(middle, nowhere);
  EXPECT_EQ(heard(), "begin, back, end");
  auto copy = CardView::ghost_of(owl);
  // The host now hands out a card to fly back. Its swing has to be let go, or it would go on
  // hanging from the pointer.
  flying = copy.get();
  stage.drag(middle, nowhere);
  ASSERT_NE(copy->swing(), nullptr);
  EXPECT_FALSE(copy->swing()->held);
  EXPECT_EQ(copy->swing()->lift, 0) << "it hangs as the dragged one did";
  flying = nullptr;
  heard();
  // Accepting the drop replaces the way back: drop is heard where back was, and end comes last
  // either way.
  host.can_drop_on_hand = [](const DragData& data) { return std::get<HandCardDrag>(data).hand_index == 7; };
  host.drop_on_hand = [this](const DragData&) { told.push_back("drop"); };
  stage.drag(middle, {770, 400});
  EXPECT_EQ(heard(), "begin, drop, end");
}

TEST_F(CardViewTest, WhatCanBeDraggedAndWhatHangsFromThePointer) {
  // A card that cannot be paid for or is not interactive does not leave the hand. Of those that
  // do, a spell with a target, or one that names none, has no copy at the pointer; a spell whose
  // target is the word none is carried like a unit.
  struct {
    CardRef def;
    CardOptions options;
    bool drags, ghost;
  } const cases[] = {{owl, {}, true, true},
                     {owl, {.can_pay = false}, false, false},
                     {owl, {.interactive = false}, false, false},
                     {spell_card("Bolt", "enemy_unit", {}), {}, true, false},  // its host draws an arrow
                     {make_card("spell", "Dart", {}, {}), {}, true, false},
                     {spell_card("Rain", "none", {}), {}, true, true}};
  for (const auto& c : cases) {
    CardView& card = show(c.def, c.options);
    press_at({470, 400});
    stage.move_pointer({520, 400});
    EXPECT_EQ(stage.dragging(), c.drags) << c.def->name;
    int ghosts = 0;
    // Counts the cards anywhere on the stage whose swing is held, which is how a copy hanging from
    // the pointer is told from the card in the hand.
    const std::function<void(const Node&)> count = [&](const Node& node) {
      const auto* view = dynamic_cast<const CardView*>(&node);
      ghosts += view && view->swing() && view->swing()->held;
      for (const auto& child : node.children()) count(*child);
    };
    count(stage.root());
    EXPECT_EQ(ghosts, c.ghost) << c.def->name;
    // The drag is cancelled before the button is let go, so that the release drops nothing. The
    // card is then freed, because the next one lies at the same place.
    stage.cancel_drag();
    stage.release_pointer();
    card.free_later();
    stage.settle();
  }
}

TEST_F(CardViewTest, TurningACardOver) {
  CardView& card = show(owl, {.inspect = true, .inspect_detail = false});
  const auto drag = [&](Vec2 way) {
    press_at({470, 400});
    stage.move_pointer(Vec2{470, 400} + way);
    stage.release_pointer();
  };
  // The frame is hidden while the back is up, which makes it a handy sign for the side that shows.
  const auto back_up = [&] { return !card.frame()->visible(); };
  stage.click({470, 400});
  EXPECT_EQ(heard(), "text");
  drag({10, 0});  // a tap that trembled
  EXPECT_EQ(heard(), "art");
  drag({5, 17});  // the list's
  EXPECT_EQ(heard(), "");
  drag({11, 5});  // too short a turn
  EXPECT_FALSE(back_up());
  drag({157, 0});  // 0.6 of a half turn
  EXPECT_TRUE(back_up());
  // With the back up, a click only turns the card to its front. It does not also switch between
  // text and art, so nothing is heard.
  stage.click({470, 400});
  EXPECT_FALSE(back_up());
  EXPECT_EQ(heard(), "");
  // The right button acts on the press, before it is let go. While inspecting, a long press says
  // the same as it does.
  stage.press_pointer(MouseButton::right);
  EXPECT_EQ(heard(), "click 7");
  stage.release_pointer(MouseButton::right);
  press_at({470, 400});
  stage.run_for(0.6, 0.05);
  stage.release_pointer();
  EXPECT_EQ(heard(), "click 7");
}

TEST_F(CardViewTest, AListThatBeginsToScrollTakesThePressAwayAndSoDoesTheSystem) {
  force_touch_device(true);
  auto& list = stage.root().add<Scroll>();
  list.set_rect({{400, 300}, {200, 150}});
  CardView& card = show(owl, {.inspect = true});
  // The card is taken from the stage and given to the list, so that touches pass through both.
  list.add<Column>().adopt(card.detach());
  stage.settle();
  const auto touch = [&](InputEvent::Type type, bool down, float y) {
    InputEvent made = event(type, down);
    made.position = {470, y};
    stage.input(made);
  };
  // At 14 the list has begun to scroll and the card must forget the press. At 4 the finger has
  // stayed within a tap, and the card switches its face.
  for (const auto& [way, expected] : {std::pair(14.0f, ""), std::pair(4.0f, "art")}) {
    touch(InputEvent::Type::touch, true, 400);
    touch(InputEvent::Type::touch_drag, true, 400 - way);
    touch(InputEvent::Type::touch, false, 400 - way);
    EXPECT_EQ(heard(), expected) << way;
  }
  touch(InputEvent::Type::touch, true, 400);
  InputEvent taken = event(InputEvent::Type::touch, false);
  // A release at NOWHERE marks a touch that was taken away. It must not count as a tap, though the
  // finger never moved.
  taken.position = InputEvent::NOWHERE;
  stage.input(taken);
  EXPECT_EQ(heard(), "") << "the system has taken the finger for a gesture";
}

TEST_F(CardViewTest, InAListAFingerScrollsInsteadOfTakingTheCard) {
  CardView& card = show(owl);
  // The same call does nothing for a card outside a scroll and turns touch dragging off inside
  // one, so it has to come after the card is in its list.
  TouchHub::let_scroll_through(card);
  EXPECT_TRUE(card.can_touch_drag());
  stage.root().add<Scroll>().adopt(card.detach());
  TouchHub::let_scroll_through(card);
  EXPECT_FALSE(card.can_touch_drag());
}

TEST_F(CardViewTest, StatesOfAHandCard) {
  const CardRef coil = equipment_card("Coil", {});
  CardView& card = show(owl, {.can_pay = false});
  // A card that cannot be paid for is darkened and shows no hand. One refresh_state() has to bring
  // back tint, cursor and playability together.
  EXPECT_NEAR(card.tint.r, 0.6f, 1e-6);
  EXPECT_EQ(card.cursor, Cursor::arrow);
  card.refresh_state(2, true, true, true, 5);
  EXPECT_EQ(card.tint.r, 1);
  EXPECT_EQ(card.cursor, Cursor::hand);
  EXPECT_TRUE(card.playable());
  EXPECT_EQ(card.shown_cost(), 5);
  card.set_playable(false);
  EXPECT_FALSE(card.playable());
  card.hover(true);
  // The card stops being interactive while the pointer is on it. The leave must still be handled,
  // or the frame would glow until the next hover.
  card.refresh_state(2, true, false, false, 5);
  card.hover(false);
  EXPECT_FALSE(card.frame()->is_hot()) << "the pointer left after the turn was locked";
  // A unit keeps the module it is given, and a spell drops it.
  EXPECT_EQ(CardView().setup(owl, {}, {}, coil).module, coil);
  EXPECT_EQ(CardView().setup(spell_card("Bolt", "none", {}), {}, {}, coil).module, nullptr);
  EXPECT_TRUE(ExplainPopup::keys_of(CardView::ghost_of(owl).get()).empty());
}

TEST_F(CardViewTest, TheMoonMarksCardsThatReadIt) {
  CardView& wolf =
      show(unit_card("Wolf", 1, 1, {ability("on_turn_end", "ritual", 1, {{"condition", {{"at_night", true}}}})}));
  // The wolf reads the night, but gets its mark only once the moon is awake. The state is shared
  // by all cards, and those already shown take it up in refresh_moon().
  EXPECT_EQ(wolf.keyword_layer(), nullptr);
  EXPECT_TRUE(MoonMark::set_state(true, true, true));
  // The result tells whether anything changed, so a second call with the same values gives false.
  EXPECT_FALSE(MoonMark::set_state(true, true, true));
  wolf.refresh_moon();
  EXPECT_NE(wolf.keyword_layer(), nullptr);
  EXPECT_EQ(MoonMark::looks_for(wolf.def).front().color, MoonMark::LIT);
  EXPECT_TRUE(MoonMark::looks_for(owl).empty());
  // Putting the moon to sleep also clears the night, even though night is passed as true. The tip
  // then has nothing to say.
  EXPECT_TRUE(MoonMark::set_state(false, true, true));
  EXPECT_FALSE(MoonMark::awake || MoonMark::night);
  EXPECT_EQ(MoonMark::tip(wolf.def), "");
}

class MovingCardTest : public CardViewTest {
 protected:
  MovingCardTest() : CardViewTest(true) {}
};

// A turn to the other face that is reversed midway runs back from there.
TEST_F(MovingCardTest, TheTwoFaces) {
  CardView& card = show(owl, {.art_face = true});
  // The first face is the text and the second the art. Both are visible during a turn and only one
  // at rest.
  ASSERT_EQ(card.faces().size(), 2u);
  const auto shown = [&] {
    return std::string(card.faces()[0]->visible() ? "text " : "") + (card.faces()[1]->visible() ? "art" : "");
  };
  EXPECT_EQ(shown(), "art");
  card.set_detail(true);
  stage.run_for(0.1, 0.01);
  EXPECT_EQ(shown(), "text art");
  stage.run_for(0.3, 0.01);
  EXPECT_EQ(shown(), "text ");
  // After 0.02 s the turn back has hardly begun, so 0.1 s is enough to return to the text. A turn
  // started from the beginning would still show both faces then, as the check after the first 0.1
  // s proves.
  card.set_detail(false);
  stage.run_for(0.02, 0.005);
  card.set_detail(true);
  stage.run_for(0.1, 0.01);
  EXPECT_EQ(shown(), "text ");
  // With art_only there is no text to turn to, and the request is ignored.
  CardView& art = show(owl, {.art_only = true}, 800);
  art.set_detail(true);
  EXPECT_TRUE(!art.detail() && art.faces().front()->visible());
}

// ----- What other screens make of cards

TEST_F(CardViewTest, ChangedNumbersOfAUnit) {
  const CardRef bolt = spell_card("Bolt", "none", {});
  // A spell has no such numbers, and values equal to the card's own are no news. Only a changed
  // number is named together with what it was.
  EXPECT_EQ(CardTooltip::stats_bbcode(bolt, {.atk = 5}), "");
  EXPECT_EQ(CardTooltip::stats_bbcode(owl, {.atk = 3, .hp = 4}), "");
  const std::string raised = CardTooltip::stats_bbcode(owl, {.atk = 5, .hp = 4});
  EXPECT_NE(raised.find("Attack 5 (was 3) ▲"), std::string::npos) << raised;
  EXPECT_EQ(raised.find("was 4"), std::string::npos);
  EXPECT_NE(CardTooltip::stats_bbcode(owl, {.shield = 2}).find("Shield 2"), std::string::npos);
}

TEST_F(CardViewTest, TooltipsOfCards) {
  const std::string dear = CardTooltip::bbcode(owl, false);
  EXPECT_TRUE(starts_with(dear, "[b]Owl[/b]  ·  1 mana")) << dear;
  // The warning about mana stands before the definitions, so that it is not lost below a long
  // text.
  EXPECT_LT(dear.find(tr("card_view.not_enough_mana")), dear.find(Explain::definitions_bbcode({"card_types:unit"})));
  // A bracket in a name is escaped, so that the name cannot start a tag. This card has no cost,
  // and its first line ends after the name.
  const CardRef hero = make_card("character", "Ana [b]", {}, {{"lives", {3}}});
  EXPECT_TRUE(starts_with(CardTooltip::bbcode(hero), "[b]Ana [lb]b][/b]\nCharacter"));
}

TEST_F(CardViewTest, ModulesAsCardsAndTheDearestOfADeck) {
  const CardRef coil = equipment_card("Coil", {ability("on_install", "bonus_attack", 1)});
  // The conversion makes a new card with cost 0 and the same abilities. The equipment itself stays
  // as it was, since others may hold it.
  const CardRef shown = CardView::equipment_card(coil);
  EXPECT_TRUE(shown->is_module() && shown->cost == 0 && !coil->is_module());
  EXPECT_EQ(shown->abilities, coil->abilities);
  const Cards catalog = {unit_card("A", 1, 1), unit_card("B", 1, 1, {}, {{"cost", 4}}),
                         unit_card("C", 1, 1, {}, {{"cost", 4}})};
  // B and C both cost 4, and B is taken although the deck names C first, so the order of the deck
  // does not decide a tie. A deck whose names are not in the catalogue has no card to show.
  EXPECT_EQ(HeroCard({"C", "B", "A"}, catalog).view->def->name, "B");
  EXPECT_EQ(HeroCard({"Z"}, catalog).view, nullptr);
}

}  // namespace
}  // namespace qm
