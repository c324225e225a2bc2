// What an account keeps: the costliest cards of the player's deck around its character, before their country. They
// stand on the panel below. All this is a picture: nothing to press.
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
    float x, width;  // from the middle; in a picture of the full width
  };
  void _place();
  Country* _country;
  std::vector<std::pair<CardHolder*, Place>> _cards;
};

}  // namespace qm
