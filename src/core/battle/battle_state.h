// One match between seat 0 and seat 1, and every rule that works on it. Drivers set it up and lead it from turn to
// turn; computer opponents simulate it on copies that record nothing. The public part comes first, then the engine's
// own steps, which tests reach by deriving from the class. Each group has its own source file.
#pragma once

#include <array>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/battle/match_facts.h"
#include "core/battle/order.h"
#include "core/battle/player_state.h"
#include "core/catalogue/objectives.h"
#include "core/catalogue/rule_tables.h"

namespace qm {

struct Event;
struct Snapshot;
enum class EventKind : uint16_t;

class BattleState : public MatchFacts {
 public:
  static constexpr int MAX_LIFE = qm::MAX_LIFE;
  static constexpr int MAX_MANA = 10;
  static constexpr int HAND_LIMIT = 8;
  static constexpr int START_HAND = 4;
  static constexpr int DRAWS_PER_TURN = 1;
  static constexpr int RIFT_TURNS = 3;  // between two changes of a location by a rift
  static constexpr int MAX_ORDERS = 8;  // of a computer opponent in one turn
  static constexpr int BREACH_BONUS = 2;
  static constexpr int MOON_TURNS = 2;  // rounds of a day, and of a night
  static constexpr int TERROR_TURNS = 1;
  // Composed abilities with these triggers still act when their unit is dead or gone.
  static constexpr std::array POSTHUMOUS_TRIGGERS = {Trigger::on_death, Trigger::on_take_damage};

  // The effects of locations. The last four are drawn only once their expansion is released.
  static constexpr std::array ALL_LANE_EFFECTS = {
      LaneEffect::bastion,  LaneEffect::regen,   LaneEffect::breach,        LaneEffect::energy,      LaneEffect::deploy,
      LaneEffect::unstable, LaneEffect::foundry, LaneEffect::parade_ground, LaneEffect::dark_forest, LaneEffect::crypt};
  static constexpr size_t BASE_LANE_EFFECTS = 6;
  static std::vector<LaneEffect> drawn_lane_effects();  // that a match may draw in this build
  static std::vector<LaneEffect> drawn_lane_effects(const std::vector<std::string>& released);

  // Texts as they are shown. The keys of a location's name, full rule and short rule are empty for an unknown effect.
  static std::string_view lane_name_key(LaneEffect effect);
  static std::string_view lane_rule_key(LaneEffect effect);
  static std::string_view lane_short_key(LaneEffect effect);
  static std::string lane_name(LaneEffect effect);
  static std::string status_name(Effect status);
  static std::string essence_name(EssenceKind color);
  static std::string keyword_text(Keyword keyword);
  static std::string duration_text(const Ability& effect);  // " this turn", or nothing for a change that lasts
  static std::string turns_text(int count);                 // "2 turns"

  // ----- Match: set-up, copies, the day and night clock (battle_state.cpp)
  explicit BattleState(LayoutRef board = BoardLayout::classic());
  explicit BattleState(std::string_view layout_id) : BattleState(BoardLayout::get_layout(layout_id)) {}
  ~BattleState();
  BattleState(const BattleState&) = delete;  // see copy_for_sim
  BattleState& operator=(const BattleState&) = delete;

  // Starts a new match on this object. Set `turn_mode`, `objectives_enabled`, `capture_snapshots` and `sim_mode`
  // before. A seed below 0 means a random one.
  void setup(const Cards& deck_a, const Cards& deck_b, bool p2_is_ai, int64_t seed = -1,
             const EquipmentMap& equipment_a = {}, const EquipmentMap& equipment_b = {}, const Loadout& loadout_a = {},
             const Loadout& loadout_b = {});

  // A copy for a simulation, made between two steps: it goes on as this match would, with the same draws, but records
  // nothing and has no objectives. Copying into a match that has been used before costs no allocation.
  std::unique_ptr<BattleState> duplicate_for_sim() const;
  void copy_for_sim(BattleState& into) const;
  void reseed_sim(uint64_t seed) { rng.reseed(seed); }

