// Fighting: the two combat windows of a turn, and the clash, an exchange of strikes whose damage lands together.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

namespace {

void add_once(Units& units, const Unit& unit) {
  if (!units.has(unit)) units.push_back(unit);
}

Event base_hit(const BattleUnit& attacker, int seat, int amount, std::string text) {
  return Event(EventKind::base_hit, std::move(text), seat)
      .from(attacker)
      .to(seat, -1)
      .with("amount", amount)
      .with("src_card", attacker.def->name);
}

}  // namespace

// One clash, with what its steps pass on to each other.
class BattleState::Exchange {
 public:
  Exchange(BattleState& match, Clash& clash) : _match(match), _clash(clash) {}

  // False when the match has ended meanwhile.
  bool open();
  void strike();
  void settle();

 private:
  struct Blow {  // one strike, its amount fixed before any damage lands
    Unit attacker, target;
    int seat, amount;
  };
  struct UnitDamage {
    Unit target;
    int amount;
    bool piercing;
    Unit striker;  // null for returned damage
    Unit killer;
  };
  struct BaseDamage {
    int seat, amount;
    Unit attacker;
  };
  struct Strip {
    Unit target;
    ModuleScope scope;
    CardRef source;
  };
  struct Frost {
    Unit target;
    int amount;
    CardRef source;
  };

  bool _answer_attack(Strike& strike, bool first_visit);
  bool _strike_base_first(const Attack& attack, const Abilities& abilities);
  void _touch(Strike& strike, const Unit& target);
  void _work_out(const Blow& blow);
  void _overwhelm(const Blow& blow, int damage, bool piercing);
  void _answers(const Blow& blow);
  void _apply_damage();
  void _apply_to_bases();
  void _recoil();
  void _strip_all() {
    for (const Strip& strip : _strips) _match._strip_module(strip.target, strip.scope, strip.source);
    _strips.clear();
  }
  bool _attacker_gone(const Attack& attack) const { return _match._gone(*attack.attacker, attack.life, attack.slot); }
  bool _target_gone(const Attack& attack) const {
    return _match._gone(*attack.target, attack.target_life, attack.target_slot);
  }

  BattleState& _match;
  Clash& _clash;
  SmallVec<Blow, 4> _blows;
  SmallVec<Frost, 2> _frosts;
  SmallVec<Strip, 2> _strips;
  SmallVec<UnitDamage, 6> _damage;
  SmallVec<BaseDamage, 4> _base_damage;
  Units _base_strikers;
  Projection _projection;
};

// ----- Before the strikes: abilities that attacking triggers

bool BattleState::Exchange::open() {
  SmallVec<bool, 4> visited;
  visited.resize(_clash.attacks.size());
  for (int seat : _match._by_priority())
    for (Strike& strike : _clash.strikes) {
      if (_clash.attacks[strike.attack].attacker->owner != seat) continue;
      const bool first = !visited[strike.attack];
      visited[strike.attack] = true;
      if (!_answer_attack(strike, first)) return false;
    }
  if (!_match.turn_mode) _match._strike_again(_clash);
  return true;
}

bool BattleState::Exchange::_answer_attack(Strike& strike, bool first_visit) {
  const Attack& attack = _clash.attacks[strike.attack];
  strike.on_attack.clear();
  if (attack.counter || _attacker_gone(attack)) return true;
  const Unit attacker = attack.attacker;
  _match._essence_trigger(attacker, Trigger::on_attack);
  strike.on_attack = _match._abilities(*attacker, Trigger::on_attack, true);
  if (!_strike_base_first(attack, strike.on_attack)) return false;
  if (!first_visit) return true;

  PartContext context;
  if (attack.target && !_target_gone(attack)) context.attacked = attack.target;
  _match._run_composed(attacker, strike.on_attack, context);
  if (_match.is_over()) return false;
  _match._charge(attacker, Trigger::on_attack);
  if (_match.is_over()) return false;
  if (attack.target && !_target_gone(attack) && !_attacker_gone(attack)) {
    PartContext answer;
    answer.attacker = attacker;
    _match._run_composed(attack.target, _match._abilities(*attack.target, Trigger::on_targeted), answer);
  }
  return !_match.is_over();
}

