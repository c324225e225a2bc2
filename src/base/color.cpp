/*
 * Turns text into colors and colors into hex digits. Parsing trims and lowercases the text, tries
 * the English names first and leaves the rest to the hex reader of the header, which also decodes
 * the table's values.
 */
#include "base/color.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"

namespace qm {

namespace {
struct Named {
  std::string_view name, hex;
};
constexpr Named NAMES[] = {
    {"white", "ffffff"},  {"black", "000000"}, {"gray", "bebebe"},   {"red", "ff0000"},
    {"green", "00ff00"},  {"blue", "0000ff"},  {"yellow", "ffff00"}, {"orange", "ffa500"},
    {"purple", "a020f0"}, {"pink", "ffc0cb"},  {"cyan", "00ffff"},   {"magenta", "ff00ff"},
    {"brown", "a52a2a"},  {"gold", "ffd700"},  {"silver", "c0c0c0"}, {"transparent", "ffffff00"},
};
}  // namespace

std::optional<Color> Color::parse(std::string_view text) {
  const std::string name = lower(trim(text));
  for (const Named& named : NAMES)
    if (named.name == name) return hex(named.hex);
  return _read_hex(name);
}

std::string Color::to_hex(bool with_alpha) const {
  static constexpr char DIGITS[] = "0123456789abcdef";
  std::string out;
  for (float channel : {r, g, b, a}) {
    // Channels above 1 are cut to ff, so their extra brightness is lost. 0.5 gives 127.5, rounded
    // to 128, written "80".
    const int value = static_cast<int>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255));
    out += DIGITS[value >> 4];
    out += DIGITS[value & 15];
  }
  return with_alpha ? out : out.substr(0, 6);
}

}  // namespace qm
