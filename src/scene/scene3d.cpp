/*
 * Gives nodes a place in space and draws a world of them into the viewport it stands in. On
 * entering, the world hands its viewport a callback that walks the nodes, gathers the items as the
 * camera sees them and sorts them. Their corners are then moved to clip space on the CPU and sent
 * in one buffer, from which each item is drawn by a call of its own. Sorting comes before the
 * corners are laid out.
 */
#include "scene/scene3d.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "scene/gl_program.h"
#include "scene/gl_textures.h"
#include "scene/stage.h"

namespace qm {

// ---- Places ----

namespace {

// Each glm::rotate multiplies on the right, so a corner is rolled first, then pitched, then yawed.
// look_at() counts on this order.
Transform3D turned(Vec3 rotation) {
  const Transform3D yaw = glm::rotate(Transform3D(1), rotation.y, Vec3(0, 1, 0));
  return glm::rotate(glm::rotate(yaw, rotation.x, Vec3(1, 0, 0)), rotation.z, Vec3(0, 0, 1));
}

Vec3 origin(const Transform3D& place) { return Vec3(place[3]); }

}  // namespace

Transform3D Node3D::transform() const {
  return glm::scale(glm::translate(Transform3D(1), position) * turned(rotation), scale);
}

Transform3D Node3D::global_transform() const {
  const auto* above = ancestor<Node3D>();
  return above ? above->global_transform() * transform() : transform();
}

void Node3D::look_at(Vec3 target) {
  const auto* above = ancestor<Node3D>();
  // Position and rotation are relative to the node above, so the target is brought into that space
  // first.
  const Transform3D to_own = above ? glm::inverse(above->global_transform()) : Transform3D(1);
  const Vec3 way = Vec3(to_own * glm::vec4(target, 1)) - position;
  if (glm::length(way) == 0) return;
  // A node looks along -z. For way = (1, 0, 0) the yaw is atan2(-1, 0), or -90 degrees, which
  // turns -z to +x. The roll is reset.
  rotation = {std::atan2(way.y, std::hypot(way.x, way.z)), std::atan2(-way.x, -way.z), 0};
}

// ---- Camera ----

Transform3D Camera3D::view() const {
  // Its own scale, and that of what holds it, would zoom the picture.
  Transform3D place = global_transform();
  for (int i = 0; i < 3; ++i) place[i] = glm::vec4(glm::normalize(Vec3(place[i])), 0);
  return glm::inverse(place);
}

Transform3D Camera3D::projection(float aspect) const {
  return glm::perspective(glm::radians(field_of_view), aspect, nearest, farthest);
}

Vec2 Camera3D::project(Vec3 point, Vec2 pixels) const {
  constexpr float OUTSIDE = 1000, LEAST_DEPTH = 0.0001f;
  const Vec3 seen(view() * glm::vec4(point, 1));
  // `half` is half the picture's height at distance 1. At 90 degrees it is 1, so in 200 x 100
  // pixels a point seen at (1, 0, -1) gets the share (0.5, 0) and lands on (150, 50).
  const float half = std::tan(glm::radians(field_of_view) / 2), depth = -seen.z;
  // Dividing by a depth of zero fails, and by a negative one would mirror the point into the
  // picture.
  const Vec2 share = depth <= LEAST_DEPTH ? Vec2{OUTSIDE, OUTSIDE}
                                          : Vec2{seen.x / depth / (half * pixels.x / pixels.y), seen.y / depth / half};
  return Vec2{(share.x + 1) / 2, (1 - share.y) / 2} * pixels;
}

Ray3D Camera3D::ray_at(Vec2 pixel, Vec2 pixels) const {
  const float half = std::tan(glm::radians(field_of_view) / 2);
  // Undoes project(): at 90 degrees, pixel (150, 50) of 200 x 100 gives (1, 0, -1) again.
  const Vec3 seen((pixel.x / pixels.x * 2 - 1) * half * pixels.x / pixels.y, (1 - pixel.y / pixels.y * 2) * half, -1);
  const Transform3D place = glm::inverse(view());
  return {origin(place), glm::normalize(Vec3(place * glm::vec4(seen, 0)))};
}

// ---- Shapes ----

Shape3DRef Shape3D::upright(Vec2 size) {
  const float x = size.x / 2, y = size.y / 2;
  const Corner a{{-x, y, 0}, {0, 0}}, b{{x, y, 0}, {1, 0}}, c{{x, -y, 0}, {1, 1}}, d{{-x, -y, 0}, {0, 1}};
  return triangles({a, b, c, a, c, d});
}

Shape3DRef Shape3D::flat(Vec2 size) {
  const float x = size.x / 2, z = size.y / 2;
  const Corner a{{-x, 0, -z}, {0, 0}}, b{{x, 0, -z}, {1, 0}}, c{{x, 0, z}, {1, 1}}, d{{-x, 0, z}, {0, 1}};
  return triangles({a, b, c, a, c, d});
}

// std::make_shared cannot reach the private constructor, hence the plain new.
Shape3DRef Shape3D::triangles(std::vector<Corner> corners) { return Shape3DRef(new Shape3D(std::move(corners))); }

// ---- World ----

namespace {

constexpr const char* IN_SPACE = R"(
layout(location = 0) in vec4 place; layout(location = 1) in vec2 in_uv; layout(location = 2) in vec4 in_color;
out vec2 uv; out vec4 color;
void main() { uv = in_uv, color = in_color, gl_Position = place; }
)";

// The offsets in send() and the inputs of IN_SPACE follow these fields; change all three together.
struct GlCorner {
  glm::vec4 place;  // in clip space
  Vec2 uv;
  Color color;  // premultiplied
};

struct Drawn {
  const Item3D* item;
  float distance;
  Transform3D place;  // to the camera
  int first = 0;
};

// For items without a program of their own: picture times colour, or the colour alone.
const Material& unlit(bool pictured) {
  static const auto make = [](const char* name, const char* source) {
    GlProgram::add_source(name, source);
    Material material;
    material.shader = name;
    return material;
  };
  static const Material PICTURE =
      make("picture_3d", "vec4 shade(vec2 uv, vec4 tint) { return picture_at(uv) * tint; }");
  static const Material COLOR = make("color_3d", "vec4 shade(vec2 uv, vec4 tint) { return tint; }");
  return pictured ? PICTURE : COLOR;
}

// An invisible Node3D cuts off all below it; a node without a place passes on the one above. An
// item without a shape is skipped, but its children are still visited.
void collect(const Node& node, const Transform3D& above, std::vector<Drawn>& out) {
  for (const auto& child : node.children()) {
    const auto* thing = dynamic_cast<const Node3D*>(child.get());
    if (thing && !thing->visible) continue;
    const Transform3D place = thing ? above * thing->transform() : above;
    if (const auto* item = dynamic_cast<const Item3D*>(child.get()); item && item->shape)
      out.push_back({item, -origin(place).z, place});
    collect(*child, place, out);
  }
}

// The same place and size, seen from the front.
Transform3D facing(const Transform3D& place) {
  // The place is relative to the camera, so unrotated axes face it. The lengths of the columns
  // keep the size.
  Transform3D result(1);
  for (int i = 0; i < 3; ++i) result[i][i] = glm::length(Vec3(place[i]));
  result[3] = place[3];
  return result;
}

void add_corners(Drawn& drawn, const Transform3D& projection, std::vector<GlCorner>& corners) {
  const Item3D& item = *drawn.item;
  drawn.first = static_cast<int>(corners.size());
  Transform3D to_clip = projection * (item.faces_camera ? facing(drawn.place) : drawn.place);
  for (int i = 0; i < 4; ++i) to_clip[i].y = -to_clip[i].y;  // the target's first row is the top
  for (const Shape3D::Corner& corner : item.shape->corners()) {
    // Color (1, 0.5, 0) with alpha 0.5 is stored as (0.5, 0.25, 0, 0.5), as the blending in
    // draw_item() expects.
    const Color color = corner.color * item.tint;
    corners.push_back({to_clip * glm::vec4(corner.position, 1),
                       corner.uv,
                       {color.r * color.a, color.g * color.a, color.b * color.a, color.a}});
  }
}

void draw_item(const Drawn& drawn) {
  const Item3D& item = *drawn.item;
  // Without a program of its own the item falls back to the unlit form. Material and program
  // change together, since one is applied to the other.
  const GlProgram* program = item.material ? GlProgram::of(*item.material, IN_SPACE) : nullptr;
  const Material& material = program ? *item.material : unlit(item.texture != nullptr);
  if (!program) program = GlProgram::of(material, IN_SPACE);
  if (!program) return;
  program->use();
  program->apply(material);
  program->set_time(Stage::get().time());
  const unsigned picture = item.texture ? GlTextures::of(*item.texture) : 0;
  glActiveTexture(GL_TEXTURE0 + GlProgram::PICTURE_UNIT);
  glBindTexture(GL_TEXTURE_2D, picture);
  const bool adds = item.blend == Blend::add;
  // Adding leaves the target's alpha as it was, since light covers nothing.
  glBlendFuncSeparate(GL_ONE, adds ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA, adds ? GL_ZERO : GL_ONE,
                      adds ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA);
  // What is not solid writes no depth, so it cannot hide items drawn after it.
  glDepthMask(item.solid ? GL_TRUE : GL_FALSE);
  // Switching the test off instead would also stop solid items from writing depth.
  glDepthFunc(item.tested ? GL_LEQUAL : GL_ALWAYS);
  glDrawArrays(GL_TRIANGLES, drawn.first, static_cast<int>(item.shape->corners().size()));
}

// Corners are few, so they are placed here and sent anew for each picture.
unsigned send(const std::vector<GlCorner>& corners) {
  // The caller must delete the buffer, once all items are drawn from it.
  unsigned buffer = 0;
  glGenBuffers(1, &buffer);
  glBindVertexArray(0);
  glBindBuffer(GL_ARRAY_BUFFER, buffer);
  glBufferData(GL_ARRAY_BUFFER, static_cast<long>(corners.size() * sizeof(GlCorner)), corners.data(), GL_STREAM_DRAW);
  const auto attribute = [](unsigned number, int count, size_t from) {
    glEnableVertexAttribArray(number);
    glVertexAttribPointer(number, count, GL_FLOAT, GL_FALSE, sizeof(GlCorner), reinterpret_cast<const void*>(from));
  };
  attribute(0, 4, offsetof(GlCorner, place));
  attribute(1, 2, offsetof(GlCorner, uv));
  attribute(2, 4, offsetof(GlCorner, color));
  return buffer;
}

}  // namespace

