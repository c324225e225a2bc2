#include "ui/decks/deck_editor.h"

#include "core/i18n.h"
#include "core/player/card_news.h"
#include "core/player/economy.h"
#include "ui/cards/shelf_cell.h"
#include "ui/choices/loadout_picker.h"
#include "ui/choices/loadout_summary.h"
#include "ui/decks/catalogue_grid.h"
#include "ui/decks/deck_list.h"
#include "ui/decks/deck_tray.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/choice_card.h"
#include "ui/detail/filter_drawer.h"
#include "ui/toolkit/lazy_grid.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class DeckEditorTest : public PlayTest {
 protected:
  explicit DeckEditorTest(bool motion = false) : PlayTest(motion) {
    ScreenNav::add_screen("scenes/main_menu", [] { return std::make_unique<Screen>(); });
    ScreenNav::show(std::make_unique<DeckEditor>());
    editor = static_cast<DeckEditor*>(ScreenNav::current());
    stage.run_for(0.2);
  }
  void new_deck() {
    editor->list->new_button->press();
    stage.run_for(0.3);
  }
  CardCell* in_catalogue(const std::string& card) { return editor->catalogue->find_as<CardCell>(card); }
  Button* step(const std::string& card, const char* sign) {
    return editor->tray->all<LazyGrid>().front()->content(card)->find_as<Button>(sign);
  }
  void focus_named(const std::function<bool(const std::string&)>& wanted, const std::function<void()>& move) {
    for (int i = 0; i < 40 && !wanted(focused()); ++i) move();
    EXPECT_TRUE(wanted(focused())) << "stuck at " << focused();
  }
  DeckEditor* editor;
};

TEST_F(DeckEditorTest, KeysAndPadBuildADeckThatGoesIntoTheNextMatch) {
  for (const bool pad : {false, true}) {
    const auto key = [&, pad](Key on_keyboard, PadButton on_pad) {
      return [this, pad, on_keyboard, on_pad] { pad ? push(on_pad) : press(on_keyboard), stage.run_for(0.05); };
    };
    const auto confirm = key(Key::enter, PadButton::a), right = key(Key::right, PadButton::right),
               left = key(Key::left, PadButton::left), down = key(Key::down, PadButton::down),
               detail = key(Key('i'), PadButton::x), zone = key(Key::tab, PadButton::right_shoulder);
    editor->show_list();
    stage.run_for(0.5);
    editor->list->new_button->grab_focus();
    confirm();
    stage.run_for(0.5);
    const std::string made = editor->model.current();
    ASSERT_EQ(editor->model.size(), 0) << pad;

    for (int i = 0; i < 3 && (!stage.focused() || !stage.focused()->is_below(*editor->catalogue)); ++i) zone();
    const std::string unit = focused();
    for (int i = 0; i < 60 && !editor->model.is_full(); ++i) {
      const std::string here = focused();
      confirm(), confirm();
      i % 10 == 9 ? down() : i / 10 % 2 ? left() : right();
      EXPECT_NE(focused(), here) << "the way through the catalogue";
    }
    EXPECT_TRUE(editor->model.is_full()) << pad;

    in_catalogue(unit)->grab_focus();
    detail();
    ASSERT_TRUE(editor->detail->is_open());
    zone();
    if (!pad) confirm();  // tab leads to the next page's button, the shoulder button turns to it
    focus_named([](const std::string& at) { return starts_with(at, "Assign"); }, down);
    confirm();
    EXPECT_NE(editor->model.equipment_of_unit(unit), "") << editor->model.status();
    editor->detail->close_view();
    stage.run_for(0.3);

    for (int i = 0; i < 3 && (!stage.focused() || !stage.focused()->is_below(*editor->use->parent())); ++i) zone();
    focus_named([](const std::string& at) { return at == "deck_editor.use_deck"; }, right);
    confirm();
    const MatchDeck next = DeckStore::match_deck();
    EXPECT_EQ(next.name, made);
    EXPECT_FALSE(next.fallback);
    EXPECT_EQ(next.cards.size(), 25u);
    EXPECT_TRUE(next.equipment.contains(unit));
  }
}

