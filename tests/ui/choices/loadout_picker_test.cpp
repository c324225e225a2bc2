/*
 * Plays the loadout dialog with clicks, touches and keys, and then reads the deck store to see
 * what was kept. A choice goes from a cell to the picker and from there straight into the active
 * deck, with no button for saving. The store and the player's collection are shared with the
 * dialog, so tests change them behind its back to see how it reacts. The dialog must be opened
 * with a deck's name before anything can be chosen.
 */
#include "ui/choices/loadout_picker.h"

#include "core/i18n.h"
#include "core/player/economy.h"
#include "ui/cards/card_cell.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/choice_card.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {
namespace {

constexpr const char* WIDOW = "character:lantern_widow";  // four lives

class LoadoutPickerTest : public PlayTest {
 protected:
  // The screen has to be shown before current() can be used, and it owns the dialog; the two
  // pointers are only borrowed.
  LoadoutPickerTest() {
    ScreenNav::show(std::make_unique<Control>());
    ScreenNav::current()->cover();
    ScreenNav::current()->set_theme(UITheme::make());
    dialog = &ScreenNav::current()->add<LoadoutDialog>();
    picker = dialog->picker;
    dialog->open(DeckStore::load_data().active);
    stage.run_for(0.3);
  }
  void choose(const char* item) {
    stage.click(picker->cell(item)->card->card());
    stage.settle();
  }
  // Read from the store and not from the picker, so a choice that was only displayed would fail.
  static std::vector<std::string> saved() { return DeckStore::match_deck().loadout.reprisals; }

  LoadoutDialog* dialog;
  LoadoutPicker* picker;
};

TEST_F(LoadoutPickerTest, EachLifeGetsItsReprisalAndTheNextMatchPlaysThem) {
  choose(WIDOW);
  picker->choose_reprisal("levy");
  stage.settle();
  ASSERT_TRUE(picker->per_life_button->visible());
  picker->per_life_button->press();
  stage.settle();
  // One reprisal for each life but the last: four lives make three slots.
  ASSERT_EQ(picker->slot_buttons().size(), 3u);
  picker->slot_buttons()[1]->press();
  picker->choose_reprisal("retribution");
  // The first choice filled all three slots; with the second slot pressed, the next choice changes
  // only that one.
  EXPECT_EQ(saved(), (std::vector<std::string>{"levy", "retribution", "levy"}));
  const ResolvedLoadout match = Characters::resolve(DeckStore::match_deck().loadout);
  ASSERT_EQ(match.reprisals.size(), 3u);
  EXPECT_EQ(match.reprisals[1]->id, "retribution");

  picker->choose_character("greenmantle");  // three lives
  // Three lives leave two slots, and the list is cut at its end: levy, retribution, levy keeps its
  // first two.
  EXPECT_EQ(saved(), (std::vector<std::string>{"levy", "retribution"}));
  picker->choose_character("hermit");  // a single one
  EXPECT_TRUE(saved().empty());
  EXPECT_EQ(picker->note->text(), tr("deck.single_life_takes_no_reprisal"));
}

TEST_F(LoadoutPickerTest, DecksOfAnotherDeviceArriveMeanwhileAndStay) {
  // The dialog is already open when the new deck arrives. Choosing must change the store as it is
  // now; writing back what the picker read on opening would wipe out the arrived deck.
  Json arrived = DeckStore::export_account(DeckStore::load_data());
  arrived["decks"]["From afar"] = {"Pyromancer"};
  DeckStore::import_account(arrived);
  picker->choose_character("hermit");
  EXPECT_EQ(DeckStore::match_deck().loadout.character, "hermit");
  EXPECT_TRUE(DeckStore::load_data().find("From afar"));
}

TEST_F(LoadoutPickerTest, PresetDecksAndMissingCharactersStayAsTheyAre) {
  const DeckData data = DeckStore::load_data();
  const Loadout before = picker->loadout();
  // Zero copies mark the character as missing although there is dust enough on hand. Choosing it
  // then changes nothing, even when the picker is called directly. With an empty collection it can
  // be chosen again.
  Economy::set_collection({{"dust", 5000}, {"items", {{WIDOW, {{"copies", 0}}}}}});
  EXPECT_TRUE(picker->cell(WIDOW)->choose->disabled());
  picker->choose_character("lantern_widow");
  EXPECT_EQ(picker->loadout(), before);
  Economy::set_collection({});
  EXPECT_FALSE(picker->cell(WIDOW)->choose->disabled());

  const std::string preset = data.decks.back().name;
  ASSERT_TRUE(DeckStore::is_preset(preset));
  // The note tells at once that the deck is read-only; the problem appears only on an attempt to
  // change it.
  picker->open(preset);
  EXPECT_EQ(picker->note->text(), tr("loadout.read_only"));
  picker->choose_character("lantern_widow");
  EXPECT_EQ(picker->problem->text(), tr("deck.preset_deck_cannot_be_changed"));
}

TEST_F(LoadoutPickerTest, OnAPhoneATouchChoosesAndOnlyTheChosenSpeaks) {
  force_touch_device(true);
  stage.device.scale = 2.5f;
  stage.set_pixels({1080, 1920});
  // Opened once more, now that the device and the window are those of a phone: 1080 pixels at a
  // scale of 2.5 are 432 units across.
  dialog->open(DeckStore::load_data().active);
  const auto touch = [&](const std::string& item) {
    stage.click(*dialog->find_as<Control>("Face " + item));
    stage.settle();
  };
  const auto speaks = [&] { return dialog->find_as<Label>("ChosenCharacter")->text(); };
  stage.run_for(0.3);
  touch("character:greenmantle");
  EXPECT_EQ(speaks(), "Thessa Greenmantle");
  EXPECT_EQ(picker->loadout().character, "greenmantle");
  touch("reprisal:levy");
  EXPECT_EQ(saved().front(), "levy");
  Economy::set_collection({{"dust", 5000}, {"items", {{WIDOW, {{"copies", 0}}}}}});
  touch(WIDOW);  // missing: it can be looked at
  // The touched character is the one described, while the loadout keeps the one chosen before.
  EXPECT_NE(speaks(), "Thessa Greenmantle");
  EXPECT_EQ(picker->loadout().character, "greenmantle");
  force_touch_device(false);
}

TEST_F(LoadoutPickerTest, KeysChooseAndInspect) {
  picker->cell(WIDOW)->card->card().grab_focus();
  press(Key('i'));
  ASSERT_TRUE(dialog->detail->is_open());
  // Escape closes only the topmost layer, and the focus returns to the card it came from, so that
  // Enter chooses it.
  press(Key::escape);
  EXPECT_FALSE(dialog->detail->is_open());
  EXPECT_TRUE(dialog->is_open());
  EXPECT_EQ(focused(), WIDOW);
  press(Key::enter);
  EXPECT_EQ(picker->loadout().character, "lantern_widow");
  EXPECT_EQ(focused(), WIDOW);
}

}  // namespace
}  // namespace qm
