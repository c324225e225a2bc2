// An entry of the menu as a card: one of the game's pictures printed in violet, its name at the foot. Raised, it takes
// on colour and a frame of gold.
#pragma once

#include <string>

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class EntryCard : public Control {
 public:
  EntryCard(CardRef picture, std::string title, bool primary);
  void paint();         // after a new size
  void prepare();       // its coloured face, before anybody raises it
  void raise(bool on);  // its colour runs up from the foot
  void draw(Canvas& canvas) override;

 private:
  const TextureRef& _face(bool lit);
  TextureRef _compose(bool lit) const;
  void _load();
  const CardRef _card;
  const std::string _title;
  const bool _primary;
  TextureRef _art;
  TextureRef _faces[2];  // in ink, in colour; composed when they are first seen
  Vec2 _painted;         // size in pixels
  float _lit = 0;        // share of its height that is in colour
};

}  // namespace qm
