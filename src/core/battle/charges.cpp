// Counters that fill and discharge, and the queue through which damage makes units charge and answer.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

namespace {

std::string counter_text(Counter counter) {
  const std::string key = "counter." + std::string(text_of(counter));
  return I18n::has_text(key) ? tr(key) : counter_name(counter);
}

// Whether the clean-up at the end of turn would remove the effect at once.
bool lost_in_cleanup(AbilityRef part) {
  switch (part->effect) {
    case Effect::stun:
    case Effect::silence:
    case Effect::vulnerable:
    case Effect::immobilize:
    case Effect::frostbite:
    case Effect::terror: return true;
    case Effect::buff_attack:
    case Effect::debuff_attack:
    case Effect::grant_keyword: return part->duration != Duration::permanent;
    case Effect::buff_health:
    case Effect::debuff_health: return part->duration == Duration::turn;
    default: return false;
  }
}

Event charge_event(const BattleUnit& unit, Counter counter, int points, int value, bool reset) {
  return Event(EventKind::charge,
               tr("battle.s_s_gains_n_total_n", unit.name_text(), counter_text(counter), points, value), unit)
      .to(unit)
      .with("counter", std::string(text_of(counter)))
      .with("amount", points)
      .with("value", value)
      .with("reset", reset);
}

}  // namespace

bool BattleState::_still_charging(const BattleUnit& unit, int life) const {
  return !is_over() && unit.silence == 0 && !_felled(unit, life) && in_place(unit);
}

void BattleState::_charge(Unit unit, Trigger trigger, int survived) {
  if (is_over() || unit->dead || unit->silence > 0 || !unit->may_charge()) return;
  const int life = unit->charge_life;
  _check_charges(unit);

  unit->turns_survived += survived;
  Abilities sources;
  for (AbilityRef ability : unit->charge_abilities())
    if (ability->effect == Effect::gain_counter && ability->trigger == trigger && _met(*unit, ability))
      sources.push_back(ability);
  unit->turns_survived -= survived;

  for (AbilityRef source : sources) {
    if (!_still_charging(*unit, life)) break;
    const UseKey key = BattleUnit::use_key(source);
    if (unit->active_thresholds(source->counter).empty() || unit->uses_left(key, source->limit) == 0) continue;
    if (!_pay_price(*unit, source)) continue;
    unit->spend_use(key, source->limit);
    _gain_counter(unit, source->counter, source->amount);
  }
  _flush_hurt();
}

void BattleState::_gain_counter(Unit unit, Counter counter, int points) {
  const int life = unit->charge_life;
  while (points > 0 && _still_charging(*unit, life)) {
    const Thresholds live = unit->active_thresholds(counter);
    if (live.empty()) return;
    int value = unit->counter_value(counter), target = live.back();
    for (uint32_t i = live.size(); i-- > 0;)
      if (live[i] > value) target = live[i];
    if (target <= value) {  // at the top: the bar begins again
      unit->reset_bar(counter);
      if (target <= 0) return;
      continue;
    }
    const int step = std::min(target - value, points);
    points -= step;
    value += step;
    unit->counters[counter] = value;
    _ev([&] { return charge_event(*unit, counter, step, value, false); });
    if (value < target) return unit->mark_handled(counter, value);
    const bool top = target == live.back();
    _discharge(unit, counter, target, top);
    if (top) return;  // points beyond the top are lost
  }
}

void BattleState::_check_charges(Unit unit) {
  const int life = unit->charge_life;
  SmallVec<Counter, 2> counters;
  for (const auto& [counter, value] : unit->counters) counters.push_back(counter);
  for (Counter counter : counters)
    while (_still_charging(*unit, life) && unit->counter_value(counter) > 0) {
      const Thresholds live = unit->active_thresholds(counter);
      if (live.empty()) break;
      if (const int due = unit->pending_threshold(counter); due > 0) {
        _discharge(unit, counter, due, due >= live.back());
        continue;
      }
      if (unit->counter_value(counter) >= live.back()) {
        unit->reset_bar(counter);
        _ev([&] { return charge_event(*unit, counter, 0, 0, true); });
      }
      break;
    }
}

