// A number or short text that pops up over a unit or a panel, rests, rises and fades.
#pragma once

#include <string>
#include <string_view>

#include "scene/widgets.h"

namespace qm {

class DamageNumber : public Label {
 public:
  static constexpr double HOLD = 0.35, RISE = 0.75;
  static constexpr float LINE_WIDTH = 400, SENTENCE_FONT = 26;  // longer texts wrap and get this font size
  // `category` is one of TextColors, `weight` sets the font size, `sway` (-1 or 1) is the side to which the text leans.
  static DamageNumber& spawn(Control& host, const Control& anchor, const std::string& text, std::string_view category,
                             int weight, Vec2 offset = {}, double pace = 1, float sway = 1);
  explicit DamageNumber(std::string text) : Label(std::move(text)) {}
};

}  // namespace qm
