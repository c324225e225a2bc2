// The light over the tavern's table: five floating card backs in their glows, and sparks that rise from a pool of
// light.
#pragma once

#include <array>

#include "scene/control.h"

namespace qm {

class CardBackView;

class TavernMagic : public Control {
 public:
  static constexpr int CARDS = 5, SPARKS = 26;
  TavernMagic();
  void resized() override { _place(); }
  void update(double dt) override;
  void draw(Canvas& canvas) override;
  const std::array<CardBackView*, CARDS>& cards() const { return _cards; }

 private:
  struct Spot {
    Vec2 middle;
    float turn;
  };
  Vec2 _card_size() const;
  Spot _spot(int card) const;
  void _place();
  Task<> _lay_out_cards();
  void _draw_sparks(Canvas& canvas) const;
  std::array<CardBackView*, CARDS> _cards;
  double _time = 0;
};

}  // namespace qm
