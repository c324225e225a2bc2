/*
 * Gives the parts of the battle screen their places on a phone and puts them back for larger
 * windows. follow() is the entry: it works out the window's size in design pixels, lets _enter()
 * and _leave() move parts to other parents, and then places them by fixed numbers. The helpers
 * read _size, _foot, _upright and _active, so follow() must set these first. Orders and ribbons
 * ask for their places later, through hooks that _enter() sets and _leave() removes.
 */
#include "ui/battle/phone_layout.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_layout.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/status_drawing.h"
#include "ui/board/battle_board.h"
#include "ui/board/drop_zones.h"
#include "ui/board/hand_fan.h"
#include "ui/cards/moon_chip.h"
#include "ui/effects/arrow_ribbon.h"
#include "ui/hud/pending_orders.h"
#include "ui/hud/player_hud.h"
#include "ui/hud/reserve_shelf.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float LOCK_TEXT = 34, RESERVE = 84;
constexpr float SIDE = 270, EDGE = 14;               // across: width and margin of the columns beside the board
constexpr float USUAL_HEIGHT = 1080;                 // across; in taller windows the lower parts keep to the foot
constexpr float ORDERS = 556;                        // across: where they begin, above the lock button
// Places are written in pixels of a phone whose short side is 1080. Rects read from widgets are
// already in units, so there only the constants are multiplied.
constexpr float UNIT = TouchKit::PHONE_SIDE / 1080;  // interface units for a pixel

void put_pixels(Control& part, const Rect& pixels) {
  // Anchors, growth and scale left from the other layout would shift the rect. One without size,
  // as for the reserve, fixes just the corner from which the part grows.
  part.set_anchors(0, 0, 0, 0);
  part.set_grow(Grow::end, Grow::end);
  part.set_scale({1, 1});
  part.set_rect({pixels.position * UNIT, pixels.size * UNIT});
}

// Puts the mark of priority on the ring's side of the piles.
void put_by_ring(PlayerHud& hud) { hud.priority_slot->move_to(hud.mirrored ? -1 : 0); }

}  // namespace

bool PhoneLayout::follow(Vec2 screen, float foot) {
  if (!TouchKit::is_phone()) {
    // _active is cleared before _leave() runs, because share_buttons() and share_goals() read it
    // there.
    if (std::exchange(_active, false)) _leave();
    return false;
  }
  const bool before = std::exchange(_active, true), turned = std::exchange(_upright, upright(screen)) != _upright;
  _foot = _upright ? foot : 0;
  // At a UNIT of 0.5, an upright window of 540 by 1200 with a foot of 20 becomes 1080 by 2360
  // pixels.
  _size = (screen - Vec2{0, _foot}) / UNIT;
  // Comes before placing, since the parts must first hang at the parents in which their pixels are
  // meant.
  if (!before || turned) _enter();
  if (_upright)
    _place_upright();
  else
    _place_across();
  return true;
}

// Objectives, or in their place the news of a rival who is away
void PhoneLayout::_put_goals(const Rect& pixels) const {
  // The label below gets the same rect; share_goals() makes the goals transparent while it shows.
  if (Control* goals = _battle.extras().objectives->panel()) put_pixels(*goals, pixels);
  put_pixels(*_battle.ui.rival_label, pixels);
}

// The board with the player's hand below it. Dust shows only behind the hand: nothing must move behind the board, which
// stands still.
void PhoneLayout::_rows(const Sides& around, float hand) {
  const BattleWidgets& ui = _battle.ui;
  _room = (_size - around.total() - Vec2{0, hand}) * UNIT;
  // _foot is added without UNIT, as it is in interface units already.
  static_cast<Margin*>(ui.middle->parent())
      ->set_margin({around.left * UNIT, around.top * UNIT, around.right * UNIT, around.bottom * UNIT + _foot});
  ui.hand_zone->set_minimum({0, hand * UNIT});
  put_pixels(*ui.motes, {around.left, _size.y - around.bottom - hand, _size.x - around.left - around.right, hand});
}

// ----- Upright

