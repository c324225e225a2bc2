/*
 * Shows a menu entry from two ready-made textures, one in ink and one in color, instead of drawing
 * all its layers in every frame. `paint` measures the face in pixels and drops outdated textures;
 * `_face` composes each one when it is first needed. `raise` moves `_lit` between 0 and 1, and
 * `draw` uses it to uncover the colored face from below. Until `paint` has run with a real size,
 * nothing is drawn. Art that arrives late starts the same path again.
 */
#include "ui/menu/entry_card.h"

#include <array>
#include <cmath>
#include <utility>

#include "cardkit/card_kit.h"
#include "cardkit/livery.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/cards/art_variant.h"
#include "ui/cards/card_art.h"
#include "ui/cards/card_view.h"
#include "ui/menu/menu_layouts.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float AROUND = 30;  // room for shadow and glow
constexpr float SCOOP = 15, METAL = 2, RIDGE = 6, FRAME = 10;
constexpr double COLOR_TIME = 0.18;

// A box whose corners are scooped out, moved inward from its outline. Always the same number of points, clockwise.
Polygon scooped(const Rect& box, float inward) {
  // Each scoop is an arc around the box's corner, cut off where it meets the sides moved inward.
  // At `inward` 0 it is a full quarter circle of radius 15; at 10 the radius is 25 and the arc
  // runs from about 66 to 24 degrees. Four corners of 7 points make 28, so two outlines match
  // point for point in a bevel.
  constexpr int STEPS = 6;
  const float radius = SCOOP + inward, from = std::acos(inward / radius), to = std::asin(inward / radius);
  const std::array<std::pair<Vec2, Vec2>, 4> corners = {{{box.position, {1, 1}},
                                                         {{box.right(), box.top()}, {-1, 1}},
                                                         {box.end(), {-1, -1}},
                                                         {{box.left(), box.bottom()}, {1, -1}}}};
  Polygon outline;
  for (const auto& [corner, side] : corners)
    for (int i = 0; i <= STEPS; ++i) {
      const float share = static_cast<float>(i) / STEPS;
      // Two of the corners are mirrored an odd number of times, so their arcs run backward to keep
      // the outline clockwise.
      const float angle = side.x * side.y > 0 ? from + (to - from) * share : to + (from - to) * share;
      outline.push_back(corner + Vec2(std::cos(angle), std::sin(angle)) * radius * side);
    }
  return outline;
}

void draw_ground(Canvas& canvas, const Rect& box, bool lit) {
  FlatStyle shadow;
  shadow.fill = Livery::CUT;
  shadow.radius = SCOOP;
  shadow.shadow_color = lit ? Palette::GLOW.with_alpha(0.6f) : Color(0, 0, 0, 0.6f);
  shadow.shadow_size = lit ? 22 : 12;
  shadow.shadow_offset = lit ? Vec2() : Vec2(2, 5);
  // Shrunk so that the round corners stay out of the scoops: they come no nearer than about 16.8
  // to the box's corner, and the scoop's radius is 15.
  shadow.draw(canvas, box.grown(-SCOOP / 2));
  canvas.polygon(scooped(box, 0), Livery::CUT);
}

void draw_art(Canvas& canvas, const Rect& box, const TextureRef& art) {
  const Rect crop = CardArt::crop(art->size(), box.size);
  // `box` is the area within the frame. Growing it back before scooping gives the same curve as
  // the frame's inner edge, so no gap shows between them.
  const Polygon outline = scooped(box.grown(FRAME), FRAME);
  std::vector<Vec2> uvs;
  for (const Vec2 point : outline)
    uvs.push_back((crop.position + (point - box.position) / box.size * crop.size) / art->size());
  canvas.polygon(outline, uvs, art);
}

// Night at the foot, where the name stands; the frame; a gold stud above.
void draw_frame(Canvas& canvas, const Rect& box, bool lit) {
  const Rect inner = box.grown(-FRAME);
  const float dusk = inner.top() + inner.size.y * 0.5f, night = inner.top() + inner.size.y * 0.78f;
  const Color none = Livery::NIGHT.with_alpha(0), deep = Livery::NIGHT.with_alpha(0.94f);
  canvas.polygon({{inner.left(), dusk}, {inner.right(), dusk}, {inner.right(), night}, {inner.left(), night}},
                 {none, none, deep, deep});
  Facets facets(canvas);
  Polygon foot;
  // Points above the line are pulled down onto it, which leaves the lower part of the outline with
  // its scooped corners.
  for (const Vec2 point : scooped(box, FRAME)) foot.push_back({point.x, std::max(point.y, night)});
  facets.fill(foot, {inner.center().x, night}, deep);
  const Ramp& metal = lit ? Livery::gold() : Livery::of("veil").ramp;
  facets.bevel(scooped(box, METAL), scooped(box, RIDGE), metal, 1);
  facets.bevel(scooped(box, RIDGE), scooped(box, FRAME - 1), metal, -1);
  facets.canvas().polyline(scooped(box, FRAME), Livery::CUT, 2, true);
  const Vec2 stud(box.center().x, box.top() + RIDGE);
  const auto diamond = [&](float half) {
    return Polygon{{stud.x, stud.y - half}, {stud.x + half, stud.y}, {stud.x, stud.y + half}, {stud.x - half, stud.y}};
  };
  facets.fill(diamond(12), Livery::CUT);
  facets.pyramid(diamond(9), stud, Livery::gold());
}

