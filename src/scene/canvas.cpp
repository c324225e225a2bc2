/*
 * Turns drawing calls into a recording that can be replayed later. Each call appends one op, which
 * carries the blend mode and transform in force at that moment and points by index into shared
 * lists of points, vertices, boxes, texts or transforms. Calls that would show nothing, such as
 * empty rectangles, add no op. finish() gives the recording its earlier version number back when a
 * redraw produced the same look, and clear() empties everything for the next drawing.
 */
#include "scene/canvas.h"

#include "scene/look_hash.h"
#include "scene/recording.h"
#include "scene/style.h"

namespace qm {

using Drawn = Canvas::Recording::Kind;

namespace {}  // namespace

Canvas::Canvas() : _recording(std::make_unique<Recording>()) {}
// Defined here because the header only declares Recording, and unique_ptr needs the complete type
// to delete it.
Canvas::~Canvas() = default;
Canvas::Canvas(Canvas&&) noexcept = default;
Canvas& Canvas::operator=(Canvas&&) noexcept = default;

// The reference points into `ops`, so it is valid only until the next op is added. Version numbers
// come from one counter shared by all recordings.
Canvas::Recording::Op& Canvas::Recording::add(Drawn kind) {
  version = ++last_version;
  ops.push_back({kind});
  ops.back().blend = blend;
  ops.back().transform = transform;
  return ops.back();
}

void Canvas::Recording::box(const Rect& rect, const BoxLook& look, Color tint) {
  if (rect.empty()) return;
  Op& op = add(Drawn::box);
  op.rect = rect, op.color = tint, op.first = static_cast<uint32_t>(boxes.size());
  boxes.push_back(look);
}

void Canvas::Recording::finish() {
  // The hash must cover all that affects the picture. A field left out would let a changed drawing
  // pass for the old one.
  LookHash look;
  for (const Op& op : ops) {
    look.add(static_cast<int>(op.kind)).add(static_cast<int>(op.blend)).add(op.transform);
    // One bit for each flag: closed and plain without round caps gives 1 + 4 = 5.
    look.add(op.closed | op.round_caps << 1 | op.plain << 2);
    look.add(op.rect).add(op.source).add(op.color).add(op.width).add(op.from).add(op.to).add(op.first).add(op.count);
    look.add(op.texture ? op.texture->id() : 0);
  }
  look.add_all(points).add_all(vertices).add_all(boxes).add_all(transforms);
  for (const Text& text : texts) {
    const TextStyle& style = text.style;
    look.add(text.at).add(style.outline).add(style.outline_color);
    look.add(style.shadow_offset).add(style.shadow_color).add(style.shadow_outline);
    for (const TextLayout::Glyph& glyph : text.layout.glyphs())
      look.add(glyph.face).add(glyph.index).add(glyph.position).add(glyph.color).add(glyph.size);
  }
  // If version 7 was finished and the redraw has reached 10 with the same look, the version
  // returns to 7. Otherwise the new look and version are remembered for the next comparison.
  if (look.value() == finished_look)
    version = finished_version;
  else
    finished_look = look.value(), finished_version = version;
}

// Shapes

void Canvas::rect(const Rect& rect, Color color) {
  if (rect.empty()) return;
  auto& op = _recording->add(Drawn::rect);
  op.rect = rect, op.color = color;
}

void Canvas::rect_outline(const Rect& rect, Color color, float width) {
  BoxLook look;
  // White in the look leaves the color to the tint, here and in rounded_rect().
  look.border_color = {1, 1, 1}, look.border = width;
  _recording->box(rect, look, color);
}

void Canvas::rounded_rect(const Rect& rect, const Sides& radii, Color color) {
  BoxLook look;
  look.fill = {1, 1, 1}, look.radius = radii;
  _recording->box(rect, look, color);
}

void Canvas::line(Vec2 from, Vec2 to, Color color, float width) { polyline({from, to}, color, width); }

void Canvas::polyline(const Polygon& points, Color color, float width, bool closed, bool round_caps) {
  if (points.size() < 2) return;
  auto& op = _recording->add(Drawn::stroke);
  op.color = color, op.width = width, op.closed = closed, op.round_caps = round_caps;
  // Taken before the points are appended, so that it is the index of the first one.
  op.first = static_cast<uint32_t>(_recording->points.size()), op.count = static_cast<uint32_t>(points.size());
  _recording->points.insert(_recording->points.end(), points.begin(), points.end());
}

void Canvas::arc(Vec2 center, float radius, float from, float to, Color color, float width, int segments) {
  if (radius <= 0) return;
  auto& op = _recording->add(Drawn::arc);
  // The rect is not a box here: its position is the center and its size holds the radius twice.
  // disc() does the same.
  op.rect = {center, {radius, radius}}, op.color = color, op.width = width, op.from = from, op.to = to;
  op.count = static_cast<uint32_t>(std::max(segments, 0));
  // The small tolerance lets a full turn count as closed despite rounding, as for circle(), which
  // passes 0 and 2 * PI.
  op.closed = std::abs(to - from) >= 2 * PI - 0.0001f;
}

void Canvas::disc(Vec2 center, float radius, Color color) {
  if (radius <= 0) return;
  auto& op = _recording->add(Drawn::disc);
  op.rect = {center, {radius, radius}}, op.color = color;
}

void Canvas::circle(Vec2 center, float radius, Color color, float width) {
  arc(center, radius, 0, 2 * PI, color, width);
}

void Canvas::polygon(const Polygon& points, Color color) { polygon(points, std::vector<Color>(points.size(), color)); }

// With too few colors the last one is repeated: three colors on five points are used as 0, 1, 2,
// 2, 2.
void Canvas::polygon(const Polygon& points, const std::vector<Color>& colors) {
  if (points.size() < 3 || colors.empty()) return;
  auto& op = _recording->add(Drawn::polygon);
  op.first = static_cast<uint32_t>(_recording->vertices.size()), op.count = static_cast<uint32_t>(points.size());
  op.plain = true;
  for (size_t i = 0; i < points.size(); ++i)
    _recording->vertices.push_back({points[i], {}, colors[std::min(i, colors.size() - 1)]});
}

void Canvas::polygon(const Polygon& points, const std::vector<Vec2>& uvs, const TextureRef& texture, Color tint) {
  // Each point needs its own uv; surplus ones are ignored.
  if (points.size() < 3 || uvs.size() < points.size()) return;
  auto& op = _recording->add(Drawn::polygon);
  op.first = static_cast<uint32_t>(_recording->vertices.size()), op.count = static_cast<uint32_t>(points.size());
  op.texture = texture;
  for (size_t i = 0; i < points.size(); ++i) _recording->vertices.push_back({points[i], uvs[i], tint});
}

void Canvas::triangles(const std::vector<Vertex>& vertices, const TextureRef& texture, Blend blend) {
  if (vertices.size() < 3) return;
  auto& op = _recording->add(Drawn::triangles);
  op.first = static_cast<uint32_t>(_recording->vertices.size());
  // Drops an incomplete last triangle: of 8 vertices, 6 are recorded.
  op.count = static_cast<uint32_t>(vertices.size() / 3 * 3);
  op.texture = texture;
  // Normal, the default, means that the mode set by blend() stays in force, so it cannot override
  // that mode for one call.
  if (blend != Blend::normal) op.blend = blend;
  _recording->vertices.insert(_recording->vertices.end(), vertices.begin(), vertices.begin() + op.count);
}

void Canvas::quad(const std::array<Vertex, 4>& c, const TextureRef& texture, Blend blend) {
  // Two triangles that share the diagonal from corner 0 to corner 2.
  triangles({c[0], c[1], c[2], c[0], c[2], c[3]}, texture, blend);
}

// Pictures, texts, styles

void Canvas::picture(const TextureRef& texture, const Rect& rect, Color tint, Blend blend) {
  if (!texture || rect.empty()) return;
  auto& op = _recording->add(Drawn::picture);
  op.rect = rect, op.source = {0, 0, 1, 1}, op.color = tint, op.texture = texture;
  if (blend != Blend::normal) op.blend = blend;
}

void Canvas::picture_part(const TextureRef& texture, const Rect& rect, const Rect& source, Color tint) {
  // Must cover the same cases as the test in picture(). Otherwise no op would be added and the
  // next step would change the previous one.
  if (!texture || rect.empty()) return;
  picture(texture, rect, tint);
  // From pixels to shares of the picture: 32 of 128 pixels become 0.25.
  _recording->ops.back().source = {source.position / texture->size(), source.size / texture->size()};
}

void Canvas::text(std::string_view text, Vec2 baseline, const TextStyle& style) {
  const TextLayout layout(text, style, {});
  // The other overload takes the top left corner, so the first line's baseline is subtracted.
  this->text(layout, baseline - Vec2{0, layout.first_baseline()}, style);
}

void Canvas::text(const TextLayout& layout, Vec2 top_left, const TextStyle& style) {
  if (layout.glyphs().empty()) return;
  auto& op = _recording->add(Drawn::text);
  op.first = static_cast<uint32_t>(_recording->texts.size());
  _recording->texts.push_back({layout, style, top_left});
}

void Canvas::style(const Style& style, const Rect& rect) { style.draw(*this, rect); }

// State

void Canvas::transform(const Transform2D& transform) {
  // Replaces the transform set before, it does not multiply with it. Identity is stored as -1 and
  // needs no entry.
  _recording->transform = transform == Transform2D() ? -1 : static_cast<int>(_recording->transforms.size());
  if (_recording->transform >= 0) _recording->transforms.push_back(transform);
}

void Canvas::blend(Blend blend) { _recording->blend = blend; }

bool Canvas::empty() const { return _recording->ops.empty(); }

void Canvas::clear() {
  Recording& all = *_recording;
  all.ops.clear(), all.points.clear(), all.vertices.clear(), all.boxes.clear(), all.texts.clear(),
      all.transforms.clear();
  all.blend = Blend::normal, all.transform = -1;
  // The finished look and version are kept, since finish() compares the next drawing with them.
  all.version = ++Recording::last_version;
}

}  // namespace qm
