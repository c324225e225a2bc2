// Triangles for a canvas's recording at one scale. Edges fade over one pixel; texts use the glyphs of their size on
// screen, and boxes their corners, from the atlas.
#pragma once

#include <cstdint>
#include <vector>

#include "scene/canvas.h"

namespace qm {

class Atlas;

// The layout of the vertex buffer.
struct MeshVertex {
  Vec2 position;
  float w;
  Vec2 uv;
  Color color;  // premultiplied
};

struct MeshPart {
  static constexpr int FLAT = -1;
  Texture* texture;  // null: a page of the atlas
  int page;          // FLAT: no texture, which is cheaper for large areas
  Blend blend;
  uint32_t first_vertex, vertex_count, first_index, index_count;
  Rect bounds;      // in the control's units
  float brightest;  // when above 1, colors have to be clamped to their alpha
  bool solid;       // upright quads without transparency, if their picture has none
  float texels;     // texels of the picture per unit; decides whether its mipmaps are used
};

struct Mesh {
  // The inputs it was made from
  Vec2 scale;  // pixels a unit
  bool upright = true, own_uvs = false;
  uint64_t version = 0;
  uint64_t making = 0;  // unique to each making of a mesh
  uint64_t atlas_age = 0;

  std::vector<MeshVertex> vertices;
  std::vector<uint32_t> indices;  // from the part's first vertex
  std::vector<MeshPart> parts;
  std::vector<Rect> spots;  // the parts it draws on, if they are a small share of its bounds; in the control's units

  // `own_uvs`: shapes without a texture keep their uv for the control's shader.
  void make(const Canvas::Recording& recording, Vec2 scale, bool upright, bool own_uvs, Atlas& atlas);

 private:
  void _find_spots();
};

}  // namespace qm
