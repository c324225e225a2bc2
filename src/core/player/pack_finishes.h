// The wrappers of card packs: a name, colors and maybe a picture. Every card back is a finish too; the finishes file
// adds others and says which finishes each kind of pack offers.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/color.h"

namespace qm {

struct PackFinish {
  std::string id, name;
  std::string texture;  // path of the wrapper's picture among the game's data; empty: none
  Color accent{0.66f, 0.36f, 1};
  Color foil{0.075f, 0.04f, 0.19f};
  std::string source;  // "card_back:ID", "config:ID", "config" or "fallback"
};

class PackFinishes {
 public:
  static constexpr std::string_view CONFIG_DEFAULT_PATH = "data/pack_finishes.json";
  static constexpr std::string_view ART_DIR = "assets/ui/art";
  static constexpr std::string_view ART_PREFIX = "pack_finish_";

  // All finishes, and those that a kind of pack offers
  static const std::vector<PackFinish>& all();
  static std::vector<std::string> ids();
  static std::vector<PackFinish> for_kind(std::string_view kind);
  static std::string kind_default(std::string_view kind);
  static std::string default_for(std::string_view kind,
                                 std::string_view card_back = "");  // for a player with this back

  // One of them; an unknown id falls back to the kind's default
  static PackFinish entry(std::string_view id, std::string_view kind = "standard");
  static std::string sanitize(std::string_view id, std::string_view kind = "standard");
  static std::string display_name(std::string_view id, std::string_view kind = "standard") {
    return entry(id, kind).name;
  }
  static std::string art_path(std::string_view id);  // of its baked picture, which may not exist

  // Files are read on first use
  static std::string config_path;  // another finishes file; empty: the game's own
  static void reset();
};

}  // namespace qm
