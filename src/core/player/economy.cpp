#include "core/player/economy.h"

#include <algorithm>
#include <map>

#include "base/clock.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/player/card_news.h"
#include "core/player/deck_store.h"
#include "core/player/progression_data.h"
#include "core/player/progression_link.h"

namespace qm {

Json Economy::missions = Json::object();
Json Economy::ranked = Json::object();
Json Economy::leaderboard = Json::object();
Json Economy::last_match = Json::object();
std::string (*Economy::account_id_answer)() = nullptr;
Task<QKHttpResult> (*Economy::send)(std::string, std::string, Json) = nullptr;

namespace {

struct Purchase {
  std::string id;
  std::optional<int> shown;  // what the collection showed of it at the first press; of a pack it shows nothing
  bool promised = false;     // the player was told to try again, and that it won't count twice
};

struct Account {
  Json collection = Json::object();
  Json auto_claimed = Json::array();
  int asked = 0, shown = 0;                    // requests for the collection, and the last one whose answer it shows
  std::map<std::string, Purchase> unanswered;  // by account, path and body
  Listeners listeners;
};
Account& account() {
  static Account one;
  static const bool registered = (on_reset([] {
                                    account() = {};
                                    Economy::missions = Economy::ranked = Economy::leaderboard = Economy::last_match =
                                        Json::object();
                                    Economy::signed_member_answer = nullptr;
                                    Economy::account_id_answer = nullptr;
                                    Economy::send = nullptr;
                                  }),
                                  true);
  (void)registered;
  return one;
}

}  // namespace

// The records

const Json& Economy::collection() { return account().collection; }

void Economy::set_collection(Json record) {
  account().collection = record.is_object() ? std::move(record) : Json::object();
  account().listeners.tell();
}

Listening Economy::listen(std::function<void()> changed) { return account().listeners.add(std::move(changed)); }

// The player

int Economy::_number(std::string_view key, int fallback) {
  return static_cast<int>(get_int(collection(), key, fallback));
}
bool Economy::tutorial_done() { return get_bool(collection(), "tutorialDone"); }
bool Economy::name_confirmed() {
  const Json* confirmed = find(collection(), "nameConfirmed");
  return !confirmed || *confirmed == true;
}
int Economy::packs(std::string_view kind) { return static_cast<int>(get_int(get_record(collection(), "packs"), kind)); }
DailyProgress Economy::daily_progress() { return DailyChallenge::read_progress(get_record(collection(), "daily")); }

// Items

const Json& Economy::entry(std::string_view item) { return get_record(get_record(collection(), "items"), item); }
int Economy::copies(std::string_view item) { return static_cast<int>(get_int(entry(item), "copies")); }
int Economy::invested(std::string_view item) { return static_cast<int>(get_int(entry(item), "invested")); }

int Economy::usable(std::string_view item, int limit) {
  return !limited() || ProgressionData::is_free(item) ? limit : std::min(limit, copies(item));
}

std::vector<std::string> Economy::presets(std::string_view item) {
  std::vector<std::string> ids;
  for (const Json& preset : get_list(entry(item), "presets")) ids.push_back(get_text(preset, "id"));
  return ids;
}

std::string Economy::worn_preset(std::string_view item) { return get_text(entry(item), "preset"); }

Json Economy::mastery(std::string_view item) {
  const Json* held = find(entry(item), "mastery");
  return held && held->is_object() ? *held : Json{{"xp", 0}, {"level", 0}, {"objectives", Json::array()}};
}

int Economy::preset_price(std::string_view preset) {
  return static_cast<int>(get_int(ProgressionData::config("preset_prices"), preset));
}

// Fetching

namespace {

EconomyOutcome outcome_of(const QKHttpResult& result) {
  if (result.is_success()) return {true, result.object(), "", ""};
  const std::string code = result.error_code();
  return {false, Json::object(), code.empty() ? result.error_kind : code, result.message()};
}

// Whether the answer tells what became of a purchase. The page of a proxy or of a public network does not, nor does a
// server that restarts, whose disk is full, or that has just renewed the session for another window.
bool is_decided(const QKHttpResult& result) {
  return result.is_success() || (result.status < 500 && result.status != 401 && !result.error_code().empty());
}

EconomyOutcome signed_out() { return {false, Json::object(), "SIGNED_OUT", ""}; }

std::string copy_path(const std::string& account) { return user_path("collection_" + file_name(account) + ".json"); }

// Owns the running actions, so that none is cut off when its screen closes.
TaskScope& actions() {
  static auto* scope = new TaskScope;  // lives as long as the program
  static const bool registered = (on_reset([] { actions().stop_all(); }), true);
  (void)registered;
  return *scope;
}

}  // namespace

Task<std::optional<QKHttpResult>> Economy::refresh() {
  if (!signed_member() || !send) {
    set_collection({});
    co_return std::nullopt;
  }
  const std::string account = account_id();
  const int request = ++qm::account().asked;
  QKHttpResult result = co_await send("GET", "/game/collection", nullptr);
  if (account != account_id()) co_return result;
  if (result.is_success()) {
    if (const Json* last = find(result.object(), "lastMatch")) last_match = *last;
    if (request < qm::account().shown) co_return result;  // late: it would take back what was bought since
    qm::account().shown = request;
    for (auto& [key, purchase] : qm::account().unanswered)
      if (purchase.shown) purchase.promised = false;  // the new collection takes these words off the screen
    save_json(copy_path(account), result.object());
    set_collection(result.object());
    CardNews::baseline();
    fix_active_deck();
  } else if (result.is_transport_error() && !limited()) {
    set_collection(load_json(copy_path(account)));
  }
  co_return result;
}

Task<EconomyOutcome> Economy::_fetch(std::string path, Json* record) {
  if (!signed_member() || !send) {
    *record = Json::object();
    co_return signed_out();
  }
  const std::string account = account_id();
  const QKHttpResult result = co_await send("GET", std::move(path), nullptr);
  if (account != account_id()) co_return signed_out();
  if (result.is_success()) *record = result.object();
  co_return outcome_of(result);
}

Task<EconomyOutcome> Economy::refresh_missions() {
  EconomyOutcome outcome = co_await _fetch("/game/missions", &missions);
  for (const Json& mission : get_list(outcome.data, "autoClaimed")) account().auto_claimed.push_back(mission);
  co_return outcome;
}
Task<EconomyOutcome> Economy::refresh_ranked() { return _fetch("/game/ranked", &ranked); }
Task<EconomyOutcome> Economy::refresh_leaderboard() { return _fetch("/game/ranked/leaderboard", &leaderboard); }

Json Economy::take_auto_claimed() { return std::exchange(account().auto_claimed, Json::array()); }

// Actions

Task<EconomyOutcome> Economy::_act(std::string method, std::string path, Json body, bool shown_in_collection) {
  if (!signed_member() || !send) co_return signed_out();
  const Completion<EconomyOutcome> done;
  actions().start([method, path, body, shown_in_collection, done]() -> Task<> {
    const std::string account = account_id();
    const double end = steady_seconds() + 10;  // on a dead line each request takes 20: the player decides when to go on
    QKHttpResult result = co_await send(method, path, body);
    // The server may have carried out the request although its answer was lost. It stores answers by "opId", so nothing
    // is paid twice.
    for (double wait : {0.0, 0.5, 2.0, 4.0}) {
      if (result.error_kind != "lost" || !find(body, "opId") || steady_seconds() > end) break;
      co_await seconds(wait);
      if (account != account_id()) break;
      const QKHttpResult again = co_await send(method, path, body);
      if (is_decided(again)) result = again;  // else the first answer stays lost
    }
    // A refusal can mean that another device has changed the collection.
    if (result.is_success() || result.status == 409) {
      const int asked = qm::account().asked;
      co_await refresh();
      // A player who still sees the old collection presses again, and must not pay again.
      if (shown_in_collection && result.is_success() && qm::account().shown <= asked)
        result = QKHttpResult::transport_failure("lost", "");
    }
    if (account != account_id()) co_return done.finish(signed_out());
    // Where the promise still stands, it was given for another press, and the player relies on it.
    if (is_decided(result))
      std::erase_if(qm::account().unanswered,
                    [&](const auto& one) { return one.second.id == get_text(body, "opId") && !one.second.promised; });
    done.finish(outcome_of(result));
  });
  EconomyOutcome outcome = co_await done;
  co_return outcome;
}

// The server does each "opId" once. A player who presses again means the same purchase while the game promises that it
// won't count twice, and until the collection shows that it was paid: `shown` is the number that changes there.
Task<EconomyOutcome> Economy::_buy(std::string path, Json body, std::optional<int> shown) {
  const std::string key = account_id() + path + write_json(body);
  Purchase& last = account().unanswered[key];
  if (last.id.empty() || (last.shown != shown && !last.promised)) last = {to_hex(random_bytes(16)), shown};
  last.promised = false;
  const Purchase purchase = last;
  body["opId"] = purchase.id;
  EconomyOutcome outcome = co_await _act("POST", std::move(path), std::move(body), shown.has_value());
  // What is still unanswered will be tried again. Another press may have got the answer, or begun the next purchase.
  auto& unanswered = account().unanswered;
  if (outcome.code == "lost") unanswered.try_emplace(key, purchase);
  const auto now = unanswered.find(key);
  if (now != unanswered.end() && now->second.id == purchase.id) now->second.promised = true;
  co_return outcome;
}

Task<EconomyOutcome> Economy::open_pack(std::string kind, bool from_stock) {
  return _buy("/game/packs/open", {{"pack", kind}, {"fromStock", from_stock}}, std::nullopt);
}
Task<EconomyOutcome> Economy::craft(std::string item) {
  return _buy("/game/collection/craft", {{"item", item}}, copies(item) + invested(item));
}
Task<EconomyOutcome> Economy::convert_copies(std::string item, int count) {
  return _buy("/game/collection/convert", {{"item", item}, {"count", count}}, copies(item));
}
Task<EconomyOutcome> Economy::convert_extras() { return _buy("/game/collection/convert", Json::object(), dust()); }
Task<EconomyOutcome> Economy::invest(std::string item) {
  return _buy("/game/collection/invest", {{"item", item}}, invested(item));
}
Task<EconomyOutcome> Economy::unlock_preset(std::string item, std::string preset) {
  return _act("POST", "/game/collection/preset/unlock", {{"item", item}, {"preset", preset}});
}
Task<EconomyOutcome> Economy::choose_preset(std::string item, std::string preset) {
  return _act("PUT", "/game/collection/preset", {{"item", item}, {"preset", preset.empty() ? Json() : Json(preset)}});
}
Task<EconomyOutcome> Economy::claim_mission(std::string id) {
  return _act("POST", "/game/missions/" + percent_encode(id) + "/claim", Json::object());
}
Task<EconomyOutcome> Economy::swap_mission(std::string id) {
  return _act("POST", "/game/missions/" + percent_encode(id) + "/swap", Json::object());
}
Task<EconomyOutcome> Economy::confirm_name() { return _act("POST", "/game/profile/name-confirmed", Json::object()); }
Task<EconomyOutcome> Economy::record_daily(int64_t day, bool won) {
  return _act("POST", "/game/daily", {{"day", day}, {"won", won}});
}

Task<bool> Economy::keep_tutorial_win() {
  if (account_id().empty() || signed_member() || !send) co_return false;
  const Completion<bool> done;
  actions().start([done]() -> Task<> {
    const QKHttpResult result = co_await send("POST", "/game/tutorial", Json::object());
    done.finish(result.is_success());
  });
  const bool kept = co_await done;
  co_return kept;
}

// Changes of account

std::string Economy::deck_problem(const DeckData& data, const std::string& name) {
  const Deck* deck = data.find(name);
  if (!limited() || !deck) return "";
  const Loadout& loadout = deck->loadout;
  Json owned = Json::object();  // only this deck's items: deck lists ask for hundreds of decks
  for (const auto& needed : ProgressionData::deck_items(deck->cards, deck->equipment, loadout))
    owned[needed.first] = copies(needed.first);
  return ProgressionLink::ownership_problem({{"items", std::move(owned)}}, deck->cards, deck->equipment, loadout);
}

void Economy::fix_active_deck() {
  if (!limited()) return;
  DeckData data = DeckStore::load_data();
  if (deck_problem(data, data.active).empty()) return;
  const std::string starter =
      std::string(DeckStore::PRESET_PREFIX) + get_text(ProgressionData::config("starter"), "deck");
  if (data.active == starter || !data.find(starter)) return;
  data.active = starter;
  DeckStore::save_data(data);
}

void Economy::forget() {
  account().collection = missions = ranked = leaderboard = last_match = Json::object();
  account().auto_claimed = Json::array();
}

}  // namespace qm
