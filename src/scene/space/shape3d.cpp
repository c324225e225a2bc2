/*
 * Builds triangle meshes in memory and sends them to the graphics card when they are first drawn.
 * The round kinds collect walls and lids in a `Turned`, and every kind ends in `triangles`, which
 * makes the shape. Kinds built from sizes list their corners counterclockwise as seen from
 * outside, so a change to an index order can turn faces inside out. The corners stay in memory
 * after sending, which lets `draw` send them again for a new context.
 */
#include "scene/space/shape3d.h"

#include <GLES3/gl3.h>

#include <cmath>
#include <cstddef>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>
#include <glm/mat3x3.hpp>
#include <glm/matrix.hpp>
#include <numeric>

#include "scene/gl_context.h"

namespace qm {

namespace {

constexpr float TURN = glm::two_pi<float>();

// A closed wall around the y axis, from rows of radius and height, the first one the lowest.
struct Turned {
  std::vector<Shape3D::Corner> corners;
  std::vector<uint32_t> indices;

  // Between two rows; the normal leans by `slope` from the radius upward at each row.
  void wall(Vec2 low, Vec2 high, int sides, float low_slope, float high_slope) {
    // Indices count from here, so several walls and lids fit into one list.
    const auto first = static_cast<uint32_t>(corners.size());
    // One column more than there are sides: the last lies on the first but has a u of 1, so the
    // texture closes without running backward. 8 sides make 9 columns, 18 corners.
    for (int i = 0; i <= sides; ++i) {
      const float share = float(i) / float(sides), x = std::sin(share * TURN), z = std::cos(share * TURN);
      const auto add = [&](Vec2 row, float slope, float v) {
        // A slope of 0 points straight out, a quarter turn straight up.
        corners.push_back({{x * row.x, row.y, z * row.x},
                           {share, v},
                           {1, 1, 1},
                           {x * std::cos(slope), std::sin(slope), z * std::cos(slope)}});
      };
      add(low, low_slope, 1), add(high, high_slope, 0);
    }
    for (uint32_t i = 0; i < static_cast<uint32_t>(sides); ++i) {
      const uint32_t at = first + i * 2;
      indices.insert(indices.end(), {at, at + 2, at + 3, at, at + 3, at + 1});
    }
  }

