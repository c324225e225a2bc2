// Records what a control draws. The recording is kept until the control asks for a redraw; the renderer replays it.
#pragma once

#include <array>
#include <memory>
#include <string_view>
#include <vector>

#include "base/color.h"
#include "base/geometry.h"
#include "scene/font.h"
#include "scene/picture.h"
#include "scene/shader.h"

namespace qm {

class Style;

struct Vertex {
  Vec2 position;
  Vec2 uv;
  Color color{1, 1, 1};
  float w = 1;  // perspective divisor: keeps the texture right on a quad that is seen at an angle
};

class Canvas {
 public:
  // Shapes. Edges are antialiased; horizontal and vertical ones snap to whole pixels. Angles in radians.
  void rect(const Rect& rect, Color color);
  void rect_outline(const Rect& rect, Color color, float width = 1);  // inside the rectangle
  void rounded_rect(const Rect& rect, const Sides& radii, Color color);
  void line(Vec2 from, Vec2 to, Color color, float width = 1);
  void polyline(const Polygon& points, Color color, float width = 1, bool closed = false, bool round_caps = false);
  void arc(Vec2 center, float radius, float from, float to, Color color, float width = 1, int segments = 0);
  void disc(Vec2 center, float radius, Color color);
  void circle(Vec2 center, float radius, Color color, float width = 1);
  void polygon(const Polygon& points, Color color);  // may be concave or repeat points
  void polygon(const Polygon& points, const std::vector<Color>& colors);
  void polygon(const Polygon& points, const std::vector<Vec2>& uvs, const TextureRef& texture, Color tint = {1, 1, 1});
  // Without a texture, uv go to the control's own shader. No antialiasing is added.
  void triangles(const std::vector<Vertex>& vertices, const TextureRef& texture = nullptr, Blend blend = Blend::normal);
  // Corners in order around.
  void quad(const std::array<Vertex, 4>& corners, const TextureRef& texture, Blend blend = Blend::normal);

  // Pictures, texts, styles
  void picture(const TextureRef& texture, const Rect& rect, Color tint = {1, 1, 1}, Blend blend = Blend::normal);
  // `source`: in the picture's pixels.
  void picture_part(const TextureRef& texture, const Rect& rect, const Rect& source, Color tint = {1, 1, 1});
  void text(std::string_view text, Vec2 baseline, const TextStyle& style);
  void text(const TextLayout& layout, Vec2 top_left, const TextStyle& style);
  void style(const Style& style, const Rect& rect);

  // State for what follows
  void transform(const Transform2D& transform);  // on top of the control's own; identity at first
  void blend(Blend blend);

  bool empty() const;
  void clear();

  struct Recording;  // what the renderer replays: recording.h
  Recording& recording() const { return *_recording; }
  Canvas();
  ~Canvas();
  Canvas(Canvas&&) noexcept;
  Canvas& operator=(Canvas&&) noexcept;

 private:
  std::unique_ptr<Recording> _recording;
};

// Polygon arithmetic
namespace shapes {
float signed_area(const Polygon& polygon);  // positive when it turns clockwise on screen
bool contains(const Polygon& polygon, Vec2 point);
std::vector<Polygon> grown(const Polygon& polygon, float by, bool round_joins = false);  // a negative `by` shrinks it
Polygon clipped_band(const Polygon& band, const Polygon& outline);  // the part of a convex band inside an outline
Polygon ellipse(const Rect& box, int points = 48);
Polygon rounded(const Rect& box, const Sides& radii, int points_a_corner = 8);
// Adds three indices for each triangle. The outline may touch itself; when it crosses itself, the result is false.
bool triangulate(const Polygon& polygon, std::vector<uint32_t>& indices);
std::vector<Polygon> untangled(const Polygon& polygon);  // pieces that do not cross themselves
}  // namespace shapes

}  // namespace qm
