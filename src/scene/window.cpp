#include "scene/window.h"

#define SDL_MAIN_HANDLED
#include <SDL2/SDL.h>

#include <algorithm>
#include <map>

#include "base/log.h"
#include "base/platform.h"
#include "scene/fingers.h"
#include "scene/gl_context.h"
#include "scene/gl_textures.h"
#include "scene/input_state.h"
#include "scene/widgets.h"

namespace qm {

using Type = InputEvent::Type;

// A hidden stage has a Window without a window of the system: it gets no events and shows nothing.
class Window {
 public:
  ~Window();
  bool open(const WindowOptions& options);
  void poll(Stage& stage);
  void write_at(const Rect& place);  // where the text is being typed, for the system's input window

  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  uint64_t last_shown = 0;
  Cursor cursor = Cursor::arrow;
  std::map<Cursor, SDL_Cursor*> cursors;

 private:
  void _tell_device(Stage& stage);
  void _tell_size(Stage& stage);
  bool _translate(const SDL_Event& from, InputEvent& to);
  bool _translate_key(const SDL_KeyboardEvent& from, InputEvent& to);
  void _notice(const SDL_Event& event, Stage& stage);
  bool _switch_full_screen(const SDL_Event& event);  // F11 and Alt+Enter
  void _open_pad(int index);
  Vec2 _units(float x, float y) const;  // of a place in the window's own coordinates

