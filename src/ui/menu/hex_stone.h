// Six-sided stones for entries of the menu: cut facets in a setting of gold, all lit by one lamp among them.
#pragma once

#include "scene/widgets.h"

namespace qm {

// An entry of the menu. A look may cut it to six sides: then only what lies within them presses it.
class MenuHexButton : public Button {
 public:
  using Button::Button;
  bool six_sided = false;
  bool hit(Vec2 at) const override;
};

// What a stone looks like, below its button's text. It answers to pointer, focus and press.
class HexArt : public Control {
 public:
  static constexpr std::string_view NAME = "HexArt";
  static constexpr float RIM = 3;  // the button is pressed that far outside of what is drawn

  explicit HexArt(Button& button);
  void light(bool primary, Vec2 lamp);  // of amber, with the light in it; or where the light is, from its middle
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
