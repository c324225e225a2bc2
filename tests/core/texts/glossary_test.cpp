/*
 * Checks the glossary, its search, and the terms by which Explain links cards, units and modules
 * to it. A term is written "section:id", and most checks compare such terms or ids, which do not
 * change with the language; wording is mainly compared with what tr returns at that moment. The
 * tests change two pieces of shared state, the language and the list of released sets, and the
 * fixture puts the sets back.
 */
#include "core/texts/glossary.h"

#include "core/catalogue/card_sets.h"
#include "core/texts/explain.h"
#include "core/texts/keys.h"

namespace qm {
namespace {

// Keeps order and repeats, so comparing two results also shows entries that moved or came twice.
std::vector<std::string> ids(const Glossary::Entries& entries) {
  std::vector<std::string> found;
  for (const Glossary::Entry& entry : entries) found.push_back(entry.id);
  return found;
}

class GlossaryTest : public Fixture {
 protected:
  // The override is static and would outlive the test, hiding entries from later ones in the same
  // process. The destructor also runs when a test has failed.
  ~GlossaryTest() override { CardSets::override_.reset(); }
};

TEST_F(GlossaryTest, Searching) {
  const Glossary::Entries all = Glossary::all_entries();
  // An empty section stands for all of them, and a query of blanks filters nothing out.
  EXPECT_EQ(ids(Glossary::filtered("", " ")), ids(all));
  EXPECT_EQ(ids(Glossary::filtered("statuses", "   ")), ids(Glossary::entries("statuses")));
  // The query is matched without regard to case or to the blank at its end.
  EXPECT_EQ(ids(Glossary::filtered("battle", "MERCENARIES ")),
            std::vector<std::string>{"mercenary_pool"});  // in its body
  EXPECT_TRUE(Glossary::filtered("nowhere", "").empty());
  I18n::use_language("es");
  // The query has neither the small letters nor the accent of the Spanish "curación", and still
  // has to find something.
  EXPECT_FALSE(Glossary::filtered("colors", "CURACION").empty());
  size_t reprisals = 0;
  // Adding a bool counts the matches. The id occurs twice, so an id alone does not identify an
  // entry; lookups take the section as well.
  for (const Glossary::Entry& entry : all) reprisals += entry.id == "reprisal";
  EXPECT_EQ(reprisals, 2u);
}

TEST_F(GlossaryTest, EntriesOfTheSections) {
  EXPECT_EQ(Glossary::entry("statuses", "barrier").body, EffectText::keyword_help("barrier"));
  EXPECT_EQ(Glossary::entry("colors", "neutral").symbol, "");
  // The note follows the body as a sentence of its own. A body that already ends in a full stop
  // must not get a second one before it, and regen carries no note.
  const std::string energy = Glossary::entry("lanes", "energy").body, note = tr("glossary.once_per_lane_per_turn");
  EXPECT_TRUE(ends_with(energy, ". " + note)) << energy;
  EXPECT_FALSE(ends_with(energy, ".. " + note)) << energy;
  EXPECT_FALSE(ends_with(Glossary::entry("lanes", "regen").body, note));
  for (const char* section : {"equipment", "objectives"})  // by what a card does, not only by its words
    EXPECT_FALSE(Glossary::filtered(section, EffectText::keyword_name("barrier")).empty()) << section;
}

TEST_F(GlossaryTest, OnlyWhatReleasedSetsBring) {
  const CardRef siege = unit_card("Ram", 1, 1, {}, {{"keywords", {"siege"}}});
  // A lambda, so that the terms are worked out anew at each call: the same card, built once, loses
  // its siege term as soon as the sets change.
  const auto terms = [&] { return Explain::keys_for_card(siege); };
  EXPECT_TRUE(Glossary::has_entry("battle", "moon") && Glossary::has_entry("conditions", "at_night"));
  EXPECT_TRUE(contains(terms(), std::string("keywords:siege")));
  CardSets::override_ = std::vector<std::string>{"core"};
  // With || both entries have to be missing, just as && above demands both.
  EXPECT_FALSE(Glossary::has_entry("battle", "moon") || Glossary::has_entry("conditions", "at_night"));
  EXPECT_FALSE(contains(terms(), std::string("keywords:siege")));
}

// The card type comes first, the terms of the abilities follow in order, and the cost is last. A
// repeated term is kept once: poison, burn, poison gives two. Without a stat, buff_all_own points
// to attack. The conditions come in a fixed order, not the written one, and a module without
// abilities has no terms at all.
TEST_F(GlossaryTest, TermsOfCards) {
  const auto terms = [](CardRef card) { return join(Explain::keys_for_card(card), " "); };
  const Json price = {{"price", {{"red", 1}}}};
  const std::pair<std::vector<Json>, const char*> spells[] = {
      {{ability("on_cast", "poison", 1), ability("on_cast", "burn", 1), ability("on_cast", "poison", 2)},
       "statuses:poison statuses:burn"},
      {{ability("on_cast", "buff_all_own", 1, {{"stat", "health"}})}, "mechanics:buff_all_own battle:health"},
      {{ability("on_cast", "buff_all_own", 1)}, "mechanics:buff_all_own battle:attack"},
      {{ability("on_cast", "grant_keyword_all_own", 0, {{"keyword", "taunt"}})},
       "mechanics:grant_keyword_all_own keywords:taunt"},
      {{composed("on_cast", {part("heal", "self", 1, price)})}, "mechanics:composed mechanics:essence_price"},
      {{ability("on_cast", "heal", 1, {{"condition", {{"at_night", true}, {"killed_unit", true}}}})},
       "conditions:killed_unit conditions:at_night"}};
  for (const auto& [abilities, expected] : spells)
    EXPECT_EQ(terms(spell_card("Bolt", "unit", abilities)),
              std::string("card_types:spell ") + expected + " battle:cost");
  EXPECT_EQ(terms(unit_card("Owl", 1, 1)), "card_types:unit battle:attack battle:health battle:cost");
  EXPECT_EQ(terms(module_card("Coil", {}, {{"permanent", true}})), "");
}

TEST_F(GlossaryTest, TermsOfUnitsAndModules) {
  BattleUnit unit(unit_card("Owl", 1, 1));
  unit.poison = 2;
  // The prey flag shows up among the statuses, the barrier flag among the keywords, ahead of the
  // granted taunt, and the token closes the list. Unlike a card, a unit in battle has no term for
  // its cost.
  unit.prey = unit.barrier = unit.is_token = true;
  unit.granted_keywords.push_back(Keyword::taunt);
  EXPECT_EQ(join(Explain::keys_for_unit(unit), " "),
            "battle:attack battle:health statuses:poison statuses:prey keywords:barrier keywords:taunt battle:token");
  const CardRef coil = module_card("Coil", {ability("on_attack", "consume_bonus", 1)});
  EXPECT_EQ(join(Explain::keys_for_module(coil), " "), "module_modes:consumed mechanics:consume_bonus");
  // The state adds a term at the end and leaves those of the card as they were.
  EXPECT_EQ(join(Explain::keys_for_module(coil, ModuleState::disabled), " "),
            "module_modes:consumed mechanics:consume_bonus module_modes:activate_once_then_disabled");
}

TEST_F(GlossaryTest, WhatATermSays) {
  const std::string hint = "\n" + tr("explain.click_hint");
  EXPECT_EQ(Explain::tip("battle:cost"), tr("glossary.cost") + ": " + tr("glossary.cost_rules") + hint);
  // A value goes on a line of its own above the explanation. If the term is unknown or lacks an
  // id, the value remains alone without a line break, so the two tips of the next check join to
  // "56".
  EXPECT_EQ(Explain::tip("battle:cost", "5"), "5\n" + Explain::tip("battle:cost"));
  EXPECT_EQ(Explain::tip("battle", "5") + Explain::tip("battle:nothing", "6"), "56");
  // Unknown terms are skipped, and definitions carry no click hint, unlike tips.
  EXPECT_EQ(Explain::definitions_text({"nowhere:x", "battle:cost"}),
            tr("glossary.cost") + ": " + tr("glossary.cost_rules"));
  EXPECT_EQ(Explain::definitions_bbcode({"nowhere:x"}), "");
  EXPECT_NE(Explain::example("lanes:crypt"), "");
  EXPECT_EQ(Explain::example("battle:crypt"), "");
  // A copy of the English title, to prove that the entry is looked up in the current language at
  // each call.
  const std::string english = Explain::entry("battle:cost").title;
  I18n::use_language("es");
  EXPECT_EQ(Explain::entry("battle:cost").title, tr("glossary.cost"));
  EXPECT_NE(Explain::entry("battle:cost").title, english);
}

}  // namespace
}  // namespace qm
