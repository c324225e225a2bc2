/*
 * Shows one player's hand: the player's own cards as a fan that reacts to pointer and fingers, the
 * rival's as backs in a row or a small pile with their number. Input for the own hand goes to
 * `_logic`, which answers through the callbacks set in `_connect_logic`. A card's position has two
 * parts: `_place` sets where it rests and records that in `_logic.cards`, while `_pose` only
 * changes the display offset on top. After the set of cards changes, `_place` has to run before
 * the poses are applied, because `poses()` has one entry for each recorded place.
 */
#include "ui/board/hand_fan.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/player/cosmetics.h"
#include "core/presentation/presentation_tokens.h"
#include "scene/stage.h"
#include "ui/cards/card_view.h"
#include "ui/cards/explain_popup.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float TO_RADIANS = 3.14159265f / 180;
constexpr int LIFTED_LAYER = 10, RAISED_LAYER = 1;  // a raised fan reaches over the panels beside it

double seconds_of(std::string_view token) { return PresentationTokens::num(token); }
Curve curve_of(std::string_view token) { return curve_named(PresentationTokens::curve(token, "out")); }

}  // namespace

// The number of the rival's cards, on a dark coin with a rim in the rival's color
class HandFan::Badge : public Label {
 public:
  // The coin is 28 across and the label's box 24, so it reaches 2 pixels beyond the box on each
  // side.
  static constexpr float SIDE = 24, RADIUS = 14;
  Badge() {
    name = "RivalHandCount";
    set_minimum({SIDE, SIDE});
    set_align(Align::center, Align::center);
    override_font_size("font_size", 16);
    hide();
  }
  // Without the coin the number lies directly on the card backs, so a dark outline of 8 keeps it
  // readable.
  void set_plain(bool on) {
    _plain = on;
    override_color("outline_color", {0, 0, 0, 0.9f});
    override_number("outline_size", on ? 8 : 0);
  }
  void draw(Canvas& canvas) override {
    if (_plain) return Label::draw(canvas);
    const Vec2 middle = size() / 2;
    canvas.disc(middle, RADIUS, {0.04f, 0.02f, 0.06f, 0.9f});
    canvas.circle(middle, RADIUS - 1, UITheme::ENEMY.with_alpha(0.85f), 1.5f);
    Label::draw(canvas);
  }

 private:
  bool _plain = false;  // the number alone
};

HandFan::HandFan(bool own) : own(own) {
  name = own ? "OwnHand" : "RivalHand";
  // Qualified because the method `pointer()` of this class hides the member of the base. The row
  // itself lets the pointer through; the cards set their own mode in `_update_held`.
  Control::pointer = Pointer::ignore;
  set_minimum({0, own ? own_height() : rival_height()});
  // Only the own hand is connected to the logic and listens to early input, and only the rival's
  // gets a badge. Code that uses `_badge` therefore has to stay on the rival's side.
  if (own) {
    set_layer(1);  // the cards' halos are one layer lower, so that no neighbour seems to glow too
    _connect_logic();
    listen(early);
  } else {
    _badge = &add<Badge>();
    _badge->override_color("font_color", UITheme::TEXT);
  }
}

Label* HandFan::badge_control() const { return _badge; }

void HandFan::_connect_logic() {
  // Asked anew at each measurement, so the logic follows a hand that has moved or been scaled.
  _logic.place = [this] { return global_transform(); };
  // On phones the raised card hides the column above the hand, at any height, but nothing to its
  // left or right or below its bottom edge. On other devices it hides every spot.
  _logic.hides = [this](Vec2 point) {
    const Rect hand = global_rect();
    return !TouchKit::is_phone() || (point.x >= hand.left() && point.x < hand.right() && point.y < hand.bottom());
  };
  _logic.out.pose = [this](bool animate) { _apply_poses(animate); };
  _logic.out.hover = [this](int before, int now, bool tell) { _hover_changed(before, now, tell); };
  _logic.out.focus_changed = [this](bool on) { focus_changed(on); };
  _logic.out.watch = [this](bool on) { updates(on); };
  _logic.out.drawn = [this](int index) { return _drawn(index); };
  _logic.out.pick_up = [this](int index, Vec2 finger) { return _pick_up(index, finger); };
  _logic.out.carried = [this](Vec2 finger) { touch_drag_moved(finger); };
  _logic.out.tapped = [this](int index) {
    const CardView& card = _own_card(index);
    card.clicked_card(card.hand_index);
  };
}

