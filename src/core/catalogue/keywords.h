// The keywords, one row each. The rest of a keyword is its rule (core/battle), its look (data/keyword_looks.json) and
// two texts in each language: the name "effect.ID" and the help, whose key is in the row. `keywords_test` reports what
// a new keyword still lacks. Keep the order of the rows: keywords are shown in it.
#pragma once

#include <cstdint>
#include <iterator>
#include <string_view>

namespace qm {

struct KeywordTraits {
  bool is_state = false;     // a flag of the unit, used up when it acts; no ability grants it
  bool needs_blows = false;  // of no use to a structure, which does not strike
  bool seen_in_blows = false;
  bool silenced = false;  // silence switches it off
  bool shatters = false;  // its look shatters on the board when it ends

  // Value to computer opponents, in points of attack. The stronger ones use `worth`; the weaker ones use `on_unit` for
  // a unit to play and `on_module` for a module that gives the keyword.
  double worth = 0, on_unit = 0, on_module = 0;
};

// clang-format off
#define QM_KEYWORDS(ROW)                                                                                               \
  ROW(quick_attack, "effect.acts_quick_window_before_normal",                                                          \
      {.needs_blows = true, .seen_in_blows = true, .worth = 0.6, .on_unit = 0.5})                                      \
  ROW(taunt, "effect.enemy_spells_must_target_unit",                                                                   \
      {.worth = 0.4})                                                                                                  \
  ROW(double_attack, "effect.strikes_twice_each_attack",                                                               \
      {.needs_blows = true, .seen_in_blows = true, .worth = 0.6})                                                      \
  ROW(piercing, "effect.attacks_ignore_shields_armor",                                                                 \
      {.needs_blows = true, .seen_in_blows = true, .worth = 0.6})                                                      \
  ROW(barrier, "effect.cancels_next_hit_completely_then",                                                              \
      {.is_state = true, .shatters = true, .worth = 0.9, .on_unit = 0.6, .on_module = 1})                              \
  ROW(lifesteal, "effect.damage_unit_deals_units_heals",                                                               \
      {.needs_blows = true, .silenced = true, .worth = 0.6, .on_unit = 0.6, .on_module = 0.6})                         \
  ROW(overwhelm, "effect.damage_left_after_killing_facing",                                                            \
      {.needs_blows = true, .silenced = true, .worth = 0.6, .on_unit = 0.6, .on_module = 0.6})                         \
  ROW(stealth, "effect.enemy_spells_cannot_target_until",                                                              \
      {.is_state = true, .worth = 0.4, .on_module = 0.3})                                                              \
  ROW(reborn, "effect.first_time_dies_returns_with",                                                                   \
      {.is_state = true, .shatters = true, .worth = 0.9, .on_unit = 0.6, .on_module = 0.9})
// clang-format on

#define QM_KEYWORD(id, help, ...) id,
enum class Keyword : uint16_t { none, QM_KEYWORDS(QM_KEYWORD) };
#undef QM_KEYWORD

struct KeywordRow {
  Keyword keyword;
  std::string_view id, name_key, help_key;
  KeywordTraits traits;
};
#define QM_KEYWORD(id, help, ...) {Keyword::id, #id, "effect." #id, help, KeywordTraits __VA_ARGS__},
inline constexpr KeywordRow KEYWORD_TABLE[] = {QM_KEYWORDS(QM_KEYWORD)};
#undef QM_KEYWORD

constexpr KeywordTraits traits_of(Keyword keyword) {
  const size_t place = static_cast<size_t>(keyword) - 1;  // none has no row, and wraps around
  return place < std::size(KEYWORD_TABLE) ? KEYWORD_TABLE[place].traits : KeywordTraits();
}

}  // namespace qm
