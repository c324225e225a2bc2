/*
 * Draws the cut stones, numbers, emblems and small signs of a card out of flat polygons. Shapes
 * are kept in units of half the width around the origin, with y pointing down, then placed and
 * scaled for each call. Most stones are painted from the outside in: a dark cut edge, a metal
 * setting, the facets and a flat middle, where each layer covers the inside of the one before. The
 * order of the calls therefore decides what stays visible.
 */
#include "cardkit/stones.h"

#include <cmath>

#include "base/text.h"
#include "cardkit/card_kit.h"
#include "cardkit/livery.h"

namespace qm {

namespace {

constexpr Color DARK = Color::hex("0a0418"), SMOKE = Color::hex("0d0f18"), NUMBER_EDGE = Color::hex("0b0514");
constexpr float DIGIT_HEIGHT = 0.7f;  // of the font, as a share of its size
constexpr std::string_view ARROW = "→";

// Walks back up from the lowest point and appends each one with its x negated, which closes the
// outline clockwise. Points on the axis are not repeated: the four of the cost stone become six.
// The index starts from the original size, so appended points are not mirrored again.
Polygon mirrored(std::vector<Vec2> right_half) {  // from the top down, clockwise
  for (size_t i = right_half.size(); i-- > 0;)
    if (right_half[i].x > 0) right_half.push_back({-right_half[i].x, right_half[i].y});
  return right_half;
}
// Counts outer and inner points together: 16 gives eight tips, 10 gives five. The first tip points
// up.
Polygon star(int points, float outer, float inner) {
  Polygon star;
  for (int i = 0; i < points; ++i) star.push_back(Vec2{0, i % 2 ? -inner : -outer}.rotated(2 * PI * i / points));
  return star;
}
Polygon scaled(const Polygon& shape, Vec2 center, float half, float by) { return placed(shape, center, half * by); }

// The shield leaves the switch and takes the color at the end.
constexpr Color color_of(StoneCut cut) {
  switch (cut) {
    case StoneCut::cost: return Color::hex("2b8fe8");
    case StoneCut::attack: return Color::hex("ee8a1f");
    case StoneCut::health: return Color::hex("dd2f3f");
    case StoneCut::shield: break;
  }
  return Color::hex("5e9fe6");
}

// Small stones have to glow: their dark side is hardly darker.
Ramp small_stone(Color c) {
  // The middle stop is the color itself, so a facet seen from the side keeps it unchanged.
  return {{-1, -0.5f, 0, 0.5f, 0.85f, 1},
          {c.darkened(0.3f), c.darkened(0.16f), c, c.lightened(0.2f), c.lightened(0.4f), c.lightened(0.5f)}};
}

TextStyle number_style(float size, StoneTone tone) {
  TextStyle style;
  style.font = CardKit::font(800);
  style.size = size;
  style.color = tone == StoneTone::plain    ? Color(1, 1, 1)
                : tone == StoneTone::raised ? Stones::RAISED
                                            : Stones::LOWERED;
  style.outline = size * 0.1f, style.outline_color = NUMBER_EDGE;
  return style;
}

// The shape of an essence color, by its hue
std::string_view essence_shape(const Color* color) {
  // No color, or blue at least as strong as both others, gives a hexagon. Otherwise green above
  // red is a diamond. Where red leads, a green of 0.8 beside a red of 1 makes a star, and a green
  // of 0.3 a triangle.
  if (!color || (color->b >= color->r && color->b >= color->g)) return "hexagon";
  if (color->g > color->r) return "diamond";
  return color->g > 0.6f * color->r ? "star" : "triangle";
}

}  // namespace

// The shapes are built once and live as long as the program, so callers may keep the reference.
// Points can lie slightly beyond 1, as at the top and bottom of the cost stone.
const Polygon& Stones::outline(StoneCut cut) {
  static const Polygon COST = mirrored({{0, -1.08f}, {0.86f, -0.56f}, {0.86f, 0.56f}, {0, 1.08f}});
  static const Polygon ATTACK = star(16, 1.04f, 0.8f);
  static const Polygon HEALTH = mirrored({{0, -0.62f},
                                          {0.3f, -0.92f},
                                          {0.68f, -0.94f},
                                          {0.98f, -0.6f},
                                          {1, -0.16f},
                                          {0.74f, 0.32f},
                                          {0.36f, 0.72f},
                                          {0, 1.02f}});
  static const Polygon SHIELD =
      mirrored({{0, -1}, {0.46f, -0.84f}, {0.9f, -0.78f}, {0.88f, 0.12f}, {0.56f, 0.66f}, {0, 1.06f}});
  return cut == StoneCut::cost ? COST : cut == StoneCut::attack ? ATTACK : cut == StoneCut::health ? HEALTH : SHIELD;
}

void Stones::draw(Facets& facets, StoneCut cut, Vec2 center, float width, StoneTone tone) {
  const Polygon& shape = outline(cut);
  const float half = width / 2;
  const auto at = [&](float scale) { return scaled(shape, center, half, scale); };
  const bool plain = tone == StoneTone::plain;
  // A changed value turns the stone mostly to smoke, while its setting takes the color of the
  // tone, the same that number_style() gives the digits.
  const Color color = plain ? color_of(cut) : color_of(cut).mixed(SMOKE, 0.74f);
  const Ramp setting = plain ? Livery::gold() : Ramp::metal(tone == StoneTone::raised ? RAISED : LOWERED);
  const Ramp facet = Ramp::stone(color);

  facets.fill(at(1.07f), center, Livery::CUT);
  facets.bevel(at(1), at(0.9f), setting, 1);
  // The second bevel has the opposite sign, so the rim falls off inward again. At width 100 the
  // setting runs from 50 to 41.5 from the center, and a dark groove remains between 41.5 and 40.
  facets.bevel(at(0.9f), at(0.83f), setting, -1);
  facets.fill(at(0.83f), center, Livery::CUT);
  facets.bevel(at(0.8f), at(0.6f), facet, 1);
  facets.fill(at(0.6f), center, color.mixed(DARK, 0.36f));
  facets.glow(scaled(shape, center + Vec2{0, half * 0.12f}, half, 0.48f), center + Vec2{0, half * 0.3f},
              color.lightened(0.25f).with_alpha(0.45f));
}

// More signs get a smaller font: at width 100, one sign is set at 66, two at 56, three at 42 and
// longer texts at 33.
float Stones::number_size(std::string_view text, float width) {
  const size_t signs = length(text);
  return width * (signs <= 1 ? 0.66f : signs == 2 ? 0.56f : signs == 3 ? 0.42f : 0.33f);
}

void Stones::number(Facets& facets, std::string_view text, Vec2 center, float width, StoneTone tone) {
  // The arrow takes several bytes in UTF-8, so the second part begins after its whole size, not
  // one byte on.
  if (const size_t arrow = text.find(ARROW); arrow != std::string_view::npos)
    return _change(facets, text.substr(0, arrow), text.substr(arrow + ARROW.size()), center, width, tone);
  const TextStyle style = number_style(number_size(text, width), tone);
  const TextLayout layout(text, style, {});
  // Centers the height of the digits rather than the line box, which also has room for descenders.
  // At size 66 the baseline lies 23.1 below the center.
  const float baseline = center.y + style.size * DIGIT_HEIGHT / 2;
  facets.canvas().text(layout, {center.x - layout.size().x / 2, baseline - layout.first_baseline()}, style);
}

// The arrow is drawn, short and bold, to leave the room to the digits, which may cover the setting.
void Stones::_change(Facets& facets, std::string_view before, std::string_view after, Vec2 center, float width,
                     StoneTone tone) {
  constexpr float LARGEST = 0.54f, ROOM = 1.14f, ARROW_ROOM = 0.5f;  // of the stone's width; of the digits' size
  TextStyle style = number_style(width * LARGEST, tone);
  const float digits = TextLayout(before, style, {}).size().x + TextLayout(after, style, {}).size().x;
  // Text width grows in proportion to size, so one factor fits digits and gap together. At width
  // 100 the digits start at 54; if they measure 120, the whole is 147 wide against 114 of room,
  // and the size drops to about 41.9. It never grows.
  style.size *= std::min(1.0f, width * ROOM / (digits + ARROW_ROOM * style.size));
  style.outline = style.size * 0.14f;
  // Laid out again, since the earlier layouts were measured at the largest size.
  const TextLayout from(before, style, {}), to(after, style, {});

  const float gap = style.size * ARROW_ROOM, left = center.x - (from.size().x + gap + to.size().x) / 2;
  // The head takes up the gap from 0.16 to 0.86 of its width, a little closer to the second
  // number.
  const Vec2 arrow{left + from.size().x + gap * 0.46f, center.y};
  const Polygon head = {arrow + Vec2{gap * 0.4f, 0}, arrow + Vec2{-gap * 0.3f, gap * 0.5f},
                        arrow + Vec2{-gap * 0.3f, -gap * 0.5f}};
  const float top = center.y + style.size * DIGIT_HEIGHT / 2 - from.first_baseline();
  Canvas& canvas = facets.canvas();
  // The line is centered on the edge of the head, so half of it shows outside. It goes beneath the
  // digits, and the fill comes last to cover the inner half and any outline of a digit that
  // reaches the arrow.
  canvas.polyline(head, NUMBER_EDGE, style.outline * 2, true);
  canvas.text(from, {left, top}, style);
  canvas.text(to, {left + from.size().x + gap, top}, style);
  canvas.polygon(head, style.color);
}

// ---- Small ones ----

void Stones::diamond(Facets& facets, Vec2 center, float half, const Ramp& ramp) {
  static const Polygon DIAMOND = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
  facets.fill(placed(DIAMOND, center, half * 1.22f), Livery::CUT);
  facets.pyramid(placed(DIAMOND, center, half), center, ramp);
}

// The stone is a quarter taller than wide: width 20 gives a height of 25 before the cut edge.
void Stones::rarity(Facets& facets, Vec2 center, float width, Color color) {
  static const Polygon TALL = {{0, -1.25f}, {1, 0}, {0, 1.25f}, {-1, 0}};
  const float half = width / 2;
  const auto at = [&](float scale) { return scaled(TALL, center, half, scale); };
  facets.fill(at(1.12f), Livery::CUT);
  facets.bevel(at(0.98f), at(0.8f), Livery::gold(), 1);
  facets.fill(at(0.8f), Livery::CUT);
  facets.bevel(at(0.74f), at(0.36f), Ramp::stone(color), 1);
  facets.fill(at(0.36f), color.lightened(0.18f));
}

// Three discs on top of each other leave two thin rings; at radius 10 each is about 1 wide.
void Stones::essence_coin(Facets& facets, Vec2 center, float radius) {
  facets.disc(center, radius, Livery::CUT);
  facets.disc(center, radius * 0.894f, Color::hex("8a5f35"));
  facets.disc(center, radius * 0.787f, Color::hex("120a1e"));
}

// Any other name gets the diamond.
const Polygon& Stones::essence_outline(std::string_view shape) {
  static const Polygon DIAMOND = {{0, -1}, {0.75f, 0}, {0, 1}, {-0.75f, 0}};
  static const Polygon TRIANGLE = {{0, -1}, {0.98f, 0.78f}, {-0.98f, 0.78f}};
  static const Polygon HEXAGON = {{0, -1}, {0.87f, -0.5f}, {0.87f, 0.5f}, {0, 1}, {-0.87f, 0.5f}, {-0.87f, -0.5f}};
  static const Polygon STAR = star(10, 1, 0.42f);
  return shape == "triangle" ? TRIANGLE : shape == "hexagon" ? HEXAGON : shape == "star" ? STAR : DIAMOND;
}

void Stones::essence(Facets& facets, Vec2 center, float width, Color color, const Color* second) {
  // A stone of two colors, or of any essence, passes null and so becomes a hexagon.
  const Polygon& shape = essence_outline(essence_shape(second || color == ANY_ESSENCE ? nullptr : &color));
  const float half = width / 2;
  const auto paint = [&](Color c, float from, float to) {  // the part of the stone between two shares of its width
    const auto cut = [&](Polygon polygon) {
      // Points beyond the cut are moved onto it instead of removed, so the outer and inner
      // outlines keep the same number of points and the bevel can still pair them. With the center
      // at 50, a point at 41 of the right half moves to 50.
      for (Vec2& p : polygon) p.x = std::clamp(p.x, center.x + from * half, center.x + to * half);
      return polygon;
    };
    const Vec2 middle = cut({center})[0];
    facets.fill(cut(scaled(shape, center, half, 1.06f)), middle, c.lightened(0.55f));
    facets.bevel(cut(scaled(shape, center, half, 0.9f)), cut(scaled(shape, center, half, 0.5f)), small_stone(c), 1);
    facets.fill(cut(scaled(shape, center, half, 0.5f)), middle, c.lightened(0.18f));
  };
  if (second)
    paint(color, -1, 0), paint(*second, 0, 1);
  else
    bare(facets, shape, center, half, color);
}

// Has no dark edge or setting, so the facets reach the full width and the flat middle takes half
// of it.
void Stones::bare(Facets& facets, const Polygon& shape, Vec2 center, float half_width, Color color) {
  const Polygon outer = placed(shape, center, half_width), inner = placed(shape, center, half_width * 0.5f);
  facets.fill(outer, center, color);
  facets.bevel(outer, inner, Ramp::stone(color), 1);
  facets.fill(inner, center, color.lightened(0.18f));
}

// Scales each axis by itself, so an emblem can be wider than its cut; the lowest point reaches
// 1.02 of the half height.
Polygon Stones::emblem_outline(Vec2 center, Vec2 half) {
  static const Polygon CREST = mirrored({{0, -1}, {0.5f, -0.34f}, {1, -0.62f}, {0.82f, 0.42f}, {0, 1.02f}});
  Polygon outline;
  for (Vec2 p : CREST) outline.push_back(center + p * half);
  return outline;
}

void Stones::emblem(Facets& facets, Vec2 center, Vec2 half, Color color, Color accent, int pips, EmblemPart part) {
  const auto at = [&](float scale) { return emblem_outline(center, half * scale); };
  const auto draws = [&](EmblemPart one) { return part == EmblemPart::all || part == one; };
  if (draws(EmblemPart::ring)) {
    // This fill spans the whole crest, not just the ring. When the parts are separate pictures,
    // the ring has to lie beneath the core and the pips or it would hide them.
    facets.fill(at(1.16f), center, Livery::CUT);
    facets.bevel(at(1), at(0.78f), Ramp::metal(color), 1);
  }
  if (draws(EmblemPart::core)) {
    facets.fill(at(0.78f), center, color.mixed(DARK, 0.6f));
    facets.glow(at(0.7f), center, color.with_alpha(0.6f));
  }
  // The row is centered for odd and even counts: three pips stand at -1, 0 and 1 steps, two at
  // -0.5 and 0.5. A count of zero or less draws none.
  const float step = half.x * 0.3f;
  for (int i = 0; i < pips && draws(EmblemPart::pips); ++i)
    diamond(facets, center + Vec2{step * (i - (pips - 1) / 2.0f), half.y * 0.12f}, half.x * 0.13f, Ramp::metal(accent));
}

// Names must match exactly; any other icon becomes a plain disc, smaller than the given radius.
void Stones::sign(Facets& facets, std::string_view icon, Vec2 center, float radius) {
  static const Polygon STAR = star(10, 1, 0.46f);
  static const Polygon CARD = {{-0.62f, -0.9f}, {0.62f, -0.9f}, {0.62f, 0.9f}, {-0.62f, 0.9f}};
  if (icon == "Heart")
    facets.fill(placed(outline(StoneCut::health), center, radius), center, Color::hex("ff5a6a"));
  else if (icon == "Star")
    facets.fill(placed(STAR, center, radius), center, Color::hex("ff9f43"));
  else if (icon == "Shield")
    facets.fill(placed(outline(StoneCut::shield), center, radius), center, Color::hex("5fa8ff"));
  else if (icon == "Rectangle")
    facets.fill(placed(CARD, center, radius), Color::hex("f58cff"));
  else
    facets.disc(center, radius * 0.62f, Color::hex("ffe9a8"));
}

}  // namespace qm