  // Time is counted in rounds: a turn, or two turns in the alternating mode.
  static bool night_on(int round, int start = 1);
  static bool nightfall_on(int round, int start = 1) { return night_on(round, start) && !night_on(round - 1, start); }
  static std::string_view moon_key(int round, int start = 1) {
    return night_on(round, start) ? "battle.night" : "battle.day";
  }
  int round_num() const { return turn_mode ? (turn + 1) / 2 : turn; }
  bool is_night() const { return night_on(round_num(), moon_start); }
  bool moon_awake() const { return moon_start > 0; }
  int moon_turns_left() const;  // rounds left of this day or night
  void wake_moon(int player = -1, int slot = -1);

  // ----- What happened (events.cpp)
  std::vector<Event> flush_events();
  std::shared_ptr<const Snapshot> snapshot() const;

  // ----- Programming orders (orders.cpp). A side of -1 is the seat's own.
  bool can_program(int player) const { return !is_over() && !players[player].locked; }
  Refusal validate_play(int player, int hand_index, int slot, int target_side = -1) const;  // ignores essence
  Refusal validate_order(int player, int hand_index, int slot, int target_side = -1, const Payment& payment = {},
                         const GainColors& gain_colors = {}) const;
  Refusal program_order(int player, int hand_index, int slot, int target_side = -1, const Payment& payment = {},
                        const GainColors& gain_colors = {});
  static bool draws_now(CardRef card) { return card->draws_now; }
  bool order_is_final(int player, int order_index) const;
  int order_index_at(int player, int slot) const;  // the first unit or module order there, or -1

  // In the alternating mode an accepted evolution happens at once.
  Refusal validate_evolution(int player, int slot, std::string_view route_id, const Payment& payment = {}) const;
  Refusal program_evolution(int player, int slot, std::string_view route_id, const Payment& payment = {});
  std::vector<EvolutionOption> evolution_options(int player, int slot) const;
  std::vector<EssenceTarget> essence_targets(int player, EssenceKind color) const;

  bool cancel_order(int player, int order_index);  // with every order that depends on it
  std::vector<int> cancel_indices(int player, int order_index) const;
  std::vector<int> order_dependencies(int player, int order_index) const;  // ids of the orders it waits for
  Refusal validate_retarget(int player, int order_index, int slot, int target_side = -1, const Payment& payment = {},
                            const GainColors& gain_colors = {});  // leaves the match as it was
  Refusal retarget_order(int player, int order_index, int slot, int target_side = -1, const Payment& payment = {},
                         const GainColors& gain_colors = {});

  // ----- The turn (turn.cpp)
  void start_turn();
  bool lock_in(int player);  // whether both seats are locked now
  bool both_locked() const { return players[0].locked && players[1].locked; }
  void resolve_turn();
  bool is_over() const { return winner != NO_WINNER; }
  void forfeit(int player);
  std::vector<ObjectiveView> objective_view() const;

  // The alternating mode plays a card at once (turn.cpp) and attacks (turn_mode.cpp). A target slot of -1 is the
  // rival's base.
  Refusal play_now(int player, int hand_index, int slot, int target_side = -1, const Payment& payment = {},
                   const GainColors& gain_colors = {});
  Refusal validate_attack(int player, int slot, int target_slot) const;
  Refusal attack(int player, int slot, int target_slot);
  Refusal end_turn(int player);

  // ----- Costs and the mulligan (card_economy.cpp)
  // `foundry_slots`: slots whose foundry discount is already taken; null: found from the seat's orders.
  int play_cost(int player, CardRef card, int slot, const std::vector<int>* foundry_slots = nullptr) const;
  bool foundry_discounts(int player, CardRef card, int slot, const std::vector<int>* foundry_slots = nullptr) const;
  int preview_cost(CardRef card, int player) const;  // as shown in the hand
  Refusal mulligan(int player, const std::vector<int>& hand_indices);

