#include <cstdio>
#include <cstdlib>

#include "app/in_page.h"
#include "app/pages.h"
#include "app/platform_agents.h"
#include "base/files.h"
#include "base/log.h"
#include "base/page.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/battle/board_layout.h"
#include "core/i18n.h"
#include "core/player/deck_records.h"
#include "core/player/match_config.h"
#include "core/presentation/presentation_breakpoints.h"
#include "platform/user_data_migration.h"
#include "scene/stage.h"
#include "ui/account/auth_gate.h"
#include "ui/install_game.h"
#include "ui/online/online_screen.h"
#include "ui/toolkit/agents.h"
#include "ui/toolkit/screen_nav.h"
#include "ui/toolkit/size_check.h"

namespace qm {
namespace {

constexpr const char* HELP = R"(quillmark                      starts the game
quillmark --online             opens the screen for matches against other players
quillmark PAGE                 opens one screen or page for developers
quillmark --shot PAGE FILE.png saves a picture of it, without a window
  --size 1920x1080             of the window or the picture
  --locale en|es               language of this run
  --after SECONDS              game time that passes before the picture
  --touch                      as on a phone, with the mouse as the finger; --density 1: a larger screen
  --user-dir FOLDER            settings and saved games of this run
  --check                      lists what a phone shows too small, instead of a picture
  --server-url URL             of the match server; --auth-url URL: of the accounts
  --dev-anonymous              play online as a guest, where the server allows it
  --auth-profile NAME          another player's session, kept apart from the usual one
  --auth-provider NAME         signs players in instead of Google
  --art NAME                   another set of card pictures; --art-url URL: where they come from

Pages:)";

std::string help() {
  std::string text = HELP;
  for (const Page& page : pages())
    text += "\n  " + std::string(page.name) + std::string(24 - std::string(page.name).size(), ' ') + page.help;
  return text;
}

Vec2 size_option() {
  const std::vector<std::string> sides = split(option("--size", "1920x1080"), "x");
  const Vec2 size = sides.size() == 2 ? Vec2(std::atoi(sides[0].c_str()), std::atoi(sides[1].c_str())) : Vec2();
  return size.x >= 64 && size.y >= 64 ? size : Vec2(1920, 1080);
}

// Tells what is wrong with the chosen level, board or deck. The match would begin with another one.
std::string wrong_choice() {
  if (has_option("--hotseat") && has_option("--deck"))
    return "--hotseat takes no --deck: both players choose their decks in the game.";
  std::vector<std::string> levels(COMPUTER_LEVELS.begin(), COMPUTER_LEVELS.end()), decks;
  levels.insert(levels.end(), MatchConfig::AI_DIFFICULTIES.begin(), MatchConfig::AI_DIFFICULTIES.end());
  for (const auto* records : {&computer_decks(), &test_decks()})
    for (const DeckRecord& deck : *records) decks.push_back(deck.id);
  for (const auto& [name, known] : {std::pair("--ai", levels), {"--board", BoardLayout::all_ids()}, {"--deck", decks}})
    if (has_option(name) && !contains(known, option(name)))
      return fill("%s takes one of these: %s.", {name, join(known, ", ")});
  return "";
}

// Without a page the game itself begins.
int run(const Page* page, const std::string& picture) {
  settle_in_page();
  // Pages for developers save sample players and their things. Only a match is played with the player's own.
  if (page && page->name != std::string_view("battle") && !has_option("--user-dir"))
    set_user_folder(user_path("pages"));
  if (picture.empty()) UserDataMigration::run();  // before anything else writes there
  WindowOptions window;
  window.pixels = size_option();
  window.may_grow = !has_option("--size");
  window.hidden = !picture.empty();
  window.display = !has_option("--check");
  Stage stage(window);
  if (picture.empty() && no_display() && !has_page()) {  // nobody could see or close the game
    QM_ERROR("The game needs a display with OpenGL ES 3.");
    return 1;
  }
  if (has_option("--touch")) {
    force_touch_device(true);
    stage.device.mouse_is_finger = true;
    stage.device.scale = static_cast<float>(std::atof(option("--density", "2.5").c_str()));
  }
  if (has_option("--check"))  // there is no window to take the shape from
    PresentationBreakpoints::forced = PresentationBreakpoints::of(stage.pixels(), stage.device.scale);
  I18n::start();
  install_agents(stage);
  if (picture.empty()) install_platform_agents(stage);
  install_game();
  OnlineScreen::begins_run = !page && has_option("--online");
  for (const Page& shown : pages()) ScreenNav::add_screen(shown.name, shown.make);  // so that screens can lead there
  if (OnlineScreen::begins_run)
    ScreenNav::show(std::make_unique<OnlineScreen>());
  else
    ScreenNav::show(page ? page->make() : std::make_unique<AuthGate>());
  if (picture.empty()) {
    stage.run();
    return 0;
  }
  stage.run_for(std::atof(option("--after", std::to_string(page->settle)).c_str()));
  if (has_option("--check")) {
    const std::vector<std::string> faults = SizeCheck::faults();
    for (const std::string& fault : faults) print_line(fault);
    return faults.empty() ? 0 : 1;
  }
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
    print_line(help());
    return 0;
  }
  const auto refuse = [](const std::string& reason) {
    QM_ERROR(reason + " --help lists them all.");
    return 2;
  };
  if (const std::string unknown = unknown_option(help()); !unknown.empty())
    return refuse("There is no option " + unknown + ".");
  if (!file_exists(data_path("data/cards.json"))) {
    QM_ERROR("The game's data is missing. It belongs beside the program or in a folder above it.");
    return 1;
  }
  if (const std::string problem = wrong_choice(); !problem.empty()) {
    QM_ERROR(problem);
    return 2;
  }
  const bool draws = has_option("--shot");
  std::vector<std::string> words = free_words(help());
  if (draws) words.insert(words.begin(), option("--shot"));  // the page; the picture's file follows
  if (draws ? words.size() != 2 : words.size() > 1)
    return refuse(draws ? "--shot takes a page and a file." : "One page at a time.");
  if (has_option("--check") && !draws) return refuse("--check needs --shot.");
  const Page* page = words.empty() ? nullptr : page_named(words[0]);
  if (!page && !words.empty()) return refuse("There is no page " + words[0] + ".");
  return run(page, draws ? words[1] : "");
}
