// What the coach says in a newcomer's first match and on the tour after it: "data/tutorial.json" holds a list "battle"
// and a list "after" of steps. A step is a record:
//
//   id           names it in reports
//   text         a translation key that begins with "tutorial."
//   wait_for     what ends it: one of SIGNALS or EVENT_KINDS
//   target       what it points at, if anything: one of BATTLE_TARGETS or SCREEN_TARGETS
//   block_input  true: the pointer reaches nothing but the bubble
//   screen       where a step of the tour is shown: one of SCREENS
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/files.h"
#include "base/json.h"

namespace qm {

class TutorialScript {
 public:
  static constexpr std::string_view PATH = "data/tutorial.json", NEXT = "next";
  static constexpr std::array<std::string_view, 9> SIGNALS = {NEXT,
                                                              "mulligan_shown",
                                                              "mulligan_done",
                                                              "order_programmed",
                                                              "locked_in",
                                                              "playback_started",
                                                              "playback_ended",
                                                              "pack_opened",
                                                              "mission_claimed"};
  static constexpr std::array<std::string_view, 10> EVENT_KINDS = {
      "clash", "hit",    "base_hit",  "base_damage",        "life_lost",
      "spell", "deploy", "objective", "objective_progress", "game_over"};
  static constexpr std::array<std::string_view, 8> BATTLE_TARGETS = {"hand",  "slot",  "mana",        "lock",
                                                                     "board", "lives", "rival_lives", "objectives"};
  static constexpr std::array<std::string_view, 3> SCREEN_TARGETS = {"open_pack", "decks", "missions"};
  struct Place {
    std::string_view name, scene;
  };
  static constexpr std::array<Place, 4> SCREENS = {{{"shop", "scenes/shop_screen"},
                                                    {"collection", "scenes/collection_screen"},
                                                    {"deck_editor", "scenes/deck_editor"},
                                                    {"missions", "scenes/missions_screen"}}};

  static Json load_data(const std::string& path = data_path(PATH));  // an empty record when it cannot be read
  static Json battle_steps();
  static Json after_steps();
  static std::string scene_of(const Json& step);  // of the tour; empty: none
  static bool is_known_wait(const Json& wait);
  static std::vector<std::string> problems(const Json& script);  // empty: it is valid
};

}  // namespace qm
