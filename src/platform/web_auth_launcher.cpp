#include "platform/web_auth_launcher.h"

#include "base/clock.h"
#include "base/page.h"
#include "platform/qk_oauth_flow.h"

namespace qm {

namespace {

// A small function that answers a plain value, whatever the browser refuses.
std::string ask(const std::string& body) {
  return run_in_page("(function () { try { " + body + " } catch (refused) { return ''; } })()");
}
std::string pending_key() { return in_script(WebAuthLauncher::PENDING_KEY); }

}  // namespace

std::unique_ptr<WebAuthLauncher> WebAuthLauncher::create() {
  return has_page() ? std::make_unique<WebAuthLauncher>() : nullptr;
}

bool WebAuthLauncher::is_standalone() const {
  return ask("return navigator.standalone === true || matchMedia('(display-mode: standalone)').matches;") == "true";
}

bool WebAuthLauncher::open_now(const std::string& url) const {
  return QKOAuthFlow::is_openable(url) && ask("return !!window.open(" + in_script(url) + ", '_blank');") == "true";
}

void WebAuthLauncher::navigate(const std::string& url, const std::string& state, const std::string& provider,
                               const std::string& purpose) const {
  if (!QKOAuthFlow::is_openable(url)) return;
  save_pending(state, provider, purpose);
  ask("window.location.href = " + in_script(url) + ";");
}

void WebAuthLauncher::open_url(const std::string& url, const std::string& state, const std::string& provider,
                               const std::string& purpose) const {
  if (is_standalone() || !open_now(url)) navigate(url, state, provider, purpose);
}

void WebAuthLauncher::save_pending(const std::string& state, const std::string& provider,
                                   const std::string& purpose) const {
  const Json record = {{"state", state}, {"provider", provider}, {"purpose", purpose}, {"at", unix_time()}};
  ask("localStorage.setItem(" + pending_key() + ", " + in_script(write_json(record)) + ");");
}

Json WebAuthLauncher::pending(double greatest_age) const {
  const std::string text = ask("return localStorage.getItem(" + pending_key() + ") || '';");
  if (text.empty()) return Json::object();
  Json record = parse_json(text);
  if (record.is_object() && !get_text(record, "state").empty() && unix_time() - get_real(record, "at") <= greatest_age)
    return record;
  clear_pending();
  return Json::object();
}

void WebAuthLauncher::clear_pending() const { ask("localStorage.removeItem(" + pending_key() + ");"); }

}  // namespace qm
