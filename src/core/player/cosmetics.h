// Card backs, avatars and display names: what a player may wear, in which colors, and from which account level on.
// Every value that comes from a file, a peer or the server passes through here first, so that an unknown one becomes
// the default.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/color.h"
#include "base/json.h"

namespace qm {

struct WornCosmetics {
  std::string card_back = "default", avatar = "default";
  Json record() const { return {{"card_back", card_back}, {"avatar", avatar}}; }
  bool operator==(const WornCosmetics&) const = default;
};

struct BackColors {
  Color base{0.03f, 0.05f, 0.11f}, line{0.09f, 0.15f, 0.3f}, accent{0.35f, 0.48f, 0.7f};
  bool operator==(const BackColors&) const = default;
};

struct Avatar {
  std::string_view id;
  Color disc, glyph_color;
  std::string_view glyph;  // one of COSMETIC_GLYPHS
};

// The emblems that can be drawn without a picture.
inline constexpr std::array<std::string_view, 11> COSMETIC_GLYPHS = {"core", "ring", "hex",  "star", "sun", "flame",
                                                                     "leaf", "bolt", "moon", "wave", "bust"};

class Cosmetics {
 public:
  static constexpr std::string_view DEFAULT_ID = "default";
  static constexpr size_t MAX_NAME_LENGTH = 24;
  static constexpr std::string_view AI_BACK = "crimson", AI_AVATAR = "bolt";
  static constexpr std::string_view LAB_BACKS_ROOT = "card_backs";  // a folder for each card back
  static constexpr std::string_view LAB_MANIFEST = "manifest.json";
  static constexpr std::array<Avatar, 12> AVATARS = {{
      {"default", {0.2f, 0.3f, 0.5f}, {0.9f, 0.93f, 1}, "bust"},
      {"flame", {0.55f, 0.16f, 0.1f}, {1, 0.85f, 0.45f}, "flame"},
      {"leaf", {0.14f, 0.4f, 0.2f}, {0.88f, 1, 0.7f}, "leaf"},
      {"wave", {0.08f, 0.38f, 0.5f}, {0.8f, 0.98f, 1}, "wave"},
      {"star", {0.38f, 0.2f, 0.55f}, {1, 0.9f, 0.5f}, "star"},
      {"bolt", {0.18f, 0.2f, 0.24f}, {0.5f, 1, 0.85f}, "bolt"},
      {"moon", {0.1f, 0.12f, 0.3f}, {0.95f, 0.95f, 0.8f}, "moon"},
      {"ember", {0.3f, 0.1f, 0.02f}, {1, 0.62f, 0.2f}, "flame"},
      {"frost", {0.7f, 0.84f, 0.95f}, {0.1f, 0.3f, 0.55f}, "wave"},
      {"thorn", {0.06f, 0.16f, 0.08f}, {0.6f, 0.95f, 0.3f}, "leaf"},
      {"nova", {0.55f, 0.4f, 0.05f}, {1, 0.98f, 0.85f}, "star"},
      {"eclipse", {0.05f, 0.02f, 0.04f}, {1, 0.35f, 0.3f}, "moon"},
  }};

  // Card backs, one for each folder
  static std::vector<std::string> back_ids();  // ascending, the default back first
  static bool is_valid_card_back(const Json& id);
  static std::string lab_back_dir(std::string_view id);  // empty when there is no such back
  static BackColors back_spec(const Json& id);
  static std::string back_name_key(const Json& id);
  static std::string back_name(const Json& id);
  static std::string lab_display_name(const Json& manifest, std::string_view id, std::string_view locale);
  static std::string lab_backs_root;  // another folder for tools and tests; call reload_lab_backs after setting it
  static void reload_lab_backs();

  // Avatars
  static bool is_valid_avatar(const Json& id);
  static const Avatar& avatar_spec(const Json& id);
  static std::string avatar_name_key(const Json& id);
  static std::string avatar_name(const Json& id);

  // Values from outside
  static std::string sanitize_card_back(const Json& value);
  static std::string sanitize_avatar(const Json& value);
  static WornCosmetics sanitize(const Json& record);
  static WornCosmetics ai() { return {std::string(AI_BACK), std::string(AI_AVATAR)}; }
  static std::array<WornCosmetics, 2> pair(const Json& list);  // by seat
  static std::string sanitize_name(const Json& name);  // a display name without invisible or direction characters
  static std::array<std::string, 2> names_pair(const Json& list);

  // Unlocks, by kind: "back" or "avatar"
  static int unlock_level(std::string_view kind, std::string_view id);  // 0: free
  static std::string source_text(std::string_view kind, std::string_view id);
  static bool is_unlocked(std::string_view kind, std::string_view id, const std::vector<std::string>& unlocks);
};

}  // namespace qm
