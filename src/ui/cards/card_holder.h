// Cards that a screen shows beside its own matter: small ones in a loadout, a deck, a menu. They lean under the pointer
// and load their faces once they are on the screen.
#pragma once

#include <functional>
#include <memory>

#include "ui/cards/card_view.h"

namespace qm {

// `inspect`: a tap turns between its faces, a drag turns it over; otherwise a tap is sent as `clicked_card`.
std::unique_ptr<CardView> shown_card(CardRef card, bool inspect = true, CardRef module = nullptr);

// One whose picture says more than its text. On a phone, where that could not be read, it has none, and a tap is sent.
std::unique_ptr<CardView> pictured_card(CardRef card, CardPlace on_phone = CardPlace::board);

// What opening such a card does, whichever way it is asked for: a long or right press, or the accept key.
void when_opened(CardView& card, std::function<void()> open);

// The same at any size, in a holder that takes exactly its room in a layout.
class CardHolder : public Control {
 public:
  explicit CardHolder(float scale);
  CardView& show_card(std::unique_ptr<CardView> card);  // in place of the one before
  // Only its picture, for phones, where print this small could not be read. Without `pressed` it is nothing to press.
  void show_picture(CardRef card, std::function<void()> pressed = nullptr);
  CardView* card() const { return _card; }  // null: a picture or empty, with the same room
  void remove_card();
  void set_card_scale(float scale);

 private:
  float _scale;
  CardView* _card = nullptr;
  Ref<Control> _picture;
};

}  // namespace qm
