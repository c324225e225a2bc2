/*
 * Shows the orders that are not units as small cards and passes taps and drags on to the battle
 * host. set_orders() filters the list and rebuilds the cards when its signature differs from the
 * last one. update() then keeps them in place, either in a block at the bottom of the panel or in
 * the rectangles a callback returns. Cards are identified by their index in the full order list,
 * not by their place in the stack.
 */
#include "ui/hud/pending_orders.h"

#include "base/text.h"
#include "cardkit/kit_card.h"
#include "core/i18n.h"
#include "core/texts/explain.h"
#include "core/texts/text_colors.h"
#include "scene/stage.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/card_view.h"
#include "ui/cards/explain_popup.h"
#include "ui/effects/arrow_ribbon.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Above the base layers 0 to MAX_VISIBLE - 1, so the card under the pointer covers its neighbours.
constexpr int HOVER_LAYER = 20;

// Builds the picture for a card in the stack as well as for the one that follows the finger in
// drag_data(), so both look alike.
std::unique_ptr<CardView> face_of(const Order& order) {
  auto face = CardView::ghost_of(order.card,
                                 {.place = CardPlace::board, .art_only = true, .face_sway = CardFaceLab::SWAY_CALM});
  face->show_cost(order.cost);
  if (TouchKit::is_phone())  // its numbers would be too small there
    for (CardFaceLab* each : face->faces()) each->loaded.connect([each] { each->lab()->show_gems(false); });
  return face;
}

}  // namespace

// ----- The stack

Vec2 PendingOrders::card_size() { return CardView::SIZE * CARD_SCALE; }

int PendingOrders::columns(float width) {
  // n cards need n widths and n - 1 gaps, hence the GAP added to the width. Were a card 100 wide,
  // a width of 320 would give 330 / 110 = 3. A narrow column still gets COLUMNS, even if the cards
  // then stick out of it.
  return std::clamp(static_cast<int>((width + GAP) / (card_size().x + GAP)), COLUMNS, MAX_VISIBLE);
}

std::vector<int> PendingOrders::card_orders(const Orders& orders) {
  std::vector<int> list;
  for (int i = 0; i < static_cast<int>(orders.size()); ++i)
    if (orders[i].kind != OrderKind::unit) list.push_back(i);
  return list;
}

// Rows fill from the left and the block stands on the column's bottom edge, centered. With 3 cards
// and 2 a row, across is 2 and down is (3 + 2 - 1) / 2 = 2; the card with index 2 begins the
// second row. No cards give an empty list.
std::vector<Vec2> PendingOrders::layout(int count, const Rect& column) {
  const int shown = std::min(count, MAX_VISIBLE);
  if (shown <= 0) return {};
  const int a_row = columns(column.size.x), across = std::min(shown, a_row), down = (shown + a_row - 1) / a_row;
  const Vec2 step = card_size() + Vec2{GAP, GAP};
  // The step includes a gap after the last card too, which is taken off again.
  const Vec2 block = step * Vec2{static_cast<float>(across), static_cast<float>(down)} - Vec2{GAP, GAP};
  const Vec2 first{column.center().x - block.x / 2, column.bottom() - MARGIN - block.y};
  std::vector<Vec2> places;
  for (int i = 0; i < shown; ++i)
    places.push_back(first + step * Vec2{static_cast<float>(i % a_row), static_cast<float>(i / a_row)});
  return places;
}

PendingOrders::PendingOrders() {
  pointer = Pointer::ignore;
  cover();
  set_layer(LAYER);
  updates(true);
  _overflow = &add<Label>();
  _overflow->pointer = Pointer::ignore;
  _overflow->override_font_size("font_size", 16);
  _overflow->override_color("outline_color", {0, 0, 0, 0.9f});
  _overflow->override_number("outline_size", 5);
  _overflow->hide();
}

