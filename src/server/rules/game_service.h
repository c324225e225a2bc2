// The rules of what players own and earn: collection, packs, missions, season pass, ranks. No network, no storage: a
// player's record and a request go in, the answer and the changed record come out. Prices, odds and rewards are in
// data/progression/config.json.
//
// For each request, the keeper of the records does the following in one transaction:
//   1. kept_under(request) names an answer that is kept: give that one again and do nothing else.
//   2. answer(player, request); when the record differs, write it and keep the answer under that name.
// A match is the same with its id as the name. GameServiceMemory shows it.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/clock.h"
#include "server/rules/game_service_player.h"

namespace qm {

struct GameRequest {
  std::string method, path;  // "POST", "/game/packs/open"
  Json body = nullptr;
  bool guest = false;  // guests earn nothing: every request is refused
};
struct GameAnswer {
  int status = 200;  // a refusal has a 4xx status and {"code", "message"}
  Json body = Json::object();
  bool ok() const { return status == 200; }
};

// A match that has ended, as the match server reports it:
//   {"matchId", "mode", "challenge", "winner", "turns", "gaveUp", "seconds", "seats": two of
//     {"account", "livesLost", "baseDamage", "unitDamage", "unitsDefeated", "items": {item: {"played"}}}}
struct MatchReport {
  struct Seat {
    std::string account;  // empty: the computer, or a player who is not signed in
    int lives_lost = 0, base_damage = 0, unit_damage = 0, units_defeated = 0;
    std::map<std::string, std::map<std::string, int>> items;  // what each did, by its id
  };
  std::string id, mode, challenge;  // the mode as in the match's "hello"; the challenge of a campaign match
  int winner = -1;                  // a seat, or -1: a draw
  int gave_up = -1;                 // the seat that gave up, or left for too long
  int turns = 0;                    // the turn in which it ended
  int seconds = -1;                 // length of the match; -1: not reported
  std::array<Seat, 2> seats;

  static MatchReport read(const Json& report);
};

struct LadderPlayer {
  std::string name, avatar;
  GamePlayer player;
};

class GameService {
 public:
  static constexpr std::string_view LEADERBOARD_PATH = "/game/ranked/leaderboard";

  // Both come from outside: the time in unix seconds, and numbers that nobody can foresee.
  explicit GameService(std::function<double()> now = unix_time, std::function<uint64_t()> random = secure_number);
  static uint64_t secure_number();

  // One player
  GamePlayer new_member(bool name_chosen = true) const;
  GameAnswer answer(GamePlayer& player, const GameRequest& request) const;
  static std::string kept_under(const GameRequest& request);  // the request's "opId"; empty: nothing is kept

  void win_tutorial(GamePlayer& player) const;  // pays the first time

  // Matches: a seat without a record is null. Both records and the match's id belong in one transaction.
  void record_match(const MatchReport& match, std::array<GamePlayer*, 2> players) const;
  // What the match server asks of a player before a match: {items, presets, mastery, ranked: {unlocked, rating}}
  Json loadout(GamePlayer& player) const;

  // All players: the store finds the best by ladder_place, this puts them in order.
  static int64_t ladder_place(const GamePlayer& player);  // higher is better; 0: no match yet
  Json leaderboard(std::vector<LadderPlayer> best) const;

 private:
  using Facts = std::map<std::string, std::string>;  // what a mission's filters ask for
  struct Season {
    int number = 1;
    int64_t end = 0;  // the first day of the next one
  };

  // game_service_collection.cpp
  GameAnswer _collection(GamePlayer& player) const;
  GameAnswer _craft(GamePlayer& player, const Json& body) const;
  GameAnswer _convert(GamePlayer& player, const Json& body) const;
  GameAnswer _invest(GamePlayer& player, const Json& body) const;
  GameAnswer _unlock_finish(GamePlayer& player, const Json& body) const;
  GameAnswer _wear_finish(GamePlayer& player, const Json& body) const;

  // game_service_packs.cpp
  GameAnswer _open_pack(GamePlayer& player, const Json& body) const;
  Json _draw_card(GamePlayer& player, const Json& pack) const;
  std::string _draw_item(const GamePlayer& player, const Json& pack) const;

  // game_service_missions.cpp
  GameAnswer _missions(GamePlayer& player) const;
  GameAnswer _change_mission(GamePlayer& player, std::string_view id, std::string_view action) const;
  GameAnswer _claim_mission(GamePlayer& player, Mission& mission) const;
  GameAnswer _swap_mission(GamePlayer& player, Mission& mission) const;
  Granted _pay_mission(GamePlayer& player, const Mission& mission) const;
  void _count(GamePlayer& player, std::string_view event, int amount = 1, const Facts& facts = {}) const;
  void _expire_missions(GamePlayer& player, int64_t day) const;
  void _assign_missions(GamePlayer& player) const;
  std::string _new_campaign(const GamePlayer& player, std::string_view distribution) const;
  int _swaps_left(const GamePlayer& player) const;

  // game_service_seasons.cpp
  void _bring_up_to_date(GamePlayer& player) const;  // ends and begins what has become due since the last call
  void _end_season(GamePlayer& player) const;
  void _move_rank(GamePlayer& player, bool won) const;
  bool _ranked_unlocked(const GamePlayer& player) const;
  GameAnswer _ranked(const GamePlayer& player) const;
  GameAnswer _record_daily(GamePlayer& player, const Json& body) const;
  int64_t _today() const { return DailyChallenge::day_of(_now()); }
  Season _season(int number = 0) const;  // 0: the present one

  // game_service_matches.cpp
  void _pay_match(GamePlayer& player, const MatchReport& match, int seat) const;
  void _pay_first_win(GamePlayer& player, const MatchReport& match, int seat) const;  // over a computer
  void _count_match(GamePlayer& player, const MatchReport& match, int seat) const;
  void _gain_mastery(GamePlayer& player, const MatchReport::Seat& seat, bool won) const;
  void _win_node(GamePlayer& player, const ConquestNode& node, int stars) const;

  // game_service_rewards.cpp
  Granted _pay(GamePlayer& player, const Json& reward, std::string_view item = "") const;
  void _gain_xp(GamePlayer& player, int xp) const;
  void _gain_copy(GamePlayer& player, const std::string& item) const;
  int _gain_finish(OwnedItem& item, const std::string& finish,
                   std::string_view origin) const;  // dust for a repeated one
  void _raise_mastery(GamePlayer& player, const std::string& item) const;
  bool _can_be_made(const std::string& item) const;  // out of dust: not what is free or only a reward

  uint64_t _below(uint64_t count) const { return _random() % count; }  // the remainder's unevenness is 1 in 10^16
  double _share() const { return static_cast<double>(_random() >> 11) * 0x1p-53; }  // [0, 1)

  std::function<double()> _now;
  std::function<uint64_t()> _random;
  std::array<std::vector<std::string>, 4> _for_all;  // items that packs hold and dust makes, by rarity
};

}  // namespace qm
