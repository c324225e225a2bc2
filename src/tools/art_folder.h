#pragma once

#include <string>
#include <vector>

namespace qm {

int art_folder_command(const std::vector<std::string>& args);

}  // namespace qm
