// Which set of pictures cards are drawn with, and where the picture of a card is. The art store fetches a picture that
// this build lacks; callers show the card without it until they are called.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "core/catalogue/card_def.h"
#include "scene/node.h"
#include "scene/picture.h"
#include "scene/signal.h"

namespace qm {

class ArtVariant {
 public:
  static constexpr std::array<std::string_view, 4> VARIANTS = {"fan", "legal", "ia", "none"};
  static constexpr std::array<std::string_view, 2> SHIPPED_VARIANTS = {"ia", "none"};
  static constexpr std::string_view DEFAULT_VARIANT = "ia";
  static constexpr std::string_view SECTION = "art", KEY = "variant";  // of the settings file
  static constexpr std::string_view ENV_VAR = "QUILLMARK_ART", PROJECT_SETTING = "quillmark/art/variant";
  static constexpr std::string_view LEGAL_MAP = "data/art_legal.json", IA_MAP = "data/art_ia.json",
                                    PARTS_MAP = "data/art_ia_parts.json", PARTS_FOLDER = "art/ia/parts/";
  static constexpr std::string_view PART_BACKGROUND = "background", PART_CHARACTER = "character", PART_SEPARATOR = "#";

  // The variant in force
  static const std::string& current();
  static std::vector<std::string_view> available();
  static void set_variant(std::string_view name, bool save = true);
  static const std::string& cycle();
  static Signal<> changed;  // whatever shows a picture of a card looks it up again
  static std::string label_key(std::string_view variant) { return "settings.art_" + std::string(variant); }

  // Names of pictures in the art maps and on the art server
  static std::string art_key(CardRef card);
  static std::string picture_key(CardRef card);
  static std::string part_key(CardRef card, std::string_view part);

  // Whole pictures. `art_path` is what can be loaded now, or empty; asking for a missing one fetches it.
  using Ready = std::function<void(const std::string& key)>;
  static std::string path_for(CardRef card);
  static std::string art_path(CardRef card);
  static bool art_pending(CardRef card);
  static bool when_ready(CardRef card, Node& owner, Ready ready);  // false: the picture is not being fetched

  // The same for the two layers, background and character, of pictures that have them
  static std::string part_path_for(CardRef card, std::string_view part);
  static std::string part_path(CardRef card, std::string_view part);
  static bool part_pending(CardRef card, std::string_view part);
  static bool when_part_ready(CardRef card, std::string_view part, Node& owner, Ready ready);
  static std::vector<std::pair<std::string, std::string>> part_files();  // layer key and path

  // Loading ahead
  static void prefetch(const std::vector<CardRef>& cards);
  static void warm_all();

  static TextureRef load_texture(const std::string& path);
  static bool is_packed(const std::string& path);  // this build has the file
  static std::string cache_folder();               // where fetched pictures are kept

  // The maps, read once
  struct Parts {
    std::string source, background, character;
  };
  using Map = std::map<std::string, std::string, std::less<>>;
  using PartsMap = std::map<std::string, Parts, std::less<>>;
  static const Map& legal_map();
  static const Map& ia_map();
  static const PartsMap& parts_map();

  // For tests and tools
  static void use_legal_map(const Json& map);
  static void use_parts_map(const Json& map);
  static bool nothing_packed;  // as in a build without its pictures
  static void reset(const std::string& settings_file = "");
};

}  // namespace qm
