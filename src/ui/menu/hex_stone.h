// Six-sided stones for menu entries: cut facets in a gold setting. The primary stone is the lamp that lights the
// others.
#pragma once

#include "scene/widgets.h"

namespace qm {

// A menu entry's button. A look can make it six-sided; then only the hexagon takes the pointer.
class MenuHexButton : public Button {
 public:
  using Button::Button;
  bool six_sided = false;
  bool hit(Vec2 at) const override;
};

// The stone below a button's text. It reacts to hover, focus and press.
class HexArt : public Control {
 public:
  static constexpr std::string_view NAME = "HexArt";
  static constexpr float RIM = 3;  // width of the button's edge around the stone

  explicit HexArt(Button& button);
  void light(bool primary, Vec2 lamp);  // primary: amber, the lamp itself; `lamp`: its offset from the center
  void draw(Canvas& canvas) override;

 private:
  void _answer();
  const TextureRef& _cut();
  Button& _button;
  TextureRef _stone;  // cut once for each size
  bool _primary = false;
  Vec2 _lamp;
};

}  // namespace qm
