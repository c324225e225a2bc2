#pragma once

#include <string>
#include <vector>

namespace qm {

// Prints what every card, module, character and reprisal says, with the terms that explain it, and the glossary.
//   texts [--locale es] [PART OF A NAME]
int texts_command(const std::vector<std::string>& args);

}  // namespace qm