// Damage to the base that comes before the clash, whatever the attack aims at.
bool BattleState::Exchange::_strike_base_first(const Attack& attack, const Abilities& abilities) {
  int amount = 0;
  for (AbilityRef ability : abilities)
    if (ability->effect == Effect::extra_base_damage) amount += ability->amount;
  if (amount <= 0) return true;
  PlayerState& struck = _match.players[attack.target_player];
  amount = _match._guard_base(struck, amount);
  _match._ev([&] {
    return base_hit(*attack.attacker, struck.index, amount,
                    tr("battle.s_hits_s_s_base", attack.attacker->name_text(), struck.label(), amount));
  });
  _match._report_life(struck, struck.damage_base(amount), attack.attacker);
  _match._ev([] { return Event(EventKind::sync, ""); });
  _match._check_winner();
  return !_match.is_over();
}

// ----- The strikes: every amount is fixed first, then all damage is worked out

void BattleState::Exchange::strike() {
  Units felled;
  for (Strike& strike : _clash.strikes) {
    Attack& attack = _clash.attacks[strike.attack];
    if (_attacker_gone(attack)) add_once(felled, attack.attacker);
    if (felled.has(attack.attacker) || (attack.target && _target_gone(attack))) continue;

    int amount = attack.attacker->atk();
    for (AbilityRef ability : strike.on_attack)
      if (ability->effect == Effect::consume_bonus) amount += ability->amount;
    if (attack.target) {
      if (!attack.targeted) _match._targeted(attack);
      attack.targeted = true;
      _blows.push_back({attack.attacker, attack.target, attack.target_player, amount});
      _touch(strike, attack.target);
      continue;
    }
    if (amount > 0) amount += _match._breach_bonus(*attack.attacker) + attack.attacker->siege();
    _blows.push_back({attack.attacker, nullptr, attack.target_player, amount});
    for (AbilityRef ability : strike.on_attack)
      if (ability->effect == Effect::draw_on_base_hit) _match._draw_cards(attack.attacker->owner, ability->amount);
  }
  for (const Frost& frost : _frosts)
    _match._apply_status(*frost.target, Effect::frostbite, frost.amount, frost.source, true);
  _strip_all();
  for (const Blow& blow : _blows) _work_out(blow);
}

// What the attacker's abilities do to a struck unit, whatever the damage.
void BattleState::Exchange::_touch(Strike& strike, const Unit& target) {
  const Unit& attacker = _clash.attacks[strike.attack].attacker;
  for (AbilityRef ability : strike.on_attack) {
    switch (ability->effect) {
      case Effect::poison: _match._apply_status(*target, Effect::poison, ability->amount, attacker->def); break;
      case Effect::frostbite: _frosts.push_back({target, ability->amount, attacker->def}); break;
      case Effect::proliferate: _match._proliferate(*target, attacker->def, std::max(1, ability->amount)); break;
      case Effect::draw_cards: _match._draw_cards(attacker->owner, ability->amount); break;
      case Effect::remove_module: _strips.push_back({target, ability->scope, attacker->def}); break;
      default: break;
    }
  }
}

void BattleState::Exchange::_work_out(const Blow& blow) {
  if (!blow.target) {
    PlayerState& struck = _match.players[blow.seat];
    const int amount = _match._guard_base(struck, blow.amount);
    _base_damage.push_back({blow.seat, amount, blow.attacker});
    if (amount > 0) add_once(_base_strikers, blow.attacker);
    _match._ev([&] {
      return base_hit(*blow.attacker, blow.seat, amount,
                      tr("battle.s_hits_s_s_base", blow.attacker->name_text(), struck.label(), amount));
    });
    return;
  }
  const bool piercing = blow.attacker->has_keyword(Keyword::piercing);
  const int damage = _match._mitigate(*blow.target, blow.amount, piercing);
  _damage.push_back({blow.target, damage, piercing, blow.attacker, blow.attacker});
  _match._ev([&] {
    return Event(EventKind::hit, tr("battle.s_hits_s_n", blow.attacker->name_text(), blow.target->name_text(), damage),
                 *blow.target)
        .link(*blow.attacker, *blow.target, damage);
  });
  if (damage > 0 && blow.attacker->active_keyword(Keyword::overwhelm)) _overwhelm(blow, damage, piercing);
  _answers(blow);
}

