// A page for developers: all cards in a grid with a search field, as the collection and the deck editor list them. A
// press takes a copy, up to two, so that single cells change while the list stands.
#include <map>
#include "app/pages.h"

#include "base/text.h"
#include "core/catalogue/card_db.h"
#include "core/i18n.h"
#include "scene/widgets.h"
#include "ui/cards/card_cell.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/lazy_grid.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Three things drive the list: the cards, fixed once built, the copies taken and the search text.
// Every change to the last two ends in _show, which hands the grid a full new list of entries.
// Cells are made from those entries through _cell.
class CardsGridScreen : public Screen {
 public:
  CardsGridScreen() {
    name = "CardsGridScreen";
    I18n::start();
    dress();
    // Names are passed through plain() once here, and the typed text gets the same treatment
    // below. Both sides must be in that form, or a search would miss matches.
    for (CardRef card : CardDB::load_cards()) _cards.push_back({card, plain(I18n::card_name(card->name))});

    auto& page = add<Margin>(Sides(20, 12));
    page.cover();
    auto& column = page.add<Column>(12);
    auto& bar = column.add<Row>(20);
    auto& search = bar.add<TextField>("", tr("deck_editor.search_by_name"));
    search.name = "Search";
    search.set_minimum({360, 44});
    search.set_clear_button(true);
    search.on_changed.connect([this](const std::string& text) { _search = plain(text), _show(); });
    FocusGrid::leave_line_edit(search);
    _status = &bar.adopt(UITheme::text_label("", 18, UITheme::MUTED));
    _status->set_align(Align::begin, Align::center);

    auto& scroll = column.add<Scroll>();
    scroll.expand();
    _grid = &scroll.add<Margin>(Sides(14)).add<LazyGrid>(24, 16, 2);
    ScreenHeader::attach(*this, page, "Cards");
    InputHub::set_hints(*this, {{std::string(GameInput::UP), "Move"},
                                {std::string(GameInput::CONFIRM), "Take a copy"},
                                {std::string(GameInput::DETAIL), "Detail"}});
    // Comes last, because _show uses _status and _grid, which hold no value until they are set
    // above.
    _show();
  }

 private:
  static constexpr int MOST_COPIES = 2;
  struct Listed {
    CardRef card;
    std::string name;  // plain, to search in
  };

  void _show() {
    std::vector<LazyGrid::Entry> entries;
    // An empty search is found at position 0 of any name, so it lists every card.
    for (const Listed& listed : _cards)
      if (listed.name.find(_search) != std::string::npos)
        entries.push_back({listed.card->name, std::to_string(_copies[listed.card]),
                           [this, card = listed.card] { return _cell(card); }});
    _say(fill("%d of %d cards", {entries.size(), _cards.size()}));
    _grid->show_cells(std::move(entries));
  }

  std::unique_ptr<Control> _cell(CardRef card) {
    constexpr float SIZE = 1.25f;
    auto cell = std::make_unique<Column>(4);
    const int copies = _copies[card];
    CardCell& face = cell->add<CardCell>(SIZE).show_card(card, {.can_pay = copies < MOST_COPIES});
    face.pressed.connect([this, card, copies] {
      // Goes 0, 1, 2 and back to 0. The count is the one from when the cell was made, so the cell
      // has to be made anew after each press.
      _copies[card] = copies < MOST_COPIES ? copies + 1 : 0;
      _show();
    });
    // This message stays in the status line until the next _show writes the number of cards again.
    face.detail_asked.connect([this, card] { _say(fill("Detail of %s", {I18n::card_name(card->name)})); });
    // With no copies the label holds a space instead of nothing, so the line keeps its height.
    auto& count = cell->adopt(UITheme::text_label(copies ? fill("× %d", {copies}) : " ", 16, UITheme::ACCENT));
    count.set_align(Align::center);
    return cell;
  }

  void _say(std::string text) { _status->set_text(std::move(text)); }

  std::vector<Listed> _cards;
  std::map<CardRef, int> _copies;
  std::string _search;
  // Both point to controls owned by the page's tree, not by these members.
  Label* _status;
  LazyGrid* _grid;
};

std::unique_ptr<Control> make_cards_grid_page() { return std::make_unique<CardsGridScreen>(); }

const AddPages CARDS_GRID_PAGES{
    {"cards-grid", "all cards in a grid with a search field, as collection and deck editor list them",
     make_cards_grid_page, 4},
};

}  // namespace
}  // namespace qm
