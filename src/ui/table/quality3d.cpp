/*
 * Picks one of two fixed budgets for card pictures and works out the memory of a full pool.
 */
#include "ui/table/quality3d.h"

#include "core/player/match_config.h"
#include "ui/board/slot_view.h"

namespace qm {

const QualityProfile& Quality3D::profile(std::string_view level) {
  static constexpr QualityProfile GREAT{2, 32, 4, true, true, true}, SMALL{1, 24, 2, false, false, false};
  return (level.empty() ? MatchConfig::saved_quality() : level) == LOW ? SMALL : GREAT;
}

size_t Quality3D::texture_bytes(std::string_view level) {
  const QualityProfile& use = profile(level);
  const Vec2 pixels = SlotView::SIZE * static_cast<float>(use.face_scale);
  // Four bytes a pixel: 32 pictures of fourfold area against 24 make high cost over five times as
  // much as low.
  return static_cast<size_t>(pixels.x) * static_cast<size_t>(pixels.y) * 4 * static_cast<size_t>(use.pool);
}

}  // namespace qm
