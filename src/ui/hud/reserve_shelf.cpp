#include "ui/hud/reserve_shelf.h"

#include "base/text.h"
#include "core/i18n.h"
#include "ui/cards/card_holder.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

ReserveShelf::ReserveShelf()
    : Panel(UITheme::flat_box(UITheme::PANEL.with_alpha(0.85f), UITheme::ACCENT.with_alpha(0.5f), 1, 8)) {
  auto& column = add<Column>(2.0f);
  Label& title = column.add<Label>(std::string(trim(tr("battle.reserve_s", ""))));
  title.pointer = Pointer::ignore;
  title.override_font_size("font_size", 13);
  title.override_color("font_color", UITheme::ACCENT);
  _row = &column.add<Row>(4.0f);
  hide();
}

void ReserveShelf::show_cards(const std::vector<CardRef>& cards) {
  if (cards == _shown) return;
  _shown = cards;
  _row->clear();
  for (CardRef card : cards) {
    CardView& view = _row->add<CardHolder>(CARD_SCALE).show_card(std::make_unique<CardView>());
    view.art_face = view.art_only = true;
    view.draggable = false;
    view.face_sway = 0;
    view.setup(card, {});
    view.clicked_card.connect([this, card](int) { card_pressed(card); });
  }
  set_visible(!cards.empty());
}

}  // namespace qm
