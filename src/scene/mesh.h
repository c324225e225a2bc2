// A recording as triangles for one scale. Shapes get soft edges one pixel wide, texts the glyph pictures of their size
// on screen, boxes the corners that the atlas keeps.
#pragma once

#include <cstdint>
#include <vector>

#include "scene/canvas.h"

namespace qm {

class Atlas;

// As the graphics card reads it.
struct MeshVertex {
  Vec2 position;
  float w;
  Vec2 uv;
  Color color;  // premultiplied
};

struct MeshPart {
  static constexpr int FLAT = -1;
  Texture* texture;  // null: a page of the atlas
  int page;          // FLAT: colours alone; for large areas, where it is cheaper
  Blend blend;
  uint32_t first_vertex, vertex_count, first_index, index_count;
  Rect bounds;      // in the control's units
  float brightest;  // above 1 the colours have to be held down to their alpha
  bool solid;       // upright quads that let nothing through, if their picture does not
  float texels;     // of the picture for one unit; decides between full size and small versions
};

struct Mesh {
  // What it was made for
  Vec2 scale;  // pixels a unit
  bool upright = true, own_uvs = false;
  uint64_t version = 0;
  uint64_t making = 0;  // unlike that of any other mesh
  uint64_t atlas_age = 0;

  std::vector<MeshVertex> vertices;
  std::vector<uint32_t> indices;  // from the part's first vertex
  std::vector<MeshPart> parts;
  std::vector<Rect> spots;  // where it draws, when that is little of its bounds; in the control's units

  // `own_uvs`: shapes without a texture keep their uv for the control's shader.
  void make(const Canvas::Recording& recording, Vec2 scale, bool upright, bool own_uvs, Atlas& atlas);

 private:
  void _find_spots();
};

}  // namespace qm
