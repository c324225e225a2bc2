#pragma once

#include <string>

namespace qm {

std::string gpu_name();  // what the video adapter of the current stage calls itself; empty without a display
bool draws_in_software();

}  // namespace qm
