// What happens once at start-up: the update check, the move of an earlier version's files, the Steam client.
#include <sys/stat.h>

#include "platform/steam_platform.h"
#include "platform/update_check.h"
#include "platform/user_data_migration.h"
#include "support/fixture.h"
#include "support/small_server.h"

namespace qm {
namespace {

class StartUpTest : public Fixture {};

TEST_F(StartUpTest, BuildsAreOrderedByTheirStamps) {
  const struct {
    const char *local, *remote;
    bool newer;
  } CASES[] = {{"20261231-1830-abc", "20261231-1831", true}, {"20261231-1830", "20261231-1830-x", false},
               {"20261231-1830", "20261231-1831x", false},   {"20261231-1830", "nightly", false},
               {"my build", "20261231-1830", false},         {" 20251231-1830 ", "20260101-0000", true}};
  for (const auto& one : CASES) EXPECT_EQ(UpdateCheck::is_newer(one.local, one.remote), one.newer) << one.remote;
  EXPECT_EQ(UpdateCheck::parse_build_info(R"({"build": " "})"), "dev");
  const Json document =
      UpdateCheck::parse(R"({"build": "1", "downloads": {"linux": " https://a/b ", "macos": "ftp://a", "web": 3}})");
  EXPECT_EQ(UpdateCheck::download_url(document, UpdateCheck::platform_key("Li nux")), "https://a/b");
  for (const char* key : {"macos", "web", "none"}) EXPECT_EQ(UpdateCheck::download_url(document, key), "");
  EXPECT_TRUE(UpdateCheck::parse(R"({"build": "  "})").empty());
}

TEST_F(StartUpTest, TheServerIsAskedOnceARun) {
  SmallServer server;
  server.files["/version.json"] = R"({"build": "20270101-0000"})";
  write_user_file("root/build_info.json", R"({"build": "20261231-1830"})");
  set_data_roots({user_path("root")});
  set_build_setting(UpdateCheck::VERSION_URL_SETTING, server.url() + "/version.json");
  {
    TaskScope left;  // ends before the answer has come
    left.start([]() -> Task<> { const Json unheard = co_await UpdateCheck::start(); });
  }
  TaskScope scope;
  for (int time = 0; time < 2; ++time) {
    Json found;
    scope.start([&found]() -> Task<> { found = co_await UpdateCheck::start(); });
    for (int i = 0; i < 1000 && !scope.idle(); ++i) server.step(), advance(0.01);
    EXPECT_EQ(get_text(found, "build"), "20270101-0000");
  }
  EXPECT_EQ(server.asked.size(), 1u);
}

TEST_F(StartUpTest, FilesOfAnEarlierVersionAreCarriedOverOnce) {
  const std::string current = user_path("now"), old = UserDataMigration::old_folder_for(current);
  EXPECT_EQ(UserDataMigration::migrate(old, current), 0);
  EXPECT_FALSE(folder_exists(current));
  write_file(old + "/settings.cfg", "old");
  write_file(old + "/board_skins/a.png", "picture");
  write_private_file(old + "/qk_auth.dat", "a guest's only key");
  write_file(current + "/settings.cfg", "new");
  write_file(current + "/board_skins", "a file where a folder should be");
  EXPECT_EQ(UserDataMigration::migrate(old, current), 1);
  EXPECT_FALSE(file_exists(current + "/" + std::string(UserDataMigration::MARKER)));
  struct stat facts;
  ASSERT_EQ(stat((current + "/qk_auth.dat").c_str(), &facts), 0);
  EXPECT_EQ(facts.st_mode & 0777, 0600u);
  delete_file(current + "/board_skins");
  EXPECT_EQ(UserDataMigration::migrate(old, current), 1);
  EXPECT_EQ(read_file(current + "/settings.cfg") + read_file(current + "/board_skins/a.png"), "newpicture");
  write_file(old + "/late.txt", "late");
  EXPECT_EQ(UserDataMigration::migrate(old, current), 0);
}

struct Steam : SteamInterface {
  int status = 0, sent = 0;
  std::vector<std::pair<uint32_t, std::string>> tickets;  // that the next callbacks bring
  std::string presence;
  int init(int app_id) override { return app_id == 480 ? status : -1; }
  void run_callbacks() override {
    for (const auto& [handle, bytes] : std::exchange(tickets, {})) on_web_ticket(handle, bytes.empty() ? 2 : 1, bytes);
  }
  std::string steam_id() override { return "76"; }
  std::string persona_name() override { return "Ysolde"; }
  uint32_t request_web_ticket(const std::string& identity) override { return identity == "quillmark" ? 7 : 0; }
  bool set_achievement(const std::string& id) override { return ++sent, id != "refused"; }
  bool store_stats() override { return true; }
  bool set_rich_presence(const std::string& key, const std::string& value) override {
    presence = key + "=" + value;
    return true;
  }
};

TEST_F(StartUpTest, TheGamePlaysOnWithoutSteam) {
  EXPECT_FALSE(SteamPlatform::instance()->start() || SteamPlatform::instance()->set_status("#Status_Menu"));
  const auto steam = std::make_shared<Steam>();
  steam->status = 2;
  SteamPlatform refused(steam);
  EXPECT_FALSE(refused.start() || refused.available());
  EXPECT_EQ(refused.persona_name(), "");
}

TEST_F(StartUpTest, ATicketIsWaitedForTenSeconds) {
  const auto steam = std::make_shared<Steam>();
  SteamPlatform layer(steam);
  ASSERT_TRUE(layer.start());
  TaskScope scope;
  std::string ticket = "none yet";
  const auto ask = [&] { scope.start([&]() -> Task<> { ticket = co_await layer.request_web_ticket(); }); };
  ask();
  advance(0.1);
  steam->tickets = {{9, "other"}, {7, std::string("\x01\xff", 2)}};
  advance(0.1);
  EXPECT_EQ(ticket, "01ff");
  ask();
  advance(9.9);
  EXPECT_EQ(ticket, "01ff");
  advance(0.2);
  EXPECT_EQ(ticket, "");
}

TEST_F(StartUpTest, AchievementsFollowTheStagesOfMissions) {
  write_user_file("root/data/platform/steam_achievements.json", R"({"achievements": {"war": ["a", "b", "refused"]}})");
  set_data_roots({user_path("root")});
  const auto mission = [](int stage, const char* state) {
    return Json{{"campaign", "war"}, {"stage", stage}, {"state", state}};
  };
  const struct {
    int stage;
    const char* state;
    size_t ids;
  } CASES[] = {{1, "ACTIVE", 0}, {3, "ACTIVE", 2}, {3, "COMPLETED", 3}, {9, "CLAIMED", 3}};
  for (const auto& one : CASES)
    EXPECT_EQ(SteamPlatform::achievements_for(mission(one.stage, one.state)).size(), one.ids) << one.stage;
  const auto steam = std::make_shared<Steam>();
  SteamPlatform layer(steam);
  EXPECT_TRUE(layer.mirror_missions(Json::array({mission(3, "CLAIMED")})).empty());
  layer.start();
  const std::vector<std::string> set = {"a", "b"};
  EXPECT_EQ(layer.mirror_missions(Json::array({mission(3, "CLAIMED")})), set);
  EXPECT_EQ(layer.mirror_missions(Json::array({mission(2, "CLAIMED")})), set);
  EXPECT_EQ(steam->sent, 3);
  EXPECT_TRUE(layer.set_status(SteamPlatform::PRESENCE_MENU));
  EXPECT_EQ(steam->presence, "steam_display=#Status_Menu");
}

}  // namespace
}  // namespace qm
