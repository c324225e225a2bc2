/*
 * Works on UTF-8 text as bytes and, where characters matter, as code points. `next_point` decodes
 * one character and `append_utf8` encodes one; the case, length, cutting and comparing functions
 * are built on them, so broken input is treated the same way in each. Functions that look only for
 * ASCII characters go byte by byte, since no byte of a longer UTF-8 sequence is below 0x80. `fill`
 * walks a text from placeholder to placeholder, taking one argument for each %s, %d or %f.
 */
#include "base/text.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace qm {

namespace {

constexpr char32_t BROKEN = 0xFFFD;

bool is_digit(char c) { return c >= '0' && c <= '9'; }
bool is_small(char c) { return c >= 'a' && c <= 'z'; }
bool is_continuation(char c) { return (static_cast<unsigned char>(c) & 0xC0) == 0x80; }

}  // namespace

// Characters

char32_t next_point(std::string_view text, size_t& at) {
  // `at` must be below the size of the text, as the first byte is read without a check.
  const auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
  const unsigned char first = byte(at++);
  if (first < 0x80) return first;
  // C0 and C1 could only begin overlong forms, and F5 and above would pass 0x10FFFF, so they count
  // as broken, like a stray continuation byte.
  const int more = first >= 0xC2 && first < 0xE0   ? 1
                   : (first & 0xF0) == 0xE0        ? 2
                   : first >= 0xF0 && first < 0xF5 ? 3
                                                   : 0;
  if (!more) return BROKEN;
  // Keeps the payload bits of the first byte. For C3 A9, `more` is 1 and the mask 0x1F, which
  // leaves 3; then 3 << 6 | 0x29 gives 0xE9.
  char32_t point = first & (0x3F >> more);
  size_t end = at;
  for (int i = 0; i < more; ++i, ++end) {
    // `at` has moved past the first byte only, so an intact character after a broken sequence is
    // still read. A lone E2 82 yields two broken characters.
    if (end >= text.size() || !is_continuation(text[end])) return BROKEN;
    point = point << 6 | (byte(end) & 0x3F);
  }
  // Indexed by the number of continuation bytes: a smaller value was written longer than needed,
  // as in E0 80 80.
  constexpr char32_t LOWEST[] = {0, 0x80, 0x800, 0x10000};
  if (point < LOWEST[more] || point > 0x10FFFF || (point >= 0xD800 && point < 0xE000)) return BROKEN;
  at = end;
  return point;
}

size_t length(std::string_view text) {
  size_t count = 0;
  for (size_t at = 0; at < text.size(); ++count) {
    if (static_cast<unsigned char>(text[at]) < 0x80)
      ++at;
    else
      next_point(text, at);
  }
  return count;
}

std::string cut(std::string_view text, size_t from, size_t count) {
  size_t start = 0;
  while (from > 0 && start < text.size()) next_point(text, start), --from;
  size_t end = start;
  // With npos the end is known at once, and the loop below has nothing to do.
  if (count == std::string_view::npos) end = text.size();
  while (count > 0 && end < text.size()) next_point(text, end), --count;
  return std::string(text.substr(start, end - start));
}

std::vector<char32_t> code_points(std::string_view text) {
  std::vector<char32_t> points;
  // There are at most as many characters as bytes, so the vector never grows again.
  points.reserve(text.size());
  for (size_t at = 0; at < text.size();) points.push_back(next_point(text, at));
  return points;
}

void append_utf8(std::string& out, char32_t point) {
  const auto byte = [&](char32_t value) { out += static_cast<char>(value); };
  // Each tail byte carries six bits. U+20AC becomes E2, then 0x80 | 2 = 82, then 0x80 | 0x2C = AC.
  const auto tail = [&](int shift) { byte(0x80 | (point >> shift & 0x3F)); };
  if (point > 0x10FFFF || (point >= 0xD800 && point < 0xE000)) point = BROKEN;
  if (point < 0x80) return byte(point);
  if (point < 0x800) return byte(0xC0 | point >> 6), tail(0);
  if (point < 0x10000) return byte(0xE0 | point >> 12), tail(6), tail(0);
  byte(0xF0 | point >> 18), tail(12), tail(6), tail(0);
}

