/*
 * Shows ribbons that run from one control to its targets, and glowing frames around areas of the
 * stage. cast adds a Ribbon child for each target; a Ribbon follows its controls, ages in update
 * and works out its path anew when drawn. With shaders a Strip child draws the body beneath the
 * head and dots, otherwise plain lines do. The layer keeps references by key, and clear_key and
 * clear_all use them to remove what was shown.
 */
#include "ui/effects/arrow_ribbon.h"

#include <algorithm>

#include "core/texts/text_colors.h"
#include "scene/tween.h"
#include "scene/widgets.h"
#include "ui/effects/arrow_layer.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

// ----- Looks and shapes

std::string_view ArrowRibbon::category_of_card(CardRef card) {
  // The first ability that is not neutral decides for the whole card. An amount of 0 is passed on
  // as 1, so the category is never asked for with a zero.
  for (AbilityRef ability : card->abilities) {
    const int amount = ability->amount == 0 ? 1 : ability->amount;
    const std::string_view category = TextColors::category_of_effect(text_of(ability->effect), amount);
    if (category != "neutral") return category;
  }
  return "neutral";
}

// Debuffs have their own color here and buffs borrow that of the shield; other categories keep
// their text color.
Color ArrowRibbon::colour_for(std::string_view category) {
  if (category == "debuff") return DEBUFF;
  return TextColors::color(category == "buff" ? "shield" : category);
}

const ArrowRibbon::Flow& ArrowRibbon::style_for(std::string_view category) {
  for (const Flow& style : STYLES)
    if (style.category == category) return style;
  return DEFAULT_STYLE;
}

// Spreads the curves evenly around BEND so that ribbons of one cast do not overlap: three get BEND
// - 0.26, BEND and BEND + 0.26, two lie 0.13 to either side, and one gets BEND itself.
std::vector<float> ArrowRibbon::bends(int count) {
  constexpr float APART = 0.26f;
  std::vector<float> bends;
  for (int i = 0; i < count; ++i)
    bends.push_back(BEND + (static_cast<float>(i) - static_cast<float>(count - 1) / 2) * APART);
  return bends;
}

// The bend is a share of the distance: 100 to the right with a bend of 0.3 puts the control point
// 30 above the middle. Choosing the normal by the sign of x makes ribbons to the left arch upward
// as well.
Vec2 ArrowRibbon::control_point(Vec2 from, Vec2 to, float bend) {
  const Vec2 way = to - from, middle = from.lerp(to, 0.5f);
  if (way.length() < 0.001f) return middle;
  const Vec2 normal = way.x >= 0 ? Vec2(way.y, -way.x) : Vec2(-way.y, way.x);
  return middle + normal * bend;  // the normal is as long as the way, and points up the screen
}

Polygon ArrowRibbon::path_points(Vec2 from, Vec2 to, float bend, int steps) {
  return path_points(from, control_point(from, to, bend), to, steps);
}

// Gives steps + 1 points with both ends included; steps must be at least 1, as it is a divisor.
Polygon ArrowRibbon::path_points(Vec2 from, Vec2 control, Vec2 to, int steps) {
  Polygon points;
  for (int i = 0; i <= steps; ++i)
    points.push_back(ArrowLayer::bezier(from, control, to, static_cast<float>(i) / static_cast<float>(steps)));
  return points;
}

// The direction must have length 1, or the head is scaled with it. The triangle is as wide at its
// base as it is long.
Polygon ArrowRibbon::head_polygon(Vec2 tip, Vec2 direction, float size) {
  const Vec2 wing = Vec2(-direction.y, direction.x) * size * 0.5f, base = tip - direction * size;
  return {tip, base + wing, base - wing};
}

// ----- One ribbon. A shader draws its body on a separate strip; without shaders it is a plain line.

