/*
 * Draws a foil pack from two halves that meet at one jagged tear line, with its words on the body.
 * PackView gives both halves the same finish, sheen and tear. Each half builds its outline()
 * first, and draw() lays the foil, the picture, the bands of light, the rim and the torn edge
 * along it. The tear's share and direction decide how far the strip is lifted, and the outline,
 * the picture and the torn edge all follow that lift.
 */
#include "ui/packs/pack_art.h"

#include <algorithm>

#include "base/random.h"
#include "cardkit/livery.h"
#include "core/i18n.h"
#include "core/player/progression_data.h"
#include "ui/toolkit/display_name.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color LIGHT = Color::hex("fff4dc");

// A band of light that leans to the left towards its foot.
Polygon slanted(Vec2 size, float left, float width) {
  const float lean = 0.22f * size.y;
  return {{left, 0}, {left + width, 0}, {left + width - lean, size.y}, {left - lean, size.y}};
}

}  // namespace

// ----- One half

const std::array<float, PackArt::JAGS>& PackArt::jitter() {
  static const auto OFFSETS = [] {
    constexpr double MOST = 0.012;
    // The fixed seed gives both halves the same offsets, without which their edges would not fit
    // together. With CUT the line stays between 0.158 and 0.182 of the height.
    Rng rng(7);
    std::array<float, JAGS> made;
    for (float& offset : made) offset = static_cast<float>(rng.real(-MOST, MOST));
    return made;
  }();
  return OFFSETS;
}

PackArt::PackArt(bool is_top_half) : _is_top_half(is_top_half) { pointer = Pointer::ignore; }

void PackArt::dress(const PackFinish& finish, std::string_view kind) {
  _picture = finish.texture.empty() ? PackView::picture_of(kind) : Texture::load(finish.texture);
  // A finish whose source is "fallback" does not bring its own foil color, so the kind decides it.
  _foil = finish.source == "fallback" ? PackView::color_of(kind) : finish.foil;
  redraw();
}

void PackArt::set_tear(float share, int direction) {
  _tear = share, _direction = direction;
  redraw();
}

// The strip is lifted most at the edge where the tear began, and not at all where the tear has come to.
float PackArt::_strip_lift(float x) const {
  constexpr float MOST = 0.07f, HASTE = 1.6f;
  // `way` is the distance from the edge where the tear began. On a pack of 200 by 300, torn half
  // from the left, the front is at 100: the lift is 300 * 0.07 * 0.8 = 16.8 at x = 0, 8.4 at x =
  // 50, and 0 from 100 on. The full height is reached at a tear of 0.625.
  const float front = size().x * _tear, way = _direction >= 1 ? x : size().x - x;
  if (front <= 0 || way >= front) return 0;
  return size().y * MOST * std::min(1.0f, HASTE * _tear) * (1 - way / front);
}

// Both outlines run clockwise and have 17 points of teeth and 13 of the tear line. The top half
// begins with its teeth, the body with the tear line; _draw_rim() finds the tear line by these
// positions, so the order must not change there alone.
Polygon PackArt::outline() const {
  const Vec2 box = size();
  const float crimp = std::min(0.022f * box.y, 14.0f);
  Polygon line;
  if (_is_top_half) {
    for (int i = 0; i <= TEETH; ++i) {
      const float x = box.x * i / TEETH;
      line.push_back({x, (i % 2 ? crimp : 0) - lift(x)});
    }
    for (int j = JAGS - 1; j >= 0; --j) {
      const float x = box.x * j / (JAGS - 1);
      line.push_back({x, _jag(j) - lift(x)});
    }
    return line;
  }
  for (int j = 0; j < JAGS; ++j) line.push_back({box.x * j / (JAGS - 1), _jag(j)});
  for (int i = TEETH; i >= 0; --i) line.push_back({box.x * i / TEETH, box.y - (i % 2 ? crimp : 0)});
  return line;
}

