// Triangles on their way to the graphics card: joined into as few calls as their order allows, cut to boxes and shapes.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "scene/atlas.h"
#include "scene/cells.h"
#include "scene/gl_program.h"
#include "scene/mesh.h"
#include "scene/target.h"

namespace qm {

class DrawList {
 public:
  DrawList();  // a GL context is current
  ~DrawList();

  // Filling it, back to front
  void begin(Vec2 pixels);  // the size of what is drawn on
  struct Piece {
    const Mesh* mesh;
    const MeshPart* part;
    Transform2D place;  // to pixels
    Color tint;
    const Material* material = nullptr;
    const GlProgram* program = nullptr;  // the material's
    Blend blend = Blend::normal;
    Rect room;           // pixels it is cut to
    int mask = -1;       // shape it is cut to
    bool exact = false;  // pixel for pixel, which is cheaper to read
  };
  void add(const Piece& piece);
  // A shape that others are cut to, as solid as its drawing is. It may be cut by another one.
  int add_mask(const Mesh& mesh, const Transform2D& place, int above);

  // Drawing it
  void fit_copy(Vec2 pixels);  // memory for the copy of the screen that some programs read, made ahead
  // Vertices, new parts of the atlas, pictures not seen before; then the shapes that cut are drawn.
  void upload(Atlas& atlas);
  using Clock = std::function<double(const GlProgram&)>;  // the time that a program sees
  // Only this part of the target changes. Answers how many calls that took.
  int run(const Target& target, const Rect& region, const Clock& clock);

  int vertices() const { return static_cast<int>(_vertices.size()); }

 private:
  // What has to be equal for two pieces to be drawn in one call.
  struct Look {
    const GlProgram* program = nullptr;
    const Material* material = nullptr;
    Texture* texture = nullptr;  // null: a page of the atlas
    int page = 0;
    Blend blend = Blend::normal;
    bool small = false;  // the picture is drawn much smaller than it is
    bool exact = false;
    bool solid = false;  // it hides all below
    int mask = -1;
    int left = 0, top = 0, right = 0, bottom = 0;  // pixels it is cut to; right 0: not at all
    bool operator==(const Look&) const = default;
  };
  struct Call {
    Look look;
    Cells cells{{1, 1}};  // a piece may join an earlier call when nothing between them touches it
    std::vector<uint32_t> indices = {};
    size_t first_index = 0;  // in the buffer
  };
  // Shapes that cut are drawn on a sheet first, side by side; what is cut by one reads there how much of itself shows.
  struct Mask {
    int above;
    std::vector<Call> shapes;
    Rect bounds;  // on the target
    Vec2 shift;   // from there to the sheet
  };

  static const GlProgram* _program_for(const Piece& piece);
  Call& _call_for(const Look& look, const Rect& bounds);
  uint32_t _add_vertices(const Mesh& mesh, const MeshPart& part, const Transform2D& place, Color tint);
  static void _add_indices(Call& call, const Mesh& mesh, const MeshPart& part, uint32_t first_vertex);
  unsigned _texture(const Look& look) const;
  bool _run(const Call& call, const Rect& region, const Clock* clock);  // false: nothing of it is there
  void _place_masks();
  void _draw_masks();
  void _copy_screen(const Target& target);

  Vec2 _pixels;
  std::vector<Call> _calls;            // the first _count are in use, the others keep their memory
  size_t _count = 0, _first_open = 0;  // calls before _first_open take no more pieces
  std::vector<MeshVertex> _vertices;
  std::vector<uint32_t> _indices;
  std::vector<Mask> _masks;
  std::unique_ptr<Target> _sheet;
  Vec2 _on;  // size of what is being drawn on: the target or the sheet

  unsigned _vertex_array = 0, _vertex_buffer = 0, _index_buffer = 0;
  unsigned _sharp = 0, _smooth = 0, _exact = 0;  // ways to read pictures: near their size, much smaller, at it
  unsigned _white = 0;
  std::vector<unsigned> _pages;  // of the atlas
  unsigned _copy = 0;            // what is drawn so far, for programs that ask for it
  Vec2 _copy_size;
};

}  // namespace qm
