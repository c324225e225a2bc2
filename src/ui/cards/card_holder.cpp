#include "ui/cards/card_holder.h"

#include "ui/cards/card_picture.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

std::unique_ptr<CardView> shown_card(CardRef card, bool inspect, CardRef module) {
  auto view = std::make_unique<CardView>();
  view->place = CardPlace::list;
  view->defer_faces = Fx::tweens_on();
  view->face_sway = CardFaceLab::SWAY_CALM;
  view->hover_tilt = true;
  view->inspect = inspect;
  view->setup(card, {.interactive = false}, {}, module);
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
  view->place = on_phone;
  view->art_face = view->art_only = true;
  view->defer_faces = Fx::tweens_on();
  view->face_sway = CardFaceLab::SWAY_CALM;
  view->draggable = false;
  view->setup(card, {});
  return view;
}

void when_opened(CardView& card, std::function<void()> open) {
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
