// Light around a point, fading out over an ellipse: the lamp of a screen, and anything else that glows there.
#pragma once

#include "scene/canvas.h"

namespace qm {

inline void draw_lamp(Canvas& canvas, Vec2 middle, Vec2 reach, Color light, Blend blend = Blend::add) {
  constexpr int STEPS = 40;
  const Polygon rim = shapes::ellipse({middle - reach / 2, reach}, STEPS);
  std::vector<Vertex> fan;
  for (int i = 0; i < STEPS; ++i)
    for (const Vertex& corner : {Vertex{middle, {}, light}, Vertex{rim[i], {}, light.with_alpha(0)},
                                 Vertex{rim[(i + 1) % STEPS], {}, light.with_alpha(0)}})
      fan.push_back(corner);
  canvas.triangles(fan, nullptr, blend);
}

}  // namespace qm