  // ----- Essence: free points, promises, prices (essence.cpp, essence_plan.cpp)
  int unassigned_essence(int player) const { return players[player].essence_unassigned; }
  Refusal validate_assignment(int player, const GainColors& colors) const;
  Refusal assign_essence(int player, const GainColors& colors);
  Essence public_essence(int player) const;  // only colors that the seat has revealed
  EssencePool essence_pool(int player) const;
  std::vector<OpenCredit> essence_credits(int player) const;
  EssencePlan essence_plan(int player, const Price& price, const Payment& payment = {}) const;
  std::vector<CreditSource> credit_sources(int player, CardRef card, int slot) const;
  int any_points(int player, CardRef card, int slot) const;  // of any color that the card would give there

  // ----- Who stands where, and what is free (abilities.cpp, placements.cpp)
  int field_size() const { return layout->size; }
  int location_count() const { return layout->locations; }
  SlotRange lane_slots(int lane) const { return layout->lane_slots(lane); }
  LaneEffect lane_effect(int lane) const {  // none outside the board
    return static_cast<unsigned>(lane) < lane_effects.size() ? lane_effects[lane] : LaneEffect::none;
  }
  int lane_towards(LaneMove where, int lane) const;  // from a location; it may be the same one
  PlayerState& rival_of(int player) { return players[1 - player]; }
  const PlayerState& rival_of(int player) const { return players[1 - player]; }
  Unit unit_at(int player, int slot) const {  // null outside the board too
    return layout->holds(slot) ? players[player].field[slot] : Unit();
  }
  Unit living_at(int player, int slot) const;
  bool in_place(const BattleUnit& unit) const { return players[unit.owner].field[unit.slot] == &unit; }
  bool on_duty(const BattleUnit& unit) const { return !unit.dead && in_place(unit); }  // alive and in its slot
  Units lane_units_of(const PlayerState& player, int lane) const;
  Units lane_allies(const BattleUnit& unit) const;  // without the unit itself
  Unit first_ally_in_lane(const BattleUnit& unit) const;
  bool taunted(int side) const;      // a visible unit with taunt stands there
  int titan_shadow(int slot) const;  // the second slot that a titan there keeps free, or -1
  int extra_slot(CardRef card, int slot) const { return card->is_titan() ? titan_shadow(slot) : -1; }
  bool slot_blocked(const PlayerState& player, int slot) const;
  static bool replaces_module(CardRef card) { return card->replaces_module; }
  static UseMode effect_mode(AbilityRef ability) { return ability->mode; }

  // ----- Previews (previews.cpp). Nothing in the match changes.
  CardPreview preview_card(CardRef card, const BattleUnit* unit, CardRef equipment = nullptr) const;
  Unit preview_unit_of(CardRef card, int player, int slot, CardRef equipment = nullptr) const;
  UnitPreview preview_unit(CardRef card, int player, int slot, CardRef equipment = nullptr) const;
  static UnitPreview stats_with(CardRef card, CardRef module);  // a card's numbers with a module put on
  static int cost_with(CardRef unit, CardRef worn);             // equipment may change its wearer's cost

  // ----- Call these after placing units by hand
  void refresh_auras();   // auras.cpp
  void resolve_deaths();  // deaths.cpp

  // ----- The match, with all that MatchFacts holds
  std::array<PlayerState, 2> players;
  SmallVec<Deployed, 6> arrivals;  // of the last turn

  // What is recorded; set by the driver before `setup`
  bool objectives_enabled = false;
  bool capture_snapshots = false;
  bool sim_mode = false;   // no events, no texts
  bool is_mirror = false;  // of a match on a server, which alone knows the next card of a deck
  std::vector<Event> events;

  std::vector<OpenObjective> objectives;
  std::array<Metrics, 2> metrics{};
  std::vector<ObjectiveView> mirror_objectives;  // as a server has sent them
  CreditLog credit_log;

 protected:
  // ===== Steps inside the engine

