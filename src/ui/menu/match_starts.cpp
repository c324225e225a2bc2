/*
 * Turns the chooser's two start signals into matches: each handler stores the kind and turn mode
 * in NextMatch, then changes the screen.
 */
#include "ui/menu/match_starts.h"

#include "net/next_match.h"
#include "ui/choices/match_options.h"
#include "ui/choices/play_modal.h"

namespace qm {

void MatchStarts::answer(PlayModal& chooser, std::function<void(std::string_view scene)> go) {
  const auto begin = [go = std::move(go)](NextMatch::Kind kind) {
    return [go, kind] {
      // Set before the scene opens; the turn mode is read at the press, not when connecting.
      NextMatch::set({.kind = kind, .turn_mode = MatchOptions::turn_mode});
      go(NextMatch::SCENE);
    };
  };
  chooser.ai_started.connect(begin(NextMatch::Kind::computer));
  chooser.local_started.connect(begin(NextMatch::Kind::hotseat));
}

}  // namespace qm
