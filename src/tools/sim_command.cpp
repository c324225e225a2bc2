/*
 * Plays many matches between computer opponents and reports who wins. The options become a list of
 * jobs, each a pair of decks with a seed and a seat, and each job yields one JSON record. The jobs
 * run in this process or in forked workers, but the records reach the caller in job order either
 * way, so the number of workers does not change how results are matched to jobs. From there they
 * are printed or summed up, for one pair of decks or for a table of all pairs. An error arrives as
 * a record too and stops the run.
 */
#include "tools/sim_command.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <optional>

#include "base/platform.h"
#include "base/text.h"
#include "core/ai/ai_decks.h"
#include "core/ai/ai_profile.h"
#include "core/sim/sim_game.h"

namespace qm {

namespace {

// Also the list of known options: misspelled() hands this text to unknown_option, so a new option
// has to be named here to be accepted.
constexpr const char* SIM_HELP = R"(quillmark-tools sim --decks A,B [--levels veteran,novice] [--matches 200] [--jobs 8]
quillmark-tools sim --table [--levels veteran] [--matches 20] [--jobs 8]

Plays matches between computer opponents; each seed is played from both seats.
  --decks A,B          of both sides; one deck alone is played by both. An opponent deck's id, a deck file, "catalog",
                       "random", "random:7", "essence:green" (red, yellow, green+red, ..., tri, mono, bi, none)
  --usage              one row for each card instead of the records: copies drawn and played, wins of those who drew it
  --table              every opponent deck against every other; --matches for each pair
  --only A,B,C         the decks of the table, instead of all
  --levels A,B         novice, apprentice, veteran, expert, master
  --personalities A,B  instead of those that belong to the decks
  --seed N             of the first match (1)
  --board ID --turn-limit N --budget MS --cards FILE
  --fast --events --trace --objectives --evolve --mulligan-pass
)";

int number_option(std::string_view name, int fallback) {
  return has_option(name) ? std::atoi(option(name).c_str()) : fallback;
}

std::vector<std::string> list_option(std::string_view name) {
  const std::string value = option(name);
  return value.empty() ? std::vector<std::string>() : split(value, ",");
}

// Takes the first and the last value, so "veteran,novice" gives one to each side and "veteran"
// alone is both first and last.
std::array<std::string, 2> pair_option(std::string_view name, const char* fallback) {  // one value serves both
  std::vector<std::string> values = list_option(name);
  if (values.empty()) values = {fallback};
  return {values.front(), values.back()};
}

struct Job {
  std::array<std::string, 2> decks;  // without a second deck both sides play the first
  int64_t seed = 0;
  int seat_a = 0;
};

// Two neighbouring matches share a seed and swap seats, which evens out the advantage of a seat.
// Five matches from seed 1 use the seeds 1, 1, 2, 2, 3 with side a in seats 0, 1, 0, 1, 0; an even
// count makes the swap complete.
std::vector<Job> matches_of(const std::array<std::string, 2>& decks, int count, int64_t first_seed) {
  std::vector<Job> jobs;
  for (int i = 0; i < count; ++i) jobs.push_back({decks, first_seed + i / 2, i % 2});
  return jobs;
}

// A deck that is not one of the computer's own, such as a file or a random one, is played as
// "balanced".
std::string personality_of(const std::string& deck) {
  const DeckRecord& known = computer_deck(deck);
  return known.id.empty() ? "balanced" : known.personality;
}

Json play(const Job& job) {
  SimMatch match;
  match.seed = job.seed;
  match.seat_a = job.seat_a;
  match.turn_limit = number_option("--turn-limit", SimGame::TURN_LIMIT);
  match.budget_ms = number_option("--budget", 0);
  match.board = option("--board", match.board);
  match.fast = has_option("--fast");
  match.events = has_option("--events");
  match.trace = has_option("--trace");
  match.objectives = has_option("--objectives");
  match.evolve = has_option("--evolve");
  match.mulligan_pass = has_option("--mulligan-pass");
  match.levels = pair_option("--levels", "veteran");
  // Names the deck each side really plays, so that a lone deck also lends its personality to side
  // b.
  const std::array<std::string, 2> played = {job.decks[0], job.decks[job.decks[1].empty() ? 0 : 1]};
  match.personalities = {personality_of(played[0]), personality_of(played[1])};
  if (has_option("--personalities")) match.personalities = pair_option("--personalities", "balanced");
  // Side 0 has to come first: with no second deck, side 1 copies the deck already resolved for it.
  for (int side : {0, 1}) {
    const std::string& deck = job.decks[side];
    match.decks[side] = deck.empty() ? match.decks[0] : SimGame::resolve_deck(deck, match.levels[side], job.seed, side);
    if (!match.decks[side].error.empty()) return {{"error", match.decks[side].error}};
  }
  return SimGame::play(match);
}

// Worker number n plays every n-th match and writes its record to a pipe; reading the pipes in turn gives the records
// in the order of the matches.
class Workers {
 public:
  Workers(const std::vector<Job>& jobs, int count) {
    // Text still in the buffer would be copied into each child by fork.
    std::fflush(stdout);
    for (int worker = 0; worker < count; ++worker) {
      int ends[2];
      if (pipe(ends) != 0) break;
      const pid_t process = fork();
      if (process == 0) {
        close(ends[0]);
        // A child inherits the reading ends of the workers before it. If it kept them open, those
        // workers could go on writing after the parent had closed its own ends.
        for (FILE* earlier : _pipes) std::fclose(earlier);
        _work(jobs, worker, count, ends[1]);
      }
      // The parent gives up the writing end, so that reading meets the end of the file once the
      // worker is done. Later children do not inherit it either.
      close(ends[1]);
      _pipes.push_back(fdopen(ends[0], "r"));
      _processes.push_back(process);
    }
  }
  ~Workers() {
    // Closing comes before waiting. After an error a worker may be blocked on a full pipe; with no
    // reader left its write fails and it ends, whereas waiting first could last forever.
    for (FILE* pipe : _pipes) std::fclose(pipe);
    for (pid_t process : _processes) waitpid(process, nullptr, 0);
  }
  // Has to be called for the matches in rising order without gaps, because each call takes the
  // next line of its pipe. With 3 workers, matches 0, 3 and 6 are the first three lines of pipe 0.
  // It blocks until that line is there, and a pipe that ends early gives an error record.
  Json record(size_t match) {
    if (_pipes.empty()) return {{"error", "no worker could be started"}};
    std::string line;
    FILE* pipe = _pipes[match % _pipes.size()];
    for (int c = std::getc(pipe); c != EOF && c != '\n'; c = std::getc(pipe)) line += static_cast<char>(c);
    return line.empty() ? Json{{"error", "a worker ended early"}} : parse_json(line);
  }

