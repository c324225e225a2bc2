// The large titles of ceremonies, transitions and menus, and the size at which one fits its room.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "scene/widgets.h"

namespace qm {

class DisplayName {
 public:
  static constexpr Color OUTLINE_COLOR{0.02f, 0.015f, 0.06f}, SHADOW_COLOR{0, 0, 0.03f, 0.6f};

  // Without a color they take the theme's present text color.
  static std::unique_ptr<Label> make(std::string text, float size = 72, std::optional<Color> color = std::nullopt);
  static void configure(Label* label, std::string text, float size = 72, std::optional<Color> color = std::nullopt);
  static int fit_size(std::string_view text, float room, int base, int minimum = 30);
};

}  // namespace qm
