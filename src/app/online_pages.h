// The way to an online match and its states, without a server.
#pragma once

#include <memory>

#include "scene/control.h"

namespace qm {

std::unique_ptr<Control> make_online_page();
std::unique_ptr<Control> make_online_search_page();
std::unique_ptr<Control> make_online_room_page();
std::unique_ptr<Control> make_online_reconnecting_page();
std::unique_ptr<Control> make_online_rival_away_page();

}  // namespace qm