MaterialRef violet_inks() {
  constexpr Color INKS[] = {Color::hex("0a0624"), Color::hex("2b1a72"), Color::hex("6c4cce"), Color::hex("cdb2fa"),
                            Color::hex("fff8de")};
  const MaterialRef material = Fx::material("figure");
  for (size_t i = 0; i < std::size(INKS); ++i) material->set("ink_" + std::to_string(i), INKS[i]);
  material->set("inked", 1.0f);
  return material;
}

}  // namespace

EntryCard::EntryCard(CardRef picture, std::string title, bool primary)
    : _card(picture), _title(MenuLayouts::two_lines(title)), _primary(primary) {
  name = "EntryCard";
  pointer = Pointer::ignore;
  cover();
  _load();
}

void EntryCard::_load() {
  _art = ArtVariant::load_texture(ArtVariant::art_path(_card));
  // Until the art is there, the faces are composed without it. The callback clears `_painted`, or
  // `paint` would find the size unchanged and keep those faces.
  if (!_art) ArtVariant::when_ready(_card, *this, [this](const std::string&) { _load(), _painted = {}, paint(); });
}

void EntryCard::paint() {
  // Counts the margin and the scale on screen: a card of 200 by 300 at 1.5 pixels a unit and scale
  // 1 gives 260 by 360 units, or 390 by 540 pixels.
  const Vec2 pixels = (size() + Vec2(AROUND, AROUND) * 2) * Stage::get().pixels_a_unit() * global_transform().scale().x;
  if (pixels == _painted || size().x < 1) return;
  _painted = pixels;
  for (TextureRef& face : _faces) face = nullptr;
  redraw();
}

// Has an effect only after `paint`, since `_face` composes nothing without a size.
void EntryCard::prepare() { _face(true); }

const TextureRef& EntryCard::_face(bool lit) {
  if (!_faces[lit] && _painted.x > 0) _faces[lit] = _compose(lit);
  return _faces[lit];
}

// Builds a short-lived tree of controls, renders it to a texture and lets it go on return. The
// layers are separate controls so that tint or inks touch the art alone, not the frame or the
// name.
TextureRef EntryCard::_compose(bool lit) const {
  const Vec2 whole = size() + Vec2(AROUND, AROUND) * 2;
  const Rect box({AROUND, AROUND}, size());
  Control card;
  const auto add_part = [&](std::function<void(Canvas&)> draw) -> Control& {
    Control& part = card.add<Control>();
    part.cover();
    part.on_draw.connect(std::move(draw));
    return part;
  };
  add_part([=](Canvas& canvas) { draw_ground(canvas, box, lit); });
  if (_art) {
    const std::string path = ArtVariant::art_path(_card);
    // Packed art is loaded at the width it takes up in pixels, without the margin: 390 / 260 * 200
    // = 300 in the example at `paint`.
    const TextureRef fitting =
        ArtVariant::is_packed(path) ? CardKit::load_tex(path, _painted.x / whole.x * size().x) : _art;
    Control& art = add_part([=](Canvas& canvas) { draw_art(canvas, box.grown(-FRAME), fitting); });
    if (lit)
      art.tint = {1.22f, 1.18f, 1.12f};
    else
      art.material = violet_inks();
  }
  add_part([=](Canvas& canvas) { draw_frame(canvas, box, lit); });

  const float largest = TouchKit::scaled_whole(_primary ? 30 : 24), room = size().x - 2 * FRAME - 8;
  const FontRef font = GlyphFonts::display_font(GlyphFonts::TITLE_WEIGHT);
  // Shrinks a step at a time until the name fits, but stops at 10 even if it is still too wide.
  // Without a font the largest size stays.
  float text_size = largest;
  while (font && text_size > 10 && font->measure(_title, text_size).x > room) --text_size;
  Label& title = card.adopt(
      UITheme::text_label(_title, text_size, lit ? UITheme::ACCENT : Color(1, 1, 1), GlyphFonts::TITLE_WEIGHT));
  title.override_color("outline_color", {0, 0, 0, 0.8f});
  title.override_number("outline_size", 5);
  title.set_align(Align::center, Align::center);
  title.set_rect({{AROUND, AROUND + size().y * 0.76f}, {size().x, size().y * 0.2f}});
  return compose(card, whole, _painted);
}

void EntryCard::raise(bool on) {
  // The setter also asks for a redraw, so tween and jump share it. Outside the tree, or with
  // tweens off, the value jumps to its end.
  const Property<float> lit = {[this] { return _lit; }, [this](float value) { _lit = value, redraw(); }};
  if (Fx::tweens_on() && in_tree())
    tween(*this).to(COLOR_TIME, lit, on ? 1.0f : 0.0f);
  else
    lit.set(on ? 1.0f : 0.0f);
}

void EntryCard::draw(Canvas& canvas) {
  if (_painted.x <= 0) return;
  const Rect place({-AROUND, -AROUND}, size() + Vec2(AROUND, AROUND) * 2);
  // The ink face is skipped once color covers it all, and the colored one is not composed before
  // it is needed.
  if (_lit < 1) canvas.picture(_face(false), place);
  if (_lit <= 0) return;
  const float hidden = 1 - _lit;
  const Vec2 source = _face(true)->size();
  // Cuts the same share from target and source, so the picture stays still while its edge rises.
  // At `_lit` 0.25 the lowest quarter is in color: of 540 source pixels, those from 405 down.
  canvas.picture_part(_face(true),
                      {place.position + Vec2(0, place.size.y * hidden), {place.size.x, place.size.y * _lit}},
                      {{0, source.y * hidden}, {source.x, source.y * _lit}});
}

}  // namespace qm
