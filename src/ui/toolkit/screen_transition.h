// The look of a change of screens: the wipe that sweeps over the window, and a card with a title for special moments.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "scene/control.h"

namespace qm {

class ScreenTransition {
 public:
  static constexpr std::string_view SHADER = "screen_wipe";
  static constexpr float START = 0, END = 1;  // progress of the wipe: nothing covered, all covered
  static constexpr float TITLE_PATTERN_CELL = 34;
  static constexpr int TITLE_TEXT_SIZE = 84, TITLE_SUB_SIZE = 30;

  static MaterialRef material();  // null where shaders cannot be used
  static void apply(const MaterialRef& material, float progress);
  // Covers its parent. Without a color it takes the theme's accent.
  static std::unique_ptr<Control> title_card(const std::string& text, std::optional<Color> accent = std::nullopt,
                                             const std::string& subtitle = "");
};

}  // namespace qm
