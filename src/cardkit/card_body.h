// A card as a thing that is turned over: the layers of its board, seen at its edge, and the settings of its stones,
// which stand out of the face and are closed behind it. It draws all of that around the card's two pictures.
#pragma once

#include <functional>

#include "cardkit/kit_card.h"

namespace qm {

class CardBody {
 public:
  using Seen = std::function<Vertex(Vec2 point, float z)>;  // where a view shows a point of the card

  struct Limits {
    float cut = 1e9f;    // pieces whose middle lies lower in the view are left out
    bool inked = false;  // it is only ink: its metal has no colour
  };
  CardBody(KitCard& card, const Camera3D& eye, Seen seen, Limits limits);
  void draw_below(Canvas& canvas) const;                           // what the card's picture covers
  void draw_above(Canvas& canvas) const;                           // light that runs over it, the sides of stones
  void draw_stones(Canvas& canvas, const TextureRef& face) const;  // cut out of the picture of its front

  // How bright a surface of the room is; 1 for a card that faces its onlooker.
  static float light(Vec3 normal);
  static float light(const Camera3D& eye, const KitCard& card, float side);  // of its front (1) or its back (-1)

 private:
  void _gleam(Canvas& canvas) const;
  void _wall(Canvas& canvas, const Polygon& outline, float from, float to, Color color) const;
  void _edge(Canvas& canvas) const;
  void _closed_setting(Canvas& canvas, const Polygon& outline) const;
  void _plate(Canvas& canvas, const Polygon& outline, float z, Color color) const;
  Color _setting() const;
  Vec3 _turned(Vec3 direction) const;  // as the onlooker sees it

  KitCard& _card;
  const Camera3D& _eye;
  const Seen _seen;
  const Limits _limits;
  const float _half;  // of its thickness
  const bool _behind;
};

}  // namespace qm
