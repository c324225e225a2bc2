#include "app/ceremony_pages.h"

#include "net/played_match.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"

namespace qm {

namespace {

std::unique_ptr<BattleView> match_of(const PlayedMatch& match) {
  NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = match.play()});
  return std::make_unique<BattleView>();
}

}  // namespace

std::unique_ptr<Control> make_objectives_page() {
  auto screen = match_of({.turn = 1, .with_orders = false});
  screen->after(0.3, [view = screen.get()] { view->start(view->battle().extras().intro->play_objectives()); });
  return screen;
}

std::unique_ptr<Control> make_match_settings_page() {
  auto screen = match_of({});
  screen->after(0.3, [view = screen.get()] { view->battle().extras().settings->open(); });
  return screen;
}

}  // namespace qm
