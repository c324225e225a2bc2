// The words of the rules: what card records call triggers, effects, aims, keywords and so on. Every vocabulary is one
// list; it gives the enum, the texts and the order in which they are shown. Value and text belong together for ever,
// since records, decks and messages hold the texts.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/catalogue/keywords.h"

namespace qm {

namespace vocab_detail {
constexpr size_t count_words(std::string_view list) {
  size_t count = 1;
  for (char c : list) count += c == ',';
  return count;
}
// "none, on_cast, new_" -> "", "on_cast", "new": a trailing underscore is not part of the text.
template <size_t N>
constexpr std::array<std::string_view, N> split_words(std::string_view list) {
  std::array<std::string_view, N> words{};
  for (size_t i = 0; i < N; ++i) {
    const size_t comma = list.find(',');
    std::string_view word = list.substr(0, comma);
    list = comma == std::string_view::npos ? std::string_view() : list.substr(comma + 1);
    while (!word.empty() && word.front() == ' ') word.remove_prefix(1);
    if (word == "none") word = {};
    if (!word.empty() && word.back() == '_') word.remove_suffix(1);
    words[i] = word;
  }
  return words;
}
}  // namespace vocab_detail

template <class Word>
struct Vocabulary;

#define QM_VOCABULARY(Word, Number, Open, ...)                                                                      \
  enum class Word : Number { __VA_ARGS__ };                                                                         \
  template <>                                                                                                       \
  struct Vocabulary<Word> {                                                                                         \
    static constexpr bool OPEN = Open;                                                                              \
    static constexpr auto TEXTS = vocab_detail::split_words<vocab_detail::count_words(#__VA_ARGS__)>(#__VA_ARGS__); \
  };

// Closed lists: a text outside the list counts as unknown and does nothing. `none` stands for "not given".
#define QM_WORDS(Word, ...) QM_VOCABULARY(Word, uint8_t, false, __VA_ARGS__)
// Open lists: words that are stored or sent. A text outside the list gets the next free value, so that it can be
// written back unchanged.
#define QM_OPEN_WORDS(Word, ...) QM_VOCABULARY(Word, uint16_t, true, __VA_ARGS__)

// Cards
QM_WORDS(CardType, none, unit, spell, tactical_module, character, reprisal)
QM_OPEN_WORDS(Faction, none, empire, forge, wild, veil, primordials, corsairs, neutral)
QM_OPEN_WORDS(Family, none, soldier, knight, healer, golem, machine, artificer, beast, insect, sea_monster, dragon,
              specter, occultist, aberration, spirit, ancient, arcanist, mecha, sentinel, lycan, vampire, elemental,
              titan, corsair, mercenary)
template <>
struct Vocabulary<Keyword> {
  static constexpr bool OPEN = true;
  static constexpr auto TEXTS = [] {
    std::array<std::string_view, 1 + std::size(KEYWORD_TABLE)> texts{};
    for (const KeywordRow& row : KEYWORD_TABLE) texts[static_cast<size_t>(row.keyword)] = row.id;
    return texts;
  }();
};
QM_WORDS(SpellTarget, ally_unit, enemy_unit, unit, empty_ally_slot, none_, ally_unit_or_base, enemy_unit_or_base,
         enemy_lane)

// Abilities
QM_WORDS(Trigger, none, on_cast, on_deploy, on_attack, on_install, on_take_damage, on_turn_start, on_turn_end, passive,
         on_death, on_edge, on_targeted, on_spell_cast, on_hit_base, on_nightfall, on_counter_full,
         on_counter_threshold, on_life_lost)
// The first 39 are the effects that may stand as a part of a composed ability, in the order of the part table.
QM_WORDS(Effect, none, damage, heal, shield, buff_attack, buff_health, grant_keyword, cleanse, debuff_attack, poison,
         burn, stun, silence, vulnerable, immobilize, frostbite, mark_prey, terror, draw_cards, debuff_health,
         proliferate, destroy, push, move_lane, return_to_hand, swap_stats, remove_module, reactivate_module,
         grant_ability, ritual, plated, summon, revive, gain_essence, convert_essence, steal_essence, mutate, open_rift,
         hire, plunder,
         // parts of composed abilities only, parts of reprisals only, and the composed ability itself
         combo_attack, reduce_damage, banner, give_card, next_turn_mana, mana_crystal, composed,
         // charges
         gain_counter, discharge,
         // abilities only
         buff_all_own, heal_base, grant_keyword_all_own, damage_enemy_base, damage_lane, damage_all, extra_base_damage,
         consume_bonus, draw_on_base_hit, bonus_attack, bonus_health, replace_module, reactive_armor, return_damage,
         damage_opposing, damage_opposing_lane, edge_bonus, heal_lane, shield_lane, swap_stats_opposing,
         return_opposing, regenerate,
         // evolutions only
         regeneration)
QM_WORDS(Aim, none, self, opposing_unit, opposing_lane_units, ally_in_lane, other_allies_in_lane, all_own_units,
         all_units, all_enemy_units, own_family, own_faction, chosen, attacker, attacked_unit, own_base, enemy_base,
         same_location_slots)
QM_WORDS(Condition, killed_unit, survived_turns, min_kills, hp_at_most, in_edge_slot, first_hit_this_turn,
         family_allies, faction_allies, flanked_by_allies, at_night, mana_left)
QM_WORDS(UseMode, none, always, consumed, once, activate_once_then_disabled)
QM_WORDS(ModuleScope, none, temporary, permanent, both, unit, all_own)
QM_WORDS(LaneMove, none, left, center, right, next)
QM_WORDS(Stat, none, attack, health)
QM_OPEN_WORDS(Counter, none, charge, evolution)

// The board: what a location does to the match.
QM_OPEN_WORDS(LaneEffect, none, bastion, regen, breach, energy, deploy, unstable, foundry, parade_ground, dark_forest,
              crypt)

// How long an effect lasts. Records write "this_turn" on abilities and "turn" on parts; both are `turn` here.
enum class Duration : uint8_t { none, turn, permanent };

// Essence: the four colors come first, so that they serve as indices.
enum class EssenceKind : uint8_t { green, red, yellow, blue, any, none };
template <>
struct Vocabulary<EssenceKind> {
  static constexpr bool OPEN = false;
  static constexpr std::array<std::string_view, 6> TEXTS = {"green", "red", "yellow", "blue", "any", ""};
};
inline constexpr std::array<EssenceKind, 4> ESSENCE_COLORS = {EssenceKind::green, EssenceKind::red, EssenceKind::yellow,
                                                              EssenceKind::blue};
constexpr bool is_color(EssenceKind kind) { return kind <= EssenceKind::blue; }
using Essence = std::array<int, 4>;  // points by color

// A set of the four colors; `list` is in their order.
class ColorSet {
 public:
  constexpr ColorSet() = default;
  constexpr explicit ColorSet(uint8_t bits) : _bits(bits) {}
  static constexpr ColorSet all() { return ColorSet(15); }
  constexpr bool has(EssenceKind color) const { return is_color(color) && (_bits >> static_cast<int>(color) & 1); }
  constexpr void add(EssenceKind color) {
    if (is_color(color)) _bits |= static_cast<uint8_t>(1 << static_cast<int>(color));
  }
  constexpr bool empty() const { return _bits == 0; }
  constexpr int count() const { return (_bits & 1) + (_bits >> 1 & 1) + (_bits >> 2 & 1) + (_bits >> 3 & 1); }
  constexpr ColorSet operator|(ColorSet other) const { return ColorSet(_bits | other._bits); }
  constexpr ColorSet operator&(ColorSet other) const { return ColorSet(_bits & other._bits); }
  constexpr ColorSet& operator|=(ColorSet other) { return *this = *this | other; }
  constexpr bool operator==(const ColorSet&) const = default;
  constexpr uint8_t bits() const { return _bits; }
  std::vector<EssenceKind> list() const {
    std::vector<EssenceKind> colors;
    for (EssenceKind color : ESSENCE_COLORS)
      if (has(color)) colors.push_back(color);
    return colors;
  }

