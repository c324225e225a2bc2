#include "platform/steam_platform.h"

#include <algorithm>

#include "base/clock.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/log.h"
#include "base/platform.h"
#include "base/text.h"

namespace qm {

namespace {

struct Shared {
  std::shared_ptr<SteamPlatform> layer;
  Json achievements;  // null until they were read
};
Shared& shared() {
  static Shared one;
  static const bool registered = (on_reset([] { shared() = {}; }), true);
  (void)registered;
  return one;
}

}  // namespace

SteamPlatform::~SteamPlatform() {
  if (_steam && _started) _steam->on_web_ticket = nullptr;
}

// The shared layer

std::shared_ptr<SteamPlatform> SteamPlatform::instance() {
  if (!shared().layer) shared().layer = std::make_shared<SteamPlatform>();
  return shared().layer;
}
void SteamPlatform::use(std::shared_ptr<SteamPlatform> layer) { shared().layer = std::move(layer); }

bool SteamPlatform::should_start() { return !no_display() && has_feature("steam"); }
int SteamPlatform::app_id() {
  const Json id = build_setting(APP_ID_SETTING, DEV_APP_ID);
  return id.is_number() ? id.get<int>() : DEV_APP_ID;
}

bool SteamPlatform::start() {
  if (_started) return true;
  if (!_steam) return false;
  const int status = _steam->init(app_id());
  if (status != INIT_OK) {
    QM_WARN(fill("Steam did not start (status %d): playing without Steam", {status}));
    return false;
  }
  _steam->on_web_ticket = [this](uint32_t handle, int result, const std::string& bytes) {
    _tickets[handle] = result == RESULT_OK ? to_hex(bytes) : "";
  };
  return _started = true;
}

void SteamPlatform::run_callbacks() {
  if (available()) _steam->run_callbacks();
}

// The player

std::string SteamPlatform::steam_id() const { return available() ? _steam->steam_id() : ""; }
std::string SteamPlatform::persona_name() const { return available() ? _steam->persona_name() : ""; }

Task<std::string> SteamPlatform::request_web_ticket(std::string identity) {
  if (!available()) co_return "";
  const uint32_t handle = _steam->request_web_ticket(identity);
  if (handle == 0) co_return "";
  const double end = steady_seconds() + TICKET_TIMEOUT;
  while (!_tickets.count(handle) && steady_seconds() < end) {
    co_await next_frame();
    run_callbacks();
  }
  std::string ticket = _tickets[handle];
  _tickets.erase(handle);
  co_return ticket;
}

// What friends see

bool SteamPlatform::set_rich_presence(const std::string& key, const std::string& value) {
  return available() && _steam->set_rich_presence(key, value);
}

// Achievements

bool SteamPlatform::set_achievement(const std::string& id) {
  if (!available() || id.empty()) return false;
  if (_set.count(id)) return true;
  if (!_steam->set_achievement(id)) return false;
  _steam->store_stats();
  _set.insert(id);
  return true;
}

const Json& SteamPlatform::achievement_map() {
  Json& known = shared().achievements;
  if (known.is_null()) {
    const Json file = load_json(data_path(ACHIEVEMENTS_PATH));
    if (const Json* map = find(file, "achievements"); map && map->is_object()) known = *map;
  }
  return known.is_object() ? known : get_record(known, "");
}

std::vector<std::string> SteamPlatform::achievements_for(const Json& mission) {
  const std::string state = get_text(mission, "state");
  const bool done = state == "COMPLETED" || state == "CLAIMED";
  const int64_t reached = get_int(mission, "stage", 1) - (done ? 0 : 1);
  std::vector<std::string> ids;
  for (const Json& id : get_list(achievement_map(), get_text(mission, "campaign")))
    if (static_cast<int64_t>(ids.size()) < reached && id.is_string()) ids.push_back(id);
  return ids;
}

std::vector<std::string> SteamPlatform::mirror_missions(const Json& missions) {
  std::vector<std::string> mirrored;
  if (!available() || !missions.is_array()) return mirrored;
  for (const Json& mission : missions)
    for (const std::string& id : achievements_for(mission))
      if (set_achievement(id)) mirrored.push_back(id);
  return mirrored;
}

}  // namespace qm
