// A card's picture cropped to fill a rectangle; while there is none, a drawn emblem in the card's color.
#pragma once

#include <string>

#include "core/catalogue/card_def.h"
#include "scene/widgets.h"

namespace qm {

class CardArt : public Control {
 public:
  static constexpr float FOCUS_Y = 0.12f;  // share of the cropped height that is taken from the top
  CardArt();
  void show_card(CardRef card);
  void show_blank(Color color, std::string text = "", bool plain = false);  // plain: no emblem
  bool has_art() const { return _texture != nullptr; }
  static Color icon_color(CardRef card, Color fallback);
  static std::string icon_text(CardRef card);
  static Rect crop(Vec2 picture, Vec2 box);  // the part of a picture that fills a box

  void draw(Canvas& canvas) override;
  void resized() override;

 private:
  void _draw_rune(Canvas& canvas) const;
  void _draw_circuit(Canvas& canvas) const;
  void _draw_shield(Canvas& canvas) const;

  TextureRef _texture;
  Color _tint{0.5f, 0.5f, 0.6f};
  bool _plain = false;
  CardType _kind = CardType::unit;
  CardRef _card = no_card();  // none for a blank
  Label* _icon;
};

}  // namespace qm
