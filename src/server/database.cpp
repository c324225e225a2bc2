#include "server/database.h"

#include <sqlite3.h>

#include "base/files.h"
#include "base/log.h"
#include "base/text.h"

namespace qm {

Database::~Database() {
  if (_writing) _run("ROLLBACK");
  for (const auto& [sql, statement] : _statements) sqlite3_finalize(statement);
  sqlite3_close(_file);
}

std::string Database::open(const std::string& path, const Schema& schema) {
  if (!file_exists(path) && !write_private_file(path, "")) return fill("%s cannot be written", {path});
  _check(sqlite3_open_v2(path.c_str(), &_file, SQLITE_OPEN_READWRITE, nullptr));
  if (sqlite3_db_readonly(_file, "main") == 1) return fill("%s is read-only", {path});
  // Each commit waits for the disk, so that no answer tells of what a power cut could undo.
  for (const char* setting :
       {"locking_mode = EXCLUSIVE", "journal_mode = WAL", "synchronous = FULL", "foreign_keys = ON"})
    _run(std::string("PRAGMA ") + setting);
  const int64_t number = _schema_number();
  if (_failed && sqlite3_errcode(_file) == SQLITE_BUSY)
    return fill("%s is in use: first end the other server, or the game that has started it", {path});
  if (_failed) return fill("%s cannot be read: it is damaged", {path});
  if (number > static_cast<int64_t>(schema.size())) return fill("%s comes from a newer server", {path});
  return number < static_cast<int64_t>(schema.size()) ? _raise(path, schema, number) : "";
}

int64_t Database::_schema_number() {
  Rows rows = read("PRAGMA user_version");
  return rows.next() ? rows.number(0) : 0;
}

std::string Database::_raise(const std::string& path, const Schema& schema, int64_t from) {
  const std::string copy = path + "." + std::to_string(from);
  if (from > 0) {
    const bool made = write_private_file(copy, "");  // the copy keeps the permissions of this empty file
    Rows(*this, _prepare("VACUUM INTO ?", {copy})).next();
    if (!made || _failed) return fill("%s cannot be copied before it is changed", {path});
  }
  _run("BEGIN IMMEDIATE");
  _writing = true;
  for (size_t step = static_cast<size_t>(from); step < schema.size(); ++step) _run(std::string(schema[step]));
  _run("PRAGMA user_version = " + std::to_string(schema.size()));
  return commit() ? "" : fill("%s cannot be brought up to date", {path});
}

// Statements

void Database::_check(int result) {
  if (result == SQLITE_OK || result == SQLITE_ROW || result == SQLITE_DONE) return;
  if (!_failed) QM_ERROR(fill("database: %s", {sqlite3_errmsg(_file)}));  // names columns, never values
  _failed = true;
}

void Database::_run(const std::string& sql) { _check(sqlite3_exec(_file, sql.c_str(), nullptr, nullptr, nullptr)); }

sqlite3_stmt* Database::_prepare(std::string_view sql, Values values) {
  auto known = _statements.find(sql);
  if (known == _statements.end()) {
    sqlite3_stmt* made = nullptr;
    _check(
        sqlite3_prepare_v3(_file, sql.data(), static_cast<int>(sql.size()), SQLITE_PREPARE_PERSISTENT, &made, nullptr));
    known = _statements.emplace(sql, made).first;
  }
  sqlite3_stmt* statement = known->second;
  int place = 0;
  for (const Value& value : values) {
    ++place;
    const auto* text = std::get_if<std::string_view>(&value);
    if (!text)
      _check(sqlite3_bind_int64(statement, place, std::get<int64_t>(value)));
    else if (text->empty())
      _check(sqlite3_bind_null(statement, place));
    else
      _check(sqlite3_bind_text64(statement, place, text->data(), text->size(), SQLITE_TRANSIENT, SQLITE_UTF8));
  }
  return statement;
}

Database::Rows Database::read(std::string_view sql, Values values) { return Rows(*this, _prepare(sql, values)); }

void Database::write(std::string_view sql, Values values) {
  if (!_writing) _run("BEGIN IMMEDIATE");
  _writing = true;
  Rows(*this, _prepare(sql, values)).next();
}

bool Database::commit() {
  if (_writing && !_failed) _run("COMMIT");
  if (_writing && _failed) sqlite3_exec(_file, "ROLLBACK", nullptr, nullptr, nullptr);
  _writing = false;
  return !std::exchange(_failed, false);
}

// Rows

Database::Rows::~Rows() { sqlite3_reset(_statement); }

bool Database::Rows::next() {
  const int result = sqlite3_step(_statement);
  _data._check(result);
  return result == SQLITE_ROW;
}

std::string Database::Rows::text(int column) const {
  const auto* start = reinterpret_cast<const char*>(sqlite3_column_text(_statement, column));
  return start ? std::string(start, static_cast<size_t>(sqlite3_column_bytes(_statement, column))) : "";
}

int64_t Database::Rows::number(int column) const { return sqlite3_column_int64(_statement, column); }

}  // namespace qm
