// On touch devices it adapts every control that is added anywhere: larger text, buttons a finger can hit, lists that
// move under the finger, screens inside the safe area and above the virtual keyboard. A resting finger shows the
// tooltip that a pointer would. On other devices it does nothing. Lives for the whole run.
#pragma once

#include <set>
#include <vector>

#include "scene/node.h"
#include "scene/widgets.h"

namespace qm {

class TouchHub : public Node {
 public:
  static constexpr float SCROLL_DEADZONE = 16;
  static constexpr double EXPLAINS_AFTER = 0.5;  // seconds of holding
  // Marks: what was done to a control, so that it is done once. A screen that chooses its own font sizes for touch sets
  // the first one; a button that has its own area for fingers sets the last one.
  static constexpr std::string_view FONT_SCALED = "touch_font_scaled", SAFE_APPLIED = "touch_safe_applied",
                                    BLED = "touch_bled", OWN_TARGET = "touch_own_target";

  TouchHub();
  void entered() override;
  void early_input(InputEvent& event) override;
  void update(double dt) override;
  bool active() const { return _active; }

  // What it does to controls
  static void let_scroll_through(Control& control);
  static void scale_fonts(Control& control);
  static void apply_safe_area(Control& screen);
  static void apply_insets(Control& screen, const Sides& insets);
  static void bleed_backdrop(Control& backdrop);
  static bool covers_screen(const Control& control);
  void park_pointer() const;

 private:
  void _adapt_added();
  static void _prepare(Control& control);
  void _follow_window();
  struct Scaled;
  static void _take_back(Control& control);
  float _wanted_shift(const Control& screen) const;
  void _follow_finger(const InputEvent& event);
  static bool _has_tooltip(Vec2 at);
  void _explain();
  bool _active = false, _phone = false;  // `_phone`: when the window changed last
  float _shift = 0;                      // of the screen, up, for the keyboard
  std::set<int> _fingers;                // that are down
  Vec2 _rests_at;                        // position of the only finger
  bool _explains = false;                // while it cancels a touch for a tooltip
  uint32_t _touches = 0;                 // counts touches, and fingers that moved on
  std::vector<Ref<Control>> _added;      // in this step
};

}  // namespace qm
