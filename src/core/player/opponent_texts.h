// Names of computer opponents, as every screen shows them: their levels, their ways to play and their decks.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <utility>

namespace qm {

using KeyedText = std::pair<std::string_view, std::string_view>;  // a word of the data and its translation key

inline constexpr std::array<KeyedText, 5> LEVEL_KEYS = {{{"novice", "path.level_novice"},
                                                         {"apprentice", "path.level_apprentice"},
                                                         {"veteran", "path.level_veteran"},
                                                         {"expert", "path.level_expert"},
                                                         {"master", "path.level_master"}}};
inline constexpr std::array<KeyedText, 4> STYLE_KEYS = {{{"balanced", "path.style_balanced"},
                                                         {"aggressive", "path.style_aggressive"},
                                                         {"control", "path.style_control"},
                                                         {"tempo", "path.style_tempo"}}};

// An unknown word gets the text of the first entry.
std::string level_text(std::string_view level);
std::string style_text(std::string_view personality);
std::string computer_deck_name(std::string_view id);  // the id itself when there is no such deck

}  // namespace qm
