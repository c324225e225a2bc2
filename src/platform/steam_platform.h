// The game's only contact with the Steam client: who the player is, tickets to sign in with, achievements, and what
// friends see. Without Steam everything answers "not available", and the game plays on.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "base/task.h"

namespace qm {

// The operations of the Steam client that the game relies on, under the client's names. A build for Steam brings one.
class SteamInterface {
 public:
  virtual ~SteamInterface() = default;
  virtual int init(int app_id) = 0;  // 0: it runs
  virtual void run_callbacks() = 0;
  virtual std::string steam_id() = 0;
  virtual std::string persona_name() = 0;
  virtual uint32_t request_web_ticket(const std::string& identity) = 0;  // a handle; 0: refused
  virtual bool set_achievement(const std::string& id) = 0;
  virtual bool store_stats() = 0;
  virtual bool set_rich_presence(const std::string& key, const std::string& value) = 0;
  std::function<void(uint32_t handle, int result, std::string bytes)> on_web_ticket;  // called while callbacks run
};

class SteamPlatform {
 public:
  static constexpr std::string_view WEB_IDENTITY = "quillmark";  // the account service checks tickets for the same one
  static constexpr std::string_view APP_ID_SETTING = "quillmark/steam/app_id";
  static constexpr int DEV_APP_ID = 480;
  static constexpr std::string_view ACHIEVEMENTS_PATH = "data/platform/steam_achievements.json";
  static constexpr double TICKET_TIMEOUT = 10;  // seconds
  static constexpr int INIT_OK = 0, RESULT_OK = 1;
  static constexpr std::string_view PRESENCE_MENU = "#Status_Menu", PRESENCE_MATCH = "#Status_InMatch",
                                    PRESENCE_TUTORIAL = "#Status_Tutorial";

  explicit SteamPlatform(std::shared_ptr<SteamInterface> steam = nullptr) : _steam(std::move(steam)) {}
  ~SteamPlatform();

  // The shared layer. The program makes one with what the platform offers, starts it and keeps calling run_callbacks.
  static std::shared_ptr<SteamPlatform> instance();  // never null
  static void use(std::shared_ptr<SteamPlatform> layer);
  static bool should_start();
  static int app_id();
  bool start();
  bool available() const { return _started; }
  void run_callbacks();

  // The player
  std::string steam_id() const;
  std::string persona_name() const;
  Task<std::string> request_web_ticket(std::string identity = std::string(WEB_IDENTITY));  // hex; empty: none

  // What friends see
  bool set_rich_presence(const std::string& key, const std::string& value);
  bool set_status(std::string_view token) { return set_rich_presence("steam_display", std::string(token)); }

  // Achievements follow the stages of missions: a list of ids for each mission campaign, the first for stage 1.
  bool set_achievement(const std::string& id);
  static const Json& achievement_map();
  static std::vector<std::string> achievements_for(const Json& mission);
  std::vector<std::string> mirror_missions(const Json& missions);  // ids that are set now

 private:
  std::shared_ptr<SteamInterface> _steam;
  bool _started = false;
  std::set<std::string> _set;                // in this run
  std::map<uint32_t, std::string> _tickets;  // by handle, as they came
};

}  // namespace qm
