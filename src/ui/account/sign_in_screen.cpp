/*
 * Builds the sign-in forms and buttons, shows those that fit the current session, and reports how
 * an attempt is going. ready() fixes the order: the client first, then the derived screen's
 * _build, then _render, which needs the parts that _build made, and _load last. An attempt starts
 * with _begin, which locks the buttons and remembers its form in _sent, and _tell and _refuse
 * place their text by that form. _render derives visibility and wording afresh from the session,
 * so it has to run after each change of it.
 */
#include "ui/account/sign_in_screen.h"

#include <algorithm>

#include "core/i18n.h"
#include "ui/detail/sign_out_prompt.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr std::string_view ACTION = "account_action";  // marks the buttons that are disabled during an attempt
constexpr float FIELD_HEIGHT = 50;

}  // namespace

void SignInScreen::ready() {
  I18n::start();
  dress();
  // A client that was set beforehand becomes the one AuthService uses; otherwise the screen takes
  // the one AuthService has. Both work on the same client from here on.
  if (auth)
    AuthService::install(auth);
  else
    auth = AuthService::client();
  _build();
  _prompt = &add<SignOutPrompt>();
  // Runs what _ask_before stored. An attempt may have begun while the prompt was open, and a
  // second one must not start beside it.
  _prompt->confirmed.connect([this] {
    if (!_busy) _leaving();
  });
  // Empties the profile and _sent before telling, so that the message goes to the status line's
  // own place and _render no longer sees the old account.
  _session_lost = auth->session_lost.add([this] {
    AuthService::profile = Json::object();
    _sent = nullptr;
    _tell(tr("account.session_ended_sign_again"), true);
    _render();
  });
  _render();
  UIMotion::enter_buttons(*this);
  start(_load());
}

// Ends a waiting provider sign-in before the scene changes, so that it doesn't run on behind the
// next one.
bool SignInScreen::cancelled() {
  _cancel_google();
  go(AuthService::return_scene);
  return true;
}

// Parts

Button& SignInScreen::_add_action(Node& parent, std::string_view key, std::string_view variant,
                                  std::function<void()> pressed) {
  Button& button = parent.adopt(UITheme::button(tr(key), variant, std::move(pressed)));
  // "account.sign" gives the name "sign". A key without a dot is kept whole, because npos + 1 is
  // 0.
  button.name = key.substr(key.find('.') + 1);
  button.set_minimum({0, 52});
  // _set_busy finds the buttons to lock by this mark, so a button that starts an attempt should be
  // made here.
  button.set_mark(ACTION, true);
  return button;
}

TextField& SignInScreen::_add_field(Node& parent, std::string_view placeholder, bool masked) {
  auto& field = parent.add<TextField>("", tr(placeholder));
  field.name = placeholder.substr(placeholder.find('.') + 1);
  field.set_masked(masked);
  field.set_minimum({0, TouchKit::scaled_whole(FIELD_HEIGHT)});
  field.expand(true, false);
  // The first change after a refused field takes the message away. Progress and success texts
  // stay, as _refused is false for them.
  field.on_changed.connect([this](const std::string&) {
    if (_refused) _tell("");
  });
  return field;
}

void SignInScreen::_add_status(Node& parent) {
  _status = &parent.adopt(UITheme::text_label("", 19, UITheme::ACCENT));
  _status->name = "Status";
  _status->set_wrap(Wrap::words);
  _status->hide();
}

void SignInScreen::_add_sign_in(Node& parent) {
  _sign_in = &parent.add<Column>(_line_gap);
  _sign_in->adopt(UITheme::text_label(tr("account.sign_with_email_or_username"), 18, UITheme::TEXT, 700));
  _identifier = &_add_field(*_sign_in, "account.email_or_username");
  _password = &_add_field(*_sign_in, "account.password", true);
  _add_action(*_sign_in, "account.sign", UITheme::BUTTON_SECONDARY, [this] { _submit_sign_in(); });
  // Enter moves from the name to the password, and from there it submits the form.
  _identifier->on_submitted.connect([this](const std::string&) { FocusKit::grab(_password); });
  _password->on_submitted.connect([this](const std::string&) { _submit_sign_in(); });
}

