// Gives a turning card its thickness: the layers of its board at the edge, and the settings of its stones, which stand
// out of the front and are closed at the back. The card's two pictures are drawn by its view.
#pragma once

#include <functional>

#include "cardkit/kit_card.h"

namespace qm {

class CardBody {
 public:
  using Seen = std::function<Vertex(Vec2 point, float z)>;  // where a view shows a point of the card

  struct Limits {
    float cut = 1e9f;    // y in the view; pieces whose middle is below it are not drawn
    bool inked = false;  // the card is shown as ink only: its metal has no color
  };
  CardBody(KitCard& card, const Camera3D& eye, Seen seen, Limits limits);
  void draw_below(Canvas& canvas) const;  // parts that the card's picture covers
  void draw_above(Canvas& canvas) const;  // light that runs over the picture, the sides of stones
  void draw_stones(Canvas& canvas, const TextureRef& face) const;  // tops of the stones, cut from the front's picture

  // Brightness of a surface that faces this way; 1 for a card that faces the viewer.
  static float light(Vec3 normal);
  static float light(const Camera3D& eye, const KitCard& card, float side);  // of the card's front (1) or back (-1)

 private:
  void _gleam(Canvas& canvas) const;
  void _wall(Canvas& canvas, const Polygon& outline, float from, float to, Color color) const;
  void _edge(Canvas& canvas) const;
  void _closed_setting(Canvas& canvas, const Polygon& outline) const;
  void _plate(Canvas& canvas, const Polygon& outline, float z, Color color) const;
  Color _setting() const;
  Vec3 _turned(Vec3 direction) const;  // from the card into the view

  KitCard& _card;
  const Camera3D& _eye;
  const Seen _seen;
  const Limits _limits;
  const float _half;  // of the card's thickness
  const bool _behind;
};

}  // namespace qm
