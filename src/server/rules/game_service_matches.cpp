// What a match pays, and what it does to missions, mastery and ranks.
#include <algorithm>

#include "base/text.h"
#include "core/catalogue/objectives.h"
#include "core/player/progression_data.h"
#include "server/rules/game_service_rules.h"

namespace qm {

namespace {

constexpr std::string_view CAMPAIGN = "pve", TUTORIAL = "tutorial", RANKED = "ranked";

// Equipment and modules that are cards are both reported as "module:".
std::string catalogued(const std::string& item) {
  return ProgressionData::has_item(item) ? item : ProgressionData::card_item(ProgressionData::local_id(item));
}

// The prizes of a match's objectives are spells that nobody collects.
std::string kind_of(const std::string& item) {
  return Objectives::reward_card(ProgressionData::local_id(item))->empty() ? ProgressionData::kind_of(item) : "spell";
}

int stat(const std::map<std::string, int>& stats, const std::string& name) {
  const auto found = stats.find(name);
  return found == stats.end() ? 0 : found->second;
}

}  // namespace

MatchReport MatchReport::read(const Json& report) {
  MatchReport match;
  match.id = get_text(report, "matchId");
  match.mode = get_text(report, "mode");
  match.challenge = get_text(report, "challenge");
  match.winner = static_cast<int>(get_int(report, "winner", -1));
  match.turns = static_cast<int>(get_int(report, "turns"));
  match.gave_up = static_cast<int>(get_int(report, "gaveUp", -1));
  match.seconds = static_cast<int>(get_int(report, "seconds", -1));
  const Json& seats = get_list(report, "seats");
  for (size_t i = 0; i < match.seats.size() && i < seats.size(); ++i) {
    Seat& seat = match.seats[i];
    seat.account = get_text(seats[i], "account");
    seat.lives_lost = static_cast<int>(get_int(seats[i], "livesLost"));
    seat.base_damage = static_cast<int>(get_int(seats[i], "baseDamage"));
    seat.unit_damage = static_cast<int>(get_int(seats[i], "unitDamage"));
    seat.units_defeated = static_cast<int>(get_int(seats[i], "unitsDefeated"));
    for (const auto& item : get_record(seats[i], "items").items())
      for (const auto& value : item.value().items())
        seat.items[item.key()][value.key()] = static_cast<int>(get_int(item.value(), value.key()));
  }
  return match;
}

void GameService::record_match(const MatchReport& match, std::array<GamePlayer*, 2> players) const {
  // Nothing is paid for a match given up early or over in a moment: friends or two programs could repeat it all day.
  const Json& rewards = ProgressionData::config("match_rewards");
  const bool fought = match.gave_up < 0 || match.turns >= get_int(rewards, "givenUpFromTurn");
  const bool pays = fought && (match.seconds < 0 || match.seconds >= get_int(rewards, "leastSeconds"));
  for (int seat = 0; seat < 2; ++seat) {
    if (!players[seat]) continue;
    _bring_up_to_date(*players[seat]);
    const bool won = match.winner == seat;
    MatchEnd last{match.id, match.winner < 0 ? "draw" : won ? "win" : "loss", match.gave_up >= 0, match.turns, {}};
    if (match.mode == RANKED && match.winner >= 0 && (fought || !won)) {
      const int before = players[seat]->ranked.rating;
      _move_rank(*players[seat], won);
      last.ratings = {before, players[seat]->ranked.rating};
    }
    if (pays) _pay_match(*players[seat], match, seat);
    if (won) _pay_first_win(*players[seat], match, seat);  // even if the player was quick: it cannot be repeated
    players[seat]->last_match = std::move(last);
  }
}

void GameService::_pay_match(GamePlayer& player, const MatchReport& match, int seat) const {
  const bool won = match.winner == seat;
  _pay(player, get_record(ProgressionData::config("match_rewards"), won ? "win" : "loss"));
  _count_match(player, match, seat);
  _gain_mastery(player, match.seats[seat], won);
}

void GameService::_pay_first_win(GamePlayer& player, const MatchReport& match, int seat) const {
  if (match.mode == TUTORIAL) win_tutorial(player);
  if (const ConquestNode* node = match.mode == CAMPAIGN ? ConquestPath::node(match.challenge) : nullptr)
    _win_node(player, *node, ConquestPath::stars_for(*node, {true, match.seats[seat].lives_lost, match.turns}));
}

void GameService::win_tutorial(GamePlayer& player) const {
  if (player.tutorial_done) return;
  _bring_up_to_date(player);  // a new member has no missions yet
  player.tutorial_done = true;
  _pay(player, {{"pack", get_text(ProgressionData::tutorial(), "pack")}});
  _count(player, "TUTORIAL_DONE");
}

// Missions
void GameService::_count_match(GamePlayer& player, const MatchReport& match, int seat) const {
  const bool against_player = match.mode != CAMPAIGN && match.mode != TUTORIAL;
  const Facts mode = {{"mode", against_player ? "pvp" : match.mode}};
  _count(player, "MATCH_PLAYED", 1, mode);
  if (match.winner == seat) _count(player, "MATCH_WON", 1, mode);

  const MatchReport::Seat& own = match.seats[seat];
  for (const auto& [reported, stats] : own.items) {
    const std::string item = catalogued(reported);
    if (const int played = stat(stats, "played"); played > 0 && starts_with(item, "card:"))
      _count(player, "CARD_PLAYED", played, {{"kind", kind_of(item)}, {"faction", ProgressionData::faction_of(item)}});
  }
  _count(player, "DAMAGE_DEALT", own.base_damage + own.unit_damage);
  _count(player, "UNITS_DESTROYED", own.units_defeated);
}

// Only for items that the player owns: the tutorial, for one, lends its cards.
void GameService::_gain_mastery(GamePlayer& player, const MatchReport::Seat& seat, bool won) const {
  const Json& gains = get_record(ProgressionData::config("mastery"), "match_xp");
  for (const auto& [reported, stats] : seat.items) {
    const std::string item = catalogued(reported);
    const int played = std::min(stat(stats, "played"), ProgressionData::deck_limit(item));
    if (played <= 0 || !(player.item(item).owned() || ProgressionData::is_free(item))) continue;
    player.items[item].mastery_xp += static_cast<int>(played * get_int(gains, "played") + won * get_int(gains, "won"));
    _raise_mastery(player, item);
  }
}

void GameService::_win_node(GamePlayer& player, const ConquestNode& node, int stars) const {
  const auto [best, first] = player.campaign.try_emplace(node.challenge, stars);
  best->second = std::max(best->second, stars);
  if (!first) return;
  const Json& reward = ConquestPath::reward();
  _pay(player, reward);
  for (const std::string& item : ConquestPath::reward_items(node.challenge))
    for (int64_t copies = get_int(reward, "copies_of_deck"); copies > 0; --copies)
      if (!ProgressionData::is_free(item)) _gain_copy(player, item);
  for (const std::string& item : ConquestPath::fixed_items(node.challenge)) _gain_copy(player, item);
  _count(player, "CHALLENGE_WON");
}

}  // namespace qm
