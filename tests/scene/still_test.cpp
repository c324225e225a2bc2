/*
 * Checks how a list of items, given from back to front, is divided into parts that can be drawn
 * separately without changing what covers what. Each case gives items as rectangles that are still
 * or moving and the expected part of each as one letter. The sorter first picks where the upper
 * part should begin, then sorts with that choice.
 */
#include "scene/still.h"

#include <gtest/gtest.h>

#include <string>

namespace qm {
namespace {

constexpr Vec2 SCREEN{1000, 1000};
// The table covers 60% of the screen and the card 2%. Card and beside both lie within the table
// but don't touch each other.
const Rect ALL({}, SCREEN), TABLE(0, 200, 1000, 600), CARD(100, 300, 100, 200), BESIDE(800, 300, 100, 200);

StillItem still(const Rect& bounds) { return {.bounds = bounds, .spots = {}, .still = true}; }
StillItem moving(const Rect& bounds) { return {.bounds = bounds, .spots = {}, .still = false}; }
StillItem in_piece(StillItem item) { return item.in_piece = true, item; }
StillItem hollow(const Rect& bounds) {
  StillItem frame = still(bounds);
  // Only two strips count as covered, 10 high at the top and bottom. For the table these are 200
  // to 210 and 790 to 800, clear of the card at 300 to 500.
  frame.spots = {{bounds.position, {bounds.size.x, 10}}, {{bounds.left(), bounds.bottom() - 10}, {bounds.size.x, 10}}};
  return frame;
}
StillItem reading(const Rect& bounds) {
  StillItem item = moving(bounds);
  return item.reads = true, item;
}

// g ground, b behind, p piece, u upper, f front
std::string sorted(const std::vector<StillItem>& items) {
  const StillSorter sorter(items, SCREEN);
  std::string parts;
  // The part's number picks the letter, so the letters must stand in the order of the enum's
  // values.
  for (StillPart part : sorter.sort(sorter.best_first_upper())) parts += "gbpuf"[static_cast<int>(part)];
  return parts;
}

TEST(Still, WhatTouchesKeepsItsOrder) {
  const struct {
    // In the third case the still card lies on a moving one and can't stay in the ground, while
    // the item beside it can: "gbbg". In the fourth the last large mover has index 3, so the upper
    // part begins at index 4.
    std::vector<StillItem> items;
    const char* parts;
    const char* what;
  } CASES[] = {
      {{still(ALL), still(TABLE), still(CARD)}, "ggg", "nothing moves"},
      {{still(ALL), moving(ALL), still(TABLE), still(TABLE)}, "gbuu", "still things above what moves far behind"},
      {{still(ALL), moving(CARD), still(CARD), still(BESIDE)}, "gbbg", "a picture of one small card is not worth it"},
      {{still(ALL), moving(ALL), still(ALL), moving(TABLE), still(TABLE), still(TABLE), still(TABLE)},
       "gbbbuuu",
       "the picture begins above the last large thing that moves"},
      {{still(ALL), moving(ALL), still(TABLE), still(TABLE), moving(CARD), still(CARD), still(BESIDE)},
       "gbuuffu",
       "what lies on a moving card moves to the front with it"},
      {{still(ALL), hollow(TABLE), moving(CARD), hollow(TABLE)}, "ggbg", "frames leave their middle free"},
      {{still(ALL), still(TABLE), reading(CARD), still(BESIDE)}, "ggbb", "who reads the screen needs all below it"},
      {{still(ALL), in_piece(still(TABLE)), in_piece(still(TABLE)), in_piece(moving(CARD)), still(CARD)},
       "gppff",
       "a board that moves as one piece"},
  };
  for (const auto& [items, parts, what] : CASES) EXPECT_EQ(sorted(items), parts) << what;
}

}  // namespace
}  // namespace qm
