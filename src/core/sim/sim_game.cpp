/*
 * Turns deck specs into checked card lists, plays one computer match from a configuration and
 * returns it as a JSON record. `Run` sets the match up, lets both players act, resolves turn by
 * turn and samples the life totals in between; the record is put together at the end from the
 * final state and those samples. Settings and results are kept by side, a or b, while the match
 * knows only seats, so values cross between the two through `_seats` and `_side_of`. Events are
 * collected only if the caller or the essence meter reads them. The digests reduce events and
 * final state to numbers that can be compared between runs.
 */
#include "core/sim/sim_game.h"

#include <algorithm>
#include <optional>

#include "base/clock.h"
#include "base/digest.h"
#include "base/files.h"
#include "core/ai/ai_decks.h"
#include "core/ai/ai_eval.h"
#include "core/ai/ai_expert.h"
#include "core/ai/ai_master.h"
#include "core/ai/ai_player.h"
#include "core/player/deck_store.h"
#include "core/sim/sim_essence.h"
#include "core/versions.h"

namespace qm {

// ----- Decks

namespace {

constexpr std::string_view RANDOM = "random:";

void take(SimDeck& deck, AIDecks::Pick pick) {
  deck.names = std::move(pick.names);
  deck.loadout = std::move(pick.loadout);
}

// A list of names, {"names": [...]} or {"cards": {name: copies}}; the records may bring a loadout.
void read_deck_file(SimDeck& deck, const std::string& path) {
  const Json file = load_json(path);
  // If a record has both forms, "names" wins and "cards" is not read.
  const bool listed = file.is_array() || find(file, "names");
  for (const Json& name : file.is_array() ? file : get_list(file, "names"))
    if (name.is_string()) deck.names.push_back(name);
  // The clamp keeps a negative number of copies from turning into a huge unsigned count for
  // `insert`.
  if (!listed)
    for (const auto& card : get_record(file, "cards").items())
      deck.names.insert(deck.names.end(), std::clamp<int64_t>(get_int(get_record(file, "cards"), card.key()), 0, 99),
                        card.key());
  // A bare list has no place for a loadout and keeps the default that `resolve_deck` set.
  if (file.is_object()) deck.loadout = Characters::fixed_loadout(file);
  // "decks/green.v2.json" gives the id "green.v2". Without a folder, npos + 1 is 0 and the whole
  // name is kept.
  deck.id = path.substr(path.find_last_of("/\\") + 1);
  deck.id = deck.id.substr(0, deck.id.rfind('.'));
}

std::string deck_error(const std::string& spec, const std::vector<std::string>& names) {
  // Also the answer for a misspelt spec, which `resolve_deck` takes for a path and which yields no
  // names.
  if (names.empty()) return fill("unknown deck '%s'", {spec});
  const Cards& catalog = SimGame::catalog();
  // Unknown names are looked for before the deck rules, so that the message can tell which card is
  // meant.
  for (const std::string& name : names)
    if (std::none_of(catalog.begin(), catalog.end(), [&](CardRef card) { return card->name == name; }))
      return fill("deck '%s' names an unknown card '%s'", {spec, name});
  const std::string problem = DeckStore::problem(names, catalog);
  if (problem.empty()) return "";
  return fill("deck '%s' is not a valid %d-card deck (%s)", {spec, DeckStore::DECK_SIZE, problem});
}

}  // namespace

// Fixed words and prefixes come first, then the ids of the computer's decks, and what is left is
// read as a file path. Failure is reported in `error` of the returned deck, which the caller has
// to check.
SimDeck SimGame::resolve_deck(std::string_view spec, std::string_view level, int64_t seed, int side) {
  SimDeck deck;
  deck.loadout = Characters::default_loadout();
  deck.id = spec;
  // Keeps the sides apart: with seed 7, side 0 uses 7 and side 1 uses 1007.
  const int64_t own_seed = seed + side * 1000;
  if (starts_with(spec, SimEssence::PREFIX)) {
    SimDeck made = SimEssence::resolve(spec, catalog(), seed, side);
    // Leave with the exact message; further down, the empty list of names would be reported as an
    // unknown deck.
    if (!made.error.empty()) return made;
    deck.id = made.id;
    deck.names = std::move(made.names);
  } else if (spec == "catalog") {
    take(deck, AIDecks::pick(level, AIDecks::resolve_personality("random", own_seed), own_seed, catalog()));
  } else if (spec == "random" || starts_with(spec, RANDOM)) {
    // "random:42" is seeded with 42 alone, so it names the same deck for both sides and every
    // match seed as long as the catalogue stays the same. Plain "random" changes with the seed and
    // the side.
    const bool numbered = spec != "random";
    Rng rng(numbered ? static_cast<uint64_t>(std::atoll(std::string(spec.substr(RANDOM.size())).c_str()))
                     : stable_hash(seed, int64_t{side}, "sim_deck"));
    deck.names = AIDecks::random_names(catalog(), rng);
  } else if (const DeckRecord& known = computer_deck(spec); !known.id.empty()) {
    deck.names = known.names;
    deck.loadout = Characters::fixed_loadout(known.loadout.record());
  } else {
    read_deck_file(deck, std::string(spec));
  }
  deck.error = deck_error(std::string(spec), deck.names);
  // Sorting makes the list independent of its source: the same cards enter the match in the same
  // order, whichever spec named them.
  std::sort(deck.names.begin(), deck.names.end());
  return deck;
}

std::map<std::string, int> SimGame::counts_of(const std::vector<std::string>& names) {
  std::map<std::string, int> counts;
  for (const std::string& name : names) ++counts[name];
  return counts;
}

Json SimGame::versions() {
  const std::string& changed = CardDB::catalog_override;
  // The hash must come from the catalogue that is in use. With an override it is taken from that
  // file, and the balance version gets "+whatif" so that such records can be told apart.
  const std::string path = changed.empty() ? data_path(CardDB::CATALOG_PATH) : changed;
  return {{"game_version", game_version()},
          {"balance_version", balance_version() + (changed.empty() ? "" : "+whatif")},
          {"content_hash", sha256(read_file(path)).substr(0, 16)}};
}

void SimGame::fast(bool on) {
  // The full values are taken once, at the first call, and each later call divides these. With 16
  // samples, two fast calls both give 8 and a call with false gives 16 again. The settings are
  // static, so they hold for all players until the next call.
  static const std::array<int, 4> full = {AIExpert::samples, AIExpert::deep_samples, AIMaster::screen_samples,
                                          AIMaster::max_rounds};
  const int share = on ? 2 : 1;
  AIExpert::samples = full[0] / share;
  AIExpert::deep_samples = full[1] / share;
  AIMaster::screen_samples = full[2] / share;
  AIMaster::max_rounds = full[3] / share;
}

// ----- One match

namespace {

// Plays one match, for which one instance is made and `play` is called once.
class Run {
 public:
  explicit Run(const SimMatch& config)
      : _config(config), _seats{config.seat_a, 1 - config.seat_a}, _match(config.board) {
    const bool metered = SimEssence::in_play(config.decks, SimGame::catalog());
    if (metered) _meter.emplace();
    // Decides whether events are produced and flushed at all; either reader is enough.
    _telling = config.events || metered;
    for (int seat : {0, 1}) {
      const int side = _side_of(seat);
      // Level, personality and budget follow the side, but the seed follows the seat. A budget of
      // zero or less means playing without a clock.
      _players[seat] = AIPlayer::for_level(config.levels[side], config.seed + seat * 1000, config.personalities[side],
                                           config.budget_ms > 0 ? config.budget_ms : SimGame::NO_CLOCK_MS);
      if (!config.evolve) continue;
      _players[seat].profile.values_evolutions = true;
      // The player calls this hook itself, before it locks in its orders.
      _players[seat].before_lock = SimEssence::evolve;
    }
    _set_up();
  }

