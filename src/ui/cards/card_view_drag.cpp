// The card widget under the pointer: taps, long presses, drags and drops, and the ghost that hangs from the pointer.

#include <algorithm>

#include "core/player/match_config.h"
#include "scene/stage.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

// The shadow of a held ghost: farther away and lighter the higher the card is lifted.
class CardView::LiftShadow : public Control {
 public:
  explicit LiftShadow(CardView& card) : _card(card) {
    pointer = Pointer::ignore;
    cover();
  }
  // The shape comes from the front face's projected outline, so the shadow follows the tilt of the
  // card. Nothing is drawn without a swing, a face or an outline.
  void draw(Canvas& canvas) override {
    constexpr Vec2 OFFSET{5, 9}, RISE{5, 8};
    constexpr float SOFT[] = {3, 6, 10}, ALPHA = 0.35f;
    const Swing* swing = _card.swing();
    Polygon shape;
    // Four points are the least, because one is dropped next and a filled shape needs three.
    if (!swing || _card._faces.empty() || !_card._faces.front()->project_outline(shape) || shape.size() < 4) return;
    shape.pop_back();
    const CardFaceLab& face = *_card._faces.front();
    const Vec2 place = face.position() + static_cast<const Control*>(face.parent())->position(),
               pivot = _card._swing_pivot;
    // The offset grows with the lift: (5, 9) at 0, (10, 17) at 1, and no farther than (11, 18.6)
    // at 1.2.
    const Vec2 away = OFFSET + RISE * std::clamp(swing->lift, 0.0f, 1.2f);
    // The shadow is a child of the card, not of the frame, so it doesn't inherit the frame's turn
    // and scale. They are repeated here around the same pivot that `_apply_swing` uses; a change
    // there must be matched here.
    for (Vec2& point : shape)
      point = (point + place - pivot).rotated(_card._frame->rotation()) * _card._frame->scale() + pivot + away;
    // Opacity falls from 0.35 at rest to about 0.26 at full lift, while the soft edges below widen
    // from 0.8 to 1.2 times their width.
    const float lift = std::clamp(swing->lift, 0.0f, 1.0f), alpha = ALPHA * (1 - 0.25f * lift);
    if (MatchConfig::saved_quality() != "low")
      for (float width : SOFT) canvas.polyline(shape, {0, 0, 0, alpha * 0.22f}, width * (0.8f + 0.4f * lift), true);
    canvas.polygon(shape, {0, 0, 0, alpha});
  }

 private:
  CardView& _card;
};

// ----- Taps and long presses

bool CardView::_fan_takes() const {
  // Asking has a side effect: a hand that needs the focus gets it, and the gesture is used up by
  // that. Callers therefore ask last, once the gesture would otherwise count.
  auto* fan = fan_managed ? dynamic_cast<CardFan*>(parent()) : nullptr;
  if (!fan) return false;
  if (fan->gesture_swallowed()) return true;
  if (!fan->needs_focus()) return false;
  fan->focus();
  return true;
}

bool CardView::hit(Vec2 at) const {
  if (Control::hit(at)) return true;
  const auto* fan = fan_managed ? dynamic_cast<const CardFan*>(parent()) : nullptr;
  if (!fan) return false;
  // The layout decides where the pointer is: the lift is only drawn.
  const auto& hand = static_cast<const Control&>(*parent());
  // The point leaves the card through the layout transforms and enters the hand's own space, then
  // goes out again through the hand's `to_global`, which gives the fan a global point to test.
  const Vec2 in_hand = hand.global_layout_transform().inverse() * (global_layout_transform() * at);
  return fan->lifted_has_point(*this, hand.to_global(in_hand));
}

void CardView::input(InputEvent& event) {
  if (_options.ghost) return;
  if (_options.inspect) return _inspect_press(event);
  // Moving beyond the tap slop turns a press into something else, so the new number makes the
  // waiting long press void.
  if (event.type == InputEvent::Type::motion && long_press_enabled && _press_serial > 0 &&
      (event.position - _press_point).length() > TouchKit::tap_slop())
    ++_press_serial;
  if (event.type != InputEvent::Type::mouse_button || event.button != MouseButton::left) return;
  // Press and release both take a new number. A press that makes it 1 starts a wait for 1; a
  // release within half a second makes it 2, and the wait ends without effect.
  ++_press_serial;
  if (event.pressed) return _press(event);
  // The release after a long press is swallowed, or one gesture would report both a long press and
  // a click.
  if (std::exchange(_long_fired, false)) return;
  if ((event.position - _press_point).length() <= TouchKit::tap_slop() && !_fan_takes()) clicked_card(hand_index);
}

void CardView::_press(const InputEvent& event) {
  _press_point = event.position;
  _long_fired = false;
  if (long_press_enabled && in_tree()) _wait_long_press();
}

void CardView::_wait_long_press() {
  after(LONG_PRESS_SECS, [this, serial = _press_serial] {
    // The number was copied when the wait began, so a later press, release or long move shows up
    // as a difference. An inspected card must also still be pressed and not be turning.
    if (serial != _press_serial || (_options.inspect && (!_inspecting || _turning))) return;
    _long_fired = true;
    if (_options.inspect) ++_press_serial;
    if (!_options.inspect && !fan_managed) hover(false);  // a raised card would cover what opens now
    (_options.inspect ? clicked_card : long_pressed)(hand_index);
  });
}

// Also cancels a waiting long press. In a hand only the effects stop, since the lift is the hand's
// to decide.
void CardView::reset_hover() {
  ++_press_serial;
  if (fan_managed)
    stop_hover_fx();
  else
    hover(false);
}

// ----- Dragging

