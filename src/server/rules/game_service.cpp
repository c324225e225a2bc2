#include "server/rules/game_service.h"

#include <algorithm>
#include <cstring>

#include "base/digest.h"
#include "base/text.h"
#include "core/player/progression_data.h"
#include "server/rules/game_service_rules.h"

namespace qm {

namespace {

constexpr size_t MAX_OPERATION_ID = 64;
constexpr std::string_view MISSION_PATH = "/game/missions/";

// A repeated request must not pay twice, so these need an "opId".
constexpr std::array<std::string_view, 4> PAID_ONCE = {"/game/packs/open", "/game/collection/craft",
                                                       "/game/collection/convert", "/game/collection/invest"};

}  // namespace

GameService::GameService(std::function<double()> now, std::function<uint64_t()> random)
    : _now(std::move(now)), _random(std::move(random)) {
  for (const std::string& id : ProgressionData::published_items())
    if (!ProgressionData::is_free(id) && !ProgressionData::reward_only(id))
      _for_all[rarity_rank(ProgressionData::rarity_of(id))].push_back(id);
}

uint64_t GameService::secure_number() {
  const std::string bytes = random_bytes(sizeof(uint64_t));
  uint64_t number = 0;
  std::memcpy(&number, bytes.data(), sizeof number);
  return number;
}

GamePlayer GameService::new_member(bool name_chosen) const {
  const Json& purse = ProgressionData::config("starter");
  GamePlayer player;
  player.gold = static_cast<int>(get_int(purse, "gold"));
  player.dust = static_cast<int>(get_int(purse, "dust"));
  player.name_confirmed = name_chosen;
  player.season = _season().number;
  return player;
}

std::string GameService::kept_under(const GameRequest& request) {
  const std::string operation = contains(PAID_ONCE, request.path) ? get_text(request.body, "opId") : "";
  return operation.size() <= MAX_OPERATION_ID ? operation : "";
}

GameAnswer GameService::answer(GamePlayer& player, const GameRequest& request) const {
  if (request.guest) return refusal("GUEST_NO_PROGRESS", "Guests earn nothing.", 403);
  if (contains(PAID_ONCE, request.path) && kept_under(request).empty()) return invalid("An \"opId\" is missing.");
  _bring_up_to_date(player);

  const std::string asked = request.method + " " + request.path;
  const Json& body = request.body;
  if (asked == "GET /game/collection") return _collection(player);
  if (asked == "POST /game/collection/craft") return _craft(player, body);
  if (asked == "POST /game/collection/convert") return _convert(player, body);
  if (asked == "POST /game/collection/invest") return _invest(player, body);
  if (asked == "POST /game/collection/preset/unlock") return _unlock_finish(player, body);
  if (asked == "PUT /game/collection/preset") return _wear_finish(player, body);
  if (asked == "POST /game/packs/open") return _open_pack(player, body);
  if (asked == "GET /game/missions") return _missions(player);
  if (asked == "GET /game/ranked") return _ranked(player);
  if (asked == "POST /game/daily") return _record_daily(player, body);
  if (asked == "POST /game/profile/name-confirmed") return player.name_confirmed = true, GameAnswer{};
  if (request.method == "POST" && starts_with(request.path, MISSION_PATH)) {
    const std::vector<std::string> parts = split(std::string_view(request.path).substr(MISSION_PATH.size()), "/");
    if (parts.size() == 2) return _change_mission(player, parts[0], parts[1]);
  }
  return refusal("NOT_FOUND", "There is nothing here.", 404);
}

Json GameService::loadout(GamePlayer& player) const {
  _bring_up_to_date(player);
  Json items = Json::object(), worn = Json::object(), mastery = Json::object();
  for (const auto& [id, item] : player.items) {
    items[id] = item.copies;
    if (!item.worn.empty()) worn[id] = item.worn;
    if (item.mastery_level > 0) mastery[id] = item.mastery_level;
  }
  return {{"items", std::move(items)},
          {"presets", std::move(worn)},
          {"mastery", std::move(mastery)},
          {"campaign", player.campaign},
          {"unlocks", player.unlocks},
          {"ranked", {{"unlocked", _ranked_unlocked(player)}, {"rating", player.ranked.rating}}}};
}

}  // namespace qm
