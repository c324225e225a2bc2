// How far a player has mastered a card: its stars in lists, and the panel with objectives and rewards.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "scene/widgets.h"

namespace qm {

struct MasteryProgress {
  int level = 0, levels = 0;
  int64_t xp = 0, floor = 0, next = 1;  // total; where this level and the next one begin
  bool maxed() const { return level >= levels; }

  static MasteryProgress of(const std::string& item);
};

class MasteryViews {
 public:
  static std::unique_ptr<Control> stars(const std::string& item, float font_size = 15);  // null without a collection
  static std::unique_ptr<ProgressBar> bar(const MasteryProgress& progress, float height);
  static std::unique_ptr<Control> panel(const std::string& item);
  static bool can_invest(const std::string& item);  // there is a copy, and its mastery needs one
};

}  // namespace qm
