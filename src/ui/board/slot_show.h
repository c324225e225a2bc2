// What a board slot shows, and the events that it sends to views that mirror it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/motion.h"
#include "core/battle/types.h"
#include "scene/control.h"

namespace qm {

// One of the player's pending orders that affects a slot, and what it will do to the unit there.
struct IncomingOrder {
  CardRef card = no_card();
  CardPreview preview;
};

// Units are display copies (BattleUnit::display_copy) or come from a snapshot: a slot never holds a unit that the rules
// still change.
struct SlotShow {
  Unit unit;                 // null or dead: none
  CardRef placed = nullptr;  // card of a pending order; null: none
  bool hidden = false;       // the order shows as a card back
  std::vector<IncomingOrder> incoming;
  std::optional<UnitPreview> placed_stats;  // stats with which a pending unit would enter
  CardRef placed_module = nullptr;          // module that the pending unit would wear
};

// All that is needed to draw the same face elsewhere.
struct SlotFaceArgs : SlotShow {
  bool own = false;
  LayoutRef layout = BoardLayout::classic();
  int slot = 0;
};

// What a slot does. Comments name the kinds that use a field.
struct SlotEvent {
  // clang-format off
  enum class Kind {
    render, keyword_break, keyword, dissolve, pop_in, reveal_slam, turn_down, lunge, slide, moment, flash, shake,
    glow, highlight, dim
  };
  // clang-format on
  Kind kind = Kind::render;
  double pace = 1, hold = 0;
  std::string id, moment;             // keyword, keyword_break
  std::string cause, landing, style;  // dissolve; pop_in and reveal_slam; lunge
  Vec2 toward;                        // lunge: on the stage; slide: where it comes from
  bool heavy = false, on = false;     // lunge; highlight and dim
  std::vector<MotionSequence> sequences;
  Color color;  // flash, glow
};

}  // namespace qm
