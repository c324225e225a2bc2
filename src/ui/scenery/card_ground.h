// The background of a card's rules text, for boxes of any size: the faction's enamel with engraved waves and emblem,
// between two hairlines.
#pragma once

#include <string>

#include "scene/style.h"

namespace qm {

class CardGround : public Style {
 public:
  explicit CardGround(std::string_view faction) : _faction(faction) {}
  void draw(Canvas& canvas, const Rect& rect) const override;
  std::shared_ptr<Style> copy() const override { return std::make_shared<CardGround>(*this); }
  // The engraving alone, for other backgrounds; and a whole background for a framed panel, with corners cut for the
  // frame's mounts.
  static void draw_waves(Canvas& canvas, const Rect& box, Color color);
  static void draw_in_frame(Canvas& canvas, Vec2 panel, Color top, Color foot, Color waves);

 private:
  std::string _faction;
};

}  // namespace qm
