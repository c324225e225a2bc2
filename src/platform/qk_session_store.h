// What the account client remembers of this device and of the player who is signed in on it. Whoever can read the file
// can sign in with it, so only its owner may read it.
#pragma once

#include <string>

#include "base/json.h"

namespace qm {

class QKSessionStore {
 public:
  void load();
  void save() const;

  bool open_session(const Json& answer);  // `answer` to a sign-in; false when something is missing in it
  bool renew_access(const Json& answer);  // {"accessToken", "expiresIn": seconds}
  void close_session();                   // the device keeps its name
  void rename_device();                   // the service then takes it for a new device
  bool access_is_stale(double unix_seconds) const;

  bool persist_refresh_token = false;  // the player stays signed in over a restart
  std::string installation;            // names this device, the same for all accounts
  std::string account_id, refresh_token;
  bool guest = false;
  std::string access_token;  // in memory only

 private:
  static std::string _path();
  double _access_ends = 0;  // unix time
};

}  // namespace qm
