#include "cardkit/card_kit.h"

#include "base/files.h"
#include "base/platform.h"
#include "cardkit/card_geometry.h"
#include "cardkit/face_cache.h"
#include "cardkit/livery.h"

namespace qm {

namespace {

constexpr Color OTHER_ELEMENT = Color::hex("9ea4c4"), OTHER_RARITY = Color::hex("b8bcc6");
constexpr std::string_view DISPLAY_FONT = "assets/fonts/Exo2-Variable.ttf";

struct FontKey {
  int weight;
  float spacing;
  std::string file;
  bool operator==(const FontKey&) const = default;
};

struct State {
  std::map<std::string, Color, std::less<>> elements;
  Json ranks = Json::array();
  std::map<std::string, TextureRef, std::less<>> textures;
  std::vector<std::string> texture_order;  // most recently used last
  std::vector<FontKey> font_keys;
  std::vector<FontRef> fonts;
};
State& state() {
  static State one;
  static const bool registered = (on_reset([] { CardKit::reset(); }), true);
  (void)registered;
  return one;
}

void drop_oldest_pictures() {
  State& all = state();
  size_t bytes = 0;
  for (const auto& [path, texture] : all.textures) bytes += texture->bytes();
  auto oldest = all.texture_order.begin();
  for (; bytes > CardKit::most_picture_bytes() && oldest != all.texture_order.end() - 1; ++oldest) {
    const auto found = all.textures.find(*oldest);
    if (found == all.textures.end()) continue;  // the game has dropped it
    bytes -= found->second->bytes();
    all.textures.erase(found);
  }
  all.texture_order.erase(all.texture_order.begin(), oldest);
}

}  // namespace

// ---- Rarities ----

Color CardKit::rarity_color(std::string_view name) {
  static constexpr Color COLORS[] = {Color::hex("c7ccdb"), Color::hex("6fd68a"), Color::hex("66b3ff"),
                                     Color::hex("c780ff"), Color::hex("ffb84d")};
  for (size_t i = 0; i < RARITY_NAMES.size(); ++i)
    if (RARITY_NAMES[i] == name) return COLORS[i];
  return OTHER_RARITY;
}

// ---- Outlines ----

const Json& CardKit::default_frame_style() {
  static const Json style = {{"shape", "hex"}};
  return style;
}

// There is one shape so far; a style that names another one keeps to it.
Polygon CardKit::outline(const Json&) {
  Polygon points;
  for (Vec2 corner : CardGeometry::PANEL) points.push_back(CardGeometry::unit_to_point(corner));
  return points;
}

// ---- Tables ----

void CardKit::set_element_colors(std::map<std::string, std::string, std::less<>> hex_by_element) {
  state().elements.clear();
  for (const auto& [element, hex] : hex_by_element) state().elements[element] = Color::hex(hex);
  Livery::reset();
  FaceCache::clear();
}
Color CardKit::element_color(std::string_view element) {
  const auto found = state().elements.find(element);
  return found == state().elements.end() ? OTHER_ELEMENT : found->second;
}

void CardKit::set_ranks(Json ranks) { state().ranks = std::move(ranks); }
const Json& CardKit::ranks() { return state().ranks; }

// ---- Folders ----

std::string CardKit::variant_dir(std::string_view root, std::string_view card_id, std::string_view variant) {
  return std::string(root) + "/" + std::string(card_id) + "/" + std::string(variant);
}
std::vector<std::string> CardKit::list_variants(std::string_view root, std::string_view card_id) {
  const std::string folder = std::string(root) + "/" + std::string(card_id);
  return list_folders(folder[0] == '/' ? folder : data_path(folder));
}

Json CardKit::read_manifest(const std::string& folder) {
  const std::string absolute = folder.empty() || folder[0] != '/' ? data_path(folder) : folder;
  Json own = parse_json(read_file(absolute + "/" + std::string(MANIFEST)));
  const std::string base = own.is_object() ? get_text(own, "base") : "";
  if (base.empty()) return own;
  const size_t variant = absolute.rfind('/'), card = absolute.rfind('/', variant - 1);
  const std::string from = absolute.substr(0, card + 1) + base;
  Json whole = from == absolute ? Json() : read_manifest(from);
  if (!whole.is_object()) return own;
  own.erase("base");
  whole.update(own);
  return whole;
}

// ---- Pictures and fonts ----

TextureRef CardKit::load_tex(const std::string& path) {
  if (path.empty()) return nullptr;
  State& all = state();
  std::erase(all.texture_order, path);
  const auto known = all.textures.find(path);
  const TextureRef texture = known != all.textures.end() ? known->second : Texture::load(path);
  if (!texture) return nullptr;
  all.texture_order.push_back(path);
  if (all.textures.emplace(path, texture).second) drop_oldest_pictures();
  return texture;
}
TextureRef CardKit::load_tex(const std::string& path, float card_width) {
  if (path.empty() || card_width > SMALL_IS_ENOUGH) return load_tex(path);
  const size_t name = path.rfind('/') + 1;
  const TextureRef small = Texture::load(path.substr(0, name) + std::string(SMALL_FOLDER) + path.substr(name));
  return small ? small : load_tex(path);
}
std::map<std::string, TextureRef, std::less<>>& CardKit::textures() { return state().textures; }

const std::vector<FontRef>& CardKit::fonts() { return state().fonts; }
FontRef CardKit::font(int weight, float spacing, const std::string& file) {
  const FontKey key{weight, spacing, file.empty() ? std::string(DISPLAY_FONT) : file};
  State& all = state();
  for (size_t i = 0; i < all.font_keys.size(); ++i)
    if (all.font_keys[i] == key) return all.fonts[i];
  FontRef base = Font::load(key.file);
  if (!base) base = Font::default_font();
  all.font_keys.push_back(key);
  all.fonts.push_back(base ? Font::variation(base, static_cast<float>(weight), 0, spacing) : nullptr);
  return all.fonts.back();
}

void CardKit::reset() {
  state() = {};
  art_resolver = nullptr;
  Livery::reset();
  FaceCache::clear();
}

}  // namespace qm
