// A grid for hundreds of heavy cells in a scrolling list. All have the size of the largest one; as many stand side by
// side as its width holds. A cell's content is made when it comes near the view, a few milliseconds' work a frame, and
// freed when many others have been made since and it is far away.
//
// After every change (a search, a filter, a purchase) the screen passes the whole list again. `show_cells` keeps the
// cells that stay the same, and with them the place in the list and the focus.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "scene/containers.h"

namespace qm {

class LazyGrid : public Container {
 public:
  static constexpr float NEAR = 0.5f;      // made ahead above and below, as a share of the view's height
  static constexpr int KEEP = 60;          // made cells of the list that stay in any case
  static constexpr double BUDGET_MS = 8;   // for making cells, in each frame
  static constexpr int ONE_ROW = 1000000;  // columns for a list that scrolls to the side
  using Builder = std::function<std::unique_ptr<Control>()>;

  explicit LazyGrid(float gap_x = 4, float gap_y = 4, int least_columns = 1);

  // The list
  struct Entry {
    std::string id;   // which cell this is
    std::string key;  // all that it shows: with another key it is made anew, the old content shows until then
    Builder build;
  };
  void show_cells(std::vector<Entry> entries);  // these in this order; the others are hidden, not freed
  Control& add_cell(Builder build);             // adds one at the end that never changes; returns its container
  void clear();

  // Its cells
  int count() const { return static_cast<int>(_shown.size()); }
  int columns() const { return _columns_in(size().x); }
  Control* content(std::string_view id) const;  // null while it is not made
  int built_count() const;                      // of the list
  bool is_built(int index) const;
  bool eager = false;  // cells are made as they are added
  Signal<> released;   // the content of some cells was freed

  void update(double dt) override;

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;

 private:
  class Cell;
  struct Window {
    int from, first_seen, to;
  };
  Cell& _add(const std::string& id);
  void _put_in_order();
  void _build(Cell& cell);
  Cell* _nearest_listed(const Cell& cell) const;

  // Places
  Vec2 _cell_size() const;
  int _columns_in(float width) const;
  float _row_height() const { return _cell_size().y + _gap.y; }

  // What is near the view
  Window _window(float top, float bottom) const;
  bool _build_missing(const Window& window);  // true: none is missing
  void _free_far(const Window& window);

  // The place in the list: the first cell in view stays where it is, whatever comes and goes before it.
  Transform2D _to_scrolled(const Scroll& scroll) const;
  void _note_place(const Scroll& scroll, float top);
  void _keep_place();

  Vec2 _gap;
  int _least_columns;
  std::unordered_map<std::string, Cell*> _cells;  // also those that are hidden
  std::vector<Cell*> _shown;
  bool _keys_enter = false;     // there is something to press in the cells
  Cell* _first_seen = nullptr;  // when the player last scrolled; null: the list is at its beginning
  float _begins_above = 0;      // how far that cell begins above the view
  float _scrolled = 0;          // where the list stood in the last frame
  static constexpr float NOWHERE = -1e9f;
  float _placed = NOWHERE;  // where it was put to keep its place, perhaps beyond its end
  int _laid_columns = 0;
  float _laid_height = 0;  // of a cell
};

}  // namespace qm
