/*
 * Fills a dialog with one column for each life: the health left, the reprisal's card if it is
 * known, and a line about it. Opening it clears the old columns and builds new ones from the given
 * player state, so it shows that moment. A press on a card, or a request for its details, is
 * passed on as the same signal.
 */
#include "ui/hud/lives_modal.h"

#include "core/i18n.h"
#include "core/texts/explain.h"
#include "ui/cards/card_cell.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float REPRISAL_SCALE = 1.13f;

}  // namespace

LivesModal::LivesModal() : Modal({.least = {900, 0}}) {
  name = "LivesModal";
  add_head("", 28);
  _about = &add_line(*content, Explain::entry("battle:lives").body, 18, UITheme::MUTED, {.wrap = true});
  _lives = &content->add<Flow>(18, 14);
  _lives->set_align(Align::center);
}

void LivesModal::open(const PlayerState& player, bool own, const std::string& who) {
  title->set_text(who);
  title->override_color("font_color", own ? UITheme::PLAYER : UITheme::ENEMY);
  _lives->clear();
  for (int life = 0; life < static_cast<int>(player.life_max.size()); ++life) {
    CardRef reprisal = own && life < static_cast<int>(player.reprisals.size()) ? player.reprisals[life] : no_card();
    bool used = false;
    // A revealed reprisal is shown for either side, and replaces what the owner's list gave.
    for (const Revealed& revealed : player.revealed)
      if (revealed.life == life) reprisal = revealed.card, used = true;
    _add_life(player, life, reprisal, used);
  }
  open_view();
}

void LivesModal::_add_life(const PlayerState& player, int life, CardRef reprisal, bool used) {
  const Vec2 card = CardView::SIZE * REPRISAL_SCALE;
  const int taken = player.lives_taken(), most = player.life_max[life];
  // With totals of 20 each, one life taken and 7 health left, the columns read 0/20, 7/20 and
  // 20/20. A player who has lost gets 0 everywhere.
  const int left = life < taken || player.lost ? 0 : life == taken ? player.base_hp() : most;
  auto& column = _lives->add<Column>(6);
  column.set_minimum({card.x, 0});
  add_line(column, fill("%d/%d", {left, most}), 27, left > 0 ? UITheme::TEXT : UITheme::ENEMY,
           {.weight = 800, .align = Align::center});
  if (!reprisal->empty()) {
    auto& cell = column.add<CardCell>(REPRISAL_SCALE);
    cell.show_card(reprisal, {.art_only = true});
    cell.pressed.connect([this, reprisal] { card_pressed(reprisal); });
    cell.detail_asked.connect([this, reprisal] { card_pressed(reprisal); });
  }
  // The last life has its own text, whichever key was chosen. The others count from 1 for the
  // reader.
  const bool last = life + 1 == static_cast<int>(player.life_max.size());
  const char* key = used                 ? "battle.reprisal_used_n"
                    : !reprisal->empty() ? "battle.reprisal_for_life_n"
                                         : "battle.reprisal_hidden_n";
  add_line(column, last ? tr("loadout.no_reprisal") : tr(key, life + 1), 18, UITheme::MUTED,
           {.align = Align::center, .wrap = true});
}

}  // namespace qm
