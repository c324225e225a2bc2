// Commands on the card data.
#pragma once

#include <string>
#include <vector>

namespace qm {

// Prints every problem of the card, module, character and objective files; without one it is silent and answers 0.
// Another folder than the game's own may hold only some of the files.
int check_data_command(const std::vector<std::string>& args);

// Prints one card as the rules understand it, or a line for each card.
int card_command(const std::vector<std::string>& args);

}  // namespace qm
