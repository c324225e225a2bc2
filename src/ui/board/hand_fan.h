// A hand of cards on the battle screen. The player's own holds the card widgets that the screen makes, raises and lifts
// them under pointer and finger; the rival's shows one back a card and their number. Drawn cards stay invisible in it
// until their flight has landed.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "scene/tween.h"
#include "scene/widgets.h"
#include "ui/board/fan_logic.h"
#include "ui/cards/card_host.h"

namespace qm {

class HandFan : public Control, public CardFan, public FanLayout {
 public:
  explicit HandFan(bool own = false);
  const bool own;

  // The rival's cards
  void set_count(int cards);
  void set_back(std::string_view id);
  const std::string& back_id() const { return _back; }
  Label* badge_control() const;  // tells their number; null in the player's hand
  // For phones: a few backs at this share of a card's size, and a number; 0: the usual row
  void set_pile(float scale);

  // The player's own cards. Those that are no longer in the list are freed.
  void set_cards(std::vector<std::unique_ptr<CardView>> fresh, const std::vector<CardView*>& order);
  std::vector<CardView*> card_views() const;

  // Both
  std::vector<Control*> cards() const;
  Control* get_card(int index) const;  // null outside the hand
  int card_count() const { return static_cast<int>(_cards.size()); }
  void refresh_presentation();
  void set_mirrored(bool on);  // the 3D hand shows the cards; pointer and fingers still hit them here
  struct Target {              // where a card lies at rest, on the stage
    Vec2 centre;
    float scale = 1, tilt = 0;
  };
  Target slot_target(int index) const;
  Vec2 row_middle() const;  // of all of them, on the stage; also in an empty hand

  // Hovering and dragging, of the player's hand
  int hovered() const { return _logic.hovered; }
  void set_hovered(int index);
  void follow_pointer();  // lifts the card under a resting mouse, which sends no event
  void focus() override;
  void unfocus();
  bool needs_focus() const override;
  bool is_focused() const { return _logic.focused; }
  bool is_fan_hot() const { return _logic.is_fan_hot(); }
  void set_dragging(bool on);
  bool is_dragging() const { return _logic.dragging; }
  bool gesture_swallowed() const override { return _logic.gesture_swallowed; }
  bool lifted_has_point(const CardView& card, Vec2 global) const override;
  Rect drawn_rect(int index) const { return _logic.drawn_rect(index); }  // of a card as it is drawn now, on the stage
  Rect resting_rect() const { return _logic.resting_rect(); }
  Rect fan_rect() const { return _logic.fan_rect(); }
  int card_at(Vec2 global) const { return _logic.card_at(global); }

  std::function<bool()> modal_open;
  std::optional<Vec2> pointer_override;
  Vec2 pointer() const;

  // Cards that have been drawn but are still in flight
  void hold_back_last(int count);
  int held_count() const { return static_cast<int>(_logic.held.size()); }
  int next_held() const;
  std::vector<int> held_indices() const;
  void reveal(int index);
  void release_all();

  // A fixed state, for tools: "idle", "hover", "selected"; empty: none
  void preview(std::string_view state, bool animate = false);

  Signal<bool> focus_changed;
  Signal<int> selection_changed;   // the hovered card, or -1
  Signal<int> touch_drag_started;  // hand index
  Signal<Vec2> touch_drag_moved;
  Signal<> changed;  // other cards, or others held back

  void resized() override;
  void update(double dt) override;
  void early_input(InputEvent& event) override;

 private:
  class Badge;
  struct Held {  // a card and the animation that brings it into its pose
    Control* view;
    TweenRef moving;
  };
  void _connect_logic();
  float _row_top() const;
  void _place();
  void _place_rival();
  void _place_pile();
  void _put(int index, Vec2 top_left, Vec2 shown_size, float tilt);
  std::unique_ptr<Control> _make_back() const;
  void _explain_count();
  CardView& _own_card(int index) const;
  void _take_in(std::unique_ptr<CardView> card);
  void _pointer_over(CardView& card, bool on);
  void _hover_changed(int before, int now, bool tell);
  void _lift(int index);
  void _apply_poses(bool animate);
  void _pose(int index, const FanPose& pose, bool animate);
  void _settle(int index, uint32_t serial);
  bool _covered(Vec2 at) const;
  bool _pick_up(int index, Vec2 finger);
  Rect _drawn(int index) const;
  void _update_held();
  static void _show_parts(const Control& card, bool on);

  FanLogic _logic;
  std::vector<Held> _cards;
  Badge* _badge = nullptr;
  float _pile = 0;
  bool _mirrored = false;
  std::string _back = "default", _preview;
  uint32_t _hover_serial = 0;  // a waiting step with an older number is dropped
};

}  // namespace qm
