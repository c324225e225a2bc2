/*
 * Loads the player's wins, builds the map with the panel beside or below it, and passes the chosen
 * rival from one to the other. Focus or a press on a node leads to select, which marks the node
 * and fills the panel; Play then starts the match for the selected challenge. _build replaces all
 * parts at once and may run again after a refresh, so pointers to the parts must not be kept
 * across it. Until its first run map is null, and fit_body and select do nothing.
 */
#include "ui/progress/conquest_path_screen.h"

#include <algorithm>
#include <optional>

#include "base/json.h"
#include "base/platform.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "net/protocol.h"
#include "ui/detail/card_list_modal.h"
#include "ui/menu/menu_hooks.h"
#include "ui/progress/rival_panel.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float TALL_FROM = 0.95f, GAP = 18;

// The rival who was beaten since the map was last shown in this run of the program; empty when there is none.
std::string beaten_since(const WonMap& won) {
  // Lives longer than the screen, and is kept with the account so that one player's wins are not
  // compared with another's. The first call for an account finds nothing to compare and returns an
  // empty string.
  static std::optional<std::pair<std::string, WonMap>> seen;
  // The static makes this run once, however often the map is opened.
  static const bool registered = (on_reset([] { seen.reset(); }), true);
  (void)registered;
  std::string beaten;
  if (seen && seen->first == Economy::account_id())
    for (const auto& [challenge, stars] : won)
      if (!seen->second.contains(challenge)) beaten = challenge;
  // Must come after the comparison, since it replaces the older map.
  seen.emplace(Economy::account_id(), won);
  return beaten;
}

float page_margin() { return TouchKit::is_touch() ? 12 : 22; }

}  // namespace

ConquestPathScreen::ConquestPathScreen() : RoadScreen("path.title", PORTRAIT_WIDTH, return_scene, TALL_FROM) {
  start(_open());
}

// The player's stars come with the collection. Until it has loaded, there is only the way back. The map is built again
// when a newer collection has another win.
Task<> ConquestPathScreen::_open() {
  const bool is_member = Economy::signed_member();
  // Guests, and members while Economy is limited, get a map at once from the collection at hand.
  // Other members wait for the refresh.
  if (!is_member || Economy::limited()) _build();
  if (!is_member) co_return;
  co_await Economy::refresh();
  // With the same wins the map stays as it is, which keeps the player's selection and does not
  // repeat the entrance.
  if (!map || ConquestPath::won_from(Economy::collection()) != _won) _build();
}

void ConquestPathScreen::_build() {
  body->clear();
  // Without this, select below would take the same challenge for already chosen and return,
  // leaving the new map and panel without a rival.
  selected.clear();
  const WonMap won = _won = ConquestPath::won_from(Economy::collection());
  const std::vector<ConquestNode> path = ConquestPath::nodes();
  const float margin = page_margin();
  auto& lines = body->add<Margin>(Sides(margin, 14, margin, margin)).add<Column>(14.0f);
  lines.parent()->as_control()->expand();
  lines.adopt(UITheme::text_label(
      tr("path.progress_n_n_n_n", won.size(), path.size(), ConquestPath::total_stars(won), ConquestPath::max_stars()),
      TouchKit::scaled(19), UITheme::TEXT, 700));
  _parts = &lines.add<Row>(GAP);
  _parts->expand();
  auto& rim = _parts->add<Panel>(PanelArt::style("panel", "gold", "normal", {5, 5, 5, 5}));
  rim.expand();
  _frame = &rim.add<Scroll>();
  map = &_frame->add<ConquestMap>(won);
  panel = &_parts->add<RivalPanel>(won);
  panel->play->on_pressed.connect([this] { play(); });
  header->claim_for_foot(panel->foot());
  panel->cards_asked.connect([this] { _show_cards(); });
  for (ConquestNodeButton* node : map->nodes()) {
    node->on_focus_gained.connect([this, node] { select(node->node.challenge); });
    node->on_pressed.connect([this, node] { _press(node->node.challenge); });
  }
  header->refresh();
  // fit_body did nothing while map was null, so the layout is worked out once the parts exist.
  apply_layout(size());
  // An empty path has no last rival to fall back on below.
  if (path.empty()) return;
  const std::string next = ConquestPath::current(won);
  select(next.empty() ? path.back().challenge : next);
  map->enter(beaten_since(won));
  UIMotion::enter(*panel, 0.1, 24);
  at_end_of_step([this] {
    ConquestNodeButton* first = map->node(selected);
    // This fires on_focus_gained and so select, which returns at once because the challenge is
    // already selected.
    FocusKit::grab(first);
    _frame->bring_into_view(*first);
  });
}