bool PendingOrders::set_orders(const Orders& orders) {
  const std::vector<int> indices = card_orders(orders);
  std::vector<std::string> parts;
  // The index is part of the signature because the cards keep it: when an earlier order goes away,
  // the others move up and must be rebuilt.
  for (int i : indices) {
    const Order& order = orders[i];
    parts.push_back(fill("%d:%s:%d:%d:%s:%s", {i, text_of(order.kind), order.slot, order.target_side, order.card->name,
                                               order.route ? order.route->id : ""}));
  }
  const std::string signature = join(parts, "|");
  // After invalidate() the signature is '?', which no list produces, so the next call rebuilds
  // even for the same orders.
  if (signature == _signature) return false;
  _signature = signature;
  _indices = indices;

  for (PendingCard* card : _cards) card->free_later();
  _cards.clear();
  // The newest cards are kept. Of 6 orders, the first 2 are hidden and counted as "+2", while the
  // other 4 get the layers 0 to 3, later ones on top.
  const int hidden = std::max(card_count() - MAX_VISIBLE, 0);
  for (int i = hidden; i < card_count(); ++i)
    _cards.push_back(&add<PendingCard>(board, _indices[i], orders[_indices[i]], i - hidden));
  _overflow->set_text(fill("+%d", {hidden}));
  _overflow->set_visible(hidden > 0);
  // Forgets the last column, or _place() would leave the new cards unplaced while the panel stands
  // still.
  _placed_in = {};
  _place();
  return true;
}

void PendingOrders::update(double) { _place(); }

void PendingOrders::set_places(Places places) {
  _places = std::move(places);
  _placed_in = {};
  // _place_each() scales the cards, but layout() reckons with their full size.
  for (PendingCard* card : _cards) card->set_scale({1, 1});
  invalidate();
}

// The callback gets the orders in the sequence of _cards and must answer in that sequence, with no
// more rectangles than orders. Only the width sets the scale: a rectangle half as wide as a card
// gives 0.5. The pointers belong to the cards and must not be kept, as a rebuild replaces them.
void PendingOrders::_place_each() {
  std::vector<const Order*> orders;
  for (const PendingCard* card : _cards) orders.push_back(&card->order);
  const std::vector<Rect> places = _places(orders);
  for (size_t i = 0; i < places.size(); ++i) {
    const float scale = places[i].size.x / card_size().x;
    _cards[i]->set_scale({scale, scale});
    _cards[i]->set_position(to_local(places[i].position));
  }
}

// Runs on every update. The callback is asked each time, while the panel's layout is redone only
// when its rectangle has changed.
void PendingOrders::_place() {
  if (!in_tree() || _cards.empty()) return;
  if (_places) return _place_each();
  if (!panel) return;
  const Rect on_stage = panel->global_rect(),
             column{to_local(on_stage.position), on_stage.size / global_transform().scale()};
  if (column == _placed_in) return;
  _placed_in = column;
  const std::vector<Vec2> places = layout(visible_count(), column);
  for (size_t i = 0; i < places.size(); ++i) _cards[i]->set_position(places[i]);
  // There is a first place, since _cards is not empty here.
  const Vec2 first = places.front();
  // The counter goes 26 above the first card, or to its left if that would pass the column's top:
  // with the top at 0 and the card at 20, 20 - 26 is negative, so it moves left.
  const bool has_room = first.y - 26 >= column.top();
  _overflow->set_position(first + (has_room ? Vec2{0, -26} : Vec2{-34, 4}));
}

PendingCard* PendingOrders::card_for(int order_index) const {
  for (PendingCard* card : _cards)
    if (card->order_index == order_index) return card;
  return nullptr;
}

// An order hidden by the limit is represented by the oldest visible card. An index that is not in
// the stack at all gives null.
PendingCard* PendingOrders::anchor_for(int order_index) const {
  if (PendingCard* card = card_for(order_index)) return card;
  return contains(_indices, order_index) && !_cards.empty() ? _cards.front() : nullptr;
}

Rect PendingOrders::stack_rect() const {
  if (_cards.empty()) return {};
  Rect area = _cards.front()->global_rect();
  for (const PendingCard* card : _cards) area = area.merged(card->global_rect());
  return area;
}

// Adds to earlier marks; call clear_marks() first to replace them.
void PendingOrders::mark(const std::vector<int>& order_indices) {
  for (PendingCard* card : _cards)
    if (contains(order_indices, card->order_index)) card->tint = MARKED;
}

void PendingOrders::clear_marks() {
  for (PendingCard* card : _cards) card->tint = {1, 1, 1};
}

// ----- One card