std::string from_code_points(const std::vector<char32_t>& points) {
  std::string text;
  text.reserve(points.size());
  for (char32_t point : points) append_utf8(text, point);
  return text;
}

namespace {

// Latin letters with accents come in pairs, upper case first. Its code point is even, but odd in some ranges.
bool is_paired(char32_t p) {
  // The four exceptions lie inside the range but have no partner next to them.
  return (p >= 0x100 && p <= 0x17E && p != 0x130 && p != 0x131 && p != 0x138 && p != 0x149) || p == 0x1A0 ||
         p == 0x1A1 || p == 0x1AF || p == 0x1B0 || (p >= 0x1EA0 && p <= 0x1EFF);
}
bool is_upper_of_pair(char32_t p) {
  // Skipping 0x138 and 0x149 shifts the parity: 0x100 is upper case to 0x101, but 0x139 is upper
  // case to 0x13A.
  const bool upper_is_odd = (p >= 0x139 && p <= 0x148) || (p >= 0x179 && p <= 0x17E) || p == 0x1AF || p == 0x1B0;
  return (p & 1) == (upper_is_odd ? 1u : 0u);
}

}  // namespace

char32_t upper_point(char32_t p) {
  if (p < 0x80) return p >= 'a' && p <= 'z' ? p - 32 : p;
  // 0xF7 is the division sign, which sits among the letters; `lower_point` leaves out the
  // multiplication sign 0xD7 likewise.
  if (p >= 0xE0 && p <= 0xFE && p != 0xF7) return p - 32;
  // The upper case of this letter lies outside its block, so no fixed distance fits.
  if (p == 0xFF) return 0x178;
  if (p >= 0x430 && p <= 0x44F) return p - 32;  // Cyrillic
  if (p >= 0x450 && p <= 0x45F) return p - 80;
  return is_paired(p) && !is_upper_of_pair(p) ? p - 1 : p;
}

char32_t lower_point(char32_t p) {
  if (p < 0x80) return p >= 'A' && p <= 'Z' ? p + 32 : p;
  if (p >= 0xC0 && p <= 0xDE && p != 0xD7) return p + 32;
  if (p == 0x178) return 0xFF;
  if (p >= 0x410 && p <= 0x42F) return p + 32;
  if (p >= 0x400 && p <= 0x40F) return p + 80;
  return is_paired(p) && is_upper_of_pair(p) ? p + 1 : p;
}

// Relies on the mappings above, so a letter without a case pair there, such as ß or any Hebrew
// letter, gives false.
bool is_letter(char32_t point) { return upper_point(point) != lower_point(point); }

bool runs_left(char32_t p) {
  return (p >= 0x590 && p < 0x900) || (p >= 0xFB1D && p < 0xFE00) || (p >= 0xFE70 && p < 0xFEFF) ||
         (p >= 0x10800 && p < 0x11000) || (p >= 0x1E800 && p < 0x1F000);
}

namespace {

std::string map_points(std::string_view text, char32_t (*change)(char32_t)) {
  std::string out;
  out.reserve(text.size());
  for (size_t at = 0; at < text.size();) {
    // ASCII skips decoding and encoding; this needs `change` to map ASCII to ASCII, as both case
    // functions do.
    if (static_cast<unsigned char>(text[at]) < 0x80)
      out += static_cast<char>(change(text[at++]));
    else
      append_utf8(out, change(next_point(text, at)));
  }
  return out;
}

}  // namespace

std::string upper(std::string_view text) { return map_points(text, upper_point); }
std::string lower(std::string_view text) { return map_points(text, lower_point); }

