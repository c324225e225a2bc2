// The sizes of cards and the three grids on a face, with the conversions between them:
//   units   100 x 146.4 over the card, origin top left, y down: where designs place things
//   points  2 x 2.928 in space, origin in the middle, y up: outlines, tilted cards, the table
//   shares  0 to 1 over the card, origin top left, y down: texture coordinates
// A box is where a card is shown, in pixels. The card keeps its proportions and stands in the middle of it.
#pragma once

#include <algorithm>
#include <array>

#include "base/geometry.h"

namespace qm {

class CardGeometry {
 public:
  static constexpr Vec2 CARD_SIZE{148, 218};  // the box of the card widget: hands, lists, menus

  // The grids
  static constexpr Vec2 UNITS{100, 146.4f};
  static constexpr Vec2 POINTS{2, 2.928f};
  static constexpr float MARGIN = 0.14f;  // the picture of a face adds this share of the card's size on each side
  static constexpr float WITH_MARGINS = 1 + 2 * MARGIN;
  static constexpr float THICKNESS = 0.03f;  // in points
  // The panel's corners in units: upper left, top, upper right, lower right, bottom, lower left. Gems sit on them.
  static constexpr std::array<Vec2, 6> PANEL = {
      {{4.2f, 22.14f}, {50, 4.2f}, {95.8f, 22.14f}, {95.8f, 124.26f}, {50, 142.2f}, {4.2f, 124.26f}}};

  // From grid to grid
  static constexpr Vec2 unit_to_point(Vec2 unit) { return {(unit.x - 50) / 50, (73.2f - unit.y) / 50}; }
  static constexpr Vec2 point_to_unit(Vec2 point) { return {50 + point.x * 50, 73.2f - point.y * 50}; }
  static constexpr Vec2 share_to_point(Vec2 share) {
    return {(share.x - 0.5f) * POINTS.x, (0.5f - share.y) * POINTS.y};
  }
  static constexpr Vec2 unit_to_share(Vec2 unit) { return unit / UNITS; }

  // Into a box and back
  static constexpr float pixels_a_point(Vec2 box) { return std::min(box.x / POINTS.x, box.y / POINTS.y); }
  static constexpr Vec2 point_to_box(Vec2 point, Vec2 box) {
    return box * 0.5f + Vec2{point.x, -point.y} * pixels_a_point(box);
  }
  static constexpr Vec2 box_to_point(Vec2 at, Vec2 box) {
    const Vec2 from_middle = (at - box * 0.5f) / pixels_a_point(box);
    return {from_middle.x, -from_middle.y};
  }
  static constexpr Vec2 unit_to_box(Vec2 unit, Vec2 box) { return point_to_box(unit_to_point(unit), box); }
  static constexpr float pixels_a_unit(Vec2 box) { return pixels_a_point(box) / 50; }
  static constexpr Rect card_in_box(Vec2 box) {
    const Vec2 size = POINTS * pixels_a_point(box);
    return {(box - size) * 0.5f, size};
  }
};

}  // namespace qm
