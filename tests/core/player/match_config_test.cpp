/*
 * Checks how a start of the program settles its online addresses and switches, and how the
 * player's match choices are kept. The first two tests set arguments, environment, build settings
 * and features, then call apply_online_options, which reads them all and leaves its results in
 * MatchConfig and in the build settings. The inputs therefore have to be in place before the call.
 * The other tests go through the settings file, where a value that is not allowed is refused or
 * replaced by a standard one.
 */
#include <gtest/gtest.h>

#include "core/player/match_config.h"
#include "support/fixture.h"

namespace qm {
namespace {

class MatchConfigTest : public Fixture {};

// One way to start the program, and what the services' addresses and switches are then.
struct Start {
  std::vector<std::string> arguments;
  std::vector<std::pair<const char*, const char*>> environment, settings;
  std::string server_url, auth_url;
};

TEST_F(MatchConfigTest, OptionsWinOverTheEnvironmentAndThatOverTheBuild) {
  const std::string usual(MatchConfig::DEFAULT_SERVER_URL);
  // The rows go from the weakest source to the strongest. Spaces around an address are trimmed. In
  // the last row the option has no value after it and the variable is blank, so neither counts and
  // the built-in address stays.
  const Start STARTS[] = {
      {{}, {}, {}, usual, ""},
      {{}, {}, {{"quillmark/net/server_url", " ws://baked "}, {"qk/net/base_url", "http://baked"}}, "ws://baked", ""},
      {{}, {}, {{"qk/net/base_url", "http://baked"}, {"qk/net/base_url.web", "http://web"}}, usual, "http://web"},
      {{},
       {{"QUILLMARK_SERVER_URL", "ws://env"}, {"QUILLMARK_AUTH_URL", "http://env"}},
       {{"quillmark/net/server_url", "ws://baked"}, {"qk/net/base_url.web", "http://web"}},
       "ws://env",
       "http://env"},
      {{"--server-url", "ws://flag", "--auth-url", " http://flag"},
       {{"QUILLMARK_SERVER_URL", "ws://env"}, {"QUILLMARK_AUTH_URL", "http://env"}},
       {},
       "ws://flag",
       "http://flag"},
      {{"--auth-url=http://joined", "--server-url"}, {{"QUILLMARK_SERVER_URL", "  "}}, {}, usual, ""},
  };
  for (const Start& start : STARTS) {
    // Every row starts from a clean process, since settings and variables of the row before would
    // otherwise still count.
    reset_process_state();
    set_feature("web", true);
    for (const auto& [name, value] : start.settings) set_build_setting(name, value);
    for (const auto& [name, value] : start.environment) set_environment(name, value);
    set_arguments(start.arguments);
    MatchConfig::apply_online_options();
    EXPECT_EQ(MatchConfig::server_url, start.server_url);
    EXPECT_EQ(MatchConfig::auth_url, start.auth_url);
    // The second row ends here: its plain base_url is not used for the web, where only the ".web"
    // setting counts. In the others the chosen address is also written back to the build setting.
    if (start.auth_url.empty()) continue;
    EXPECT_EQ(build_setting_text("qk/net/base_url"), start.auth_url);
  }
}

TEST_F(MatchConfigTest, SwitchesOfTheOnlineServices) {
  set_environment("QUILLMARK_DEV_ANONYMOUS", "true");
  set_environment("QUILLMARK_AUTH_PROVIDER", "env");
  set_feature("production", true);
  // A guest's key from before there was a production file must be carried over, or the account
  // behind it could not be reached.
  write_file(user_path("qk_auth.dat"), "a guest's only key");
  MatchConfig::apply_online_options();
  EXPECT_EQ(read_file(user_path("qk_auth_production.dat")), "a guest's only key");
  // In production the environment can't switch this on, though the option below can.
  EXPECT_FALSE(MatchConfig::dev_anonymous);
  EXPECT_EQ(MatchConfig::social_provider, "env");
  EXPECT_EQ(build_setting_text("qk/storage/auth_file"), user_path("qk_auth_production.dat"));
  EXPECT_FALSE(MatchConfig::show_server_address());

  set_arguments({"--dev-anonymous", "--auth-provider", "flag", "--auth-profile", "second"});
  MatchConfig::apply_online_options();
  EXPECT_TRUE(MatchConfig::dev_anonymous);
  EXPECT_EQ(MatchConfig::social_provider, "flag");
  EXPECT_EQ(build_setting_text("qk/storage/auth_file"), user_path("qk_auth_second.dat"));
  // This profile would lead out of the folder, so it is ignored and the usual file is used.
  set_arguments({"--auth-profile", "../third"});
  MatchConfig::apply_online_options();
  EXPECT_EQ(build_setting_text("qk/storage/auth_file"), user_path("qk_auth_production.dat"));
}

TEST_F(MatchConfigTest, ChoicesAreKeptWhenTheyAreAllowed) {
  write_file(Settings::path(),
             "[game]\nboard=\"moon\"\nview_mode=\"4d\"\nai_difficulty=\"easy\"\nai_personality=\"tempo\"\n");
  EXPECT_EQ(MatchConfig::saved_board(), "classic");
  EXPECT_EQ(MatchConfig::saved_view_mode(), "2d");
  // Each of the two is checked by itself: "hard" is kept, while the unknown "reckless" leaves the
  // saved "tempo" alone.
  MatchConfig::save_ai("hard", "reckless");
  EXPECT_EQ(MatchConfig::saved_ai_difficulty() + MatchConfig::saved_ai_personality(), "hardtempo");

  static int told;
  told = 0;
  MatchConfig::on_board_saved = [] { ++told; };
  // An unknown board is not saved, and the false in the next call saves without telling. Only the
  // third save is told.
  MatchConfig::save_board("moon");
  MatchConfig::save_board("duo", Settings::path(), false);
  EXPECT_EQ(told, 0);
  MatchConfig::save_board("line5");
  EXPECT_EQ(told, 1);
  EXPECT_EQ(MatchConfig::saved_board(), "line5");

  set_feature("web", true);
  EXPECT_EQ(MatchConfig::saved_quality(), "low");
  // Not accepted here, so the web's standard quality stays.
  MatchConfig::save_quality("ultra");
  EXPECT_EQ(MatchConfig::saved_quality(), "low");
  // The unknown back becomes the default without costing the player the valid avatar.
  MatchConfig::save_cosmetics("no such back", "moon");
  EXPECT_EQ(MatchConfig::my_cosmetics(), (WornCosmetics{"default", "moon"}));
}

TEST_F(MatchConfigTest, ADifficultyIsALevelOfTheComputer) {
  // The first pair spells out its type, which lets the others be written as bare braces.
  for (const auto& [difficulty, level] : {std::pair("easy", "novice"), {"normal", "veteran"}, {"hard", "expert"}}) {
    MatchConfig::save_ai(difficulty, "control");
    const ComputerOpponent opponent = MatchConfig::ai_setup(7);
    EXPECT_EQ(opponent.level, level);
    EXPECT_EQ(opponent.personality, "control");
    EXPECT_EQ(opponent.seed, 7);
  }
}

}  // namespace
}  // namespace qm
