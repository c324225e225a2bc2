/*
 * Paints one rival in layers from back to front: crown, coin, padlock or tick, ring of focus,
 * caption. State and star count are taken from the won map in the constructor and stay fixed, so a
 * new result needs a new button. Selection, portrait and the number of lit stars may change later,
 * and each of these changes asks for a redraw. place_at has to follow a change of the map's size,
 * because it works out the sideways shift that draw gives to the caption.
 */
#include "ui/progress/conquest_node.h"

#include <algorithm>
#include <cmath>

#include "cardkit/livery.h"
#include "core/i18n.h"
#include "ui/cards/art_variant.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Height of the name plate, the width it adds to its text, and how far its pointed ends reach
// inwards.
constexpr float PLATE = 29, PLATE_MARGIN = 38, TIP = 9;

TextStyle caption_style(Color color) {
  return {.font = GlyphFonts::display_font(GlyphFonts::BUTTON_WEIGHT),
          .size = TouchKit::readable(TouchKit::scaled(16)),
          .color = color};
}

// Cuts the largest square out of the picture and shows it as a disc of 40 corners. The square sits
// a fifth of the way down the spare height, nearer the top than the middle: a picture of 400 x 600
// gives a side of 400 and a corner at (0, 40). Without a texture nothing is drawn.
void draw_portrait(Canvas& canvas, const TextureRef& portrait, Vec2 center, float radius, Color tint) {
  if (!portrait) return;
  constexpr int SIDES = 40;
  const Vec2 picture = portrait->size();
  const float side = std::min(picture.x, picture.y);
  const Vec2 corner(((picture.x - side) / 2), (picture.y - side) * 0.2f);
  Polygon disc;
  std::vector<Vec2> places;
  for (int i = 0; i < SIDES; ++i) {
    const float angle = 6.2831853f * static_cast<float>(i) / SIDES;
    const Vec2 way(std::cos(angle), std::sin(angle));
    disc.push_back(center + way * radius);
    // Moves the direction from -1..1 to 0..2, so that half the side scales it to the square, then
    // divides by the picture's size to get shares of it. At angle 0 the picture of 400 x 600 gives
    // (400, 240), which is (1, 0.4).
    places.push_back((corner + (way + Vec2(1, 1)) * (side / 2)) / picture);
  }
  canvas.polygon(disc, places, portrait, tint);
}

void draw_crown(Canvas& canvas, Vec2 center, float radius, Color metal) {
  const float half = radius * 0.44f, base = center.y - radius * 0.88f, high = radius * 0.42f;
  // x counts in half widths from the middle, y in crown heights upwards. With a radius of 50 the
  // foot lies 44 above the centre, still within the coin, and the middle tip about 69 above it,
  // outside the coin.
  const auto at = [&](float x, float y) { return Vec2(center.x + half * x, base - high * y); };
  const Polygon crown = {at(-0.86f, 0),  at(-1.1f, 0.92f), at(-0.5f, 0.5f), at(0, 1.18f),
                         at(0.5f, 0.5f), at(1.1f, 0.92f),  at(0.86f, 0)};
  canvas.polyline(crown, Livery::CUT, 6, true);
  const Color top = metal.lightened(0.3f), foot = metal.darkened(0.3f);
  // One color per corner, in the order of the points above: dark at the two feet, light at the
  // three tips, plain metal in the notches between.
  canvas.polygon(crown, {foot, top, metal, top, metal, top, foot});
}

}  // namespace

