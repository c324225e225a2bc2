#include "ui/progress/conquest_layout.h"

namespace qm {

namespace {

constexpr float WIGGLE = 0.16f;                   // of a region's width, to both sides in turn
constexpr float TALL_INSET = 90, INSET = 70;      // kept free at both ends of a region
constexpr float TALL_LIFT = 6, TALL_SWAY = 0.4f;  // captions need room below; rows sway less than columns

}  // namespace

ConquestPoints layout_points(const std::vector<ConquestRegion>& regions, Vec2 map, bool tall, float scale) {
  ConquestPoints points;
  const auto count = static_cast<float>(regions.size());
  for (size_t i = 0; i < regions.size(); ++i) {
    const Vec2 share = tall ? Vec2(1, 1 / count) : Vec2(1 / count, 1);
    const Vec2 size = map * share;
    const auto place = static_cast<float>(i);
    const Rect rect = tall ? Rect(0, size.y * place, size.x, size.y) : Rect(size.x * place, 0, size.x, size.y);
    points.regions.push_back(rect);
    const std::vector<ConquestNode>& nodes = regions[i].nodes;
    for (size_t j = 0; j < nodes.size(); ++j) {
      float along = (static_cast<float>(j) + 0.5f) / static_cast<float>(nodes.size());
      if (i % 2 == 1) along = 1 - along;
      const float wiggle = nodes.size() == 1 ? 0 : j % 2 == 0 ? WIGGLE : -WIGGLE;
      points.nodes[nodes[j].challenge] =
          tall ? Vec2(rect.position.x + TALL_INSET * scale + (size.x - 2 * TALL_INSET * scale) * along,
                      rect.center().y - TALL_LIFT * scale + size.y * wiggle * TALL_SWAY)
               : Vec2(rect.center().x + size.x * wiggle,
                      rect.position.y + INSET * scale + (size.y - 2 * INSET * scale) * along);
    }
  }
  return points;
}

}  // namespace qm
