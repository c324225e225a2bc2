// Callbacks to the screen around card widgets and everything else that is dragged in a battle. A screen sets those that
// it supports; call them through `ask`, which skips empty ones.
#pragma once

#include <any>
#include <functional>
#include <variant>

#include "base/geometry.h"
#include "core/catalogue/card_def.h"

namespace qm {

class CardView;

// What is being dragged. It travels as a DragData in the stage's std::any.
struct HandCardDrag {  // a card of the player's hand
  int hand_index = -1;
};
struct OrderDrag {  // a pending own order
  int order_index = -1;
};
struct EssenceDrag {  // a color of the player's essence row, also "any"
  EssenceKind color = EssenceKind::none;
};
struct AttackDrag {  // a unit of the player that attacks, in the alternating mode
  int slot = -1;
};
using DragData = std::variant<HandCardDrag, OrderDrag, EssenceDrag, AttackDrag>;
inline const DragData* drag_of(const std::any& data) { return std::any_cast<DragData>(&data); }  // null: something else

// Calls an operation that may be missing; then the answer is the type's empty value.
template <class Result, class... Params, class... Args>
Result ask(const std::function<Result(Params...)>& operation, Args&&... args) {
  return operation ? operation(std::forward<Args>(args)...) : Result();
}

struct CardHost {
  std::function<void(CardView& card)> begin_drag;    // if set, spells that need a target drag no picture of their own
  std::function<void(CardView& card)> drag_refused;  // it cannot be paid
  std::function<bool(const DragData& data)> can_drop_on_hand;
  std::function<void(const DragData& data)> drop_on_hand;
  // After a drag that ended on nothing: returns the copy that flies home, or null.
  std::function<CardView*(CardRef card, Vec2 from, const Rect& home)> snap_back;
  std::function<void()> end_drag;
};

// The hand that manages a card: the card's parent, when it is one.
class CardFan {
 public:
  virtual ~CardFan() = default;
  virtual bool gesture_swallowed() const = 0;  // it is handling a touch itself
  virtual bool needs_focus() const = 0;        // it has to be raised before a card can be taken
  virtual void focus() = 0;
  virtual bool lifted_has_point(const CardView& card, Vec2 global) const = 0;
};

}  // namespace qm