  Json play() {
    const int64_t start = steady_ms();
    // Sample the starting position as well, so that the lowest life and the first lead do not
    // depend on a turn having been played.
    _observe();
    while (!_match.is_over() && _match.turn < _config.turn_limit) _play_turn();
    Json record = _record();
    record["ms"] = steady_ms() - start;
    return record;
  }

 private:
  // With `seat_a` 1, `_seats` is {1, 0}: side 0 sits in seat 1, and seat 1 answers side 0.
  int _side_of(int seat) const { return seat == _seats[0] ? 0 : 1; }
  template <class Value>
  Json _by_side(Value&& of_side) const {
    return Json::array({of_side(0), of_side(1)});
  }
  const PlayerState& _player(int side) const { return _match.players[_seats[side]]; }

  void _set_up() {
    // These switches have to be set before `setup`, whose events the meter reads.
    _match.sim_mode = !_telling;
    _match.capture_snapshots = _config.events;
    _match.objectives_enabled = _config.objectives;
    std::array<Cards, 2> decks;
    std::array<EquipmentMap, 2> worn;
    std::array<Loadout, 2> loadouts;
    const EquipmentMap modules = CardDB::equipment_by_name(CardDB::load_equipment());
    for (int seat : {0, 1}) {
      const int side = _side_of(seat);
      decks[seat] = CardDB::deck_from_names(SimGame::catalog(), _config.decks[side].names);
      loadouts[seat] = _config.decks[side].loadout;
      // A module name that the catalogue lacks is skipped and the unit goes without it.
      for (const auto& [unit, module] : _config.equipment[side])
        if (const auto known = modules.find(module); known != modules.end()) worn[seat][unit] = known->second;
    }
    _match.setup(decks[0], decks[1], false, _config.seed, worn[0], worn[1], loadouts[0], loadouts[1]);
    // The flush happens with or without a meter. Events of the set-up go to the meter alone and do
    // not appear in the event rows or their digest.
    if (const Events events = _match.flush_events(); _meter) _meter->passed(events);
    if (!_config.mulligan_pass) return;
    for (int seat : {0, 1}) (void)_match.mulligan(seat, {});
    // Drop what the mulligan produced, or it would be read as part of the first resolution.
    _match.flush_events();
  }

