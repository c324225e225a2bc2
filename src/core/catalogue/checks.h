// The checks of card data, for its authors: plain English problems, in a fixed order, each opening with the place it
// concerns. This header is for the files that hold the checks; everybody else asks CardDB.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/json.h"
#include "base/text.h"
#include "core/catalogue/limits.h"
#include "core/catalogue/rule_tables.h"

namespace qm::checks {

using Problems = std::vector<std::string>;

// Reporting
template <class... Args>
void tell(Problems& problems, std::string_view text, const Args&... args) {
  problems.push_back(fill(text, {Arg(args)...}));
}
inline void add(Problems& problems, Problems more) {
  problems.insert(problems.end(), std::make_move_iterator(more.begin()), std::make_move_iterator(more.end()));
}
std::string in_brackets(const std::vector<std::string_view>& texts);  // ["green", "red"]
template <class List>
std::vector<std::string_view> texts_of(const List& words) {
  std::vector<std::string_view> texts;
  for (const auto& word : words) texts.push_back(text_of(word));
  return texts;
}
template <class List>
std::string listed(const List& words) {
  return in_brackets(texts_of(words));
}
template <class List>
std::string joined(const List& words) {
  std::string text;
  for (const auto& word : words) text.append(text.empty() ? "" : ", ").append(text_of(word));
  return text;
}

// Reading a record as an author wrote it
std::string as_text(const Json& value);  // a text as it is, anything else as JSON
std::string as_text(const Json& record, std::string_view key, std::string_view fallback = "");
inline bool has(const Json& record, std::string_view key) { return find(record, key) != nullptr; }
bool in_range(const Json& value, int low, int high);  // a whole number between both, 3.0 too
bool in_range(const Json& record, std::string_view key, int low, int high);
bool is_filled_list(const Json* value);
bool is_filled_record(const Json* value);
bool is_blank(const Json* value);  // missing, no text, or nothing but blanks
// The field's word; `none` when it is missing or unknown.
template <class Word>
Word word(const Json& record, std::string_view key, Word fallback = Word::none) {
  const Json* value = find(record, key);
  return value && value->is_string() ? known_word(value->get_ref<const std::string&>(), fallback) : fallback;
}

// Kinds of ability records
inline Effect effect_of(const Json& ability) { return word<Effect>(ability, "effect"); }
inline Trigger trigger_of(const Json& ability) { return word<Trigger>(ability, "trigger"); }
inline bool is_charge(const Json& ability) { return contains(CHARGE_EFFECTS, effect_of(ability)); }
inline bool is_composed(const Json& ability) { return effect_of(ability) == Effect::composed; }
inline bool is_essence(const Json& ability) { return effect_of(ability) == Effect::gain_essence; }
bool is_standing(Trigger trigger, const Json& part);
inline bool names_essence(const Json& record, std::string_view key) {  // a color or "any"
  return word<EssenceKind>(record, key) != EssenceKind::none;
}
inline constexpr std::array COUNTERS = {Counter::charge, Counter::evolution};
inline constexpr std::array MOVE_LANES = {LaneMove::left, LaneMove::center, LaneMove::right, LaneMove::next};
inline constexpr std::array REMOVE_SCOPES = {ModuleScope::temporary, ModuleScope::permanent, ModuleScope::both};
inline constexpr std::array REACTIVATE_SCOPES = {ModuleScope::unit, ModuleScope::all_own};
inline constexpr std::array DISCHARGE_DURATIONS = {std::string_view("turn"), std::string_view("permanent")};

// Cards and abilities
Problems schema_problems(const Json& card, const std::string& label, bool is_token);
Problems ability_schema_problems(const std::string& label, int index, const Json& ability);
Problems card_problems(const Json& card);

// Parts. Where a part stands decides what it may do.
struct Place {
  enum class Kind { ability, discharge, route };
  Kind kind = Kind::ability;
  Trigger trigger = Trigger::none;
  bool spell = false;  // held by a spell or a reprisal: nothing on the board holds it
  SpellTarget spell_target = SpellTarget::unit;
};
Problems part_problems(const std::string& where, const Json& part, const Place& place);
std::string part_meaning(const Json& part, const Place& place);  // why it would mean nothing there; else empty

// Charges, limits, prices and composed abilities
Problems limit_problems(const std::string& where, const Json& limit);
Problems charge_problems(const std::string& where, const Json& ability);
Problems price_problems(const std::string& label, const Json& ability);
Problems composed_problems(const std::string& where, const Json& ability);
Problems composed_card_problems(const Json& card);
Problems counter_problems(const Json& card, const std::string& label);

// Essence and evolutions
Words<Trigger> upgrade_triggers(const Json& ability);    // of an ability that another one grants
Words<Trigger> evolution_triggers(const Json& ability);  // of one that an evolution gives its own unit
Problems essence_cost_problems(const std::string& where, const Json* price, std::string_view field = "essence_cost");
Problems essence_problems(const std::string& where, const Json& ability);
Problems essence_card_problems(const Json& card, const std::string& label);
Problems evolution_problems(const Json& card, const std::string& label);

// Modes, conditions, spells and modules
Problems equipment_problems(const Json& entries);
Problems mode_problems(const std::string& label, const Json& ability);
Problems condition_problems(const std::string& label, const Json& ability);
Problems spell_problems(const Json& card);
Problems module_rule_problems(const Json& card);

}  // namespace qm::checks
