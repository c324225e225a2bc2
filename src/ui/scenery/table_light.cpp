#include "ui/scenery/table_light.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>

namespace qm {

namespace {

constexpr std::array<float, 6> FACING = {-1, -0.5f, 0, 0.5f, 0.85f, 1};
constexpr Ramp ramp(const std::array<std::string_view, 6>& colors) {
  return {FACING,
          {Color::hex(colors[0]), Color::hex(colors[1]), Color::hex(colors[2]), Color::hex(colors[3]),
           Color::hex(colors[4]), Color::hex(colors[5])}};
}
const Vec3 TABLE_LAMP = glm::normalize(Vec3(-0.5f, 0.55f, -0.67f));

}  // namespace

const Ramp TableLight::GOLD = ramp({"2f2111", "58411b", "9d752d", "e1b968", "efd499", "faefd9"});
const Ramp TableLight::IRON = ramp({"07060e", "12111f", "25253d", "474a6b", "7a7fa6", "c2c7e6"});
const Ramp TableLight::BRONZE = ramp({"0d0808", "1f1410", "3d2a1c", "6b4a2a", "a87a44", "e6bf80"});
const Ramp TableLight::STONE = ramp({"08070f", "13132a", "272845", "474b74", "737aab", "b0b7de"});

Color TableLight::_at(Vec3 place, Vec3 normal, const Ramp& ramp) const {
  constexpr float REACH = 2.1f, HALF = 0.62f;
  constexpr Color FIRE{1, 0.6f, 0.28f};
  const Color own = ramp.at(1.15f * (glm::dot(normal, TABLE_LAMP) - 0.14f));
  Color lit = own;
  for (const Vec3 fire : fires) {
    const Vec3 way = fire - place;
    const float far = glm::length(way);
    if (far >= REACH) continue;
    const float facing = std::max(glm::dot(normal, way / std::max(far, 0.001f)), 0.0f);
    const float light = 0.42f * (0.15f + 0.85f * facing) / (1 + 3 * far / HALF * far / HALF) * (1 - far / REACH);
    lit.r += FIRE.r * light * (0.25f + 1.6f * own.r);
    lit.g += FIRE.g * light * (0.25f + 1.6f * own.g);
    lit.b += FIRE.b * light * (0.25f + 1.6f * own.b);
  }
  return {std::min(lit.r, 1.0f), std::min(lit.g, 1.0f), std::min(lit.b, 1.0f)};
}

void TableLight::add(const Shape3D& shape, const Transform3D& place, const Ramp& ramp) {
  const std::vector<uint32_t>& indices = shape.indices();
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    Vec3 at[3];
    for (int k = 0; k < 3; ++k) at[k] = Vec3(place * glm::vec4(shape.corners()[indices[i + k]].position, 1));
    const Vec3 normal = glm::cross(at[1] - at[0], at[2] - at[0]);
    if (const float area = glm::length(normal); area > 0)
      for (const Vec3 corner : at) _corners.push_back({corner, {}, _at(corner, normal / area, ramp), normal / area});
  }
}

void TableLight::add_glowing(const Shape3D& shape, const Transform3D& place, Color foot, Color top) {
  float low = 0, high = 0;
  for (const Shape3D::Corner& corner : shape.corners())
    low = std::min(low, corner.position.y), high = std::max(high, corner.position.y);
  for (const uint32_t index : shape.indices()) {
    const Vec3 at = shape.corners()[index].position;
    _corners.push_back(
        {Vec3(place * glm::vec4(at, 1)), {}, foot.mixed(top, (at.y - low) / std::max(high - low, 0.001f))});
  }
}

void TableLight::add_bar(Vec3 middle, Vec3 size, const Ramp& ramp, float flat, int pieces) {
  constexpr float SHOULDER = 0.45f;  // of the height, where a slope begins
  const bool across = size.x >= size.z;
  const float length = (across ? size.x : size.z) / static_cast<float>(pieces), half = (across ? size.z : size.x) / 2,
              high = size.y / 2, slope = flat < 1 ? (SHOULDER * 2 - 1) * high : high;
  const Polygon cut = {{-half, -high},      {-half, slope}, {-half * flat, high},
                       {half * flat, high}, {half, slope},  {half, -high}};
  std::vector<Vec3> points;
  const auto at = [&](Vec2 point, float along) {
    return across ? Vec3(along, point.y, point.x) : Vec3(point.x, point.y, along);
  };
  for (size_t i = 1; i < cut.size(); ++i) {
    const Vec3 a = at(cut[i - 1], -length / 2), b = at(cut[i], -length / 2), c = at(cut[i], length / 2),
               d = at(cut[i - 1], length / 2);
    points.insert(points.end(), {a, b, c, a, c, d});
  }
  for (const float end : {-length / 2, length / 2})
    for (size_t i = 2; i < cut.size(); ++i)
      points.insert(points.end(), {at(cut[0], end), at(cut[i - 1], end), at(cut[i], end)});
  const Shape3DRef piece = Shape3D::facets(points);
  const Vec3 step = across ? Vec3(length, 0, 0) : Vec3(0, 0, length);
  Vec3 place = middle - step * (static_cast<float>(pieces - 1) / 2);
  for (int i = 0; i < pieces; ++i, place += step) add(*piece, glm::translate(Transform3D(1), place), ramp);
}

}  // namespace qm
