// One unit on a seat's field: its card together with everything that the match has done to it. The rules act on units
// through BattleState; this class covers what concerns the unit alone, and counts the uses and charges of its
// abilities.
#pragma once

#include <string>
#include <vector>

#include "base/counted.h"
#include "base/small_vec.h"
#include "core/battle/board_layout.h"
#include "core/catalogue/card_def.h"
#include "core/catalogue/rule_tables.h"

namespace qm {

class BattleUnit;
// Units are shared: fields, queues and combat hold the same object and ask "is this still the same unit, alive, in its
// slot, in the same generation (`charge_life`)?". An empty slot holds null.
using Unit = Shared<BattleUnit>;
using Units = SmallVec<Unit, 24>;
using Field = SmallVec<Unit, MAX_SLOTS>;  // one entry a slot
using Abilities = SmallVec<AbilityRef, 8>;
using LaneEffects = SmallVec<LaneEffect, MAX_LOCATIONS>;  // one a location

// Where an ability of a unit comes from.
QM_WORDS(Holder, none, card, equipment, module, upgrade, evolution)

// The key under which uses are counted: an ability's id; for essence abilities also their place on the unit.
struct UseKey {
  AbilityId ability = 0;
  Holder holder = Holder::none;
  uint16_t index = 0;
  bool operator==(const UseKey&) const = default;
  std::string text() const;  // "<md5>" or "card:0:<md5>", as it is stored and sent
  static UseKey from_text(std::string_view text);
};

// A few keywords, each once, in the order in which they were gained.
class KeywordList : public SmallVec<Keyword, 4> {
 public:
  using SmallVec::SmallVec;
  void add(Keyword keyword) {
    if (!has(keyword)) push_back(keyword);
  }
};

enum class ModuleState : uint8_t { active, spent, disabled };

// What a module added when it was put on: the change of each number, and the states it switched on. Also used for the
// values before it was put on.
struct Bonus {
  int attack = 0, health = 0, shield = 0, temp_attack = 0;
  bool barrier = false, stealth = false, reborn = false;
  bool operator==(const Bonus&) const = default;
};

// The match as conditions see it. Without `allies`, conditions about allies do not hold.
struct Surroundings {
  const Field* allies = nullptr;  // the owner's field
  const LaneEffects* lane_effects = nullptr;
  bool night = false;
  int mana = 0;
};

struct EssenceSource {
  UseKey key;
  AbilityRef ability;
  Holder origin;
};
struct DischargeEntry {
  AbilityRef ability;
  int threshold;
};
using Discharges = SmallVec<DischargeEntry, 6>;
using Thresholds = SmallVec<int, 6>;

// One counter as the screens show it.
struct ChargeBar {
  struct Discharge {
    int threshold;
    AbilityRef ability;  // its parts and its limit
    int remaining;       // uses left; -1: any number
    bool active;
  };
  struct Source {
    AbilityRef ability;  // trigger, amount, limit, condition
    int remaining;
  };
  Counter counter = Counter::none;
  int value = 0;
  std::vector<int> thresholds;
  int next = 0, top = 0;  // the next and the highest threshold that can still fire; 0: none
  bool inert = false, silenced = false;
  std::vector<Discharge> discharges;
  std::vector<Source> sources;
};

class BattleUnit : public Counted {
 public:
  static constexpr int MAX_ALTERED_BY = 6;

  explicit BattleUnit(CardRef card, int owner = 0, int slot = 0, LayoutRef layout = BoardLayout::classic());
  static Unit make(CardRef card, int owner, int slot, LayoutRef layout) {
    return Unit(new BattleUnit(card, owner, slot, layout));
  }

  // Identity and place
  bool is_titan() const { return def->is_titan(); }
  bool is_structure() const { return def->structure; }
  int siege() const { return def->siege; }
  std::string name_text() const;                   // in the active language
  int lane() const { return layout->lane(slot); }  // -1 outside the board, like col
  int col() const { return layout->column(slot); }
  bool is_edge() const { return layout->edge(slot); }
  bool def_has_passive() const { return def->has_passive; }

  // Numbers
  int atk() const;  // what it strikes with
  int edge_bonus() const { return silence > 0 || !is_edge() ? 0 : def->edge_attack; }
  int take(int amount, bool piercing = false);  // damage after every reduction; gives what got past the shield
  void heal(int amount);
  void mutate(CardRef card);
  void mark_altered(CardRef spell);

  // Keywords. A silenced unit keeps its keywords; `active_keyword` is for those that silence switches off.
  bool has_keyword(Keyword keyword) const;
  bool active_keyword(Keyword keyword) const { return silence == 0 && has_keyword(keyword); }
  KeywordList keyword_list() const;
  void gain_keyword_states(CardRef source);  // switches on what the source's keywords carry
  void gain_keyword_state(Keyword keyword);  // nothing for any other keyword
  bool* keyword_state(Keyword keyword);      // the flag of barrier, stealth or reborn; null for any other keyword

  // Modules. `Holder::equipment` is the one its deck assigns to it, `Holder::module` the tactical one.
  CardRef module_of(Holder kind) const { return kind == Holder::equipment ? equipment : module; }
  bool module_active(Holder kind) const {
    return kind == Holder::equipment ? equipment && equipment_state == ModuleState::active
                                     : module && module_state == ModuleState::active;
  }
  bool module_has_state(Holder kind) const {
    return (kind == Holder::equipment ? equipment_state : module_state) != ModuleState::active;
  }
  Bonus bonus_snapshot() const;
  Bonus bonus_since(const Bonus& before) const;
  CardRef take_equipment();  // removes it and what it had added
  CardRef take_module();
  bool reactivate_modules();  // whether one was spent or disabled