  bool _told = false, _was_maximized = false;
  float _pixels_a_unit = 1;
  uint64_t _awake_until = 0;
  std::vector<SDL_GameController*> _pads;
  Fingers _fingers;
};

namespace {

constexpr std::pair<int, Key> KEYS[] = {
    {SDLK_LEFT, Key::left},      {SDLK_RIGHT, Key::right},
    {SDLK_UP, Key::up},          {SDLK_DOWN, Key::down},
    {SDLK_HOME, Key::home},      {SDLK_END, Key::end},
    {SDLK_PAGEUP, Key::page_up}, {SDLK_PAGEDOWN, Key::page_down},
    {SDLK_INSERT, Key::insert},  {SDLK_KP_ENTER, Key::keypad_enter},
    {SDLK_RETURN2, Key::enter},  {SDLK_LSHIFT, Key::shift},
    {SDLK_RSHIFT, Key::shift},   {SDLK_LCTRL, Key::control},
    {SDLK_RCTRL, Key::control},  {SDLK_LALT, Key::alt},
    {SDLK_RALT, Key::alt},       {SDLK_LGUI, Key::super},
    {SDLK_RGUI, Key::super},     {SDLK_CAPSLOCK, Key::caps_lock},
};

Key key_of(SDL_Keycode code) {
  if (code > 0 && code < static_cast<int>(Key::left)) return static_cast<Key>(code);
  if (code >= SDLK_F1 && code <= SDLK_F12) return static_cast<Key>(static_cast<int>(Key::f1) + code - SDLK_F1);
  if (code >= SDLK_KP_1 && code <= SDLK_KP_9) return static_cast<Key>('1' + code - SDLK_KP_1);
  if (code == SDLK_KP_0) return static_cast<Key>('0');
  for (const auto& [theirs, ours] : KEYS)
    if (theirs == code) return ours;
  return Key::none;
}

// The key at this place of a US keyboard.
Key position_key_of(SDL_Scancode place) {
  if (place >= SDL_SCANCODE_A && place <= SDL_SCANCODE_Z) return static_cast<Key>('a' + place - SDL_SCANCODE_A);
  if (place >= SDL_SCANCODE_1 && place <= SDL_SCANCODE_9) return static_cast<Key>('1' + place - SDL_SCANCODE_1);
  if (place == SDL_SCANCODE_0) return static_cast<Key>('0');
  return key_of(SDL_GetKeyFromScancode(place));
}

constexpr std::pair<int, PadButton> PAD_BUTTONS[] = {
    {SDL_CONTROLLER_BUTTON_A, PadButton::a},
    {SDL_CONTROLLER_BUTTON_B, PadButton::b},
    {SDL_CONTROLLER_BUTTON_X, PadButton::x},
    {SDL_CONTROLLER_BUTTON_Y, PadButton::y},
    {SDL_CONTROLLER_BUTTON_BACK, PadButton::back},
    {SDL_CONTROLLER_BUTTON_GUIDE, PadButton::guide},
    {SDL_CONTROLLER_BUTTON_START, PadButton::start},
    {SDL_CONTROLLER_BUTTON_LEFTSTICK, PadButton::left_stick},
    {SDL_CONTROLLER_BUTTON_RIGHTSTICK, PadButton::right_stick},
    {SDL_CONTROLLER_BUTTON_LEFTSHOULDER, PadButton::left_shoulder},
    {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, PadButton::right_shoulder},
    {SDL_CONTROLLER_BUTTON_DPAD_UP, PadButton::up},
    {SDL_CONTROLLER_BUTTON_DPAD_DOWN, PadButton::down},
    {SDL_CONTROLLER_BUTTON_DPAD_LEFT, PadButton::left},
    {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, PadButton::right},
};

constexpr PadAxis PAD_AXES[] = {PadAxis::left_x,  PadAxis::left_y,       PadAxis::right_x,
                                PadAxis::right_y, PadAxis::left_trigger, PadAxis::right_trigger};

constexpr std::pair<int, MouseButton> MOUSE_BUTTONS[] = {
    {SDL_BUTTON_LEFT, MouseButton::left},     {SDL_BUTTON_RIGHT, MouseButton::right},
    {SDL_BUTTON_MIDDLE, MouseButton::middle}, {SDL_BUTTON_X1, MouseButton::back},
    {SDL_BUTTON_X2, MouseButton::forward},
};

constexpr std::pair<Cursor, SDL_SystemCursor> CURSORS[] = {
    {Cursor::arrow, SDL_SYSTEM_CURSOR_ARROW},  {Cursor::hand, SDL_SYSTEM_CURSOR_HAND},
    {Cursor::drag, SDL_SYSTEM_CURSOR_SIZEALL}, {Cursor::text, SDL_SYSTEM_CURSOR_IBEAM},
    {Cursor::forbidden, SDL_SYSTEM_CURSOR_NO},
};

constexpr uint32_t FRAME_MS = 16;
constexpr uint32_t AWAKE_MS = 3 * 60 * 1000;  // a turn takes no longer

template <class From, class To, size_t Count>
bool look_up(const std::pair<From, To> (&table)[Count], From key, To& found) {
  for (const auto& [from, to] : table)
    if (from == key) return found = to, true;
  return false;
}

float pixels_a_system_unit(SDL_Window* window) {
  int width = 1, pixels = 1;
  SDL_GetWindowSize(window, &width, nullptr);
  SDL_GL_GetDrawableSize(window, &pixels, nullptr);
  return static_cast<float>(pixels) / static_cast<float>(std::max(width, 1));
}

Rect usable_desktop() {
  SDL_Rect area = {0, 0, 1920, 1080};
  SDL_GetDisplayUsableBounds(0, &area);
  return {static_cast<float>(area.x), static_cast<float>(area.y), static_cast<float>(area.w),
          static_cast<float>(area.h)};
}

// The quill on the back of a card, for title bars and lists of windows
void wear_icon(SDL_Window* window) {
  constexpr int SIZE = 64;
  Image icon = Image::load("card_backs/default/back.webp").part(105, 255, 430, 430).resized(SIZE, SIZE);
  if (icon.empty()) return;
  SDL_Surface* surface =
      SDL_CreateRGBSurfaceWithFormatFrom(icon.rgba.data(), SIZE, SIZE, 32, SIZE * 4, SDL_PIXELFORMAT_RGBA32);
  SDL_SetWindowIcon(window, surface);
  SDL_FreeSurface(surface);
}

// Turns a mouse event into a touch. False if no finger can do that.
bool as_finger(InputEvent& event) {
  const bool button = event.type == Type::mouse_button, motion = event.type == Type::motion;
  if (button && event.button != MouseButton::left) return false;
  if (motion && (SDL_GetMouseState(nullptr, nullptr) & SDL_BUTTON_LMASK) == 0) return false;
  if (button) event.type = Type::touch;
  if (motion) event.type = Type::touch_drag;
  return event.type != Type::wheel;
}

void read_modifiers(InputEvent& event, int held) {
  event.shift = (held & KMOD_SHIFT) != 0, event.control = (held & KMOD_CTRL) != 0;
  event.alt = (held & KMOD_LALT) != 0, event.super = (held & KMOD_GUI) != 0;
}

}  // namespace

// ---- The window ----

bool Window::open(const WindowOptions& options) {
  if (options.hidden) return use_hidden_gl_context();
  // Touches arrive only as touches: the stage makes pointer events of those that no early listener takes.
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
  // Chinese and Japanese are typed in two steps: the system shows what has been typed until the characters are chosen.
  SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");
  SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());  // for the desktop's list of what keeps it awake
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
  SDL_SetMainReady();
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
  // Where it finds no display, SDL draws off screen.
  if (!SDL_GetHint(SDL_HINT_VIDEODRIVER) && SDL_GetCurrentVideoDriver() == std::string_view("offscreen"))
    return SDL_SetError("there is no display"), false;
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
  const Rect place = scene_detail::place_on_desktop(options.pixels, usable_desktop(), options.may_grow);
  constexpr uint32_t FLAGS = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
  window = SDL_CreateWindow(options.title.c_str(), static_cast<int>(place.left()), static_cast<int>(place.top()),
                            static_cast<int>(place.size.x), static_cast<int>(place.size.y), FLAGS);
  context = window ? SDL_GL_CreateContext(window) : nullptr;
  if (!context) return false;
  // X11 puts the title bar at the first position, so the window would reach below the desktop.
  SDL_PumpEvents();
  SDL_SetWindowPosition(window, static_cast<int>(place.left()), static_cast<int>(place.top()));
  wear_icon(window);
  SDL_GL_SetSwapInterval(1);
  SDL_StopTextInput();
  return true;
}

