// Signing in on a provider's page, or adding that provider to the account.
//
// A web page may open a tab only during a press, before any wait. So the sign-in is prepared ahead there, and the press
// finds an address to open. Where no tab can open, the provider's page replaces the game's, and the game finishes the
// sign-in when it starts again.
#include "base/clock.h"
#include "base/text.h"
#include "ui/account/sign_in_screen.h"

namespace qm {

namespace {

constexpr double GOOGLE_SECONDS = 300;
constexpr double PREPARED_SECONDS = 240, PREPARED_MARGIN = 30;  // the latter before the service's own end

// A sign-in that began on a page for another account's device
bool is_foreign_device(const QKHttpResult& result) {
  return result.error_code() == "OAUTH_FLOW_INVALID" &&
         lower(result.message()).find("another account") != std::string::npos;
}

// Taken when a sign-in is prepared and compared again at the press and after a restart, because
// the player may have signed in or out in between.
std::string purpose_of(const QKAuthClient& auth) { return auth.is_signed_in() ? "link" : "login"; }

}  // namespace

// Starts a flow ahead of the press and keeps its address and state in _prepared. It gives up
// silently on any failure; _use_google then finds no address and runs the whole flow itself.
Task<> SignInScreen::_prepare_google() {
  if (!web_launcher || web_launcher->is_standalone() || _busy || !_google->visible()) co_return;
  const std::string purpose = purpose_of(*auth);
  const auto flow = std::make_shared<QKOAuthFlow>(auth);
  Task<QKHttpResult> starting = flow->start(AuthService::social_provider(), purpose);
  const QKHttpResult begun = co_await starting;
  const std::string url = get_text(begun.object(), "authorizationUrl");
  if (!begun.is_success() || flow->last_state.empty() || !QKOAuthFlow::is_openable(url)) co_return;
  // The earlier of two ends counts. If the service's end is 200 seconds away, the address is used
  // for 170; if it is 600 away, for 240. Without a readable expiresAt the 240 seconds stand alone.
  double valid_until = unix_time() + PREPARED_SECONDS;
  if (const double ends = time_of(get_text(begun.object(), "expiresAt")); ends > 0)
    valid_until = std::min(valid_until, ends - PREPARED_MARGIN);
  _prepared = {url, flow->last_state, purpose, valid_until};
}

Task<> SignInScreen::_use_google() {
  if (_busy) co_return;
  const std::string provider = AuthService::social_provider(), purpose = purpose_of(*auth);
  // Taking it out of _prepared means that an address serves one press at most, even if the attempt
  // fails.
  Prepared ready = std::exchange(_prepared, {});
  if (ready.purpose != purpose || unix_time() >= ready.valid_until) ready = {};
  // No co_await may come before this call, or the press no longer counts. A filled address comes
  // from _prepare_google, which returns early without web_launcher, so the pointer needs no test
  // here.
  if (!ready.url.empty() && !web_launcher->open_now(ready.url))
    web_launcher->navigate(ready.url, ready.state, provider, purpose);

  _google_failed = false;
  _begin(web_launcher ? "account.google_return_to_game" : "account.finish_google_login_browser");
  const auto flow = _oauth = std::make_shared<QKOAuthFlow>(auth);
  // The lambda holds the flow as a plain pointer, since the flow owns the lambda and a shared
  // pointer would keep both alive for good.
  flow->opener = [this, flow = flow.get(), provider, purpose](const std::string& url) {
    _cancel->show();
    web_launcher ? web_launcher->open_url(url, flow->last_state, provider, purpose) : opener(url);
  };
  if (!ready.url.empty()) _cancel->show();
  Task<QKHttpResult> running = ready.url.empty() ? flow->run(provider, GOOGLE_SECONDS, purpose)
                                                 : flow->await_page(provider, ready.state, GOOGLE_SECONDS, purpose);
  const QKHttpResult result = co_await running;
  if (web_launcher) web_launcher->finish();
  Task<> ending = _end_google(flow, provider, purpose == "link", true, result);
  co_await ending;
}

// Returns true when a sign-in left over from before the restart was taken up, whether or not it
// succeeded, and false when there was none to finish.
Task<bool> SignInScreen::_resume_google() {
  const Json left = web_launcher ? web_launcher->pending(GOOGLE_SECONDS) : Json::object();
  if (left.empty()) co_return false;
  const std::string purpose = get_text(left, "purpose") == "link" ? "link" : "login";
  // A "link" begun while signed in has no account to join if the session is gone by now, so it is
  // dropped.
  if (purpose != purpose_of(*auth)) {
    web_launcher->clear_pending();
    co_return false;
  }
  _begin("account.google_finishing");
  _cancel->show();
  const auto flow = _oauth = std::make_shared<QKOAuthFlow>(auth);
  const std::string provider = get_text(left, "provider", AuthService::social_provider());
  Task<QKHttpResult> running = flow->await_page(provider, get_text(left, "state"), GOOGLE_SECONDS, purpose);
  const QKHttpResult result = co_await running;
  web_launcher->clear_pending();
  Task<> ending = _end_google(flow, provider, purpose == "link", false, result);
  co_await ending;
  co_return true;
}

Task<> SignInScreen::_end_google(std::shared_ptr<QKOAuthFlow> flow, std::string provider, bool links, bool may_replace,
                                 QKHttpResult result) {
  const std::string_view success = links ? "account.google_linked" : "account.signed_with_google";
  _cancel->hide();
  // Shares ownership of the flow, because _offer_replacement may keep this function until the
  // player has chosen a device, long after this coroutine has ended.
  const Replacing complete = [flow, provider](std::string device) {
    return flow->complete(provider, flow->last_state, std::move(device));
  };
  // The sign-in is completed once more under a new installation. Links are left out, as they
  // depend on the session that is already there.
  if (!links && !auth->is_signed_in() && (is_foreign_device(result) || result.error_code() == "INSTALLATION_REVOKED")) {
    auth->reset_installation();
    Task<QKHttpResult> again = complete("");
    result = co_await again;
  }
  // When the devices are offered, _offer_replacement has already ended the busy state and told the
  // player, so _finish must not run.
  if (!links && may_replace && _offer_replacement(result, complete, success)) co_return;
  _google_failed = !result.is_success();
  _finish(result, success);
  // Comes after _finish, which clears _busy and renders the button again; _prepare_google returns
  // at once while the screen is busy or the button is hidden.
  if (_google_failed) start(_prepare_google());
}

void SignInScreen::_cancel_google() {
  if (_oauth) _oauth->cancel();
}

}  // namespace qm
