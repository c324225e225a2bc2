#include <cstdio>
#include <cstdlib>

#include "app/in_page.h"
#include "app/pages.h"
#include "app/platform_agents.h"
#include "base/log.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "net/tutorial_match.h"
#include "platform/user_data_migration.h"
#include "scene/stage.h"
#include "ui/account/account_hooks.h"
#include "ui/account/account_screen.h"
#include "ui/account/auth_gate.h"
#include "ui/battle/battle_view.h"
#include "ui/coach/tutorial_director.h"
#include "ui/collection/collection_screen.h"
#include "ui/decks/deck_editor.h"
#include "ui/detail/collection_parts.h"
#include "ui/detail/glossary_screen.h"
#include "ui/extras/extras.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_hooks.h"
#include "ui/online/online_screen.h"
#include "ui/packs/shop_screen.h"
#include "ui/progress/conquest_path_screen.h"
#include "ui/progress/daily_challenge_screen.h"
#include "ui/progress/expedition_screen.h"
#include "ui/progress/missions_screen.h"
#include "ui/progress/profile_screen.h"
#include "ui/progress/ranked_screen.h"
#include "ui/toolkit/agents.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {
namespace {

constexpr const char* HELP = R"(quillmark                      starts the game
quillmark --online             opens the way to matches against other players
quillmark PAGE                 opens one screen or page for developers
quillmark --shot PAGE FILE.png draws it into a picture, without a window
  --size 1920x1080             of the window or the picture
  --locale en|es               language of this run
  --after SECONDS              game time that passes before the picture
  --touch                      as on a touch device
  --user-dir FOLDER            settings and saved games of this run

Pages:)";

void print_help() {
  print_line(HELP);
  for (const Page& page : pages())
    print_line("  " + std::string(page.name) + std::string(24 - std::string(page.name).size(), ' ') + page.help);
}

Vec2 size_option() {
  const std::vector<std::string> sides = split(option("--size", "1920x1080"), "x");
  const Vec2 size = sides.size() == 2 ? Vec2(std::atoi(sides[0].c_str()), std::atoi(sides[1].c_str())) : Vec2();
  return size.x >= 64 && size.y >= 64 ? size : Vec2(1920, 1080);
}

// Without a page the game itself begins.
int run(const Page* page, const std::string& picture) {
  settle_in_page();
  if (picture.empty()) UserDataMigration::run();  // before anything else writes there
  WindowOptions window;
  window.pixels = size_option();
  window.hidden = !picture.empty();
  Stage stage(window);
  if (has_option("--touch")) force_touch_device(true);
  I18n::start();
  install_agents(stage);
  if (picture.empty()) install_platform_agents(stage);
  install_collection_parts();
  BattleView::fill_extras = fill_extras;
  ScreenNav::add_screen<BattleView>();
  install_account_hooks();
  ScreenNav::add_screen<AuthGate>();
  ScreenNav::add_screen<AccountScreen>();
  ScreenNav::add_screen<MainMenu>();
  ScreenNav::add_screen<DeckEditor>();
  ScreenNav::add_screen<CollectionScreen>();
  ScreenNav::add_screen<GlossaryScreen>();
  ScreenNav::add_screen<OnlineScreen>();
  MenuHooks::prepare_online =
      ConquestPathScreen::prepare_online = [](const std::string& mode, const std::string& code) {
        OnlineScreen::pending_start = {mode, code};
      };
  MenuHooks::prepare_tutorial = TutorialMatch::prepare_local;
  MenuHooks::tutorial_due = [] {
    return TutorialDirector::offer_allowed() &&
           TutorialDirector::should_offer(Economy::tutorial_done(), TutorialDirector::saved_state());
  };
  MenuHooks::decline_tutorial = [] { TutorialDirector::save_state(TutorialDirector::SKIPPED); };
  ScreenNav::add_screen<ExpeditionScreen>();
  ScreenNav::add_screen<DailyChallengeScreen>();
  ScreenNav::add_screen<ConquestPathScreen>();
  ScreenNav::add_screen<MissionsScreen>();
  ScreenNav::add_screen<ProfileScreen>();
  ScreenNav::add_screen<RankedScreen>();
  ScreenNav::add_screen<ShopScreen>();
  if (!page && has_option("--online"))
    ScreenNav::show(std::make_unique<OnlineScreen>());
  else
    ScreenNav::show(page ? page->make() : std::make_unique<AuthGate>());
  if (picture.empty()) {
    stage.run();
    return 0;
  }
  stage.run_for(std::atof(option("--after", std::to_string(page->settle)).c_str()));
  if (stage.screenshot().save_png(picture)) return 0;
  QM_ERROR("The picture could not be written: " + picture);
  return 1;
}

}  // namespace
}  // namespace qm

int main(int count, char** values) {
  using namespace qm;
  set_arguments({values + 1, values + count});
  if (has_option("--help")) {
    print_help();
    return 0;
  }
  const std::vector<std::string>& words = arguments();
  std::string name = !words.empty() && !starts_with(words[0], "-") ? words[0] : "", picture;
  for (size_t i = 0; i + 2 < words.size(); ++i)
    if (words[i] == "--shot") name = words[i + 1], picture = words[i + 2];
  const Page* page = page_named(name);
  if (!page && !name.empty()) {
    print_help();
    return 2;
  }
  return run(page, picture);
}
