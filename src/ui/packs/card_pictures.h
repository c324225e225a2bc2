// A card's back that flies, and what a floor shows of a card: whole pictures, which are stretched and not composed anew
// while the card moves.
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
  void fit_scale(float scale);  // in which it will lie when it has arrived
  void prepare() { _picture(); }
  void draw(Canvas& canvas) override;

 private:
  FaceRef _picture();
  const std::string _id;
  KitCard& _card;
  float _scale = 1;
};

// Upside down below the card's foot, and soon gone.
class MirroredCard : public Control {
 public:
  MirroredCard(const PulledCard& card, const CardView& view) : _card(card), _view(view) {}
  void draw(Canvas& canvas) override;

 private:
  const PulledCard& _card;
  const CardView& _view;
};

}  // namespace qm
