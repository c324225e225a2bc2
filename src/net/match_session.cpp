/*
 * Supplies what sessions share: refusals for requests that a subclass does not override, and
 * queries that read `state`. The queries first ask `_answers_for`, which by default wants a state
 * and seat 0 or 1, and which a subclass may override. When it says no, they return an empty value
 * or zero, so a screen can ask before there is a match.
 */
#include "net/match_session.h"

#include "core/i18n.h"

namespace qm {

namespace {
// Asked again for each refusal, so that the text can follow a change of language.
const std::string& not_available() { return tr("session.not_available"); }
const std::string& turn_mode_only() { return tr("battle.turn_mode_only"); }
}  // namespace

// Seats index an array of two, so another number, such as -1 or 2, gets default cosmetics. The
// stored ones pass through `sanitize` on each call, and the array itself stays as it was.
WornCosmetics MatchSession::cosmetic(int seat) const {
  return seat == 0 || seat == 1 ? Cosmetics::sanitize(cosmetics[seat].record()) : WornCosmetics();
}

// Requests that a kind of session does not support are refused.
std::string MatchSession::mulligan(int, const std::vector<int>&) { return not_available(); }
std::string MatchSession::validate_order(int, int, int, int, const Payment&, const GainColors&) const {
  return not_available();
}
std::string MatchSession::program_order(int, int, int, int, const Payment&, const GainColors&) {
  return not_available();
}
std::string MatchSession::validate_evolution(int, int, std::string_view, const Payment&) const {
  return not_available();
}
std::string MatchSession::program_evolution(int, int, std::string_view, const Payment&) { return not_available(); }
std::string MatchSession::validate_retarget(int, int, int, int, const Payment&, const GainColors&) const {
  return not_available();
}
std::string MatchSession::retarget_order(int, int, int, int, const Payment&, const GainColors&) {
  return not_available();
}
std::string MatchSession::validate_assignment(int, const GainColors&) const { return not_available(); }
std::string MatchSession::assign_essence(int, const GainColors&) { return not_available(); }
std::string MatchSession::play_now(int, int, int, int, const Payment&, const GainColors&) { return turn_mode_only(); }
std::string MatchSession::attack(int, int, int) { return turn_mode_only(); }
std::string MatchSession::end_turn(int) { return turn_mode_only(); }

EssencePool MatchSession::essence_pool(int player) const {
  return _answers_for(player) ? state->essence_pool(player) : EssencePool();
}

std::vector<OpenCredit> MatchSession::essence_credits(int player) const {
  return _answers_for(player) ? state->essence_credits(player) : std::vector<OpenCredit>();
}

EssencePlan MatchSession::essence_plan(int player, const Price& price, const Payment& payment) const {
  return _answers_for(player) ? state->essence_plan(player, price, payment) : EssencePlan();
}

std::vector<EvolutionOption> MatchSession::evolution_options(int player, int slot) const {
  return _answers_for(player) ? state->evolution_options(player, slot) : std::vector<EvolutionOption>();
}

std::vector<EssenceTarget> MatchSession::essence_targets(int player, EssenceKind color) const {
  return _answers_for(player) ? state->essence_targets(player, color) : std::vector<EssenceTarget>();
}

std::vector<int> MatchSession::order_dependencies(int player, int order_index) const {
  return _answers_for(player) ? state->order_dependencies(player, order_index) : std::vector<int>();
}

int MatchSession::unassigned_essence(int player) const {
  return _answers_for(player) ? state->unassigned_essence(player) : 0;
}

// The seat is checked before the hand is touched, since `state` may be null. With five cards,
// positions 0 to 4 reach the rules, while -1 and 5 give 0.
int MatchSession::gain_points(int player, int hand_index, int slot) const {
  if (!_answers_for(player)) return 0;
  const Cards& hand = state->players[player].hand;
  return hand_index >= 0 && hand_index < static_cast<int>(hand.size())
             ? state->any_points(player, hand[hand_index], slot)
             : 0;
}

// Checks `_has_seat` instead of `_answers_for`, so a session that answers for one seat can still
// show the public essence of the other.
Essence MatchSession::public_essence(int player) const {
  return _has_seat(player) ? state->public_essence(player) : Essence();
}

}  // namespace qm
