#include "server/hosted_match.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "base/clock.h"
#include "base/digest.h"
#include "core/battle/seat_view.h"
#include "core/player/board_skins.h"
#include "core/player/progression_data.h"
#include "net/local_session.h"
#include "net/protocol.h"
#include "server/turn_message.h"

namespace qm {

namespace {

// With the seed a player would know both decks and all later chances: it has 62 bits, and each turn gets a new one.
int64_t secret_seed() {
  uint64_t seed = 0;
  std::memcpy(&seed, random_bytes(sizeof seed).data(), sizeof seed);
  return static_cast<int64_t>(seed >> 2);
}

}  // namespace

HostedMatch::HostedMatch(std::string id, std::array<Contender, 2> players, Send send)
    : id(std::move(id)), state(players[0].board), _to_guest(std::move(send)) {
  for (int seat = 0; seat < 2; ++seat) _seats[seat].player = std::move(players[seat]);
}

std::unique_ptr<HostedMatch> HostedMatch::against_computer(std::string id, Contender player, Send send) {
  const std::optional<CampaignOpponent> opponent = ProgressionData::opponent(player.mode, player.code);
  if (!opponent) return nullptr;
  const bool tutorial = player.mode == Protocol::MODE_TUTORIAL;
  Contender computer;
  computer.deck_names = opponent->names;
  computer.side = {CardDB::deck_from_names(CardDB::load_cards(), opponent->names),
                   {},
                   opponent->loadout.value_or(Characters::default_loadout())};
  computer.cosmetics = Cosmetics::ai();
  computer.board_skin = BoardSkins::NONE;
  auto match = std::make_unique<HostedMatch>(
      std::move(id), std::array<Contender, 2>{std::move(player), std::move(computer)}, std::move(send));
  match->_scripted = tutorial;
  match->_seats[1].computer = true;
  match->_seats[1].ai =
      AIPlayer::for_level(opponent->level, tutorial ? ProgressionData::tutorial_seed() : secret_seed(),
                          AIProfile::BALANCED, COMPUTER_BUDGET_MS);
  return match;
}

void HostedMatch::begin() {
  _setup();
  _began = steady_seconds();
  _enter(Phase::mulligan, _time_for(MULLIGAN_SECONDS));
  const Events opening = state.flush_events();
  for (int seat = 0; seat < 2; ++seat) {
    const Door::Guest guest = _seats[seat].player.guest;
    if (!guest) continue;
    _send_plain(seat, Protocol::welcome(seat));
    _send(seat, _start_message(seat));
    _to_guest(guest, TurnMessage::write(opening, seat, _view(seat), -1, _phase_for(seat)));
  }
}

// Names what is played, since a player who returns with a restarted game may have asked for something else.
Json HostedMatch::_start_message(int seat) const {
  const Contender& player = _seats[seat].player;
  Json message = Protocol::match_start(seat, _view(seat));
  message["mode"] = player.mode;
  message["code"] = player.code;
  message["match"] = id;  // under which the player's record will say how it ended
  return message;
}

void HostedMatch::_setup() {
  const MatchSession::Side &first = _seats[0].player.side, &second = _seats[1].player.side;
  state.capture_snapshots = state.objectives_enabled = true;
  state.setup(first.deck, second.deck, _seats[1].computer, _scripted ? ProgressionData::tutorial_seed() : secret_seed(),
              first.equipment, second.equipment, first.loadout, second.loadout);
  for (int seat = 0; seat < 2; ++seat) {
    if (!_seats[seat].computer) continue;
    (void)state.mulligan(seat, LocalSession::costly_cards(state.players[seat].hand));
    _seats[seat].chose = true;
  }
}

// What players do

void HostedMatch::take(int seat, const Json& request) {
  const std::string kind = get_text(request, "kind");
  if (kind == Protocol::READY || kind == Protocol::PLAYED) return _note_playback(seat, request, kind);
  if (_phase == Phase::over) return _send_plain(seat, Protocol::error("finished", "server.match_over"));
  if (kind == Protocol::FORFEIT) return _forfeit(seat);
  if (kind == Protocol::MULLIGAN && _phase == Phase::mulligan && !_seats[seat].chose)
    return _choose_hand(seat, request);
  if (kind != Protocol::MULLIGAN && _phase == Phase::planning) return _wish(seat, request, kind);
  _send_plain(seat, Protocol::error("phase", "net.action_not_available_right_now"));
}

void HostedMatch::_choose_hand(int seat, const Json& request) {
  const auto chosen = request["hand_indices"].get<std::vector<int>>();
  if (const Refusal refusal = state.mulligan(seat, chosen))
    return _send_plain(seat, Protocol::error("refused", refusal.text()));
  _seats[seat].chose = true;
  _send(seat, Protocol::state(_view(seat)));
  _go_on();
}

void HostedMatch::_wish(int seat, const Json& request, std::string_view kind) {
  if (_seats[seat].shown != _resolved) return;  // held up since the last turn: the game tells that it came too late
  if (kind == Protocol::LOCK) return _lock(seat);
  if (const Refusal refusal = _ask_engine(seat, request, kind))
    return _send_plain(seat, Protocol::error("refused", refusal.text()));
  _send(seat, Protocol::state(_view(seat)));
}

Refusal HostedMatch::_ask_engine(int seat, const Json& request, std::string_view kind) {
  const auto number = [&](std::string_view key) {
    return static_cast<int>(std::clamp<int64_t>(get_int(request, key), -1000, 1000));
  };
  const Payment payment = Payment::from_record(get_record(request, "payment"));
  const GainColors gains = gain_colors_from(get_list(request, "gain_colors"));
  if (kind == Protocol::ORDER)
    return state.program_order(seat, number("hand_index"), number("slot"), number("target_side"), payment, gains);
  if (kind == Protocol::RETARGET)
    return state.retarget_order(seat, number("order_index"), number("slot"), number("target_side"), payment, gains);
  if (kind == Protocol::EVOLVE)
    return state.program_evolution(seat, number("slot"), get_text(request, "route"), payment);
  if (kind == Protocol::ASSIGN) return state.assign_essence(seat, gain_colors_from(get_list(request, "colors")));
  if (kind == Protocol::CANCEL && state.can_program(seat) && state.cancel_order(seat, number("order_index")))
    return ACCEPTED;
  return {kind == Protocol::CANCEL ? "server.there_no_such_order_cancel" : "net.server_did_not_accept_message"};
}

void HostedMatch::_lock(int seat) {
  if (state.players[seat].locked) return;
  state.lock_in(seat);
  for (int told = 0; told < 2; ++told)
    if (_seats[told].player.guest) _send(told, Protocol::state(_view(told)));
  if (_seats[1 - seat].computer || state.both_locked()) _enter(Phase::locked, 0);  // the computer plans in `work`
}

// Reports that come too late or too early are ignored.
void HostedMatch::_note_playback(int seat, const Json& request, std::string_view kind) {
  if (get_int(request, "turn") != _resolved) return;
  if (kind == Protocol::PLAYED) _seats[seat].shown = _resolved;
  if (kind == Protocol::READY && _phase == Phase::ready) _seats[seat].ready = true;
  if (kind == Protocol::PLAYED && _phase == Phase::playing) {
    if (state.is_over()) return _end();  // the player sees the result and asks for the rewards; the rival still watches
    _seats[seat].played = true;
  }
  _go_on();
}

void HostedMatch::_go_on() {
  const auto both = [this](bool Seat::*done) { return _seats[0].*done && _seats[1].*done; };
  if (_phase == Phase::mulligan && both(&Seat::chose)) return _plan();
  if (_phase == Phase::ready && both(&Seat::ready)) {
    _enter(Phase::playing, _playback);
    for (int seat = 0; seat < 2; ++seat) _send_plain(seat, Protocol::play(_resolved));
  }
  if (_phase == Phase::playing && both(&Seat::played)) state.is_over() ? _end() : _plan();
}

void HostedMatch::_plan() {
  _enter(Phase::planning, _time_for(PLANNING_SECONDS));
  for (Seat& seat : _seats) seat.ready = seat.played = false;
  for (int seat = 0; seat < 2; ++seat)
    if (_seats[seat].player.guest) _send(seat, Protocol::go(_view(seat), _time_for(PLANNING_SECONDS)));
}

void HostedMatch::_forfeit(int seat) {
  if (state.is_over()) return _end();  // the player leaves while the last turn is shown
  _gave_up = seat;
  state.forfeit(seat);
  const Events events = state.flush_events();
  stats.feed(events);
  _phase = Phase::over;
  for (int told = 0; told < 2; ++told)
    if (const Door::Guest guest = _seats[told].player.guest)
      _to_guest(guest, TurnMessage::write(events, told, _view(told), -1, _phase_for(told)));
  _end();
}

void HostedMatch::_end() {
  _enter(Phase::over, KEPT_SECONDS);
  for (int seat = 0; seat < 2; ++seat) _send_plain(seat, Protocol::game_over(state.winner));
}

// Lost connections

void HostedMatch::lose(int seat) {
  Seat& lost = _seats[seat];
  lost.player.guest = 0;
  if (_phase == Phase::over) return;
  lost.lost_since = steady_seconds();
  lost.ready = lost.played = true;
  _tell_rival(seat, Protocol::RIVAL_DISCONNECTED, RETURN_SECONDS);
  _go_on();
}

void HostedMatch::take_back(int seat, const Contender& from, bool resume) {
  end_if_decided();  // a player who returns during the last turn sees the result at once
  Seat& back = _seats[seat];
  back.player.guest = from.guest;
  if (!resume) back.player.token = from.token;  // of the device where the player sits now
  const bool was_missed = std::exchange(back.lost_since, -1) >= 0;
  back.ready = back.played = true;  // it may come before its loss was noticed
  back.shown = _resolved;
  if (resume) {
    _send(seat, Protocol::resync(seat, _view(seat), _seconds_left(), _resolved, state.players[seat].locked));
    if (_resolved > 0) _send_plain(seat, Protocol::play(_resolved));
  } else {
    _send_plain(seat, Protocol::welcome(seat));
    _send(seat, _start_message(seat));
    if (_phase == Phase::planning) _send(seat, Protocol::go(_view(seat), _seconds_left()));
  }
  if (_phase == Phase::over) return _send_plain(seat, Protocol::game_over(state.winner));
  if (was_missed) _tell_rival(seat, Protocol::RIVAL_CONNECTED, 0);
  if (const double since = _seats[1 - seat].lost_since; since >= 0)
    _send_plain(seat, Protocol::rival_status(Protocol::RIVAL_DISCONNECTED,
                                             std::max(0.0, since + RETURN_SECONDS - steady_seconds())));
  _go_on();
}

void HostedMatch::_tell_rival(int seat, std::string_view status, double seconds_left) {
  _send_plain(1 - seat, Protocol::rival_status(status, seconds_left));
}

// Time

void HostedMatch::tick() {
  if (_phase == Phase::over || _phase == Phase::locked) return;
  const double now = steady_seconds();
  for (int seat = 0; seat < 2; ++seat)
    if (_seats[seat].lost_since >= 0 && now - _seats[seat].lost_since >= RETURN_SECONDS && !state.is_over())
      return _forfeit(seat);
  if (now < _deadline) return;
  if (_phase == Phase::planning) {
    for (int seat = 0; seat < 2 && _phase == Phase::planning; ++seat) _lock(seat);
    return;
  }
  for (Seat& seat : _seats) {
    seat.chose = true;
    if (_phase == Phase::playing || !seat.ready) seat.ready = seat.played = true;  // nobody waits for a late player
  }
  _go_on();
}

// The longest of a hundred turns took 17 s for 36 events (qm_ui_extras_bench measures them).
double HostedMatch::playback_seconds(size_t events) {
  constexpr double LEAST = 10, EACH = 0.5, SLOWEST_SPEED = 0.6, MOST = 120;
  return std::min(MOST, std::ceil((LEAST + EACH * static_cast<double>(events)) / SLOWEST_SPEED));
}

void HostedMatch::work() {
  for (int seat = 0; seat < 2; ++seat) {
    if (state.players[seat].locked) continue;
    AIPlayer& computer = _seats[seat].ai;
    if (!computer.think(state, seat, THINK_MS)) computer.take_turn(state, seat);
    return;
  }
  _resolve();
}

void HostedMatch::_resolve() {
  _resolved = state.turn;
  if (!_scripted) state.rng.reseed(static_cast<uint64_t>(secret_seed()));
  state.resolve_turn();
  if (!state.is_over()) state.start_turn();
  const Events events = state.flush_events();
  stats.feed(events);
  for (const Event& event : events)
    if (event.kind == EventKind::death && event.turn > _resolved)
      _seats[1 - event.player].early_kills += event.number("killer_player", event.player) != event.player;
  _playback = playback_seconds(events.size());
  _enter(Phase::ready, READY_SECONDS);
  for (int seat = 0; seat < 2; ++seat) {
    const Door::Guest guest = _seats[seat].player.guest;
    _seats[seat].ready = _seats[seat].played = guest == 0;
    if (guest) _to_guest(guest, TurnMessage::write(events, seat, _view(seat), _resolved, _phase_for(seat)));
  }
  _go_on();
}

void HostedMatch::end_if_decided() {
  if (_phase != Phase::over && state.is_over()) _end();
}

void HostedMatch::_enter(Phase phase, double seconds) {
  _phase = phase;
  _deadline = steady_seconds() + seconds;
}
double HostedMatch::_seconds_left() const { return std::max(0.0, _deadline - steady_seconds()); }

// Messages

std::string_view HostedMatch::_phase_for(int seat) const {
  switch (_phase) {
    case Phase::mulligan: return _seats[seat].chose ? "waiting" : "mulligan";
    case Phase::planning:
    case Phase::locked: return "planning";
    case Phase::ready:
    case Phase::playing: return "playback";
    case Phase::over: break;
  }
  return "over";
}

// A look names its card. The rival gets only those of cards in the open, or the looks would give the deck away.
SharedLooks HostedMatch::_open_looks(int seat) const {
  const SharedLooks& looks = _seats[seat].player.looks;
  SharedLooks open;
  const auto show = [&](CardRef card) {
    if (const auto look = looks.find(card->name); look != looks.end()) open.insert(*look);
  };
  for (const Played& played : state.players[seat].played) show(played.card);
  for (CardRef card : state.players[seat].graveyard) show(card);
  return open;
}

Json HostedMatch::_view(int seat) const {
  Json view = SeatView::view_for(state, seat);
  for (int shown = 0; shown < 2; ++shown) {
    const Contender& player = _seats[shown].player;
    view["cosmetics"].push_back(player.cosmetics.record());
    view["names"].push_back(Cosmetics::sanitize_name(player.account.name));
    view["looks"].push_back(CardLook::shared_record(shown == seat ? player.looks : _open_looks(shown)));
    view["board_skins"].push_back(player.board_skin);
  }
  return view;
}

void HostedMatch::_send(int seat, Json message) {
  message["phase"] = _phase_for(seat);
  _send_plain(seat, message);
}
void HostedMatch::_send_plain(int seat, const Json& message) {
  if (const Door::Guest guest = _seats[seat].player.guest) _to_guest(guest, Protocol::encode(message));
}

// Questions

bool HostedMatch::is_forgotten() const { return _phase == Phase::over && steady_seconds() >= _deadline; }

int HostedMatch::seat_of(const std::string& account) const {
  for (int seat = 0; seat < 2; ++seat)
    if (!_seats[seat].computer && _seats[seat].player.account.id == account) return seat;
  return -1;
}

int HostedMatch::seat_with(const std::string& token) const {
  for (int seat = 0; seat < 2; ++seat)
    if (!_seats[seat].computer && _seats[seat].player.token == token) return seat;
  return -1;
}

Json HostedMatch::result() const {
  Json seats = Json::array();
  for (int seat = 0; seat < 2; ++seat) {
    const Contender& player = _seats[seat].player;
    const auto dealt = [seat](const std::map<int, int64_t>& damage) {
      const auto found = damage.find(seat);
      return found == damage.end() ? 0 : found->second;
    };
    seats.push_back({{"account", player.account.id},
                     {"livesLost", state.players[seat].lives_taken()},
                     {"deck", player.deck_names},
                     {"baseDamage", dealt(stats.base_damage)},
                     {"unitDamage", dealt(stats.unit_damage)},
                     {"unitsDefeated", state.metrics[seat][Metric::kills_total] + _seats[seat].early_kills},
                     {"items", stats.of(seat)}});
  }
  return {{"matchId", id},
          {"mode", _seats[0].player.mode},
          {"challenge", _seats[1].computer ? _seats[0].player.code : ""},
          {"board", state.layout->id},
          {"winner", state.winner},
          {"turns", state.turn},
          {"gaveUp", _gave_up},
          {"seconds", static_cast<int64_t>(steady_seconds() - _began)},
          {"seats", std::move(seats)}};
}

}  // namespace qm
