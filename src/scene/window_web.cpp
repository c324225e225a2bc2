// The game's canvas in a web page. The stage handles each browser event at once, because only while a press is being
// handled may a page open a tab, write to the clipboard or start a sound.
#include "scene/window.h"

#include <GLES3/gl3.h>
#include <emscripten.h>
#include <emscripten/html5.h>

#include <algorithm>

#include "base/browser.h"
#include "base/platform.h"
#include "base/text.h"
#include "scene/fingers.h"
#include "scene/input_state.h"
#include "scene/pads_web.h"
#include "scene/widgets.h"

namespace qm {

using Type = InputEvent::Type;

class Window {
 public:
  bool open();
  void poll(Stage& stage);
  void follow(const Control* focused);
  Cursor cursor = Cursor::arrow;

 private:
  static constexpr const char* CANVAS = "#canvas";
  static constexpr float MOST_PIXELS = 2;  // per CSS pixel; more cost much and are hardly seen

  void _listen();
  void _tell_device(Stage& stage);
  void _tell_size(Stage& stage);
  void _step_back(Stage& stage);          // the browser's back button acts as Escape
  Vec2 _units(double x, double y) const;  // of a place in the page
  void _send(const InputEvent& event);
  void _send_waiting();  // a move and typed text that came before
  bool _key(int type, const EmscriptenKeyboardEvent& from);
  bool _mouse(int type, const EmscriptenMouseEvent& from);
  bool _wheel(const EmscriptenWheelEvent& from);
  bool _touch(int type, const EmscriptenTouchEvent& from);
  void _focus(bool gained);

