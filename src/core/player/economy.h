// What the player owns, as the game server last told it: gold, cards, finishes, campaign stars. The account service
// fills the records; everybody else asks here. Without a collection - signed out, a guest, offline - nothing is
// limited.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "base/listeners.h"
#include "core/player/daily_challenge.h"

namespace qm {

class Economy {
 public:
  // The records, each as the server sent it, empty when there is none. Listeners hear every change of the collection.
  static const Json& collection();
  static void set_collection(Json record);
  static Json missions, ranked, leaderboard;
  [[nodiscard]] static Listening listen(std::function<void()> changed);
  static std::function<bool()> signed_member_answer;  // the account service's: signed in, and no guest

  // The player
  static bool limited() { return !collection().empty(); }  // a deck may use only what the player owns
  static bool signed_member() { return signed_member_answer && signed_member_answer(); }
  static int gold() { return _number("gold"); }
  static int dust() { return _number("dust"); }
  static int level() { return _number("level", 1); }
  static bool tutorial_done();
  static bool name_confirmed();
  static int packs(std::string_view kind);
  static DailyProgress daily_progress();

  // Items, by item id
  static const Json& entry(std::string_view item);
  static int copies(std::string_view item);
  static int invested(std::string_view item);
  static int usable(std::string_view item, int limit);  // copies that a deck may hold
  static bool owns(std::string_view item) { return usable(item, 1) > 0; }
  static std::vector<std::string> presets(std::string_view item);  // ids of its finishes
  static std::string worn_preset(std::string_view item);
  static Json mastery(std::string_view item);  // {"xp", "level", "objectives"}
  static int preset_price(std::string_view preset);

 private:
  static int _number(std::string_view key, int fallback = 0);
};

}  // namespace qm
