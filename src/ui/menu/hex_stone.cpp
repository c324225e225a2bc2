/*
 * Draws menu entries as cut stones and limits a button's pointer area to the hexagon. `HexArt`
 * listens to its button's pointer, focus and press signals and redraws on each of them. Its `draw`
 * takes the stone from `_cut`, which keeps a picture made by `StoneCutter` until the size or the
 * light changes; glow, press shade and emblem are added on each draw. The button's name picks both
 * the color and the emblem.
 */
#include "ui/menu/hex_stone.h"

#include <algorithm>
#include <cmath>

#include "cardkit/livery.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "scene/viewport.h"
#include "ui/menu/menu_table.h"
#include "ui/toolkit/ui_motion.h"

namespace qm {

namespace {

constexpr Color NIGHT = Color::hex("0a0418"), WARM = Color::hex("fff0bc");

// Entries are matched by their exact button name; an unknown name gets the pale blue at the end.
Color color_of(std::string_view entry) {
  constexpr std::pair<std::string_view, Color> COLORS[] = {
      {"DeckEditorButton", Color::hex("4a86e8")}, {"CollectionButton", Color::hex("35c4bf")},
      {"ShopButton", Color::hex("f0a030")},       {"MissionsButton", Color::hex("62c24e")},
      {"GlossaryButton", Color::hex("9a6ae6")},   {"ProfileButton", Color::hex("aab4d6")}};
  for (const auto& [name, color] : COLORS)
    if (name == entry) return color;
  return {0.6f, 0.72f, 0.95f};
}

// Where the six colors of a ramp sit: -1 is a face turned away from the light, 1 one that looks
// straight at it. Both ramps share these places.
constexpr std::array<float, 6> FACING = {-1, -0.5f, 0, 0.5f, 0.85f, 1};
const Ramp AMBER{FACING,
                 {Color::hex("7a3c08"), Color::hex("b8660f"), Color::hex("e89a26"), Color::hex("ffc858"),
                  Color::hex("ffe9a6"), Color::hex("fffbe6")}};
// The first three colors sink the stone's color into the night, the last three lighten or warm it,
// so one base color yields the whole range from shadow to glint.
Ramp stone_ramp(Color c) {
  return {FACING,
          {c.mixed(NIGHT, 0.86f), c.mixed(NIGHT, 0.68f), c.mixed(NIGHT, 0.34f), c.mixed(Color::hex("ffcf80"), 0.12f),
           c.lightened(0.3f).mixed(Color::hex("ffe0a0"), 0.4f), c.lightened(0.5f).mixed(Color::hex("ffe9b8"), 0.62f)}};
}

// Draws one stone. Facets need smoothed edges, so it is composed into a picture.
class StoneCutter {
 public:
  StoneCutter(Canvas& canvas, Vec2 middle, float radius, bool primary, Vec2 lamp)
      : _facets(canvas), _middle(middle), _radius(radius), _primary(primary), _lamp(lamp) {}

  // Paints from the outside in, each layer over the last: dark ground, gold setting, dark gap,
  // facets, flat top. The lines come last because they cover the seams between the fills.
  void cut(Color color) {
    constexpr float OUTER = 0.885f;
    const Ramp ramp = _primary ? AMBER : stone_ramp(color);
    _facets.fill(_corners(1), Livery::CUT);
    // Two bands with opposite signs: the outer one slopes outward, the inner one back inward, so
    // the gold reads as a raised ridge.
    _setting(0.985f, 0.945f, 1), _setting(0.945f, 0.905f, -1);
    _facets.fill(_corners(0.9f), Livery::CUT);
    const Polygon outer = _corners(OUTER), inner = _corners(INNER);
    for (int side = 0; side < 6; ++side)
      _cut_side(outer[side], outer[(side + 1) % 6], inner[side], inner[(side + 1) % 6], ramp);
    _polish(inner, color);
    Canvas& canvas = _facets.canvas();
    for (const float edge : {0.988f, 0.902f})
      canvas.polyline(_corners(edge), Livery::CUT, 2, true);  // gold ends smoothly
    for (int i = 0; i < 6; ++i) canvas.line(outer[i], inner[i], Color(1, 1, 1, RIDGE), 1);
    canvas.polyline(inner, _primary ? Color::hex("fffbe6") : color.lightened(0.55f).with_alpha(0.75f),
                    _primary ? 2 : 1.2f, true);
  }

 private:
  static constexpr float RIDGE = 0.22f, INNER = 0.69f;

