// Signing in on a provider's page while the game itself is a page.
#include "platform/web_auth_launcher.h"

#include "base/clock.h"
#include "base/page.h"
#include "base/text.h"
#include "support/fixture.h"

namespace qm {
namespace {

// A browser that opens tabs or refuses, and keeps one text.
class WebAuthLauncherTest : public Fixture {
 protected:
  WebAuthLauncherTest() {
    use_page([this](const std::string& script) -> std::string {
      const auto has = [&](std::string_view part) { return script.find(part) != script.npos; };
      if (has("window.open(")) return opened = literal(script, "window.open("), opens_tabs ? "true" : "false";
      if (has("location.href")) return went_to = literal(script, "location.href = "), "";
      if (has("setItem(")) kept = literal(script, std::string(WebAuthLauncher::PENDING_KEY) + "\", ");
      if (has("removeItem(")) kept.clear();
      if (has("getItem(")) return kept;
      return has("standalone") && installed ? "true" : "false";
    });
    launcher = WebAuthLauncher::create();
  }
  // The JSON string that follows `after`, whatever characters it holds.
  static std::string literal(const std::string& script, const std::string& after) {
    const size_t from = script.find(after) + after.size();
    for (size_t end = script.find('"', from + 1); end != script.npos; end = script.find('"', end + 1))
      if (const Json text = parse_json(script.substr(from, end + 1 - from)); text.is_string()) return text;
    return "no text";
  }

  bool opens_tabs = true, installed = false;
  std::string opened, went_to, kept;
  std::unique_ptr<WebAuthLauncher> launcher;
};

TEST_F(WebAuthLauncherTest, IsThereInAPageOnly) {
  EXPECT_TRUE(launcher);
  use_page(nullptr);
  EXPECT_FALSE(WebAuthLauncher::create());
}

TEST_F(WebAuthLauncherTest, ATabOrThePageItselfGoesToTheProvider) {
  const std::string url = "https://login.example.org/?a='\");alert(1)//";
  launcher->open_url(url, "state", "google", "login");
  EXPECT_EQ(opened, url);
  EXPECT_EQ(went_to, "");
  EXPECT_TRUE(launcher->pending().empty());

  for (bool* refuses : {&opens_tabs, &installed}) {
    went_to.clear();
    *refuses = !*refuses;
    launcher->open_url(url, "state", "google", "link");
    *refuses = !*refuses;
    EXPECT_EQ(went_to, url);
    const Json left = launcher->pending();
    EXPECT_EQ(get_text(left, "state") + get_text(left, "provider") + get_text(left, "purpose"), "stategooglelink");
    launcher->finish();
    EXPECT_TRUE(launcher->pending().empty());
  }

  opened.clear(), went_to.clear();
  launcher->open_url("javascript:alert(1)", "state", "google", "login");
  EXPECT_EQ(opened + went_to + kept, "");
}

TEST_F(WebAuthLauncherTest, WhatWasLeftIsForgottenInTime) {
  launcher->save_pending("state", "google", "login");
  advance(299);
  EXPECT_FALSE(launcher->pending().empty());
  advance(2);
  EXPECT_TRUE(launcher->pending().empty());
  for (const char* broken : {"{", "[]", R"({"state": "s"})", R"({"at": 99999999999})"}) {
    kept = broken;
    EXPECT_TRUE(launcher->pending().empty()) << broken;
    EXPECT_EQ(kept, "") << broken;
  }
}

}  // namespace
}  // namespace qm
