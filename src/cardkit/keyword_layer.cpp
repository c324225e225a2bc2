/*
 * Paints glowing effects, shards and badges over a card and keeps the clock that moves them. Looks
 * last until they are replaced; moments are timed copies of a look that flash() and shatter() add
 * and update() removes when their time is over. Changes to either end in _changed(), which turns
 * the updates on or off to match _moves(), so a still card is not drawn again and again. draw()
 * makes an Effect for one frame, so particles are not stored: they get their places from the clock
 * and their number.
 */
#include "cardkit/keyword_layer.h"

#include <cmath>

#include "base/random.h"
#include "cardkit/facets.h"
#include "cardkit/livery.h"

namespace qm {

namespace {

constexpr double PICTURE_SECONDS = 1 / 20.0;         // effects are soft: more pictures a second would not show
constexpr Rect MODULES{0.8f, 0.05f, 0.2f, 0.28f};    // where medallions of modules hang, in shares of the card
constexpr float BADGE_TOP = 0.4f, BADGE_X = 0.925f;  // the column of badges, in shares of the card

// The average of the corners, not the center of the area. An empty polygon gives (0, 0), since the
// divisor is at least 1.
Vec2 middle_of(const Polygon& polygon) {
  Vec2 sum;
  for (Vec2 point : polygon) sum += point;
  return sum / static_cast<float>(std::max<size_t>(polygon.size(), 1));
}
// A random share from 0 to 1, always the same for the same numbers
float chance(int number, int which) { return static_cast<float>(stable_hash(number, which) >> 11 & 0xffff) / 65536.0f; }
// `at` counts whole turns: 0 gives 0.5, 0.25 gives 1 and 0.75 gives 0.
float wave(float at) { return 0.5f + 0.5f * std::sin(2 * PI * at); }
TextureRef soft_spot() {
  static const TextureRef spot = radial_gradient({{0, {1, 1, 1, 1}}, {0.4f, {1, 1, 1, 0.5f}}, {1, {1, 1, 1, 0}}}, 64);
  return spot;
}

}  // namespace

// Draws the effects, badges and shards of one frame.
class KeywordLayer::Effect {
 public:
  Effect(const KeywordLayer& layer, Canvas& canvas) : _layer(layer), _canvas(canvas), _outline(layer._outline) {
    _box = layer.size();
    // Without a usable outline, the effects keep to the whole box.
    if (_outline.size() < 3) _outline = {{0, 0}, {_box.x, 0}, _box, {0, _box.y}};
    // Facets and the outward direction in _spikes() need the corners clockwise on the screen, so
    // an outline that runs the other way is turned round.
    if (shapes::signed_area(_outline) < 0) std::reverse(_outline.begin(), _outline.end());
    _middle = middle_of(_outline);
    // A hundredth of the card's width, so that sizes given in it grow with the card: 4 pixels on a
    // card that is 400 wide.
    _unit = _box.x / 100;
  }

  // `strength` is 1 for a lasting effect, more for a short moment.
  void draw(std::string_view type, Color color, float time, float strength) {
    if (type == "dome")
      _dome(color, time, strength);
    else if (type == "mist")
      _mist(color, time, strength);
    else if (type == "embers")
      _embers(color, time, strength);
    else if (type == "drain")
      _drain(color, time, strength);
    else if (type == "streaks")
      _streaks(color, time, strength);
    else if (type == "spikes")
      _spikes(color, time, strength);
    else if (type == "ring")
      _ring(color, time, strength);
  }

