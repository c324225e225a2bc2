#include "ui/battle/battle_log.h"

#include "base/text.h"
#include "core/catalogue/rule_tables.h"
#include "core/texts/effect_text.h"
#include "core/texts/text_colors.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/result_overlay.h"

namespace qm {

void BattleLog::log_all(const Events& events) {
  for (const Event& event : events)
    if (event.kind != EventKind::objective_progress) log(event);
}

Event BattleLog::localized(Event event) {
  const Counter counter = word_of(event.word("counter"), Counter::none);
  if (counter != Counter::none)
    event.text = replace_all(event.text, ": " + counter_name(counter), ": " + EffectText::counter_name(counter));
  return event;
}

void BattleLog::log(const Event& event) {
  const Event told = localized(event);
  text += TextColors::log_line(told.kind, told.text) + "\n";
  stats.add_event(told);
  if (told.turn > 0) _turn = told.turn;
  HistoryEntry entry{_turn, told.kind, told.text, told.player, std::nullopt, std::nullopt};
  if (told.has("to_player")) entry.to_player = told.number("to_player");
  if (told.has("amount")) entry.amount = told.number("amount");
  entries.push_back(std::move(entry));
}

TurnBoard TurnBoard::of(const BattleState& match) {
  TurnBoard board{match.layout, match.lane_effects, {}};
  for (int seat : {0, 1})
    for (const Unit& unit : match.players[seat].field)
      board.units[seat].push_back(unit ? unit->display_copy() : nullptr);
  return board;
}

void BattleLog::record_board(int turn) { boards[turn] = TurnBoard::of(*_battle.state()); }

// During playback the history ends before the turn that is playing. In the alternating mode one playback covers several
// turns.
int BattleLog::last_turn() const {
  const int playing = _battle.turn_mode() ? _turn : _battle.state()->turn;
  return _battle.busy() ? std::max(playing - 1, 0) : -1;
}

void BattleLog::open_history() {
  if (_battle.state() && !_battle.ui.result->is_open()) _battle.extras().history->open();
}

}  // namespace qm
