#include "base/config_file.h"
#include "base/platform.h"
#include "platform/steam_platform.h"
#include "platform/telemetry.h"
#include "ui/extras/around.h"

namespace qm {
namespace {

struct Friends : SteamInterface {
  std::string see;
  int init(int) override { return 0; }
  void run_callbacks() override {}
  std::string steam_id() override { return "76"; }
  std::string persona_name() override { return "Ysolde"; }
  uint32_t request_web_ticket(const std::string&) override { return 0; }
  bool set_achievement(const std::string&) override { return true; }
  bool store_stats() override { return true; }
  bool set_rich_presence(const std::string&, const std::string& value) override { return see = value, true; }
};

class ReportsTest : public Around {};

TEST_F(ReportsTest, AMatchIsSeenByFriendsAndCounted) {
  const auto friends = std::make_shared<Friends>();
  SteamPlatform::use(std::make_shared<SteamPlatform>(friends));
  ASSERT_TRUE(SteamPlatform::instance()->start());
  set_no_display(false);
  Telemetry::start({});
  set_no_display(true);
  Telemetry::set_usage(true);
  open_played({.board = "duo", .turn = 2});
  EXPECT_EQ(friends->see, "#Status_InMatch");
  Telemetry::save();
  const Json events = read_setting(user_path(Telemetry::STATE_FILE), "queue", "events");
  ASSERT_FALSE(events.empty());
  EXPECT_EQ(events.back()["name"], "match_start");
  EXPECT_EQ(events.back()["props"], (Json{{"mode", "sandbox"}, {"board", "duo"}, {"view", "2d"}}));
}

}  // namespace
}  // namespace qm
