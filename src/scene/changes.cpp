#include "scene/changes.h"

#include <algorithm>
#include <unordered_map>

namespace qm {

namespace {

constexpr size_t MOST_REGIONS = 16;
constexpr size_t MOST_KEPT = 64;      // while searching
constexpr float REGION_COST = 40000;  // pixels that could be drawn in the time that one more region takes
constexpr float NEARLY_ALL = 0.7f;    // from this share of the screen on, all of it is redrawn

float area_of(const Rect& rect) { return rect.size.x * rect.size.y; }
float waste(const Rect& a, const Rect& b) { return area_of(a.merged(b)) - area_of(a) - area_of(b); }

void add(std::vector<Rect>& regions, const Rect& region) {
  const auto best = std::min_element(regions.begin(), regions.end(),
                                     [&](const Rect& a, const Rect& b) { return waste(a, region) < waste(b, region); });
  if (best != regions.end() && (regions.size() >= MOST_KEPT || waste(*best, region) <= 0))
    *best = best->merged(region);
  else
    regions.push_back(region);
}

// Merges the pairs that waste least until only a few regions are left.
void join(std::vector<Rect>& regions) {
  while (regions.size() > 1) {
    size_t first = 0, second = 1;
    for (size_t a = 0; a < regions.size(); ++a)
      for (size_t b = a + 1; b < regions.size(); ++b)
        if (waste(regions[a], regions[b]) < waste(regions[first], regions[second])) first = a, second = b;
    const bool apart =
        !regions[first].overlaps(regions[second]) && waste(regions[first], regions[second]) > REGION_COST;
    if (regions.size() <= MOST_REGIONS && apart) break;
    regions[first] = regions[first].merged(regions[second]);
    regions.erase(regions.begin() + static_cast<std::ptrdiff_t>(second));
  }
}

}  // namespace

std::vector<Rect> Changes::since(const std::vector<Item>& items, Vec2 pixels, Color clear) {
  const Rect all({}, pixels);
  const bool anew = _pixels != pixels || !(_clear == clear);
  std::vector<Rect> regions = anew ? std::vector<Rect>{all} : _differences(items);
  join(regions);
  float sum = 0;
  for (const Rect& region : regions) sum += area_of(region);
  _seen = items, _pixels = pixels, _clear = clear;
  return sum > area_of(all) * NEARLY_ALL ? std::vector<Rect>{all} : regions;
}

// Walks both lists from back to front. An item is unchanged if it looks the same and is still above all items that were
// matched before it.
std::vector<Rect> Changes::_differences(const std::vector<Item>& items) {
  size_t begin = 0, old_end = _seen.size(), new_end = items.size();
  const auto same = [&](size_t a, size_t b) { return _seen[a].state == items[b].state; };
  while (begin < std::min(old_end, new_end) && same(begin, begin)) ++begin;
  while (old_end > begin && new_end > begin && same(old_end - 1, new_end - 1)) --old_end, --new_end;

  std::unordered_map<uint64_t, size_t> places;
  for (size_t i = begin; i < old_end; ++i) places.emplace(_seen[i].state, i);
  std::vector<Rect> regions;
  size_t next = begin;  // of the old list
  const auto gone_until = [&](size_t old, size_t above) {
    for (; next < old; ++next) _add(regions, items, above, _seen[next]);
  };
  for (size_t i = begin; i < new_end; ++i) {
    const auto place = places.find(items[i].state);
    if (place == places.end() || place->second < next) {
      _add(regions, items, i + 1, items[i]);
    } else {
      gone_until(place->second, i);
      ++next;
    }
  }
  gone_until(old_end, new_end);
  return regions;
}

// Adds the regions of a changed item, except where an item from index `above` on hides them.
void Changes::_add(std::vector<Rect>& regions, const std::vector<Item>& items, size_t above, const Item& changed) {
  const auto seen = [&](const Rect& spot) {
    return std::none_of(items.begin() + static_cast<std::ptrdiff_t>(above), items.end(),
                        [&](const Item& item) { return !item.hides.empty() && item.hides.merged(spot) == item.hides; });
  };
  if (changed.spots.empty() && seen(changed.bounds)) add(regions, changed.bounds);
  for (const Rect& spot : changed.spots)
    if (seen(spot)) add(regions, spot);
}

}  // namespace qm
