// A legendary does not stay in its frame: as it is revealed its figure grows, and its head stands out over the card's
// upper edge. In hands, lists and grids cards stay flat.
#pragma once

#include "scene/control.h"
#include "ui/packs/tween_list.h"

namespace qm {

class CardFaceLab;
class CardView;

class LeaningFigure : public Control {
 public:
  // On a card that shows its art. Null when the card's figure is cut by the side of its picture, or has no picture of
  // its own.
  static LeaningFigure* add_to(CardView& card);
  explicit LeaningFigure(CardFaceLab& face);
  void prepare();  // the card in layers and the figure, which take a moment
  void lean_out();
  void sink(double seconds = 0.12);
  void rest();  // inside, at once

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
