// The stage in a real window: what the system reports has to arrive as our own events. SDL's off-screen driver stands
// in for a display.
#define SDL_MAIN_HANDLED
#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "scene/stage.h"
#include "scene/widgets.h"
#include "scene/window.h"
#include "support/fixture.h"

namespace qm {
namespace {

using Type = InputEvent::Type;

struct Recorder : Node {
  Recorder() { listen(early); }
  void early_input(InputEvent& event) override { heard.push_back(event); }
  std::vector<InputEvent> heard;
};

class WindowTest : public Fixture {
 protected:
  WindowTest() {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);  // X11 refuses a window beside the context of the other tests
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");  // nobody gives this window the focus
    stage = std::make_unique<Stage>(WindowOptions{.pixels = {960, 540}});
  }
  void SetUp() override {
    if (no_display()) GTEST_SKIP() << "no window here";
    stage->frame();
    recorder = &stage->root().add<Recorder>();
  }
  static SDL_Event event(uint32_t type) {
    SDL_Event made{};
    made.type = type;
    return made;
  }
  std::vector<InputEvent> send(std::vector<SDL_Event> events) {
    recorder->heard.clear();
    for (SDL_Event& made : events) SDL_PushEvent(&made);
    stage->frame();
    return recorder->heard;
  }
  std::unique_ptr<Stage> stage;
  Recorder* recorder = nullptr;
};

TEST_F(WindowTest, TheMouseArrivesInInterfaceUnits) {
  int presses = 0;
  auto& button = stage->root().add<Button>("Ok", [&] { ++presses; });
  button.set_rect({200, 100, 100, 60});
  stage->frame();
  SDL_Event move = event(SDL_MOUSEMOTION), down = event(SDL_MOUSEBUTTONDOWN);
  move.motion.x = 110, move.motion.y = 60, move.motion.xrel = 1;
  down.button.button = SDL_BUTTON_LEFT, down.button.x = 110, down.button.y = 60;
  SDL_Event up = down;
  up.type = SDL_MOUSEBUTTONUP;
  const auto heard = send({move, move, move, down, up});
  EXPECT_EQ(presses, 1);
  ASSERT_EQ(heard.size(), 3u) << "moves in a row are one";
  EXPECT_EQ(heard[0].global, Vec2(220, 120));
  EXPECT_EQ(heard[0].relative, Vec2(6, 0));
}

TEST_F(WindowTest, ADragEndsWithoutADropWhenAnotherWindowTakesTheFocus) {
  bool dropped = false;
  auto& card = stage->root().add<Control>();
  card.set_rect({0, 0, 100, 100});
  card.drag.start = [](Vec2) -> std::any { return 7; };
  auto& board = stage->root().add<Control>();
  board.set_rect({0, 200, 600, 400});
  board.drag.accepts = [](Vec2, const std::any&) { return true; };
  board.drag.drop = [&](Vec2, const std::any&) { dropped = true; };
  stage->frame();
  stage->move_pointer({50, 50});
  stage->press_pointer();
  stage->move_pointer({300, 300});
  EXPECT_TRUE(stage->dragging());
  SDL_Event lost = event(SDL_WINDOWEVENT);  // the other window gets the release
  lost.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
  send({lost});
  EXPECT_FALSE(stage->dragging());
  EXPECT_FALSE(dropped);
}

TEST_F(WindowTest, KeysTextAndTheBackRequest) {
  SDL_Event key = event(SDL_KEYDOWN), back = event(SDL_KEYDOWN), text = event(SDL_TEXTINPUT);
  key.key.keysym = {SDL_SCANCODE_Q, SDLK_a, 0, 0};  // as on a French keyboard
  back.key.keysym.scancode = SDL_SCANCODE_AC_BACK;
  std::snprintf(text.text.text, sizeof text.text.text, "%s", "é");
  SDL_Event arrow = event(SDL_KEYDOWN);
  arrow.key.keysym = {SDL_SCANCODE_LEFT, SDLK_LEFT, 0, 0};
  auto& field = stage->root().add<TextField>();
  field.grab_focus();
  stage->frame();
  const auto heard = send({key, text, back, arrow});
  ASSERT_EQ(heard.size(), 4u);
  EXPECT_EQ(heard[0].key, Key('a'));
  EXPECT_EQ(heard[0].position_key, Key('q'));
  EXPECT_EQ(heard[2].type, Type::back);
  EXPECT_TRUE(Actions::pressed(heard[3], "ui_left"));
  EXPECT_EQ(field.text(), "é");
}

TEST_F(WindowTest, ShortcutsWorkOnKeyboardsOfOtherAlphabets) {
  constexpr SDL_Keycode RUSSIAN_DE = 0x434, FRENCH_E = 0xe9;
  SDL_Event lock = event(SDL_KEYDOWN), accent = event(SDL_KEYDOWN);
  lock.key.keysym = {SDL_SCANCODE_L, RUSSIAN_DE, 0, 0};
  accent.key.keysym = {SDL_SCANCODE_2, FRENCH_E, 0, 0};
  const auto heard = send({lock, accent});
  ASSERT_EQ(heard.size(), 2u);
  EXPECT_EQ(heard[0].key, Key('l'));
  EXPECT_EQ(heard[1].key, Key(FRENCH_E)) << "a French keyboard has Latin letters of its own";
}

TEST_F(WindowTest, FingersAreNumberedFromNought) {
  const auto finger = [](uint32_t type, SDL_FingerID id, float x) {
    SDL_Event made = event(type);
    made.tfinger.fingerId = id;
    made.tfinger.x = x, made.tfinger.y = 0.5f;
    return made;
  };
  const auto heard = send({finger(SDL_FINGERDOWN, 77, 0.5f), finger(SDL_FINGERDOWN, 99, 0.25f),
                           finger(SDL_FINGERUP, 77, 0.5f), finger(SDL_FINGERDOWN, 101, 0.75f)});
  std::vector<std::pair<int, Vec2>> touches;
  for (const InputEvent& each : heard)
    if (each.type == Type::touch && each.pressed) touches.emplace_back(each.finger, each.global);
  EXPECT_EQ(touches, (std::vector<std::pair<int, Vec2>>{{0, {960, 540}}, {1, {480, 540}}, {0, {1440, 540}}}));
}

TEST_F(WindowTest, AGamepadConnectsPlaysAndGoes) {
  std::string changes;
  Pads::on_changed().connect([&](int, bool connected) { changes += connected ? "+" : "-"; });
  const int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                              SDL_CONTROLLER_BUTTON_MAX, 0);
  if (index < 0) GTEST_SKIP() << "no virtual gamepads here";
  stage->frame();
  ASSERT_EQ(Pads::connected().size(), 1u);
  SDL_Joystick* pad = SDL_JoystickFromInstanceID(Pads::connected()[0].device);
  SDL_JoystickSetVirtualButton(pad, SDL_CONTROLLER_BUTTON_A, 1);
  SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_LEFTX, -32768);
  stage->frame();
  EXPECT_TRUE(Actions::held("ui_accept"));
  EXPECT_EQ(Actions::strength("ui_left"), 1);
  SDL_JoystickDetachVirtual(index);
  stage->frame();
  EXPECT_EQ(changes, "+-");
  EXPECT_FALSE(Actions::held("ui_left"));
}

