#include "core/battle/player_state.h"

#include <algorithm>

#include "core/i18n.h"

namespace qm {

PlayerState::PlayerState() : layout(BoardLayout::classic()), life_hp{MAX_LIFE, MAX_LIFE}, life_max{MAX_LIFE, MAX_LIFE} {
  field.resize(layout->size);
}

PlayerState::PlayerState(int index, Cards deck, bool is_ai, LayoutRef layout) : PlayerState() {
  this->index = index;
  this->deck = std::move(deck);
  this->is_ai = is_ai;
  this->layout = layout;
  display_name = tr("battle.player_n", index + 1);
  field.resize(layout->size);
}

void PlayerState::set_loadout(const ResolvedLoadout& loadout) {
  character = loadout.character;
  life_max.assign(loadout.lives.begin(), loadout.lives.end());
  life_hp = life_max;
  reprisals.assign(loadout.reprisals.begin(), loadout.reprisals.end());
}

Cards PlayerState::reprisal_sources() const {
  Cards sources(reprisals.begin(), reprisals.end());
  for (CardRef reprisal : reprisals)
    for (AbilityRef ability : reprisal->abilities)
      for (AbilityRef part : ability->effects)
        if (part->given) sources.push_back(part->given);
  return sources;
}

// Lives

PlayerState::Hit PlayerState::damage_base(int amount) {
  if (lost || amount <= 0 || life_hp.empty()) return Hit::none;
  int& life = life_hp[life_index];
  life = std::max(0, life - amount);
  if (life > 0) return Hit::none;
  if (life_index + 1 < static_cast<int>(life_hp.size())) {
    ++life_index;
    return Hit::life_lost;
  }
  lost = true;
  return Hit::out;
}

void PlayerState::heal_base(int amount) {
  if (!lost && !life_hp.empty()) life_hp[life_index] = std::min(life_hp[life_index] + amount, life_max[life_index]);
}

// Units

Units PlayerState::alive_units() const {
  Units alive;
  for (const Unit& unit : field)
    if (unit && !unit->dead) alive.push_back(unit);
  return alive;
}

int PlayerState::alive_count() const {
  return static_cast<int>(
      std::count_if(field.begin(), field.end(), [](const Unit& unit) { return unit && !unit->dead; }));
}

// Orders

namespace {
int order_at(const Orders& orders, OrderKind kind, int slot) {
  for (size_t i = 0; i < orders.size(); ++i)
    if (orders[i].kind == kind && orders[i].slot == slot) return static_cast<int>(i);
  return -1;
}
}  // namespace

int PlayerState::unit_order_at(int slot) const { return order_at(orders, OrderKind::unit, slot); }
int PlayerState::module_order_at(int slot) const { return order_at(orders, OrderKind::module, slot); }
int PlayerState::evolution_order_at(int slot) const { return order_at(orders, OrderKind::evolve, slot); }
bool PlayerState::has_order_at(int slot) const { return unit_order_at(slot) >= 0 || module_order_at(slot) >= 0; }

int PlayerState::cards_in_orders() const {
  return static_cast<int>(
      std::count_if(orders.begin(), orders.end(), [](const Order& order) { return order.kind != OrderKind::evolve; }));
}

PlayerState::Known PlayerState::known_to_rival() const {
  Known known{mana, static_cast<int>(hand.size()) + cards_in_orders(), static_cast<int>(deck.size())};
  for (const Order& order : orders) {
    known.mana += order.cost;
    known.hand -= order.drawn_landed;
    known.deck += order.drawn_n;
  }
  return known;
}

// Copies

PlayerState PlayerState::display_copy() const {
  PlayerState copy = *this;
  for (Unit& unit : copy.field) unit = nullptr;
  copy.orders.clear();
  copy.next_order_id = 0;
  copy.essence_credit = copy.essence_public = {};
  return copy;
}

void PlayerState::copy_for_sim(const PlayerState& source) {
  Field units = std::move(field);  // this seat's own units, to be overwritten
  *this = source;
  for (uint32_t slot = 0; slot < field.size(); ++slot) {
    if (!source.field[slot]) continue;
    if (slot < units.size() && units[slot] && units[slot]->owners() == 1) {
      units[slot]->copy_for_sim(*source.field[slot]);
      field[slot] = std::move(units[slot]);
    } else {
      field[slot] = source.field[slot]->duplicate_for_sim();
    }
  }
}

PlayerState PlayerState::duplicate_for_sim() const {
  PlayerState copy;
  copy.copy_for_sim(*this);
  return copy;
}

}  // namespace qm
