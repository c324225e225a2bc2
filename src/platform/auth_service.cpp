#include "platform/auth_service.h"

#include <algorithm>

#include "base/platform.h"
#include "base/text.h"
#include "core/player/cosmetics.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "platform/account_sync.h"

namespace qm {

std::string AuthService::return_scene(MENU_SCENE), AuthService::player_name;
Json AuthService::profile = Json::object();

namespace {

std::shared_ptr<QKAuthClient>& current() {
  static std::shared_ptr<QKAuthClient> client;
  static const bool registered = (on_reset([] {
                                    AuthService::reset();
                                    AuthService::return_scene = AuthService::MENU_SCENE;
                                  }),
                                  true);
  (void)registered;
  return client;
}

// For tasks that outlive the screen that signed in
TaskScope& background() {
  static auto* scope = new TaskScope;  // lives as long as the program
  return *scope;
}

void forget_player() {
  AuthService::profile = Json::object();
  AuthService::player_name.clear();
  Economy::forget();
}

Task<QKHttpResult> send_as_player(std::string method, std::string path, Json body) {
  const auto client = AuthService::client();
  QKHttpResult result = co_await client->request(std::move(method), std::move(path), std::move(body), {false});
  co_return result;
}

}  // namespace

// The account client

std::shared_ptr<QKAuthClient> AuthService::client() {
  if (!current()) {
    const auto made = QKAuthClient::create(AUTH_KEY);
    made->store.persist_refresh_token = true;
    install(made);
  }
  return current();
}

bool AuthService::has_client() { return current() != nullptr; }

void AuthService::install(std::shared_ptr<QKAuthClient> client) {
  if (current()) current()->on_session_changed = nullptr;
  current() = std::move(client);
  current()->on_session_changed = forget_player;
  static Listening session_lost;
  session_lost = current()->session_lost.add([] { Economy::set_collection({}); });  // the open screen hears of it
  profile = Json::object();
  player_name.clear();
  Economy::signed_member_answer = [] { return _is_signed_in() && !is_guest(); };
  Economy::account_id_answer = [] { return has_client() ? current()->account_id() : ""; };
  Economy::send = send_as_player;
}

void AuthService::reset() {
  background().stop_all();
  AccountSync::stop();
  if (current()) current()->on_session_changed = nullptr;
  current() = nullptr;
  forget_player();
}

bool AuthService::_is_signed_in() { return has_client() && current()->is_signed_in(); }

// The account

Task<QKHttpResult> AuthService::refresh_profile() {
  const auto client = AuthService::client();
  const std::string account = client->account_id();
  const auto is_same_player = [client, account] { return client == current() && client->account_id() == account; };
  QKHttpResult result = co_await QKAccountApi(client).me();
  if (!result.is_success() || !is_same_player()) co_return result;
  profile = result.object();
  AccountSync::claim();

  const QKHttpResult player = co_await client->request("GET", std::string(PROFILE_PATH));
  if (!is_same_player()) co_return result;
  player_name = trim(get_text(player.object(), "username"));
  if (!player.is_success()) co_return result;
  _adopt_cosmetics(player.object());
  AccountSync::start();
  background().start([]() -> Task<> { co_await AccountSync::sync_all(); });
  background().start([]() -> Task<> { co_await Economy::refresh(); });
  co_return result;
}

std::string AuthService::account_id() {
  const std::string id = has_client() ? current()->account_id() : "";
  return get_text(profile, "accountId") == id ? id : "";
}

bool AuthService::is_guest() {
  const auto client = AuthService::client();
  const Json* told = account_id().empty() ? nullptr : find(profile, "isGuest");
  return told ? *told == true : get_bool(client->session_info(), "isGuest");
}

std::string AuthService::display_name() {
  const std::string id = client()->account_id();
  if (!account_id().empty())
    for (const std::string& name :
         {get_text(profile, "username"), get_text(profile, "email"), player_name, identity_email()})
      if (!name.empty()) return name;
  return cut(id, 0, 8);
}

std::string AuthService::identity_email() {
  for (const Json& identity : get_list(profile, "identities"))
    if (const std::string email(trim(get_text(identity, "email"))); !email.empty()) return email;
  return "";
}

bool AuthService::has_password_login() {
  const Json& identities = get_list(profile, "identities");
  return std::any_of(identities.begin(), identities.end(),
                     [](const Json& identity) { return get_text(identity, "provider") == "password"; });
}

std::string AuthService::social_provider() {
  return MatchConfig::social_provider.empty() ? "google" : MatchConfig::social_provider;
}

// Card back and avatar

std::string AuthService::card_back() { return Cosmetics::sanitize_card_back(get_text(profile, "cardBack")); }
std::string AuthService::avatar() { return Cosmetics::sanitize_avatar(get_text(profile, "avatar")); }
bool AuthService::has_server_cosmetics() { return find(profile, "cardBack") || find(profile, "avatar"); }

void AuthService::_adopt_cosmetics(const Json& player) {
  const Json *back = find(player, "cardBack"), *picture = find(player, "avatar");
  if (!back && !picture) return;
  const WornCosmetics here = MatchConfig::my_cosmetics();
  profile["cardBack"] = back ? Cosmetics::sanitize_card_back(*back) : here.card_back;
  profile["avatar"] = picture ? Cosmetics::sanitize_avatar(*picture) : here.avatar;
  MatchConfig::save_cosmetics(profile["cardBack"], profile["avatar"]);
}

Task<ProfileSave> AuthService::set_profile(std::string card_back, std::string avatar) {
  const WornCosmetics chosen = {Cosmetics::sanitize_card_back(card_back), Cosmetics::sanitize_avatar(avatar)};
  MatchConfig::save_cosmetics(chosen.card_back, chosen.avatar);
  if (!_is_signed_in()) co_return ProfileSave{};
  const auto client = AuthService::client();
  const std::string account = client->account_id();
  Json body = {{"cardBack", chosen.card_back}, {"avatar", chosen.avatar}};
  QKHttpResult result = co_await client->request("PATCH", std::string(PROFILE_PATH), std::move(body), {false});
  client->http.invalidate_prefix(PROFILE_PATH);
  if (!result.is_success()) co_return ProfileSave{ProfileSave::failed, result};
  if (client == current() && client->account_id() == account) _adopt_cosmetics(result.object());
  co_return ProfileSave{ProfileSave::saved, result};
}

// The name

std::string AuthService::normalize_username(std::string_view name) { return lower(trim(name)); }

std::string AuthService::username_problem(std::string_view name) {
  const std::string wanted = normalize_username(name);
  const size_t characters = length(wanted);
  if (characters < USERNAME_MIN || characters > USERNAME_MAX) return "profile.name_length";
  const bool fits = std::all_of(wanted.begin(), wanted.end(),
                                [](char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_'; });
  return fits ? "" : "profile.name_chars";
}

Task<UsernameChange> AuthService::change_username(std::string name, std::string current_password) {
  const std::string wanted = normalize_username(name);
  if (const std::string problem = username_problem(wanted); !problem.empty())
    co_return UsernameChange{UsernameChange::invalid, {}, problem, ""};
  if (!_is_signed_in()) co_return UsernameChange{UsernameChange::offline, {}, "", ""};
  if (wanted == trim(get_text(profile, "username"))) co_return UsernameChange{UsernameChange::unchanged, {}, "", ""};
  const auto client = AuthService::client();
  QKHttpResult result = co_await QKAccountApi(client).update_username(wanted, current_password);
  if (!result.is_success()) co_return UsernameChange{UsernameChange::failed, result, "", ""};
  client->http.invalidate_prefix(PROFILE_PATH);
  if (client == current()) profile["username"] = wanted;
  co_await refresh_profile();
  co_return UsernameChange{UsernameChange::saved, result, "", wanted};
}

}  // namespace qm
