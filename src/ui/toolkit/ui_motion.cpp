#include "ui/toolkit/ui_motion.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

// Marks on a control
constexpr std::string_view ATTACHED = "ui_motion";
constexpr std::string_view REACTION = "ui_motion_tween";
constexpr std::string_view DOWN = "ui_motion_down";
constexpr std::string_view SETTLED = "ui_motion_settled";  // released under the pointer, whose next move lifts it again
constexpr std::string_view ENTER_GOAL = "ui_motion_enter_goal", ENTER_TWEEN = "ui_motion_enter_tween";
constexpr std::string_view COUNT_TWEEN = "ui_motion_count_tween";

void stop(Control& control, std::string_view mark) {
  if (const TweenRef running = control.mark<TweenRef>(mark)) running->stop();
  control.remove_mark(mark);
}

// Replaces the animation that is stored under the mark.
Tween& replace(Control& control, std::string_view mark) {
  stop(control, mark);
  const TweenRef made = make_tween(control);
  control.set_mark(mark, made);
  return *made;
}

// ---- Buttons ----

bool can_move(const Button& button) { return UIMotion::enabled() && !button.disabled() && button.shown(); }

void rest(Button& button) {
  stop(button, REACTION);
  button.remove_mark(DOWN);
  button.remove_mark(SETTLED);
  if (!button.display_if_any()) return;
  button.display().scale = {1, 1};
  button.display().pixels = {};
}

Tween& move(Button& button, float scale, float lift, double seconds, Curve curve = Curve::cubic_out) {
  Tween& made = replace(button, REACTION);
  made.to(seconds, zoom_of(button), {scale, scale}).curve(curve);
  made.with().to(seconds, shift_of(button), {0, -lift}).curve(Curve::cubic_out);
  made.on_finished.connect(button, [&button] { button.remove_mark(REACTION); });
  return made;
}

void pointer_over(Button& button, bool over) {
  if (!can_move(button)) return rest(button);
  button.remove_mark(SETTLED);
  if (button.has_mark(DOWN)) return;
  if (over)
    move(button, UIMotion::HOVER_SCALE, UIMotion::HOVER_LIFT, UIMotion::HOVER_TIME);
  else
    move(button, 1, 0, UIMotion::HOVER_TIME);
}

void goes_down(Button& button) {
  if (!can_move(button)) return rest(button);
  button.set_mark(DOWN, true);
  move(button, UIMotion::PRESS_SCALE, 0, UIMotion::PRESS_TIME);
}

void comes_up(Button& button) {
  if (!button.has_mark(DOWN)) return;
  button.remove_mark(DOWN);
  if (!can_move(button)) return rest(button);
  if (button.hovered()) button.set_mark(SETTLED, true);
  move(button, 1, 0, UIMotion::RELEASE_TIME, Curve::back_out);
}

void pointer_moves(Button& button) {
  if (!button.has_mark(SETTLED) || button.has_mark(DOWN)) return;
  button.remove_mark(SETTLED);
  if (can_move(button)) move(button, UIMotion::HOVER_SCALE, UIMotion::HOVER_LIFT, UIMotion::HOVER_TIME);
}

void focus_arrives(Button& button) {
  if (!can_move(button) || button.has_mark(DOWN) || button.hovered()) return;
  move(button, UIMotion::FOCUS_SCALE, 0, UIMotion::PRESS_TIME)
      .to(UIMotion::FOCUS_TIME, zoom_of(button), {1, 1})
      .curve(Curve::back_out);
}

bool visible_below(const Control& control, const Node& root) {
  for (const Node* node = &control; node && node != &root; node = node->parent())
    if (const Control* above = node->as_control(); above && !above->visible()) return false;
  return true;
}

}  // namespace

bool UIMotion::enabled() { return Fx::flights_on(); }

// ---- Entrances ----

void UIMotion::enter(Control& control, double delay, float slide) {
  constexpr double FADE = 0.22, SLIDE = 0.32;
  if (!enabled()) return;
  // An entrance cut short has left the control half faded.
  const float goal = control.mark(ENTER_GOAL, control.tint.a);
  control.set_mark(ENTER_GOAL, goal);
  control.set_alpha(0);
  Tween& entrance = replace(control, ENTER_TWEEN);
  entrance.to(FADE, alpha_of(control), goal).curve(Curve::sine_in_out).delay(delay);
  if (slide != 0 && !is_attached(control)) {
    control.display().pixels = {0, slide};
    entrance.with().to(SLIDE, shift_of(control), {0, 0}).curve(Curve::cubic_out).delay(delay);
  }
  entrance.on_finished.connect(control, [&control] {
    control.remove_mark(ENTER_GOAL);
    control.remove_mark(ENTER_TWEEN);
  });
}

double UIMotion::cascade(int index, double step, double most) { return std::min(index * step, most); }

int UIMotion::enter_buttons(Node& root, double step, double most) {
  int count = 0;
  for (Button* button : root.all<Button>())
    if (visible_below(*button, root)) enter(*button, cascade(count++, step, most));
  return count;
}

// ---- Counting ----

void UIMotion::count_to(Label& label, int value, const std::string& format, double seconds) {
  constexpr float POP_SCALE = 1.12f;
  constexpr double POP = 0.12, POP_BACK = 0.25;
  const bool counted = label.has_mark(COUNT_MARK);
  const int before = label.mark(COUNT_MARK, value);
  label.set_mark(COUNT_MARK, value);
  stop(label, COUNT_TWEEN);
  if (!enabled() || !counted || before == value) {
    label.set_text(fill(format, {value}));
    return;
  }
  const auto show = [&label, format, before, value](float share) {
    label.set_text(fill(format, {std::lround(before + (static_cast<double>(value) - before) * share)}));
  };
  Tween& count = replace(label, COUNT_TWEEN);
  count.each(seconds, show).curve(Curve::cubic_out);
  count.with().to(POP, zoom_of(label), {POP_SCALE, POP_SCALE});
  count.with().to(POP_BACK, zoom_of(label), {1, 1}).curve(Curve::back_out).delay(POP);
}

// ---- Buttons ----

void UIMotion::attach(Button& button) {
  if (is_attached(button)) return;
  button.set_mark(ATTACHED, true);
  button.on_pointer_entered.connect([&button] { pointer_over(button, true); });
  button.on_pointer_left.connect([&button] { pointer_over(button, false); });
  button.on_down.connect([&button] { goes_down(button); });
  button.on_up.connect([&button] { comes_up(button); });
  button.on_input.connect([&button](InputEvent& event) {
    if (event.type == InputEvent::Type::motion) pointer_moves(button);
  });
  button.on_focus_gained.connect([&button] { focus_arrives(button); });
  button.on_visibility_changed.connect([&button] {
    if (!button.shown()) rest(button);
  });
}

bool UIMotion::is_attached(const Control& button) { return button.has_mark(ATTACHED); }

TweenRef UIMotion::tween_of(const Control& button) {
  const TweenRef running = button.mark<TweenRef>(REACTION);
  return running && running->running() ? running : nullptr;
}

void UIMotion::settle(Button& button) {
  if (!is_attached(button) || button.has_mark(DOWN)) return;
  if (!can_move(button)) return rest(button);
  button.set_mark(SETTLED, true);
  move(button, 1, 0, HOVER_TIME);
}

}  // namespace qm
