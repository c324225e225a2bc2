#include "ui/toolkit/touch_kit.h"

#include "base/text.h"
#include "scene/stage.h"
#include "scene/widgets.h"
#include "ui/toolkit/screen.h"

namespace qm {

namespace {

bool enlarged = false;  // upright windows count as phones

constexpr float USUAL_DPI = 160;  // at which a density-independent unit is one pixel

float density(float dots_per_inch) { return (dots_per_inch > 0 ? dots_per_inch : USUAL_DPI) / USUAL_DPI; }

// Pixels per density-independent unit. Systems with a scale of their own report it.
float density_of(const Stage::Device& device) { return device.scale > 1 ? device.scale : density(device.dpi); }

// What lies beyond the safe area at each side, less `bar`, in interface units.
Sides insets_of(const Sides& free, Vec2 bar, float scale) {
  const auto inset = [scale](float side, float less) { return std::max(0.0f, side - less) / scale; };
  return {inset(free.left, bar.x), inset(free.top, bar.y), inset(free.right, bar.x), inset(free.bottom, bar.y)};
}

bool is_narrow(Vec2 pixels) {
  return std::min(pixels.x, pixels.y) < TouchKit::PHONE_DP * density_of(Stage::get().device);
}

}  // namespace

// ---- The screen ----

float TouchKit::stretch_scale(Vec2 window_pixels, Vec2 layout) {
  if (window_pixels.x <= 0 || window_pixels.y <= 0) return 1;
  return std::min(window_pixels.x / layout.x, window_pixels.y / layout.y);
}

float TouchKit::dp() {
  if (no_display() || !Stage::exists()) return 1;
  const Stage& stage = Stage::get();
  return density_of(stage.device) / stage.pixels_a_unit();
}

bool TouchKit::is_phone() { return Stage::exists() && unit_scale(Stage::get().pixels()) != 1; }

bool TouchKit::is_tablet() { return is_touch() && !is_narrow(Stage::get().pixels()); }

bool TouchKit::is_upright_phone() { return is_phone() && Stage::get().size().y > Stage::get().size().x; }

void TouchKit::enlarge_upright(bool on) {
  if (std::exchange(enlarged, on) != on) Stage::get().set_unit_scale(unit_scale);
}

float TouchKit::unit_scale(Vec2 pixels) {
  const float side = std::min(pixels.x, pixels.y);
  const bool upright = pixels.y > pixels.x, narrow = is_narrow(pixels);
  const bool phone = upright ? narrow || enlarged : narrow && is_touch();
  if (!phone || side <= 0) return 1;
  // Of a match upright, in widths, and of all screens across, in heights: a squat window shows all of it smaller.
  constexpr float LEAST_HEIGHT = 1.6f, LEAST_WIDTH = 16 / 9.0f;
  const float shown = !upright   ? std::min(side, pixels.x / LEAST_WIDTH)
                      : enlarged ? std::min(side, pixels.y / LEAST_HEIGHT)
                                 : side;
  return shown / PHONE_SIDE / stretch_scale(pixels);
}

// ---- Buttons ----

float TouchKit::min_target(float dots_per_inch, float scale) {
  return std::clamp(MIN_TARGET_DP * density(dots_per_inch) / std::max(scale, 0.01f), MIN_TARGET_FLOOR, MAX_TARGET);
}

float TouchKit::current_min_target() {
  if (is_phone()) return PHONE_TARGET;
  if (no_display() || !Stage::exists()) return min_target(0, 1);
  const Stage& stage = Stage::get();
  return min_target(density_of(stage.device) * USUAL_DPI, stage.pixels_a_unit());
}

bool TouchKit::ensure_target(Button& button, float side) {
  constexpr size_t ICON_CHARACTERS = 2;  // a text this short is an icon, not a word
  const Vec2 before = button.custom_minimum();
  const bool icon_only = length(button.text()) <= ICON_CHARACTERS;
  const Vec2 now{icon_only ? std::max(before.x, side) : before.x, std::max(before.y, side)};
  if (now == before) return false;
  button.set_minimum(now);
  return true;
}

// ---- Dragging ----

Vec2 TouchKit::grab_fraction(Vec2 point, Vec2 size) {
  if (size.x <= 0 || size.y <= 0) return {0.5f, 0.5f};
  return {std::clamp(point.x / size.x, 0.0f, 1.0f), std::clamp(point.y / size.y, 0.0f, 1.0f)};
}

std::unique_ptr<Control> TouchKit::preview(std::unique_ptr<Control> ghost, Vec2 ghost_size, Vec2 grab) {
  const bool known = grab.x >= 0 && grab.y >= 0;
  if (!is_touch() && !known) return ghost;
  const Vec2 grip = known ? ghost_size * grab : Vec2(ghost_size.x / 2, ghost_size.y);
  const float lift = !is_touch() ? 0 : known ? TOUCH_LIFT : DRAG_LIFT;
  auto holder = std::make_unique<Control>();
  holder->pointer = Pointer::ignore;
  ghost->set_position({-grip.x, -grip.y - lift});
  const float zoom = Screen::portrait_zoom(Stage::get().size(), Screen::DESIGN_WIDTH);  // as large as on its screen
  holder->set_scale({zoom, zoom});
  holder->adopt(std::move(ghost));
  return holder;
}

float TouchKit::pickup_rise() { return std::max(PICKUP_RISE_DP * dp(), PICKUP_RISE_FLOOR); }

float TouchKit::tap_slop() {
  constexpr float USUAL_THRESHOLD = 10;
  const float threshold = Stage::exists() ? Stage::get().drag_threshold : USUAL_THRESHOLD;
  return std::max(threshold, is_touch() ? TAP_SLOP : 0);
}

// ---- Safe area and virtual keyboard ----

Sides TouchKit::safe_insets(const Sides& free, Vec2 window_pixels, Vec2 layout) {
  const float scale = stretch_scale(window_pixels, layout);
  return insets_of(free, (window_pixels - layout * scale) / 2, scale);
}

Sides TouchKit::safe_insets_filled(const Sides& free, Vec2 window_pixels) {
  return insets_of(free, {}, stretch_scale(window_pixels) * unit_scale(window_pixels));
}

float TouchKit::keyboard_shift(float field_bottom, float keyboard_top, float margin) {
  return keyboard_top <= 0 ? 0 : std::max(0.0f, field_bottom + margin - keyboard_top);
}

InputEvent TouchKit::back_event() {
  InputEvent event;
  event.type = InputEvent::Type::key;
  event.key = event.position_key = Key::escape;
  event.pressed = true;
  return event;
}

}  // namespace qm