  // ----- Set-up, copies, whose turn it is (battle_state.cpp)
  void _start_afresh();  // resets every field but those that the driver sets
  void _draw_lane_effects();
  void _forget_notes();
  void _wake_moon_for(CardRef card, int player, int slot) {  // when the card's rules mention the night
    if (card->reads_moon) wake_moon(player, slot);
  }
  BattleState& operator=(BattleState&&);
  // In the alternating mode only the active seat takes part in the steps of a turn.
  using Seats = SmallVec<int, 2>;
  Seats _by_priority() const { return {reveal_first, 1 - reveal_first}; }
  Seats _turn_players() const { return turn_mode ? Seats{active} : Seats{0, 1}; }
  Seats _turn_players_by_priority() const { return turn_mode ? Seats{active} : _by_priority(); }

  // ----- Events (events.cpp)
  // `make` returns the event. A simulation never calls it, so all work for the text belongs inside.
  template <class Make>
  void _ev(Make&& make) {
    if (!sim_mode) _record(make());
  }
  void _record(Event event);

  // ----- Programming orders (orders.cpp)
  Refusal _move_order(int player, int order_index, int slot, int target_side, const Payment& payment,
                      const GainColors& gain_colors, bool keep);
  void _draw_at_once(PlayerState& seat, Order& order);

  // ----- The turn (turn.cpp)
  Refusal _turn_error(int player) const;
  void _start_seat(int player, AbilityQueue& queue);
  void _turn_moon();
  void _night_stealth(BattleUnit& unit);  // in a dark forest at night
  void _begin_resolution();               // empties what orders note about each other
  void _note_evolving(int player, const Order& order);
  void _resolve_now(int player, Order order);

  // ----- Carrying out an order (resolve_order.cpp)
  void _resolve_order(int player, const Order& order);
  void _fail_order(int player, const Order& order, bool revealed = true);
  Unit _order_target(int player, const Order& order) const;  // the unit it acts on now, or null
  void _fail_unpaid(int player, const Order& order);
  Unit _equipped_unit(CardRef card, int player, int slot);
  void _tell_arrival(const char* text_key, const BattleUnit& unit);
  void _apply_install_effects(BattleUnit& unit, CardRef module);
  void _deploy(int player, const Order& order);
  void _install_module(int player, const Order& order);
  void _evolve(int player, const Order& order);
  void _spell_cast_triggers(int player);

  // ----- Titans, revivals, contracts, the reserve, rifts (placements.cpp)
  bool _open_slot(const PlayerState& player, int slot) const;  // empty, without an order, not blocked
  bool _titan_fits(const PlayerState& player, CardRef card, int slot) const;
  static int _revivable_index(const PlayerState& player);  // the newest unit card of its graveyard, or -1
  void _revive(int player, const Order& order);
  void _revive_unit(int player, int graveyard_index, int slot);
  void _end_contracts();
  void _open_reserve(const Cards& deck_a, const Cards& deck_b);
  void _hire(int player);
  void _plunder(int player);
  void _mutate(BattleUnit& unit, CardRef form);
  void _open_rift(int lane);
  void _turn_rifts();

  // ----- Spells (spells.cpp)
  Refusal _validate_spell(int player, CardRef card, int slot, int side) const;
  Refusal _validate_revive(int player, CardRef card, int slot, int side) const;
  Refusal _validate_unit_spell(int player, CardRef card, int slot, int side) const;
  static bool _aims_at_base(CardRef card) { return card->aims_at_base; }
  static bool _only_revives(CardRef card) { return card->only_revives; }
  static int _side_or(int target_side, int player) { return target_side >= 0 ? target_side : player; }
  void _cast_spell(int player, const Order& order);
  void _cast_on_unit(int player, const Order& order);
  void _cast_on_lane(int player, const Order& order);
  void _cast_on_base(int player, const Order& order);
  void _cast_on_slot(int player, const Order& order);
  void _cast_global(int player, const Order& order);
  bool _serve_caster(int player, AbilityRef ability);  // applies an effect that needs no target; false: it needs one

