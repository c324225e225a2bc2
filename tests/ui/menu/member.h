// A player with an account whose server always gives the same answers.
#pragma once

#include "base/json.h"

namespace qm {

void sign_in_member(Json collection, const char* missions = "{}");

}  // namespace qm
