// Input events, the named actions that keys, pad buttons and sticks trigger, and the connected gamepads.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/geometry.h"
#include "scene/signal.h"

namespace qm {

// Our own names for keys, so that the window library's headers stay out of the game's files.
enum class Key : int {
  none = 0,
  // A key that writes a character has its code point, letters in lower case: Key('a'), Key('7').
  backspace = 8,
  tab = 9,
  enter = 13,
  escape = 27,
  space = 32,
  del = 127,
  left = 0x110000,
  right,
  up,
  down,
  home,
  end,
  page_up,
  page_down,
  insert,
  keypad_enter,
  shift,
  control,
  alt,
  super,
  caps_lock,
  f1,
  f2,
  f3,
  f4,
  f5,
  f6,
  f7,
  f8,
  f9,
  f10,
  f11,
  f12,
};

// A Greek or Russian keyboard writes no Latin letters. Its keys count as the Latin letters at their places, so that
// shortcuts work there too.
constexpr Key latin_key(Key written, Key place) {
  constexpr Key BEYOND_LATIN{0x250};
  return written >= BEYOND_LATIN && written < Key::left && place != Key::none ? place : written;
}
enum class MouseButton { left = 1, right, middle, back, forward };
enum class PadButton {
  a,
  b,
  x,
  y,
  back,
  guide,
  start,
  left_stick,
  right_stick,
  left_shoulder,
  right_shoulder,
  up,
  down,
  left,
  right,
};
enum class PadAxis { left_x, left_y, right_x, right_y, left_trigger, right_trigger };

struct InputEvent {
  enum class Type {
    key,
    text,
    mouse_button,
    wheel,
    motion,  // keyboard and mouse
    touch,
    touch_drag,  // touch; if no early listener takes it, it also arrives as the left button
    pad_button,
    pad_axis,
    back,  // the system's back request
  };
  Type type = Type::motion;
  bool pressed = false, repeat = false;

  Key key = Key::none;
  Key position_key = Key::none;  // the key's place on the keyboard, named as on a US layout
  bool shift = false, control = false, alt = false, super = false;
  std::string text;  // typed text

  MouseButton button = MouseButton::left;
  bool double_press = false;  // the same click, tap, key or pad button has pressed just before
  // Far outside of every control. The pointer is here before its first event, and while no finger is down.
  static constexpr Vec2 NOWHERE{-8192, -8192};
  Vec2 position;            // in the space of the control that gets it; in early and late input: of the stage
  Vec2 global;              // of the stage
  Vec2 relative;            // motion since the last event; the wheel's steps (y up is positive)
  bool left_held = false;   // of a motion
  bool from_touch = false;  // a pointer event made from a touch
  int finger = 0;

  int device = 0;
  PadButton pad_button = PadButton::a;
  PadAxis axis = PadAxis::left_x;
  float strength = 0;         // of an axis, -1 to 1
  float strength_before = 0;  // at the last event of this axis; Stage fills it in

  void take() { taken = true; }  // stops the event here
  bool taken = false;

  bool left_press() const { return type == Type::mouse_button && button == MouseButton::left && pressed; }
  bool left_release() const { return type == Type::mouse_button && button == MouseButton::left && !pressed; }
  // Not a real release: the system, a scrolling list or a dialog has taken the press away.
  bool lost_release() const { return left_release() && global == NOWHERE; }
  bool right_press() const { return type == Type::mouse_button && button == MouseButton::right && pressed; }
};

// A key, button or stick direction that triggers an action.
struct Binding {
  enum class Kind { key, position_key, pad_button, pad_axis } kind = Kind::key;
  Key key = Key::none;
  bool shift = false, control = false, alt = false;
  PadButton pad_button = PadButton::a;
  PadAxis axis = PadAxis::left_x;
  int direction = 1;
  bool operator==(const Binding&) const = default;
};

// Named actions and their bindings. Built in are "ui_left", "ui_right", "ui_up", "ui_down", "ui_accept", "ui_cancel",
// "ui_next" and "ui_previous", with the usual keys and pad buttons.
class Actions {
 public:
  // Defining actions
  static void add(std::string_view action, float dead_zone = 0.5f);  // an existing action keeps its bindings
  static void bind(std::string_view action, Binding binding);
  static void clear_bindings(std::string_view action);
  static bool exists(std::string_view action);
  static const std::vector<Binding>& bindings(std::string_view action);

  // What an event means. The event may have more modifiers than the binding asks for, unless `exact`.
  static bool matches(const InputEvent& event, std::string_view action, bool exact = false);
  static bool pressed(const InputEvent& event, std::string_view action, bool allow_repeat = false, bool exact = false);
  static bool released(const InputEvent& event, std::string_view action);

  // What is held now
  static bool held(std::string_view action);
  static float strength(std::string_view action);  // 0 to 1; a stick within the dead zone is 0
  static void note(InputEvent& event);             // Stage passes every event here, to keep the two above up to date
  static void release_all();                       // the window has lost the keyboard

  static std::string key_name(Key key);  // "Enter", "A"
  static void reset();                   // the built-in actions only, nothing held
};

// Gamepads that are connected.
class Pads {
 public:
  struct Pad {
    int device;
    std::string name;  // as the system reports it; may be empty
  };
  static const std::vector<Pad>& connected();
  static std::string name(int device);
  static Signal<int, bool>& on_changed();  // device, connected
  static void connect(int device, std::string name);
  static void disconnect(int device);
  static void reset();
};

}  // namespace qm
