#include "core/battle/battle_unit.h"

#include <algorithm>

#include "base/random.h"
#include "core/battle/event.h"

namespace qm {

namespace {

// Removes what a module or an evolution had added. This never kills, and a state stays on while the unit has its
// keyword from somewhere else.
void take_back(BattleUnit& unit, const Bonus& bonus) {
  if (bonus == Bonus()) return;
  unit.attack -= bonus.attack;
  unit.max_hp = std::max(1, unit.max_hp - bonus.health);
  unit.hp = std::clamp(unit.hp - bonus.health, 1, unit.max_hp);
  if (bonus.shield > 0) unit.shield -= std::min(unit.shield, bonus.shield);
  unit.temp_attack -= bonus.temp_attack;
  if (bonus.barrier && !unit.has_keyword(Keyword::barrier)) unit.barrier = false;
  if (bonus.stealth && !unit.has_keyword(Keyword::stealth)) unit.stealth = false;
  if (bonus.reborn && !unit.has_keyword(Keyword::reborn)) unit.reborn = false;
}

template <class Test>
int count_allies(const BattleUnit& unit, const Field& allies, Test&& test) {
  int count = 0;
  for (const Unit& ally : allies)
    if (ally && !(ally == &unit) && !ally->dead) count += test(*ally);
  return count;
}

#ifdef QM_SANITIZE
constexpr bool KEEP_STORAGE = false;  // so that the sanitizer finds uses of deleted units
#else
constexpr bool KEEP_STORAGE = true;
#endif
struct FreeUnit {
  FreeUnit* next;
};
FreeUnit* free_units = nullptr;

}  // namespace

BattleUnit::BattleUnit(CardRef card, int owner, int slot, LayoutRef layout)
    : def(card),
      layout(layout),
      owner(owner),
      slot(slot),
      attack(card->attack),
      max_hp(card->health),
      hp(card->health),
      contract(card->contract) {
  gain_keyword_states(card);
}

void* BattleUnit::operator new(size_t size) {
  if (!free_units || size != sizeof(BattleUnit)) return ::operator new(size);
  return std::exchange(free_units, free_units->next);
}

void BattleUnit::operator delete(void* storage) {
  if (!KEEP_STORAGE) return ::operator delete(storage);
  free_units = new (storage) FreeUnit{free_units};
}

std::string BattleUnit::name_text() const { return shown_name(def); }

// Numbers

int BattleUnit::atk() const { return frostbite > 0 ? 0 : std::max(0, attack + temp_attack + aura + edge_bonus()); }

int BattleUnit::take(int amount, bool piercing) {
  const int soaked = piercing ? 0 : std::min(shield, amount);
  shield -= soaked;
  hp -= amount - soaked;
  if (hp <= 0) {
    hp = 0;
    dead = true;
  }
  return amount - soaked;
}

void BattleUnit::heal(int amount) {
  if (!dead) hp = std::min(hp + amount, max_hp);
}

void BattleUnit::mutate(CardRef card) {
  const int damage = max_hp - hp;
  attack = std::max(0, card->attack + attack - def->attack);
  max_hp = std::max(1, card->health + max_hp - def->health);
  hp = max_hp - damage;
  def = card;
  if (hp <= 0) {
    hp = 0;
    dead = true;
  }
}

void BattleUnit::mark_altered(CardRef spell) {
  if (!spell->empty() && altered_by.size() < MAX_ALTERED_BY && !altered_by.has(spell->name_id))
    altered_by.push_back(spell->name_id);
}

// Keywords

bool BattleUnit::has_keyword(Keyword keyword) const {
  return def->has_keyword(keyword) || (equipment && equipment->has_keyword(keyword)) ||
         (module && module->has_keyword(keyword)) || granted_keywords.has(keyword) || temp_keywords.has(keyword) ||
         aura_keywords.has(keyword) || (evolution && contains(evolution->keywords, keyword));
}

KeywordList BattleUnit::keyword_list() const {
  KeywordList all;
  const auto add = [&](const auto& list) {
    for (Keyword keyword : list) all.add(keyword);
  };
  add(def->keywords);
  add(granted_keywords);
  add(temp_keywords);
  if (equipment) add(equipment->keywords);
  if (module) add(module->keywords);
  if (evolution) add(evolution->keywords);
  add(aura_keywords);
  return all;
}

void BattleUnit::gain_keyword_states(CardRef source) {
  for (Keyword state : KEYWORD_STATES)
    if (source->has_keyword(state)) gain_keyword_state(state);
}

void BattleUnit::gain_keyword_state(Keyword keyword) {
  if (bool* state = keyword_state(keyword)) {
    *state = true;
    temp_states.remove(keyword);  // it stays on after this turn
  }
}

bool* BattleUnit::keyword_state(Keyword keyword) {
  switch (keyword) {
    case Keyword::barrier: return &barrier;
    case Keyword::stealth: return &stealth;
    case Keyword::reborn: return &reborn;
    default: return nullptr;
  }
}

// Modules

// States that are only lent for this turn count as off.
Bonus BattleUnit::bonus_snapshot() const {
  const auto lasting = [&](bool on, Keyword state) { return on && !temp_states.has(state); };
  return {attack,
          max_hp,
          shield,
          temp_attack,
          lasting(barrier, Keyword::barrier),
          lasting(stealth, Keyword::stealth),
          lasting(reborn, Keyword::reborn)};
}

Bonus BattleUnit::bonus_since(const Bonus& before) const {
  const Bonus now = bonus_snapshot();
  return {now.attack - before.attack,           now.health - before.health,     now.shield - before.shield,
          now.temp_attack - before.temp_attack, now.barrier && !before.barrier, now.stealth && !before.stealth,
          now.reborn && !before.reborn};
}

CardRef BattleUnit::take_equipment() {
  const CardRef taken = std::exchange(equipment, nullptr);
  equipment_state = ModuleState::active;
  take_back(*this, std::exchange(equipment_bonus, {}));
  return taken;
}

CardRef BattleUnit::take_module() {
  const CardRef taken = std::exchange(module, nullptr);
  module_state = ModuleState::active;
  take_back(*this, std::exchange(module_bonus, {}));
  return taken;
}

bool BattleUnit::reactivate_modules() {
  const bool was_used = module_has_state(Holder::module) || module_has_state(Holder::equipment);
  module_state = equipment_state = ModuleState::active;
  return was_used;
}

// Conditions

bool BattleUnit::condition_met_for(const BattleUnit& unit, const std::vector<ConditionValue>& condition,
                                   const Surroundings& around) {
  const auto holds = [&](Condition asked, int value) {
    switch (asked) {
      case Condition::killed_unit: return unit.kills_turn >= 1;
      case Condition::survived_turns: return unit.turns_survived >= value;
      case Condition::min_kills: return unit.kills >= value;
      case Condition::hp_at_most: return unit.hp <= value;
      case Condition::in_edge_slot: return unit.is_edge();
      case Condition::first_hit_this_turn: return unit.first_hit;
      case Condition::at_night: return around.night;
      case Condition::mana_left: return around.mana >= value;
      case Condition::family_allies:
      case Condition::faction_allies:
        return around.allies ? kin_count(unit, *around.allies, asked) >= value : value <= 0;
      case Condition::flanked_by_allies: {
        const unsigned lane = static_cast<unsigned>(unit.lane());
        const bool parade = around.lane_effects && lane < around.lane_effects->size() &&
                            (*around.lane_effects)[lane] == LaneEffect::parade_ground;
        return around.allies && neighbour_count(unit, *around.allies) >= (parade ? 1 : 2);
      }
    }
    return true;
  };
  return std::all_of(condition.begin(), condition.end(),
                     [&](const ConditionValue& entry) { return holds(entry.condition, entry.value); });
}

int BattleUnit::neighbour_count(const BattleUnit& unit, const Field& allies) {
  return count_allies(unit, allies, [&](const BattleUnit& ally) {
    return ally.lane() == unit.lane() && std::abs(ally.col() - unit.col()) == 1;
  });
}

int BattleUnit::kin_count(const BattleUnit& unit, const Field& allies, Condition axis) {
  if (axis == Condition::family_allies) {
    const Family family = unit.def->family;
    if (family == Family::none) return 0;
    return count_allies(unit, allies, [&](const BattleUnit& ally) { return ally.def->family == family; });
  }
  const Faction faction = unit.def->faction;
  if (faction == Faction::none) return 0;
  return count_allies(unit, allies, [&](const BattleUnit& ally) { return ally.def->faction == faction; });
}

// Evolution

const std::vector<AbilityRef>& BattleUnit::apply_evolution(const Route& route) {
  shield += route.shield;
  attack += route.attack;
  max_hp += route.health;
  heal(route.health);
  evolution = &route;
  return route.once;
}

void BattleUnit::drop_evolution() {
  const Route* dropped = std::exchange(evolution, nullptr);
  if (dropped) take_back(*this, {dropped->attack, dropped->health});
}

Abilities BattleUnit::evolution_abilities() const {
  Abilities own;
  if (!evolution) return own;
  for (AbilityRef ability : evolution->abilities) {
    const bool had = contains(def->abilities, ability) || upgrades.has(ability) ||
                     (module_active(Holder::equipment) && contains(equipment->abilities, ability)) ||
                     (module_active(Holder::module) && contains(module->abilities, ability));
    if (!had) own.push_back(ability);
  }
  return own;
}

// Copies

Unit BattleUnit::display_copy() const {
  Unit copy = duplicate_for_sim();
  copy->dead = copy->frost_fresh = copy->armor_used = false;
  copy->charge_life = copy->ritual_gained = copy->plated_gained = copy->blows_turn = copy->hurts_turn = 0;
  copy->status_sources.clear();
  return copy;
}

Unit BattleUnit::duplicate_for_sim() const {
  Unit copy(new BattleUnit(*this));
  copy->killed_by = nullptr;
  copy->first_hit = false;
  return copy;
}

void BattleUnit::copy_for_sim(const BattleUnit& source) {
  *this = source;
  killed_by = nullptr;
  first_hit = false;
}

std::string BattleUnit::display_signature() const {
  StableHash hash;
  const auto add = [&](auto... values) { (hash.add(static_cast<int64_t>(values)), ...); };
  const auto add_list = [&](const auto& list) {
    add(list.size());
    for (const auto& entry : list) add(entry);
  };
  const auto add_uses = [&](const SmallMap<UseKey, int, 2>& uses) {
    add(uses.size());
    for (const auto& [key, count] : uses) add(key.ability, key.holder, key.index, count);
  };
  add(def->name_id, atk(), attack, temp_attack, aura, max_hp, hp, shield);
  add(poison, burn, stun, silence, vulnerable, immobile, frostbite, terror, prey, barrier, stealth, reborn);
  add(equipment ? equipment->name_id : 0, module ? module->name_id : 0, equipment_state, module_state);
  add(temp_health, kills, turns_survived, is_token, aura_health, aura_armor, aura_withheld);
  for (const KeywordList* list : {&temp_keywords, &granted_keywords, &aura_keywords, &temp_states}) add_list(*list);
  add(upgrades.size());
  for (AbilityRef upgrade : upgrades) add(upgrade->id);
  add_list(altered_by);
  add(counters.size());
  for (const auto& [counter, value] : counters) add(counter, value);
  add(charge_handled.size());
  for (const auto& [counter, ability] : charge_handled) add(counter, ability);
  add_uses(ability_uses);
  add_uses(ability_uses_turn);
  hash.add(evolution ? std::string_view(evolution->id) : std::string_view());
  return std::to_string(hash.value());
}

}  // namespace qm
