/*
 * Holds what the game's screens share: theme and backdrop, leaving for another scene, the cancel
 * input, and the zoom for upright windows. `zoom_of` finds the screen that a control belongs to
 * and picks the design width; `portrait_zoom` does the sum.
 */
#include "ui/toolkit/screen.h"

#include <algorithm>

#include "ui/toolkit/game_input.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/screen_nav.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

Screen::Screen(float portrait_width) : _portrait_width(portrait_width), _phone(TouchKit::is_phone()) {
  cover();
  listen(late);
  on_resized.connect([this] { _follow_form(); });
}

// Phones and other windows have different themes.
void Screen::_follow_form() {
  // The exchange stores the new form while comparing it with the old one, so the theme is rebuilt
  // only when the form has changed, not at each resize.
  const bool phone = TouchKit::is_phone(), other = std::exchange(_phone, phone) != phone;
  if (other && theme()) set_theme(UITheme::make());
}

void Screen::dress() {
  set_theme(UITheme::make());
  auto& background = add<ColorBox>(UITheme::BG);
  background.cover();
  background.pointer = Pointer::ignore;
  PanelArt::dress_backdrop(&background);
}

void Screen::go(std::string_view scene) {
  if (scene_changer)
    scene_changer(scene);
  else
    ScreenNav::go(scene);
}

void Screen::late_input(InputEvent& event) {
  if (GameInput::is_cancel(event) && cancelled()) event.take();
}

float Screen::zoom_of(const Control& control) {
  const auto* self = dynamic_cast<const Screen*>(&control);
  const Screen* screen = self ? self : control.ancestor<Screen>();
  if (!screen) return portrait_zoom(control.size(), DESIGN_WIDTH, TALL);
  if (screen->adapts_to_portrait()) return portrait_zoom(screen->size(), screen->_portrait_width);
  const float wished = screen->portrait_design_width;
  return portrait_zoom(screen->size(), wished > 0 ? wished : DESIGN_WIDTH, TALL);
}

float Screen::portrait_zoom(Vec2 size, float design_width, float tall_from) {
  // A window of 1500 by 2400 with design width 1000 and `tall_from` 1.1 is tall (2400 > 1650) and
  // gets 1.5. An empty size gives 1.
  return size.y > tall_from * size.x ? std::clamp(size.x / design_width, 1.0f, 3.0f) : 1;
}

}  // namespace qm
