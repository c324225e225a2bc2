// Hands a match that another screen has prepared, a daily challenge or a fight of an expedition, to the battle screen.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "core/catalogue/card_db.h"
#include "net/local_session.h"

namespace qm {

struct RunDetails {
  std::string kind;          // "daily" or "expedition"; empty: no run
  std::string return_scene;  // where the button at the end leads; empty: the main menu
  std::string return_label;
  std::string rival_name;
  Cards deck;  // the player's
  std::function<void(bool won, int turns, int lives_lost)> on_finished;
  bool empty() const { return kind.empty(); }
};

class LocalRun {
 public:
  static constexpr std::string_view BATTLE_SCENE = "scenes/battle_scene";
  static std::shared_ptr<LocalSession> pending;
  static RunDetails details;

  // Keeps both for the battle screen and opens it with `change_scene`.
  static void start(std::shared_ptr<LocalSession> session, RunDetails details,
                    const std::function<void(std::string_view scene)>& change_scene);
  static RunDetails take();  // gives the details and forgets both
  static void clear();
};

}  // namespace qm
