// What the files of the service share: refusals, and names that its data uses in an order.
#pragma once

#include <algorithm>

#include "server/rules/game_service.h"

namespace qm {

inline constexpr std::array<std::string_view, 4> RARITIES = {"common", "rare", "epic", "legendary"};

inline size_t rarity_rank(std::string_view rarity) {  // an unknown one counts as common
  const auto found = std::find(RARITIES.begin(), RARITIES.end(), rarity);
  return found == RARITIES.end() ? 0 : found - RARITIES.begin();
}

Json rank_of(int rating);  // {"tier", "division", "points", "index"}

// Refusals as the game knows them
inline GameAnswer refusal(std::string_view code, std::string_view message = "", int status = 409) {
  return {status, {{"code", code}, {"message", message}}};
}
inline GameAnswer rate_limited() { return refusal("RATE_LIMITED", "Too many attempts. Wait a moment.", 429); }
inline GameAnswer invalid(std::string_view message) { return refusal("INVALID_REQUEST", message, 400); }

}  // namespace qm
