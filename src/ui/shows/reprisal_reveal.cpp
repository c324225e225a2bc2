/*
 * Shows one card in the middle of a dimmed sheet and lets the caller wait until it is gone. `play`
 * builds the sheet, flies the card in from the icon and sets a timer for `_leave`, whose tween
 * ends in `clear`. Only `clear` finishes the completion that `play` waits on, so an end that went
 * around it would leave the caller waiting.
 */
#include "ui/shows/reprisal_reveal.h"

#include "scene/tween.h"
#include "scene/widgets.h"
#include "ui/shows/edge_cards.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float ICON_SCALE = 0.08f;

}  // namespace

ReprisalReveal::ReprisalReveal() {
  name = "ReprisalReveal";
  pointer = Pointer::ignore;
  cover();
  set_layer(LAYER);
}

Task<> ReprisalReveal::play(CardRef card, std::string title, Vec2 icon, double hold, double pace) {
  clear();
  // Comes after `clear`, which finishes the old completion and so lets an earlier `play` that
  // still waits return.
  _over = Completion<>();
  // The copy shares its state with the member, which a later `play` replaces.
  const Completion<> over = _over;
  history.push_back(card->name);
  _build(card, title);
  if (Fx::flights_on()) _fly_in(icon, pace);
  // Runs on the sheet, so it ends with it. `hold` counts from now and includes the flight in.
  _sheet->after(hold * pace, [this, icon, pace] { _leave(icon, pace); });
  co_await over;
}

void ReprisalReveal::clear() {
  if (_sheet) _sheet->free_later();
  _sheet = _body = nullptr;
  const Completion<> over = _over;
  over.finish();
}

Vec2 ReprisalReveal::card_size(float height) { return EdgeCards::enlarged(1.9f, 0.63f, height); }

void ReprisalReveal::_build(CardRef card, const std::string& title) {
  constexpr Color DIM{0.02f, 0.02f, 0.05f, 0.55f};
  // At a zoom of 1 the title's box starts 110 above the card and is 94 high, which leaves a gap of
  // 16.
  const float zoom = EdgeCards::zoom(), title_size = 34 * zoom, above = 110 * zoom, height = 94 * zoom;
  auto& sheet = add<ColorBox>(DIM);
  _sheet = sheet;
  sheet.cover();
  const Vec2 room = size(), wanted = card_size(room.y);
  const Rect place{(room - wanted) / 2, wanted};
  auto& words = sheet.add<Label>(title);
  words.name = "Title";
  words.set_align(Align::center, Align::end);
  words.set_wrap(Wrap::words);
  words.override_font_size("font_size", title_size);
  words.override_color("font_color", UITheme::ACCENT);
  words.override_color("outline_color", {0, 0, 0, 0.85f});
  words.override_number("outline_size", 8);
  words.set_rect({room.x * 0.15f, place.top() - above, room.x * 0.7f, height});
  Control& body = sheet.adopt(EdgeCards::holder(card, wanted));
  body.set_position(place.position);
  _body = body;
  sheet.set_pointer_below(Pointer::ignore);
}

void ReprisalReveal::_fly_in(Vec2 icon, double pace) {
  Control &sheet = *_sheet, &body = *_body;
  const double time = IN_TIME * pace;
  const Vec2 rest = body.position();
  sheet.set_alpha(0);
  tween(sheet).to(time * 0.6, alpha_of(sheet), 1.0f);
  // Half the size is taken off so that the card's middle, not its corner, starts at the icon.
  tween(body)
      .from_to(time, position_of(body), body.parent()->as_control()->to_local(icon) - body.size() / 2, rest)
      .curve(Curve::cubic_out)
      .with()
      .from_to(time, zoom_of(body), {ICON_SCALE, ICON_SCALE}, {1, 1})
      .curve(Curve::back_out);
}

void ReprisalReveal::_leave(Vec2 icon, double pace) {
  if (!Fx::flights_on()) return clear();
  Control &sheet = *_sheet, &body = *_body;
  const double time = OUT_TIME * pace;
  tween(body)
      .to(time, position_of(body), sheet.to_local(icon) - body.size() / 2)
      .curve(Curve::cubic_in)
      .with()
      .to(time, zoom_of(body), Vec2(ICON_SCALE, ICON_SCALE))
      .with()
      .to(time, alpha_of(sheet), 0.0f)
      .call([this] { clear(); });
}

}  // namespace qm
