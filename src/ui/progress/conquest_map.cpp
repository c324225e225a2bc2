#include "ui/progress/conquest_map.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "cardkit/livery.h"
#include "core/i18n.h"
#include "scene/tween.h"
#include "ui/cards/card_skins.h"
#include "ui/progress/compass_star.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float RIM = 70, TALL_RIM = 90;  // of the pictures: the rim keeps its width, the inside is stretched
constexpr float WON_LIGHT = 205, NEXT_LIGHT = 190, CLEAR = 0.52f;
constexpr float STAR = 1.32f * 1.34f;  // of a node's radius

// Seconds that each rival's color takes to open, from one to the next on the path, and for all of them
constexpr double ONE_OPENS = 0.35, NEXT_OPENS = 0.06, ALL_OPEN = 1;

// Converts a place on the map to one on a picture of another length with the same rim.
float stretched(float at, float map, float picture, float rim) {
  if (at <= rim) return at;
  if (at >= map - rim) return picture - (map - at);
  return rim + (at - rim) * (picture - 2 * rim) / std::max(map - 2 * rim, 1.0f);
}

}  // namespace

// The star that turns slowly behind the next rival
class ConquestMap::Star : public Control {
 public:
  Star() {
    name = "Halo";
    pointer = Pointer::ignore;
    updates(true);
  }
  void update(double dt) override {
    constexpr float SPEED = 0.07f;  // radians a second
    if (!UIMotion::enabled() || !shown()) return;
    set_pivot(size() / 2);
    set_rotation(rotation() + SPEED * static_cast<float>(dt));
  }
  void draw(Canvas& canvas) override { draw_compass_star(canvas, size() / 2, size().x / 2); }
};

ConquestMap::ConquestMap(const WonMap& won) : _won(won), _next(ConquestPath::current(won)) {
  CardSkins::ensure_palette();  // for the metals of the regions
  name = "ConquestMap";
  pointer = Pointer::pass;
  const auto load = [](const std::string& kind) {
    const std::string path = "assets/ui/progress/conquest_" + kind;
    const TextureRef colored = Texture::load(path + ".webp");
    return Land{Texture::load(path + "_ink.webp"), colored, colored ? colored->size() : Vec2(1, 1)};
  };
  _wide = load("wide"), _high = load("tall");
  _star = &add<Star>();
  auto& names = add<Spacer>();  // above its rays
  names.cover();
  names.on_draw.connect([this](Canvas& canvas) { _draw_region_names(canvas); });
  for (const ConquestNode& node : ConquestPath::nodes()) _nodes.push_back(&add<ConquestNodeButton>(node, won));
}

const ConquestMap::Land& ConquestMap::_land() const { return _tall ? _high : _wide; }

ConquestNodeButton* ConquestMap::node(std::string_view challenge) const {
  for (ConquestNodeButton* each : _nodes)
    if (each->node.challenge == challenge) return each;
  return nullptr;
}

void ConquestMap::fit_to(Vec2 map, bool tall) {
  const float ui = TouchKit::ui_scale();
  _tall = tall;
  _points = layout_points(ConquestPath::regions(), map, tall, ui);
  size_t most = 1;
  for (const ConquestRegion& region : ConquestPath::regions()) most = std::max(most, region.nodes.size());
  const float spacing = (map.y - 2 * RIM * ui) / static_cast<float>(most);
  const float middling = (ConquestNodeButton::BOSS_SIZE + ConquestNodeButton::NODE_SIZE) / 2 * ui;
  const float fit = tall ? 1 : std::clamp((spacing - ConquestNodeButton::CAPTION - 2) / middling, 0.7f, 1.0f);
  set_minimum(map);
  for (ConquestNodeButton* each : _nodes) each->place_at(_points.nodes[each->node.challenge], ui * fit, map.x);
  _place_star();
}

// Without links, up and down could lead to a rival of the next region who lies nearer.
void ConquestMap::link_regions(const Control& above, const Control& below) {
  for (ConquestNodeButton* each : _nodes) {
    for (const Edge side : {Edge::top, Edge::bottom}) each->set_neighbour(side, "");
    if (_tall) continue;
    FocusGrid::link(*each, Edge::top, above);
    FocusGrid::link(*each, Edge::bottom, below);
  }
  for (size_t i = 1; !_tall && i < _nodes.size(); ++i) {
    ConquestNodeButton *upper = _nodes[i - 1], *lower = _nodes[i];
    if (upper->node.region != lower->node.region) continue;
    if (upper->rect().top() > lower->rect().top()) std::swap(upper, lower);
    FocusGrid::link(*upper, Edge::bottom, *lower);
    FocusGrid::link(*lower, Edge::top, *upper);
  }
}

