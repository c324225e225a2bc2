/*
 * Moves, scales and layers the widgets of the battle screen by the records of
 * `PresentationLayout`. `apply` gathers the widgets by zone name through `targets`, reads one
 * record for each zone and hands both to `place`. The last placement stays on the widget as a
 * mark, so that a resize can repeat it without the battle's data. Modals take their scale through
 * `ModalMotion`, other widgets through a matrix.
 */
#include "ui/toolkit/presentation_applier.h"

#include <algorithm>
#include <string>

#include "base/text.h"
#include "ui/toolkit/modal_motion.h"

namespace qm {

namespace {

using Targets = std::map<std::string_view, std::vector<Control*>>;

// A widget's last placement, which is repeated when the widget's size changes.
struct Placement {
  ZoneRecord record;
  Vec2 screen_size, panel_scale;
  bool modal = false;
};

void place(Control& widget) {
  const auto placed = widget.mark<Placement>(PresentationApplier::META);
  const ZoneRecord& record = placed.record;
  // A widget without a layout yet has size 0, so the divisor is at least 1. The matrix scales
  // around `middle`, which therefore stays where it is; both values depend on the size and are
  // worked out again on each resize.
  const Vec2 size{std::max(widget.size().x, 1.0f), std::max(widget.size().y, 1.0f)}, middle = widget.size() / 2;
  const Vec2 scale{static_cast<float>(record.scale * record.width), static_cast<float>(record.scale * record.height)};
  DisplayOffset& shown = widget.display();
  shown.moves_input = true;
  // The shift is a share of the widget's own size: 30 px in a panel scaled by 1.5 are 20 of its
  // units, or 0.2 of a widget 100 wide.
  shown.share = PresentationLayout::offset_px(record, placed.screen_size) / placed.panel_scale / size;
  widget.set_layer(record.layer);
  // Buttons and HUD parts animate their display scale themselves, so the record's scale goes into the matrix.
  if (placed.modal)
    ModalMotion::set_rest_scale(widget, scale);
  else
    shown.matrix = Transform2D::moved(middle) * Transform2D::scaled(scale) * Transform2D::moved(-middle);
}

void place(Control& widget, const Placement& placement) {
  const bool placed_before = widget.has_mark(PresentationApplier::META);
  // A neutral record leaves an untouched widget alone, but one that was placed before must still
  // take it, or the old shift would remain.
  if (placement.record.neutral() && !placed_before) return;
  // The mark has to be set before `place(widget)`, which reads it. The resize handler is connected
  // only the first time and later finds the newest mark.
  widget.set_mark(PresentationApplier::META, placement);
  if (!placed_before) widget.on_resized.connect([&widget] { place(widget); });
  place(widget);
}

// The scale of the HUD panel that holds the widget; the record's offset has to be divided by it.
Vec2 panel_scale(const BattleZones& battle, const Control& widget) {
  for (const Control* hud : {battle.own.hud, battle.rival.hud})
    if (hud && widget.is_below(*hud)) return hud->scale();
  return {1, 1};
}

// ---- Which widgets a zone has ----

class Collector {
 public:
  explicit Collector(Targets& targets) : _targets(targets) {
    // Gives each known zone an empty list, with keys that view the names in ZONES.
    for (const std::string_view zone : PresentationLayout::ZONES) _targets[zone];
  }
  void add(const std::string& zone, Control* widget) {
    // The name must be one of ZONES, as the result of `find` is not checked. Inserting here
    // instead would keep a view of a temporary string as the key. Null widgets are skipped.
    if (widget) _targets.find(zone)->second.push_back(widget);
  }
  void add_modal(const std::string& zone, const Control* modal) {
    // The panel is placed, not the modal around it, so the backdrop keeps its place.
    if (modal) add(zone, ModalMotion::panel_of(*modal));
  }

 private:
  Targets& _targets;
};

// Joins side and piece into names such as "own_hand" or "rival_mana_number". The essence chips
// must stand in the order of COLOURS and not outnumber them.
void collect_side(Collector& zones, const BattleZones::Side& side, const std::string& name) {
  const std::pair<const char*, Control*> pieces[] = {
      {"hand", side.hand},
      {"deck", side.deck},
      {"grave", side.grave},
      {"mana", side.mana_line},
      {"essence", side.essence_row},
      {"ring", side.life_ring},
      {"name", side.header_line},
      {"priority", side.priority_slot},
      {"mana_crystals", side.mana_crystals},
      {"mana_number", side.mana_value},
  };
  for (const auto& [piece, widget] : pieces) zones.add(name + "_" + piece, widget);
  for (size_t i = 0; i < side.essence_chips.size(); ++i)
    zones.add(name + "_essence_" + std::string(PresentationLayout::COLOURS[i]), side.essence_chips[i]);
}

void collect_lanes(Collector& zones, const BattleZones& battle) {
  // A list may be shorter than LOCATIONS; the lanes it lacks give null, which `add` skips.
  const auto at = [](const std::vector<Control*>& list, size_t i) { return i < list.size() ? list[i] : nullptr; };
  for (size_t i = 0; i < PresentationLayout::LOCATIONS; ++i) {
    const std::string lane = "lane_" + std::to_string(i + 1);
    zones.add(lane + "_rival", at(battle.lane_boxes_foe, i));
    zones.add(lane + "_strip", at(battle.lane_strips, i));
    // The own box of a lane counts only if the rival's box exists too.
    if (at(battle.lane_boxes_foe, i)) zones.add(lane + "_own", at(battle.lane_boxes_own, i));
  }
}

}  // namespace

Targets PresentationApplier::targets(const BattleZones& battle) {
  Targets targets;
  Collector zones(targets);
  zones.add("toolbar", battle.toolbar);
  zones.add("toolbar_turn", battle.turn_label);
  zones.add("toolbar_timer", battle.timer_label);
  zones.add("toolbar_phase", battle.phase_label);
  zones.add("toolbar_history", battle.history_button);
  zones.add("toolbar_settings", battle.settings_button);
  zones.add("rival_hud", battle.rival.hud);
  zones.add("you_hud", battle.own.hud);
  zones.add("ready_corner", battle.ready_corner);
  zones.add("objectives", battle.objective_panel);
  // Cards beyond OBJECTIVES get no zone name and stay where the screen put them.
  for (size_t i = 0; i < std::min<size_t>(battle.objective_cards.size(), PresentationLayout::OBJECTIVES); ++i)
    zones.add("objective_" + std::to_string(i + 1), battle.objective_cards[i]);
  zones.add("board", battle.arena_root);
  // One zone can have several widgets: both of these get the record of "board".
  zones.add("board", battle.view3d);
  collect_side(zones, battle.own, "own");
  collect_side(zones, battle.rival, "rival");
  collect_lanes(zones, battle);
  zones.add_modal("modal.detail", battle.detail);
  zones.add_modal("modal.pile", battle.pile_modal);
  zones.add_modal("modal.history", battle.history_modal);
  zones.add_modal("modal.settings", battle.settings);
  return targets;
}

void PresentationApplier::apply(const BattleZones& battle) {
  // Offsets are worked out from the screen's size, so nothing is placed without a screen.
  if (!battle.screen) return;
  for (const auto& [zone, widgets] : targets(battle)) {
    const ZoneRecord record = PresentationLayout::zone(zone);
    for (Control* widget : widgets)
      place(*widget, {record, battle.screen->size(), panel_scale(battle, *widget), starts_with(zone, "modal.")});
  }
}

}  // namespace qm
