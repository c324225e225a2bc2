// Makes the player's essence row interactive. A pressed or dragged color lights the units that can evolve with it; a
// press or drop on one opens the dialog (essence_modal.h). Points without a color ask for one once a turn. A pending
// evolution shows a badge, which cancels it or moves it to another unit.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "scene/widgets.h"
#include "ui/battle/battle_extras.h"

namespace qm {

class EssenceModal;
class PendingBadge;

class EssenceController : public EssencePart {
 public:
  static constexpr int LAYER = 44;                           // of marks and badges: above the board
  static constexpr float BADGE_AT = 0.14f, MARK_AT = 0.45f;  // of the slot's height, from its top

  using EssencePart::EssencePart;
  void build() override;
  void reset() override;
  void sync() override;

  // The dialog
  EssenceModal* modal = nullptr;
  bool is_open() const override;
  void close_view() override;
  bool open_assign();
  bool wants_choice(int hand_index, int slot) const override;
  void open_play(int hand_index, int slot, bool own) override;

  // A color that is dragged
  std::any drag_data(EssenceKind color);
  bool can_drop(int slot, EssenceKind color, bool own) const override;
  void drop(int slot, EssenceKind color) override;

  // A color that is chosen by a press
  EssenceKind selected() const override { return _selected; }
  void toggle(EssenceKind color);
  void cancel_selection() override;
  bool click(int slot, bool own) override;

  // What the units could do with a color. Slots where nothing could evolve are left out.
  std::map<int, EssenceTarget> targets(EssenceKind color) const;
  bool ready_to_spend() const { return _battle.may_act(); }
  PendingBadge* badge_for(int slot) const;  // null when none
  Control* mark_for(int slot) const;

 private:
  class Layer;
  friend class PendingBadge;
  void _light(EssenceKind color, const char* hint);
  void _show_targets(EssenceKind color);
  static std::unique_ptr<Control> _make_mark(int missing);
  void _unlight();
  void _drag_ended();
  void _ask_for_colors();
  void _make_badges();
  void _place();

  Layer* _layer = nullptr;
  std::map<int, Control*> _marks;        // by slot: how many points its unit lacks
  std::map<int, PendingBadge*> _badges;  // by slot
  EssenceKind _selected = EssenceKind::none, _dragged = EssenceKind::none;
  bool _order_dragged = false;                   // from a badge
  std::optional<std::pair<int, int>> _prompted;  // the turn and seat that were asked last
};

// Lies over a unit with a pending evolution. A press cancels that, a drag moves it; drops on the badge go to the slot.
class PendingBadge : public Button {
 public:
  PendingBadge(EssenceController& controller, const Order& order, int order_index);
  const int order_index, slot;
};

}  // namespace qm
