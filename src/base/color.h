// A color with real channels from 0 to 1; above 1 it brightens what it tints.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace qm {

struct Color {
  float r = 0, g = 0, b = 0, a = 1;

  constexpr Color() = default;
  constexpr Color(float red, float green, float blue, float alpha = 1) : r(red), g(green), b(blue), a(alpha) {}
  // "1b2346", "#1b2346ff", "fff", "f00a" (red, green, blue, alpha). Any other text gives opaque black. Checked at
  // compile time.
  static constexpr Color hex(std::string_view text) { return _read_hex(text).value_or(Color()); }
  static std::optional<Color> parse(std::string_view text);  // 3, 4, 6 or 8 hex digits or a color's English name

  std::string to_hex(bool with_alpha = false) const;
  // Moves each channel by this share of its distance to 1: 0.5 lightened by 0.2 gives 0.6. Alpha
  // stays.
  constexpr Color lightened(float share) const {
    return {r + (1 - r) * share, g + (1 - g) * share, b + (1 - b) * share, a};
  }
  constexpr Color darkened(float share) const { return {r * (1 - share), g * (1 - share), b * (1 - share), a}; }
  // Share 0 gives this color, 1 the other one; alpha is mixed too. The share is not clamped, so
  // values outside 0 to 1 overshoot.
  constexpr Color mixed(const Color& other, float share) const {
    return {r + (other.r - r) * share, g + (other.g - g) * share, b + (other.b - b) * share, a + (other.a - a) * share};
  }
  constexpr Color with_alpha(float alpha) const { return {r, g, b, alpha}; }
  constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
  // Compares the floats exactly, so a color that went through to_hex() may differ from its source.
  constexpr bool operator==(const Color&) const = default;

 private:
  static constexpr int _digit(char c) {
    return c >= '0' && c <= '9'   ? c - '0'
           : c >= 'a' && c <= 'f' ? c - 'a' + 10
           : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                  : -1;
  }
  // Gives no value for a wrong length or a character that is not a hex digit, which lets hex()
  // fall back to black and parse() report failure.
  static constexpr std::optional<Color> _read_hex(std::string_view text) {
    if (!text.empty() && text[0] == '#') text.remove_prefix(1);
    const size_t size = text.size(), digits = size <= 4 ? 1 : 2;
    if (size != 3 && size != 4 && size != 6 && size != 8) return std::nullopt;
    // Alpha starts at 1 and stays so when the text has three or six digits.
    float channel[4] = {0, 0, 0, 1};
    for (size_t i = 0; i < size; i += digits) {
      // With one digit per channel, both indexes meet on the same character, which doubles it: "f"
      // gives 15 * 16 + 15 = 255, as "ff" does.
      const int high = _digit(text[i]), low = _digit(text[i + digits - 1]);
      if (high < 0 || low < 0) return std::nullopt;
      channel[i / digits] = static_cast<float>(high * 16 + low) / 255.0f;
    }
    return Color(channel[0], channel[1], channel[2], channel[3]);
  }
};

}  // namespace qm
