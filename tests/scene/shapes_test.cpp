/*
 * Checks polygon arithmetic against areas that can be worked out by hand. Most tests share a 10 x
 * 10 square and a concave arrow of area 30. Triangulation is judged by the summed area of its
 * triangles, so it doesn't matter how a polygon is cut up.
 */
#include <gtest/gtest.h>

#include "scene/canvas.h"

namespace qm {
namespace {

const Polygon SQUARE{{0, 0}, {10, 0}, {10, 10}, {0, 10}};
const Polygon ARROW{{0, 0}, {10, 5}, {0, 10}, {4, 5}};  // concave

// Absolute areas keep triangles of opposite turn from cancelling out. A failed triangulation gives
// -1, which no such sum can be.
float triangles_area(const Polygon& polygon) {
  std::vector<uint32_t> corners;
  if (!shapes::triangulate(polygon, corners)) return -1;
  float sum = 0;
  for (size_t i = 0; i < corners.size(); i += 3)
    sum += std::abs(shapes::signed_area({polygon[corners[i]], polygon[corners[i + 1]], polygon[corners[i + 2]]}));
  return sum;
}

TEST(Shapes, AreaAndInside) {
  EXPECT_FLOAT_EQ(shapes::signed_area(SQUARE), 100);
  EXPECT_FLOAT_EQ(shapes::signed_area({SQUARE.rbegin(), SQUARE.rend()}), -100);
  EXPECT_TRUE(shapes::contains(ARROW, {6, 5}));
  EXPECT_FALSE(shapes::contains(ARROW, {2, 5}));  // in its notch
}

TEST(Shapes, GrowsWithMitredAndRoundCorners) {
  const auto mitred = shapes::grown(SQUARE, 2);
  ASSERT_EQ(mitred.size(), 1u);
  EXPECT_NEAR(shapes::signed_area(mitred[0]), 14 * 14, 0.1f);
  const auto round = shapes::grown(SQUARE, 2, true);
  // Four strips of 10 x 2 add 80, and four quarter circles of radius 2 add about 12.57.
  EXPECT_NEAR(shapes::signed_area(round[0]), 100 + 4 * 20 + 3.1416f * 4, 1);
  EXPECT_GT(round[0].size(), 8u);
  EXPECT_TRUE(shapes::grown(SQUARE, -6).empty());
  EXPECT_LT(shapes::signed_area(shapes::grown({SQUARE.rbegin(), SQUARE.rend()}, 2)[0]), 0);  // turns as before
}

TEST(Shapes, TrianglesCoverThePolygon) {
  // The edge to (3, 3) and back joins a 3 x 3 hole to the outline. The hole turns the other way,
  // so 100 - 9 = 91 remains.
  const Polygon keyhole{{0, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}, {3, 3}, {3, 6}, {6, 6}, {6, 3}, {3, 3}};
  EXPECT_FLOAT_EQ(triangles_area(SQUARE), 100);
  EXPECT_FLOAT_EQ(triangles_area(ARROW), 30);
  EXPECT_FLOAT_EQ(triangles_area({ARROW.rbegin(), ARROW.rend()}), 30);
  EXPECT_FLOAT_EQ(triangles_area(keyhole), 91);
  EXPECT_EQ(triangles_area({{0, 0}, {10, 10}, {10, 0}, {0, 10}}), -1);  // crosses itself
  EXPECT_EQ(shapes::untangled({{0, 0}, {10, 10}, {10, 0}, {0, 10}}).size(), 2u);
}

TEST(Shapes, BandsAreCutToAnOutline) {
  const Polygon band{{-5, 2}, {15, 2}, {15, 4}, {-5, 4}};
  // Between x = 0 and 10 the band is 2 high: 10 x 2 = 20.
  EXPECT_NEAR(std::abs(shapes::signed_area(shapes::clipped_band(band, SQUARE))), 20, 0.1f);
  EXPECT_TRUE(shapes::clipped_band({{20, 0}, {30, 0}, {30, 5}}, SQUARE).empty());
}

}  // namespace
}  // namespace qm