TEST_F(DeckEditorTest, MouseAndFingerBuildOneToo) {
  for (const bool touch : {false, true}) {
    force_touch_device(touch);
    ScreenNav::show(std::make_unique<DeckEditor>());
    editor = static_cast<DeckEditor*>(ScreenNav::current());
    stage.run_for(0.2);
    stage.click(*editor->list->new_button);
    stage.run_for(0.3);
    const std::string unit = editor->catalogue->listed().front()->name;
    for (int i = 0; i < 26; ++i) {
      stage.click(*in_catalogue(editor->catalogue->listed()[i / 2]->name));
      stage.run_for(0.05);
    }
    EXPECT_TRUE(editor->model.is_full()) << touch;
    EXPECT_EQ(editor->status->text(), tr("deck_editor.deck_can_have_at_most", 25));

    InputEvent hold = event(InputEvent::Type::mouse_button);
    hold.button = MouseButton::left;
    hold.position = in_catalogue(unit)->global_rect().center();
    stage.input(hold);
    stage.run_for(CardView::LONG_PRESS_SECS + 0.1);
    hold.pressed = false;
    stage.input(hold);
    stage.run_for(0.2);
    ASSERT_TRUE(editor->detail->is_open()) << touch;
    stage.click(*editor->detail->tab_buttons.at(DetailTab::module));
    stage.run_for(0.2);
    editor->detail->find_as<Button>("Assign " + editor->model.equipment_catalog().front()->name)->press();
    stage.run_for(0.2);
    EXPECT_NE(editor->model.equipment_of_unit(unit), "");
    editor->detail->close_view();
    stage.run_for(0.3);
    stage.click(*editor->use);
    EXPECT_EQ(DeckStore::match_deck().name, editor->model.current());
    EXPECT_FALSE(DeckStore::match_deck().fallback);
  }
}

TEST_F(DeckEditorTest, AClickTakesACardUntilItsLimitAndARightClickOpensIt) {
  new_deck();
  const std::string card = editor->catalogue->listed().front()->name;
  for (int copies : {1, 2, 2}) {
    stage.click(*in_catalogue(card));
    stage.run_for(0.1);
    EXPECT_EQ(editor->model.copies_of(card), copies);
  }
  EXPECT_EQ(editor->status->text(), tr("deck_editor.s_at_copy_limit", I18n::card_name(card)));
  EXPECT_EQ(in_catalogue(card)->parent()->parent()->find_as<Label>("Copies")->text(),
            tr("card_detail.copies_n_n", 2, 2));
  EXPECT_TRUE(step(card, "+")->disabled());
  step(card, "−")->press();
  stage.run_for(0.1);
  EXPECT_EQ(editor->model.copies_of(card), 1);

  InputEvent right = event(InputEvent::Type::mouse_button);
  right.button = MouseButton::right;
  right.position = in_catalogue(card)->global_rect().center();
  stage.input(right);
  stage.settle();
  EXPECT_TRUE(editor->detail->is_open());
  EXPECT_EQ(editor->model.copies_of(card), 1);
}

TEST_F(DeckEditorTest, ARestingPointerReadsACardsRulesWithoutHidingManyOthers) {
  new_deck();
  const Rect cell = in_catalogue("Mend")->global_rect();
  for (const float x : {0.4f, 0.5f}) stage.move_pointer(cell.position + cell.size * Vec2(x, 0.5f));
  stage.run_for(2);
  ASSERT_TRUE(stage.tooltip());
  EXPECT_LT(stage.tooltip()->size().y, cell.size.y);
}

TEST_F(DeckEditorTest, NoCellIsWiderThanItsCard) {
  new_deck();
  Economy::set_collection({{"dust", 0}});
  CardNews::baseline();
  Economy::set_collection(
      {{"items", {{"card:Grand Paladin", {{"copies", 2}}}, {"card:Pike Sergeant", {{"copies", 1}}}}}});
  editor->model.add_card("Grand Paladin");
  ASSERT_TRUE(editor->model.assign_equipment("Grand Paladin", editor->model.equipment_catalog().front()->name, false));
  stage.run_for(0.3);
  EXPECT_TRUE(editor->catalogue->find("NewBadge"));
  for (const ShelfCell* cell : editor->catalogue->all<ShelfCell>())
    EXPECT_LE(cell->minimum_size().x, CardView::SIZE.x) << cell->card().name << " would cost every shelf a column";
  Economy::set_collection({});
}

