// Random legal matches, for the soak test and the benchmark. A seed decides everything: board, mode, decks, equipment,
// loadouts and every order.
#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "base/random.h"
#include "core/battle/battle_state.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "made_up_cards.h"

namespace qm {

// What a match looks like, as one number that does not depend on where things lie in memory.
class MatchDigest {
 public:
  // Two matches agree only if the same values are added in the same order. The soak test uses this
  // to compare a simulated copy with its source, a silent match with a told one, and one process
  // with another. State that is not added here can differ without those tests noticing, so a new
  // field of the match, seat or unit that affects play belongs in one of the helpers below.
  static uint64_t of(const BattleState& match) {
    MatchDigest digest;
    digest._numbers(match.turn, match.winner, match.reveal_first, match.active, match.moon_start, match.rng.state());
    for (LaneEffect effect : match.lane_effects) digest._hash.add(text_of(effect));
    for (const auto& [lane, turns] : match.rifts) digest._numbers(lane, turns);
    digest._cards(match.reserve);
    for (int player = 0; player < 2; ++player) {
      for (int lane = 0; lane < match.location_count(); ++lane)
        digest._numbers(match.breach_armed[player][lane], match.lane_was_full[player][lane]);
      digest._numbers(match.crypt_used[player], match.bastion_used[player]);
      digest._seat(match.players[player]);
    }
    return digest._hash.value();
  }

 private:
  // Flags, enums and sizes all become 64-bit integers, so the digest does not depend on the width
  // of a field's type. The fold adds them from left to right.
  template <class... Values>
  void _numbers(Values... values) {
    (_hash.add(static_cast<int64_t>(values)), ...);
  }
  // The size goes first to mark where a pile ends. Without it, a hand of A with a deck of B and C
  // would add the same values as a hand of A and B with a deck of C.
  void _cards(const auto& cards) {
    _numbers(cards.size());
    for (CardRef card : cards) {
      _hash.add(card->name);
      _numbers(card->cost);
    }
  }
  void _seat(const PlayerState& seat) {
    for (int life : seat.life_hp) _numbers(life);
    _numbers(seat.life_index, seat.lost, seat.mana, seat.max_mana, seat.bonus_mana, seat.energy, seat.fatigue);
    for (EssenceKind color : ESSENCE_COLORS) _numbers(at(seat.essence, color));
    for (EssenceKind color : seat.essence_revealed) _numbers(color);
    // Revealed and played cards count only by their number.
    _numbers(seat.essence_unassigned, seat.revealed.size(), seat.played.size());
    _cards(seat.hand);
    _cards(seat.deck);
    _cards(seat.graveyard);
    for (const Unit& unit : seat.field) {
      // An empty slot adds a 0, so the same unit in slot 0 or in slot 1 gives different digests.
      _numbers(unit ? 1 : 0);
      if (unit) _unit(*unit);
    }
  }
  void _unit(const BattleUnit& unit) {
    _hash.add(unit.def->name);
    // A missing module, equipment or evolution adds an empty text, which keeps the sequence the
    // same for every unit.
    _hash.add(unit.module ? unit.module->name : "");
    _hash.add(unit.equipment ? unit.equipment->name : "");
    _hash.add(unit.evolution ? unit.evolution->id : "");
    _numbers(unit.owner, unit.slot, unit.attack, unit.max_hp, unit.hp, unit.shield, unit.contract, unit.is_token);
    _numbers(unit.poison, unit.burn, unit.stun, unit.silence, unit.vulnerable, unit.immobile, unit.frostbite,
             unit.terror);
    _numbers(unit.frost_fresh, unit.prey, unit.barrier, unit.stealth, unit.reborn, unit.temp_attack, unit.temp_health);
    _numbers(unit.aura, unit.aura_armor, unit.aura_health, unit.aura_withheld, unit.module_state, unit.equipment_state);
    _numbers(unit.kills, unit.turns_survived, unit.ritual_gained, unit.plated_gained, unit.charge_life);
    for (const KeywordList& list : {unit.keyword_list(), unit.temp_states})
      for (Keyword keyword : list) _hash.add(text_of(keyword));
    for (AbilityRef upgrade : unit.upgrades) _hash.add(ability_key(upgrade->id));
    // Only the values of these maps are added, in the order of the map; the keys stay out.
    for (const auto& [counter, value] : unit.counters) _numbers(value);
    for (const auto& [key, count] : unit.ability_uses) _numbers(count);
    for (const auto& [key, count] : unit.ability_uses_turn) _numbers(count);
  }
  StableHash _hash;
};

class RandomMatch {
 public:
  // Random play may never reach a winner, so this bound makes every loop over done() end.
  static constexpr int MOST_TURNS = 80;

