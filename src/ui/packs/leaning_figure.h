// The figure of a legendary card, which grows out of the frame as the card is revealed: its head stands out over the
// card's upper edge. In hands, lists and grids cards stay flat.
#pragma once

#include "scene/control.h"
#include "ui/packs/tween_list.h"

namespace qm {

class CardFaceLab;
class CardView;

class LeaningFigure : public Control {
 public:
  // For a card that shows its art. Null when the art has no separate figure, or the picture's side cuts the figure off.
  static LeaningFigure* add_to(CardView& card);
  explicit LeaningFigure(CardFaceLab& face);
  // Reads and composes the card's layers ahead of time, a part of them in each call. False: there is more.
  bool prepare();
  void lean_out();
  void sink(double seconds = 0.12);
  void rest();  // back inside the frame, at once

  void draw(Canvas& canvas) override;

 private:
  void _grow_to(float size);  // 1: as on every card
  void _draw_figure(Canvas& canvas, Vec2 shift, Color color) const;
  size_t _layer() const;
  CardFaceLab& _face;
  float _size = 1;
  TweenList _tweens;
};

}  // namespace qm
