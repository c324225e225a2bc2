// The events document gives events of a turn's playback something extra to show: a flash, a burst, a shake, a banner,
// an impact, or a spell effect. The battle screen asks for the record of every event it plays.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "core/presentation/presentation_file.h"

namespace qm {

struct EventPresentation {
  std::string preset = "none";
  std::string vfx;    // a spell effect, or empty
  std::string sound;  // reserved: always empty
  bool operator==(const EventPresentation&) const = default;
};

class PresentationEvents {
 public:
  static constexpr std::string_view FORMAT = "quillmark.presentation.events";
  static constexpr int VERSION = 1;
  static constexpr std::string_view PATH = "data/presentation/events.json";
  static constexpr std::string_view NONE = "none";
  static constexpr std::array<std::string_view, 6> PRESETS = {"none", "flash", "burst", "shake", "banner", "impact"};
  static constexpr std::array<std::string_view, 18> VFX = {
      "ring",   "damage",      "burn",    "damage_enemy_base", "damage_lane",
      "shield", "buff_health", "heal",    "buff_attack",       "debuff_attack",
      "stun",   "poison",      "silence", "vulnerable",        "immobilize",
      "push",   "revive",      "cleanse"};
  static constexpr std::array<std::string_view, 66> KINDS = {
      // a to c
      "barrier", "base_damage", "base_hit", "breach", "buff", "burn", "charge", "clash", "cleanse", "consume",
      "contract", "crystal",
      // d to f
      "death", "death_hit", "debuff", "deploy", "destroy", "discard", "discharge", "draw", "energy", "essence",
      "essence_held", "essence_reveal", "evolve", "fatigue",
      // g to m
      "game_over", "given", "guard", "heal", "heal_base", "hire", "hit", "install", "invalid", "lane_arm", "life_lost",
      "moon_phase", "moon_wake", "mulligan",
      // n to r
      "next_mana", "objective", "objective_progress", "order_reveal", "plunder", "poison", "push", "reborn", "recoil",
      "reflect", "reprisal", "return_hand", "reveal", "rift",
      // s to z
      "setup", "shield", "spell", "spell_hit", "status", "status_blocked", "stealth_end", "stunned", "summon", "sync",
      "turn", "window"};

  // Lookups
  static EventPresentation record(std::string_view kind);  // for the current breakpoint
  static EventPresentation complete(const Json& value);    // its fields over the defaults
  static PresentationFile::Resolution resolve(const Json& document, std::string_view kind, std::string_view breakpoint);

  // The document
  static void load_file(const std::string& path = "");
  static void use(const Json& document);
  static void reset();
  static const std::vector<std::string>& problems();
  static std::vector<std::string> validate(const Json& document);
  static std::string value_error(const std::string& kind, const Json& value);
};

}  // namespace qm
