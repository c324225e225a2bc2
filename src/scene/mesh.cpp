/*
 * Turns recorded drawing calls into vertices, indices and parts that share one texture, atlas page
 * and blend. Mesh::make stores its inputs, clears the old contents and hands the calls, in order,
 * to one MeshMaker, whose add sets the transform state and picks a shape method. Filled shapes
 * that cannot snap to whole pixels meet in _polygon, lines and arcs in _stroke, while boxes and
 * glyphs fetch their pictures from the atlas. The last part stays open until _begin needs another
 * or finish is called, and only then gets its counts and bounds, which _find_spots reads
 * afterwards.
 */
#include "scene/mesh.h"

#include "scene/atlas.h"
#include "scene/recording.h"

namespace qm {

namespace {

constexpr float SOFT = 0.5f;             // edges fade from half a pixel inside to half a pixel outside
constexpr float LARGEST_GLYPH = 300;     // pixels; larger glyphs are stretched from this size
constexpr float LARGE = 20000;           // square pixels; larger areas are worth a draw call of their own
constexpr float SHARPEST_MITRE = -0.3f;  // cosine of the turn; a line's sharper corners are cut off

using Op = Canvas::Recording::Op;
using Drawn = Canvas::Recording::Kind;

Color premultiplied(Color c) { return {c.r * c.a, c.g * c.a, c.b * c.a, c.a}; }
// Scales alpha along with the rest, so a premultiplied color stays premultiplied.
Color faded(Color c, float share) { return {c.r * share, c.g * share, c.b * share, c.a * share}; }
Vec2 rounded(Vec2 v) { return {std::round(v.x), std::round(v.y)}; }

// Works in pixels from the control's origin, which the renderer keeps on whole pixels while the control stands still.
class MeshMaker {
 public:
  MeshMaker(Mesh& mesh, const Canvas::Recording& recording, Atlas& atlas)
      : _mesh(mesh), _recording(recording), _atlas(atlas) {}

  void add(const Op& op) {
    _op = &op;
    _own = op.transform >= 0 ? _recording.transforms[op.transform] : Transform2D();
    _upright = _mesh.upright && _own.axis_aligned();
    const Vec2 x = _own.axis_x * _mesh.scale, y = _own.axis_y * _mesh.scale;
    // The cross product is the area in pixels that one square unit covers, so its root is a mean
    // scale: axes of 2 and 8 pixels give a zoom of 4. At zero the shape has collapsed to a line or
    // a point; it is skipped, also because later code divides by _zoom.
    _zoom = std::sqrt(std::abs(x.cross(y)));
    if (_zoom <= 0) return;
    // Untextured calls start on page 0, where the atlas's white spot lets them share a part with
    // glyphs and boxes. If the control's shader needs their uvs, they cannot use that spot and go
    // to a FLAT part.
    _begin(op.texture.get(), _mesh.own_uvs ? MeshPart::FLAT : 0);
    // Parts begin as solid, and only rectangles and pictures may leave them so; the other shapes
    // can bring see-through pixels.
    if (op.kind != Drawn::rect && op.kind != Drawn::picture) _mesh.parts.back().solid = false;
    switch (op.kind) {
      case Drawn::rect: _rect(op.rect, op.color, {0, 0, 1, 1}); break;
      case Drawn::picture: _picture(); break;
      case Drawn::box: _box(); break;
      case Drawn::disc: _disc(); break;
      case Drawn::arc: _arc(); break;
      case Drawn::stroke: _stroke_of_points(); break;
      case Drawn::polygon: _polygon_of_vertices(); break;
      case Drawn::triangles: _triangles(); break;
      case Drawn::text: _text(_recording.texts[op.first]); break;
    }
  }

  void finish() {
    if (!_mesh.parts.empty()) _end_part();
  }

 private:
  Vec2 _pixel(Vec2 own) const { return (_own * own) * _mesh.scale; }

  // Parts and vertices