  PadsOfPage _pads;
  std::optional<InputEvent> _move;  // the last of several; sent before the frame or another event
  Fingers _fingers;
  Vec2 _shown;         // size in the page
  float _density = 1;  // pixels per CSS pixel
  bool _told = false, _typing = false;
  int _widest = 0;  // picture that can be drawn, in pixels: 2048 in browsers that hide what device this is
};

namespace {

constexpr std::pair<std::string_view, Key> NAMED_KEYS[] = {
    {"ArrowLeft", Key::left}, {"ArrowRight", Key::right}, {"ArrowUp", Key::up},          {"ArrowDown", Key::down},
    {"Home", Key::home},      {"End", Key::end},          {"PageUp", Key::page_up},      {"PageDown", Key::page_down},
    {"Insert", Key::insert},  {"Delete", Key::del},       {"Backspace", Key::backspace}, {"Tab", Key::tab},
    {"Enter", Key::enter},    {"Escape", Key::escape},    {"Shift", Key::shift},         {"Control", Key::control},
    {"Alt", Key::alt},        {"AltGraph", Key::alt},     {"Meta", Key::super},          {"CapsLock", Key::caps_lock},
};

constexpr std::pair<Cursor, const char*> CURSORS[] = {
    {Cursor::arrow, "default"}, {Cursor::hand, "pointer"},          {Cursor::drag, "move"},
    {Cursor::text, "text"},     {Cursor::forbidden, "not-allowed"},
};

// The key at this place of a US keyboard; none for keys that write no letter or digit.
Key written_key(std::string_view code) {
  if (code.size() == 4 && starts_with(code, "Key")) return static_cast<Key>(code[3] - 'A' + 'a');
  if (code.size() == 6 && starts_with(code, "Digit")) return static_cast<Key>(code[5]);
  return Key::none;
}

// The character that a key writes without Shift, as far as the browser tells.
Key key_of(std::string_view key, std::string_view code, bool shift) {
  if (code == "NumpadEnter") return Key::keypad_enter;
  for (const auto& [name, known] : NAMED_KEYS)
    if (name == key) return known;
  if (key.size() >= 2 && key[0] == 'F' && key[1] >= '1' && key[1] <= '9')
    return static_cast<Key>(static_cast<int>(Key::f1) + std::atoi(key.data() + 1) - 1);
  if (length(key) != 1) return Key::none;
  const Key place = written_key(code);
  return shift && place != Key::none && place < Key('a') ? place : static_cast<Key>(code_points(lower(key))[0]);
}

// Shortcuts that the game's own text field handles, so that the page's hidden one must not.
bool edits_text(Key key) {
  return std::u32string_view(U"acxyz").find(static_cast<char32_t>(key)) != std::u32string_view::npos;
}

template <class From>
void read_modifiers(InputEvent& event, const From& from) {
  event.shift = from.shiftKey, event.control = from.ctrlKey || from.metaKey;
  event.alt = from.altKey, event.super = from.metaKey;
}

}  // namespace

// ---- The canvas ----

bool Window::open() {
  EmscriptenWebGLContextAttributes wanted;
  emscripten_webgl_init_context_attributes(&wanted);
  wanted.majorVersion = 2;
  wanted.alpha = wanted.depth = wanted.stencil = wanted.antialias = false;  // all is drawn elsewhere and copied
  const EMSCRIPTEN_WEBGL_CONTEXT_HANDLE context = emscripten_webgl_create_context(CANVAS, &wanted);
  if (context <= 0 || emscripten_webgl_make_context_current(context) != EMSCRIPTEN_RESULT_SUCCESS) return false;
  emscripten_webgl_enable_extension(context, "WEBGL_debug_renderer_info");
  glGetIntegerv(GL_MAX_TEXTURE_SIZE, &_widest);
  _listen();
  return true;
}

void Window::_listen() {
  const char* const WINDOW = EMSCRIPTEN_EVENT_TARGET_WINDOW;
  const auto key = [](int type, const EmscriptenKeyboardEvent* event, void* self) -> EM_BOOL {
    return static_cast<Window*>(self)->_key(type, *event);
  };
  emscripten_set_keydown_callback(WINDOW, this, true, key);
  emscripten_set_keyup_callback(WINDOW, this, true, key);
  const auto mouse = [](int type, const EmscriptenMouseEvent* event, void* self) -> EM_BOOL {
    return static_cast<Window*>(self)->_mouse(type, *event);
  };
  emscripten_set_mousedown_callback(CANVAS, this, true, mouse);
  emscripten_set_mouseup_callback(WINDOW, this, true, mouse);  // also of a press that began here and ends elsewhere
  emscripten_set_mousemove_callback(WINDOW, this, true, mouse);
  emscripten_set_mouseleave_callback(CANVAS, this, true, mouse);
  emscripten_set_wheel_callback(CANVAS, this, true, [](int, const EmscriptenWheelEvent* event, void* self) -> EM_BOOL {
    return static_cast<Window*>(self)->_wheel(*event);
  });
  const auto touch = [](int type, const EmscriptenTouchEvent* event, void* self) -> EM_BOOL {
    return static_cast<Window*>(self)->_touch(type, *event);
  };
  emscripten_set_touchstart_callback(CANVAS, this, true, touch);
  emscripten_set_touchmove_callback(CANVAS, this, true, touch);
  emscripten_set_touchend_callback(CANVAS, this, true, touch);
  emscripten_set_touchcancel_callback(CANVAS, this, true, touch);
  const auto focus = [](int type, const EmscriptenFocusEvent*, void* self) -> EM_BOOL {
    static_cast<Window*>(self)->_focus(type == EMSCRIPTEN_EVENT_FOCUS);
    return false;
  };
  emscripten_set_focus_callback(WINDOW, this, false, focus);
  emscripten_set_blur_callback(WINDOW, this, false, focus);
}

void Window::_tell_device(Stage& stage) {
  constexpr float DESKTOP_DPI = 96, PHONE_DPI = 160;  // CSS pixels per inch
  _told = true;
  const int device = qm_page_device();
  set_feature("android", (device & QM_ANDROID) != 0);
  set_feature("ios", (device & QM_IOS) != 0);
  set_feature("touch", (device & QM_TOUCH) != 0);
  stage.device.touchscreen = (device & QM_TOUCH) != 0;
  _tell_size(stage);
  stage.device.dpi = (stage.device.touchscreen ? PHONE_DPI : DESKTOP_DPI) * _density;
}

// Not every browser reports changes of the window, its zoom or the virtual keyboard, so each frame checks them.
void Window::_tell_size(Stage& stage) {
  double width = 0, height = 0;
  emscripten_get_element_css_size(CANVAS, &width, &height);
  const Vec2 shown(static_cast<float>(width), static_cast<float>(height));
  const float density = std::min({static_cast<float>(emscripten_get_device_pixel_ratio()), MOST_PIXELS,
                                  static_cast<float>(_widest) / std::max(shown.x, shown.y)});
  if (shown.x < 1 || shown.y < 1 || (shown == _shown && density == _density)) return;
  _shown = shown, _density = density;
  stage.device.scale = density;
  double insets[4];  // of notches and rounded corners
  qm_page_insets(insets);
  stage.device.safe_area = {static_cast<float>(insets[0]) * density, static_cast<float>(insets[1]) * density,
                            static_cast<float>(insets[2]) * density, static_cast<float>(insets[3]) * density};
  const Vec2 pixels(std::round(shown.x * density), std::round(shown.y * density));
  emscripten_set_canvas_element_size(CANVAS, static_cast<int>(pixels.x), static_cast<int>(pixels.y));
  stage.impl().window_resized(pixels);
}

// ---- Events ----

void Window::poll(Stage& stage) {
  if (!_told) _tell_device(stage);
  _tell_size(stage);
  stage.device.keyboard_height = static_cast<float>(qm_page_keyboard()) * _density;
  _send_waiting();
  while (qm_page_back()) _step_back(stage);
  _pads.poll(stage);
}

void Window::_step_back(Stage& stage) {
  InputEvent escape;
  escape.type = Type::key;
  escape.key = escape.position_key = Key::escape;
  escape.pressed = true;
  stage.impl().step([&] { stage.impl().input->receive(escape); });
  if (!escape.taken) qm_page_back_unused();
  escape.taken = escape.pressed = false;
  stage.input(escape);
}

Vec2 Window::_units(double x, double y) const {
  return Vec2(static_cast<float>(x), static_cast<float>(y)) * _density / Stage::get().pixels_a_unit();
}

void Window::_send(const InputEvent& event) {
  _send_waiting();
  Stage::get().input(event);
}

void Window::_send_waiting() {
  Stage& stage = Stage::get();
  if (_move) stage.input(*std::exchange(_move, std::nullopt));
  while (char* written = qm_text_next()) {
    InputEvent event;
    event.text = taken(written);
    event.type = Type::text;
    if (event.text == "\b")
      stage.press_key(Key::backspace);
    else
      stage.input(event);
  }
}

// Leaves to the browser its own keys, and those that write into the page's text field.
bool Window::_key(int type, const EmscriptenKeyboardEvent& from) {
  constexpr unsigned USED = 229;  // by an input method, such as the Enter that ends a word
  const std::string_view name = from.key, code = from.code;
  if (name == "Unidentified" || name == "Process" || name == "Dead") return false;  // a text will follow
  if (from.keyCode == USED && !from.altKey) return false;  // Macs name such a key; with Alt, Safari may report any so
  InputEvent event;
  event.type = Type::key;
  event.pressed = type == EMSCRIPTEN_EVENT_KEYDOWN;
  event.repeat = from.repeat;
  read_modifiers(event, from);
  const Key place = written_key(code);
  event.key = latin_key(key_of(name, code, from.shiftKey), place);
  event.position_key = place == Key::none ? event.key : place;
  const bool writes = length(name) == 1, commands = event.control && !(event.alt && writes);
  // Other shortcuts belong to the browser: Ctrl+L goes to its address bar, and must not lock a turn. Text pasted with
  // Ctrl+V or Shift+Insert arrives as typed text.
  if (commands && writes && event.pressed && !(_typing && edits_text(event.key))) return false;
  if (event.key == Key::insert && event.shift) return false;
  _send(event);
  if (commands) return _typing;
  return !(writes && _typing) && event.key != Key::f5 && event.key != Key::f11 && event.key != Key::f12;
}

bool Window::_mouse(int type, const EmscriptenMouseEvent& from) {
  InputEvent event;
  read_modifiers(event, from);
  event.position = _units(from.clientX, from.clientY);
  if (type == EMSCRIPTEN_EVENT_MOUSELEAVE) {
    _send_waiting();
    if (from.buttons == 0) Stage::get().move_pointer(InputState::NOWHERE);
    return false;
  }
  if (type == EMSCRIPTEN_EVENT_MOUSEMOVE) {
    event.type = Type::motion;
    event.relative = _units(from.movementX, from.movementY);
    if (_move) event.relative += _move->relative;
    _move = event;
    return false;
  }
  constexpr MouseButton BUTTONS[] = {MouseButton::left, MouseButton::middle, MouseButton::right, MouseButton::back,
                                     MouseButton::forward};
  if (from.button >= std::size(BUTTONS)) return false;
  event.type = Type::mouse_button;
  event.button = BUTTONS[from.button];
  event.pressed = type == EMSCRIPTEN_EVENT_MOUSEDOWN;
  _send(event);
  return _typing;  // otherwise the press would take the focus from the page's text field
}

bool Window::_wheel(const EmscriptenWheelEvent& from) {
  constexpr double STEP[] = {100, 3, 1};  // of a wheel, in pixels, lines and pages
  InputEvent event;
  event.type = Type::wheel;
  read_modifiers(event, from.mouse);
  event.position = _units(from.mouse.clientX, from.mouse.clientY);
  const double step = STEP[std::min<size_t>(from.deltaMode, 2)];
  event.relative = {static_cast<float>(from.deltaX / step), static_cast<float>(-from.deltaY / step)};
  _send(event);
  return true;
}

bool Window::_touch(int type, const EmscriptenTouchEvent& from) {
  for (int i = 0; i < from.numTouches; ++i) {
    const EmscriptenTouchPoint& touch = from.touches[i];
    if (!touch.isChanged) continue;
    InputEvent event;
    event.type = type == EMSCRIPTEN_EVENT_TOUCHMOVE ? Type::touch_drag : Type::touch;
    event.pressed = type == EMSCRIPTEN_EVENT_TOUCHSTART;
    event.finger = _fingers.number(touch.identifier, event.pressed, event.type == Type::touch && !event.pressed);
    // When the system takes over a touch, for example for a gesture from the edge, it must not press or drop anything.
    event.position = type == EMSCRIPTEN_EVENT_TOUCHCANCEL ? InputState::NOWHERE : _units(touch.clientX, touch.clientY);
    if (event.finger >= 0) _send(event);
    if (type != EMSCRIPTEN_EVENT_TOUCHEND) continue;
    // An iPhone shows its keyboard only during the touch that asks for it. A tap on the same field brings it back after
    // the player has closed it.
    const Control* focused = Stage::get().focused();
    follow(focused);
    if (_typing && Stage::get().control_at(event.position) == focused) qm_text_begin(true);
  }
  return true;
}

void Window::_focus(bool gained) {
  if (gained) return Stage::get().on_focus_gained.emit();
  scene_detail::lose_window_focus(Stage::get());
}

void Window::follow(const Control* focused) {
  const bool typing = dynamic_cast<const TextField*>(focused) != nullptr;
  if (typing == _typing) return;
  _typing = typing;
  qm_text_begin(typing);
}

// ---- What the stage asks of it ----

namespace scene_detail {

std::shared_ptr<Window> open_window(const WindowOptions& options) {
  auto window = std::make_shared<Window>();
  if (!options.hidden && window->open()) return window;
  qm_page_cannot_draw();
  return nullptr;
}

void poll_window(Window& window, Stage& stage) { window.poll(stage); }

void run_frames(Stage& stage) {
  qm_page_frames([](void* running) { static_cast<Stage*>(running)->impl().next_frame(); }, &stage);
  emscripten_exit_with_live_runtime();  // nothing after this runs
}

bool keeps_picture() { return true; }
bool may_sound() { return qm_page_pressed() != 0; }
bool opens_sound_early() { return true; }
void present(Window& window) {}  // the browser shows what was drawn when the frame ends
void set_window_pixels(Window& window, Vec2 pixels) {}
bool rests(Window& window) { return false; }  // the browser asks for no frames of a hidden page
void vibrate(Window* window, int ms) { emscripten_vibrate(ms); }

void show_cursor(Window& window, Cursor cursor) {
  if (std::exchange(window.cursor, cursor) == cursor) return;
  for (const auto& [shape, name] : CURSORS)
    if (shape == cursor) qm_page_cursor(name);
}

void follow_text_field(Window& window, const Control* focused) { window.follow(focused); }

}  // namespace scene_detail
}  // namespace qm