void BattleState::Exchange::_overwhelm(const Blow& blow, int damage, bool piercing) {
  const int excess = BattleState::_excess(*blow.target, damage, piercing, _projection);
  if (excess <= 0) return;
  PlayerState& struck = _match.players[blow.target->owner];
  const int amount = _match._guard_base(struck, excess);
  _base_damage.push_back({struck.index, amount, blow.attacker});
  if (amount > 0) add_once(_base_strikers, blow.attacker);
  _match._ev([&] {
    return base_hit(*blow.attacker, struck.index, amount,
                    tr("battle.s_overwhelms_s_n_damage", blow.attacker->name_text(), blow.target->name_text(), amount,
                       struck.label()));
  });
}

void BattleState::Exchange::_answers(const Blow& blow) {
  for (AbilityRef ability : _match._abilities(*blow.target, Trigger::on_take_damage)) {
    if (ability->effect == Effect::remove_module) {
      _strips.push_back({blow.attacker, ability->scope, blow.target->def});
    } else if (ability->effect == Effect::return_damage && !_match._barrier_blocks(*blow.attacker, ability->amount)) {
      _damage.push_back({blow.attacker, ability->amount, false, nullptr, blow.target});
      _match._ev([&] {
        return Event(EventKind::reflect,
                     tr("battle.s_returns_n_damage_s", blow.target->name_text(), ability->amount,
                        blow.attacker->name_text()),
                     *blow.attacker)
            .from(*blow.target)
            .to(*blow.attacker)
            .with("amount", ability->amount)
            .with("src_card", blow.target->def->name);
      });
    }
  }
}

// ----- After the strikes: the damage lands

void BattleState::Exchange::settle() {
  _apply_damage();
  _strip_all();
  _match.resolve_deaths();
  _apply_to_bases();
  _recoil();
  _match._ev([] { return Event(EventKind::sync, ""); });
}

void BattleState::Exchange::_apply_damage() {
  struct Drain {
    Unit striker;
    int amount;
  };
  SmallVec<Drain, 4> drains;
  for (const UnitDamage& entry : _damage) {
    const int hp = entry.target->hp;
    const bool was_dead = entry.target->dead;
    const int through = entry.target->take(entry.amount, entry.piercing);
    _match._mark_hurt(entry.target, through, true, entry.striker);
    BattleState::_credit(entry.target, was_dead, entry.killer);
    const int drained = std::min(through, hp);
    if (entry.striker && drained > 0 && entry.striker->active_keyword(Keyword::lifesteal))
      drains.push_back({entry.striker, drained});
  }
  for (const Drain& drain : drains) {
    BattleUnit& striker = *drain.striker;
    if (striker.dead) continue;
    const int before = striker.hp;
    striker.heal(drain.amount);
    const int gained = striker.hp - before;
    if (gained <= 0) continue;
    _match._ev([&] {
      return Event(EventKind::heal, tr("battle.s_drains_n_heals", striker.name_text(), gained), striker)
          .with("source", "lifesteal")
          .from(striker)
          .to(striker)
          .with("amount", gained);
    });
  }
}

void BattleState::Exchange::_apply_to_bases() {
  for (const BaseDamage& entry : _base_damage) {
    PlayerState& struck = _match.players[entry.seat];
    _match._report_life(struck, struck.damage_base(entry.amount), entry.attacker);
  }
  if (_match.players[0].lost || _match.players[1].lost) return;
  for (const Unit& striker : _base_strikers) {
    _match._charge(striker, Trigger::on_hit_base);
    if (_match.on_duty(*striker) && !_match.is_over())
      _match._run_composed(striker, _match._abilities(*striker, Trigger::on_hit_base, true));
  }
}

