/*
 * Runs the banner's setup() for one version on several platforms, with a new banner each time, and
 * compares the address, the button and its text. A second test presses the button on the web and
 * catches the script that reaches the page.
 */
#include "ui/menu/update_banner.h"

#include "base/json.h"
#include "base/page.h"
#include "core/i18n.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class UpdateBannerTest : public PlayTest {};

TEST_F(UpdateBannerTest, OffersWhatThePlatformCanDo) {
  // The spaces around the linux address have to be cut off. The ftp address counts as none, so
  // windows gets an empty url and no button.
  const Json version = parse_json(R"({"build": "20270101-0000", "downloads": {"linux": " https://example.org/game ",
                                     "windows": "ftp://example.org/game"}})");
  struct Case {
    const char *platform, *url, *kind;
    bool button;
  };
  for (const Case& one :
       {Case{"linux", "https://example.org/game", "update", true}, Case{"windows", "", "update", false},
        Case{"macos", "", "update", false}, Case{"web", "", "reload", true}}) {
    SCOPED_TRACE(one.platform);
    auto& banner = stage.root().add<UpdateBanner>();
    EXPECT_FALSE(banner.visible());
    banner.setup(version, one.platform);
    EXPECT_TRUE(banner.visible());
    EXPECT_EQ(banner.url, one.url);
    EXPECT_EQ(banner.action_button->visible(), one.button);
    EXPECT_EQ(banner.action_button->text(), tr(std::string("update.") + one.kind));
  }
}

TEST_F(UpdateBannerTest, APageLoadsItselfAnew) {
  std::string script;
  use_page([&](const std::string& asked) { return script = asked, std::string(); });
  auto& banner = stage.root().add<UpdateBanner>();
  banner.setup(Json::object(), "web");
  banner.action_button->press();
  EXPECT_EQ(script, "location.reload()");
}

}  // namespace
}  // namespace qm
