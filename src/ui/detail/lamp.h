// The one lamp that shines on a screen, up and to the left.
#pragma once

#include "scene/canvas.h"

namespace qm {

inline void draw_lamp(Canvas& canvas, Vec2 middle, Vec2 reach, Color light) {
  constexpr int STEPS = 40;
  const Polygon rim = shapes::ellipse({middle - reach / 2, reach}, STEPS);
  std::vector<Vertex> fan;
  for (int i = 0; i < STEPS; ++i)
    for (const Vertex& corner : {Vertex{middle, {}, light}, Vertex{rim[i], {}, light.with_alpha(0)},
                                 Vertex{rim[(i + 1) % STEPS], {}, light.with_alpha(0)}})
      fan.push_back(corner);
  canvas.triangles(fan, nullptr, Blend::add);
}

}  // namespace qm
