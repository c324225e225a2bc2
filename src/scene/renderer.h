// Draws trees of controls. Each control's drawing is kept as triangles (mesh.h); a frame moves them to their places,
// finds out where the screen differs from the frame before and draws anew only there.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "scene/atlas.h"
#include "scene/changes.h"
#include "scene/draw_list.h"
#include "scene/draw_order.h"
#include "scene/still.h"
#include "scene/target.h"

namespace qm {

class Stage;
class Viewport;

class Renderer {
 public:
  Renderer(bool to_window, Vec2 pixels);  // needs a current GL context
  ~Renderer();

  void draw(Stage& stage);  // one frame, viewports first
  Image read() const;
  bool is_whole() const { return !_screen_lacks; }
  TextureRef part(const Rect& pixels);  // of the last frame, as a picture of its own

  // Draws a tree on its own target. `clear` is the color below it; `first` draws before the controls. False, with
  // `may_wait` only: nothing was drawn, since a web page is still reading its pictures or shaders.
  bool draw_tree(Node& root, Target& target, Vec2 units, Color clear, const std::function<void()>& first = nullptr,
                 bool may_wait = false);

  struct Counts {
    int items = 0, calls = 0, vertices = 0;
    int meshes = 0;   // made anew in this frame
    float share = 0;  // of the screen that was drawn anew
  };
  const Counts& counts() const { return _counts; }

 private:
  // Where something is drawn, and what it looks like there.
  struct Look {
    Transform2D place;  // to pixels
    Rect bounds;
    uint64_t state;  // equal: it looks the same
  };
  // A control ready to be drawn.
  struct Item {
    Control* control;
    const Mesh* mesh;
    Color tint;
    const Material* material;
    const GlProgram* program;  // of the material
    Rect room;                 // clip rectangle in pixels
    int clip;                  // index in the draw order of the control that clips it; -1: none
    Look now;
    Look resting;                     // differs from `now` while the `one_piece` control moves it
    bool in_piece;                    // part of the `one_piece` control
    std::vector<Rect> spots() const;  // the parts it draws on, if they are a small share of its bounds
  };
  struct Cut {
    bool known = false;
    Rect room;
    int shape = -1;  // nearest parent whose shape clips
    int mask = -1;   // of the draw list, once it is needed
    uint64_t state = 0;
  };
  struct Job {  // a tree on its way to a target
    const DrawOrder& order;
    Vec2 scale;  // pixels a unit
    Color clear;
    const std::function<void()>& first;
  };
  struct Layer {  // a picture and what lies above it
    std::shared_ptr<Target> picture = nullptr;
    Rect shown = {};  // the part of it that has something to show
    Transform2D moved = {};
    std::vector<int> items = {};
    bool resting = false;  // the items are at their resting places
  };
  struct Kept {  // things that stand still, as one picture
    std::shared_ptr<Target> picture;
    Changes changes;
  };

  void _present();
  void _draw_viewport(Viewport& viewport);
  static void _record(Control& control);
  void _prepare(const DrawOrder& order);
  void _collect_items(const DrawOrder& order, Vec2 scale, Vec2 pixels);
  bool _collect_item(const DrawOrder& order, int index, Vec2 scale);
  const Mesh& _mesh_of(Control& control, const Transform2D& place, bool& still);
  const Cut& _cut(const DrawOrder& order, int index, Vec2 scale);
  uint64_t _state_of(const Control& control, const Mesh& mesh, const Transform2D& place, Color tint) const;
  bool _is_late(const MeshPart& part) const;
  int _mask(const DrawOrder& order, int index, Vec2 scale);
  std::vector<Rect> _changed(Color clear);  // regions to draw anew
  static Rect _hidden_by(const Item& item);
  void _paint_much(const Job& job, const std::vector<Rect>& regions);
  std::vector<StillPart> _sort_still(bool take_in);
  void _fit(Kept& kept);  // to the screen
  Layer _keep(Kept& kept, const Job& job, const std::vector<int>& items);
  void _paint(const Job& job, Target& target, const std::vector<Rect>& regions, const std::vector<Layer>& layers);
  void _add_picture(const Layer& layer);
  void _add(const Job& job, const Item& item, const Look& look);
  double _time_for(const GlProgram& program) const;

  Target _screen;
  bool _leaves_out = false;        // leaves out pictures and shaders that are late
  mutable bool _lacks = false;     // something of this tree is late
  bool _screen_lacks = false;      // something of the last frame was late
  bool _looks_new = true;          // this frame differs from the last one
  int _shift_x = 0, _shift_y = 0;  // pixels by which the window shows the frame shifted
  bool _to_window, _software;
  Atlas _atlas;
  std::unique_ptr<DrawList> _list;
  std::vector<std::unique_ptr<DrawOrder>> _orders;  // one for each stage inside a stage
  size_t _depth = 0;
  uint64_t _frame = 0;
  double _time = 0;

  std::vector<Item> _items;
  std::vector<Cut> _cuts;  // by item of the draw order
  Changes _changes;
  Kept _ground, _piece, _upper;  // see still.h
  Counts _counts;
};

}  // namespace qm
