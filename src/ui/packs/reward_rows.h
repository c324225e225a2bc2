// The parts of the rewards panel: bars that fill, and things on a rail.
#pragma once

#include <memory>
#include <string>

#include "scene/widgets.h"
#include "ui/packs/reward_delta.h"

namespace qm {

// The player's level: the bar fills once for each one that was gained.
std::unique_ptr<Control> level_row(const RewardDelta& delta);
std::unique_ptr<Control> mastery_row(const RewardDelta::Mastery& gain);

// Some of a kind, heaped up, with what they are below them. `format`: shows the number, which counts up.
std::unique_ptr<Control> heap_of(std::string_view icon, int64_t amount, const char* format, Color color);
std::unique_ptr<Control> pack_thing(const std::string& kind, int count);

}  // namespace qm
