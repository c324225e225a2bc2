// What a pending card will do, for the screens: nothing in the match changes.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

namespace {

void add_install(CardPreview& preview, CardRef module) {
  for (AbilityRef ability : module->abilities) {
    if (ability->trigger != Trigger::on_install) continue;
    if (ability->effect == Effect::bonus_attack) preview.atk += ability->amount;
    if (ability->effect == Effect::bonus_health) preview.hp += ability->amount;
    if (ability->effect == Effect::shield) preview.shield += ability->amount;
  }
}

void add_spell(CardPreview& preview, const Ability& ability, const BattleUnit* unit) {
  const int amount = ability.amount;
  const std::string scope = BattleState::duration_text(ability);
  const auto note = [&](const char* key, auto&&... args) { preview.notes.push_back(std::string(tr(key, args...))); };
  switch (ability.effect) {
    case Effect::damage: preview.hp -= amount - (unit ? std::min(unit->shield, amount) : 0); break;
    case Effect::shield: preview.shield += amount; break;
    case Effect::buff_attack:
      preview.atk += amount;
      note("battle.n_atk_s", amount, scope);
      break;
    case Effect::debuff_attack:
      preview.atk -= amount;
      note("battle.n_atk_s_2", amount, scope);
      break;
    case Effect::buff_health: preview.hp += amount; break;
    case Effect::burn: note("effect.burn_n", amount); break;
    case Effect::poison: note("effect.poison_n", amount); break;
    case Effect::stun: note("battle.stun_s", BattleState::turns_text(amount)); break;
    case Effect::silence: note("battle.silence_s", BattleState::turns_text(amount)); break;
    case Effect::vulnerable: note("battle.vulnerable_s_1_damage_per", BattleState::turns_text(amount)); break;
    case Effect::immobilize: note("battle.immobilize_s", BattleState::turns_text(amount)); break;
    case Effect::frostbite: note("effect.frostbite_s", BattleState::turns_text(amount)); break;
    case Effect::terror: note("effect.terror_s", BattleState::turns_text(BattleState::TERROR_TURNS)); break;
    case Effect::mark_prey: note("effect.prey_mark"); break;
    case Effect::proliferate:
      if (amount <= 1)
        note("battle.proliferate_1_tick_each_poison");
      else
        note("battle.proliferate_n_ticks", amount);
      break;
    case Effect::push: note("battle.push_free_slot_lane"); break;
    case Effect::cleanse: note("battle.cleanses_poison_burn"); break;
    case Effect::draw_cards:
      if (amount == 1)
        note("battle.draw_1_card");
      else
        note("battle.draw_n_cards", amount);
      break;
    case Effect::heal_base: note("battle.heal_base_n", amount); break;
    case Effect::buff_all_own:
      note(ability.stat == Stat::attack ? "battle.all_units_n_atk_s" : "battle.all_units_n_max_hp", amount, scope);
      break;
    case Effect::grant_keyword_all_own:
      note("battle.all_units_gain_s_s", BattleState::keyword_text(ability.keyword), scope);
      break;
    default: break;
  }
}

// The shield of a deployment zone goes to the first unit that lands there.
bool deployed_before(const BattleState& match, int player, int slot) {
  for (const Order& order : match.players[player].orders) {
    if (order.kind != OrderKind::unit) continue;
    if (order.slot == slot) return false;
    if (match.layout->lane(order.slot) == match.layout->lane(slot)) return true;
  }
  return false;
}

}  // namespace

void BattleState::_add_banners(BattleUnit& unit) const {
  for (int slot : {unit.slot - 1, unit.slot + 1}) {
    const Unit ally = living_at(unit.owner, slot);
    if (!ally || ally->lane() != unit.lane()) continue;
    for (AbilityRef ability : _abilities(std::as_const(*ally), Trigger::passive))
      if (ability->effect == Effect::banner) unit.aura += ability->amount;
  }
}

CardPreview BattleState::preview_card(CardRef card, const BattleUnit* unit, CardRef worn) const {
  CardPreview preview;
  if (card->is_unit() && worn && !worn->empty()) {
    add_install(preview, worn);
    preview.notes.push_back(shown_name(worn));
  } else if (card->is_module()) {
    add_install(preview, card);
    for (AbilityRef ability : card->abilities)
      if (ability->trigger == Trigger::on_attack && ability->effect == Effect::consume_bonus)
        preview.notes.push_back(tr("battle.attack_n_damage_then_consumed", ability->amount));
  } else if (card->is_spell()) {
    for (AbilityRef ability : card->abilities)
      if (ability->trigger == Trigger::on_cast) add_spell(preview, *ability, unit);
  }
  return preview;
}

UnitPreview BattleState::stats_with(CardRef card, CardRef module) {
  UnitPreview stats{card->attack, card->health, 0};
  if (!module) return stats;
  for (AbilityRef ability : module->abilities) {
    if (ability->trigger != Trigger::on_install) continue;
    if (ability->effect == Effect::bonus_attack) stats.atk = std::max(0, stats.atk + ability->amount);
    if (ability->effect == Effect::bonus_health) stats.hp = std::max(1, stats.hp + ability->amount);
    if (ability->effect == Effect::shield) stats.shield += ability->amount;
  }
  return stats;
}

Unit BattleState::preview_unit_of(CardRef card, int player, int slot, CardRef worn) const {
  const Unit unit = BattleUnit::make(card, player, slot, layout);
  const UnitPreview stats = stats_with(card, worn);
  unit->attack = stats.atk;
  unit->max_hp = unit->hp = stats.hp;
  unit->shield = stats.shield;
  if (worn && !worn->empty()) unit->equipment = worn;
  if (!layout->holds(slot)) return unit;

  if (layout->edge(slot))
    for (AbilityRef ability : _abilities(std::as_const(*unit), Trigger::on_deploy))
      if (ability->effect == Effect::edge_bonus) unit->temp_attack += ability->amount;
  _add_banners(*unit);
  const int lane = layout->lane(slot);
  if (lane_effect(lane) == LaneEffect::deploy && !lane_deploy_used[player][lane] &&
      !deployed_before(*this, player, slot))
    ++unit->shield;
  return unit;
}

UnitPreview BattleState::preview_unit(CardRef card, int player, int slot, CardRef worn) const {
  const Unit unit = preview_unit_of(card, player, slot, worn);
  return {unit->atk(), unit->max_hp, unit->shield};
}

}  // namespace qm
