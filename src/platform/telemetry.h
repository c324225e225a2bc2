// Anonymous counts of what players do, and the program's errors. Any part of the game may record an event without
// asking for consent: events that the player has declined are dropped here, and those that need an answer first wait
// for it. Events survive a restart and are sent in batches.
//
//   Telemetry::track("economy", "card_crafted", {{"item", id}, {"rarity", rarity}});
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "base/task.h"
#include "core/catalogue/card_db.h"
#include "platform/telemetry_logger.h"

namespace qm {

class Telemetry {
 public:
  static constexpr std::string_view KINDS[] = {"session", "screen", "funnel", "match", "economy", "error", "perf"};
  static constexpr std::string_view PATH = "/game/telemetry";
  static constexpr std::string_view STATE_FILE = "telemetry.cfg";  // in the user data folder
  static constexpr double FLUSH_SECONDS = 30;
  static constexpr size_t FLUSH_AT = 20;  // this many events are sent at once
  static constexpr size_t MAX_QUEUE = 200, MAX_BATCH = 50;
  static constexpr size_t MAX_PROPS_BYTES = 1900, MAX_NAME = 64, MAX_PLATFORM = 32;

  // Recording
  static void track(std::string_view kind, std::string_view name, const Json& props = Json::object());
  static void screen_view(std::string_view scene);
  static std::string dominant_faction(const Cards& deck);  // empty: none of its cards has one

  // The player's choice: usage is sent after a yes, errors unless declined
  static std::string usage_choice();  // "yes", "no", or empty: not asked yet
  static bool errors_on();
  static bool consent_prompt_due();
  static void set_usage(bool accepted);
  static void set_errors(bool on);

  // Sending
  static Task<bool> flush();  // one batch; true when the server has stored it
  static bool flush_due();
  static bool can_retry();
  static int64_t backoff_ms(int failures);
  static Json upload_body(const Json& events);  // {install_id, session_id, build, platform, events}

  // The session; TelemetryAgent begins and ends it
  struct Device {
    std::string screen, gpu;  // "1920x1080", the video adapter's name
  };
  static void start(const Device& device);
  static void end_session();
  static void save();  // what was recorded since the last save
  static void report_errors(TelemetryLogger& logger);
  static bool enabled();
};

// Lives as long as the program and drives all of the above. Without a display it does nothing.
class TelemetryAgent {
 public:
  explicit TelemetryAgent(const Telemetry::Device& device);
  ~TelemetryAgent();  // the last events wait in their file for the next run
  TelemetryAgent(const TelemetryAgent&) = delete;

  void frame(double dt);  // also while the game is paused
  void pause();           // the window lost the focus: the program may not come back

 private:
  void _flush();

  std::shared_ptr<TelemetryLogger> _logger;  // another thread may be reporting while this object ends
  int _receiver = 0;                         // 0: not running
  double _since_flush = 0, _time = 0;
  int64_t _frames = 0;
  TaskScope _tasks;
};

}  // namespace qm
