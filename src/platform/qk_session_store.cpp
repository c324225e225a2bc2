#include "platform/qk_session_store.h"

#include "base/clock.h"
#include "base/digest.h"
#include "base/files.h"
#include "core/player/match_config.h"
#include "core/player/saved_record.h"

namespace qm {

std::string QKSessionStore::_path() {
  const std::string path = MatchConfig::baked_setting(MatchConfig::AUTH_FILE_SETTING);
  return path.empty() ? user_path(MatchConfig::USUAL_AUTH_FILE) : path;
}

void QKSessionStore::load() {
  const Json saved = load_saved_record(_path());  // keeps a damaged file: a guest has no other key to the account
  installation = get_text(saved, "installation");
  account_id = get_text(saved, "account");
  refresh_token = get_text(saved, "refresh_token");
  guest = get_bool(saved, "guest");
  if (installation.empty()) rename_device();
}

void QKSessionStore::save() const {
  Json record = {{"installation", installation}};
  if (persist_refresh_token && !refresh_token.empty())
    record.update({{"account", account_id}, {"refresh_token", refresh_token}, {"guest", guest}});
  if (!is_unread(_path()) && !write_private_file(_path(), write_json(record))) tell_unsaved(_path());
}

bool QKSessionStore::open_session(const Json& answer) {
  if (get_text(answer, "accountId").empty() || get_text(answer, "refreshToken").empty() || !renew_access(answer))
    return false;
  account_id = get_text(answer, "accountId");
  refresh_token = get_text(answer, "refreshToken");
  guest = get_bool(answer, "isGuest");
  save();
  return true;
}

bool QKSessionStore::renew_access(const Json& answer) {
  const std::string token = get_text(answer, "accessToken");
  if (token.empty()) return false;
  access_token = token;
  _access_ends = unix_time() + get_real(answer, "expiresIn", 900);
  return true;
}

void QKSessionStore::close_session() {
  const std::string ended = refresh_token;
  access_token.clear();
  load();
  if (refresh_token != ended) return;  // somebody has signed in in another window since
  account_id.clear();
  refresh_token.clear();
  guest = false;
  save();
}

void QKSessionStore::rename_device() {
  installation = to_hex(random_bytes(16));
  save();
}

// Half a minute early, so that a token doesn't expire on its way.
bool QKSessionStore::access_is_stale(double unix_seconds) const { return unix_seconds > _access_ends - 30; }

}  // namespace qm
