#include "core/player/economy.h"

#include <algorithm>

#include "base/platform.h"
#include "core/player/progression_data.h"

namespace qm {

Json Economy::missions = Json::object();
Json Economy::ranked = Json::object();
Json Economy::leaderboard = Json::object();
std::function<bool()> Economy::signed_member_answer;

namespace {

struct State {
  Json collection = Json::object();
  Listeners listeners;
};
State& state() {
  static State one;
  static const bool registered = (on_reset([] {
                                    state() = {};
                                    Economy::missions = Economy::ranked = Economy::leaderboard = Json::object();
                                    Economy::signed_member_answer = nullptr;
                                  }),
                                  true);
  (void)registered;
  return one;
}

}  // namespace

// The records

const Json& Economy::collection() { return state().collection; }

void Economy::set_collection(Json record) {
  state().collection = record.is_object() ? std::move(record) : Json::object();
  state().listeners.tell();
}

Listening Economy::listen(std::function<void()> changed) { return state().listeners.add(std::move(changed)); }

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

}  // namespace qm
