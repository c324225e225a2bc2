#include "ui/choices/online_modes.h"

#include "base/text.h"
#include "core/i18n.h"
#include "net/lobby.h"
#include "net/protocol.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

OnlineModes::OnlineModes(bool with_quick) : Column(12) {
  constexpr int CODE_LENGTH = 10;  // includes separators that people type
  name = "OnlineModes";
  const auto request = [this](std::string_view mode) { return [this, mode] { requested(std::string(mode), ""); }; };
  ranked_button = &_add(*this, "RankedButton", "◆ " + tr("ranked.title"),
                        with_quick ? UITheme::BUTTON_PRIMARY : UITheme::BUTTON_SECONDARY, [this] { ranked(); });
  if (with_quick)
    quick_button =
        &_add(*this, "QuickButton", tr("online.quick_match"), UITheme::BUTTON_PRIMARY, request(Protocol::MODE_QUICK));
  create_button = &_add(*this, "CreateButton", tr("online.create_private_room"), UITheme::BUTTON_SECONDARY,
                        request(Protocol::MODE_CREATE));
  auto& row = add<Row>(10.0f);
  code_field = &row.add<TextField>("", tr("online.room_code"));
  code_field->name = "CodeField";
  code_field->set_max_length(CODE_LENGTH);
  code_field->set_minimum({0, 56});
  code_field->override_font_size("font_size", 20);
  code_field->expand(true, false);
  code_field->on_changed.connect([this](const std::string& typed) { code_field->set_text(upper(typed)); });
  code_field->on_submitted.connect([this](const std::string&) { _join(); });
  join_button = &_add(row, "JoinButton", tr("online.join_with_code"), UITheme::BUTTON_SECONDARY, [this] { _join(); });
  status_label = &adopt(UITheme::text_label("", 18, UITheme::ENEMY));
  status_label->name = "StatusLabel";
  status_label->set_wrap(Wrap::words);
}

Button& OnlineModes::_add(Node& into, const char* name, std::string text, std::string_view variant,
                          std::function<void()> pressed) {
  Button& button = into.adopt(UITheme::button(std::move(text), variant, std::move(pressed)));
  button.name = name;
  button.override_font_size("font_size", 22);
  button.set_minimum({0, variant == UITheme::BUTTON_PRIMARY ? 60.0f : 56.0f});
  return button;
}

void OnlineModes::forget_problem() { status_label->set_text(""); }

void OnlineModes::_join() {
  const std::string code = Lobby::normalize_code(code_field->text());
  if (Lobby::is_code(code)) return requested(std::string(Protocol::MODE_JOIN), code);
  status_label->set_text(tr("online.enter_room_code"));
  FocusKit::grab(code_field);
}

}  // namespace qm
