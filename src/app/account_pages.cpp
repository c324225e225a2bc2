/*
 * Builds account screens whose requests are answered in memory, so a page can show a guest, a
 * member or a failed connection without a server. Each maker first points the shared
 * QKHttpClient::transport at a canned reply, then creates its screen. The flag `member` decides
 * what the replies say, and it is read when a request arrives, so the last maker to run decides
 * for requests still under way. Sign-in runs as a task that goes on after the screen has been
 * returned.
 */
#include "app/account_pages.h"

#include "app/pages.h"
#include "base/text.h"
#include "core/i18n.h"
#include "ui/account/account_screen.h"
#include "ui/account/auth_gate.h"
#include "ui/account/name_prompt.h"
#include "ui/detail/sign_out_prompt.h"
#include "ui/progress/missions_screen.h"

namespace qm {

namespace {

bool member = false;

Json answer_to(const std::string& path) {
  const char* id = "3f9a1c07d2";
  // Tested by prefix, so every path below /auth/ gets the same session, while the profile below
  // needs an exact match.
  if (starts_with(path, "/auth/"))
    return {{"accountId", id}, {"isGuest", !member}, {"accessToken", "a"}, {"refreshToken", "r"}, {"expiresIn", 900}};
  Json identities = Json::array();
  // A guest keeps the empty array from above, so the field is a list in both cases.
  if (member) identities = {{{"id", "1"}, {"provider", "password"}, {"email", "wren@example.com"}}};
  if (path == "/account")
    return {{"accountId", id}, {"isGuest", !member}, {"username", member ? "Wren" : ""}, {"identities", identities}};
  return Json::object();
}

Task<HttpReply> answer(HttpRequest request) {
  HttpReply reply;
  reply.result = HttpReply::Result::done;
  reply.status = 200;
  reply.body = write_json(answer_to(request.url.substr(request.url.find('/', 8))));
  co_return reply;
}

Task<HttpReply> no_answer(HttpRequest) {
  HttpReply reply;
  reply.result = HttpReply::Result::no_connection;
  co_return reply;
}

// Signs in a sample player without touching the real player's files.
std::unique_ptr<AccountScreen> signed_in_screen(bool as_member) {
  // Static, because the sign-in task must outlive this call.
  static TaskScope scope;
  member = as_member;
  QKHttpClient::transport = answer;
  auto screen = std::make_unique<AccountScreen>();
  screen->auth = QKAuthClient::create(AuthService::AUTH_KEY);
  scope.start([client = screen->auth]() -> Task<> {
    Task<QKHttpResult> entering = client->guest();
    co_await entering;
  });
  return screen;
}

}  // namespace

// Signs in through AuthService::client() and not through a client of a screen's own. The profile
// is asked for only after the guest call has finished. The function itself returns without waiting
// for either.
void sign_in_to_account() {
  static TaskScope scope;
  member = true;
  QKHttpClient::transport = answer;
  scope.start([]() -> Task<> {
    const auto client = AuthService::client();
    Task<QKHttpResult> entering = client->guest();
    co_await entering;
    Task<QKHttpResult> profile = AuthService::refresh_profile();
    co_await profile;
  });
}

namespace {

std::unique_ptr<Control> make_gate_page() {
  QKHttpClient::transport = answer;
  return std::make_unique<AuthGate>();
}

std::unique_ptr<Control> make_gate_offline_page() {
  QKHttpClient::transport = no_answer;
  return std::make_unique<AuthGate>();
}

std::unique_ptr<Control> make_account_visitor_page() {
  QKHttpClient::transport = no_answer;
  return std::make_unique<AccountScreen>();
}
std::unique_ptr<Control> make_account_page() { return signed_in_screen(false); }
std::unique_ptr<Control> make_account_member_page() { return signed_in_screen(true); }

std::unique_ptr<Control> make_sign_out_page() {
  auto screen = signed_in_screen(false);
  // The prompt is looked up when the timer fires, and the result is used unchecked, so the screen
  // must have built it by then.
  screen->after(0.3, [screen = screen.get()] { screen->find_as<SignOutPrompt>("SignOutPrompt")->open(true); });
  return screen;
}

std::unique_ptr<Control> make_name_prompt_page() {
  auto screen = signed_in_screen(true);
  screen->after(0.3, [screen = screen.get()] { screen->add<NamePrompt>(); });
  return screen;
}

std::unique_ptr<Control> make_guest_prompt_page() {
  QKHttpClient::transport = no_answer;
  return std::make_unique<MissionsScreen>();
}

// The "-tall" entries share the makers of the plain ones, so nothing here changes with the shape
// of the window.
const AddPages ACCOUNT_PAGES{
    {"account-gate", "the screen before the menu, without a saved session", make_gate_page, 1.5},
    {"account-gate-tall", "the same, for pictures of tall windows", make_gate_page, 1.5},
    {"account-gate-offline", "the same when no service answers", make_gate_offline_page, 1.5},
    {"account", "the account of a guest", make_account_page, 1.5},
    {"account-tall", "the same, for pictures of tall windows", make_account_page, 1.5},
    {"account-visitor", "the same while nobody is signed in", make_account_visitor_page, 1.5},
    {"account-member", "that of a player with a password", make_account_member_page, 1.5},
    {"sign-out", "the question before a guest signs out", make_sign_out_page, 1.5},
    {"name-prompt", "a member is asked for a name", make_name_prompt_page, 1.5},
    {"guest-prompt", "a screen for members, as a guest sees it", make_guest_prompt_page, 1.5},
};

}  // namespace
}  // namespace qm
