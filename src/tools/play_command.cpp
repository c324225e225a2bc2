/*
 * Runs one match on the command line, either between two random seats or with standard input
 * playing seat 0 against the computer. The options choose how the session is prepared, and the
 * session then decides the course: without a computer opponent both seats play at random,
 * otherwise a loop reads commands until the match or the input ends. Actions go through the
 * session, which answers with a refusal text or with events, and Table prints both. The
 * alternating mode acts at once, while the usual mode collects orders that are resolved together.
 */
#include "tools/play_command.h"

#include <cstdlib>
#include <iostream>

#include "base/clock.h"
#include "base/log.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/i18n.h"
#include "core/player/daily_challenge.h"
#include "core/player/deck_store.h"
#include "core/player/expedition.h"
#include "core/player/match_config.h"
#include "core/texts/effect_text.h"
#include "net/local_session.h"

namespace qm {

namespace {

// Random play may not reach an end by itself, so its loop stops when the match arrives at this
// turn, with or without a winner.
constexpr int MOST_TURNS = 100;

constexpr const char* HELP = R"(  play CARD SLOT     play a card of your hand (numbers as shown)
  cast CARD SLOT     cast a spell at the rival's side
  base CARD          cast a spell at a base
  move ORDER SLOT    move one of your orders; back ORDER takes it back
  evolve SLOT ROUTE  buy an evolution
  read CARD          what a card says
  attack SLOT SLOT   in alternating turns; attack SLOT base strikes the base
  end                lock in, or end your turn
  give up            the rival wins)";

// A unit with 3 attack, 2 health and 1 shield reads "Name 3/2+1"; without a shield the last part
// is dropped.
std::string unit_text(const Unit& unit) {
  if (!unit) return "·";
  return unit->name_text() + " " + std::to_string(unit->atk()) + "/" + std::to_string(unit->hp) +
         (unit->shield > 0 ? "+" + std::to_string(unit->shield) : "");
}

// Slots are printed from 1, though the code counts from 0, and a bar stands wherever two
// neighbouring slots belong to different lanes.
void print_seat(const BattleState& match, int player) {
  const PlayerState& seat = match.players[player];
  print_line("\n" + seat.label() + ": " + std::to_string(seat.base_hp()) + " (" + std::to_string(seat.life_index + 1) +
             "/" + std::to_string(seat.life_max.size()) + ")  " + tr("battle.mana") + " " + std::to_string(seat.mana) +
             "/" + std::to_string(seat.max_mana));
  std::string row = "  ";
  for (int slot = 0; slot < match.field_size(); ++slot) {
    if (slot > 0 && match.layout->lane(slot) != match.layout->lane(slot - 1)) row += "| ";
    row += std::to_string(slot + 1) + ": " + unit_text(seat.field[slot]) + "  ";
  }
  print_line(row);
}

// Prints events, and carries out a person's commands on the session.
class Table {
 public:
  // Keeps a reference, so the session must outlive the table.
  explicit Table(MatchSession& session) : _session(session) {}

  void tell(const Events& events) {
    for (const Event& event : events)
      if (!event.text.empty()) print_line("  " + event.text);
  }

  // One planning phase, or one turn in the alternating mode. False when there is nothing more to read.
  bool ask() {
    // The rival's row comes first and the person's own last, right above their hand.
    print_seat(*_session.state, 1);
    print_seat(*_session.state, 0);
    _print_hand();
    std::string line;
    // The comma expression prints the prompt before each read and flushes it, since no line break
    // follows that would push it out.
    while (std::cout << "> " << std::flush, std::getline(std::cin, line)) {
      const std::vector<std::string> words = split(trim(line), " ", false);
      if (words.empty()) continue;
      if (words[0] == "end") {
        _end();
        return true;
      }
      // The first word decides, so "give" alone also concedes the match.
      if (words[0] == "give") {
        tell(_session.forfeit(0));
        return true;
      }
      _do(words);
      // A command can itself end the match, for example an attack in the alternating mode; no
      // further command is read then.
      if (_session.is_over()) return true;
    }
    return false;
  }

 private:
  const PlayerState& _own() const { return _session.state->players[0]; }

  void _print_hand() const {
    const Cards& hand = _own().hand;
    print_line("");
    for (size_t i = 0; i < hand.size(); ++i)
      print_line("  " + std::to_string(i + 1) + ") " + I18n::card_name(hand[i]->name) + "  (" +
                 std::to_string(hand[i]->cost) + ")  " + EffectText::kind_line(hand[i]));
    for (size_t i = 0; i < _own().orders.size(); ++i) {
      const Order& order = _own().orders[i];
      print_line("  #" + std::to_string(i + 1) + " " + I18n::card_name(order.card->name) + " -> " +
                 std::to_string(order.slot + 1));
    }
  }