// ----- Cards

std::vector<Control*> HandFan::cards() const {
  std::vector<Control*> views;
  for (const Held& card : _cards) views.push_back(card.view);
  return views;
}

std::vector<CardView*> HandFan::card_views() const {
  std::vector<CardView*> views;
  for (int i = 0; own && i < card_count(); ++i) views.push_back(&_own_card(i));
  return views;
}

// Returns null outside the range, so callers can pass -1 for "no card" and just test the result.
Control* HandFan::get_card(int index) const {
  return index >= 0 && index < card_count() ? _cards[static_cast<size_t>(index)].view : nullptr;
}

// Needs a valid index in the own hand: the reference is taken without a null check, and the
// rival's backs are held as plain controls.
CardView& HandFan::_own_card(int index) const { return static_cast<CardView&>(*get_card(index)); }

// `order` is the whole new hand from left to right, and `fresh` hands over ownership of the new
// cards in it. Views are matched by pointer, so a lifted card that moves from index 4 to 3 is
// still found.
void HandFan::set_cards(std::vector<std::unique_ptr<CardView>> fresh, const std::vector<CardView*>& order) {
  // A lifted card stays lifted at its new place.
  const auto lifted = std::find(order.begin(), order.end(), get_card(_logic.hovered));
  // The new index is written directly. `set_hovered` would report another card and start its hover
  // effects again, though the same card stays lifted.
  if (lifted == order.end())
    _logic.reset_hover(false);
  else
    _logic.hovered = static_cast<int>(lifted - order.begin());
  for (const Held& card : std::exchange(_cards, {})) {
    if (std::find(order.begin(), order.end(), card.view) != order.end()) continue;
    // Stopped first, or the tween would go on moving a view that is about to be freed.
    if (card.moving) card.moving->stop();
    card.view->free_later();
  }
  // Has to come before the next loop, which moves the new cards among the children of the hand.
  for (std::unique_ptr<CardView>& card : fresh) _take_in(std::move(card));
  for (CardView* card : order) {
    card->move_to(-1);  // later cards lie over earlier ones
    if (TouchKit::is_touch()) card->tooltip.clear();
    card->set_pivot(CARD / 2);
    _cards.push_back({card, nullptr});
  }
  // The order matters: `_place` fills `_logic.cards`, and both the bounds check in `set_hovered`,
  // which `_update_held` may call, and the poses depend on its size.
  _place();
  _update_held();
  _apply_poses(false);
  if (!_preview.empty()) preview(_preview);
  follow_pointer();  // cards that ignored the pointer during playback react to it again
}

void HandFan::_take_in(std::unique_ptr<CardView> card) {
  card->fan_managed = true;
  card->display();
  card->hover_changed.connect(*this, [this](CardView& over, bool on) { _pointer_over(over, on); });
  adopt(std::move(card));
}

std::unique_ptr<Control> HandFan::_make_back() const {
  auto back = CardView::back(_back, UITheme::ENEMY);
  back->set_pivot(CARD / 2);
  const float scale = _pile > 0 ? _pile : card_scale();
  back->set_scale({scale, scale});
  return back;
}

// Backs are added and removed at the end of the row, and a negative number counts as zero. The own
// hand ignores the call, since its cards come from `set_cards`.
void HandFan::set_count(int cards) {
  cards = std::max(cards, 0);
  if (own || cards == card_count()) return;
  while (card_count() > cards) {
    _cards.back().view->free_later();
    _cards.pop_back();
  }
  while (card_count() < cards) _cards.push_back({&adopt(_make_back()), nullptr});
  _badge->set_text(std::to_string(cards));
  _explain_count();
  _place();
  _update_held();
}