  // Conditions
  static bool condition_met_for(const BattleUnit& unit, const std::vector<ConditionValue>& condition,
                                const Surroundings& around = {});
  static int neighbour_count(const BattleUnit& unit, const Field& allies);
  static int kin_count(const BattleUnit& unit, const Field& allies, Condition axis);  // family_allies or faction_allies

  // Evolution
  const std::vector<AbilityRef>& apply_evolution(const Route& route);  // gives the effects to run once, now
  void drop_evolution();
  Abilities evolution_abilities() const;  // without those that the unit already has

  // Uses of limited abilities
  int uses_left(const UseKey& key, const Limit& limit) const;  // -1: any number
  void spend_use(const UseKey& key, const Limit& limit);
  void reset_turn_uses() { ability_uses_turn.clear(); }
  static UseKey use_key(AbilityRef ability) { return {ability->id}; }
  static UseKey essence_key(Holder holder, int index, AbilityRef ability) {
    return {ability->id, holder, static_cast<uint16_t>(index)};
  }

  // Essence sources. Silence is not tested here.
  bool may_generate() const;
  SmallVec<EssenceSource, 4> essence_sources(Trigger trigger, Holder only = Holder::none, int mana = 0) const;

  // Charges
  bool may_charge() const;
  Abilities charge_abilities() const;
  int counter_value(Counter counter) const { return counters.get(counter); }
  static int threshold_of(CardRef card, AbilityRef discharge);  // the value at which it fires on a unit of the card
  int threshold_of(AbilityRef discharge) const { return threshold_of(def, discharge); }
  Discharges discharges_of(Counter counter) const;      // by threshold
  Thresholds active_thresholds(Counter counter) const;  // those with a discharge that has uses left
  int pending_threshold(Counter counter) const;         // the lowest one that is due, or 0
  bool is_handled(Counter counter, AbilityRef discharge) const;
  void mark_handled(Counter counter, int threshold);  // every discharge up to the threshold
  void reset_bar(Counter counter);
  void drop_charges();  // when it comes back from death: a new generation begins
  std::vector<ChargeBar> charge_bars() const;

  // Copies
  Unit display_copy() const;                    // for snapshots, which the screens show
  Unit duplicate_for_sim() const;               // for a simulation: everything but who killed it
  void copy_for_sim(const BattleUnit& source);  // the same into this unit
  std::string display_signature() const;        // changes whenever anything that a slot shows changes

  // Allocation reuses the storage of deleted units.
  static void* operator new(size_t size);
  static void operator delete(void* storage);

  // The card and its place
  CardRef def;
  LayoutRef layout;
  int owner = 0, slot = 0;

  // Numbers that last
  int attack = 0;  // before bonuses of the turn, auras and the edge bonus; may fall below 0
  int max_hp = 0, hp = 0, shield = 0;
  int contract = 0;  // turns of service left; 0: no contract

  // Statuses: ticks or turns still to come
  int poison = 0, burn = 0, stun = 0, silence = 0, vulnerable = 0, immobile = 0, frostbite = 0, terror = 0;
  bool frost_fresh = false;  // the frostbite came from this turn's combat: the end of turn leaves it alone once
  bool prey = false;         // one unit a seat
  bool barrier = false, stealth = false, reborn = false;

  // Until the end of the turn
  int temp_attack = 0, temp_health = 0;
  KeywordList temp_keywords;
  KeywordList temp_states;  // keyword states switched on for this turn
  int attacks_left = 0;     // in the alternating mode
  bool armor_used = false;
  int kills_turn = 0;
  int blows_turn = 0, hurts_turn = 0;  // hits taken; times that damage has charged it
  bool first_hit = false;              // set only while conditions of abilities that answer a hit are read

  // From standing effects of units on the board
  int aura = 0, aura_armor = 0;
  int aura_health = 0;
  int aura_wanted = 0;    // the next aura_health, summed up during a refresh
  int aura_withheld = 0;  // health that ending auras could not take; the next aura gives so much less
  KeywordList aura_keywords;

  // Modules; null when there is none
  CardRef module = nullptr, equipment = nullptr;
  ModuleState module_state = ModuleState::active, equipment_state = ModuleState::active;
  Bonus module_bonus, equipment_bonus;

  // Gained in the match
  KeywordList granted_keywords;
  SmallVec<AbilityRef, 2> upgrades;
  const Route* evolution = nullptr;          // the one it has taken
  SmallVec<NameId, 2> altered_by;            // spells, at most MAX_ALTERED_BY
  int ritual_gained = 0, plated_gained = 0;  // measured against the cap of those effects
  int kills = 0, turns_survived = 0;

  // Uses and charges of its abilities
  SmallMap<Counter, int, 2> counters;
  SmallVec<std::pair<Counter, AbilityId>, 2> charge_handled;  // discharges done in the counter's current fill
  SmallMap<UseKey, int, 2> ability_uses, ability_uses_turn;
  int charge_life = 0;   // the generation: one more each time it comes back from death
  struct StatusSource {  // a status comes from one source only once in each life of the owner
    NameId source;
    uint16_t life;
    Effect status;
    bool operator==(const StatusSource&) const = default;
  };
  SmallVec<StatusSource, 2> status_sources;

  // Death
  bool dead = false;  // it stays in its slot until deaths are resolved
  bool is_token = false;
  Unit killed_by;  // until the kill is credited
};

}  // namespace qm