  // `flash` is 1 at the height of a moment when the keyword acts.
  void badge(const KeywordEffect& look, int place, float flash) {
    // Up to 1.4 times as large at the height of a flash: with a badge height of 0.1, 56 pixels
    // instead of 40 on a card that is 400 high.
    const float side = _layer.badge_height * _box.y * (1 + 0.4f * flash);
    const Vec2 at = _layer.badge_middle(place);
    const Color color = Color::parse(look.color).value_or(Color(1, 1, 1));
    if (flash > 0) _canvas.picture(soft_spot(), {at - Vec2{side, side}, Vec2{side, side} * 2}, color.with_alpha(flash));
    const Ramp metal = Ramp::metal(color);
    constexpr int FACETS = 16;
    _canvas.disc(at, side * 0.5f, Livery::CUT);
    for (int i = 0; i < FACETS; ++i) {
      const float from = 2 * PI * i / FACETS, to = 2 * PI * (i + 1) / FACETS;
      // Each of the 16 arcs has one shade, chosen by the direction of its middle, which makes the
      // rim look cut. It runs 0.06 radians into the next one, so that no gap shows between them.
      _canvas.arc(at, side * 0.425f, from, to + 0.06f, metal.at(Vec2{1, 0}.rotated((from + to) / 2).dot(Facets::LAMP)),
                  side * 0.09f, 3);
    }
    _canvas.disc(at, side * 0.39f, color.mixed(Livery::NIGHT, 0.72f));
    const Vec2 inner{side * 0.66f, side * 0.66f};
    if (look.icon)
      _canvas.picture(look.icon, {at - inner / 2, inner}, color.lightened(0.72f));
    else
      _canvas.disc(at, side * 0.16f, color.lightened(0.3f));
  }

  // Bursts the shell of a lost state into shards.
  void shatter(Color color, float share) {
    const float fade = 1 - share;
    for (size_t i = 0; i < _outline.size(); ++i)
      for (int half = 0; half < 2; ++half) {
        // Each edge is cut in half and both halves are joined to the middle of the card, so four
        // corners give eight shards.
        const Vec2 a = _outline[i], b = _outline[(i + 1) % _outline.size()], cut = a.lerp(b, 0.5f);
        Polygon shard = half ? Polygon{cut, b, _middle} : Polygon{a, cut, _middle};
        const Vec2 center = middle_of(shard), away = (center - _middle).normalized() * (_unit * 34 * share);
        // At most 0.8 radians either way. chance() depends on the edge and the half alone, so a
        // shard keeps its direction of turning from frame to frame.
        const float turn = (chance(static_cast<int>(i), half) - 0.5f) * 1.6f * share, size = 1 - 0.35f * share;
        for (Vec2& point : shard) point = center + away + ((point - center) * size).rotated(turn);
        _canvas.polygon(shard, color.with_alpha(0.3f * fade));
        _canvas.polyline(shard, color.lightened(0.6f).with_alpha(0.85f * fade), _unit * 0.8f, true);
      }
  }

 private:
  // Whether this spot belongs to a gem, a text or something else that must stay readable
  bool _spared(Vec2 at, float around = 0) const {
    // The measures differ: MODULES and the zones are shares of the card and must be scaled up,
    // while the clear rects are in pixels already.
    if (Rect(MODULES.position * _box, MODULES.size * _box).grown(around).contains(at)) return true;
    for (const Rect& rect : _layer._clear)
      if (rect.grown(around).contains(at)) return true;
    for (const Rect& zone : _layer._zones)
      if (Rect(zone.position * _box, zone.size * _box).grown(around).contains(at)) return true;
    return false;
  }
  void _light(Vec2 at, float radius, Color color) {
    // The test is for the center alone; the soft rim of a spot may still reach into a spared area.
    if (!_spared(at)) _canvas.picture(soft_spot(), {at - Vec2{radius, radius}, Vec2{radius, radius} * 2}, color);
  }
  // A point on the outline moved inward; `at` runs from 0 to 1 around it.
  Vec2 _along(float at, float inward) const {
    // Edges get equal parts of the range, whatever their length. With four corners, 0.6 becomes
    // place 2.4, which is 40% along the third edge; 1.6 and -0.4 lead to the same point.
    const float place = (at - std::floor(at)) * static_cast<float>(_outline.size());
    // The remainder catches a fraction that was rounded up to 1, which would point past the last
    // corner.
    const size_t i = static_cast<size_t>(place) % _outline.size();
    const Vec2 point = _outline[i].lerp(_outline[(i + 1) % _outline.size()], place - std::floor(place));
    return point + (_middle - point).normalized() * inward;
  }

