// A character's portrait in a circle, or its letters on a disc while there is no picture.
#pragma once

#include <string>

#include "core/catalogue/card_def.h"
#include "scene/widgets.h"

namespace qm {

class CharacterAvatar : public Control {
 public:
  static constexpr int POINTS = 48;
  explicit CharacterAvatar(float side = 64);
  CharacterAvatar& show_character(const std::string& id);
  void show_card(CardRef card, bool twin = false);  // twin: mirrored and in red ink, to tell it from another one
  bool has_art() const { return _texture != nullptr; }
  const std::string& fallback_text() const { return _letters->text(); }
  void draw(Canvas& canvas) override;
  void resized() override;
  void entered() override;  // its idle motion starts

 private:
  void _load();
  CardRef _card = no_card();
  bool _twin = false;
  TextureRef _texture;
  Label* _letters = nullptr;
};

}  // namespace qm
