// A triangle mesh in 3D space, uploaded to the graphics card once and shared by all items that show it. It never
// changes.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/color.h"
#include "base/geometry.h"
#include "scene/math3d.h"

namespace qm {

class Shape3D;
using Shape3DRef = std::shared_ptr<const Shape3D>;

class Shape3D {
 public:
  struct Corner {
    Vec3 position;
    Vec2 uv;
    Color color{1, 1, 1};
    Vec3 normal{0, 0, 1};
    float weight = 0;  // free for the shader, such as how far the corner moves when the shape bends
  };

  // Quads
  static Shape3DRef upright(Vec2 size);  // around its middle, facing +z
  static Shape3DRef flat(Vec2 size);     // horizontal, facing up; the picture's top points to -z
  // Bodies, around their middle
  static Shape3DRef box(Vec3 size);
  static Shape3DRef cylinder(float top_radius, float bottom_radius, float height, int sides, bool facets = false);
  static Shape3DRef ring(float inner_radius, float outer_radius, int sides = 32, int around = 8);  // horizontal
  static Shape3DRef turned(const std::vector<Vec2>& rows, int sides);  // rows of radius and height, upward; flat facets
  static Shape3DRef sphere(float radius, int sides = 24);
  // Separate triangles, three points each, with flat normals that point away from `inside`, in whatever order the
  // points are. Triangles without an area are left out.
  static Shape3DRef facets(const std::vector<Vec3>& points, Vec3 inside = {0, 0, 0});
  // Any triangles, counterclockwise when seen from the front. Without indices, every three corners are a triangle.
  static Shape3DRef triangles(std::vector<Corner> corners, std::vector<uint32_t> indices = {});
  // Several shapes in one, which takes a single draw call.
  struct Part {
    Shape3DRef shape;
    Transform3D place{1};
    Color color{1, 1, 1};
  };
  static Shape3DRef joined(const std::vector<Part>& parts);

  const std::vector<Corner>& corners() const { return _corners; }
  const std::vector<uint32_t>& indices() const { return _indices; }
  uint64_t id() const { return _id; }  // unique for the whole run

  ~Shape3D();
  Shape3D(const Shape3D&) = delete;
  Shape3D& operator=(const Shape3D&) = delete;
  void draw() const;  // with a program in use

 private:
  Shape3D(std::vector<Corner> corners, std::vector<uint32_t> indices);
  void _send() const;

  std::vector<Corner> _corners;
  std::vector<uint32_t> _indices;
  const uint64_t _id;
  mutable unsigned _vertex_array = 0, _buffers[2] = {0, 0};
  mutable int _context = -1;  // the GL context that they belong to
};

}  // namespace qm