void BattleState::_discharge(Unit unit, Counter counter, int threshold, bool reset) {
  Abilities due;
  for (const auto& [ability, at] : unit->discharges_of(counter))
    if (at == threshold && !unit->is_handled(counter, ability) &&
        unit->uses_left(BattleUnit::use_key(ability), ability->limit) != 0)
      due.push_back(ability);
  unit->mark_handled(counter, threshold);
  if (reset) unit->reset_bar(counter);

  ++_discharging;
  for (AbilityRef ability : due) {
    if (is_over()) break;
    if (!_pay_price(*unit, ability)) continue;
    unit->spend_use(BattleUnit::use_key(ability), ability->limit);
    const LateDischarge discharge{unit, ability, counter, threshold, unit->counter_value(counter), reset};
    if (_ending_turn && std::any_of(ability->effects.begin(), ability->effects.end(), lost_in_cleanup))
      _late_discharges.push_back(discharge);
    else
      _release(discharge);
  }
  refresh_auras();
  resolve_deaths();
  --_discharging;
}

void BattleState::_release(const LateDischarge& discharge) {
  const Unit& unit = discharge.unit;
  _ev([&] {
    Json effects = Json::array();
    for (AbilityRef part : discharge.ability->effects) effects.push_back(*part->raw);
    return Event(EventKind::discharge,
                 tr("battle.s_discharges_s_n", unit->name_text(), counter_text(discharge.counter), discharge.threshold),
                 *unit)
        .to(*unit)
        .with("counter", std::string(text_of(discharge.counter)))
        .with("threshold", discharge.threshold)
        .with("value", discharge.value)
        .with("reset", discharge.reset)
        .with("effects", std::move(effects));
  });
  for (AbilityRef part : discharge.ability->effects) {
    if (is_over()) return;
    _discharge_effect(unit, part);
  }
}

void BattleState::_discharge_effect(const Unit& unit, AbilityRef part) {
  PartContext context;
  context.unit = unit;
  context.owner = unit->owner;
  context.slot = unit->slot;
  context.card = unit->def;
  context.discharge = true;
  _run_part(part, context);
}

void BattleState::_run_late_discharges() {
  for (const LateDischarge& discharge : std::exchange(_late_discharges, {})) {
    if (is_over() || !on_duty(*discharge.unit)) continue;
    ++_discharging;
    _release(discharge);
    refresh_auras();
    resolve_deaths();
    --_discharging;
    _flush_hurt();
  }
}

void BattleState::_mark_hurt(Unit unit, int damage, bool blow, Unit attacker) {
  if (damage <= 0) return;
  if (blow) {
    unit->first_hit = unit->blows_turn == 0;
    ++unit->blows_turn;
    _essence_trigger(unit, Trigger::on_take_damage);
    Abilities answers;
    for (AbilityRef ability : _abilities(*unit, Trigger::on_take_damage))
      if (ability->is_composed()) answers.push_back(ability);
    if (!answers.empty()) _reactions.push_back({unit, answers, attacker});
    unit->first_hit = false;
  }
  if (!unit->dead && unit->may_charge() && !_hurt.has(unit)) _hurt.push_back(unit);
}

void BattleState::_flush_hurt() {
  if (_flushing || _resolving || _discharging > 0 || (_hurt.empty() && _reactions.empty())) return;
  _flushing = true;
  ++_cascade;
  while (!_hurt.empty() || !_reactions.empty()) {
    if (!_reactions.empty()) {
      const Reaction reaction = _reactions.front();
      _reactions.remove_at(0);
      PartContext context;
      context.attacker = reaction.attacker;
      _run_composed(reaction.unit, reaction.abilities, context);
      continue;
    }
    const Unit unit = _hurt.front();
    _hurt.remove_at(0);
    unit->first_hit = unit->hurts_turn == 0;
    ++unit->hurts_turn;
    _charge(unit, Trigger::on_take_damage);
    unit->first_hit = false;
  }
  _flushing = false;
  _end_cascade();
}

}  // namespace qm
