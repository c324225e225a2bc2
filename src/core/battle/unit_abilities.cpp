// What a unit tracks about its abilities: uses and limits, essence sources, and charge counters with their bars.

#include <algorithm>

#include "base/text.h"
#include "core/battle/battle_unit.h"

namespace qm {

namespace {

bool any_essence(const auto& abilities) {
  return std::any_of(abilities.begin(), abilities.end(), [](AbilityRef ability) { return ability->is_essence(); });
}
bool any_charge(const auto& abilities) {
  return std::any_of(abilities.begin(), abilities.end(), [](AbilityRef ability) { return ability->is_charge(); });
}

}  // namespace

std::string UseKey::text() const {
  const std::string& key = ability_key(ability);
  if (holder == Holder::none) return key;
  return std::string(text_of(holder)) + ":" + std::to_string(index) + ":" + key;
}

UseKey UseKey::from_text(std::string_view text) {
  const size_t first = text.find(':'), last = text.rfind(':');
  if (first == last) return {ability_id(text)};
  int index = 0;
  for (char digit : text.substr(first + 1, last - first - 1))
    if (digit >= '0' && digit <= '9') index = (index * 10 + digit - '0') % 65536;
  return {ability_id(text.substr(last + 1)), word_of(text.substr(0, first), Holder::none),
          static_cast<uint16_t>(index)};
}

// Uses

int BattleUnit::uses_left(const UseKey& key, const Limit& limit) const {
  if (limit.mode == Limit::Mode::unlimited) return -1;
  return std::max(0, limit.count - (limit.per_turn ? ability_uses_turn : ability_uses).get(key));
}

void BattleUnit::spend_use(const UseKey& key, const Limit& limit) {
  if (limit.mode != Limit::Mode::unlimited) ++(limit.per_turn ? ability_uses_turn : ability_uses)[key];
}

// Essence

bool BattleUnit::may_generate() const {
  return def->has_essence || (equipment && equipment->has_essence) || (module && module->has_essence) ||
         any_essence(upgrades) || (evolution && any_essence(evolution->abilities));
}

SmallVec<EssenceSource, 4> BattleUnit::essence_sources(Trigger trigger, Holder only, int mana) const {
  SmallVec<EssenceSource, 4> sources;
  if (!may_generate()) return sources;
  const auto add = [&](Holder holder, const auto& abilities) {
    if (only != Holder::none && only != holder) return;
    for (size_t i = 0; i < abilities.size(); ++i) {
      const AbilityRef ability = abilities[i];
      if (!ability->is_essence() || ability->trigger != trigger) continue;
      if (!condition_met_for(*this, ability->condition, {nullptr, nullptr, false, mana})) continue;
      if (holder == Holder::evolution && !evolution_abilities().has(ability)) continue;
      sources.push_back({essence_key(holder, static_cast<int>(i), ability), ability, holder});
    }
  };
  add(Holder::card, def->abilities);
  if (module_active(Holder::equipment)) add(Holder::equipment, equipment->abilities);
  if (module_active(Holder::module)) add(Holder::module, module->abilities);
  add(Holder::upgrade, upgrades);
  if (evolution) add(Holder::evolution, evolution->abilities);
  return sources;
}

// Charges

bool BattleUnit::may_charge() const {
  return def->has_charges || (equipment && equipment->has_charges) || (module && module->has_charges) ||
         any_charge(upgrades) || (evolution && any_charge(evolution->abilities));
}

Abilities BattleUnit::charge_abilities() const {
  Abilities charges;
  if (!may_charge()) return charges;
  const auto add = [&](const auto& abilities) {
    for (AbilityRef ability : abilities)
      if (ability->is_charge() && !charges.has(ability)) charges.push_back(ability);
  };
  add(def->abilities);
  if (module_active(Holder::equipment)) add(equipment->abilities);
  if (module_active(Holder::module)) add(module->abilities);
  add(upgrades);
  if (evolution) add(evolution->abilities);
  return charges;
}

int BattleUnit::threshold_of(CardRef card, AbilityRef discharge) {
  if (discharge->trigger == Trigger::on_counter_threshold) return discharge->threshold;
  for (const auto& [counter, value] : card->counters)
    if (counter == discharge->counter) return value;
  return counter_threshold(discharge->counter);
}

Discharges BattleUnit::discharges_of(Counter counter) const {
  Discharges discharges;
  for (AbilityRef ability : charge_abilities()) {
    if (ability->effect != Effect::discharge || ability->counter != counter) continue;
    const int threshold = threshold_of(ability);
    size_t place = discharges.size();  // equal thresholds keep their order
    while (place > 0 && discharges[place - 1].threshold > threshold) --place;
    discharges.insert(place, {ability, threshold});
  }
  return discharges;
}

Thresholds BattleUnit::active_thresholds(Counter counter) const {
  Thresholds live;
  for (const auto& [ability, threshold] : discharges_of(counter))
    if (!live.has(threshold) && uses_left(use_key(ability), ability->limit) != 0) live.push_back(threshold);
  return live;
}

bool BattleUnit::is_handled(Counter counter, AbilityRef discharge) const {
  return charge_handled.has({counter, discharge->id});
}

int BattleUnit::pending_threshold(Counter counter) const {
  const int value = counter_value(counter);
  for (const auto& [ability, threshold] : discharges_of(counter))
    if (threshold <= value && !is_handled(counter, ability) && uses_left(use_key(ability), ability->limit) != 0)
      return threshold;
  return 0;
}

void BattleUnit::mark_handled(Counter counter, int threshold) {
  for (const auto& [ability, at] : discharges_of(counter))
    if (at <= threshold && !is_handled(counter, ability)) charge_handled.push_back({counter, ability->id});
}

void BattleUnit::reset_bar(Counter counter) {
  counters[counter] = 0;
  for (uint32_t i = charge_handled.size(); i-- > 0;)
    if (charge_handled[i].first == counter) charge_handled.remove_at(i);
}

void BattleUnit::drop_charges() {
  counters.clear();
  charge_handled.clear();
  ++charge_life;
}

std::vector<ChargeBar> BattleUnit::charge_bars() const {
  const Abilities charges = charge_abilities();
  std::vector<Counter> shown;
  for (const auto& [counter, value] : def->counters) shown.push_back(counter);
  for (AbilityRef ability : charges)
    if (!contains(shown, ability->counter)) shown.push_back(ability->counter);

  std::vector<ChargeBar> bars;
  for (Counter counter : shown) {
    ChargeBar bar;
    bar.counter = counter;
    bar.value = counter_value(counter);
    bar.silenced = silence > 0;
    for (const auto& [ability, threshold] : discharges_of(counter)) {
      if (!contains(bar.thresholds, threshold)) bar.thresholds.push_back(threshold);
      const int left = uses_left(use_key(ability), ability->limit);
      bar.discharges.push_back({threshold, ability, left, left != 0});
    }
    const Thresholds live = active_thresholds(counter);
    bar.inert = live.empty();
    if (!live.empty()) bar.top = live.back();
    for (int threshold : live)
      if (threshold > bar.value && bar.next == 0) bar.next = threshold;
    for (AbilityRef ability : charges)
      if (ability->effect == Effect::gain_counter && ability->counter == counter)
        bar.sources.push_back({ability, uses_left(use_key(ability), ability->limit)});
    bars.push_back(std::move(bar));
  }
  return bars;
}

}  // namespace qm
