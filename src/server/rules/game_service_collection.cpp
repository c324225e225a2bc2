// Copies and finishes of what the player owns.
#include <utility>

#include "core/player/progression_data.h"
#include "server/rules/game_service_rules.h"

namespace qm {

namespace {

int value_of(std::string_view table, std::string_view item) {
  return static_cast<int>(get_int(ProgressionData::config(table), ProgressionData::rarity_of(item)));
}

// An item that only comes as a reward can't be had again, so the player would lose its only copy for good.
bool is_only_copy(const GamePlayer& player, std::string_view item) {
  return player.item(item).copies == 1 && ProgressionData::reward_only(item);
}

GameAnswer not_enough_copies() { return refusal("NOT_ENOUGH_COPIES", "There are not enough copies."); }

}  // namespace

// The last match's end is told once, to the first game that asks.
GameAnswer GameService::_collection(GamePlayer& player) const {
  Json record = player.collection();
  if (const MatchEnd last = std::exchange(player.last_match, {}); !last.match.empty()) {
    Json ranks = Json::array();
    for (const int rating : last.ratings) ranks.push_back(rank_of(rating));
    record["lastMatch"] = {{"match", last.match},
                           {"result", last.result},
                           {"gaveUp", last.gave_up},
                           {"turn", last.turn},
                           {"ranks", std::move(ranks)}};
  }
  return {200, std::move(record)};
}

GameAnswer GameService::_craft(GamePlayer& player, const Json& body) const {
  const std::string item = get_text(body, "item");
  if (!_can_be_made(item)) return invalid("This item cannot be crafted.");
  const int price = value_of("craft", item);
  if (player.dust < price) return refusal("NOT_ENOUGH_DUST", "There is not enough dust.");
  player.dust -= price;
  _gain_copy(player, item);
  return {};
}

// Without an item: all copies that no deck can use.
GameAnswer GameService::_convert(GamePlayer& player, const Json& body) const {
  int dust = 0;
  const auto convert = [&](const std::string& item, int count) {
    player.items[item].copies -= count;
    dust += count * value_of("convert", item);
  };
  if (const Json* asked = find(body, "item")) {
    const std::string item = asked->is_string() ? asked->get<std::string>() : "";
    const int64_t count = get_int(body, "count");
    if (!ProgressionData::has_item(item) || count < 1) return invalid("An item and how many copies of it are missing.");
    if (player.item(item).copies < count || is_only_copy(player, item)) return not_enough_copies();
    convert(item, static_cast<int>(count));
  } else {
    for (const std::string& item : ProgressionData::published_items()) {
      const int extra = player.item(item).copies - ProgressionData::deck_limit(item);
      if (extra > 0 && !ProgressionData::is_free(item)) convert(item, extra);
    }
  }
  player.dust += dust;
  return {200, {{"dust", dust}}};
}

GameAnswer GameService::_invest(GamePlayer& player, const Json& body) const {
  const std::string item = get_text(body, "item");
  if (player.item(item).copies < 1 || is_only_copy(player, item)) return not_enough_copies();
  if (player.item(item).invested >= get_int(ProgressionData::config("mastery"), "final_level_copies"))
    return refusal("ENOUGH_INVESTED", "Its mastery needs no more copies.");  // another one would be lost for nothing
  OwnedItem& held = player.items[item];
  --held.copies;
  ++held.invested;
  _raise_mastery(player, item);
  return {};
}

// What is unlocked already succeeds and costs nothing: a repeated request must not pay again.
GameAnswer GameService::_unlock_finish(GamePlayer& player, const Json& body) const {
  const std::string item = get_text(body, "item"), finish = get_text(body, "preset");
  if (!ProgressionData::has_item(item)) return invalid("There is no such item.");
  if (player.item(item).has_finish(finish)) return {};
  if (!player.item(item).owned() && !ProgressionData::is_free(item))
    return refusal("ITEM_NOT_OWNED", "The item is not owned.");
  const int price = static_cast<int>(get_int(ProgressionData::config("preset_prices"), finish));
  if (price <= 0) return refusal("PRESET_LOCKED", "This finish is not for sale.");
  if (player.dust < price) return refusal("NOT_ENOUGH_DUST", "There is not enough dust.");
  player.dust -= price;
  player.items[item].finishes.push_back({finish, "bought"});
  return {};
}

GameAnswer GameService::_wear_finish(GamePlayer& player, const Json& body) const {
  const std::string item = get_text(body, "item"), finish = get_text(body, "preset");
  if (!finish.empty() && !player.item(item).has_finish(finish))
    return refusal("PRESET_LOCKED", "This finish is not unlocked.");
  if (const auto held = player.items.find(item); held != player.items.end()) held->second.worn = finish;
  return {};
}

}  // namespace qm
