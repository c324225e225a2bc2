/*
 * Parks a session and its run's details in statics that outlive the calling screen, until `take`
 * or `clear` empties them.
 */
#include "net/local_run.h"

#include <utility>

#include "core/player/match_config.h"

namespace qm {

std::shared_ptr<LocalSession> LocalRun::pending;
RunDetails LocalRun::details;

void LocalRun::start(std::shared_ptr<LocalSession> session, RunDetails run,
                     const std::function<void(std::string_view)>& change_scene) {
  pending = std::move(session);
  details = std::move(run);
  MatchConfig::vs_ai = true;
  MatchConfig::online = false;
  change_scene(BATTLE_SCENE);
}

// `clear` drops `pending` too, so copy the session before calling this.
RunDetails LocalRun::take() {
  RunDetails taken = std::move(details);
  clear();
  return taken;
}

void LocalRun::clear() {
  pending = nullptr;
  details = {};
}

}  // namespace qm
