// One player's half of the match intro: the character before a background in the side's inks, and at its shoulder a
// hanging cloth with the player's name, avatar and card back.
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
  bool twin = false;  // both players have this character: mirrored, and drawn in the side's inks
};

class IntroHalf : public Control {
 public:
  IntroHalf(const IntroPlayer& who, bool own);
  void place(Vec2 window, const Polygon& outline);  // at rest, clipped to the outline
  void light(bool on);                              // off: figure and cloth nearly vanish, only the eyes glow

  void update(double dt) override;
  void draw(Canvas& canvas) override;

 private:
  void _build_column(const IntroPlayer& who);
  struct Picture {  // of the scenery, rendered once for each light; after that it only moves
    TextureRef drawn;
    bool is_old = false;  // has to be rendered again
  };
  TextureRef _draw_scenery(float light);
  const bool _own;
  Polygon _outline;
  Rect _shown;  // bounds of the outline, which the pictures cover
  bool _lit = true;
  Picture _bright, _dark;
  int _arts = 0;  // art pictures that had loaded at the last rendering
  std::unique_ptr<Control> _scenery;
  CardFigure *_ground, *_figure, *_eyes;
  Control *_night, *_cloth;
  Control* _column;  // name, avatar and card back; the origin is the middle of its upper edge
};

}  // namespace qm
