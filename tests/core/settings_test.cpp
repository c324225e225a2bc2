#include "core/settings.h"

#include "base/config_file.h"
#include "base/json.h"
#include "support/fixture.h"

namespace qm {
namespace {

class SettingsTest : public Fixture {};

TEST_F(SettingsTest, WhatIsNotAllowedReadsAsTheDefault) {
  struct {
    const char *key, *stored, *read;
  } const cases[] = {{"view_mode", "\"3d\"", "3d"},    {"view_mode", "\"4d\"", "2d"}, {"view_mode", "3", "2d"},
                     {"board", "\"tides\"", "tides"},  {"board", "[]", "classic"},    {"tutorial", "\"later\"", ""},
                     {"menu_layout", "\"\"", "tavern"}};
  for (const auto& c : cases) {
    write_user_file("settings.cfg", std::string("[game]\n") + c.key + "=" + c.stored);
    EXPECT_EQ(Settings::text(c.key), c.read) << c.key << " " << c.stored;
  }
  const std::pair<const char*, int> levels[] = {{"9", 3}, {"-1", 0}, {"2.0", 2}, {"\"2\"", 1}, {"1e99", 3}};
  for (const auto& [stored, level] : levels) {
    write_user_file("settings.cfg", std::string("[game]\nsound_level=") + stored);
    EXPECT_EQ(Settings::level("sound_level"), level) << stored;
  }
  const std::pair<const char*, bool> flags[] = {{"true", true},  {"0", false},     {"2", true}, {"\"\"", false},
                                                {"null", false}, {"False", false}, {"on", true}};
  for (const auto& [stored, flag] : flags) {
    write_user_file("settings.cfg", std::string("[game]\nobjectives=") + stored);
    EXPECT_EQ(Settings::flag("objectives"), flag) << stored;
  }
}

TEST_F(SettingsTest, DefaultsHoldWithoutAFile) {
  EXPECT_EQ(Settings::text("quality_3d"), "high");
  set_feature("web", true);
  EXPECT_EQ(Settings::text("quality_3d"), "low");
  EXPECT_TRUE(Settings::flag("telemetry_errors") && !Settings::flag("reduce_effects"));
  EXPECT_EQ(Settings::level("sound_level"), 1);
  EXPECT_EQ(Settings::record("looks"), Json::object());
  EXPECT_FALSE(Settings::has("language"));
  EXPECT_FALSE(file_exists(Settings::path()));
}

TEST_F(SettingsTest, AWriteLeavesTheKeysOfOthers) {
  const Json looks = {{"Pyromancer", {{"back", "gold"}, {"level", 3}}}};
  Settings::save("looks", looks);
  Settings::save("menu_layout", "hub");
  write_setting(Settings::path(), "game", "from_the_future", 1.5);
  Settings::save("sound_level", 3);
  Settings::save("board", "tides", user_path("other.cfg"));
  EXPECT_EQ(Settings::record("looks"), looks);
  EXPECT_EQ(Settings::text("menu_layout"), "hub");
  EXPECT_EQ(read_setting(Settings::path(), "game", "from_the_future"), 1.5);
  EXPECT_EQ(Settings::text("board") + Settings::text("board", user_path("other.cfg")), "classictides");
}

TEST_F(SettingsTest, ThePlayerHearsOfASettingThatIsNotSaved) {
  static std::string told;
  Settings::on_unsaved = [](const std::string& file) { told += file; };
  EXPECT_TRUE(Settings::save("menu_layout", "hub"));
  EXPECT_EQ(told, "");
  const std::string unwritable = Settings::path() + "/below_a_file.cfg";
  EXPECT_FALSE(Settings::save("menu_layout", "hub", unwritable));
  EXPECT_EQ(told, unwritable);
  Settings::on_unsaved = nullptr;
}

}  // namespace
}  // namespace qm
