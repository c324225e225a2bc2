/*
 * Decides whether a card passes the player's choices, and works out which mechanics and keywords a
 * card has. Mechanics come from the card's raw JSON: collect() gathers effect and trigger names,
 * and mechanics_of() turns them into mechanic ids through the tables below. matches() tries the
 * plain comparisons first and builds these sets only when a keyword or mechanic is chosen. Rarity,
 * ownership and mastery are asked of the shared facts functions by item id.
 */
#include "core/catalogue/card_filters.h"

#include <algorithm>
#include <array>

#include "base/json.h"
#include "core/catalogue/card_sets.h"

namespace qm {

// One set of functions for all filters; clear() resets the choices but leaves these in place.
ItemFacts CardFilters::facts;

namespace {

// A card has the mechanic when its abilities or evolutions contain one of the effects.
struct Mechanic {
  std::string_view id;
  std::vector<std::string_view> effects;
};
// The row order is the order in which all_mechanics() offers the ids. Keep the array size equal to
// the number of rows: a larger one would add rows with an empty id.
const std::array<Mechanic, 22> EFFECT_MECHANICS = {{
    {"charge", {"gain_counter"}},
    {"discharge", {"discharge"}},
    {"essence_gain", {"gain_essence"}},
    {"essence_convert", {"convert_essence"}},
    {"essence_steal", {"steal_essence"}},
    {"shield", {"shield", "shield_lane", "plated"}},
    {"heal", {"heal", "heal_lane", "heal_base", "regenerate", "regeneration"}},
    {"damage",
     {"damage", "damage_lane", "damage_all", "damage_opposing", "damage_opposing_lane", "damage_enemy_base",
      "extra_base_damage", "return_damage"}},
    {"draw", {"draw_cards", "draw_on_base_hit"}},
    {"buff", {"buff_attack", "buff_health", "buff_all_own", "banner", "ritual"}},
    {"debuff", {"debuff_attack", "debuff_health", "frostbite"}},
    {"poison", {"poison", "proliferate"}},
    {"burn", {"burn"}},
    {"stun", {"stun"}},
    {"immobilize", {"immobilize"}},
    {"silence", {"silence"}},
    {"vulnerable", {"vulnerable"}},
    {"cleanse", {"cleanse"}},
    {"destroy", {"destroy", "remove_module"}},
    {"summon", {"summon", "revive"}},
    {"move", {"move_lane", "push", "return_to_hand", "return_opposing", "swap_stats", "swap_stats_opposing"}},
    {"protection", {"reduce_damage", "reactive_armor"}},
}};
constexpr std::array<std::string_view, 3> TRIGGER_MECHANICS = {"on_deploy", "on_death", "on_attack"};

struct Found {
  CardFilters::Ids effects, triggers;
};

// Goes through nested arrays and objects, so an effect inside another effect's data counts too. A
// string under "effect" or "trigger" is taken; anything else under those keys is searched like
// other members.
void collect(const Json& value, Found& found) {
  if (value.is_array())
    for (const Json& entry : value) collect(entry, found);
  if (!value.is_object()) return;
  for (const auto& [key, member] : value.items()) {
    if (key == "effect" && member.is_string())
      found.effects.insert(member.get<std::string>());
    else if (key == "trigger" && member.is_string())
      found.triggers.insert(member.get<std::string>());
    else
      collect(member, found);
  }
}

bool has_any(const CardFilters::Ids& ids, const std::vector<std::string_view>& wanted) {
  return std::any_of(wanted.begin(), wanted.end(), [&](std::string_view id) { return ids.count(std::string(id)) > 0; });
}
// std::includes needs both ranges sorted, which std::set ensures. An empty choice is met by every
// card.
bool has_all(const CardFilters::Ids& ids, const CardFilters::Ids& wanted) {
  return std::includes(ids.begin(), ids.end(), wanted.begin(), wanted.end());
}
// Json::empty() is false for a string, even for "", so text is tested by its own length. A number
// counts as filled, 0 included.
bool is_filled(const Json& record, std::string_view key) {
  const Json* value = find(record, key);
  return value && !(value->is_string() ? value->get_ref<const std::string&>().empty() : value->empty());
}
// An attack of 9 falls into bucket 6, the top one. Once a bucket is chosen, cards that are not
// units fail.
bool in_bucket(CardRef card, int stat, int bucket) {
  return bucket < 0 || (card->is_unit() && std::min(stat, CardFilters::STAT_MAX) == bucket);
}

}  // namespace

// Each chosen id counts by itself: an attack bucket and two families make 3.
int CardFilters::active_count() const {
  return (attack >= 0) + (health >= 0) + (ownership != Ownership::all) + (mastery_min > 0) +
         static_cast<int>(families.size() + rarities.size() + keywords.size() + mechanics.size());
}

// Every choice made has to hold, and an unreleased card fails even when nothing is chosen.
bool CardFilters::matches(CardRef card, const std::string& item_id) const {
  if (!CardSets::card_released(card)) return false;
  if (!in_bucket(card, card->attack, attack) || !in_bucket(card, card->health, health)) return false;
  if (!families.empty() && !families.count(std::string(text_of(card->family)))) return false;
  if (!rarities.empty() && !rarities.count(facts.rarity(item_id))) return false;
  // Turns away a card in the opposite state: with locked chosen, an owned card gives true !=
  // false. Without an item id the ownership choice is not applied.
  if (ownership != Ownership::all && !item_id.empty() && facts.owned(item_id) != (ownership == Ownership::owned))
    return false;
  if (mastery_min > 0 && facts.mastery(item_id) < mastery_min) return false;
  return (keywords.empty() || has_all(keywords_of(card), keywords)) &&
         (mechanics.empty() || has_all(mechanics_of(card), mechanics));
}

std::vector<std::string> CardFilters::all_mechanics() {
  std::vector<std::string> ids;
  const auto offer = [&](std::string_view id) {
    if (CardSets::shows(id)) ids.emplace_back(id);
  };
  for (const Mechanic& mechanic : EFFECT_MECHANICS) offer(mechanic.id);
  for (std::string_view id : {"essence_cost", "evolution", "module"}) offer(id);
  for (std::string_view id : TRIGGER_MECHANICS) offer(id);
  return ids;
}

// Adds to the mechanics found through effects and triggers those that show only in the card's own
// fields. The result is a set, so a mechanic found both ways is there once.
CardFilters::Ids CardFilters::mechanics_of(CardRef card) {
  const Json& record = *card->raw;
  Found found;
  collect(get_list(record, "abilities"), found);
  collect(get_list(record, "evolutions"), found);
  Ids ids;
  for (const Mechanic& mechanic : EFFECT_MECHANICS)
    if (has_any(found.effects, mechanic.effects)) ids.emplace(mechanic.id);
  for (std::string_view trigger : TRIGGER_MECHANICS)
    if (found.triggers.count(std::string(trigger))) ids.emplace(trigger);
  if (is_filled(record, "counters")) ids.insert("charge");
  // These triggers are not offered as mechanics of their own; they count as "discharge".
  if (has_any(found.triggers, {"on_counter_full", "on_counter_threshold"})) ids.insert("discharge");
  if (is_filled(record, "essence_cost")) ids.insert("essence_cost");
  if (is_filled(record, "evolutions")) ids.insert("evolution");
  if (is_filled(record, "integrated_module") || found.effects.count("reactivate_module")) ids.insert("module");
  return ids;
}

CardFilters::Ids CardFilters::keywords_of(CardRef card) {
  Ids ids;
  for (Keyword keyword : card->keywords) ids.emplace(text_of(keyword));
  // Siege is a number on the card, so it is added here for the keyword filter to find.
  if (card->siege > 0) ids.insert("siege");
  return ids;
}

}  // namespace qm
