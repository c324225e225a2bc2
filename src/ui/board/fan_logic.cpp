/*
 * Turns pointer and finger events into one hovered card and a raised or resting fan. Mouse events
 * pass through `entered`, `left` and `watch`, which end in `set_hovered` or `_release`; touches
 * run from `finger_down` over `finger_moved` to `finger_up` and share one gesture. `hovered`,
 * `hot`, `focused` and `sticky` have to be up to date before `out.pose` is called, because the
 * listener asks `poses()` for the result. Most hit tests work from the places at rest plus the
 * target pose, so an animation under way doesn't change their answers.
 */
#include "ui/board/fan_logic.h"

#include <algorithm>
#include <cmath>

#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

bool FanLogic::needs_focus() const { return touch_focus && !focused && TouchKit::is_touch(); }

std::vector<FanPose> FanLogic::poses() const { return _poses(hovered, Fx::is_reduced(), is_fan_hot()); }

// A card lifted out of a crowded hand has its usual size.
std::vector<FanPose> FanLogic::_poses(int lifted, bool reduced, bool hot) const {
  std::vector<FanPose> poses = FanLayout::hover_offsets(_count(), lifted, reduced, hot);
  // A hand that already lies higher needs less lift: -50 with `raised` 30 becomes -20. The cap at
  // 0 keeps a card without lift from being pushed below its place at rest.
  for (FanPose& pose : poses) pose.dy = std::min(pose.dy + raised, 0.0f);
  // `_rect_of` multiplies by `fit` again, so the two cancel: with `fit` 0.8 a pose scale of 1.2
  // becomes 1.5, and 0.8 * 1.5 is 1.2. This needs a `fit` other than zero.
  if (lifted >= 0 && lifted < _count() && !reduced) poses[lifted].scale /= fit;
  return poses;
}

// ----- Hovering

void FanLogic::_set_watching(bool on) {
  if (std::exchange(_watching, on) != on) out.watch(on);
}

void FanLogic::set_hovered(int card) {
  // On touch a resting fan accepts no card until `focus` has raised it, but -1 still passes, so a
  // hovered card can be dropped.
  if (dragging || frozen || (card >= 0 && needs_focus())) return;
  if (card < 0 || card >= _count() || held.count(card)) card = -1;
  if (card == hovered) return;
  const int before = std::exchange(hovered, card);
  sticky = false;
  hot = card >= 0;
  _set_watching(false);
  out.hover(before, card, true);
  out.pose(true);
}

void FanLogic::entered(int card, Vec2 pointer) {
  if (dragging || frozen) return;
  // A lifted card covers its neighbours and keeps the pointer.
  if (hovered >= 0 && hovered != card && _on_lifted(hovered, pointer)) return;
  set_hovered(card);
}

void FanLogic::left(int card, Vec2 pointer) {
  if (dragging || frozen || card < 0 || card != hovered) return;
  // Leaving the place at rest doesn't drop the card while the pointer is still on its lifted
  // picture. `_release` may choose another card, and then the check below ends the work.
  if (!_on_lifted(card, pointer)) _release(pointer);
  if (hovered != card) return;
  sticky = true;  // no event will report that the pointer leaves that place
  _set_watching(true);
}

void FanLogic::watch(Vec2 pointer) {
  // The fan is up with no card hovered, as `_release` leaves it between two cards. Here only
  // leaving the whole fan lowers it.
  if (hot && hovered < 0 && !sticky) {
    if (fan_rect().grown(HOVER_MARGIN).contains(pointer)) return;
    hot = false;
    out.hover(-1, -1, true);  // the large view of the card doesn't know yet that the pointer has left
    out.pose(true);
    _set_watching(false);
  } else if (!sticky || hovered < 0) {
    _set_watching(false);
  } else if (!_on_lifted(hovered, pointer)) {
    _release(pointer);
  }
}

void FanLogic::_release(Vec2 pointer) {
  // The search uses the places at rest, so it can find a neighbour that the lifted card was
  // covering.
  const int card = card_at(pointer);
  const bool between = card < 0 && hot && !Fx::is_reduced() && fan_rect().grown(HOVER_MARGIN).contains(pointer);
  if (!between) {
    set_hovered(card);
    sticky = hovered >= 0;  // found by position: a pointer pressed elsewhere leaves the card without an event
    return _set_watching(sticky);
  }
  // Still over the raised fan, but on none of its cards: it stays up.
  out.hover(std::exchange(hovered, -1), -1, false);
  sticky = false;
  out.pose(true);
  _set_watching(true);
}

