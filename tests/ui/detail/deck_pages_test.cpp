#include "core/i18n.h"
#include "core/player/deck_editor_model.h"
#include "core/player/economy.h"
#include "ui/cards/card_cell.h"
#include "ui/detail/art_side.h"
#include "ui/detail/detail.h"

namespace qm {
namespace {

class DeckPagesTest : public DetailTest {
 protected:
  explicit DeckPagesTest(bool motion = false) : DetailTest(motion) {
    deck.create_deck();
    for (const char* card : {"Sentinel Prime", "High Marshal"}) deck.add_card(card);
  }
  void open(const char* card, DetailTab tab = DetailTab::info) {
    detail->open(deck, cards({card, "Mend"}));
    detail->choose(tab);
    stage.settle();
  }
  void press_button(const std::string& name) {
    detail->find_as<Button>(name)->press();
    stage.settle();
  }
  const std::string plates = CardDB::load_equipment()[0]->name, other = CardDB::load_equipment()[1]->name;
  DeckEditorModel deck;
};

class MovingDeckPagesTest : public DeckPagesTest {
 protected:
  MovingDeckPagesTest() : DeckPagesTest(true) {}
};

TEST_F(DeckPagesTest, CopiesComeAndGo) {
  open("Sentinel Prime");
  expect_text(tr("card_detail.copies_n_n", 1, 2));
  press_button("card_detail.add_deck");
  expect_text(tr("card_detail.copies_n_n", 2, 2));
  EXPECT_EQ(detail->find_as<Label>("Status")->text(), deck.status());
  EXPECT_TRUE(detail->find_as<Button>("card_detail.add_deck")->disabled());
  press_button("card_detail.remove_from_deck");
  press_button("card_detail.remove_from_deck");
  EXPECT_EQ(deck.copies_of("Sentinel Prime"), 0);
  EXPECT_TRUE(detail->find_as<Button>("card_detail.remove_from_deck")->disabled());
}

TEST_F(DeckPagesTest, KeysAndPadReachEveryButton) {
  press(Key::tab);  // who plays with keys sees where they are
  open("Sentinel Prime");
  EXPECT_EQ(focused(), "card_detail.tab_info");
  for (int i = 0; i < 12 && focused() != "card_detail.add_deck"; ++i) press(Key::tab);
  press(Key::enter);
  EXPECT_EQ(deck.copies_of("Sentinel Prime"), 2);
  for (int i = 0; i < 12 && focused() != "card_detail.remove_from_deck"; ++i) press(Key::tab);
  press(Key::enter);
  EXPECT_EQ(deck.copies_of("Sentinel Prime"), 1);
  EXPECT_EQ(focused(), "card_detail.remove_from_deck") << "made anew, and still the one that has the focus";

  InputEvent stick = event(InputEvent::Type::pad_axis);
  stick.strength = -1;
  stage.input(stick);
  stage.settle();
  EXPECT_EQ(focused(), "card_detail.add_deck") << "the stick moves the focus, the buttons change the card";
  push(PadButton::right);
  EXPECT_EQ(detail->current_entry()->name, "Mend");
}

TEST_F(DeckPagesTest, AUnitIsGivenItsModule) {
  open("Sentinel Prime", DetailTab::module);
  expect_text(tr("card_detail.without_equipment"));
  press_button("Assign " + plates);
  EXPECT_EQ(deck.equipment_of_unit("Sentinel Prime"), plates);
  expect_text(tr("card_detail.equipped"));
  press_button("Assign " + other);
  EXPECT_EQ(deck.equipment_of_unit("Sentinel Prime"), other) << "it takes the place of the first one";
  press_button("Assign Light Frame");
  expect_text(tr("card_detail.cost_n", 5));

  open("High Marshal", DetailTab::module);
  expect_text(tr("card_detail.used_by_s", I18n::card_name("Sentinel Prime")));
  press_button("Assign " + other);
  EXPECT_EQ(deck.holder_of(other), "High Marshal");
  press_button("Assign " + other);
  EXPECT_EQ(deck.holder_of(other), "");

  press(Key::right);
  EXPECT_EQ(detail->tab(), DetailTab::info) << "a spell has no such page";
  press(Key::left);
  EXPECT_EQ(detail->tab(), DetailTab::module);
}

TEST_F(DeckPagesTest, AModuleLeadsToItsUnitAndBack) {
  deck.assign_equipment("Sentinel Prime", plates);
  open("High Marshal");
  detail->go_to(deck.module_named(plates));
  expect_text(tr("card_detail.carried_by_s", I18n::card_name("Sentinel Prime")));
  press_button("Assign High Marshal");
  EXPECT_EQ(deck.holder_of(plates), "High Marshal");
  press_button("GoToUnit");
  EXPECT_EQ(detail->current_entry()->name, "High Marshal");
  press_button("Back");
  press_button("Remove");
  expect_text(tr("deck_editor.free"));
}

TEST_F(DeckPagesTest, DecksThatCannotCarryModulesSayWhy) {
  std::string preset;
  for (const Deck& each : deck.data().decks)
    if (DeckStore::is_preset(each.name)) preset = each.name;
  for (const auto& [name, reason] :
       {std::pair{preset, "deck_editor.preset_deck_read_only"},
        std::pair{std::string(DeckStore::DEFAULT_NAME), "card_detail.base_deck_has_no_equipment"}}) {
    deck.select(name);
    open("Sentinel Prime", DetailTab::module);
    expect_text(tr(reason));
    detail->go_to(deck.module_named(plates));
    expect_text(tr(reason));
    EXPECT_TRUE(detail->info_column().all<Button>().empty()) << "nothing that would be refused";
  }
}

TEST_F(MovingDeckPagesTest, AModuleOnItsWayArrivesAlthoughItsScreenGoes) {
  open("Sentinel Prime", DetailTab::module);
  stage.run_for(1);
  press_button("Assign " + plates);
  EXPECT_EQ(deck.equipment_of_unit("Sentinel Prime"), "") << "it flies";
  press_button("Assign " + other);
  stage.run_for(1);
  EXPECT_EQ(deck.equipment_of_unit("Sentinel Prime"), plates) << "one at a time";
  stage.run_for(1);
  press_button("Assign " + other);
  stage.run_for(0.2);
  detail->free_later();
  stage.run_for(1);
  EXPECT_EQ(deck.equipment_of_unit("Sentinel Prime"), other);
}

TEST_F(MovingDeckPagesTest, AModuleThatIsMissingIsRefusedBeforeAnythingMoves) {
  deck.assign_equipment("Sentinel Prime", plates);
  Economy::set_collection({{"dust", 0}});
  open("Sentinel Prime", DetailTab::module);
  stage.run_for(1);
  press_button("Assign " + other);
  EXPECT_EQ(deck.status(), tr("deck_editor.s_not_owned", I18n::card_name(other)));
  EXPECT_EQ(deck.equipment_of_unit("Sentinel Prime"), plates);
  EXPECT_TRUE(detail->art().shown().module) << "the old module still stands on the card";
  Economy::set_collection({});
}

}  // namespace
}  // namespace qm