void HandFan::set_back(std::string_view id) {
  // Cleaned before the comparison, so different ids that end up as the same back don't rebuild the
  // row.
  const std::string back = Cosmetics::sanitize_card_back(std::string(id));
  if (back == _back) return;
  _back = back;
  if (own) return;
  for (Held& card : _cards) {
    card.view->free_later();
    card.view = &adopt(_make_back());
  }
  _explain_count();
  _place();
  // The new backs start out visible, so those whose cards are still in flight have to be hidden
  // again.
  _update_held();
}

// Pointing at the cards explains the number beside them.
void HandFan::_explain_count() {
  const std::string number = tr("battle.rival_hand_n", card_count());
  ExplainPopup::attach(*_badge, "battle:rival_hand", number);
  for (const Held& card : _cards) ExplainPopup::attach(*card.view, "battle:rival_hand", number);
}

// ----- Their places

void HandFan::_put(int index, Vec2 top_left, Vec2 shown_size, float tilt) {
  Control& card = *_cards[static_cast<size_t>(index)].view;
  const Vec2 center = top_left + shown_size / 2;
  // The rect keeps the full size of a card, and the view's scale shrinks it around the pivot in
  // its middle. So only the center has to fit: a card shown 74 wide at x = 10 has its center at
  // 47, and its rect starts at 47 - 74 = -27.
  card.set_rect({center - CARD / 2, CARD});
  card.set_rotation(tilt * TO_RADIANS);
  // Appended, not stored by index, so `_place` must clear the list first and the cards must be put
  // in ascending order.
  _logic.cards.push_back({center, tilt});
}

float HandFan::_row_top() const {
  constexpr float ABOVE = 16, ABOVE_SUNK = 8, BELOW_RIVAL = 8;
  // On touch devices the row is aligned to the bottom edge, and its upper part may reach out of
  // the control: with a height of 100 and cards 150 high it starts at 100 - 150 - 8 = -58.
  if (!own) return TouchKit::is_touch() ? rival_height() - card_size().y - BELOW_RIVAL : RIVAL_TOP;
  if (TouchKit::is_phone()) return (size().y - own_card_size().y) / 2;
  return TouchKit::is_touch() ? std::max(size().y - own_height(), 0.0f) + ABOVE_SUNK - _logic.raised : ABOVE;
}

Vec2 HandFan::row_middle() const {
  return global_layout_transform() * Vec2{size().x / 2, _row_top() + (own ? own_card_size() : card_size()).y / 2};
}

void HandFan::_place() {
  _logic.cards.clear();
  if (!own) return _place_rival();
  _logic.raised = _mirrored ? sink() : 0;
  _logic.fit = crowding(card_count(), size().x);
  const Vec2 usual = own_card_size(), card = usual * _logic.fit;
  // Cards made smaller by crowding are centered in the height of usual ones: at 200 high and a fit
  // of 0.8 they are 160 high and start 20 lower.
  const float top = _row_top() + (usual.y - card.y) / 2;
  for (const Held& held : _cards) held.view->set_scale(card / CARD);
  const std::vector<FanSpot> spots = layout(card_count(), size().x, card.x, resting_style());
  for (int i = 0; i < card_count(); ++i) {
    const FanSpot& spot = spots[static_cast<size_t>(i)];
    _put(i, {spot.x, top + spot.y}, card, spot.tilt);
  }
}

// A scale above zero turns the rival's row into a pile of that size, and zero turns it back. Not
// for the own hand, which has no badge.
void HandFan::set_pile(float scale) {
  _pile = scale;
  fit(Fit::fill, _pile > 0 ? Fit::center : Fit::fill);
  _badge->override_font_size("font_size", _pile > 0 ? 25 : 16);
  if (const FontRef font = GlyphFonts::display_font(); font && _pile > 0)
    _badge->override_font("font", font);
  else
    _badge->remove_override("font");
  _badge->set_plain(_pile > 0);
  _badge->set_layer(_pile > 0 ? 1 : 0);  // a pile's badge lies on its backs
  // Has to come last: it takes the new scale over into the minimum size and the backs, and places
  // the badge by its new font.
  refresh_presentation();
}

