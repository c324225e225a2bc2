// What players read about everything that the game ships, in both languages.
#include <set>

#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "core/catalogue/objectives.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/explain.h"
#include "support/fixture.h"

namespace qm {
namespace {

class ShippedTextsTest : public Fixture {
 protected:
  // The one list that the tests below walk through. A new source of cards has to be added here, or
  // its texts go unchecked.
  static Cards everything() {
    Cards all;
    for (const Cards& cards :
         {CardDB::load_cards(), CardDB::load_equipment(), Characters::reprisal_cards(), Objectives::reward_cards()})
      all.insert(all.end(), cards.begin(), cards.end());
    for (const Character& character : Characters::characters()) all.push_back(character.card);
    return all;
  }
};

// A key that nobody translated has a dot between two of its letters, or an underscore.
std::string fault(const std::string& text) {
  // The result is a word for the first fault found, which then appears in the failure message, or
  // an empty string for a sound text.
  if (text.empty()) return "empty";
  if (trim(text) != text) return "blank at an end";
  // A percent sign counts as a place that was never filled, so no shipped text may contain one for
  // its own sake.
  if (text.find('%') != std::string::npos) return "placeholder";
  // The separator has two blanks on each side on purpose, so it is taken out before the search: "a
  // ·  b" becomes "ab" and passes.
  if (replace_all(text, "  ·  ", "").find("  ") != std::string::npos) return "two blanks";
  if (text.find('_') != std::string::npos) return "key";
  // Only a to z count, so "battle.cost" is caught while "1.5" and "Done. Next" are not.
  const auto letter = [](char c) { return c >= 'a' && c <= 'z'; };
  // Starting at 1 and stopping one short keeps both neighbours inside the text. The bound is
  // written as a sum because size() - 1 would wrap around for an unsigned zero.
  for (size_t at = 1; at + 1 < text.size(); ++at)
    if (text[at] == '.' && letter(text[at - 1]) && letter(text[at + 1])) return "key";
  return "";
}

TEST_F(ShippedTextsTest, EverythingExplainsItself) {
  for (const char* language : {"en", "es"}) {
    I18n::use_language(language);
    // Counts the checked texts in each language, so that the test cannot pass on a catalogue that
    // came back nearly empty.
    size_t texts = 0;
    const auto expect_sound = [&](const std::string& name, const std::string& text) {
      EXPECT_EQ(fault(text), "") << language << " " << name << ": " << text;
      ++texts;
    };
    for (CardRef card : everything()) {
      expect_sound(card->name, I18n::card_name(card->name));
      expect_sound(card->name, I18n::card_text(*card->raw));
      // Equipment, characters and reprisals pass without a translated name; any other card needs
      // the key made from its slug, such as "card.<slug>.name".
      EXPECT_TRUE(I18n::has_text((card->equipment ? "module." : "card.") + slug(card->name) + ".name") ||
                  card->equipment || card->type == CardType::character || card->type == CardType::reprisal)
          << language << " " << card->name;
      if (!card->equipment) expect_sound(card->name, EffectText::kind_line(card));
      for (const TextLine& line : EffectText::lines_for(card)) expect_sound(card->name, line.text);
      for (const Route& route : card->evolutions) {
        expect_sound(card->name, EffectText::route_text(route));
        EXPECT_TRUE(I18n::has_text("evolution." + slug(route.name) + ".name")) << language << " " << route.name;
      }
      for (const EffectText::ShortPart& part : EffectText::short_parts(card)) expect_sound(card->name, part.text);
      // Equipment may have no terms, as a module without abilities has none.
      EXPECT_TRUE(card->equipment || !Explain::keys_for_card(card).empty()) << card->name;
    }
    for (const Glossary::Entry& entry : Glossary::all_entries()) {
      expect_sound(entry.id, entry.title);
      expect_sound(entry.id, entry.body);
    }
    EXPECT_GT(texts, 1000u);
  }
}

// Comparing two bools checks both directions: a card with rules must have a line, and a card
// without them must have none. Characters count as having rules because their lives give a line.
TEST_F(ShippedTextsTest, EverythingWithRulesHasALine) {
  for (CardRef card : everything())
    EXPECT_EQ(EffectText::lines_for(card).empty(), card->abilities.empty() && card->keywords.empty() &&
                                                       !card->structure && !card->contract && !card->siege &&
                                                       card->type != CardType::character)
        << card->name;
}

// Each keyword, status and condition that a card of the game names can be looked up.
TEST_F(ShippedTextsTest, WhatCardsMentionHasAnEntry) {
  // Many cards share a term; the set looks each one up once and reports a missing one once.
  std::set<std::string> mentioned;
  const auto mention = [&](std::string_view section, std::string_view id) {
    mentioned.insert(Explain::key(section, id));
  };
  for (CardRef card : everything()) {
    if (!card->equipment) mention("card_types", text_of(card->type));
    for (Keyword keyword : card->keywords) mention("keywords", text_of(keyword));
    for (AbilityRef ability : card->abilities)
      for (const ConditionValue& condition : ability->condition) mention("conditions", text_of(condition.condition));
  }
  // Guards the loop below, which would pass without checking anything if no terms were collected.
  EXPECT_GT(mentioned.size(), 15u);
  for (const std::string& term : mentioned) EXPECT_TRUE(Explain::exists(term)) << term;
}

}  // namespace
}  // namespace qm