  // ----- Objectives (objectives.cpp). Steps that count are wrapped in _obj_begin and _obj_end.
  ObjectiveMark _obj_begin() const;
  void _obj_end(const ObjectiveMark& mark, int actor, bool spell = false, int slot = -1);
  void _obj_count_order(int player, const Order& order);
  void _obj_progress(int slot);
  void _obj_check();
  void _obj_reward(int player, const std::string& card_name);

  // ----- Combat (combat.cpp)
  void _combat_window(bool quick, Units& done);  // a unit that attacked in one does not attack in the next
  void _resolve_clash(Clash& clash);
  class Exchange;  // one clash
  Attack _declare(const Unit& attacker, int target_player) const;
  void _strike_again(Clash& clash) const;
  void _targeted(Attack& attack);  // the target's shields for being attacked
  bool _gone(const BattleUnit& unit, int life, int slot) const {
    return _felled(unit, life) || !(players[unit.owner].field[slot] == &unit);
  }
  static bool _felled(const BattleUnit& unit, int life) { return unit.dead || unit.charge_life != life; }

  // ----- End of turn (end_of_turn.cpp)
  void _end_of_turn();
  void _tick_damage(const Unit& unit, int& ticks, EventKind kind, const char* text_key);
  void _damage_over_time(int player);
  void _regenerate(int player);
  void _turn_end_effect(BattleUnit& unit, const Ability& ability);  // ritual and plated
  void _clear_turn_bonuses(BattleUnit& unit);

  // ----- Lives, reprisals, the winner (lives.cpp)
  void _report_life(PlayerState& player, PlayerState::Hit hit, const Unit& taker = nullptr);
  void _run_reprisals();
  void _reprise(const PendingReprisal& reprisal);
  void _check_winner();

  // ----- Draws (card_economy.cpp)
  Refusal _placement_error(const PlayerState& player, CardRef card, int slot) const;
  void _draw(PlayerState& player, bool counted = true);
  void _draw_cards(int player, int amount);
  void _tell_draw(int player, int drawn);
  bool _take_in_hand(PlayerState& player, CardRef card);  // false: the hand was full
  void _gain_crystal(int player);
  void _give_card(int player, CardRef card, int amount);
  void _fatigue(PlayerState& player);
  CardRef _deploy_priced(CardRef card, int player) const;  // the card at the cost that its equipment makes
  template <class List>
  void _shuffle(List& list) {
    rng.shuffle(list);
  }

  // ----- Modules and lane energy (modules.cpp). `source` is the card of the unit or spell that causes it.
  void _use_module(BattleUnit& unit, Holder kind, const Abilities& acted);
  bool _strip_module(Unit target, ModuleScope scope, CardRef source);  // target may be null; whether one was removed
  void _expire_module(BattleUnit& unit);
  void _reactivate_modules(BattleUnit& unit, const Ability& effect, CardRef source);
  void _grant_lane_energy(const BattleUnit& fallen);
  void _deploy_zone_shield(int player, BattleUnit& unit);

  // ----- Charges (charges.cpp)
  void _charge(Unit unit, Trigger trigger, int survived = 0);
  void _gain_counter(Unit unit, Counter counter, int points);
  void _check_charges(Unit unit);
  void _discharge(Unit unit, Counter counter, int threshold, bool reset);
  void _discharge_effect(const Unit& unit, AbilityRef part);
  void _release(const LateDischarge& discharge);
  void _run_late_discharges();
  bool _still_charging(const BattleUnit& unit, int life) const;
  // Every damage to a unit is marked; `damage` is what passed its shield. A blow also triggers the unit's reactions.
  void _mark_hurt(Unit unit, int damage, bool blow = true, Unit attacker = nullptr);
  void _flush_hurt();

