// Collects triangles for the graphics card, joins them into as few calls as their order allows, and clips them.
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
  DrawList();  // needs a current GL context
  ~DrawList();

  // Filling it, back to front
  void begin(Vec2 pixels);  // the size of the target
  struct Piece {
    const Mesh* mesh;
    const MeshPart* part;
    Transform2D place;  // to pixels
    Color tint;
    const Material* material = nullptr;
    const GlProgram* program = nullptr;  // the material's
    Blend blend = Blend::normal;
    Rect room;           // clip rectangle in pixels
    int mask = -1;       // its clip shape; -1: none
    bool exact = false;  // pixel for pixel, which is cheaper to read
  };
  void add(const Piece& piece);
  // Adds a clip shape, as opaque as its drawing. `above`: the shape that clips it in turn, or -1.
  int add_mask(const Mesh& mesh, const Transform2D& place, int above);

  // Drawing it
  void fit_copy(Vec2 pixels);  // allocates the copy of the screen that some programs read
  // Uploads vertices, new parts of the atlas and new pictures, then draws the clip shapes.
  void upload(Atlas& atlas);
  using Clock = std::function<double(const GlProgram&)>;  // the time that a program sees
  // Draws only this part of the target. Returns the number of draw calls.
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
    int left = 0, top = 0, right = 0, bottom = 0;  // clip rectangle in pixels; right 0: none
    bool operator==(const Look&) const = default;
  };
  struct Call {
    Look look;
    Cells cells{{1, 1}};  // a piece may join an earlier call when nothing between them touches it
    std::vector<uint32_t> indices = {};
    size_t first_index = 0;  // in the buffer
  };
  // Clip shapes are drawn side by side on a sheet first; what they clip reads there how much of each pixel shows.
  struct Mask {
    int above;
    std::vector<Call> shapes;
    Rect bounds;  // on the target
    Vec2 shift;   // from the target to the sheet
  };

  static const GlProgram* _program_for(const Piece& piece);
  Call& _call_for(const Look& look, const Rect& bounds);
  uint32_t _add_vertices(const Mesh& mesh, const MeshPart& part, const Transform2D& place, Color tint);
  static void _add_indices(Call& call, const Mesh& mesh, const MeshPart& part, uint32_t first_vertex);
  unsigned _texture(const Look& look) const;
  bool _run(const Call& call, const Rect& region, const Clock* clock);  // false: nothing of it lies in the region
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
  Vec2 _on;  // size of the target or sheet being drawn on

  unsigned _vertex_array = 0, _vertex_buffer = 0, _index_buffer = 0;
  unsigned _sharp = 0, _smooth = 0, _exact = 0;  // samplers: near the picture's size, much smaller, exact
  unsigned _white = 0;
  std::vector<unsigned> _pages;  // of the atlas
  unsigned _copy = 0;            // what is drawn so far, for programs that ask for it
  Vec2 _copy_size;
};

}  // namespace qm
