/*
 * Builds the dialog from one match record: a title for the result, a sentence on how it ended, and
 * a panel with the change of rank where the record holds two ranks. The button closes the view,
 * and `closed` then frees the dialog.
 */
#include "ui/menu/missed_match.h"

#include "core/i18n.h"
#include "core/player/economy.h"
#include "ui/detail/ranked_ui.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// An empty or unknown result gets the neutral title that the match is over.
std::string title_for(const std::string& result) {
  return tr(result == "win"    ? "battle.you_win"
            : result == "loss" ? "battle.you_lost"
            : result == "draw" ? "battle.draw"
                               : "menu.missed_match_over");
}

// With `gaveUp` unset, the story tells the turn, whoever won. With it set, a loss has its own
// text, and a win or a draw says that the rival gave up.
std::string story_of(const Json& match, const std::string& result) {
  if (result.empty()) return get_text(match, "text");  // all that is known
  if (!get_bool(match, "gaveUp")) return tr("menu.missed_match_turn_n", get_int(match, "turn"));
  if (result == "loss") return tr("menu.missed_match_lost");
  return tr("menu.missed_match") + " " + tr("battle.rival_gave_up");
}

}  // namespace

MissedMatch::MissedMatch(const Json& match)
    : Modal({.least = {TouchKit::scaled(600), 0}, .margin = 28, .gap = 20, .layer = 110, .dark = 0.7f}) {
  name = "MissedMatch";
  const std::string result = get_text(match, "result");
  content->adopt(UITheme::title_label(title_for(result), 36));
  add_line(*content, story_of(match, result), 20, UITheme::TEXT, {.wrap = true, .name = "Story"});
  if (const Json& ranks = get_list(match, "ranks"); ranks.size() == 2) {
    // Copies, so that putting in the two ranks leaves the player's current standing as it is.
    Json before = Economy::ranked, after = Economy::ranked;  // both also tell how long a division is
    before["rank"] = ranks[0];
    after["rank"] = ranks[1];
    content->adopt(RankedUI::change_panel(before, after));
  }
  _go_on = &add_buttons().adopt(
      UITheme::button(tr("pack_opening.continue"), UITheme::BUTTON_PRIMARY, [this] { close_view(); }));
  _go_on->name = "GoOn";
  _go_on->expand(true, false).set_minimum({0, 60});
  _go_on->override_font_size("font_size", 20);
  closed.connect([this] { free_later(); });
}

}  // namespace qm