TEST_F(DeckEditorTest, FiltersNarrowTheCatalogueAndTheirButtonCountsThem) {
  new_deck();
  const size_t all = editor->catalogue->listed().size();
  auto* search = editor->drawer->find_as<TextField>("Search");
  const auto type = [&](const char* text) {
    search->set_text(text);
    search->on_changed(text);
    stage.settle();
  };
  type("  SENTÍNEL pr ");
  EXPECT_EQ(editor->catalogue->listed().size(), 1u);
  type("zzz");
  EXPECT_TRUE(editor->catalogue->find_as<Label>("NothingMatches")->visible());
  type("");
  EXPECT_EQ(editor->catalogue->listed().size(), all);

  const auto chip = [&](const char* row, const char* key) {
    return static_cast<Button*>(editor->drawer->find(row)->find(key));
  };
  chip("Filter_kind", "unit")->press();
  chip("Filter_faction", "wild")->press();
  chip("Filter_mana_cost", "6")->press();
  for (CardRef card : editor->catalogue->listed())
    EXPECT_TRUE(card->is_unit() && card->faction == Faction::wild && card->cost >= 6) << card->name;
  EXPECT_EQ(editor->filters->text(), tr("filter.title") + " · " + tr("deck_editor.units") + " (2)");
  editor->drawer->clear_all();
  EXPECT_EQ(editor->filters->text(), tr("filter.title") + " · " + tr("deck_editor.units"));

  editor->owned_only->press();
  EXPECT_TRUE(chip("Filter_ownership", "owned")->pressed());
  chip("Filter_ownership", "locked")->press();
  EXPECT_FALSE(editor->owned_only->pressed());
  EXPECT_TRUE(editor->catalogue->listed().empty()) << "without a collection nothing is locked";

  Economy::set_collection({{"items", {{"card:Grand Paladin", {{"copies", 1}}}}}});
  editor->owned_only->press();
  chip("Filter_rarity", "legendary")->press();
  stage.settle();
  EXPECT_EQ(editor->catalogue->listed(), Cards{CardDB::card_named("Grand Paladin")});
}

TEST_F(DeckEditorTest, EscapeLeadsFromTheNameToTheDeckToTheListToTheMenu) {
  new_deck();
  editor->rename->press();
  stage.settle();
  ASSERT_TRUE(editor->new_name->visible());
  press(Key::escape);
  EXPECT_FALSE(editor->new_name->visible());
  editor->rename->press();
  editor->model.duplicate_deck();
  EXPECT_FALSE(editor->new_name->visible()) << "it was the other deck's";
  EXPECT_FALSE(editor->list->visible());
  editor->rename->press();
  editor->new_name->on_submitted("Oak and Crown");
  EXPECT_EQ(editor->picker->text(), tr("deck_editor.draft_label", "Oak and Crown"));
  press(Key::escape);
  EXPECT_TRUE(editor->list->visible());
  press(Key::escape);
  stage.run_for(1);
  EXPECT_EQ(dynamic_cast<DeckEditor*>(ScreenNav::current()), nullptr);
}

TEST_F(DeckEditorTest, AnEndlessNameLeavesPageAndTilesAsTheyAre) {
  const auto tile_height = [&] { return editor->list->grid->content("Base deck")->size().y; };
  const float usual = tile_height();
  new_deck();
  editor->model.rename_deck(std::string(400, 'a'));  // as another device may have named it
  stage.run_for(0.2);
  EXPECT_LE(editor->catalogue->global_rect().right(), stage.size().x);
  editor->show_list();
  stage.run_for(0.2);
  EXPECT_EQ(tile_height(), usual);
}

TEST_F(DeckEditorTest, ADeckIsDeletedByTwoPressesOnItsOwnTile) {
  new_deck();
  const std::string first = editor->model.current();
  editor->model.duplicate_deck();
  const std::string second = editor->model.current();
  editor->show_list();
  const auto press_on = [&](const std::string& deck, const char* name) {
    stage.run_for(0.2);
    Button* button = editor->list->grid->content(deck)->find_as<Button>(name);
    ASSERT_NE(button, nullptr) << name << " of " << deck;
    button->press();
    stage.run_for(0.2);
  };
  press_on(first, "deck_editor.delete_deck");
  press_on(second, "deck_editor.delete_deck");
  press_on(first, "deck_editor.delete_deck");  // the other one was asked for meanwhile
  press_on(first, "deck_editor.duplicate");
  press_on(first, "deck_editor.delete_deck");
  EXPECT_NE(editor->model.data().find(first), nullptr);
  press_on(first, "deck_list.confirm_delete");
  EXPECT_EQ(editor->model.data().find(first), nullptr);
  EXPECT_NE(editor->model.data().find(second), nullptr);
}

