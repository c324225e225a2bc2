#include "server/rules/game_service_player.h"

#include <algorithm>

#include "core/player/progression_data.h"
#include "server/rules/game_service_rules.h"

namespace qm {

namespace {

int number(const Json& record, std::string_view key, int fallback = 0) {
  return static_cast<int>(get_int(record, key, fallback));
}

template <class Map>
Map read_counts(const Json& record) {
  Map counts;
  for (const auto& entry : record.items()) counts[entry.key()] = number(record, entry.key());
  return counts;
}

std::vector<std::string> read_texts(const Json& list) {
  std::vector<std::string> texts;
  for (const Json& text : list) texts.push_back(text);
  return texts;
}

Granted read_granted(const Json& record) {
  return {number(record, "gold"), number(record, "dust"),
          read_counts<std::map<std::string, int>>(get_record(record, "packs"))};
}

Json write_item(const OwnedItem& item) {
  Json finishes = Json::array();
  for (const OwnedFinish& finish : item.finishes) finishes.push_back({{"id", finish.id}, {"origin", finish.origin}});
  return {{"copies", item.copies},
          {"invested", item.invested},
          {"presets", std::move(finishes)},
          {"preset", item.worn.empty() ? Json() : Json(item.worn)},
          {"mastery", {{"xp", item.mastery_xp}, {"level", item.mastery_level}, {"objectives", Json::array()}}}};
}

OwnedItem read_item(const Json& record) {
  const Json& mastery = get_record(record, "mastery");
  OwnedItem item{number(record, "copies"),   number(record, "invested"), {},
                 get_text(record, "preset"), number(mastery, "xp"),      number(mastery, "level")};
  for (const Json& finish : get_list(record, "presets"))
    item.finishes.push_back({get_text(finish, "id"), get_text(finish, "origin")});
  return item;
}

Json write_daily(const DailyProgress& daily) {
  return {{"played", daily.played},
          {"wins", daily.wins},
          {"last_won_day", daily.last_won_day},
          {"streak", daily.streak},
          {"best_streak", daily.best_streak}};
}

Json write_mission(const Mission& mission) {
  return {{"campaign", mission.campaign},
          {"stage", mission.stage},
          {"state", static_cast<int>(mission.state)},
          {"progress", mission.progress},
          {"expires", mission.expires}};
}

Mission read_mission(const Json& record) {
  Mission mission{get_text(record, "campaign"),
                  number(record, "stage", 1),
                  static_cast<Mission::State>(number(record, "state")),
                  {},
                  get_int(record, "expires")};
  for (const Json& progress : get_list(record, "progress")) mission.progress.push_back(progress);
  return mission;
}

Json write_ranked(const RankedStanding& ranked) {
  Json rewards = Json::array();
  for (const SeasonReward& reward : ranked.rewards)
    rewards.push_back({{"season", reward.season},
                       {"tier", reward.tier},
                       {"granted", reward.granted.record()},
                       {"until", reward.listed_until}});
  return {{"rating", ranked.rating},      {"best", ranked.best},     {"wins", ranked.wins},
          {"losses", ranked.losses},      {"streak", ranked.streak}, {"badges", ranked.badges},
          {"rewards", std::move(rewards)}};
}

RankedStanding read_ranked(const Json& record) {
  RankedStanding ranked{number(record, "rating"),
                        number(record, "best"),
                        number(record, "wins"),
                        number(record, "losses"),
                        number(record, "streak"),
                        read_texts(get_list(record, "badges")),
                        {}};
  for (const Json& reward : get_list(record, "rewards"))
    ranked.rewards.push_back({number(reward, "season"), get_text(reward, "tier"),
                              read_granted(get_record(reward, "granted")), get_int(reward, "until")});
  return ranked;
}

}  // namespace

Granted& Granted::operator+=(const Granted& other) {
  gold += other.gold;
  dust += other.dust;
  for (const auto& [kind, count] : other.packs) packs[kind] += count;
  return *this;
}

bool OwnedItem::has_finish(std::string_view id) const {
  return std::any_of(finishes.begin(), finishes.end(), [&](const OwnedFinish& finish) { return finish.id == id; });
}

const OwnedItem& GamePlayer::item(std::string_view id) const {
  static const OwnedItem none;
  const auto found = items.find(id);
  return found == items.end() ? none : found->second;
}

Json GamePlayer::collection() const {
  Json owned = Json::object();
  for (size_t rank = RARITIES.size(); rank-- > 0;)  // the rarest first: the game shows the first new item in large
    for (const auto& [id, item] : items)
      if (rarity_rank(ProgressionData::rarity_of(id)) == rank) owned[id] = write_item(item);
  return {{"gold", gold},
          {"dust", dust},
          {"xp", xp},
          {"level", level},
          {"tutorialDone", tutorial_done},
          {"nameConfirmed", name_confirmed},
          {"packs", packs},
          {"items", std::move(owned)},
          {"daily", write_daily(daily)},
          {"campaign", campaign},
          {"unlocks", unlocks}};
}

Json GamePlayer::record() const {
  Json record = collection();
  record["missions"] = Json::array();
  for (const Mission& mission : missions) record["missions"].push_back(write_mission(mission));
  record["autoClaimed"] = Json::array();
  for (const Granted& granted : auto_claimed) record["autoClaimed"].push_back(granted.record());
  record["swapDay"] = swap_day;
  record["swaps"] = swaps;
  record["season"] = season;
  record["passPoints"] = pass_points;
  record["ranked"] = write_ranked(ranked);
  record["lastMatch"] = {{"match", last_match.match},
                         {"result", last_match.result},
                         {"gaveUp", last_match.gave_up},
                         {"turn", last_match.turn},
                         {"ratings", last_match.ratings}};
  return record;
}

GamePlayer GamePlayer::read(const Json& record) {
  GamePlayer player;
  player.gold = number(record, "gold");
  player.dust = number(record, "dust");
  player.xp = number(record, "xp");
  player.level = number(record, "level", 1);
  player.tutorial_done = get_bool(record, "tutorialDone");
  player.name_confirmed = get_bool(record, "nameConfirmed", true);
  player.packs = read_counts<decltype(packs)>(get_record(record, "packs"));
  for (const auto& item : get_record(record, "items").items()) player.items[item.key()] = read_item(item.value());
  player.daily = DailyChallenge::read_progress(get_record(record, "daily"));
  player.campaign = read_counts<WonMap>(get_record(record, "campaign"));
  player.unlocks = read_texts(get_list(record, "unlocks"));

  for (const Json& mission : get_list(record, "missions")) player.missions.push_back(read_mission(mission));
  player.swap_day = get_int(record, "swapDay");
  player.swaps = number(record, "swaps");
  for (const Json& granted : get_list(record, "autoClaimed")) player.auto_claimed.push_back(read_granted(granted));
  player.season = number(record, "season");
  player.pass_points = number(record, "passPoints");
  player.ranked = read_ranked(get_record(record, "ranked"));
  const Json& last = get_record(record, "lastMatch");
  player.last_match = {
      get_text(last, "match"), get_text(last, "result"), get_bool(last, "gaveUp"), number(last, "turn"), {}};
  for (const Json& rating : get_list(last, "ratings")) player.last_match.ratings.push_back(rating);
  return player;
}

}  // namespace qm
