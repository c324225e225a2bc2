/*
 * Shows a dismissible banner near the foot of its host. `attach` puts it on the host, `entered`
 * ties it to the host's size and its own needs, and from then on `refresh` decides anew at each
 * such change whether it is visible, how large and where. The button, a release on the banner and
 * the cancel input all end in `dismiss`, whose flag outlives later resizes.
 */
#include "ui/toolkit/rotate_hint.h"

#include <algorithm>

#include "core/i18n.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

RotateHint::RotateHint(std::string key)
    : Panel(UITheme::panel_box(UITheme::PANEL, UITheme::ACCENT, 2, static_cast<float>(UITheme::RADIUS_PANEL))),
      text_key(std::move(key)) {
  constexpr int LAYER = 120;
  constexpr float TEXT_SIZE = 20, TEXT_WIDTH = 420;
  name = NAME;
  set_layer(LAYER);
  listen(late);
  auto& row = add<Row>(12);
  row.pointer = Pointer::ignore;
  label = &row.adopt(UITheme::text_label(tr(text_key), TEXT_SIZE, UITheme::TEXT));
  label->set_wrap(Wrap::words);
  label->set_align(Align::begin, Align::center);
  label->set_minimum({TouchKit::scaled(TEXT_WIDTH), 0});
  label->expand(true, false);
  label->pointer = Pointer::ignore;
  dismiss_button =
      &row.adopt(UITheme::button(tr("battle.rotate_dismiss"), UITheme::BUTTON_GHOST, [this] { dismiss(); }));
  dismiss_button->name = "DismissRotateHint";
  dismiss_button->set_mark(TouchHub::OWN_TARGET, true);  // a finger may hit the whole banner
}

RotateHint& RotateHint::attach(Control& host, std::string key) { return host.add<RotateHint>(std::move(key)); }

void RotateHint::entered() {
  // The banner needs a `Control` above it: the result is used without a check.
  ancestor<Control>()->on_resized.connect(*this, [this] { refresh(); });
  on_needs_changed.connect([this] { refresh(); });
  refresh();
}

void RotateHint::refresh() {
  constexpr float USUAL_WIDTH = 700, MOST_ZOOM = 3, WIDEST = 0.94f, FOOT = 0.94f;  // the last two: of the window
  const Vec2 window = parent_size();
  set_visible(!_dismissed && needed(window) && (!gains || gains()));
  if (!visible()) return;
  set_size({});  // no larger than what it says
  // The zoom follows the window's width but keeps the banner within 94 % of it. In a window 1080
  // wide, a banner of 500 gets min(1.54, 2.03) = 1.54; in one 540 wide, a banner of 600 gets 0.85,
  // less than 1.
  const float zoom = std::min(std::clamp(window.x / USUAL_WIDTH, 1.0f, MOST_ZOOM), window.x * WIDEST / size().x);
  set_scale({zoom, zoom});
  set_position({(window.x - size().x * zoom) / 2, (foot ? foot() : window.y * FOOT) - size().y * zoom});
}

void RotateHint::dismiss() {
  // Hiding alone would not last, since the next `refresh` sets the visibility again.
  _dismissed = true;
  hide();
}

void RotateHint::input(InputEvent& event) {
  if (!event.left_release() || !hit(event.position)) return;
  event.take();
  dismiss();
}

void RotateHint::late_input(InputEvent& event) {
  // While a modal is open, cancel is left to it.
  if (!visible() || FocusKit::open_modal() || !GameInput::is_cancel(event)) return;
  event.take();
  dismiss();
}

}  // namespace qm
