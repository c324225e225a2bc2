// What all card faces share: the tables that the game sets once, the outline of a frame style, the folders of skins,
// and the pictures and fonts in use.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/geometry.h"
#include "base/json.h"
#include "base/platform.h"
#include "base/text.h"
#include "scene/font.h"
#include "scene/picture.h"

namespace qm {

class KitCard;

class CardKit {
 public:
  // Names
  static constexpr std::string_view DEFAULT_VARIANT = "default";
  static constexpr std::string_view CARD_ART_TOKEN = "@card_art";
  static constexpr std::string_view MANIFEST = "manifest.json";
  static std::string slugify(std::string_view text) { return slug(text); }

  // Rarities, by the kit's own names
  static constexpr std::array<std::string_view, 5> RARITY_NAMES = {"Common", "Uncommon", "Rare", "Epic", "Legendary"};
  static Color rarity_color(std::string_view name);

  // The outline of a frame style: a closed convex polygon of at most 12 points, in card points (CardGeometry). Only the
  // style's "shape" decides it.
  static const Json& default_frame_style();
  static Polygon outline(const Json& frame_style);

  // Tables that the game sets
  static void set_element_colors(std::map<std::string, std::string, std::less<>> hex_by_element);
  static Color element_color(std::string_view element);  // gray for an element that the table lacks
  static void set_ranks(Json ranks);
  static const Json& ranks();
  // Returns the file for a picture token of a skin, or an empty text while the picture is missing.
  static inline std::string (*art_resolver)(std::string_view token, KitCard& card) = nullptr;

  // Folders of skins
  static std::string variant_dir(std::string_view root, std::string_view card_id, std::string_view variant);
  static std::vector<std::string> list_variants(std::string_view root, std::string_view card_id);
  // A skin's manifest, merged over that of its "base", another skin under the same root. Null: there is none.
  static Json read_manifest(const std::string& folder);

  // Recently used pictures by path. There is room for those of both decks of most matches: a composed face no longer
  // needs its own. The game may drop entries. Web pages get less room: phones close pages that take much memory.
  static size_t most_picture_bytes() { return size_t{has_feature("web") ? 96u : 256u} << 20; }
  static TextureRef load_tex(const std::string& path);
  // The same for a card of that width in pixels. Small cards get the half-size copy that most pictures have in a folder
  // beside them: it loads in a quarter of the time and is not cached.
  static constexpr std::string_view SMALL_FOLDER = "small/";
  static constexpr float SMALL_IS_ENOUGH = 240;
  static TextureRef load_tex(const std::string& path, float card_width);
  static std::map<std::string, TextureRef, std::less<>>& textures();

  // The fonts made for faces so far; the game adds its symbol glyphs to them.
  static const std::vector<FontRef>& fonts();
  static FontRef font(int weight, float spacing = 0, const std::string& file = "");

  static void reset();  // tables and caches, for tests
};

}  // namespace qm
