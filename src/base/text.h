// Helpers for texts in UTF-8. "Characters" are code points.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace qm {

// Characters
size_t length(std::string_view text);
std::string cut(std::string_view text, size_t from, size_t count = std::string_view::npos);
char32_t next_point(std::string_view text, size_t& at);  // moves `at` past the character; U+FFFD if broken
std::vector<char32_t> code_points(std::string_view text);
std::string from_code_points(const std::vector<char32_t>& points);
void append_utf8(std::string& out, char32_t point);
char32_t upper_point(char32_t point);
char32_t lower_point(char32_t point);
bool is_letter(char32_t point);            // a character whose upper and lower case differ
bool runs_left(char32_t point);            // of a right-to-left script, such as Arabic or Hebrew
std::string upper(std::string_view text);  // Latin and Cyrillic
std::string lower(std::string_view text);
std::string plain(std::string_view text);  // "Árbol" -> "arbol": what searches and sorted lists compare

// Shapes of names
std::string slug(std::string_view text);            // "Fire-Bolt's Edge" -> "fire_bolt_s_edge"
bool is_slug(std::string_view text);                // 1 to 32 characters of a to z, 0 to 9 and "_"
std::string title_case(std::string_view id);        // "dark_forest" -> "Dark Forest"
std::string file_name(std::string_view text);       // each of : / \ ? * " | % < > becomes "_"
std::string percent_encode(std::string_view text);  // all but letters, digits and - _ . ~

// Cutting and joining
std::string_view trim(std::string_view text);
std::vector<std::string> split(std::string_view text, std::string_view separator, bool keep_empty = true);
std::string join(const std::vector<std::string>& parts, std::string_view separator);
std::string replace_all(std::string text, std::string_view from, std::string_view to);
inline bool starts_with(std::string_view text, std::string_view start) { return text.substr(0, start.size()) == start; }
inline bool ends_with(std::string_view text, std::string_view end) {
  return text.size() >= end.size() && text.substr(text.size() - end.size()) == end;
}

// Natural order: ignores case, compares runs of digits by value ("deck 2" before "deck 10").
bool natural_less(std::string_view a, std::string_view b);

// Numbers as they are shown: a whole real without a fraction ("3"), any other in its shortest exact form ("0.25").
std::string number_text(double value);

// An argument of a translated text: a whole number, a real or a text.
class Arg {
 public:
  Arg(int value) : _value(int64_t{value}) {}
  Arg(unsigned value) : _value(int64_t{value}) {}
  Arg(long value) : _value(int64_t{value}) {}
  Arg(long long value) : _value(int64_t{value}) {}
  Arg(unsigned long value) : _value(static_cast<int64_t>(value)) {}
  Arg(unsigned long long value) : _value(static_cast<int64_t>(value)) {}
  Arg(double value) : _value(value) {}
  Arg(std::string value) : _value(std::move(value)) {}
  Arg(std::string_view value) : _value(std::string(value)) {}
  Arg(const char* value) : _value(std::string(value)) {}
  const std::variant<int64_t, double, std::string>& value() const { return _value; }

 private:
  std::variant<int64_t, double, std::string> _value;
};

// Fills %s, %d, %f (flags, width, precision: %+d, %02d, %.1f) and %% in order. Extra arguments are ignored; a
// placeholder whose argument is missing or of the wrong kind stays as it is. %s takes any argument, %d cuts a real. A
// right-to-left text gets an invisible isolate character on each side, so that it does not reorder the sentence around
// it; `without_isolates` removes them where the result is to become a name itself.
std::string fill(std::string_view text, const std::vector<Arg>& args);
std::string without_isolates(std::string text);

// One placeholder of such a text; `find_placeholder` gives the next one from `from` on, or one with kind 0.
struct Placeholder {
  size_t start = 0, end = 0;  // bytes, from the % to after the letter
  char kind = 0;              // s, d, f or %
  bool plus = false, minus = false, zero = false;
  int width = 0, precision = -1;
};
Placeholder find_placeholder(std::string_view text, size_t from);

// Makes a value safe between the markup tags of rich text: "[" becomes "[lb]", so that no name can open a tag.
std::string escape_markup(std::string_view text);

}  // namespace qm
