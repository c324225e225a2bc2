// The layout document moves, scales, stretches and layers the named zones of the battle screen. This class reads it and
// answers with the record of a zone; the screen's own code places the widgets.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/geometry.h"
#include "core/presentation/presentation_file.h"

namespace qm {

struct ZoneRecord {
  double x = 0, y = 0;  // fractions of the screen's size, or pixels
  bool in_pixels = false;
  double scale = 1, width = 1, height = 1;  // width and height multiply the scale along their axis
  int layer = 0;                            // a higher one is drawn in front

  bool neutral() const { return *this == ZoneRecord{}; }
  bool operator==(const ZoneRecord&) const = default;
};

class PresentationLayout {
 public:
  static constexpr std::string_view FORMAT = "quillmark.presentation.layout";
  static constexpr int VERSION = 1;
  static constexpr std::string_view PATH = "data/presentation/layout.json";

  static constexpr std::array<std::string_view, 2> SIDES = {"own", "rival"};
  static constexpr std::array<std::string_view, 4> COLOURS = {"green", "red", "yellow", "blue"};
  static constexpr int LOCATIONS = 3, OBJECTIVES = 3;
  static constexpr std::string_view REL = "rel", PX = "px";
  static constexpr int MAX_LAYER = 20;
  static constexpr double REL_RANGE = 1.0, PX_RANGE = 4000.0, MIN_SCALE = 0.3, MAX_SCALE = 2.5;
  static constexpr std::array<std::string_view, 55> ZONES = {
      "toolbar", "toolbar_turn", "toolbar_timer", "toolbar_phase", "toolbar_history", "toolbar_settings",
      // panels
      "rival_hud", "you_hud", "ready_corner",
      // objectives
      "objectives", "objective_1", "objective_2", "objective_3",
      // hands and board
      "rival_hand", "own_hand", "board",
      // piles and counters
      "own_deck", "own_grave", "own_mana", "own_essence", "rival_deck", "rival_grave", "rival_mana", "rival_essence",
      // pieces of the two HUDs
      "own_ring", "own_name", "own_priority", "own_mana_crystals", "own_mana_number", "own_essence_green",
      "own_essence_red", "own_essence_yellow", "own_essence_blue", "rival_ring", "rival_name", "rival_priority",
      "rival_mana_crystals", "rival_mana_number", "rival_essence_green", "rival_essence_red", "rival_essence_yellow",
      "rival_essence_blue",
      // lanes
      "lane_1_rival", "lane_1_strip", "lane_1_own", "lane_2_rival", "lane_2_strip", "lane_2_own", "lane_3_rival",
      "lane_3_strip", "lane_3_own",
      // modals
      "modal.detail", "modal.pile", "modal.history", "modal.settings"};

  // Lookups
  static ZoneRecord zone(std::string_view name);  // for the current breakpoint
  static ZoneRecord readable(const Json& value);  // whatever is usable in it, over the defaults
  static Vec2 offset_px(const ZoneRecord& record, Vec2 screen_size);
  static PresentationFile::Resolution resolve(const Json& document, std::string_view name, std::string_view breakpoint);

  // The document
  static void load_file(const std::string& path = "");
  static void use(const Json& document);
  static void reset();
  static const std::vector<std::string>& problems();
  static std::vector<std::string> validate(const Json& document);
  static std::string value_error(const std::string& name, const Json& value);
};

}  // namespace qm
