#include "ui/toolkit/input_hub.h"

#include <algorithm>
#include <cmath>

#include "base/platform.h"
#include "base/text.h"
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "scene/stage.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

struct HintOwner {
  Ref<Node> node;
  std::function<InputHub::Hints()> ask;
  bool hears_keys() const {
    const Control* control = node ? node->as_control() : nullptr;
    const Control* dialog = FocusKit::open_modal();
    return node && (!control || control->shown()) && (!dialog || node.get() == dialog || node->is_below(*dialog));
  }
};

// State of the whole program, with or without a hub.
struct Facts {
  const HintOwner* speaking() const;
  InputHub::Source source = InputHub::Source::none;
  std::string mode{MatchConfig::HINT_MODES[0]};
  Ref<InputHub> hub;
  std::vector<HintOwner> owners;  // the latest last
  InputHub::Hints shown;
  std::string caption;
  Signal<> changed;  // the device
};

const HintOwner* Facts::speaking() const {
  const auto last = std::find_if(owners.rbegin(), owners.rend(), [](const auto& owner) { return owner.hears_keys(); });
  return last == owners.rend() ? nullptr : &*last;
}

Facts& facts() {
  static Facts all = [] {
    on_reset([] { facts() = Facts(); });
    return Facts();
  }();
  return all;
}

constexpr int HINT_SIZE = 15;

// Null: of all owners that are gone. Returns whether there were any.
bool forget_hints(const Node* of) {
  if (std::erase_if(facts().owners, [of](const auto& owner) { return owner.node.get() == of; }) == 0) return false;
  facts().caption.clear();
  return true;
}

// A box in the colors of the hints, in a column that holds it at the top or bottom of the window.
Panel& add_box(Control& layer, Align edge, float gap, float opacity, float border_opacity) {
  constexpr float RADIUS = 8;
  auto& column = layer.add<Column>();
  column.cover(Sides(0, gap));
  column.set_align(edge);
  auto& box = column.add<Panel>(
      UITheme::panel_box(UITheme::BG.with_alpha(opacity), UITheme::ACCENT.with_alpha(border_opacity), 1, RADIUS));
  box.fit(Fit::center, Fit::begin);
  return box;
}

}  // namespace

// ---- The device ----

InputHub::Source InputHub::source() { return facts().source; }

void InputHub::force_source(Source source) {
  if (source == facts().source) return;
  facts().source = source;
  I18n::use_device(!keys_active()          ? I18n::Device::pointer
                   : source == Source::pad ? I18n::Device::pad
                                           : I18n::Device::keys);
  device_changed().emit();
  _refresh();
}

bool InputHub::keys_active() { return source() == Source::keyboard || source() == Source::pad; }

bool InputHub::using_pad() {
  return source() == Source::pad || (source() != Source::keyboard && !Pads::connected().empty());
}

Signal<>& InputHub::device_changed() { return facts().changed; }

// ---- Texts ----

void InputHub::write(Label& label, std::function<std::string()> words) {
  static constexpr std::string_view WRITTEN = "written_for_device";
  struct Written {
    std::function<std::string()> words;
    std::string text;
  };
  const bool known = label.has_mark(WRITTEN);
  label.set_text(words());
  label.set_mark(WRITTEN, Written{std::move(words), label.text()});
  if (known) return;
  device_changed().connect(label, [&label] {
    const Written last = label.mark<Written>(WRITTEN);
    if (label.text() == last.text) write(label, last.words);  // else it says something else by now
  });
}

std::string InputHub::sign(std::string_view action) { return GameInput::hint(action, using_pad()); }

// ---- The hints ----

void InputHub::set_hints(Node& owner, Hints hints) {
  ask_hints(owner, [hints = std::move(hints)] { return hints; });
}

void InputHub::ask_hints(Node& owner, std::function<Hints()> ask) {
  std::erase_if(facts().owners, [&owner](const auto& known) { return known.node.get() == &owner; });
  facts().owners.push_back({Ref<Node>(owner), std::move(ask)});
  _refresh();
}

void InputHub::clear_hints(const Node& owner) {
  if (forget_hints(&owner)) _refresh();
}

InputHub::Hints InputHub::hints() {
  const HintOwner* owner = facts().speaking();
  const Hints hints = owner ? owner->ask() : Hints();
  return hints.empty() ? default_hints() : hints;
}

