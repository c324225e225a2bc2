// What a player does with an item of the collection. Each action runs to its end even if the control that started it is
// freed: a purchase changes the collection, and lists and dialogs are rebuilt before the answer arrives.
#pragma once

#include <string>

#include "core/player/economy.h"

namespace qm {

class ItemActions {
 public:
  static Task<EconomyOutcome> craft(std::string item);
  static Task<EconomyOutcome> convert_extras();
  // Buys a look for the card and puts it on.
  static Task<EconomyOutcome> buy_look(std::string item, std::string card, std::string look);
  // Puts on a look that the card has, and tells the server without waiting.
  static void wear(const std::string& item, const std::string& card, const std::string& look);
};

}  // namespace qm