void PhoneLayout::_place_upright() {
  constexpr float USUAL = 1920, MARGIN = 8, GOALS = 168, BOARD = 250, HAND = 1364, HAND_END = 1604;
  const BattleWidgets& ui = _battle.ui;
  const float longer = _size.y - USUAL, wide = _size.x - 2 * MARGIN, foot = 1774 + longer;
  put_pixels(*ui.rival_hud, {MARGIN, 8, wide, 152});
  put_pixels(*ui.you_hud, {MARGIN, 1606 + longer, wide, 156});
  // The lower margin stays 316 in any window, so the board takes all that a longer one gains. At
  // 1920 high the board gets 1114 and the hand 240; at 2120 the board gets 1314.
  _rows({0, BOARD, 0, _size.y - HAND_END - longer}, HAND_END - HAND);
  _put_goals({7, GOALS, _size.x - 14, 74});
  put_pixels(*ui.toolbar_buttons, {14, foot, 242, 126});
  put_pixels(*ui.toolbar, {274, foot - 4, 184, 130});
  put_pixels(*ui.ready_corner, {466, foot, _size.x - 480, 140});
  put_pixels(*ui.reserve, {MARGIN, BOARD, 0, 0});
}

// Orders lie in the free corners of a lane, beside the cell of its back row.
std::vector<Rect> PhoneLayout::_corners(const std::vector<const Order*>& orders) const {
  constexpr float WIDTH = 84, HEIGHT = 124, FROM_EDGE = 4, NEXT = 30;
  std::map<int, int> taken;  // by lane
  std::vector<Rect> places;
  const BattleBoard& board = *_battle.ui.board;
  for (const Order* order : orders) {
    // An order without a slot on the board goes to the middle lane, lane 1 of three.
    const int lane = order->slot >= 0 ? board.layout->lane(order->slot) : board.layout->locations / 2;
    // Counts from 0. Even ones go left, odd ones right, and each further pair lies 30 pixels
    // higher: a lane's third order is on the left again, 34 pixels above the foot of its box.
    const int before = taken[lane]++;
    const Rect box = board.lane_boxes_own[lane]->global_rect();
    const Vec2 size = Vec2{WIDTH, HEIGHT} * UNIT;
    const bool right = before % 2 == 1;
    const float x = right ? box.right() - size.x - FROM_EDGE * UNIT : box.left() + FROM_EDGE * UNIT;
    places.push_back({{x, box.bottom() - size.y - (FROM_EDGE + NEXT * static_cast<float>(before / 2)) * UNIT}, size});
  }
  return places;
}

// Ribbons avoid numbers and texts. Upright they run along the nearest edge of a lane. Across they run below the board
// to the player's side, and past the lane's texts to the rival's.
Vec2 PhoneLayout::_seam(Vec2 from, Vec2 to) const {
  const Vec2 middle = from.lerp(to, 0.5f);
  const BattleBoard& board = *_battle.ui.board;
  const Rect strip = board.lane_strips.front()->global_rect();
  if (!_upright && to.y > strip.bottom()) return {middle.x, board.global_rect().bottom()};
  float nearest = 0;
  for (const Panel* lane : board.lane_strips)
    for (const float edge : {lane->global_rect().left(), lane->global_rect().right()})
      if (std::abs(edge - middle.x) < std::abs(nearest - middle.x)) nearest = edge;
  if (_upright) {
    const float room = 20 * UNIT;  // for a ribbon along the window's side
    const Rect all = board.global_rect();
    return {std::clamp(nearest, all.left() + room, all.right() - room), middle.y};
  }
  // With a strip 200 wide and an edge 70 away, the ribbon shifts by just 40.
  const float most = strip.size.x / 5;  // farther away it would cross the next card
  return {middle.x + std::clamp(nearest - middle.x, -most, most), strip.center().y};
}

// ----- Across

