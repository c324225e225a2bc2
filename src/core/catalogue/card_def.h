// The definition of a card, typed for the rules. One CardDef serves playable cards, tokens, equipment modules,
// reprisals and characters. Definitions are made from their record once, never change and live as long as the program;
// records of equal content share one definition, so "the same card" is a comparison of two pointers.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/json_fwd.h"
#include "core/catalogue/vocab.h"

namespace qm {

struct Ability;
struct CardDef;
using AbilityRef = const Ability*;  // equal records give equal pointers here too
using CardRef = const CardDef*;     // never null for "unknown card": see no_card()
using AbilityId = uint32_t;         // stands for the ability's key, the MD5 text that is stored and sent
using NameId = uint32_t;            // stands for a card's name

// What something costs in essence.
struct HybridPrice {  // points that either of two colors pays
  EssenceKind first, second;
  int points;
};
struct Price {
  Essence fixed{};                   // points of one color each
  std::vector<HybridPrice> hybrids;  // at most one in sound data
  int any = 0;
  bool present = false;  // the record had a price; without one every other field is 0
  int total() const;
};

// The two colors of a price key such as "green_or_blue"; nothing for any other key.
std::optional<std::pair<EssenceKind, EssenceKind>> hybrid_colors(std::string_view key);

// How often an ability may act.
struct Limit {
  enum class Mode : uint8_t { unlimited, once, times };
  Mode mode = Mode::unlimited;
  int count = 1;          // uses allowed; 1 for `once`
  bool per_turn = false;  // counted anew every turn
  bool operator==(const Limit&) const = default;
};
inline constexpr Limit DEFAULT_ESSENCE_LIMIT = {Limit::Mode::once, 1, true};

struct ConditionValue {
  Condition condition;
  int value;  // 1 for conditions that only hold or do not
};

// An ability, or one part of a composed ability, a discharge or an evolution: both kinds of record share their fields.
struct Ability {
  AbilityId id = 0;
  Trigger trigger = Trigger::none;
  Effect effect = Effect::none;
  Aim target = Aim::self;  // of a part; the default of its effect when the record names none
  int amount = 0;
  int cap = -1;                           // -1: none
  int threshold = 0;                      // of "on_counter_threshold"
  UseMode mode = UseMode::always;         // with the default of the effect filled in
  ModuleScope scope = ModuleScope::none;  // "unit" when reactivate_module names none
  Duration duration = Duration::none;     // none: not given; the default depends on where the ability stands
  Stat stat = Stat::none;
  LaneMove lane = LaneMove::none;
  Keyword keyword = Keyword::none;
  Counter counter = Counter::none;
  EssenceKind essence = EssenceKind::none, from = EssenceKind::none, to = EssenceKind::none;
  bool has_limit = false;
  Limit limit;
  Price price;
  std::vector<ConditionValue> condition;  // all must hold
  std::vector<AbilityRef> effects;        // the parts
  AbilityRef granted = nullptr;           // "ability" of grant_ability
  CardRef token = nullptr;                // of a summon
  std::string card;                       // the name that mutate and give_card name
  CardRef given = nullptr;                // the card of a give_card part, once a loadout has been resolved
  const Json* raw = nullptr;              // the record

  bool is_charge() const { return effect == Effect::gain_counter || effect == Effect::discharge; }
  bool is_composed() const { return effect == Effect::composed; }
  bool is_essence() const { return effect == Effect::gain_essence; }
  Limit essence_limit() const { return has_limit ? limit : DEFAULT_ESSENCE_LIMIT; }
};

// An evolution that can be bought for a unit. What it gives the unit for good is worked out when the card is made; the
// rest of its effects run once.
struct Route {
  std::string id, name;
  Price cost;
  std::vector<AbilityRef> effects;  // as written
  int attack = 0, health = 0, shield = 0;
  std::vector<Keyword> keywords;
  std::vector<AbilityRef> abilities;
  std::vector<AbilityRef> once;  // parts to run when the evolution happens
  ColorSet shown_colors;         // what buying it reveals
  const Json* raw = nullptr;
};

struct CardDef {
  // Identity
  std::string name;
  NameId name_id = 0;
  std::string id;  // characters and reprisals only
  CardType type = CardType::none;
  Faction faction = Faction::none;
  Family family = Family::none;
  std::string set;  // "core" when the record names none

  // Numbers
  int cost = 0, attack = 0, health = 0;
  int siege = 0;        // added to hits on the enemy base
  int contract = 0;     // turns of service; 0: no contract
  int deploy_cost = 0;  // of an equipment module

  // Kinds
  bool equipment = false;  // a module that a deck assigns to a unit
  bool structure = false;
  bool temporary = false;  // a tactical module that lasts for one turn
  SpellTarget target = SpellTarget::unit;

  // Rules
  std::vector<Keyword> keywords;
  std::vector<Keyword> incompatible_keywords;  // of an equipment module
  std::vector<AbilityRef> abilities;
  std::vector<std::pair<Counter, int>> counters;  // value at which "on_counter_full" fires, in the order of the record
  Price essence_cost;
  std::vector<Route> evolutions;

  // Derived facts that the rules need all the time
  uint32_t triggers = 0;      // one bit for each trigger that an ability has
  uint32_t keyword_bits = 0;  // one bit for each known keyword
  int edge_attack = 0;        // plain attack bonuses on edge slots
  bool has_passive = false;   // a passive ability, or a composed one on edge slots
  bool has_charges = false, has_essence = false, has_composed = false;
  bool reads_moon = false;  // its rules mention the night
  bool hires = false;
  bool replaces_module = false;  // a tactical module that takes the place of another
  bool only_revives = true;      // every part of every composed ability revives
  bool draws_now = false;        // a pure draw spell: it draws when it is programmed
  bool aims_at_base = false;     // a spell that may be aimed at a base
  ColorSet essence_colors;       // colors used anywhere on the card
  bool essence_any = false;      // "any" is used somewhere: every color of the released sets counts
  ColorSet shown_colors;         // colors that playing it reveals

  const Json* raw = nullptr;  // the record as it is stored and sent, with keys the rules do not know

  bool empty() const { return name.empty(); }
  bool is_unit() const { return type == CardType::unit; }
  bool is_spell() const { return type == CardType::spell; }
  bool is_module() const { return type == CardType::tactical_module; }
  bool is_titan() const { return family == Family::titan; }
  bool has_trigger(Trigger trigger) const { return triggers >> static_cast<int>(trigger) & 1; }
  bool has_keyword(Keyword keyword) const {
    const unsigned value = static_cast<unsigned>(keyword);
    return value < 32 ? keyword_bits >> value & 1 : contains(keywords, keyword);
  }
  const Route* route(std::string_view route_id) const;  // null when no route has the id
};

// Making definitions. Any record is accepted, also one from a peer; fields of a wrong type count as not given.
CardRef intern_card(const Json& record);
CardRef no_card();  // the empty definition that stands for an unknown card
CardRef card_with(CardRef card, std::string_view key, const Json& value);  // the same card with one field changed
AbilityRef intern_ability(const Json& record);

// Ids and the texts they stand for
AbilityId ability_id(std::string_view key);
const std::string& ability_key(AbilityId id);
std::string ability_key(const Json& record);  // MD5 of the canonical text
NameId name_id(std::string_view name);
const std::string& name_of(NameId id);

}  // namespace qm