// Unlike `set_hovered`, this works while dragging or frozen, and it asks for the poses even if
// nothing was hovered.
void FanLogic::reset_hover(bool animate) {
  const int before = std::exchange(hovered, -1);
  const bool was_hot = std::exchange(hot, false);
  sticky = false;
  _set_watching(false);
  if (before >= 0 || was_hot) out.hover(before, -1, true);
  out.pose(animate);
}

void FanLogic::focus() {
  if (!needs_focus()) return;
  focused = true;
  out.pose(true);
  out.focus_changed(true);
}

void FanLogic::unfocus() {
  if (!focused) return;
  // Cleared before `reset_hover`, which asks for new poses: with `focused` still set they would be
  // those of a raised fan.
  focused = false;
  reset_hover(true);
  out.focus_changed(false);
}

void FanLogic::set_dragging(bool on) {
  dragging = on;
  if (!on) return;
  unfocus();
  reset_hover(true);
}

// ----- Fingers

bool FanLogic::finger_down(int finger, Vec2 at, bool covered) {
  // A second finger never disturbs the running gesture. It is only swallowed where the raised fan
  // lies or, on phones, where it hides the board.
  if (_gesture.active && finger != _finger)
    return focused && !covered && (_on_focused(at) || (TouchKit::is_phone() && hides(at)));
  _finger = -1;
  _gesture = {};
  gesture_swallowed = false;
  if (covered) unfocus();  // else the raised card would go on hiding the board
  if (dragging || covered) return false;
  const bool was_focused = focused;
  if (was_focused && !_on_focused(at)) {  // a press beside the raised fan only lowers it
    unfocus();
    if (!hides(at)) return false;
    // The finger is kept without an active gesture, so its moves and its release are swallowed
    // too, but it neither hovers nor taps.
    _finger = finger;
    return true;
  }
  if (!was_focused) {
    if (!needs_focus() || !_on_resting(at)) return false;
    focus();
  }
  _finger = finger;
  // `hovered` is stored before the next lines can change it. A tap counts only if the fan was
  // already up and the same card was already lifted, so the first touch just raises the hand.
  _gesture = {true, was_focused, false, false, at, at, hovered};
  gesture_swallowed = true;
  if (!was_focused || hovered < 0 || !drawn_rect(hovered).contains(at)) set_hovered(_scrub(at));
  return true;
}

bool FanLogic::finger_moved(int finger, Vec2 at, float tap_slop, float pickup_rise) {
  if (finger != _finger) return false;
  if (!_gesture.active) return true;
  if (_gesture.picked) {
    out.carried(at);
    return false;
  }
  constexpr float STEADY = 0.2f;
  const Vec2 way = at - _gesture.press;
  if (way.length() > tap_slop) _gesture.scrubbed = true;
  // Tells a sideways scrub from a rise. With a slop of 10, a move of 30 across and 5 up is flat,
  // since 5 < 0.2 * 30; one of 30 across and 10 up is not.
  if (std::abs(way.x) > 2 * tap_slop && -way.y < STEADY * std::abs(way.x)) _gesture.rises = false;
  // The anchor sinks with the finger, so a rise is measured from the lowest point since the last
  // restart.
  _gesture.anchor.y = std::max(_gesture.anchor.y, at.y);
  const float rise = _gesture.anchor.y - at.y, run = std::abs(at.x - _gesture.anchor.x);
  const bool steep = rise >= pickup_rise && rise >= TouchKit::pickup_ratio() * run;
  if (steep || (at.y < fan_rect().top() && !_on_focused(at))) {  // or it left the hand, at any angle
    if (hovered >= 0 && out.pick_up(hovered, at)) {
      _gesture.picked = true;
      out.carried(at);
      return false;  // the finger's pointer events drive the drag
    }
    // Nothing was picked up, so a steep pull has to build up again from here before it counts.
    _gesture.anchor = at;
  } else if (run >= 2 * pickup_rise) {
    // A long way sideways restarts the measurement. Otherwise the collected `run` would make a
    // later upward pull look too flat.
    _gesture.anchor = at;
  }
  if (std::abs(way.x) > tap_slop && !_gesture.rises) set_hovered(_scrub(at));
  return true;
}

