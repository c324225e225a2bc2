// Baked light for the 3D table: when the board is built, each corner of a solid gets its color from the facet's
// direction and its distance to the fires. No lighting is computed during play.
#pragma once

#include <vector>

#include "cardkit/facets.h"
#include "scene/space/shape3d.h"

namespace qm {

class TableLight {
 public:
  static const Ramp GOLD, IRON, BRONZE, STONE;
  std::vector<Vec3> fires;  // where they burn

  // Adds a shape as it is lit at `place`. `glow`: the shape shines by itself in this color.
  void add(const Shape3D& shape, const Transform3D& place, const Ramp& ramp);
  void add(const Shape3D& shape, const Transform3D& place, Color glow) { add_glowing(shape, place, glow, glow); }
  void add_glowing(const Shape3D& shape, const Transform3D& place, Color foot, Color top);
  // A bar cut into `pieces` along its longer side, so that the light of a near fire can fade along it. `flat`: the
  // share of its width that the top takes between two slopes.
  void add_bar(Vec3 middle, Vec3 size, const Ramp& ramp, float flat = 1, int pieces = 1);
  Shape3DRef lit() const { return Shape3D::triangles(_corners); }  // everything added so far, as one shape

 private:
  Color _at(Vec3 place, Vec3 normal, const Ramp& ramp) const;
  std::vector<Shape3D::Corner> _corners;
};

}  // namespace qm
