/*
 * Builds card widgets for screens that show other things, and holds one of them at a chosen scale.
 * `shown_card` and `pictured_card` give the view to the caller, and `show_card` takes it over.
 * `show_picture` fills the same room with a picture instead. Both `show_` methods of the holder
 * begin with `remove_card`, so new content replaces the old.
 */
#include "ui/cards/card_holder.h"

#include "ui/cards/card_picture.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

std::unique_ptr<CardView> shown_card(CardRef card, bool inspect, CardRef module) {
  auto view = std::make_unique<CardView>();
  view->setup(card,
              {.interactive = false,
               .place = CardPlace::list,
               .inspect = inspect,
               .defer_faces = Fx::tweens_on(),
               .face_sway = CardFaceLab::SWAY_CALM,
               .hover_tilt = true},
              {}, module);
  view->cursor = Cursor::hand;
  return view;
}

std::unique_ptr<CardView> pictured_card(CardRef card, CardPlace on_phone) {
  if (!TouchKit::is_phone()) {
    auto view = shown_card(card);
    view->set_detail(false);
    return view;
  }
  auto view = std::make_unique<CardView>();
  view->setup(
      card, {.place = on_phone, .art_only = true, .defer_faces = Fx::tweens_on(), .face_sway = CardFaceLab::SWAY_CALM});
  view->draggable = false;
  return view;
}

void when_opened(CardView& card, std::function<void()> open) {
  // The click gets a copy of `open` before the original is moved away; in the other order it could
  // get an empty function.
  card.clicked_card.connect([open](int) { open(); });
  FocusKit::make_pressable(card, std::move(open));
}

CardHolder::CardHolder(float scale) {
  pointer = Pointer::ignore;
  set_card_scale(scale);
}

CardView& CardHolder::show_card(std::unique_ptr<CardView> card) {
  remove_card();
  _card = &adopt(std::move(card));
  // Scaled from its top left corner, the card covers just the room that `set_card_scale` reserves.
  _card->set_pivot({});
  _card->set_scale({_scale, _scale});
  return *_card;
}

void CardHolder::remove_card() {
  if (_card) _card->free_later();
  _card = nullptr;
  if (_picture) _picture->free_later();
}

void CardHolder::show_picture(CardRef card, std::function<void()> pressed) {
  remove_card();
  auto& picture = add<CardPicture>(card, 0.0f, std::move(pressed));
  picture.cover();
  _picture = picture;
}

void CardHolder::set_card_scale(float scale) {
  _scale = scale;
  set_minimum(CardView::SIZE * scale);
  if (_card) _card->set_scale({scale, scale});
}

}  // namespace qm
