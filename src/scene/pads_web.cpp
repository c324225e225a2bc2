#include "scene/pads_web.h"

#include <emscripten/html5.h>

#include "scene/stage.h"

namespace qm {

namespace {

// The order of the browser's standard pad
constexpr PadButton BUTTONS[] = {
    PadButton::a,
    PadButton::b,
    PadButton::x,
    PadButton::y,
    PadButton::left_shoulder,
    PadButton::right_shoulder,
    PadButton::guide,
    PadButton::guide,
    PadButton::back,
    PadButton::start,
    PadButton::left_stick,
    PadButton::right_stick,
    PadButton::up,
    PadButton::down,
    PadButton::left,
    PadButton::right,
    PadButton::guide,
};
constexpr int LEFT_TRIGGER = 6, RIGHT_TRIGGER = 7;  // among the buttons, but with a strength
constexpr PadAxis AXES[] = {PadAxis::left_x,  PadAxis::left_y,       PadAxis::right_x,
                            PadAxis::right_y, PadAxis::left_trigger, PadAxis::right_trigger};

}  // namespace

void PadsOfPage::poll(Stage& stage) {
  if (emscripten_sample_gamepad_data() != EMSCRIPTEN_RESULT_SUCCESS) return;
  for (int i = 0; i < emscripten_get_num_gamepads(); ++i) {
    EmscriptenGamepadEvent pad;
    const bool there = emscripten_get_gamepad_status(i, &pad) == EMSCRIPTEN_RESULT_SUCCESS && pad.connected;
    if (there != _pads.contains(i)) {
      if (there)
        Pads::connect(i, pad.id);
      else
        Pads::disconnect(i), _pads.erase(i);
    }
    if (!there) continue;
    State now;
    for (int button = 0; button < pad.numButtons && button < static_cast<int>(std::size(BUTTONS)); ++button)
      if (pad.digitalButton[button] && button != LEFT_TRIGGER && button != RIGHT_TRIGGER) now.buttons |= 1u << button;
    for (int axis = 0; axis < pad.numAxes && axis < 4; ++axis) now.axes[axis] = static_cast<float>(pad.axis[axis]);
    now.axes[4] = static_cast<float>(pad.analogButton[LEFT_TRIGGER]);
    now.axes[5] = static_cast<float>(pad.analogButton[RIGHT_TRIGGER]);
    _compare(stage, i, _pads[i], now);
  }
}

void PadsOfPage::_compare(Stage& stage, int pad, State& before, const State& now) {
  const State was = std::exchange(before, now);
  InputEvent event;
  event.device = pad;
  for (size_t i = 0; i < std::size(BUTTONS); ++i) {
    if (((was.buttons ^ now.buttons) >> i & 1) == 0) continue;
    event.type = InputEvent::Type::pad_button;
    event.pad_button = BUTTONS[i];
    event.pressed = (now.buttons >> i & 1) != 0;
    stage.input(event);
  }
  for (size_t i = 0; i < std::size(AXES); ++i) {
    if (was.axes[i] == now.axes[i]) continue;
    event.type = InputEvent::Type::pad_axis;
    event.axis = AXES[i];
    event.strength = now.axes[i];
    stage.input(event);
  }
}

}  // namespace qm