void BattleState::Exchange::_recoil() {
  Units done;
  for (const Strike& strike : _clash.strikes) {
    const Attack& attack = _clash.attacks[strike.attack];
    const Unit& unit = attack.attacker;
    if (BattleState::_felled(*unit, attack.life) || !_match.in_place(*unit) || done.has(unit)) continue;
    if (_match.lane_effect(unit->lane()) != LaneEffect::unstable) continue;
    done.push_back(unit);
    _match._mark_hurt(unit, unit->take(1), false);
    _match._ev([&] {
      return Event(EventKind::recoil, tr("battle.s_takes_1_recoil_damage", unit->name_text()), *unit).with("amount", 1);
    });
    _match.resolve_deaths();
  }
}

void BattleState::_combat_window(bool quick, Units& done) {
  bool announced = false;
  for (int slot = 0; slot < field_size(); ++slot) {
    Clash clash;
    for (int player : {0, 1}) {
      const Unit unit = living_at(player, slot);
      if (!unit || unit->is_structure() || unit->has_keyword(Keyword::quick_attack) != quick) continue;
      if (!quick && done.has(unit)) continue;  // was quick through a module that its attack used up
      if (unit->stun > 0) {
        _ev([&] { return Event(EventKind::stunned, tr("battle.s_stunned_cannot_attack", unit->name_text()), *unit); });
        continue;
      }
      const Attack attack = _declare(unit, 1 - player);
      if (unit->terror > 0 && attack.target && attack.target->atk() > unit->atk()) {
        _ev([&] {
          return Event(EventKind::stunned, tr("battle.s_terrified_does_not_attack", unit->name_text()), *unit);
        });
        continue;
      }
      if (unit->stealth && attack.target) {
        unit->stealth = false;
        _ev([&] {
          return Event(EventKind::stealth_end, tr("battle.s_attacks_unit_leaves_stealth", unit->name_text()), *unit);
        });
      }
      clash.add(attack);
      if (quick) done.push_back(unit);
      if (unit->has_keyword(Keyword::double_attack)) clash.strike_again();
    }
    if (clash.attacks.empty()) continue;
    if (!announced)
      _ev([&] { return Event(EventKind::window, tr(quick ? "battle.quick_attacks" : "battle.normal_attacks")); });
    announced = true;
    _ev([&] { return Event(EventKind::clash, "", -1, slot); });
    const ObjectiveMark mark = _obj_begin();
    _resolve_clash(clash);
    _obj_end(mark, -1, false, slot);
    _run_reprisals();
    _check_winner();
    if (is_over()) return;
  }
}

Attack BattleState::_declare(const Unit& attacker, int target_player) const {
  Attack attack;
  attack.attacker = attacker;
  attack.target = living_at(target_player, attacker->slot);
  attack.target_player = target_player;
  attack.slot = attack.target_slot = attacker->slot;
  attack.life = attacker->charge_life;
  if (attack.target) attack.target_life = attack.target->charge_life;
  return attack;
}

void BattleState::_resolve_clash(Clash& clash) {
  refresh_auras();
  Exchange exchange(*this, clash);
  if (!exchange.open()) return;
  exchange.strike();
  exchange.settle();
}

// A unit that has become a double attacker since its attack was declared strikes a second time after all.
void BattleState::_strike_again(Clash& clash) const {
  for (size_t attack = 0; attack < clash.attacks.size(); ++attack) {
    const BattleUnit& attacker = *clash.attacks[attack].attacker;
    if (attacker.dead || !attacker.has_keyword(Keyword::double_attack)) continue;
    size_t first = clash.strikes.size(), count = 0;
    for (size_t i = 0; i < clash.strikes.size(); ++i)
      if (clash.strikes[i].attack == attack && ++count == 1) first = i;
    if (count == 1) clash.strikes.insert(first + 1, Strike(clash.strikes[first]));
  }
}

void BattleState::_targeted(Attack& attack) {
  BattleUnit& target = *attack.target;
  for (AbilityRef ability : _abilities(target, Trigger::on_targeted)) {
    if (ability->effect != Effect::shield) continue;
    target.shield += ability->amount;
    _ev([&] {
      return Event(
                 EventKind::shield,
                 tr("battle.s_gains_n_shield_when", target.name_text(), ability->amount, attack.attacker->name_text()),
                 target)
          .to(target)
          .with("amount", ability->amount);
    });
  }
}

}  // namespace qm