void ConquestPathScreen::fit_body(Vec2 room) {
  if (!map) return;
  const bool tall = is_tall();
  const float ui = TouchKit::ui_scale(), margin = 2 * page_margin();
  // At least 1, because the tall layout divides by it.
  const auto regions = static_cast<float>(std::max<size_t>(ConquestPath::regions().size(), 1));
  _parts->set_vertical(tall);
  panel->set_tall(tall);
  _frame->set_bars(tall ? Scroll::Bar::off : Scroll::Bar::automatic, Scroll::Bar::automatic);
  const float above = 70 * ui;  // the line above the map
  if (tall) {
    constexpr float RIM_AND_BAR = 24;
    const float width = room.x - margin - RIM_AND_BAR,
                left = room.y - margin - above - panel->minimum_height(width) - GAP - 12;
    panel->set_minimum({0, 0});
    // Each region gets an equal share of the height left over, within limits. At a ui scale of 1
    // with four regions, 800 left would be 200 each; that is raised to 250, and the map becomes
    // 1000 high and scrolls.
    map->fit_to({width, std::clamp(left / regions, 250 * ui, 420 * ui) * regions}, true);
  } else {
    const float least = DETAIL_WIDTH * ui;
    // On touch about a third of the width: 2000 gives 680, while 1200 gives 408, raised to 470 at
    // a ui scale of 1. The inner max keeps the upper limit from falling below the lower one, which
    // std::clamp requires.
    const float side = TouchKit::is_touch() ? std::clamp(room.x * 0.34f, least, std::max(least, 800.0f)) : least;
    panel->set_minimum({side, 0});
    const float region = TouchKit::is_touch() ? 285 : 230;  // room for its name, which is larger on phones
    // The map fills what the panel leaves, but never less than its regions need. With a mouse, a
    // scale of 1 and five regions, a room of 1600 leaves 1056, so the map takes 1150 and scrolls.
    const float width = std::max(room.x - margin - side - GAP - 12, region * ui * regions);
    map->fit_to({width, std::max(room.y - margin - above + 14, 560 * ui)}, false);
  }
  map->link_regions(*header->back_button, *panel->play);
}

// ---- Choosing and playing ----

void ConquestPathScreen::select(std::string_view challenge) {
  const ConquestNode* node = ConquestPath::node(challenge);
  if (!node || !map || challenge == selected) return;
  selected = challenge;
  for (ConquestNodeButton* each : map->nodes()) each->set_selected(each->node.challenge == selected);
  panel->show_rival(*node);
  // From Play, left and up lead back to the node of the rival shown, so the links are renewed with
  // each choice.
  for (const Edge side : {Edge::left, Edge::top}) FocusGrid::link(*panel->play, side, *map->node(selected));
  // In the tall layout the map's height depends on the panel's. The key joins several choices
  // within one step into a single layout.
  if (is_tall()) once_at_end_of_step("road layout", [this] { apply_layout(size()); });  // the panel may be higher now
}

void ConquestPathScreen::_press(std::string_view challenge) {
  // Selecting comes first, so that Play is judged for this rival. The press only moves the focus
  // to Play; the match needs a second one.
  select(challenge);
  if (!panel->play->disabled()) panel->play->grab_focus();
}

void ConquestPathScreen::play() {
  if (!selected.empty() && !panel->play->disabled()) start_challenge(*this, selected);
}

bool ConquestPathScreen::start_challenge(Screen& from, std::string_view challenge) {
  if (!ConquestPath::node(challenge)) return false;
  MenuHooks::play_online(from, Protocol::MODE_PVE, challenge);
  return true;
}

void ConquestPathScreen::_show_cards() {
  // While the list is open, asking again does not put a second one on top.
  if (_cards) return;
  const int64_t copies = get_int(ConquestPath::reward(), "copies_of_deck", 1);
  _cards = CardListModal::open(*this, tr("path.reward_cards_title"), tr("path.reward_deck_n", copies),
                               ConquestPath::reward_items(selected));
}

}  // namespace qm