  // Five rings lie against one another, 1.5 units wide each. Their opacity falls inward from 0.34
  // to 0.08, before strength and a slow pulse are applied.
  void _dome(Color color, float time, float strength) {
    Facets facets(_canvas);
    const Color edge = color.lightened(0.25f);
    for (int i = 0; i < 5; ++i)
      facets.ring(inset(_outline, _unit * (_layer.frame_width + 1.5f * i)),
                  inset(_outline, _unit * (_layer.frame_width + 1.5f * (i + 1))),
                  edge.with_alpha((0.34f - 0.065f * i) * strength * (0.85f + 0.15f * wave(time * 0.4f))));
    // The rings still wait in their batch. Without this they would reach the canvas when `facets`
    // is destroyed, on top of the lights and the gloss.
    facets.flush();
    for (int i = 0; i < 2; ++i)
      _light(_along(0.09f * time + 0.5f * i, _unit * 3), _unit * 9, Color(1, 1, 1, 0.4f * strength));
    const Polygon inner = inset(_outline, _unit * 7.5f);
    // The gloss bends round the first corner, from 55% of the way to the last corner to 60% of the
    // way to the second.
    _canvas.polyline({inner[0].lerp(inner[inner.size() - 1], 0.55f), inner[0], inner[0].lerp(inner[1], 0.6f)},
                     Color(1, 1, 1, 0.3f * strength), _unit * 1.1f, false, true);
  }
  void _mist(Color color, float time, float strength) {
    for (int i = 0; i < 11; ++i) {
      // Dropping the whole part sends a puff that leaves at the right back to the left. `edge` is
      // 0 at both ends, so the jump is not seen.
      const float drift = chance(i, 1) + time * (0.02f + 0.03f * chance(i, 2));
      const Vec2 at{_box.x * (0.14f + 0.72f * (drift - std::floor(drift))), _box.y * (0.3f + 0.55f * chance(i, 3))};
      const float edge = std::sin(PI * (drift - std::floor(drift)));
      if (shapes::contains(_outline, at))
        _light(at, _unit * (13 + 9 * chance(i, 4)), color.lightened(0.2f).with_alpha(0.26f * edge * strength));
    }
  }
  void _embers(Color color, float time, float strength) {
    for (int i = 0; i < 14; ++i) {
      // Runs from 0 at the bottom to 1 at the top and starts over; `glow` is 0 at both ends, which
      // hides the return.
      float rise = chance(i, 1) + time * (0.16f + 0.16f * chance(i, 2));
      rise -= std::floor(rise);
      // Odd embers keep to the left, around 0.1 to 0.26 of the width, and even ones to the right,
      // around 0.74 to 0.9, which leaves the middle of the art free.
      const float side = i % 2 ? 0.1f + 0.16f * chance(i, 3) : 0.9f - 0.16f * chance(i, 3);
      const Vec2 at{_box.x * (side + 0.02f * std::sin(6 * rise + static_cast<float>(i))),
                    _box.y * (0.84f - 0.62f * rise)};
      if (!shapes::contains(_outline, at)) continue;
      const float glow = std::sin(PI * rise) * strength;
      _light(at, _unit * 3.4f, color.with_alpha(0.6f * glow));
      _light(at, _unit * 1.2f, color.lightened(0.7f).with_alpha(std::min(1.0f, glow)));
    }
  }
  void _drain(Color color, float time, float strength) {
    for (int i = 0; i < 9; ++i) {
      float fall = chance(i, 1) + time * (0.2f + 0.1f * chance(i, 2));
      fall -= std::floor(fall);
      const Vec2 from = _along(static_cast<float>(i) / 9, _unit * 4), to = {_box.x * 0.86f, _box.y * 0.78f};
      // Squaring `t` lets a drop start slowly and speed up: halfway in time it has covered a
      // quarter of the straight way. The sine bows the path downward by up to 8 units.
      const auto point = [&](float t) { return from.lerp(to, t * t) + Vec2{0, _unit * 8 * std::sin(PI * t)}; };
      const Vec2 at = point(fall);
      if (_spared(at)) continue;
      const float glow = std::sin(PI * fall) * strength;
      // The trail begins where the drop was a little earlier. The limit at 0 keeps a new trail
      // from starting before the path does.
      _canvas.line(point(std::max(0.0f, fall - 0.09f)), at, color.with_alpha(0.5f * glow), _unit * 1.4f);
      _light(at, _unit * 3, color.lightened(0.25f).with_alpha(0.8f * glow));
    }
  }
  void _streaks(Color color, float time, float strength) {
    for (int i = 0; i < 8; ++i) {
      float pass = chance(i, 1) + time * (0.35f + 0.25f * chance(i, 2));
      pass -= std::floor(pass);
      const float x = i % 2 ? 0.09f + 0.12f * chance(i, 3) : 0.91f - 0.12f * chance(i, 3), y = 0.9f - 0.8f * pass;
      const Vec2 head{_box.x * x, _box.y * y}, tail = head + Vec2{0, _unit * (10 + 12 * chance(i, 4))};
      // Both ends are tested, since a streak is up to 22 units long and its tail can leave the
      // outline while its head is inside.
      if (!shapes::contains(_outline, head) || !shapes::contains(_outline, tail) || _spared(head) || _spared(tail))
        continue;
      const float wide = _unit * 0.7f;
      // A kite with its point ahead: widest 3 units behind the head, then tapering to the tail
      // below, because streaks move up.
      _canvas.polygon({head, head + Vec2{wide, _unit * 3}, tail, head + Vec2{-wide, _unit * 3}},
                      color.lightened(0.4f).with_alpha(0.65f * std::sin(PI * pass) * strength));
    }
  }
  // Blades of metal on the frame, evenly set along every edge
  void _spikes(Color color, float time, float strength) {
    const Ramp metal = Ramp::metal(color);
    // `facing` is the direction in which this half leans; the closer it is to the lamp, the
    // further up the ramp the color lies. Two halves that lean apart get different shades, which
    // shows the ridge between them.
    const auto half_blade = [&](Vec2 tip, Vec2 side, Vec2 heel, Vec2 facing) {
      _canvas.polygon({tip, side, heel}, metal.at(facing.dot(Facets::LAMP)));
    };
    for (size_t i = 0; i < _outline.size(); ++i) {
      // `out` points away from the card because the corners run clockwise: along the top edge, (1,
      // 0) gives (0, -1), which is up on the screen.
      const Vec2 from = _outline[i], to = _outline[(i + 1) % _outline.size()], along = (to - from).normalized(),
                 out{along.y, -along.x};
      // About one blade for every 25 units, but at least one: an edge of 140 units gives 5.6,
      // rounded to 6. Each blade stands in the middle of its part of the edge.
      const int count = std::max(1, static_cast<int>(std::lround((to - from).length() / (_unit * 25))));
      for (int k = 0; k < count; ++k) {
        const Vec2 foot =
            from.lerp(to, (static_cast<float>(k) + 0.5f) / static_cast<float>(count)) - out * (_unit * 1.1f);
        const Vec2 opposite{_box.x - foot.x, foot.y};  // skipped on both sides, to keep them symmetric
        if (_spared(foot, _unit * 4) || _spared(opposite, _unit * 4)) continue;
        // A moment reaches a strength of 1.8; the limit keeps its blades at 1.5 times the usual
        // length.
        const float length = _unit * (5.4f + 0.5f * wave(time * 0.4f)) * std::min(strength, 1.5f), half = _unit * 2.5f;
        const Vec2 tip = foot + out * length, heel = foot - out * (_unit * 1.6f), a = foot - along * half,
                   b = foot + along * half;
        // An inset below 0 makes the shape larger, so a dark rim of 0.6 units stays visible around
        // the two halves drawn over it.
        _canvas.polygon(inset({a, tip, b, heel}, -_unit * 0.6f), Livery::CUT);
        half_blade(tip, a, heel, (out * 0.4f - along).normalized());
        half_blade(tip, b, heel, (out * 0.4f + along).normalized());
      }
    }
  }
  void _ring(Color color, float time, float strength) {
    const Vec2 center{_box.x * 0.5f, _box.y * 0.2f};
    const Vec2 reach{_unit * 27, _unit * 7.5f};
    Polygon halo;
    // The last point repeats the first, which closes the halo without asking polyline() to do it.
    for (int i = 0; i <= 40; ++i)
      halo.push_back(center + Vec2{reach.x * std::cos(2 * PI * i / 40), reach.y * std::sin(2 * PI * i / 40)});
    _canvas.polyline(halo, color.with_alpha(0.28f * strength), _unit * 4.5f);
    _canvas.polyline(halo, color.lightened(0.55f).with_alpha(0.8f * strength), _unit * 1.1f);
    for (int i = 0; i < 3; ++i) {
      const float angle = 2 * PI * (time * 0.16f + static_cast<float>(i) / 3);
      _light(center + Vec2{reach.x * std::cos(angle), reach.y * std::sin(angle)}, _unit * 5,
             Color(1, 1, 1, 0.7f * strength));
    }
  }