void SignInScreen::_add_create(Node& parent, float title_size, int columns) {
  _create = &parent.add<Column>(_line_gap);
  // Left empty here, because its wording depends on the session and _render sets it.
  _create_title = &_create->adopt(UITheme::text_label("", title_size, UITheme::TEXT, 700));
  _create_title->set_wrap(Wrap::words);
  auto& fields = _create->add<Grid>(columns, 14.0f, _line_gap);
  _email = &_add_field(fields, "account.email");
  _username = &_add_field(fields, "account.username");
  _new_password = &_add_field(fields, "account.password", true);
  _repeated = &_add_field(fields, "account.confirm_password", true);
  _create_button =
      &_add_action(*_create, "account.create_account", UITheme::BUTTON_SECONDARY, [this] { _submit_account(); });
  TextField* const order[] = {_email, _username, _new_password, _repeated};
  // Links each field to the one after it: three links for four fields. The last field submits
  // instead.
  for (size_t i = 0; i + 1 < std::size(order); ++i)
    order[i]->on_submitted.connect([next = order[i + 1]](const std::string&) { FocusKit::grab(next); });
  _repeated->on_submitted.connect([this](const std::string&) { _submit_account(); });
}

void SignInScreen::_add_replace(Node& parent) {
  _replace = &parent.add<Column>(_line_gap);
  _replace->adopt(UITheme::text_label(tr("account.account_signed_too_many_devices"), 18, UITheme::TEXT, 700));
  _devices = &_replace->add<DropDown>();
  _devices->name = "Devices";
  _devices->set_minimum({0, TouchKit::scaled_whole(FIELD_HEIGHT)});
  _add_action(*_replace, "account.replace_sign", UITheme::BUTTON_SECONDARY, [this] { _replace_device(); });
  // Stays hidden until _offer_replacement has filled the list, and _finish hides it again after a
  // success.
  _replace->hide();
}

void SignInScreen::_add_steam_and_google(Node& parent) {
  // A guest whom the service did not answer at the start would get another account.
  const auto enter = [this](const std::function<void()>& way) {
    // The way is passed on as a function, so nothing has started yet if the player declines.
    auth->store.guest && !auth->is_signed_in() ? _ask_before(way, true) : way();
  };
  _steam = &_add_action(parent, "account.continue_with_steam", UITheme::BUTTON_SECONDARY,
                        [this, enter] { enter([this] { start(_use_steam()); }); });
  _google = &_add_action(parent, "account.sign_with_google", UITheme::BUTTON_SECONDARY,
                         [this, enter] { enter([this] { start(_use_google()); }); });
  for (Button* button : {_steam, _google}) button->expand(true, false);
}

void SignInScreen::_add_guest(Node& parent) {
  _guest = &_add_action(parent, "account.continue_as_guest", UITheme::BUTTON_SECONDARY, [this] { _enter_as_guest(); });
}

void SignInScreen::_add_cancel(Node& parent) {
  // Made without _add_action and so without its mark: it has to stay usable while an attempt has
  // locked the others.
  _cancel = &parent.adopt(UITheme::button(tr("account.cancel"), UITheme::BUTTON_GHOST, [this] { _cancel_google(); }));
  _cancel->name = "Cancel";
  _cancel->set_minimum({170, 46});
  _cancel->fit(Fit::center, Fit::center);
  _cancel->hide();
}

// What they show

const Json& SignInScreen::_identities() {
  // The function returns a reference, so the empty list has to outlive the call. Without an
  // account id the profile is not consulted.
  static const Json NONE = Json::array();
  return AuthService::account_id().empty() ? NONE : get_list(AuthService::profile, "identities");
}

