// The match as an online session sees it: the server's messages as updates, the mirror that is made of them, and the
// player's requests.
#include <algorithm>
#include <iterator>
#include <utility>

#include "base/clock.h"
#include "base/text.h"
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

// What an order is about may lie elsewhere by the time the server can hear of it: cards were drawn, or an earlier order
// was refused.
template <class List, class Same>
int place_of(const List& list, int seen_at, const Same& same) {
  if (seen_at < static_cast<int>(list.size()) && same(list[seen_at])) return seen_at;
  const auto found = std::find_if(list.begin(), list.end(), same);
  return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

// Names each card once, however often its order was changed. The list fits into a phone's two short lines: it counts
// the last names when there are too many.
std::string list_of(const std::vector<std::string>& cards) {
  constexpr size_t ROOM = 32;
  std::vector<std::string> names;
  for (const std::string& card : cards)
    if (!contains(names, card)) names.push_back(card);
  std::string list;
  for (size_t i = 0; i < names.size(); ++i) {
    if (i > 0 && length(list) + length(names[i]) > ROOM) return fill("%s +%d", {list, names.size() - i});
    list += (i > 0 ? ", " : "") + names[i];
  }
  return list;
}

auto is_like(const Order& order) {
  return [order](const Order& other) {
    return other.kind == order.kind && other.card == order.card && other.slot == order.slot &&
           other.target_side == order.target_side;
  };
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
    for (int player : {0, 1})
      event.text = replace_all(event.text, names[player], tr(player == seat ? "battle.you" : "battle.rival"));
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
  // A rival who came back meanwhile is not announced; one who is still away is, in the next message.
  if (update.kind == Kind::resync) rival_state = Protocol::RIVAL_CONNECTED;
  switch (update.kind) {
    case Kind::start: started = true; [[fallthrough]];
    case Kind::state:
    case Kind::events:
    case Kind::go:
    case Kind::resync: return _mirror(update.view, update.phase, update.kind == Kind::resync);
    case Kind::rival:
      rival_state = update.state;
      rival_seconds_left = update.seconds_left;
      return;
    case Kind::over: return _end_match(update.winner);
    case Kind::error: return _take_refusal(update);
    default: return;
  }
}

void RemoteSession::_mirror(const Json& view, const std::string& new_phase, bool resumed) {
  const LayoutRef layout = BoardLayout::get_layout(get_text(view, "board", BoardLayout::DEFAULT_ID));
  if (!state || state->layout != layout) {
    state = std::make_unique<BattleState>(layout);
    state->is_mirror = true;
  }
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
  if (_has_seat(seat)) _take_answer(std::exchange(_told, _own()), state->turn == turn_before, resumed);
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

// Orders

bool RemoteSession::_plans() const { return _has_seat(seat) && phase == "planning" && !is_over() && !_own().locked; }

bool RemoteSession::can_program(int) const { return _plans() && !is_locking(); }

std::string RemoteSession::_ask(Request request) {
  Json message = Protocol::lock();
  if (const Refusal refusal = request.apply ? request.apply(message) : ACCEPTED) return refusal.text();
  _requests.push_back(std::move(request));
  if (_requests.size() == 1 && !is_reconnecting) send(message);  // else the answer to the return sends it
  return {};
}

// While orders are planned, only the player's own requests change the seat, except that the clock locks it.
void RemoteSession::_take_answer(const PlayerState& before, bool same_turn, bool resumed) {
  if (_requests.empty()) return;
  const auto same_id = [](const Order& a, const Order& b) { return a.id == b.id; };
  const Orders &then = before.orders, &now = _told.orders;
  const bool accepted = !std::equal(then.begin(), then.end(), now.begin(), now.end(), same_id) ||
                        (_plans() && before.essence_unassigned != _told.essence_unassigned);
  if (accepted || !same_turn) _requests.pop_front();  // it may have counted in a turn that the player has missed
  if (_plans() && same_turn) {
    if (const std::string fallen = _apply_requests(!accepted && !resumed); !fallen.empty())
      notice = tr("battle.did_not_count_s", fallen);
    return;
  }
  if (is_locking()) _requests.pop_back();
  std::vector<std::string> late;
  for (const Request& request : std::exchange(_requests, {})) late.push_back(request.about);
  if (!late.empty()) notice = tr("battle.too_late_for_s", list_of(late));
}

void RemoteSession::_take_refusal(const Update& error) {
  if (error.code == "phase" && phase != "mulligan" && !_plans()) return;  // it came too late, which was told
  notice = error.text;
  // An order that is refused has another code: this was the opening hand, chosen when the clock had run out.
  if (_requests.empty() || (error.code == "phase" && _requests.front().apply)) return;
  const Request refused = std::move(_requests.front());
  _requests.pop_front();
  if (!refused.apply) return;
  state->players[seat] = _told;
  notice = tr("battle.did_not_count_s", _apply_requests(false, {refused.about})) + " " + error.text;
}

// When an order falls, so does the lock-in after it: the player may want another one in its place.
std::string RemoteSession::_apply_requests(bool first_is_sent, std::vector<std::string> fallen) {
  std::deque<Request> left;
  for (Request& request : std::exchange(_requests, {})) {
    Json message = Protocol::lock();
    const bool possible = request.apply ? !request.apply(message) : fallen.empty();
    const bool is_sent = std::exchange(first_is_sent, false);
    if (!possible && !is_sent) {
      if (request.apply) fallen.push_back(request.about);
      continue;
    }
    if (left.empty() && !is_sent) send(message);
    left.push_back(std::move(request));
  }
  _requests = std::move(left);
  return list_of(fallen);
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
  if (std::string no = validate_order(seat, hand_index, slot, target_side, payment, gain_colors); !no.empty())
    return no;
  const CardRef card = _own().hand[hand_index];
  return _ask({I18n::card_name(card->name), [=, this](Json& message) {
                 const int index = place_of(_own().hand, hand_index, [card](CardRef held) { return held == card; });
                 message = Protocol::order(index, slot, target_side, payment, gain_colors);
                 return state->program_order(seat, index, slot, target_side, payment, gain_colors);
               }});
}

std::string RemoteSession::validate_evolution(int, int slot, std::string_view route_id, const Payment& payment) const {
  return can_program(seat) ? state->validate_evolution(seat, slot, route_id, payment).text() : locked_text();
}

std::string RemoteSession::program_evolution(int, int slot, std::string_view route_id, const Payment& payment) {
  if (std::string no = validate_evolution(seat, slot, route_id, payment); !no.empty()) return no;
  const Unit& unit = _own().field[slot];
  const CardRef card = unit ? unit->def : _own().orders[_own().unit_order_at(slot)].card;
  return _ask({I18n::card_name(card->name), [=, this, route = std::string(route_id)](Json& message) {
                 message = Protocol::evolve(slot, route, payment);
                 return state->program_evolution(seat, slot, route, payment);
               }});
}

std::vector<EvolutionOption> RemoteSession::evolution_options(int player, int slot) const {
  std::vector<EvolutionOption> options = MatchSession::evolution_options(player, slot);
  if (!options.empty() && !can_program(seat))
    for (EvolutionOption& option : options) option.error = {"battle.orders_locked"};
  return options;
}

bool RemoteSession::cancel_order(int, int order_index) {
  if (!can_program(seat) || order_index < 0 || order_index >= _order_count()) return false;
  const Order order = _own().orders[order_index];
  return _ask({I18n::card_name(order.card->name),
               [=, this](Json& message) {
                 const int index = place_of(_own().orders, order_index, is_like(order));
                 message = Protocol::cancel(index);
                 return state->cancel_order(seat, index) ? ACCEPTED : Refusal{"server.there_no_such_order_cancel"};
               }})
      .empty();
}

std::string RemoteSession::validate_retarget(int, int order_index, int slot, int target_side, const Payment& payment,
                                             const GainColors& gain_colors) const {
  if (!can_program(seat)) return locked_text();
  return state->validate_retarget(seat, order_index, slot, target_side, payment, gain_colors).text();
}

std::string RemoteSession::retarget_order(int, int order_index, int slot, int target_side, const Payment& payment,
                                          const GainColors& gain_colors) {
  std::string no = validate_retarget(seat, order_index, slot, target_side, payment, gain_colors);
  if (!no.empty()) return no;
  const Order order = _own().orders[order_index];
  return _ask({I18n::card_name(order.card->name), [=, this](Json& message) {
                 const int index = place_of(_own().orders, order_index, is_like(order));
                 message = Protocol::retarget(index, slot, target_side, payment, gain_colors);
                 return state->retarget_order(seat, index, slot, target_side, payment, gain_colors);
               }});
}

int RemoteSession::order_index_at(int, int slot) const {
  return _has_seat(seat) ? state->order_index_at(seat, slot) : -1;
}

std::string RemoteSession::validate_assignment(int, const GainColors& colors) const {
  return can_program(seat) ? state->validate_assignment(seat, colors).text() : locked_text();
}

std::string RemoteSession::assign_essence(int, const GainColors& colors) {
  if (!can_program(seat)) return locked_text();
  return _ask({tr("essence.assign_title"), [=, this](Json& message) {
                 message = Protocol::assign(colors);
                 return state->assign_essence(seat, colors);
               }});
}

bool RemoteSession::lock_in(int) {
  if (can_program(seat)) _ask({});
  return false;  // the server decides when the turn resolves
}

Events RemoteSession::forfeit(int) {
  send(Protocol::forfeit());
  return {};
}

}  // namespace qm
