// A match as a whole: set-up, copies for simulations, the clock of day and night.

#include "core/battle/battle_state.h"

#include <algorithm>
#include <cassert>

#include "core/battle/event.h"
#include "core/catalogue/card_sets.h"

namespace qm {

namespace {

struct LaneTexts {
  LaneEffect effect;
  std::string_view name, rule, short_rule;
};
constexpr std::array<LaneTexts, 10> LANE_TEXTS = {
    {{LaneEffect::bastion, "battle.bastion", "battle.base_first_hit_each_turn", "battle.2_units_first_base_hit"},
     {LaneEffect::regen, "battle.regeneration_field", "battle.end_turn_each_unit_lane",
      "battle.end_turn_units_here_heal"},
     {LaneEffect::breach, "battle.breach", "battle.full_lane_next_base_hit", "battle.full_lane_next_base_hit_2"},
     {LaneEffect::energy, "battle.energy_reserve", "battle.first_unit_defeated_lane_each",
      "battle.first_unit_defeated_here_1"},
     {LaneEffect::deploy, "battle.deployment_zone", "battle.first_unit_deployed_lane_each",
      "battle.first_unit_deployed_here_each"},
     {LaneEffect::unstable, "battle.unstable_field", "battle.unit_attacks_from_lane_takes",
      "battle.attackers_from_here_take_1"},
     {LaneEffect::foundry, "battle.foundry", "battle.foundry_rule", "battle.foundry_short"},
     {LaneEffect::parade_ground, "battle.parade_ground", "battle.parade_ground_rule", "battle.parade_ground_short"},
     {LaneEffect::dark_forest, "battle.dark_forest", "battle.dark_forest_rule", "battle.dark_forest_short"},
     {LaneEffect::crypt, "battle.crypt", "battle.crypt_rule", "battle.crypt_short"}}};

LaneTexts texts_of(LaneEffect effect) {
  for (const LaneTexts& texts : LANE_TEXTS)
    if (texts.effect == effect) return texts;
  return {};
}

}  // namespace

// Names

std::string_view BattleState::lane_name_key(LaneEffect effect) { return texts_of(effect).name; }
std::string_view BattleState::lane_rule_key(LaneEffect effect) { return texts_of(effect).rule; }
std::string_view BattleState::lane_short_key(LaneEffect effect) { return texts_of(effect).short_rule; }
std::string BattleState::lane_name(LaneEffect effect) {
  const std::string_view key = lane_name_key(effect);
  return key.empty() ? std::string(text_of(effect)) : tr(key);
}
std::string BattleState::status_name(Effect status) { return tr("battle.status_" + std::string(text_of(status))); }
std::string BattleState::essence_name(EssenceKind color) { return tr("battle.essence_" + std::string(text_of(color))); }

// Set-up

BattleState::BattleState(LayoutRef board) {
  layout = board;
  for (int player = 0; player < 2; ++player) {
    players[player].index = player;
    players[player].layout = layout;
    players[player].field.resize(layout->size);
  }
}

BattleState::~BattleState() {
  // Units that killed each other refer to each other until their kills are credited.
  for (PlayerState& player : players)
    for (Unit& unit : player.field)
      if (unit) unit->killed_by = nullptr;
}

BattleState& BattleState::operator=(BattleState&&) = default;

void BattleState::_start_afresh() {
  BattleState fresh(layout);
  fresh.turn_mode = turn_mode;
  fresh.objectives_enabled = objectives_enabled;
  fresh.capture_snapshots = capture_snapshots;
  fresh.sim_mode = sim_mode;
  *this = std::move(fresh);
}

void BattleState::setup(const Cards& deck_a, const Cards& deck_b, bool p2_is_ai, int64_t seed,
                        const EquipmentMap& equipment_a, const EquipmentMap& equipment_b, const Loadout& loadout_a,
                        const Loadout& loadout_b) {
  I18n::setup();
  _start_afresh();
  equipment = {WornEquipment(equipment_a), WornEquipment(equipment_b)};
  const uint64_t seed_used = seed >= 0 ? static_cast<uint64_t>(seed) : Rng::random().next();
  rng.reseed(seed_used);

  for (int player = 0; player < 2; ++player) {
    const Cards& deck = player == 0 ? deck_a : deck_b;
    const EquipmentMap& worn = player == 0 ? equipment_a : equipment_b;
    Cards priced;
    for (CardRef card : deck) priced.push_back(_deploy_priced(card, player));
    PlayerState& seat = players[player] = PlayerState(player, std::move(priced), player == 1 && p2_is_ai, layout);
    seat.set_loadout(Characters::resolve(player == 0 ? loadout_a : loadout_b));
    Cards uses_essence = seat.deck;
    for (CardRef card : seat.reprisal_sources()) uses_essence.push_back(card);
    seat.essence_mask = CardDB::essence_mask(uses_essence, worn);
  }
  if (objectives_enabled) {
    const size_t lives = std::min(players[0].life_max.size(), players[1].life_max.size());
    objectives = Objectives::generate(seed_used, static_cast<int>(lives) - 1, location_count());
  }
  players[0].display_name = tr(p2_is_ai ? "battle.player" : "battle.player_1");
  players[1].display_name = tr(p2_is_ai ? "battle.ai" : "battle.player_2");

  for (PlayerState& player : players) {
    _shuffle(player.deck);
    for (int i = 0; i < START_HAND; ++i) _draw(player, false);
  }
  _open_reserve(deck_a, deck_b);
  _draw_lane_effects();
  if (turn_mode) {
    _draw(players[1], false);
    players[1].energy = 1;
  }
  start_turn();
}

void BattleState::_draw_lane_effects() {
  std::vector<LaneEffect> pool = drawn_lane_effects();
  if (turn_mode) std::erase(pool, LaneEffect::breach);  // it is armed when both seats' orders have been resolved
  rift_pool.assign(pool.begin(), pool.end());
  _shuffle(pool);
  lane_effects.assign(pool.begin(), pool.begin() + std::min<size_t>(pool.size(), layout->locations));
  if (lane_effects.has(LaneEffect::dark_forest)) moon_start = 1;
  _ev([&] {
    std::vector<std::string> names;
    for (LaneEffect effect : lane_effects) names.push_back(lane_name(effect));
    return Event(EventKind::setup, tr("battle.lanes_s", join(names, ", ")));
  });
}

namespace {
std::vector<LaneEffect> with_brought(const std::vector<std::string>& brought) {
  constexpr auto& ALL_LANE_EFFECTS = BattleState::ALL_LANE_EFFECTS;
  constexpr size_t BASE_LANE_EFFECTS = BattleState::BASE_LANE_EFFECTS;
  std::vector<LaneEffect> drawn;
  for (size_t i = 0; i < ALL_LANE_EFFECTS.size(); ++i)
    if (i < BASE_LANE_EFFECTS || contains(brought, text_of(ALL_LANE_EFFECTS[i]))) drawn.push_back(ALL_LANE_EFFECTS[i]);
  return drawn;
}
}  // namespace

std::vector<LaneEffect> BattleState::drawn_lane_effects() { return with_brought(CardSets::brought("locations")); }
std::vector<LaneEffect> BattleState::drawn_lane_effects(const std::vector<std::string>& released) {
  return with_brought(CardSets::brought("locations", released));
}

// Copies

std::unique_ptr<BattleState> BattleState::duplicate_for_sim() const {
  auto copy = std::make_unique<BattleState>(layout);
  copy_for_sim(*copy);
  return copy;
}

void BattleState::copy_for_sim(BattleState& into) const {
  // Copies are made between steps: no step may have left notes, since these refer to units of this match.
  assert(_hurt.empty() && _reactions.empty() && _late_discharges.empty() && _discharging == 0 && !_resolving);
  into._forget_notes();
  static_cast<MatchFacts&>(into) = *this;
  for (PendingReprisal& reprisal : into.open_reprisals) reprisal.taker = nullptr;  // a unit of this match
  for (int player = 0; player < 2; ++player) into.players[player].copy_for_sim(players[player]);
  into.sim_mode = true;
  into.metrics = {};
  into.credit_log = {};
}

void BattleState::_forget_notes() {
  _begin_resolution();
  _order_failed = _flushing = _ending_turn = _resolving = _resolving_reprisals = false;
  _spell_caster = _crediting_player = -1;
  _crediting = nullptr;
  _discharging = _cascade = 0;
  _hurt.clear();
  _reactions.clear();
  _late_discharges.clear();
  _risen.clear();
  _killers.clear();
  _aura_set = true;
}

// The clock

bool BattleState::night_on(int round, int start) {
  return start > 0 && round >= start && (round - start) / MOON_TURNS % 2 == 1;
}

int BattleState::moon_turns_left() const {
  return moon_awake() ? MOON_TURNS - std::max(0, round_num() - moon_start) % MOON_TURNS : 0;
}

void BattleState::wake_moon(int player, int slot) {
  if (moon_awake() || turn < 1) return;
  moon_start = round_num();
  _ev([&] {
    return Event(EventKind::moon_wake, tr("battle.moon_wakes"), player, slot).with("moon_start", moon_start);
  });
}

// Equipment

WornEquipment::WornEquipment(EquipmentMap map) {
  if (map.empty()) return;
  _data = Shared<Data>(new Data);
  for (const auto& [name, module] : map) _data->by_name.emplace_back(name_id(name), module);
  _data->map = std::move(map);
}

const EquipmentMap& WornEquipment::map() const {
  static const EquipmentMap nothing;
  return _data ? _data->map : nothing;
}

}  // namespace qm
