#include "ui/cards/art_facts.h"

#include <algorithm>
#include <map>

#include "base/files.h"
#include "base/json.h"
#include "base/platform.h"
#include "ui/cards/art_variant.h"

namespace qm {

ArtFacts ArtFacts::read(const Image& image) {
  ArtFacts facts;
  const int w = image.width, h = image.height;
  if (w < 3 || h < 3) return facts;
  const auto opaque = [&](Vec2 from, Vec2 step, int length, int begin = 0) {  // one pixel inside the edge
    int seen = 0, samples = 0;
    for (int i = begin; i < length; i += EDGE_STEP, ++samples) {
      const Vec2 at = from + step * static_cast<float>(i);
      if (image.pixel(static_cast<int>(at.x), static_cast<int>(at.y)).a > 0.5f) ++seen;
    }
    return static_cast<float>(seen) >= EDGE_OPAQUE * static_cast<float>(samples);
  };
  const float right = static_cast<float>(w - 2), bottom = static_cast<float>(h - 2);
  facts.opaque = {opaque({1, 0}, {0, 1}, h), opaque({0, bottom}, {1, 0}, w), opaque({right, 0}, {0, 1}, h),
                  opaque({0, 1}, {1, 0}, w)};
  for (int i = 0; i <= HEIGHTS; ++i) {
    const int begin = std::max(0, h * (i - 1) / HEIGHTS), end = std::min(h, h * (i + 1) / HEIGHTS);
    facts.cut[0][i] = opaque({1, 0}, {0, 1}, end, begin) ? 1 : 0;
    facts.cut[1][i] = opaque({right, 0}, {0, 1}, end, begin) ? 1 : 0;
  }
  const Rect used = image.used_box();
  const Vec2 size{static_cast<float>(w), static_cast<float>(h)};
  const bool ground = used == Rect({}, size) && facts.opaque == std::array{true, true, true, true};
  if (!ground) facts.figure = {used.position / size, used.size / size};
  return facts;
}

const ArtFacts& ArtFacts::of(const std::string& file) {
  static std::map<std::string, ArtFacts> known;
  static const bool registered = (on_reset([] { known.clear(); }), true);
  (void)registered;
  const auto [at, is_new] = known.try_emplace(file);
  if (is_new) at->second = read(Image::load(file));
  return at->second;
}

Task<> ArtFacts::read_ahead(CardRef card) {
  for (const std::string_view part : {ArtVariant::PART_CHARACTER, ArtVariant::PART_BACKGROUND}) {
    co_await next_frame();
    if (const std::string file = ArtVariant::part_path(card, part); !file.empty()) of(file);
  }
}

std::optional<Rect> ArtFacts::face_of(CardRef card) {
  static std::optional<Json> known;
  static const bool registered = (on_reset([] { known.reset(); }), true);
  (void)registered;
  if (ArtVariant::current() != ArtVariant::DEFAULT_VARIANT) return std::nullopt;
  if (!known) known = parse_json(read_file(data_path(FACES)));
  const Json& place = get_list(get_record(*known, "faces"), ArtVariant::art_key(card));
  const auto known_number = [](const Json& value) { return value.is_number(); };
  if (place.size() != 4 || !std::all_of(place.begin(), place.end(), known_number)) return std::nullopt;
  const auto number = [&](size_t i) { return static_cast<float>(place[i].get<double>()); };
  const Vec2 middle{number(0), number(1)}, size{number(2), number(3)};
  return Rect(middle - size / 2, size);
}

}  // namespace qm
