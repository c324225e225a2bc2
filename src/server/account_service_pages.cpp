// Signing in on a provider's page. The only provider here is "stub", a page of our own for developers.
#include "base/clock.h"
#include "base/digest.h"
#include "base/text.h"
#include "server/account_service.h"
#include "server/rules/game_service_rules.h"

namespace qm {

namespace {

constexpr std::string_view PROVIDER = "stub", STATE = "state=", NAME = "name=";

constexpr const char* FORM = R"(<!doctype html><meta charset="utf-8"><title>Quillmark</title>
<form method="post" enctype="text/plain"><h1>Who are you?</h1>
<input name="name" autofocus required pattern="[a-z0-9_]{1,32}"> <button>Sign in</button></form>)";
constexpr const char* DONE = R"(<!doctype html><meta charset="utf-8"><title>Quillmark</title>
<h1>You can return to the game.</h1>)";
// Where the game is a page too: its tab is behind this one, or this page took its place.
constexpr const char* BACK = "<script>opener ? close() : location.replace('/')</script>";
constexpr const char* OVER = R"(<!doctype html><meta charset="utf-8"><title>Quillmark</title>
<h1>This page is no longer valid. Begin again in the game.</h1>)";

std::string state_in(const std::string& query) { return starts_with(query, STATE) ? query.substr(STATE.size()) : ""; }

GameAnswer no_such_visit() { return refusal("OAUTH_FLOW_INVALID", "This sign-in is over.", 400); }

}  // namespace

std::vector<std::string> AccountService::logins() const {
  std::vector<std::string> all = {"guest", "password"};
  if (_options.dev_logins) all.insert(all.end(), {"steam", std::string(PROVIDER)});
  return all;
}

std::map<std::string, AccountService::Visit>::iterator AccountService::_visit(const std::string& state) {
  std::erase_if(_visits, [now = unix_time()](const auto& visit) { return visit.second.until <= now; });
  return _visits.find(state);
}

GameAnswer AccountService::_answer_oauth(const Call& call) {
  if (call.is("GET /auth/oauth/status")) {
    const auto visit = _visit(state_in(call.query));
    if (visit == _visits.end()) return no_such_visit();
    return {200, {{"status", visit->second.name.empty() ? "pending" : "ready"}}};
  }
  if (!_options.dev_logins || get_text(call.body, "provider") != PROVIDER)
    return refusal("FEATURE_DISABLED", "This server does not know the provider.");
  const bool links = get_text(call.body, "purpose") == "link";
  if (links && call.caller.account.empty()) return refusal("UNAUTHENTICATED", "Nobody is signed in.", 401);
  if (call.is("POST /auth/oauth/start")) {
    const std::string state = to_hex(random_bytes(32));
    const double until = unix_time() + PAGE_SECONDS;
    _visit(state);  // removes expired visits
    _visits[state] = {links ? call.caller.account : "", "", until};
    return {200,
            {{"authorizationUrl", "http://" + call.host + "/auth/oauth/page?" + std::string(STATE) + state},
             {"state", state},
             {"expiresAt", utc_time(until)}}};
  }
  if (!call.is("POST /auth/oauth/complete")) return refusal("NOT_FOUND", "There is nothing here.", 404);
  const auto visit = _visit(get_text(call.body, "state"));
  const bool same = visit != _visits.end() && visit->second.account == (links ? call.caller.account : "");
  return same && !visit->second.name.empty() ? _finish_visit(call, visit) : no_such_visit();
}

GameAnswer AccountService::_finish_visit(const Call& call, std::map<std::string, Visit>::iterator visit) {
  const auto& [account, name, until] = visit->second;
  const Login login{"", account, std::string(PROVIDER), name, name + "@example.com", ""};
  if (const GameAnswer device = _check_device(call); !device.ok()) return device;
  const std::string owner = _account_with(login);
  if (!account.empty() && owner != account)
    return refusal("SOCIAL_IDENTITY_CONFLICT", "This login belongs to another account.");
  GameAnswer answer = account.empty() ? _open_session(owner, call, get_text(call.body, "replace")) : _describe(owner);
  if (answer.ok()) _visits.erase(visit);  // with one device too many the game asks again, and names one to replace
  return answer;
}

PageReply AccountService::_page(const PageRequest& request) {
  const auto visit = _visit(state_in(request.query));
  const auto page = [](int status, std::string text) {
    return PageReply{status, std::move(text), "text/html; charset=utf-8"};
  };
  if (!_options.dev_logins || visit == _visits.end()) return page(404, OVER);
  if (request.method != "POST") return page(200, FORM);
  const std::string name(trim(request.body.substr(std::min(NAME.size(), request.body.size()))));
  if (!starts_with(request.body, NAME) || !is_slug(name)) return page(400, FORM);
  visit->second.name = name;
  return page(200, _options.has_site ? std::string(DONE) + BACK : DONE);
}

}  // namespace qm
