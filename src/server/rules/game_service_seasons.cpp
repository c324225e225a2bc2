// What the clock decides: seasons, ranks, the leaderboard and the daily challenge.
#include <algorithm>
#include <chrono>
#include <cstdio>

#include "core/player/progression_data.h"
#include "server/rules/game_service_rules.h"

namespace qm {

namespace {

const Json& ladder() { return ProgressionData::config("ranked"); }
int setting(std::string_view key, int fallback) { return static_cast<int>(get_int(ladder(), key, fallback)); }
int division_points() { return std::max(1, setting("pointsPerDivision", 100)); }
int divisions() { return std::max(1, setting("divisions", 4)); }

bool has_played(const RankedStanding& ranked) { return ranked.wins + ranked.losses > 0; }

// "2027-01-15", as the configuration has it
int64_t day_from(const std::string& label) {
  int year = 1970;
  unsigned month = 1, day = 1;
  std::sscanf(label.c_str(), "%d-%u-%u", &year, &month, &day);
  using namespace std::chrono;
  return sys_days{std::chrono::year{year} / std::chrono::month{month} / std::chrono::day{day}}
      .time_since_epoch()
      .count();
}

}  // namespace

// The highest tier has no divisions: its points go on without end.
Json rank_of(int rating) {
  const Json& tiers = get_list(ladder(), "tiers");
  const int top = (static_cast<int>(tiers.size()) - 1) * divisions();
  const int index = std::min(rating / division_points(), top);
  return {{"tier", tiers.at(index / divisions())},
          {"division", index < top ? divisions() - index % divisions() : 0},
          {"points", rating - index * division_points()},
          {"index", index}};
}

// Seasons: pass and ranks share them

GameService::Season GameService::_season(int number) const {
  const Json& pass = ProgressionData::config("pass");
  const int first = static_cast<int>(get_int(pass, "season", 1));
  const int64_t start = day_from(get_text(pass, "firstDay")), days = std::max<int64_t>(1, get_int(pass, "days"));
  if (number == 0) number = first + static_cast<int>(std::max<int64_t>(0, _today() - start) / days);
  return {number, start + (number - first + 1) * days};
}

// However long the player was away, things end in their order: missions that expired within the old season still fill
// its pass.
void GameService::_bring_up_to_date(GamePlayer& player) const {
  const int season = _season().number;
  if (player.season < season) {
    _expire_missions(player, _season(player.season).end);
    _end_season(player);
    player.season = season;
  }
  _expire_missions(player, _today());
  _assign_missions(player);
  std::erase_if(player.ranked.rewards, [&](const SeasonReward& reward) { return reward.listed_until <= _now(); });
}

void GameService::_end_season(GamePlayer& player) const {
  RankedStanding& ranked = player.ranked;
  if (has_played(ranked)) {
    const std::string tier = get_text(rank_of(ranked.best), "tier");
    Granted granted;
    for (const Json& reward : get_list(get_record(ladder(), "rewards"), tier)) granted += _pay(player, reward);
    ranked.badges.push_back("badge:ranked_s" + std::to_string(player.season) + "_" + tier);
    ranked.rewards.push_back(
        {player.season, tier, granted, static_cast<int64_t>(_now()) + DailyChallenge::SECONDS_PER_DAY});
  }
  const int kept = static_cast<int>(ranked.rating * get_real(ladder(), "keptShare"));
  ranked.rating = ranked.best = kept - kept % division_points();
  ranked.wins = ranked.losses = ranked.streak = 0;
  player.pass_points = 0;
}

// Ranks

void GameService::_move_rank(GamePlayer& player, bool won) const {
  RankedStanding& ranked = player.ranked;
  ranked.rating = std::max(0, ranked.rating + (won ? setting("win", 0) : -setting("loss", 0)));
  ranked.best = std::max(ranked.best, ranked.rating);
  ++(won ? ranked.wins : ranked.losses);
  ranked.streak = won ? ranked.streak + 1 : 0;
}

bool GameService::_ranked_unlocked(const GamePlayer& player) const { return player.level >= setting("unlockLevel", 1); }

GameAnswer GameService::_ranked(const GamePlayer& player) const {
  const RankedStanding& ranked = player.ranked;
  const Season season = _season();
  Json ended = Json::array();
  for (const SeasonReward& reward : ranked.rewards)
    ended.push_back({{"season", reward.season}, {"tier", reward.tier}, {"granted", reward.granted.record()}});
  return {200,
          {{"unlocked", _ranked_unlocked(player)},
           {"unlockLevel", setting("unlockLevel", 1)},
           {"rank", rank_of(ranked.rating)},
           {"best", rank_of(ranked.best)},
           {"wins", ranked.wins},
           {"losses", ranked.losses},
           {"streak", ranked.streak},
           {"season", season.number},
           {"endsAt", season.end * 1000 * DailyChallenge::SECONDS_PER_DAY},
           {"pointsPerDivision", division_points()},
           {"divisions", divisions()},
           {"tiers", get_list(ladder(), "tiers")},
           {"rewards", get_record(ladder(), "rewards")},
           {"badges", ranked.badges},
           {"seasonRewards", std::move(ended)}}};
}

int64_t GameService::ladder_place(const GamePlayer& player) {
  constexpr int64_t SEASON = 1'000'000'000;  // players of an earlier season stand below all of a later one
  return has_played(player.ranked) ? player.season * SEASON + player.ranked.rating + 1 : 0;
}

Json GameService::leaderboard(std::vector<LadderPlayer> best) const {
  std::erase_if(best, [season = _season().number](const LadderPlayer& entry) {
    return entry.player.season != season || !has_played(entry.player.ranked);
  });
  const auto place = [](const LadderPlayer& entry) {
    const RankedStanding& ranked = entry.player.ranked;
    return std::tuple(-ranked.rating, -ranked.wins, ranked.losses, entry.name);
  };
  std::sort(best.begin(), best.end(),
            [&](const LadderPlayer& a, const LadderPlayer& b) { return place(a) < place(b); });
  Json players = Json::array();
  for (const auto& [name, avatar, player] : best)
    players.push_back({{"place", players.size() + 1},
                       {"name", name},
                       {"avatar", avatar},
                       {"rank", rank_of(player.ranked.rating)},
                       {"wins", player.ranked.wins},
                       {"losses", player.ranked.losses}});
  return {{"players", std::move(players)}};
}

// The daily challenge. It is played on the player's own device, so it pays nothing: only the client says who won.

GameAnswer GameService::_record_daily(GamePlayer& player, const Json& body) const {
  const Json *day_sent = find(body, "day"), *won = find(body, "won");
  if (!day_sent || !is_whole(*day_sent) || !won || !won->is_boolean())
    return invalid("A day and its result are missing.");
  const int64_t day = get_int(body, "day");
  if (day != _today() && day != _today() - 1) return invalid("This challenge is over.");

  DailyProgress& daily = player.daily;
  ++daily.played;
  if (*won != true) return {};
  ++daily.wins;
  if (day <= daily.last_won_day) return {};
  daily.streak = daily.last_won_day == day - 1 ? daily.streak + 1 : 1;
  daily.best_streak = std::max(daily.best_streak, daily.streak);
  daily.last_won_day = day;
  return {};
}

}  // namespace qm
