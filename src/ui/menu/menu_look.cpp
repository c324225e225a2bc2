/*
 * Gathers resizes and changed minimum sizes into one placing at the end of the step, and calls
 * _opens() once the shade between screens is thin enough.
 */
#include "ui/menu/menu_look.h"

#include "ui/menu/main_menu.h"
#include "ui/toolkit/fx.h"

namespace qm {

void MenuLook::ready() {
  _menu.on_resized.connect(*this, [this] { _place_soon(); });
  _follow(*_menu.news);
  _place_soon();
  if (Fx::flights_on()) start(_wait_for_curtain());
}

// The transition between screens hides the first frames.
Task<> MenuLook::_wait_for_curtain() {
  constexpr float SEEN_THROUGH = 0.6f;
  // At least one frame passes, even without a shade.
  do co_await next_frame();
  while (ScreenNav::shade_alpha() > SEEN_THROUGH);
  _opens();
}

void MenuLook::_follow(Control& part) {
  part.on_needs_changed.connect(*this, [this] { _place_soon(); });
}

void MenuLook::_place_soon() {
  once_at_end_of_step("place", [this] {
    // A menu without a size is skipped; the resize that gives it one asks again.
    if (_menu.size().x <= 0 || _menu.size().y <= 0) return;
    _place();
    _menu.link_news();
  });
}

}  // namespace qm
