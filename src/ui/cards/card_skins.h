// Turns a KitCard into one of the game's cards: finds its skin, applies its finish, fills in texts and numbers, and
// says where its pictures are. Every face goes through `setup`.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "core/catalogue/card_def.h"
#include "core/player/card_look.h"
#include "ui/cards/shown_stats.h"

namespace qm {

class KitCard;
class Node;

// What a face shows of a card.
struct FaceRequest {
  CardRef card = no_card();
  ShownStats stats;
  int cost = -1;  // -1: as printed
  bool show_cost = true;
  std::optional<Look> look;  // of a card of the other seat, or in a pack; none: the player's own choice
  std::string variant;       // wins over the look's; empty: the look decides
};

class CardSkins {
 public:
  static constexpr std::string_view LAYOUT_DETAIL = "Detail", LAYOUT_FULL_ART = "Full art";
  static constexpr std::string_view ROOT = "card_skins", TEMPLATE_ID = "_template", DEFAULT_VARIANT = "default";
  static constexpr std::string_view BACKGROUND_TOKEN = "@card_art_background", CHARACTER_TOKEN = "@card_art_character";
  static constexpr std::string_view META_CARD = "game_card";  // mark on a kit card: its CardRef
  static std::string skins_root;                              // absolute, or inside the game's data

  // Preparing a kit card. False: no skin could be loaded, and nothing was set.
  static bool setup(KitCard& kit, const FaceRequest& request, std::string_view layout = LAYOUT_DETAIL);

  // The content of a face: a flat record of texts, numbers and flags
  static Json content_for(const FaceRequest& request);
  static std::string tag_for(CardRef card);  // the line under the name: "UNIT  ·  KNIGHT"
  static int mastery_of(CardRef card, const std::optional<Look>& look = std::nullopt);
  static bool is_costless(CardRef card);
  static std::string rules_bbcode(CardRef card);
  static std::string rules_text(CardRef card);
  static void ensure_palette();

  static constexpr Color counter_color(Counter counter) {  // of its bar
    return counter == Counter::charge      ? Color::hex("4cf3f1")
           : counter == Counter::evolution ? Color::hex("fb58f0")
                                           : Color::hex("c8d0e0");
  }

  // Skins and looks
  static std::string card_id(CardRef card);
  static std::string variant_for(CardRef card, const std::optional<Look>& look = std::nullopt);
  static std::vector<std::string> variants_of(CardRef card);
  static bool has_skin(std::string_view card_id, std::string_view root = "");
  static std::string rarity_of(CardRef card, std::string_view variant);
  static std::string skin_dir(std::string_view card_id, std::string_view variant);  // where its manifest is looked for
  static bool load_skin(KitCard& kit, CardRef card, std::string_view variant = "");
  static void apply_rarity(KitCard& kit, CardRef card);

  // Finishes: changes laid over any skin
  static constexpr std::array<std::string_view, 11> PRESET_FINISHES = {
      "holo",   "foil",          "prism",         "diamond_holo", "ember",       "frostbite",
      "cosmos", "golden_relief", "mastery_shine", "mastery_foil", "mastery_gold"};
  static bool is_finish(std::string_view variant);
  static Json with_finish(Json manifest, std::string_view finish);
  static Json character_manifest(Json manifest);  // characters show less on the full-art layout

  // Pictures
  static bool is_art_token(std::string_view text);
  static std::string art_for(std::string_view token, KitCard& kit);
  static void refresh_art(Node& node, const std::string& picture_key);  // a late picture has arrived
  static void ensure_art_resolver();
  // Loads the pictures of their faces ahead of use, a little in each frame.
  static void warm_art(Node& host, const std::vector<CardRef>& cards);
  static void trim_art_cache();
};

}  // namespace qm
