/*
 * Shows day or night with the time left, in a framed form or a plain one. show_phase and set_plain
 * just store their values and leave the drawing to _show, so they can be called in any order and
 * the later call keeps what the earlier one set.
 */
#include "ui/cards/moon_chip.h"

#include "core/i18n.h"
#include "ui/cards/moon_mark.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

MoonChip::MoonChip() {
  pointer = Pointer::pass;
  hide();
  Row& row = add<Row>(8);
  _icon = &row.add<PictureBox>();
  _icon->set_minimum({32, 32});
  Column& texts = row.add<Column>(-2);
  _phase = &texts.add<Label>();
  _phase->override_font_size("font_size", 18);
  _left = &texts.add<Label>();
  _left->override_font_size("font_size", 12);
  _left->override_color("font_color", UITheme::MUTED);
  row.set_pointer_below(Pointer::ignore);
}

void MoonChip::show_phase(bool is_night, int left, bool rounds) {
  night = is_night, _turns = left, _rounds = rounds;
  _show();
}

void MoonChip::set_plain(bool on) {
  constexpr float SMALL = 22, USUAL = 32;
  _plain = on;
  _icon->set_minimum(on ? Vec2{SMALL, SMALL} : Vec2{USUAL, USUAL});
  _left->set_visible(!on);
  _show();
}

// Rebuilds everything from the stored values; zero or less hides the chip.
void MoonChip::_show() {
  const int left = _turns;
  const bool rounds = _rounds;
  set_visible(left > 0);
  const Color color = night ? NIGHT_COLOR : DAY_COLOR;
  _icon->set_texture(MoonMark::icon(night));
  _icon->own_tint = color;
  // The plain form hides the line below, so the number moves up behind the phase.
  _phase->set_text(tr(night ? "battle.night" : "battle.day") + (_plain ? " " + std::to_string(left) : ""));
  _phase->override_color("font_color", color);
  // One has a text of its own without a number, for the singular.
  if (left <= 1)
    _left->set_text(tr(rounds ? "battle.moon_left_one_round" : "battle.moon_left_one_turn"));
  else
    _left->set_text(tr(rounds ? "battle.moon_left_rounds" : "battle.moon_left_turns", left));
  // An empty style replaces the frame that an earlier call may have set.
  if (_plain) return override_style("panel", std::make_shared<EmptyStyle>());

  auto frame =
      UITheme::flat_box({color.r * 0.16f, color.g * 0.16f, color.b * 0.2f, 0.92f}, color.with_alpha(0.7f), 2, 10);
  frame->content = {8, 4, 12, 4};
  override_style("panel", frame);
}

}  // namespace qm