class ArrowRibbon::Ribbon : public Control {
 public:
  Ribbon(std::string under, Control& source, Control& target, std::string_view what, float curve, float shift)
      : key(std::move(under)),
        from(source),
        to(target),
        _color(colour_for(what)),
        _bend(curve),
        _phase(shift),
        _plain(Fx::is_reduced() || !Fx::shaders_on()) {
    pointer = Pointer::ignore;
    cover();
    set_layer(RIBBON_LAYER);
    updates(true);
    // A plain ribbon gets no strip. _strip stays null, and update checks for that.
    if (_plain) return;
    _strip = &add<Strip>(*this);
    _strip->behind_parent = true;  // the head lies over its end
    const Flow& style = style_for(what);
    _strip->material = Fx::material("arrow_ribbon");
    _strip->material->set("ribbon_color", _color);
    _strip->material->set("pattern", style.pattern);
    _strip->material->set("flow_speed", style.flow);
    _strip->material->set("pulse_speed", style.pulse);
    // The shift differs between the ribbons of a cast, so they do not pulse in step.
    _strip->material->set("pulse_phase", shift);
  }

  const std::string key;
  Ref<Control> from, to;

  // Gives the points where the two controls face each other, in stage coordinates, or nothing
  // while either control is gone or hidden.
  std::optional<Ends> ends() const {
    if (!from.shown() || !to.shown()) return std::nullopt;
    const Rect a = Fx::rect_of(*from), b = Fx::rect_of(*to);
    return Ends{ArrowLayer::edge_point(a, b.center()), ArrowLayer::edge_point(b, a.center())};
  }

  void update(double dt) override {
    _age += dt;
    const std::optional<Ends> now = ends();
    // Counts as moved when the ends appear, vanish or change place.
    const bool moved =
        now.has_value() != _drawn.has_value() || (now && (now->from != _drawn->from || now->to != _drawn->to));
    if (moved) _drawn = now;
    redraw();
    // The strip is built again only when its path or its growth changes. last_reveal is what it
    // last drew, so this allows one more redraw after the growth reaches 1; otherwise the strip
    // could stay slightly short.
    if (_strip && (moved || _reveal() < 1 || _strip->last_reveal < 1)) _strip->redraw();
  }

  void draw(Canvas& canvas) override {
    const Path path = _path();
    if (path.full.empty()) return;
    const float grown = _reveal();
    if (_plain)
      _draw_plain(canvas, path);
    else
      _draw_lights(canvas, path, grown);
  }

 private:
  // The full curve carries the dots and the plain line, while the body stops where the head
  // begins. All is empty when there are no ends or they are too close.
  struct Path {
    Polygon full, body;
    Vec2 tip, ahead;
    float head = 0;
  };

  class Strip : public Control {
   public:
    explicit Strip(const Ribbon& ribbon) : _ribbon(ribbon) {
      pointer = Pointer::ignore;
      cover();
    }
    void draw(Canvas& canvas) override {
      const Polygon body = _ribbon._path().body;
      // Stored before the early return, so a ribbon without a path does not ask for redraws
      // forever.
      last_reveal = _ribbon._reveal();
      material->set("reveal", last_reveal);
      if (body.size() < 2) return;
      const float last = static_cast<float>(body.size() - 1);
      // Gives a corner to one side of point i. The direction comes from both neighbors, or from
      // the one there is at an end, which keeps the bends smooth. The texture runs from 0 to 1
      // along the ribbon and across it.
      const auto edge = [&](size_t i, float side) {
        const Vec2 way = (body[std::min(i + 1, body.size() - 1)] - body[i > 0 ? i - 1 : 0]).normalized();
        const float along = static_cast<float>(i) / last;
        // Widens quickly at first: halfway along, about 62 percent of the gain is reached.
        const float width = TAIL_WIDTH + (HALF_WIDTH - TAIL_WIDTH) * std::pow(along, 0.7f);
        return Vertex{body[i] + Vec2(-way.y, way.x) * width * side, {along, side < 0 ? 1.0f : 0.0f}};
      };
      std::vector<Vertex> corners;
      // Two triangles fill the piece between a point and the next.
      for (size_t i = 0; i + 1 < body.size(); ++i)
        for (const Vertex& corner :
             {edge(i, 1), edge(i + 1, 1), edge(i + 1, -1), edge(i, 1), edge(i + 1, -1), edge(i, -1)})
          corners.push_back(corner);
      canvas.triangles(corners);
    }
    float last_reveal = 0;