  // The order of steps matters: the meter has to see the orders before they are resolved, and the
  // events of the resolution must be taken before `start_turn` adds its own, since the meter
  // handles the two groups differently.
  void _play_turn() {
    for (int seat : {0, 1}) _players[seat].take_turn(_match, seat);
    if (_meter) _meter->programmed(_match);
    _match.resolve_turn();
    _take_events([&](const Events& events) { _meter->resolved(_match, events); });
    if (!_match.is_over()) {
      _match.start_turn();
      // `_outcome` needs this to tell a match that ended at the start of a turn, recorded as
      // "fatigue", from one that ended in a resolution.
      _ended_at_start = _match.is_over();
      _take_events([&](const Events& events) { _meter->passed(events); });
    }
    _observe();
  }

  template <class Read>
  void _take_events(Read&& read) {
    if (!_telling) return;
    const Events events = _match.flush_events();
    // `read` uses `_meter` without a check, so it may be called only here, behind the test.
    if (_meter) read(events);
    if (_config.events)
      for (Json& row : SimGame::event_rows(events)) _event_rows.push_back(std::move(row));
  }

  void _observe() {
    const std::array<int, 2> life = {AIEval::life_pool(_player(0)), AIEval::life_pool(_player(1))};
    for (int side : {0, 1}) {
      _life_min[side] = std::min(_life_min[side], life[side]);
      // With lives of 10 and 14, side 0 has a deficit of 4. Side 1 gets -4, which leaves its
      // figure at 0 or above.
      _worst_deficit[side] = std::max(_worst_deficit[side], life[1 - side] - life[side]);
    }
    const int lead = (life[0] > life[1]) - (life[0] < life[1]);
    // Ties are passed over and a repeated lead is not added: a, tie, a, b is kept as {1, -1},
    // which the record reports as one flip.
    if (lead != 0 && (_leads.empty() || _leads.back() != lead)) _leads.push_back(lead);
    if (_config.trace)
      _trace.push_back({_match.turn, life[0], life[1], _player(0).mana, _player(1).mana, _player(0).alive_count(),
                        _player(1).alive_count()});
  }

