// The roads that one player travels: expedition, daily challenge and conquest path, each in a telling moment.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_expedition_page();
std::unique_ptr<Control> make_expedition_start_page();
std::unique_ptr<Control> make_expedition_fight_page();
std::unique_ptr<Control> make_expedition_end_page();
std::unique_ptr<Control> make_daily_page();
std::unique_ptr<Control> make_conquest_page();
std::unique_ptr<Control> make_missions_page();
std::unique_ptr<Control> make_profile_page();
std::unique_ptr<Control> make_ranked_page();
std::unique_ptr<Control> make_rank_change_page();

}  // namespace qm
