// How events travel through the tree, and what is under the pointer.
#include <algorithm>
#include <stdexcept>

#include "base/text.h"
#include "scene/containers.h"
#include "scene/input_state.h"
#include "scene/stage_impl.h"
#include "scene/widgets.h"
#include "scene/window.h"

namespace qm {

using Type = InputEvent::Type;

namespace {

bool is_pointer(const InputEvent& event) {
  return event.type == Type::mouse_button || event.type == Type::motion || event.type == Type::wheel;
}

InputEvent pointer_event(Type type, Vec2 at, MouseButton button = MouseButton::left, bool pressed = false) {
  InputEvent event;
  event.type = type;
  event.position = at;
  event.button = button;
  event.pressed = pressed;
  return event;
}

}  // namespace

// ---- The three stages of an event ----

// Time is the stage's, in which no frame lasts long: while one builds a screen, the second half of a double press
// waits, and the player has seen nothing new.
void InputState::find_double_press(InputEvent& event) {
  constexpr float NEAR = 40, NEAR_BY_FINGER = 80, PUSHED = 0.5f;
  constexpr double IN_A_ROW = 0.25;  // seconds between presses that are no answer to what the player sees
  const bool clicks = event.left_press();
  if (!clicks && !Actions::pressed(event, "ui_accept")) {
    const bool pressed = event.type == Type::key || event.type == Type::pad_button ? event.pressed && !event.repeat
                                                                                   : std::abs(event.strength) >= PUSHED;
    // Perhaps another control has the focus now, or lies below the pointer.
    if (pressed || event.type == Type::wheel) last_press = {};
    return;
  }
  const double now = Stage::get().time();
  const Vec2 at = clicks ? event.global : NOWHERE;
  const float apart = (at - last_press.at).length();
  event.double_press = now < last_press.until && apart < (event.from_touch ? NEAR_BY_FINGER : NEAR);
  if (!event.double_press) {
    last_press = {now + Stage::DOUBLE_PRESS, at};
  } else if (last_press.view_gone) {
    last_press.until = std::max(last_press.until, now + IN_A_ROW);
    if (event.from_touch) touch_list(event);
    event.take();
  }
}

// The finger presses nothing, but may go on to scroll the list below it.
void InputState::touch_list(InputEvent& event) {
  captor = front_most(pointer);
  while (captor && !dynamic_cast<Scroll*>(captor.get())) captor = captor->ancestor<Control>();
  hand_out(captor.get(), event, true);
}

void InputState::receive(InputEvent& event) {
  Actions::note(event);
  event.global = event.position;
  if (event.type == Type::touch || event.type == Type::touch_drag) return receive_touch(event);
  if (is_pointer(event)) {
    if (event.type == Type::motion && event.relative == Vec2{} && pointer != NOWHERE)
      event.relative = event.global - pointer;
    if (event.type == Type::mouse_button) {
      const unsigned bit = 1u << static_cast<int>(event.button);
      buttons = event.pressed ? buttons | bit : buttons & ~bit;
    }
    pointer = event.global;
    event.left_held = held(MouseButton::left);
  }
  const Vec2 relative = event.relative;
  find_double_press(event);
  ask_listeners(event, Node::early);
  if (!event.taken) {
    to_controls(event);
  } else if (event.left_release()) {
    // An early listener has taken the release. What the press had begun must end all the same.
    if (drag.running) end_drag(false);
    lose_press();
  }
  event.position = event.global, event.relative = relative;
  if (!event.taken) ask_listeners(event, Node::late);
  settle();
}

// One finger acts as the mouse, the others may tap.
void InputState::receive_touch(InputEvent& event) {
  const bool down = event.type == Type::touch && event.pressed, dragged = drag.running;
  ask_listeners(event, Node::early);
  if (down && event.taken) last_press = {Stage::get().time() + Stage::DOUBLE_PRESS, event.global};
  if (drag.running && !dragged) finger = event.finger;  // it has just begun that drag
  if (down && !event.taken && (finger < 0 || finger_rests())) {
    buttons = 0;
    lose_press();
    finger = event.finger;
  }
  if (event.finger == finger) {
    act_as_mouse(event);
  } else if (event.type == Type::touch) {
    if (!event.taken) tap(event);
    if (!event.pressed) tapped_since = true;  // also what an early listener took, such as a card of the hand
  }
  if (!event.taken) ask_listeners(event, Node::late);
}

// As the thumb does that holds the phone. It gives way to the next finger, which may want to scroll or drag. But a slow
// press on a button counts, unless that is covered by now; in a list, the button may move away below the finger.
bool InputState::finger_rests() const {
  if (drag.running) return false;
  if (!captor || press_is_covered()) return true;
  if (dynamic_cast<const Button*>(captor.get()) && !captor->ancestor<Scroll>()) return false;
  return (pointer - drag.press).length() <= STILL && Stage::get().time() > last_press.until;
}

// Another finger's tap has opened something, such as a dialog, over what this one holds. A raised card of the hand only
// reaches over its edge.
bool InputState::press_is_covered() const {
  if (!tapped_since || !captor || drag.running) return false;
  const auto covered = [this](Vec2 at) {
    const Control* there = Stage::get().control_at(at);
    return there && there != captor.get() && !there->is_below(*captor) && !captor->is_below(*there);
  };
  return covered(drag.press) && covered(captor->global_rect().center());
}

void InputState::act_as_mouse(InputEvent& event) {
  const bool down = event.type == Type::touch && event.pressed, up = event.type == Type::touch && !event.pressed;
  if (up) finger = -1;
  if (!event.taken) {
    const Vec2 at = up && press_is_covered() ? NOWHERE : event.global;
    InputEvent mouse = pointer_event(down || up ? Type::mouse_button : Type::motion, at, MouseButton::left, down);
    mouse.from_touch = true;
    receive(mouse);
    event.taken = mouse.taken;
  } else if (up && (captor || drag.running)) {  // an early listener has taken the release
    buttons = 0;
    if (drag.running) end_drag(false);
    lose_press();
  }
}

// Presses the control once the finger has lifted, but not during a drag: the press may count on where the card lands.
// A control that the first finger holds follows that one alone.
void InputState::tap(InputEvent& event) {
  const Vec2 at = event.global, began = std::exchange(tapped, event.pressed ? at : NOWHERE);
  if (event.pressed || drag.running || (at - began).length() > STILL) return;
  const Ref<Control> control = Stage::get().control_at(at);
  if (control == captor) return;
  for (const bool pressed : {true, false}) {
    InputEvent mouse = pointer_event(Type::mouse_button, at, MouseButton::left, pressed);
    mouse.global = at;
    find_double_press(mouse);
    if (mouse.taken) return;
    if (pressed) focus_by_click(control.get());
    hand_out(control.get(), mouse);
    event.taken = mouse.taken;
  }
}

// The node last in tree order is asked first, so an inner dialog closes before the outer one.
void InputState::ask_listeners(InputEvent& event, int stage) {
  const std::vector<Node*>& listening = Stage::get().impl().lists().listening;
  std::vector<Ref<Node>> asked;
  for (auto node = listening.rbegin(); node != listening.rend(); ++node)
    if ((*node)->_listens & stage) asked.emplace_back(*node);
  for (const Ref<Node>& node : asked) {
    if (event.taken) return;
    if (!node.in_tree() || !awake(*node)) continue;
    if (stage == Node::early)
      node->early_input(event);
    else
      node->late_input(event);
  }
}

bool InputState::awake(const Node& node) { return !Stage::get().impl().paused || scene_detail::runs(node, true); }

// ---- Controls ----

void InputState::to_controls(InputEvent& event) {
  switch (event.type) {
    case Type::mouse_button: return event.pressed ? press(event) : release(event);
    case Type::motion: return move(event);
    case Type::wheel: return hand_out(front_most(pointer), event);
    default: return hand_to_focus(event);
  }
}

// Focus brings up a phone's keyboard, so a touched text field gets it only on release, when it is clear that the finger
// didn't scroll a list.
bool InputState::asks_for_keyboard(const InputEvent& event) const {
  return event.from_touch && dynamic_cast<const TextField*>(captor.get());
}

void InputState::press(InputEvent& event) {
  tooltip_due = false;
  hide_tooltip();
  order_version = 0;
  const bool first = buttons == 1u << static_cast<int>(event.button);
  if (first) {
    captor = front_most(pointer);
    drag.asked = tapped_since = false;
    drag.press = pointer;
  }
  update_hover();
  if (event.left_press() && captor && !asks_for_keyboard(event)) focus_by_click(captor.get());
  hand_out(captor.get(), event);
}

void InputState::release(InputEvent& event) {
  if (event.left_release() && drag.running) {
    end_drag(true);
    event.take();
  } else {
    hand_out(captor.get(), event);
  }
  if (buttons) return;
  if (captor && asks_for_keyboard(event)) focus_by_click(captor.get());
  if (event.from_touch) pointer = NOWHERE;  // also while another finger is down
  captor = nullptr;
  update_hover();
}

void InputState::move(InputEvent& event) {
  rested = 0;
  tooltip_due = true;
  if (event.left_held && captor && !drag.asked && !drag.running &&
      (pointer - drag.press).length() > Stage::get().drag_threshold)
    ask_for_drag();
  if (drag.running) move_drag();
  update_hover();
  hand_out(captor ? captor.get() : hover.empty() ? nullptr : hover.front().get(), event);
}

// A control that stops the pointer ends the event's way. There are two exceptions, so that lists scroll although their
// entries fill them: the wheel, and all touches inside a Scroll.
void InputState::hand_out(Control* target, InputEvent& event, bool stopped) {
  if (!target) return;
  const bool moves = event.type == Type::motion, rolls = event.type == Type::wheel;
  bool taken = false;
  for (const Step& step : outward(target, event.global, event.relative)) {
    Control* control = step.control.get();
    if (!step.control.in_tree() || control->pointer == Pointer::ignore || !awake(*control)) continue;
    const bool scrolls = event.from_touch && dynamic_cast<Scroll*>(control);
    if (stopped && !scrolls && !rolls) continue;
    event.position = step.at;
    if (moves) event.relative = step.relative;
    const bool stops = control->pointer == Pointer::stop;  // it may be gone after the event
    deliver(step.control, event);
    if (std::exchange(event.taken, false)) {
      if (moves && scrolls && event.left_held && step.control != captor) {
        lose_press(step.control.get());
        captor = step.control;
      }
      taken = true;
      if (moves || rolls) break;
    }
    stopped = stopped || taken || stops;
  }
  event.taken = taken || stopped;
}

void InputState::deliver(const Ref<Control>& control, InputEvent& event) {
  control->on_input.emit(event);
  if (!event.taken && control.in_tree()) control->input(event);
}

void InputState::hand_to_focus(InputEvent& event) {
  for (const Step& step : outward(focused(), {})) {
    if (!step.control.in_tree() || !awake(*step.control)) continue;
    deliver(step.control, event);
    if (event.taken) return;
  }
  if (navigate(event)) event.take();
}

// Ends the press with a release far away from the control, so that there is no click and nothing stays pressed.
void InputState::lose_press(Control* to) {
  const Ref<Control> had = captor;
  captor = nullptr;
  if (!had.in_tree()) return;
  InputEvent event = pointer_event(Type::mouse_button, NOWHERE);
  event.global = NOWHERE;
  for (const Step& step : outward(had.get(), NOWHERE)) {
    if (step.control.get() == to || event.taken) return;
    if (!step.control.in_tree() || step.control->pointer == Pointer::ignore) continue;
    event.position = step.at;
    deliver(step.control, event);
    if (step.control.alive() && step.control->pointer == Pointer::stop) return;
  }
}

void InputState::settle() {
  if (const Ref<Control> gone = std::exchange(captor_gone, nullptr); gone.in_tree() && !captor) {
    captor = gone;
    lose_press();
  }
  const Ref<Control> gone = std::exchange(focus_gone, nullptr);
  if (focus && !focused()) set_focus(nullptr);
  if (gone && gone != focus) {
    gone->redraw();
    gone->on_focus_lost.emit();
  }
  if (!focus && somebody_told) {
    somebody_told = false;
    Stage::get().on_focus_changed.emit(nullptr);
  }
}

// ---- What is where ----

const DrawOrder& InputState::order_now() {
  Stage::Impl& stage = Stage::get().impl();
  if (order_version != stage.tree_version) {
    order.collect(*stage.root);
    order_version = stage.tree_version;
  }
  return order;
}

template <class Visit>
void InputState::each_under(Vec2 at, Visit visit) {
  const DrawOrder& list = order_now();
  const auto inside = [&](const DrawOrder::Item& item) {
    const Vec2 own = item.touched.inverse() * at;
    return item.control->clip == Clip::rect ? item.control->clip_box().contains(own) : item.control->hit(own);
  };
  for (auto index = list.order().rbegin(); index != list.order().rend(); ++index) {
    const DrawOrder::Item& item = list[*index];
    if (item.control->pointer == Pointer::ignore) continue;
    const Vec2 own = item.touched.inverse() * at;
    if (!item.control->hit(own)) continue;
    int clip = item.clipped_by;
    while (clip >= 0 && inside(list[clip])) clip = list[clip].clipped_by;
    if (clip < 0 && !visit(*item.control, own)) return;
  }
}

std::vector<InputState::Step> InputState::all_under(Vec2 at) {
  std::vector<Step> found;
  each_under(at, [&](Control& control, Vec2 own) {
    found.push_back({control, own, {}});
    return true;
  });
  return found;
}

Control* InputState::front_most(Vec2 at) {
  Control* found = nullptr;
  if (at == NOWHERE) return nullptr;
  each_under(at, [&](Control& control, Vec2) {
    found = &control;
    return false;
  });
  return found;
}

Transform2D InputState::touched(const Control& control) {
  for (const DrawOrder::Item& item : order_now().items())
    if (item.control == &control) return item.touched;
  return control.global_layout_transform();
}

std::vector<InputState::Step> InputState::outward(Control* from, Vec2 at, Vec2 relative) {
  std::vector<Step> steps;
  const auto& items = order_now().items();
  const auto item = std::find_if(items.begin(), items.end(), [&](const auto& each) { return each.control == from; });
  int index = item == items.end() ? -1 : static_cast<int>(item - items.begin());
  for (Control* control = from; control; control = control->ancestor<Control>()) {
    // Children of a transparent control are not in the list, but may still have the focus or a press.
    const Transform2D own = (index < 0 ? control->global_layout_transform() : items[index].touched).inverse();
    steps.push_back({control, own * at, own.turn(relative)});
    if (control->screen_placed()) break;
    if (index >= 0) index = items[index].above;
  }
  return steps;
}

// ---- Pointer ----

void InputState::update_hover() {
  Control* now = front_most(pointer);
  // While something is pressed, nothing else lights up.
  if (now && captor && !drag.running && now != captor.get() && !now->is_below(*captor) && !captor->is_below(*now))
    now = nullptr;
  if (now ? !hover.empty() && hover.front().get() == now : hover.empty()) return;
  std::vector<Ref<Control>> before;
  before.swap(hover);
  for (const Step& step : outward(now, pointer)) hover.push_back(step.control);
  const std::vector<Ref<Control>> after = hover;
  const auto has = [](const std::vector<Ref<Control>>& list, const Ref<Control>& one) {
    return std::find(list.begin(), list.end(), one) != list.end();
  };
  for (const Ref<Control>& control : before)
    if (control && !has(after, control)) control->on_pointer_left.emit();
  for (auto control = after.rbegin(); control != after.rend(); ++control)
    if (*control && !has(before, *control)) (*control)->on_pointer_entered.emit();
}

Cursor InputState::cursor_here() {
  if (drag.running) return drag.wanted_here ? Cursor::drag : Cursor::forbidden;
  for (const Step& step : outward(hover.empty() ? nullptr : hover.front().get(), pointer)) {
    const Cursor cursor = step.control->cursor_at(step.at);
    if (cursor != Cursor::arrow) return cursor;
    if (step.control->pointer == Pointer::stop) break;
  }
  return Cursor::arrow;
}

// ---- What the other parts of the stage ask ----

namespace scene_detail {

std::shared_ptr<InputState> make_input_state() { return std::make_shared<InputState>(); }

void input_frame(Stage& stage, double dt) {
  InputState& state = *stage.impl().input;
  state.order_version = 0;
  state.settle();
  if (state.pointer != InputState::NOWHERE || !state.hover.empty()) state.update_hover();
  state.tooltip_frame(dt);
  if (!stage.impl().window) return;
  show_cursor(*stage.impl().window, state.cursor_here());
  follow_text_field(*stage.impl().window, state.focused());
}

// The other window may get the release of a button that is still held. What the press had begun therefore ends here,
// without a click or a drop.
void lose_window_focus(Stage& stage) {
  Actions::release_all();
  for (const MouseButton button : {MouseButton::left, MouseButton::right, MouseButton::middle})
    if (stage.impl().input->held(button)) stage.input(pointer_event(Type::mouse_button, InputState::NOWHERE, button));
  stage.on_focus_lost.emit();
}

// Called while the tree is changing, so it must not call any control: the next event or frame does that.
void control_gone(Stage& stage, Control& control) {
  InputState& state = *stage.impl().input;
  const auto lies_in = [&](const Ref<Control>& ref) {
    return ref && (ref.get() == &control || ref->is_below(control));
  };
  if (lies_in(state.captor)) state.captor_gone = std::exchange(state.captor, nullptr);
  if (lies_in(state.focus)) state.focus_gone = std::exchange(state.focus, nullptr);
}

void control_came(Stage& stage, const Control& control) {
  InputState& state = *stage.impl().input;
  const Ref<Control>& gone = state.focus_gone;
  if (!state.focus && gone && (gone.get() == &control || gone->is_below(control)))
    state.focus = std::exchange(state.focus_gone, nullptr);
}

}  // namespace scene_detail

// ---- Stage: pointer and keys ----

void Stage::input(InputEvent event) {
  _impl->step([&] { _impl->input->receive(event); });
}

void Stage::move_pointer(Vec2 to) { input(pointer_event(Type::motion, to)); }

void Stage::press_pointer(MouseButton button) {
  input(pointer_event(Type::mouse_button, _impl->input->pointer, button, true));
}

void Stage::release_pointer(MouseButton button) {
  input(pointer_event(Type::mouse_button, _impl->input->pointer, button));
}

void Stage::click(Vec2 at) {
  settle();
  move_pointer(at);
  press_pointer();
  release_pointer();
}

void Stage::click(Control& control) {
  settle();
  const Vec2 middle = _impl->input->touched(control) * (control.size() * 0.5f);
  const Control* there = control_at(middle);
  if (!there) throw std::runtime_error("'" + control.name + "' cannot be clicked: nothing takes the pointer there");
  if (there != &control && !there->is_below(control))
    throw std::runtime_error("'" + control.name + "' cannot be clicked: '" + there->name + "' lies over it");
  click(middle);
}

void Stage::drag(Vec2 from, Vec2 to) {
  constexpr int STEPS = 8;
  settle();
  move_pointer(from);
  press_pointer();
  for (int i = 1; i <= STEPS; ++i) move_pointer(from.lerp(to, static_cast<float>(i) / STEPS));
  release_pointer();
}

void Stage::press_key(Key key, bool shift, bool control) {
  InputEvent event;
  event.type = Type::key;
  event.key = event.position_key = key;
  event.shift = shift, event.control = control;
  event.pressed = true;
  input(event);
  event.pressed = false;
  input(event);
}

void Stage::type(std::string_view text) {
  for (const char32_t point : code_points(text)) {
    InputEvent event;
    event.type = Type::text;
    append_utf8(event.text, point);
    input(event);
  }
}

Vec2 Stage::pointer() const { return _impl->input->test_pointer.value_or(_impl->input->pointer); }

void Stage::end_double_press() {
  InputState::Press& last = _impl->input->last_press;
  if (time() < last.until && !last.view_gone) last.until = time() + DOUBLE_PRESS, last.view_gone = true;
}

void Stage::set_test_pointer(std::optional<Vec2> at) { _impl->input->test_pointer = at; }

Control* Stage::control_at(Vec2 at) const {
  _impl->input->order_version = 0;
  return _impl->input->front_most(at);
}

Control* Stage::hovered() const {
  const InputState& state = *_impl->input;
  return state.hover.empty() || !state.hover.front().shown() ? nullptr : state.hover.front().get();
}

bool Control::hovered() const {
  if (!Stage::exists()) return false;
  const auto& hover = Stage::get().impl().input->hover;
  return std::any_of(hover.begin(), hover.end(), [&](const Ref<Control>& ref) { return ref.get() == this; });
}

}  // namespace qm
