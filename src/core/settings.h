// The player's preferences: every key of "settings.cfg" in the user data folder, with what it allows and its default.
// Each key has one owner, who reads and writes it through this class; keys of others survive a write.
#pragma once

#include <string>
#include <string_view>

#include "base/json.h"

namespace qm {

struct SettingKey {
  enum Kind { text, flag, level, record };
  std::string_view name;
  Kind kind;
  std::string_view fallback;  // when the key is missing or holds something that is not allowed
  std::string_view owner;
  std::string_view allowed[7] = {};  // none: the owner checks the text
  std::string_view section = "game";
  std::string_view small_fallback = {};  // on web and mobile builds, where it differs
};

class Settings {
 public:
  static constexpr int HIGHEST_LEVEL = 3;
  // clang-format off
  static constexpr SettingKey KEYS[] = {
      {"language", SettingKey::text, "", "I18n", {"es", "en"}},  // none: the device's language decides
      {"board", SettingKey::text, "classic", "MatchConfig"},
      {"objectives", SettingKey::flag, "true", "MatchConfig"},
      {"view_mode", SettingKey::text, "2d", "MatchConfig", {"2d", "3d"}},
      {"summary_mode", SettingKey::text, "rows", "MatchConfig", {"rows", "cards"}},
      {"hints", SettingKey::text, "auto", "MatchConfig", {"auto", "always", "never"}},
      {"ai_difficulty", SettingKey::text, "easy", "MatchConfig", {"easy", "normal", "hard"}},
      {"ai_personality", SettingKey::text, "random", "MatchConfig", {"random", "aggressive", "control", "tempo"}},
      {"quality_3d", SettingKey::text, "high", "MatchConfig", {"high", "low"}, "game", "low"},
      {"card_back", SettingKey::text, "default", "MatchConfig"},
      {"avatar", SettingKey::text, "default", "MatchConfig"},
      {"board_skin", SettingKey::text, "none", "BoardSkins"},
      {"reduce_effects", SettingKey::flag, "false", "Fx"},
      {"sound_level", SettingKey::level, "1", "Sfx"},
      {"menu_layout", SettingKey::text, "tavern", "MenuLayouts",
       {"stage", "tavern", "table", "hub", "cards", "showcase", "classic"}},
      {"tavern_mode", SettingKey::text, "ai_button", "TavernModes",
       {"campaign_button", "ai_button", "online_button", "expedition_tile", "daily_tile", "local_button",
        "tutorial_tile"}},
      {"tutorial", SettingKey::text, "", "TutorialDirector", {"done", "skipped"}},  // none: neither
      {"telemetry_usage", SettingKey::text, "", "Telemetry", {"yes", "no"}},        // none: not asked yet
      {"telemetry_errors", SettingKey::flag, "true", "Telemetry"},
      {"variant", SettingKey::text, "ia", "ArtVariant", {"fan", "legal", "ia", "none"}, "art"},
      {"looks", SettingKey::record, "", "CardLook", {}, "card_look"},
  };
  // clang-format on

  static std::string path();  // the settings file; owners may be given another one

  // Reading: what is stored when the key allows it, else its default.
  static std::string text(std::string_view key, const std::string& file = path());
  static bool flag(std::string_view key, const std::string& file = path());  // any stored value is true or false
  static int level(std::string_view key, const std::string& file = path());  // 0 to HIGHEST_LEVEL, clamped
  static Json record(std::string_view key, const std::string& file = path());
  static bool has(std::string_view key, const std::string& file = path());  // something allowed is stored

  // Writing: the one key; false when the file could not be written, which then stays as it was.
  static bool save(std::string_view key, Json value, const std::string& file = path());
  static inline void (*on_unsaved)(const std::string& file) = nullptr;  // tells the player
};

}  // namespace qm
