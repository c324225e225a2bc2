// Opening packs.
#include "base/files.h"
#include "core/player/progression_data.h"
#include "server/rules/game_service_rules.h"

namespace qm {

GameAnswer GameService::_open_pack(GamePlayer& player, const Json& body) const {
  const std::string kind = get_text(body, "pack");
  const Json* pack = find(ProgressionData::config("packs"), kind);
  if (!pack) return invalid("There is no such pack.");
  if (get_bool(body, "fromStock")) {
    const auto stock = player.packs.find(kind);
    if (stock == player.packs.end() || stock->second < 1) return refusal("NO_PACK", "There is no pack of this kind.");
    --stock->second;
  } else {
    const int price = static_cast<int>(get_int(*pack, "price"));
    if (player.gold < price) return refusal("NOT_ENOUGH_GOLD", "There is not enough gold.");
    player.gold -= price;
  }
  Json cards = Json::array();
  for (int64_t left = get_int(*pack, "cards"); left > 0; --left) cards.push_back(_draw_card(player, *pack));
  return {200, {{"cards", std::move(cards)}}};
}

// One pull: the item with its copy, and by chance a finish. A finish that the item has already is paid out as dust.
Json GameService::_draw_card(GamePlayer& player, const Json& pack) const {
  const std::string item = _draw_item(player, pack);
  const bool fresh = !player.item(item).owned();
  _gain_copy(player, item);

  Json worn;
  const Json& finishes = get_list(ProgressionData::config("presets"), "pack");
  if (!finishes.empty() && _share() < get_real(pack, "preset_chance")) {
    const std::string finish = finishes[_below(finishes.size())];
    const int dust = _gain_finish(player.items[item], finish, "pack");
    player.dust += dust;
    worn = (dust > 0 ? "repeat:" : "") + finish;
  }
  return {{"item", item}, {"rarity", ProgressionData::rarity_of(item)}, {"isNew", fresh}, {"preset", worn}};
}

std::string GameService::_draw_item(const GamePlayer& player, const Json& pack) const {
  const Json& odds = get_record(pack, "odds");
  double all = 0;
  for (std::string_view rarity : RARITIES) all += get_real(odds, rarity);
  size_t rarity = 0;
  for (double left = _share() * all; rarity + 1 < RARITIES.size(); ++rarity)
    if ((left -= get_real(odds, RARITIES[rarity])) < 0) break;
  while (rarity > 0 && _for_all[rarity].empty()) --rarity;  // a rarity without items gives the next lower one

  const std::vector<std::string>& items = _for_all[rarity];
  if (get_bool(pack, "missing_first")) {
    std::vector<std::string> missing;
    for (const std::string& item : items)
      if (!player.item(item).owned()) missing.push_back(item);
    if (!missing.empty()) return missing[_below(missing.size())];
  }
  return items[_below(items.size())];
}

}  // namespace qm
