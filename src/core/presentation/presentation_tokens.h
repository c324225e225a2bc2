// Tokens are the named tuning values of the game's look and timing. Each has a type, a default and a range; the tokens
// document may override it for a breakpoint or a board. The breakpoint and board kept here, which the battle screen
// sets, also choose what the layout and events documents answer.
#pragma once

#include <array>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/color.h"
#include "core/presentation/presentation_file.h"

namespace qm {

enum class TokenType { number, list, color, curve, font, choice };

struct Token {
  std::string_view key;
  TokenType type;
  std::string_view group;
  double number = 0;  // the default, in the field of its type
  std::array<double, 3> list = {};
  Color color = {};
  std::string_view text = {};
  double min = 0, max = 0;                         // of a number and of every item of a list
  std::span<const std::string_view> options = {};  // of a choice
};

class PresentationTokens {
 public:
  static constexpr std::string_view FORMAT = "quillmark.presentation.tokens";
  static constexpr int VERSION = 1;
  static constexpr std::string_view PATH = "data/presentation/tokens.json";
  static constexpr std::string_view BASE = PresentationFile::BASE;
  // Easing families; the caller of `curve` chooses the direction.
  static constexpr std::array<std::string_view, 9> CURVES = {"linear", "sine", "quad",   "cubic",  "quart",
                                                             "expo",   "back", "bounce", "elastic"};
  static const std::span<const Token> CATALOG;
  static const Token* token(std::string_view key);  // null when the catalogue lacks it

  // Lookups, for the current breakpoint and board. They cost one probe of a table: ask as often as you like.
  static double num(std::string_view key);
  static const std::string& text(std::string_view key);
  static const std::vector<double>& list(std::string_view key);
  static Color color(std::string_view key);
  static std::string curve(std::string_view key, std::string_view direction = "");  // "back", or with "out": "back_out"
  static const Json& value(std::string_view key);
  static PresentationFile::Resolution resolve(const Json& document, std::string_view key, std::string_view breakpoint,
                                              std::string_view board = "");

  // What the window and the match show now
  static const std::string& breakpoint_name();
  static void set_breakpoint(std::string_view name);  // an unknown name is "desktop"
  static const std::string& board_name();
  static void set_board(std::string_view id);  // empty: no board
  static std::string edit_board;               // the board that a tool edits
  static std::string edit_target();            // the source that an edit would write to

  // The document
  static void load_file(const std::string& path = "");
  static void use(const Json& document);
  static void reset();
  static const std::vector<std::string>& problems();
  static std::vector<std::string> validate(const Json& document);
  static std::string value_error(const std::string& key, const Json& value);
};

}  // namespace qm
