#pragma once

#include <string>
#include <vector>

namespace qm {

// Plays a match on the command line and tells it like a story.
//   play --seed 7 [--turn-mode] [--board ID]      both seats play random legal orders
//   play --vs LEVEL [--seed N] [--turn-mode]      a person or a script on standard input plays seat 0
//   play --daily | --expedition                   today's challenge, or the next fight of an expedition
int play_command(const std::vector<std::string>& args);

}  // namespace qm
