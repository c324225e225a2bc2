// The local player's programmed modules, spells and evolutions as a small stack of cards beside the board. A card can
// be opened, and dragged to another slot or back into the hand.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/battle/order.h"
#include "scene/widgets.h"
#include "ui/hud/battle_host.h"

namespace qm {

class PendingCard;

class PendingOrders : public Control {
 public:
  static constexpr int MAX_VISIBLE = 4, COLUMNS = 2, LAYER = 40;
  static constexpr float CARD_SCALE = 0.48f, GAP = 10, MARGIN = 12;
  static constexpr Color MARKED{1, 0.45f, 0.45f};
  static Vec2 card_size();
  static int columns(float width);
  static std::vector<int> card_orders(const Orders& orders);       // indices of those that are shown here
  static std::vector<Vec2> layout(int count, const Rect& column);  // top left corners on the stage

  PendingOrders();
  const BattleHost* board = nullptr;
  Ref<Control> panel;  // the cards are laid out within its rectangle
  // On phones each card has its own place on the stage, and takes its width.
  using Places = std::function<std::vector<Rect>(const std::vector<const Order*>& orders)>;
  void set_places(Places places);  // none: in the panel's rectangle

  bool set_orders(const Orders& orders);  // true: the stack was rebuilt
  void invalidate() { _signature = '?'; }
  const std::vector<int>& order_indices() const { return _indices; }
  int card_count() const { return static_cast<int>(_indices.size()); }
  int visible_count() const { return static_cast<int>(_cards.size()); }
  int overflow_count() const { return card_count() - visible_count(); }
  PendingCard* card_for(int order_index) const;    // null when it is not shown
  PendingCard* anchor_for(int order_index) const;  // else the oldest card that is shown
  Rect stack_rect() const;
  void mark(const std::vector<int>& order_indices);  // will be cancelled together with the dragged one
  void clear_marks();

  void update(double dt) override;

 private:
  void _place();
  void _place_each();
  Places _places;
  std::string _signature;
  std::vector<int> _indices;
  std::vector<PendingCard*> _cards;  // oldest first
  Label* _overflow = nullptr;
  Rect _placed_in;
};

class PendingCard : public Control {
 public:
  PendingCard(const BattleHost* board, int order_index, const Order& order, int base_z);
  const BattleHost* board;
  const int order_index;
  const Order order;
  Color outline;
  const int base_z;
  int drag_order_index() const;  // -1 while it may not be dragged

  bool hit(Vec2 at) const override;
  void draw(Canvas& canvas) override;
  void input(InputEvent& event) override;
  std::any drag_data(Vec2 at) override;
  void drag_ended(bool accepted) override;

 private:
  Vec2 _press_at;
  bool _dragging = false;
};

}  // namespace qm
