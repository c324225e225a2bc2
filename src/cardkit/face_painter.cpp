// The lower layers of a face: its art, the grounds behind texts, the frame and the back. face_elements.cpp draws the
// elements above them.
#include "cardkit/face_painter.h"

#include <cmath>

#include "base/text.h"
#include "cardkit/card_geometry.h"
#include "cardkit/card_kit.h"
#include "cardkit/finish.h"
#include "cardkit/stones.h"

namespace qm {

namespace {

constexpr Color SHADOW = Color::hex("05030c"), ENAMEL_DARK = Color::hex("140b22"), ENAMEL_NIGHT = Color::hex("0c0718");
constexpr Color SMOKED_ART = Color::hex("05030c"), LAMPLIGHT = Color::hex("fff4dc"), SUNKEN = Color::hex("0a0210");
constexpr float ART_EDGE = 4.5f;                                      // how far inside the outline art and grounds end
constexpr float GABLE = 17.57f, NAME_TOP = 83.4f, NAME_FOOT = 92.6f;  // heights of the bars of the detail layout
constexpr Vec2 FIRST_PLATE{13.5f, 104.8f}, LAST_PLATE{86.5f, 117.8f};
constexpr float PLATE_TIP = 4;

Polygon whole_card() { return {{0, 0}, {100, 0}, CardGeometry::UNITS, {0, CardGeometry::UNITS.y}}; }

}  // namespace

// The look is kept by reference, so it must outlive the painter. The layout is shared and held, so
// forgetting the stored layouts doesn't disturb a painter that exists.
FacePainter::FacePainter(const FaceLook& look, FacePart part, float card_width)
    : _look(look),
      _part(part),
      _card_width(card_width),
      _layout(FaceLayout::of(look.skin, *look.manifest, look.layout)),
      _livery(Livery::of(get_text(look.info, "element"))) {
  for (Vec2 point : CardKit::outline(_layout->frame_style)) _outline.push_back(CardGeometry::point_to_unit(point));
}

std::unique_ptr<Control> FacePainter::make(const FaceLook& look, FacePart part, float card_width) {
  const Json& layers = get_list(*look.manifest, "layers");
  // One painter is enough for a back, for a single part, or for a face on which no layer's finish
  // changes the art. A single layer still gets its material below, if it is cut to the outline.
  const bool plain =
      look.back || part.layer != FacePart::ALL || std::none_of(layers.begin(), layers.end(), Finish::changes);
  if (plain) {
    auto painter = std::make_unique<FacePainter>(look, part, card_width);
    if (part.layer >= 0 && part.cut) painter->material = Finish::of_layer(layers[part.layer]);
    return painter;
  }
  // Children are added from back to front: the ground, the layers below the frame, the cover, the
  // layers above it. With layers 0, 1 and 2, of which only 1 is above the frame, the order is
  // ground, 0, 2, cover, 1.
  auto stack = std::make_unique<Control>();
  const auto add = [&](FacePart one) -> FacePainter& {
    auto& painter = stack->add<FacePainter>(look, one, card_width);
    painter.set_size(area());
    return painter;
  };
  add({FacePart::GROUND});
  for (int above = 0; above < 2; ++above) {
    for (size_t i = 0; i < layers.size(); ++i) {
      if (get_bool(layers[i], "above_frame") != (above == 1)) continue;
      FacePainter& painter = add({static_cast<int>(i), true});
      painter.material = Finish::of_layer(layers[i]);
    }
    if (above == 0) add({FacePart::COVER});
  }
  return stack;
}

Vec2 FacePainter::area() { return CardGeometry::UNITS * CardGeometry::WITH_MARGINS; }

void FacePainter::draw(Canvas& canvas) {
  // Moves the origin to the card's upper left corner, so that the drawing below can count from 0,
  // 0 while stones that hang over the edge still fall within the margins.
  canvas.transform(Transform2D::moved(CardGeometry::UNITS * CardGeometry::MARGIN));
  Facets facets(canvas);
  if (_look.back) return _back(facets);
  if (_part.layer >= 0) return _art(facets, _part.layer);
  if (_part.layer == FacePart::GROUND) return facets.fill(inset(_outline, -0.3f), SHADOW);
  // For a cover this is false: the ground and the layers have painters of their own in the stack,
  // and only the grounds behind texts, the frame and the elements are drawn here.
  const bool all = _part.layer == FacePart::ALL;
  if (all) facets.fill(inset(_outline, -0.3f), SHADOW);
  const Json& layers = get_list(*_look.manifest, "layers");
  for (size_t i = 0; all && i < layers.size(); ++i)
    if (!get_bool(layers[i], "above_frame")) _art(facets, i);
  if (_layout->full_art)
    _full_art_ground(facets);
  else
    _detail_ground(facets);
  _frame(facets);
  for (size_t i = 0; all && i < layers.size(); ++i)
    if (get_bool(layers[i], "above_frame")) _art(facets, i);
  _elements(facets);
}

// ---- Art ----

Vec2 FacePainter::fit_of(Vec2 size) {
  // A picture without a size counts as fitting exactly, which also avoids a division by zero. One
  // twice as wide in proportion as the card gives 0.5, 1: half its width shows, at full height.
  if (size.x <= 0 || size.y <= 0) return {1, 1};
  const float card = CardGeometry::UNITS.x / CardGeometry::UNITS.y, picture = size.x / size.y;
  return picture > card ? Vec2{card / picture, 1} : Vec2{1, picture / card};
}

// Scaling keeps the middle of the picture in the middle of the card. If the picture fits exactly,
// scale 2 without an offset gives step 0.5 and from 0.25, so the card shows 0.25 to 0.75. An
// offset of 0.1 at scale 1 gives from -0.1, which moves the picture right by a tenth of the card.
FacePainter::Placed FacePainter::place_of(const Json& layer, Vec2 picture_size) {
  const LayerPlace written = LayerPlace::of(layer), place = written.on ? written : LayerPlace();
  // A side closer to zero than 0.01 becomes 0.01, because the step is divided by it. Larger
  // negative values pass and mirror the picture.
  Vec2 scale = place.scale;
  for (float* side : {&scale.x, &scale.y})
    if (std::abs(*side) < 0.01f) *side = 0.01f;
  const Vec2 step = fit_of(picture_size) / scale;
  return {Vec2{0.5f, 0.5f} - (Vec2{0.5f, 0.5f} + place.offset) * step, step};
}

void FacePainter::_art(Facets& facets, size_t index) {
  const Json& layer = get_list(*_look.manifest, "layers")[index];
  if (Finish::is_overlay(layer)) return _overlay(facets);
  // The list of art may be shorter than the list of layers; a layer without a picture draws
  // nothing.
  const TextureRef picture = index < _look.art.size() ? CardKit::load_tex(_look.art[index], _card_width) : nullptr;
  if (!picture) return;
  const Placed placed = place_of(layer, picture->size());
  // A layer that moves alone is cut to the outline when it is shown.
  const bool whole = _part.layer >= 0 && !_part.cut;
  // For a layer below the frame, 3.4 puts the cut edge under the dark ring that _frame draws from
  // 3.2 to 4.5, so no gap shows between art and metal.
  const Polygon shape = whole ? whole_card() : inset(_outline, 3.4f);
  std::vector<Vertex> triangles;
  const auto corner = [&](Vec2 unit) {
    triangles.push_back({unit, placed.from + CardGeometry::unit_to_share(unit) * placed.step, {1, 1, 1}});
  };
  // A fan from the first corner, which covers the shape correctly only while the outline is
  // convex.
  for (size_t i = 2; i < shape.size(); ++i) corner(shape[0]), corner(shape[i - 1]), corner(shape[i]);
  facets.canvas().triangles(triangles, picture);
}

void FacePainter::_overlay(Facets& facets) {
  // An overlay has no picture, so without a material these triangles would be plain white. Its uv
  // runs over the card itself, not over a placed picture.
  if (!material) return;
  std::vector<Vertex> triangles;
  const Polygon shape = inset(_outline, 3.4f);
  for (size_t i = 2; i < shape.size(); ++i)
    for (Vec2 unit : {shape[0], shape[i - 1], shape[i]})
      triangles.push_back({unit, CardGeometry::unit_to_share(unit), {1, 1, 1}});
  facets.canvas().triangles(triangles);
}

// ---- Grounds ----

void FacePainter::_bar(Facets& facets, float y, float left, float right) {
  // Both strips are centered on y: at 83.4 the dark one reaches from 82.49 to 84.31 and the
  // hairline from 83.09 to 83.71.
  facets.rect({left, y - 0.91f, right - left, 1.82f}, Livery::CUT);
  facets.rect({left, y - 0.31f, right - left, 0.62f}, Livery::HAIRLINE);
}

// The art stays visible between GABLE and NAME_TOP, darkened only near both ends. The bars come
// last because they cover the seams where the fields meet.
void FacePainter::_detail_ground(Facets& facets) {
  const Polygon field = inset(_outline, ART_EDGE);
  const Color enamel = _livery.enamel;
  // Nothing is painted outside the first and last stop, so this shadow ends 9 units below the
  // gable and leaves the art beneath it untouched.
  facets.shade(field, {{GABLE, SMOKED_ART.with_alpha(0.6f)}, {GABLE + 9, SMOKED_ART.with_alpha(0)}});
  facets.shade(field, {{NAME_TOP - 7, Livery::NIGHT.with_alpha(0)}, {NAME_TOP, Livery::NIGHT.with_alpha(0.7f)}});

  facets.fill(between(field, 0, GABLE), enamel.mixed(ENAMEL_NIGHT, 0.5f));
  // The dark mark lies half a unit lower than the bright one that follows, and its visible rim
  // makes the mark look raised.
  _mark(facets, {50, 13.7f}, 7.4f, Livery::CUT.with_alpha(0.8f));
  _mark(facets, {50, 13.2f}, 7.4f, _livery.metal.lightened(0.5f));

  facets.shade(field, {{NAME_TOP, enamel.mixed(ENAMEL_DARK, 0.05f)},
                       {(NAME_TOP + NAME_FOOT) / 2, enamel.mixed(ENAMEL_DARK, 0.34f)},
                       {NAME_FOOT, enamel.mixed(ENAMEL_NIGHT, 0.62f)}});
  facets.shade(
      field, {{NAME_FOOT, Color::hex("1e1838").mixed(enamel, 0.26f)}, {138, Color::hex("0b0817").mixed(enamel, 0.1f)}});
  _engraving(facets);
  _bar(facets, GABLE, 21, 79), _bar(facets, NAME_TOP, 8.6f, 91.4f), _bar(facets, NAME_FOOT, 8.6f, 91.4f);
}

void FacePainter::_engraving(Facets& facets) {
  const Polygon field = inset(_outline, ART_EDGE + 0.2f);
  for (int k = 0; k <= 14; ++k) {
    const auto height = [k](float x) {
      // The waves lie 3.2 apart, from about 95.6 for k = 0 to 140.4 for k = 14, and each swings by
      // at most 1.7 around its height.
      return 94 + 3.2f * (k + 0.5f) + 1.7f * std::sin(0.125f * x + 0.52f * k) * std::cos(0.03f * x + 0.2f * k);
    };
    Polygon wave;
    for (float x = 8; x <= 92; x += 3) {
      // Drops the points that lie outside the field. Where the field doesn't reach this height at
      // all, left is greater than right and no point passes.
      const auto [left, right] = span_at(field, height(x));
      if (x >= left && x <= right) wave.push_back({x, height(x)});
    }
    if (wave.size() > 1) facets.line(wave, 0.28f, _livery.metal.with_alpha(0.13f));
  }
  _mark(facets, {50, 110}, 35, _livery.metal.with_alpha(0.085f));
  // All that follows is the nib and its strokes, so a card with a mastery value ends here with
  // waves and mark alone.
  if (!_value("mastery").empty()) return;

  // The nib of a pen
  const Color ink = _livery.metal.with_alpha(0.34f);
  const Polygon nib = {{50, 124.8f}, {53.1f, 130.6f}, {50, 136.4f}, {46.9f, 130.6f}};
  facets.fill(nib, _livery.metal.with_alpha(0.26f));
  facets.line({nib[0], nib[1], nib[2], nib[3], nib[0]}, 0.3f, ink);
  facets.disc({50, 129.4f}, 0.85f, _livery.metal.with_alpha(0.4f));
  facets.line({{50, 129.4f}, {50, 134.6f}}, 0.35f, ink);
  for (float side : {-1.0f, 1.0f}) {
    Polygon stroke;
    for (int i = 0; i <= 14; ++i) {
      const float t = i / 14.0f;
      const Vec2 a{3.6f, 129.4f}, b{10, 124.2f}, c{24.5f, 127.4f};
      // A quadratic curve from a to c, pulled toward b. At t = 0.5 it passes 12.025, 126.3, which
      // lands at x = 62.025 on the right and 37.975 on the left.
      const Vec2 at = a.lerp(b, t).lerp(b.lerp(c, t), t);
      stroke.push_back({50 + side * at.x, at.y});
    }
    facets.line(stroke, 0.45f, ink);
  }
}

void FacePainter::_full_art_ground(Facets& facets) {
  const FaceElement* name = _layout->element("name");
  if (!name || !name->visible) return;  // characters carry no name here, and keep their picture whole
  constexpr float TO = 144;
  // The middle stop lies 45% of the way down to TO: in the hand, night starts at 42 and reaches
  // 0.72 at 87.9.
  const float from = _layout->night_from;
  facets.shade(inset(_outline, ART_EDGE), {{from, Livery::NIGHT.with_alpha(0)},
                                           {from + (TO - from) * 0.45f, Livery::NIGHT.with_alpha(0.72f)},
                                           {TO, Livery::NIGHT.with_alpha(0.94f)}});
  // The darkening above serves names in small layouts too, but those have `plate` off and stop
  // here.
  if (!_look.name || !_layout->plate) return;
  // The plate is a flat hexagon with its tips at half height, 111.3. Its corners run clockwise on
  // the screen, as inset needs to tell inside from outside.
  const float middle = (FIRST_PLATE.y + LAST_PLATE.y) / 2;
  const Polygon plate = {
      {FIRST_PLATE.x, middle}, {FIRST_PLATE.x + PLATE_TIP, FIRST_PLATE.y}, {LAST_PLATE.x - PLATE_TIP, FIRST_PLATE.y},
      {LAST_PLATE.x, middle},  {LAST_PLATE.x - PLATE_TIP, LAST_PLATE.y},   {FIRST_PLATE.x + PLATE_TIP, LAST_PLATE.y}};
  // A negative inset grows the plate, so a dark rim of 0.9 remains around it once the shaded plate
  // is drawn on top.
  facets.fill(inset(plate, -0.9f), Livery::CUT);
  facets.shade(plate, {{FIRST_PLATE.y, _livery.enamel.mixed(ENAMEL_DARK, 0.12f)},
                       {LAST_PLATE.y, _livery.enamel.mixed(Livery::NIGHT, 0.7f)}});
  facets.ring(inset(plate, -0.3f), inset(plate, 0.3f), Livery::HAIRLINE);
}

// ---- Metal ----

void FacePainter::_mark(Facets& facets, Vec2 center, float width, Color color) {
  if (_livery.mark) facets.canvas().picture(_livery.mark, {center - Vec2{width, width} / 2, {width, width}}, color);
}

// Distances count inward from the outline. Two bevels with opposite signs meet at 2.1 and form a
// ridge, and the pale ring from 1.96 to 2.24 covers their joint. The studs and stones come last
// because they sit on the metal.
void FacePainter::_frame(Facets& facets) {
  const auto at = [&](float d) { return inset(_outline, d); };
  const Json& style = _layout->frame_style;
  const bool trimmed = get_bool(style, "trim");
  const Ramp trim = Ramp::metal(_color(style, "trim_color", Livery::GOLD));
  facets.ring(at(-0.3f), at(0.36f), SHADOW);
  facets.ring(at(3.2f), at(ART_EDGE), Livery::CUT);
  facets.bevel(at(0.35f), at(2.1f), trimmed ? trim : _livery.ramp, 1);
  facets.bevel(at(2.1f), at(3.3f), _livery.ramp, -1);
  facets.ring(at(1.96f), at(2.24f), _livery.metal.lightened(0.8f).with_alpha(0.75f));
  facets.ring(at(ART_EDGE - 0.16f), at(ART_EDGE + 0.26f), Livery::HAIRLINE.with_alpha(0.92f));
  // The light is spread from the second outline point down to 142.2. If that point is at 2.2, the
  // height is 140: the lamplight fades out at 47 and the darkening begins at 89.
  const float top = _outline[1].y, height = 142.2f - top;
  facets.shade_ring(at(0.3f), at(3.3f),
                    {{top, LAMPLIGHT.with_alpha(0.22f)},
                     {top + height * 0.32f, LAMPLIGHT.with_alpha(0)},
                     {top + height * 0.62f, SUNKEN.with_alpha(0)},
                     {top + height, SUNKEN.with_alpha(0.34f)}});

  Stones::diamond(facets, TOP_STUD.at, TOP_STUD.half, _livery.ramp);
  Stones::diamond(facets, SIDE_STUD.at, SIDE_STUD.half, Livery::gold());
  if (get_bool(style, "gems")) {
    const Color gem = _color(style, "gem_color", Color::hex("9fe8ff"));
    for (Vec2 center : {Vec2{7, 60}, Vec2{93, 60}, Vec2{7, 96}, Vec2{93, 96}, Vec2{27, 14.2f}, Vec2{73, 14.2f}})
      Stones::rarity(facets, center, 5, gem);
  }
  Stones::rarity(facets, RARITY_STONE.at, RARITY_STONE.half * 2, CardKit::rarity_color(_look.rarity));
}

void FacePainter::_back(Facets& facets) {
  const auto at = [&](float d) { return inset(_outline, d); };
  const Json& layers = get_list(*_look.manifest, "layers");
  const Json* design = &get_record(*_look.manifest, "back_style");
  // Each layer with a design of its own replaces the one before, so the last such layer wins; the
  // manifest's own style serves only if there is none.
  for (const Json& layer : layers)
    if (const Json* own = qm::find(layer, "back_design"); own && own->is_object()) design = own;
  const Color a = _color(*design, "color_a", Color::hex("080d1c")),
              b = _color(*design, "color_b", Color::hex("17264d"));
  const Color accent = _color(*design, "accent", Color::hex("597ab3"));

  facets.fill(at(-0.3f), SHADOW);
  facets.shade(at(3), {{0, b}, {73, b.mixed(a, 0.5f)}, {146, a}});
  bool painted = false;
  for (size_t i = 0; i < layers.size() && i < _look.art.size(); ++i) {
    const TextureRef picture = CardKit::load_tex(_look.art[i]);
    if (!picture) continue;
    const Placed placed = place_of(layers[i], picture->size());
    std::vector<Vec2> uvs;
    // One uv for each corner, in the same order as the outline passed to `polygon`; both must use
    // the same inset, or the picture would be distorted.
    for (Vec2 unit : at(3)) uvs.push_back(placed.from + CardGeometry::unit_to_share(unit) * placed.step);
    facets.canvas().polygon(at(3), uvs, picture);
    painted = true;
  }
  if (!painted) {  // rings of light around the nib
    // Each ring lies 6 units further in and is fainter: the last, i = 4, runs from 33 to 33.5 at
    // an alpha of 0.18.
    for (int i = 0; i < 5; ++i) facets.ring(at(9 + 6.0f * i), at(9.5f + 6.0f * i), accent.with_alpha(0.5f - 0.08f * i));
    Stones::rarity(facets, {50, 73.2f}, 17, accent);
  }
  facets.ring(at(-0.3f), at(0.36f), SHADOW);
  facets.ring(at(3), at(3.9f), Livery::CUT);
  facets.bevel(at(0.35f), at(2), Livery::gold(), 1);
  facets.bevel(at(2), at(3.1f), Livery::gold(), -1);
  facets.ring(at(4.7f), at(5.1f), Livery::HAIRLINE.with_alpha(0.92f));
  for (Vec2 corner : at(0.9f)) Stones::diamond(facets, corner, 2.9f, Livery::gold());
}

// ---- The record ----

std::string FacePainter::_value(std::string_view key) const {
  // The name comes from the look's title, even if the record has a "name" of its own. Otherwise
  // only strings and numbers give text; missing keys, null, booleans and lists give an empty
  // string.
  if (key == "name") return _look.title;
  const Json* value = qm::find(_look.info, key);
  if (!value || value->is_null()) return "";
  return value->is_string() ? value->get<std::string>() : value->is_number() ? number_text(value->get<double>()) : "";
}
// A string counts by its leading digits: "3+" gives 3, and text without any gives 0, as does a
// missing key.
int FacePainter::_number(std::string_view key) const {
  const Json* value = qm::find(_look.info, key);
  return !value               ? 0
         : value->is_string() ? std::atoi(value->get_ref<const std::string&>().c_str())
                              : static_cast<int>(get_int(_look.info, key));
}
// Inserted values aren't searched for braces again. With a cost of 3, "Pay {cost}!" becomes "Pay
// 3!"; an unknown key leaves nothing in its place, and from a brace that is never closed the text
// is kept as written.
std::string FacePainter::_fill_in(std::string_view text) const {
  std::string filled;
  while (!text.empty()) {
    const size_t open = text.find('{'), close = text.find('}', open);
    if (open == std::string_view::npos || close == std::string_view::npos) break;
    filled += text.substr(0, open);
    filled += _value(text.substr(open + 1, close - open - 1));
    text.remove_prefix(close + 1);
  }
  return filled + std::string(text);
}
// "@metal" is the faction's metal; "light" is how far the color is moved to white.
Color FacePainter::_color(const Json& record, std::string_view key, Color fallback) const {
  const std::string text = get_text(record, key);
  // A missing or unreadable color takes the fallback, and "light" is applied to the fallback as
  // well.
  const Color color = text == "@metal" ? _livery.metal : Color::parse(text).value_or(fallback);
  return color.lightened(static_cast<float>(get_real(record, "light")));
}

}  // namespace qm
