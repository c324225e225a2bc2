#include "server/account_store.h"

#include "base/digest.h"

namespace qm {

// Add steps at the end; never change one that existing files have applied.
const Database::Schema& AccountStore::schema() {
  static const Database::Schema steps = {R"(
    CREATE TABLE account (id TEXT PRIMARY KEY, username TEXT UNIQUE, card_back TEXT, avatar TEXT) WITHOUT ROWID;

    CREATE TABLE login (id TEXT PRIMARY KEY, account TEXT NOT NULL REFERENCES account, provider TEXT NOT NULL,
                        subject TEXT NOT NULL, email TEXT, password TEXT, UNIQUE (provider, subject)) WITHOUT ROWID;
    CREATE INDEX login_account ON login (account);

    CREATE TABLE device (installation TEXT PRIMARY KEY, account TEXT NOT NULL REFERENCES account, platform TEXT,
                         refresh_hash TEXT NOT NULL UNIQUE, access_hash TEXT UNIQUE, access_until INTEGER,
                         used INTEGER NOT NULL, revoked INTEGER NOT NULL DEFAULT 0) WITHOUT ROWID;
    CREATE INDEX device_account ON device (account);

    -- Of earlier versions only the hash stays.
    CREATE TABLE player_data (account TEXT NOT NULL REFERENCES account, kind TEXT NOT NULL, version INTEGER NOT NULL,
                              hash TEXT NOT NULL, value TEXT, PRIMARY KEY (account, kind, version)) WITHOUT ROWID;

    -- 'place' and 'standing' repeat what the ladder needs of 'record'.
    CREATE TABLE collection (account TEXT PRIMARY KEY REFERENCES account, record TEXT NOT NULL,
                             place INTEGER NOT NULL, standing TEXT NOT NULL);
    CREATE INDEX collection_place ON collection (place);

    CREATE TABLE answer (account TEXT NOT NULL, name TEXT NOT NULL, status INTEGER NOT NULL, body TEXT NOT NULL,
                         PRIMARY KEY (account, name)) WITHOUT ROWID;

    CREATE TABLE telemetry (received INTEGER NOT NULL, batch TEXT NOT NULL);
  )",
                                         R"(
    -- Answers and telemetry do not stay for ever.
    ALTER TABLE answer ADD COLUMN kept INTEGER NOT NULL DEFAULT 0;
    UPDATE answer SET kept = strftime('%s', 'now');
    CREATE INDEX answer_kept ON answer (kept);
    CREATE INDEX telemetry_received ON telemetry (received);
  )",
                                         R"(
    -- Where an account was signed in before, also after it has signed out.
    CREATE TABLE known_device (account TEXT NOT NULL REFERENCES account, installation TEXT NOT NULL,
                               PRIMARY KEY (account, installation)) WITHOUT ROWID;
    INSERT INTO known_device SELECT account, installation FROM device WHERE NOT revoked;
  )"};
  return steps;
}

// Accounts

std::string AccountStore::add_account(const std::string& username) {
  const std::string id = to_hex(random_bytes(12));
  _data.write("INSERT INTO account (id, username) VALUES (?, ?)", {id, username});
  return id;
}

std::optional<StoredAccount> AccountStore::account(const std::string& id) {
  Database::Rows rows = _data.read(
      "SELECT username, card_back, avatar, NOT EXISTS (SELECT 1 FROM login WHERE account = account.id)"
      " FROM account WHERE id = ?",
      {id});
  if (!rows.next()) return {};
  return StoredAccount{id, rows.text(0), rows.text(1), rows.text(2), rows.number(3) != 0};
}

std::string AccountStore::account_named(const std::string& username) {
  Database::Rows rows = _data.read("SELECT id FROM account WHERE username = ?", {username});
  return rows.next() ? rows.text(0) : "";
}

void AccountStore::rename(const std::string& account, const std::string& username) {
  _data.write("UPDATE account SET username = ? WHERE id = ?", {username, account});
}

void AccountStore::dress(const std::string& account, const std::string& card_back, const std::string& avatar) {
  _data.write("UPDATE account SET card_back = ?, avatar = ? WHERE id = ?", {card_back, avatar, account});
}

