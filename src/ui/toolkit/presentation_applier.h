// Places the zones of the battle screen as the layout document says: moved, scaled, stretched, in front or behind. What
// no record ever moved stays as the screen built it.
#pragma once

#include <array>
#include <map>
#include <string_view>
#include <vector>

#include "core/presentation/presentation_layout.h"
#include "scene/control.h"

namespace qm {

// The widgets of the battle screen that can be placed, as it hands them over; null for what it does not have.
struct BattleZones {
  Control* screen = nullptr;  // its size is what the records' fractions mean
  Control *toolbar = nullptr, *turn_label = nullptr, *timer_label = nullptr, *phase_label = nullptr,
          *history_button = nullptr, *settings_button = nullptr, *ready_corner = nullptr;
  Control* objective_panel = nullptr;
  std::vector<Control*> objective_cards;
  Control *arena_root = nullptr, *view3d = nullptr;
  std::vector<Control*> lane_boxes_foe, lane_boxes_own, lane_strips;

  struct Side {
    Control *hud = nullptr, *hand = nullptr, *deck = nullptr, *grave = nullptr;
    // Pieces of the HUD
    Control *mana_line = nullptr, *essence_row = nullptr, *life_ring = nullptr, *header_line = nullptr,
            *priority_slot = nullptr, *mana_crystals = nullptr, *mana_value = nullptr;
    std::array<Control*, PresentationLayout::COLOURS.size()> essence_chips{};
  };
  Side own, rival;

  Control *detail = nullptr, *pile_modal = nullptr, *history_modal = nullptr, *settings = nullptr;
};

class PresentationApplier {
 public:
  static constexpr std::string_view META = "presentation_zone";  // where a placed widget keeps its placement

  static void apply(const BattleZones& battle);
  static std::map<std::string_view, std::vector<Control*>> targets(const BattleZones& battle);
};

}  // namespace qm
