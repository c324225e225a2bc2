// What Stage remembers of pointer, drag, focus and tooltip between two events, and the steps in which an event is
// handled. Only the files of this room see it: stage_input.cpp, stage_drag.cpp, stage_focus.cpp, stage_tooltip.cpp.
#pragma once

#include <any>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "scene/draw_order.h"
#include "scene/input.h"
#include "scene/stage.h"

namespace qm {

struct InputState {
  static constexpr Vec2 NOWHERE = InputEvent::NOWHERE;
  static constexpr float STILL = 20;  // a finger that slides farther moves something
  // Canvas layers of their own, above all that the game draws.
  static constexpr int DRAG_LAYER = 1000, TOOLTIP_LAYER = 1001;

  // A control that an event reaches, and the event's position in the control's space.
  struct Step {
    Ref<Control> control;
    Vec2 at, relative;
  };

  // Events: early listeners, controls, late listeners
  void receive(InputEvent& event);
  void receive_touch(InputEvent& event);
  bool finger_rests() const;  // the one that acts as the mouse
  bool press_is_covered() const;
  void act_as_mouse(InputEvent& event);
  void tap(InputEvent& event);
  void ask_listeners(InputEvent& event, int stage);
  void to_controls(InputEvent& event);
  void press(InputEvent& event);
  void release(InputEvent& event);
  void move(InputEvent& event);
  // Outward from `target` until a control stops or takes it. If it was stopped before, only lists still hear of
  // touches.
  void hand_out(Control* target, InputEvent& event, bool stopped = false);
  void hand_to_focus(InputEvent& event);
  static void deliver(const Ref<Control>& control, InputEvent& event);
  void settle();                           // tells controls that lost a press or the focus by being hidden or removed
  void lose_press(Control* to = nullptr);  // `to`, or a drag, takes the press over: tells its last owner
  static bool awake(const Node& node);     // the stage is not paused, or the node runs anyway

  // Hit testing. The list is made anew after each layout, and when the tree has changed since.
  const DrawOrder& order_now();
  template <class Visit>
  void each_under(Vec2 at, Visit visit);  // controls that take the pointer there, front to back, until `visit` is false
  std::vector<Step> all_under(Vec2 at);
  Control* front_most(Vec2 at);
  std::vector<Step> outward(Control* from, Vec2 at, Vec2 relative = {});  // the control, then its parents
  Transform2D touched(const Control& control);  // from the control's space to where the pointer hits it
  DrawOrder order;
  uint64_t order_version = 0;  // the tree_version it was made for; 0: to be made anew

  // Pointer. The control that takes a press also gets the moves and the release, wherever they happen.
  void update_hover();
  Cursor cursor_here();
  bool held(MouseButton button) const { return (buttons & 1u << static_cast<int>(button)) != 0; }
  Vec2 pointer = NOWHERE;
  std::optional<Vec2> test_pointer;
  unsigned buttons = 0;              // the held ones, one bit each
  Ref<Control> captor, captor_gone;  // `captor_gone` is still to be told that its press is over
  std::vector<Ref<Control>> hover;   // the control under the pointer, then its parents
  int finger = -1;                   // the finger that acts as the mouse
  Vec2 tapped = NOWHERE;             // where another finger came down, until it lifts
  bool tapped_since = false;         // another finger has lifted since the last press

  // Double presses
  void find_double_press(InputEvent& event);  // takes the second half of one that was meant for an earlier view
  void touch_list(InputEvent& event);
  struct Press {
    double until = 0;        // until then another press in the same place is the second half
    Vec2 at = NOWHERE;       // and there if a key or a pad button pressed
    bool view_gone = false;  // what was pressed has made way for another view
  };
  Press last_press;

  // Drag and drop
  void ask_for_drag();  // once the pointer has moved far enough from the press
  void begin_drag(std::any data, std::unique_ptr<Control> preview, Vec2 grip);
  void move_drag();
  void end_drag(bool here);  // here: the control under the pointer may take it
  void show_preview(std::unique_ptr<Control> preview, Vec2 grip);
  struct Drag {
    bool running = false;      // also while a control is asked for its data
    bool asked = false;        // once for each press
    bool wanted_here = false;  // the control under the pointer would take it
    Vec2 press, grip;
    std::any data;
    std::unique_ptr<Control> waiting_preview;  // given while a control is asked
    Ref<Control> layer, preview;
  };
  Drag drag;

  // Focus
  Control* focused() const;  // also null when the control can no longer have it
  void set_focus(Control* control);
  void focus_by_click(Control* pressed);
  bool asks_for_keyboard(const InputEvent& event) const;
  bool navigate(const InputEvent& event);  // the built-in actions; true: the event was used
  Control* tab_neighbour(const Control& from, bool forward);
  const std::vector<Control*>& find_focusable(const Control* from = nullptr);  // reachable by keys from there
  Ref<Control> focus, focus_gone;                                              // `focus_gone` is still to be told
  bool somebody_told = false;                                                  // listeners were last told of a focus
  std::vector<Control*> focusable;

  // Tooltip
  void tooltip_frame(double dt);
  std::optional<std::pair<Step, std::string>> tooltip_here();
  void show_tooltip(Control& source, const std::string& text);
  void hide_tooltip();
  double rested = 0;         // seconds since the pointer moved
  bool tooltip_due = false;  // the pointer has moved since the last tooltip or press
  Ref<Control> tooltip_layer, tooltip, tooltip_source;
  std::string tooltip_text;
  Rect tooltip_about;  // where the explained part of `tooltip_source` was; empty: all of it is explained
};

}  // namespace qm
