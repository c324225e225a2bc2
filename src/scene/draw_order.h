// The controls of a stage in the order in which they are drawn. The renderer walks it forward, the search for the
// control under the pointer backward, so both always agree. Items are sorted by canvas layer, then by their summed
// layer numbers, then by place in the tree.
#pragma once

#include <utility>
#include <vector>

#include "base/color.h"
#include "base/geometry.h"

namespace qm {

class Control;
class Node;
class Viewport;

class DrawOrder {
 public:
  struct Item {
    Control* control;
    int above;            // index of the nearest ancestor's item; -1 for the topmost
    int clipped_by;       // index of the nearest ancestor that clips it, which may be clipped itself; -1: none
    int canvas, layer;    // order of its canvas layer (0: none), summed layer number
    Transform2D drawn;    // from its own space to the stage
    Transform2D touched;  // the same for the pointer: without display offsets that only affect drawing
    Color tint;           // all ancestors' `tint` and its own, without its `own_tint`
    bool in_piece;        // it is, or is below, the first control that is `one_piece`
    Transform2D resting;  // `drawn` without that control's shift, scale and rotation
  };

  // Collects `root` and the shown controls below it. A fully transparent control is kept, with a tint of alpha 0,
  // because it still takes the pointer; its children are left out. Reuses its memory.
  void collect(Node& root);

  const std::vector<Item>& items() const { return _items; }               // parents before children
  const std::vector<int>& order() const { return _order; }                // indices of items, back to front
  const std::vector<Viewport*>& viewports() const { return _viewports; }  // found on the way, without their contents
  const Item& operator[](int index) const { return _items[index]; }
  Vec2 shift() const { return _shift; }  // of the finished picture, see DisplayOffset::moves_all
  const Transform2D& piece_moved() const { return _piece_moved; }  // from `resting` to `drawn`

 private:
  struct From;
  void _walk(Node& node, const From& from);
  void _begin_piece(const Control& control, const From& above, From& own);
  void _sort();

  std::vector<Item> _items;
  std::vector<int> _order, _in_tree_order;
  std::vector<Viewport*> _viewports;
  Vec2 _shift;
  bool _piece_found = false;
  Transform2D _piece_moved;
  struct Pile {
    std::pair<int, int> key;  // canvas layer and layer number
    std::vector<int> items;
  };
  std::vector<Pile> _piles;
};

}  // namespace qm
