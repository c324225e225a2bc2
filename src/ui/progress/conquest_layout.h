// The places of regions and nodes on the conquest path's map. The path winds: every second region runs backwards.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/geometry.h"
#include "core/player/conquest_path.h"

namespace qm {

struct ConquestPoints {
  std::vector<Rect> regions;                       // in their order
  std::map<std::string, Vec2, std::less<>> nodes;  // challenge -> the middle of its node
};

// `tall`: regions lie one below the other, not side by side. `scale`: of the nodes, compared with usual controls.
ConquestPoints layout_points(const std::vector<ConquestRegion>& regions, Vec2 map, bool tall, float scale = 1);

}  // namespace qm