std::string plain(std::string_view text) {
  constexpr char32_t FIRST = U'à';
  constexpr std::u32string_view PLAIN = U"aaaaaaæceeeeiiiiðnooooo÷øuuuuyþy";  // for it and the letters that follow
  std::string out;
  for (size_t at = 0; at < text.size();) {
    // Lower case comes first, so one table serves both cases: É is 0xC9, becomes 0xE9 and finds
    // "e" at index 9.
    const char32_t point = lower_point(next_point(text, at));
    if (point >= 0x300 && point < 0x370) continue;  // an accent that follows its letter, as Macs write some texts
    append_utf8(out, point >= FIRST && point < FIRST + PLAIN.size() ? PLAIN[point - FIRST] : point);
  }
  return out;
}

// Shapes of names

std::string slug(std::string_view text) {
  std::string out;
  bool gap = false;
  for (char c : text) {
    if (c >= 'A' && c <= 'Z') c = static_cast<char>(c + 32);
    if (!is_small(c) && !is_digit(c)) {
      gap = true;
      continue;
    }
    // A gap is written only when another kept character follows, so there is no "_" at either end
    // and none is doubled: " a--b " gives "a_b". Bytes of accented letters count as gaps too.
    if (gap && !out.empty()) out += '_';
    gap = false;
    out += c;
  }
  return out;
}

bool is_slug(std::string_view text) {
  return !text.empty() && text.size() <= 32 &&
         std::all_of(text.begin(), text.end(), [](char c) { return is_small(c) || is_digit(c) || c == '_'; });
}

std::string title_case(std::string_view id) {
  std::string out;
  bool word_start = true;
  for (size_t at = 0; at < id.size();) {
    const char32_t point = next_point(id, at);
    const bool gap = point == '_' || point == ' ';
    // Only the first letter of a word changes; the others keep their case.
    append_utf8(out, gap ? ' ' : word_start ? upper_point(point) : point);
    word_start = gap;
  }
  return out;
}

std::string file_name(std::string_view text) {
  std::string out(text);
  for (char& c : out)
    if (std::string_view(":/\\?*\"|%<>").find(c) != std::string_view::npos) c = '_';
  return out;
}

std::string percent_encode(std::string_view text) {
  static constexpr char DIGITS[] = "0123456789ABCDEF";
  std::string out;
  for (char c : text) {
    if (is_small(c) || is_digit(c) || (c >= 'A' && c <= 'Z') || c == '-' || c == '_' || c == '.' || c == '~') {
      out += c;
    } else {
      out += '%';
      // Without the cast a negative char would give a negative index. The two bytes of é become
      // %C3%A9.
      out += DIGITS[static_cast<unsigned char>(c) >> 4];
      out += DIGITS[c & 15];
    }
  }
  return out;
}

// Cutting and joining

std::string_view trim(std::string_view text) {
  const auto blank = [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); };
  while (!text.empty() && blank(text.front())) text.remove_prefix(1);
  while (!text.empty() && blank(text.back())) text.remove_suffix(1);
  return text;
}

std::vector<std::string> split(std::string_view text, std::string_view separator, bool keep_empty) {
  std::vector<std::string> parts;
  for (size_t start = 0;;) {
    // An empty separator would be found at `start` again and again without moving on, so the whole
    // text becomes one part.
    const size_t end = separator.empty() ? std::string_view::npos : text.find(separator, start);
    const std::string_view part = text.substr(start, end == std::string_view::npos ? end : end - start);
    if (keep_empty || !part.empty()) parts.emplace_back(part);
    // Tested after the part is stored, so "a," gives "a" and an empty part, and an empty text
    // gives one empty part if those are kept.
    if (end == std::string_view::npos) return parts;
    start = end + separator.size();
  }
}

std::string join(const std::vector<std::string>& parts, std::string_view separator) {
  std::string out;
  for (size_t i = 0; i < parts.size(); ++i) {
    if (i) out += separator;
    out += parts[i];
  }
  return out;
}

