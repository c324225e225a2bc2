// The match server's requests to the progression service, which keeps what every account owns: it fetches what a player
// may use, and reports how matches ended. The checks below need only what was fetched.
#pragma once

#include <deque>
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
  static constexpr double LOADOUT_TIMEOUT_SECONDS = 3, REPORT_TIMEOUT_SECONDS = 10;
  static constexpr double RETRY_SECONDS = 3, MOST_RETRY_SECONDS = 9;  // the wait grows with each failure
  static constexpr size_t MOST_WAITING = 64 << 20;                    // bytes of results, some 20,000 matches
  static constexpr size_t MIN_SECRET = 32;
  static bool is_valid_secret(std::string_view secret);

  ProgressionLink(std::string_view base_url, std::string secret);
  ~ProgressionLink();

  // What an account owns: {"items", "presets", "mastery"}. `loadout_ready` gets the answer, with the caller's ticket.
  void fetch_loadout(int64_t ticket, const std::string& account);
  void cancel(int64_t ticket) { _pending.erase(ticket); }  // no answer follows
  std::function<void(int64_t ticket, const Json& loadout, bool ok)> loadout_ready;

  // Reports how a match ended. While the service is in trouble, as with a full disk, the results wait.
  void report(const Json& result);
  bool is_reporting() const { return !_waiting.empty(); }
  // Results that still wait when the link is destroyed go into this file; those of an earlier run are sent now.
  void keep_results_in(const std::string& file);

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
  Task<> _send_results();
  bool _follows_another(size_t result) const;

  std::string _secret;
  std::map<int64_t, std::unique_ptr<TaskScope>> _pending;
  struct Result {
    std::string match, text;
    std::vector<std::string> accounts;
  };
  std::deque<Result> _waiting;  // in the order of the matches
  size_t _waiting_bytes = 0;
  std::string _file;
  bool _has_file = false;  // with results that are not all recorded
  TaskScope _sending;
};

}  // namespace qm
