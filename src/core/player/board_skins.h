// A board skin dresses the player's half of the battle board: one of the patterns below, or a picture of the player's
// own. The rival sees the patterns, never the pictures.
#pragma once

#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/color.h"
#include "base/json.h"

namespace qm {

struct BoardSkin {
  std::string_view id, pattern;
  Color a, b;  // of the pattern and of its ground
  float opacity = 0;
  int cell = 48;  // pixels of one cell of the pattern
};

class BoardSkins {
 public:
  static constexpr std::string_view NONE = "none";
  static constexpr std::string_view IMAGE_PREFIX = "image:";  // and the picture's name, a slug
  static constexpr int64_t MAX_IMAGE_BYTES = 6291456;
  static constexpr std::array<std::string_view, 4> IMAGE_EXTENSIONS = {"png", "jpg", "jpeg", "webp"};
  // The backdrop's shader knows a pattern by its index in this list.
  static constexpr std::array<std::string_view, 8> PATTERNS = {"none", "grid",    "dots",  "stripes",
                                                               "hex",  "checker", "waves", "halftone"};
  static constexpr std::array<BoardSkin, 8> SKINS = {{
      {"none", "none", {1, 1, 1, 0}, {0, 0, 0, 0}, 0, 48},
      {"steel_grid", "grid", {0.55f, 0.7f, 0.85f, 0.5f}, {0.05f, 0.08f, 0.12f, 0.5f}, 0.9f, 56},
      {"ember_stripes", "stripes", {0.95f, 0.4f, 0.2f, 0.35f}, {0.16f, 0.05f, 0.04f, 0.5f}, 0.9f, 40},
      {"frost_hex", "hex", {0.6f, 0.85f, 1, 0.55f}, {0.04f, 0.1f, 0.16f, 0.5f}, 0.9f, 44},
      {"violet_halftone", "halftone", {0.68f, 0.52f, 1, 0.38f}, {0.07f, 0.05f, 0.16f, 0.5f}, 0.9f, 34},
      {"moss_dots", "dots", {0.45f, 0.85f, 0.5f, 0.55f}, {0.04f, 0.12f, 0.06f, 0.5f}, 0.9f, 30},
      {"royal_checker", "checker", {0.6f, 0.4f, 0.95f, 0.22f}, {0.08f, 0.05f, 0.15f, 0.5f}, 0.9f, 52},
      {"tide_waves", "waves", {0.3f, 0.7f, 0.95f, 0.5f}, {0.03f, 0.09f, 0.16f, 0.5f}, 0.9f, 36},
  }};
  static constexpr BoardSkin PICTURE = {"", "image", {1, 1, 1}, {0, 0, 0, 0}, 0.85f, 48};

  // Skins
  static std::vector<std::string> ids();  // the patterns in the order above, then the pictures
  static std::vector<std::string> image_ids();
  static bool is_image(std::string_view id);
  static bool is_valid(const Json& id);
  static std::string sanitize(const Json& id);
  static const BoardSkin& spec(std::string_view id);
  static std::string display_name(std::string_view id);
  static int pattern_index(std::string_view id);

  // What a rival may see
  static std::string shared(const Json& id);
  static std::array<std::string, 2> shared_pair(const Json& list);

  // Pictures. A refused import names its reason: "format", "missing", "size", "unreadable" or "write".
  struct Import {
    std::string problem, id;
  };
  static Import import_image(const std::string& path);
  static void delete_image(std::string_view id);
  static std::string image_file(std::string_view id);  // empty when there is none
  static std::string images_dir();
  static bool (*decodes)(std::string_view bytes, std::string_view extension);  // set by CardSkins

  // The player's choice
  static std::string saved(const std::string& settings_file = "");
  static void save(const Json& id, const std::string& settings_file = "", bool notify = true);
  static inline void (*on_saved)() = nullptr;  // the cloud sync's hook

  // What the two halves of the board wear in this match: side 0 is the local player's
  static void wear(int side, std::string_view id);  // empty: the usual
  static std::string worn(int side);
  static void reset_worn();
};

}  // namespace qm
