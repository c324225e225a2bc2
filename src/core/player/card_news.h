// Which items of the collection are news to the player: obtained, or grown by a finish, a mastery level or an
// objective, since they were last looked at. Kept for each account; the cloud sync carries it to the player's other
// devices.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/json.h"

namespace qm {

class CardNews {
 public:
  static constexpr std::string_view FILE = "card_news.json";  // in the user data folder
  static constexpr std::string_view INIT = "_init";           // in the map of an account that has had a collection

  // News, by item id; none without a collection
  static bool is_new(std::string_view item);
  static bool has_news(std::string_view item);  // owned before, and grown since
  static bool badge_wanted(std::string_view item) { return is_new(item) || has_news(item); }
  static int count();

  // Seeing
  static void mark_seen(std::string_view item);
  static void baseline();                               // the first collection of an account is no news
  static inline void (*on_saved)() = nullptr;           // the cloud sync's hook: the player has looked at something
  static std::string signature(std::string_view item);  // "owned.finishes.mastery level.objectives done"

  // The copy on the player's account: item id to the signature that was seen
  static Json snapshot();
  static void apply(const Json& seen);
  static Json merge(const Json& server, const Json& local);
};

}  // namespace qm