World3D::World3D() : _first_camera(add<Camera3D>()) {}

void World3D::entered() {
  _view = ancestor<Viewport>();
  // The callback holds a bare `this`, so left() has to take it back.
  if (_view) _view->draw_3d = [this] { _draw(); };
}

void World3D::left() {
  if (_view) _view->draw_3d = nullptr;
  _view = nullptr;
}

void World3D::_draw() {
  if (!visible) return;
  const Vec2 pixels = _view->pixels();
  std::vector<Drawn> all;
  // collect() starts with the children, so the world's own place is put in here.
  collect(*this, camera().view() * transform(), all);
  // Solid items go nearest first, so the depth test drops what they hide. The others go by
  // priority, then farthest first, as blending needs: distances 5 and 2 at priority 0, then 9 at
  // priority 1. Equal ones keep the order of the tree.
  std::stable_sort(all.begin(), all.end(), [](const Drawn& a, const Drawn& b) {
    if (a.item->solid != b.item->solid) return a.item->solid;
    if (a.item->solid) return a.distance < b.distance;
    return a.item->priority != b.item->priority ? a.item->priority < b.item->priority : a.distance > b.distance;
  });
  std::vector<GlCorner> corners;
  const Transform3D projection = camera().projection(pixels.x / pixels.y);
  for (Drawn& drawn : all) add_corners(drawn, projection, corners);
  if (corners.empty()) return;

  const unsigned buffer = send(corners);
  glEnable(GL_DEPTH_TEST), glEnable(GL_BLEND);
  for (const Drawn& drawn : all) draw_item(drawn);
  // The last item may have left depth writes off, and glClear would then not clear the depth.
  glDepthMask(GL_TRUE), glDisable(GL_DEPTH_TEST);
  glDeleteBuffers(1, &buffer);
}

}  // namespace qm
