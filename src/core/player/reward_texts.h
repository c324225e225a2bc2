// Names of items, rewards, finishes and missions, as every screen shows them.
#pragma once

#include <string>
#include <string_view>

#include "base/json_fwd.h"

namespace qm {

std::string item_name(std::string_view item);  // of a card, module, character or reprisal
// {"pack": kind}, {"gold": n}, {"dust": n}, {"preset": id} or {"type": "GOLD", "amount": n}, also of "DUST" and "PACK"
std::string reward_text(const Json& reward);
// "golden_relief" -> "Golden Relief"; one without a text of its own is shown in title case.
std::string preset_name(std::string_view preset);
// A mission with one objective is named after what it counts; any other has a title of its own.
std::string mission_title(const Json& mission);

}  // namespace qm