PendingCard::PendingCard(const BattleHost* board_, int index, const Order& order_, int z)
    : board(board_),
      order_index(index),
      order(order_),
      outline(ArrowRibbon::colour_for(ArrowRibbon::category_of_card(order_.card))),
      base_z(z) {
  set_size(PendingOrders::card_size());
  set_layer(base_z);
  cursor = Cursor::hand;
  Terms terms = Explain::keys_for_card(order.card);
  terms.push_back("battle:pending");
  ExplainPopup::register_terms(*this, terms);

  CardView& face = adopt(face_of(order));
  face.set_scale({PendingOrders::CARD_SCALE, PendingOrders::CARD_SCALE});
  // The face must not catch the pointer, or the card itself would miss hovering, taps and drags.
  face.set_pointer_below(Pointer::ignore);

  if (order.route) {
    const Color gain = TextColors::color("buff");
    auto box = UITheme::flat_box({0.04f, 0.06f, 0.1f, 0.94f}, gain, 1, 6);
    box->content = {3, 0, 3, 0};
    Panel& plate = add<Panel>(box);
    plate.pointer = Pointer::ignore;
    plate.set_rect({0, size().y / 2 - 11, size().x, 22});
    const bool phone = TouchKit::is_phone();
    // A phone shows just a large star, as the card is too small for a name. Elsewhere a route
    // without a name shows its id.
    Label& name = plate.add<Label>(
        phone ? "★" : "★ " + (order.route->name.empty() ? order.route->id : I18n::card_name(order.route->name)));
    name.pointer = Pointer::ignore;
    name.set_clip_text(true);
    name.set_align(Align::center, Align::center);
    name.override_font_size("font_size", phone ? 56 : 13);
    name.override_color("font_color", gain);
    if (phone) plate.set_rect({0, size().y / 2 - 38, size().x, 76});
  }
  on_pointer_entered.connect([this] { set_layer(HOVER_LAYER); });
  on_pointer_left.connect([this] { set_layer(base_z); });
}

int PendingCard::drag_order_index() const {
  return board && ask(board->can_drag_order, order_index) ? order_index : -1;
}

// On phones, the touch area of a small card reaches beyond it.
bool PendingCard::hit(Vec2 at) const {
  // The width is measured as scaled, but the point arrives in the card's own units, so the spare
  // is divided by the scale. With a target of 48, a card 60 wide at scale 0.5 measures 30 and gets
  // (48 - 30) / 2 / 0.5 = 18 on each side: 96 of its units, which is 48 when scaled.
  const float width = size().x * scale().x,
              spare = TouchKit::is_phone() ? std::max(0.0f, TouchKit::PHONE_TARGET - width) / 2 / scale().x : 0;
  return Rect({}, size()).grown(spare).contains(at);
}

void PendingCard::draw(Canvas& canvas) { canvas.polyline(CardFrame::pentagon(size()), outline, 3, true); }

void PendingCard::input(InputEvent& event) {
  // Kept for two uses: telling a tap from a movement on release, and finding the grabbed spot in
  // drag_data().
  if (event.left_press()) _press_at = event.position;
  if (!event.left_release() || (event.position - _press_at).length() > TouchKit::tap_slop() || !board) return;
  event.take();
  ask(board->open_card_detail, order.card, ShownStats());
}

std::any PendingCard::drag_data(Vec2) {
  // An empty result means that no drag starts.
  if (drag_order_index() < 0) return {};
  auto ghost = face_of(order);
  ghost->set_scale({PendingOrders::CARD_SCALE, PendingOrders::CARD_SCALE});
  ghost->set_alpha(0.85f);
  const Vec2 grab = TouchKit::grab_fraction(_press_at, size());
  Stage::get().set_drag_preview(TouchKit::preview(std::move(ghost), size(), grab));
  // Set before the host is told, so that drag_ended() can match each begin_order_drag with an
  // end_drag.
  _dragging = true;
  ask(board->begin_order_drag, order_index);
  return DragData(OrderDrag{order_index});
}

void PendingCard::drag_ended(bool) {
  // Without a drag of its own the card stays silent. The flag is cleared before the host is asked,
  // so a repeated call does not report the end twice.
  if (!_dragging) return;
  _dragging = false;
  ask(board->end_drag);
}

}  // namespace qm
