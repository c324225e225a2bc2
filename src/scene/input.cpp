/*
 * Answers from one shared table what an input event means for a named action, and how far that
 * action is held right now. Event questions compare an action's bindings with the event; state
 * questions compare them with the held keys, buttons and sticks. note() feeds that held state and
 * also writes strength_before into stick events, so it has to run before pressed() or released()
 * is asked about a stick. Disconnecting a pad takes its held input out of the same table.
 */
#include "scene/input.h"

#include <algorithm>
#include <cmath>

#include "base/platform.h"
#include "base/text.h"

namespace qm {

namespace {

using Kind = Binding::Kind;

struct Action {
  std::string name;
  float dead_zone;
  std::vector<Binding> bindings;
};

// What is held down at the moment, on all devices.
struct Held {
  std::vector<Key> keys, position_keys;
  // Kept with the device: letting go of a button on one pad leaves the same button on another pad
  // held.
  std::vector<std::pair<int, PadButton>> buttons;
  struct Stick {
    int device;
    PadAxis axis;
    float at;
  };
  std::vector<Stick> sticks;
  bool shift = false, control = false, alt = false;
};

struct Table {
  std::vector<Action> actions;
  Held held;
  std::vector<Pads::Pad> pads;
  Signal<int, bool> pads_changed;
};

Binding key_binding(Key key, bool shift = false) {
  Binding binding;
  binding.key = key;
  binding.shift = shift;
  return binding;
}
Binding button_binding(PadButton button) {
  Binding binding;
  binding.kind = Kind::pad_button;
  binding.pad_button = button;
  return binding;
}
Binding axis_binding(PadAxis axis, int direction) {
  Binding binding;
  binding.kind = Kind::pad_axis;
  binding.axis = axis;
  binding.direction = direction;
  return binding;
}

// Shift+Tab also fits the plain Tab of ui_next unless the caller asks for an exact match, so
// whoever tests both should try ui_previous first.
std::vector<Action> built_in() {
  return {
      {"ui_left", 0.5f, {key_binding(Key::left), button_binding(PadButton::left), axis_binding(PadAxis::left_x, -1)}},
      {"ui_right", 0.5f, {key_binding(Key::right), button_binding(PadButton::right), axis_binding(PadAxis::left_x, 1)}},
      {"ui_up", 0.5f, {key_binding(Key::up), button_binding(PadButton::up), axis_binding(PadAxis::left_y, -1)}},
      {"ui_down", 0.5f, {key_binding(Key::down), button_binding(PadButton::down), axis_binding(PadAxis::left_y, 1)}},
      {"ui_accept",
       0.5f,
       {key_binding(Key::enter), key_binding(Key::keypad_enter), key_binding(Key::space),
        button_binding(PadButton::a)}},
      {"ui_cancel", 0.5f, {key_binding(Key::escape), button_binding(PadButton::b)}},
      {"ui_next", 0.5f, {key_binding(Key::tab)}},
      {"ui_previous", 0.5f, {key_binding(Key::tab, true)}},
  };
}

Table& table() {
  static Table table = [] {
    // Registered once, with the table. Both resets call table() themselves, so they must not run
    // before this initializer has returned.
    on_reset([] {
      Actions::reset();
      Pads::reset();
    });
    return Table{built_in(), {}, {}, {}};
  }();
  return table;
}

// The pointer goes into the vector of actions: add() may move them and reset() replaces them, so
// don't keep it across either.
Action* find(std::string_view name) {
  for (Action& action : table().actions)
    if (action.name == name) return &action;
  return nullptr;
}

template <class T>
void hold(std::vector<T>& list, const T& thing, bool on) {
  // Erasing first keeps the list free of duplicates: a key that repeats is still one entry, and
  // one release removes it.
  std::erase(list, thing);
  if (on) list.push_back(thing);
}
template <class T>
bool holds(const std::vector<T>& list, const T& thing) {
  return std::find(list.begin(), list.end(), thing) != list.end();
}

bool same_key(const Binding& binding, const InputEvent& event) {
  // Events and bindings without a key both carry Key::none; without this test they would match one
  // another.
  if (event.type != InputEvent::Type::key || binding.key == Key::none) return false;
  if (binding.kind == Kind::key) return binding.key == event.key;
  return binding.kind == Kind::position_key && binding.key == event.position_key;
}

bool modifiers_fit(const Binding& binding, const InputEvent& event, bool exact) {
  if (exact) return binding.shift == event.shift && binding.control == event.control && binding.alt == event.alt;
  // For bools, a <= b fails only when the binding wants a modifier that is not down. A binding for
  // Ctrl+S fits Ctrl+Shift+S here, but not when exact.
  return binding.shift <= event.shift && binding.control <= event.control && binding.alt <= event.alt;
}

// How far a stick is pushed in the binding's direction; 0 within the dead zone.
float push(const Binding& binding, float strength, float dead_zone) {
  // With direction -1, a strength of -0.8 becomes 0.8 and passes a dead zone of 0.5, while -0.4
  // becomes 0.4 and gives 0. The result is not rescaled: it jumps from 0 to 0.5 at the edge of the
  // zone.
  const float along = strength * static_cast<float>(binding.direction);
  return along > 0 && along >= dead_zone ? std::min(along, 1.0f) : 0;
}

// The device is not compared, so a stick on any pad will do.
bool is_axis(const Binding& binding, const InputEvent& event) {
  return binding.kind == Kind::pad_axis && event.type == InputEvent::Type::pad_axis && binding.axis == event.axis;
}
bool is_button(const Binding& binding, const InputEvent& event) {
  return binding.kind == Kind::pad_button && event.type == InputEvent::Type::pad_button &&
         binding.pad_button == event.pad_button;
}

float strength_of(const Binding& binding, float dead_zone) {
  const Held& held = table().held;
  switch (binding.kind) {
    case Kind::key:
    case Kind::position_key: {
      const bool down = holds(binding.kind == Kind::key ? held.keys : held.position_keys, binding.key);
      return down && binding.shift <= held.shift && binding.control <= held.control && binding.alt <= held.alt;
    }
    case Kind::pad_button:
      return std::any_of(held.buttons.begin(), held.buttons.end(),
                         [&](const auto& button) { return button.second == binding.pad_button; });
    case Kind::pad_axis: {
      // With several pads, the stick that is pushed farthest counts.
      float most = 0;
      for (const Held::Stick& stick : held.sticks)
        if (stick.axis == binding.axis) most = std::max(most, push(binding, stick.at, dead_zone));
      return most;
    }
  }
  return 0;
}

constexpr std::pair<Key, const char*> KEY_NAMES[] = {
    {Key::backspace, "Backspace"},
    {Key::tab, "Tab"},
    {Key::enter, "Enter"},
    {Key::escape, "Escape"},
    {Key::space, "Space"},
    {Key::del, "Delete"},
    {Key::left, "Left"},
    {Key::right, "Right"},
    {Key::up, "Up"},
    {Key::down, "Down"},
    {Key::home, "Home"},
    {Key::end, "End"},
    {Key::page_up, "Page Up"},
    {Key::page_down, "Page Down"},
    {Key::insert, "Insert"},
    {Key::keypad_enter, "Keypad Enter"},
    {Key::shift, "Shift"},
    {Key::control, "Ctrl"},
    {Key::alt, "Alt"},
    {Key::super, "Super"},
    {Key::caps_lock, "Caps Lock"},
};

}  // namespace

// ---- Which actions there are ----

void Actions::add(std::string_view action, float dead_zone) {
  if (Action* found = find(action))
    found->dead_zone = dead_zone;
  else
    table().actions.push_back({std::string(action), dead_zone, {}});
}

void Actions::bind(std::string_view action, Binding binding) {
  if (!find(action)) add(action);
  // Looked up again, because add() may have moved the actions.
  std::vector<Binding>& bindings = find(action)->bindings;
  if (!holds(bindings, binding)) bindings.push_back(binding);
}

void Actions::clear_bindings(std::string_view action) {
  if (Action* found = find(action)) found->bindings.clear();
}

bool Actions::exists(std::string_view action) { return find(action) != nullptr; }

const std::vector<Binding>& Actions::bindings(std::string_view action) {
  static const std::vector<Binding> NONE;
  const Action* found = find(action);
  return found ? found->bindings : NONE;
}

// ---- What an event means ----

bool Actions::matches(const InputEvent& event, std::string_view action, bool exact) {
  const Action* found = find(action);
  if (!found) return false;
  for (const Binding& binding : found->bindings) {
    if (same_key(binding, event) && modifiers_fit(binding, event, exact)) return true;
    if (is_button(binding, event)) return true;
    // The dead zone plays no part here: a stick event also belongs to the action when the stick
    // was on that side before, so its way back to the centre still matches.
    if (is_axis(binding, event) &&
        (event.strength * binding.direction > 0 || event.strength_before * binding.direction > 0))
      return true;
  }
  return false;
}

bool Actions::pressed(const InputEvent& event, std::string_view action, bool allow_repeat, bool exact) {
  const Action* found = find(action);
  if (!found || (event.repeat && !allow_repeat)) return false;
  for (const Binding& binding : found->bindings) {
    if (event.pressed && same_key(binding, event) && modifiers_fit(binding, event, exact)) return true;
    if (event.pressed && is_button(binding, event)) return true;
    // A stick presses in the event that takes it into range: with a dead zone of 0.5, going from
    // 0.3 to 0.7 is a press, from 0.7 to 0.9 is not.
    if (is_axis(binding, event) && push(binding, event.strength, found->dead_zone) > 0 &&
        push(binding, event.strength_before, found->dead_zone) == 0)
      return true;
  }
  return false;
}

bool Actions::released(const InputEvent& event, std::string_view action) {
  const Action* found = find(action);
  if (!found) return false;
  for (const Binding& binding : found->bindings) {
    // The modifier key may have been released first.
    if (!event.pressed && (same_key(binding, event) || is_button(binding, event))) return true;
    // The mirror image of pressed(). A stick that jumps from 0.8 to -0.8 releases ui_right and
    // presses ui_left in one event.
    if (is_axis(binding, event) && push(binding, event.strength, found->dead_zone) == 0 &&
        push(binding, event.strength_before, found->dead_zone) > 0)
      return true;
  }
  return false;
}

// ---- What is held ----

bool Actions::held(std::string_view action) { return strength(action) > 0; }

float Actions::strength(std::string_view action) {
  const Action* found = find(action);
  float most = 0;
  if (found)
    for (const Binding& binding : found->bindings) most = std::max(most, strength_of(binding, found->dead_zone));
  return most;
}

void Actions::note(InputEvent& event) {
  Held& held = table().held;
  if (event.type == InputEvent::Type::key) {
    hold(held.keys, event.key, event.pressed);
    hold(held.position_keys, event.position_key, event.pressed);
    held.shift = event.shift, held.control = event.control, held.alt = event.alt;
  } else if (event.type == InputEvent::Type::pad_button) {
    hold(held.buttons, {event.device, event.pad_button}, event.pressed);
  } else if (event.type == InputEvent::Type::pad_axis) {
    const auto found = std::find_if(held.sticks.begin(), held.sticks.end(), [&](const Held::Stick& stick) {
      return stick.device == event.device && stick.axis == event.axis;
    });
    // Read before the new value overwrites it below. The first event of an axis counts as coming
    // from the centre.
    event.strength_before = found == held.sticks.end() ? 0 : found->at;
    if (found == held.sticks.end())
      held.sticks.push_back({event.device, event.axis, event.strength});
    else
      found->at = event.strength;
  }
}

// Stick positions go too. A stick that stays pushed is back with its next event, which then starts
// from 0 and can count as a new press.
void Actions::release_all() { table().held = {}; }

std::string Actions::key_name(Key key) {
  for (const auto& [named, name] : KEY_NAMES)
    if (named == key) return name;
  if (key >= Key::f1 && key <= Key::f12)
    return "F" + std::to_string(static_cast<int>(key) - static_cast<int>(Key::f1) + 1);
  std::string sign;
  // Between space and left the key's value is its code point, so Key('a') gives "A". Delete lies
  // in that range too, but the table has answered for it already. Key::none leaves the name empty.
  if (key > Key::space && key < Key::left) append_utf8(sign, static_cast<char32_t>(key));
  return upper(sign);
}

void Actions::reset() {
  table().actions = built_in();
  release_all();
}

// ---- Gamepads ----

const std::vector<Pads::Pad>& Pads::connected() { return table().pads; }

std::string Pads::name(int device) {
  for (const Pad& pad : table().pads)
    if (pad.device == device) return pad.name;
  return "";
}

Signal<int, bool>& Pads::on_changed() { return table().pads_changed; }

void Pads::connect(int device, std::string name) {
  // A device that connects again replaces its old entry, without a signal that it had gone.
  std::erase_if(table().pads, [&](const Pad& pad) { return pad.device == device; });
  table().pads.push_back({device, std::move(name)});
  on_changed().emit(device, true);
}

void Pads::disconnect(int device) {
  std::vector<Pad>& pads = table().pads;
  const auto found = std::find_if(pads.begin(), pads.end(), [&](const Pad& pad) { return pad.device == device; });
  if (found == pads.end()) return;
  Held& held = table().held;
  // What this pad held is let go here, without release events; it would otherwise keep its actions
  // held.
  std::erase_if(held.buttons, [&](const auto& button) { return button.first == device; });
  std::erase_if(held.sticks, [&](const Held::Stick& stick) { return stick.device == device; });
  pads.erase(found);
  // Sent last, so that a listener finds the pad gone and its input no longer held.
  on_changed().emit(device, false);
}

void Pads::reset() {
  table().pads.clear();
  table().pads_changed.disconnect_all();
}

}  // namespace qm