// Behind the next rival, or on its way there from the one who has just been beaten.
void ConquestMap::_place_star() {
  const ConquestNodeButton* next = node(_next);
  _star->set_visible(next != nullptr);
  redraw();
  if (!next) return;
  const Vec2 size = next->size() * STAR, there = next->rect().center();
  const Vec2 from = _win.node ? _win.node->rect().center() : there;
  _star->set_rect({from + (there - from) * _win.next - size / 2, size});
}

void ConquestMap::enter(std::string_view beaten) {
  for (size_t i = 0; i < _nodes.size(); ++i) UIMotion::enter(*_nodes[i], std::min(0.03 * static_cast<double>(i), 0.5));
  if (!UIMotion::enabled()) return;
  if (ConquestNodeButton* winner = node(beaten)) return start(_celebrate(*winner));
  constexpr double IN_INK = 0.05;
  _since = -1;  // the two large pictures load in frames of their own, after everything else
  next_frame_call([this] { _since = 0, redraw(); });
  tween(*this).wait(IN_INK).each(ALL_OPEN, 0, ALL_OPEN, [this](float since) { _since = since, redraw(); });
}

// Back with a win: gold runs along the road, color opens, the stars drop in, and the next rival stands in the light.
Task<> ConquestMap::_celebrate(ConquestNodeButton& beaten) {
  constexpr double LATER = 0.5, STAR_TIME = 0.15;
  _win.node = &beaten;
  beaten.show_stars(0);
  _place_star();
  const Completion<> won = tween(*this)
                               .wait(LATER)
                               .each(0.6, [this](float share) { _win.gold = share, redraw(); })
                               .each(0.9, [this](float share) { _win.color = share, redraw(); })
                               .curve(Curve::cubic_out)
                               .done;
  co_await won;
  for (int star = 1; star <= beaten.stars; ++star) {
    beaten.show_stars(star);
    Sfx::play_moment("reward");
    co_await seconds(STAR_TIME);
  }
  const Completion<> jumped =
      tween(*this).each(0.45, [this](float share) { _win.next = share, _place_star(); }).curve(Curve::back_out).done;
  co_await jumped;
  _win = {};
  _place_star();
}

float ConquestMap::_opened_at(const ConquestNodeButton& node) const {
  if (_win.node) return &node == _win.node ? _win.color : 1;
  return _opened(node.node.index);
}

float ConquestMap::_opened(int place) const {
  const double step = std::min(NEXT_OPENS, (ALL_OPEN - ONE_OPENS) / static_cast<double>(_nodes.size()));
  return static_cast<float>(std::clamp((_since - step * place) / ONE_OPENS, 0.0, 1.0));
}

// ---- Drawing ----

void ConquestMap::draw(Canvas& canvas) {
  if (_points.regions.empty()) return;
  _draw_ink(canvas);
  const std::vector<ConquestRegion>& regions = ConquestPath::regions();
  for (size_t i = 0; i < regions.size(); ++i)
    if (ConquestPath::region_complete(regions[i].faction, _won))
      _draw_region_color(canvas, _points.regions[i], _opened_at(*node(regions[i].nodes.back().challenge)));
  for (const ConquestNodeButton* each : _nodes)
    if (const float open = _opened_at(*each); each->stars > 0 && open > 0)
      _draw_color(canvas, each->rect().center(), WON_LIGHT * open);
  if (const ConquestNodeButton* next = node(_next)) {
    const Vec2 center = next->rect().center();
    const float light = _win.node ? std::min(_win.next, 1.0f) : _opened(0);
    if (light > 0) _draw_color(canvas, center, NEXT_LIGHT * light);
    draw_lamp(canvas, center, {500, 500}, Palette::LAMP.with_alpha(0.3f * light));
  }
  _draw_folds(canvas);
  _draw_road(canvas);
}

Vec2 ConquestMap::_on_picture(Vec2 point) const {
  const Vec2 picture = _land().size;
  const Vec2 place = _tall ? Vec2(stretched(point.x, size().x, picture.x, TALL_RIM), point.y * picture.y / size().y)
                           : Vec2(point.x * picture.x / size().x, stretched(point.y, size().y, picture.y, RIM));
  return Vec2(std::clamp(place.x, 0.0f, picture.x), std::clamp(place.y, 0.0f, picture.y)) / picture;
}

