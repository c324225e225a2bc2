// Where both hands lie on the table. The cards are those of the flat hands, drawn at the same pixels, so they are
// hovered, taken and dropped as ever; the table gives them trays to lie in, shadows that part from them as they rise,
// and a quill in each tray that is empty.
#pragma once

#include <array>
#include <vector>

#include "scene/tween.h"
#include "ui/board/hand_fan.h"
#include "ui/table/board3d.h"

namespace qm {

class Hand3D : public Control {
 public:
  static constexpr float RIVAL_SIZE = 0.7f;  // of the rival's cards, which lie far away

  Hand3D(Board3D& board, HandFan& own, HandFan& rival);
  void release();  // both hands are as before
  void relayout();
  void set_darkness(float strength);  // while a blow draws all light
  void update(double dt) override;

 private:
  struct Side {
    Ref<HandFan> fan;
    Vec3 middle{0, 0, 0};  // of its tray
    float size = 1;
    Control* quill = nullptr;
    Control* shadows = nullptr;
    Rect row;                       // where the fan was, on the stage
    std::vector<Transform2D> seen;  // where its cards were drawn
    bool filled = false;
    TweenRef sinking;
  };
  const Side& side(bool own) const { return _sides[own ? 1 : 0]; }
  void _build(Side& side, HandFan& fan);
  void _shrink_rival(float size);
  void _fill(Side& side, bool animate);
  void _draw_quill(Canvas& canvas, const Side& side) const;
  void _draw_shadows(Canvas& canvas, const Side& side) const;
  static std::vector<Transform2D> _cards_of(const HandFan& fan);
  Vec2 _row_middle(bool own) const;  // on the stage

  Board3D& _board;
  std::array<Side, 2> _sides;  // the rival's, the own
};

}  // namespace qm