void draw_rival_coin(Canvas& canvas, const ConquestNode& node, std::string_view state, const TextureRef& portrait,
                     Vec2 center, float radius) {
  const bool locked = state == ConquestPath::LOCKED;
  const Ramp iron = Ramp::metal(Palette::IRON);
  const Livery& livery = Livery::of(node.region);
  // Gold for a beaten rival comes before everything else, then iron for a locked one; only an open
  // rival shows the metal of his region. The ring color below follows the same order and must be
  // changed together with it.
  const Ramp& metal = state == ConquestPath::WON ? Livery::gold() : locked ? iron : livery.ramp;
  const Color ring = state == ConquestPath::WON ? Livery::GOLD : locked ? Palette::IRON : livery.metal;
  canvas.disc(center + Vec2(0, 4), radius + 3, Color(0, 0, 0, 0.5f));
  canvas.disc(center, radius + 2, Livery::CUT);
  canvas.disc(center, radius - 4, ring.darkened(0.55f));
  // The portrait reaches one unit under the rim (radius less 8 against 9 for a boss, 6 against 7
  // for others), so no gap shows between them.
  draw_portrait(canvas, portrait, center, radius - (node.boss ? 8.0f : 6.0f),
                locked ? Color(0.4f, 0.4f, 0.5f) : Color(1, 1, 1));
  if (locked) canvas.disc(center, radius - 6, Color::hex("2a2750").with_alpha(0.55f));  // as in ink
  Facets facets(canvas);
  facets.bevel_band(center, radius, radius - (node.boss ? 9.0f : 7.0f), metal, 1);
  if (node.boss) facets.bevel_band(center, radius - 11, radius - 13.6f, metal, -1);
}

ConquestNodeButton::ConquestNodeButton(const ConquestNode& node, const WonMap& won)
    : node(node),
      state(ConquestPath::state_of(node.challenge, won)),
      stars(won.contains(node.challenge) ? won.at(node.challenge) : 0),
      _stars_shown(stars) {
  name = "Node_" + node.challenge;
  tooltip = tr(ConquestPath::text_key(node, "name"));
  const auto bare = std::make_shared<EmptyStyle>();
  for (const char* each : {"normal", "hover", "pressed", "hover_pressed", "disabled", "focus"})
    override_style(each, bare);
  // The ring in draw depends on hover and focus, so each of these changes has to ask for a new
  // picture.
  for (Signal<>* change : {&on_pointer_entered, &on_pointer_left, &on_focus_gained, &on_focus_lost})
    change->connect([this] { redraw(); });
  _load();
  const CardRef card = ConquestPath::portrait_card(node);
  // Until the art arrives the coin is drawn without a portrait; _load then fetches the texture and
  // redraws.
  if (!_portrait && ArtVariant::art_pending(card))
    ArtVariant::when_ready(card, *this, [this](const std::string&) { _load(); });
}

void ConquestNodeButton::_load() {
  _portrait = ArtVariant::load_texture(ArtVariant::art_path(ConquestPath::portrait_card(node)));
  redraw();
}

void ConquestNodeButton::set_selected(bool on) {
  // The screen calls this on every node at each choice, so only the nodes that really change are
  // redrawn.
  if (on == _selected) return;
  _selected = on;
  redraw();
}

void ConquestNodeButton::place_at(Vec2 center, float scale, float map_width) {
  const float side = (node.boss ? BOSS_SIZE : NODE_SIZE) * scale;
  set_rect({center - Vec2(side, side) / 2, {side, side}});
  // Half the width of the name plate and 8 units of air. Measuring needs no color, hence the empty
  // one.
  const float half = TextLayout(tooltip, caption_style({}), {}).size().x / 2 + PLATE_MARGIN / 2 + 8;
  // Pushes the caption inwards by as much as it would overhang. With half = 90 on a map 1000 wide,
  // a centre at 40 gives +50 and one at 960 gives -50; in between the shift is 0.
  _caption_shift = std::max(0.0f, half - center.x) - std::max(0.0f, center.x + half - map_width);
  redraw();
}

// ---- Drawing ----

void ConquestNodeButton::draw(Canvas& canvas) {
  const float radius = std::min(size().x, size().y) / 2;
  const Vec2 center = size() / 2;
  // The crown comes first, so that the coin covers its foot.
  if (node.boss) {
    const Color livery = Livery::of(node.region).metal;
    draw_crown(canvas, center, radius,
               state == ConquestPath::WON      ? Livery::GOLD
               : state == ConquestPath::LOCKED ? Palette::IRON
                                               : livery);
  }
  draw_rival_coin(canvas, node, state, _portrait, center, radius);
  _draw_mark(canvas, center, radius);
  // Focus and selection give the strong ring, the pointer alone a fainter one.
  if (has_focus() || _selected || hovered())
    canvas.circle(center, radius + 4, Color::hex("fffaf0").with_alpha(has_focus() || _selected ? 0.95f : 0.5f), 3);
  _draw_caption(canvas, {center.x + _caption_shift, center.y + radius + 2});
}

