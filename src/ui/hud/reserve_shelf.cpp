/*
 * Shows a list of cards either as a row of small cards or, on a phone, as one pile with a count.
 * show_cards stores the list and rebuilds the row from it, and take_first goes through the same
 * path. Tapping the pile fills a modal that is made once and kept, and a pressed card leaves as
 * card_pressed from the row and the modal alike.
 */
#include "ui/hud/reserve_shelf.h"

#include "base/text.h"
#include "core/i18n.h"
#include "ui/cards/card_cell.h"
#include "ui/cards/card_holder.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/modal.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

ReserveShelf::ReserveShelf()
    : Panel(UITheme::flat_box(UITheme::PANEL.with_alpha(0.85f), UITheme::ACCENT.with_alpha(0.5f), 1, 8)) {
  auto& column = add<Column>(2.0f);
  Label& title = *(_title = &column.add<Label>(std::string(trim(tr("battle.reserve_s", "")))));
  title.pointer = Pointer::ignore;
  title.override_font_size("font_size", 13);
  title.override_color("font_color", UITheme::ACCENT);
  _row = &column.add<Row>(4.0f);
  _usual_style = theme_style("panel");
  hide();
  on_input.connect([this](InputEvent& event) {  // the pile's touch area reaches beyond it
    if (!_pile || !event.left_release() || !hit(event.position)) return;
    event.take();
    _lay_out();
  });
}

// The first card, with the number of cards
void ReserveShelf::_add_pile() {
  auto& top = _row->add<CardHolder>(PILE_SCALE);  // its own numbers would run into that of the pile
  top.show_picture(_shown.front(), [this] { _lay_out(); });
  Label& number = top.add<Label>(std::to_string(_shown.size()));
  number.pointer = Pointer::ignore;
  number.override_font_size("font_size", 25);
  number.override_color("outline_color", {0, 0, 0, 0.9f});
  number.override_number("outline_size", 8);
  number.set_align(Align::center, Align::end);
  number.cover();
}

void ReserveShelf::_add_card(CardRef card) {
  CardView& view = _row->add<CardHolder>(CARD_SCALE).show_card(std::make_unique<CardView>());
  view.setup(card, {.place = CardPlace::board, .art_only = true, .face_sway = 0});
  view.draggable = false;
  view.clicked_card.connect([this, card](int) { card_pressed(card); });
}

void ReserveShelf::show_cards(const std::vector<CardRef>& cards) {
  const bool pile = TouchKit::is_phone();
  // The form is compared too, so the same cards are built again when the device changes between
  // row and pile.
  if (cards == _shown && pile == _pile) return;
  // Stored before building, because _add_pile reads its card and its count from _shown.
  _shown = cards, _pile = pile;
  _row->clear();
  _title->set_visible(!pile);
  set_minimum({pile ? TouchKit::PHONE_TARGET : 0, 0});
  override_style("panel", pile ? std::make_shared<EmptyStyle>() : _usual_style);
  if (!pile)
    for (CardRef card : cards) _add_card(card);
  else if (!cards.empty())
    _add_pile();
  set_visible(!cards.empty());
}

void ReserveShelf::take_first() {
  // The braces build a separate list, so show_cards can overwrite _shown while reading its
  // argument. Taking the last card leaves an empty list, which hides the shelf.
  if (!_shown.empty()) show_cards({_shown.begin() + 1, _shown.end()});
}

void ReserveShelf::_lay_out() {
  if (!_all) {
    constexpr int BELOW_DETAILS = 99;  // a card that is pressed opens over it
    _all = &parent()->add<Modal>(ModalOptions{.least = {700, 0}, .layer = BELOW_DETAILS});
    // The heading is the title up to its colon; without a colon the whole title is used.
    _all->add_head(_title->text().substr(0, _title->text().find(':')), 26);
    _all->content->adopt(UITheme::text_label(tr("glossary.reserve_rules"), 18, UITheme::MUTED)).set_wrap(Wrap::words);
    _all->content->add<Flow>(18, 14).set_align(Align::center);
  }
  // The cast relies on the Flow being the last child of the content, so anything added to the
  // modal has to go in before it.
  auto& cards = static_cast<Flow&>(*_all->content->children().back());
  cards.clear();
  for (CardRef card : _shown) {
    auto& cell = cards.add<CardCell>(OPEN_SCALE);
    cell.show_card(card, {.art_only = true});
    cell.pressed.connect([this, card] { card_pressed(card); });
    cell.detail_asked.connect([this, card] { card_pressed(card); });
  }
  _all->open_view();
}

}  // namespace qm
