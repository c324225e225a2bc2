// The simulator on the command line.
#pragma once

#include <string>
#include <vector>

namespace qm {

// Plays matches between computer opponents and prints one record a line, or with --table the share of wins of every
// opponent deck against every other. Without arguments that it understands it explains itself.
int sim_command(const std::vector<std::string>& args);

}  // namespace qm
