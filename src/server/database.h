// One SQLite file of this program alone. All that is written between two calls of `commit` lasts together, or not at
// all; a fault anywhere in between undoes it.
//
//   for (Database::Rows rows = data.read("SELECT name FROM card WHERE cost > ?", {3}); rows.next();) use(rows.text(0));
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace qm {

class Database {
 public:
  Database() = default;
  ~Database();
  Database(const Database&) = delete;

  // A file's schema number counts the steps that it has. Missing ones are applied after a copy was put beside the file.
  // Returns the problem, or nothing.
  using Schema = std::vector<std::string_view>;
  std::string open(const std::string& path, const Schema& schema);

  using Value = std::variant<int64_t, std::string_view>;  // an empty text is NULL
  using Values = std::initializer_list<Value>;

  class Rows {
   public:
    explicit Rows(Database& data, sqlite3_stmt* statement) : _data(data), _statement(statement) {}
    Rows(const Rows&) = delete;
    ~Rows();
    bool next();  // call it before the first row, too
    std::string text(int column) const;
    int64_t number(int column) const;

   private:
    Database& _data;
    sqlite3_stmt* _statement;
  };
  Rows read(std::string_view sql, Values values = {});  // one open read for each SQL text
  void write(std::string_view sql, Values values = {});
  bool commit();  // false: what was written since the last call is undone, and what was read since may be wrong

 private:
  sqlite3_stmt* _prepare(std::string_view sql, Values values);
  void _run(const std::string& sql);
  void _check(int result);
  int64_t _schema_number();
  std::string _raise(const std::string& path, const Schema& schema, int64_t from);

  sqlite3* _file = nullptr;
  std::map<std::string, sqlite3_stmt*, std::less<>> _statements;
  bool _writing = false, _failed = false;
};

}  // namespace qm