  // With the cards of the game; `invented` are played beside them, three to one.
  explicit RandomMatch(uint64_t seed, const MadeUpCards* invented = nullptr)
      : chance(seed * 7919 + 13), state(_board(seed)), _invented(invented) {
    // Every third seed alternates and every fourth has objectives; seed 11 has both, as 11 % 3 is
    // 2 and 11 % 4 is 3. The pattern repeats after 12 seeds.
    state.turn_mode = seed % 3 == 2;
    state.objectives_enabled = seed % 4 == 3;
    // Decks and equipment draw from the same generator, and a braced list is evaluated from left
    // to right. Changing the order of these two lines or of their entries changes the match that a
    // seed stands for.
    const Cards decks[2] = {_deck(seed * 2), _deck(seed * 2 + 1)};
    const EquipmentMap worn[2] = {_equipment(decks[0]), _equipment(decks[1])};
    state.setup(decks[0], decks[1], false, static_cast<int64_t>(seed), worn[0], worn[1], _loadout(), _loadout());
    for (int player : {0, 1}) {
      std::vector<int> back;
      for (int i = 0; i < static_cast<int>(state.players[player].hand.size()); ++i)
        if (chance.chance(0.3)) back.push_back(i);
      (void)state.mulligan(player, back);
    }
  }

  bool done() const { return state.is_over() || state.turn >= MOST_TURNS; }

  // Some of what may happen before a turn ends. Alternating seats play cards and attack; otherwise both seats program
  // orders and evolutions, assign free essence and change their minds.
  void act() {
    // Both seats program in turn, up to 14 actions each, and none of this can end the match. The
    // alternating loop below carries out its actions at once, so it has to ask after each one
    // whether the match is over.
    if (!state.turn_mode) {
      for (int player : {0, 1})
        for (int i = chance.range(0, 14); i > 0; --i) _act(player);
      return;
    }
    for (int i = chance.range(2, 24); i > 0 && !state.is_over(); --i) {
      if (chance.chance(0.5))
        (void)state.attack(state.active, _slot(), chance.range(-1, state.field_size() - 1));
      else
        _act(state.active);
      if (after_action) after_action();
    }
  }
  // Acts, then ends the turn in the way of the mode. Both seats must be locked in before the turn
  // resolves, and a match that ended on the way is left as it is. A caller may call act()
  // beforehand, as the soak test does to copy a match with orders pending; turn() then acts once
  // more.
  void turn() {
    act();
    if (state.is_over()) return;
    if (state.turn_mode) return (void)state.end_turn(state.active);
    for (int player : {0, 1}) state.lock_in(player);
    state.resolve_turn();
    if (!state.is_over()) state.start_turn();
  }

  std::function<void()> after_action;  // of the alternating mode
  Rng chance;                          // of the players, not of the match
  // It is kept apart from the choices of the players: a copy of the match plays the same turn only
  // if it is given `chance` as well.
  BattleState state;

