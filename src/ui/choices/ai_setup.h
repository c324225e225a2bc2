// Choices for the computer as an opponent: its strength and its style, below the deck that it will meet. Each choice
// applies at once, to the next match and all later ones.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "core/player/match_config.h"
#include "scene/widgets.h"

namespace qm {

class LoadoutSummary;

class AISetup : public Column {
 public:
  AISetup();
  void choose_difficulty(std::string_view id);  // does nothing for an unknown id
  void choose_personality(std::string_view id);
  void refresh();                            // the choices and the deck may have changed elsewhere
  Signal<std::string, std::string> changed;  // difficulty and personality, also when they stay the same

  static std::string level_name(std::string_view difficulty);
  static std::string style_name(std::string_view personality);

  struct Choice {
    std::vector<Button*> buttons;  // in the order of MatchConfig's list
    Label* about;
  };
  Choice difficulty, personality;
  LoadoutSummary* loadout_summary;

 private:
  using Ids = std::vector<std::string_view>;
  Choice _add_choice(std::string title, const Ids& ids, std::string_view texts,
                     void (AISetup::*choose)(std::string_view));
};

}  // namespace qm