  void lid(float radius, float height, int sides, bool up) {
    // A lid has corners of its own even where it meets a wall, since their normals differ.
    const auto first = static_cast<uint32_t>(corners.size());
    const Vec3 normal(0, up ? 1 : -1, 0);
    corners.push_back({{0, height, 0}, {0.5f, 0.5f}, {1, 1, 1}, normal});
    for (int i = 0; i <= sides; ++i) {
      const float angle = float(i) / float(sides) * TURN, x = std::sin(angle), z = std::cos(angle);
      corners.push_back({{x * radius, height, z * radius}, {0.5f + x / 2, 0.5f + z / 2}, {1, 1, 1}, normal});
    }
    // A fan around the middle corner. The lower lid swaps the outer two, as it is seen from below.
    for (uint32_t i = 1; i <= static_cast<uint32_t>(sides); ++i)
      indices.insert(indices.end(), {first, first + i + (up ? 0 : 1), first + i + (up ? 1 : 0)});
  }
};

// The body's triangles with flat normals, without shared corners.
std::vector<Shape3D::Corner> faceted(const Turned& body) {
  std::vector<Shape3D::Corner> loose;
  // Each triangle gets its own copies, as a shared corner could hold only one normal.
  for (uint32_t index : body.indices) loose.push_back(body.corners[index]);
  for (size_t i = 0; i + 2 < loose.size(); i += 3) {
    const Vec3 normal =
        glm::cross(loose[i + 1].position - loose[i].position, loose[i + 2].position - loose[i].position);
    // A triangle without area, as at the tip of a cone, keeps the normals it had; dividing by 0
    // would give NaN.
    if (const float length = glm::length(normal); length > 0)
      for (size_t k = i; k < i + 3; ++k) loose[k].normal = normal / length;
  }
  return loose;
}

}  // namespace

// ---- Kinds ----

Shape3DRef Shape3D::upright(Vec2 size) {
  const float x = size.x / 2, y = size.y / 2;
  return triangles({{{-x, y, 0}, {0, 0}}, {{x, y, 0}, {1, 0}}, {{x, -y, 0}, {1, 1}}, {{-x, -y, 0}, {0, 1}}},
                   {0, 3, 2, 0, 2, 1});
}

Shape3DRef Shape3D::flat(Vec2 size) {
  const float x = size.x / 2, z = size.y / 2;
  const Vec3 up(0, 1, 0);
  const Color white(1, 1, 1);
  return triangles({{{-x, 0, -z}, {0, 0}, white, up},
                    {{x, 0, -z}, {1, 0}, white, up},
                    {{x, 0, z}, {1, 1}, white, up},
                    {{-x, 0, z}, {0, 1}, white, up}},
                   {0, 3, 2, 0, 2, 1});
}

Shape3DRef Shape3D::box(Vec3 size) {
  std::vector<Corner> corners;
  std::vector<uint32_t> indices;
  for (int side = 0; side < 6; ++side) {
    // Sides 0 and 1 lie on x, 2 and 3 on y, 4 and 5 on z; the even one faces the positive way.
    const int axis = side / 2;
    Vec3 out(0), right(0), up(0);
    out[axis] = side % 2 ? -1 : 1;
    // The top and bottom can't use y as up, so they use z. For the top, up is (0, 0, -1) and the
    // cross product gives (1, 0, 0) as right; the sign of `out.y` keeps the same right for the
    // bottom.
    up[axis == 1 ? 2 : 1] = axis == 1 ? -out.y : 1;
    right = glm::cross(up, out);
    const auto first = static_cast<uint32_t>(corners.size());
    for (const Vec2 at : {Vec2{-1, 1}, Vec2{1, 1}, Vec2{1, -1}, Vec2{-1, -1}})
      corners.push_back(
          {(out + right * at.x + up * at.y) * size * 0.5f, {(at.x + 1) / 2, (1 - at.y) / 2}, {1, 1, 1}, out});
    for (uint32_t i : {0, 3, 2, 0, 2, 1}) indices.push_back(first + i);
  }
  return triangles(std::move(corners), std::move(indices));
}

Shape3DRef Shape3D::cylinder(float top_radius, float bottom_radius, float height, int sides, bool facets) {
  Turned body;
  // Equal radii give 0. A cone with a bottom radius of 1 and a height of 1 leans by atan2(1, 1),
  // an eighth of a turn upward.
  const float slope = std::atan2(bottom_radius - top_radius, height);
  body.wall({bottom_radius, -height / 2}, {top_radius, height / 2}, sides, slope, slope);
  // A radius of 0 is a tip and needs no lid.
  if (top_radius > 0) body.lid(top_radius, height / 2, sides, true);
  if (bottom_radius > 0) body.lid(bottom_radius, -height / 2, sides, false);
  return facets ? triangles(faceted(body)) : triangles(std::move(body.corners), std::move(body.indices));
}

Shape3DRef Shape3D::ring(float inner_radius, float outer_radius, int sides, int around) {
  // Radii of 1 and 3 give a tube of radius 1 whose center runs at 2.
  const float middle = (inner_radius + outer_radius) / 2, thick = (outer_radius - inner_radius) / 2;
  const auto row = [&](float angle) { return Vec2{middle + thick * std::cos(angle), thick * std::sin(angle)}; };
  Turned body;
  for (int i = 0; i < around; ++i) {
    const float from = float(i) / float(around) * TURN, to = float(i + 1) / float(around) * TURN;
    // The angle around the tube is also the lean of its normal, so it serves as the slope.
    body.wall(row(from), row(to), sides, from, to);
  }
  return triangles(std::move(body.corners), std::move(body.indices));
}

Shape3DRef Shape3D::turned(const std::vector<Vec2>& rows, int sides) {
  Turned body;
  // The slopes don't matter here, as `faceted` replaces the normals. Rows must go from the lowest
  // up for the walls to face outward; fewer than two give an empty shape.
  for (size_t i = 0; i + 1 < rows.size(); ++i) body.wall(rows[i], rows[i + 1], sides, 0, 0);
  return triangles(faceted(body));
}

Shape3DRef Shape3D::sphere(float radius, int sides) {
  Turned body;
  const int rows = std::max(2, sides / 2);
  // From a quarter turn below to a quarter above: 8 sides make 4 rows of walls, at -90, -45, 0, 45
  // and 90 degrees.
  const auto angle = [&](int i) { return (float(i) / float(rows) - 0.5f) * TURN / 2; };
  const auto row = [&](float up) { return Vec2{std::cos(up), std::sin(up)} * radius; };
  for (int i = 0; i < rows; ++i) body.wall(row(angle(i)), row(angle(i + 1)), sides, angle(i), angle(i + 1));
  return triangles(std::move(body.corners), std::move(body.indices));
}

Shape3DRef Shape3D::facets(const std::vector<Vec3>& points, Vec3 inside) {
  constexpr float NO_AREA = 1e-10f;
  std::vector<Corner> corners;
  for (size_t i = 0; i + 2 < points.size(); i += 3) {
    Vec3 a = points[i], b = points[i + 1], c = points[i + 2];
    Vec3 normal = glm::cross(b - a, c - a);
    // The product is the square of twice the area, so triangles below about 0.000005 are dropped
    // before `normalize` would divide by nearly 0.
    if (glm::dot(normal, normal) < NO_AREA) continue;
    // A normal that points toward `inside` is turned around, and the corners with it, so points
    // may come in either order. `inside` must lie behind every face.
    if (glm::dot(normal, (a + b + c) / 3.0f - inside) < 0) std::swap(b, c), normal = -normal;
    normal = glm::normalize(normal);
    for (const Vec3& point : {a, b, c}) corners.push_back({point, {0, 0}, {1, 1, 1}, normal});
  }
  return triangles(std::move(corners));
}

Shape3DRef Shape3D::joined(const std::vector<Part>& parts) {
  std::vector<Corner> corners;
  std::vector<uint32_t> indices;
  for (const Part& part : parts) {
    const auto first = static_cast<uint32_t>(corners.size());
    // Keeps normals upright on their faces under uneven scales: stretched by 2 along x, (1, 1, 0)
    // becomes (0.5, 1, 0), then is normalized. A scale of 0 has no inverse.
    const glm::mat3 normals = glm::transpose(glm::inverse(glm::mat3(part.place)));
    for (Corner corner : part.shape->corners()) {
      corner.position = Vec3(part.place * glm::vec4(corner.position, 1));
      corner.normal = glm::normalize(normals * corner.normal);
      corner.color = corner.color * part.color;
      corners.push_back(corner);
    }
    for (uint32_t index : part.shape->indices()) indices.push_back(first + index);
  }
  return triangles(std::move(corners), std::move(indices));
}

Shape3DRef Shape3D::triangles(std::vector<Corner> corners, std::vector<uint32_t> indices) {
  // No indices means that the corners are used in order, three by three; of 7 corners the last is
  // left out.
  if (indices.empty()) {
    indices.resize(corners.size() / 3 * 3);
    std::iota(indices.begin(), indices.end(), 0);
  }
  return Shape3DRef(new Shape3D(std::move(corners), std::move(indices)));
}

// ---- On the graphics card ----

Shape3D::Shape3D(std::vector<Corner> corners, std::vector<uint32_t> indices)
    : _corners(std::move(corners)), _indices(std::move(indices)), _id([] {
        // Numbers start at 1 and aren't used again, unlike addresses.
        static uint64_t last = 0;
        return ++last;
      }()) {}

Shape3D::~Shape3D() {
  // After a change of `gl_contexts_gone` the names are left alone: in a newer context the same
  // numbers may belong to other objects.
  if (!_vertex_array || _context != gl_contexts_gone) return;
  glDeleteVertexArrays(1, &_vertex_array);
  glDeleteBuffers(2, _buffers);
}

void Shape3D::_send() const {
  _context = gl_contexts_gone;
  glGenVertexArrays(1, &_vertex_array);
  glGenBuffers(2, _buffers);
  // Bound before the rest, since it records the index buffer and the attributes that `draw` later
  // relies on.
  glBindVertexArray(_vertex_array);
  glBindBuffer(GL_ARRAY_BUFFER, _buffers[0]);
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(_corners.size() * sizeof(Corner)), _corners.data(),
               GL_STATIC_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _buffers[1]);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(_indices.size() * sizeof(uint32_t)), _indices.data(),
               GL_STATIC_DRAW);
  const auto attribute = [](unsigned number, int count, size_t from) {
    glEnableVertexAttribArray(number);
    // With a buffer bound, the pointer is an offset into it. The fields are read as plain floats,
    // so a change to Corner must be followed here.
    glVertexAttribPointer(number, count, GL_FLOAT, GL_FALSE, sizeof(Corner), reinterpret_cast<const void*>(from));
  };
  // These numbers must match the attribute locations in the shaders.
  attribute(0, 3, offsetof(Corner, position)), attribute(1, 3, offsetof(Corner, normal));
  attribute(2, 2, offsetof(Corner, uv)), attribute(3, 4, offsetof(Corner, color));
  attribute(4, 1, offsetof(Corner, weight));
}

void Shape3D::draw() const {
  if (_indices.empty()) return;
  // Also sends again when the context has changed since the last time.
  if (!_vertex_array || _context != gl_contexts_gone) _send();
  glBindVertexArray(_vertex_array);
  glDrawElements(GL_TRIANGLES, static_cast<int>(_indices.size()), GL_UNSIGNED_INT, nullptr);
}

}  // namespace qm
