#include "ui/toolkit/rotate_hint.h"

#include <algorithm>

#include "core/i18n.h"
#include "scene/stage.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

bool RotateHint::needed(Vec2 window) { return window.x > 0 && window.y > PORTRAIT_RATIO * window.x; }

RotateHint& RotateHint::attach(Control& host, std::string text_key) {
  return host.add<RotateHint>(std::move(text_key));
}

RotateHint::RotateHint(std::string key)
    : Panel(UITheme::panel_box(UITheme::PANEL, UITheme::ACCENT, 2, static_cast<float>(UITheme::RADIUS_PANEL))),
      text_key(std::move(key)) {
  constexpr int LAYER = 120;
  name = NAME;
  set_layer(LAYER);
  set_screen_placed(true);
}

void RotateHint::entered() {
  if (label) return;
  auto& row = add<Row>(12.0f);
  label = &row.add<Label>(tr(text_key));
  label->set_wrap(Wrap::words);
  label->set_minimum({TouchKit::scaled(420), 0});
  label->expand(true, false).fit(Fit::fill, Fit::center);
  dismiss_button =
      &row.adopt(UITheme::button(tr("battle.rotate_dismiss"), UITheme::BUTTON_GHOST, [this] { dismiss(); }));
  dismiss_button->name = DISMISS_NAME;
  Stage::get().on_resized.connect(*this, [this] { _refresh(); });
  on_needs_changed.connect([this] { _refresh(); });
  _refresh();
}

void RotateHint::dismiss() {
  _dismissed = true;
  _refresh();
}

void RotateHint::stand_on(std::optional<float> y) {
  if (std::exchange(_floor, y) != y) _refresh();
}

void RotateHint::_refresh() {
  constexpr float ZOOM_WIDTH = 700, MOST_ZOOM = 3,
                  ROOM = 0.94f;  // ROOM: of the window, across and down to its bottom edge
  const Vec2 window = Stage::get().size();
  set_visible(!_dismissed && needed(window));
  if (!visible()) return;
  set_size({});  // no larger than its content
  const Vec2 banner = size();
  const float zoom =
      std::min(std::clamp(window.x / ZOOM_WIDTH, 1.0f, MOST_ZOOM), window.x * ROOM / std::max(banner.x, 1.0f));
  set_scale({zoom, zoom});
  set_position({(window.x - banner.x * zoom) / 2, _floor.value_or(window.y * ROOM) - banner.y * zoom});
}

}  // namespace qm
