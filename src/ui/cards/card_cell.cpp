/*
 * Wraps one CardView, turns its clicks, long presses and raw input into the signals pressed and
 * detail_asked, and scales the card to fit the cell. show_card overrides some of the caller's
 * options and wires the signals. Keys reach the same two signals through FocusKit and input.
 */
#include "ui/cards/card_cell.h"

#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/game_input.h"

namespace qm {

CardCell::CardCell(float size) : _card(&add<CardView>()) {
  pointer = Pointer::pass;
  set_minimum(CardView::SIZE * size);
  _card->set_pivot(CardView::SIZE / 2);
}

CardCell& CardCell::show_card(CardRef card, CardOptions options, ShownStats stats, CardRef module) {
  if (options.place == CardPlace::alone) options.place = CardPlace::list;
  options.defer_faces = Fx::tweens_on();
  options.picture = options.hover_tilt = true;
  options.live_faces = false;
  options.face_sway = 0;
  _card->setup(card, options, std::move(stats), module);
  _card->draggable = false;
  _card->clicked_card.connect([this](int) {
    if (_card->options().inspect) return detail_asked();
    grab_focus();  // keys continue from here
    pressed();
  });
  _card->long_pressed.connect([this](int) { detail_asked(); });
  _card->on_input.connect([this](InputEvent& event) {
    // The listener is looked for at each event, since it may connect after show_card; until then
    // long presses are not switched on here.
    if (_card->options().inspect || !detail_asked.connected()) return;
    _card->long_press_enabled = true;
    if (event.type != InputEvent::Type::mouse_button || event.button != MouseButton::right || !event.pressed) return;
    event.take();
    detail_asked();
  });
  FocusKit::make_pressable(*this, [this] { _card->options().inspect ? _card->inspect_toggle() : pressed(); });
  return *this;
}

void CardCell::input(InputEvent& event) {
  if (!Actions::pressed(event, GameInput::DETAIL) || !detail_asked.connected()) return;
  event.take();
  detail_asked();
}

Polygon CardCell::card_polygon() const {
  Polygon outline = _card->card_polygon();
  for (Vec2& point : outline) point = _card->transform() * point;
  return outline;
}

void CardCell::resized() {
  const Vec2 fits = size() / CardView::SIZE;
  // A cell twice as wide and 1.5 times as high as the card gives 1.5. Because the card's pivot is
  // its middle, the position below need not count the scale.
  const float scale = std::min(fits.x, fits.y);
  _card->set_scale({scale, scale});
  _card->set_position((size() - CardView::SIZE) / 2);
}

}  // namespace qm
