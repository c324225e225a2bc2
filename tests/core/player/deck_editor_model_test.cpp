/*
 * Drives the deck editor's model as a screen would and checks what each step answers, which status
 * it leaves and what then stands in the file. Before a test begins, the fixture saves two full
 * decks, "Mine", which is active, and the base deck. Accepted and refused steps both report
 * through the one status, so it is read right after the step it belongs to. Edits are written at
 * once, without a call to save. The later tests change the account or the file behind the model,
 * or make writing fail, and check that no deck is lost.
 */
#include "core/player/deck_editor_model.h"

#include <gtest/gtest.h>

#include "core/i18n.h"
#include "core/player/economy.h"
#include "support/fixture.h"

namespace qm {
namespace {

using Names = std::vector<std::string>;
using Tone = DeckEditorModel::Tone;

class DeckEditorModelTest : public Fixture {
 protected:
  // The tests rely on the base deck holding UNIT and two copies each of OTHER and SPELL.
  static constexpr const char *UNIT = "Pyromancer", *OTHER = "Wild Druid", *SPELL = "Flare";

  // The player has one full deck of his own beside the base deck.
  DeckEditorModelTest() {
    // `base` is declared further down but is already filled, since members are initialised before
    // the constructor's body runs.
    DeckStore::save_data(
        DeckStore::normalize_data({{"decks", {{"Mine", base}, {"Base deck", base}}}, {"active", "Mine"}}));
  }
  static std::string a_preset(const DeckEditorModel& deck) {
    for (const Deck& each : deck.data().decks)
      if (DeckStore::is_preset(each.name)) return each.name;
    return "";
  }
  // Gives the first module that fits the unit, or with `fits` false the first that does not, and
  // no_card() if there is none.
  static CardRef module_for(const DeckEditorModel& deck, const char* unit, bool fits = true) {
    for (CardRef module : deck.equipment_catalog())
      if (CardDB::equipment_fits(deck.card_named(unit), module) == fits) return module;
    return no_card();
  }
  // Reads the file afresh rather than asking the model. A missing deck gives a marker, so that it
  // cannot be taken for a deck saved empty.
  static Names saved(const std::string& deck) {
    const DeckData data = DeckStore::load_data();
    return data.find(deck) ? data.find(deck)->cards : Names{"no such deck"};
  }
  const Names base = DeckStore::default_names();
};

TEST_F(DeckEditorModelTest, ADeckIsFilledUpToItsLimitsAndSavedWithEachCard) {
  DeckEditorModel deck;
  ASSERT_TRUE(deck.create_deck());
  EXPECT_FALSE(deck.add_card("no such card"));
  EXPECT_TRUE(deck.add_card(SPELL) && deck.add_card(SPELL));
  EXPECT_FALSE(deck.can_add(SPELL));
  EXPECT_FALSE(deck.add_card(SPELL));
  EXPECT_EQ(deck.status(), tr("deck_editor.s_at_copy_limit", I18n::card_name(SPELL)));
  EXPECT_EQ(deck.status_tone(), Tone::bad);
  EXPECT_TRUE(deck.add_card("Overload Core"));
  EXPECT_FALSE(deck.add_card("Overload Core")) << "a tactical module stands alone";
  EXPECT_EQ(deck.validity().text, tr("deck_editor.draft_saved", 3, 25));
  EXPECT_EQ(saved(deck.current()), (Names{SPELL, SPELL, "Overload Core"}));

  deck.select("Mine");
  EXPECT_EQ(deck.validity().tone, Tone::good);
  // Neither card is at its copy limit, so the refusal comes from the 25 cards already there. Both
  // are tried, because the first answers false.
  EXPECT_FALSE(deck.add_card("Mercenary Captain") || deck.add_card("Marsh Toad"));
  EXPECT_EQ(deck.status(), tr("deck_editor.deck_can_have_at_most", 25));
  EXPECT_FALSE(deck.add_card(SPELL));
  EXPECT_EQ(deck.status(), tr("deck_editor.s_at_copy_limit", I18n::card_name(SPELL))) << "copies come before size";
  EXPECT_TRUE(deck.remove_card(SPELL));
  // "Mine" is the active deck, so its draft gets another text than the new deck's above.
  EXPECT_EQ(deck.validity().text, tr("deck_editor.draft_active", 24, 25));

  deck.select(a_preset(deck));
  const Names before = deck.names();
  EXPECT_FALSE(deck.add_card(UNIT) || deck.remove_card(before[0]));
  EXPECT_EQ(deck.status(), tr("deck_editor.preset_deck_read_only"));
  EXPECT_EQ(deck.names(), before);
}

TEST_F(DeckEditorModelTest, NamesWithAccentsStandInTheirPlace) {
  I18n::use_language("es");
  DeckEditorModel deck;
  ASSERT_TRUE(deck.create_deck() && deck.add_card("Storm Caller") && deck.add_card("Ancient Tree"));
  // Compared byte by byte, "Á" would come after every plain letter and the tree would be last.
  EXPECT_EQ(deck.sorted_cards()[0]->name, "Ancient Tree") << "Árbol milenario, then Invocador de tormentas";
}

TEST_F(DeckEditorModelTest, WithACollectionOnlyOwnedCopiesFit) {
  Economy::set_collection({{"items", {{"card:Grand Paladin", {{"copies", 1}}}}}});
  DeckEditorModel deck;
  deck.create_deck();
  const struct {
    const char* card;
    int owned;
  } cases[] = {{"Grand Paladin", 1}, {"High Marshal", 0}};
  // Each card is added as often as it is owned and then once more. Grand Paladin goes in once and
  // is refused the second time, High Marshal is refused at once, and the status names the number
  // owned.
  for (const auto& [card, owned] : cases) {
    for (int i = 0; i < owned; ++i) EXPECT_TRUE(deck.add_card(card));
    EXPECT_FALSE(deck.add_card(card));
    EXPECT_EQ(deck.status(), tr("deck_editor.s_owned_copies", I18n::card_name(card), owned));
  }
}

TEST_F(DeckEditorModelTest, AModuleStaysWithOneUnitUntilItLeaves) {
  DeckEditorModel deck;
  const std::string module = module_for(deck, UNIT)->name;
  ASSERT_FALSE(module.empty());
  EXPECT_TRUE(deck.assign_equipment(UNIT, module));
  EXPECT_EQ(deck.status(), tr("deck_editor.s_now_carries_s", I18n::card_name(UNIT), I18n::card_name(module)));
  EXPECT_FALSE(contains(deck.free_units(), std::string(UNIT)));

  // One case for each refusal: the module is worn by UNIT, the carrier is a spell, the unit is not
  // in the deck, and the module has no name.
  const struct {
    std::string unit, module;
    const char* refusal;
  } refused[] = {
      {OTHER, module, "deck.equipment_module_can_be_used"},
      {SPELL, deck.equipment_catalog().back()->name, "deck.only_units_can_carry_equipment"},
      {"Grand Paladin", deck.equipment_catalog().back()->name, "deck.equipment_assigned_unit_not_deck"},
      {UNIT, "", "deck.unknown_equipment_module"},
  };
  for (const auto& [unit, what, refusal] : refused) {
    EXPECT_FALSE(deck.assign_equipment(unit, what)) << unit;
    EXPECT_EQ(deck.status(), tr(refusal)) << unit;
  }
  // The last argument allows the module to be taken from its holder. The saved equipment has one
  // entry afterwards, so UNIT no longer wears it.
  EXPECT_TRUE(deck.assign_equipment(OTHER, module, true));
  EXPECT_EQ(deck.holder_of(module), OTHER);
  EXPECT_EQ(DeckStore::load_data().find("Mine")->equipment, (Equipment{{OTHER, module}}));

  deck.remove_card(OTHER);
  EXPECT_EQ(deck.holder_of(module), OTHER) << "one copy is left";
  deck.remove_card(OTHER);
  EXPECT_EQ(deck.holder_of(module), "");
  EXPECT_EQ(deck.status(), tr("deck_editor.s_left_deck_s_free", I18n::card_name(OTHER), I18n::card_name(module)));

  deck.select("Base deck");
  EXPECT_FALSE(deck.assign_equipment(UNIT, module));
  EXPECT_EQ(deck.status(), tr("card_detail.base_deck_has_no_equipment"));
}

TEST_F(DeckEditorModelTest, DecksAreMadeCopiedNamedAndDeleted) {
  DeckEditorModel deck;
  const int count = static_cast<int>(deck.data().decks.size());
  deck.create_deck();
  // The number counts the presets too: with six decks present the new one is "Deck 7".
  EXPECT_EQ(deck.current(), "Deck " + std::to_string(count + 1));
  deck.select("Mine");
  deck.duplicate_deck();
  const std::string copy = tr("deck_editor.s_copy", "Mine");
  EXPECT_EQ(deck.current(), copy);
  // Duplicating selects the copy, so the original has to be selected again before the second copy,
  // whose name is taken and gets a 2.
  deck.select("Mine");
  deck.duplicate_deck();
  EXPECT_EQ(deck.current(), copy + " 2");
  EXPECT_EQ(deck.names(), base);

  EXPECT_FALSE(deck.rename_deck("  "));
  EXPECT_EQ(deck.status(), tr("deck.deck_needs_name"));
  EXPECT_FALSE(deck.rename_deck("Mine"));
  EXPECT_EQ(deck.status(), tr("deck.another_deck_already_has_name"));
  // A deck may be given the name it already has; only another deck's name is refused. The next
  // name loses its outer spaces.
  EXPECT_TRUE(deck.rename_deck(deck.current()));
  EXPECT_TRUE(deck.rename_deck(" Yours "));
  EXPECT_EQ(deck.data().decks.back().name, "Yours") << "it keeps its place";
  EXPECT_EQ(saved("Yours"), base);
  EXPECT_FALSE(deck.refuse_rename());

  deck.select("Mine");
  EXPECT_TRUE(deck.delete_deck());
  EXPECT_EQ(deck.data().active, deck.data().decks.front().name);
  EXPECT_EQ(deck.current(), deck.data().decks.front().name);
  // The list holds copies of the names, so they stay valid while the decks they came from are
  // deleted. Afterwards the base deck is the last one of the player's own, and it cannot go.
  for (const std::string& name :
       {deck.data().decks.back().name, copy, std::string("Deck ") + std::to_string(count + 1)}) {
    deck.select(name);
    EXPECT_TRUE(deck.delete_deck()) << name;
  }
  deck.select("Base deck");
  EXPECT_FALSE(deck.delete_deck());
  EXPECT_EQ(deck.status(), tr("deck_editor.you_need_at_least_one"));
}

TEST_F(DeckEditorModelTest, OnlyACompleteDeckGoesIntoTheNextMatch) {
  // Static, so that the hook can count without capturing. The hook outlives the test unless it is
  // cleared at the end.
  static int used;
  used = 0;
  DeckEditorModel::on_used = [](const Cards& cards) { used += static_cast<int>(cards.size()); };
  DeckEditorModel deck;
  deck.create_deck();
  EXPECT_FALSE(deck.use_deck());
  EXPECT_EQ(deck.status(), tr("deck_editor.draft_cannot_be_used", 0, 25));
  EXPECT_EQ(deck.data().active, "Mine");
  EXPECT_EQ(used, 0);
  // A preset cannot be edited but can be played, and its 25 cards reach the hook.
  deck.select(a_preset(deck));
  EXPECT_TRUE(deck.use_deck());
  EXPECT_EQ(DeckStore::match_deck().name, deck.current());
  EXPECT_EQ(used, 25);
  DeckEditorModel::on_used = nullptr;
}

TEST_F(DeckEditorModelTest, DecksFromAnotherDeviceAreTakenOver) {
  DeckEditorModel deck;
  int told = 0;
  // The watcher is told only as long as `listening` lives.
  const Listening listening = deck.watch([&] { ++told; });
  DeckStore::import_account({{"decks", {{"Mine", {SPELL}}, {"Theirs", base}}}});
  EXPECT_EQ(deck.names(), Names{SPELL});
  EXPECT_EQ(told, 1);
  deck.add_card(SPELL);
  EXPECT_EQ(told, 2) << "its own writes are no news";
  EXPECT_EQ(saved("Theirs"), base);
  // The account no longer has "Mine", which was selected, so the model moves to a deck that
  // exists.
  DeckStore::import_account({{"decks", {{"Theirs", base}}}});
  EXPECT_EQ(deck.current(), "Theirs");
}

TEST_F(DeckEditorModelTest, WhatAnotherWindowSavesStays) {
  DeckEditorModel deck;
  Json file = load_json(DeckStore::path());
  file["decks"]["Mine"] = {SPELL};
  file["decks"]["Theirs"] = base;
  save_json(DeckStore::path(), file);  // as another program does
  // The model learns of the new file here. The card added next must join the other window's SPELL
  // instead of bringing back the full deck the model had loaded.
  DeckStore::hear_others();
  EXPECT_TRUE(deck.add_card(UNIT));
  EXPECT_EQ(saved("Mine"), (Names{SPELL, UNIT}));
  EXPECT_EQ(saved("Theirs"), base);
  int told = 0;
  const Listening listening = DeckStore::watch([&] { ++told; });
  DeckStore::hear_others();
  EXPECT_EQ(told, 0) << "its own writes are no news";
}

TEST_F(DeckEditorModelTest, AFailedWriteIsToldAndMadeGoodByTheNext) {
  // Taken while the user folder is still the real one, because the path follows that folder.
  const std::string folder = parent_folder(DeckStore::path());
  DeckEditorModel deck;
  const std::string preset = a_preset(deck);
  const struct {
    const char* what;
    std::function<void()> change;
  } changes[] = {{"remove", [&] { deck.remove_card(SPELL); }},
                 {"add", [&] { deck.add_card(SPELL); }},
                 {"use", [&] { deck.select(preset), deck.use_deck(); }},
                 {"copy", [&] { deck.duplicate_deck(); }},
                 {"rename", [&] { deck.rename_deck("Renamed"); }},
                 {"delete", [&] { deck.delete_deck(); }},
                 {"new", [&] { deck.create_deck(); }}};
  for (const auto& [what, change] : changes) {
    // /dev/null is not a folder, so nothing can be created below it, not even by root.
    set_user_folder("/dev/null/nowhere");
    change();
    set_user_folder(folder);
    EXPECT_EQ(deck.status(), tr("deck_editor.could_not_write_deck_file")) << what;
    // Choosing the preset could not be written, so the deck for the next match must not change
    // either.
    EXPECT_EQ(deck.data().active, "Mine") << what;
  }
  const std::string made = deck.current();
  // The new deck exists in the model alone until the next successful write takes it along.
  EXPECT_EQ(saved(made), Names{"no such deck"});
  deck.add_card(SPELL);
  EXPECT_EQ(saved(made), Names{SPELL});
}

}  // namespace
}  // namespace qm