// At most three backs, and the number of cards
void HandFan::_place_pile() {
  constexpr float SHOWN = 3, TILT = 9, STEP = 0.16f;
  const Vec2 card = CARD * _pile;
  for (int i = 0; i < card_count(); ++i) {
    // Three backs get -1, 0 and 1, so they tilt by -9, 0 and 9 degrees; two get -0.5 and 0.5. From
    // the fourth on, the index is capped at 2, so further backs lie exactly on the third.
    const float from_middle = std::min<float>(i, SHOWN - 1) - (std::min<float>(card_count(), SHOWN) - 1) / 2;
    _put(i, {(size().x - card.x) / 2 + from_middle * card.x * STEP, 0}, card, from_middle * TILT);
  }
  const Vec2 number = _badge->minimum_size();
  // The number straddles the lower edge of the backs: 80 percent of its height lies on them, the
  // rest below.
  _badge->set_rect({{(size().x - number.x) / 2, card.y - number.y * 0.8f}, number});
  _badge->move_to(-1);  // above the backs
  _badge->set_visible(card_count() > 0);
}

void HandFan::_place_rival() {
  if (_pile > 0) return _place_pile();
  constexpr float BESIDE = 8;
  const Vec2 card = card_size();
  // Room for the badge is left on both sides, so the cards stay in the middle: 600 leaves 600 - 2
  // * 56 = 488. A very narrow row still gets the width of one card.
  const float width = std::max(size().x - 2 * BADGE_ROOM, card.x), top = _row_top();
  const std::vector<FanSpot> spots = layout(card_count(), width, card.x, RIVAL_STYLE);
  for (int i = 0; i < card_count(); ++i) {
    const FanSpot& spot = spots[static_cast<size_t>(i)];
    _put(i, {BADGE_ROOM + spot.x, top + spot.y}, card, spot.tilt);
  }
  const float edge = spots.empty() ? width / 2 : spots.back().x + card.x;
  const float middle = (TouchKit::is_touch() ? top : 0) + card.y / 2 - Badge::SIDE / 2;
  // The badge stands 8 pixels right of the last card. The limit at zero keeps it inside the
  // control when the row starts far above it.
  _badge->set_rect({{BADGE_ROOM + edge + BESIDE, std::max(middle, 0.0f)}, {Badge::SIDE, Badge::SIDE}});
  _badge->set_visible(card_count() > 0);
}

void HandFan::resized() { _place(); }

void HandFan::refresh_presentation() {
  // Leaning backs need more than one card's width: three of them spread over 1 + 2 * 0.16 = 1.32
  // widths, even before their tilt.
  set_minimum(_pile > 0 ? CARD * _pile * Vec2{1.35f, 1.08f} : Vec2{0, own ? own_height() : rival_height()});
  const float back = _pile > 0 ? _pile : card_scale();
  // Only the rival's backs are scaled here. The own cards get their scale in `_place`, where it
  // also depends on how crowded they are.
  for (const Held& card : _cards)
    if (!own) card.view->set_scale({back, back});
  _place();
  _apply_poses(false);
}

// A mirrored hand keeps its cards and their places but hides what is drawn on them. `_update_held`
// repeats this for cards that arrive later.
void HandFan::set_mirrored(bool on) {
  _mirrored = on;
  for (const Held& card : _cards) _show_parts(*card.view, !on);
  _place();
  _apply_poses(false);
}

// The card itself stays visible, to receive the pointer.
void HandFan::_show_parts(const Control& card, bool on) {
  for (const auto& part : card.children())
    if (Control* control = part->as_control()) control->set_visible(on);
}

