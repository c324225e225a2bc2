// A banner that asks to turn the device while the window is taller than wide.
#pragma once

#include <optional>
#include <string>

#include "scene/widgets.h"

namespace qm {

class RotateHint : public Panel {
 public:
  static constexpr std::string_view NAME = "RotateHint", DISMISS_NAME = "DismissRotateHint";
  static constexpr float PORTRAIT_RATIO = 1.1f;

  static bool needed(Vec2 window);
  static RotateHint& attach(Control& host, std::string text_key = "battle.rotate_device");

  explicit RotateHint(std::string text_key);
  void entered() override;
  void dismiss();                         // for good
  void stand_on(std::optional<float> y);  // where its lower edge lies; none: near that of the window

  const std::string text_key;
  Label* label = nullptr;
  Button* dismiss_button = nullptr;

 private:
  void _refresh();
  bool _dismissed = false;
  std::optional<float> _floor;
};

}  // namespace qm