  Polygon _corners(float share) const { return MenuTable::hex_points(_middle, _radius * share); }
  // How much a face at that place looks toward the light
  float _facing(Vec2 at, Vec2 normal) const {
    // The primary stone is the light itself and has no lamp to look at, so it uses a fixed
    // direction. Other stones measure from the place to the lamp, so the angle changes a little
    // across the stone.
    return normal.dot(_primary ? Facets::LAMP : (_middle + _lamp - at).normalized());
  }
  // With y growing downward, an edge from (0, 0) to (1, 0) gives (0, -1). That is outward only if
  // the corners run clockwise on the screen; the other order would swap light and shadow.
  static Vec2 _outward(Vec2 from, Vec2 to) {
    const Vec2 along = (to - from).normalized();
    return {along.y, -along.x};
  }
  void _setting(float from, float to, float sign) {
    const Polygon outer = _corners(from), inner = _corners(to);
    for (int i = 0; i < 6; ++i) {
      const Vec2 a = outer[i], b = outer[(i + 1) % 6];
      _facets.fill({a, b, inner[(i + 1) % 6], inner[i]},
                   Livery::gold().at(sign * _facing((a + b) / 2, _outward(a, b))));
    }
  }
  // Two facets that lean apart, and a small one where they leave room above the flat top.
  void _cut_side(Vec2 a, Vec2 b, Vec2 inner_a, Vec2 inner_b, const Ramp& ramp) {
    constexpr float LEAN = 8.5f * 3.14159265f / 180, RIDGE_END = 0.24f;
    // The ridge starts at the middle of the outer edge and ends 24% of the way out from the flat
    // top, which leaves the triangle for the small facet.
    const Vec2 edge = (a + b) / 2, top = (inner_a + inner_b) / 2, ridge = top.lerp(edge, RIDGE_END);
    const Vec2 out = _outward(a, b);
    const auto shade = [&](Vec2 at, float lean) { return ramp.at(_facing(at, out.rotated(lean))); };
    _facets.fill({a, edge, ridge, inner_a}, shade((a + edge) / 2, -LEAN));
    _facets.fill({edge, b, inner_b, ridge}, shade((edge + b) / 2, LEAN));
    // Squeezes -1 to 1 into 0 to 0.6, so the small facet never reaches the darkest or brightest
    // colors.
    _facets.fill({inner_a, ridge, inner_b}, ramp.at(0.3f + 0.3f * _facing(top, out)));
    _facets.line({edge, ridge}, 1, Color(1, 1, 1, RIDGE));
  }
  // The flat top is lit from within on the primary stone, on others from the lamp's side.
  void _polish(const Polygon& outline, Color color) {
    constexpr int RINGS = 8, PIECES = 6;
    const float reach = _radius * INNER;
    const Vec2 way = _lamp.normalized();
    const Color near = color.mixed(NIGHT, 0.4f).mixed(Color::hex("ffb84a"), 0.22f), far = color.mixed(NIGHT, 0.8f);
    const auto shade = [&](Vec2 at) {
      const Vec2 off = (at - _middle) / reach;
      // Maps the place along the lamp's direction from -1..1 to 0..1. The power keeps the light
      // near the lamp's side: the center gets 0.5^2.2, about 0.22, rather than half.
      if (!_primary) return far.mixed(near, std::pow(std::clamp(off.dot(way) / 2 + 0.5f, 0.0f, 1.0f), 2.2f));
      const float out = off.length();
      const Color heart = Color::hex("fff6cf"), body = Color::hex("ffd163"), rim = Color::hex("e59a2a");
      // A corner of the top lies at 1, so it gets (1 - 0.55) / 0.5 = 90% of the rim color.
      return out < 0.55f ? heart.mixed(body, out / 0.55f) : body.mixed(rim, std::min((out - 0.55f) / 0.5f, 1.0f));
    };
    // Colors are set at the vertices and blend between them, so the top is split into 6 * 8 * 6 =
    // 288 pieces to keep the curved shading smooth. In the innermost ring `a` and `b` both fall on
    // the middle, which leaves one of the two triangles empty.
    std::vector<Vertex> mesh;
    const auto at = [&](int side, float along, float out) {
      const Vec2 place = _middle.lerp(outline[side].lerp(outline[(side + 1) % 6], along), out);
      return Vertex{place, {}, shade(place)};
    };
    for (int side = 0; side < 6; ++side)
      for (int ring = 0; ring < RINGS; ++ring)
        for (int piece = 0; piece < PIECES; ++piece) {
          const float from = float(piece) / PIECES, to = float(piece + 1) / PIECES, in = float(ring) / RINGS,
                      out = float(ring + 1) / RINGS;
          const Vertex a = at(side, from, in), b = at(side, to, in), c = at(side, to, out), d = at(side, from, out);
          for (const Vertex& corner : {a, b, c, a, c, d}) mesh.push_back(corner);
        }
    _facets.canvas().triangles(mesh);
  }