 private:
  uint8_t _bits = 0;
};

// Word and text
namespace vocab_detail {
// The texts that open vocabularies have added at run time, one table per vocabulary.
struct Extras;
uint16_t extra_word(Extras*& table, size_t known, std::string_view text);
std::string_view extra_text(const Extras* table, size_t known, uint16_t value);
template <class Word>
inline Extras* extras = nullptr;
}  // namespace vocab_detail

// The word of the list that `text` names, else `fallback`.
template <class Word>
constexpr Word known_word(std::string_view text, Word fallback) {
  const auto& texts = Vocabulary<Word>::TEXTS;
  for (size_t i = 0; i < texts.size(); ++i)
    if (texts[i] == text) return static_cast<Word>(i);
  return fallback;
}

// The same, but an open vocabulary adds a text that it does not know.
//   word_of("on_cast", Trigger::none)
template <class Word>
Word word_of(std::string_view text, Word fallback) {
  if constexpr (Vocabulary<Word>::OPEN) {
    constexpr Word UNKNOWN = static_cast<Word>(Vocabulary<Word>::TEXTS.size());
    const Word known = known_word(text, UNKNOWN);
    if (known != UNKNOWN) return known;
    return static_cast<Word>(
        vocab_detail::extra_word(vocab_detail::extras<Word>, Vocabulary<Word>::TEXTS.size(), text));
  } else {
    return known_word(text, fallback);
  }
}

template <class Word>
std::string_view text_of(Word word) {
  using Words = Vocabulary<Word>;
  const size_t value = static_cast<size_t>(word);
  if (value < Words::TEXTS.size()) return Words::TEXTS[value];
  if constexpr (Words::OPEN)
    return vocab_detail::extra_text(vocab_detail::extras<Word>, Words::TEXTS.size(), static_cast<uint16_t>(word));
  else
    return {};
}

// Whether a constexpr list or a vector of words holds one.
template <class List, class Word>
constexpr bool contains(const List& list, const Word& word) {
  for (const auto& entry : list)
    if (entry == word) return true;
  return false;
}

}  // namespace qm
