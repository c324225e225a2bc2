/*
 * Builds a prompt that checks a name while it is typed and saves it on request. Each change of the
 * name runs _check, which sets the status text and decides whether the button may be pressed. The
 * button and the Enter key both lead through _submit to confirm(), which first changes the name at
 * the service and then confirms it with Economy. _busy spans both requests, and a failure in
 * either one gives the form back to the player.
 */
#include "ui/account/name_prompt.h"

#include "base/text.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "platform/auth_service.h"
#include "ui/account/account_screen.h"
#include "ui/detail/item_texts.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

NamePrompt::NamePrompt()
    : Modal(
          {.least = {TouchKit::scaled(536), 0}, .margin = 28, .layer = 120, .beside = false, .cancel = Cancel::never}) {
  name = "NamePrompt";
  content->adopt(UITheme::title_label(tr("name_prompt.title"), 36));
  content->adopt(UITheme::text_label(tr("name_prompt.body"), 20, UITheme::TEXT)).set_wrap(Wrap::words);
  const auto add_field = [this](const char* own_name, const char* placeholder) {
    auto& field = content->add<TextField>("", tr(placeholder));
    field.name = own_name;
    field.set_minimum({0, TouchKit::scaled_whole(52)});
    field.on_submitted.connect([this](const std::string&) { _submit(); });
    return &field;
  };
  _name = add_field("NameField", "profile.name_placeholder");
  // Accepts a little more than the longest name, so that a name that is too long reaches
  // username_problem and the player is told, instead of the text being cut off.
  _name->set_max_length(static_cast<int>(AuthService::USERNAME_MAX) + 8);
  _name->set_text(get_text(AuthService::profile, "username"));
  // Connected after the first text is set, because _check uses _status and _confirm, which are
  // assigned further down.
  _name->on_changed.connect([this](const std::string&) { _check(); });
  _password = add_field("PasswordField", "profile.name_password");
  _password->set_masked(true);
  _password->set_visible(AuthService::has_password_login());
  _status = &content->adopt(UITheme::text_label("", 18, UITheme::MUTED));
  _status->name = "Status";
  _status->set_wrap(Wrap::words);
  _confirm =
      &content->adopt(UITheme::button(tr("name_prompt.confirm"), UITheme::BUTTON_PRIMARY, [this] { _submit(); }));
  _confirm->name = "ConfirmName";
  _confirm->set_minimum({0, 60});
  _confirm->override_font_size("font_size", 22);
  _check();
}

void NamePrompt::ready() { open_view(); }

void NamePrompt::_tell(const std::string& text, bool error) {
  _status->set_text(text);
  _status->override_color("font_color", error ? UITheme::ENEMY : UITheme::MUTED);
}

// A blank name shows the rules, a valid one the approval, any other its own problem. While a
// request runs, typing can't enable the button again.
void NamePrompt::_check() {
  const std::string problem = AuthService::username_problem(_name->text());
  _tell(tr(trim(_name->text()).empty() ? "profile.name_rules"
           : problem.empty()           ? "profile.name_ok"
                                       : problem),
        !problem.empty());
  _confirm->set_disabled(_busy || !problem.empty());
}

void NamePrompt::_submit() {
  start([this]() -> Task<> {
    Task<bool> confirming = confirm();
    co_await confirming;
  });
}

// The Enter key gets here even when the button is disabled, so the conditions are tested again.
Task<bool> NamePrompt::confirm() {
  if (_busy || !AuthService::username_problem(_name->text()).empty()) co_return false;
  _busy = true;
  _confirm->set_disabled(true);
  _tell(tr("profile.name_saving"), false);
  // _busy is cleared first so that _check can enable the button, and the reason is told last
  // because _check writes its own text to the status.
  const auto refuse = [this](const std::string& why) {
    _busy = false;
    _check();
    _tell(why, true);
    return false;
  };

  Task<UsernameChange> changing = AuthService::change_username(_name->text(), _password->text());
  const UsernameChange change = co_await changing;
  // Marks the password before the message is shown; the refusal itself follows below, as the
  // status is not a saved one.
  if (change.result.error_code() == AccountScreen::WRONG_PASSWORD) AccountScreen::ask_again(*_password);
  if (change.status != UsernameChange::saved && change.status != UsernameChange::unchanged)
    co_return refuse(change.status == UsernameChange::failed ? AccountScreen::message_for(change.result)
                                                             : tr("profile.name_sign_in"));
  // A name that was left as it is goes on to this step too. If the step fails, the next try passes
  // through change_username again.
  Task<EconomyOutcome> keeping = Economy::confirm_name();
  const EconomyOutcome kept = co_await keeping;
  if (!kept.ok) co_return refuse(ItemTexts::message_for(kept.code, kept.message));
  // Listeners run while the prompt still exists. _busy stays set, so nothing can be submitted
  // until it is gone.
  confirmed.emit();
  free_later();
  co_return true;
}

}  // namespace qm