std::unique_ptr<Control> CardView::_make_ghost(Vec2 grab) {
  // A spell that needs a target is aimed with an arrow instead.
  if (def->is_spell() && def->target != SpellTarget::none_ && _options.board && _options.board->begin_drag) {
    // The drag still needs a preview, so it gets an empty one, and no swing is recorded for the
    // way back.
    auto nothing = std::make_unique<Control>();
    nothing->pointer = Pointer::ignore;
    return nothing;
  }
  auto ghost = ghost_copy(_options.face_sway);
  ghost->tint = DRAG_GHOST_MODULATE;
  // The same share sets the ghost's pivot and its place in the preview, so it swings around the
  // point under the pointer.
  const Vec2 share = TouchKit::grab_fraction(grab, SIZE);
  ghost->hold(share, DRAG_TILT);
  // The ghost is gone when the drag's end is reported; a copy that flies home continues its swing.
  ghost->on_left.connect(*this, [this, held = ghost.get()] { _last_swing = *held->swing(); });
  return TouchKit::preview(std::move(ghost), SIZE, share);
}

// The mark tells `drag_ended` that the drag began on this card.
void CardView::_begin_drag() {
  _drag_source = true;
  for (CardFaceLab* face : _faces) face->set_hovered(false);
  if (_options.board) ask(_options.board->begin_drag, *this);
}

bool CardView::_may_drag() {
  if (can_touch_drag()) return true;
  // With the other conditions of `can_touch_drag` met, only `affordable` can have failed, so the
  // host hears of a refusal just for the price.
  if (interactive && draggable && !_options.ghost && _options.board) ask(_options.board->drag_refused, *this);
  return false;
}

std::any CardView::drag_data(Vec2 at) {
  // An empty result means no drag. The fan is asked second, so a card that may not be dragged
  // doesn't move the focus.
  if (!_may_drag() || _fan_takes()) return {};
  Stage::get().set_drag_preview(_make_ghost(at));
  _begin_drag();
  return DragData(HandCardDrag{hand_index});
}

bool CardView::start_touch_drag(Vec2 grab) {
  if (!in_tree() || !_may_drag()) return false;
  // The ghost is copied before `_begin_drag` clears the hover and calls the host, whose changes to
  // this card then can't alter the copy.
  auto ghost = _make_ghost(grab);
  _begin_drag();
  Stage::get().start_drag(DragData(HandCardDrag{hand_index}), std::move(ghost), this);
  return true;
}

bool CardView::accepts_drop(Vec2, const std::any& data) {
  // Data of another kind gives null here, and a ghost never takes a drop.
  const DragData* drag = drag_of(data);
  return drag && _options.board && !_options.ghost && ask(_options.board->can_drop_on_hand, *drag);
}

void CardView::dropped(Vec2, const std::any& data) {
  if (const DragData* drag = drag_of(data); drag && _options.board) ask(_options.board->drop_on_hand, *drag);
}

void CardView::drag_ended(bool accepted) {
  // Taken out before any early return, so that an old swing can't leak into the next drag.
  const std::optional<Swing> swung = std::exchange(_last_swing, std::nullopt);
  if (!std::exchange(_drag_source, false) || !_options.board || !_options.board->end_drag) return;
  // Only a refused drop sends a copy home, and it does so before the host hears that the drag is
  // over. Without a recorded swing the copy starts from full lift.
  if (in_tree() && !accepted && _options.board->snap_back)
    if (CardView* copy = _options.board->snap_back(def, Stage::get().pointer(), global_rect()))
      copy->put_down(swung ? &*swung : nullptr);
  _options.board->end_drag();
}

// ----- The swing of a ghost

Swing* CardView::swing() const { return _options.ghost && !_faces.empty() ? &_faces.front()->swing : nullptr; }

void CardView::hold(Vec2 grab, float lean) {
  // `grab` is a share of the card: {0.5, 0.5} hangs it from the middle.
  _swing_pivot = SIZE * grab;
  _rest_roll = lean;
  for (CardFaceLab* face : _faces) face->swing.held = true;
  // Made once and kept for later calls; index 0 puts it behind the frame.
  if (!_shadow) {
    _shadow = &add<LiftShadow>(*this);
    _shadow->move_to(0);
  }
  _apply_swing();
}

void CardView::put_down(const Swing* source) {
  for (CardFaceLab* face : _faces) {
    Swing& swing = face->swing;
    // Only the motion is copied, not the whole swing, because `held` must end up false here for
    // the card to settle.
    if (source) {
      swing.tilt = source->tilt;
      swing.tilt_speed = source->tilt_speed;
      swing.roll = source->roll;
      swing.roll_speed = source->roll_speed;
      swing.lift = source->lift;
      swing.lift_speed = source->lift_speed;
    } else {
      swing.lift = 1;
    }
    swing.held = false;
  }
  _apply_swing();
}

void CardView::_apply_swing() {
  if (!_frame) return;
  // Null for a card that is no ghost and while motion is off; the frame then lies straight at its
  // plain size and the shadow is hidden. At a lift of 0.5 the size is 1.03.
  const Swing* moving = Fx::motion_on() ? swing() : nullptr;
  const float size = moving ? 1 + LIFT_SCALE * moving->lift : 1;
  _frame->set_pivot(_swing_pivot);
  _frame->set_rotation(moving ? _rest_roll + moving->roll : 0);
  _frame->set_scale({size, size});
  if (!_shadow) return;
  _shadow->set_visible(moving != nullptr);
  _shadow->redraw();
}

// The swing lives in the front face, so the frame and the shadow have to be brought into line with
// it on each update.
void CardView::update(double) { _apply_swing(); }

}  // namespace qm
