#include "app/play_pages.h"

#include "base/files.h"
#include "base/platform.h"
#include "core/player/board_skins.h"
#include "core/player/match_config.h"
#include "ui/detail/board_modal.h"
#include "ui/menu/match_starts.h"
#include "ui/menu/play_modal.h"
#include "ui/toolkit/screen.h"

namespace qm {

namespace {

class PlayPage : public Screen {
 public:
  explicit PlayPage(std::function<void(PlayModal&)> opened) {
    dress();
    MatchStarts::load_choices();
    auto& chooser = add<PlayModal>();
    MatchStarts::answer(chooser, [this](std::string_view scene) { go(scene); });
    next_frame_call([&chooser, opened] {
      chooser.open();
      if (opened) opened(chooser);
    });
  }
};

}  // namespace

std::unique_ptr<Control> make_play_page() { return std::make_unique<PlayPage>(nullptr); }
std::unique_ptr<Control> make_play_rival_page() {
  return std::make_unique<PlayPage>([](PlayModal& chooser) {
    MatchConfig::ai_difficulty = "normal", MatchConfig::ai_personality = "aggressive";
    chooser.show_page(PlayModal::Page::ai);
  });
}
std::unique_ptr<Control> make_play_board_page() {
  if (option("--user-dir").empty()) set_user_folder(user_path("pages"));  // the player's own choice stays as it is
  BoardSkins::save("ember_stripes", "", false);
  return std::make_unique<PlayPage>([](PlayModal& chooser) { chooser.board_modal->open(); });
}

}  // namespace qm
