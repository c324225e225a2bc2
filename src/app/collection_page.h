// A sample player for pages, answered in memory, so that everything can be tried.
#pragma once

#include <string>

namespace qm {

struct GamePlayer;

GamePlayer& sign_in_collector();  // a member with two thirds of everything
void refresh_collector();         // after changes of what that member has, or after another one was signed in
GamePlayer& other_member(const std::string& name);  // whom the leaderboard shows

}  // namespace qm
