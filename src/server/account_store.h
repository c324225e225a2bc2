// What the account service keeps, in one SQLite file: accounts with their sign-in methods and devices, what players
// made (decks, looks, ...) and what they own. After a change call `commit` before anybody hears of it.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "server/database.h"
#include "server/rules/game_service.h"

namespace qm {

struct StoredAccount {
  std::string id, username, card_back, avatar;  // empty until chosen
  bool guest = false;                           // without a login
};

// A way into an account: the provider "password" with an email, or another one with its own name for the player.
struct Login {
  std::string id, account, provider, subject;
  std::string email;
  std::string password;  // its stored form
};

// A program on one device. Its tokens are stored as digests, so that a copy of the file is no help in signing in.
struct Device {
  std::string installation, account, platform;
  int64_t used = 0;      // unix seconds
  bool revoked = false;  // another device took its place
};

class AccountStore {
 public:
  static constexpr std::string_view PASSWORD = "password";

  std::string open(const std::string& file) { return _data.open(file, schema()); }  // the problem, or nothing
  bool commit() { return _data.commit(); }
  static const Database::Schema& schema();

  // Accounts
  std::string add_account(const std::string& username = "");  // its id
  std::optional<StoredAccount> account(const std::string& id);
  std::string account_named(const std::string& username);  // its id, or nothing
  void rename(const std::string& account, const std::string& username);
  void dress(const std::string& account, const std::string& card_back, const std::string& avatar);

  // Logins
  std::optional<Login> login(std::string_view provider, const std::string& subject);
  std::vector<Login> logins(const std::string& account);
  void add_login(const Login& login);
  void remove_login(const std::string& id);

  // Devices
  std::optional<Device> device(const std::string& installation);
  std::optional<Device> device_refreshing(const std::string& token);
  std::optional<Device> device_asking(const std::string& token, int64_t now);  // while its access token is valid
  std::vector<Device> devices(const std::string& account);                     // the last used one first
  void sign_in(const Device& device, const std::string& refresh_token);
  void renew(const std::string& installation, const std::string& access_token, int64_t until, int64_t now);
  void revoke(const std::string& installation);
  void sign_out(const std::string& installation);
  bool knows(const std::string& account, const std::string& installation);  // whether it has signed in there before

  // What players made: one value of each kind, with a version that every change raises
  struct Value {
    std::string value;  // JSON
    int64_t version = 0;
  };
  Value value(const std::string& account, const std::string& kind);
  // Returns the new version, or 0 when `version` is outdated. A repeated call gets its first answer.
  int64_t put(const std::string& account, const std::string& kind, const std::string& value, int64_t version);

  // What members own
  std::optional<GamePlayer> player(const std::string& account);  // guests have nothing
  void save(const std::string& account, const GamePlayer& player);
  std::vector<LadderPlayer> best(int count);

  // Answers kept for repeated requests. Those to match reports are stored under the account MATCHES.
  static constexpr std::string_view MATCHES = "matches";
  std::optional<GameAnswer> answer(std::string_view account, const std::string& name);
  void keep(std::string_view account, const std::string& name, const GameAnswer& answer, int64_t now);

  void add_telemetry(int64_t now, const std::string& batch);

  // Removes some answers and telemetry that are too old to be needed: requests are repeated within minutes.
  static constexpr int64_t ANSWER_SECONDS = 7 * 24 * 3600, TELEMETRY_SECONDS = 90 * 24 * 3600;
  static constexpr int64_t MOST_REMOVED = 50;  // of each kind at a time, since all requests wait meanwhile
  void remove_old(int64_t now);

 private:
  std::optional<Device> _device(std::string_view condition, Database::Values values);

  Database _data;
};

}  // namespace qm
