// Paying rewards, whatever they are for: one or more of "gold", "dust", "xp", "pack" and "preset".
#include <algorithm>
#include <cstdlib>

#include "base/files.h"
#include "base/text.h"
#include "core/player/progression_data.h"
#include "server/rules/game_service_rules.h"

namespace qm {

namespace {

// A finish that is won without a card goes to the card that the player has mastered most, among those without it.
std::string favourite_without(const GamePlayer& player, std::string_view finish) {
  std::string favourite;
  int most = -1;
  for (const auto& [id, item] : player.items) {
    const bool usable = item.owned() || ProgressionData::is_free(id);
    if (!usable || item.has_finish(finish) || item.mastery_xp <= most) continue;
    favourite = id;
    most = item.mastery_xp;
  }
  return favourite;
}

int repeated_finish_dust() { return static_cast<int>(get_int(ProgressionData::config(), "repeated_preset_dust")); }

}  // namespace

Granted GameService::_pay(GamePlayer& player, const Json& reward, std::string_view item) const {
  Granted granted{static_cast<int>(get_int(reward, "gold")), static_cast<int>(get_int(reward, "dust")), {}};
  if (const std::string pack = get_text(reward, "pack"); !pack.empty()) granted.packs[pack] = 1;
  if (const std::string finish = get_text(reward, "preset"); !finish.empty()) {
    const std::string wearer = item.empty() ? favourite_without(player, finish) : std::string(item);
    granted.dust += wearer.empty() ? repeated_finish_dust()
                                   : _gain_finish(player.items[wearer], finish, item.empty() ? "reward" : "mastery");
  }
  player.gold += granted.gold;
  player.dust += granted.dust;
  for (const auto& [pack, count] : granted.packs) player.packs[pack] += count;
  _gain_xp(player, static_cast<int>(get_int(reward, "xp")));
  return granted;
}

void GameService::_gain_xp(GamePlayer& player, int xp) const {
  const Json& account = ProgressionData::config("account");
  player.xp += xp;
  const int reached = 1 + player.xp / static_cast<int>(std::max<int64_t>(1, get_int(account, "xp_per_level")));
  while (player.level < reached) {
    const std::string won = get_text(get_record(account, "level_rewards"), std::to_string(++player.level));
    if (ProgressionData::has_item(won))
      _gain_copy(player, won);
    else if (!won.empty() && !contains(player.unlocks, won))
      player.unlocks.push_back(won);
  }
}

void GameService::_gain_copy(GamePlayer& player, const std::string& item) const {
  const auto [held, fresh] = player.items.try_emplace(item);
  ++held->second.copies;
  if (fresh) _count(player, "ITEM_COLLECTED");
}

int GameService::_gain_finish(OwnedItem& item, const std::string& finish, std::string_view origin) const {
  if (item.has_finish(finish)) return repeated_finish_dust();
  item.finishes.push_back({finish, std::string(origin)});
  return 0;
}

bool GameService::_can_be_made(const std::string& item) const {
  return contains(_for_all[rarity_rank(ProgressionData::rarity_of(item))], item);
}

// The last level also asks for invested copies, of items of which the player can get more.
void GameService::_raise_mastery(GamePlayer& player, const std::string& item) const {
  const Json& mastery = ProgressionData::config("mastery");
  const Json& steps = get_list(mastery, "level_xp");
  const int levels = static_cast<int>(std::min<size_t>(get_int(mastery, "levels"), steps.size()));
  OwnedItem& held = player.items[item];
  while (held.mastery_level < levels && held.mastery_xp >= steps[held.mastery_level].get<int>()) {
    const bool last = held.mastery_level + 1 == levels;
    if (last && _can_be_made(item) && held.invested < get_int(mastery, "final_level_copies")) return;
    ++held.mastery_level;
    for (const Json& reward : get_list(mastery, "rewards"))
      if (get_int(reward, "level") == held.mastery_level) _pay(player, reward, item);
    _count(player, "MASTERY_LEVEL");
    if (last) _count(player, "MASTERY_MAXED");
  }
}

}  // namespace qm
