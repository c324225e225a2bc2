/*
 * Lays a dark sheet with a sign-in panel over a screen, below its header. attach() adds the prompt
 * as a child of the screen, and the constructor builds it hidden. ready() then ties its top edge
 * to the screen and its first header and shows it. Both buttons leave through _go(), which records
 * where to return before it changes the scene.
 */
#include "ui/detail/guest_prompt.h"

#include <algorithm>

#include "core/i18n.h"
#include "platform/auth_service.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/screen_nav.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

// The lookup relies on the name that the constructor sets. A second call gets the prompt already
// there, and its `top` is ignored.
GuestPrompt& GuestPrompt::attach(Screen& screen, float top) {
  if (auto* there = screen.child_as<GuestPrompt>(NAME)) return *there;
  return screen.add<GuestPrompt>(screen, top);
}

GuestPrompt::GuestPrompt(Screen& screen, float top) : back_to(ScreenNav::MAIN_MENU), _screen(screen), _top(top) {
  constexpr float PHONE_WIDTH = 600;
  name = NAME;
  hide();
  auto& night = add<ColorBox>(UITheme::BG.with_alpha(0.94f));
  night.cover();
  _stand = &add<Center>();
  auto& panel =
      _stand->adopt(UITheme::modal_panel({TouchKit::is_upright_phone() ? PHONE_WIDTH : TouchKit::scaled(720), 0}));
  auto& column = panel.add<Margin>(Sides(30)).add<Column>(14);
  column.adopt(UITheme::title_label(tr("guest.title"), 34)).set_align(Align::center);
  add_line(column, tr("guest.intro"), 20, UITheme::MUTED, {.align = Align::center, .wrap = true});
  for (const char* perk : {"guest.perk_collect", "guest.perk_missions", "guest.perk_ranked"})
    add_line(column, "•  " + tr(perk), 22, UITheme::TEXT, {.wrap = true});
  // The handler keeps a view of the scene name, not a copy, so pass only names that outlive the
  // button, such as constants.
  const auto add_way = [&](const char* own_name, const char* key, std::string_view variant, float height, float size,
                           std::string_view scene) {
    Button& button = column.adopt(UITheme::button(tr(key), variant, [this, scene] { _go(scene); }));
    button.name = own_name;
    button.set_minimum({0, height});
    button.override_font_size("font_size", size);
    return &button;
  };
  _sign_in = add_way("GuestSignIn", "guest.sign_in", UITheme::BUTTON_PRIMARY, 64, 24, ACCOUNT_SCENE);
  add_way("GuestBack", "guest.back", UITheme::BUTTON_GHOST, 44, 18, AuthService::MENU_SCENE);
  FocusKit::attach_modal(*this, [this] { return _sign_in; });
  cover({0, _top, 0, 0});
}

void GuestPrompt::ready() {
  const auto follow = [this] { _keep_below_header(); };
  _screen.on_resized.connect(*this, follow);
  const auto headers = _screen.all<ScreenHeader>();
  if (!headers.empty()) headers.front()->on_resized.connect(*this, follow);
  follow();
  show();
}

void GuestPrompt::_go(std::string_view scene) {
  // back_to is read at the press, so a caller can still set it after attach() has returned.
  ScreenNav::set_return(ACCOUNT_SCENE, back_to);
  if (scene_changer) return scene_changer(scene);
  _screen.go(scene);
}

// A header 78 high at a scale of 1.5 puts the top edge at 117. Without a header, the value given
// to the constructor stays.
void GuestPrompt::_keep_below_header() {
  const auto headers = _screen.all<ScreenHeader>();
  if (!headers.empty()) _top = headers.front()->minimum_size().y * headers.front()->scale().y;
  cover({0, _top, 0, 0});
}

float GuestPrompt::zoom_for(Vec2 window) {
  return std::min(Screen::portrait_zoom(window, PORTRAIT_WIDTH, Screen::TALL), 2.0f);
}

// The scale enlarges the rectangle again, so its size is divided first: at zoom 2, a height of
// 1000 is laid out as 500.
void GuestPrompt::_fit() {
  const float zoom = zoom_for(_screen.size());
  _stand->set_scale({zoom, zoom});
  _stand->set_rect({{}, size() / zoom});
}

}  // namespace qm
