// The match as an online session sees it: the server's messages as updates, the mirror that is made of them, and the
// player's requests.
#include <iterator>
#include <utility>

#include "base/clock.h"
#include "core/battle/seat_view.h"
#include "core/battle/unit_codec.h"
#include "core/i18n.h"
#include "net/remote_session.h"

namespace qm {

namespace {

const std::string& locked_text() { return tr("battle.orders_locked"); }

// The server names its seats in English.
std::array<std::string, 2> seat_names(const Json& view) {
  std::array<std::string, 2> names;
  const Json& players = get_list(view, "players");
  for (size_t seat = 0; seat < 2 && seat < players.size(); ++seat)
    names[seat] = I18n::translate_english(get_text(players[seat], "display_name"));
  return names;
}

// How many of a turn's events belong to its resolution: those after them begin the next turn.
size_t resolution_length(const Events& events) {
  constexpr std::array START = {EventKind::energy, EventKind::discard, EventKind::fatigue, EventKind::life_lost,
                                EventKind::game_over};
  size_t length = events.size();
  if (length == 0 || events.back().kind != EventKind::turn) return length;
  --length;
  while (length > 0 && contains(START, events[length - 1].kind)) --length;
  return length;
}

}  // namespace

// Messages

void RemoteSession::_take_match_message(const Json& message, std::string_view kind) {
  if (kind == Protocol::WELCOME || kind == Protocol::MATCH_START) {
    seat = get_int(message, "player") == 1 ? 1 : 0;
    server_balance_version = get_text(message, "balance_version", server_balance_version);
    if (kind == Protocol::MATCH_START) _take_match_start(message);
    return;
  }
  if (kind == Protocol::PLAY) {
    play_turn = std::max(play_turn, static_cast<int>(get_int(message, "turn")));
    if (auto_play) send_played(static_cast<int>(get_int(message, "turn")));
    return;
  }
  Update update;
  update.phase = get_text(message, "phase");
  update.view = get_record(message, "view");
  update.seconds_left = get_real(message, "seconds_left");
  update.received_msec = steady_ms();
  if (kind == Protocol::STATE) {
    update.kind = Update::Kind::state;
  } else if (kind == Protocol::GO) {
    update.kind = Update::Kind::go;
  } else if (kind == Protocol::EVENTS) {
    update.kind = Update::Kind::events;
    looks = CardLook::shared_pair(get_list(update.view, "looks"));  // cards are shown before the mirror follows
    update.events = _events_from(message);
    update.turn = static_cast<int>(get_int(message, "turn", -1));
    if (auto_play && update.turn >= 0) send_ready(update.turn);
  } else if (kind == Protocol::RIVAL_STATUS) {
    update.kind = Update::Kind::rival;
    update.state = get_text(message, "state");
  } else if (kind == Protocol::GAME_OVER) {
    update.kind = Update::Kind::over;
    update.winner = static_cast<int>(get_int(message, "winner"));
    over_received = true;
  } else {
    return;  // a kind that only clients send
  }
  _queue(std::move(update));
}

Events RemoteSession::_events_from(const Json& message) const {
  const Json& view = get_record(message, "view");
  const LayoutRef layout = BoardLayout::get_layout(get_text(view, "board", BoardLayout::DEFAULT_ID));
  const std::array<std::string, 2> names = seat_names(view);
  Events events;
  for (const Json& record : get_list(message, "events")) {
    Event event = SeatView::event_from(record, layout);
    event.text = I18n::translate_english(event.text);
    if (event.has("name")) event.add("name", I18n::card_name(event.word("name")));
    if (event.snap) {
      auto named = std::make_shared<Snapshot>(*event.snap);
      for (int player = 0; player < 2; ++player) named->players[player].display_name = names[player];
      event.snap = std::move(named);
    }
    events.push_back(std::move(event));
  }
  return events;
}

// Updates

RemoteSession::Update RemoteSession::take_update() {
  if (_updates.empty()) return {};
  Update update = std::move(_updates.front());
  _updates.pop_front();
  return update;
}

std::vector<RemoteSession::Update> RemoteSession::drain() {
  std::vector<Update> taken;
  while (has_updates()) {
    taken.push_back(take_update());
    apply_update(taken.back());
  }
  return taken;
}

void RemoteSession::apply_update(const Update& update) {
  using Kind = Update::Kind;
  switch (update.kind) {
    case Kind::start: started = true; [[fallthrough]];
    case Kind::state:
    case Kind::events:
    case Kind::go: return _mirror(update.view, update.phase);
    case Kind::resync: _pending.kind = Request::none; return _mirror(update.view, update.phase);
    case Kind::rival:
      rival_state = update.state;
      rival_seconds_left = update.seconds_left;
      return;
    case Kind::over: return _end_match(update.winner);
    default: return;
  }
}

void RemoteSession::_mirror(const Json& view, const std::string& new_phase) {
  const LayoutRef layout = BoardLayout::get_layout(get_text(view, "board", BoardLayout::DEFAULT_ID));
  if (!state || state->layout != layout) state = std::make_unique<BattleState>(layout);
  cosmetics = Cosmetics::pair(get_list(view, "cosmetics"));
  names = Cosmetics::names_pair(get_list(view, "names"));
  looks = CardLook::shared_pair(get_list(view, "looks"));
  board_skins = BoardSkins::shared_pair(get_list(view, "board_skins"));

  const int turn_before = state->turn;
  SeatView::read_course(view, *state);
  SeatView::read_seats(view, *state);
  const std::array<std::string, 2> shown = seat_names(view);
  for (int player = 0; player < 2; ++player) state->players[player].display_name = shown[player];
  state->rifts.clear();
  for (const Json& lane : get_list(view, "rifts"))
    if (const int number = small_number(lane); number >= 0 && number < state->location_count())
      state->rifts[number] = 0;
  state->reserve.clear();
  for (const Json& card : get_list(view, "reserve")) state->reserve.push_back(intern_card(card));
  state->moon_start = static_cast<int>(get_int(view, "moon_start"));
  state->mirror_objectives.clear();
  for (const Json& entry : get_list(view, "objectives"))
    state->mirror_objectives.push_back(ObjectiveView::from_record(entry));

  EquipmentMap worn;
  for (const auto& [unit, module] : get_record(view, "equipment").items())
    if (CardRef card = module_from(module)) worn[unit] = card;
  state->equipment = {};
  if (seat >= 0) state->equipment[seat] = WornEquipment(worn);

  if (!new_phase.empty()) phase = new_phase;
  _release_answered(state->turn != turn_before);
  if (state->is_over()) _end_match(state->winner);
}

void RemoteSession::_end_match(int winner) {
  if (ended) return;
  ended = true;
  _know_end();
  phase = "over";
  if (state) state->winner = winner;
}

// A turn. The server has resolved it and begun the next one; the mirror follows when both players have seen it.

bool RemoteSession::has_turn() const {
  return has_updates() && _updates.front().kind == Update::Kind::events && _updates.front().turn >= 0;
}

Events RemoteSession::resolve_turn() {
  _turn = take_update();
  begin_reveal();
  send_ready(_turn.turn);
  Events& events = _turn.events;
  const auto cut = events.begin() + static_cast<long>(resolution_length(events));
  Events resolution(std::make_move_iterator(events.begin()), std::make_move_iterator(cut));
  events.erase(events.begin(), cut);
  return resolution;
}

void RemoteSession::turn_was_shown() {
  apply_update(_turn);
  send_played(_turn.turn);
}

void RemoteSession::begin_reveal() {
  if (_has_seat(seat)) state->players[seat].orders.clear();
}

// A request is pending until the mirror shows its outcome: the next one would be based on an old board.

void RemoteSession::_ask(Request kind, int expected, const Json& message) {
  _pending = {kind, expected, steady_ms()};
  send(message);
}

bool RemoteSession::_is_asking() const {
  return _pending.kind != Request::none && steady_ms() - _pending.sent < REQUEST_TIMEOUT_MSEC;
}

void RemoteSession::_release_answered(bool new_turn) {
  if (!_has_seat(seat)) return;
  const bool answered = (_pending.kind == Request::lock && _own().locked) ||
                        (_pending.kind == Request::orders && _order_count() == _pending.expected) ||
                        (_pending.kind == Request::assign && _own().essence_unassigned == _pending.expected);
  if (new_turn || answered) _pending.kind = Request::none;
}

bool RemoteSession::can_program(int) const {
  if (!_has_seat(seat) || phase != "planning" || is_over() || _own().locked) return false;
  return !_is_asking();
}

// The session

// The player's own cards wear what was chosen on this device.
Look RemoteSession::look_for(int owner, CardRef card) const {
  return owner == seat ? CardLook::look_of(card->name) : CardLook::tagged(card, looks[owner == 1]);
}

std::string RemoteSession::mulligan(int, const std::vector<int>& hand_indices) {
  send(Protocol::mulligan(hand_indices));
  return {};
}

std::string RemoteSession::validate_order(int, int hand_index, int slot, int target_side, const Payment& payment,
                                          const GainColors& gain_colors) const {
  if (!can_program(seat)) return locked_text();
  return state->validate_order(seat, hand_index, slot, target_side, payment, gain_colors).text();
}

std::string RemoteSession::program_order(int, int hand_index, int slot, int target_side, const Payment& payment,
                                         const GainColors& gain_colors) {
  std::string refusal = validate_order(seat, hand_index, slot, target_side, payment, gain_colors);
  if (refusal.empty())
    _ask(Request::orders, _order_count() + 1, Protocol::order(hand_index, slot, target_side, payment, gain_colors));
  return refusal;
}

std::string RemoteSession::validate_evolution(int, int slot, std::string_view route_id, const Payment& payment) const {
  return can_program(seat) ? state->validate_evolution(seat, slot, route_id, payment).text() : locked_text();
}

std::string RemoteSession::program_evolution(int, int slot, std::string_view route_id, const Payment& payment) {
  std::string refusal = validate_evolution(seat, slot, route_id, payment);
  if (refusal.empty()) _ask(Request::orders, _order_count() + 1, Protocol::evolve(slot, route_id, payment));
  return refusal;
}

std::vector<EvolutionOption> RemoteSession::evolution_options(int player, int slot) const {
  std::vector<EvolutionOption> options = MatchSession::evolution_options(player, slot);
  if (!options.empty() && !can_program(seat))
    for (EvolutionOption& option : options) option.error = {"battle.orders_locked"};
  return options;
}

bool RemoteSession::cancel_order(int, int order_index) {
  if (!can_program(seat) || order_index < 0 || order_index >= _order_count()) return false;
  if (state->order_is_final(seat, order_index)) return false;
  const int cancelled = static_cast<int>(state->cancel_indices(seat, order_index).size());
  _ask(Request::orders, _order_count() - cancelled, Protocol::cancel(order_index));
  return true;
}

std::string RemoteSession::validate_retarget(int, int order_index, int slot, int target_side, const Payment& payment,
                                             const GainColors& gain_colors) const {
  if (!can_program(seat)) return locked_text();
  return state->validate_retarget(seat, order_index, slot, target_side, payment, gain_colors).text();
}

std::string RemoteSession::retarget_order(int, int order_index, int slot, int target_side, const Payment& payment,
                                          const GainColors& gain_colors) {
  std::string refusal = validate_retarget(seat, order_index, slot, target_side, payment, gain_colors);
  if (!refusal.empty()) return refusal;
  const int cancelled = static_cast<int>(state->cancel_indices(seat, order_index).size());
  _ask(Request::orders, _order_count() - cancelled + 1,
       Protocol::retarget(order_index, slot, target_side, payment, gain_colors));
  return refusal;
}

int RemoteSession::order_index_at(int, int slot) const {
  return _has_seat(seat) ? state->order_index_at(seat, slot) : -1;
}

std::string RemoteSession::validate_assignment(int, const GainColors& colors) const {
  return can_program(seat) ? state->validate_assignment(seat, colors).text() : locked_text();
}

std::string RemoteSession::assign_essence(int, const GainColors& colors) {
  std::string refusal = validate_assignment(seat, colors);
  if (refusal.empty())
    _ask(Request::assign, _own().essence_unassigned - static_cast<int>(colors.size()), Protocol::assign(colors));
  return refusal;
}

bool RemoteSession::lock_in(int) {
  if (can_program(seat)) _ask(Request::lock, 0, Protocol::lock());
  return false;  // the server decides when the turn resolves
}

Events RemoteSession::forfeit(int) {
  send(Protocol::forfeit());
  return {};
}

}  // namespace qm
