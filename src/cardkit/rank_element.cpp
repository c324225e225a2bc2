/*
 * Builds a rank's emblem as a stack of named child controls that an animation can move one by one.
 * The constructor looks up the level's record, shows cached pictures for the metal parts and adds
 * light parts that are drawn directly and start out transparent. part() finds a child by the layer
 * name of a track, and rest() undoes what an animation did to them.
 */
#include "cardkit/rank_element.h"

#include <cmath>
#include <map>

#include "base/platform.h"
#include "cardkit/card_kit.h"
#include "cardkit/livery.h"
#include "cardkit/stones.h"
#include "scene/viewport.h"
#include "scene/widgets.h"

namespace qm {

namespace {

struct EmblemLook {
  Color color, accent;
  int pips;
  Vec2 half;  // of the emblem in its element
};

// Cut metal has hard edges: each part is drawn once, large and smoothed, and all emblems of a level show that picture.
TextureRef emblem_picture(const std::string& key, const EmblemLook& look, Stones::EmblemPart part, Vec2 size,
                          Vec2 pixels) {
  static std::map<std::string, TextureRef> known;
  // A static initializer runs once, so the clearing is registered a single time however many
  // emblems are drawn.
  static const bool registered = (on_reset([] { known.clear(); }), true);
  (void)registered;
  // The key joins the caller's text, the part and the width in pixels. A box 40 wide thus gets
  // separate pictures at sharpness 1 and 2. A new key yields an empty slot, which the reference
  // lets the last line fill.
  TextureRef& picture = known[key + fill("/%d/%d", {static_cast<int>(part), static_cast<int>(pixels.x)})];
  if (picture) return picture;
  Control drawing;
  drawing.on_draw.connect([&](Canvas& canvas) {
    Facets facets(canvas);
    Stones::emblem(facets, size / 2, look.half, look.color, look.accent, look.pips, part);
  });
  return picture = compose(drawing, size, pixels);
}

// Lights, around the middle of the emblem

void draw_heat(Canvas& canvas, Vec2 middle, Vec2 half, Color color) {
  constexpr int STEPS = 12;
  // From the largest outline, 1.6 times the emblem, inward to 1.105. The faint layers overlap more
  // and more toward the emblem, which makes the glow fall off outward.
  for (int i = STEPS; i > 0; --i)
    canvas.polygon(Stones::emblem_outline(middle, half * (1.06f + 0.045f * static_cast<float>(i))),
                   color.with_alpha(0.055f));
  canvas.polygon(Stones::emblem_outline(middle, half * 1.06f), color);
}

// The first ray points up and each second one has 0.55 of the length. The number of rays should be
// even, or two long ones would meet where the circle closes.
void draw_rays(Canvas& canvas, Vec2 middle, float reach, int rays, float thin, Color color) {
  for (int i = 0; i < rays; ++i) {
    const Vec2 way = Vec2{0, -1}.rotated(2 * PI * static_cast<float>(i) / static_cast<float>(rays));
    const Vec2 side = Vec2{-way.y, way.x} * (reach * thin);
    const float length = reach * (i % 2 ? 0.55f : 1.0f);
    canvas.polygon({middle + side, middle + way * length, middle - side}, {color, color.with_alpha(0), color});
  }
}

// Sine and cosine of the index scatter the pieces, so the pattern is the same at each drawing. The
// angle strays by at most 0.3 of a step, so neighbors never swap places; the distance lies between
// 0.44 and 1 of the reach.
void draw_splinters(Canvas& canvas, Vec2 middle, float reach, Color color) {
  constexpr int COUNT = 14;
  for (int i = 0; i < COUNT; ++i) {
    const Vec2 way = Vec2{0, -1}.rotated(6.2831853f * (static_cast<float>(i) + 0.3f * std::sin(7.0f * i)) / COUNT);
    const Vec2 at = middle + way * (reach * (0.72f + 0.28f * std::cos(5.0f * i))), side{-way.y, way.x};
    const float length = reach * (i % 3 ? 0.07f : 0.13f), half = reach * 0.016f;
    canvas.polygon({at - way * length, at + side * half, at + way * length, at - side * half}, color);
  }
}

}  // namespace

RankElement::RankElement(std::string element_id, Json record, float sharpness)
    : id(std::move(element_id)), _level(std::atoi(get_text(record, "level").c_str())) {
  const std::string rank = get_text(record, "rank");
  _animation = animation_of(rank, _level);
  pointer = Pointer::ignore;
  const auto number = [&](const char* key) { return static_cast<float>(get_real(record, key)); };
  const Vec2 box{number("w"), number("h")};
  // The record's x and y are the middle of the emblem: x 100 with w 40 puts the left edge at 80.
  set_rect({Vec2{number("x"), number("y")} - box / 2, box});
  set_pivot(box / 2);
  const Json* drawn = level_record(rank, _level);
  // An unknown rank or level leaves an element with a place and a size but no parts, for which
  // part() returns null for any layer except "card".
  if (!drawn) return;

  const auto color = [&](const char* key, Color fallback) {
    return Color::parse(get_text(*drawn, key)).value_or(fallback);
  };
  // The tighter side decides. A box of 100 by 100 gives 40, and so half extents of 46 by 40; at
  // 100 by 50 the height limits it to about 23.8.
  const float half = std::min(box.x / 2.5f, box.y / 2.1f);
  const EmblemLook look{color("color", Livery::GOLD),
                        color("accent", {1, 1, 1}),
                        static_cast<int>(get_int(*drawn, "pips", _level)),
                        {half * 1.15f, half}};
  const auto add_part = [&](const char* layer) -> Control& {
    Control& part = add<Control>();
    part.name = layer;
    part.pointer = Pointer::ignore;
    part.set_size(box);
    part.set_pivot(box / 2);
    return part;
  };
  const auto show = [&](const char* layer, Stones::EmblemPart which, float from, float to) {
    const TextureRef picture = emblem_picture(write_json(*drawn), look, which, box, box * sharpness);
    // Drawing happens after the constructor has returned, so the callback copies what it needs.
    // The same shares cut the source and the target, which keeps the two halves of the ring
    // aligned and unstretched.
    add_part(layer).on_draw.connect([=](Canvas& canvas) {
      const Vec2 pixels = picture->size();
      canvas.picture_part(picture, {box.x * from, 0, box.x * (to - from), box.y},
                          {pixels.x * from, 0, pixels.x * (to - from), pixels.y});
    });
  };
  show("left", Stones::EmblemPart::ring, 0, 0.5f), show("right", Stones::EmblemPart::ring, 0.5f, 1);
  show("core", Stones::EmblemPart::core, 0, 1), show("pips", Stones::EmblemPart::pips, 0, 1);

  // Additive blending also marks a part as a light: rest() sets the opacity of such parts to 0 and
  // that of the others to 1.
  const auto light = [&](const char* layer, std::function<void(Canvas&)> draw) {
    Control& part = add_part(layer);
    part.on_draw.connect(std::move(draw));
    part.blend = Blend::add;
    part.set_alpha(0);
  };
  constexpr Color WHITE_HOT = Color::hex("fff6e0"), GLOWING = Color::hex("ff8a34");
  const Vec2 middle = box / 2;
  const Color own = look.accent.lightened(0.3f);
  light("ember", [=](Canvas& canvas) { draw_heat(canvas, middle, look.half, GLOWING); });
  light("heat", [=](Canvas& canvas) { draw_heat(canvas, middle, look.half, WHITE_HOT); });
  light("halo", [=](Canvas& canvas) {
    // A wide faint band, a narrower one and a thin solid line on the same circle. For half 40 they
    // are 6.4, 3.2 and 1.2 wide.
    for (const auto& [width, alpha] : {std::pair{0.16f, 0.22f}, {0.08f, 0.4f}, {0.03f, 1.0f}})
      canvas.circle(middle, half * 1.2f, own.with_alpha(alpha), half * width);
  });
  light("spark", [=](Canvas& canvas) { draw_rays(canvas, middle, half * 2.4f, 16, 0.035f, WHITE_HOT); });
  light("splinters", [=](Canvas& canvas) { draw_splinters(canvas, middle, half * 1.3f, WHITE_HOT); });
  // Sits near the upper left tip of the crest instead of its middle.
  light("glint", [=](Canvas& canvas) {
    draw_rays(canvas, middle + look.half * Vec2{-0.86f, -0.5f}, half * 0.8f, 8, 0.06f, {1, 1, 1});
  });
}

Control* RankElement::part(std::string_view layer) { return layer == "card" ? this : child_as<Control>(layer); }

void RankElement::rest() {
  clear_display(), set_alpha(1);
  for (const auto& child : children())
    if (Control* part = child->as_control()) part->clear_display(), part->set_alpha(part->blend == Blend::add ? 0 : 1);
}

// Levels count from 1. With three levels in the table, level 5 gets the third; a level below 1, an
// empty list or an unknown rank gives null. The result points into the kit's table, so it must not
// outlive that.
const Json* RankElement::level_record(std::string_view rank, int level) {
  for (const Json& entry : CardKit::ranks()) {
    if (get_text(entry, "id") != rank) continue;
    const Json& levels = get_list(entry, "levels");
    return level < 1 || levels.empty() ? nullptr : &levels[std::min<size_t>(level, levels.size()) - 1];
  }
  return nullptr;
}

// No record means an empty sequence, while a record without an animation gets the usual one: a
// fade in over 0.2 seconds as the emblem shrinks from 1.9 to its size by 0.5. An animation of its
// own replaces that as a whole; nothing is merged.
MotionSequence RankElement::animation_of(std::string_view rank, int level) {
  static const Json USUAL = {{"enter", 0.5},
                             {"hold", 0.9},
                             {"exit", 0.35},
                             {"tracks",
                              {{{"layer", "card"}, {"prop", "opacity"}, {"keys", {{0, 0}, {0.2, 1, "out_quad"}}}},
                               {{"layer", "card"}, {"prop", "scale"}, {"keys", {{0, 1.9}, {0.5, 1, "out_back"}}}}}}};
  const Json* record = level_record(rank, level);
  if (!record) return {};
  const Json* own = qm::find(*record, "animation");
  return read_motion(own ? *own : USUAL);
}

}  // namespace qm
