#include "app/table_pages.h"

#include "app/battle_pages.h"
#include "base/platform.h"
#include "core/battle/battle_state.h"
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "ui/table/board3d_view.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

void choose_table() {
  MatchConfig::view_mode = "3d";
  MatchConfig::quality = option("--quality", "high");
}

}  // namespace

std::unique_ptr<Control> make_table_empty_page() {
  constexpr LaneEffect LANES[] = {LaneEffect::bastion, LaneEffect::regen, LaneEffect::dark_forest};
  static const BattleHost NOBODY;
  choose_table();
  const LayoutRef layout = BoardLayout::get_layout(option("--board", "classic"));
  auto view = std::make_unique<Board3DView>(NOBODY);
  view->setup(layout, {}, {});
  view->bands = [] { return std::pair(136.0f, 265.0f); };
  std::vector<Board3DView::LaneTexts> lanes;
  for (int lane = 0; lane < layout->locations; ++lane)
    lanes.push_back({tr(BattleState::lane_name_key(LANES[lane])), tr(BattleState::lane_short_key(LANES[lane])),
                     Fx::lane_tint(text_of(LANES[lane]))});
  view->set_lanes(lanes);
  return view;
}

std::unique_ptr<Control> make_table_planning_page() {
  choose_table();
  return make_battle_planning_page();
}

std::unique_ptr<Control> make_table_combat_page() {
  choose_table();
  return make_battle_combat_page();
}

}  // namespace qm
