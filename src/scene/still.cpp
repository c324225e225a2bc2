#include "scene/still.h"

#include "scene/cells.h"

namespace qm {

namespace {

constexpr float LARGE = 0.2f;         // share of the screen
constexpr float ITEM_COST = 10000;    // pixels that could be drawn in the time that an item takes
constexpr float PICTURE_COST = 1.5f;  // of a pixel of a kept picture, compared to one of most things

float area(Vec2 size) { return size.x * size.y; }

// Rectangles that cover each item
std::vector<std::vector<Rect>> places_of(const std::vector<StillItem>& items, Vec2 pixels) {
  std::vector<std::vector<Rect>> places;
  for (const StillItem& item : items)
    places.push_back(item.reads           ? std::vector<Rect>{{{}, pixels}}
                     : item.spots.empty() ? std::vector<Rect>{item.bounds}
                                          : item.spots);
  return places;
}

struct Sorting {
  std::vector<StillPart> parts;
  float saved = 0;  // pixels
};

// Only items from `first_upper` on may be in the upper picture.
Sorting sort_from(size_t first_upper, const std::vector<StillItem>& items,
                  const std::vector<std::vector<Rect>>& places, Vec2 pixels) {
  Cells above_ground(pixels), piece(pixels), upper(pixels), front(pixels);  // what is sorted so far
  Rect picture, moved;  // what the upper one and that of the piece show
  Sorting sorting;
  sorting.parts.reserve(items.size());
  for (size_t i = 0; i < items.size(); ++i) {
    const auto touched = [&](const Cells& cells) {
      return std::any_of(places[i].begin(), places[i].end(), [&](const Rect& spot) { return cells.touches(spot); });
    };
    const auto add_to = [&](Cells& cells) {
      for (const Rect& spot : places[i]) cells.add(spot);
    };
    const bool free = !touched(front);
    StillPart part = StillPart::front;
    if (items[i].still && !items[i].in_piece && !touched(above_ground))
      part = StillPart::ground;
    else if (items[i].still && !items[i].in_piece && free && i >= first_upper)
      part = StillPart::upper;
    else if (items[i].still && items[i].in_piece && free && i >= first_upper && !touched(upper))
      part = StillPart::piece;
    else if (free && !touched(upper) && !touched(piece))
      part = StillPart::behind;
    if (part != StillPart::ground) add_to(above_ground);
    if (part == StillPart::piece) add_to(piece);
    if (part == StillPart::upper) add_to(upper);
    if (part == StillPart::front) add_to(front);
    if (part != StillPart::behind && part != StillPart::front) sorting.saved += area(items[i].bounds.size) + ITEM_COST;
    if (part == StillPart::piece) moved = moved.empty() ? items[i].bounds : moved.merged(items[i].bounds);
    if (part == StillPart::upper) picture = picture.empty() ? items[i].bounds : picture.merged(items[i].bounds);
    sorting.parts.push_back(part);
  }
  sorting.saved -= (area(picture.size) + area(moved.size)) * PICTURE_COST;
  return sorting;
}

}  // namespace

std::vector<StillPart> sort_still(const std::vector<StillItem>& items, Vec2 pixels, size_t first_upper) {
  return sort_from(first_upper, items, places_of(items, pixels), pixels).parts;
}

// The upper pictures are worth most when they begin above one of the large things that move.
size_t best_first_upper(const std::vector<StillItem>& items, Vec2 pixels) {
  const std::vector<std::vector<Rect>> places = places_of(items, pixels);
  size_t best = items.size();
  float most = sort_from(best, items, places, pixels).saved;
  const auto try_from = [&](size_t first) {
    const float saved = sort_from(first, items, places, pixels).saved;
    if (saved > most) best = first, most = saved;
  };
  try_from(0);
  for (size_t i = 0; i < items.size(); ++i)
    if (!items[i].still && area(items[i].bounds.size) > area(pixels) * LARGE) try_from(i + 1);
  return best;
}

}  // namespace qm
