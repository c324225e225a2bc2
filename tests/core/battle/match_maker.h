// For tests of the rules: cards from short records, and a match whose board a test sets up piece by piece.
//
//   Duel match;
//   Unit wolf = match.put(0, 4, unit_card("Wolf", 3, 2));
//   match.put(1, 4, unit_card("Thorns", 0, 5, {ability("on_take_damage", "return_damage", 1)}));
//   match.resolve();
//   EXPECT_EQ(wolf->hp, 1);
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "core/battle/battle_state.h"
#include "core/battle/event.h"
#include "core/catalogue/card_db.h"

namespace qm {

// Records
inline Json ability(std::string_view trigger, std::string_view effect, int amount = 0, const Json& more = {}) {
  // Fields in `more` replace those of the same name, the amount included. Left out, it is not an
  // object and changes nothing.
  Json record = {{"trigger", trigger}, {"effect", effect}, {"amount", amount}};
  if (more.is_object()) record.update(more);
  return record;
}
inline Json part(std::string_view effect, std::string_view target, int amount = 0, const Json& more = {}) {
  Json record = {{"effect", effect}, {"amount", amount}};
  // An empty target leaves the field out altogether, so the record does not name an aim.
  if (!target.empty()) record["target"] = target;
  if (more.is_object()) record.update(more);
  return record;
}
inline Json composed(std::string_view trigger, std::vector<Json> parts, const Json& more = {}) {
  Json record = {{"trigger", trigger}, {"effect", "composed"}, {"effects", parts}};
  if (more.is_object()) record.update(more);
  return record;
}

// Cards. `more` adds or replaces fields of the record: {{"keywords", {"taunt"}}, {"siege", 2}}.
inline CardRef make_card(std::string_view type, std::string_view name, std::vector<Json> abilities, const Json& more) {
  // Tests give only what matters to them, and the rest is a neutral card of cost 1. `more` is
  // merged before normalize_card, so replaced fields are normalised too. No schema check is called
  // here, which lets a test use values that printed cards would not have.
  Json record = {{"name", name}, {"type", type}, {"faction", "neutral"}, {"cost", 1}, {"abilities", abilities}};
  if (more.is_object()) record.update(more);
  return intern_card(CardDB::normalize_card(record));
}
inline CardRef unit_card(std::string_view name, int attack, int health, std::vector<Json> abilities = {},
                         const Json& more = {}) {
  // Merged in two steps: `more` overrides attack and health here, and the result then overrides
  // the defaults of make_card.
  Json fields = {{"attack", attack}, {"health", health}};
  if (more.is_object()) fields.update(more);
  return make_card("unit", name, std::move(abilities), fields);
}
inline CardRef spell_card(std::string_view name, std::string_view target, std::vector<Json> abilities,
                          const Json& more = {}) {
  Json fields = {{"target", target}};
  if (more.is_object()) fields.update(more);
  return make_card("spell", name, std::move(abilities), fields);
}
inline CardRef module_card(std::string_view name, std::vector<Json> abilities, const Json& more = {}) {
  return make_card("tactical_module", name, std::move(abilities), more);
}
inline CardRef equipment_card(std::string_view name, std::vector<Json> abilities, const Json& more = {}) {
  // Equipment has a kind instead of a type, faction and cost, and is interned without
  // normalize_card.
  Json record = {{"name", name}, {"kind", "equipment"}, {"abilities", abilities}};
  if (more.is_object()) record.update(more);
  return intern_card(record);
}

// A match on turn 1 with empty hands, plain decks, ten mana each and locations without effects.
class Duel : public BattleState {
 public:
  // Steps inside the engine that tests take one by one
  using BattleState::_abilities, BattleState::_apply_spell_effect, BattleState::_apply_status, BattleState::_charge,
      BattleState::_convert_essence, BattleState::_draw_cards, BattleState::_hire, BattleState::_met,
      BattleState::_move_lane, BattleState::_open_rift, BattleState::_plunder, BattleState::_push,
      BattleState::_run_composed, BattleState::_steal_essence;

  // The resets must follow setup, which would otherwise overwrite them. The fixed seed and decks
  // of equal cards make a match repeatable, and the last flush drops the events of the setup so
  // that a test sees only its own.
  explicit Duel(std::string_view board = "classic", bool alternating = false) : BattleState(board) {
    turn_mode = alternating;
    setup(Cards(25, unit_card("Filler", 1, 1)), Cards(25, unit_card("Filler", 1, 1)), false, 1);
    for (LaneEffect& effect : lane_effects) effect = LaneEffect::none;
    moon_start = 0;
    for (PlayerState& player : players) {
      player.hand.clear();
      player.mana = player.max_mana = MAX_MANA;
      player.energy = 0;
    }
    flush_events();
  }

  // Replaces whatever stands in the slot, costs nothing and leaves auras alone, so a test of
  // banners calls refresh_auras itself. The returned handle outlives the unit's place on the
  // field.
  Unit put(int player, int slot, CardRef card) {  // without arrival effects
    return players[player].field[slot] = BattleUnit::make(card, player, slot, layout);
  }
  // Uses play_now in alternating matches and program_order otherwise. A true result is a refusal.
  Refusal order(int player, CardRef card, int slot, int side = -1, const Payment& payment = {},
                const GainColors& colors = {}) {  // from the hand, where the card is put first
    players[player].hand.push_back(card);
    const int index = static_cast<int>(players[player].hand.size()) - 1;
    const Refusal no = turn_mode ? play_now(player, index, slot, side, payment, colors)
                                 : program_order(player, index, slot, side, payment, colors);
    // A refused order must leave the hand as it was. The card was added at the back, so removing
    // the last one is enough.
    if (no) players[player].hand.pop_back();
    return no;
  }
  // The events include anything still waiting from before the call; flush first when only this
  // turn matters.
  Events resolve() {
    resolve_turn();
    return flush_events();
  }
  Events next_turn() {
    start_turn();
    return flush_events();
  }
  // Reads the life in play, so after a lost life this is the health of the next one, not 0.
  int base(int player) const { return players[player].base_hp(); }
};

// Keeps the order of the events, and as words a failed comparison can be read.
inline std::vector<std::string> kinds_of(const Events& events) {
  std::vector<std::string> kinds;
  for (const Event& event : events) kinds.emplace_back(text_of(event.kind));
  return kinds;
}
inline int count_kind(const Events& events, EventKind kind) {
  int count = 0;
  for (const Event& event : events) count += event.kind == kind;
  return count;
}
// Gives the first match, or null when there is none. The pointer leads into the list passed in, so
// keep that list in a variable: with a temporary it would dangle at once.
inline const Event* find_event(const Events& events, EventKind kind) {
  for (const Event& event : events)
    if (event.kind == kind) return &event;
  return nullptr;
}

}  // namespace qm
