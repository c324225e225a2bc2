// The large card of the detail, standing on its rail in its own country. A drag turns it over, a click or the button
// below changes between its art and its text.
#pragma once

#include <optional>

#include "scene/widgets.h"
#include "ui/cards/card_view.h"

namespace qm {

class Country;
class Particles;

class ArtSide : public Control {
 public:
  static constexpr Vec2 ART_SIZE{420, 600};
  static constexpr float poster_factor() {  // at which the card is drawn there
    return std::min(ART_SIZE.x / CardView::SIZE.x, ART_SIZE.y / CardView::SIZE.y) * CardFaceLab::OVERHANG_INSET;
  }

  ArtSide();

  struct Shown {
    CardRef card = no_card();  // equipment modules as they are in the catalogue
    ShownStats stats;
    CardRef module = nullptr;
    std::optional<Look> look;  // in place of the one that the player has chosen
    bool missing = false;      // the player does not own it: card and country are only ink
  };
  void show_card(Shown shown);
  const Shown& shown() const { return _shown; }
  void toggle_view();
  bool details_view = false;              // its text shows
  void forget() { _motion_key.clear(); }  // the next card arrives, also the same one

  Rect card_rect() const;  // on the stage; empty while none is shown
  void set_tall(bool on);  // the window is tall: what goes on stands below it, not beside it

  Button* view_button;
  Country* country;

 private:
  void _arrive();
  void _take_colour();
  void _show_sparks(CardRef card);
  void _name_button();

  Shown _shown;
  Control* _box;  // ART_SIZE: the rail, and the card on it
  CardView* _card = nullptr;
  Ref<Particles> _sparks;
  float _flash = 0;         // of the rail
  std::string _motion_key;  // card and look that arrived last
};

}  // namespace qm
