/*
 * Paints a framed view of the plaza behind a deck: painting, low sun, card rails, shadows and the
 * commander's banner. The square's own `draw` composes the painting, the light and the rails into
 * one picture, and two child controls draw shadows and banner over it. All places are read at draw
 * time from the controls in `places`, `commander`, `title` and `_look`, turned into the square's
 * coordinates by `_own_place`. `draw` also finds `_sun`, which the shadows use, so it has to run
 * before them.
 */
#include "ui/menu/hub_square.h"

#include <algorithm>
#include <cmath>

#include "cardkit/livery.h"
#include "scene/stage.h"
#include "scene/viewport.h"
#include "ui/cards/rail.h"
#include "ui/cards/shelf_cell.h"
#include "ui/menu/menu_hall.h"

namespace qm {

namespace {

constexpr Vec2 SUN_WIDE{1056, 260}, SUN_TALL{767, 442};  // in the paintings
constexpr float CUT = 15;                                // of the cut corners, which match the panel's frame

// Light or darkness that ends softly, within an ellipse
void draw_soft(Canvas& canvas, Vec2 middle, Vec2 size, Color color, Blend blend) {
  // Made once at first use and shared by all calls; `color` tints it, and `size` is the full width
  // and height of the ellipse.
  static const TextureRef SOFT =
      radial_gradient({{0, {1, 1, 1, 1}}, {0.3f, {1, 1, 1, 0.75f}}, {0.6f, {1, 1, 1, 0.3f}}, {1, {1, 1, 1, 0}}});
  canvas.picture(SOFT, {middle - size / 2, size}, color, blend);
}

}  // namespace

HubSquare::HubSquare(const Control& look, Faction faction) : _look(look), _faction(faction) {
  name = "HubSquare";
  pointer = Pointer::ignore;
  clip = Clip::rect;
  // Each part is a layer as large as the square with its own `on_draw`, so it can be redrawn
  // without composing the picture again.
  const auto add_part = [this](void (HubSquare::*draw_part)(Canvas&) const) {
    auto& part = add<Control>();
    part.pointer = Pointer::ignore;
    part.cover();
    part.on_draw.connect([this, draw_part](Canvas& canvas) { (this->*draw_part)(canvas); });
    return &part;
  };
  _shadows = add_part(&HubSquare::_draw_shadows);
  _standard = add_part(&HubSquare::_draw_standard);
}

// Needed when cards, title or commander have moved, since their places are read only while
// drawing.
void HubSquare::draw_anew() {
  for (Control* part : {static_cast<Control*>(this), _shadows, _standard}) part->redraw();
}

// Redraws just the shadow layer, which keeps a step by step change of the length cheap. At 0 or
// below no shadow is drawn.
void HubSquare::set_shadows(float length) {
  _length = length;
  _shadows->redraw();
}

// Goes from the part's space to the global one and back into the square's, so the part may sit
// anywhere in the tree. For a turned part the result is the box around it.
Rect HubSquare::_own_place(const Control& part) const {
  const Transform2D way = global_layout_transform().inverse() * part.global_layout_transform();
  return way.bounds({{}, part.size()});
}

void HubSquare::draw(Canvas& canvas) {
  // At 30 or less the cut corners would meet or cross.
  if (size().x <= 2 * CUT || size().y <= 2 * CUT) return;
  Control scene;
  auto& hall = scene.add<MenuHall>("plaza", Color(0, 0, 0, 0));
  // The painting gets the place of `_look` rather than of the square, so the square shows the
  // piece of it that lies there.
  hall.set_rect(_own_place(_look));
  _sun = hall.position() + hall.at(hall.tall() ? SUN_TALL : SUN_WIDE);
  scene.add<Control>().on_draw.connect([this](Canvas& into) {
    _draw_sun(into, _sun);
    _draw_ranks(into);
  });
  const float pixels = Stage::get().pixels_a_unit() * global_layout_transform().scale().x;
  const TextureRef picture = compose(scene, size(), size() * std::max(pixels, 0.1f), false);
  const Vec2 end = size();
  const Polygon outline = {{CUT, 0},     {end.x - CUT, 0}, {end.x, CUT}, {end.x, end.y - CUT}, {end.x - CUT, end.y},
                           {CUT, end.y}, {0, end.y - CUT}, {0, CUT}};
  std::vector<Vec2> uvs;
  // Corners as shares of the size are also the places in the picture, so it isn't stretched and
  // just loses its corners.
  for (const Vec2 corner : outline) uvs.push_back(corner / end);
  canvas.polygon(outline, uvs, picture);
}

// ---- Light ----

void HubSquare::_draw_sun(Canvas& canvas, Vec2 sun) const {
  draw_soft(canvas, sun, {1240, 840}, Color::hex("ffc27a").with_alpha(0.18f), Blend::add);
  if (!title) return;
  const Rect words = _own_place(*title);
  // A title 500 wide counts as 360: the dark patch is then centered 180 from its left edge and is
  // 828 wide.
  const float width = std::min(words.size.x, 360.0f);  // it keeps clear of the sun
  draw_soft(canvas, {words.left() + width / 2, words.center().y}, {width * 2.3f, words.size.y * 4.5f},
            Color::hex("160e36").with_alpha(0.8f), Blend::normal);
}

// ---- The deck ----

std::vector<HubSquare::Rank> HubSquare::_ranks() const {
  std::vector<Rank> ranks;
  for (const Control* place : places) {
    const Rect card = _own_place(*place);
    const float rail = card.top() + card.size.y * ShelfCell::RAIL_Y;
    if (ranks.empty() || ranks.back().rail + 1 < rail) ranks.push_back({rail, {}});
    ranks.back().cards.push_back(card);
  }
  return ranks;
}

void HubSquare::_draw_ranks(Canvas& canvas) const {
  const std::vector<Rank> ranks = _ranks();
  if (ranks.empty()) return;
  // Ties the glow to the size of the cards: at half of `CARD_SIZE` it is 900 x 165 and sits 55
  // below the last rail.
  const float zoom = ranks.front().cards.front().size.y / CardGeometry::CARD_SIZE.y;
  draw_soft(canvas, {_sun.x, ranks.back().rail + 110 * zoom}, Vec2(1800, 330) * zoom,
            Color::hex("ffb26c").with_alpha(0.75f), Blend::add);
  for (const Rank& rank : ranks) _draw_rail(canvas, rank);
}

// From the standard to the end of the square, or as far as the cards and a little more.
void HubSquare::_draw_rail(Canvas& canvas, const Rank& rank) const {
  const std::vector<Rank> ranks = _ranks();
  // Without a commander all rails take their width from the first row, so a last row with fewer
  // cards still gets a full rail. `front` is valid because the caller's `rank` came from a list
  // that wasn't empty.
  const Rank& full = ranks.front();
  if (commander && commander->visible()) {
    const float from = _own_place(*commander).right();
    return draw_rail(canvas, {from, rank.rail}, size().x - from);
  }
  const float fade = 126 * full.cards.front().size.y / CardGeometry::CARD_SIZE.y;
  const float from = std::max(0.0f, full.cards.front().left() - fade);
  draw_rail(canvas, {from, rank.rail}, std::min(size().x, full.cards.back().right() + fade) - from, {.fade = fade});
}

// The sun stands low behind the cards: the shadows of the last rank come towards us and spread.
void HubSquare::_draw_shadows(Canvas& canvas) const {
  constexpr float LENGTH = 0.67f, POINT = 0.14f, WIDTH = 0.79f, SPREAD = 1.42f;  // in shares of a card's place
  constexpr Color DARK = Color::hex("0c0626");
  const Color near = DARK.with_alpha(0.9f), far = DARK.with_alpha(0.3f), gone = DARK.with_alpha(0.15f);
  const std::vector<Rank> ranks = _ranks();
  if (ranks.empty() || _length <= 0) return;
  const Rank& rank = ranks.back();
  for (const Rect& card : rank.cards) {
    const float half = card.size.x * WIDTH / 2, middle = card.center().x;
    const float length = card.size.y * LENGTH, side = length - card.size.y * POINT;
    const auto at = [&](float x, float down) {
      down *= _length;
      // Moves points away from the sun's x the further down they lie. With the sun at 500, a point
      // at 600 lands at 642 at the full length and at 621 when `_length` is 0.5.
      return Vec2(_sun.x + (x - _sun.x) * (1 + (SPREAD - 1) * down / length), rank.rail + down);
    };
    canvas.polygon({at(middle - half, 0), at(middle + half, 0), at(middle + half, side), at(middle, length),
                    at(middle - half, side)},
                   {near, near, far, gone, far});
  }
  // This layer lies over the picture that already holds the rail, so the rail is drawn again to
  // cover the upper ends of the shadows.
  _draw_rail(canvas, rank);
}

// ---- The commander ----

void HubSquare::_draw_standard(Canvas& canvas) const {
  if (!commander || !commander->visible()) return;
  constexpr float FOOT = 37, POINT = 70, BESIDE = 4, SIGN = 100;
  constexpr int FOLDS = 5, STRIPS = 40;
  const Livery& livery = Livery::of(text_of(_faction));
  const Color cloth = livery.enamel.mixed(Color::hex("3a2030"), 0.22f);
  const Rect column = _own_place(*commander);
  const float left = column.left() - BESIDE, right = column.right() + BESIDE, middle = (left + right) / 2;
  const float low = size().y - FOOT, side = low - POINT;
  // Starts above the square, where `clip` hides the upper edge of the frame, so the banner seems
  // to hang in from outside.
  const Polygon outline = {{left, -20}, {right, -20}, {right, side}, {middle, low}, {left, side}};
  for (int i = 1; i <= 5; ++i)  // its shadow, away from the lamp
    canvas.polygon(inset(outline, -3 * static_cast<float>(i) + 4), Color(0, 0, 0, 0.09f));
  // Height of the pointed foot at `x`: `low` in the middle, 70 higher at the sides, 35 higher
  // halfway between.
  const auto foot_at = [&](float x) { return low - std::abs(x - middle) / (middle - left) * POINT; };
  for (int i = 0; i < STRIPS; ++i) {  // cloth in soft folds, darker toward its foot
    const auto shade = [&](int strip) {
      const float share = static_cast<float>(strip) / STRIPS;
      const float fold = std::sin(share * FOLDS * 3.14159265f + 0.4f);
      return cloth.darkened(0.16f - 0.12f * fold);
    };
    const float a = left + (right - left) * static_cast<float>(i) / STRIPS,
                b = left + (right - left) * static_cast<float>(i + 1) / STRIPS;
    // Each strip ends in the color the next one starts with, so no seams show. As `STRIPS` is
    // even, a border falls on the middle and the tip stays sharp.
    const Color from = shade(i), to = shade(i + 1);
    Facets(canvas).canvas().triangles({{{a, 0}, {}, from},
                                       {{b, 0}, {}, to},
                                       {{b, foot_at(b)}, {}, to.darkened(0.5f)},
                                       {{a, 0}, {}, from},
                                       {{b, foot_at(b)}, {}, to.darkened(0.5f)},
                                       {{a, foot_at(a)}, {}, from.darkened(0.5f)}});
  }
  Facets facets(canvas);
  facets.ring(inset(outline, -1.5f), outline, Livery::CUT);
  // Two slopes with opposite signs make a raised gold frame 7 wide.
  facets.bevel(outline, inset(outline, 4), Livery::gold(), 1);
  facets.bevel(inset(outline, 4), inset(outline, 7), Livery::gold(), -1);
  facets.canvas().polyline(outline, Livery::CUT, 2, true);
  facets.canvas().polyline(inset(outline, 7), cloth.darkened(0.55f), 1.5f, true);
  facets.canvas().polyline(inset(outline, 14), Livery::GOLD.with_alpha(0.6f), 1.2f, true);
  // Free height above the commander's first child; the faction's mark is drawn there if more than
  // 120 is left.
  const float above =
      column.top() + (commander->children().empty() ? 0 : commander->children().front()->as_control()->position().y);
  if (livery.mark && above > SIGN * 1.2f)
    facets.canvas().picture(livery.mark, {middle - SIGN / 2, above / 2 - SIGN / 2 + 8, SIGN, SIGN}, Livery::GOLD);
}

}  // namespace qm
