/*
 * Builds the table from profiles turned around the upright axis, in three items: dimmed stone
 * steps, a lit rim with an ink floor, and a flat square that adds the light of the runes. The
 * constructor settles all the geometry. Later calls change only the rim's tint and the rune
 * material's values, so they are cheap enough for an animation.
 */
#include "ui/packs/pack_dais.h"

#include <algorithm>
#include <vector>

#include "cardkit/livery.h"
#include "ui/scenery/table_light.h"

namespace qm {

PackDais::PackDais(const Measures& m) {
  name = "PackDais";
  // Points of the profile (radius, height), upward along the outside, in widths of the rim from its upper outer edge
  const auto turned = [&](std::initializer_list<Vec2> rows) {
    // The clamp at radius 0 lets TO_MIDDLE, a thousand rims inward, close the floor at the axis
    // whatever the size of the table.
    std::vector<Vec2> placed;
    for (const Vec2 row : rows) placed.push_back({std::max(0.0f, m.radius + row.x * m.rim), m.top + row.y * m.rim});
    return Shape3D::turned(placed, m.sides);
  };
  constexpr Color INK{0.036f, 0.03f, 0.072f};
  constexpr float GROUND = -0.25f, TO_MIDDLE = -1e3f;
  const float step = m.step;
  constexpr Color DUSK{0.5f, 0.44f, 0.62f};  // keeps the steps darker than what stands on them
  TableLight steps, light;
  steps.add(*turned({{2.7f * step, -5}, {2.4f * step, -2.9f}, {0.3f, -2.4f}}), Transform3D(1), TableLight::STONE);
  steps.add(*turned({{0.7f * step, -2.6f}, {0, -1}}), Transform3D(1), TableLight::STONE);
  auto& stone = add<Item3D>(steps.lit());
  stone.solid = true, stone.tint = DUSK;
  light.add(*turned({{0, -1.05f}, {0.08f, -0.8f}}), Transform3D(1), Livery::CUT);
  light.add(*turned({{0, -0.8f}, {0.04f, -0.35f}, {-0.35f, 0}, {-0.6f, 0}, {-1, GROUND}}), Transform3D(1),
            TableLight::GOLD);
  light.add(*turned({{-1, GROUND}, {-1.16f, GROUND}}), Transform3D(1), Livery::CUT);
  light.add(*turned({{-1.16f, GROUND}, {TO_MIDDLE, GROUND}}), Transform3D(1), INK);
  _rim = &add<Item3D>(light.lit());
  _rim->solid = true;

  // The ink begins 1.16 rims inside the outer edge, so the square's inscribed circle meets that
  // edge. Its small lift keeps it from lying in the same plane as the ink.
  const float inside = 2 * (m.radius - 1.16f * m.rim);
  auto& written = add<Item3D>(Shape3D::flat({inside, inside}));
  written.position.y = m.top + GROUND * m.rim + 0.005f, written.blend = Blend::add;
  runes = written.material = Material::load("pack_rune_ring");
  written.visible = runes != nullptr;
}

void PackDais::set_color(Color accent) {
  if (runes) runes->set("color", accent);
}

void PackDais::flash(float share) {
  const float bright = 1 + 0.5f * share;
  _rim->tint = {bright, bright, bright};
  if (runes) runes->set("flare", share);
}

}  // namespace qm
