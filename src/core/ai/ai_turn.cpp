#include "core/ai/ai_turn.h"

#include <algorithm>

#include "core/ai/ai_player.h"

namespace qm {

namespace {

struct Move {
  int slot, side;
};
using Moves = SmallVec<Move, 26>;

class Turn {
 public:
  Turn(BattleState& match, int seat) : _match(match), _player(match.players[seat]), _seat(seat) {}

  void play() {
    for (int i = 0; i < AITurn::MAX_PLAYS && _going_on(); ++i)
      if (!_play_best_card()) break;
    for (int slot = 0; slot < _match.field_size(); ++slot)
      for (int i = 0; i < AITurn::MAX_ATTACKS_PER_UNIT && _going_on(); ++i)
        if (!_attack_from(slot)) break;
    if (_going_on()) (void)_match.end_turn(_seat);
  }

 private:
  bool _going_on() const { return !_match.is_over() && _match.active == _seat; }

  // Cards: the dearest one that has a move.
  bool _play_best_card() {
    int best = -1, best_cost = -1;
    Move best_move{};
    for (int i = 0; i < static_cast<int>(_player.hand.size()); ++i) {
      const CardRef card = _player.hand[i];
      const int cost = _match.preview_cost(card, _seat);
      if (cost > _player.mana || cost <= best_cost || contains(_refused, card)) continue;
      const std::optional<Move> move = _move_for(i);
      if (!move) continue;
      best = i;
      best_cost = cost;
      best_move = *move;
    }
    if (best < 0) return false;
    const CardRef card = _player.hand[best];
    if (_match.play_now(_seat, best, best_move.slot, best_move.side)) _refused.push_back(card);
    return true;
  }

  std::optional<Move> _move_for(int hand_index) const {
    const CardRef card = _player.hand[hand_index];
    Moves moves;
    const bool at_base =
        card->target == SpellTarget::ally_unit_or_base || card->target == SpellTarget::enemy_unit_or_base;
    for (int side = card->is_spell() ? 0 : -1; side <= (card->is_spell() ? 1 : -1); ++side)
      for (int slot = card->is_spell() && at_base ? -1 : 0; slot < _match.field_size(); ++slot)
        if (!_match.validate_order(_seat, hand_index, slot, side)) moves.push_back({slot, side});
    if (moves.empty()) return std::nullopt;
    if (card->is_unit()) return _cheapest(card, moves);
    if (!card->is_spell()) return _strongest(moves, _seat);
    const bool own_units = _player.alive_count() > 0, rival_units = _match.rival_of(_seat).alive_count() > 0;
    if (AIPlayer::_finds_nobody(card, own_units, rival_units)) return std::nullopt;
    switch (card->target) {
      case SpellTarget::enemy_unit:
      case SpellTarget::enemy_lane:
      case SpellTarget::enemy_unit_or_base: return _strongest(moves, 1 - _seat);
      case SpellTarget::ally_unit_or_base: return _strongest(moves, _seat);
      default: return _best_scored(card, moves);
    }
  }

  Move _cheapest(CardRef card, const Moves& moves) const {
    Move best = moves.front();
    for (const Move& move : moves)
      if (_match.play_cost(_seat, card, move.slot) < _match.play_cost(_seat, card, best.slot)) best = move;
    return best;
  }
  // The unit that strikes hardest, else the base if the card may be aimed at it.
  std::optional<Move> _strongest(const Moves& moves, int wanted_side) const {
    std::optional<Move> best;
    if (moves.front().slot < 0) best = moves.front();
    int most = -1;
    for (const Move& move : moves) {
      if ((move.side < 0 ? _seat : move.side) != wanted_side) continue;
      const Unit unit = _match.living_at(wanted_side, move.slot);
      if (!unit || unit->atk() <= most) continue;
      most = unit->atk();
      best = move;
    }
    return best;
  }
  std::optional<Move> _best_scored(CardRef card, const Moves& moves) const {  // nothing if no move is worth the card
    std::optional<Move> best;
    double most = 0;
    for (const Move& move : moves) {
      const double score = AIPlayer::_score_spell(_match, card, move.side, move.slot, move.side == _seat);
      if (score <= most) continue;
      most = score;
      best = move;
    }
    return best;
  }

  // Attacks
  static bool _can_attack(const Unit& unit) {
    return unit && !unit->dead && !unit->is_structure() && unit->attacks_left > 0 && unit->stun == 0 && unit->atk() > 0;
  }
  bool _attack_from(int slot) {
    const Unit unit = _match.living_at(_seat, slot);
    if (!_can_attack(unit)) return false;
    const std::optional<int> target = _target_for(*unit);
    return target && !_match.attack(_seat, slot, *target);
  }

  // Whether attacks on the base win the match, unless a reprisal that the seat cannot know prevents it.
  bool _can_end_the_match() const {
    const auto trial = _match.duplicate_for_sim();
    for (CardRef& reprisal : trial->players[1 - _seat].reprisals) reprisal = no_card();
    for (int slot = 0; slot < trial->field_size(); ++slot)
      while (!trial->attack(_seat, slot, -1)) {
      }
    return trial->winner == _seat;
  }

  // A kill that the unit survives, else the base, else the weakest unit; -1 is the base.
  std::optional<int> _target_for(const BattleUnit& attacker) const {
    const bool taunting = _match.taunted(1 - _seat);
    if (!taunting && _can_end_the_match()) return -1;
    const BattleUnit *kill = nullptr, *weakest = nullptr;
    for (const Unit& unit : _match.players[1 - _seat].field) {
      if (!unit || unit->dead || unit->stealth || (attacker.terror > 0 && unit->atk() > attacker.atk()) ||
          (taunting && !unit->has_keyword(Keyword::taunt)))
        continue;
      if (unit->hp <= attacker.atk() && unit->atk() < attacker.hp && (!kill || unit->atk() > kill->atk()))
        kill = unit.get();
      if (!weakest || unit->hp < weakest->hp) weakest = unit.get();
    }
    if (kill) return kill->slot;
    if (!taunting) return -1;
    return weakest ? std::optional<int>(weakest->slot) : std::nullopt;
  }

  BattleState& _match;
  const PlayerState& _player;
  const int _seat;
  Cards _refused;  // this turn
};

}  // namespace

void AITurn::take_turn(BattleState& match, int seat) {
  if (match.turn_mode && !match.is_over() && match.active == seat) Turn(match, seat).play();
}

}  // namespace qm