 private:
  [[noreturn]] static void _work(const std::vector<Job>& jobs, int worker, int count, int end) {
    FILE* pipe = fdopen(end, "w");
    for (size_t i = worker; i < jobs.size(); i += count) {
      // dump() without an indent writes a record on one line and escapes line breaks inside texts,
      // so the line break added here marks the end of a record. The flush passes it on at once
      // instead of when the buffer is full.
      std::fputs((play(jobs[i]).dump() + "\n").c_str(), pipe);
      std::fflush(pipe);
    }
    std::fclose(pipe);
    // Leaves without the parent's exit handlers and destructors, which belong to the parent's copy
    // of the program.
    _exit(0);
  }
  std::vector<FILE*> _pipes;
  std::vector<pid_t> _processes;
};

// Gives each record to `take`, in order; false after the first error.
bool play_all(const std::vector<Job>& jobs, const std::function<void(size_t, const Json&)>& take) {
  // With one job, or a number below one, no process is forked and the matches are played right
  // here.
  const int count = std::clamp(number_option("--jobs", 1), 1, 64);
  std::optional<Workers> workers;
  if (count > 1) workers.emplace(jobs, count);
  for (size_t i = 0; i < jobs.size(); ++i) {
    const Json record = workers ? workers->record(i) : play(jobs[i]);
    if (const Json* error = find(record, "error")) {
      std::fprintf(stderr, "%s\n", error->get_ref<const std::string&>().c_str());
      return false;
    }
    take(i, record);
  }
  return true;
}

struct Score {
  double wins = 0;  // a draw is half a win
  int matches = 0;
  void add(const Json& record, int side = 0) {
    const std::string winner = get_text(record, "winner");
    // For side 0 a win is winner "a", for side 1 a winner other than "a"; the draw is dealt with
    // first.
    wins += winner == "draw" ? 0.5 : (winner == "a") == (side == 0) ? 1 : 0;
    ++matches;
  }
  std::string percent() const {
    char text[16];
    // Without matches the share is 0, which avoids a division by zero. 3 wins and a draw in 5
    // matches give 70.
    std::snprintf(text, sizeof text, "%.0f", matches ? 100 * wins / matches : 0);
    return text;
  }
};

// What happened to each card over many matches, least played first.
class Usage {
 public:
  void add(const Json& record) {
    for (int side : {0, 1})
      for (const auto& [name, row] : record["cards"][side].items()) {
        Row& card = _cards[name];
        const int drawn = row[1];
        card.drawn += drawn;
        card.played += row[2].get<int>();
        // The win share covers just the matches in which this side drew the card, so it tells how
        // drawing it goes together with winning.
        if (drawn > 0) card.drawers.add(record, side);
      }
  }
  void print() const {
    std::vector<std::pair<double, const std::string*>> order;
    // Sorted by plays per copy drawn: 3 played of 4 drawn is 0.75. The lower bound of 1 keeps a
    // card that was not drawn from dividing by zero. The pointers to the names stay valid because
    // the map is not changed meanwhile.
    for (const auto& [name, card] : _cards) order.emplace_back(card.played / std::max(1.0, card.drawn), &name);
    std::sort(order.begin(), order.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    std::puts("| card | drawn | played | wins |\n|---|---|---|---|");
    for (const auto& [share, name] : order) {
      const Row& card = _cards.at(*name);
      std::printf("| %s | %.0f | %.0f | %s |\n", name->c_str(), card.drawn, card.played,
                  card.drawers.percent().c_str());
    }
  }

 private:
  struct Row {
    double drawn = 0, played = 0;
    Score drawers;
  };
  std::map<std::string, Row> _cards;
};

int play_pair() {
  const std::vector<std::string> specs = list_option("--decks");
  // The caller has made sure there is at least one deck. An empty second name stands for a mirror
  // match, and decks after the second are ignored.
  const std::array<std::string, 2> decks = {specs.front(), specs.size() > 1 ? specs[1] : ""};
  Score score, opening;
  std::optional<Usage> usage;
  if (has_option("--usage")) usage.emplace();
  int64_t turns = 0, ms = 0;
  const auto take = [&](size_t, const Json& record) {
    if (usage)
      usage->add(record);
    else
      std::puts(record.dump().c_str());
    score.add(record);
    // A second score over the matches with side a in seat 0; compared with the overall share it
    // shows what the seat is worth.
    if (get_int(record, "seat_a") == 0) opening.add(record);
    turns += get_int(record, "turns");
    ms += get_int(record, "ms");
  };
  if (!play_all(matches_of(decks, number_option("--matches", 2), number_option("--seed", 1)), take)) return 1;
  if (usage) usage->print();
  // The summary goes to stderr, so stdout holds nothing but records or the usage table. Planning
  // time is divided by two plans a turn: 400 ms over 10 turns is 20.0 ms a plan.
  std::fprintf(stderr, "%s against %s: side a wins %s %% (%s %% from seat 0), %.1f turns a match, %.1f ms a plan\n",
               decks[0].c_str(), decks[1].empty() ? "itself" : decks[1].c_str(), score.percent().c_str(),
               opening.percent().c_str(), static_cast<double>(turns) / score.matches,
               static_cast<double>(ms) / std::max<int64_t>(1, 2 * turns));
  return 0;
}

int play_table() {
  std::vector<std::string> ids = list_option("--only");
  if (ids.empty())
    for (const DeckRecord& deck : AIDecks::all()) ids.push_back(deck.id);
  const size_t count = ids.size();
  const int matches = number_option("--matches", 20);
  const int64_t first_seed = number_option("--seed", 1);
  std::vector<Job> jobs;
  // Runs parallel to jobs: entry i names the two decks of job i, which is how a record finds its
  // cells. Each pair appears once, with a below b, so 4 decks make 6 pairs.
  std::vector<std::pair<size_t, size_t>> pairs;
  for (size_t a = 0; a < count; ++a)
    for (size_t b = a + 1; b < count; ++b)
      // Every pair has its own seeds: with the same ones a deck would draw the same cards against all others.
      for (const Job& job : matches_of({ids[a], ids[b]}, matches, first_seed + static_cast<int64_t>(jobs.size()) / 2)) {
        jobs.push_back(job);
        pairs.emplace_back(a, b);
      }

  // The cells form a square stored row by row: a * count + b holds the wins of deck a against deck
  // b. With 3 decks, the pair 0 and 2 fills cells 2 and 6.
  std::vector<Score> cells(count * count), totals(count);
  Score first_seat;
  const auto take = [&](size_t i, const Json& record) {
    const auto [a, b] = pairs[i];
    Score one;
    one.add(record);
    // One match counts in five places, from both points of view. The two shares add up to 1, also
    // for a draw with 0.5 each, so mirrored cells complement each other.
    for (const auto& [cell, wins] : {std::pair{&cells[a * count + b], one.wins},
                                     {&cells[b * count + a], 1 - one.wins},
                                     {&totals[a], one.wins},
                                     {&totals[b], 1 - one.wins},
                                     {&first_seat, get_int(record, "seat_a") == 0 ? one.wins : 1 - one.wins}}) {
      cell->wins += wins;
      ++cell->matches;
    }
  };
  if (!play_all(jobs, take)) return 1;

  std::string head = "| deck | all |", line = "|---|---|";
  for (size_t i = 0; i < count; ++i) {
    head += " " + std::to_string(i + 1) + " |";
    line += "---|";
  }
  std::printf("%s\n%s\n", head.c_str(), line.c_str());
  for (size_t a = 0; a < count; ++a) {
    std::string row = "| " + std::to_string(a + 1) + " " + ids[a] + " | **" + totals[a].percent() + "** |";
    // The diagonal stays blank, since no deck meets itself here.
    for (size_t b = 0; b < count; ++b) row += a == b ? " |" : " " + cells[a * count + b].percent() + " |";
    std::puts(row.c_str());
  }
  std::printf("\n%zu matches; seat 0 wins %s %%.\n", jobs.size(), first_seat.percent().c_str());
  return 0;
}

// The first word that means nothing. A match would go on with another deck, level or board than its record names.
std::string misspelled() {
  // --help passes this test, so that sim_command can go on to print the help when no matches are
  // asked for.
  if (std::string unknown = unknown_option(SIM_HELP); !unknown.empty() && unknown != "--help") return unknown;
  for (const std::string name : {"--decks", "--only"})
    if (contains(list_option(name), "")) return "a deck without a name";
  for (const std::string& level : list_option("--levels"))
    if (!contains(AIProfile::LEVELS, level)) return "the level '" + level + "'";
  for (const std::string& personality : list_option("--personalities"))
    if (!contains(AIProfile::PERSONALITIES, personality)) return "the personality '" + personality + "'";
  // Digits alone are accepted, so a sign or a fraction is refused, and an option given without its
  // value is named as such.
  for (const std::string name : {"--matches", "--jobs", "--seed", "--turn-limit", "--budget"})
    if (const std::string value = option(name);
        has_option(name) && (value.empty() || value.find_first_not_of("0123456789") != std::string::npos))
      return name + " " + (value.empty() ? "without a number" : value);
  const std::string board = option("--board");
  return board.empty() || BoardLayout::is_valid_id(board) ? "" : board;
}

}  // namespace

// The parameter is unnamed because the options are read from the arguments that main stored.
// Checking comes before anything is played; a word it rejects, like a call without decks or
// --table, answers 2.
int sim_command(const std::vector<std::string>&) {
  if (const std::string word = misspelled(); !word.empty()) {
    std::fprintf(stderr, "The simulator does not know %s. --help lists what it knows.\n", word.c_str());
    return 2;
  }
  // Set before the first job runs, so that workers forked later carry the same catalogue setting.
  CardDB::catalog_override = option("--cards");
  if (has_option("--table")) return play_table();
  if (!list_option("--decks").empty()) return play_pair();
  std::fputs(SIM_HELP, stderr);
  return 2;
}

}  // namespace qm