  // ----- Composed abilities and their parts (parts.cpp)
  // `context` carries what the trigger knows (attacked, attacker, summons); the rest is filled in.
  void _run_composed(Unit unit, const Abilities& abilities, PartContext context = {});
  void _run_cast(int player, CardRef card, AbilityRef ability, PartContext context = {});
  void _run_queued(const AbilityQueue& queue);
  bool _spend(BattleUnit& unit, AbilityRef ability);  // pays its price and counts one use, if both are possible
  bool _pay_price(BattleUnit& unit, AbilityRef ability);
  void _run_parts(const std::vector<AbilityRef>& parts, const PartContext& context);
  void _run_part(AbilityRef part, const PartContext& context);
  Units _victims(Aim aim, const PartContext& context) const;
  void _act_on_base(AbilityRef part, const PartContext& context, int seat);
  void _summon_tokens(AbilityRef part, const PartContext& context);
  void _revive_card(AbilityRef part, const PartContext& context);
  void _apply_part(AbilityRef part, Unit victim, const PartContext& context);
  Essence _take_essence(int player, EssenceKind color, int amount, EssenceKind keep = EssenceKind::none);
  void _convert_essence(int player, EssenceKind from, EssenceKind to, int amount, int slot);
  void _steal_essence(int player, EssenceKind color, int amount, int slot);

  // ----- Essence: gains, free points, promises (essence.cpp, essence_plan.cpp)
  void _essence_trigger(const Unit& unit, Trigger trigger, int survived = 0, Holder only = Holder::none);
  void _gain_essence(int player, EssenceKind color, int points, int slot);
  void _hold_essence(int player, int points, int slot, bool moved = false);
  // Reveals the color and records a movement. The text takes the seat, the points, the color and, if given, `named`.
  void _move_event(int player, EssenceKind color, int points, const char* reason, int slot, const char* text_key,
                   CardRef named = nullptr);
  void _reveal_color(int player, EssenceKind color);
  EssenceKind _auto_color(int player, const Essence& extra = {}) const;
  void _auto_assign(int player);
  void _publish_assignments(int player);
  void _show_essence(int player, const Order& order);
  void _spell_essence(int player, const Order& order);
  bool _confirm_deploy_credit(const Unit& unit, const UseKey& source);
  void _confirm_credit(int player, const Order& order, int credit, int slot);
  void _revoke_credit(int player, const Order& order);
  bool _lost_credit(int player, const Order& order) const;
  void _refund_essence(int player, const Order& order);
  int _credit_used(int player, int order_id, int credit) const;  // points that orders have taken from it
  Refusal _validate_gain_colors(int player, CardRef card, int slot, const GainColors& colors) const;
  SmallVec<Credit, 1> _credit_of(int player, CardRef card, int slot, const GainColors& colors) const;
  // The color that pays a point which several colors may pay; none when no color has a point left.
  static EssenceKind _flexible_color(const Essence& real, const Essence& total, const Essence& chosen,
                                     std::span<const EssenceKind> allowed = ESSENCE_COLORS);

  // ----- What an effect does to a unit or to the caster's side (spell_effects.cpp)
  // Records a change to one unit, whose text names the unit first. A blocked change has no fields.
  template <class... Args>
  void _tell(EventKind kind, const char* text_key, const BattleUnit& unit, Args&&... args);
  void _tell_blocked(const char* text_key, const BattleUnit& unit);
  void _apply_spell_effect(CardRef card, const Ability& effect, Unit unit, bool from_spell = true);
  void _apply_global_effect(int player, CardRef card, const Ability& effect);
  void _spell_damage(CardRef card, BattleUnit& unit, int amount, int source_player);
  void _spell_hits_base(int caster, CardRef card, PlayerState& base, int amount);
  void _spell_heals_base(CardRef card, PlayerState& base, int amount);
  void _apply_status(BattleUnit& unit, Effect status, int amount, CardRef source, bool in_combat = false);
  void _proliferate(BattleUnit& unit, CardRef source, int amount = 1);
  void _mark_prey(BattleUnit& unit, CardRef source);
  void _lower_health(BattleUnit& unit, int amount);
  void _grant_keyword(BattleUnit& unit, const Ability& effect);
  void _push(Unit unit, CardRef card);
  void _move_lane(Unit unit, CardRef card, LaneMove where);
  int _free_slot_in_lane(const PlayerState& player, const BattleUnit& unit) const;
  void _relocate(const Unit& unit, int slot, CardRef card);
  void _swap_stats(BattleUnit& unit);
  void _return_to_hand(Unit unit, CardRef card);

