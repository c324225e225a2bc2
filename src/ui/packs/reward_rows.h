// The parts of the rewards panel: bars that fill, and things on a rail.
#pragma once

#include <memory>
#include <string>

#include "scene/widgets.h"
#include "ui/packs/reward_delta.h"

namespace qm {

// The player's level. The bar fills once for each level gained.
std::unique_ptr<Control> level_row(const RewardDelta& delta);
std::unique_ptr<Control> mastery_row(const RewardDelta::Mastery& gain);

// A heap of icons with a label below. `format`: text key of the label, whose number counts up.
std::unique_ptr<Control> heap_of(std::string_view icon, int64_t amount, const char* format, Color color);
std::unique_ptr<Control> pack_thing(const std::string& kind, int count);

}  // namespace qm
