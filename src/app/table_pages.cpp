// Pages for developers: the table of stone.
#include "app/board_page.h"
#include "app/pages.h"
#include "base/platform.h"
#include "core/battle/battle_state.h"
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "ui/board/battle_board.h"
#include "ui/effects/damage_number.h"
#include "ui/table/board3d_view.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Sets both values whether or not the option is given; without it the quality becomes "high". Each
// page function calls this before it builds anything, so that the controls are made with these
// values in place.
void choose_table() {
  MatchConfig::view_mode = "3d";
  MatchConfig::quality = option("--quality", "high");
}

std::unique_ptr<Board3DView> make_table(LayoutRef layout, const Board3DView::Slots& rival,
                                        const Board3DView::Slots& own) {
  // One effect for each lane, read by index in the loop below: a layout with more than three
  // locations would run past the end.
  constexpr LaneEffect LANES[] = {LaneEffect::bastion, LaneEffect::regen, LaneEffect::dark_forest};
  static const BattleHost NOBODY;
  auto view = std::make_unique<Board3DView>(NOBODY);
  view->setup(layout, rival, own);
  view->bands = [] { return std::pair(136.0f, 265.0f); };
  std::vector<Board3DView::LaneTexts> lanes;
  for (int lane = 0; lane < layout->locations; ++lane)
    lanes.push_back({tr(BattleState::lane_name_key(LANES[lane])), tr(BattleState::lane_short_key(LANES[lane])),
                     Fx::lane_tint(text_of(LANES[lane]))});
  view->set_lanes(lanes);
  return view;
}

// A blow every 2.4 seconds. The target is flashed and gets a number but stays in its slot, so
// nothing has to be restored between rounds.
Task<> strike_for_ever(Control* page, SlotView* from, SlotView* to) {
  constexpr double BEFORE = 0.4, AFTER = 2;
  // The handler outlasts a single round, so it is connected before the loop and serves each blow.
  from->impacted.connect([page, to] {
    to->flash({1, 0.4f, 0.45f});
    DamageNumber::spawn(*page, *to, "-6", "damage", 6);
  });
  for (;;) {
    co_await seconds(BEFORE);
    from->lunge(Fx::rect_of(*to).center(), 1, true, "heavy");
    co_await seconds(AFTER);
  }
}

// The view itself is the page here, without a control around it; ownership passes to the caller as
// a Control.
std::unique_ptr<Control> make_table_empty_page() {
  choose_table();
  return make_table(BoardLayout::get_layout(option("--board", "classic")), {}, {});
}

std::unique_ptr<Control> make_table_blow_page() {
  constexpr int MIDDLE = 4;
  static const BattleHost HOST;
  choose_table();
  auto page = std::make_unique<Control>();
  page->cover();
  page->set_theme(UITheme::make());
  auto& board = page->add<BattleBoard>(BoardLayout::classic(), HOST, std::array<std::string, 2>{"default", "crimson"});
  board.set_alpha(0);
  // Filling comes before the table is made and the strike starts, so that both find units in the
  // slots.
  fill_board(board);
  page->adopt(make_table(board.layout, board.enemy_slots, board.player_slots));
  page->start(strike_for_ever(page.get(), board.player_slots[MIDDLE], board.enemy_slots[MIDDLE]));
  return page;
}

// Builds the page registered as "battle-planning" after the 3D mode is set. The result of the
// lookup is used unchecked, so that name must stay registered; the combat page depends on
// "battle-combat" in the same way.
std::unique_ptr<Control> make_table_planning_page() {
  choose_table();
  return page_named("battle-planning")->make();
}

std::unique_ptr<Control> make_table_combat_page() {
  choose_table();
  return page_named("battle-combat")->make();
}

const AddPages TABLE_PAGES{
    {"table-empty", "the table of stone before anybody has laid a card on it; --board ID, --quality low",
     make_table_empty_page, 1},
    {"table-planning", "a match played on it, some turns in", make_table_planning_page, 2},
    {"table-blow", "one unit strikes another there", make_table_blow_page, 1},
    {"table-combat", "the same turn as it is played back", make_table_combat_page, 6},
};

}  // namespace
}  // namespace qm
