// The green halo of a card that can be played now. It hugs the card's outline as the face leans.
#pragma once

#include "scene/math3d.h"
#include "ui/cards/card_frame.h"

namespace qm {

class CardHalo : public Control {
 public:
  CardHalo(CardFrame& frame, Color color);
  void update(double dt) override;
  void draw(Canvas& canvas) override;

 private:
  CardFrame& _frame;
  Color _color;
  Ref<CardFaceLab> _face;  // the one that the halo was drawn for
  Vec3 _key{};
  Transform2D _place;
  Polygon _edge;
  TextureRef _light;
};

}  // namespace qm
