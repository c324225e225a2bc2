// The table of stone without a match: empty, and as a blow lands on it.
#include "app/board_page.h"
#include "app/pages.h"
#include "base/platform.h"
#include "core/battle/battle_state.h"
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "ui/board/battle_board.h"
#include "ui/board/hand_fan.h"
#include "ui/effects/damage_number.h"
#include "ui/table/board3d_view.h"
#include "ui/table/hand3d.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Without the option nothing is saved, so the quality that is already configured stays in force.
void choose_quality() {
  if (has_option("--quality")) MatchConfig::save_quality(option("--quality"));
}

std::unique_ptr<Board3DView> make_table(LayoutRef layout, const Board3DView::Slots& rival,
                                        const Board3DView::Slots& own) {
  // Indexed by lane number below, so a layout may have at most three locations here.
  constexpr LaneEffect LANES[] = {LaneEffect::bastion, LaneEffect::regen, LaneEffect::dark_forest};
  // Static, so that the host outlives this call: the returned view was built on it.
  static const BattleHost NOBODY;
  auto view = std::make_unique<Board3DView>(NOBODY);
  view->setup(layout, rival, own);
  view->frame = [] { return Board3DView::Frame{.top = 136, .bottom = 265}; };
  std::vector<Board3DView::LaneTexts> lanes;
  for (int lane = 0; lane < layout->locations; ++lane)
    lanes.push_back({tr(BattleState::lane_name_key(LANES[lane])), tr(BattleState::lane_short_key(LANES[lane])),
                     Fx::lane_tint(text_of(LANES[lane]))});
  view->set_lanes(lanes);
  return view;
}

// One round takes 2.9 seconds: 0.4 before the lunge, 1.1 until the struck unit vanishes, 1.4 until
// it is back. The loop has no exit of its own.
Task<> strike_for_ever(Control* page, SlotView* from, SlotView* to) {
  constexpr double BEFORE = 0.4, STRUCK = 1.1, GONE = 1.4;
  // Taken before the first blow, because the slot is rendered from it again after each vanish().
  const SlotShow struck = to->face_args();
  // Connected once, ahead of the loop; inside it, each round would add a handler and one blow
  // would show several numbers. The captured pointers are bare, so both controls must last as long
  // as blows can land.
  from->impacted.connect([page, to] {
    to->flash({1, 0.4f, 0.45f});
    DamageNumber::spawn(*page, *to, "-6", "damage", 6);
  });
  for (;;) {
    co_await seconds(BEFORE);
    from->lunge(Fx::rect_of(*to).center(), 1, true, "heavy");
    co_await seconds(STRUCK);
    to->vanish();
    co_await seconds(GONE);
    to->render(struck);
    to->pop_in();
  }
}

std::unique_ptr<Control> make_table_empty_page() {
  choose_quality();
  auto page = std::make_unique<Control>();
  page->cover();
  page->set_theme(UITheme::make());
  auto& table = page->adopt(make_table(BoardLayout::get_layout(option("--board", "classic")), {}, {}));
  auto& rival = page->add<HandFan>(false);
  auto& own = page->add<HandFan>(true);
  // Both hands are centred, as 435 is half of 870. The rival's starts 5 below the top edge; the
  // own one ends 9 above the bottom edge (-245 + 236).
  rival.pin({0.5f, 0}, {{-435, 5}, {870, 160}});
  own.pin({0.5f, 1}, {{-435, -245}, {870, 236}});
  table.board().attach_hand(own, rival);
  return page;
}

std::unique_ptr<Control> make_table_blow_page() {
  constexpr int MIDDLE = 4;
  static const BattleHost HOST;
  choose_quality();
  auto page = std::make_unique<Control>();
  page->cover();
  page->set_theme(UITheme::make());
  auto& board = page->add<BattleBoard>(BoardLayout::classic(), HOST, std::array<std::string, 2>{"default", "crimson"});
  // The flat board is made invisible but stays in the page, because the table and the strike both
  // work on its slots.
  board.set_alpha(0);
  fill_board(board);
  page->adopt(make_table(board.layout, board.enemy_slots, board.player_slots));
  page->start(strike_for_ever(page.get(), board.player_slots[MIDDLE], board.enemy_slots[MIDDLE]));
  return page;
}

const AddPages TABLE_PAGES{
    {"table-empty", "the table of stone before anybody has laid a card on it; --board ID, --quality low",
     make_table_empty_page, 1},
    {"table-blow", "one unit strikes another down there, again and again", make_table_blow_page, 1},
};

}  // namespace
}  // namespace qm