bool FanLogic::finger_up(int finger, bool lost) {
  if (finger != _finger) return false;
  // Cleared before `tapped` is called, so the listener finds no gesture under way.
  const Gesture gesture = std::exchange(_gesture, {});
  _finger = -1;
  const bool tap = !lost && gesture.active && !gesture.scrubbed && !gesture.picked && gesture.was_focused &&
                   hovered >= 0 && hovered == gesture.hovered_at_press;
  if (tap) out.tapped(hovered);
  if (TouchKit::is_phone() && gesture.scrubbed && !gesture.picked) unfocus();  // read while it was held
  return !gesture.picked;
}

void FanLogic::finger_gone(bool own) {
  if (_finger >= 0) return;  // another finger is down already
  if (own)
    gesture_swallowed = false;
  else if (!focused)  // else it rested elsewhere while another one raised the card
    set_hovered(-1);
}

// ----- Measuring

Rect FanLogic::_rect_of(int card, const FanPose& pose) const {
  const Transform2D on_stage = place();
  const Vec2 size = FanLayout::own_card_size() * fit * pose.scale * on_stage.scale();
  return {on_stage * (cards[card].center + Vec2(pose.dx, pose.dy)) - size / 2, size};
}

Rect FanLogic::_around_all(const std::vector<FanPose>& poses) const {
  Rect all;
  for (int i = 0; i < _count(); ++i) all = i == 0 ? _rect_of(i, poses[i]) : all.merged(_rect_of(i, poses[i]));
  return all;
}

Rect FanLogic::resting_rect() const { return _around_all(std::vector<FanPose>(cards.size())); }
// Measured as raised, with nothing lifted and full motion, whatever the present state is, so the
// area doesn't change as cards are hovered.
Rect FanLogic::fan_rect() const { return _around_all(_poses(-1, false, true)); }

Rect FanLogic::lifted_rect(int card) const {
  if (card < 0 || card >= _count()) return {};
  return _rect_of(card, _poses(card, Fx::is_reduced())[card]);
}

int FanLogic::card_at(Vec2 point) const {
  constexpr float RADIANS = 3.14159265f / 180;
  const Vec2 in_hand = place().inverse() * point, half = FanLayout::own_card_size() * fit / 2;
  // Runs backwards because later cards lie over earlier ones. The point is turned into each card's
  // own axes, so a plain comparison with half its size is enough for a tilted card.
  for (int i = _count() - 1; i >= 0; --i) {
    const Vec2 own = (in_hand - cards[i].center).rotated(-cards[i].tilt * RADIANS);
    if (!held.count(i) && std::abs(own.x) <= half.x && std::abs(own.y) <= half.y) return i;
  }
  return -1;
}

bool FanLogic::_on_resting(Vec2 point) const { return resting_rect().grown(HOVER_MARGIN).contains(point); }

bool FanLogic::_on_focused(Vec2 point) const {
  return fan_rect().grown(HOVER_MARGIN).contains(point) || (hovered >= 0 && _on_lifted(hovered, point));
}

int FanLogic::_scrub(Vec2 point) const {
  std::vector<float> xs;
  for (const Card& card : cards) xs.push_back((place() * card.center).x);
  return pick_scrub(point.x, xs, hovered, held);
}

int FanLogic::pick_scrub(float x, const std::vector<float>& xs, int current, const std::set<int>& held) {
  int best = -1;
  const auto distance = [&](int card) { return std::abs(x - xs[card]); };
  for (int i = 0; i < static_cast<int>(xs.size()); ++i)
    if (!held.count(i) && (best < 0 || distance(i) < distance(best))) best = i;
  if (best < 0 || current < 0 || current >= static_cast<int>(xs.size()) || held.count(current)) return best;
  const float step = xs.size() > 1 ? std::abs(xs[1] - xs[0]) : 0;
  // Keeps the present card until another is clearly nearer, so it doesn't flicker at the border.
  // If the share were 0.2, with centers at 0 and 100 and card 0 lifted, x = 55 keeps it (55 <= 45
  // + 20) and x = 65 changes it (65 > 35 + 20). The first two centers stand for the spacing of the
  // whole row.
  return distance(current) <= distance(best) + TouchKit::SCRUB_HYSTERESIS * step ? current : best;
}

}  // namespace qm
