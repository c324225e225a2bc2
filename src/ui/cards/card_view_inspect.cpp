// A card shown alone: a sideways drag turns it over, a tap changes between its art and its text.

#include <cmath>

#include "core/player/match_config.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float TURN_FROM = 10, TURN_RATIO = 1.2f;  // a drag this far, and this much more sideways than down, turns it
constexpr float GIVE_UP_FROM = 16;                  // a drag this far down belongs to the list around it
constexpr float TURN_A_PIXEL = 0.012f, NARROWEST = 0.02f, SETTLED = 0.002f;
constexpr double SETTLE_SECONDS = 0.28;

float nearest(float angle, float step) { return std::round(angle / step) * step; }

}  // namespace

void CardView::_inspect_press(InputEvent& event) {
  if (event.right_press()) {
    ++_press_serial;
    clicked_card(hand_index);
    event.take();
  }
  // Still pressed here: a list that began to scroll has taken the press, or a second finger tapped.
  if (event.left_release() && _inspecting) _inspect_release(event);
  if (!event.left_press()) return;
  _inspecting = true;
  _turning = _long_fired = false;
  _dragged = {};
  _press_point = event.position;
  ++_press_serial;
  if (in_tree()) _wait_long_press();
}

// While pressed, the card follows the pointer anywhere.
void CardView::early_input(InputEvent& event) {
  if (!_inspecting) return;
  if (event.left_release()) return _inspect_release(event);
  if (event.type == InputEvent::Type::motion && !_long_fired) _inspect_follow(event);
}

void CardView::_inspect_follow(InputEvent& event) {
  _dragged += event.relative;
  const float across = std::abs(_dragged.x), down = std::abs(_dragged.y);
  if (!_turning) {
    if (across > TURN_FROM && across > TURN_RATIO * down) {
      _turning = true;
      ++_press_serial;
      if (_settling) _settling->stop();
      _turn = 0;
      if (!_back) {
        _back = &adopt(back(MatchConfig::saved_card_back(), UITheme::faction_color(text_of(def->faction))));
        _back->name = "InspectBack";
        _back->set_pivot(SIZE / 2);
        _back->hide();
      }
    } else if (down > GIVE_UP_FROM && down > across) {
      _inspecting = false;
      ++_press_serial;
      _dragged = {};
      return;
    } else if (_dragged.length() > TouchKit::tap_slop()) {
      ++_press_serial;
    }
  }
  if (!_turning) return;
  _apply_turn(_turn + event.relative.x * TURN_A_PIXEL);
  event.take();
}

void CardView::_inspect_release(const InputEvent& event) {
  _inspecting = false;
  const Vec2 dragged = std::exchange(_dragged, {});
  if (std::exchange(_long_fired, false)) return;
  ++_press_serial;
  if (std::exchange(_turning, false))
    _settle_turn(nearest(_turn, PI));
  else if (!event.lost_release() && dragged.length() <= 1.5f * TouchKit::tap_slop())
    inspect_toggle();
}

bool CardView::_back_shows() const { return std::cos(_turn) < 0; }

void CardView::inspect_toggle() {
  if (!_options.inspect) return;
  if (_back_shows()) return _settle_turn(nearest(_turn, 2 * PI));
  set_detail(!_detail);
  inspect_toggled(_detail);
}

void CardView::_apply_turn(float angle) {
  _turn = angle;
  const float squeeze = std::max(std::abs(std::cos(angle)), NARROWEST);
  _frame->set_pivot((_frame->size().x > 0 ? _frame->size() : SIZE) / 2);
  _frame->set_visible(!_back_shows());
  _frame->set_scale({squeeze, 1});
  if (!_back) return;
  _back->set_visible(_back_shows());
  _back->set_scale({squeeze, 1});
}

void CardView::_settle_turn(float target) {
  if (_settling) _settling->stop();
  _settling = nullptr;
  if (std::abs(target - _turn) <= SETTLED || !Fx::tweens_on()) return _apply_turn(target);
  _settling = make_tween(*this);
  _settling->each(SETTLE_SECONDS, _turn, target, [this](float angle) { _apply_turn(angle); }).curve(Curve::cubic_out);
  _settling->call([this, target] { _apply_turn(target); });
}

}  // namespace qm
