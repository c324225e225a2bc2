#include "net/played_match.h"

#include "core/player/deck_store.h"
#include "core/player/match_config.h"

namespace qm {

std::shared_ptr<LocalSession> PlayedMatch::play(Events* told) const {
  // This level needs no clock: it plays the same on every device.
  constexpr std::string_view LEVEL = "apprentice";
  const ComputerOpponent rival = MatchConfig::choose_opponent(std::string(LEVEL), "tempo", seed);
  const ComputerOpponent own = MatchConfig::choose_opponent(std::string(LEVEL), "control", seed + 1);
  const auto deck_of = [](const ComputerOpponent& player) {
    return MatchSession::Side{CardDB::deck_from_names(CardDB::load_cards(), player.deck), {}, player.loadout};
  };
  auto session = std::make_shared<LocalSession>(board);
  session->ai = AIPlayer::for_level(LEVEL, seed);
  session->start_match(deck_of(own), deck_of(rival), true, seed);
  AIPlayer player = AIPlayer::for_level(LEVEL, seed + 1);
  BattleState& match = *session->state;
  while (match.turn < turn && !match.is_over()) {
    player.take_turn(match, 0);
    session->ai.take_turn(match, 1);
    const Events events = session->resolve_turn();
    if (told) told->insert(told->end(), events.begin(), events.end());
    if (!match.is_over()) session->start_turn();
  }
  if (with_orders && !match.is_over()) {
    player.take_turn(match, 0);
    PlayerState& seat = match.players[0];
    seat.locked = false;
    int costliest = -1;  // taken back, so that something is left to do
    for (int i = 0; i < static_cast<int>(seat.orders.size()); ++i)
      if (costliest < 0 || seat.orders[i].cost > seat.orders[costliest].cost) costliest = i;
    if (costliest >= 0) match.cancel_order(0, costliest);
  }
  session->flush_events();
  return session;
}

}  // namespace qm