// Logins

namespace {

Login read_login(const Database::Rows& rows) {
  return {rows.text(0), rows.text(1), rows.text(2), rows.text(3), rows.text(4), rows.text(5)};
}

}  // namespace

std::optional<Login> AccountStore::login(std::string_view provider, const std::string& subject) {
  Database::Rows rows =
      _data.read("SELECT id, account, provider, subject, email, password FROM login WHERE provider = ? AND subject = ?",
                 {provider, subject});
  if (!rows.next()) return {};
  return read_login(rows);
}

std::vector<Login> AccountStore::logins(const std::string& account) {
  std::vector<Login> logins;
  Database::Rows rows = _data.read(
      "SELECT id, account, provider, subject, email, password FROM login WHERE account = ? ORDER BY provider",
      {account});
  while (rows.next()) logins.push_back(read_login(rows));
  return logins;
}

void AccountStore::add_login(const Login& login) {
  _data.write("INSERT INTO login (id, account, provider, subject, email, password) VALUES (?, ?, ?, ?, ?, ?)",
              {to_hex(random_bytes(12)), login.account, login.provider, login.subject, login.email, login.password});
}

void AccountStore::remove_login(const std::string& id) { _data.write("DELETE FROM login WHERE id = ?", {id}); }

// Devices

namespace {

constexpr std::string_view DEVICES = "SELECT installation, account, platform, used, revoked FROM device WHERE ";

Device read_device(const Database::Rows& rows) {
  return {rows.text(0), rows.text(1), rows.text(2), rows.number(3), rows.number(4) != 0};
}

}  // namespace

std::optional<Device> AccountStore::_device(std::string_view condition, Database::Values values) {
  Database::Rows rows = _data.read(std::string(DEVICES).append(condition), values);
  if (!rows.next()) return {};
  return read_device(rows);
}

std::optional<Device> AccountStore::device(const std::string& installation) {
  return _device("installation = ?", {installation});
}

std::optional<Device> AccountStore::device_refreshing(const std::string& token) {
  return _device("refresh_hash = ?", {sha256(token)});
}

std::optional<Device> AccountStore::device_asking(const std::string& token, int64_t now) {
  return _device("access_hash = ? AND access_until > ?", {sha256(token), now});
}

std::vector<Device> AccountStore::devices(const std::string& account) {
  std::vector<Device> devices;
  Database::Rows rows =
      _data.read(std::string(DEVICES).append("account = ? AND NOT revoked ORDER BY used DESC"), {account});
  while (rows.next()) devices.push_back(read_device(rows));
  return devices;
}

void AccountStore::sign_in(const Device& device, const std::string& refresh_token) {
  _data.write(
      "INSERT OR REPLACE INTO device (installation, account, platform, refresh_hash, used) VALUES (?, ?, ?, ?, ?)",
      {device.installation, device.account, device.platform, sha256(refresh_token), device.used});
  if (!knows(device.account, device.installation))
    _data.write("INSERT INTO known_device (account, installation) VALUES (?, ?)",
                {device.account, device.installation});
}

void AccountStore::renew(const std::string& installation, const std::string& access_token, int64_t until, int64_t now) {
  _data.write("UPDATE device SET access_hash = ?, access_until = ?, used = ? WHERE installation = ?",
              {sha256(access_token), until, now, installation});
}

void AccountStore::revoke(const std::string& installation) {
  _data.write("UPDATE device SET revoked = 1, access_hash = NULL WHERE installation = ?", {installation});
  _data.write("DELETE FROM known_device WHERE installation = ?", {installation});
}

void AccountStore::sign_out(const std::string& installation) {
  _data.write("DELETE FROM device WHERE installation = ?", {installation});
}

bool AccountStore::knows(const std::string& account, const std::string& installation) {
  return _data.read("SELECT 1 FROM known_device WHERE account = ? AND installation = ?", {account, installation})
      .next();
}

// What players made

