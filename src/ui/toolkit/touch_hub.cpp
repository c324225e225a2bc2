#include "ui/toolkit/touch_hub.h"

#include <cmath>

#include "base/platform.h"
#include "scene/stage.h"
#include "ui/toolkit/effect_target.h"
#include "ui/toolkit/screen_nav.h"
#include "ui/toolkit/touch_card.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// The least size of a control before and after it was made large enough for a finger
constexpr std::string_view GROWN = "touch_grown";
struct Grown {
  Vec2 from{-1, -1}, to{-1, -1};
};

}  // namespace

// What was done to a control's texts: by slot, their size before and after.
struct TouchHub::Scaled {
  struct Font {
    const char* slot;
    float size, shown;
  };
  bool by_hub = false;  // not by the screen, which sets the same mark
  std::vector<Font> fonts;
};

TouchHub::TouchHub() {
  name = "TouchHub";
  run_while_paused(true);
}

void TouchHub::entered() {
  _active = TouchKit::is_touch();
  if (!_active) return;
  Stage::get().clear_color = UITheme::BG;
  Stage::get().tooltip_delay = 0.05;  // the long press has taken the time already
  updates(true);
  listen(early);
  Stage::get().on_node_added.connect(*this, [this](Node& node) {
    Control* control = node.as_control();
    if (!control) return;
    _added.emplace_back(control);
    once_at_end_of_step("adapt", [this] { _adapt_added(); });  // it has its sizes and fonts by then
  });
  _phone = TouchKit::is_phone();
  Stage::get().on_resized.connect(*this, [this] { _follow_window(); });
}

// ---- Controls ----

void TouchHub::_adapt_added() {
  const std::vector<Ref<Control>> added = std::exchange(_added, {});
  for (const auto& control : added)  // first: backdrops ask for its insets
    if (control.in_tree() && control.get() == ScreenNav::current()) apply_safe_area(*control);
  for (const auto& control : added) {
    if (!control.in_tree()) continue;
    let_scroll_through(*control);
    if (dynamic_cast<ColorBox*>(control.get()) || dynamic_cast<PictureBox*>(control.get())) bleed_backdrop(*control);
    _prepare(*control);
  }
}

// Keeps a finger from dragging cards out of a list, which has to scroll under it.
void TouchHub::let_scroll_through(Control& control) {
  auto* card = dynamic_cast<TouchCard*>(&control);
  if (card && control.ancestor<Scroll>()) card->set_draggable(false);
}

void TouchHub::scale_fonts(Control& control) {
  const bool has_text = dynamic_cast<Label*>(&control) || dynamic_cast<Button*>(&control) ||
                        dynamic_cast<TextField*>(&control) || dynamic_cast<RichText*>(&control);
  if (!has_text || control.has_mark(FONT_SCALED) || control.ancestor<TouchCard>()) return;
  Scaled done{.by_hub = true};
  for (const char* slot : {"font_size", "normal_font_size", "bold_font_size", "italics_font_size", "mono_font_size"}) {
    if (!control.has_override(slot)) continue;
    const float size = control.theme_font_size(slot), shown = TouchKit::readable(TouchKit::scaled_whole(size));
    control.override_font_size(slot, shown);
    done.fonts.push_back({slot, size, shown});
  }
  control.set_mark(FONT_SCALED, std::move(done));
}

// Restores the sizes from before, except those that the control was given since.
void TouchHub::_take_back(Control& control) {
  const auto done = control.mark<Scaled>(FONT_SCALED);
  for (const auto& [slot, size, shown] : done.fonts)
    if (control.theme_font_size(slot) == shown) control.override_font_size(slot, size);
  if (done.by_hub) control.remove_mark(FONT_SCALED);
  if (const auto grown = control.mark<Grown>(GROWN); control.custom_minimum() == grown.to)
    control.set_minimum(grown.from);
}

void TouchHub::_prepare(Control& control) {
  scale_fonts(control);
  const Vec2 least = control.custom_minimum();
  if (auto* button = dynamic_cast<Button*>(&control)) {
    if (!button->has_mark(OWN_TARGET)) TouchKit::ensure_target(*button, TouchKit::current_min_target());
  } else if (auto* field = dynamic_cast<TextField*>(&control)) {
    field->set_minimum({least.x, std::max(least.y, TouchKit::current_min_target())});
  } else if (auto* scroll = dynamic_cast<Scroll*>(&control)) {
    scroll->dead_zone = SCROLL_DEADZONE;
  }
  if (const Vec2 now = control.custom_minimum(); now != least) control.set_mark(GROWN, Grown{least, now});
}

// ---- Safe area ----

void TouchHub::apply_safe_area(Control& screen) {
  if (no_display()) return;
  const Stage& stage = Stage::get();
  apply_insets(screen, TouchKit::safe_insets_filled(stage.device.safe_area, stage.pixels()));
}

void TouchHub::apply_insets(Control& screen, const Sides& insets) {
  const Sides before = screen.mark<Sides>(SAFE_APPLIED);
  screen.set_mark(SAFE_APPLIED, insets);
  TouchKit::insets = insets;
  if (insets == before) return;
  const Sides& now = screen.offsets();
  screen.set_offsets(now.left + insets.left - before.left, now.top + insets.top - before.top,
                     now.right - insets.right + before.right, now.bottom - insets.bottom + before.bottom);
}