HandFan::Target HandFan::slot_target(int index) const {
  const Control* card = get_card(index);
  if (!card) return {global_rect().center(), own ? own_scale() : CARD_SCALE, 0};
  // The place at rest, without the offset of a pose, so a raised fan doesn't shift the target.
  // Scale and tilt are given as seen from outside the hand's own scale, the tilt in degrees.
  return {to_global(card->position() + CARD / 2), card->scale().x * scale().x, card->rotation() / TO_RADIANS};
}

Rect HandFan::_drawn(int index) const {
  const Control* card = get_card(index);
  if (!card) return {};
  // Includes the display offset, so in the middle of an animation this is where the card is at
  // that moment, not where it is heading. Its tilt is left out.
  const DisplayOffset* shown = card->display_if_any();
  const Vec2 shift = shown ? shown->pixels : Vec2(), zoom = shown ? shown->scale : Vec2(1, 1);
  const Vec2 drawn = card->size() * card->scale() * zoom * global_transform().scale();
  return {to_global(card->position() + CARD / 2 + shift) - drawn / 2, drawn};
}

// ----- Poses

void HandFan::_apply_poses(bool animate) {
  if (!own) return;
  const std::vector<FanPose> poses = _logic.poses();
  for (int i = 0; i < card_count(); ++i) _pose(i, poses[static_cast<size_t>(i)], animate);
}

void HandFan::_pose(int index, const FanPose& pose, bool animate) {
  Held& card = _cards[static_cast<size_t>(index)];
  Control& view = *card.view;
  const bool lifted = index == _logic.hovered;
  const Vec2 shift{pose.dx, pose.dy}, zoom{pose.scale, pose.scale};
  // The offset is added to the rotation at rest, so its negative brings the card upright: 8 - 8 =
  // 0 degrees.
  const float turn = pose.straighten ? -view.rotation() : 0;
  // Changed at once, not with the animation, so a card that is dropped goes back below the newly
  // lifted one while both still move.
  view.set_layer(lifted ? LIFTED_LAYER : pose.resting() ? 0 : RAISED_LAYER);
  // An old tween would keep pulling toward its former target. The new one starts from wherever the
  // card is shown now.
  if (card.moving) card.moving->stop();
  card.moving = nullptr;
  DisplayOffset& shown = view.display();
  if (shown.pixels == shift && shown.scale == zoom && shown.rotation == turn) return;
  if (!animate || !Fx::tweens_on() || !view.in_tree()) {
    shown.pixels = shift, shown.scale = zoom, shown.rotation = turn;
    return;
  }
  card.moving = make_tween(view);
  if (Fx::is_reduced()) {
    constexpr double SHORT = 0.08;
    card.moving->to(SHORT, shift_of(view), shift).curve(Curve::sine_out);
    return;
  }
  // Chooses the tokens: a lifted card reads `hand.pop.time` and `hand.pop.curve`, one that returns
  // to rest uses "fall", and one that only shifts within a raised fan "settle".
  const char* kind = lifted ? "pop" : pose.resting() ? "fall" : "settle";
  const double time = seconds_of(fill("hand.%s.time", {kind}));
  const Curve curve = curve_of(fill("hand.%s.curve", {kind}));
  card.moving->to(time, shift_of(view), shift).curve(curve).with().to(time, zoom_of(view), zoom).curve(curve);
  card.moving->with().to(time, turn_of(view), turn).curve(lifted ? Curve::quad_out : curve);
}

// ----- Hovering

void HandFan::_pointer_over(CardView& card, bool on) {
  // Searched by pointer, because the index may have changed since the card was taken in. A card
  // that has already left the hand is ignored.
  const auto found = std::find_if(_cards.begin(), _cards.end(), [&](const Held& held) { return held.view == &card; });
  if (found == _cards.end()) return;
  const int index = static_cast<int>(found - _cards.begin());
  if (on) return _logic.entered(index, pointer());
  // Waits for the end of the step, so a neighbour entered in the same step is handled first.
  // `left` then sees that another card is hovered and does nothing.
  at_end_of_step([this, index] { _logic.left(index, pointer()); });
}

