#pragma once

#include <nlohmann/json_fwd.hpp>

namespace qm {
using Json = nlohmann::ordered_json;
}