  // ----- The record

  SimCardRows _card_rows(int side) const {
    SimCardRows rows;
    // Only cards of the side's own list get a row; others that turn up in a zone during the match
    // are skipped by the lookups below.
    for (const auto& [name, copies] : SimGame::counts_of(_config.decks[side].names)) rows[name].copies = copies;
    const PlayerState& player = _player(side);
    const auto count = [&](const Cards& zone, int SimCardRow::*column) {
      for (CardRef card : zone)
        if (const auto row = rows.find(card->name); row != rows.end()) ++(row->second.*column);
    };
    count(player.deck, &SimCardRow::deck_end);
    count(player.hand, &SimCardRow::hand_end);
    count(player.graveyard, &SimCardRow::grave_end);
    for (const Played& played : player.played)
      if (const auto row = rows.find(played.card->name); row != rows.end())
        row->second.played_turns.push_back(played.turn);
    // Drawn is worked out from what is left: 3 copies with 1 still in the deck make 2. A card that
    // went back into the deck therefore counts as not drawn.
    for (auto& [name, row] : rows) row.drawn = row.copies - row.deck_end;
    return rows;
  }
  static Json _cards_record(const SimCardRows& rows) {
    Json record = Json::object();
    // The figures have no names in the record, so their order is the format: copies, drawn, times
    // played, turns of play, then the numbers left in deck, hand and graveyard.
    for (const auto& [name, row] : rows)
      record[name] = {row.copies,   row.drawn,    row.played_turns.size(), row.played_turns, row.deck_end,
                      row.hand_end, row.grave_end};
    return record;
  }
  Json _deck_record(int side) const {
    Json cards = Json::object();
    for (const std::string& name : _config.decks[side].names) cards[name] = get_int(cards, name) + 1;
    return {{"id", _config.decks[side].id}, {"cards", std::move(cards)}};
  }

  std::pair<std::string, std::string> _outcome() const {
    // An unfinished match has to be caught first, as `winner` has a meaning only once the match is
    // over.
    if (!_match.is_over()) return {"draw", "turn_limit"};
    if (_match.winner == BattleState::DRAW) return {"draw", "draw"};
    // `winner` is a seat: with `seat_a` 1, a win of seat 1 is a win of side "a".
    return {_match.winner == _seats[0] ? "a" : "b", _ended_at_start ? "fatigue" : "base_destroyed"};
  }

  Json _record() const {
    const auto [winner, reason] = _outcome();
    const std::array<SimCardRows, 2> cards = {_card_rows(0), _card_rows(1)};
    // `1 - winner` is used as an index below and needs a real seat.
    const bool won = _match.winner >= 0;
    Json lanes = Json::array();
    for (LaneEffect effect : _match.lane_effects) lanes.push_back(text_of(effect));

    Json record = {{"v", SimGame::RECORD_VERSION},
                   {"seed", _config.seed},
                   {"seat_a", _config.seat_a},
                   {"first_seat_side", _config.seat_a == 0 ? "a" : "b"},
                   {"levels", _config.levels},
                   {"personalities", _config.personalities},
                   {"budget_ms", _config.budget_ms},
                   {"fast", _config.fast},
                   {"board", _config.board},
                   {"decks", _by_side([&](int side) { return _deck_record(side); })},
                   {"winner", winner},
                   {"end_reason", reason},
                   {"turns", _match.turn},
                   {"turn_limit", _config.turn_limit},
                   {"mulligan_pass", _config.mulligan_pass},
                   {"fatigue", _by_side([&](int side) { return _player(side).fatigue; })},
                   {"loser_fatigued", won && _match.players[1 - _match.winner].fatigue > 0},
                   {"life_end", _by_side([&](int side) { return AIEval::life_pool(_player(side)); })},
                   {"life_min", _life_min},
                   {"worst_deficit", _worst_deficit},
                   {"lead_flips", _leads.empty() ? 0 : _leads.size() - 1},
                   {"lane_effects", std::move(lanes)},
                   {"cards", _by_side([&](int side) { return _cards_record(cards[side]); })}};
    _add_options(record, cards);
    record.update(SimGame::versions());
    if (_config.trace) record["trace"] = _trace;
    if (_config.events) {
      record["event_digest"] = SimGame::events_digest(_event_rows);
      record["state_digest"] = SimGame::state_digest(_match);
    }
    return record;
  }