Window::~Window() {
  if (!window) return;
  if (context) GlTextures::collect();  // dropped textures belong to this context
  for (SDL_GameController* pad : _pads) SDL_GameControllerClose(pad);
  for (const auto& [shape, cursor] : cursors) SDL_FreeCursor(cursor);
  if (context) SDL_GL_DeleteContext(context);
  SDL_DestroyWindow(window);
  SDL_QuitSubSystem(SDL_INIT_VIDEO | (_told ? SDL_INIT_GAMECONTROLLER : 0));
}

void Window::_tell_size(Stage& stage) {
  int width = 0, height = 0;
  SDL_GL_GetDrawableSize(window, &width, &height);
  // The phone that is tried out has a density of its own.
  if (!stage.device.mouse_is_finger) stage.device.scale = pixels_a_system_unit(window);
  stage.impl().window_resized({static_cast<float>(width), static_cast<float>(height)});
}

void Window::_tell_device(Stage& stage) {
  _told = true;
  _tell_size(stage);                           // the desktop may have had no room for the size that was asked for
  SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);  // reports the pads that are there already
  float dpi = 0;
  if (SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(window), &dpi, nullptr, nullptr) == 0 && dpi > 0)
    stage.device.dpi = dpi;
  for (int i = 0; i < SDL_GetNumTouchDevices(); ++i)
    if (SDL_GetTouchDeviceType(SDL_GetTouchDevice(i)) == SDL_TOUCH_DEVICE_DIRECT) stage.device.touchscreen = true;
  if (stage.device.touchscreen) set_feature("touch", true);
}

// ---- Events ----

