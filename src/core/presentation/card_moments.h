// Some cards have a moment of their own when they act in a match: a full-screen takeover, a slam, a heavy swing. The
// card moments document says which; the battle screen and its effects ask for the moment of a card and play it.
#pragma once

#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "base/motion.h"
#include "core/catalogue/card_def.h"

namespace qm {

// A named motion that the battle effects know, a sequence of the card's own, or both, played together.
struct CardMoment {
  std::string preset;
  MotionSequence sequence;
  bool empty() const { return preset.empty() && sequence.empty(); }
  bool operator==(const CardMoment&) const = default;
};

class CardMoments {
 public:
  static constexpr std::string_view FORMAT = "quillmark.presentation.moments";
  static constexpr int VERSION = 2;  // version 1 reads the same way
  static constexpr std::string_view PATH = "data/presentation/card_moments.json";
  static constexpr std::string_view SEQUENCE = "sequence";
  static constexpr std::string_view SEQUENCE_LAYER = "card";

  // The moments and the presets that each accepts; an empty name ends a list.
  struct Option {
    std::string_view kind;
    std::array<std::string_view, 3> presets;
  };
  static constexpr std::array<Option, 8> OPTIONS = {{{"deploy", {"takeover", "cinematic", "double_spin"}},
                                                     {"order_reveal", {"cinematic", "takeover", "double_spin"}},
                                                     {"land", {"slam", "float"}},
                                                     {"attack", {"heavy", "dash"}},
                                                     {"evolve", {"ascend"}},
                                                     {"charge", {"pulse"}},
                                                     {"discharge", {"flare"}},
                                                     {"essence_spend", {"drain"}}}};

  // Lookups. `variant` is the look in which the card is shown; without one the card's own counts, then the player's
  // choice.
  static CardMoment moment_value(CardRef card, std::string_view kind, std::string_view variant = "");
  static std::string moment_for(CardRef card, std::string_view kind, std::string_view variant = "");  // its name
  static bool has_moment(CardRef card, std::string_view kind, std::string_view variant = "");
  static std::string (*chosen_variant)(CardRef);  // the player's stored look; set by CardSkins

  // The document
  static void load_file(const std::string& path = "");
  static void use(const Json& document);
  static void reset();
  static const std::vector<std::string>& problems();
  static std::vector<std::string> validate(const Json& document);
  static MotionSequence clean_sequence(const Json& value);
};

}  // namespace qm
