// The player's sound level, for effects and music alike, and the effects by name. Every screen calls it; without the
// sound agent nothing is heard.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace qm {

enum class EventKind : uint16_t;
class SfxAgent;

class Sfx {
 public:
  // The level: 100 %, 60 %, 30 % or off
  static constexpr std::string_view KEY = "sound_level";  // of the settings file
  static constexpr float LEVELS[] = {1.0f, 0.6f, 0.3f, 0.0f};
  static constexpr int DEFAULT_LEVEL = 1;
  static int level_index();
  static float level() { return LEVELS[level_index()]; }
  static bool is_on() { return level() > 0; }
  static std::string level_text();  // for the button that changes it
  static void cycle_level();
  static void set_level_index(int index);

  // Playing
  static void play(std::string_view effect, float volume_db = 0, float pitch = 1);
  static void play_event(EventKind kind);
  static void play_moment(
      std::string_view moment);  // "takeover", "reveal", "boom", "reward", "pack_open", "transition"
  static std::string_view effect_of(EventKind kind);  // empty: no sound
  static std::string_view moment_of(std::string_view moment);

  static std::string settings_path;  // empty: the usual settings file
  static inline SfxAgent* agent = nullptr;
};

}  // namespace qm
