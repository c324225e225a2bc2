#include "scene/still.h"

#include "scene/cells.h"

namespace qm {

namespace {

constexpr float LARGE_STILL = 0.2f;   // share of the screen
constexpr float ITEM_COST = 10000;    // pixels that could be drawn in the time that an item takes
constexpr float PICTURE_COST = 1.5f;  // cost of a pixel of a kept picture, relative to most other pixels

float area(Vec2 size) { return size.x * size.y; }

}  // namespace

StillSorter::StillSorter(std::vector<StillItem> items, Vec2 pixels) : _items(std::move(items)), _pixels(pixels) {
  for (const StillItem& item : _items)
    _places.push_back(item.reads           ? std::vector<Rect>{{{}, pixels}}
                      : item.spots.empty() ? std::vector<Rect>{item.bounds}
                                           : item.spots);
}

StillSorter::Sorting StillSorter::_sort_from(size_t first_upper) const {
  Cells above_ground(_pixels), piece(_pixels), upper(_pixels), front(_pixels);  // what is sorted so far
  Rect picture, moved;  // bounds of the upper picture and of the piece's picture
  Sorting sorting;
  sorting.parts.reserve(_items.size());
  for (size_t i = 0; i < _items.size(); ++i) {
    const auto touched = [&](const Cells& cells) {
      return std::any_of(_places[i].begin(), _places[i].end(), [&](const Rect& spot) { return cells.touches(spot); });
    };
    const auto add_to = [&](Cells& cells) {
      for (const Rect& spot : _places[i]) cells.add(spot);
    };
    const bool free = !touched(front);
    StillPart part = StillPart::front;
    if (_items[i].still && !_items[i].in_piece && !touched(above_ground))
      part = StillPart::ground;
    else if (_items[i].still && !_items[i].in_piece && free && i >= first_upper)
      part = StillPart::upper;
    else if (_items[i].still && _items[i].in_piece && free && i >= first_upper && !touched(upper))
      part = StillPart::piece;
    else if (free && !touched(upper) && !touched(piece))
      part = StillPart::behind;
    if (part != StillPart::ground) add_to(above_ground);
    if (part == StillPart::piece) add_to(piece);
    if (part == StillPart::upper) add_to(upper);
    if (part == StillPart::front) add_to(front);
    if (part != StillPart::behind && part != StillPart::front) sorting.saved += area(_items[i].bounds.size) + ITEM_COST;
    if (part == StillPart::piece) moved = moved.empty() ? _items[i].bounds : moved.merged(_items[i].bounds);
    if (part == StillPart::upper) picture = picture.empty() ? _items[i].bounds : picture.merged(_items[i].bounds);
    sorting.parts.push_back(part);
  }
  sorting.saved -= (area(picture.size) + area(moved.size)) * PICTURE_COST;
  return sorting;
}

std::vector<StillPart> StillSorter::sort(size_t first_upper) const { return _sort_from(first_upper).parts; }

// The upper pictures are worth most when they begin above one of the large things that move.
size_t StillSorter::best_first_upper() const {
  size_t best = _items.size();
  float most = _sort_from(best).saved;
  const auto try_from = [&](size_t first) {
    const float saved = _sort_from(first).saved;
    if (saved > most) best = first, most = saved;
  };
  try_from(0);
  for (size_t i = 0; i < _items.size(); ++i)
    if (!_items[i].still && area(_items[i].bounds.size) > area(_pixels) * LARGE_STILL) try_from(i + 1);
  return best;
}

}  // namespace qm