   private:
    const Ribbon& _ribbon;
  };

  float _reveal() const {
    return _plain || !Fx::tweens_on() ? 1 : std::clamp(static_cast<float>(_age / GROW_TIME), 0.0f, 1.0f);
  }

  Vec2 _control(Vec2 start, Vec2 end) const {
    // The cast relies on ribbons being added to an ArrowRibbon and nowhere else.
    const auto& seam = static_cast<const ArrowRibbon*>(parent())->seam;
    if (!seam) return control_point(start, end, _bend);
    // Makes the curve pass through the seam point at its middle. From (0, 0) to (100, 0) with a
    // seam at (50, -30), the control point is (50, -60), and the curve at 0.5 is the seam again.
    return to_local(seam(to_global(start), to_global(end))) * 2 - start.lerp(end, 0.5f);
  }

  Path _path() const {
    constexpr float SHORTEST = 40;
    const std::optional<Ends> ends = this->ends();
    if (!ends) return {};
    const Vec2 start = to_local(ends->from), end = to_local(ends->to);
    const float length = (end - start).length();
    if (length < SHORTEST) return {};
    Path path;
    const Vec2 control = _control(start, end);
    path.full = path_points(start, control, end);
    // Short ribbons get a smaller head, so it does not swallow the body.
    path.head = std::min(HEAD, length * 0.3f);
    path.tip = end;
    path.ahead = (end - control).normalized();
    // Points under the head are dropped and one exact end is added below, so the body meets the
    // head at any length.
    for (Vec2 point : path.full)
      if ((end - point).length() >= path.head * 0.85f) path.body.push_back(point);
    if (!path.body.empty()) path.body.push_back(end - path.ahead * path.head * 0.85f);  // where the head begins
    return path;
  }

  void _draw_plain(Canvas& canvas, const Path& path) const {
    canvas.polyline(path.full, Color(0.04f, 0.04f, 0.08f, 0.8f), 5);
    canvas.polyline(path.full, _color, 2.5f);
    canvas.polygon(head_polygon(path.tip, path.ahead, path.head), _color);
  }

  void _draw_lights(Canvas& canvas, const Path& path, float grown) const {
    // The head waits until the body has almost reached it.
    if (grown >= 0.97f) {
      const float size = path.head * 1.4f;  // broad enough to stand out from the body
      const Polygon head = head_polygon(path.tip, path.ahead, size);
      canvas.polygon(head_polygon(path.tip + path.ahead * 3, path.ahead, size + 5), Color(0.04f, 0.04f, 0.08f, 0.85f));
      canvas.polygon(head, _color);
      canvas.polyline(head, Color(1, 1, 1, 0.6f), 1.5f, true);
    }
    for (int i = 0; i < DOTS; ++i) {
      const float t = static_cast<float>(std::fmod(_age * 0.7 + static_cast<double>(i) / DOTS + _phase * 0.3, 1.0));
      // Dots do not run ahead of the part that has grown.
      if (t > grown) continue;
      // Turns the share into a place between two points: with 11 points, 0.55 gives 5.5, halfway
      // from point 5 to 6. The limit below keeps the next index valid at the very end.
      const float at = t * static_cast<float>(path.full.size() - 1);
      const size_t before = std::min(static_cast<size_t>(at), path.full.size() - 2);
      const Vec2 spot = path.full[before].lerp(path.full[before + 1], at - static_cast<float>(before));
      canvas.disc(spot, 5, _color.with_alpha(0.25f * std::sin(t * PI)));
      canvas.disc(spot, 2.6f, Color(1, 1, 1, 0.95f * std::sin(t * PI)));
    }
    // The impact rings start when the growth ends. Before that r is negative, and without tweens
    // it is 1, so neither case draws them.
    const float r = Fx::tweens_on() ? static_cast<float>((_age - GROW_TIME) / RING_TIME) : 1;
    if (r < 0 || r >= 1) return;
    // Fast at first, then slower: at half the time the rings have covered 0.875 of their way.
    const float out = 1 - (1 - r) * (1 - r) * (1 - r);
    canvas.circle(path.tip, 10 + 52 * out, _color.with_alpha(0.9f * (1 - r)), 7 - 5.5f * r);
    canvas.circle(path.tip, 4 + 34 * out, Color(1, 1, 1, 0.6f * (1 - r)), 2);
  }

