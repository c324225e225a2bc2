// Without a mouse, the player can reach everything that a screen offers.
#include <set>

#include "core/player/economy.h"
#include "server/rules/game_service_memory.h"
#include "ui/account/account_screen.h"
#include "ui/account/auth_gate.h"
#include "ui/decks/deck_editor.h"
#include "ui/game.h"
#include "ui/menu/main_menu.h"
#include "ui/online/online_screen.h"
#include "ui/packs/shop_screen.h"
#include "ui/progress/conquest_path_screen.h"
#include "ui/progress/daily_challenge_screen.h"
#include "ui/progress/expedition_screen.h"
#include "ui/progress/missions_screen.h"
#include "ui/progress/profile_screen.h"
#include "ui/progress/ranked_screen.h"
#include "ui/toolkit/focus_kit.h"

namespace qm {
namespace {

class ReachTest : public GameTest {
 protected:
  // The names of all controls that the pad can reach from the first focus. Names, because the controls beside a list
  // are often made anew when the focus moves in it.
  std::set<std::string> reached() {
    push(PadButton::down);
    std::set<std::string> found{focused()};
    std::vector<Ref<Control>> open{Ref<Control>(stage.focused())};
    while (!open.empty()) {
      const Ref<Control> from = open.back();
      open.pop_back();
      for (const PadButton way : {PadButton::up, PadButton::down, PadButton::left, PadButton::right}) {
        if (!from) break;
        FocusKit::grab(from.get());
        push(way);
        if (found.insert(focused()).second) open.emplace_back(stage.focused());
      }
    }
    return found;
  }
  void expect_all_reached(std::string_view scene) {
    SCOPED_TRACE(scene);
    ScreenNav::go(scene);
    stage.run_for(0.5);
    const std::set<std::string> found = reached();
    for (Control* control : stage.focusable())  // controls without a name are list cells that aren't made yet
      EXPECT_TRUE(control->name.empty() || found.contains(control->name)) << control->name;
  }
};

TEST_F(ReachTest, ThePadLeadsToEveryButtonOfAMember) {
  GameServiceMemory service;
  GamePlayer& player = service.player("wren");
  player.level = 9;
  player.ranked.wins = 3;
  player.campaign = {{ConquestPath::nodes()[0].challenge, 2}};
  player.missions = {{"daily_win", 1, Mission::completed, {1}, DailyChallenge::today() + 1}};
  service.sign_in("wren");
  for (const std::string_view scene :
       {ConquestPathScreen::SCENE, MissionsScreen::SCENE, RankedScreen::SCENE, ProfileScreen::SCENE})
    expect_all_reached(scene);
}

TEST_F(ReachTest, ThePadLeadsToEveryButton) {
  Economy::signed_member_answer = [] { return true; };
  for (const std::string_view scene :
       {AuthGate::SCENE, AccountScreen::SCENE, MainMenu::SCENE, DeckEditor::SCENE, OnlineScreen::SCENE,
        ExpeditionScreen::SCENE, DailyChallengeScreen::SCENE, ConquestPathScreen::SCENE, ShopScreen::SCENE})
    expect_all_reached(scene);
}

}  // namespace
}  // namespace qm
