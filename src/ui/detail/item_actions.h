// What a player does with an item of the collection. Each action runs to its end, also when whoever began it is gone:
// a purchase changes the collection, and lists and dialogs are built anew before its answer arrives.
#pragma once

#include <string>

#include "core/player/economy.h"

namespace qm {

class ItemActions {
 public:
  static Task<EconomyOutcome> craft(std::string item);
  static Task<EconomyOutcome> convert_extras();
  // A look is bought for the card and put on it.
  static Task<EconomyOutcome> buy_look(std::string item, std::string card, std::string look);
  // Puts on a look that the card has; the server hears of it without anybody waiting.
  static void wear(const std::string& item, const std::string& card, const std::string& look);
};

}  // namespace qm
