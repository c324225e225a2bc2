// The match server's requests to the progression service, which keeps what every account owns: it fetches what a player
// may use, and reports how matches ended. The checks below need only what was fetched.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/http.h"
#include "base/json.h"
#include "base/task.h"
#include "core/player/card_look.h"
#include "core/player/deck_records.h"

namespace qm {

class ProgressionLink {
 public:
  static constexpr double LOADOUT_TIMEOUT_SECONDS = 3, REPORT_TIMEOUT_SECONDS = 10, RETRY_SECONDS = 3;
  static constexpr int REPORT_ATTEMPTS = 4;
  static constexpr size_t MIN_SECRET = 32;
  static bool is_valid_secret(std::string_view secret);

  ProgressionLink(std::string_view base_url, std::string secret);

  // What an account owns: {"items", "presets", "mastery"}. `loadout_ready` gets the answer, with the caller's ticket.
  void fetch_loadout(int64_t ticket, const std::string& account);
  void cancel(int64_t ticket) { _pending.erase(ticket); }  // no answer follows
  std::function<void(int64_t ticket, const Json& loadout, bool ok)> loadout_ready;

  // Reports how a match ended, and tries again while the service is in trouble.
  void report(Json result, int attempt = 1);
  bool is_reporting() const { return !_reports.idle(); }

  // Checks of a fetched record
  static std::string ownership_problem(const Json& loadout, const std::vector<std::string>& deck,
                                       const Equipment& equipment, const Loadout& character);  // the first shortfall
  static SharedLooks worn_looks(const Json& loadout, const std::vector<std::string>& deck);
  static std::map<std::string, int> mastery_levels(const Json& loadout);  // by card name

  std::string base_url;
  int reports_sent = 0, reports_failed = 0;

 private:
  HttpRequest _request(std::string_view path) const;
  Task<> _fetch(int64_t ticket, std::string account);
  Task<> _report(Json result, int attempt);

  std::string _secret;
  std::map<int64_t, std::unique_ptr<TaskScope>> _pending;
  TaskScope _reports;
};

}  // namespace qm
