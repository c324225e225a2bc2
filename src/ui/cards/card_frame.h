// The frame inside a card widget: a body for the card's faces, an outline in the card's border color, and a soft glow
// while the card is hot. Its static functions give the silhouettes of cards to everything that draws one.
#pragma once

#include <vector>

#include "base/json.h"
#include "scene/containers.h"
#include "scene/control.h"

namespace qm {

class CardFaceLab;
class GlowOverlay;

struct GlowRing {
  float distance = 0;  // from the shape, in pixels
  Polygon line;        // closed: the last point repeats the first
};

class CardFrame : public Control {
 public:
  // Silhouettes: closed polygons (the first point is not repeated) that fit into a box
  static Polygon silhouette(Vec2 box, const Json& frame_style,
                            int side = 0);  // an empty style: that of the side's deck
  static Polygon pentagon(Vec2 box, int side = 0);
  static std::vector<Polygon> shapes(Vec2 box, int side = 0) { return {pentagon(box, side)}; }

  // Soft glows around shapes. Computing the rings is slow: keep them.
  static constexpr float GLOW_STEP = 2;
  static constexpr int GLOW_RINGS = 12;
  static std::vector<GlowRing> glow_rings(const std::vector<Polygon>& polygons);
  static void draw_glow_rings(Canvas& canvas, const std::vector<GlowRing>& rings, Color color, float strength);
  static void draw_soft_glow(Canvas& canvas, const std::vector<Polygon>& polygons, Color color, float strength);
  // The same around the leaning card of a face. `place` leads from the face's own space to the canvas. `light` caches a
  // picture of the glow, which cards of one shape and size share: drawing the rings in each frame would cost more than
  // the card.
  static void draw_leaning_glow(Canvas& canvas, const CardFaceLab& face, const Polygon& outline,
                                const Transform2D& place, Color color, float strength, TextureRef& light);

  // A frame
  CardFrame();
  CardFrame& setup(Color color, float width);
  void register_face(CardFaceLab& face);  // from now on the face draws its own outline while hot
  void set_hot(bool on, bool instant = false);
  bool is_hot() const { return _hot; }
  CardFaceLab* shown_face() const;  // null while none is loaded
  std::vector<CardFaceLab*> faces() const;
  std::vector<Polygon> outline_shapes(Vec2 box) const;
  void set_outline_under(bool on);  // draws the outline below the body
  Margin& body() const { return *_body; }
  Control& outline() const;

  Color border_color{1, 1, 1};
  float border_width = 2;

 private:
  class Outline;
  class Glow;
  bool _hot = false;
  std::vector<Ref<CardFaceLab>> _faces;
  Margin* _body;
  Outline* _outline;
  Glow* _glow = nullptr;
};

}  // namespace qm
