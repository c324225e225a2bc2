// The events document gives events of a turn's playback something extra to show: a flash, a burst, a shake, a banner,
// an impact, or a spell effect. The battle screen asks for the record of every event it plays.
#pragma once

#include <array>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/catalogue/event_kind.h"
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
  static constexpr std::span KINDS = std::span(Vocabulary<EventKind>::TEXTS).subspan(1);

  // Lookups
  static EventPresentation record(EventKind kind);       // for the current breakpoint
  static EventPresentation complete(const Json& value);  // its fields over the defaults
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
