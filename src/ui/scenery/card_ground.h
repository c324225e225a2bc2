// The ground that a card's rules stand on, as a box of any size: its faction's enamel with engraved waves and mark,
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
  // The engraving alone, for other grounds; and such a ground for a panel: within its frame, whose mounts keep the
  // corners free.
  static void draw_waves(Canvas& canvas, const Rect& box, Color color);
  static void draw_in_frame(Canvas& canvas, Vec2 panel, Color top, Color foot, Color waves);

 private:
  std::string _faction;
};

}  // namespace qm