void PhoneLayout::_place_across() {
  constexpr float HAND = 368;
  const BattleWidgets& ui = _battle.ui;
  // At 1920 by 1080 the right column begins at 1636, and the board's room reaches from 298 to 1622
  // with a height of 702.
  const float right = _size.x - SIDE - EDGE, taller = _size.y - USUAL_HEIGHT;
  put_pixels(*ui.rival_hud, {EDGE, 8, SIDE, 440});
  put_pixels(*ui.you_hud, {EDGE, 636 + taller, SIDE, 432});
  put_pixels(*ui.toolbar_buttons, {EDGE + 4, 462 + taller, SIDE - 8, 110});
  // Placed against the window, because _enter() moved these slots out of the HUD and into the
  // layer.
  put_pixels(*ui.you_hud->priority_slot, {EDGE + 40, 576 + taller, SIDE - 80, 56});
  put_pixels(*ui.rival_hud->priority_slot, {EDGE + SIDE - 66, 16, 56, 56});
  _rows({SIDE + 2 * EDGE, 10, SIDE + 2 * EDGE, 0}, HAND);
  put_pixels(*ui.toolbar, {right, 8, SIDE, 116});
  put_pixels(*ui.ready_corner, {right, 716 + taller, SIDE, 350});
  put_pixels(*ui.reserve, {right + SIDE - RESERVE, 592 + taller, 0, 0});
  _place_message();
}

// Between the objectives and what lies above the lock button. A long message takes the place of the lowest objectives.
void PhoneLayout::_place_message() const {
  constexpr float GOALS = 132, GOALS_END = 480, GAP = 4 / UNIT, TOP = 490, LOCK = 708;
  const BattleWidgets& ui = _battle.ui;
  const float x = _size.x - SIDE - EDGE, taller = _size.y - USUAL_HEIGHT, width = SIDE - 8;
  const bool over_cards = ui.pending->card_count() > 0 || ui.reserve->visible();
  const float foot = (over_cards ? ORDERS : LOCK) + taller, height = ui.toast->minimum_height(width * UNIT) / UNIT;
  // At 1080 high with cards above the button, foot is 556: a message 50 high stays at 490, one 156
  // high rises to 400.
  const float top = std::min(TOP + taller, foot - height);
  put_pixels(*ui.toast, {x + 4, top, width, height});

  const std::vector<Control*> goals = _battle.extras().objectives->cards();
  const float step = (GOALS_END - GOALS + GAP) / static_cast<float>(std::max<size_t>(goals.size(), 1));
  // The lower edge of the last goal shown. Starting one gap early makes up for the gap within each
  // step, so the last of three goals ends at 480. With a message at 400 it is hidden and two
  // remain.
  float end = GOALS - GAP;
  for (Control* goal : goals) {
    goal->set_visible(end + step <= top);
    if (goal->visible()) end += step;
  }
  // Without goals the rect keeps its full height for the rival's news. If none fits, end lies
  // above GOALS, and max() prevents a negative height.
  _put_goals({x, GOALS, SIDE, goals.empty() ? GOALS_END - GOALS : std::max(end - GOALS, 0.0f)});
}

// Orders lie above the lock button.
std::vector<Rect> PhoneLayout::_stack(const std::vector<const Order*>& orders) const {
  constexpr float WIDTH = 100, HEIGHT = 148;
  const float top = ORDERS + _size.y - USUAL_HEIGHT;
  const float room = SIDE - (_battle.ui.reserve->visible() ? RESERVE + 4 : 0);  // beside the mercenaries
  // The last order ends where the room does: in the full column two lie 170 apart, three 85 and so
  // overlap. Counting at least two avoids a division by zero.
  const float last = static_cast<float>(std::max<size_t>(orders.size(), 2) - 1), step = (room - WIDTH) / last;
  std::vector<Rect> places;
  for (size_t i = 0; i < orders.size(); ++i)
    places.push_back(
        {Vec2{_size.x - SIDE - EDGE + static_cast<float>(i) * step, top} * UNIT, Vec2{WIDTH, HEIGHT} * UNIT});
  return places;
}

// ----- From one form to the other