  // ----- Which abilities answer (abilities.cpp)
  // The abilities of a unit that answer a trigger now. With `fire` this uses up its modules.
  Abilities _abilities(BattleUnit& unit, Trigger trigger, bool fire = false);
  Abilities _abilities(const BattleUnit& unit, Trigger trigger) const;
  template <class Used>
  Abilities _answers(const BattleUnit& unit, Trigger trigger, Used&& used) const;
  bool _met(const BattleUnit& unit, AbilityRef ability) const;  // its condition holds
  Surroundings _surroundings(const BattleUnit& unit) const;
  static void _credit(const Unit& victim, bool was_dead, const Unit& killer);

  // ----- Damage (damage.cpp)
  int _mitigate(BattleUnit& target, int amount, bool piercing = false);
  bool _barrier_blocks(BattleUnit& unit, int amount);
  static int _excess(const BattleUnit& target, int damage, bool piercing, Projection& projection);
  int _guard_base(PlayerState& player, int amount);
  bool _bastion_active(int player) const;
  void _arm_breaches();
  int _breach_bonus(const BattleUnit& attacker);

  // ----- Arrival (deploy.cpp)
  void _deploy_effects(Unit unit);
  void _arrive(const Unit& unit, AbilityRef ability);
  void _shield_lane(const BattleUnit& unit, int amount);
  void _heal_lane(const BattleUnit& unit, int amount);
  void _death_hit(const Unit& source, const Unit& target, int amount);  // the caller resolves deaths

  // ----- Deaths and tokens (deaths.cpp)
  bool _any_dead() const;
  Units _units_in_order() const;  // slot by slot, seat 0 first; the dead too
  void _summon(const Summon& summon);
  void _bury(const Unit& unit);  // it does not rise again
  void _end_cascade();
  void _credit_kills();
  bool _crypt_returns(const BattleUnit& unit) const;
  void _rebirth(BattleUnit& unit);
  void _death_effects(Unit unit, SummonList& summons);

  // ----- Standing effects (auras.cpp)
  void _raise_banner(const BattleUnit& unit, int amount);
  void _hold_bonus(const Unit& holder, AbilityRef part);
  static void _set_aura_health(BattleUnit& unit, int wanted);
  static bool _has_standing(const BattleUnit& unit);
  void _add_banners(BattleUnit& unit) const;  // those of its neighbours, to a preview

  // ===== Notes of the step that is running; empty between steps
  // Orders
  SmallVec<Evolving, 2> _evolving;
  bool _order_failed = false;
  int _spell_caster = -1;
  // Essence
  int _crediting_player = -1;  // the seat and the order being resolved
  const Order* _crediting = nullptr;
  SmallVec<CreditKey, 4> _confirmed, _revoked;
  SmallVec<OrderKey, 8> _shown;
  // Charges and answers to damage
  SmallVec<Unit, 4> _hurt;
  SmallVec<Reaction, 2> _reactions;
  bool _flushing = false;
  int _discharging = 0;  // discharges and lists of parts that are running, one inside the other
  int _cascade = 0;
  bool _ending_turn = false;
  SmallVec<LateDischarge, 2> _late_discharges;
  // Deaths and reprisals
  bool _resolving = false;
  SmallVec<Unit, 4> _risen;  // each unit comes back only once in a cascade
  SmallVec<KillerOf, 4> _killers;
  bool _resolving_reprisals = false;
  // Standing effects
  bool _aura_set = true;  // some unit holds aura values
};

}  // namespace qm
