#include "ui/detail/card_list_modal.h"

#include <algorithm>

#include "core/i18n.h"
#include "ui/detail/collection_views.h"
#include "ui/toolkit/lazy_grid.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

constexpr Vec2 CARD_GAP{24, 10};  // the values at a card's lower corners reach beyond its sides

CardListModal::CardListModal(const std::string& title, const std::string& note, const std::vector<std::string>& items)
    : Modal({.gap = 12, .layer = 300, .cancel = Cancel::first}) {
  name = "CardListModal";
  content->adopt(UITheme::title_label(title, static_cast<float>(UITheme::SECTION_TITLE_SIZE) + 4));
  if (!note.empty()) content->adopt(UITheme::text_label(note, 17, UITheme::MUTED));
  _scroll = &content->add<Scroll>();
  auto& grid = _scroll->add<LazyGrid>(CARD_GAP.x, CARD_GAP.y);
  grid.name = GRID_NAME;
  std::vector<LazyGrid::Entry> cells;
  for (const std::string& item : items)  // an item may be given twice
    cells.push_back({std::to_string(cells.size()), item,
                     [item] { return CollectionViews::scaled_card(item, CollectionViews::tile_scale()); }});
  grid.show_cells(std::move(cells));
  _close = &content->adopt(UITheme::button(tr("card_detail.close"), UITheme::BUTTON_PRIMARY, [this] { close_view(); }));
  _close->name = CLOSE_NAME;
  _close->set_minimum({180, 52});
  _close->fit(Fit::center, Fit::begin);
}

void CardListModal::resized() {
  _scroll->set_minimum({std::clamp(room().x - 120, 280.0f, 900.0f), std::clamp(room().y - 260, 200.0f, 520.0f)});
  Modal::resized();
}

CardListModal& CardListModal::open(Control& host, const std::string& title, const std::string& note,
                                   const std::vector<std::string>& items, std::function<void()> on_closed) {
  auto& modal = host.add<CardListModal>(title, note, items);
  if (!host.theme()) modal.set_theme(UITheme::make());  // the topmost control has none
  modal.closed.connect([&modal, on_closed = std::move(on_closed)] {
    modal.free_later();
    if (on_closed) on_closed();
  });
  modal.open_view();
  return modal;
}

Control* CardListModal::host_of(Node& node) {
  Control* topmost = nullptr;
  for (Node* each = &node; each; each = each->parent())
    if (Control* control = each->as_control()) topmost = control;
  return topmost;
}

}  // namespace qm
