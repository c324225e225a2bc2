// The parts that screens of progress are made of: chips, rewards, stars, bars that fill, highlights and the time left.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "base/json_fwd.h"
#include "scene/widgets.h"

namespace qm {

class ProgressUI {
 public:
  static constexpr Color GOLD{0.96f, 0.78f, 0.35f}, DUST{0.6f, 0.8f, 1}, PACK{0.78f, 0.5f, 1}, PRESET{1, 0.55f, 0.8f};
  static constexpr Color XP{0.5f, 0.9f, 0.65f}, STAR_ON{1, 0.8f, 0.3f}, STAR_OFF{1, 1, 1, 0.16f};

  // Chips
  static std::unique_ptr<Panel> chip(std::string text, Color color, bool filled = false, float font_size = 15);
  static Color reward_color(const Json& reward);
  static std::unique_ptr<Panel> reward_chip(const Json& reward, float font_size = 15);

  // Progress
  static std::unique_ptr<Row> stars(int level, int total, float font_size = 18);
  static std::unique_ptr<ProgressBar> plain_bar(Color color);
  // Grows from `from` (less than 0: from `low`) to the value when motion is on.
  static std::unique_ptr<ProgressBar> bar(Color color, double value, double high, float height = 12, double low = 0,
                                          double from = -1);
  struct LevelProgress {
    int64_t xp, needed;  // towards the player's next level
  };
  static LevelProgress level_progress();
  static std::unique_ptr<ProgressBar> level_bar(float height, float shown = 0);  // grows from what the last one showed
  static std::string time_left(int64_t end_ms, double now_seconds = -1);         // now: less than 0 is the clock's

  // Highlights
  static void pulse(Control& control, float strength = 0.35f);  // without end
  static std::unique_ptr<Panel> card_panel(Color accent, bool glow = false);
};

}  // namespace qm