void PhoneLayout::_enter() {
  const BattleWidgets& ui = _battle.ui;
  for (PlayerHud* hud : {ui.you_hud, ui.rival_hud}) {
    hud->set_form(_upright ? PlayerHud::Form::strip : PlayerHud::Form::column);
    // Upright the mark moves with the piles; across, _place_across() positions it by itself.
    Node& home = _upright ? *hud->pile_row->parent() : static_cast<Node&>(*ui.hud_layer);
    if (hud->priority_slot->parent() != &home) home.adopt(hud->priority_slot->detach());
    if (_upright) put_by_ring(*hud);
    hud->set_badge_short(!_upright && hud->mirrored);
  }
  // The fan must leave top_band before _shape_rows() hides that band's parent, or it would vanish
  // with it.
  if (ui.rival_fan->parent() != ui.rival_hud->pile_row) ui.rival_hud->pile_row->adopt(ui.rival_fan->detach(), 0);
  ui.rival_fan->set_pile(_upright ? 0.33f : 0.25f);
  _battle.extras().objectives->set_form(_upright ? ObjectivesPart::Form::row : ObjectivesPart::Form::column);
  ui.ribbons->seam = [this](Vec2 from, Vec2 to) { return _seam(from, to); };
  // _upright is read when places are asked for, so one hook serves both forms.
  ui.pending->set_places([this](const auto& orders) { return _upright ? _corners(orders) : _stack(orders); });
  _shape_rows(true);
  _shape_toolbar(true);
  _shape_lock(true);
}

void PhoneLayout::_leave() {
  const BattleWidgets& ui = _battle.ui;
  for (PlayerHud* hud : {ui.you_hud, ui.rival_hud}) {
    Node& home = *hud->pile_row->parent();
    if (hud->priority_slot->parent() != &home) home.adopt(hud->priority_slot->detach());
    // The mark must be back in the pile row by now, since this moves it among its siblings there.
    put_by_ring(*hud);
    hud->set_badge_short(false);
    hud->set_form(PlayerHud::Form::wide);
  }
  // Needs no check of the parent, as _enter() has put the fan into the pile row.
  ui.top_band->adopt(ui.rival_fan->detach());
  ui.rival_fan->set_pile(0);
  ui.rival_fan->cover();
  ui.motes->cover();
  _battle.extras().objectives->set_form(ObjectivesPart::Form::cards);
  if (Control* goals = _battle.extras().objectives->panel()) goals->set_size({});  // else it keeps the phone's width
  // The hooks hold this object and count in phone places, so they go when the phone form ends.
  ui.pending->set_places(nullptr);
  ui.ribbons->seam = nullptr;
  _shape_rows(false);
  _shape_toolbar(false);
  _shape_lock(false);
}

void PhoneLayout::_shape_rows(bool phone) const {
  const BattleWidgets& ui = _battle.ui;
  ui.top_band->parent()->as_control()->set_visible(!phone);
  ui.middle->set_gap(phone ? 0 : BattleLayout::SECTION_GAP);
  for (Control* seat : ui.bottom_seats) seat->set_visible(!phone);
  ui.global_zone->set_layer(phone ? 1 : 0);  // over the cards of the board, which lie above their cells there
}

// Turn, time and moon beside the lock button, or at the upper right; history and settings apart from them
void PhoneLayout::_shape_toolbar(bool phone) const {
  const BattleWidgets& ui = _battle.ui;
  // _upright keeps its last value after _leave(), so it counts only together with phone.
  const bool stacked = phone && _upright;
  Node& home = phone ? *ui.hud_layer : static_cast<Node&>(*ui.toolbar);
  if (ui.toolbar_buttons->parent() != &home) home.adopt(ui.toolbar_buttons->detach());
  struct Icon {
    Button* button;
    float size, on_phone;
  };
  for (const Icon& icon :
       {Icon{ui.history_button, 26, 30}, Icon{ui.settings_button, 30, 38}, Icon{ui.skip_button, 26, 30}}) {
    icon.button->expand(phone, phone);
    icon.button->set_minimum(phone ? Vec2{1, 1} * TouchKit::PHONE_TARGET : BattleLayout::TOOL_BUTTON);
    icon.button->override_font_size("font_size", phone ? icon.on_phone : icon.size);
  }
  ui.skip_button->move_to(phone ? 0 : -1);  // in the history's place, so that the settings keep theirs
  share_buttons();
  constexpr int BEFORE_BUTTONS = 3;
  if (ui.rival_label->parent() != &home) home.adopt(ui.rival_label->detach(), phone ? -1 : BEFORE_BUTTONS);
  ui.rival_label->set_align(Align::center, phone ? Align::center : Align::begin);
  ui.rival_label->override_font_size("font_size", phone ? 21 : 15);
  share_goals();
  // No minimum on the phone, so that the width given by put_pixels() holds.
  ui.toolbar->set_minimum({phone ? 0 : BattleLayout::TOOLBAR_WIDTH, 0});
  ui.toolbar->set_gap(phone ? 0 : 4);
  ui.toolbar_head->set_vertical(stacked);
  ui.toolbar_head->set_gap(stacked ? -6 : 14);
  for (Label* label : {ui.turn_label, ui.timer_label}) label->set_align(stacked ? Align::begin : Align::center);
  ui.turn_label->override_font_size("font_size", phone ? 20 : 26);
  ui.timer_label->override_font_size("font_size", phone ? 28 : 22);
  ui.phase_label->set_visible(!phone);
  ui.moon_chip->set_plain(phone);
  ui.moon_chip->fit(stacked ? Fit::begin : Fit::center, Fit::begin);
}

