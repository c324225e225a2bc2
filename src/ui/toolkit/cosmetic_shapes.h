// The emblems of avatars, drawn from points, arcs and discs, so that they are sharp at every size.
#pragma once

#include <string_view>

#include "core/player/cosmetics.h"
#include "scene/canvas.h"

namespace qm {

class CosmeticShapes {
 public:
  static constexpr const auto& GLYPHS = COSMETIC_GLYPHS;

  // The outline around (0, 0) with radius 1; empty for those that are drawn with strokes
  static const Polygon& unit_polygon(std::string_view glyph);
  static void draw(Canvas& canvas, std::string_view glyph, Vec2 center, float radius, Color color);
};

}  // namespace qm