  const Color _color;
  const float _bend, _phase;
  const bool _plain;
  double _age = 0;
  Strip* _strip = nullptr;
  std::optional<Ends> _drawn;
};

// ----- The layer

ArrowRibbon::ArrowRibbon() {
  pointer = Pointer::ignore;
  cover();
}

// Replaces whatever the key showed before, so an empty list of targets just clears it and returns
// 0. The targets must not be null.
int ArrowRibbon::cast(const std::string& key, Control& from, const std::vector<Control*>& targets,
                      std::string_view category) {
  clear_key(key);
  const int count = static_cast<int>(targets.size());
  const std::vector<float> curves = bends(count);
  for (int i = 0; i < count; ++i)
    _ribbons.push_back(
        add<Ribbon>(key, from, *targets[i], category, curves[i], static_cast<float>(i) / static_cast<float>(count)));
  return count;
}

// Frames a fixed area that does not follow any control. The pace stretches all times: at 1 the
// fade and two breaths take 0.25 + 4 * 0.3 = 1.45 seconds. Reduced effects leave out the shadow
// and the breaths.
void ArrowRibbon::glow_area(const std::string& key, const Rect& on_stage, Color color, double pace) {
  constexpr double FADE = 0.25, BREATH = 0.3;
  auto look = UITheme::flat_box(color.with_alpha(0.1f), color.with_alpha(0.85f), 3, 14);
  if (!Fx::is_reduced()) look->shadow_color = color.with_alpha(0.45f), look->shadow_size = 22;
  auto& panel = add<Panel>(look);
  panel.pointer = Pointer::ignore;
  panel.set_rect({to_local(on_stage.position), on_stage.size});
  _glows.push_back({key, panel, on_stage});
  // Returning before the alpha is set to 0 leaves the frame fully visible when nothing would fade
  // it in.
  if (!Fx::tweens_on()) return;
  panel.set_alpha(0);
  Tween& fade = tween(panel).to(FADE * pace, alpha_of(panel), 1.0f);
  for (int i = 0; i < 2 && !Fx::is_reduced(); ++i)
    fade.to(BREATH * pace, alpha_of(panel), 0.55f)
        .curve(Curve::sine_in_out)
        .to(BREATH * pace, alpha_of(panel), 1.0f)
        .curve(Curve::sine_in_out);
}

// Also drops entries whose control is already gone, whatever their key.
void ArrowRibbon::clear_key(std::string_view key) {
  std::erase_if(_ribbons, [&](const Ref<Ribbon>& ribbon) {
    if (ribbon && ribbon->key != key) return false;
    if (ribbon) ribbon->free_later();
    return true;
  });
  std::erase_if(_glows, [&](const Glow& glow) {
    if (glow.node && glow.key != key) return false;
    if (glow.node) glow.node->free_later();
    return true;
  });
}

// The lists are emptied together with the children, so both counts are 0 at once.
void ArrowRibbon::clear_all() {
  clear();
  _ribbons.clear();
  _glows.clear();
}

// Counts entries in the list, including ribbons that are hidden or still growing.
int ArrowRibbon::ribbon_count() const { return static_cast<int>(_ribbons.size()); }
int ArrowRibbon::glow_count() const { return static_cast<int>(_glows.size()); }
// The index is not checked and must be below glow_count.
Rect ArrowRibbon::glow_rect(int index) const { return _glows[index].rect; }

// Hidden ribbons are left out, so there may be fewer ends than cast returned.
std::vector<ArrowRibbon::Ends> ArrowRibbon::ribbon_ends(std::string_view key) const {
  std::vector<Ends> found;
  for (const Ref<Ribbon>& ribbon : _ribbons)
    if (ribbon && ribbon->key == key)
      if (const std::optional<Ends> ends = ribbon->ends()) found.push_back(*ends);
  return found;
}

}  // namespace qm
