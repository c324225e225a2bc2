// Plays a match on the screen as somebody who knows the game: takes the first hand, gives the orders that a computer
// opponent would give, card by card, and locks in.
//
//   TablePlayer player;  while (!table.game_over().was_shown()) player.act(table), stage.frame(0.1);
#pragma once

#include <algorithm>

#include "core/ai/ai_veteran.h"
#include "ui/battle/battle.h"
#include "ui/battle/game_over.h"
#include "ui/battle/player_actions.h"
#include "ui/battle/turn_flow.h"
#include "ui/hud/setup_screen.h"

namespace qm {

class TablePlayer {
 public:
  void act(Battle& table) {  // once a frame; one step at a time
    if (!table.state() || table.busy() || table.game_over().was_shown()) return;
    if (table.ui.setup_screen->visible()) return table.ui.setup_screen->button->press();
    if (!table.may_act()) return;
    const BattleState& match = *table.state();
    if (_match != &match || _turn != match.turn) {
      _match = &match, _turn = match.turn;
      _plan = AIVeteran::plan(match, table.local, AIProfile::make(AIProfile::VETERAN)).value_or(Plan());
      _given = 0;
    }
    if (_given == _plan.size()) return table.flow().lock_pressed();
    const PlannedOrder& order = _plan[_given++];
    const Cards& hand = table.me().hand;
    const auto card = std::find(hand.begin(), hand.end(), order.card);
    if (card == hand.end()) return;
    const bool own = order.target_side < 0 || order.target_side == table.local;
    table.actions().try_program(static_cast<int>(card - hand.begin()), order.slot, own, order.payment, order.colors);
  }

 private:
  const BattleState* _match = nullptr;
  int _turn = -1;
  Plan _plan;
  size_t _given = 0;
};

}  // namespace qm
