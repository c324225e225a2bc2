#include "core/battle/battle_state.h"
#include "core/catalogue/characters.h"
#include "core/i18n.h"
#include "core/texts/explain.h"
#include "ui/cards/card_view.h"
#include "ui/detail/art_side.h"
#include "ui/detail/detail.h"
#include "ui/toolkit/fx.h"

namespace qm {
namespace {

class MovingDetailTest : public DetailTest {
 protected:
  MovingDetailTest() : DetailTest(true) {}
};

// ----- What follows from how it was opened

TEST(DetailSourceTest, EachWayOfOpeningShowsItsBlocks) {
  using Kind = DetailSource::Kind;
  using enum DetailBlock;
  using Blocks = std::vector<DetailBlock>;
  const CardRef unit = CardDB::card_named("Sentinel Prime"), spell = CardDB::card_named("Mend"),
                module = CardDB::load_equipment().front();
  struct Case {
    DetailSource source;
    DetailTab tab;
    size_t tabs;
    Blocks blocks;
  };
  const Case cases[] = {
      {{Kind::editor, {unit}}, DetailTab::info, 4, {card_head, tabs, rules, copies, copy_actions}},
      {{Kind::editor, {unit}}, DetailTab::module, 4, {card_head, tabs, module_page}},
      {{Kind::editor, {spell}}, DetailTab::info, 3, {card_head, tabs, rules, copies, copy_actions}},
      {{Kind::editor, {module}}, DetailTab::info, 0, {equipment_head, mastery, equipment_holder, copy_actions}},
      {{Kind::editor, {}}, DetailTab::info, 0, {}},
      {{Kind::card, {unit}}, DetailTab::info, 0, {card_head, rules, copy_actions, mastery}},
      {{Kind::card_with_look, {unit}}, DetailTab::info, 3, {card_head, tabs, rules}},
      {{Kind::card_with_look, {unit}}, DetailTab::look, 3, {card_head, tabs, look}},
      {{Kind::item, {module}}, DetailTab::info, 3, {card_head, tabs, item_facts, rules, copy_actions}},
      {{Kind::unit, {unit}}, DetailTab::info, 0, {card_head, rules, unit_cards, unit_state, mastery}},
      {{Kind::pile, {unit, spell}}, DetailTab::info, 0, {card_head, rules, copy_actions, mastery}},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(static_cast<int>(each.source.kind));
    EXPECT_EQ(detail_tabs(each.source, true, true).size(), each.tabs);
    EXPECT_EQ(detail_blocks(each.source, each.tab), each.blocks);
  }
}

TEST_F(DetailTest, EachPartOfAnAbilityIsExplained) {
  detail->open_card(CardDB::card_named("Howling Stalker"));
  expect_text(Explain::definitions_text({"statuses:prey"}));
  expect_no_text(tr("glossary.composed"));
  detail->open_card(CardDB::card_named("Winter Matron"));
  for (const char* term : {"mechanics:composed", "statuses:frostbite", "statuses:immobile"})
    expect_text(Explain::definitions_text({term}));
}

TEST_F(MovingDetailTest, TheCardBeforeStaysOnlyWhileTheDialogDoes) {
  Fx::force_shaders = 1;
  const auto large = [&] { return detail->all<CardArtFlip>().size(); };
  detail->open_card(CardDB::card_named("Sentinel Prime"));
  stage.run_for(1);
  detail->go_to(CardDB::card_named("Mend"));
  EXPECT_EQ(large(), 2u) << "until the next one can be seen";
  stage.run_for(1);
  detail->close_view();
  stage.run_for(1);
  detail->open_card(CardDB::card_named("High Marshal"));
  stage.frame(0);
  EXPECT_EQ(large(), 1u);
}

// ----- Moving on

TEST_F(DetailTest, CardsFollowEachOtherAroundTheEnds) {
  detail->open_pile(cards({"Sentinel Prime", "Mend", "High Marshal"}), "Graveyard");
  EXPECT_EQ(position(), "1 / 3");
  EXPECT_EQ(detail->find_as<Label>("Status")->text(), "Graveyard");
  press(Key::left);
  EXPECT_EQ(position(), "3 / 3");
  EXPECT_EQ(detail->find_as<Label>("Status")->text(), "");
  push(PadButton::right);
  EXPECT_EQ(position(), "1 / 3");

  detail->go_to(CardDB::card_named("Mend"));
  EXPECT_EQ(position(), "");
  press(Key::right);
  EXPECT_EQ(detail->current_entry()->name, "Mend") << "there is nothing beside it";
  stage.click(*detail->find_as<Button>("Back"));
  EXPECT_EQ(position(), "1 / 3");
  EXPECT_FALSE(detail->find_as<Button>("Back")->visible());

  detail->open_pile({}, "Nothing");
  EXPECT_EQ(position(), "1 / 3") << "an empty pile changes nothing";
}

TEST_F(DetailTest, TabsAreWhatTheCollectionOffers) {
  detail->open_card_with_look(CardDB::card_named("Mend"));
  EXPECT_EQ(detail->find("card_detail.tab_info"), nullptr) << "one page needs no tabs";
  CardDetail::collection_part = [](CardDetail&, DetailBlock part, const std::string& item) {
    return part == DetailBlock::look ? std::unique_ptr<Control>(std::make_unique<Label>("Looks of " + item)) : nullptr;
  };
  detail->open_pile(cards({"Sentinel Prime", "Mend"}), "");
  detail->open_card_with_look(CardDB::card_named("Mend"), Look{"holo"});
  stage.settle();
  EXPECT_EQ(detail->art().shown().look, Look{"holo"});
  push(PadButton::right_shoulder);
  EXPECT_EQ(detail->art().shown().look, std::nullopt) << "the one that the player wears";
  EXPECT_EQ(detail->tab(), DetailTab::look);
  expect_text("Looks of card:Mend");
  push(PadButton::right_shoulder);
  EXPECT_EQ(detail->tab(), DetailTab::look) << "the last one";
  stage.click(*detail->tab_buttons[DetailTab::info]);
  stage.settle();
  expect_no_text("Looks of");
}

TEST_F(MovingDetailTest, OpeningWhileItClosesKeepsItOpen) {
  int opened = 0, closed = 0;
  detail->opened.connect([&] { ++opened; });
  detail->closed.connect([&] { ++closed; });
  const CardRef card = CardDB::card_named("Mend");
  detail->open_card(card);
  stage.run_for(1);
  detail->open_card(card);
  EXPECT_EQ(opened, 1) << "it was open already";
  press(Key('i'));
  stage.run_for(0.05);
  detail->open_card(card);
  stage.run_for(1);
  EXPECT_TRUE(detail->is_open());
  EXPECT_EQ(opened, 2);
  EXPECT_EQ(closed, 0);
  press(Key::escape);
  stage.run_for(1);
  EXPECT_EQ(closed, 1);
}

TEST_F(DetailTest, AWholePictureHasTheKeysForItself) {
  detail->open_pile(cards({"Mend", "Sentinel Prime"}), "");
  press(Key::tab);
  const std::string before = focused();
  detail->art().open_immersive();
  for (const Key key : {Key::right, Key::down, Key::enter, Key('i')}) press(key);
  EXPECT_TRUE(detail->art().immersive());
  EXPECT_EQ(position(), "1 / 2");
  press(Key::escape);
  EXPECT_FALSE(detail->art().immersive());
  EXPECT_TRUE(detail->is_open());
  EXPECT_EQ(focused(), before);
}

TEST_F(DetailTest, TheChosenFaceStays) {
  detail->open_card(CardDB::card_named("Mend"));
  stage.settle();
  stage.click(*detail->art().view_button);
  detail->close_view();
  detail->open_card(CardDB::card_named("Sentinel Prime"));
  EXPECT_TRUE(detail->find_as<CardView>("LargeCard")->detail());
  EXPECT_EQ(detail->art().view_button->text(), tr("card_detail.show_art"));
}

TEST_F(DetailTest, ShowingItAnewKeepsThePlaceInItsTexts) {
  const Unit unit = BattleUnit::make(CardDB::card_named("Sentinel Prime"), 0, 1, BoardLayout::classic());
  unit->equipment = CardDB::load_equipment().front();
  detail->open_unit(unit);
  stage.settle();
  Scroll& texts = *detail->all<Scroll>().front();
  texts.set_scroll({0, 60});
  stage.settle();
  detail->redraw();
  stage.settle();
  EXPECT_EQ(texts.scroll().y, 60);
  detail->open_unit(unit);
  stage.settle();
  EXPECT_EQ(texts.scroll().y, 0);
}

TEST_F(DetailTest, WhereNoCardFollowsLeftAndRightMoveTheFocus) {
  press(Key::tab);
  detail->open_card(CardDB::card_named("Mend"));
  stage.settle();
  const std::string before = focused();
  push(PadButton::up);
  const std::string above = focused();
  ASSERT_NE(above, before);
  push(PadButton::left);
  EXPECT_NE(focused(), above);
  push(PadButton::right);
  EXPECT_EQ(focused(), above);
}

TEST_F(DetailTest, LongTextsAreReadWithoutAMouse) {
  const Unit unit = BattleUnit::make(CardDB::card_named("Sentinel Prime"), 0, 1, BoardLayout::classic());
  unit->equipment = CardDB::load_equipment().front();
  press(Key::tab);
  detail->open_unit(unit);
  stage.settle();
  const Scroll& texts = *detail->all<Scroll>().front();
  ASSERT_GT(texts.scroll_range().y, 0);
  const std::string before = focused();
  for (int i = 0; i < 30; ++i) push(PadButton::down);
  EXPECT_EQ(texts.scroll().y, texts.scroll_range().y);
  EXPECT_EQ(focused(), before);
  for (int i = 0; i < 30 && texts.scroll().y > 0; ++i) press(Key::up);
  EXPECT_EQ(texts.scroll().y, 0);
  EXPECT_EQ(focused(), before) << "it moves once there is nothing more to read";
  press(Key::up);
  EXPECT_NE(focused(), before);
}

// ----- What it says

TEST_F(DetailTest, AUnitTellsWhereEachOfItsNumbersComesFrom) {
  const Unit unit = BattleUnit::make(CardDB::card_named("Sentinel Prime"), 0, 1, BoardLayout::classic());
  detail->open_unit(unit);
  expect_text(tr("card_detail.no_modules"));
  expect_no_text(tr("card_detail.damage_taken", 3));

  unit->attack += 2, unit->hp -= 3, unit->poison = 2, unit->frostbite = 1;
  unit->equipment = CardDB::load_equipment().front();
  unit->equipment_state = ModuleState::spent;
  unit->mark_altered(CardDB::card_named("Mend"));
  detail->open_unit(unit);
  expect_text(tr("card_detail.attack_now", 0, 4));
  expect_text(tr("card_detail.mod_permanent", 2));
  expect_text(tr("card_detail.damage_taken", 3));
  expect_text(tr("effect.poison_n", 2));
  expect_text(tr("module_chip.spent"));
  EXPECT_EQ(detail->find_as<CardView>("ModuleCard")->def->name, unit->equipment->name);
  EXPECT_EQ(detail->find_as<CardView>("SpellCard")->def->name, "Mend");
}

TEST_F(DetailTest, EachKindOfCardIsDescribedAsWhatItIs) {
  const CardRef module = CardDB::load_equipment().front();
  const std::string drawn = tr("card_detail.module_card_goes_deck_drawn");
  const auto first_module = std::find_if(CardDB::load_cards().begin(), CardDB::load_cards().end(),
                                         [](CardRef card) { return card->is_module(); });
  detail->open_card(*first_module);
  expect_text(drawn);
  expect_text(tr("card_detail.cost_n", (*first_module)->cost));
  detail->open_item(CardView::equipment_card(module), "module:" + module->name);
  expect_no_text(drawn);
  EXPECT_NE(detail->find("ItemFacts"), nullptr);
  detail->open_card(Characters::card(Characters::DEFAULT_ID));
  expect_no_text(tr("card_detail.cost_n", 0));
  detail->open_card(CardDB::card_named("Sentinel Prime"), {}, module);
  expect_text(tr("card_detail.brings_module"));

  const Json goal = {{"name", "Goal"}, {"type", "spell"}, {"objective", true}, {"progress", {2, 0}}, {"target", 0}};
  detail->open_card(intern_card(goal));
  expect_text(tr("objective.you_progress", 2, 1));
}

}  // namespace
}  // namespace qm
