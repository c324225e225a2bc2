/*
 * Flattens a tree of nodes into items and a back-to-front order of their indices. A walk down the
 * tree hands each control's inherited state to its children by copy and appends an item for each
 * shown control. The sort then groups the items by canvas and layer and keeps the order of the
 * walk within a group. It reads what the walk has left in `_items` and `_in_tree_order`, so it has
 * to come second.
 */
#include "scene/draw_order.h"

#include <algorithm>

#include "scene/control.h"
#include "scene/viewport.h"

namespace qm {

// What a control inherits from its ancestors.
struct DrawOrder::From {
  int above = -1, clipped_by = -1, canvas = 0, layer = 0;
  Transform2D drawn, touched, resting;
  Color tint{1, 1, 1};
  bool in_piece = false;
};

void DrawOrder::collect(Node& root) {
  _items.clear();
  _in_tree_order.clear();
  _viewports.clear();
  _shift = {}, _piece_found = false, _piece_moved = {};
  _walk(root, {});
  _sort();
}

void DrawOrder::_walk(Node& node, const From& from) {
  if (node._role == Node::Role::viewport) return _viewports.push_back(static_cast<Viewport*>(&node));
  if (node._role == Node::Role::plain) {
    for (const auto& child : node._children) _walk(*child, from);
    return;
  }
  Control& control = static_cast<Control&>(node);
  if (!control._visible) return;

  // A screen-placed control drops the inherited transforms, tint, clip, layer and piece. It keeps
  // its link to the parent and its canvas.
  From own = control._screen_placed ? From{.above = from.above, .canvas = from.canvas} : from;
  if (control._is_canvas_layer) own.canvas = static_cast<CanvasLayer&>(control).order;
  // Layer 2 below a parent at 3 gives 5, or 2 if it is absolute.
  own.layer = control._layer_absolute ? control._layer : own.layer + control._layer;
  const bool only_drawn = control._display && !control._display->moves_input;
  Transform2D shown = control.transform();
  if (control._display && control._display->moves_all) {
    _shift = control._display->pixels;
    shown.origin -= _shift;
  }
  own.touched = own.touched * (only_drawn ? control._layout_transform() : shown);
  own.drawn = own.drawn * shown;
  own.resting = own.resting * shown;
  // Needs the finished `drawn`, and has to precede the item, which stores what it changes.
  if (control.one_piece && !_piece_found) _begin_piece(control, from, own);
  own.tint = own.tint * control.tint;

  const int index = static_cast<int>(_items.size());
  _items.push_back({&control, own.above, own.clipped_by, own.canvas, own.layer, own.drawn, own.touched, own.tint,
                    own.in_piece, own.resting});
  own.above = index;
  if (control.clip != Clip::none) own.clipped_by = index;
  const bool holds = own.tint.a > 0;

  bool some_behind = false;
  for (size_t i = 0; holds && i < control._children.size(); ++i) {
    const Node& child = *control._children[i];
    if (child._role != Node::Role::control || !static_cast<const Control&>(child).behind_parent) continue;
    some_behind = true;
    _walk(*control._children[i], own);
  }
  // Its place lies between the two passes over the children, so those marked `behind_parent` are
  // drawn before it, though their items have higher indices.
  _in_tree_order.push_back(index);
  for (size_t i = 0; holds && i < control._children.size(); ++i) {
    Node& child = *control._children[i];
    if (some_behind && child._role == Node::Role::control && static_cast<Control&>(child).behind_parent) continue;
    _walk(child, own);
  }
}

void DrawOrder::_begin_piece(const Control& control, const From& above, From& own) {
  Transform2D place;
  place.origin = control.position();
  own.in_piece = _piece_found = true;
  // Only the position enters here, which leaves out scale and rotation. `_piece_moved` times
  // `resting` gives `drawn` again.
  own.resting = above.drawn * place;
  if (own.drawn != own.resting) _piece_moved = own.drawn * own.resting.inverse();
}

// Each layer gets a pile, since there are few different ones; the piles keep their memory.
void DrawOrder::_sort() {
  for (Pile& pile : _piles) pile.items.clear();
  size_t last = 0;
  for (const int index : _in_tree_order) {
    const std::pair<int, int> key{_items[index].canvas, _items[index].layer};
    // The pile of the previous item is tried first, which saves the search while neighbours share
    // a layer.
    if (last >= _piles.size() || _piles[last].key != key) {
      last = 0;
      while (last < _piles.size() && _piles[last].key != key) ++last;
      if (last == _piles.size()) _piles.push_back({key, {}});
    }
    _piles[last].items.push_back(index);
  }
  std::erase_if(_piles, [](const Pile& pile) { return pile.items.empty(); });
  // No two piles share a key, so an unstable sort will do. The canvas counts first: (0, 9) lies
  // behind (1, -5).
  std::sort(_piles.begin(), _piles.end(), [](const Pile& a, const Pile& b) { return a.key < b.key; });
  _order.clear();
  for (const Pile& pile : _piles) _order.insert(_order.end(), pile.items.begin(), pile.items.end());
}

}  // namespace qm
