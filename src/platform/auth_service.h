// The one entry to the player's account: who is signed in, under which name, with which card back and avatar. It owns
// the account client; every screen that needs the account comes through here.
//
//   const auto client = AuthService::client();
//   const QKHttpResult result = co_await client->guest();
//   if (result.is_success()) co_await AuthService::refresh_profile();   // also starts sync and collection
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "base/json.h"
#include "base/task.h"
#include "platform/qk_auth_client.h"

namespace qm {

struct UsernameChange {
  enum Status { invalid, offline, unchanged, failed, saved } status = invalid;
  QKHttpResult result;  // of a request
  std::string problem;  // with `invalid`: a translation key
  std::string name;     // with `saved`: as the server keeps it
};

struct ProfileSave {
  enum Status { local, failed, saved } status = local;  // local: nobody is signed in
  QKHttpResult result;
};

class AuthService {
 public:
  // Scenes that the account's screens lead to
  static constexpr std::string_view ONLINE_SCENE = "scenes/online_screen", MENU_SCENE = "scenes/main_menu",
                                    GATE_SCENE = "scenes/auth_gate";
  static std::string return_scene;  // where the account screen goes back to; set by the screen that opens it

  static constexpr std::string_view PROFILE_PATH = "/game/me";
  static constexpr std::string_view AUTH_KEY = "quillmark-game-client";  // a public name, no secret
  static constexpr size_t USERNAME_MIN = 3, USERNAME_MAX = 20;

  // The account client, made on the first call. Call MatchConfig::apply_online_options before that.
  static std::shared_ptr<QKAuthClient> client();
  static bool has_client();
  static void install(std::shared_ptr<QKAuthClient> client);
  static void reset();  // drops the client and all that is known of the player

  // The account, as it was last loaded: accountId, username, email, isGuest, identities {id, provider, email}
  static Json profile;
  static std::string player_name;
  static Task<QKHttpResult> refresh_profile();
  static std::string account_id();  // empty unless the signed-in player's profile is loaded
  static bool is_guest();
  static std::string display_name();
  static std::string identity_email();
  static bool has_password_login();
  static std::string social_provider();

  // Card back and avatar: the server's choice wins over this device's
  static std::string card_back();
  static std::string avatar();
  static bool has_server_cosmetics();
  static Task<ProfileSave> set_profile(std::string card_back, std::string avatar);

  // The name
  static std::string normalize_username(std::string_view name);
  static std::string username_problem(std::string_view name);  // a translation key, or empty
  static Task<UsernameChange> change_username(std::string name, std::string current_password = "");

 private:
  static bool _is_signed_in();
  static void _adopt_cosmetics(const Json& player);
};

}  // namespace qm
