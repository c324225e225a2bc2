/*
 * Checks a grid that makes its cells when they come near the view and lets distant ones go.
 * Entries carry an id, a text that tells whether their look has changed, and a function that makes
 * the cell. From these the grid decides which cells to keep, to make anew or to hide. Cells are
 * made over several frames, so tests let some pass before they count. The scroll position and the
 * focus have to survive each new list.
 */
#include "ui/toolkit/lazy_grid.h"

#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

// A list of numbered cells of 100 x 100 with two things to press in each.
class LazyGridTest : public PlayTest {
 protected:
  LazyGridTest() { scroll.set_rect({0, 0, 420, 400}); }

  // Counting the calls shows which cells are made anew. The names of both parts carry the number,
  // so the focus can be told by name.
  std::unique_ptr<Control> make(int number) {
    ++made;
    auto cell = std::make_unique<Row>(0);
    for (const char* part : {"card ", "plus "}) {
      auto& button = cell->add<Control>();
      button.name = part + std::to_string(number);
      button.set_minimum({50, 100});
      FocusKit::make_pressable(button, [] {});
    }
    return cell;
  }
  // Every number below `count` that `step` divides. `changed` shows something else than before.
  void show(int count, int step = 1, int changed = -1) {
    std::vector<LazyGrid::Entry> entries;
    for (int i = 0; i < count; i += step)
      entries.push_back({std::to_string(i), i == changed ? "new" : "", [this, i] { return make(i); }});
    grid.show_cells(std::move(entries));
    frames(4);
  }
  void frames(int count) {
    for (int i = 0; i < count; ++i) stage.frame();
  }
  void scroll_to(float y) { scroll.set_scroll({0, y}), frames(4); }
  // The cell must be built, as its content is used without a check. Negative results lie above the
  // upper edge of the view.
  float top_of(const char* id) const { return scroll.to_local(grid.content(id)->to_global({})).y; }

  // Must stand before `grid`, which is added to it: members are set up in the order of their
  // declaration.
  Scroll& scroll = stage.root().add<Scroll>();
  LazyGrid& grid = scroll.add<LazyGrid>(0, 0);
  int made = 0;
};

TEST_F(LazyGridTest, MakesWhatIsNear) {
  int freed = 0;
  grid.released.connect([&freed] { ++freed; });
  for (int i = 0; i < 500; ++i) grid.add_cell([this, i] { return make(i); });
  // The first cell is made at once and the others wait for frames.
  EXPECT_EQ(grid.built_count(), 1);
  frames(4);
  EXPECT_EQ(grid.built_count(), 7 * 4) << "four rows in view, two ahead and the one that begins at their end";
  EXPECT_FALSE(grid.is_built(28));
  for (float y : {2000.0f, 6000.0f, 9000.0f}) {
    scroll_to(y);
    // With four columns of cells 100 high, 2000 leads to row 20, which begins with cell 80.
    EXPECT_TRUE(grid.is_built(static_cast<int>(y) / 100 * 4));
  }
  EXPECT_LE(grid.built_count(), LazyGrid::KEEP);
  EXPECT_GT(freed, 0);
  EXPECT_FALSE(grid.is_built(1));
  EXPECT_TRUE(grid.is_built(0)) << "it has the focus";
  scroll_to(0);
  EXPECT_TRUE(grid.is_built(1));
  grid.clear();
  // An eager grid makes all its cells as they are added, without a frame between.
  grid.eager = true;
  for (int i = 0; i < 3; ++i) grid.add_cell([] { return std::make_unique<Control>(); });
  EXPECT_EQ(grid.built_count(), 3);
}

TEST_F(LazyGridTest, AsManyColumnsAsItsWidthHolds) {
  struct {
    float width;
    int least, columns;
  } const cases[] = {{420, 1, 4}, {299, 1, 2}, {999, 1, 9}, {150, 2, 2}, {420, LazyGrid::ONE_ROW, 30}};
  // The width decides, but never below `least`: 150 holds one column and still gets two. ONE_ROW
  // puts all 30 cells side by side.
  for (const auto& c : cases) {
    auto& list = stage.root().add<Scroll>();
    list.set_rect({0, 0, c.width, 400});
    auto& cells = list.add<LazyGrid>(0, 0, c.least);
    for (int i = 0; i < 30; ++i) cells.add_cell([this, i] { return make(i); });
    frames(2);
    EXPECT_EQ(cells.columns(), c.columns) << c.width;
    list.free_later();
  }
}

TEST_F(LazyGridTest, AListToldAgainKeepsWhatIsTheSame) {
  show(200);
  scroll_to(1030);  // cell 40 is the first in view
  const Control* kept = grid.content("44");
  // Cell 44 begins row 11, at 1100, and so stands 70 below the upper edge.
  const float place = top_of("44");
  const int before = made;
  show(200, 1, 48);
  EXPECT_EQ(made, before + 1) << "only what shows something else is made anew";
  // Cell 40 moves from row 10 to row 2, so the scroll position has to change from 1030 to 230 to
  // keep it at -30.
  show(200, 4);  // 40 and 44 are neighbours now
  EXPECT_EQ(grid.count(), 50);
  EXPECT_EQ(grid.content("44"), kept);
  EXPECT_FLOAT_EQ(top_of("40"), -30) << "what was first in view still is";
  // Cells 0 and 150 fill less than the view, so there is nothing to scroll.
  show(200, 150);
  EXPECT_EQ(scroll.scroll().y, 0);
  const int filtered = made;
  show(200);
  EXPECT_EQ(made, filtered) << "hidden cells come back as they were";
  EXPECT_EQ(grid.content("44"), kept);
  EXPECT_FLOAT_EQ(top_of("44"), place) << "a search taken back leaves the list where it stood";
  scroll.set_rect({0, 0, 220, 400});
  frames(4);
  EXPECT_FLOAT_EQ(top_of("40"), -30) << "also when it has fewer columns";
}

TEST_F(LazyGridTest, TheFocusStaysInTheList) {
  show(200);
  ASSERT_EQ(focused(), "card 0");
  // 49 steps of four cells lead from card 0 to card 196.
  for (int row = 1; row < 50; ++row) press(Key::down);  // faster than cells are made
  EXPECT_EQ(focused(), "card 196");
  frames(2);
  EXPECT_GE(top_of("196"), 0);
  press(Key::right);
  EXPECT_EQ(focused(), "plus 196");
  show(200, 1, 196);
  EXPECT_EQ(focused(), "plus 196") << "the new cell has it in the same place";
  show(200, 1, -1);
  // Multiples of 5 end with 195, so no cell follows the lost 196 and the focus goes back to the
  // last one.
  show(200, 5);
  EXPECT_EQ(focused(), "card 195") << "its own cell is gone, and it was the last";
  // One row up is four cells of this list, 4 * 5 = 20 numbers less.
  press(Key::up);
  EXPECT_EQ(focused(), "card 175");
  show(200, 3);
  EXPECT_EQ(focused(), "card 177") << "the next one that is left";
}

}  // namespace
}  // namespace qm
