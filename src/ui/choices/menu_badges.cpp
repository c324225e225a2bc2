/*
 * Works out what waits for the player and puts red badges on buttons. The counts are read from
 * Economy, CardNews and DailyChallenge at each call and nothing is kept, so a badge stays as it is
 * until set_count() runs again for its button.
 */
#include "ui/choices/menu_badges.h"

#include <cmath>

#include "core/i18n.h"
#include "core/player/card_news.h"
#include "core/player/daily_challenge.h"
#include "core/player/economy.h"
#include "scene/widgets.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/lit_style.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float DISC = 30, DOT = 0.73f, NUMBER = 0.63f;  // the last two as shares of it
constexpr Vec2 BADGE_OVERHANG{8, 10};

}  // namespace

// What waits

std::vector<std::pair<std::string_view, int>> MenuBadges::counts() {
  // Both conditions must hold; otherwise each count is 0, which also removes badges set earlier.
  const bool member = Economy::signed_member() && Economy::limited();
  return {{"CollectionButton", member ? CardNews::count() : 0},
          {"MissionsButton", member ? missions_ready() : 0},
          {"ShopButton", member ? packs_waiting() : 0},
          {"PlayButton", member && daily_pending() ? 1 : 0}};
}

int MenuBadges::missions_ready() {
  int ready = 0;
  for (const Json& mission : get_list(Economy::missions, "missions"))
    if (get_text(mission, "state") == "COMPLETED") ++ready;
  return ready;
}

// Adds up the packs of each kind: two of one and one of another make 3.
int MenuBadges::packs_waiting() {
  int waiting = 0;
  const Json& packs = get_record(Economy::collection(), "packs");
  for (auto pack = packs.begin(); pack != packs.end(); ++pack) waiting += Economy::packs(pack.key());
  return waiting;
}

// The challenge does not count as waiting until the tutorial is done.
bool MenuBadges::daily_pending() {
  return Economy::tutorial_done() && !DailyChallenge::done(Economy::daily_progress(), DailyChallenge::today());
}

// Showing it

void MenuBadges::mark_waiting(Button& daily, Button& tutorial) {
  const bool member = Economy::signed_member() && Economy::limited();
  // The condition becomes a count of 1 or 0, and 0 takes the dot away.
  set_count(daily, member && daily_pending(), true);
  set_count(tutorial, member && !Economy::tutorial_done(), true);
}

void MenuBadges::set_count(Button& button, int count, bool as_dot) {
  // The old badge is found by its name and removed first, so a button never collects several and a
  // count of 0 just clears it.
  if (Node* old = button.child(NAME)) old->free_later();
  if (count <= 0) return;
  const auto face = std::make_shared<LitStyle>(LitStyle::Shape::disc);
  face->fill = RED;
  face->border = 2;
  face->border_color = {1, 1, 1};
  const float disc = button.mark<float>(SIDE, DISC);
  face->radius = disc / 2;
  auto& badge = button.add<Panel>(face);
  badge.name = NAME;
  badge.pointer = Pointer::ignore;
  badge.set_layer(5);
  const float side = as_dot ? disc * DOT : disc;
  badge.set_minimum({side, side});
  // A marked place is the badge's middle, hence the shift by half its side. Otherwise it hangs
  // over the upper right corner: a disc of 30 starts 22 left of the corner, ending 8 beyond it and
  // starting 10 above.
  if (button.has_mark(PLACE))
    badge.pin(button.mark<Vec2>(PLACE), {-side / 2, -side / 2, side, side});
  else
    badge.pin({1, 0}, {BADGE_OVERHANG.x - side, -BADGE_OVERHANG.y, side, side});
  badge.tooltip = tr("menu.badge_tip");
  if (as_dot) return;
  // Two characters are the most that is written: 9 stays "9", 10 becomes "9+".
  Label& label = badge.adopt(UITheme::text_label(count < 10 ? std::to_string(count) : "9+", std::round(disc * NUMBER),
                                                 {1, 1, 1}, GlyphFonts::TITLE_WEIGHT));
  label.set_align(Align::center, Align::center);
  label.pointer = Pointer::ignore;
}

}  // namespace qm
