// One player's half of the meeting: the ground of the character in the side's inks, the character itself, and before
// its shoulder the player's name, avatar and card back on a hanging cloth.
#pragma once

#include <string>

#include "core/catalogue/card_def.h"
#include "core/player/cosmetics.h"
#include "scene/widgets.h"

namespace qm {

class CardFigure;

struct IntroPlayer {
  std::string name;
  WornCosmetics worn;
  CardRef character = no_card();
  bool twin = false;  // of the other one: mirrored, and drawn in the side's inks
};

class IntroHalf : public Control {
 public:
  IntroHalf(const IntroPlayer& who, bool own);
  void place(Vec2 window, const Polygon& outline);  // at rest; what lies outside the outline is hidden
  void light(bool on);                              // off: figure and cloth are hardly seen, only the eyes burn

  void update(double dt) override;
  void draw(Canvas& canvas) override;

 private:
  void _build_column(const IntroPlayer& who);
  struct Picture {  // of the scenery, which is drawn once in each light and then only moves
    TextureRef drawn;
    bool is_old = false;  // to be drawn anew
  };
  TextureRef _draw_scenery(float light);
  const bool _own;
  Polygon _outline;
  Rect _shown;  // around the outline: what the pictures hold
  bool _lit = true;
  Picture _bright, _dark;
  int _arts = 0;  // pictures of the character that had come by then
  std::unique_ptr<Control> _scenery;
  CardFigure *_ground, *_figure, *_eyes;
  Control *_night, *_cloth;
  Control* _column;  // its origin is the middle of the window's upper edge over it
};

}  // namespace qm
