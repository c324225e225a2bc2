#include "core/player/daily_challenge.h"

#include <cmath>
#include <set>

#include "base/clock.h"
#include "base/files.h"
#include "base/platform.h"
#include "base/random.h"
#include "base/text.h"
#include "core/player/deck_records.h"

namespace qm {

namespace {

// A text of the list at the draw; an empty list gives an empty text.
std::string text_at(const Json& list, uint64_t draw) {
  if (list.empty()) return "";
  const Json& entry = list[draw % list.size()];
  return entry.is_string() ? entry.get<std::string>() : "";
}

bool is_board(const std::string& id) { return contains(BoardLayout::all_ids(), id); }

}  // namespace

// Days

int64_t DailyChallenge::day_of(double unix_time) {
  return static_cast<int64_t>(std::floor(unix_time / SECONDS_PER_DAY));
}
int64_t DailyChallenge::today() { return day_of(unix_time()); }
int DailyChallenge::seconds_left(double unix_time) {
  return SECONDS_PER_DAY - static_cast<int>(std::floor(unix_time) - double(day_of(unix_time)) * SECONDS_PER_DAY);
}
std::string DailyChallenge::day_label(int64_t day) { return utc_date(double(day) * SECONDS_PER_DAY); }

// The challenge

DayChallenge DailyChallenge::for_day(int64_t day, const Json& data) {
  DayChallenge challenge;
  challenge.day = day;
  const Json &opponents = get_list(data, "opponents"), &boards = get_list(data, "boards"),
             &twists = get_list(data, "twists");
  const int64_t count = static_cast<int64_t>(opponents.size());
  if (count > 0) challenge.opponent = text_at(opponents, ((day % count * 5) % count + count) % count);
  Json own_pool = Json::array();
  for (const Json& deck : get_list(data, "own_decks"))
    if (deck != challenge.opponent) own_pool.push_back(deck);
  if (own_pool.empty()) own_pool.push_back(challenge.opponent);

  // Always four draws in this order, so that a change of one list does not affect the others.
  Rng draws(static_cast<uint64_t>(day * 7919 + 13));
  const uint32_t twist_draw = draws.next(), board_draw = draws.next(), deck_draw = draws.next(),
                 seed_draw = draws.next();
  const Json twist = twists.empty() ? Json::object() : twists[twist_draw % twists.size()];
  challenge.twist = get_text(twist, "id");
  challenge.board = get_text(twist, "board", text_at(boards, board_draw));
  challenge.own_deck = text_at(own_pool, deck_draw);
  challenge.seed = static_cast<int>(seed_draw & 1073741823u);
  challenge.level = get_text(twist, "level", COMPUTER_LEVELS[0]);
  challenge.objectives = get_bool(twist, "objectives", true);
  return challenge;
}

PreparedMatch DailyChallenge::prepare(const DayChallenge& challenge) {
  const DeckRecord &own = computer_deck(challenge.own_deck), &rival = computer_deck(challenge.opponent);
  const Cards& cards = CardDB::load_cards();
  PreparedMatch match;
  match.board = challenge.board;
  match.deck = CardDB::deck_from_names(cards, own.names);
  match.rival_deck = CardDB::deck_from_names(cards, rival.names);
  match.loadout = own.match_loadout();
  match.rival_loadout = rival.match_loadout();
  match.rival_level = challenge.level;
  match.rival_personality = rival.personality;
  match.seed = challenge.seed;
  match.objectives = challenge.objectives;
  return match;
}

// The player's progress

DailyProgress DailyChallenge::read_progress(const Json& record) {
  DailyProgress progress;
  progress.played = static_cast<int>(get_int(record, "played"));
  progress.wins = static_cast<int>(get_int(record, "wins"));
  progress.last_won_day = get_int(record, "last_won_day", NO_DAY);
  progress.streak = static_cast<int>(get_int(record, "streak"));
  progress.best_streak = static_cast<int>(get_int(record, "best_streak"));
  return progress;
}

int DailyChallenge::streak(const DailyProgress& progress, int64_t today) {
  return progress.last_won_day == today || progress.last_won_day == today - 1 ? progress.streak : 0;
}

// The data file

const Json& DailyChallenge::data() {
  static Json data = Json::object();
  static const bool registered = (on_reset([] { data = Json::object(); }), true);
  (void)registered;
  if (data.empty()) {
    data = load_json(data_path(DATA_PATH));
    if (!data.is_object()) data = Json::object();
  }
  return data;
}

std::vector<std::string> DailyChallenge::problems(const Json& data) {
  std::vector<std::string> problems;
  for (const char* key : {"opponents", "own_decks", "boards", "twists"})
    if (get_list(data, key).empty()) problems.push_back(fill("%s is empty", {key}));
  if (!problems.empty()) return problems;

  const auto text = [](const Json& value) {
    return value.is_string() ? value.get<std::string>() : canonical_json(value);
  };
  for (const char* key : {"opponents", "own_decks"})
    for (const Json& id : data[key])
      if (computer_deck(text(id)).id.empty()) problems.push_back(fill("%s: unknown deck %s", {key, text(id)}));
  for (const Json& board : data["boards"])
    if (!is_board(text(board))) problems.push_back(fill("unknown board %s", {text(board)}));
  std::set<std::string> met;
  for (const Json& twist : data["twists"]) {
    const std::string id = get_text(twist, "id");
    if (id.empty() || !met.insert(id).second)
      problems.push_back(fill("twist ids must be unique and not empty (%s)", {id}));
    if (!contains(COMPUTER_LEVELS, get_text(twist, "level", COMPUTER_LEVELS[0])))
      problems.push_back(fill("twist %s: unknown level", {id}));
    if (const Json* board = find(twist, "board"); board && !is_board(text(*board)))
      problems.push_back(fill("twist %s: unknown board", {id}));
  }
  if (data["opponents"].size() % 5 == 0)
    problems.push_back("the opponent list size must not be a multiple of 5 (the day walks it in steps of 5)");
  return problems;
}

}  // namespace qm
