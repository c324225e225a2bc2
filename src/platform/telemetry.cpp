#include "platform/telemetry.h"

#include <algorithm>
#include <map>

#include "base/clock.h"
#include "base/config_file.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/i18n.h"
#include "core/settings.h"
#include "core/versions.h"
#include "platform/auth_service.h"
#include "platform/system.h"

namespace qm {

namespace {

struct Event {
  Json record;
  int number = 0;  // tells equal ones apart
};
using Events = std::vector<Event>;

struct Log {
  bool enabled = false, started = false, unsaved = false;
  std::string install_id, session_id;
  int64_t session_start = 0;
  Events queue, pending;  // ready to be sent; waiting for the player's answer
  int last_number = 0;
  bool flush_requested = false, flushing = false;
  int failures = 0;
  int64_t retry_at = 0;
};
Log& log() {
  static Log one;
  static const bool registered = (on_reset([] { log() = {}; }), true);
  (void)registered;
  return one;
}

std::string state_path() { return user_path(Telemetry::STATE_FILE); }
std::string new_id() { return to_hex(random_bytes(16)); }

bool is_kind(std::string_view kind) {
  return std::find(std::begin(Telemetry::KINDS), std::end(Telemetry::KINDS), kind) != std::end(Telemetry::KINDS);
}
bool is_error(const Event& event) { return get_text(event.record, "kind") == "error"; }

void add(Events& events, Json record) {
  events.push_back({std::move(record), ++log().last_number});
  if (events.size() > Telemetry::MAX_QUEUE) events.erase(events.begin());
}

template <class Condition>
void remove_if(Events& events, Condition condition) {
  events.erase(std::remove_if(events.begin(), events.end(), condition), events.end());
}

Json records(const Events& events) {
  Json list = Json::array();
  for (const Event& event : events) list.push_back(event.record);
  return list;
}

void load(const ConfigFile& file, const char* key, Events& events) {
  const Json stored = file.get("queue", key, Json::array());
  if (stored.is_array())
    for (const Json& record : stored)
      if (is_kind(get_text(record, "kind"))) add(events, record);
}

void save_state(const std::string* running = nullptr) {
  if (!log().enabled || log().install_id.empty()) return;
  ConfigFile file = ConfigFile::load(state_path());
  file.set("install", "id", log().install_id);
  file.set("queue", "events", records(log().queue));
  file.set("queue", "pending", records(log().pending));
  if (running) file.set("session", "running", *running);
  file.save(state_path());
  log().unsaved = false;
}

}  // namespace

bool Telemetry::enabled() { return log().enabled; }

// Recording

void Telemetry::track(std::string_view kind, std::string_view name, const Json& props) {
  if (!log().enabled || !is_kind(kind) || name.empty()) return;
  const bool fits = write_json(props).size() <= MAX_PROPS_BYTES;
  Json event = {{"kind", kind},
                {"name", cut(name, 0, MAX_NAME)},
                {"props", fits ? props : Json{{"truncated", true}}},
                {"ts", static_cast<int64_t>(unix_time() * 1000)}};
  const std::string choice = kind == "error" ? (errors_on() ? "yes" : "no") : usage_choice();
  if (choice == "no") return;
  add(choice == "yes" ? log().queue : log().pending, std::move(event));
  if (log().queue.size() >= FLUSH_AT) log().flush_requested = true;
  log().unsaved = true;
}

void Telemetry::screen_view(std::string_view scene) {
  scene = scene.substr(scene.find_last_of('/') + 1);
  track("screen", "view", {{"to", scene.substr(0, scene.rfind('.'))}});
}

std::string Telemetry::dominant_faction(const Cards& deck) {
  std::map<Faction, int> counts;
  Faction leading = Faction::none;
  for (CardRef card : deck)
    if (card->faction != Faction::none) {
      const int count = ++counts[card->faction];
      if (leading == Faction::none || count > counts[leading]) leading = card->faction;
    }
  return std::string(text_of(leading));
}

void Telemetry::report_errors(TelemetryLogger& logger) {
  for (const ErrorReport& report : logger.drain())
    track("error", "script_error", {{"message", report.message}, {"where", report.where}});
}

// The player's choice

std::string Telemetry::usage_choice() { return Settings::text("telemetry_usage"); }
bool Telemetry::errors_on() { return Settings::flag("telemetry_errors"); }
bool Telemetry::consent_prompt_due() { return enabled() && usage_choice().empty(); }

void Telemetry::set_usage(bool accepted) {
  Settings::save("telemetry_usage", accepted ? "yes" : "no");
  if (accepted)
    for (Event& event : log().pending) add(log().queue, std::move(event.record));
  else
    remove_if(log().queue, [](const Event& event) { return !is_error(event); });
  log().pending.clear();
  save_state();
}

void Telemetry::set_errors(bool on) {
  Settings::save("telemetry_errors", on);
  if (on) return;
  remove_if(log().queue, is_error);
  save_state();
}

// Sending

bool Telemetry::flush_due() { return log().flush_requested; }
bool Telemetry::can_retry() { return steady_ms() >= log().retry_at; }
int64_t Telemetry::backoff_ms(int failures) {
  return std::min<int64_t>(30'000LL << std::clamp(failures - 1, 0, 10), 600'000);
}

Json Telemetry::upload_body(const Json& events) {
  return {{"install_id", log().install_id},
          {"session_id", log().session_id},
          {"build", game_version()},
          {"platform", cut(os_name(), 0, MAX_PLATFORM)},
          {"events", events}};
}

namespace {

Task<QKHttpResult> upload(Json body) {
  constexpr QKHttpOptions AS_PLAYER = {false, true, true}, AS_NOBODY = {false, false, true};
  if (AuthService::has_client()) {
    const auto client = AuthService::client();
    QKHttpResult result = co_await client->request("POST", std::string(Telemetry::PATH), std::move(body), AS_PLAYER);
    co_return result;
  }
  QKHttpClient bare;
  QKHttpResult result = co_await bare.post_json(std::string(Telemetry::PATH), std::move(body), AS_NOBODY);
  co_return result;
}

}  // namespace

Task<bool> Telemetry::flush() {
  if (!log().enabled || log().flushing || log().queue.empty() || log().install_id.empty()) co_return false;
  log().flushing = true;
  const Events batch(log().queue.begin(),
                     log().queue.begin() + static_cast<std::ptrdiff_t>(std::min(MAX_BATCH, log().queue.size())));
  const QKHttpResult result = co_await upload(upload_body(records(batch)));
  log().flushing = false;
  const int status = result.transport_ok ? result.status : 0;
  const bool stored = status >= 200 && status < 300;
  log().flush_requested = false;
  if (!stored && (status < 400 || status >= 500 || status == 429)) {
    log().retry_at = steady_ms() + backoff_ms(++log().failures);
    co_return false;
  }
  log().failures = 0;
  log().retry_at = 0;
  remove_if(log().queue, [&batch](const Event& event) {
    return std::any_of(batch.begin(), batch.end(), [&](const Event& sent) { return sent.number == event.number; });
  });
  log().flush_requested = log().queue.size() >= FLUSH_AT;
  save_state();
  co_return stored;
}

// The session

void Telemetry::start(const Device& device) {
  log().enabled = !no_display();
  if (!log().enabled || log().started) return;
  log().started = true;
  const ConfigFile file = ConfigFile::load(state_path());
  const auto stored_text = [&file](const char* section, const char* key) {
    const Json value = file.get(section, key);
    return value.is_string() ? value.get<std::string>() : std::string();
  };
  const std::string known = stored_text("install", "id"), unfinished = stored_text("session", "running");
  log().install_id = known.empty() ? new_id() : known;
  log().session_id = new_id();
  log().session_start = steady_ms();
  log().queue.clear();
  log().pending.clear();
  load(file, "events", log().queue);
  load(file, "pending", log().pending);
  save_state(&log().session_id);

  if (!unfinished.empty() && !has_feature("web")) track("error", "unclean_exit", {{"previous_session", unfinished}});
  if (known.empty()) track("funnel", "first_launch");
  track("session", "session_start",
        {{"first", known.empty()},
         {"locale", I18n::active_language()},
         {"os", os_name()},
         {"screen", device.screen},
         {"gpu", cut(device.gpu, 0, 60)},
         {"debug", !has_feature("release") && !has_feature("production")}});
}

void Telemetry::end_session() {
  if (!log().started) return;
  track("session", "session_end", {{"duration_s", (steady_ms() - log().session_start) / 1000}});
  log().started = false;
  const std::string none;
  save_state(&none);
}

void Telemetry::save() {
  if (log().unsaved) save_state();
}

// The agent

TelemetryAgent::TelemetryAgent(const Telemetry::Device& device) : _logger(std::make_shared<TelemetryLogger>()) {
  Telemetry::start(device);
  if (Telemetry::enabled())
    _receiver = add_log_receiver([logger = _logger](const LogLine& line) { logger->hear(line); });
}

TelemetryAgent::~TelemetryAgent() {
  if (!_receiver) return;
  Telemetry::report_errors(*_logger);
  if (_time > 0) {
    const auto to_tenths = [](double value) { return std::round(value * 10) / 10; };
    Telemetry::track(
        "perf", "session_perf",
        {{"fps_avg", to_tenths(static_cast<double>(_frames) / _time)}, {"static_mb", to_tenths(used_memory_mb())}});
  }
  Telemetry::end_session();
  remove_log_receiver(_receiver);
}

// What one frame has recorded is written together: each save waits for the disk.
void TelemetryAgent::frame(double dt) {
  if (!_receiver) return;
  ++_frames;
  _time += dt;
  _since_flush += dt;
  Telemetry::report_errors(*_logger);
  Telemetry::save();
  if ((_since_flush >= Telemetry::FLUSH_SECONDS || Telemetry::flush_due()) && Telemetry::can_retry() && _tasks.idle())
    _flush();
}

void TelemetryAgent::pause() {
  if (!_receiver) return;
  Telemetry::save();
  if (_tasks.idle()) _flush();
}

void TelemetryAgent::_flush() {
  _since_flush = 0;
  _tasks.start([]() -> Task<> { co_await Telemetry::flush(); });
}

}  // namespace qm
