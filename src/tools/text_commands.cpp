#include "tools/text_commands.h"

#include "base/json.h"
#include "base/log.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "core/catalogue/objectives.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/explain.h"

namespace qm {

namespace {

void print_texts_of(CardRef card) {
  const std::string price = EffectText::price_text(card->essence_cost);
  print_line("\n" + I18n::card_name(card->name) + "  (" + std::to_string(card->cost) +
             (price.empty() ? "" : ", " + price) + ")");
  if (const std::string kind = EffectText::kind_line(card); !kind.empty()) print_line("  " + kind);
  for (const TextLine& line : EffectText::lines_for(card)) print_line("  - " + line.text);
  for (const Route& route : card->evolutions) print_line("  > " + EffectText::route_text(route));
  if (card->equipment || card->is_module()) print_line("  short: " + EffectText::short_for(card));
  print_line("  \"" + I18n::card_text(*card->raw) + "\"");
  print_line("  [" + join(Explain::keys_for_card(card), " ") + "]");
}

}  // namespace

int texts_command(const std::vector<std::string>& args) {
  const std::string wanted =
      args.empty() || starts_with(args.back(), "--") || args.back() == option("--locale") ? "" : plain(args.back());
  const auto print_all = [&](const auto& cards) {
    for (CardRef card : cards)
      if (plain(card->name).find(wanted) != std::string::npos ||
          plain(I18n::card_name(card->name)).find(wanted) != std::string::npos)
        print_texts_of(card);
  };
  print_all(CardDB::load_cards());
  print_all(CardDB::load_equipment());
  Cards characters;
  for (const Character& character : Characters::characters()) characters.push_back(character.card);
  print_all(characters);
  print_all(Characters::reprisal_cards());
  print_all(Objectives::reward_cards());
  if (!wanted.empty()) return 0;
  for (const Glossary::Section& section : Glossary::SECTIONS) {
    print_line("\n== " + Glossary::section_title(section.id));
    for (const Glossary::Entry& entry : Glossary::entries(section.id))
      print_line(entry.symbol + " " + entry.title + ": " + entry.body);
  }
  return 0;
}

}  // namespace qm