  // Adds keys only for options that were used, so records of plain matches stay free of them.
  void _add_options(Json& record, const std::array<SimCardRows, 2>& cards) const {
    if (!_config.equipment[0].empty() || !_config.equipment[1].empty()) record["equipment"] = _config.equipment;
    const auto& decks = _config.decks;
    if (!(decks[0].loadout == Loadout()) || !(decks[1].loadout == Loadout()))
      record["loadouts"] = _by_side(
          [&](int side) { return decks[side].loadout == Loadout() ? Json::object() : decks[side].loadout.record(); });
    if (!_meter) return;
    record["essence"]["evolve"] = _config.evolve;
    record["essence"]["sides"] = _by_side([&](int side) {
      return _meter->side_record(_match, _seats[side], decks[side].id, cards[side], SimGame::catalog());
    });
  }

  // Held by reference: the configuration must live as long as this object.
  const SimMatch& _config;
  const std::array<int, 2> _seats;  // of each side
  BattleState _match;
  std::array<AIPlayer, 2> _players;
  std::optional<EssenceMeter> _meter;
  bool _telling = false;
  bool _ended_at_start = false;
  // The lowest life starts high, so that the first sample replaces it.
  std::array<int, 2> _life_min = {1 << 30, 1 << 30}, _worst_deficit{};
  std::vector<int> _leads;
  Json _trace = Json::array(), _event_rows = Json::array();
};

// A unit reads as name, hit points and attack, as in "Sylvan Warden:3:2". An empty slot is "-", so
// that the place of the others in the list still tells their slot.
std::string slot_text(const Unit& unit) {
  return unit ? unit->def->name + ":" + std::to_string(unit->hp) + ":" + std::to_string(unit->atk()) : "-";
}
Json field_texts(const Field& field) {
  Json texts = Json::array();
  for (const Unit& unit : field) texts.push_back(slot_text(unit));
  return texts;
}
Json names_in(const Cards& cards) {
  Json names = Json::array();
  for (CardRef card : cards) names.push_back(card->name);
  return names;
}

}  // namespace

Json SimGame::play(const SimMatch& match) {
  // Called for every match, also with false, so that a full match after a fast one gets its
  // samples back. It has to come before the players are made and used.
  fast(match.fast);
  return Run(match).play();
}

// ----- Fingerprints

Json SimGame::event_rows(const Events& events) {
  Json rows = Json::array();
  for (const Event& event : events) {
    Json row = event.record();
    // Snapshots exist only if `capture_snapshots` was on; the rows then show both fields as they
    // stood at the event.
    if (event.snap) row["snap"] = Json::array({field_texts(event.snap->units[0]), field_texts(event.snap->units[1])});
    rows.push_back(std::move(row));
  }
  return rows;
}

// Hashes the JSON text, so a change in how events are written changes the digest even if the match
// went the same way.
uint32_t SimGame::events_digest(const Json& rows) { return hash32(write_json(rows)); }

// The order within each zone counts: the same cards in another deck order give another digest.
// Cards played are written with their turn, as in "Essence Lance@4".
uint32_t SimGame::state_digest(const BattleState& match) {
  Json state = {match.turn, match.winner, match.reveal_first};
  for (const PlayerState& player : match.players) {
    Json lives = Json::array(), played = Json::array();
    for (int life : player.life_hp) lives.push_back(life);
    for (const Played& entry : player.played) played.push_back(entry.card->name + "@" + std::to_string(entry.turn));
    state.push_back({lives, player.life_index, player.fatigue, player.mana, names_in(player.deck),
                     names_in(player.hand), names_in(player.graveyard), played, field_texts(player.field)});
  }
  return hash32(write_json(state));
}

}  // namespace qm