  Facets _facets;
  const Vec2 _middle;
  const float _radius;
  const bool _primary;
  const Vec2 _lamp;
};

void draw_sign(Canvas& canvas, const std::string& entry, Vec2 middle, float radius, bool primary) {
  const Vec2 at = middle - Vec2(0, 0.27f * radius);
  if (primary) return MenuTable::draw_emblem(canvas, entry, at, 0.4f * radius, Color::hex("5c3f18"), 0.15f);
  MenuTable::draw_emblem(canvas, entry, at, 0.34f * radius, Livery::CUT, 0.2f);
  MenuTable::draw_emblem(canvas, entry, at, 0.34f * radius, color_of(entry).lightened(0.58f), 0.11f);
}

}  // namespace

// The hexagon stands on a point and fills the button's height. At a height of 100 the radius is
// 50: the sides lie 43.3 from the middle and reach 25 up and down, and from there the slanted
// edges run to the points at 50.
bool MenuHexButton::hit(Vec2 at) const {
  if (!six_sided) return Button::hit(at);
  const float radius = size().y / 2, x = std::abs(at.x - size().x / 2), y = std::abs(at.y - radius);
  return x <= radius * MenuTable::SQRT3 / 2 && y + x / MenuTable::SQRT3 <= radius;
}

HexArt::HexArt(Button& button) : _button(button) {
  name = NAME;
  pointer = Pointer::ignore;
  behind_parent = true;
  cover();
  for (Signal<>* change : {&button.on_pointer_entered, &button.on_pointer_left, &button.on_focus_gained,
                           &button.on_focus_lost, &button.on_down, &button.on_up})
    change->connect(*this, [this] { _answer(); });
}

void HexArt::light(bool primary, Vec2 lamp) {
  if (primary == _primary && lamp == _lamp) return;  // cutting it takes a moment
  // Dropping the picture makes the next `draw` cut the stone again in the new light.
  _primary = primary, _lamp = lamp, _stone = nullptr;
  redraw();
}

// On hover the stone moves toward the light, in place of the usual lift of buttons.
void HexArt::_answer() {
  constexpr float NEARER = 4;
  constexpr double TIME = 0.12;
  redraw();
  // The redraw above comes first because glow and shade must change even when nothing moves. The
  // size check also guards the division below.
  if (!UIMotion::enabled() || _primary || size().x <= 0) return;
  const bool over = _button.hovered();
  // Without hover the target is zero, which brings the stone back. The offset goes to the tween as
  // a share of the size: 4 units on a stone 100 wide are 0.04.
  const Vec2 way = over ? _lamp.normalized() * NEARER + Vec2(0, _button.pressed() ? 0 : UIMotion::HOVER_LIFT) : Vec2();
  tween(*this).to(TIME, share_of(_button), way / size()).curve(Curve::cubic_out);
}

const TextureRef& HexArt::_cut() {
  const float pixels = Stage::get().pixels_a_unit() * global_layout_transform().scale().x;
  // The picture is cut at screen pixels to stay sharp; the lower bound keeps a stone scaled to
  // nothing from asking for an empty picture.
  const Vec2 wanted = size() * std::max(pixels, 0.1f);
  // Small rounding differences don't cause a new cut: 201 x 231 against 200 x 230 is about 1.41
  // off and is kept.
  if (_stone && (_stone->size() - wanted).length() < 1.5f) return _stone;
  Control stone;
  stone.on_draw.connect([this](Canvas& canvas) {
    // The color comes from the button's name at the time of the cut; a change of name alone keeps
    // the old stone.
    StoneCutter(canvas, size() / 2, size().y / 2 - RIM, _primary, _lamp).cut(color_of(_button.name));
  });
  return _stone = compose(stone, size(), wanted, false);
}

void HexArt::draw(Canvas& canvas) {
  const float radius = size().y / 2 - RIM;
  if (radius <= 0) return;
  const bool lit = _button.hovered() || _button.has_focus();
  const Vec2 middle = size() / 2;
  const Color shine = _primary ? Color(1, 0.85f, 0.4f) : color_of(_button.name);
  // The glow rings lie 3, 6 and 9 outside the stone with alphas 0.4, 0.29 and 0.18. As the stone
  // is inset by `RIM`, the outer two reach past the button's box.
  for (int ring = 0; lit && ring < 3; ++ring)
    canvas.polyline(MenuTable::hex_points(middle, radius + 3 + 3 * static_cast<float>(ring)),
                    shine.with_alpha(0.4f - 0.11f * static_cast<float>(ring)), 3, true);
  const float shade = _button.pressed() ? 0.8f : 1;
  canvas.picture(_cut(), {{}, size()}, {shade, shade, shade});
  // The same picture added to itself brightens the stone but not the space around it. The primary
  // stone is bright already and takes far less.
  if (lit) canvas.picture(_cut(), {{}, size()}, WARM.with_alpha(_primary ? 0.08f : 0.4f), Blend::add);
  draw_sign(canvas, _button.name, middle, radius, _primary);
}

}  // namespace qm