  void _begin(Texture* texture, int page) {
    if (!_mesh.parts.empty()) {
      const MeshPart& last = _mesh.parts.back();
      // A call joins only the part directly before it, which keeps the drawing order. The page
      // matters only without a texture.
      if (last.texture == texture && (texture || last.page == page) && last.blend == _op->blend) return;
      _end_part();
    }
    // Counts and bounds stay empty until _end_part. The push may move the parts in memory, so a
    // reference taken before a _begin must not be used after it.
    _mesh.parts.push_back({texture,
                           page,
                           _op->blend,
                           uint32_t(_mesh.vertices.size()),
                           0,
                           uint32_t(_mesh.indices.size()),
                           0,
                           {},
                           0,
                           true,
                           0});
  }
  void _end_part() {
    MeshPart& part = _mesh.parts.back();
    part.vertex_count = static_cast<uint32_t>(_mesh.vertices.size()) - part.first_vertex;
    part.index_count = static_cast<uint32_t>(_mesh.indices.size()) - part.first_index;
    // A part stays empty when its call drew nothing or moved on to another page, as a text on page
    // 2 does after add has opened page 0. Stray vertices go too, so the next part starts where
    // this one did.
    if (part.index_count == 0) {
      _mesh.vertices.resize(part.first_vertex), _mesh.parts.pop_back();
      return;
    }
    Vec2 low = _mesh.vertices[part.first_vertex].position, high = low;
    for (uint32_t i = part.first_vertex; i < _mesh.vertices.size(); ++i) {
      const Vec2 p = _mesh.vertices[i].position;
      low = {std::min(low.x, p.x), std::min(low.y, p.y)}, high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    part.bounds = {low, high - low};
  }
  // Indices count from the part's first vertex, so read this after the shape's last _begin; an
  // earlier value would belong to another part.
  uint32_t _next() const { return static_cast<uint32_t>(_mesh.vertices.size()) - _mesh.parts.back().first_vertex; }
  // `uv` is used only with a texture or with the control's own shader.
  void _vertex(Vec2 pixel, Vec2 uv, Color color, float w = 1) {
    // Dividing by the mesh's scale leads back to the control's units, with the call's own
    // transform left in. The white spot's uv makes the color alone show.
    _mesh.vertices.push_back({pixel / _mesh.scale, w, _op->texture || _mesh.own_uvs ? uv : _atlas.white(), color});
  }
  void _triangle(uint32_t a, uint32_t b, uint32_t c) { _mesh.indices.insert(_mesh.indices.end(), {a, b, c}); }
  void _quad(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    _mesh.indices.insert(_mesh.indices.end(), {a, b, c, a, c, d});
  }
  void _note_brightness(Color color) {
    // Expects the color before premultiplying: a red of 2 at alpha 0.25 is stored as 0.5, which is
    // below 1 but above its alpha, and still has to be noticed.
    float& most = _mesh.parts.back().brightest;
    most = std::max({most, color.r, color.g, color.b});
  }

  // Shapes

  // A rectangle in whole pixels, at least one wide.
  Rect _whole_pixels(const Rect& rect) const {
    // The corners are sorted because a transform or a negative size can swap them. Edges at 10.1
    // and 10.3 both round to 10; the minimum of 1 keeps such a thin rectangle visible.
    const Vec2 a = _pixel(rect.position), b = _pixel(rect.end());
    const Vec2 low = rounded({std::min(a.x, b.x), std::min(a.y, b.y)}),
               high = rounded({std::max(a.x, b.x), std::max(a.y, b.y)});
    return {low, {std::max(high.x - low.x, 1.0f), std::max(high.y - low.y, 1.0f)}};
  }

  void _rect(const Rect& rect, Color color, const Rect& uv) {
    const Vec2 uvs[4] = {uv.position, {uv.right(), uv.top()}, uv.end(), {uv.left(), uv.bottom()}};
    const bool mirrored = _own.axis_x.x < 0 || _own.axis_y.y < 0;
    // Only upright, unmirrored rectangles snap to whole pixels. The others become polygons, whose
    // faded edges rule out a solid part.
    if (!_upright || mirrored) {
      _mesh.parts.back().solid = false;
      const Vec2 corners[4] = {rect.position, {rect.right(), rect.top()}, rect.end(), {rect.left(), rect.bottom()}};
      _outline.clear();
      for (int i = 0; i < 4; ++i) _outline.push_back({_pixel(corners[i]), uvs[i], color});
      return _polygon();
    }
    const Rect box = _whole_pixels(rect);
    // An area of 200 by 100 pixels just qualifies for a part without a texture. The switch has to
    // come before the lines below, which all write to the current part.
    if (!_op->texture && box.size.x * box.size.y >= LARGE) _begin(nullptr, MeshPart::FLAT);
    _note_brightness(color);
    _mesh.parts.back().solid &= color.a >= 1;
    const uint32_t first = _next();
    const Color ready = premultiplied(color);
    _vertex(box.position, uvs[0], ready);
    _vertex({box.right(), box.top()}, uvs[1], ready);
    _vertex(box.end(), uvs[2], ready);
    _vertex({box.left(), box.bottom()}, uvs[3], ready);
    _quad(first, first + 1, first + 2, first + 3);
  }

  void _picture() {
    const Vec2 shown = _op->texture->size() * _op->source.size;
    MeshPart& part = _mesh.parts.back();
    // Texels per unit in each direction, of which the larger counts: 256 texels shown 64 units
    // wide give 4. The part keeps the highest value of all its pictures.
    part.texels = std::max({part.texels, std::abs(shown.x / _op->rect.size.x), std::abs(shown.y / _op->rect.size.y)});
    _rect(_op->rect, _op->color, _op->source);
  }

  // Corners keep their size, what lies between them is stretched.
  void _box() {
    const BoxLook& wish = _recording.boxes[_op->first];
    BoxLook look = wish;
    // Lengths of the look become pixels here, so the atlas can draw the corners at their final
    // size. A border above zero keeps at least one pixel: at zoom 1, 0.3 becomes 1 and 2.6 becomes
    // 3.
    const auto line = [&](float width) { return width > 0 ? std::max(1.0f, std::round(width * _zoom)) : 0; };
    look.border = {line(wish.border.left), line(wish.border.top), line(wish.border.right), line(wish.border.bottom)};
    look.radius = {wish.radius.left * _zoom, wish.radius.top * _zoom, wish.radius.right * _zoom,
                   wish.radius.bottom * _zoom};
    look.shadow_size = wish.shadow_size * _zoom, look.shadow_offset = rounded(wish.shadow_offset * _zoom);

    // Rotated boxes are laid out upright first.
    const Vec2 x = (_own.axis_x * _mesh.scale) / _zoom, y = (_own.axis_y * _mesh.scale) / _zoom;
    const bool straight = _upright && _own.axis_x.x > 0 && _own.axis_y.y > 0;
    const Rect box = straight ? _whole_pixels(_op->rect) : Rect({}, rounded(_op->rect.size * _zoom));
    if (box.empty()) return;
    const Vec2 corner = straight ? box.position : _pixel(_op->rect.position);
    // Straight boxes are only shifted; others are laid along the transform's axes. These are
    // divided by _zoom because the box's size has already been multiplied by it.
    const auto place = [&](Vec2 p) { return straight ? corner + p : corner + x * p.x + y * p.y; };

    const Atlas::Box& patch = _atlas.box(look, box.size);
    if (patch.page < 0) return;
    const Color color = premultiplied(_op->color);
    // The patch includes room for the shadow, which the box's size does not, so that comes off
    // first. For a box 200 wide and a patch of 40, of which 8 are shadow, the middle grows by 200
    // - 32 = 168.
    const Vec2 grown = box.size - (patch.size - _beyond(look));  // how much longer the middle is than its picture
    float xs[4], us[4], ys[4], vs[4];
    const int columns =
        _cuts(patch.size.x, patch.cut_from.x, patch.cut_to.x, grown.x, patch.shift.x, patch.from.x, patch.to.x, xs, us);
    const int rows =
        _cuts(patch.size.y, patch.cut_from.y, patch.cut_to.y, grown.y, patch.shift.y, patch.from.y, patch.to.y, ys, vs);
    // A separate middle cell exists only when the box is stretched both ways. If it is large, a
    // flat quad in the fill color replaces it and the grid below leaves it out; a hollow box
    // leaves it out at any size.
    const bool large = columns == 3 && rows == 3 && (xs[2] - xs[1]) * (ys[2] - ys[1]) >= LARGE;
    if (large && !patch.hollow) _middle(place, {xs[1], ys[1]}, {xs[2], ys[2]}, _op->color * look.fill);
    // Has to follow _middle, which opens a FLAT part of its own.
    _begin(nullptr, patch.page);
    _mesh.parts.back().solid = false;
    _note_brightness(_op->color);
    const uint32_t first = _next();
    // Neighbouring cells share their vertices, so three by three cells need 16. They are stored
    // directly, because _vertex would swap the uvs for the white spot's when the call has no
    // texture.
    for (int r = 0; r <= rows; ++r)
      for (int c = 0; c <= columns; ++c)
        _mesh.vertices.push_back({place({xs[c], ys[r]}) / _mesh.scale, 1, {us[c], vs[r]}, color});
    const uint32_t stride = columns + 1;
    for (int r = 0; r < rows; ++r)
      for (int c = 0; c < columns; ++c) {
        if ((patch.hollow || large) && columns == 3 && rows == 3 && r == 1 && c == 1) continue;
        const uint32_t at = first + r * stride + c;
        _quad(at, at + 1, at + stride + 1, at + stride);
      }
  }
  template <class Place>
  void _middle(const Place& place, Vec2 low, Vec2 high, Color color) {
    _begin(nullptr, MeshPart::FLAT);
    _mesh.parts.back().solid = false;
    _note_brightness(color);
    const uint32_t first = _next();
    for (Vec2 corner : {low, {high.x, low.y}, high, {low.x, high.y}}) _vertex(place(corner), {}, premultiplied(color));
    _quad(first, first + 1, first + 2, first + 3);
  }
  static Vec2 _beyond(const BoxLook& look) {  // as the atlas reserves it for the shadow
    if (look.shadow_color.a <= 0 || (look.shadow_size <= 0 && look.shadow_offset == Vec2())) return {};
    // Each side is rounded up by itself. Size 6 with offset 2 reaches 4 pixels to one side and 8
    // to the other, 12 in all; with offset 10 the sides give 0 and 16.
    const float s = look.shadow_size;
    const Vec2 o = look.shadow_offset;
    return {std::ceil(std::max(s - o.x, 0.0f)) + std::ceil(std::max(s + o.x, 0.0f)),
            std::ceil(std::max(s - o.y, 0.0f)) + std::ceil(std::max(s + o.y, 0.0f))};
  }
  static int _cuts(float size, float cut_from, float cut_to, float grown, float shift, float uv_from, float uv_to,
                   float* at, float* uv) {
    // Fills in positions and uvs along one axis and returns the number of spans: one without
    // growth, otherwise three, of which the middle takes all the extra length. Size 40 with cuts
    // at 19 and 21, growth 168 and no shift gives the positions 0, 19, 189 and 208. The uvs ignore
    // the growth, so the outer spans keep their scale.
    const float step = (uv_to - uv_from) / size;
    at[0] = shift, uv[0] = uv_from;
    int cuts = 0;
    if (grown > 0) {
      at[1] = shift + cut_from, uv[1] = uv_from + cut_from * step;
      at[2] = shift + cut_to + grown, uv[2] = uv_from + cut_to * step;
      cuts = 2;
    }
    at[cuts + 1] = shift + size + grown, uv[cuts + 1] = uv_to;
    return cuts + 1;
  }

  int _pieces(float radius, float angle) const {
    // Keeps a straight piece within about 0.2 pixels of the curve, as long as the limit of 160
    // pieces allows. At radius 20 the step is 2 * acos(0.99), about 0.283, so a full circle gets
    // 23 pieces. The lower limit on the radius avoids dividing by zero.
    const float step = 2 * std::acos(1 - std::min(0.2f / std::max(radius, 0.2f), 1.0f));
    return std::clamp(static_cast<int>(std::ceil(std::abs(angle) / step)), 3, 160);
  }
  void _disc() {
    // The call holds the centre in rect.position and the radius in rect.size.x; _arc reads them
    // the same way.
    const float radius = _op->rect.size.x;
    const int pieces = std::max(_pieces(radius * _zoom, 2 * PI), 8);
    _outline.clear();
    for (int i = 0; i < pieces; ++i) {
      const Vec2 out = Vec2{1, 0}.rotated(2 * PI * i / pieces);
      // The uvs fit the disc into the unit square: the point at angle 0 gets (1, 0.5).
      _outline.push_back({_pixel(_op->rect.position + out * radius), out * 0.5f + Vec2{0.5f, 0.5f}, _op->color});
    }
    _polygon();
  }
  void _arc() {
    const float radius = _op->rect.size.x, angle = _op->to - _op->from;
    const int pieces = _op->count > 0 ? int(_op->count) : _pieces(radius * _zoom, angle);
    _line.clear();
    // An open arc needs one point more than it has pieces; in a closed one, _stroke joins the last
    // point to the first.
    for (int i = 0; i < pieces + (_op->closed ? 0 : 1); ++i)
      _line.push_back(_pixel(_op->rect.position + Vec2{radius, 0}.rotated(_op->from + angle * i / pieces)));
    _stroke();
  }
  void _triangles() {
    const uint32_t first = _next();
    MeshPart& part = _mesh.parts.back();
    for (uint32_t i = 0; i < _op->count; ++i) {
      const Vertex& v = _recording.vertices[_op->first + i];
      _note_brightness(v.color);
      // Triangles go in as they are, without shared vertices or faded edges.
      _vertex(_pixel(v.position), v.uv, premultiplied(v.color), v.w);
      _mesh.indices.push_back(first + i);
    }
    if (!_op->texture) return;
    const Vertex* v = &_recording.vertices[_op->first];  // the first triangle speaks for all
    const float area = std::abs((v[1].position - v[0].position).cross(v[2].position - v[0].position));
    const Vec2 size = _op->texture->size();
    const float texels = std::abs(((v[1].uv - v[0].uv) * size).cross((v[2].uv - v[0].uv) * size));
    // The ratio is in texels per square unit, so its root is per unit: 64 by 64 texels over 32 by
    // 32 units give 2. A first triangle without area changes nothing.
    if (area > 0) part.texels = std::max(part.texels, std::sqrt(texels / area));
  }

  // Polygons: filled inside, with an edge that fades out

  void _polygon_of_vertices() {
    const Vertex* vertices = &_recording.vertices[_op->first];
    Vec2 low = vertices[0].position, high = low;
    for (uint32_t i = 0; i < _op->count; ++i) {
      const Vec2 p = vertices[i].position;
      low = {std::min(low.x, p.x), std::min(low.y, p.y)}, high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    // The minimum avoids a division by zero when all vertices lie on one level or upright line.
    const Vec2 size{std::max(high.x - low.x, 0.001f), std::max(high.y - low.y, 0.001f)};
    _outline.clear();
    for (uint32_t i = 0; i < _op->count; ++i) {
      Vertex v = vertices[i];
      // For a plain polygon the uvs are made here, running from 0 to 1 across its bounding box.
      if (_op->plain) v.uv = (v.position - low) / size;
      v.position = _pixel(v.position);
      _outline.push_back(v);
    }
    if (_op->texture) {
      const Vec2 texels = _op->texture->size() / size;
      _mesh.parts.back().texels = std::max({_mesh.parts.back().texels, texels.x, texels.y});
    }
    _polygon();
  }

  void _polygon() {
    constexpr float SAME = 0.01f;
    const auto same = [](Vec2 a, Vec2 b) { return std::abs(a.x - b.x) < SAME && std::abs(a.y - b.y) < SAME; };
    size_t count = 0;
    // Drops neighbours that coincide, since an edge without length has no direction for the
    // normals below. Compacting in place works because count never passes the vertex being read.
    for (const Vertex& v : _outline)
      if (count == 0 || !same(v.position, _outline[count - 1].position)) _outline[count++] = v;
    while (count > 1 && same(_outline[0].position, _outline[count - 1].position)) --count;
    _outline.resize(count);
    if (count < 3) return;

    _line.clear();
    for (const Vertex& v : _outline) _line.push_back(v.position);
    _corners.clear();
    if (!_convex()) {
      // No vertex has been added yet, so leaving here keeps the part as it was.
      if (!shapes::triangulate(_line, _corners)) return _tangled();  // its pieces come back here, untangled
    } else {
      // A fan around the first corner: four corners give 0 1 2 and 0 2 3.
      for (uint32_t i = 2; i < count; ++i) _corners.insert(_corners.end(), {0, i - 1, i});
    }

    // The sign of the area tells which way round the outline runs, so that the normals point
    // outwards either way.
    const float side = shapes::signed_area(_line) < 0 ? -1.0f : 1.0f;
    const uint32_t first = _next();
    for (size_t i = 0; i < count; ++i) {
      const Vec2 before = (_line[i] - _line[(i + count - 1) % count]).normalized(),
                 after = (_line[(i + 1) % count] - _line[i]).normalized();
      const Vec2 n1{before.y * side, -before.x * side}, n2{after.y * side, -after.x * side};
      // Shifts both edges of the corner by SOFT: normals (0, -1) and (1, 0) have a dot product of
      // 0, so out is (0.5, -0.5). The minimum of 0.3 stops very sharp corners from shooting far
      // out.
      const Vec2 out = (n1 + n2) * (SOFT / std::max(1 + n1.dot(n2), 0.3f));
      const Color color = premultiplied(_outline[i].color);
      _note_brightness(_outline[i].color);
      // Inner vertices get the even numbers and the color, outer ones the odd numbers and no color
      // at all. The filling therefore uses corner * 2, and the rim joins each vertex to the one
      // after it.
      _vertex(_line[i] - out, _outline[i].uv, color);
      _vertex(_line[i] + out, _outline[i].uv, {0, 0, 0, 0});
    }
    for (uint32_t corner : _corners) _mesh.indices.push_back(first + corner * 2);
    for (uint32_t i = 0; i < count; ++i) {
      const uint32_t at = first + i * 2, next = first + (i + 1) % static_cast<uint32_t>(count) * 2;
      _quad(at, next, next + 1, at + 1);
    }
  }
  bool _convex() const {
    float least = 0, most = 0;
    for (size_t i = 0; i < _line.size(); ++i) {
      const Vec2 a = _line[i], b = _line[(i + 1) % _line.size()], c = _line[(i + 2) % _line.size()];
      const float turn = (b - a).cross(c - b);
      least = std::min(least, turn), most = std::max(most, turn);
    }
    // Products below 0.01 square pixels count as straight, so that rounding along an edge does not
    // send a convex outline to the triangulation.
    return least > -0.01f || most < 0.01f;
  }
  void _tangled() {
    // Pieces go through _polygon, which comes back here when one cannot be triangulated. The flag
    // drops such a piece instead of recursing without end.
    if (_untangling) return;
    _untangling = true;
    // A copy, because _outline is refilled for each piece.
    const std::vector<Vertex> all = _outline;
    for (const Polygon& piece : shapes::untangled(Polygon(_line))) {
      _outline.clear();
      for (Vec2 p : piece) {
        // A point where edges cross need not be an original vertex, so uv and color come from the
        // nearest one.
        const auto nearest = std::min_element(all.begin(), all.end(), [&](const Vertex& a, const Vertex& b) {
          return (a.position - p).length() < (b.position - p).length();
        });
        _outline.push_back({p, nearest->uv, nearest->color});
      }
      _polygon();
    }
    _untangling = false;
  }

  // Lines: rows of vertices across the line, joined into a band

  void _stroke_of_points() {
    _line.clear();
    for (uint32_t i = 0; i < _op->count; ++i) _line.push_back(_pixel(_recording.points[_op->first + i]));
    // Level and upright lines with flat ends, at least a pixel wide, become rectangles on whole
    // pixels and so stay crisp. From (10, 5) to (30, 5) with width 2 the rectangle starts at (10,
    // 4) and measures 20 by 2. Thinner lines go on to _stroke, which can make them fainter.
    if (_line.size() == 2 && _upright && !_op->round_caps && (_line[0].x == _line[1].x || _line[0].y == _line[1].y)) {
      const Vec2 a = _recording.points[_op->first], b = _recording.points[_op->first + 1];
      const Vec2 low{std::min(a.x, b.x), std::min(a.y, b.y)}, high{std::max(a.x, b.x), std::max(a.y, b.y)};
      const Vec2 thick = low.x == high.x ? Vec2{_op->width / 2, 0} : Vec2{0, _op->width / 2};
      if (_op->width * _zoom >= 1) return _rect({low - thick, high - low + thick * 2}, _op->color, {0, 0, 1, 1});
    }
    _stroke();
  }

  void _row(Vec2 at, Vec2 across, float half, float alpha) {
    const Color color = faded(_ready, alpha);
    // A thin row falls from the color in the middle to nothing one pixel away on both sides, which
    // adds up to one pixel's worth of color. Rows of one line must all have the same number of
    // vertices, since _stroke joins them by counting.
    if (_thin) {
      _vertex(at - across, {}, {0, 0, 0, 0}), _vertex(at, {}, color), _vertex(at + across, {}, {0, 0, 0, 0});
    } else {
      const float inner = std::max(half - SOFT, 0.0f), outer = half + SOFT;
      _vertex(at - across * outer, {}, {0, 0, 0, 0}), _vertex(at - across * inner, {}, color);
      _vertex(at + across * inner, {}, color), _vertex(at + across * outer, {}, {0, 0, 0, 0});
    }
    ++_rows;
  }

  void _stroke() {
    size_t count = 0;
    for (Vec2 p : _line)
      if (count == 0 || (p - _line[count - 1]).length() > 0.05f) _line[count++] = p;
    // A ring needs three distinct points; with fewer the line is drawn open, with caps. End points
    // that repeat the first are dropped, as the closing segment would have no direction.
    const bool closed = _op->closed && count > 2;
    while (closed && count > 2 && (_line[0] - _line[count - 1]).length() <= 0.05f) --count;
    _line.resize(count);
    if (count < 2) return;

    // Below one pixel a line gets fainter instead of thinner.
    const float width = _op->width * _zoom, half = width / 2;
    _thin = width <= 1;
    // A width of 0.4 pixels keeps 0.4 of the color.
    _ready = faded(premultiplied(_op->color), std::min(width, 1.0f));
    _note_brightness(_op->color);
    _rows = 0;
    const uint32_t first = _next();
    const auto direction = [&](size_t i) { return (_line[(i + 1) % count] - _line[i % count]).normalized(); };
    const auto normal = [](Vec2 d) { return Vec2{-d.y, d.x}; };
    if (!closed) _cap(_line[0], -direction(0), half, true);
    // In an open line _cap supplies the rows of both end points, so only the points between are
    // visited.
    for (size_t i = closed ? 0 : 1; i < (closed ? count : count - 1); ++i) {
      const Vec2 n1 = normal(direction(i + count - 1)), n2 = normal(direction(i));
      const float turn = n1.dot(n2);
      // Along a mitre the row is sqrt(2 / (1 + turn)) times as long: about 1.41 at a right angle
      // and 1.69 at the limit, a turn of some 107 degrees. Past it, two rows, one square to each
      // segment, cut the corner flat.
      if (turn > SHARPEST_MITRE) {
        _row(_line[i], (n1 + n2) / (1 + turn), half, 1);
      } else {
        _row(_line[i], n1, half, 1), _row(_line[i], n2, half, 1);
      }
    }
    if (!closed) _cap(_line[count - 1], direction(count - 2), half, false);
    const uint32_t across = _thin ? 3 : 4;
    // In a ring the last row joins the first through the remainder; an open line stops one row
    // earlier.
    for (uint32_t r = 0; r + (closed ? 0 : 1) < _rows; ++r)
      for (uint32_t k = 0; k + 1 < across; ++k) {
        const uint32_t a = first + r * across + k, b = first + (r + 1) % _rows * across + k;
        _quad(a, b, b + 1, a + 1);
      }
  }

  // `out` points away from the line. The rows of a cap at the start come before the line's own.
  void _cap(Vec2 end, Vec2 out, float half, bool start) {
    // `out` runs against the line at its start and along it at its end. The changed sign keeps
    // `across` on the side of the normals in _stroke; otherwise the band would twist.
    const Vec2 across = start ? Vec2{out.y, -out.x} : Vec2{-out.y, out.x};
    if (!_op->round_caps || _thin) {
      const float inside = std::min(SOFT, half);
      if (start)
        _row(end + out * SOFT, across, half, 0), _row(end - out * inside, across, half, 1);
      else
        _row(end - out * inside, across, half, 1), _row(end + out * SOFT, across, half, 0);
      return;
    }
    const int steps = std::clamp(static_cast<int>(half), 3, 10);
    for (int i = 0; i <= steps; ++i) {
      // The rows follow a quarter circle between the end point, at angle 0, and the tip, at PI /
      // 2. At the start they run from the tip inwards. The row at angle 0 also serves as the end
      // point's own.
      const float angle = PI / 2 * (start ? steps - i : i) / steps;
      _row(end + out * (half * std::sin(angle)), across, half * std::cos(angle), 1);
    }
  }

  // Texts

  void _text(const Canvas::Recording::Text& text) {
    const TextStyle& style = text.style;
    // The layers go from back to front: shadow, outline, glyphs. A shadow without offset or
    // outline would lie exactly beneath the glyphs and is left out.
    if (style.shadow_color.a > 0 && (style.shadow_offset != Vec2() || style.shadow_outline > 0))
      _glyphs(text, style.shadow_offset, style.shadow_outline, &style.shadow_color);
    if (style.outline > 0 && style.outline_color.a > 0) _glyphs(text, {}, style.outline, &style.outline_color);
    _glyphs(text, {}, 0, nullptr);
  }

  void _glyphs(const Canvas::Recording::Text& text, Vec2 offset, float outline, const Color* color) {
    const bool straight = _upright && _own.axis_x.x > 0 && _own.axis_y.y > 0;
    const Vec2 x = (_own.axis_x * _mesh.scale) / _zoom, y = (_own.axis_y * _mesh.scale) / _zoom;
    // Rounded for straight text, so that the offset does not undo the pen's snapping below.
    const Vec2 moved = straight ? rounded(offset * _zoom) : offset * _zoom;
    for (const TextLayout::Glyph& glyph : text.layout.glyphs()) {
      // A wanted size of 450 is drawn at 300 and stretched by 1.5. The outline is divided by the
      // stretch below, so it comes out at its wanted width.
      const float wanted = glyph.size * _zoom, pixels = std::min(wanted, LARGEST_GLYPH), stretch = wanted / pixels;
      Vec2 pen = _pixel(text.at + glyph.position);
      int quarter = 0;
      if (straight) {
        // The pen snaps to quarters of a pixel across and to whole pixels down; the atlas gets the
        // quarter and the pen keeps the whole part. 10.6 makes 42 steps, so 10 and quarter 2; -0.3
        // makes -1 step, so -1 and quarter 3.
        const float steps = std::round(pen.x * 4);
        pen = {std::floor(steps / 4), std::round(pen.y)};
        quarter = static_cast<int>(steps - pen.x * 4);
      }
      pen += x * moved.x + y * moved.y;
      const Atlas::Patch& patch = _atlas.glyph(*glyph.face, glyph.index, pixels, outline * _zoom / stretch, quarter);
      if (patch.page < 0) continue;
      // Asked for each glyph, because the glyphs of one text may lie on different pages.
      _begin(nullptr, patch.page);
      _mesh.parts.back().solid = false;
      const Color shown = color ? *color : glyph.color;
      _note_brightness(shown);
      const Color ready = premultiplied(shown);
      const Vec2 a = patch.shift * stretch, b = a + patch.size * stretch;
      const uint32_t first = _next();
      const auto corner = [&](float px, float py, float u, float v) {
        _mesh.vertices.push_back({(pen + x * px + y * py) / _mesh.scale, 1, {u, v}, ready});
      };
      corner(a.x, a.y, patch.from.x, patch.from.y), corner(b.x, a.y, patch.to.x, patch.from.y);
      corner(b.x, b.y, patch.to.x, patch.to.y), corner(a.x, b.y, patch.from.x, patch.to.y);
      _quad(first, first + 1, first + 2, first + 3);
    }
  }

  Mesh& _mesh;
  const Canvas::Recording& _recording;
  Atlas& _atlas;
  const Op* _op = nullptr;
  Transform2D _own;
  bool _upright = true;
  float _zoom = 1;               // pixels for a unit, of the call being drawn
  std::vector<Vertex> _outline;  // of a polygon, in pixels
  Polygon _line;
  std::vector<uint32_t> _corners;
  // _ready, _thin and _rows hold for one line: _stroke sets them before the first _row.
  Color _ready;
  bool _thin = false, _untangling = false;
  uint32_t _rows = 0;
};

}  // namespace

void Mesh::make(const Canvas::Recording& recording, Vec2 for_scale, bool is_upright, bool keeps_uvs, Atlas& atlas) {
  scale = for_scale, upright = is_upright, own_uvs = keeps_uvs;
  static uint64_t makings = 0;
  // The age is read before any glyph or box is asked for, so if it changes during the making, the
  // mesh keeps the older number.
  version = recording.version, atlas_age = atlas.age(), making = ++makings;
  vertices.clear(), indices.clear(), parts.clear();
  MeshMaker maker(*this, recording, atlas);
  for (const Op& op : recording.ops) maker.add(op);
  maker.finish();
  _find_spots();
}

// Finds the parts that are drawn on: frames, ribbons and sparks leave most of their bounds empty.
void Mesh::_find_spots() {
  constexpr size_t A_QUAD = 6, MOST = 128 * A_QUAD;
  constexpr float LITTLE = 0.5f;
  spots.clear();
  if (indices.size() > MOST) return;
  Rect all;
  float covered = 0;
  for (const MeshPart& part : parts) {
    all = all.empty() ? part.bounds : all.merged(part.bounds);
    for (uint32_t i = 0; i < part.index_count; i += A_QUAD) {
      // Past the end of the part its last index is repeated, so three indices left over still give
      // the box of their triangle.
      const auto corner = [&](uint32_t k) {
        return vertices[part.first_vertex + indices[part.first_index + std::min(i + k, part.index_count - 1)]].position;
      };
      Vec2 low = corner(0), high = low;
      for (uint32_t k = 1; k < A_QUAD; ++k) {
        const Vec2 at = corner(k);
        low = {std::min(low.x, at.x), std::min(low.y, at.y)}, high = {std::max(high.x, at.x), std::max(high.y, at.y)};
      }
      spots.push_back({low, high - low});
      covered += spots.back().size.x * spots.back().size.y;
    }
  }
  // Overlaps count twice in the sum. A frame 2 units thick around 100 by 100 covers about 800 of
  // 10000 and keeps its spots; above half the list is left empty.
  if (covered > all.size.x * all.size.y * LITTLE) spots.clear();
}

}  // namespace qm
