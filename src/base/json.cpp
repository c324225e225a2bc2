#include "base/json.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <unordered_map>

#include "base/files.h"
#include "base/text.h"

template class nlohmann::basic_json<nlohmann::ordered_map>;
// The line above does not instantiate the parser, and g++ would leave it out of this file.
template class nlohmann::detail::parser<nlohmann::ordered_json, nlohmann::detail::iterator_input_adapter<const char*>>;

namespace qm {

namespace {

// Deeper documents are refused: they come from broken or hostile peers, and writing them again would need that much
// stack.
constexpr size_t MAX_DEPTH = 200;

// Builds the document while the parser reads. Members are in a plain list, so a big record gets an index of its keys.
class Builder : public nlohmann::json_sax<Json> {
 public:
  explicit Builder(std::string_view text, JsonError& error) : _text(text), _error(error) {}
  Json result;

  bool null() override { return _put(nullptr) != nullptr; }
  bool boolean(bool value) override { return _put(value) != nullptr; }
  bool number_integer(number_integer_t value) override { return _put(value) != nullptr; }
  bool number_unsigned(number_unsigned_t value) override {
    if (value > static_cast<number_unsigned_t>(std::numeric_limits<int64_t>::max())) return _put(value) != nullptr;
    return _put(static_cast<int64_t>(value)) != nullptr;
  }
  bool number_float(number_float_t value, const string_t&) override { return _put(value) != nullptr; }
  bool string(string_t& value) override { return _put(std::move(value)) != nullptr; }
  bool binary(binary_t&) override { return false; }
  bool start_object(size_t) override { return _open(Json::object()); }
  bool start_array(size_t) override { return _open(Json::array()); }
  bool end_object() override { return _close(); }
  bool end_array() override { return _close(); }

  bool key(string_t& name) override {
    Level& level = _levels.back();
    auto& members = level.value->get_ref<Json::object_t&>();
    if (members.size() == INDEX_FROM && level.index.empty())
      for (size_t i = 0; i < members.size(); ++i) level.index.emplace(members.begin()[i].first, i);
    if (members.size() < INDEX_FROM) {
      const auto found = std::find_if(members.begin(), members.end(), [&](const auto& m) { return m.first == name; });
      level.member = static_cast<size_t>(found - members.begin());
    } else {
      level.member = level.index.emplace(name, members.size()).first->second;
    }
    if (level.member == members.size()) members.emplace_back(std::move(name), Json());
    return true;
  }

  bool parse_error(size_t position, const std::string& token, const nlohmann::detail::exception& fault) override {
    std::string message = fault.what();  // "[json.exception...] parse error at line 2, column 4: syntax error ..."
    const size_t colon = message.find(": ");
    fail(position, colon == std::string::npos ? message : message.substr(colon + 2));
    return false;
  }

  void fail(size_t position, std::string message) {
    const auto end = _text.begin() + static_cast<std::ptrdiff_t>(std::min(position, _text.size()));
    _error.line = 1 + static_cast<int>(std::count(_text.begin(), end, '\n'));
    _error.message = std::move(message);
  }

 private:
  static constexpr size_t INDEX_FROM = 24;
  struct Level {
    Json* value;
    size_t member = 0;                              // of a record: where the next value goes
    std::unordered_map<std::string, size_t> index;  // of a big record
  };

  template <class Value>
  Json* _put(Value&& value) {
    if (_levels.empty()) return &(result = std::forward<Value>(value));
    Level& level = _levels.back();
    if (level.value->is_array()) {
      auto& items = level.value->get_ref<Json::array_t&>();
      return &items.emplace_back(std::forward<Value>(value));
    }
    Json& member = level.value->get_ref<Json::object_t&>().begin()[level.member].second;
    return &(member = std::forward<Value>(value));
  }
  bool _open(Json container) {
    if (_levels.size() == MAX_DEPTH) {
      fail(0, "nested too deeply");
      return false;
    }
    Json* place = _put(std::move(container));
    _levels.push_back({place, 0, {}});
    return true;
  }
  bool _close() {
    _levels.pop_back();
    return true;
  }

  std::string_view _text;
  JsonError& _error;
  std::vector<Level> _levels;
};

}  // namespace

Json parse_json(std::string_view text, JsonError* error) {
  JsonError local;
  JsonError& fault = error ? *error : local;
  fault = {};
  Builder builder(text, fault);
  const bool fine = Json::sax_parse(text.begin(), text.end(), &builder);
  if (!fine && fault.empty()) builder.fail(0, "not a JSON text");
  return fine ? std::move(builder.result) : Json();
}

Json load_json(const std::string& path, JsonError* error) {
  std::string text;
  if (read_file(path, text)) return parse_json(text, error);
  if (error) *error = {0, "cannot be read"};
  return nullptr;
}

// Writing

namespace {

void write_text(std::string& out, std::string_view text) {
  static constexpr char DIGITS[] = "0123456789abcdef";
  out += '"';
  for (size_t at = 0; at < text.size();) {
    const unsigned char c = static_cast<unsigned char>(text[at]);
    if (c >= 0x80) {
      append_utf8(out, next_point(text, at));
      continue;
    }
    ++at;
    if (c == '"' || c == '\\') {
      out += '\\';
      out += static_cast<char>(c);
    } else if (c == '\n') {
      out += "\\n";
    } else if (c == '\t') {
      out += "\\t";
    } else if (c < 0x20) {
      out += "\\u00";
      out += DIGITS[c >> 4];
      out += DIGITS[c & 15];
    } else {
      out += static_cast<char>(c);
    }
  }
  out += '"';
}

struct Writer {
  std::string out;
  bool pretty = false, whole_reals = false;