std::string replace_all(std::string text, std::string_view from, std::string_view to) {
  if (from.empty()) return text;
  // Goes on behind the inserted text, so `to` may contain `from` without an endless loop, as
  // `escape_markup` needs.
  for (size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size()))
    text.replace(at, from.size(), to);
  return text;
}

bool natural_less(std::string_view a, std::string_view b) {
  size_t i = 0, j = 0;
  // Returns a run of digits without its leading zeros. Then the longer run is the larger number,
  // and runs of equal length compare as text, so no number is too long to compare.
  const auto digits = [](std::string_view text, size_t& at) {
    while (at < text.size() && text[at] == '0') ++at;
    const size_t start = at;
    while (at < text.size() && is_digit(text[at])) ++at;
    return text.substr(start, at - start);
  };
  while (i < a.size() && j < b.size()) {
    if (is_digit(a[i]) && is_digit(b[j])) {
      const std::string_view left = digits(a, i), right = digits(b, j);
      if (left.size() != right.size()) return left.size() < right.size();
      if (left != right) return left < right;
      // Equal values go on with what follows, so "deck 07" and "deck 7" are equivalent and neither
      // is less.
      continue;
    }
    const char32_t left = lower_point(next_point(a, i)), right = lower_point(next_point(b, j));
    if (left != right) return left < right;
  }
  // One text is used up: the shorter comes first, and two that match throughout give false both
  // ways, as sorting requires.
  return i == a.size() && j < b.size();
}

// Filling

std::string number_text(double value) {
  char text[32];
  // Below this bound a double holds every whole number exactly and the cast cannot overflow. NaN
  // and infinity fail the test and go on to the loop.
  if (std::abs(value) < 9e15 && value == std::trunc(value)) {
    std::snprintf(text, sizeof text, "%lld", static_cast<long long>(value));
    return text;
  }
  // Takes the fewest digits, from 6 up, that read back as the same value; 17 are enough for any
  // finite double. 0.1 stops at once, while 0.1 + 0.2 needs all 17.
  for (int digits = 6; digits <= 17; ++digits) {
    std::snprintf(text, sizeof text, "%.*g", digits, value);
    if (std::strtod(text, nullptr) == value) break;
  }
  return text;
}

Placeholder find_placeholder(std::string_view text, size_t from) {
  // A % that begins no placeholder stays plain text, and the search goes on right after it: in
  // "5%5%d" the first % is passed over and "%d" is found.
  for (size_t start = text.find('%', from); start != std::string_view::npos; start = text.find('%', start + 1)) {
    Placeholder found;
    size_t at = start + 1;
    // Digits go to the width until a "." turns this pointer to the precision.
    int* number = &found.width;
    for (; at < text.size(); ++at) {
      const char c = text[at];
      if (c == '+') {
        found.plus = true;
      } else if (c == '-') {
        found.minus = true;
      } else if (c == '.') {
        number = &found.precision;
        *number = 0;
      } else if (is_digit(c)) {
        // Only a leading zero is the flag: "%02d" sets it and gets width 2, while in "%10d" the
        // width is already 1. The limit of 99 keeps long digit runs from overflowing.
        if (c == '0' && number == &found.width && found.width == 0) found.zero = true;
        *number = std::min(*number * 10 + (c - '0'), 99);
      } else {
        break;
      }
    }
    // The text ended among flags or digits, so no further % can follow.
    if (at >= text.size()) break;
    const char kind = text[at];
    if (kind == 's' || kind == 'd' || kind == 'f' || (kind == '%' && at == start + 1)) {
      found.start = start;
      found.end = at + 1;
      found.kind = kind;
      return found;
    }
  }
  // Kind 0 with both ends at the end of the text makes `fill` copy the rest and finish.
  return {text.size(), text.size()};
}

