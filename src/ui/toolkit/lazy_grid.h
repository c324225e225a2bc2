// A grid for hundreds of heavy cells in a scrolling list. A cell's content is made when it comes near the view, a few
// milliseconds' work a frame, and freed when many others have been made since and it is far away.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "scene/containers.h"

namespace qm {

class LazyGrid : public Grid {
 public:
  static constexpr float NEAR = 0.5f;     // made ahead above and below, as a share of the view's height
  static constexpr int KEEP = 60;         // made cells that stay in any case
  static constexpr double BUDGET_MS = 8;  // of making, a frame
  using Builder = std::function<std::unique_ptr<Control>()>;

  explicit LazyGrid(int columns = 1, float gap_x = 4, float gap_y = 4);
  Control& add_cell(Builder builder);  // gives its place, which stays
  void clear();
  int built_count() const { return _built; }
  bool is_built(int index) const;
  bool eager = false;  // cells are made as they are added
  Signal<> released;   // the content of some cells was freed

  void update(double dt) override;

 private:
  struct Cell {
    Control* place;
    Builder builder;
    bool built = false;
  };
  struct Window {
    int from, first_seen, to;
  };
  Window _window(const Scroll& scroll) const;
  void _build(Cell& cell);
  bool _build_missing(const Window& window);  // true: none is missing
  void _free_far(const Window& window);

  std::vector<Cell> _cells;
  int _built = 0;
  Vec2 _cell_size;  // of the first content; 0: not known yet
};

}  // namespace qm