void PhoneLayout::share_buttons() const {
  const BattleWidgets& ui = _battle.ui;
  // On the phone the skip button takes the history's place. This must run again whenever the skip
  // button appears or goes.
  ui.history_button->set_visible(!_active || !ui.skip_button->visible());
}

void PhoneLayout::show_message() const {
  if (!_upright) return _place_message();
  // Upright the toast is hidden, but its text is still the source of what the button shows.
  _battle.ui.lock_button->set_value(_battle.ui.toast->text());
  fit_lock_text();
}

void PhoneLayout::fit_lock_text() const {
  constexpr float BESIDE_TWO_LINES = 20;
  if (!_active || !_upright) return;
  Button& lock = *_battle.ui.lock_button;
  // Lines are counted in the button's width without its padding: with one line the button's font
  // is 34, with more it is 20.
  const float room = lock.size().x - lock.theme_style("normal")->content.total().x;
  TextStyle style = lock.theme_text();
  style.size = TouchKit::PHONE_TEXT;
  const int lines = TextLayout(lock.value(), style, {.width = room, .wrap = Wrap::words}).lines();
  lock.override_font_size("font_size", lines > 1 ? BESIDE_TWO_LINES : LOCK_TEXT);
  // From three lines on, the button's own words and icon give way. The empty text marks this, and
  // the next shorter message brings them back through render_lock().
  if (lines > 2)  // what is said while an order is dragged fills the button
    lock.set_text(""), lock.set_icon(nullptr);
  else if (lock.text().empty() && _battle.state())
    _battle.status().render_lock();
}

void PhoneLayout::share_goals() const {
  if (Control* goals = _battle.extras().objectives->panel())
    goals->set_alpha(_active && _battle.ui.rival_label->visible() ? 0 : 1);
}

void PhoneLayout::_shape_lock(bool phone) const {
  const BattleWidgets& ui = _battle.ui;
  Control& column = *ui.lock_button->parent()->as_control();
  // Across, _place_message() positions the toast by itself, so it hangs in the layer and not in
  // the column.
  Node& home = phone && !_upright ? *ui.hud_layer : static_cast<Node&>(column);
  if (ui.toast->parent() != &home) home.adopt(ui.toast->detach(), &home == &column ? 0 : -1);
  ui.toast->set_visible(!phone || !_upright);
  ui.toast->override_font_size("font_size", phone ? TouchKit::PHONE_TEXT : 16);
  ui.toast->set_minimum({phone ? 0 : BattleLayout::READY_WIDTH, 0});
  ui.lift->set_visible(!phone);
  ui.side_column->set_visible(!phone);
  column.expand(phone, phone);
  ui.lock_button->expand(phone, phone).fit(phone ? Fit::fill : Fit::end, Fit::fill);
  ui.lock_button->override_font_size("font_size", !phone ? 24 : _upright ? LOCK_TEXT : 30);
  ui.lock_button->set_icon_above(phone && !_upright);
  ui.lock_button->set_value(phone && _upright ? ui.toast->text() : "");
  if (!phone) return;
  // A minimum left from the larger layout could keep these parts from shrinking to their place.
  for (Control* part : {static_cast<Control*>(ui.ready_corner), static_cast<Control*>(ui.lock_button)})
    part->set_minimum({});
}

}  // namespace qm