TEST_F(WindowTest, ResizingAndClosing) {
  stage->set_pixels({1280, 720});
  stage->frame();
  EXPECT_EQ(stage->size(), Vec2(1920, 1080));
  EXPECT_EQ(stage->screenshot().width, 1280);
  int asked = 0;
  stage->on_close_request.connect([&] { ++asked; });
  SDL_Event quit = event(SDL_QUIT);
  SDL_PushEvent(&quit);
  stage->run();  // comes back
  EXPECT_EQ(asked, 1);
}

TEST_F(WindowTest, FullScreenAndBack) {
  SDL_Event f11 = event(SDL_KEYDOWN), enter = event(SDL_KEYDOWN), held = f11;
  f11.key.keysym = {SDL_SCANCODE_F11, SDLK_F11, 0, 0};
  enter.key.keysym = {SDL_SCANCODE_RETURN, SDLK_RETURN, KMOD_LALT, 0};
  held = f11;
  held.key.repeat = 1;
  const auto is_full = [] { return (SDL_GetWindowFlags(SDL_GetWindowFromID(1)) & SDL_WINDOW_FULLSCREEN) != 0; };
  const auto keys_heard = [&](std::vector<SDL_Event> pressed) {  // some SDLs also tell where the mouse is now
    const auto heard = send(std::move(pressed));
    return std::any_of(heard.begin(), heard.end(), [](const InputEvent& each) { return each.type == Type::key; });
  };
  EXPECT_FALSE(keys_heard({f11, held}));
  EXPECT_TRUE(is_full());
  EXPECT_FALSE(keys_heard({enter}));
  EXPECT_FALSE(is_full());
}

TEST_F(WindowTest, DrawsNothingWhileNobodySeesIt) {
  SDL_Window* window = SDL_GetWindowFromID(1);
  const auto red = [&] { return stage->screenshot().rgba[0]; };
  SDL_HideWindow(window);
  stage->clear_color = {1, 0, 0};
  stage->frame();
  EXPECT_LT(red(), 255);
  SDL_ShowWindow(window);
  stage->frame();
  EXPECT_EQ(red(), 255);
}

TEST_F(WindowTest, KeepsTheScreenOnOnlyWhileSomebodyPlays) {
  EXPECT_TRUE(SDL_IsScreenSaverEnabled());
  SDL_Event press = event(SDL_CONTROLLERBUTTONDOWN);  // desktops notice the other devices themselves
  send({press});
  EXPECT_FALSE(SDL_IsScreenSaverEnabled());
}

TEST(WindowPlace, WithinTheDesktopThatPanelsLeaveFree) {
  const struct {
    Vec2 wanted;
    Rect usable, place;
    bool may_grow = false;
  } cases[] = {{{1280, 720}, {0, 0, 1920, 1080}, {320, 200, 1280, 720}},
               {{1920, 1080}, {0, 40, 1920, 1040}, {71, 80, 1777, 1000}},
               {{1080, 1920}, {1920, 0, 1280, 1000}, {2290, 40, 540, 960}},
               {{1920, 1080}, {0, 0, 2560, 1400}, {320, 180, 1920, 1080}, true},
               {{1920, 1080}, {0, 0, 3840, 2120}, {533, 300, 2773, 1560}, true}};
  for (const auto& c : cases) {
    const Rect place = scene_detail::place_on_desktop(c.wanted, c.usable, c.may_grow);
    EXPECT_LT((place.position - c.place.position).length(), 1) << place.position.x << " " << place.position.y;
    EXPECT_LT((place.size - c.place.size).length(), 1) << place.size.x << " " << place.size.y;
  }
}

}  // namespace
}  // namespace qm
