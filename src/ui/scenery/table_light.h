// The light of the table, worked out once: a body that stands there gets its colour on each corner when the board is
// built, from where each facet turns and how near the fires are. No lamp burns while one plays.
#pragma once

#include <vector>

#include "cardkit/facets.h"
#include "scene/space/shape3d.h"

namespace qm {

class TableLight {
 public:
  static const Ramp GOLD, IRON, BRONZE, STONE;
  std::vector<Vec3> fires;  // where they burn

  // Adds a shape as it looks there. `glow`: it shines by itself in this colour.
  void add(const Shape3D& shape, const Transform3D& place, const Ramp& ramp);
  void add(const Shape3D& shape, const Transform3D& place, Color glow) { add_glowing(shape, place, glow, glow); }
  void add_glowing(const Shape3D& shape, const Transform3D& place, Color foot, Color top);
  // A bar along its longer side, cut into pieces: light of a near fire could not fade along one. `flat`: how much of
  // its width the top takes between two slopes.
  void add_bar(Vec3 middle, Vec3 size, const Ramp& ramp, float flat = 1, int pieces = 1);
  Shape3DRef lit() const { return Shape3D::triangles(_corners); }  // all that was added, as one

 private:
  Color _at(Vec3 place, Vec3 normal, const Ramp& ramp) const;
  std::vector<Shape3D::Corner> _corners;
};

}  // namespace qm
