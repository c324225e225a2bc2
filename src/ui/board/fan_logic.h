// The pointer logic of the player's hand without any widget: pointer and finger events go in, and it answers which card
// is hovered, whether the fan is raised, and what the hand has to do. HandFan feeds it and moves the cards.
#pragma once

#include <functional>
#include <set>
#include <utility>
#include <vector>

#include "ui/board/fan_layout.h"

namespace qm {

class FanLogic {
 public:
  static constexpr float HOVER_MARGIN = 8;

  // The state of the hand, which the widget sets whenever it has placed the cards.
  struct Card {  // at rest, in the hand's own space
    Vec2 center;
    float tilt = 0;  // degrees
  };
  std::vector<Card> cards;
  float fit = 1;                                                      // share of their usual size, in a crowded hand
  float raised = 0;                                                   // how much higher they lie than in a sunk hand
  std::function<Transform2D()> place = [] { return Transform2D(); };  // of the hand on the stage
  std::set<int> held;  // cards whose flight has not landed: they are ignored
  // Whether the raised card covers this spot. On phones it covers the board, but never the buttons.
  std::function<bool(Vec2 point)> hides = [](Vec2) { return true; };

  // What the hand has to do
  struct Outputs {
    std::function<void(bool animate)> pose = [](bool) {};                               // move the cards to `poses()`
    std::function<void(int before, int now, bool tell)> hover = [](int, int, bool) {};  // another card, or -1
    std::function<void(bool on)> focus_changed = [](bool) {};
    std::function<void(bool on)> watch = [](bool) {};                                      // call `watch` each frame
    std::function<Rect(int card)> drawn = [](int) { return Rect(); };                      // where a card is drawn now
    std::function<bool(int card, Vec2 finger)> pick_up = [](int, Vec2) { return false; };  // false: it cannot be taken
    std::function<void(Vec2 finger)> carried = [](Vec2) {};
    std::function<void(int card)> tapped = [](int) {};
  } out;

  // State
  int hovered = -1;
  bool focused = false;  // a touch fan that was raised
  bool hot = false;      // raised because of a hovered card
  bool sticky = false;   // the pointer has left the resting card, but not the lifted one
  bool dragging = false, frozen = false;
  bool touch_focus = true;  // false: touches reach the cards like a mouse
  bool gesture_swallowed = false;
  bool needs_focus() const;
  bool is_fan_hot() const { return hot || focused; }
  std::vector<FanPose> poses() const;

  // Hovering
  void set_hovered(int card);
  void entered(int card, Vec2 pointer);
  void left(int card, Vec2 pointer);  // call it at the end of the step in which the pointer left
  void watch(Vec2 pointer);
  void reset_hover(bool animate);
  void focus();
  void unfocus();
  void set_dragging(bool on);

  // Fingers, in stage units. True: the touch belongs to the hand, nobody else gets it.
  bool finger_down(int finger, Vec2 at, bool covered);  // covered: it touches a dialog or the coach
  bool finger_moved(int finger, Vec2 at, float tap_slop, float pickup_rise);
  bool finger_up(int finger, bool lost = false);  // lost: the system has taken it, so it presses nothing
  bool tracks(int finger) const { return _finger >= 0 && finger == _finger; }
  void finger_gone(bool own);  // call it at the end of the step in which one was lifted; own: the hand's finger

  // Measuring, on the stage
  Rect resting_rect() const;
  Rect fan_rect() const;
  Rect lifted_rect(int card) const;
  Rect drawn_rect(int card) const { return out.drawn(card); }
  int card_at(Vec2 point) const;
  static int pick_scrub(float x, const std::vector<float>& xs, int current, const std::set<int>& held = {});

 private:
  std::vector<FanPose> _poses(int lifted, bool reduced, bool hot = false) const;
  int _count() const { return static_cast<int>(cards.size()); }
  Rect _rect_of(int card, const FanPose& pose) const;
  Rect _around_all(const std::vector<FanPose>& poses) const;
  bool _on_resting(Vec2 point) const;
  bool _on_focused(Vec2 point) const;
  bool _on_lifted(int card, Vec2 point) const { return lifted_rect(card).grown(HOVER_MARGIN).contains(point); }
  int _scrub(Vec2 point) const;
  void _release(Vec2 pointer);
  void _set_watching(bool on);

  struct Gesture {
    bool active = false, was_focused = false, scrubbed = false, picked = false;
    Vec2 press, anchor;
    int hovered_at_press = -1;
    bool rises = true;  // a steady rise takes the card it began on, not those it passes
  } _gesture;
  int _finger = -1;
  bool _watching = false;
};

}  // namespace qm