void ConquestMap::_draw_ink(Canvas& canvas) const {
  if (!_land().ink || _since < 0) return canvas.rect({{}, size()}, Color::hex("1a172f"));
  const float rim = _tall ? TALL_RIM : RIM, length = _tall ? size().x : size().y;
  const float cuts[] = {0, rim, length - rim, length};
  for (int i = 0; i < 3; ++i) {
    const Vec2 from = _tall ? Vec2(cuts[i], 0) : Vec2(0, cuts[i]);
    const Vec2 to = _tall ? Vec2(cuts[i + 1], size().y) : Vec2(size().x, cuts[i + 1]);
    const Vec2 first = _on_picture(from) * _land().size, last = _on_picture(to) * _land().size;
    canvas.picture_part(_land().ink, {from, to - from}, {first, last - first});
  }
}

// The picture in color shines through in a disc with a soft rim.
void ConquestMap::_draw_color(Canvas& canvas, Vec2 center, float radius) const {
  if (!_land().colored) return;
  constexpr int PARTS = 48;
  const auto corner = [&](int part, float share, float alpha) {
    const float angle = 6.2831853f * static_cast<float>(part) / PARTS;
    Vec2 at = center + Vec2(std::cos(angle), std::sin(angle)) * (radius * share);
    at = {std::clamp(at.x, 0.0f, size().x), std::clamp(at.y, 0.0f, size().y)};
    return Vertex{at, _on_picture(at), Color(1, 1, 1, alpha)};
  };
  std::vector<Vertex> mesh;
  for (int i = 0; i < PARTS; ++i) {
    const Vertex a = corner(i, CLEAR, 1), b = corner(i + 1, CLEAR, 1), c = corner(i + 1, 1, 0), d = corner(i, 1, 0);
    for (const Vertex& each : {corner(i, 0, 1), a, b, a, b, c, a, c, d}) mesh.push_back(each);
  }
  canvas.triangles(mesh, _land().colored);
}

void ConquestMap::_draw_region_color(Canvas& canvas, const Rect& region, float alpha) const {
  if (!_land().colored || alpha <= 0) return;
  constexpr float SOFT = 40;
  const Vec2 end = region.end();
  const float from = _tall ? region.position.y : region.position.x, to = _tall ? end.y : end.x;
  const std::pair<float, float> cuts[] = {{from - SOFT, 0}, {from, 1}, {to, 1}, {to + SOFT, 0}};
  const auto corner = [&](std::pair<float, float> cut, bool far) {
    const float at = std::clamp(cut.first, 0.0f, _tall ? size().y : size().x);
    const Vec2 place = _tall ? Vec2(far ? size().x : 0, at) : Vec2(at, far ? size().y : 0);
    return Vertex{place, _on_picture(place), Color(1, 1, 1, cut.second * alpha)};
  };
  for (int i = 0; i < 3; ++i) {
    const Vertex a = corner(cuts[i], false), b = corner(cuts[i + 1], false), c = corner(cuts[i + 1], true),
                 d = corner(cuts[i], true);
    canvas.triangles({a, b, c, a, c, d}, _land().colored);
  }
}

// A field map with a fold between two regions, dark toward its rim.
void ConquestMap::_draw_folds(Canvas& canvas) const {
  const auto fade = [&](const Rect& box, Color from, Color to, bool down) {
    const Vec2 a = box.position, c = box.end(), b(c.x, a.y), d(a.x, c.y);
    canvas.polygon({a, b, c, d},
                   down ? std::vector<Color>{from, from, to, to} : std::vector<Color>{from, to, to, from});
  };
  constexpr Color SHADE = Color::hex("04030c"), LIGHT = Color::hex("ffecbe"), EDGE = Color::hex("05040e");
  for (size_t i = 1; i < _points.regions.size(); ++i) {
    const Vec2 at = _points.regions[i].position;
    const Rect before = _tall ? Rect(0, at.y - 46, size().x, 46) : Rect(at.x - 46, 0, 46, size().y);
    const Rect after = _tall ? Rect(0, at.y, size().x, 36) : Rect(at.x, 0, 36, size().y);
    fade(before, SHADE.with_alpha(0), SHADE.with_alpha(0.42f), _tall);
    fade(after, LIGHT.with_alpha(0.075f), LIGHT.with_alpha(0), _tall);
  }
  constexpr float DEPTH = 60;
  const Color dark = EDGE.with_alpha(0.85f), gone = EDGE.with_alpha(0);
  fade({0, 0, size().x, DEPTH}, dark, gone, true);
  fade({0, size().y - DEPTH, size().x, DEPTH}, gone, dark, true);
  fade({0, 0, DEPTH, size().y}, dark, gone, false);
  fade({size().x - DEPTH, 0, DEPTH, size().y}, gone, dark, false);
}

