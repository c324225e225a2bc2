// "immersive-sheet FILE.png": what the eye sees first and last of every card's art, for a look at all of them.
#pragma once

#include <string>
#include <vector>

namespace qm {

int immersive_sheet_command(const std::vector<std::string>& args);

}  // namespace qm
