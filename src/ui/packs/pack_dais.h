// The round table under the packs of a 3D scene: a rim of cut gold on steps of stone, ink on top, and runes in the
// light of a finish.
#pragma once

#include "scene/space/item3d.h"
#include "scene/space/node3d.h"

namespace qm {

class PackDais : public Node3D {
 public:
  struct Measures {
    float radius, rim, top;  // of the gold rim: its outer edge, its width, and the height of its top
    int sides;
    float step = 1;  // width of the stone below, in rims
  };
  explicit PackDais(const Measures& measures);
  void set_color(Color accent);  // of its runes
  void flash(float share);       // light of a burst, 0 to 1

  MaterialRef runes;  // may be null

 private:
  Item3D* _rim;
};

}  // namespace qm
