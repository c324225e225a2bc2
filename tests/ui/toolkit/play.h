// A running interface without a display, with the nodes that serve every screen, for tests that play it with synthetic
// events.
#pragma once

#include "scene/stage.h"
#include "support/fixture.h"
#include "ui/toolkit/agents.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

class PlayTest : public Fixture {
 protected:
  // With `motion` animations take their time although there is no display.
  explicit PlayTest(bool motion = false) {
    Fx::force_tweens = motion ? 1 : -1;
    install_agents(stage);
  }
  ~PlayTest() override { Fx::force_tweens = -1; }

  // ---- Events ----
  static InputEvent event(InputEvent::Type type, bool pressed = true) {
    InputEvent made;
    made.type = type;
    made.pressed = pressed;
    return made;
  }
  void push(PadButton button) {
    InputEvent made = event(InputEvent::Type::pad_button);
    made.pad_button = button;
    for (const bool pressed : {true, false}) made.pressed = pressed, stage.input(made);
    stage.settle();
  }
  void tap(Vec2 at) {
    InputEvent finger = event(InputEvent::Type::touch);
    finger.position = finger.global = at;
    for (const bool pressed : {true, false}) finger.pressed = pressed, stage.input(finger);
  }
  void press(Key key) {
    stage.press_key(key);
    stage.settle();
  }
  std::string focused() const { return stage.focused() ? stage.focused()->name : ""; }

  // ---- Controls ----
  static Button& button(Node& parent, const Rect& rect, const char* name) {
    auto& made = parent.add<Button>(name);
    made.name = name;
    made.set_rect(rect);
    return made;
  }

  Stage stage{{.display = false}};
};

}  // namespace qm
