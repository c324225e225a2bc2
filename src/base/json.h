// Free-form data: documents, wire messages, settings. Members keep their order; 3 and 3.0 are different values.
// Headers that only pass Json along include json_fwd.h.
#pragma once

#include <nlohmann/json.hpp>
#include <string>
#include <string_view>

#include "base/json_fwd.h"

extern template class nlohmann::basic_json<nlohmann::ordered_map>;  // compiled once, in json.cpp

namespace qm {

struct JsonError {
  int line = 0;
  std::string message;
  bool empty() const { return message.empty(); }
};

// Reading. A text that does not parse gives null and fills `error`; a repeated key replaces the value, keeps its place.
Json parse_json(std::string_view text, JsonError* error = nullptr);
Json load_json(const std::string& path, JsonError* error = nullptr);  // a missing file is an error too

// Writing: keys in ascending order, non-ASCII text as plain UTF-8.
std::string write_json(const Json& value);         // compact
std::string write_json_pretty(const Json& value);  // one tab a level
std::string canonical_json(const Json& value);     // compact, and 3.0 is written as 3: equal contents, equal text
bool save_json(const std::string& path, const Json& value, bool pretty = false);  // whole file or nothing

// Deep equality that tells a whole number from a real (Json's own == does not), whatever the order of members.
bool same_json(const Json& a, const Json& b);
// Turns whole reals below 9e15 into whole numbers at every depth.
Json restore_ints(Json value);

// Fields of a record. One that is missing or of another type gives the default.
// The value is found only when `record` is an object.
const Json* find(const Json& record, std::string_view key);  // null when missing
std::string get_text(const Json& record, std::string_view key, std::string_view fallback = "");
int64_t get_int(const Json& record, std::string_view key, int64_t fallback = 0);  // reals are cut toward zero
double get_real(const Json& record, std::string_view key, double fallback = 0);
bool get_bool(const Json& record, std::string_view key, bool fallback = false);
const Json& get_list(const Json& record, std::string_view key);    // an empty list when missing
const Json& get_record(const Json& record, std::string_view key);  // an empty record when missing
// From a temporary record, such as one that was just loaded, these give copies.
const Json* find(Json&& record, std::string_view key) = delete;
Json get_list(Json&& record, std::string_view key);
Json get_record(Json&& record, std::string_view key);
bool is_whole(const Json& value);  // a number without a fraction, 3 or 3.0

}  // namespace qm