// Turning a phone moves its notch to another side, and a match treats a tablet as a phone while it is upright.
void TouchHub::_follow_window() {
  Control* screen = ScreenNav::current();
  if (!screen) return;
  if (std::exchange(_phone, TouchKit::is_phone()) != TouchKit::is_phone())
    for (Control* control : screen->all<Control>()) _take_back(*control), _prepare(*control);
  apply_safe_area(*screen);
  for (ColorBox* box : screen->all<ColorBox>()) bleed_backdrop(*box);
  for (PictureBox* box : screen->all<PictureBox>()) bleed_backdrop(*box);
}

void TouchHub::bleed_backdrop(Control& backdrop) {
  const Sides& reach = TouchKit::insets;
  if (!backdrop.has_mark(BLED) && (reach == Sides() || !covers_screen(backdrop))) return;
  backdrop.set_mark(BLED, true);
  backdrop.set_offsets(-reach.left, -reach.top, reach.right, reach.bottom);
}

bool TouchHub::covers_screen(const Control& control) {
  const Node* const root = &Stage::get().root();
  for (const Control* at = &control; at; at = at->parent() ? at->parent()->as_control() : nullptr) {
    if (at->parent() == root) return at != &control;
    if (at->anchors() != Sides(0, 0, 1, 1) || at->offsets() != Sides()) return false;
  }
  return false;
}

// ---- Virtual keyboard ----

float TouchHub::_wanted_shift(const Control& screen) const {
  const Stage& stage = Stage::get();
  const auto* field = dynamic_cast<const TextField*>(stage.focused());
  if (stage.device.keyboard_height <= 0 || !field || !field->is_below(screen)) return 0;
  const float keyboard_top = (stage.pixels().y - stage.device.keyboard_height) / stage.pixels_a_unit();
  return TouchKit::keyboard_shift(field->global_rect().bottom() + _shift, keyboard_top);
}

void TouchHub::update(double) {
  constexpr float CLOSE = 2, STEP = 0.35f;
  if (ScreenNav::is_busy()) _fingers.clear();  // a screen change takes the touches, also the end of one
  Control* screen = ScreenNav::current();
  if (!screen || no_display()) return;
  const float wanted = _wanted_shift(*screen), way = wanted - _shift;
  if (way == 0) return;
  _shift = std::abs(way) > CLOSE ? _shift + way * STEP : wanted;
  const float safe_top = screen->has_mark(SAFE_APPLIED) ? TouchKit::insets.top : 0;
  screen->set_position({screen->position().x, safe_top - _shift});
}

// ---- Fingers ----

void TouchHub::early_input(InputEvent& event) {
  using Type = InputEvent::Type;
  // The keyboard's last key closes it, unless it leads to the next field.
  if (event.type == Type::key && event.key == Key::enter && event.pressed && Stage::get().device.keyboard_height > 0)
    at_end_of_step([field = Ref<Control>(Stage::get().focused())] {
      if (field && field->has_focus()) field->release_focus();
    });
  if (event.type == Type::back && event.pressed) {
    event.take();
    at_end_of_step([] {
      InputEvent escape = TouchKit::back_event();
      Stage::get().input(escape);
      escape.pressed = false;
      Stage::get().input(escape);
    });
  } else if (event.type == Type::touch_drag || (event.type == Type::touch && event.pressed)) {
    _fingers.insert(event.finger);
    _follow_finger(event);
  } else if (event.type == Type::touch && !_explains) {
    ++_touches;
    _fingers.erase(event.finger);
    if (_fingers.empty()) at_end_of_step([this] { park_pointer(); });
  }
}

void TouchHub::_follow_finger(const InputEvent& event) {
  const bool began = event.type == InputEvent::Type::touch;
  if (!began && (event.position - _rests_at).length() <= TouchKit::tap_slop()) return;
  ++_touches;
  if (!began || _fingers.size() > 1) return;
  _rests_at = event.position;
  if (_has_tooltip(_rests_at))
    after(EXPLAINS_AFTER, [this, touch = _touches] {
      if (touch == _touches) _explain();
    });
}

// Cards and slots handle long presses themselves.
bool TouchHub::_has_tooltip(Vec2 at) {
  for (Control* control = Stage::get().control_at(at); control; control = control->ancestor<Control>()) {
    if (dynamic_cast<EffectTarget*>(control)) return false;
    if (!control->tooltip_at(control->to_local(at)).empty()) return true;
  }
  return false;
}

// Cancels the touch, so that no click follows, and leaves the pointer at the finger for the tooltip.
void TouchHub::_explain() {
  Stage& stage = Stage::get();
  if (_fingers.empty() || stage.dragging()) return;
  InputEvent away;
  away.type = InputEvent::Type::touch;
  away.finger = *_fingers.begin();
  away.position = InputEvent::NOWHERE;
  _explains = true;
  stage.input(away);
  _explains = false;
  stage.move_pointer(_rests_at);
}

// Ends hover effects after the finger has gone.
void TouchHub::park_pointer() const {
  if (!_fingers.empty() || Stage::get().dragging()) return;
  Stage::get().move_pointer(InputEvent::NOWHERE);
}

}  // namespace qm
