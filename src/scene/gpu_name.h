#pragma once

#include <string>

namespace qm {

std::string gpu_name();  // as the current stage's graphics card reports it; empty without a display
bool draws_in_software();

}  // namespace qm
