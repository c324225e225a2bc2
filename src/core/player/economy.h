// What the player owns, as the game server last reported it, and every request that changes it: packs, crafting,
// finishes, missions. Without a collection - signed out, a guest, offline - nothing is limited. The last collection of
// each account is kept on disk for times without a connection.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "base/listeners.h"
#include "base/qk_http_result.h"
#include "base/task.h"
#include "core/player/daily_challenge.h"

namespace qm {

struct DeckData;

// The outcome of a request. Without a member signed in its code is "SIGNED_OUT".
struct EconomyOutcome {
  bool ok = false;
  Json data = Json::object();  // the answer
  std::string code, message;   // of a refusal
};

class Economy {
 public:
  // The records, each as the server sent it, empty when there is none. Listeners hear every change of the collection.
  static const Json& collection();
  static void set_collection(Json record);
  static Json missions, ranked, leaderboard;
  static Json last_match;  // result of a match that ended while the player was away; the menu shows it once
  [[nodiscard]] static Listening listen(std::function<void()> changed);

  // The account client, set by AuthService when it makes one
  static inline bool (*signed_member_answer)() = nullptr;  // signed in, and no guest
  static std::string (*account_id_answer)();               // empty: nobody is signed in
  static Task<QKHttpResult> (*send)(std::string method, std::string path, Json body);
  static std::string account_id() { return account_id_answer ? account_id_answer() : ""; }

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

  // Fetching. An answer that arrives after another player has signed in changes nothing.
  static Task<std::optional<QKHttpResult>> refresh();  // the collection; nothing when no member is signed in
  static Task<EconomyOutcome> refresh_missions();
  static Task<EconomyOutcome> refresh_ranked();
  static Task<EconomyOutcome> refresh_leaderboard();
  static Json take_auto_claimed();  // missions that the server claimed by itself, each given once

  // Actions. An action continues when the player leaves its screen. By the time it reports success or a refusal, the
  // collection has been fetched again and its listeners have been called.
  static Task<EconomyOutcome> open_pack(std::string kind, bool from_stock);  // data: {cards}
  static Task<EconomyOutcome> craft(std::string item);
  static Task<EconomyOutcome> convert_copies(std::string item, int count);
  static Task<EconomyOutcome> convert_extras();  // data: {dust}, what was gained
  static Task<EconomyOutcome> invest(std::string item);
  static Task<EconomyOutcome> unlock_preset(std::string item, std::string preset);
  static Task<EconomyOutcome> choose_preset(std::string item, std::string preset);  // empty: none
  static Task<EconomyOutcome> claim_mission(std::string id);
  static Task<EconomyOutcome> swap_mission(std::string id);
  static Task<EconomyOutcome> confirm_name();
  static Task<EconomyOutcome> record_daily(int64_t day, bool won);
  static Task<bool> keep_tutorial_win();  // for a guest, who gets the pack after signing up. False: not kept

  static std::string deck_problem(const DeckData& data, const std::string& name);  // what the player lacks for it
  static void fix_active_deck();  // the starter deck takes the place of an active deck that the player does not own
  static void forget();           // clears every record without calling listeners, when the player changes or signs out

 private:
  static Task<EconomyOutcome> _buy(std::string path, Json body, std::optional<int> shown);
  static Task<EconomyOutcome> _act(std::string method, std::string path, Json body, bool shown_in_collection = false);
  static Task<EconomyOutcome> _fetch(std::string path, Json* record);
  static int _number(std::string_view key, int fallback = 0);
};

}  // namespace qm