void HandFan::_hover_changed(int before, int now, bool tell) {
  if (get_card(before)) _own_card(before).stop_hover_fx();
  // Makes a `_settle` still waiting for an earlier lift void, as it compares the serial it was
  // started with.
  ++_hover_serial;
  // Not told when the pointer is merely between two cards of a raised fan, so listeners keep their
  // last selection.
  if (tell) selection_changed(now);
  if (get_card(now)) _lift(now);
}

void HandFan::_lift(int index) {
  CardView& card = _own_card(index);
  card.set_detail(!TouchKit::is_phone());  // phones show the card large elsewhere
  card.set_hot_look(true);
  if (!Fx::flights_on()) return;
  after(seconds_of("hand.pop.time"), [this, index, serial = _hover_serial] { _settle(index, serial); });
}

// Once the lifted card has arrived, it leans toward the pointer.
void HandFan::_settle(int index, uint32_t serial) {
  if (serial != _hover_serial || index != _logic.hovered || _logic.dragging || !get_card(index)) return;
  const TweenRef& moving = _cards[static_cast<size_t>(index)].moving;
  // The pop may take longer than the timer, for instance if it was started again. Then the check
  // is repeated when the tween finishes, so the effect doesn't begin while the card is still
  // moving.
  if (!moving || !moving->running()) return _own_card(index).start_hover_fx();
  moving->on_finished.once(*this, [this, index, serial] { _settle(index, serial); });
}

void HandFan::set_hovered(int index) {
  if (own) _logic.set_hovered(index);
}
void HandFan::focus() {
  if (own) _logic.focus();
}
void HandFan::unfocus() { _logic.unfocus(); }
bool HandFan::needs_focus() const { return own && _logic.needs_focus(); }

void HandFan::set_dragging(bool on) {
  // Read before the call below overwrites it; only the end of a real drag looks for the pointer
  // again.
  const bool ended = _logic.dragging && !on;
  _logic.set_dragging(on);
  if (ended) follow_pointer();  // the pointer may have reached a card during the drag
}

void HandFan::follow_pointer() {
  if (TouchKit::is_touch() || InputHub::keys_active()) return;
  // Looks for a card that lies under the pointer without having reported it, and hovers it by
  // hand. The index is checked again because the step may have changed the hand.
  at_end_of_step([this] {
    if (const int card = _logic.card_at(pointer()); card >= 0 && get_card(card)->hovered()) _own_card(card).hover(true);
  });
}

bool HandFan::lifted_has_point(const CardView& card, Vec2 global) const {
  // Extends the area of the lifted card to its enlarged picture and the margin around it, the same
  // area that `FanLogic` uses to decide whether it stays lifted.
  const int index = _logic.hovered;
  return own && index >= 0 && get_card(index) == &card && !_logic.dragging &&
         _logic.lifted_rect(index).grown(FanLogic::HOVER_MARGIN).contains(global);
}

Vec2 HandFan::pointer() const { return pointer_override.value_or(Stage::get().pointer()); }

// Runs while `out.watch` has switched the updates on, to notice a pointer that leaves a place for
// which no event comes.
void HandFan::update(double) { _logic.watch(pointer()); }

// ----- Fingers

void HandFan::early_input(InputEvent& event) {
  using Type = InputEvent::Type;
  if (!TouchKit::is_touch()) return;
  bool taken = false;
  if (event.type == Type::touch && event.pressed) {
    // An invisible hand counts as covered as well, so it takes no touches, and a fan that was
    // raised is lowered.
    const bool covered = tint.a == 0 || _covered(event.position) || (modal_open && modal_open());
    taken = _logic.finger_down(event.finger, event.position, covered);
  } else if (event.type == Type::touch_drag) {
    taken = _logic.finger_moved(event.finger, event.position, TouchKit::tap_slop(), TouchKit::pickup_rise());
  } else if (event.type == Type::touch) {
    // Asked before `finger_up`, which forgets the finger; afterwards the answer would be false
    // even for the hand's own.
    const bool ours = _logic.tracks(event.finger);
    taken = _logic.finger_up(event.finger, event.position == InputEvent::NOWHERE);
    at_end_of_step([this, ours] { _logic.finger_gone(ours); });
  }
  if (taken) event.take();
}

