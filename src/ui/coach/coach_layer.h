// Explains one thing at a time, above everything else on a screen: the Scribe speaks in a bubble and points his pen at
// the target. A step can keep the pointer from everything else.
#pragma once

#include <functional>

#include "base/json.h"
#include "scene/widgets.h"

namespace qm {

class CoachTarget;
class CoachPen;
class BubbleTip;
class ScribeCoin;

class CoachLayer : public CanvasLayer {
 public:
  static constexpr int LAYER = 20;
  static constexpr float BUBBLE_WIDTH = 560, MARGIN = 24;  // gap to the edge of the screen
  static constexpr float GLOW_PAD = 6;                     // from the target to its frame
  static constexpr float TALL_WIDTH = 840;                 // a tall window is laid out this wide, and enlarged
  static constexpr float TALL_EDGE = 0.092f;  // share of a tall window's height that its first and last row take
  static constexpr Color DIM{0.02f, 0.03f, 0.06f, 0.6f};

  CoachLayer();
  void show_step(const Json& step, Control* target);  // a step of TutorialScript; without a target the pen is hidden
  void clear();
  void place();                           // arranges everything for the present window; also runs once a frame
  void remind();                          // shakes the bubble, after a press on something else
  void offer_focus();                     // moves the focus to Next; again after a dialog has taken it
  std::function<bool()> makes_way;        // whether to hide the layer; by default while a dialog is open
  std::function<Rect()> raised;           // place of a card that is being read, which nothing may cover
  std::function<Control*()> find_target;  // called every frame, since the window's form decides the target
  // In a match on a phone or in a tall window, room is scarce. There the bubble stands right below this height, or in a
  // tall window below a target in the upper half.
  std::function<float()> free_from;
  Signal<> next_pressed, skip_pressed;

  // Its parts
  Control* root;
  ColorBox* dim;
  CoachTarget* frame;
  Panel* bubble;
  Label* text;
  Button *skip, *next;

  void update(double dt) override;
  void early_input(InputEvent& event) override;

 private:
  void _build_bubble();
  void _pressed(const Button& button, Signal<>& answer);
  void _spend(const Rect& spot);
  void _shape(bool low);
  void _place_pen(const Rect& focus, bool below, Vec2 screen);
  Rect _focus();  // the target's place; empty while it cannot be seen

  void _make_way();
  void _spare_raised(double dt);

  Ref<Control> _target;
  Control* _spent;  // covers the place of a pressed button for a moment
  double _since_spent = 0;
  Row *_words, *_buttons;  // Skip is in one or the other
  ScribeCoin* _scribe;
  BubbleTip* _tip;
  CoachPen* _pen;
};

}  // namespace qm
