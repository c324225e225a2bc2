#include "ui/menu/match_starts.h"

#include "core/player/match_config.h"
#include "net/next_match.h"
#include "ui/choices/play_modal.h"

namespace qm {

void MatchStarts::load_choices() {
  MatchConfig::board = MatchConfig::saved_board();
  MatchConfig::view_mode = MatchConfig::saved_view_mode();
  MatchConfig::quality = MatchConfig::saved_quality();
  MatchConfig::objectives = MatchConfig::saved_objectives();
  MatchConfig::load_ai();
}

void MatchStarts::answer(PlayModal& chooser, std::function<void(std::string_view scene)> go) {
  const auto begin = [go = std::move(go)](NextMatch::Kind kind) {
    return [go, kind] {
      NextMatch::set({.kind = kind});
      go(NextMatch::SCENE);
    };
  };
  chooser.ai_started.connect(begin(NextMatch::Kind::computer));
  chooser.local_started.connect(begin(NextMatch::Kind::hotseat));
}

}  // namespace qm
