/*
 * Shows one reprisal as a small six-cornered gem whose glyph, colors, tooltip and click all depend
 * on the same three facts: whether the card is known, whether it was used, and which life it
 * belongs to. show_state() stores them and sets the glyph, while draw() and tip() read them again
 * when needed. A click ends in press(), which either explains reprisals in general or sends the
 * card on.
 */
#include "ui/cards/reprisal_icon.h"

#include "core/i18n.h"
#include "ui/cards/card_tooltip.h"
#include "ui/cards/explain_popup.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

ReprisalIcon::ReprisalIcon() : _accent(UITheme::ACCENT) {
  cursor = Cursor::hand;
  tooltip = " ";  // without a text no tooltip would be made
  set_minimum(SIZE);
  set_size(SIZE);
  _glyph = &add<Label>();
  _glyph->cover();
  _glyph->set_align(Align::center, Align::center);
  _glyph->pointer = Pointer::ignore;
  _glyph->override_font_size("font_size", 12);
  _glyph->override_number("outline_size", 3);
  _glyph->override_color("outline_color", {0, 0, 0, 0.75f});
  // The edge is brighter and thicker under the pointer, so both entering and leaving need a new
  // drawing.
  on_pointer_entered.connect(*this, [this] { redraw(); });
  on_pointer_left.connect(*this, [this] { redraw(); });
}

void ReprisalIcon::show_state(int life_, CardRef card_, bool used_, Color accent) {
  life = life_;
  card = card_;
  used = used_;
  _accent = accent;
  // Hidden is tested before used, so an empty card shows the question mark whatever `used` says.
  _glyph->set_text(_hidden() ? "?" : used ? "✖" : "✦");
  _glyph->override_color("font_color", _hidden() ? accent.lightened(0.5f) : used ? UITheme::MUTED : UITheme::ACCENT);
  redraw();
}

std::string ReprisalIcon::tip() const {
  // Lives count from 0 here but from 1 in the texts: life 0 reads as 1.
  if (_hidden()) return tr("battle.reprisal_hidden_n", life + 1);
  return "[b]" + tr(used ? "battle.reprisal_used_n" : "battle.reprisal_for_life_n", life + 1) + "[/b]\n" +
         CardTooltip::bbcode(card, true, false);
}

void ReprisalIcon::press() {
  if (_hidden())
    ExplainPopup::open(Explain::key("battle", "reprisal"), this);
  else
    pressed(card);
}

// The text passed in is only the placeholder blank; the real one is built on request and so fits
// the latest state.
std::unique_ptr<Control> ReprisalIcon::make_tooltip(const std::string&) { return ExplainPopup::rich_tooltip(tip()); }

void ReprisalIcon::input(InputEvent& event) {
  if (event.type != InputEvent::Type::mouse_button || event.button != MouseButton::left) return;
  // The press is taken too, though only a release inside the gem acts: dragging off before letting
  // go cancels the click.
  event.take();
  if (event.left_release() && hit(event.position)) press();
}

void ReprisalIcon::draw(Canvas& canvas) {
  constexpr Vec2 OUTLINE[] = {{0.5f, 0}, {1, 0.17f}, {1, 0.83f}, {0.5f, 1}, {0, 0.83f}, {0, 0.17f}};
  Polygon corners;
  for (Vec2 point : OUTLINE) corners.push_back(point * size());
  const Color faction = UITheme::faction_color(text_of(card->faction));
  canvas.polygon(corners, _hidden() ? Color(0.09f, 0.1f, 0.16f) : faction.darkened(used ? 0.7f : 0.3f));
  const Color edge = _hidden() ? _accent : used ? UITheme::MUTED : UITheme::ACCENT;
  canvas.polyline(corners, hovered() ? edge.lightened(0.35f) : edge, hovered() ? 2 : 1.5f, true);
}

}  // namespace qm
