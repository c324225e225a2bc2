// Small records of the rules engine: results of its queries, and what the steps of a turn pass on to each other.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/battle/battle_unit.h"
#include "core/battle/order.h"
#include "core/battle/player_state.h"
#include "core/catalogue/objectives.h"

namespace qm {

// ----- Results of queries by screens, sessions and opponents

struct EssencePool {
  Essence real{};    // held
  Essence credit{};  // promised by programmed orders and not spent yet
  Essence total{};
};
struct OpenCredit {
  int order_id, order_index, credit;  // the promising order and the entry among its credits
  CardRef card;
  EssenceKind color;
  int amount, left;  // promised; not used yet
  bool any;
};
struct CreditSource {  // an ability that will give essence when a card is played
  UseKey key;
  AbilityRef ability;
};
// How a price would be paid, or what is missing.
struct EssencePlan {
  Refusal error;
  Essence spend{}, real{};      // the payment; the part of it taken from held points
  SmallVec<CreditUse, 2> from;  // the part taken from promises
  Essence missing{};            // points short of one color, of the hybrid price, of any color
  int missing_hybrid = 0, missing_any = 0;
  int total_missing = 0;
};

struct EvolutionPreview {  // the unit as it would be
  int attack = 0, atk = 0, max_hp = 0, hp = 0, shield = 0;
  KeywordList keywords;
  std::vector<AbilityRef> abilities;  // that the evolution gives
  std::vector<AbilityRef> once;       // effects that run when it happens
};
struct EvolutionOption {
  const Route* route;    // id, name, cost, effects
  bool pending = false;  // the unit itself is not deployed yet
  Refusal error;
  bool affordable = false;
  EssencePlan plan;  // missing, total_missing
  EvolutionPreview preview;
};
struct EssenceTarget {  // a unit whose evolutions may take a color
  enum class State : uint8_t { incompatible, partial, valid };
  int slot;
  State state = State::incompatible;
  int missing = 0;
  std::vector<std::string> routes;  // ids
};
std::string_view text_of(EssenceTarget::State state);

struct CardPreview {  // what a pending spell or module will do to a unit
  int atk = 0, hp = 0, shield = 0;
  std::vector<std::string> notes;
};
struct UnitPreview {
  int atk = 0, hp = 0, shield = 0;
};

struct ObjectiveView {
  std::string id, category;
  int target = 0;
  ObjectiveState state = ObjectiveState::open;
  int winner = -1;
  std::array<int, 2> progress{};
  std::string reward;  // name of the prize card; empty unless won
  Json record() const;
  static ObjectiveView from_record(const Json& record);
};

// ----- Between the steps of a turn

// The context in which the parts of a composed ability, a discharge, an evolution or a reprisal run.
struct PartContext {
  Unit unit;  // the holder; null for spells and reprisals
  int owner = 0;
  int slot = -1;                         // the holder's, or the one that the spell was aimed at
  CardRef card = nullptr;                // the holder's card, the spell or the reprisal
  bool spell = false;                    // from a spell or a reprisal
  bool discharge = false;                // from a charge or an evolution: marks the events
  const Units* chosen = nullptr;         // the units that a spell picked
  int base = -1;                         // the seat whose base a spell picked
  Unit attacked;                         // on "on_attack"
  Unit attacker;                         // on "on_targeted", "on_take_damage" and reprisals
  struct SummonList* summons = nullptr;  // while deaths are resolved: tokens to place afterwards
};
struct Summon {
  int owner = 0;
  int lane = -1;  // -1: any
  int count = 0;
  CardRef token = nullptr;
  int slot = -1;  // tried first
};
struct SummonList : SmallVec<Summon, 4> {};

// One declared attack. A clash holds the attacks and the strikes in their order: a double attacker strikes twice with
// the same attack, and each strike keeps the abilities that were fetched for it.
struct Attack {
  Unit attacker, target;  // without a target: the base of target_player
  int target_player = 0;
  int slot = 0, target_slot = 0;  // where they stood
  int life = 0, target_life = 0;  // their generations then
  bool counter = false;           // the answer of an attacked unit in the alternating mode
  bool targeted = false;          // the target's shields for being attacked have been given
};
struct Strike {
  uint8_t attack;  // index among the clash's attacks
  Abilities on_attack;
};
struct Clash {
  SmallVec<Attack, 2> attacks;
  SmallVec<Strike, 4> strikes;
  void add(Attack attack) {
    attacks.push_back(std::move(attack));
    strike_again();
  }
  void strike_again() { strikes.push_back({static_cast<uint8_t>(attacks.size() - 1), {}}); }
};
// What overwhelm expects its targets to have left after the strikes so far in a clash.
struct Projection {
  struct Entry {
    const BattleUnit* unit;
    int hp, shield;
  };
  SmallVec<Entry, 4> entries;
};

struct QueuedAbilities {
  Unit unit;
  Abilities abilities;
};
using AbilityQueue = SmallVec<QueuedAbilities, 4>;
struct Reaction {  // answers to a hit, waiting to run
  Unit unit;
  Abilities abilities;
  Unit attacker;
};
struct LateDischarge {  // held back until the end of turn has cleaned up
  Unit unit;
  AbilityRef ability;
  Counter counter;
  int threshold, value;
  bool reset;
};
struct PendingReprisal {
  int player, life;
  Unit taker;  // who took the life, if a unit did
  int charge;  // its generation then
};
struct KillerOf {
  Unit victim;
  int player;
  CardRef card;
};

// Orders and credits are identified by their seat and number.
struct OrderKey {
  int player, order;
  bool operator==(const OrderKey&) const = default;
};
struct CreditKey {
  int player, order, credit;
  bool operator==(const CreditKey&) const = default;
};
struct Deployed {
  OrderKey order;
  Unit unit;  // null when the order failed
};
struct Evolving {
  OrderKey order;
  Unit unit;
  int life;
};
// What happened to promised essence in the last resolution.
struct CreditLog {
  struct Lost {
    int player, order;
    std::vector<int> from;  // orders whose revoked promise it had spent
  };
  struct Revoked {
    int player, order, amount;
  };
  struct Refunded {
    int player;
    Essence essence;
  };
  std::vector<Lost> lost;
  std::vector<Revoked> revoked;
  std::vector<Refunded> refunded;
};

// Health and shield of every unit before a step that objectives measure.
struct Measured {
  Unit unit;
  int strength;
};
using ObjectiveMark = SmallVec<Measured, 24>;

// Each seat's equipment: the module that every copy of a unit card wears. Shared by all copies of a match.
class WornEquipment {
 public:
  WornEquipment() = default;
  WornEquipment(EquipmentMap map);
  CardRef of(CardRef card) const {  // null when the card has none
    if (!_data) return nullptr;
    for (const auto& [name, module] : _data->by_name)
      if (name == card->name_id) return module;
    return nullptr;
  }
  bool empty() const { return !_data; }
  const EquipmentMap& map() const;

 private:
  struct Data : Counted {
    EquipmentMap map;
    std::vector<std::pair<NameId, CardRef>> by_name;
  };
  Shared<Data> _data;
};

}  // namespace qm
