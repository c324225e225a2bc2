// Base of the account screen and of the gate before the menu: the forms and buttons to sign in with, and what they do.
// Each screen arranges them in its own way.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "platform/auth_service.h"
#include "platform/qk_oauth_flow.h"
#include "platform/steam_platform.h"
#include "platform/web_auth_launcher.h"
#include "scene/widgets.h"
#include "ui/toolkit/screen.h"

namespace qm {

class SignOutPrompt;

class SignInScreen : public Screen {
 public:
  explicit SignInScreen(float portrait_width = 0) : Screen(portrait_width) {}

  // Services. Set them before the screen is shown.
  std::shared_ptr<QKAuthClient> auth;  // replaces the client of AuthService; null keeps that
  std::shared_ptr<SteamPlatform> steam = SteamPlatform::instance();
  std::function<void(const std::string& url)> opener = QKOAuthFlow::open_authorization_url;
  std::shared_ptr<WebAuthLauncher> web_launcher = WebAuthLauncher::create();  // the opener of a web page, else null

  void ready() override;
  bool cancelled() override;

  // For every screen that asks the account service
  static std::string message_for(const QKHttpResult& failure);
  static std::string provider_label(std::string_view provider);
  static constexpr std::string_view WRONG_PASSWORD = "INVALID_CREDENTIALS";  // its error code
  static void ask_again(TextField& wrong);  // selects the field's text, so that typing replaces it
  using Attempt = std::function<Task<QKHttpResult>()>;
  // Runs `attempt`. When this device has been signed out for good, makes it a new one and tries once more.
  static Task<QKHttpResult> on_a_live_device(std::shared_ptr<QKAuthClient> client, Attempt attempt);

 protected:
  // What each screen defines
  virtual void _build() = 0;
  virtual void _render();                                  // shows what fits the present account
  virtual Task<> _load() = 0;                              // runs first
  virtual void _after_login(const std::string& told) = 0;  // the account is another one, or has changed

  // Parts. Each call makes one and remembers its controls.
  void _add_status(Node& parent);
  void _add_sign_in(Node& parent);
  void _add_create(Node& parent, float title_size, int columns);
  void _add_replace(Node& parent);
  void _add_steam_and_google(Node& parent);
  void _add_guest(Node& parent);
  void _add_cancel(Node& parent);  // while a provider's page is open
  Button& _add_action(Node& parent, std::string_view key, std::string_view variant, std::function<void()> pressed);
  TextField& _add_field(Node& parent, std::string_view placeholder, bool masked = false);
  float _line_gap = 8;  // in forms that are added after this is set

  // Attempts. Only one runs at a time; until it ends, all action buttons are disabled.
  bool busy() const { return _busy; }
  void _set_busy(bool on);
  void _begin(std::string_view key, Column* form = nullptr);    // `form`: the one that was sent, if any
  void _ask_before(std::function<void()> leaving, bool guest);  // a guest would lose the account
  void _tell(const std::string& text, bool error = false);
  void _refuse(const std::string& text, TextField* wrong);  // keeps all that was typed
  void _try(Attempt attempt, std::string_view success);
  void _finish(const QKHttpResult& result, std::string_view success);
  TextField* _wrong_field(const std::string& code) const;  // the field that a refusal is about, or null
  Task<QKHttpResult> _ask_service();                       // whether it answers, and which ways to sign in it has
  Task<> _use_steam();
  void _cancel_google();
  Task<> _prepare_google();          // in a web page: the next press opens the provider's page at once
  Task<bool> _resume_google();       // finishes a sign-in that left the game's page; false when there is none
  static const Json& _identities();  // the account's ways to sign in; empty until its profile has loaded
  static bool _has_login(std::string_view provider);

  Label *_status = nullptr, *_create_title = nullptr;  // _status moves into the form that was sent
  Column *_sign_in = nullptr, *_create = nullptr, *_replace = nullptr;
  TextField *_identifier = nullptr, *_current_password = nullptr;
  Button *_steam = nullptr, *_google = nullptr, *_guest = nullptr, *_cancel = nullptr, *_create_button = nullptr;

 private:
  // Repeats a sign-in in place of another device
  using Replacing = std::function<Task<QKHttpResult>(std::string device)>;
  void _place_status();
  void _submit_sign_in();
  void _log_in(std::string who, std::string password);
  void _submit_account();
  void _enter_as_guest();
  bool _offer_replacement(const QKHttpResult& refusal, Replacing again, std::string_view success);
  void _replace_device();
  Task<> _use_google();
  Task<> _end_google(std::shared_ptr<QKOAuthFlow> flow, std::string provider, bool links, bool may_replace,
                     QKHttpResult result);

  TextField *_password = nullptr, *_email = nullptr, *_username = nullptr, *_new_password = nullptr,
            *_repeated = nullptr;
  DropDown* _devices = nullptr;
  Node* _status_home = nullptr;
  int _status_place = 0;
  Column* _sent = nullptr;
  Replacing _pending_replace;
  std::string_view _pending_success;
  std::shared_ptr<QKOAuthFlow> _oauth;  // the last one
  struct Prepared {                     // a page that waits to be opened
    std::string url, state, purpose;
    double valid_until = 0;
  };
  Prepared _prepared;
  bool _busy = false, _google_failed = false, _has_google = false;
  bool _refused = false;  // because of a field's content: the message stays until the player types
  SignOutPrompt* _prompt = nullptr;
  std::function<void()> _leaving;  // runs after a yes to the prompt
  Listening _session_lost;
};

}  // namespace qm
