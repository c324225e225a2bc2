// The ranks as every screen shows them: names, colors, the emblem, and what a ranked match has changed. A rank is the
// server's record {"tier", "division", "points", "index"}; any of them may be missing.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "base/color.h"
#include "base/json.h"
#include "scene/widgets.h"

namespace qm {

class RankEmblem : public Control {
 public:
  RankEmblem(std::string tier, int division, float width, bool lit = true);
  void breathe();  // glows and fades, without end
  void draw(Canvas& canvas) override;

  const std::string tier;
  const int division;  // 0: no numeral
  const bool lit;

 private:
  float _glow = 0;
};

class RankedUI {
 public:
  static Color tier_color(std::string_view tier);  // muted for an unknown one
  static std::string tier_name(std::string_view tier);
  static std::string tier_in(const Json& rank);
  static std::string rank_name(const Json& rank);  // "Gold II"
  static std::string progress_text(const Json& rank, int64_t points_per_division);
  static std::unique_ptr<RankEmblem> emblem(const Json& rank, float width = 96, bool lit = true);
  // Both are the records of "/game/ranked"; the one from before the match may be empty.
  static std::unique_ptr<Panel> change_panel(const Json& before, const Json& after);
};

}  // namespace qm
