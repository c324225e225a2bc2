/*
 * Builds the look of a faction, its metal, enamel, ramp and mark, and keeps it for later calls.
 * Livery::of searches a map first; on a miss, make() picks a row of KNOWN, asks CardKit for the
 * faction's color and renders the mark from SVG. The color is read at that moment, so a changed
 * table shows only after reset() has emptied the map.
 */
#include "cardkit/livery.h"

#include <map>
#include <string>

#include "cardkit/card_kit.h"

namespace qm {

namespace {

// Ascending, and paired by index with the six colors of a ramp. The stops crowd toward 1, so the
// bright end changes fastest.
constexpr std::array<float, 6> FACING = {-1, -0.5f, 0, 0.5f, 0.85f, 1};

constexpr Ramp ramp(std::string_view a, std::string_view b, std::string_view c, std::string_view d, std::string_view e,
                    std::string_view f) {
  return {FACING, {Color::hex(a), Color::hex(b), Color::hex(c), Color::hex(d), Color::hex(e), Color::hex(f)}};
}

struct Known {
  std::string_view element, metal, enamel;
  Ramp ramp;
  std::string_view mark;  // SVG path on a grid of 24
};
// clang-format off
constexpr Known KNOWN[] = {
    {"empire", "d9b44a", "a02432", ramp("2f2310", "584519", "9d7c29", "e1c065", "efd797", "faf0d9"),
     "M3 18.5 1.6 7.2l5.6 4L12 3.2l4.8 8 5.6-4L21 18.5zM3.4 20.2h17.2V22H3.4z"},
    {"forge", "e07b39", "a8431a", ramp("31170d", "5d2d14", "a6511f", "e69357", "f2bf90", "fbe8d6"),
     "M1.5 5.5H16.5V7.5H22.5C22 11 19.5 12.8 15.5 13.2 14.7 14.8 15 16.2 16.5 17.5H19V21.5H5V17.5H7.5C9 16.2 9.3 14.8 "
     "8.5 13.2 4.5 12.5 2 9.8 1.5 5.5Z"},
    {"wild", "7cc47c", "2f7d3e", ramp("1a281b", "2f4d31", "528a53", "96cd8d", "c8deac", "edf2e0"),
     "M12 1.2c6.2 4.6 8.2 10.6 1 17.3V11l3.2-3.1-3.2 1.5V5.8h-2v5.6L7.8 9.6 11 13v5.5C3.8 11.8 5.8 5.8 12 1.2zM11 "
     "19.6h2V23h-2z"},
    {"veil", "8a5cd6", "5b34b0", ramp("1d1030", "361e59", "5d359d", "a17ad5", "ceb2d2", "efe4ec"),
     "M16.4 1.8A10.6 10.6 0 1 0 22.6 15 8.8 8.8 0 0 1 16.4 1.8zM17.6 6l1 2.7 2.7 1-2.7 1-1 2.7-1-2.7-2.7-1 2.7-1z"},
    {"primordials", "3fb6d9", "1d7fb4", ramp("0c2430", "13465a", "1f7e9f", "65c2d7", "aed8d3", "e4f0ed"),
     "M13.8 1 3.4 13.4h6.8L8 23 20.6 9.6h-7.2z"},
    {"corsairs", "2fa7a0", "0f7a78", ramp("0a2224", "0f4243", "177675", "59b6a9", "a8d2bb", "e2eee5"),
     "M12 1.2a3.2 3.2 0 0 0-1.3 6.1V9H7v2.2h3.7v8.4c-3-.5-5-2.3-5.6-4.7L7 15.4 4 11 1.4 15.8l1.5-.3C3.8 20 7.4 22.8 12 "
     "22.8s8.2-2.8 9.1-7.3l1.5.3L20 11l-3 4.4 1.9-.5c-.6 2.4-2.6 4.2-5.6 4.7v-8.4H17V9h-3.7V7.3A3.2 3.2 0 0 0 12 1.2zm0 "
     "2a1.2 1.2 0 1 1 0 2.4 1.2 1.2 0 0 1 0-2.4z"},
    {"", "9ea4c4", "555c8c", ramp("211f2a", "3c3c4f", "6a6c8a", "b1b3c6", "d6d1ca", "f1eeea"),
     "M12 1.4 14.9 9.1 22.6 12 14.9 14.9 12 22.6 9.1 14.9 1.4 12 9.1 9.1z"},
};
// clang-format on
constexpr float MARK_SCALE = 12;

// Starts from the last row, which therefore has to stay the fallback for elements that no row
// names.
Livery make(std::string_view element) {
  const Known* known = std::end(KNOWN) - 1;
  for (const Known& one : KNOWN)
    if (one.element == element) known = &one;
  const Color metal = CardKit::element_color(element);
  // Enamel and ramp of the row are tuned to its own metal. If the game gives "forge" another color
  // than e07b39, both are derived from that color instead; the mark stays.
  const bool usual = metal == Color::hex(known->metal);
  // With evenodd, a path inside another cuts a hole, as in the ring of the anchor.
  const std::string svg = "<svg viewBox=\"0 0 24 24\"><path fill=\"#fff\" fill-rule=\"evenodd\" d=\"" +
                          std::string(known->mark) + "\"/></svg>";
  return {metal, usual ? Color::hex(known->enamel) : metal.darkened(0.45f), usual ? known->ramp : Ramp::metal(metal),
          Texture::from_image(Image::from_svg(svg, MARK_SCALE))};
}

std::map<std::string, Livery, std::less<>>& liveries() {
  static std::map<std::string, Livery, std::less<>> all;
  return all;
}

}  // namespace

// The reference holds while other factions are added, since map nodes do not move, but reset()
// ends it.
const Livery& Livery::of(std::string_view element) {
  const auto found = liveries().find(element);
  if (found != liveries().end()) return found->second;
  return liveries().emplace(std::string(element), make(element)).first->second;
}

// Inside a member the plain name would find the field ramp, hence qm::ramp.
const Ramp& Livery::gold() {
  static constexpr Ramp GOLD_RAMP = qm::ramp("2f2111", "58411b", "9d752d", "e1b968", "efd499", "faefd9");
  return GOLD_RAMP;
}

void Livery::reset() { liveries().clear(); }

}  // namespace qm
