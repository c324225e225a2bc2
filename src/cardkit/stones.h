// Cut stones. Each kind of number has a cut of its own, so that its shape tells it apart before its color does.
#pragma once

#include <string>
#include <string_view>

#include "cardkit/facets.h"

namespace qm {

enum class StoneCut { cost, attack, health, shield };
enum class StoneTone { plain, raised, lowered };

class Stones {
 public:
  static constexpr Color RAISED = Color::hex("55ff7e"), LOWERED = Color::hex("ff6c7a");

  // A stone in a gold setting with a number on it; "6→0" shows a number and what it is about to become.
  static const Polygon& outline(StoneCut cut);  // around (0, 0), with a half width of 1
  static void draw(Facets& facets, StoneCut cut, Vec2 center, float width, StoneTone tone = StoneTone::plain);
  static void number(Facets& facets, std::string_view text, Vec2 center, float width,
                     StoneTone tone = StoneTone::plain);
  static float number_size(std::string_view text, float width);

  // Small ones
  static void diamond(Facets& facets, Vec2 center, float half_width, const Ramp& ramp);  // a stud of metal
  static void rarity(Facets& facets, Vec2 center, float width, Color color);
  static void bare(Facets& facets, const Polygon& shape, Vec2 center, float half_width, Color color);  // no setting
  // An essence stone: the color decides its shape. `second` is the other half of a stone that either color pays for.
  static void essence(Facets& facets, Vec2 center, float width, Color color, const Color* second = nullptr);
  static const Polygon& essence_outline(std::string_view shape);  // triangle, hexagon, star; else a diamond
  static void essence_coin(Facets& facets, Vec2 center, float radius);
  static constexpr Color ANY_ESSENCE{0.82f, 0.86f, 0.95f};

  // The emblem of a mastery level, in three parts
  enum class EmblemPart { all, ring, core, pips };
  static Polygon emblem_outline(Vec2 center, Vec2 half);
  static void emblem(Facets& facets, Vec2 center, Vec2 half, Color color, Color accent, int pips,
                     EmblemPart part = EmblemPart::all);
  // Icons on the thresholds of a counter: Circle, Heart, Star, Shield, Rectangle
  static void sign(Facets& facets, std::string_view icon, Vec2 center, float radius);

 private:
  static void _change(Facets& facets, std::string_view before, std::string_view after, Vec2 center, float width,
                      StoneTone tone);
};

}  // namespace qm
