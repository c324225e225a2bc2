/*
 * Plays a match by handing each request to the rules in `state` and adding the computer's moves
 * for seat 1 while `vs_ai` is set. With simultaneous turns, orders are programmed, `lock_in`
 * closes a seat, and then `resolve_turn` and `start_turn` each return the events they caused. With
 * alternating turns, `play_now`, `attack` and `end_turn` act at once and return just the refusal,
 * so their events stay in `state` until `flush_events`.
 */
#include "net/local_session.h"

#include <algorithm>

#include "core/ai/ai_turn.h"
#include "core/player/match_config.h"

namespace qm {

LocalSession::LocalSession(std::string_view board) : objectives(MatchConfig::saved_objectives()) {
  // The state exists from construction on, so the methods below use it without a null check.
  state = std::make_unique<BattleState>(board);
  state->capture_snapshots = true;
}

// `start_match` returns the opening events it has flushed, so they are put back into the state
// here; otherwise they would be lost, as this method returns the session alone.
std::shared_ptr<LocalSession> LocalSession::prepared(const PreparedMatch& match) {
  auto session = std::make_shared<LocalSession>(match.board);
  // The computer's seed is never negative: a match seed of -1 becomes 0 here, while `start_match`
  // still receives -1.
  session->ai = AIPlayer::for_level(match.rival_level, std::max<int64_t>(match.seed, 0), match.rival_personality);
  // Must come before `start_match`, which copies the flag into the state. Without a value in the
  // match, the player's saved choice stays.
  session->objectives = match.objectives.value_or(session->objectives);
  // The caller takes the opening events with flush_events.
  session->state->events = session->start_match({match.deck, {}, match.loadout},
                                                {match.rival_deck, {}, match.rival_loadout}, true, match.seed);
  return session;
}

// The player's own looks; the computer's cards wear none of them.
Look LocalSession::look_for(int seat, CardRef card) const {
  // Between two players both seats take the look by card name; `looks` is read just for seat 1
  // against the computer.
  return vs_ai && seat == 1 ? CardLook::tagged(card, looks[1]) : CardLook::look_of(card->name);
}

Events LocalSession::start_match(const Side& own, const Side& rival, bool against_ai, int64_t seed) {
  vs_ai = against_ai;
  cosmetics = {MatchConfig::my_cosmetics(), Cosmetics::ai()};
  state->objectives_enabled = objectives;
  // Any seed from 0 up counts as fixed: with `turn_mode` set, -1 gives alternating turns, but 0 or
  // 42 gives simultaneous ones.
  state->turn_mode = turn_mode && seed < 0;
  state->setup(own.deck, rival.deck, vs_ai, seed, own.equipment, rival.equipment, own.loadout, rival.loadout);
  return state->flush_events();
}

std::string LocalSession::mulligan(int player, const std::vector<int>& hand_indices) {
  return state->mulligan(player, hand_indices).text();
}

// Gives positions in the hand, not cards, as `mulligan` expects: costs of 2, 4 and 5 give 1 and 2.
std::vector<int> LocalSession::costly_cards(const Cards& hand) {
  std::vector<int> costly;
  for (size_t i = 0; i < hand.size(); ++i)
    if (hand[i]->cost >= COSTLY_CARD) costly.push_back(static_cast<int>(i));
  return costly;
}

// Between two players this changes nothing and returns an empty text; seat 1 then chooses through
// `mulligan`.
std::string LocalSession::mulligan_opponent() {
  return vs_ai ? state->mulligan(1, costly_cards(state->players[1].hand)).text() : "";
}

// ----- Orders: the rules answer

std::string LocalSession::validate_order(int player, int hand_index, int slot, int target_side, const Payment& payment,
                                         const GainColors& gain_colors) const {
  return state->validate_order(player, hand_index, slot, target_side, payment, gain_colors).text();
}

std::string LocalSession::program_order(int player, int hand_index, int slot, int target_side, const Payment& payment,
                                        const GainColors& gain_colors) {
  return state->program_order(player, hand_index, slot, target_side, payment, gain_colors).text();
}

std::string LocalSession::validate_evolution(int player, int slot, std::string_view route_id,
                                             const Payment& payment) const {
  return state->validate_evolution(player, slot, route_id, payment).text();
}

std::string LocalSession::program_evolution(int player, int slot, std::string_view route_id, const Payment& payment) {
  return state->program_evolution(player, slot, route_id, payment).text();
}

std::string LocalSession::validate_retarget(int player, int order_index, int slot, int target_side,
                                            const Payment& payment, const GainColors& gain_colors) const {
  return state->validate_retarget(player, order_index, slot, target_side, payment, gain_colors).text();
}

std::string LocalSession::retarget_order(int player, int order_index, int slot, int target_side, const Payment& payment,
                                         const GainColors& gain_colors) {
  return state->retarget_order(player, order_index, slot, target_side, payment, gain_colors).text();
}

std::string LocalSession::validate_assignment(int player, const GainColors& colors) const {
  return state->validate_assignment(player, colors).text();
}

std::string LocalSession::assign_essence(int player, const GainColors& colors) {
  return state->assign_essence(player, colors).text();
}

// ----- The turn

void LocalSession::think_ahead(double milliseconds) {
  // With alternating turns there is no joint plan to prepare, as the computer moves inside
  // `end_turn`.
  if (vs_ai && !is_turn_mode()) ai.think(*state, 1, milliseconds);
}

bool LocalSession::lock_in(int player) {
  state->lock_in(player);
  // The player's seat is locked first, then the computer acts, so one call can close both seats.
  // Between two players each seat needs its own call.
  if (vs_ai) ai.take_turn(*state, 1);
  return state->both_locked();
}

Events LocalSession::resolve_turn() {
  state->resolve_turn();
  return state->flush_events();
}

Events LocalSession::start_turn() {
  // After the end the state is left alone, and events still waiting in it are not flushed here.
  if (is_over()) return {};
  state->start_turn();
  return state->flush_events();
}

std::string LocalSession::play_now(int player, int hand_index, int slot, int target_side, const Payment& payment,
                                   const GainColors& gain_colors) {
  return state->play_now(player, hand_index, slot, target_side, payment, gain_colors).text();
}

std::string LocalSession::attack(int player, int slot, int target_slot) {
  return state->attack(player, slot, target_slot).text();
}

std::string LocalSession::end_turn(int player) {
  const Refusal refusal = state->end_turn(player);
  // The computer moves after an accepted end of turn, and then if the turn has really passed to
  // seat 1 and the match goes on. The refusal was kept beforehand, so the caller gets the answer
  // to its own request.
  if (!refusal && vs_ai && state->active == 1 && !state->is_over()) AITurn::take_turn(*state, 1);
  return refusal.text();
}

Events LocalSession::forfeit(int player) {
  state->forfeit(player);
  return state->flush_events();
}

}  // namespace qm
