// The one way to start a match. Say which one, then open the screen:
//
//   NextMatch::set({.kind = NextMatch::Kind::hotseat});
//   go(NextMatch::SCENE);
//
// The battle screen takes the value when it is built. Without one it starts a match against the computer.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "core/battle/board_layout.h"
#include "core/catalogue/card_db.h"

namespace qm {

class MatchSession;

struct NextMatch {
  static constexpr std::string_view SCENE = "scenes/battle_scene";

  enum class Kind {
    computer,  // with the player's choices in MatchConfig
    hotseat,   // two on one device
    sandbox,   // a prepared position that begins with planning: no opening hands, no intro
    tutorial,
    daily,
    expedition,
    online
  };
  Kind kind = Kind::computer;
  std::shared_ptr<MatchSession> session;  // already started; null: the screen makes one

  // For a new session
  std::string board;        // empty: the player's choice
  std::string rival_level;  // a level of the computer; empty: the player's choice
  bool turn_mode = false;   // the seats alternate

  std::array<std::string, 2> names;  // for the intro; empty: the usual ones
  CardRef rival = nullptr;           // shown as the rival, as on the campaign's map; null: the rival's character
  Cards deck;                        // the player's, for a prepared match; empty: the chosen one

  // The end of a daily challenge or a fight of an expedition
  std::string return_scene, return_label;  // of the first button; without a scene it leads to the main menu
  std::function<void(bool won, int turns, int lives_lost)> on_finished;  // once, and never when the match was left

  bool is_run() const { return kind == Kind::daily || kind == Kind::expedition; }
  bool is_online() const { return kind == Kind::online; }
  bool vs_ai() const { return kind != Kind::hotseat && kind != Kind::online; }
  LayoutRef layout() const;       // of the board on which it will be played
  std::string_view mode() const;  // its name in reports
  NextMatch once_more() const;    // a rematch, without what was prepared

  static void set(NextMatch match);
  static NextMatch take();  // and forgets it
};

}  // namespace qm
