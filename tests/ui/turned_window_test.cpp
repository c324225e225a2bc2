// A window may change its form at any moment: beside another one, in the full screen, on a tablet that is turned. What
// is open then looks as if it had been opened there.
#include "net/played_match.h"
#include "server/rules/game_service_memory.h"
#include "ui/account/account_screen.h"
#include "ui/account/auth_gate.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/game_over.h"
#include "ui/battle/state_drawing.h"
#include "ui/cards/explain_popup.h"
#include "ui/collection/collection_screen.h"
#include "ui/decks/deck_editor.h"
#include "ui/detail/glossary_screen.h"
#include "ui/game.h"
#include "ui/hud/setup_screen.h"
#include "ui/menu/main_menu.h"
#include "ui/online/online_screen.h"
#include "ui/packs/shop_screen.h"
#include "ui/progress/conquest_path_screen.h"
#include "ui/progress/daily_challenge_screen.h"
#include "ui/progress/expedition_screen.h"
#include "ui/progress/missions_screen.h"
#include "ui/progress/profile_screen.h"
#include "ui/progress/ranked_screen.h"
#include "ui/toolkit/lazy_grid.h"

namespace qm {
namespace {

// Checks that resizing the window under an open screen gives the same readable layout as opening
// it at the new size. Each test passes expect_same an action that opens something; it is run
// before the resize and once more after it, and the two snapshots from seen() must match. The
// action therefore has to produce the same content each time it is called.
class TurnedWindowTest : public GameTest {
 protected:
  static constexpr Vec2 WIDE{1920, 1080}, UPRIGHT{1080, 1920}, SQUAT{1400, 500}, BESIDE{700, 1000};
  using Open = std::function<void()>;

  // The half second lets layout and movement settle before anything is read.
  void window(Vec2 pixels) {
    stage.set_pixels(pixels);
    stage.run_for(0.5);
  }
  // Each text that can be read, with its place. Lists make their cells as they come into view, and keep their place.
  std::string seen() {
    std::string all;
    const Rect shown({}, stage.size());
    for (Control* control : ScreenNav::current()->all<Control>()) {
      const auto* label = dynamic_cast<Label*>(control);
      const auto* button = dynamic_cast<Button*>(control);
      if ((!label && !button) || !control->shown() || control->ancestor<LazyGrid>()) continue;
      const Rect place = control->global_layout_transform().bounds({{}, control->size()});
      // Texts wholly outside the window are left out, so only what a player could see is compared.
      if (!place.overlaps(shown)) continue;
      // Measures in steps of four pixels, so slight rounding differences do not count: 400 and 401
      // both give 100.
      const auto whole = [](float side) { return std::to_string(std::lround(side / 4)); };
      all += (label ? label->text() : button->text()) + " " + whole(place.left()) + " " + whole(place.top()) + " " +
             whole(place.size.x) + " " + whole(place.size.y) + "\n";
    }
    return all;
  }
  void expect_same(const std::string& name, const Open& open) {
    stage.move_pointer({1, 1});  // keys would scroll to what has the focus
    // Each pair of sizes is tried in both directions, since something left over from the first
    // size may show in only one of them.
    for (const auto& [before, now] : {std::pair{WIDE, UPRIGHT}, {UPRIGHT, WIDE}, {BESIDE, SQUAT}, {SQUAT, BESIDE}}) {
      SCOPED_TRACE(name + ", " + number_text(before.x) + " to " + number_text(now.x));
      window(before), open(), window(now);
      const std::string turned = seen();
      // Two empty snapshots would be equal as well, so an empty one must fail by itself.
      EXPECT_NE(turned, "");
      // The window already has its new size when this opens; the second call merely grants the
      // same half second as before.
      open(), window(now);
      EXPECT_EQ(turned, seen());
    }
  }
};

TEST_F(TurnedWindowTest, AScreenLooksAsIfOpenedThere) {
  // Declared outside the loop so that it lives through all scenes, with the player prepared before
  // signing in.
  GameServiceMemory service;
  service.player("wren").level = 9;
  service.sign_in("wren");
  for (const std::string_view scene :
       {AuthGate::SCENE, AccountScreen::SCENE, MainMenu::SCENE, DeckEditor::SCENE, OnlineScreen::SCENE,
        ExpeditionScreen::SCENE, DailyChallengeScreen::SCENE, ConquestPathScreen::SCENE, ShopScreen::SCENE,
        CollectionScreen::SCENE, GlossaryScreen::SCENE, MissionsScreen::SCENE, RankedScreen::SCENE,
        ProfileScreen::SCENE})
    expect_same(std::string(scene), [scene] { ScreenNav::go(scene); });
}

TEST_F(TurnedWindowTest, AMatchAndItsDialogsLookAsIfOpenedThere) {
  using Then = void (*)(Battle&);
  // Plain function pointers suffice because none of these steps captures anything. "planning" does
  // nothing and so compares the bare match.
  for (const auto& [name, then] : std::initializer_list<std::pair<const char*, Then>>{
           {"planning", [](Battle&) {}},
           {"opening hand", [](Battle& battle) { battle.ui.setup_screen->show_mulligan("", battle.me().hand, {}); }},
           {"glossary", [](Battle& battle) { ExplainPopup::open_glossary(battle.screen, "shield"); }},
           {"history", [](Battle& battle) { battle.extras().history->open(); }},
           {"settings", [](Battle& battle) { battle.extras().settings->open(); }},
           {"result", [](Battle& battle) {
              // The result needs a finished match, so player 0 gives up and the drawing catches up
              // before the dialog is shown.
              battle.session->forfeit(0);
              battle.drawing().refresh();
              battle.game_over().show();
            }}})
    expect_same(name, [this, then = then] {
      // Set before the view is made, and anew on each opening: expect_same opens eight times per
      // case, and a forfeited match could not serve again.
      NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = PlayedMatch{.with_orders = false}.play()});
      ScreenNav::show(std::make_unique<BattleView>());
      stage.run_for(0.2);
      // The cast relies on the BattleView shown just above still being the current screen.
      then(static_cast<BattleView*>(ScreenNav::current())->battle());
    });
}

}  // namespace
}  // namespace qm