void PackArt::draw(Canvas& canvas) {
  if (size().x <= 0 || size().y <= 0) return;
  const Polygon line = outline();
  const float wide = size().x;
  std::vector<Color> colors;
  for (Vec2 point : line)
    colors.push_back(_foil.mixed(_foil.darkened(0.7f), std::clamp(point.y / size().y, 0.0f, 1.0f)));
  canvas.polygon(line, colors);  // also below the picture, which may load a little later in a web page
  if (_picture) {
    std::vector<Vec2> places;
    // The lift is added back, so that the picture moves along with the strip and does not slide
    // over it. Heights are shares of the whole pack, which makes the picture run on from one half
    // to the other.
    for (Vec2 point : line) places.push_back({point.x / wide, (point.y + lift(point.x)) / size().y});
    canvas.polygon(line, places, _picture);
  }
  _draw_band(canvas, line, 0.08f * wide, 0.05f * wide, 0.07f);
  _draw_band(canvas, line, 0.22f * wide, 0.02f * wide, 0.05f);
  // The band's left edge goes from -0.4 to 1.1 widths. At 0 its right edge is at -0.24, so the
  // light starts outside the pack.
  if (_sheen >= 0) _draw_band(canvas, line, (1.5f * _sheen - 0.4f) * wide, 0.16f * wide, 0.38f);
  _draw_rim(canvas, line);
  if (_tear > 0) _draw_torn_edge(canvas);
}

// The light brightens the foil's own picture, so that metal flashes and ink stays dark.
void PackArt::_draw_band(Canvas& canvas, const Polygon& outline, float left, float width, float strength) const {
  const Polygon band = shapes::clipped_band(slanted(size(), left, width), outline);
  // Fewer than three points mean that the band misses this half.
  if (band.size() < 3) return;
  if (!_picture) return canvas.polygon(band, Color(1, 1, 1, strength));
  constexpr float FLASH = 2.6f;
  std::vector<Vec2> places;
  for (Vec2 point : band) places.push_back({point.x / size().x, (point.y + lift(point.x)) / size().y});
  canvas.blend(Blend::add);
  // The cap keeps the opacity within 1: the sheen's 0.38 becomes 0.988, and anything stronger than
  // about 0.385 would pass it.
  canvas.polygon(band, places, _picture, Color(1, 1, 1, std::min(1.0f, FLASH * strength)));
  canvas.blend(Blend::normal);
}

// A dark rim with a light line in it. Along the tear line there is none before the pack is torn.
void PackArt::_draw_rim(Canvas& canvas, const Polygon& outline) const {
  // The tear line is at 17 to 29 in the top half and at 0 to 12 in the body. Starting at its last
  // point and taking 19 points, round the end of the list, leads to its first one and leaves out
  // the 11 between.
  const size_t first = _is_top_half ? TEETH + 1 : 0, last = first + JAGS - 1;
  Polygon sealed;  // from one end of the tear line around the pack to the other
  for (size_t i = 0; i <= outline.size() - JAGS + 1; ++i) sealed.push_back(outline[(last + i) % outline.size()]);
  canvas.polyline(sealed, Livery::CUT, 4);
  canvas.polyline(sealed, LIGHT.with_alpha(0.28f), 1.2f);
}

Polygon PackArt::_torn_edge(bool of_strip) const {
  const float front = size().x * _tear;
  Polygon edge;
  for (int j = 0; j < JAGS; ++j) {
    const float x = size().x * j / (JAGS - 1);
    // The extra 1 keeps a point that lies right at the front despite rounding. At 240 wide and a
    // tear of 0.5 these are the 7 points from 0 to 120, so the edge grows from point to point.
    if ((_direction >= 1 ? x : size().x - x) <= front + 1)
      edge.push_back({x, _jag(j) - (of_strip ? _strip_lift(x) : 0)});
  }
  return edge;
}

void PackArt::_draw_torn_edge(Canvas& canvas) const {
  const Polygon edge = _torn_edge(_is_top_half);
  if (edge.size() < 2) return;
  if (_is_top_half) return canvas.polyline(edge, Color::hex("ffce78"), 1.6f);
  // What shines out between body and strip
  const Polygon above = _torn_edge(true);
  // Both edges hold the same points of the tear line, since the lift changes only their height.
  // That is why one index fits both.
  for (size_t i = 0; i + 1 < edge.size(); ++i) {
    constexpr Color DEEP = Color::hex("e88a24");
    canvas.polygon({above[i], above[i + 1], edge[i + 1], edge[i]}, {DEEP, DEEP, Palette::IVORY, Palette::IVORY});
  }
  canvas.blend(Blend::add);
  // Wide and faint first, then narrower and brighter, so that the glow fades outwards from the
  // white line.
  canvas.polyline(edge, Color::hex("ffc65e").with_alpha(0.22f), 12);
  canvas.polyline(edge, Palette::IVORY.with_alpha(0.4f), 5);
  canvas.blend(Blend::normal);
  canvas.polyline(edge, {1, 1, 1}, 2.2f);
}

