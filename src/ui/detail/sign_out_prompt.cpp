/*
 * Asks one question with two answers and reports only the agreement. Either button closes the
 * view, and the danger one also emits confirmed; open sets the text first.
 */
#include "ui/detail/sign_out_prompt.h"

#include "core/i18n.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

SignOutPrompt::SignOutPrompt() : Modal({.least = {TouchKit::scaled(560), 0}, .margin = 28, .gap = 22}) {
  name = "SignOutPrompt";
  _message = &content->adopt(UITheme::text_label("", 20, UITheme::TEXT));
  _message->set_wrap(Wrap::words);
  _message->set_align(Align::center);
  auto& row = content->add<Row>(14.0f);
  // Both answers close the view here; anything more is connected to the returned button.
  const auto add_answer = [&](const char* own_name, const char* key, std::string_view variant) -> Button& {
    Button& button = row.adopt(UITheme::button(tr(key), variant, [this] { close_view(); }));
    button.name = own_name;
    button.set_minimum({0, 44});
    button.override_font_size("font_size", 19);
    button.expand(true, false);
    return button;
  };
  add_answer("SignOut", "common.sign_out", UITheme::BUTTON_DANGER).on_pressed.connect([this] { confirmed.emit(); });
  // Kept for first_focus, so a hasty key press does not sign the player out.
  _stay = &add_answer("StaySignedIn", "auth.stay_signed", UITheme::BUTTON_SECONDARY);
}

void SignOutPrompt::open(bool guest) {
  _message->set_text(tr(guest ? GUEST_TEXT : TEXT));
  open_view();
}

}  // namespace qm
