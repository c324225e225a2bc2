// Lost lives, the reprisals that answer them, and the end of the match.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"

namespace qm {

void BattleState::_report_life(PlayerState& player, PlayerState::Hit hit, const Unit& taker) {
  if (hit == PlayerState::Hit::none) return;
  const int lives = static_cast<int>(player.life_max.size());
  if (hit == PlayerState::Hit::out) {
    _ev([&] {
      const char* key = lives == 2   ? "battle.s_has_lost_both_lives"
                        : lives == 1 ? "battle.s_has_lost_its_only_life"
                                     : "battle.s_has_lost_all_lives";
      return Event(EventKind::life_lost, tr(key, player.label()), player.index);
    });
    return;
  }
  const int fallen = player.life_index - 1;
  if (fallen < static_cast<int>(player.reprisals.size()))
    open_reprisals.push_back({player.index, fallen, taker, taker ? taker->charge_life : 0});
  _ev([&] {
    return Event(EventKind::life_lost,
                 lives == 2
                     ? tr("battle.s_loses_life_second_life", player.label(), player.base_hp())
                     : tr("battle.s_loses_life_n_of_n", player.label(), player.life_index + 1, lives, player.base_hp()),
                 player.index);
  });
}

void BattleState::_run_reprisals() {
  while (!open_reprisals.empty()) {
    _check_winner();
    if (is_over()) break;
    const auto wave = std::exchange(open_reprisals, {});  // reprisals that these cause form the next wave
    const ObjectiveMark mark = _obj_begin();
    _resolving_reprisals = true;
    for (int player : _by_priority())
      for (const PendingReprisal& reprisal : wave)
        if (reprisal.player == player) _reprise(reprisal);
    _resolving_reprisals = false;
    refresh_auras();
    _obj_end(mark, -1);
    _check_winner();
  }
  open_reprisals.clear();
}

void BattleState::_reprise(const PendingReprisal& reprisal) {
  PlayerState& player = players[reprisal.player];
  const CardRef card = player.reprisals[reprisal.life];
  if (card->empty()) return;
  player.revealed.push_back({reprisal.life, card, turn});
  _ev([&] {
    return Event(EventKind::reprisal, tr("battle.s_reveals_its_reprisal_s", player.label(), shown_name(card)),
                 player.index)
        .with_card(card)
        .with("life", reprisal.life);
  });

  PartContext context;
  context.owner = player.index;
  context.card = card;
  context.spell = true;
  const Unit& taker = reprisal.taker;
  if (taker && taker->owner != player.index && !_felled(*taker, reprisal.charge) && in_place(*taker))
    context.attacker = taker;
  for (AbilityRef ability : card->abilities) {
    _spell_caster = player.index;
    _run_parts(ability->effects, context);
  }
  _spell_caster = -1;
}

void BattleState::_check_winner() {
  if (is_over() || _resolving_reprisals || (!players[0].lost && !players[1].lost)) return;
  if (players[0].lost && players[1].lost) {
    winner = DRAW;
    _ev([] { return Event(EventKind::game_over, tr("battle.both_bases_have_fallen_s")); });
    return;
  }
  winner = players[0].lost ? 1 : 0;
  _ev([&] { return Event(EventKind::game_over, tr("battle.s_wins_match", players[winner].label())); });
}

void BattleState::forfeit(int player) {
  if (is_over()) return;
  winner = 1 - player;
  _ev([&] {
    return Event(EventKind::game_over,
                 tr("battle.s_forfeits_s_wins_match", players[player].label(), players[winner].label()));
  });
}

}  // namespace qm