  void line(int depth) {
    if (!pretty) return;
    out += '\n';
    out.append(static_cast<size_t>(depth), '\t');
  }

  void write(const Json& value, int depth = 0) {
    switch (value.type()) {
      case Json::value_t::object: return write_record(value.get_ref<const Json::object_t&>(), depth);
      case Json::value_t::array: return write_list(value.get_ref<const Json::array_t&>(), depth);
      case Json::value_t::string: return write_text(out, value.get_ref<const std::string&>());
      case Json::value_t::number_float: return write_real(value);
      default: out += value.dump();
    }
  }

  void write_real(const Json& value) {
    const double real = value.get<double>();
    if (whole_reals && is_whole(value) && std::abs(real) < 9e15)
      out += std::to_string(static_cast<int64_t>(real));
    else
      out += value.dump();
  }

  void write_list(const Json::array_t& items, int depth) {
    out += '[';
    for (size_t i = 0; i < items.size(); ++i) {
      if (i) out += ',';
      line(depth + 1);
      write(items[i], depth + 1);
    }
    if (!items.empty()) line(depth);
    out += ']';
  }

  void write_record(const Json::object_t& members, int depth) {
    using Member = Json::object_t::value_type;
    std::vector<const Member*> sorted;
    sorted.reserve(members.size());
    for (const Member& member : members) sorted.push_back(&member);
    std::sort(sorted.begin(), sorted.end(), [](const Member* a, const Member* b) { return a->first < b->first; });
    out += '{';
    for (size_t i = 0; i < sorted.size(); ++i) {
      if (i) out += ',';
      line(depth + 1);
      write_text(out, sorted[i]->first);
      out += pretty ? ": " : ":";
      write(sorted[i]->second, depth + 1);
    }
    if (!sorted.empty()) line(depth);
    out += '}';
  }
};

}  // namespace

std::string write_json(const Json& value) {
  Writer writer;
  writer.write(value);
  return std::move(writer.out);
}

std::string write_json_pretty(const Json& value) {
  Writer writer;
  writer.pretty = true;
  writer.write(value);
  return std::move(writer.out);
}

std::string canonical_json(const Json& value) {
  Writer writer;
  writer.whole_reals = true;
  writer.write(value);
  return std::move(writer.out);
}

bool save_json(const std::string& path, const Json& value, bool pretty) {
  return write_file(path, pretty ? write_json_pretty(value) + "\n" : write_json(value));
}

// Comparing

bool same_json(const Json& a, const Json& b) {
  if (a.is_number() || b.is_number()) {
    return a.is_number() && b.is_number() && a.is_number_float() == b.is_number_float() && a == b;
  }
  if (a.type() != b.type() || a.size() != b.size()) return false;
  if (a.is_array()) return std::equal(a.begin(), a.end(), b.begin(), same_json);
  if (!a.is_object()) return a == b;
  const auto left = a.get_ref<const Json::object_t&>().begin();
  const auto right = b.get_ref<const Json::object_t&>().begin();
  for (size_t i = 0; i < a.size(); ++i) {
    const Json* other = right[i].first == left[i].first ? &right[i].second : find(b, left[i].first);
    if (!other || !same_json(left[i].second, *other)) return false;
  }
  return true;
}

Json restore_ints(Json value) {
  if (value.is_number_float()) {
    const double real = value.get<double>();
    if (is_whole(value) && std::abs(real) < 9e15) return static_cast<int64_t>(real);
  } else if (value.is_structured()) {
    for (Json& child : value) child = restore_ints(std::move(child));
  }
  return value;
}

// Fields

const Json* find(const Json& record, std::string_view key) {
  if (!record.is_object()) return nullptr;
  for (const auto& member : record.get_ref<const Json::object_t&>())
    if (member.first == key) return &member.second;
  return nullptr;
}

std::string get_text(const Json& record, std::string_view key, std::string_view fallback) {
  const Json* value = find(record, key);
  return value && value->is_string() ? value->get_ref<const std::string&>() : std::string(fallback);
}

int64_t get_int(const Json& record, std::string_view key, int64_t fallback) {
  const Json* value = find(record, key);
  if (!value || !value->is_number()) return fallback;
  if (!value->is_number_float()) return value->get<int64_t>();
  const double real = value->get<double>();
  return std::abs(real) < 9.2e18 ? static_cast<int64_t>(real) : fallback;
}

double get_real(const Json& record, std::string_view key, double fallback) {
  const Json* value = find(record, key);
  return value && value->is_number() ? value->get<double>() : fallback;
}

bool get_bool(const Json& record, std::string_view key, bool fallback) {
  const Json* value = find(record, key);
  return value && value->is_boolean() ? value->get<bool>() : fallback;
}

const Json& get_list(const Json& record, std::string_view key) {
  static const Json EMPTY = Json::array();
  const Json* value = find(record, key);
  return value && value->is_array() ? *value : EMPTY;
}

const Json& get_record(const Json& record, std::string_view key) {
  static const Json EMPTY = Json::object();
  const Json* value = find(record, key);
  return value && value->is_object() ? *value : EMPTY;
}

Json get_list(Json&& record, std::string_view key) { return get_list(std::as_const(record), key); }
Json get_record(Json&& record, std::string_view key) { return get_record(std::as_const(record), key); }

bool is_whole(const Json& value) {
  if (!value.is_number_float()) return value.is_number();
  const double real = value.get<double>();
  return real == std::trunc(real) && std::isfinite(real);
}

}  // namespace qm
