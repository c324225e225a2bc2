// What a board slot has to show, and what it tells those that mirror it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/motion.h"
#include "core/battle/types.h"
#include "scene/control.h"

namespace qm {

// A pending own order that bears on a slot, and what it will do to the unit there.
struct IncomingOrder {
  CardRef card = no_card();
  CardPreview preview;
};

// Units are copies made for showing (BattleUnit::display_copy) or come from a snapshot: a slot never holds one that the
// rules still change.
struct SlotShow {
  Unit unit;                 // null or dead: none
  CardRef placed = nullptr;  // of a pending order; null: none
  bool hidden = false;       // as a card back
  std::vector<IncomingOrder> incoming;
  std::optional<UnitPreview> placed_stats;  // a pending unit's, as it would enter
  CardRef placed_module = nullptr;          // that it would wear
};

// All that is needed to draw the same face elsewhere.
struct SlotFaceArgs : SlotShow {
  bool own = false;
  LayoutRef layout = BoardLayout::classic();
  int slot = 0;
};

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
