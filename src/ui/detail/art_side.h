// The large card of the card detail, on its rail before its country, the background of its art. A drag turns it over, a
// click or the button below switches between its art and its text, another button opens its picture. Without shaders
// the card is a flat poster.
#pragma once

#include <optional>

#include "scene/widgets.h"
#include "ui/cards/card_art_flip.h"
#include "ui/cards/card_view.h"

namespace qm {

class CardGleam;
class CardImmersive;
class Country;
class MasteryCrestFx;
class Particles;
class TurnRing;

class ArtSide : public Control {
 public:
  static constexpr Vec2 ART_SIZE{420, 600};
  static constexpr float poster_factor() {  // scale of the card on the poster
    return std::min(ART_SIZE.x / CardView::SIZE.x, ART_SIZE.y / CardView::SIZE.y) * CardFaceLab::OVERHANG_INSET;
  }

  ArtSide();

  struct Shown {
    CardRef card = no_card();  // equipment modules as they are in the catalogue
    ShownStats stats;
    CardRef module = nullptr;
    std::optional<Look> look;  // overrides the player's choice
    bool missing = false;      // the player does not own it: card and country are shown as ink only
  };
  void show_card(Shown shown);
  const Shown& shown() const { return _shown; }
  void toggle_view();
  bool details_view = false;  // its text shows
  bool opening = false;       // the next card is the first of a dialog: the old one disappears at once
  void open_immersive();      // its picture, over the whole dialog
  CardImmersive* immersive() const { return _immersive.get(); }
  void closes();  // call it when the dialog begins to close: removes what covers the card
  void forget();  // the next card comes in anew, even if it is the same one

  CardArtFlip* flip() const { return _flip; }  // null without shaders
  Rect card_rect() const;                      // on the stage; empty while none is shown
  void set_tall(bool on);                      // the window is tall: the texts are below the card, not beside it

  Button *view_button, *immersive_button;
  Country* country;

  void update(double dt) override;

 private:
  std::unique_ptr<Control> _make_flip(CardRef card, bool inked);
  std::unique_ptr<Control> _make_poster(CardRef card, bool inked);
  void _show_crest(CardRef card);
  void _play_art(bool intro);
  void _hold_art(bool on);
  void _arrive();
  void _take_colour();
  void _show_sparks(CardRef card);
  void _turn_by_keys(double dt);
  void _move_country(double dt);
  void _name_button();

  Shown _shown;
  Control* _box;  // ART_SIZE: the rail, and the card on it
  Control *_rail, *_shadow;
  TurnRing* _ring;
  Label* _hint;
  Control* _card = nullptr;  // `_flip` or `_poster`
  CardArtFlip* _flip = nullptr;
  CardView* _poster = nullptr;
  Ref<MasteryCrestFx> _crest;
  Ref<CardImmersive> _immersive;
  Ref<Particles> _sparks;
  Ref<CardGleam> _gleam;
  float _flash = 0;                    // brightness of the light on the rail
  std::string _motion_key, _face_key;  // card and look shown last; everything that its face showed
};

}  // namespace qm
