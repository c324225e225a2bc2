#include "ui/toolkit/game_input.h"

#include <array>
#include <cmath>
#include <optional>

#include "core/i18n.h"

namespace qm {

namespace {

struct Stick {
  PadAxis axis;
  int direction;
};
struct Usual {
  std::string_view action;
  std::array<Key, 3> keys;
  PadButton button;
  std::optional<Stick> stick = std::nullopt;
  bool shift = false;
};
constexpr Usual BINDINGS[] = {
    {GameInput::LEFT, {Key::left, Key('a')}, PadButton::left, Stick{PadAxis::left_x, -1}},
    {GameInput::RIGHT, {Key::right, Key('d')}, PadButton::right, Stick{PadAxis::left_x, 1}},
    {GameInput::UP, {Key::up, Key('w')}, PadButton::up, Stick{PadAxis::left_y, -1}},
    {GameInput::DOWN, {Key::down, Key('s')}, PadButton::down, Stick{PadAxis::left_y, 1}},
    {GameInput::CONFIRM, {Key::enter, Key::keypad_enter, Key::space}, PadButton::a},
    {GameInput::CANCEL, {Key::escape}, PadButton::b},
    {GameInput::DETAIL, {Key('i')}, PadButton::x},
    {GameInput::UNDO, {Key::backspace, Key('z')}, PadButton::y},
    {GameInput::LOCK, {Key('l')}, PadButton::start},
    {GameInput::HISTORY, {Key('h')}, PadButton::back},
    {GameInput::MENU, {Key::f10}, PadButton::guide},
    {GameInput::NEXT_ZONE, {Key::tab}, PadButton::right_shoulder},
    {GameInput::PREV_ZONE, {Key::tab}, PadButton::left_shoulder, std::nullopt, true},
};

struct Look {
  std::string_view action;
  Key key;
  Stick stick;
};
constexpr Look LOOKS[] = {{GameInput::LOOK_LEFT, Key('a'), {PadAxis::right_x, -1}},
                          {GameInput::LOOK_RIGHT, Key('d'), {PadAxis::right_x, 1}},
                          {GameInput::LOOK_UP, Key('w'), {PadAxis::right_y, -1}},
                          {GameInput::LOOK_DOWN, Key('s'), {PadAxis::right_y, 1}}};

struct PadName {
  PadButton button;
  std::string_view name;
};
constexpr PadName PAD_NAMES[] = {
    {PadButton::a, "A"},
    {PadButton::b, "B"},
    {PadButton::x, "X"},
    {PadButton::y, "Y"},
    {PadButton::back, "Back"},
    {PadButton::guide, "Guide"},
    {PadButton::start, "Start"},
    {PadButton::left_shoulder, "LB"},
    {PadButton::right_shoulder, "RB"},
    {PadButton::up, "D-pad"},
    {PadButton::down, "D-pad"},
    {PadButton::left, "D-pad"},
    {PadButton::right, "D-pad"},
};

Binding pad_binding(PadButton button) {
  Binding binding;
  binding.kind = Binding::Kind::pad_button;
  binding.pad_button = button;
  return binding;
}

Binding stick_binding(Stick stick) {
  Binding binding;
  binding.kind = Binding::Kind::pad_axis;
  binding.axis = stick.axis;
  binding.direction = stick.direction;
  return binding;
}

// Letters and F keys have the same names in every language.
std::string key_hint(Key key) {
  if (key == Key::enter) return tr("hints.key_enter");
  if (key == Key::escape) return tr("hints.key_escape");
  if (key == Key::backspace) return tr("hints.key_backspace");
  return Actions::key_name(key);
}

std::string pad_hint(PadButton button) {
  for (const PadName& named : PAD_NAMES)
    if (named.button == button) return "(" + std::string(named.name) + ")";
  return "(B" + std::to_string(static_cast<int>(button)) + ")";
}

}  // namespace

void GameInput::ensure_actions() {
  for (const Usual& usual : BINDINGS) {
    if (Actions::exists(usual.action)) continue;
    Actions::add(usual.action, STICK_DEADZONE);
    for (const Key key : usual.keys) {
      if (key == Key::none) continue;
      Binding binding;
      binding.key = key;
      binding.shift = usual.shift;
      Actions::bind(usual.action, binding);
    }
    Actions::bind(usual.action, pad_binding(usual.button));
    if (usual.stick) Actions::bind(usual.action, stick_binding(*usual.stick));
  }
  for (const Look& look : LOOKS) {
    constexpr float DEADZONE = 0.2f;
    if (Actions::exists(look.action)) continue;
    Actions::add(look.action, DEADZONE);
    Binding binding;
    binding.key = look.key;
    Actions::bind(look.action, binding);
    Actions::bind(look.action, stick_binding(look.stick));
  }
  for (const char* action : {"ui_left", "ui_right", "ui_up", "ui_down"})
    if (Actions::exists(action)) Actions::add(action, STICK_DEADZONE);
  if (Actions::exists("ui_accept")) Actions::bind("ui_accept", pad_binding(PadButton::a));
  if (Actions::exists("ui_cancel")) Actions::bind("ui_cancel", pad_binding(PadButton::b));
}

GameInput::Source GameInput::source_of(const InputEvent& event) {
  constexpr float FARTHEST = -4096;  // a pointer beyond it was parked there, not moved
  using Type = InputEvent::Type;
  switch (event.type) {
    case Type::key: return event.pressed ? Source::keyboard : Source::none;
    case Type::pad_button: return event.pressed ? Source::pad : Source::none;
    case Type::pad_axis: return std::abs(event.strength) >= STICK_DEADZONE ? Source::pad : Source::none;
    case Type::mouse_button:
    case Type::wheel:
    case Type::touch: return Source::pointer;
    case Type::motion: return event.relative != Vec2() && event.position.x > FARTHEST ? Source::pointer : Source::none;
    default: return Source::none;
  }
}

Vec2 GameInput::direction(float left, float right, float up, float down) {
  const float x = right - left, y = down - up;
  if (std::abs(x) < STICK_DEADZONE && std::abs(y) < STICK_DEADZONE) return {};
  if (std::abs(x) >= std::abs(y)) return {x > 0 ? 1.0f : -1.0f, 0};
  return {0, y > 0 ? 1.0f : -1.0f};
}

Vec2 GameInput::held_direction() {
  return direction(Actions::strength(LEFT), Actions::strength(RIGHT), Actions::strength(UP), Actions::strength(DOWN));
}

Vec2 GameInput::held_look() {
  const auto along = [](std::string_view less, std::string_view more) {
    return Actions::strength(more) - Actions::strength(less);
  };
  return {along(LOOK_LEFT, LOOK_RIGHT), along(LOOK_UP, LOOK_DOWN)};
}

bool GameInput::is_cancel(const InputEvent& event) {
  return Actions::pressed(event, "ui_cancel") || Actions::pressed(event, CANCEL);
}

std::string GameInput::hint(std::string_view action, bool pad) {
  for (const Binding& binding : Actions::bindings(action)) {
    const bool is_key = binding.kind == Binding::Kind::key || binding.kind == Binding::Kind::position_key;
    if (is_key == pad) continue;
    if (is_key) return (binding.shift ? "[Shift+" : "[") + key_hint(binding.key) + "]";
    return binding.kind == Binding::Kind::pad_button ? pad_hint(binding.pad_button) : "(Stick)";
  }
  return "";
}

}  // namespace qm
