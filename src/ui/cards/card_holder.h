// Small cards on screens that show other things: in a loadout, a deck, a menu. They lean under the pointer and load
// their faces once they are on the screen.
#pragma once

#include <functional>
#include <memory>

#include "ui/cards/card_view.h"

namespace qm {

// `inspect`: a tap changes the face, a drag turns the card over; otherwise a tap is sent as `clicked_card`.
std::unique_ptr<CardView> shown_card(CardRef card, bool inspect = true, CardRef module = nullptr);

// A card whose picture matters more than its text. On a phone, where the text would be too small, it shows none, and a
// tap is sent.
std::unique_ptr<CardView> pictured_card(CardRef card, CardPlace on_phone = CardPlace::board);

// Calls `open` when the player opens the card: by a long press, a right click or the accept key.
void when_opened(CardView& card, std::function<void()> open);

// Holds such a card at any size, and takes exactly that room in a layout.
class CardHolder : public Control {
 public:
  explicit CardHolder(float scale);
  CardView& show_card(std::unique_ptr<CardView> card);  // replaces the one before
  // Shows only the card's picture, for phones, where such small print could not be read. Without `pressed` it can't be
  // pressed.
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