  const KeywordLayer& _layer;
  Canvas& _canvas;
  Polygon _outline;
  Vec2 _box, _middle;
  float _unit;
};

// ---- What it shows ----

KeywordLayer::KeywordLayer() {
  pointer = Pointer::ignore;
  name = "Keywords";
}

void KeywordLayer::set_looks(std::vector<KeywordEffect> looks) {
  _looks = std::move(looks);
  _changed();
}
void KeywordLayer::set_motion(bool on) {
  _motion = on;
  _changed();
}

// Running moments count even with motion switched off. A look that is moment_only counts through
// its moments alone.
bool KeywordLayer::_moves() const {
  if (!_moments.empty()) return true;
  if (!_motion) return false;
  for (const KeywordEffect& look : _looks) {
    if (look.moment_only) continue;
    if (look.effect != "none") return true;
    for (const KeywordEffectLayer& layer : look.layers)
      if (layer.when.empty()) return true;
  }
  return false;
}
// Needed after a change to looks, moments or motion: while updates are off the clock stands still,
// and a new moment would not advance.
void KeywordLayer::_changed() {
  updates(_moves());
  redraw();
}

std::vector<std::string> KeywordLayer::shown_ids() const {
  std::vector<std::string> ids;
  for (const KeywordEffect& look : _looks) ids.push_back(look.id);
  return ids;
}
// The pointer leads into _looks, so it must not be kept past the next set_looks().
const KeywordEffect* KeywordLayer::_look(std::string_view id) const {
  for (const KeywordEffect& look : _looks)
    if (look.id == id) return &look;
  return nullptr;
}

// ---- Moments ----

bool KeywordLayer::flash(std::string_view id, double seconds, std::string_view moment) {
  if (!_look(id)) return false;
  // The same moment starts over instead of playing twice; a different moment of this look goes on
  // beside it.
  std::erase_if(_moments, [&](const Moment& running) { return running.look.id == id && running.when == moment; });
  // The length is at least 0.01 seconds because draw() and _flash_of() divide by it.
  _moments.push_back({*_look(id), std::string(moment), _time, std::max(seconds, 0.01), false});
  _changed();
  return true;
}
bool KeywordLayer::has_lost_moment(std::string_view id) const {
  const KeywordEffect* look = _look(id);
  // Such layers play through flash() with "lost". A moment from shatter() has the same `when`, but
  // draws its shards and no layers.
  return look && std::any_of(look->layers.begin(), look->layers.end(),
                             [](const KeywordEffectLayer& layer) { return layer.when == "lost"; });
}
// The moment keeps a copy of the look, which may leave the list before the shell has burst.
void KeywordLayer::shatter(std::string_view id) {
  const KeywordEffect* look = _look(id);
  if (!look) return;
  _moments.push_back({*look, "lost", _time, SHATTER_SECONDS, true});
  _changed();
}

float KeywordLayer::_flash_of(std::string_view id) const {
  // Half a sine wave: 0 at the start, 1 halfway, back to 0 at the end. Shattering moments are
  // passed over, so they do not make a badge swell.
  for (const Moment& moment : _moments)
    if (moment.look.id == id && !moment.shatters)
      return std::sin(PI * static_cast<float>((_time - moment.at) / moment.seconds));
  return 0;
}

// ---- Placement on the card ----

Vec2 KeywordLayer::badge_middle(int place) const {
  // Badges stand 1.04 heights apart. With a height of 0.1, place 2 lies at 0.4 + 0.208 = 0.608 of
  // the card.
  return size() * Vec2{BADGE_X, BADGE_TOP + badge_height * 1.04f * static_cast<float>(place)};
}

void KeywordLayer::set_outline(Polygon outline) {
  if (outline != _outline) _outline = std::move(outline), redraw();
}
void KeywordLayer::set_effect_zones(std::vector<Rect> zones) {
  if (zones != _zones) _zones = std::move(zones), redraw();
}
void KeywordLayer::set_clear_rects(std::vector<Rect> rects) {
  if (rects != _clear) _clear = std::move(rects), redraw();
}

// ---- Drawing ----

void KeywordLayer::update(double dt) {
  _time += dt;
  std::erase_if(_moments, [this](const Moment& moment) { return _time - moment.at >= moment.seconds; });
  // When the last moment has ended and nothing else moves, this switches the updates off and draws
  // once more, which wipes that moment away.
  if (!_moves()) return _changed();
  if (_time - _drawn_at >= PICTURE_SECONDS) redraw();
}

void KeywordLayer::draw(Canvas& canvas) {
  _drawn_at = _time;
  if (size().x <= 1) return;
  Effect effect(*this, canvas);
  const auto color_of = [](const KeywordEffect& look, const KeywordEffectLayer* layer) {
    // A layer's own color goes before that of the look. If it cannot be parsed the result is
    // white, not the look's color.
    const std::string own = layer ? get_text(layer->options, "color") : "";
    return Color::parse(own.empty() ? look.color : own).value_or(Color(1, 1, 1));
  };
  // With motion off, lasting effects are held at one fixed time.
  const float time = _motion ? static_cast<float>(_time) : 0.35f;
  int badges = 0;
  for (const KeywordEffect& look : _looks) {
    if (look.moment_only) continue;
    effect.draw(look.effect, color_of(look, nullptr), time, 1);
    for (const KeywordEffectLayer& layer : look.layers)
      if (layer.when.empty()) effect.draw(layer.type, color_of(look, &layer), time, 1);
  }
  for (const Moment& moment : _moments) {
    const float share = static_cast<float>((_time - moment.at) / moment.seconds);
    if (moment.shatters) {
      effect.shatter(color_of(moment.look, nullptr), share);
      continue;
    }
    // Swells from 0 to 1.8 halfway and sinks back, so a moment neither appears nor ends with a
    // jump.
    const float strength = 1.8f * std::sin(PI * share);
    bool own = false;
    for (const KeywordEffectLayer& layer : moment.look.layers)
      if (layer.when == moment.when) {
        // Layers of a moment run at twice the speed, and by the real clock even when motion is
        // off.
        effect.draw(layer.type, color_of(moment.look, &layer), static_cast<float>(_time) * 2, strength);
        own = true;
      }
    if (!own) effect.draw(moment.look.effect, color_of(moment.look, nullptr), time, strength);  // it lights up
  }
  // Badges come last, to lie above effects and shards. Looks without a visible badge take no
  // place, so the column has no gaps.
  for (const KeywordEffect& look : _looks)
    if (look.show_badge && !look.moment_only) effect.badge(look, badges++, _flash_of(look.id));
}

}  // namespace qm
