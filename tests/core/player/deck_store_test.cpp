/*
 * Follows decks from raw JSON through normalize_data into DeckData, then into the file and back,
 * and checks the rules they must obey on the way. Rule checks get small made-up card lists where
 * they accept them, so that the outcome does not depend on the catalogue. The hooks on_saved and
 * tell_of_saved_file belong to the whole process: a test sets one, counts in a static and clears
 * it at the end. Where the system has to fail, a test lowers a process limit or the file's rights
 * for a few lines and restores them before it reads the file again.
 */
#include "core/player/deck_store.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>

#include "base/files.h"
#include "base/platform.h"
#include "core/catalogue/card_renames.h"
#include "core/player/conquest_path.h"
#include "core/player/economy.h"
#include "core/player/saved_record.h"
#include "support/fixture.h"

namespace qm {
namespace {

using Names = std::vector<std::string>;

class DeckStoreTest : public Fixture {
 protected:
  // Leaves out the presets and keeps the order, so comparing the result checks the order of the
  // decks as well.
  static Names own_names(const DeckData& data) {
    Names names;
    for (const Deck& deck : data.decks)
      if (!DeckStore::is_preset(deck.name)) names.push_back(deck.name);
    return names;
  }
  static DeckData with(const Json& record) { return DeckStore::normalize_data(record); }
  const Names base = DeckStore::default_names();
};

TEST_F(DeckStoreTest, ThePlayerStartsWithTheBaseDeckAndTheFreePresets) {
  const DeckData data = DeckStore::load_data();
  EXPECT_EQ(data.active, "Base deck");
  EXPECT_EQ(data.decks[0].cards, base);
  EXPECT_EQ(DeckStore::problem(base), "");
  EXPECT_EQ(own_names(data), Names{"Base deck"});
  // A preset is offered exactly when its cards break no rule; a record with 24 cards, for example,
  // must not be found.
  for (const auto* records : {&computer_decks(), &test_decks()})
    for (const DeckRecord& record : *records)
      EXPECT_EQ(data.find("preset:" + record.id) != nullptr, DeckStore::problem(record.names).empty()) << record.id;
  EXPECT_EQ(DeckStore::export_account(data),
            (Json{{"decks", {{"Base deck", base}}}, {"equipment", Json::object()}, {"active", "Base deck"}}));
  // Loading alone writes nothing; the first save makes the file.
  EXPECT_FALSE(file_exists(DeckStore::path()));
}

TEST_F(DeckStoreTest, ADeckHasTwentyFiveReleasedCardsWithinTheirLimits) {
  const Cards cards = {intern_card({{"name", "U"}, {"type", "unit"}}),
                       intern_card({{"name", "M"}, {"type", "tactical_module"}}),
                       intern_card({{"name", "X"}, {"type", "unit"}, {"set", "no_such_set"}})};
  // Fills the deck up to 25 with names that all differ: after U, U and M come "filler 3" to
  // "filler 24". The fillers are not in `cards`, and a name that is not known there counts as no
  // problem.
  const auto deck = [](Names names) {
    while (names.size() < 25) names.push_back("filler " + std::to_string(names.size()));
    return names;
  };
  EXPECT_EQ(DeckStore::problem(Names(24), cards), "small");
  EXPECT_EQ(DeckStore::problem(Names(26), cards), "large");
  EXPECT_EQ(DeckStore::problem(deck({"U", "U", "M"}), cards), "");
  // A unit may stand in a deck twice, a tactical module once.
  EXPECT_EQ(DeckStore::problem(deck({"U", "U", "U"}), cards), "copies");
  EXPECT_EQ(DeckStore::problem(deck({"M", "M"}), cards), "copies");
  EXPECT_EQ(DeckStore::problem(deck({"X"}), cards), "unreleased");
}

TEST_F(DeckStoreTest, DecksSurviveARestartWithWhateverElseTheFileHolds) {
  // The record mixes good and bad: a deck with a preset's name, equipment of the wrong shape or
  // for no deck, a featured card that Alpha does not hold, and a key this code does not know,
  // which must survive in `rest`.
  DeckData data = with({{"active", "Zeta"},
                        {"decks", {{"Zeta", base}, {"Alpha", Names{"Flare"}}, {"preset:mine", base}}},
                        {"equipment", {{"Zeta", {{"Pyromancer", 5}}}, {"gone", Json::object()}}},
                        {"featured", {{"Zeta", "Pyromancer"}, {"Alpha", "Pyromancer"}}},
                        {"from_tomorrow", {1, 2}}});
  EXPECT_EQ(own_names(data), (Names{"Zeta", "Alpha"}));
  EXPECT_EQ(data.decks[0].featured, "Pyromancer");
  EXPECT_EQ(data.decks[1].featured, "");
  static int told;
  told = 0;
  int watched = 0;
  DeckStore::on_saved = [] { ++told; };
  Listening watcher = DeckStore::watch([&] { ++watched; });
  ASSERT_TRUE(DeckStore::save_data(data));
  EXPECT_EQ(read_file(DeckStore::path()).find("preset:"), std::string::npos);
  const DeckData again = DeckStore::load_data();
  // The order of the record is gone: read back from the file, the decks stand by name.
  EXPECT_EQ(own_names(again), (Names{"Alpha", "Zeta"}));
  EXPECT_EQ(again.active, "Zeta");
  EXPECT_EQ(again.rest, (Json{{"from_tomorrow", {1, 2}}}));

  // What comes from the account must not be sent back to it.
  DeckStore::import_account({{"decks", {{"Cloud", base}}}, {"active", ""}});
  // The import is saved and the watcher hears of it, but on_saved stays silent, since it would
  // send the account its own decks. The empty active name is replaced by a deck that is there.
  EXPECT_EQ(told, 1);
  EXPECT_EQ(watched, 2);
  EXPECT_EQ(DeckStore::load_data().active, "Cloud");
  // Assigning an empty Listening ends the old one.
  watcher = {};
  ASSERT_TRUE(DeckStore::save_data(data));
  EXPECT_EQ(watched, 2) << "who has left hears nothing";
  DeckStore::on_saved = nullptr;
}

TEST_F(DeckStoreTest, AWatcherMayTakeAnotherWithItWhileItIsTold) {
  // Declared before `first`, whose callback refers to it, so that it is destroyed later. `first`
  // also registers first and is told first, while `second` is still waiting for its turn.
  Listening second;
  const Listening first = DeckStore::watch([&] { second = {}; });
  second = DeckStore::watch([] { FAIL() << "it has left"; });
  EXPECT_TRUE(DeckStore::save_data(DeckStore::load_data()));
}

TEST_F(DeckStoreTest, EachDamagedFileIsKeptAndThePlayerIsTold) {
  static int told;
  told = 0;
  tell_of_saved_file = [](const std::string&) { ++told; };
  // Two files are cut short. The other three are valid JSON of the wrong shape: decks as a list, a
  // deck as an object and a card as a number.
  for (const char* damaged : {R"({"decks": {"Mine": ["Fla)", R"({"decks": {"Yours")", R"({"decks": [["Flare"]]})",
                              R"({"decks": {"Mine": {"Flare": 2}}})", R"({"decks": {"Mine": [7]}})"}) {
    write_file(DeckStore::path(), damaged);
    const DeckData data = DeckStore::load_data();
    EXPECT_EQ(own_names(data), Names{"Base deck"});
    // Writing is allowed here because the damaged file has been put aside under another name.
    EXPECT_TRUE(DeckStore::save_data(data));
  }
  EXPECT_EQ(read_file(DeckStore::path() + ".broken"), R"({"decks": {"Mine": ["Fla)");
  // A later damaged file gets a number and does not replace the one kept before.
  EXPECT_EQ(read_file(DeckStore::path() + ".broken-2"), R"({"decks": {"Yours")");
  EXPECT_EQ(told, 5);
  tell_of_saved_file = nullptr;
}

// Lowers a limit of this process during its lifetime.
class Limited {
 public:
  // Only the soft limit is lowered. The hard limit stays, so the destructor may raise the soft one
  // again without special rights.
  Limited(decltype(RLIMIT_NOFILE) what, rlim_t most) : _what(what) {
    getrlimit(what, &_before);
    const rlimit lower = {most, _before.rlim_max};
    setrlimit(what, &lower);
  }
  ~Limited() { setrlimit(_what, &_before); }

 private:
  decltype(RLIMIT_NOFILE) _what;
  rlimit _before{};
};

TEST_F(DeckStoreTest, WhatCannotBeReadIsNeverWrittenOver) {
  const std::string path = DeckStore::path();
  DeckData mine = with({{"decks", {{"Mine", base}}}});
  ASSERT_TRUE(DeckStore::save_data(mine));
  const std::string saved = read_file(path);
  // Takes decks that were loaded while the file could not be read. They look like a first start,
  // and saving them would wipe out the player's own deck.
  const auto expect_untouched = [&](const DeckData& shown) {
    EXPECT_EQ(own_names(shown), Names{"Base deck"});
    EXPECT_FALSE(DeckStore::save_data(shown));
    EXPECT_EQ(read_file(path), saved);
    EXPECT_EQ(own_names(DeckStore::load_data()), Names{"Mine"});
    // The file has just been read without trouble, so the refusal belongs to these data and not to
    // the latest load.
    EXPECT_FALSE(DeckStore::save_data(shown));  // `shown` still must not replace the file
  };

  DeckData shown;
  {
    // With a limit of 0 no further file can be opened, although the file is there. This must not
    // be taken for a missing file.
    const Limited no_file_handle(RLIMIT_NOFILE, 0);
    shown = DeckStore::load_data();
  }
  expect_untouched(shown);

  const uid_t me = geteuid();  // root may read everything
  // Anyone may now replace files in the folder, so it is not the folder's rights that protect the
  // unreadable file: the store itself has to refuse.
  chmod(parent_folder(path).c_str(), 0777);
  chmod(path.c_str(), 0);
  if (me == 0 && seteuid(65534) != 0) GTEST_SKIP() << "no other user here";
  shown = DeckStore::load_data();
  EXPECT_FALSE(DeckStore::save_data(shown));
  // An import must not write over the unreadable file either; the comparison of its contents at
  // the end covers this too.
  DeckStore::import_account({{"decks", {{"Cloud", base}}}});
  // Comes before the chmod, since only the owner or root may change the file's rights.
  ASSERT_EQ(seteuid(me), 0);
  chmod(path.c_str(), 0600);
  expect_untouched(shown);
}

TEST_F(DeckStoreTest, OnAFullDiskTheOldDecksStayAndThePlayerIsTold) {
  static int told;
  told = 0;
  tell_of_saved_file = [](const std::string&) { ++told; };
  ASSERT_TRUE(DeckStore::save_data(with({{"decks", {{"Mine", base}}}})));
  const std::string saved = read_file(DeckStore::path());
  // Going over the file size limit sends this signal, which ends the process by default. Ignored,
  // it lets the write fail with an error instead.
  const auto before = signal(SIGXFSZ, SIG_IGN);
  {
    // 16 bytes are too few for the deck, so the write breaks off as on a full disk.
    const Limited full_disk(RLIMIT_FSIZE, 16);
    EXPECT_FALSE(DeckStore::save_data(with({{"decks", {{"Other", base}}}})));
  }
  signal(SIGXFSZ, before);
  EXPECT_EQ(told, 1);
  tell_of_saved_file = nullptr;
  EXPECT_EQ(read_file(DeckStore::path()), saved);
  // One file in the folder means that no half-written copy was left beside the old one.
  EXPECT_EQ(list_files(parent_folder(DeckStore::path())).size(), 1u);
}

TEST_F(DeckStoreTest, LoadingRepairsWhatTheRulesForbid) {
  // `too_many` has 27 cards. `draft` has 20, which is unfinished but not forbidden.
  Names too_many = base, draft(base.begin(), base.begin() + 20);
  too_many.push_back("Flare");
  too_many.push_back("Foreign");
  const DeckData reset = with({{"decks", {{"Base deck", too_many}}}, {"featured", {{"Base deck", "Foreign"}}}});
  EXPECT_EQ(reset.decks[0].cards, base);
  EXPECT_EQ(reset.decks[0].featured, "");
  // A base deck that is merely short stays as it is; only one that breaks a rule is put back to
  // the default.
  EXPECT_EQ(with({{"decks", {{"Base deck", draft}}}}).decks[0].cards, draft);
  EXPECT_EQ(with({{"decks", {{"A", too_many}}}, {"active", "preset:gone"}}).active, "A");
  // With no decks in the record nothing else is carried over, not even the unknown key.
  EXPECT_EQ(with({{"decks", Json::object()}, {"equipment", {{"A", Json::object()}}}, {"more", 1}}).rest,
            Json::object());

  CardRenames::use({{"Old Name", "Flare"}, {"Old Case", "Thorn Casing"}});
  const DeckData data =
      with({{"decks", {{"A", {"Old Name", 7, "Flare"}}}}, {"equipment", {{"A", {{"Old Name", "Old Case"}}}}}});
  // The old name becomes Flare and the number is left out. In the equipment both the unit and its
  // module are renamed.
  EXPECT_EQ(data.decks[0].cards, (Names{"Flare", "Flare"}));
  EXPECT_EQ(data.decks[0].equipment, (Equipment{{"Flare", "Thorn Casing"}}));
}

TEST_F(DeckStoreTest, NamesAreRefusedForTheFirstReasonThatApplies) {
  DeckData data = with({{"decks", {{"Base deck", base}, {"A", base}, {"B", base}}}, {"active", "A"}});
  const std::string preset = data.decks.back().name;
  // The cases run in order on the same data, so the one that renames A comes last. Some break
  // several rules: "none" with an empty name is reported as missing, and the base deck is refused
  // even its own name.
  const struct {
    std::string from, to, problem;
  } RENAMES[] = {{"none", "", "missing"},     {"A", "  ", "empty"}, {"Base deck", "Base deck", "base"},
                 {preset, "C", "preset"},     {"A", "A", ""},       {"A", "B", "exists"},
                 {"A", "preset:x", "preset"}, {"A", " First ", ""}};
  for (const auto& one : RENAMES)
    EXPECT_EQ(DeckStore::rename_deck(data, one.from, one.to), one.problem) << one.from << one.to;
  EXPECT_EQ(own_names(data), (Names{"Base deck", "First", "B"}));
  // The active deck was renamed, and the active name went with it.
  EXPECT_EQ(data.active, "First");

  EXPECT_EQ(DeckStore::duplicate_deck(data, preset, "preset:x"), "preset");
  EXPECT_EQ(DeckStore::duplicate_deck(data, preset, "B"), "exists");
  EXPECT_EQ(DeckStore::duplicate_deck(data, preset, "Copy"), "");
  EXPECT_EQ(data.decks.back().loadout, DeckStore::loadout_of(data, preset));
  EXPECT_EQ(DeckStore::unique_name(data, "B"), "B 2");

  EXPECT_FALSE(DeckStore::delete_deck(data, preset));
  EXPECT_TRUE(DeckStore::delete_deck(data, "First"));
  // The active deck is gone, so the base deck takes its place. Once B and Copy are deleted too, it
  // is the last of the player's own and has to stay.
  EXPECT_EQ(data.active, "Base deck");
  for (const char* name : {"B", "Copy"}) EXPECT_TRUE(DeckStore::delete_deck(data, name));
  EXPECT_FALSE(DeckStore::delete_deck(data, "Base deck"));
}

TEST_F(DeckStoreTest, PresetsOfConquestNodesAreEarned) {
  const std::string first = ConquestPath::nodes()[0].challenge, second = ConquestPath::nodes()[1].challenge;
  Economy::set_collection({{"campaign", {{first, 2}}}});
  EXPECT_TRUE(DeckStore::preset_unlocked(first));
  // The collection has an entry for the first node alone, so the second is still closed.
  // "first_steps" is open without one, and an empty collection closes nothing.
  EXPECT_FALSE(DeckStore::preset_unlocked(second));
  EXPECT_TRUE(DeckStore::preset_unlocked("first_steps"));
  Economy::set_collection({});
  EXPECT_TRUE(DeckStore::preset_unlocked(second));
}

TEST_F(DeckStoreTest, AModuleIsWornByOneFittingUnit) {
  const auto card = [](const char* name, const char* type, Json keywords = Json::array()) {
    return intern_card({{"name", name}, {"type", type}, {"keywords", keywords}});
  };
  const Cards cards = {card("A", "unit"), card("B", "unit"), card("T", "unit", {"taunt"}), card("S", "spell")};
  // N and the unit T share the keyword taunt, which makes them incompatible; N does fit B.
  const Cards modules = {card("M", "tactical_module"), card("N", "tactical_module", {"taunt"})};
  const Names names = {"A", "B", "T", "S"};
  const struct {
    Json equipment;
    const char* problem;
  } CASES[] = {{{{"A", "M"}, {"B", "N"}}, ""},
               {{{"A", 3}}, "bad_shape"},
               {{{"Z", "M"}}, "not_in_deck"},
               {{{"S", "M"}}, "not_unit"},
               {{{"A", "Q"}}, "unknown_module"},
               {{{"T", "N"}}, "incompatible"},
               {{{"A", "M"}, {"B", "M"}}, "module_twice"}};
  for (const auto& one : CASES)
    EXPECT_EQ(DeckStore::equipment_problem_for(names, one.equipment, cards, modules), one.problem) << one.equipment;
  // T loses N, which does not fit. A and B both claim M, and A keeps it although B is listed
  // before it.
  EXPECT_EQ(DeckStore::clean_equipment(names, {{"T", "N"}, {"B", "M"}, {"A", "M"}}, cards, modules),
            (Equipment{{"A", "M"}}));

  const Equipment worn = {{"A", "M"}};
  EXPECT_EQ(DeckStore::assign_equipment(names, worn, "B", "M", cards, modules).problem, "module_twice");
  const auto moved = DeckStore::assign_equipment(names, worn, "B", "M", cards, modules, true);
  EXPECT_EQ(moved.equipment, (Equipment{{"B", "M"}}));
  EXPECT_EQ(moved.moved_from, "A");
  // Permission to move a module does not override a bad fit, and the equipment comes back
  // unchanged.
  const auto refused = DeckStore::assign_equipment(names, worn, "T", "N", cards, modules, true);
  EXPECT_EQ(refused.equipment, worn);
  EXPECT_EQ(refused.problem, "incompatible");
  // An empty module name takes the unit's module off.
  EXPECT_TRUE(DeckStore::assign_equipment(names, worn, "A", "", cards, modules).equipment.empty());
}

TEST_F(DeckStoreTest, AModuleChangesAUnitWithinLimits) {
  const auto module = [](int attack, int health) {
    const auto part = [](const char* trigger, const char* effect, int amount) {
      return Json{{"trigger", trigger}, {"effect", effect}, {"amount", amount}};
    };
    return intern_card({{"name", "M"},
                        {"type", "tactical_module"},
                        {"abilities",
                         {part("on_install", "bonus_attack", attack), part("on_install", "bonus_health", health),
                          part("on_install", "shield", 2), part("on_attack", "shield", 9)}}});
  };
  const CardRef unit = intern_card({{"name", "U"}, {"type", "unit"}, {"attack", 2}, {"health", 3}});
  EXPECT_EQ(DeckStore::stats_with(unit, module(1, 1)), (UnitStats{3, 4, 2}));
  // 2 - 5 stops at 0 for attack and 3 - 5 stops at 1 for health, while the shield of 2 is not
  // affected.
  EXPECT_EQ(DeckStore::stats_with(unit, module(-5, -5)), (UnitStats{0, 1, 2}));
  EXPECT_EQ(DeckStore::stats_with(unit, no_card()), (UnitStats{2, 3, 0}));
}

TEST_F(DeckStoreTest, AMatchIsPlayedWithTheBaseDeckWhenTheActiveOneBreaksARule) {
  DeckData data = with({{"decks", {{"Short", Names{"Flare"}}, {"Good", base}}}, {"active", "Short"}});
  MatchDeck deck = DeckStore::choose_match_deck(data);
  EXPECT_TRUE(deck.fallback);
  // The name stays that of the chosen deck, though the cards are those of the base deck.
  EXPECT_EQ(deck.name, "Short");
  EXPECT_EQ(deck.cards, CardDB::deck_from_names(CardDB::load_cards(), base));
  data.active = "Good";
  DeckStore::set_equipment(data, "Good", "Pyromancer", CardDB::load_equipment()[0]->name);
  deck = DeckStore::choose_match_deck(data);
  EXPECT_FALSE(deck.fallback);
  EXPECT_EQ(deck.cards.size(), 25u);
  // The first module of the catalogue may or may not fit this unit; one that does not fit must not
  // reach the match.
  EXPECT_EQ(deck.equipment.size(),
            CardDB::equipment_fits(CardDB::card_named("Pyromancer"), CardDB::load_equipment()[0]) ? 1u : 0u);
  EXPECT_EQ(DeckStore::online_problem(data), "");
  data.active = "Short";
  // For online play the short deck is reported as a problem.
  EXPECT_EQ(DeckStore::online_problem(data), "incomplete");
}

TEST_F(DeckStoreTest, ADeckShowsItsCostliestCardUnlessAnotherIsChosen) {
  DeckData data = with({{"decks", {{"A", base}}}});
  const std::string costliest = DeckStore::featured_of(data, "A");
  // Other cards may cost as much as the one shown, but none may cost more.
  for (const std::string& name : base) EXPECT_LE(CardDB::card_named(name)->cost, CardDB::card_named(costliest)->cost);
  EXPECT_FALSE(DeckStore::set_featured(data, "A", "Not there"));
  // The card is in the deck, so the refusal is because the deck is a preset.
  EXPECT_FALSE(DeckStore::set_featured(data, data.decks.back().name, data.decks.back().cards[0]));
  EXPECT_TRUE(DeckStore::set_featured(data, "A", "Flare"));
  EXPECT_EQ(DeckStore::featured_of(data, "A"), "Flare");
}

}  // namespace
}  // namespace qm