// ----- Its words

PackWords::PackWords(std::string_view kind) {
  pointer = Pointer::ignore;
  title = &adopt(DisplayName::make(PackView::name_of(kind), 30, UITheme::ACCENT));
  title->name = "PackTitle";
  emblem = &adopt(UITheme::text_label("TESSARK", 14, Color(1, 1, 1, 0.7f), 700));
  emblem->name = "PackEmblem";
  for (Label* text : {title, emblem}) text->pointer = Pointer::ignore, text->set_align(Align::center, Align::center);
  title->set_clip_text(true);
}

void PackWords::resized() {
  const Vec2 box = size();
  // All sizes follow the pack's width, while the heights of the lines follow its height. On a pack
  // of 200 by 300 the title is 176 wide and 28 high, and centered at 0.795 * 300 = 238.5.
  const float width = 0.88f * box.x;
  const int letters = DisplayName::fit_size(title->text(), width, static_cast<int>(_letters * box.x), 8);
  title->override_font_size("font_size", static_cast<float>(letters));
  title->override_number("outline_size", std::max(4.0f, 0.024f * box.x));
  title->set_rect({(box.x - width) / 2, 0.795f * box.y - 0.07f * box.x, width, 0.14f * box.x});
  emblem->override_font_size("font_size", std::max(8.0f, 0.042f * box.x));
  // Text that is too small to read is hidden; the shop has it beside the pack.
  title->set_visible(static_cast<float>(letters) >= TouchKit::readable(0));
  // The exact comparison works when LARGE itself was handed to set_letters(); a size that is
  // merely close hides the emblem.
  emblem->set_visible(_letters == LARGE && 0.042f * box.x >= TouchKit::readable(0));
  emblem->set_rect({0, 0.918f * box.y - 0.04f * box.x, box.x, 0.08f * box.x});
}

// ----- Both halves

PackView::PackView(std::string_view kind, std::string_view finish) {
  pointer = Pointer::ignore;
  const PackFinish wrapper = PackFinishes::entry(finish, kind);
  body = &add<PackArt>(false);
  body->name = "PackBody";
  top = &add<PackArt>(true);
  top->name = "PackTop";
  for (PackArt* half : {body, top}) half->cover(), half->dress(wrapper, kind);
  words = &body->add<PackWords>(kind);
  words->cover();
}

void PackView::resized() {
  const Vec2 box = size();
  // The strip turns about the middle of the tear line, the body and the whole pack about their own
  // middle. As these are lengths and not shares, they must be set again with each new size.
  top->set_pivot({box.x / 2, PackArt::CUT * box.y});
  body->set_pivot(box / 2);
  set_pivot(box / 2);
}

namespace {
// A kind counts as known when there is a text for its name.
bool is_known(std::string_view kind) { return I18n::has_text("collection.pack_" + std::string(kind)); }
}  // namespace

std::string PackView::name_of(std::string_view kind) {
  return is_known(kind) ? tr("collection.pack_" + std::string(kind)) : std::string(kind);
}

std::string PackView::about(std::string_view kind) {
  const int64_t cards = get_int(get_record(ProgressionData::config("packs"), kind), "cards");
  return is_known(kind) ? tr("collection.pack_" + std::string(kind) + "_about", cards) : "";
}

Color PackView::color_of(std::string_view kind) {
  return kind == "standard" ? Color(0.36f, 0.22f, 0.6f) : Color(0.12f, 0.42f, 0.55f);
}

TextureRef PackView::picture_of(std::string_view kind) {
  return kind.empty() ? nullptr : Texture::load(std::string(PanelArt::DIR) + "pack_" + std::string(kind) + ".png");
}

}  // namespace qm
