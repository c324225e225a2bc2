// A banner that asks the player to turn the device, in upright windows of screens that work better across. Once
// dismissed it stays away while that screen is open.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "scene/widgets.h"
#include "ui/toolkit/screen.h"

namespace qm {

class RotateHint : public Panel {
 public:
  static constexpr std::string_view NAME = "RotateHint";
  static constexpr float PORTRAIT_RATIO = Screen::TALL;  // height of an upright window, at least, in widths

  explicit RotateHint(std::string key);
  static RotateHint& attach(Control& host, std::string key = "battle.rotate_device");
  static bool needed(Vec2 window) { return window.x > 0 && window.y > PORTRAIT_RATIO * window.x; }
  void refresh();  // shows it where it is needed, and places it
  void dismiss();

  std::function<bool()> gains;  // whether turning changes anything; unset: it does
  std::function<float()> foot;  // where it ends on its host; unset: a little above the lower edge

  const std::string text_key;  // of what it says
  Label* label;
  Button* dismiss_button;

  void entered() override;
  void input(InputEvent& event) override;
  void late_input(InputEvent& event) override;

 private:
  bool _dismissed = false;
};

}  // namespace qm
