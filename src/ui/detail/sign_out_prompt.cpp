#include "ui/detail/sign_out_prompt.h"

#include "core/i18n.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

SignOutPrompt::SignOutPrompt() : Modal({.least = {560, 0}}) {
  name = "SignOutPrompt";
  _text = &content->adopt(UITheme::text_label("", 22, UITheme::TEXT));
  _text->set_align(Align::center);
  _text->set_wrap(Wrap::words);
  auto& row = content->add<Row>(14.0f);
  const auto add = [&](const char* key, std::string_view variant, std::function<void()> pressed) {
    Button& button = row.adopt(UITheme::button(tr(key), variant, std::move(pressed)));
    button.set_minimum({0, 52});
    button.expand(true, false);
    return &button;
  };
  sign_out_button = add("common.sign_out", UITheme::BUTTON_SECONDARY, [this] {
    close_view();
    confirmed();
  });
  stay_button = add("auth.stay_signed", UITheme::BUTTON_PRIMARY, [this] { close_view(); });
}

void SignOutPrompt::open(bool guest) {
  _text->set_text(tr(guest ? "auth.you_playing_as_guest_if" : "auth.sign_out_device_you_can"));
  open_view();
}

}  // namespace qm
