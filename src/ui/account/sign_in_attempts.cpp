// What happens when a player signs in, creates an account or adds a way to sign in.
#include <algorithm>

#include "base/text.h"
#include "core/i18n.h"
#include "scene/stage.h"
#include "ui/account/sign_in_screen.h"
#include "ui/toolkit/focus_kit.h"

namespace qm {

namespace {

// "Linux - 2027-01-15 (3f9a1c)"
std::string device_label(const Json& device) {
  std::string label = get_text(device, "platform");
  if (label.empty()) label = "?";
  // The first date that is present wins, so the last use goes before the day of creation. The
  // first ten characters of "2027-01-15T08:30:00Z" leave "2027-01-15".
  for (const char* date : {"lastUsedAt", "lastSeenAt", "createdAt"})
    if (const std::string day = cut(get_text(device, date), 0, 10); !day.empty()) {
      label += " - " + day;
      break;
    }
  return label + " (" + cut(get_text(device, "id"), 0, 6) + ")";
}

}  // namespace

// Runs the attempt, and once more with a new installation if the service has revoked this one. A
// client that is signed in keeps its installation and gets the refusal back. The attempt must
// build its request anew on each call, or the second would still carry the old installation.
Task<QKHttpResult> SignInScreen::on_a_live_device(std::shared_ptr<QKAuthClient> client, Attempt attempt) {
  Task<QKHttpResult> first = attempt();
  QKHttpResult result = co_await first;
  if (result.error_code() != "INSTALLATION_REVOKED" || client->is_signed_in()) co_return result;
  client->reset_installation();
  Task<QKHttpResult> second = attempt();
  result = co_await second;
  co_return result;
}

// Runs an attempt and hands its result to _finish. The caller has called _begin before. `success`
// is a text key held as a view across the waits, so it has to point to lasting text such as a
// literal.
void SignInScreen::_try(Attempt attempt, std::string_view success) {
  start([this, attempt = std::move(attempt), success]() -> Task<> {
    // A guest whom the service did not answer before is signed in first: the saved session is the account's only key.
    if (auth->store.guest) {
      // A failed restore ends the attempt only while the store still holds the guest. If the guest
      // is gone from it, there is no session left to protect and the attempt goes ahead.
      Task<QKHttpResult> restoring = auth->restore_session();
      const QKHttpResult restored = co_await restoring;
      if (!restored.is_success() && auth->store.guest) co_return _finish(restored, success);
    }
    Task<QKHttpResult> trying = attempt();
    const QKHttpResult result = co_await trying;
    _finish(result, success);
  });
}

// The common end of an attempt: it frees the buttons, then either shows the refusal at the field
// concerned or clears the form and calls _after_login. _sent must still name the form here,
// because _wrong_field and the place of the message depend on it.
void SignInScreen::_finish(const QKHttpResult& result, std::string_view success) {
  _set_busy(false);
  if (!result.is_success()) {
    TextField* wrong = _wrong_field(result.error_code());
    // For a refused username the local rule is more exact than the service's message. If the name
    // breaks no local rule, as when it is already taken, the service's message is shown.
    const std::string rule = wrong && wrong == _username ? AuthService::username_problem(wrong->text()) : "";
    _refuse(rule.empty() ? message_for(result) : tr(rule), wrong);
    return _render();
  }
  // A screen need not have every one of these fields, hence the test for null.
  for (TextField* field : {_password, _new_password, _repeated, _current_password})
    if (field) field->set_text("");
  _replace->hide();
  _pending_replace = nullptr;
  _sent = nullptr;
  // The profile may belong to the account from before, so it is emptied before _after_login runs.
  AuthService::profile = Json::object();
  _after_login(tr(success));
}

// Finds the field to blame for an error code, or null if none fits. The same code for a wrong
// password means the sign-in form's field when that form was sent, and the current password
// otherwise.
TextField* SignInScreen::_wrong_field(const std::string& code) const {
  if (code == WRONG_PASSWORD) return _sent == _sign_in ? _password : _current_password;
  if (_sent != _create) return nullptr;
  if (code == "USERNAME_ALREADY_TAKEN" || code == "INVALID_USERNAME_FORMAT") return _username;
  if (code == "EMAIL_ALREADY_REGISTERED" || code == "INVALID_REQUEST") return _email;
  return code == "WEAK_PASSWORD" ? _new_password : nullptr;
}

// A service that doesn't list its ways to sign in may have all of them.
Task<QKHttpResult> SignInScreen::_ask_service() {
  Task<QKHttpResult> asking = auth->http.get_json("/healthz", {.cache = false, .bearer = false, .silent = true});
  const QKHttpResult health = co_await asking;
  // A null pointer means that the answer has no list, and the button is then shown. A list without
  // the provider hides it, and so does a failed request.
  const Json* logins = qm::find(health.object(), "logins");
  _has_google = health.is_success() && (!logins || std::find(logins->begin(), logins->end(),
                                                             Json(AuthService::social_provider())) != logins->end());
  _render();
  co_return health;
}

// With a password

void SignInScreen::_submit_sign_in() {
  if (_busy) return;
  _sent = _sign_in;
  const std::string who(trim(_identifier->text())), password = _password->text();
  if (who.empty() || password.empty())
    return _refuse(tr("account.fill_all_fields"), who.empty() ? _identifier : _password);
  const auto log_in = [this, who, password] { _log_in(who, password); };
  // A guest who isn't signed in at the moment is known from the store alone. Signing in to another
  // account would leave the guest's behind, so the player is asked first.
  const bool guest = auth->is_signed_in() ? AuthService::is_guest() : auth->store.guest;
  guest ? _ask_before(log_in, true) : log_in();
}

void SignInScreen::_log_in(std::string who, std::string password) {
  _begin("common.signing", _sign_in);
  start([this, who, password]() -> Task<> {
    constexpr std::string_view SUCCESS = "account.signed";
    // Takes the device to replace: empty for the first try, and the chosen id when _replace_device
    // calls it again. It holds its own copies, so later changes to the fields don't matter.
    const Replacing log_in = [client = auth, who, password](std::string device) {
      return client->password_login(who, password, std::move(device));
    };
    Task<QKHttpResult> trying = on_a_live_device(auth, [log_in] { return log_in(""); });
    const QKHttpResult result = co_await trying;
    if (!_offer_replacement(result, log_in, SUCCESS)) _finish(result, SUCCESS);
  });
}

void SignInScreen::_submit_account() {
  if (_busy) return;
  _sent = _create;
  const std::string email(trim(_email->text())), name(trim(_username->text())), password = _new_password->text();
  if (email.empty() || name.empty() || password.empty())
    return _refuse(tr("account.fill_all_fields"), email.empty() ? _email : name.empty() ? _username : _new_password);
  if (password != _repeated->text()) return _refuse(tr("account.passwords_do_not_match"), _repeated);
  _begin("account.creating_account", _create);
  // Kept apart from the linking below, since only a new registration may be repeated under a new
  // installation.
  const Attempt create = [client = auth, email, name, password] { return client->register_(email, name, password); };
  _try(
      [client = auth, email, name, password, create] {
        // Decided when the attempt runs, not when it is built, because _try may first have brought
        // back a guest's session. That guest then gets a password added instead of a second
        // account.
        return client->is_signed_in() ? QKAccountApi(client).link_password(email, name, password)
                                      : on_a_live_device(client, create);
      },
      auth->is_signed_in() ? "account.email_password_added" : "account.account_created");
}

// The account has one device too many: the player chooses which one to replace.

bool SignInScreen::_offer_replacement(const QKHttpResult& refusal, Replacing again, std::string_view success) {
  // Returns true if the refusal came with a list of devices and the choice is now on screen. The
  // caller must then leave out _finish, since the busy state is already over and the attempt is
  // kept in _pending_replace.
  const Json& devices = QKAuthClient::installations_of(refusal);
  if (refusal.is_success() || devices.empty()) return false;
  _devices->clear_entries();
  for (const Json& device : devices) _devices->add_entry(device_label(device), get_text(device, "id"));
  _devices->select(0);
  _pending_replace = std::move(again);
  _pending_success = success;
  _replace->show();
  _set_busy(false);
  _tell(message_for(refusal), true);
  return true;
}

void SignInScreen::_replace_device() {
  const std::string device = _devices->value();
  if (_busy || !_pending_replace || device.empty()) return;
  _begin("common.signing");
  // The lambda holds a copy of the attempt, as _finish empties _pending_replace on success. After
  // a failure it stays, so another device can be tried.
  _try([again = _pending_replace, device] { return again(device); }, _pending_success);
}

// Without one

void SignInScreen::_enter_as_guest() {
  if (_busy) return;
  _begin("common.signing");
  _try(
      [client = auth] {
        // _try may have restored a saved guest just before this; the session is then used again,
        // and no new guest is made.
        return client->is_signed_in() ? client->restore_session()
                                      : on_a_live_device(client, [client] { return client->guest(); });
      },
      "account.signed_as_guest");
}

Task<> SignInScreen::_use_steam() {
  if (_busy || !steam->available()) co_return;
  _begin("common.signing");
  Task<std::string> asking = steam->request_web_ticket();
  const std::string ticket = co_await asking;
  // Without a ticket there is no result for _finish, so the busy state is ended and the screen
  // rendered here.
  if (ticket.empty()) {
    _set_busy(false);
    _tell(tr("account.steam_ticket_failed"), true);
    co_return _render();
  }
  // Names this installation to the service, and the ticket is added to the same body.
  Json body = auth->installation_block();
  body["ticket"] = ticket;
  body["identity"] = SteamPlatform::WEB_IDENTITY;
  Task<QKHttpResult> trying = auth->start_session("/auth/steam", std::move(body));
  const QKHttpResult result = co_await trying;
  _finish(result, "account.signed_with_steam");
}

}  // namespace qm
