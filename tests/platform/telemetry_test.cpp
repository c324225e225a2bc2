#include "platform/telemetry.h"

#include <thread>

#include "base/config_file.h"
#include "core/settings.h"
#include "support/fixture.h"
#include "test_service.h"

namespace qm {
namespace {

class TelemetryTest : public Fixture {
 protected:
  TelemetryTest() { set_no_display(false); }
  void start() { agent = std::make_unique<TelemetryAgent>(Telemetry::Device{"1920x1080", "software"}); }
  void frames(double seconds) {
    for (double passed = 0; passed < seconds; passed += 0.1) {
      if (agent) agent->frame(0.1);
      advance(0.1, 0.1);
    }
  }
  Json stored(const char* list) { return read_setting(user_path(Telemetry::STATE_FILE), "queue", list, Json::array()); }
  static std::string names(const Json& events) {
    std::string all;
    for (const Json& event : events) all += get_text(event, "name") + " ";
    return all;
  }

  TestService service;
  std::unique_ptr<TelemetryAgent> agent;
};

TEST_F(TelemetryTest, UsageWaitsForThePlayersAnswer) {
  start();
  EXPECT_TRUE(Telemetry::consent_prompt_due());
  Telemetry::screen_view("scenes/missions_screen.view");
  Telemetry::track("ui", "unknown kind");
  Telemetry::track("error", "fault", {{"text", std::string(2000, 'x')}});
  frames(0.1);
  EXPECT_EQ(names(stored("pending")), "first_launch session_start view ");
  EXPECT_EQ(stored("pending")[2]["props"], (Json{{"to", "missions_screen"}}));
  EXPECT_EQ(stored("events")[0]["props"], (Json{{"truncated", true}}));
  Telemetry::set_usage(true);
  EXPECT_EQ(names(stored("events")), "fault first_launch session_start view ");
  Telemetry::set_usage(false);
  EXPECT_EQ(names(stored("events")), "fault ");
  Telemetry::set_errors(false);
  Telemetry::track("error", "another");
  Telemetry::track("match", "match_start");
  frames(0.1);
  EXPECT_EQ(names(stored("events")) + names(stored("pending")), "");
  EXPECT_FALSE(Telemetry::consent_prompt_due());
}

TEST_F(TelemetryTest, AnUploadRemovesExactlyWhatItSent) {
  Telemetry::set_usage(true);
  service.answers = {"503{}", "429{}"};
  start();
  for (int i = 0; i < 118; ++i) Telemetry::track("match", "match_start");
  frames(0.1);
  EXPECT_EQ(service.asked.size(), 1u);
  frames(29);
  EXPECT_EQ(service.asked.size(), 1u);
  frames(2);
  EXPECT_EQ(service.asked.size(), 2u);
  service.most_frames = 8;
  frames(60);
  const size_t before = service.asked.size();
  for (int i = 0; i < 3; ++i) Telemetry::track("economy", "card_crafted");
  frames(40);
  EXPECT_GT(service.asked.size(), before);
  std::vector<Json> sent;
  for (size_t i = 2; i < service.bodies.size(); ++i)
    for (const Json& event : service.bodies[i]["events"]) sent.push_back(event);
  EXPECT_EQ(service.bodies[2]["events"].size(), 50u);
  EXPECT_EQ(sent.size(), 123u);
  EXPECT_EQ(Telemetry::backoff_ms(1), 30'000);
  EXPECT_EQ(Telemetry::backoff_ms(50), 600'000);
}

TEST_F(TelemetryTest, AnUncleanEndIsToldByTheNextRun) {
  Telemetry::set_usage(true);
  service.online = false;
  start();
  frames(0.2);
  agent.reset();
  EXPECT_EQ(names(stored("events")), "first_launch session_start session_perf session_end ");
  start();
  const std::string file = read_user_file("telemetry.cfg");
  agent.reset();
  write_user_file("telemetry.cfg", file);  // as if the program had been killed
  start();
  frames(0.1);
  EXPECT_EQ(names(stored("events")), "first_launch session_start session_perf session_end unclean_exit session_start ");
}

TEST_F(TelemetryTest, ErrorsComeFromAnyThreadAndWithoutThePlayersName) {
  set_environment("HOME", "/home/ysolde");
  service.online = false;
  start();
  std::thread other([] { QM_ERROR("cannot read /home/ysolde/a"); });
  other.join();
  for (int i = 0; i < 2; ++i) QM_ERROR("again");
  QM_WARN("no error");
  for (int i = 0; i < 30; ++i) QM_ERROR(std::to_string(i));
  frames(0.1);
  const Json events = stored("events");
  ASSERT_EQ(events.size(), 20u);
  EXPECT_EQ(events[0]["props"]["message"], "cannot read ~/a");
  EXPECT_EQ(events[2]["props"]["message"], "0");
}

TEST_F(TelemetryTest, WithoutADisplayNothingIsKept) {
  set_no_display(true);
  start();
  Telemetry::track("match", "match_start");
  frames(0.1);
  agent.reset();
  EXPECT_FALSE(file_exists(user_path(Telemetry::STATE_FILE)) || Telemetry::consent_prompt_due());
}

}  // namespace
}  // namespace qm