 private:
  static LayoutRef _board(uint64_t seed) {
    const std::vector<std::string> boards = BoardLayout::preset_ids();
    return BoardLayout::get_layout(boards[seed % boards.size()]);
  }
  // The list must not be empty, since the last index would then be -1. The result refers into the
  // list, so the list has to outlive it.
  template <class List>
  const auto& _one_of(const List& list) {
    return list[chance.range(0, static_cast<int>(list.size()) - 1)];
  }
  // Decks walk through the catalogue, so that a run of matches plays every card.
  Cards _deck(uint64_t number) {
    // Loaded once for all matches. Each deck starts 12 cards after the previous one: number 0
    // covers positions 0 to 24 and number 1 covers 12 to 36, wrapping at the end. Only some of the
    // 25 picks follow this walk, so the overlap gives a card that was skipped another chance.
    static const Cards catalog = CardDB::load_cards();
    Cards deck;
    for (int i = 0; i < 25; ++i)
      deck.push_back(_invented && chance.chance(0.75) ? _one_of(_invented->all)
                     : chance.chance(0.6)             ? catalog[(number * 12 + i) % catalog.size()]
                                                      : _one_of(catalog));
    return deck;
  }
  EquipmentMap _equipment(const Cards& deck) {
    const Cards& modules = _invented ? _invented->equipment : CardDB::load_equipment();
    EquipmentMap worn;
    for (CardRef card : deck) {
      // Drawn for every card, even one that cannot wear it. Equipment is stored by card name, so
      // copies of a card share one piece and a later hit replaces an earlier one.
      const CardRef module = _one_of(modules);
      if (card->is_unit() && chance.chance(0.4) && CardDB::equipment_fits(card, module)) worn[card->name] = module;
    }
    return worn;
  }
  Loadout _loadout() {
    const auto& characters = Characters::characters();
    const auto& reprisals = Characters::reprisal_cards();
    const Character& character = _one_of(characters);
    Loadout loadout{character.id, {}};
    // One reprisal for each life but the last: three lives give two. Writing i + 1 on the left
    // keeps an empty list from wrapping the unsigned size.
    for (size_t i = 0; i + 1 < character.lives.size(); ++i) loadout.reprisals.push_back(_one_of(reprisals)->id);
    return loadout;
  }

  int _slot() { return chance.range(0, state.field_size() - 1); }
  void _act(int player) {
    const PlayerState& seat = state.players[player];
    const int orders = static_cast<int>(seat.orders.size());
    // Of 20 values, 0 cancels, 1 moves, 2 assigns essence, 3 to 5 evolve and the other 14 play a
    // card. If the condition for 0, 1 or 2 fails, the value falls through to evolving.
    const int what = chance.range(0, 19);
    if (what == 0 && orders > 0) {
      state.cancel_order(player, chance.range(0, orders - 1));
    } else if (what == 1 && orders > 0) {
      (void)state.retarget_order(player, chance.range(0, orders - 1), _slot(), chance.range(0, 1));
    } else if (what == 2 && seat.essence_unassigned > 0) {
      (void)state.assign_essence(player, {ESSENCE_COLORS[chance.range(0, 3)]});
    } else if (what <= 5) {
      _evolve(player);
    } else {
      _play(player);
    }
  }
  void _evolve(int player) {
    const int slot = _slot();
    // Takes the first route that can be paid; a slot without one costs the action and changes
    // nothing.
    for (const EvolutionOption& option : state.evolution_options(player, slot))
      if (!option.error) return (void)state.program_evolution(player, slot, option.route->id);
  }
  void _play(int player) {
    const int hand = static_cast<int>(state.players[player].hand.size());
    // Also keeps the range below from ending at -1.
    if (hand == 0) return;
    const int index = chance.range(0, hand - 1);
    // Slot and side are guesses that the rules often refuse, so the same card gets eight tries.
    // The first accepted one ends the action; after eight refusals the card stays in the hand.
    for (int attempt = 0; attempt < 8; ++attempt) {
      const int slot = chance.range(-1, state.field_size() - 1), side = chance.range(-1, 1);
      const Refusal no =
          state.turn_mode ? state.play_now(player, index, slot, side) : state.program_order(player, index, slot, side);
      if (!no) return;
    }
  }

  // Not owned; null means that decks and equipment come from the catalogue alone.
  const MadeUpCards* _invented;
};

}  // namespace qm
