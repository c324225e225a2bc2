/*
 * Enlarges one layer of a card's face and draws it a second time over the card, so that it stands
 * out of the frame. After add_to(), prepare() is called until it returns true; lean_out() then
 * grows the figure, and sink() or rest() takes it back. They all go through _size, which sets both
 * the pose of the layer within the face and the mesh that draw() lays over it, so the two parts
 * stay aligned.
 */
#include "ui/packs/leaning_figure.h"

#include <algorithm>

#include "base/text.h"
#include "cardkit/face_painter.h"
#include "cardkit/kit_card_view.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

constexpr float LARGEST = 1.2f, LARGE = 1.17f, BREATH = 0.01f;
constexpr Vec2 ABOUT{50, 88};  // where it grows from, in units of the card

// Cards whose figure is complete down to the frame's edge
constexpr std::string_view LEANING[] = {
    "Abyssal Maw", "Alpha of the Dark Wood", "Arc Colossus", "Duchess of Echoes", "Elder of the Red Court",
    "Leviathan",   "Prismatic Colossus",     "Storm Titan"};

// Opacity of the figure outside the frame. It fades to 0 at the picture's upper edge, over the card's lower part
// (beside the card: below its shoulders) and over the stone with the cost.
float shown_at(Vec2 unit, Vec2 on_picture) {
  // On the card the figure is full down to 38 and gone at 46, where the mesh of _draw_figure()
  // ends. Five units or more beside the card the foot is 38 - 3.4 * 5 = 21, so it is gone at 29.
  // Around the cost nothing shows within 12.5 units, and all of it from 14.5 on.
  constexpr float BEGINS = 10, FOOT = 38, FADES = 8, STONE = 12.5f, EDGE = 2;
  constexpr Vec2 COST{4.2f, 22.14f};
  constexpr float WIDEST = 5, RISES = 3.4f;  // how far beside the card the foot has risen to its shoulders
  const auto share = [](float value) { return std::clamp(value, 0.0f, 1.0f); };
  const float beside = std::max({CardGeometry::PANEL[0].x - unit.x, unit.x - CardGeometry::PANEL[2].x, 0.0f});
  const float foot = FOOT - RISES * std::min(beside, WIDEST);
  return share(on_picture.y / BEGINS) * share((foot + FADES - unit.y) / FADES) *
         share(((unit - COST).length() - STONE) / EDGE);
}

}  // namespace

LeaningFigure* LeaningFigure::add_to(CardView& card) {
  if (card.faces().empty() || !contains(LEANING, card.def->name)) return nullptr;
  CardFaceLab& face = *card.faces().front();
  // Only a face with a lab gets a figure: apart from rest(), the methods below use lab() without a
  // check.
  return face.lab() ? &face.add<LeaningFigure>(face) : nullptr;
}

LeaningFigure::LeaningFigure(CardFaceLab& face) : _face(face) {
  name = "LeaningFigure";
  pointer = Pointer::ignore;
  cover();
}

size_t LeaningFigure::_layer() const {
  const Json& layers = _face.lab()->layers();
  // When no layer holds the figure, the result is the number of layers, which prepare() and
  // lean_out() test for before they use it as an index.
  size_t at = 0;
  while (at < layers.size() && get_text(layers[at], "art") != CardSkins::CHARACTER_TOKEN) ++at;
  return at;
}

bool LeaningFigure::prepare() {
  KitCard& card = *_face.lab();
  const size_t layers = card.layers().size();
  if (_layer() == layers) return true;
  for (size_t i = 0; i < layers; ++i)
    if (const TextureRef picture = card.layer_picture(i); picture && !picture->prepare(Texture::Pace::in_steps))
      return false;
  // The view prepares the face once with the figure at the size where it will come to stand, then
  // rest() undoes the pose.
  _grow_to(LARGE);
  _face.view()->prepare();
  rest();
  return true;
}

void LeaningFigure::lean_out() {
  if (_layer() == _face.lab()->layers().size()) return;
  if (!Fx::flights_on()) return _grow_to(LARGE);
  const auto grow = [this](float size) { _grow_to(size); };
  _tweens.stop();
  _tweens.on(*this)
      .each(0.28, _size, LARGEST, grow)
      .curve(Curve::cubic_out)
      .each(0.12, LARGEST, LARGE, grow)
      .curve(Curve::sine_in_out)
      .call([this, grow] {
        // Breathing starts when the growth has ended, so that the loop repeats only the way from
        // 1.17 to 1.18 and back, not the growth.
        _tweens.on(*this)
            .each(1.3, LARGE, LARGE + BREATH, grow)
            .curve(Curve::sine_in_out)
            .each(1.3, LARGE + BREATH, LARGE, grow)
            .curve(Curve::sine_in_out)
            .loops();
      });
}

