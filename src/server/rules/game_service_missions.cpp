// Missions and the season pass that they fill.
#include <algorithm>
#include <chrono>

#include "base/text.h"
#include "core/player/progression_data.h"
#include "server/rules/game_service_rules.h"

namespace qm {

namespace {

constexpr std::string_view DAILY = "DAILY", PERMANENT = "PERMANENT";
constexpr int64_t DAY_MS = 1000LL * DailyChallenge::SECONDS_PER_DAY;

const Json& all_missions() { return get_list(ProgressionData::config("missions"), "list"); }

const Json& definition(const Mission& mission) {
  static const Json none = Json::object();
  for (const Json& entry : all_missions())
    if (get_text(entry, "campaign") == mission.campaign) return entry;
  return none;
}
const Json& stages(const Mission& mission) { return get_list(definition(mission), "stages"); }
const Json& stage(const Mission& mission) { return stages(mission).at(mission.stage - 1); }
const Json& objectives(const Mission& mission) { return get_list(stage(mission), "objectives"); }
std::string distribution(const Mission& mission) { return get_text(definition(mission), "distribution"); }

// The data may have changed since the mission was given.
bool still_exists(const Mission& mission) { return mission.stage <= static_cast<int>(stages(mission).size()); }

bool has_mission(const GamePlayer& player, std::string_view campaign) {
  return std::any_of(player.missions.begin(), player.missions.end(),
                     [&](const Mission& mission) { return mission.campaign == campaign; });
}

// The faction whose cards the mission asks for; empty: any card does.
std::string asked_faction(const Json& entry) {
  for (const Json& stage : get_list(entry, "stages"))
    for (const Json& objective : get_list(stage, "objectives"))
      if (std::string faction = get_text(get_record(objective, "filters"), "faction"); !faction.empty()) return faction;
  return "";
}

// A player with hardly a card of a faction cannot play ten of them before the day is over.
bool has_cards_of(const GamePlayer& player, const std::string& faction) {
  constexpr int LEAST = 3;
  int cards = 0;
  for (const std::string& id : ProgressionData::published_items())
    cards += cards < LEAST && starts_with(id, "card:") && ProgressionData::faction_of(id) == faction &&
             (player.item(id).copies > 0 || ProgressionData::is_free(id));
  return cards == LEAST;
}

int target(const Json& objective) { return static_cast<int>(get_int(objective, "target", 1)); }

void check_completed(Mission& mission) {
  const Json& asked = objectives(mission);
  mission.progress.resize(asked.size());
  bool all = true;
  for (size_t i = 0; i < asked.size(); ++i) all = all && mission.progress[i] >= target(asked[i]);
  mission.state = all ? Mission::completed : Mission::assigned;
}

Json shown(const Mission& mission) {
  Json asked = objectives(mission);
  for (size_t i = 0; i < asked.size(); ++i) {
    const int held = i < mission.progress.size() ? mission.progress[i] : 0;
    asked[i]["progress"] = std::min(held, target(asked[i]));
  }
  constexpr std::array STATES = {"ASSIGNED", "COMPLETED", "CLAIMED"};
  return {{"id", mission.id()},
          {"campaign", mission.campaign},
          {"distribution", distribution(mission)},
          {"state", STATES[mission.state]},
          {"objectives", std::move(asked)},
          {"stage", mission.stage},
          {"stages", stages(mission).size()},
          {"expiresAt", mission.expires ? Json(mission.expires * DAY_MS) : Json()},
          {"rewards", get_list(stage(mission), "rewards")}};
}

// The first day of the next day, week or month; weeks begin on Monday.
int64_t next_period(std::string_view distribution, int64_t today) {
  using namespace std::chrono;
  if (distribution == DAILY) return today + 1;
  if (distribution == "WEEKLY") return today + 7 - (today + 3) % 7;  // day 0 was a Thursday
  const year_month_day date{sys_days{days{today}}};
  return sys_days{(date.year() / date.month() + months{1}) / 1}.time_since_epoch().count();
}

int steps_reached(int points) {
  const Json& pass = ProgressionData::config("pass");
  const int64_t reached = points / std::max<int64_t>(1, get_int(pass, "pointsPerStep"));
  return static_cast<int>(std::min<int64_t>(reached, get_list(pass, "rewards").size()));
}

}  // namespace

// Requests

GameAnswer GameService::_missions(GamePlayer& player) const {
  const Json& pass = ProgressionData::config("pass");
  const Season season = _season();
  Json list = Json::array(), told = Json::array();
  for (const Mission& mission : player.missions) list.push_back(shown(mission));
  for (const Granted& granted : player.auto_claimed) told.push_back({{"granted", granted.record()}});
  player.auto_claimed.clear();
  return {200,
          {{"missions", std::move(list)},
           {"swapsLeft", _swaps_left(player)},
           {"autoClaimed", std::move(told)},
           {"pass",
            {{"season", season.number},
             {"endsAt", season.end * DAY_MS},
             {"steps", get_list(pass, "rewards").size()},
             {"step", steps_reached(player.pass_points)},
             {"pointsPerStep", get_int(pass, "pointsPerStep")},
             {"points", player.pass_points},
             {"rewards", get_list(pass, "rewards")}}}}};
}

GameAnswer GameService::_change_mission(GamePlayer& player, std::string_view id, std::string_view action) const {
  for (Mission& mission : player.missions) {
    if (mission.id() != id) continue;
    if (action == "claim") return _claim_mission(player, mission);
    if (action == "swap") return _swap_mission(player, mission);
    return refusal("NOT_FOUND", "There is nothing here.", 404);
  }
  // An earlier stage of a mission that the player still has was claimed; anything else is gone.
  const std::string_view campaign = id.substr(0, id.rfind('.'));
  for (const Mission& mission : player.missions)
    if (!mission.expires && mission.campaign == campaign)
      return refusal("MISSION_ALREADY_CLAIMED", "The mission was claimed before.");
  return refusal("MISSION_EXPIRED", "The mission is over.");
}

GameAnswer GameService::_claim_mission(GamePlayer& player, Mission& mission) const {
  if (mission.state == Mission::claimed) return refusal("MISSION_ALREADY_CLAIMED", "The mission was claimed before.");
  if (mission.state != Mission::completed) return refusal("MISSION_NOT_COMPLETED", "The mission is not completed.");
  const Mission done = mission;
  mission.state = Mission::claimed;
  if (mission.stage < static_cast<int>(stages(mission).size())) {
    ++mission.stage;
    check_completed(mission);
  }
  return {200, {{"granted", _pay_mission(player, done).record()}}};
}

GameAnswer GameService::_swap_mission(GamePlayer& player, Mission& mission) const {
  const std::string other = _new_campaign(player, DAILY);
  if (distribution(mission) != DAILY || mission.state != Mission::assigned || other.empty())
    return refusal("MISSION_NOT_SWAPPABLE", "This mission cannot be swapped.");
  if (_swaps_left(player) < 1) return refusal("NO_SWAPS_LEFT", "There is no swap left today.");
  player.swaps = player.swap_day == _today() ? player.swaps + 1 : 1;
  player.swap_day = _today();
  mission = {other, 1, Mission::assigned, {}, mission.expires};
  return {};
}

int GameService::_swaps_left(const GamePlayer& player) const {
  const int allowed = static_cast<int>(get_int(ProgressionData::config("missions"), "swaps"));
  return player.swap_day == _today() ? std::max(0, allowed - player.swaps) : allowed;
}

// Progress and pay

void GameService::_count(GamePlayer& player, std::string_view event, int amount, const Facts& facts) const {
  const auto fits = [&](const Json& objective) {
    if (get_text(objective, "event") != event) return false;
    for (const auto& filter : get_record(objective, "filters").items()) {
      const auto fact = facts.find(filter.key());
      if (fact == facts.end() || filter.value() != fact->second) return false;
    }
    return true;
  };
  for (Mission& mission : player.missions) {
    if (mission.state == Mission::claimed) continue;
    const Json& asked = objectives(mission);
    mission.progress.resize(asked.size());
    for (size_t i = 0; i < asked.size(); ++i)
      if (fits(asked[i])) mission.progress[i] += amount;
    check_completed(mission);
  }
}

// The mission's rewards and its pass points; every step of the pass that these reach pays at once.
Granted GameService::_pay_mission(GamePlayer& player, const Mission& mission) const {
  Granted granted;
  for (const Json& reward : get_list(stage(mission), "rewards")) granted += _pay(player, reward);

  const Json& pass = ProgressionData::config("pass");
  const int before = steps_reached(player.pass_points);
  player.pass_points += static_cast<int>(get_int(get_record(pass, "pointsPerClaim"), distribution(mission)));
  for (int step = before; step < steps_reached(player.pass_points); ++step) _pay(player, pass["rewards"][step]);
  return granted;
}

// Renewal

// Removes missions that expired by that day. Completed missions are claimed for the player.
void GameService::_expire_missions(GamePlayer& player, int64_t day) const {
  std::vector<Mission> kept, completed;
  for (const Mission& mission : player.missions) {
    if (!still_exists(mission)) continue;
    // Given while the server's clock was days ahead, it would keep its place until that date. One day ahead is
    // allowed: a clock that is set back past midnight must not give missions twice.
    if (mission.state == Mission::claimed && mission.expires > next_period(distribution(mission), day + 1)) continue;
    if (!mission.expires || mission.expires > day)
      kept.push_back(mission);
    else if (mission.state == Mission::completed)
      completed.push_back(mission);
  }
  player.missions = std::move(kept);
  for (const Mission& mission : completed) player.auto_claimed.push_back(_pay_mission(player, mission));
}

void GameService::_assign_missions(GamePlayer& player) const {
  const auto held = [&](std::string_view kind) {
    return std::count_if(player.missions.begin(), player.missions.end(),
                         [&](const Mission& mission) { return distribution(mission) == kind; });
  };
  constexpr std::array<std::pair<std::string_view, std::string_view>, 3> PERIODS = {
      {{DAILY, "daily"}, {"WEEKLY", "weekly"}, {"MONTHLY", "monthly"}}};
  for (const auto& [kind, count] : PERIODS) {
    for (int64_t left = get_int(ProgressionData::config("missions"), count) - held(kind); left > 0; --left) {
      const std::string campaign = _new_campaign(player, kind);
      if (campaign.empty()) break;
      player.missions.push_back({campaign, 1, Mission::assigned, {}, next_period(kind, _today())});
    }
  }
  for (const Json& entry : all_missions())
    if (get_text(entry, "distribution") == PERMANENT && !has_mission(player, get_text(entry, "campaign")))
      player.missions.push_back({get_text(entry, "campaign")});
}

// A random one that the player does not have; empty when there is none. Only one mission at a time asks for a faction:
// a deck for three factions would be a poor one.
std::string GameService::_new_campaign(const GamePlayer& player, std::string_view distribution) const {
  const bool has_faction = std::any_of(player.missions.begin(), player.missions.end(), [](const Mission& mission) {
    return !asked_faction(definition(mission)).empty();
  });
  std::vector<std::string> others;
  for (const Json& entry : all_missions()) {
    const std::string campaign = get_text(entry, "campaign"), faction = asked_faction(entry);
    if (get_text(entry, "distribution") == distribution && !has_mission(player, campaign) &&
        (faction.empty() || (!has_faction && has_cards_of(player, faction))))
      others.push_back(campaign);
  }
  return others.empty() ? "" : others[_below(others.size())];
}

}  // namespace qm
