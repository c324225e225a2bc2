// What fingers need: bigger controls, room around them, and how far a finger may move before it means something else.
// Every screen passes its sizes through `scaled`. Sizes are interface units unless they are called pixels.
#pragma once

#include <algorithm>
#include <cmath>
#include <memory>

#include "base/geometry.h"
#include "base/platform.h"

namespace qm {

class Button;
class Control;
struct InputEvent;

class TouchKit {
 public:
  static constexpr float MIN_TARGET_DP = 48;  // the least a finger can hit, in density-independent units
  static constexpr float MAX_TARGET = 76, MIN_TARGET_FLOOR = 44;  // the same in interface units is held between these
  static constexpr float TOUCH_LIFT = 28;  // a dragged thing above the finger, if the grabbed point is known
  static constexpr float DRAG_LIFT = 56;   // and when it is not
  static constexpr float TAP_SLOP = 20;
  static constexpr Vec2 REFERENCE_VIEWPORT{1920, 1080};
  static constexpr float UI_SCALE = 1.3f, CARD_BOOST = 1.3f, HAND_BOOST = 1.2f, SPELL_BOOST = 1.5f;
  static constexpr float PICKUP_RISE_DP = 18, PICKUP_RISE_FLOOR = 28, PICKUP_RATIO = 0.75f, SCRUB_HYSTERESIS = 0.2f;

  // Sizes. Tests and tools decide with `force_touch_device` whether this is a touch device.
  static bool is_touch() { return is_touch_device(); }
  static bool grows() { return is_touch() && !is_phone(); }  // on phones all units are larger already
  static float ui_scale() { return grows() ? UI_SCALE : 1; }
  static float scaled(float value) { return value * ui_scale(); }
  static float scaled_whole(float value) { return round_half_away(scaled(value)); }
  static Vec2 scaled_size(Vec2 size) { return size * ui_scale(); }
  static float card_boost() { return grows() ? CARD_BOOST : 1; }
  static float list_boost() { return is_phone() ? PHONE_LIST : card_boost(); }  // of cards in lists
  static float hand_boost() { return grows() ? HAND_BOOST : 1; }
  static float spell_boost() { return grows() ? SPELL_BOOST : 1; }

  // Phones: windows with a short side of less than PHONE_DP, upright or with a touch screen. There the interface is so
  // much larger that the short side has PHONE_SIDE units, whatever its pixels; PHONE_TEXT is the smallest text that is
  // read at arm's length, PHONE_TARGET (7 mm) what a finger hits. Screens across are laid out for 16:9 and longer; a
  // window squatter than that shows all of it smaller.
  static constexpr float PHONE_DP = 500, PHONE_SIDE = 640, PHONE_TEXT = 18, PHONE_TARGET = 66, PHONE_LIST = 1.27f;
  static bool is_phone();
  static bool is_tablet();  // a larger touch screen, also where a match counts it as a phone
  static bool is_upright_phone();
  // The forms of a window. What is built for one of them is built anew when an open window takes another.
  enum class Form { usual, phone_across, phone_upright };
  static Form form() {
    return !is_phone() ? Form::usual : is_upright_phone() ? Form::phone_upright : Form::phone_across;
  }
  static float unit_scale(Vec2 window_pixels);  // the stage asks for every size of the window
  // A match has one form for all upright windows: while one is open, they count as phones.
  static void enlarge_upright(bool on);
  static float readable(float text_size) { return is_phone() ? std::max(text_size, PHONE_TEXT) : text_size; }
  static float pressable(float side) { return is_phone() ? std::max(side, PHONE_TARGET) : side; }

  // The screen: pixels for one interface unit as the usual window has them, and interface units for a
  // density-independent one (160 dots per inch)
  static float stretch_scale(Vec2 window_pixels, Vec2 layout = REFERENCE_VIEWPORT);
  static float dp();

  // Buttons that a finger can hit
  static float min_target(float dots_per_inch, float scale);
  static float current_min_target();
  static bool ensure_target(Button& button, float side);  // true when it had to grow

  // Dragging. `grab` is where on the thing the drag began, as a share of its size; less than 0: not known.
  static Vec2 grab_fraction(Vec2 point, Vec2 size);
  static std::unique_ptr<Control> preview(std::unique_ptr<Control> ghost, Vec2 ghost_size, Vec2 grab = {-1, -1});
  static float pickup_rise();  // how far up a finger moves to take a card out of the hand
  static float pickup_ratio() { return is_phone() ? 0.5f : PICKUP_RATIO; }  // and at least this share of its way aside
  static float tap_slop();  // a press and release no farther apart are a tap

  // Safe area and virtual keyboard. `free`: what the device keeps free at each side of the window, in pixels.
  static Sides safe_insets(const Sides& free, Vec2 window_pixels, Vec2 layout = REFERENCE_VIEWPORT);  // less the bars
  static Sides safe_insets_filled(const Sides& free, Vec2 window_pixels);  // for a layout that fills the window
  static float keyboard_shift(float field_bottom, float keyboard_top, float margin = 16);
  static inline Sides insets;  // of the screen that was adapted last

  static InputEvent back_event();  // what the system's back button stands for: the escape key
};

}  // namespace qm
