// The colors and symbols of rules text, shown numbers, battle effects and the battle log: everything falls into one of
// sixteen categories, each with a color and a symbol. A name that no table knows counts as "neutral".
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/color.h"

namespace qm {

enum class EventKind : uint16_t;

class TextColors {
 public:
  struct Category {
    std::string_view name, hex, symbol;
  };
  // clang-format off
  static constexpr Category CATEGORIES[] = {
      {"attack", "ff9f43", "⚔"},  {"damage", "ff7a8a", "✖"},  {"health", "e8d8d8", "♥"},  {"shield", "5fa8ff", "⛨"},
      {"poison", "6bd968", "☠"},  {"burn", "ff6b4a", "♨"},    {"heal", "4ee0b5", "✚"},    {"stun", "7fdbff", "❄"},
      {"energy", "ffd84a", "⚡"},  {"mana", "b49bff", "◆"},    {"draw", "f58cff", "▣"},    {"silence", "a3aabd", "⊘"},
      {"keyword", "f5c759", "✦"}, {"buff", "c8f5d0", "▲"},    {"debuff", "ffc2cb", "▼"},  {"neutral", "ededf5", ""},
  };
  // clang-format on
  static constexpr Color BADGE_FILL{0.09f, 0.1f, 0.14f};   // of badges that show a changed number
  static constexpr std::string_view MUTED_HEX = "9AA0B0";  // of notes and muted log lines

  // Categories
  static std::string_view hex(std::string_view category);
  static Color color(std::string_view category);
  static std::string_view symbol(std::string_view category);
  static std::string_view category_of_effect(std::string_view effect, int amount = 1);
  static std::string_view category_of_keyword(std::string_view) { return "keyword"; }
  static std::string_view category_of_kind(std::string_view modifier_kind);

  // Markup
  static std::string span(std::string_view hex, std::string_view text);  // the text in a color
  static std::string tag(std::string_view category, std::string_view text, bool with_symbol = true);
  static std::string rules_line(std::string_view category, std::string_view text, bool with_symbol = true);

  // Tones: how a shown number differs from the printed one: "up", "down", "damaged", "same"
  static std::string_view stat_tone(int shown, int printed);
  static std::string_view health_tone(int health, int maximum, int printed);
  static std::string_view delta_tone(int change) { return stat_tone(change, 0); }
  static Color tone_color(std::string_view tone);
  static std::string_view tone_marker(std::string_view tone);
  static std::string stat_bbcode(std::string_view text, std::string_view tone);

  // The battle log
  static std::string_view log_category(EventKind kind);
  static std::string log_line(EventKind kind, std::string_view text);

  // How well two colors can be told apart, as the web's accessibility guidelines count it; alpha does not matter
  static double luminance(Color color);
  static double contrast(Color a, Color b);  // 1 to 21
};

}  // namespace qm
