#include "core/player/match_config.h"

#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/battle/board_layout.h"
#include "core/catalogue/vocab.h"

namespace qm {

bool MatchConfig::quick_start, MatchConfig::skip_intro, MatchConfig::dev_anonymous;
std::string MatchConfig::server_url, MatchConfig::auth_url, MatchConfig::social_provider;
ComputerOpponent (*MatchConfig::choose_opponent)(const std::string&, const std::string&, int64_t) = nullptr;

namespace {

void start_values() {
  MatchConfig::quick_start = MatchConfig::skip_intro = MatchConfig::dev_anonymous = false;
  MatchConfig::server_url = MatchConfig::DEFAULT_SERVER_URL;
  MatchConfig::auth_url.clear();
  MatchConfig::social_provider.clear();
  MatchConfig::on_board_saved = nullptr;
}
const bool started = (start_values(), on_reset(start_values), true);

template <class List>
void save_allowed(const List& allowed, std::string_view key, std::string_view value, const std::string& file) {
  if (contains(allowed, value)) Settings::save(key, value, file);
}

std::string session_file(const std::string& name) { return user_path("qk_auth_" + name + ".dat"); }

// Earlier builds for players kept the session under the usual name, and a guest has no other key to the account.
std::string players_session_file() {
  const std::string own = session_file("production"), before = user_path(MatchConfig::USUAL_AUTH_FILE);
  if (!file_exists(own) && file_exists(before)) rename_file(before, own);
  return own;
}

}  // namespace

// Online play

bool MatchConfig::show_server_address() { return !has_feature("release") && !has_feature("production"); }

// The computer

ComputerOpponent MatchConfig::ai_setup(int64_t seed) {
  std::string level = "veteran";
  for (size_t i = 0; i < AI_DIFFICULTIES.size(); ++i)
    if (AI_DIFFICULTIES[i] == saved_ai_difficulty()) level = AI_LEVELS[i];
  if (choose_opponent) return choose_opponent(level, saved_ai_personality(), seed);
  ComputerOpponent opponent;
  opponent.level = level;
  opponent.personality = saved_ai_personality();
  opponent.seed = seed;
  return opponent;
}

// The player's choices

std::string MatchConfig::saved_board(const File& file) {
  const std::string id = Settings::text("board", file);
  return BoardLayout::is_valid_id(id) ? id : std::string(BoardLayout::DEFAULT_ID);
}
void MatchConfig::save_board(std::string_view id, const File& file, bool notify) {
  if (!BoardLayout::is_valid_id(id)) return;
  Settings::save("board", id, file);
  if (notify && on_board_saved) on_board_saved();
}

bool MatchConfig::saved_objectives(const File& file) { return Settings::flag("objectives", file); }
void MatchConfig::save_objectives(bool enabled, const File& file) { Settings::save("objectives", enabled, file); }

std::string MatchConfig::saved_view_mode(const File& file) { return Settings::text("view_mode", file); }
void MatchConfig::save_view_mode(std::string_view mode, const File& file) {
  save_allowed(VIEW_MODES, "view_mode", mode, file);
}

std::string MatchConfig::saved_summary_mode(const File& file) { return Settings::text("summary_mode", file); }
void MatchConfig::save_summary_mode(std::string_view mode, const File& file) {
  save_allowed(SUMMARY_MODES, "summary_mode", mode, file);
}

std::string MatchConfig::saved_hints(const File& file) { return Settings::text("hints", file); }
void MatchConfig::save_hints(std::string_view mode, const File& file) { save_allowed(HINT_MODES, "hints", mode, file); }

std::string MatchConfig::saved_quality(const File& file) { return Settings::text("quality_3d", file); }
void MatchConfig::save_quality(std::string_view level, const File& file) {
  save_allowed(QUALITIES, "quality_3d", level, file);
}
std::string MatchConfig::default_quality() { return has_feature("web") || has_feature("mobile") ? "low" : "high"; }

std::string MatchConfig::saved_ai_difficulty(const File& file) { return Settings::text("ai_difficulty", file); }
std::string MatchConfig::saved_ai_personality(const File& file) { return Settings::text("ai_personality", file); }
void MatchConfig::save_ai(std::string_view difficulty, std::string_view personality, const File& file) {
  save_allowed(AI_DIFFICULTIES, "ai_difficulty", difficulty, file);
  save_allowed(AI_PERSONALITIES, "ai_personality", personality, file);
}

std::string MatchConfig::saved_card_back(const File& file) {
  return Cosmetics::sanitize_card_back(Settings::text("card_back", file));
}
std::string MatchConfig::saved_avatar(const File& file) {
  return Cosmetics::sanitize_avatar(Settings::text("avatar", file));
}
void MatchConfig::save_cosmetics(const Json& card_back, const Json& avatar, const File& file) {
  Settings::save("card_back", Cosmetics::sanitize_card_back(card_back), file);
  Settings::save("avatar", Cosmetics::sanitize_avatar(avatar), file);
}
WornCosmetics MatchConfig::my_cosmetics(const File& file) { return {saved_card_back(file), saved_avatar(file)}; }

// Options

std::string MatchConfig::resolve_url(std::string_view flag, std::string_view environment, std::string_view setting,
                                     std::string_view fallback) {
  for (std::string_view value : {flag, environment, setting})
    if (!trim(value).empty()) return std::string(trim(value));
  return std::string(fallback);
}

std::string MatchConfig::option_value(const std::vector<std::string>& arguments, std::string_view flag) {
  for (size_t i = 0; i < arguments.size(); ++i)
    if (arguments[i] == flag) return i + 1 < arguments.size() ? std::string(trim(arguments[i + 1])) : "";
  return "";
}

std::string MatchConfig::baked_setting(std::string_view name) { return std::string(trim(build_setting_text(name))); }

std::string MatchConfig::resolve_server_url(const std::vector<std::string>& arguments, std::string_view environment) {
  return resolve_url(option_value(arguments, "--server-url"), environment, baked_setting(SERVER_URL_SETTING),
                     DEFAULT_SERVER_URL);
}

std::string MatchConfig::resolve_auth_url(const std::vector<std::string>& arguments, std::string_view environment) {
  return resolve_url(option_value(arguments, "--auth-url"), environment, baked_setting(AUTH_URL_SETTING),
                     DEFAULT_AUTH_URL);
}

void MatchConfig::apply_online_options() {
  const std::vector<std::string>& given = arguments();
  server_url = resolve_url(option_value(given, "--server-url"), environment("QUILLMARK_SERVER_URL"),
                           baked_setting(SERVER_URL_SETTING), server_url);
  auth_url = resolve_url(option_value(given, "--auth-url"), environment("QUILLMARK_AUTH_URL"), "", auth_url);
  if (contains(given, std::string("--dev-anonymous")) || environment("QUILLMARK_DEV_ANONYMOUS") == "1")
    dev_anonymous = true;
  social_provider =
      resolve_url(option_value(given, "--auth-provider"), environment("QUILLMARK_AUTH_PROVIDER"), "", social_provider);

  const std::string profile = option_value(given, "--auth-profile");
  if (!profile.empty() && file_name(profile) == profile)
    set_build_setting(AUTH_FILE_SETTING, session_file(profile));
  else if (has_feature("production"))
    set_build_setting(AUTH_FILE_SETTING, players_session_file());

  // The account client only needs an address that differs from its own.
  const std::string baked = baked_setting(AUTH_URL_SETTING);
  if (auth_url.empty() && baked != trim(base_build_setting_text(AUTH_URL_SETTING))) auth_url = baked;
  if (!auth_url.empty()) set_build_setting(AUTH_URL_SETTING, auth_url);
}

}  // namespace qm