void LeaningFigure::sink(double seconds) {
  // The breathing must end first, or it would go on setting the size against this tween.
  _tweens.stop();
  if (_size > 1)
    _tweens.on(*this).each(seconds, _size, 1, [this](float size) { _grow_to(size); }).call([this] { rest(); });
}

void LeaningFigure::rest() {
  _tweens.stop();
  _size = 1;
  if (KitCard* card = _face.lab()) card->rest_pose();
  redraw();
}

void LeaningFigure::_grow_to(float size) {
  _size = size;
  KitCard& card = *_face.lab();
  // A layer is scaled about its middle, which would push ABOUT away from there by (size - 1) times
  // its distance. This shift takes that back, so ABOUT stays where it is at every size.
  const Vec2 from_middle = Vec2(0.5f, 0.5f) - CardGeometry::unit_to_share(ABOUT);
  card.set_pose(get_text(card.layers()[_layer()], "name"), {1, 0, {size, size}, from_middle * (size - 1)});
  redraw();
}

void LeaningFigure::draw(Canvas& canvas) {
  if (_size <= 1) return;
  constexpr Vec2 FALLS{1.5f, 2.4f};  // its shadow, in units
  constexpr float SOFT = 1.4f;
  // Fades the overlay in with the growth: half visible at size 1.04, and fully from 1.08 on.
  const float out = std::min(1.0f, (_size - 1) / 0.08f);
  // Four faint copies around the shadow's place give it a soft edge. Where all of them overlap,
  // they darken by 1 - 0.84^4, about a half.
  for (Vec2 corner : {Vec2(-SOFT, -SOFT), Vec2(SOFT, -SOFT), Vec2(SOFT, SOFT), Vec2(-SOFT, SOFT)})
    _draw_figure(canvas, FALLS + corner, Color(0, 0, 0, 0.16f * out));
  _draw_figure(canvas, {}, Color(1, 1, 1, out));
}

// A mesh over the upper part of the card, since the card may be tilted. Each vertex has the figure's opacity there.
void LeaningFigure::_draw_figure(Canvas& canvas, Vec2 shift, Color color) const {
  constexpr float STEP = 4;
  constexpr Vec2 FROM{-10, -18}, TO{110, 46};
  constexpr int COLUMNS = static_cast<int>((TO.x - FROM.x) / STEP), ROWS = static_cast<int>((TO.y - FROM.y) / STEP);
  KitCard& card = *_face.lab();
  const size_t layer = _layer();
  const TextureRef picture = card.layer_picture(layer);
  if (!picture) return;
  const FacePainter::Placed placed = FacePainter::place_of(card.layers()[layer], picture->size());
  std::vector<Vertex> knots;
  for (int row = 0; row <= ROWS; ++row)
    for (int column = 0; column <= COLUMNS; ++column) {
      const Vec2 unit = FROM + Vec2(static_cast<float>(column), static_cast<float>(row)) * STEP;
      // Goes back from the place on the card to the place in the unscaled picture. At size 1.2 a
      // vertex at height -8 shows the picture at 88 - 96 / 1.2 = 8.
      const Vec2 on_picture = ABOUT + (unit - ABOUT) / _size;
      knots.push_back({_face.project_unit(CardGeometry::unit_to_point(unit + shift)),
                       placed.from + CardGeometry::unit_to_share(on_picture) * placed.step,
                       color.with_alpha(color.a * shown_at(unit + shift, on_picture))});
    }
  std::vector<Vertex> corners;
  for (int row = 0; row < ROWS; ++row)
    for (int column = 0; column < COLUMNS; ++column) {
      const int at = row * (COLUMNS + 1) + column, below = at + COLUMNS + 1;
      const int cell[] = {at, at + 1, below + 1, below};
      // Cells with no visible corner are left out; one visible corner is enough to keep a cell, as
      // the opacity runs out across it.
      if (std::all_of(std::begin(cell), std::end(cell), [&](int knot) { return knots[knot].color.a <= 0; })) continue;
      for (int knot : {0, 1, 2, 0, 2, 3}) corners.push_back(knots[cell[knot]]);
    }
  canvas.triangles(corners, picture);
}

}  // namespace qm