TEST_F(DeckEditorTest, ADoublePressDoesOnlyWhatItsFirstHalfIsMeantFor) {
  const auto press_thrice = [&](Control& control) {
    const Vec2 at = control.global_rect().position + Vec2(20, 20);
    for (int i = 0; i < 3; ++i) tap(at), stage.run_for(0.15);
    stage.run_for(0.5);
  };
  press_thrice(*editor->list->new_button);
  EXPECT_FALSE(editor->list->visible());
  const std::string made = editor->model.current();
  const size_t decks = editor->model.data().decks.size();
  press_thrice(*editor->all_decks);
  EXPECT_TRUE(editor->list->visible());
  const auto button = [&](const char* name) { return editor->list->grid->content(made)->find_as<Button>(name); };
  press_thrice(*button("deck_editor.delete_deck"));
  EXPECT_EQ(editor->model.data().decks.size(), decks);
  press_thrice(*button("deck_editor.duplicate"));
  EXPECT_EQ(editor->model.data().decks.size(), decks + 1);
  press_thrice(*button("deck_list.edit"));
  EXPECT_EQ(editor->model.current(), made);
  EXPECT_EQ(editor->model.size(), 0);
  for (int i = 0; i < DeckStore::DECK_SIZE; ++i) editor->model.add_card(editor->model.catalog()[i]->name);
  stage.run_for(0.2);
  press_thrice(*step(editor->model.sorted_cards().front()->name, "−"));
  EXPECT_EQ(editor->model.size(), DeckStore::DECK_SIZE - 1) << "the next card has taken its place";
}

TEST_F(DeckEditorTest, TheLoadoutIsChosenInPlaceOfTheCatalogue) {
  new_deck();
  const std::string deck = editor->model.current();
  stage.click(*editor->tray->find_as<Button>("ChangeLoadout"));
  stage.run_for(0.2);
  ASSERT_TRUE(editor->loadout->visible());
  EXPECT_FALSE(editor->catalogue->visible());
  stage.click(editor->loadout->cell("character:greenmantle")->card->card());
  stage.run_for(0.2);
  EXPECT_EQ(DeckStore::loadout_of(DeckStore::load_data(), deck).character, "greenmantle");
  EXPECT_EQ(editor->tray->all<LoadoutSummary>().front()->name_label->text(), "Thessa Greenmantle");
  press(Key::escape);
  EXPECT_TRUE(editor->catalogue->visible());
  EXPECT_FALSE(editor->list->visible());

  for (const char* kind : {"character", "reprisal", "cards"}) {  // by mouse alone
    stage.click(*editor->tray->change_loadout);
    stage.run_for(0.2);
    EXPECT_EQ(editor->filter.kind, kind);
    EXPECT_EQ(editor->drawer->find_as<TextField>("Search")->visible(), !editor->filter.lists_loadout());
  }
}

class MovingDeckEditorTest : public DeckEditorTest {
 protected:
  MovingDeckEditorTest() : DeckEditorTest(true) {}
};

TEST_F(MovingDeckEditorTest, CardsFlyIntoTheRowAndLeaveNothingTransparent) {
  new_deck();
  const Cards cards(editor->catalogue->listed().begin(), editor->catalogue->listed().begin() + 6);
  for (CardRef card : cards) {
    stage.click(*in_catalogue(card->name));
    stage.run_for(0.06);
    editor->model.add_card(card->name);  // its cell is made anew while it flies
  }
  EXPECT_EQ(editor->model.size(), 12);
  stage.run_for(1.5);
  for (CardRef card : cards) {
    const Control* cell = editor->tray->all<LazyGrid>().front()->content(card->name);
    ASSERT_NE(cell, nullptr);
    EXPECT_EQ(cell->tint.a, 1) << card->name;
  }
  for (const auto& child : editor->children()) EXPECT_EQ(dynamic_cast<CardView*>(child.get()), nullptr);
}

TEST_F(MovingDeckEditorTest, AModuleOnItsWayArrivesAlthoughTheScreenIsLeft) {
  new_deck();
  const CardRef unit = editor->catalogue->listed().front();
  const std::string deck = editor->model.current(), module = editor->model.equipment_catalog().front()->name;
  editor->model.add_card(unit->name);
  editor->open_detail(unit);
  stage.run_for(0.5);
  editor->detail->choose(DetailTab::module);
  stage.run_for(0.5);
  editor->detail->find_as<Button>("Assign " + module)->press();
  stage.run_for(0.05);
  ASSERT_TRUE(DeckStore::load_data().find(deck)->equipment.empty()) << "it is still flying";
  ScreenNav::show(std::make_unique<Screen>());
  stage.run_for(0.5);
  EXPECT_EQ(DeckStore::load_data().find(deck)->equipment, (Equipment{{unit->name, module}}));
}

}  // namespace
}  // namespace qm