// A padlock, or the tick of a rival who is beaten.
void ConquestNodeButton::_draw_mark(Canvas& canvas, Vec2 center, float radius) const {
  if (state == ConquestPath::LOCKED) {
    const Color steel = Color::hex("dfe2f4");
    canvas.disc(center, 17, Livery::CUT.with_alpha(0.72f));
    canvas.arc(center - Vec2(0, 3), 5, 3.1415927f, 6.2831853f, steel, 2.6f);
    canvas.rounded_rect({center - Vec2(7.5f, 3), {15, 11}}, 2, steel);
  }
  if (state != ConquestPath::WON) return;
  // 0.68 on both axes is about 0.96 of the radius along the diagonal, so the badge sits on the rim
  // at the lower right.
  const Vec2 badge = center + Vec2(0.68f, 0.68f) * radius;
  const float size = radius * 0.25f;
  canvas.disc(badge, size + 3, Livery::CUT);
  canvas.disc(badge, size, ProgressUI::GOLD);
  canvas.polyline(
      {badge + Vec2(-0.45f, 0.02f) * size, badge + Vec2(-0.1f, 0.38f) * size, badge + Vec2(0.48f, -0.34f) * size},
      Livery::CUT, 2.8f, false, true);
}

void ConquestNodeButton::_draw_caption(Canvas& canvas, Vec2 top) const {
  const bool locked = state == ConquestPath::LOCKED;
  const TextStyle style = caption_style(locked ? UITheme::MUTED : UITheme::TEXT);
  const TextLayout text(tooltip, style, {});
  // A six-sided plate with a tip at the left and right. The wide dark outline goes under the fill
  // and the thin line over it.
  const auto plate = [&](Vec2 middle, Vec2 box, Color fill, Color line) {
    const Vec2 half = box / 2;
    const Polygon shape = {
        middle + Vec2(-half.x, 0), middle + Vec2(TIP - half.x, -half.y), middle + Vec2(half.x - TIP, -half.y),
        middle + Vec2(half.x, 0),  middle + Vec2(half.x - TIP, half.y),  middle + Vec2(TIP - half.x, half.y)};
    canvas.polyline(shape, Livery::CUT, 4, true);
    canvas.polygon(shape, fill);
    canvas.polyline(shape, line, 1.3f, true);
  };
  const Color enamel = locked ? Color::hex("0f0c20") : Livery::of(node.region).enamel.mixed(Livery::NIGHT, 0.5f);
  const Color line = locked ? Palette::DULL_IRON : Palette::OLD_GOLD;
  const Vec2 middle = top + Vec2(0, PLATE / 2);
  // The tab is drawn before the name plate, which covers its upper edge: their middles are 26
  // apart, while their half heights add up to 28. The tab ends 56 below the coin, within CAPTION.
  // The stars won decide whether there is a tab, _stars_shown how many of them are lit, so dark
  // stars can wait on it.
  if (stars > 0) {
    const Vec2 tab = middle + Vec2(0, PLATE - 3);
    plate(tab, {88, 27}, Livery::NIGHT, line);
    for (int i = 0; i < ConquestPath::STARS_PER_NODE; ++i) {
      const TextStyle star{.size = 20, .color = i < _stars_shown ? ProgressUI::STAR_ON : Color::hex("3a3866")};
      const TextLayout sign("★", star, {});
      // i - 1 places the signs at -21, 0 and 21, which centres a row of three.
      canvas.text(sign, tab + Vec2(21.0f * static_cast<float>(i - 1), 1) - sign.size() / 2, star);
    }
  }
  plate(middle, {text.size().x + PLATE_MARGIN, PLATE}, enamel, line);
  canvas.text(text, middle - text.size() / 2, style);
}

}  // namespace qm
