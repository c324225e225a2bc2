/*
 * Drives a card cell with pointer, keys and pad, and walks through a long grid of cells with the
 * arrow keys. The cell's signals append words to `told`, and heard() returns and empties it, so
 * each check sees only what happened since the last one. The first two tests share the fixture's
 * enlarged cell; the last one frees it and builds its own lists.
 */
#include "ui/cards/card_cell.h"

#include <set>

#include "core/battle/match_maker.h"
#include "core/catalogue/card_db.h"
#include "ui/toolkit/lazy_grid.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class CardCellTest : public PlayTest {
 protected:
  CardCellTest() { cell.set_size(CardView::SIZE * 1.5f); }
  std::string heard() { return std::exchange(told, ""); }
  const CardRef owl = unit_card("Owl", 3, 4);
  CardCell& cell = stage.root().add<CardCell>(1.5f);
  std::string told;
};

TEST_F(CardCellTest, EveryDevicePressesItAndAsksForItsDetail) {
  cell.pressed.connect([this] { told += "pressed "; });
  cell.show_card(owl);
  stage.settle();
  const Vec2 corner = CardView::SIZE * 1.5f - Vec2{40, 60};  // beyond the size of a plain card
  // Held for 0.6 s in small steps, so that the cell can notice the long press before the release.
  const auto hold = [&] {
    stage.move_pointer(corner), stage.press_pointer();
    stage.run_for(0.6, 0.05);
    stage.release_pointer();
  };
  hold();
  EXPECT_EQ(heard(), "pressed ") << "nobody would show a detail";
  // Connected only now, because a long press counts as a plain one while nobody listens for the
  // detail.
  cell.detail_asked.connect([this] { told += "detail "; });
  struct {
    const char* how;
    std::function<void()> act;
    // The order matters: the right click does not move the pointer but uses the place where the
    // rows above left it. A long press must give "detail " alone, without a "pressed " on release.
    const char* heard;
  } const cases[] = {
      {"click", [&] { stage.click(corner); }, "pressed "},
      {"held", hold, "detail "},
      {"right click", [&] { stage.press_pointer(MouseButton::right), stage.release_pointer(MouseButton::right); },
       "detail "},
      {"accept", [&] { press(Key::enter); }, "pressed "},
      {"detail key", [&] { press(Key('i')); }, "detail "},
      {"pad's A", [&] { push(PadButton::a); }, "pressed "},
      {"pad's X", [&] { push(PadButton::x); }, "detail "}};
  for (const auto& c : cases) {
    c.act();
    EXPECT_EQ(heard(), c.heard) << c.how;
  }
}

TEST_F(CardCellTest, ACardThatCanBeTurnedOver) {
  cell.pressed.connect([this] { told += "pressed "; });
  cell.detail_asked.connect([this] { told += "detail "; });
  cell.show_card(owl, {.inspect = true});
  stage.settle();
  // Read first, so the test holds whichever side the card starts on.
  const bool detail = cell.card().detail();
  stage.click(cell);
  EXPECT_NE(cell.card().detail(), detail);
  cell.grab_focus();
  press(Key::enter);
  EXPECT_EQ(cell.card().detail(), detail);
  // Turning the card over uses up the press, so the listener hears nothing.
  EXPECT_EQ(heard(), "");
  press(Key('i'));
  EXPECT_EQ(heard(), "detail ");
}

TEST_F(CardCellTest, KeysReachEveryCardOfALongList) {
  cell.free_later();
  const Cards& cards = CardDB::load_cards();
  // A wide and a tall window, for different numbers of columns.
  for (const Vec2 window : {Vec2{1920, 1080}, Vec2{1080, 1920}}) {
    auto& scroll = stage.root().add<Scroll>();
    scroll.set_size(window);
    auto& grid = scroll.add<LazyGrid>(24, 16);
    std::vector<LazyGrid::Entry> entries;
    for (CardRef card : cards)
      entries.push_back({card->name, "", [card] {
                           auto made = std::make_unique<CardCell>(1.25f);
                           made->name = card->name;
                           made->show_card(card);
                           return made;
                         }});
    grid.show_cells(std::move(entries));
    // The grid makes its cells as they are needed, so the first one must exist before it can take
    // the focus.
    stage.frame();
    static_cast<CardCell*>(grid.content(cards.front()->name))->grab_focus();
    std::set<std::string> reached = {focused()};
    // With 5 columns, row 0 goes right 4 times and down, row 1 left 4 times and down. Presses
    // beyond a short last row do no harm, as the set ignores repeats. The bound on `row` ends the
    // walk if the focus gets stuck.
    for (size_t row = 0; reached.size() < cards.size() && row < cards.size(); ++row) {  // to and fro, row by row
      for (int i = 1; i < grid.columns(); ++i) press(row % 2 ? Key::left : Key::right), reached.insert(focused());
      press(Key::down), reached.insert(focused());
    }
    EXPECT_EQ(reached.size(), cards.size());
    scroll.free_later();
  }
}

}  // namespace
}  // namespace qm
