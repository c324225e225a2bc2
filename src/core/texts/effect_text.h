// Turns card definitions into the rules lines that players read, in the active language. Nothing here is written by
// hand for a card: the lines follow from its fields.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/color.h"
#include "core/battle/battle_unit.h"
#include "core/catalogue/card_def.h"

namespace qm {

struct TextLine {
  enum class Kind { ability, buff, debuff, shield, status };
  std::string text;
  Kind kind = Kind::ability;
  std::string_view category = "neutral";  // of TextColors
};
using TextLines = std::vector<TextLine>;

class EffectText {
 public:
  using KeyedWord = std::pair<std::string_view, std::string_view>;  // a word of the card data and its translation key

  // ----- Cards
  static TextLines lines_for(CardRef card);
  static TextLines lines_for(const std::vector<AbilityRef>& abilities);
  static std::string bbcode(const TextLines& lines);  // marked up, one line below the other
  static std::string kind_line(CardRef card);         // "Unit · 3 attack, 4 health", "Spell: enemy unit"

  // ----- Evolutions: what one gave a unit, and the routes that can be bought
  static TextLines evolution_lines(const Route& taken);
  static std::string route_effects_text(const Route& route);
  static std::string route_text(const Route& route);

  // ----- Modules in a few words
  struct ShortPart {
    std::string text;
    std::string_view category;
  };
  static std::vector<ShortPart> short_parts(CardRef module);
  static std::string short_for(CardRef module);
  static std::string short_bbcode(CardRef module);

  // ----- Names
  static constexpr KeyedWord SIEGE{"siege", "effect.siege"};  // a number of a unit, which players know as a keyword
  static constexpr auto KEYWORD_NAMES = [] {
    std::array<KeyedWord, std::size(KEYWORD_TABLE) + 1> names{};
    for (size_t i = 0; i < std::size(KEYWORD_TABLE); ++i) names[i] = {KEYWORD_TABLE[i].id, KEYWORD_TABLE[i].name_key};
    names.back() = SIEGE;
    return names;
  }();
  static std::string keyword_name(std::string_view keyword);
  static std::string keyword_name(Keyword keyword) { return keyword_name(text_of(keyword)); }
  static std::string keyword_help(std::string_view keyword);           // empty for a word that is no keyword
  static std::string essence_name(std::string_view color);             // also "green_or_red" and "any"
  static std::string essence_name(EssenceKind color, int points = 1);  // as it reads behind that number
  static std::string counter_name(Counter counter);
  static std::string price_text(const Price& price);  // "2 red + 1 any"
  static Color color_of(TextLine::Kind kind);

  // ----- Steps that other texts are made of
  static TextLine line(AbilityRef ability);
  static std::string condition_prefix(AbilityRef ability, bool short_form = false);
  // One part of an ability or a route; `duration` is what a timed part without one gets.
  static std::string outcome(AbilityRef part, Duration duration);
  static TextLine raw_line(const Ability& effect);  // the phrase of one plain effect, without its category
  static std::string_view text_of_kind(TextLine::Kind kind);
};

// The card that is shown when a player draws from an empty deck.
class FatigueCard {
 public:
  static CardRef card_def(int amount);
};

}  // namespace qm