void Window::poll(Stage& stage) {
  if (!window) return;
  if (!_told) _tell_device(stage);
  // A fast mouse reports many small moves; the last one of a row is enough.
  std::optional<InputEvent> move;
  const auto send_move = [&] {
    if (!move) return;
    const InputEvent event = *move;
    move.reset();
    stage.input(event);
  };
  SDL_Event from;
  while (SDL_PollEvent(&from)) {
    _pixels_a_unit = stage.pixels_a_unit();
    InputEvent event;
    if (_switch_full_screen(from)) continue;
    const bool known = _translate(from, event);
    if (known && event.pressed) _awake_until = SDL_GetTicks64() + AWAKE_MS;
    if (known && stage.device.mouse_is_finger && !as_finger(event)) continue;
    if (!known) {
      send_move();
      _notice(from, stage);
    } else if (event.type == Type::motion) {
      if (move) event.relative += move->relative;
      move = event;
    } else {
      send_move();
      stage.input(event);
    }
  }
  send_move();
  // Desktops don't notice a gamepad. When nobody plays, the screen may go dark and the machine sleep.
  SDL_GetTicks64() < _awake_until ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

void Window::write_at(const Rect& place) {
  const Vec2 unit = _units(1, 1), from = place.position / unit, size = place.size / unit;
  const SDL_Rect rect{static_cast<int>(from.x), static_cast<int>(from.y), static_cast<int>(size.x),
                      static_cast<int>(size.y)};
  SDL_SetTextInputRect(&rect);
  SDL_StartTextInput();
}

Vec2 Window::_units(float x, float y) const { return Vec2(x, y) * pixels_a_system_unit(window) / _pixels_a_unit; }

bool Window::_translate_key(const SDL_KeyboardEvent& from, InputEvent& to) {
  if (from.keysym.scancode == SDL_SCANCODE_AC_BACK) {
    to.type = Type::back;
    to.pressed = true;
    return from.type == SDL_KEYDOWN;
  }
  to.type = Type::key;
  to.position_key = position_key_of(from.keysym.scancode);
  to.key = latin_key(key_of(from.keysym.sym), to.position_key);
  to.pressed = from.type == SDL_KEYDOWN;
  to.repeat = from.repeat != 0;
  return true;
}

bool Window::_switch_full_screen(const SDL_Event& event) {
  if (event.type != SDL_KEYDOWN) return false;
  const SDL_Keysym& pressed = event.key.keysym;
  const bool enter = pressed.sym == SDLK_RETURN || pressed.sym == SDLK_KP_ENTER;
  if (pressed.sym != SDLK_F11 && !(enter && (pressed.mod & KMOD_ALT) != 0)) return false;
  if (event.key.repeat != 0) return true;
  const uint32_t flags = SDL_GetWindowFlags(window);
  const bool full = (flags & SDL_WINDOW_FULLSCREEN_DESKTOP) != 0;
  if (!full) _was_maximized = (flags & SDL_WINDOW_MAXIMIZED) != 0;
  SDL_SetWindowFullscreen(window, full ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
  if (full && _was_maximized) SDL_MaximizeWindow(window);  // some desktops forget it
  return true;
}

// False for events that are not input.
bool Window::_translate(const SDL_Event& from, InputEvent& to) {
  const bool key = from.type == SDL_KEYDOWN || from.type == SDL_KEYUP;
  read_modifiers(to, key ? from.key.keysym.mod : SDL_GetModState());  // a modifier may have been released since
  switch (from.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP: return _translate_key(from.key, to);
    case SDL_TEXTINPUT:
      to.type = Type::text;
      to.text = from.text.text;
      return true;
    case SDL_MOUSEMOTION:
      to.type = Type::motion;
      to.position = _units(static_cast<float>(from.motion.x), static_cast<float>(from.motion.y));
      to.relative = _units(static_cast<float>(from.motion.xrel), static_cast<float>(from.motion.yrel));
      return true;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      to.type = Type::mouse_button;
      to.position = _units(static_cast<float>(from.button.x), static_cast<float>(from.button.y));
      to.pressed = from.type == SDL_MOUSEBUTTONDOWN;
      return look_up(MOUSE_BUTTONS, static_cast<int>(from.button.button), to.button);
    case SDL_MOUSEWHEEL:
      to.type = Type::wheel;
      to.position = _units(static_cast<float>(from.wheel.mouseX), static_cast<float>(from.wheel.mouseY));
      to.relative = {from.wheel.preciseX, from.wheel.preciseY};
      return true;
    case SDL_FINGERDOWN:
    case SDL_FINGERUP:
    case SDL_FINGERMOTION: {
      int width = 1, height = 1;
      SDL_GetWindowSize(window, &width, &height);
      to.type = from.type == SDL_FINGERMOTION ? Type::touch_drag : Type::touch;
      to.pressed = from.type == SDL_FINGERDOWN;
      to.finger = _fingers.number(from.tfinger.fingerId, to.pressed, from.type == SDL_FINGERUP);
      to.position = _units(from.tfinger.x * static_cast<float>(width), from.tfinger.y * static_cast<float>(height));
      to.relative = _units(from.tfinger.dx * static_cast<float>(width), from.tfinger.dy * static_cast<float>(height));
      return to.finger >= 0;
    }
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
      to.type = Type::pad_button;
      to.device = from.cbutton.which;
      to.pressed = from.type == SDL_CONTROLLERBUTTONDOWN;
      return look_up(PAD_BUTTONS, static_cast<int>(from.cbutton.button), to.pad_button);
    case SDL_CONTROLLERAXISMOTION:
      if (from.caxis.axis >= std::size(PAD_AXES)) return false;
      to.type = Type::pad_axis;
      to.device = from.caxis.which;
      to.axis = PAD_AXES[from.caxis.axis];
      to.strength = std::max(-1.0f, static_cast<float>(from.caxis.value) / 32767);
      return true;
    default: return false;
  }
}

void Window::_notice(const SDL_Event& event, Stage& stage) {
  switch (event.type) {
    case SDL_QUIT:
      stage.on_close_request.emit();
      stage.quit();
      break;
    case SDL_WINDOWEVENT:
      if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
        _tell_size(stage);
      } else if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) {
        stage.on_focus_gained.emit();
      } else if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
        scene_detail::lose_window_focus(stage);
      } else if (event.window.event == SDL_WINDOWEVENT_LEAVE && stage.impl().input->buttons == 0) {
        stage.move_pointer(InputState::NOWHERE);
      }
      break;
    case SDL_CONTROLLERDEVICEADDED: _open_pad(event.cdevice.which); break;
    case SDL_CONTROLLERDEVICEREMOVED:
      if (SDL_GameController* pad = SDL_GameControllerFromInstanceID(event.cdevice.which)) {
        std::erase(_pads, pad);
        SDL_GameControllerClose(pad);
      }
      Pads::disconnect(event.cdevice.which);
      break;
    default: break;
  }
}

