// Small parts that many screens share: round badges with a number, rows of pips, colors and bars of health.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "scene/widgets.h"

namespace qm {

class UIWidgets {
 public:
  static constexpr Color BADGE_TEXT{0.08f, 0.08f, 0.1f};  // dark, on the colored disc

  // Badges. One that shows a changed number is a dark disc with a ring, number and marker in the tone's color.
  static std::unique_ptr<Panel> badge(std::string text, Color color, float text_size, float diameter,
                                      Color text_color = BADGE_TEXT);
  static void set_badge(Panel& badge, std::string text, Color color, float diameter, float text_size);
  static void set_stat_badge(Panel& badge, std::string text, Color base, std::string_view tone, float diameter,
                             float text_size, Color plain_text = BADGE_TEXT);
  static Label& marker_of(Panel& badge);

  // Pips
  static std::unique_ptr<Row> pip_row(float separation = 4);
  static void fill_pips(Control& row, int count, int lit, Color color, float diameter);

  // Health
  static Color health_color(int value, int maximum);
  static void style_bar(ProgressBar& bar, Color fill);
};

}  // namespace qm