void ConquestMap::_draw_road(Canvas& canvas) const {
  constexpr int POINTS = 21;
  for (size_t i = 1; i < _nodes.size(); ++i) {
    const Vec2 from = _nodes[i - 1]->rect().center(), way = _nodes[i]->rect().center() - from;
    const float length = std::max(way.length(), 1.0f), bend = std::min(40.0f, 0.18f * length) * (i % 2 == 1 ? -1 : 1);
    const Vec2 normal = Vec2(way.y, -way.x) / length * bend;
    Polygon road;
    for (int k = 0; k < POINTS; ++k) {
      const float t = static_cast<float>(k) / (POINTS - 1);
      road.push_back(from + way * t + normal * (std::sin(6.2831853f * t) * 0.5f));
    }
    if (_nodes[i]->state == ConquestPath::LOCKED) {
      for (int k = 0; k + 1 < POINTS; k += 2) {
        canvas.line(road[k], road[k + 1], Livery::CUT.with_alpha(0.75f), 8);
        canvas.line(road[k], road[k + 1], Color::hex("c9c4e6").with_alpha(0.5f), 3.5f);
      }
      continue;
    }
    const bool won = _nodes[i]->state == ConquestPath::WON, being_won = _nodes[i] == _win.node;
    _draw_metal(canvas, road, won && !being_won ? Livery::GOLD : Livery::of(_nodes[i]->node.region).metal);
    if (!being_won) continue;
    road.resize(1 + static_cast<size_t>(_win.gold * (POINTS - 1)));
    if (road.size() > 1) _draw_metal(canvas, road, Livery::GOLD);
  }
}

void ConquestMap::_draw_metal(Canvas& canvas, const Polygon& road, Color metal) const {
  struct Line {
    float width;
    Color color;
    Vec2 shift;
  };
  for (const auto& [width, color, shift] :
       {Line{13, Livery::CUT.with_alpha(0.75f), {}}, Line{8, metal.darkened(0.6f), {}}, Line{5.5f, metal, {-0.6f, -1}},
        Line{1.3f, metal.lightened(0.75f), {-1.6f, -2.2f}}}) {
    Polygon moved = road;
    for (Vec2& point : moved) point = point + shift;
    canvas.polyline(moved, color, width, false, true);
  }
}

void ConquestMap::_draw_region_names(Canvas& canvas) const {
  constexpr float WIDTH = 263, HEIGHT = 28, TIP = 9, LARGEST = 16.5f, SMALLEST = 12;
  const std::vector<ConquestRegion>& regions = ConquestPath::regions();
  for (size_t i = 0; i < regions.size(); ++i) {
    const ConquestRegion& region = regions[i];
    const bool open = ConquestPath::is_unlocked(region.nodes.front().challenge, _won);
    const Rect& rect = _points.regions[i];
    const Livery& livery = Livery::of(region.faction);
    TextStyle style{.font = GlyphFonts::display_font(GlyphFonts::TITLE_WEIGHT),
                    .size = TouchKit::readable(TouchKit::scaled(LARGEST)),
                    .color = open ? livery.metal.lightened(0.45f) : UITheme::MUTED};
    const std::string name = upper(tr(ConquestPath::region_key(region.faction)));
    const float usual = std::min(WIDTH, rect.size.x - 14);
    TextLayout text(name, style, {});
    while (text.size().x > usual - 2 * TIP && style.size > TouchKit::readable(SMALLEST)) {
      style.size -= 0.5f;
      text = TextLayout(name, style, {});
    }
    const Vec2 half(std::max(usual, text.size().x + 2 * TIP) / 2, HEIGHT / 2);
    const Vec2 middle(rect.center().x, rect.position.y + 34);
    const Polygon plate = {
        middle + Vec2(-half.x, 0), middle + Vec2(TIP - half.x, -half.y), middle + Vec2(half.x - TIP, -half.y),
        middle + Vec2(half.x, 0),  middle + Vec2(half.x - TIP, half.y),  middle + Vec2(TIP - half.x, half.y)};
    canvas.polyline(plate, Livery::CUT, 4, true);
    canvas.polygon(plate, open ? livery.enamel.mixed(Livery::NIGHT, 0.5f) : Color::hex("12102a"));
    canvas.polyline(plate, open ? livery.metal : Palette::DULL_IRON, 1.3f, true);
    canvas.text(text, middle - text.size() / 2, style);
  }
}

}  // namespace qm