void Window::_open_pad(int index) {
  SDL_GameController* pad = SDL_GameControllerOpen(index);
  if (!pad || std::find(_pads.begin(), _pads.end(), pad) != _pads.end()) return;
  _pads.push_back(pad);
  const char* name = SDL_GameControllerName(pad);
  Pads::connect(SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(pad)), name ? name : "");
}

// ---- What the stage asks of it ----

namespace scene_detail {

std::shared_ptr<Window> open_window(const WindowOptions& options) {
  auto window = std::make_shared<Window>();
  if (window->open(options)) return window;
  QM_WARN(std::string("No window: ") + SDL_GetError());
  return nullptr;
}

void poll_window(Window& window, Stage& stage) { window.poll(stage); }

void run_frames(Stage& stage) {
  while (stage.impl().running) stage.impl().next_frame();
}

bool may_sound() { return true; }
bool opens_sound_early() { return false; }
bool keeps_picture() { return false; }

bool rests(Window& window) {
  // Of a minimized window that was maximized, SDL says only that it is hidden.
  constexpr uint32_t UNSEEN = SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN;
  if (!window.window || (SDL_GetWindowFlags(window.window) & UNSEEN) == 0) return false;
  SDL_Delay(FRAME_MS);
  return true;
}

void present(Window& window) {
  if (!window.window) return;
  SDL_GL_SwapWindow(window.window);
  // Without vertical sync the game would draw as often as it can.
  const uint64_t now = SDL_GetTicks64();
  if (SDL_GL_GetSwapInterval() == 0 && now < window.last_shown + FRAME_MS)
    SDL_Delay(static_cast<uint32_t>(window.last_shown + FRAME_MS - now));
  window.last_shown = SDL_GetTicks64();
}

void set_window_pixels(Window& window, Vec2 pixels) {
  if (!window.window) return;
  const Vec2 size = pixels / pixels_a_system_unit(window.window);
  SDL_SetWindowSize(window.window, static_cast<int>(size.x), static_cast<int>(size.y));
}

// Phones only; elsewhere there is nothing that could shake.
void vibrate(Window* window, int ms) {
#ifdef __ANDROID__
  if (!window || SDL_InitSubSystem(SDL_INIT_HAPTIC) != 0) return;
  static SDL_Haptic* motor = SDL_HapticOpen(0);
  if (motor && SDL_HapticRumbleInit(motor) == 0) SDL_HapticRumblePlay(motor, 0.6f, static_cast<uint32_t>(ms));
#endif
}

Rect place_on_desktop(Vec2 wanted, const Rect& usable, bool may_grow) {
  constexpr float TITLE = 40;
  const Vec2 room = usable.size - Vec2(0, TITLE);
  const float largest = std::min(room.x / wanted.x, room.y / wanted.y);
  const float share = std::min(largest, may_grow ? std::max(1.0f, largest * 0.75f) : 1.0f);
  const Vec2 size = share > 0 ? wanted * share : wanted;
  return {usable.position + Vec2(0, TITLE) + (room - size) * 0.5f, size};
}

void show_cursor(Window& window, Cursor cursor) {
  if (!window.window || window.cursor == cursor) return;
  window.cursor = cursor;
  SDL_SystemCursor shape = SDL_SYSTEM_CURSOR_ARROW;
  look_up(CURSORS, cursor, shape);
  SDL_Cursor*& made = window.cursors[cursor];
  if (!made) made = SDL_CreateSystemCursor(shape);
  if (made) SDL_SetCursor(made);
}

void follow_text_field(Window& window, const Control* focused) {
  if (!window.window) return;
  const bool typing = dynamic_cast<const TextField*>(focused) != nullptr;
  if (typing == (SDL_IsTextInputActive() == SDL_TRUE)) return;
  if (typing)
    window.write_at(focused->global_rect());
  else
    SDL_StopTextInput();
}

}  // namespace scene_detail
}  // namespace qm
