#include "scene/atlas.h"

#include <cstring>

namespace qm {

namespace {

constexpr int MOST_PAGES = 3;       // with more of them, the next frame clears the atlas
constexpr float LARGEST_BOX = 600;  // pixels of a box's picture; larger corners are drawn smaller and stretched

struct Premultiplied {
  float r = 0, g = 0, b = 0, a = 0;
  void add(Color color, float share) {
    const float alpha = color.a * share;
    r += color.r * alpha, g += color.g * alpha, b += color.b * alpha, a += alpha;
  }
};

uint8_t to_byte(float channel) { return static_cast<uint8_t>(std::clamp(channel, 0.0f, 1.0f) * 255 + 0.5f); }

// How far a point lies outside of a box with round corners; less than 0 inside.
float distance(Vec2 point, const Rect& box, const Sides& radius) {
  const Vec2 from_middle = point - box.center();
  const float r = from_middle.x < 0 ? (from_middle.y < 0 ? radius.left : radius.bottom)
                                    : (from_middle.y < 0 ? radius.top : radius.right);
  const Vec2 out{std::abs(from_middle.x) - box.size.x / 2 + r, std::abs(from_middle.y) - box.size.y / 2 + r};
  return Vec2{std::max(out.x, 0.0f), std::max(out.y, 0.0f)}.length() + std::min(std::max(out.x, out.y), 0.0f) - r;
}

float cover(float distance) { return std::clamp(0.5f - distance, 0.0f, 1.0f); }

uint64_t mix_bits(uint64_t hash, uint64_t value) { return (hash ^ value) * 0x9E3779B97F4A7C15ull ^ (hash >> 29); }

template <class T>
uint64_t hash_of(const T& value) {
  static_assert(sizeof(T) % 4 == 0);
  uint32_t words[sizeof(T) / 4];
  std::memcpy(words, &value, sizeof(T));
  uint64_t hash = 7;
  for (uint32_t word : words) hash = mix_bits(hash, word);
  return hash;
}

// Shrinks radii that would overlap.
Sides fitting(Sides radius, Vec2 size) {
  const float shares[] = {size.x / (radius.left + radius.top), size.x / (radius.bottom + radius.right),
                          size.y / (radius.left + radius.bottom), size.y / (radius.top + radius.right)};
  float share = 1;
  for (float s : shares)
    if (s < share) share = s;
  return {radius.left * share, radius.top * share, radius.right * share, radius.bottom * share};
}

}  // namespace

void Atlas::_clear() {
  _pages.clear(), _uploads.clear(), _glyphs.clear(), _boxes.clear();
  ++_age;
  constexpr int SPOT = 4;
  const Patch spot = _store(SPOT, SPOT, std::vector<uint8_t>(SPOT * SPOT * 4, 255));
  _white = (spot.from + spot.to) * 0.5f;
}

void Atlas::begin_frame() {
  if (pages() > MOST_PAGES) _clear();
}

// Packs pictures on shelves, each filled from the left, with a transparent border of one pixel around each picture.
Atlas::Patch Atlas::_store(int width, int height, std::vector<uint8_t> rgba) {
  const int w = width + 2, h = height + 2;
  if (width <= 0 || height <= 0 || w > SIDE || h > SIDE) return {};
  Shelf* place = nullptr;
  int page = 0;
  for (; page < pages() && !place; ++page)
    for (Shelf& shelf : _pages[page].shelves)
      if (shelf.height >= h && shelf.height <= h + h / 4 + 2 && shelf.used + w <= SIDE &&
          (!place || shelf.height < place->height))
        place = &shelf;
  if (place) --page;
  if (!place) {
    for (page = 0; page < pages() && _pages[page].used + h > SIDE; ++page) {
    }
    if (page == pages()) _pages.emplace_back();
    Page& on = _pages[page];
    const int height_taken = std::min((h + 3) / 4 * 4, SIDE - on.used);
    on.shelves.push_back({on.used, height_taken, 0});
    on.used += height_taken;
    place = &on.shelves.back();
  }
  const int x = place->used, y = place->top;
  place->used += w;

  std::vector<uint8_t> framed(size_t(w) * h * 4);
  for (int row = 0; row < height; ++row)
    std::memcpy(&framed[((size_t(row) + 1) * w + 1) * 4], &rgba[size_t(row) * width * 4], size_t(width) * 4);
  _uploads.push_back({page, x, y, w, h, std::move(framed)});
  Patch patch;
  patch.page = page;
  patch.from = Vec2(x + 1.0f, y + 1.0f) / SIDE, patch.to = Vec2(x + 1.0f + width, y + 1.0f + height) / SIDE;
  patch.size = Vec2(float(width), float(height));
  return patch;
}

const Atlas::Patch& Atlas::glyph(const Font::Face& face, uint32_t index, float pixels, float outline, int quarter) {
  const uint64_t size = std::lround(pixels * 16), edge = std::lround(outline * 8);
  const uint64_t key = uint64_t(face.number) << 46 | uint64_t(index) << 28 | size << 13 | edge << 2 | uint64_t(quarter);
  const auto known = _glyphs.find(key);
  if (known != _glyphs.end()) return known->second;

  const Font::Face::Picture picture = face.picture(index, size / 16.0f, edge / 8.0f, quarter / 4.0f);
  std::vector<uint8_t> rgba(picture.cover.size() * 4);
  for (size_t i = 0; i < picture.cover.size(); ++i) std::memset(&rgba[i * 4], picture.cover[i], 4);
  Patch patch = _store(picture.width, picture.height, std::move(rgba));
  patch.shift = {float(picture.left), float(-picture.top)};
  return _glyphs.emplace(key, patch).first->second;
}

const Atlas::Box& Atlas::box(const BoxLook& look, Vec2 size) {
  // Boxes that differ only in the length of their middle share a picture.
  const auto room = [&](float a, float b, float c, float d) {
    return std::ceil(std::max({a, b, 0.0f})) + std::ceil(std::max({c, d, 0.0f})) + 5;
  };
  BoxLook fitted = look;
  fitted.radius = fitting(look.radius, size);
  const Sides &r = fitted.radius, &b = look.border;
  const Vec2 least{room(std::max(r.left, r.bottom), b.left, std::max(r.top, r.right), b.right),
                   room(std::max(r.left, r.top), b.top, std::max(r.right, r.bottom), b.bottom)};
  const Vec2 drawn{std::min(size.x, least.x), std::min(size.y, least.y)};
  const uint64_t key = mix_bits(hash_of(fitted), hash_of(drawn));
  const auto range = _boxes.equal_range(key);
  for (auto at = range.first; at != range.second; ++at)
    if (at->second.size == drawn && at->second.look == fitted) return at->second.box;
  return _boxes.emplace(key, BoxEntry{fitted, drawn, _make_box(fitted, drawn)})->second.box;
}

Atlas::Box Atlas::_make_box(const BoxLook& look, Vec2 size) {
  const bool shadow = look.shadow_color.a > 0 && (look.shadow_size > 0 || look.shadow_offset != Vec2());
  const float reach = shadow ? look.shadow_size : 0;
  const Vec2 off = shadow ? look.shadow_offset : Vec2();
  const Vec2 before{std::ceil(std::max(reach - off.x, 0.0f)), std::ceil(std::max(reach - off.y, 0.0f))};
  const Vec2 after{std::ceil(std::max(reach + off.x, 0.0f)), std::ceil(std::max(reach + off.y, 0.0f))};
  const Vec2 whole = before + size + after;
  const float zoom = std::min(1.0f, LARGEST_BOX / std::max(whole.x, whole.y));
  const int width = static_cast<int>(std::ceil(whole.x * zoom)), height = static_cast<int>(std::ceil(whole.y * zoom));

  const Rect outer(before, size);
  const Sides &b = look.border, &r = look.radius;
  const Rect inner(outer.position + Vec2{b.left, b.top}, outer.size - b.total());
  const Sides inner_radius(
      std::max(0.0f, r.left - std::max(b.left, b.top)), std::max(0.0f, r.top - std::max(b.right, b.top)),
      std::max(0.0f, r.right - std::max(b.right, b.bottom)), std::max(0.0f, r.bottom - std::max(b.left, b.bottom)));
  std::vector<uint8_t> rgba(size_t(width) * height * 4);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const Vec2 at = Vec2(x + 0.5f, y + 0.5f) / zoom;
      const float all = cover(distance(at, outer, r) * zoom);
      const float center = inner.empty() ? 0 : std::min(all, cover(distance(at, inner, inner_radius) * zoom));
      Premultiplied sum;
      sum.add(look.fill, center);
      sum.add(look.border_color, all - center);
      if (shadow && all < 1) {  // the shadow falls beside the box, not under it, so that glass stays clear
        const float out = std::clamp(1 - distance(at - off, outer, r) / std::max(reach, 1.0f), 0.0f, 1.0f);
        sum.add(look.shadow_color, (1 - all) * out * out * (3 - 2 * out));
      }
      uint8_t* to = &rgba[(size_t(y) * width + x) * 4];
      to[0] = to_byte(sum.r), to[1] = to_byte(sum.g), to[2] = to_byte(sum.b), to[3] = to_byte(sum.a);
    }
  Box box;
  static_cast<Patch&>(box) = _store(width, height, std::move(rgba));
  box.shift = -before, box.size = whole;
  box.cut_from =
      before +
      Vec2{std::ceil(std::max({r.left, r.bottom, b.left, 0.0f})), std::ceil(std::max({r.left, r.top, b.top, 0.0f}))} +
      Vec2{2, 2};
  box.cut_to = box.cut_from + Vec2{1, 1};
  box.hollow = look.fill.a <= 0;
  return box;
}

}  // namespace qm
