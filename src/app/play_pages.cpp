// The choice of a match: the dialog that the main menu's Play opens, with its pages.
#include "app/menu_page.h"
#include "app/pages.h"
#include "core/player/board_skins.h"
#include "core/player/match_config.h"
#include "ui/choices/board_modal.h"
#include "ui/choices/play_modal.h"
#include "ui/menu/main_menu.h"

namespace qm {

namespace {

// The menu with its chooser open; `and_then` goes on from there.
std::unique_ptr<Control> menu_with_chooser(std::function<void(PlayModal&)> and_then = nullptr) {
  auto page = make_menu_page();
  PlayModal& chooser = *static_cast<MainMenu&>(*page).play_modal;
  page->next_frame_call([&chooser, and_then] {
    chooser.open();
    if (and_then) and_then(chooser);
  });
  return page;
}

std::unique_ptr<Control> make_play_page() { return menu_with_chooser(); }

std::unique_ptr<Control> make_play_rival_page() {
  return menu_with_chooser([](PlayModal& chooser) {
    MatchConfig::save_ai("normal", "aggressive");
    chooser.show_page(PlayModal::Page::ai);
  });
}
std::unique_ptr<Control> make_play_online_page() {
  return menu_with_chooser([](PlayModal& chooser) { chooser.show_page(PlayModal::Page::online); });
}
std::unique_ptr<Control> make_play_board_page() {
  BoardSkins::save("ember_stripes", "", false);
  return menu_with_chooser([](PlayModal& chooser) { chooser.board_modal->open(); });
}

const AddPages PLAY_PAGES{
    {"play", "the choice of a match", make_play_page, 1},
    {"play-rival", "its page for the computer as an opponent", make_play_rival_page, 1},
    {"play-online", "its page for matches against other players", make_play_online_page, 1},
    {"play-board", "its boards and their styles", make_play_board_page, 1},
};

}  // namespace
}  // namespace qm
