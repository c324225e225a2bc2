// The player's choices for matches, read from the settings file on each call, and the addresses of the online services,
// from the command line, the environment and the build. Settings of a single match are in `NextMatch`.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "core/catalogue/characters.h"
#include "core/player/cosmetics.h"
#include "core/settings.h"

namespace qm {

// A computer opponent for a new local match: how it plays, and with which deck.
struct ComputerOpponent {
  std::string level, personality;
  int64_t seed = 0;
  int budget_ms = 300;
  std::string deck_id, deck_name_key;
  std::vector<std::string> deck;  // card names
  Loadout loadout;
};

class MatchConfig {
 public:
  // The services of a developer's own machine, until something else is configured
  static constexpr std::string_view DEFAULT_SERVER_URL = "ws://127.0.0.1:9080";
  static constexpr std::string_view DEFAULT_AUTH_URL = "http://127.0.0.1:8787";
  static constexpr std::string_view SERVER_URL_SETTING = "quillmark/net/server_url";
  static constexpr std::string_view AUTH_URL_SETTING = "qk/net/base_url";  // the account client reads its address here
  static constexpr std::string_view AUTH_FILE_SETTING = "qk/storage/auth_file";
  static constexpr std::string_view USUAL_AUTH_FILE = "qk_auth.dat";  // in the user folder, without that setting

  // Allowed values, as they are shown
  static constexpr std::array<std::string_view, 2> VIEW_MODES = {"2d", "3d"}, QUALITIES = {"high", "low"},
                                                   SUMMARY_MODES = {"rows", "cards"};
  static constexpr std::array<std::string_view, 3> HINT_MODES = {"auto", "always", "never"},
                                                   AI_DIFFICULTIES = {"easy", "normal", "hard"},
                                                   AI_LEVELS = {"novice", "veteran", "expert"};  // of each difficulty
  static constexpr std::array<std::string_view, 4> AI_PERSONALITIES = {"random", "aggressive", "control", "tempo"};

  // For developers
  static bool quick_start;  // no deck choice on one device, no mulligan, no intro
  static bool skip_intro;

  // Online play
  static std::string server_url, auth_url;
  static bool dev_anonymous;           // without signing in
  static std::string social_provider;  // for the account service; empty: its own choice
  static bool show_server_address();   // whether the player may edit the address

  // The computer. The room of the opponents sets `choose_opponent`: level, personality or "random", seed.
  static ComputerOpponent ai_setup(int64_t seed);
  static ComputerOpponent (*choose_opponent)(const std::string& level, const std::string& personality, int64_t seed);

  // The player's choices in the settings file. A value that is not allowed is neither read nor written.
  using File = std::string;
  static std::string saved_board(const File& file = Settings::path());
  static void save_board(std::string_view id, const File& file = Settings::path(), bool notify = true);
  static inline void (*on_board_saved)() = nullptr;  // set by the cloud sync
  static bool saved_objectives(const File& file = Settings::path());
  static void save_objectives(bool enabled, const File& file = Settings::path());
  static std::string saved_view_mode(const File& file = Settings::path());
  static void save_view_mode(std::string_view mode, const File& file = Settings::path());
  static std::string saved_summary_mode(const File& file = Settings::path());
  static void save_summary_mode(std::string_view mode, const File& file = Settings::path());
  static std::string saved_hints(const File& file = Settings::path());
  static void save_hints(std::string_view mode, const File& file = Settings::path());
  static std::string saved_quality(const File& file = Settings::path());
  static void save_quality(std::string_view level, const File& file = Settings::path());
  static std::string default_quality();
  static std::string saved_ai_difficulty(const File& file = Settings::path());
  static std::string saved_ai_personality(const File& file = Settings::path());
  static void save_ai(std::string_view difficulty, std::string_view personality, const File& file = Settings::path());
  static std::string saved_card_back(const File& file = Settings::path());
  static std::string saved_avatar(const File& file = Settings::path());
  static void save_cosmetics(const Json& card_back, const Json& avatar, const File& file = Settings::path());
  static WornCosmetics my_cosmetics(const File& file = Settings::path());

  // Options: the first that is not blank counts - command line, environment, build setting, fallback.
  static void apply_online_options();
  static std::string resolve_url(std::string_view flag, std::string_view environment, std::string_view setting,
                                 std::string_view fallback);
  static std::string option_value(const std::vector<std::string>& arguments, std::string_view flag);  // "--flag value"
  static std::string baked_setting(std::string_view name);
  static std::string resolve_server_url(const std::vector<std::string>& arguments, std::string_view environment);
  static std::string resolve_auth_url(const std::vector<std::string>& arguments, std::string_view environment);
};

}  // namespace qm
