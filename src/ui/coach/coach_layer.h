// Explains one thing at a time, above everything else on a screen: the Scribe speaks in a bubble and points his pen at
// what he speaks of. Where the step says so, the pointer reaches nothing else.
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
  static constexpr float TALL_WIDTH = 840;                 // of what fills a tall window, drawn larger there
  static constexpr float TALL_EDGE = 0.092f;               // share of its height that its first and last row need
  static constexpr Color DIM{0.02f, 0.03f, 0.06f, 0.6f};

  CoachLayer();
  void show_step(const Json& step, Control* target);  // a step of TutorialScript; null: it points at nothing
  void clear();
  void place();                     // where it belongs in the window as it is now; by itself once a frame
  void remind();                    // of what he asks for, when something else was pressed
  void offer_focus();               // of keys and pad, to Next; again after a dialog has taken it
  std::function<bool()> makes_way;  // it hides while something has to be read alone: any dialog, unless told otherwise
  std::function<Rect()> raised;     // a card to be read now: nothing lies over it
  std::function<Control*()> find_target;  // asked again and again: another form of the window has another
  // In a tall window a match needs all of it. There the bubble stands below what lies at the head, and else where this
  // says, as low as it may be.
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

  void _spare_raised(double dt);

  Ref<Control> _target;
  Control* _spent;  // lies for a moment where a button was
  double _since_spent = 0;
  const Button* _last_pressed = nullptr;
  Row *_words, *_buttons;  // Skip stands in either
  ScribeCoin* _scribe;
  BubbleTip* _tip;
  CoachPen* _pen;
};

}  // namespace qm