AccountStore::Value AccountStore::value(const std::string& account, const std::string& kind) {
  Database::Rows rows =
      _data.read("SELECT value, version FROM player_data WHERE account = ? AND kind = ? ORDER BY version DESC LIMIT 1",
                 {account, kind});
  if (!rows.next()) return {};
  return {rows.text(0), rows.number(1)};
}

int64_t AccountStore::put(const std::string& account, const std::string& kind, const std::string& value,
                          int64_t version) {
  const std::string hash = sha256(value);
  const int64_t now = this->value(account, kind).version;
  if (version < now) {  // each version is changed once, so a repetition finds its own hash in the next one
    Database::Rows rows = _data.read("SELECT hash FROM player_data WHERE account = ? AND kind = ? AND version = ?",
                                     {account, kind, version + 1});
    return rows.next() && rows.text(0) == hash ? version + 1 : 0;
  }
  if (version > now) return 0;
  _data.write("UPDATE player_data SET value = NULL WHERE account = ? AND kind = ? AND version = ?",
              {account, kind, version});
  _data.write("INSERT INTO player_data (account, kind, version, hash, value) VALUES (?, ?, ?, ?, ?)",
              {account, kind, version + 1, hash, value});
  return version + 1;
}

// What members own

std::optional<GamePlayer> AccountStore::player(const std::string& account) {
  Database::Rows rows = _data.read("SELECT record FROM collection WHERE account = ?", {account});
  if (!rows.next()) return {};
  return GamePlayer::read(parse_json(rows.text(0)));
}

void AccountStore::save(const std::string& account, const GamePlayer& player) {
  const Json record = player.record();
  const Json standing = {{"season", record["season"]}, {"ranked", record["ranked"]}};
  _data.write("INSERT OR REPLACE INTO collection (account, record, place, standing) VALUES (?, ?, ?, ?)",
              {account, write_json(record), GameService::ladder_place(player), write_json(standing)});
}

std::vector<LadderPlayer> AccountStore::best(int count) {
  std::vector<LadderPlayer> best;
  Database::Rows rows = _data.read(
      "SELECT username, COALESCE(avatar, 'default'), standing FROM collection JOIN account ON id = account"
      " WHERE place > 0 ORDER BY place DESC LIMIT ?",
      {int64_t{count}});
  while (rows.next()) best.push_back({rows.text(0), rows.text(1), GamePlayer::read(parse_json(rows.text(2)))});
  return best;
}

// Answers

std::optional<GameAnswer> AccountStore::answer(std::string_view account, const std::string& name) {
  Database::Rows rows = _data.read("SELECT status, body FROM answer WHERE account = ? AND name = ?", {account, name});
  if (!rows.next()) return {};
  return GameAnswer{static_cast<int>(rows.number(0)), parse_json(rows.text(1))};
}

void AccountStore::keep(std::string_view account, const std::string& name, const GameAnswer& answer, int64_t now) {
  _data.write("INSERT INTO answer (account, name, status, body, kept) VALUES (?, ?, ?, ?, ?)",
              {account, name, int64_t{answer.status}, write_json(answer.body), now});
}

void AccountStore::add_telemetry(int64_t now, const std::string& batch) {
  _data.write("INSERT INTO telemetry (received, batch) VALUES (?, ?)", {now, batch});
}

void AccountStore::remove_old(int64_t now) {
  const auto exists = [this](std::string_view question, int64_t before) {  // a needless write would wait for the disk
    return _data.read(question, {before}).next();
  };
  if (const int64_t before = now - ANSWER_SECONDS; exists("SELECT 1 FROM answer WHERE kept < ? LIMIT 1", before))
    _data.write("DELETE FROM answer WHERE (account, name) IN (SELECT account, name FROM answer WHERE kept < ? LIMIT ?)",
                {before, MOST_REMOVED});
  if (const int64_t before = now - TELEMETRY_SECONDS;
      exists("SELECT 1 FROM telemetry WHERE received < ? LIMIT 1", before))
    _data.write("DELETE FROM telemetry WHERE rowid IN (SELECT rowid FROM telemetry WHERE received < ? LIMIT ?)",
                {before, MOST_REMOVED});
}

}  // namespace qm
