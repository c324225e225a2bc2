#include "platform/update_check.h"

#include <algorithm>

#include "base/files.h"
#include "base/http.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/player/match_config.h"

namespace qm {

namespace {

struct Session {
  bool answered = false;
  Json result = Json::object();
  std::string local_build;
};
Session& session() {
  static Session one;
  static const bool registered = (on_reset([] { session() = {}; }), true);
  (void)registered;
  return one;
}

// The first thirteen characters, when they are a date and a time; else nothing.
std::string_view stamp_of(std::string_view build) {
  constexpr std::string_view FORM = "dddddddd-dddd";
  build = trim(build);
  if (build.size() < FORM.size() || (build.size() > FORM.size() && build[FORM.size()] != '-')) return {};
  const bool fits = std::equal(FORM.begin(), FORM.end(), build.begin(), [](char form, char given) {
    return form == 'd' ? given >= '0' && given <= '9' : given == form;
  });
  return fits ? build.substr(0, FORM.size()) : std::string_view();
}

}  // namespace

Task<Json> UpdateCheck::start() {
  if (session().answered) {
    co_await next_frame();
    co_return session().result;
  }
  const std::string url = version_url();
  if (local_build() == DEV_BUILD || url.empty()) {
    co_await next_frame();
    co_return Json::object();
  }
  HttpRequest request;
  request.url = url;
  request.headers = {{"Cache-Control", "no-cache"}};
  request.timeout = TIMEOUT_SECONDS;
  request.most_bytes = MAX_BODY_BYTES;
  request.gzip = !has_feature("web");
  const HttpReply reply = co_await http(request);
  session().answered = true;  // not before the reply: a player who leaves the menu meanwhile gets it next time
  Json document = reply.ok() ? parse(reply.body) : Json::object();
  if (is_newer(local_build(), get_text(document, "build"))) session().result = std::move(document);
  co_return session().result;
}

// Builds

const std::string& UpdateCheck::local_build() {
  std::string& build = session().local_build;
  if (build.empty()) build = parse_build_info(read_file(data_path(BUILD_INFO_PATH)));
  return build;
}

std::string UpdateCheck::parse_build_info(std::string_view text) {
  const std::string build(trim(get_text(parse_json(text), "build")));
  return build.empty() ? std::string(DEV_BUILD) : build;
}

bool UpdateCheck::is_newer(std::string_view local, std::string_view remote) {
  return !stamp_of(local).empty() && stamp_of(remote) > stamp_of(local);
}

// The version document

std::string UpdateCheck::version_url() { return MatchConfig::baked_setting(VERSION_URL_SETTING); }

Json UpdateCheck::parse(std::string_view body) {
  Json document = parse_json(body);
  return trim(get_text(document, "build")).empty() ? Json::object() : document;
}

std::string UpdateCheck::platform_key(std::string_view os_name) { return replace_all(lower(os_name), " ", ""); }

std::string UpdateCheck::download_url(const Json& document, std::string_view platform) {
  const std::string url(trim(get_text(get_record(document, "downloads"), platform)));
  return starts_with(url, "https://") || starts_with(url, "http://") ? url : "";
}

}  // namespace qm