  // In the usual mode the order is fixed: lock in, resolve, and start the next turn unless
  // resolving ended the match. In the alternating mode ending the turn is one more action, whose
  // refusal or events _answer prints.
  void _end() {
    if (_session.is_turn_mode()) {
      _answer(_session.end_turn(0));
      return;
    }
    _session.lock_in(0);
    tell(_session.resolve_turn());
    if (!_session.is_over()) tell(_session.start_turn());
  }

  void _do(const std::vector<std::string>& words) {
    // Turns a typed number into an index: "3" becomes 2. A missing word gives -2, which stays
    // distinct from the -1 that stands for a base.
    const auto number = [&](size_t index) { return words.size() > index ? std::atoi(words[index].c_str()) - 1 : -2; };
    const std::string& verb = words[0];
    if (verb == "play") return _put(number(1), number(2), -1);
    if (verb == "cast") return _put(number(1), number(2), 1);
    if (verb == "base") return _cast_at_base(number(1));
    if (verb == "move") return _answer(_session.retarget_order(0, number(1), number(2)));
    if (verb == "back") return _answer(_session.cancel_order(0, number(1)) ? "" : tr("battle.order_final"));
    if (verb == "evolve" && words.size() > 2) return _answer(_session.program_evolution(0, number(1), words[2]));
    if (verb == "attack")
      return _answer(_session.attack(0, number(1), words.size() > 2 && words[2] == "base" ? -1 : number(2)));
    if (verb == "read") return _read(number(1));
    print_line(HELP);
  }

  // The one way for cards to reach the session, for all three verbs. "play" leaves the side open
  // with -1, "cast" names the rival's side with 1, and "base" passes 0 or 1 with slot -1.
  void _put(int card, int slot, int side) {
    _answer(_session.is_turn_mode() ? _session.play_now(0, card, slot, side)
                                    : _session.program_order(0, card, slot, side));
  }

  void _cast_at_base(int card) {
    const Cards& hand = _own().hand;
    // The spell's target kind picks the base: one for an ally unit or base goes to the own side,
    // any other to the rival's. The index is tested before the hand is read, because it comes
    // straight from what was typed.
    const bool own =
        card >= 0 && card < static_cast<int>(hand.size()) && hand[card]->target == SpellTarget::ally_unit_or_base;
    _put(card, -1, own ? 0 : 1);
  }

  void _read(int card) const {
    if (card < 0 || card >= static_cast<int>(_own().hand.size())) return;
    for (const TextLine& line : EffectText::lines_for(_own().hand[card])) print_line("  - " + line.text);
  }

  // An empty text means the session accepted the action. The hand is then printed again, because
  // the next command's numbers refer to the hand as it is now. Events are told here in the
  // alternating mode alone; otherwise they come when the turn is resolved.
  void _answer(const std::string& refusal) {
    if (!refusal.empty()) {
      print_line("! " + refusal);
      return;
    }
    if (_session.is_turn_mode()) tell(_session.flush_events());
    _print_hand();
  }

  MatchSession& _session;
};

// A seat that plays random legal orders.
class RandomSeat {
 public:
  RandomSeat(MatchSession& session, int player, uint64_t seed) : _session(session), _player(player), _rng(seed) {}

  // Orders are guessed and the session's refusals are ignored, so 20 tries may lead to far fewer
  // plays. The hand is counted anew each time, as a successful play can shrink it.
  void plan() {
    for (int tries = 0; tries < 20; ++tries) {
      const int cards = static_cast<int>(_session.state->players[_player].hand.size());
      if (cards == 0) return;
      // Three separate declarations draw from the generator in a fixed order. As arguments of one
      // call they could be evaluated in any order, and a seed might no longer repeat its match.
      const int card = _rng.range(0, cards - 1), slot = _rng.range(-1, _session.state->field_size() - 1),
                side = _rng.range(0, 1);
      if (_session.is_turn_mode())
        _session.play_now(_player, card, slot, side);
      else
        _session.program_order(_player, card, slot, side);
    }
  }
  void attack() {
    for (int slot = 0; slot < _session.state->field_size(); ++slot)
      for (int tries = 0; tries < 4; ++tries)
        _session.attack(_player, slot, _rng.range(-1, _session.state->field_size() - 1));
  }

