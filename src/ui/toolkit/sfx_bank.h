// The sound effects: how many recordings each has, how loud it is and how much its pitch varies.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "scene/audio.h"

namespace qm {

class SfxBank {
 public:
  static constexpr std::string_view DIR = "assets/audio/sfx/";
  struct Effect {
    std::string_view name;
    int variants;
    float volume_db;
    float pitch_spread;  // a share, up and down
  };
  static constexpr Effect EFFECTS[] = {
      {"click", 3, -6, 0.05f},   {"back", 2, -6, 0.04f},  {"open", 2, -6, 0.04f},      {"close", 2, -6, 0.04f},
      {"confirm", 2, -4, 0.03f}, {"error", 2, -6, 0.03f}, {"toggle", 2, -6, 0.04f},    {"draw", 3, -2, 0.06f},
      {"deploy", 4, 0, 0.06f},   {"hit", 4, 0, 0.08f},    {"heavy_hit", 4, 2, 0.06f},  {"spell", 3, -3, 0.05f},
      {"heal", 2, -3, 0.03f},    {"buff", 2, -4, 0.03f},  {"death", 3, 0, 0.06f},      {"turn", 2, -4, 0},
      {"win", 1, 0, 0},          {"lose", 1, 0, 0},       {"tear", 2, 0, 0.03f},       {"reveal", 2, -1, 0.05f},
      {"rare", 1, 0, 0},         {"coin", 3, -2, 0.05f},  {"whoosh", 2, -3, 0.05f},    {"slam", 2, 0, 0.04f},
      {"boom", 2, 1.5f, 0.04f},  {"chime", 2, -3, 0.02f}, {"open_pack", 2, -1, 0.03f}, {"transition", 2, -5, 0.04f},
  };

  static constexpr Effect LAST_BLOW{"last_blow", 1, 0, 0};  // ends a match; no screen may use it for less

  static std::vector<std::string_view> names();
  static const Effect* find(std::string_view effect);  // null when there is none
  static bool has(std::string_view effect) { return find(effect) != nullptr; }
  static std::string path_of(std::string_view effect, int variant);  // variants count from 1; empty: no such file
  static SoundRef stream(std::string_view effect, int variant);      // looked for once; null when there is none
};

}  // namespace qm
