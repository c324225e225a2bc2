// What stands on a stage and in which order it is drawn. The renderer walks the order forward, the pointer backward, so
// both always agree. Items are sorted by canvas layer, then by their summed layer numbers, then by place in the tree.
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
    int above;            // item of the nearest control that holds it; -1 for the topmost
    int clipped_by;       // item of the nearest control above that clips it; that one may be clipped too; -1: none
    int canvas, layer;    // order of its canvas layer (0: none), summed layer number
    Transform2D drawn;    // from its own space to the stage
    Transform2D touched;  // the same where the pointer finds it: without display offsets that only draw
    Color tint;           // of all above and its own `tint`; `own_tint` comes on top for itself alone
    bool in_piece;        // it belongs to the first control that is `one_piece`
    Transform2D resting;  // as `drawn`, while that control has neither shift nor scale
  };

  // Walks the shown controls below `root` (with it). What a fully transparent control holds is left out; the control
  // itself is there with a tint of alpha 0: it is not drawn but takes the pointer. Reuses its memory.
  void collect(Node& root);

  const std::vector<Item>& items() const { return _items; }               // parents before children
  const std::vector<int>& order() const { return _order; }                // indices of items, back to front
  const std::vector<Viewport*>& viewports() const { return _viewports; }  // small stages met on the way, not entered
  const Item& operator[](int index) const { return _items[index]; }
  Vec2 shift() const { return _shift; }  // of the finished picture, see DisplayOffset::moves_all
  const Transform2D& piece_moved() const { return _piece_moved; }  // how the `one_piece` control has left its place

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