bool InputHub::shows_hints_of(const Node& owner) {
  const HintOwner* speaking = facts().speaking();
  return speaking && speaking->node.get() == &owner;
}

void InputHub::set_caption(const std::string& text) {
  if (text == facts().caption) return;
  facts().caption = text;
  _refresh();
}

InputHub::Hints InputHub::default_hints(bool back) {
  Hints hints;
  const Control* dialog = FocusKit::open_modal();
  const auto& all = Stage::get().focusable();
  if (std::count_if(all.begin(), all.end(), [=](const Control* each) { return !dialog || each->is_below(*dialog); }) !=
      1)
    hints.emplace_back(GameInput::UP, tr("hints.move"));
  hints.emplace_back(GameInput::CONFIRM, tr("hints.confirm"));
  if (back) hints.emplace_back(GameInput::CANCEL, tr("hints.back"));
  return hints;
}

std::string InputHub::hints_text(const Hints& hints, bool pad) {
  std::vector<std::string> parts;
  for (const auto& [action, label] : hints) {
    const std::string sign = action != GameInput::UP ? GameInput::hint(action, pad)
                             : pad                   ? "(D-pad)"
                                                     : "[" + tr("hints.key_arrows") + "]";
    parts.push_back(sign.empty() ? label : sign + " " + label);
  }
  return join(parts, "   ");
}

const std::string& InputHub::hints_mode() { return facts().mode; }

bool InputHub::bar_visible() {
  if (hints_mode() == "auto") return keys_active() && !TouchKit::is_touch();
  return hints_mode() == "always";
}

float InputHub::bar_room() {
  const InputHub* hub = facts().hub.get();
  if (!hub || !hub->_bar || !hub->_bar->visible()) return 0;
  return std::max(Stage::get().size().y - hub->_bar->global_rect().top(), 0.0f);
}

void InputHub::set_hints_mode(std::string_view mode, bool save) {
  const auto& modes = MatchConfig::HINT_MODES;
  if (std::find(modes.begin(), modes.end(), mode) == modes.end()) return;
  facts().mode = mode;
  if (save) MatchConfig::save_hints(mode);
  _refresh();
}

void InputHub::cycle_hints_mode() {
  const auto& modes = MatchConfig::HINT_MODES;
  const auto now = std::find(modes.begin(), modes.end(), hints_mode());
  set_hints_mode(now + 1 == modes.end() ? modes.front() : now[1]);
}

std::string InputHub::hints_button_text() { return tr("settings.hints_s", tr("settings.hints_" + hints_mode())); }

void InputHub::show_toast(const std::string& text) {
  InputHub* hub = facts().hub.get();
  if (!hub || !hub->_toast) return;
  hub->_toast_text->set_text(text);
  hub->_toast->show();
  hub->_toast_left = std::max(TOAST_SECONDS, 0.08 * static_cast<double>(length(text)));  // time to read it
}

void InputHub::_refresh() {
  InputHub* hub = facts().hub.get();
  if (!hub || !hub->_bar) return;
  facts().shown = hints();
  hub->_show_hints();
  hub->_caption->set_text(facts().caption);
  hub->_caption->set_visible(!facts().caption.empty());
  hub->_bar->set_visible(bar_visible());
}

// Wraps the hints to the window's width.
void InputHub::_show_hints() {
  constexpr float BESIDE = 60;
  const Hints& hints = facts().shown;
  const Vec2 window = Stage::get().size();
  const float zoom = Screen::portrait_zoom(window, Screen::DESIGN_WIDTH), size = std::round(HINT_SIZE * zoom);
  _width = window.x;
  _language = I18n::active_language();
  _hints->override_font_size("font_size", size);
  _caption->override_font_size("font_size", size + 1);
  const FontRef font = _hints->theme_font();
  bool fits = false;
  for (size_t lines = 1; !fits && lines <= hints.size(); ++lines) {
    const size_t each = (hints.size() + lines - 1) / lines;
    std::vector<std::string> texts;
    fits = true;
    for (size_t from = 0; from < hints.size(); from += each) {
      const auto first = hints.begin() + from;
      texts.push_back(hints_text({first, first + std::min(each, hints.size() - from)}, using_pad()));
      fits = fits && font->width(texts.back(), size) <= _width - BESIDE;
    }
    _hints->set_text(join(texts, "\n"));
  }
}

