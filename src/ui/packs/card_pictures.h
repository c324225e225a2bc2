// A flying card back, and a card's reflection on the floor. Both are finished pictures, which are stretched and not
// composed again while the card moves.
#pragma once

#include <string>

#include "cardkit/kit_card.h"
#include "scene/control.h"

namespace qm {

class CardView;
class PulledCard;

class FlyingBack : public Control {
 public:
  explicit FlyingBack(std::string back_id);
  void fit_scale(float scale);  // `scale`: the one at the end of its flight
  bool prepare();               // a part of the work in each call; false: there is more
  void draw(Canvas& canvas) override;

 private:
  bool _has_picture() const;
  FaceRef _picture();
  const std::string _id;
  KitCard& _card;
  float _scale = 1;
};

// The reflection: upside down below the card's foot, and faded out after a short way.
class MirroredCard : public Control {
 public:
  MirroredCard(const PulledCard& card, const CardView& view) : _card(card), _view(view) {}
  void draw(Canvas& canvas) override;

 private:
  const PulledCard& _card;
  const CardView& _view;
};

}  // namespace qm