 private:
  MatchSession& _session;
  int _player;
  Rng _rng;
};

int play_random(LocalSession& session, Table& table, int64_t seed) {
  // Each seat has a generator of its own, seeded from the match seed and the seat's number, so the
  // draws of one seat do not shift those of the other.
  RandomSeat seats[] = {{session, 0, stable_hash(seed, 0)}, {session, 1, stable_hash(seed, 1)}};
  while (!session.is_over() && session.state->turn < MOST_TURNS) {
    if (session.is_turn_mode()) {
      // Remembered before the turn ends, so that planning, attacking and ending all concern the
      // same seat.
      const int active = session.state->active;
      seats[active].plan();
      seats[active].attack();
      session.end_turn(active);
      table.tell(session.flush_events());
      continue;
    }
    for (int player : {0, 1}) {
      seats[player].plan();
      // Both seats lock in before the turn is resolved below.
      session.lock_in(player);
    }
    table.tell(session.resolve_turn());
    if (!session.is_over()) table.tell(session.start_turn());
  }
  return 0;
}

MatchSession::Side own_side() {
  const MatchDeck deck = DeckStore::match_deck();
  return {deck.cards, deck.equipment, deck.loadout};
}

// Without a level both seats hold the player's own deck and no computer opponent is set up. With
// one, the rival's deck, personality and loadout are chosen from the seed.
std::shared_ptr<LocalSession> free_match(const std::string& level, int64_t seed) {
  auto session = std::make_shared<LocalSession>(option("--board", BoardLayout::DEFAULT_ID));
  session->turn_mode = has_option("--turn-mode");
  // The alternating mode allows no fixed seed; in the usual mode the seed makes the story repeat.
  const int64_t match_seed = session->turn_mode ? -1 : seed;
  if (level.empty()) {
    session->start_match(own_side(), own_side(), false, match_seed);
    return session;
  }
  const ComputerOpponent rival = MatchConfig::choose_opponent(level, "random", seed);
  // The opponent is in place before the match starts.
  session->ai = AIPlayer::for_level(level, seed, rival.personality, rival.budget_ms);
  session->start_match(own_side(), {CardDB::deck_from_names(CardDB::load_cards(), rival.deck), {}, rival.loadout}, true,
                       match_seed);
  return session;
}

// Goes on with the saved run, or begins a new one if there is none or it is over. The run is
// handed back through the parameter, because the caller records the result in it. Rewards still
// waiting are settled by taking the first option each time.
std::shared_ptr<LocalSession> expedition_fight(ExpeditionRun& run, int64_t seed) {
  run = Expedition::load_run();
  if (run.empty() || Expedition::is_over(run)) run = Expedition::new_run(seed, Expedition::starters(seed).front());
  while (run.phase == RunPhase::reward && !run.options.empty()) Expedition::pick_reward(run, run.options.front());
  // Saved before the fight, so the rewards taken above are kept even if the fight is broken off.
  Expedition::save(run);
  print_line(tr("expedition.title") + " " + std::to_string(run.fight + 1) + "/" + std::to_string(Expedition::FIGHTS));
  return LocalSession::prepared(Expedition::prepare(run));
}

}  // namespace

int play_command(const std::vector<std::string>& args) {
  // Without --seed the clock supplies one, so two calls usually tell different matches.
  const int64_t seed = has_option("--seed") ? std::atoll(option("--seed").c_str()) : static_cast<int64_t>(unix_time());
  const std::string level = option("--vs");

  ExpeditionRun run;
  std::shared_ptr<LocalSession> session;
  if (has_option("--daily"))
    session = LocalSession::prepared(DailyChallenge::prepare(DailyChallenge::for_day(DailyChallenge::today())));
  else if (has_option("--expedition"))
    session = expedition_fight(run, seed);
  else
    session = free_match(level, seed);

  Table table(*session);
  if (!session->vs_ai) return play_random(*session, table, seed);
  session->mulligan_opponent();
  table.tell(session->flush_events());
  while (!session->is_over())
    if (!table.ask()) break;
  // The run is empty unless an expedition was asked for. If the input ended before the match did,
  // nothing is recorded and the saved run stays at this fight. Any result but a win of seat 0
  // counts as not won.
  if (!run.empty() && session->is_over()) {
    Expedition::record(run, session->state->winner == 0);
    Expedition::save(run);
  }
  return 0;
}

}  // namespace qm