// ---- The node ----

InputHub::InputHub() {
  name = NAME;
  GameInput::ensure_actions();
  run_while_paused(true);
  updates(true);
  listen(early);
  Pads::on_changed().connect(*this, [this](int device, bool connected) { _pad_changed(device, connected); });
}

void InputHub::entered() {
  facts().hub = this;
  facts().mode = MatchConfig::saved_hints();
  if (!_layer) _build();
  _refresh();
}

void InputHub::left() {
  if (facts().hub.get() == this) facts().hub = nullptr;
}

void InputHub::_build() {
  constexpr float BAR_GAP = 6, TOAST_GAP = 16;
  auto& layer = add<CanvasLayer>(BAR_LAYER);
  _layer = layer;

  Panel& bar = add_box(layer, Align::end, BAR_GAP, 0.88f, 0.5f);
  auto& lines = bar.add<Column>(2.0f);
  _bar = bar;
  _caption = add_line(lines, "", 16, UITheme::ACCENT, {.align = Align::center});
  _hints = add_line(lines, "", HINT_SIZE, UITheme::TEXT, {.align = Align::center});

  Panel& toast = add_box(layer, Align::begin, TOAST_GAP, 0.92f, 1);
  _toast = toast;
  _toast_text = add_line(toast, "", 20, UITheme::ACCENT, {.align = Align::center});
  toast.hide();
  layer.set_pointer_below(Pointer::ignore);
}

void InputHub::_pad_changed(int device, bool connected) {
  if (connected) {
    const std::string pad = Pads::name(device);
    show_toast(tr("hints.pad_connected", pad.empty() ? "#" + std::to_string(device) : pad));
    force_source(Source::pad);
    return;
  }
  show_toast(tr("hints.pad_disconnected"));
  if (source() == Source::pad && Pads::connected().empty())
    force_source(Source::keyboard);
  else
    _refresh();  // the hints may be for a keyboard now
}

// Some keys don't switch a mouse user to key hints: Ctrl, Alt, those of the system such as the volume's, and typing.
static bool is_no_play(const InputEvent& event) {
  if (event.type != InputEvent::Type::key) return false;
  if (event.key == Key::none || (event.key >= Key::control && event.key <= Key::caps_lock)) return true;
  const bool sign = event.key == Key::backspace || (event.key >= Key::space && event.key < Key::left);
  return (sign || event.key == Key::shift) && dynamic_cast<TextField*>(Stage::get().focused());
}

void InputHub::early_input(InputEvent& event) {
  if ((event.type == InputEvent::Type::mouse_button || event.type == InputEvent::Type::touch) && !event.pressed)
    at_end_of_step([] {  // a click leaves no ring on its button
      Control* focused = Stage::get().focused();
      if (source() == Source::pointer && dynamic_cast<Button*>(focused)) focused->release_focus();
    });
  const Source from = GameInput::source_of(event);
  if (from == Source::none || from == source() || is_no_play(event)) return;
  force_source(from);
  if (!keys_active()) return;
  Stage::get().hide_tooltip();  // of what lies under the resting pointer
  at_end_of_step(_restore_focus);
}

void InputHub::update(double dt) {
  if (_toast_left > 0 && (_toast_left -= dt) <= 0 && _toast) _toast->hide();
  if (source() != Source::pointer && !TouchKit::is_touch()) _restore_focus();
  const bool left = forget_hints(nullptr);
  const bool other = left || _width != Stage::get().size().x || _language != I18n::active_language();
  if (other || (bar_visible() && hints() != facts().shown)) _refresh();
}

// While a battle cursor controls the board, only controls above the board take the focus. A phone's keyboard that is
// about to close would open again for a text field.
void InputHub::_restore_focus() {
  Stage& stage = Stage::get();
  if (stage.focused() || stage.device.keyboard_height > 0) return;
  const bool cursor = stage.first_in_group("battle_cursor") != nullptr;
  Control* first = cursor ? FocusKit::first_focusable(MODAL_DEPTH) : FocusKit::first_focusable();
  if (first) first->grab_focus();
}

}  // namespace qm
