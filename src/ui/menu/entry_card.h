// A menu entry drawn as a card: one of the game's pictures in violet ink, with the entry's name at the foot. Raising it
// adds colors and a gold frame.
#pragma once

#include <string>

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class EntryCard : public Control {
 public:
  EntryCard(CardRef picture, std::string title, bool primary);
  void paint();         // after a resize
  void prepare();       // composes the colored face ahead of the first raise
  void raise(bool on);  // the color rises from the foot
  void draw(Canvas& canvas) override;

 private:
  const TextureRef& _face(bool lit);
  TextureRef _compose(bool lit) const;
  void _load();
  const CardRef _card;
  const std::string _title;
  const bool _primary;
  TextureRef _art;
  TextureRef _faces[2];  // in ink and in color; composed when first seen
  Vec2 _painted;         // size in pixels that the faces are composed for
  float _lit = 0;        // share of the height that is in color
};

}  // namespace qm
