/*
 * Follows a deck from its stored names to the cards on screen: active_deck() turns names into
 * distinct cards with counts, show_deck() draws them, and best_layout() picks columns, rows and
 * scale for a given room.
 */
#include "ui/menu/menu_deck_view.h"

#include "core/i18n.h"
#include "ui/cards/card_holder.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class MenuDeckViewTest : public PlayTest {};

TEST_F(MenuDeckViewTest, ShowsEachCardOnceWithItsCopies) {
  DeckData data{
      .active = "Mine",
      .decks = {{.name = "Mine",
                 .cards = {"Storm Dragon", "Pyromancer", "No such card", "Tide Crab", "Pyromancer", "Pyromancer"}}}};
  // The unknown name is dropped, so six names become five copies of three cards. `cards` and
  // `counts` run in parallel: the 3 belongs to Pyromancer.
  const ActiveDeck deck = MenuDeckView::active_deck(data);
  ASSERT_EQ(deck.cards.size(), 3u);
  EXPECT_EQ(deck.cards[0]->name, "Tide Crab");  // the cheapest first
  EXPECT_EQ(deck.counts, (std::vector{1, 3, 1}));
  EXPECT_EQ(deck.size, 5);
  EXPECT_EQ(deck.copies().size(), 5u);

  auto& view = stage.root().add<MenuDeckView>();
  view.set_size({1200, 700});
  view.show_deck(deck);
  EXPECT_EQ(view.title_label->text(), tr("menu.active_deck_s_n_n", "Mine", 5, 25));
  ASSERT_EQ(view.card_holders().size(), 3u);
  EXPECT_FALSE(view.card_holders()[0]->find("CountBadge"));
  EXPECT_EQ(view.card_holders()[1]->find("CountBadge")->all<Label>().front()->text(), "3x");
  view.show_deck({});
  EXPECT_TRUE(view.cards_grid->children().empty());
}

TEST_F(MenuDeckViewTest, CardsAreAsLargeAsTheRoomAllows) {
  struct Case {
    int count;
    Vec2 room;
    int columns, rows;
  };
  // There are at least four columns and one row, even for no cards. Rows are rounded up: 25 cards
  // in 4 columns need 7.
  for (const Case& one : {Case{3, {4000, 4000}, 4, 1}, Case{12, {1800, 130}, 12, 1}, Case{18, {1300, 560}, 9, 2},
                          Case{0, {800, 600}, 4, 1}, Case{25, {500, 2000}, 4, 7}}) {
    const MenuDeckView::Layout layout = MenuDeckView::best_layout(one.count, one.room);
    EXPECT_EQ(layout.columns, one.columns) << one.count;
    EXPECT_EQ(layout.rows, one.rows) << one.count;
  }
  EXPECT_EQ(MenuDeckView::best_layout(3, {4000, 4000}).scale, 1);
}

}  // namespace
}  // namespace qm
