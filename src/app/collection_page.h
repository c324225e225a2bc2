// The collection of a player with an account, for developers: answered in memory, so that everything can be tried.
#pragma once

#include <memory>
#include <string>

#include "scene/control.h"

namespace qm {

struct GamePlayer;

GamePlayer& sign_in_collector();  // a member with two thirds of everything
void refresh_collector();         // after changes of what that member has, or after another one was signed in
GamePlayer& other_member(const std::string& name);  // whom the leaderboard shows
std::unique_ptr<Control> make_collection_page();
std::unique_ptr<Control> make_collection_card_page();  // a card that is missing
std::unique_ptr<Control> make_looks_page();
std::unique_ptr<Control> make_glossary_page();
std::unique_ptr<Control> make_loadout_page();  // over the menu, whose loadout row stands at its foot

}  // namespace qm