namespace {

// Appends a value, padded to the width of its placeholder.
void append_padded(std::string& out, const Placeholder& place, std::string_view sign, std::string_view value) {
  // Counts characters, not bytes, so accented text lines up; the sign is ASCII, where both are the
  // same.
  const size_t used = sign.size() + length(value), width = static_cast<size_t>(place.width);
  const size_t missing = width > used ? width - used : 0;
  // "-" overrides "0", as zeros behind a number would change its value. Zeros go between sign and
  // digits: -5 in "%04d" gives "-005".
  const bool zeros = place.zero && !place.minus && place.kind != 's';
  if (!place.minus && !zeros) out.append(missing, ' ');
  out += sign;
  if (zeros) out.append(missing, '0');
  out += value;
  if (place.minus) out.append(missing, ' ');
}

std::string text_of(const Arg& arg) {
  if (const auto* text = std::get_if<std::string>(&arg.value())) return *text;
  if (const auto* whole = std::get_if<int64_t>(&arg.value())) return std::to_string(*whole);
  return number_text(std::get<double>(arg.value()));
}

constexpr std::string_view ISOLATE = "\u2068", ISOLATE_END = "\u2069";

bool append_value(std::string& out, const Placeholder& place, const Arg& arg) {
  if (place.kind == 's') {
    const std::string text = text_of(arg);
    bool isolate = false;
    for (size_t at = 0; at < text.size() && !isolate;) isolate = runs_left(next_point(text, at));
    // The isolates go outside the padding, so they take nothing from the width.
    if (isolate) out += ISOLATE;
    append_padded(out, place, "", text);
    if (isolate) out += ISOLATE_END;
    return true;
  }
  if (std::holds_alternative<std::string>(arg.value())) return false;
  const auto* whole = std::get_if<int64_t>(&arg.value());
  std::string digits;
  // A whole number skips the detour through double, which would round large values.
  if (whole && place.kind == 'd') {
    digits = std::to_string(*whole);
  } else {
    const double value = whole ? static_cast<double>(*whole) : std::get<double>(arg.value());
    if (!std::isfinite(value)) return false;
    // The largest double has 309 digits before the point; with a sign, the point and at most 20
    // decimals it fits.
    char text[400];
    if (place.kind == 'd')
      std::snprintf(text, sizeof text, "%.0f", std::trunc(value));
    else
      std::snprintf(text, sizeof text, "%.*f", place.precision < 0 ? 6 : std::min(place.precision, 20), value);
    digits = text;
  }
  // The sign is split off so that `append_padded` can put zeros after it; `negative` then serves
  // as the count of characters to skip.
  const bool negative = digits[0] == '-';
  append_padded(out, place, negative ? "-" : place.plus ? "+" : "", std::string_view(digits).substr(negative));
  return true;
}

}  // namespace

std::string fill(std::string_view text, const std::vector<Arg>& args) {
  std::string out;
  out.reserve(text.size() + args.size() * 8);
  size_t next = 0;
  for (size_t at = 0; at < text.size();) {
    // `place.end` always lies beyond `at` or at the end of the text, so the loop ends.
    const Placeholder place = find_placeholder(text, at);
    out += text.substr(at, place.start - at);
    at = place.end;
    // A placeholder that its argument does not fit still uses that argument up: "%d of %s" with
    // "x" and 3 gives "%d of 3". "%%" uses none.
    if (place.kind == '%')
      out += '%';
    else if (place.kind && (next >= args.size() || !append_value(out, place, args[next++])))
      out += text.substr(place.start, place.end - place.start);
  }
  return out;
}

std::string without_isolates(std::string text) {
  // Removes each of these characters, also those that an argument brought along itself.
  return replace_all(replace_all(std::move(text), ISOLATE, ""), ISOLATE_END, "");
}

std::string escape_markup(std::string_view text) { return replace_all(std::string(text), "[", "[lb]"); }

}  // namespace qm
