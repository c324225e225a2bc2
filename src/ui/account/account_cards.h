// A picture of what an account keeps: the costliest cards of the player's deck around its character, in front of their
// country. They stand on the panel below and take no input.
#pragma once

#include <vector>

#include "scene/control.h"

namespace qm {

class CardHolder;
class Country;

class AccountCards : public Control {
 public:
  AccountCards();
  void resized() override { _place(); }

 protected:
  float content_height(float width) const override;

 private:
  struct Place {
    float x, width;  // `x` from the middle; both in a picture of the full width
  };
  void _place();
  Country* _country;
  std::vector<std::pair<CardHolder*, Place>> _cards;
};

}  // namespace qm