bool SignInScreen::_has_login(std::string_view provider) {
  const Json& all = _identities();
  return std::any_of(all.begin(), all.end(),
                     [provider](const Json& identity) { return get_text(identity, "provider") == provider; });
}

void SignInScreen::_render() {
  // A signed-in guest without a password login sees the sign-in form and the create form, the
  // latter worded as adding a login that keeps the progress. The guest and Steam buttons are
  // hidden, as a session exists.
  const bool signed_in = auth->is_signed_in(), guest = signed_in && AuthService::is_guest();
  _sign_in->set_visible(!signed_in || guest);
  _create->set_visible(!signed_in || !_has_login("password"));
  _create_title->set_text(tr(!signed_in ? "account.create_account"
                             : guest    ? "account.create_account_keeps_guest_progress"
                                        : "account.add_email_password"));
  _create_button->set_text(tr(signed_in ? "account.add_email_password" : "account.create_account"));
  _guest->set_visible(!signed_in);
  _steam->set_visible(!signed_in && steam->available());
  _google->set_visible(_has_google && (!signed_in || !_has_login(AuthService::social_provider())));
  _google->set_text(tr(_google_failed ? "account.google_retry"
                       : signed_in    ? "account.link_google"
                                      : "account.sign_with_google"));
}

// On phones the forms are longer than the window, so the status stands above the button of the form that it is about.
void SignInScreen::_place_status() {
  // Before the first move the status is still where _build put it, so its parent is its home.
  // Afterwards _status_home holds it.
  Node* home = _status_home ? _status_home : _status->parent();
  Node* place = _sent ? _sent : home;
  if (_status->parent() == place) return;
  // Must happen before the detach below, which would lose the place to return to.
  if (!_status_home) _status_home = home, _status_place = _status->index();
  // The last child of a form is its button. The create form has a title, a grid and a button, so
  // the status goes in at index 2 and pushes the button down.
  place->adopt(_status->detach(), _sent ? static_cast<int>(_sent->children().size()) - 1 : _status_place);
}

void SignInScreen::_tell(const std::string& text, bool error) {
  _refused = false;
  // An empty text also forgets the form, so the hidden status returns to its home.
  if (text.empty()) _sent = nullptr;
  _place_status();
  _status->set_text(text);
  _status->override_color("font_color", error ? UITheme::ENEMY : UITheme::ACCENT);
  _status->set_visible(!text.empty());
}

void SignInScreen::_refuse(const std::string& text, TextField* wrong) {
  _tell(text, true);
  // Set after _tell, which resets it. A refusal without a field leaves it false, so typing doesn't
  // remove that message.
  _refused = wrong;
  if (wrong) ask_again(*wrong);
  // Waits a frame so that the status, just moved and filled, is part of the layout when the form
  // is scrolled into view.
  next_frame_call([this] {  // in a tall window the form's end may lie below the edge, and the text with it
    if (auto* page = _sent ? _sent->ancestor<Scroll>() : nullptr) page->bring_into_view(*_sent);
  });
}

void SignInScreen::ask_again(TextField& wrong) {
  if (TouchKit::is_touch()) return;  // the keyboard would cover the message
  wrong.grab_focus();
  wrong.select_all();
}

void SignInScreen::_set_busy(bool on) {
  _busy = on;
  // Looks through the buttons that exist at this moment; one added during an attempt would not be
  // locked.
  for (Button* button : all<Button>())
    if (button->has_mark(ACTION)) button->set_disabled(on);
}

// Keeps the action until the prompt is confirmed. One is held at a time, so a later call replaces
// it.
void SignInScreen::_ask_before(std::function<void()> leaving, bool guest) {
  _leaving = std::move(leaving);
  _prompt->open(guest);
}

void SignInScreen::_begin(std::string_view key, Column* form) {
  // Comes before _tell, which places the text by it. Without a form the text appears at the status
  // line's home.
  _sent = form;
  _set_busy(true);
  _tell(tr(key));
}

}  // namespace qm
