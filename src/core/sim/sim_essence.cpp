/*
 * Builds the simulator's essence decks, picks evolutions for its players and keeps a running
 * account of essence for one match. The deck half holds no match state and derives its random
 * choices from hashes of the seed and the side, so a deck can be made again. The meter is fed in
 * match order: orders are counted before the resolution, then the events, arrivals and credits
 * that the resolution leaves, then the events of the next turn's start. That order matters,
 * because points are paired with the turn of their gain first in, first out, and generators are
 * looked at again one resolution after they arrive.
 */
#include "core/sim/sim_essence.h"

#include <algorithm>
#include <set>

#include "core/ai/ai_decks.h"
#include "core/ai/ai_essence.h"
#include "core/player/deck_store.h"

namespace qm {

const std::vector<SimEssence::Core>& SimEssence::cores() {
  // A core is only part of a deck: 13 cards for one color, 16 for two and 19 for "tri"; `resolve`
  // fills up the rest. The kinds must include every text of MONO and BI, since a drawn kind is
  // looked up here.
  static const std::vector<Core> cores = {
      {"green",
       {{"Verdant Harvester", 2},
        {"Sylvan Warden", 2},
        {"Ancient Cypress", 1},
        {"Bloom Ritual", 2},
        {"Verdant Surge", 2},
        {"Rootbound Champion", 2},
        {"Resonant Gambit", 1},
        {"Essence Lance", 1}}},
      {"red",
       {{"Ember Extractor", 2},
        {"Ashen Reaver", 2},
        {"Rite of Sparks", 2},
        {"Warforge Emblem", 1},
        {"Crimson Ascension", 2},
        {"Bloodforged Duelist", 2},
        {"Resonant Gambit", 1},
        {"Essence Lance", 1}}},
      {"yellow",
       {{"Spark Conduit", 2},
        {"Arcane Archivist", 2},
        {"Insight Flux", 2},
        {"Chromatic Well", 1},
        {"Adaptive Sigil", 2},
        {"Prism Adept", 2},
        {"Resonant Gambit", 1},
        {"Essence Lance", 1}}},
      {"green+red",
       {{"Verdant Harvester", 2},
        {"Sylvan Warden", 1},
        {"Bloom Ritual", 2},
        {"Ember Extractor", 2},
        {"Ashen Reaver", 1},
        {"Rite of Sparks", 2},
        {"Verdant Surge", 1},
        {"Rootbound Champion", 1},
        {"Crimson Ascension", 1},
        {"Bloodforged Duelist", 1},
        {"Resonant Gambit", 1},
        {"Essence Lance", 1}}},
      {"green+yellow",
       {{"Verdant Harvester", 2},
        {"Sylvan Warden", 1},
        {"Bloom Ritual", 2},
        {"Spark Conduit", 2},
        {"Arcane Archivist", 1},
        {"Insight Flux", 2},
        {"Verdant Surge", 1},
        {"Rootbound Champion", 1},
        {"Adaptive Sigil", 1},
        {"Prism Adept", 1},
        {"Resonant Gambit", 1},
        {"Essence Lance", 1}}},
      {"red+yellow",
       {{"Ember Extractor", 2},
        {"Ashen Reaver", 1},
        {"Rite of Sparks", 2},
        {"Spark Conduit", 2},
        {"Arcane Archivist", 1},
        {"Insight Flux", 2},
        {"Crimson Ascension", 1},
        {"Bloodforged Duelist", 1},
        {"Adaptive Sigil", 1},
        {"Prism Adept", 1},
        {"Resonant Gambit", 1},
        {"Essence Lance", 1}}},
      {"tri",
       {{"Verdant Harvester", 2},
        {"Bloom Ritual", 2},
        {"Ember Extractor", 2},
        {"Rite of Sparks", 2},
        {"Spark Conduit", 2},
        {"Insight Flux", 2},
        {"Chromatic Well", 2},
        {"Prismatic Colossus", 1},
        {"Convergence", 2},
        {"Essence Lance", 1},
        {"Resonant Gambit", 1}}},
  };
  return cores;
}

SimDeck SimEssence::resolve(std::string_view spec, const Cards& catalog, int64_t seed, int side) {
  // The spec must begin with PREFIX, which `SimGame::resolve_deck` checks before it calls; on a
  // shorter text `substr` would throw.
  std::string_view kind = spec.substr(PREFIX.size());
  // The side is part of the hash, so two sides that both ask for "mono" draw their colors
  // separately.
  Rng rng(stable_hash(seed, int64_t{side}, "essence_kind"));
  if (kind == "mono")
    kind = MONO[rng.range(0, 2)];
  else if (kind == "bi")
    kind = BI[rng.range(0, 2)];
  // For "none" this is the end iterator, so `core` may be followed only after both exits below.
  const auto core = std::find_if(cores().begin(), cores().end(), [&](const Core& entry) { return entry.kind == kind; });
  SimDeck deck;
  if (kind != "none" && core == cores().end()) {
    deck.error = fill("unknown essence deck '%s'", {spec});
    return deck;
  }
  // The id carries the kind that was drawn: "essence:mono" may become "essence:red", and the match
  // record then tells which deck was played.
  deck.id = std::string(PREFIX) + std::string(kind);
  Cards plain;
  // Filler comes only from cards without essence, so the core alone decides how much essence a
  // deck holds.
  for (CardRef card : catalog)
    if (!AIEssence::uses_essence(card)) plain.push_back(card);
  if (kind == "none") {
    // The same hash as the spec "random" uses, so for one seed and side both begin from the same
    // random stream, here over the smaller card pool.
    rng.reseed(stable_hash(seed, int64_t{side}, "sim_deck"));
    deck.names = AIDecks::random_names(plain, rng);
    return deck;
  }
  for (const auto& [name, copies] : core->cards) deck.names.insert(deck.names.end(), copies, std::string(name));
  Cards filler = CardDB::build_deck(plain);
  rng.reseed(stable_hash(seed, int64_t{side}, "sim_essence_deck"));
  rng.shuffle(filler);
  // A core of 13 takes the first DECK_SIZE - 13 shuffled cards. If the filler runs out the deck
  // stays short, and it is left to the caller to check its size.
  for (size_t i = 0; i < filler.size() && deck.names.size() < DeckStore::DECK_SIZE; ++i)
    deck.names.push_back(filler[i]->name);
  return deck;
}

bool SimEssence::in_play(const std::array<SimDeck, 2>& decks, const Cards& catalog) {
  // The set holds views into the names of `decks`, which must stay unchanged while it is used.
  std::set<std::string_view> names;
  for (const SimDeck& deck : decks) names.insert(deck.names.begin(), deck.names.end());
  return std::any_of(catalog.begin(), catalog.end(),
                     [&](CardRef card) { return names.count(card->name) && AIEssence::uses_essence(card); });
}

void SimEssence::evolve(BattleState& match, int seat) {
  for (int slot = 0; slot < match.field_size(); ++slot) {
    std::vector<std::string> open;
    // The options are asked for slot by slot, after the choices for earlier slots have been
    // programmed.
    for (const EvolutionOption& option : match.evolution_options(seat, slot))
      if (!option.error) open.push_back(option.route->id);
    if (open.empty()) continue;
    // The pick depends on turn, seat and slot alone and takes nothing from a random stream. With
    // three open routes, a hash of 7 picks index 1.
    const uint64_t choice = stable_hash(int64_t{match.turn}, int64_t{seat}, int64_t{slot});
    (void)match.program_evolution(seat, slot, open[choice % open.size()]);
  }
}

// ----- The meter

namespace {

// Relies on `turns` being sorted with the oldest first. The fallback stands in for a point whose
// gain was not seen.
int take_oldest(std::vector<int>& turns, int fallback) {
  if (turns.empty()) return fallback;
  const int turn = turns.front();
  turns.erase(turns.begin());
  return turn;
}

template <class List>
Json color_list(const List& colors) {
  Json list = Json::array();
  for (EssenceKind color : colors) list.push_back(text_of(color));
  return list;
}

}  // namespace

// Adds the orders that stand at the moment of the call, so it must run once per turn and before
// the resolution.
void EssenceMeter::programmed(const BattleState& match) {
  for (const PlayerState& player : match.players) {
    Seat& seat = _seats[player.index];
    for (const Order& order : player.orders) {
      ++seat.orders;
      seat.credit_orders += !order.essence_from.empty();
      for (const Credit& credit : order.credit) seat.credit_points += credit.amount;
    }
  }
}

void EssenceMeter::passed(const Events& events) {
  for (const Event& event : events) _read(event);
}

void EssenceMeter::resolved(const BattleState& match, const Events& events) {
  passed(events);
  _follow_generators(match);
  _read_credits(match.credit_log);
}

void EssenceMeter::_read(const Event& event) {
  // Events that belong to neither seat would index outside `_seats`.
  if (event.player < 0 || event.player > 1) return;
  Seat& seat = _seats[event.player];
  if (event.kind == EventKind::evolve) ++seat.evolutions;
  if (event.kind == EventKind::essence) _read_essence(seat, event);
  if (event.kind == EventKind::essence_held) {
    const bool converted = get_bool(event.fields, "moved");
    // Each held point gets its own entry. A converted one takes over the turn that "convert_out"
    // put aside, a new one the turn of this event.
    for (int i = 0; i < event.number("amount"); ++i)
      seat.held.push_back({converted, converted ? take_oldest(seat.carried, event.turn) : event.turn});
  }
}

void EssenceMeter::_read_essence(Seat& seat, const Event& event) {
  const EssenceKind color = word_of(event.word("color"), EssenceKind::none);
  // Also guards the index into `gain_turns` below.
  if (!is_color(color)) return;
  const int amount = event.number("amount");
  std::vector<int>& turns = seat.gain_turns[static_cast<size_t>(color)];
  const std::string reason = event.word("reason");
  if (reason == "spend") {
    at(seat.spent, color) += amount;
    // Points gained on turns 2, 3 and 3, of which two are spent on turn 5, add (5 - 2) + (5 - 3) =
    // 5 retention turns over 2 points and leave one entry of turn 3.
    for (int i = 0; i < amount && !turns.empty(); ++i) {
      seat.retention_turns += event.turn - take_oldest(turns, event.turn);
      ++seat.retention_points;
    }
    return;
  }
  for (int i = 0; i < amount; ++i) {
    if (reason == "convert_out") {
      // `moved` is a net figure and goes below zero when more points leave a color than reach it.
      // The turn of gain is carried along, so a conversion does not make a point young again.
      --at(seat.moved, color);
      seat.carried.push_back(take_oldest(turns, event.turn));
    } else if (reason == "stolen") {
      --at(seat.moved, color);
      take_oldest(turns, event.turn);
    } else if (reason == "convert_in") {
      ++at(seat.moved, color);
      turns.push_back(take_oldest(seat.carried, event.turn));
    } else if (reason == "steal") {
      ++at(seat.moved, color);
      // A stolen point starts anew with the thief; its age at the former owner is dropped.
      turns.push_back(event.turn);
    } else if (reason == "assign") {
      // Gives a color to the oldest held point. A converted one counts as moved, which balances
      // the one taken off at "convert_out", and keeps its age; a new one counts as gained only now
      // and ages from this turn.
      HeldPoint point{false, event.turn};
      if (!seat.held.empty()) {
        point = seat.held.front();
        seat.held.erase(seat.held.begin());
      }
      ++at(point.converted ? seat.moved : seat.gained, color);
      turns.push_back(point.converted ? point.turn : event.turn);
    } else {
      // Every other reason is taken as a plain gain.
      ++at(seat.gained, color);
      turns.push_back(event.turn);
    }
  }
  // Converted points may bring in an old turn behind newer ones, as when 2 is added to {4};
  // `take_oldest` needs {2, 4}.
  std::sort(turns.begin(), turns.end());
}

void EssenceMeter::_follow_generators(const BattleState& match) {
  // First judge the generators of the previous resolution, then replace the list with the new
  // arrivals. Those of the match's last resolution get no second look, so `generators_turn2` can
  // be lower than `generators`.
  for (const Unit& unit : _watched) {
    ++_seats[unit->owner].generators_turn2;
    _seats[unit->owner].generators_lost_turn2 += !match.on_duty(*unit);
  }
  _watched.clear();
  for (const Deployed& entry : match.arrivals) {
    if (!entry.unit || !entry.unit->may_generate()) continue;
    Seat& seat = _seats[entry.unit->owner];
    ++seat.generators;
    if (!entry.unit->dead) {
      _watched.push_back(entry.unit);
      continue;
    }
    // A generator that is already dead is not watched but booked for its second turn at once,
    // which keeps it in both the total and the losses of that turn.
    ++seat.generators_lost_turn1;
    ++seat.generators_turn2;
    ++seat.generators_lost_turn2;
  }
}

void EssenceMeter::_read_credits(const CreditLog& log) {
  // Keyed by player and order, as both players may use the same order number. The pointers lead
  // into `log` and serve this call only.
  std::map<std::pair<int, int>, const CreditLog::Lost*> lost;
  for (const CreditLog::Lost& entry : log.lost) lost[{entry.player, entry.order}] = &entry;
  for (const CreditLog::Revoked& entry : log.revoked) {
    _seats[entry.player].credit_lost += entry.amount;
    // Counts only orders that are not in `lost` themselves, which leaves out those that failed
    // because another one did.
    _seats[entry.player].generator_orders_failed += !lost.count({entry.player, entry.order});
  }
  for (const CreditLog::Lost& entry : log.lost) {
    std::set<int> roots, seen;  // orders that failed on their own
    // Walk back from a lost order to the failures that began it. If 3 was lost through 2, and 2
    // through 1, which is not in `lost`, then both 3 and 2 have the root 1 and add one each. An
    // order with two roots adds two.
    std::vector<int> open = entry.from;
    while (!open.empty()) {
      const int order = open.back();
      open.pop_back();
      // Skips orders already visited, so shared causes count once and a circle cannot loop
      // forever.
      if (!seen.insert(order).second) continue;
      const auto place = lost.find({entry.player, order});
      if (place == lost.end())
        roots.insert(order);
      else
        open.insert(open.end(), place->second->from.begin(), place->second->from.end());
    }
    _seats[entry.player].orders_lost_with_them += static_cast<int>(roots.size());
  }
  for (const CreditLog::Refunded& entry : log.refunded)
    for (EssenceKind color : ESSENCE_COLORS) at(_seats[entry.player].refunded, color) += at(entry.essence, color);
}

Json EssenceMeter::side_record(const BattleState& match, int seat, const std::string& deck_id, const SimCardRows& cards,
                               const Cards& catalog) const {
  const Seat& own = _seats[seat];
  const PlayerState& player = match.players[seat];
  int drawn = 0, dead = 0, priced_drawn = 0, priced_dead = 0;
  for (CardRef card : catalog) {
    const auto row = cards.find(card->name);
    if (row == cards.end() || !AIEssence::uses_essence(card)) continue;
    // Of two copies with one left in the deck and one in the hand, one counts as drawn and one as
    // dead. The priced figures below are the part of these that has an essence cost.
    drawn += row->second.drawn;
    dead += row->second.hand_end;
    if (!card->essence_cost.present) continue;
    priced_drawn += row->second.drawn;
    priced_dead += row->second.hand_end;
  }
  return {{"gained", essence_record(own.gained, ESSENCE_COLORS)},
          {"spent", essence_record(own.spent, ESSENCE_COLORS)},
          {"evolutions", own.evolutions},
          {"generators", own.generators},
          {"generators_lost_turn1", own.generators_lost_turn1},
          {"generators_turn2", own.generators_turn2},
          {"generators_lost_turn2", own.generators_lost_turn2},
          {"orders", own.orders},
          {"credit_orders", own.credit_orders},
          {"credit_points", own.credit_points},
          {"credit_lost", own.credit_lost},
          {"refunded", essence_record(own.refunded, ESSENCE_COLORS)},
          {"generator_orders_failed", own.generator_orders_failed},
          {"orders_lost_with_them", own.orders_lost_with_them},
          {"retention_turns", own.retention_turns},
          {"retention_points", own.retention_points},
          {"moved", essence_record(own.moved, ESSENCE_COLORS)},
          {"kind", deck_id},
          {"mask", color_list(player.essence_mask.list())},
          {"end", essence_record(player.essence, ESSENCE_COLORS)},
          {"revealed", color_list(player.essence_revealed)},
          {"cards_drawn", drawn},
          {"cards_dead", dead},
          {"priced_drawn", priced_drawn},
          {"priced_dead", priced_dead}};
}

}  // namespace qm