// Whether something over the whole screen, such as the coach's bubble, covers this point
bool HandFan::_covered(Vec2 at) const {
  // The topmost control counts as a cover if it belongs to another canvas layer than the hand. A
  // point with no control is not covered.
  const Control* top = Stage::get().control_at(at);
  return top && top->ancestor<CanvasLayer>() != ancestor<CanvasLayer>();
}

bool HandFan::_pick_up(int index, Vec2 finger) {
  CardView& card = _own_card(index);
  const Rect drawn = drawn_rect(index);
  // The finger's place on the enlarged picture is carried over to the card's unscaled size: a
  // fraction of 0.25 across gives 0.25 * 148 = 37. So the card is gripped at the spot that was
  // touched.
  const Vec2 grab = TouchKit::grab_fraction(finger - drawn.position, drawn.size) * card.size();
  // On false the logic keeps the finger, and the gesture goes on as before.
  if (!card.start_touch_drag(grab)) return false;
  touch_drag_started(index);
  return true;
}

// ----- Cards in flight

void HandFan::hold_back_last(int count) {
  // With 7 cards and a count of 2 this holds 5 and 6. A count below zero holds none, and one above
  // the number of cards holds all of them.
  for (int i = std::max(card_count() - std::max(count, 0), 0); i < card_count(); ++i) _logic.held.insert(i);
  _update_held();
}

// The set is sorted, so this is the leftmost card still in flight, or -1.
int HandFan::next_held() const { return _logic.held.empty() ? -1 : *_logic.held.begin(); }
std::vector<int> HandFan::held_indices() const { return {_logic.held.begin(), _logic.held.end()}; }

void HandFan::reveal(int index) {
  _logic.held.erase(index);
  _update_held();
}

void HandFan::release_all() {
  _logic.held.clear();
  _update_held();
}

void HandFan::_update_held() {
  // Drops indices beyond the end after the hand has shrunk. Otherwise a card drawn later at such
  // an index would start out hidden.
  std::erase_if(_logic.held, [this](int index) { return index >= card_count(); });
  for (int i = 0; i < card_count(); ++i) {
    const bool held = _logic.held.count(i) > 0;
    Control& card = *get_card(i);
    if (held || card.tint.a == 0) card.set_alpha(held ? 0 : 1);  // a dragged card stays faint
    if (_mirrored) _show_parts(card, false);
    if (own) card.pointer = held ? Pointer::ignore : Pointer::stop;
  }
  // A hovered card that is now held would stay lifted though it is invisible, so it is let go.
  if (_logic.held.count(_logic.hovered)) set_hovered(-1);
  changed();
}

// ----- Fixed states

void HandFan::preview(std::string_view state, bool animate) {
  if (!own) return;
  // `state` may be a view of `_preview` itself, as in `set_cards`, so it is copied into a new
  // string before the old one is replaced.
  const bool before = !std::exchange(_preview, std::string(state)).empty();
  _logic.reset_hover(false);
  // From here on the pointer can't change the hovered card. An empty state lifts this again, but
  // "idle" keeps the hand frozen at rest.
  _logic.frozen = !_preview.empty();
  if (_preview.empty() || _preview == "idle") {
    if (before) focus_changed(false);
    return;
  }
  // State and looks are set directly here, since `set_hovered` refuses to act while frozen.
  _logic.hot = true;
  if (_preview == "selected" && card_count() > 0) {
    // The middle card, or the one right of the middle: index 2 for both 4 and 5 cards.
    _logic.hovered = card_count() / 2;
    CardView& card = _own_card(_logic.hovered);
    card.set_detail(true);
    card.set_hot_look(true);
  }
  _apply_poses(animate);
  focus_changed(true);
  selection_changed(_logic.hovered);
}

}  // namespace qm
