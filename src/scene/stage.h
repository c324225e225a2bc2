// The running program: window, tree, frames, input. One stage at a time. Without a display everything works but
// drawing and sound, with a virtual window of 1920 x 1080: tests drive whole screens through it.
#pragma once

#include <any>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "scene/control.h"
#include "scene/viewport.h"

namespace qm {

// While one exists, controls hidden below opaque ones are drawn, too. Keep one while a cover is closed: the first
// drawing, which takes longest, is then done before the cover opens.
class DrawsHidden {
 public:
  DrawsHidden() { ++_living; }
  ~DrawsHidden() { --_living; }
  DrawsHidden(const DrawsHidden&) = delete;
  DrawsHidden& operator=(const DrawsHidden&) = delete;
  static bool on() { return _living > 0; }

 private:
  static inline int _living = 0;
};

struct WindowOptions {
  std::string title = "Quillmark";
  Vec2 pixels{1920, 1080};
  bool may_grow = false;  // on a desktop with many more pixels, where it would be tiny
  bool display = true;    // false: no window, no GL, no sound
  bool hidden = false;    // draws off screen, for pictures
};

class Stage {
 public:
  explicit Stage(const WindowOptions& options = {});
  ~Stage();
  static Stage& get();
  static bool exists();

  // Running. A frame: input, timers and replies, updates, tweens, layout, drawing.
  void run();  // until quit
  void quit();
  void frame(double dt = 1.0 / 60);                    // one frame by hand
  void run_for(double seconds, double dt = 1.0 / 60);  // frames by hand
  void settle();                                       // end of step and layout, without time passing
  void set_paused(bool on);
  bool paused() const;
  uint64_t frame_number() const;
  double time() const;  // game seconds

  // The tree: the current screen and the nodes that stay for the whole run are children of the root.
  Control& root();
  Node* at_path(std::string_view path) const;
  std::vector<Node*> group(std::string_view group, const Node* below = nullptr) const;  // in tree order
  Node* first_in_group(std::string_view group) const;
  Signal<Node&> on_node_added;  // anywhere in the tree, after it entered

  // Screen. Interface units: min(width / 1920, height / 1080) pixels each; the longer axis gets more of them.
  Vec2 size() const;  // in units
  Vec2 pixels() const;
  float pixels_a_unit() const;
  void set_pixels(Vec2 pixels);  // resizes the window, or the virtual one
  // Makes the interface bigger or smaller; a function is called again for every new size of the window.
  using UnitScale = std::function<float(Vec2 pixels)>;
  void set_unit_scale(UnitScale factor);
  void set_unit_scale(float factor);
  Color clear_color{0.02f, 0.02f, 0.04f};
  Image screenshot();     // what the last frame showed
  bool is_whole() const;  // the last frame lacks nothing; a web page may still be reading pictures
  Signal<> on_resized, on_focus_gained, on_focus_lost, on_close_request;
  Signal<Node*> on_screen_changed;
  struct Device {  // can be set, for tests and phones
    float dpi = 160;
    float scale = 1;  // pixels for one of the system's own units: a browser's devicePixelRatio
    bool touchscreen = false;
    bool mouse_is_finger = false;  // to try out on a desktop what a phone does
    Sides safe_area;               // insets in pixels
    float keyboard_height = 0;     // in pixels
  };
  Device device;
  void vibrate(int ms);

  // Pointer and keys. Code may feed events in; positions in units.
  void input(InputEvent event);
  void move_pointer(Vec2 to);
  void press_pointer(MouseButton button = MouseButton::left);
  void release_pointer(MouseButton button = MouseButton::left);
  void click(Vec2 at);
  void click(Control& control);   // its middle; fails loudly when something else covers it
  void drag(Vec2 from, Vec2 to);  // press, move in steps, release
  void press_key(Key key, bool shift = false, bool control = false);
  void type(std::string_view text);
  Vec2 pointer() const;
  void set_test_pointer(std::optional<Vec2> at);  // what pointer() answers
  Control* control_at(Vec2 at) const;             // what would get the pointer
  Control* hovered() const;
  // Another view appears: the rest of a double press was meant for the old one, and presses nothing.
  void end_double_press();
  static constexpr double DOUBLE_PRESS = 0.4;  // seconds

  // Drag and drop
  void start_drag(std::any data, std::unique_ptr<Control> preview = nullptr, Control* source = nullptr);
  void set_drag_preview(std::unique_ptr<Control> preview, Vec2 grip = {});
  void cancel_drag();
  bool dragging() const;
  const std::any& drag_data() const;
  float drag_threshold = 10;

  // Focus
  Control* focused() const;
  void clear_focus();
  Control* focus_neighbour(const Control& from, Edge side) const;
  Signal<Control*> on_focus_changed;
  const std::vector<Control*>& focusable() const;  // shown ones, in tree order

  // Tooltips
  double tooltip_delay = 0.5;
  Control* tooltip() const;
  void hide_tooltip();

  struct Impl;
  Impl& impl() { return *_impl; }

 private:
  std::unique_ptr<Impl> _impl;
};

}  // namespace qm
