/*
 * Paints cards' pictures side by side through a mesh whose corners carry the opacity, so they can
 * fade out without a mask. show_cards only lists the cards; the first draw after it requests the
 * textures, and each one that arrives triggers a redraw. change_to keeps the old list beneath the
 * new one while _shown rises to 1, and _light drives both zoom and ink.
 */
#include "ui/scenery/card_scene.h"

#include <algorithm>

#include "scene/tween.h"
#include "ui/cards/art_variant.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

constexpr Color NIGHT = Color::hex("0c091e");
constexpr float LIT_ZOOM = 0.05f;
constexpr double LIGHT_TIME = 0.2;

}  // namespace

CardScene::CardScene() {
  pointer = Pointer::ignore;
  clip = Clip::rect;
}

void CardScene::show_cards(const Cards& cards) {
  _pictures.clear();
  for (CardRef card : cards) _pictures.push_back({card, nullptr});
  _asked = false;
  redraw();
}

// If the picture isn't there yet, this runs again once it is ready. Only the current list is
// filled, so a late answer for a replaced card changes no picture.
void CardScene::_load(CardRef card) {
  const TextureRef texture = ArtVariant::load_texture(ArtVariant::art_path(card));
  for (Picture& picture : _pictures)
    if (picture.card == card) picture.texture = texture;
  if (!texture) ArtVariant::when_ready(card, *this, [this, card](const std::string&) { _load(card); });
  redraw();
}

void CardScene::change_to(const Cards& cards, double seconds) {
  // Comparing both ends also compares the lengths. The same cards in the same order keep their
  // textures and start no fade.
  if (std::equal(cards.begin(), cards.end(), _pictures.begin(), _pictures.end(),
                 [](CardRef card, const Picture& picture) { return card == picture.card; }))
    return;
  _before = std::move(_pictures);
  show_cards(cards);
  const Property<float> shown = {[this] { return _shown; }, [this](float value) { _shown = value, redraw(); }};
  // Without tweens, or while hidden, the new pictures take over at once.
  if (Fx::tweens_on() && this->shown())
    tween(*this).from_to(seconds, shown, 0.0f, 1.0f);
  else
    shown.set(1);
}

void CardScene::light_up(bool on) {
  const Property<float> light = {[this] { return _light; }, [this](float value) { _light = value, redraw(); }};
  if (Fx::flights_on() && in_tree())
    tween(*this).to(LIGHT_TIME, light, on ? 1.0f : 0.0f).curve(Curve::quad_out);
  else
    light.set(on ? 1.0f : 0.0f);
}

// Drawing

float CardScene::_strength(Vec2 at) const {
  const Vec2 share = at / size();
  const float along = std::clamp((share.x - _look.begins) / (_look.full - _look.begins), 0.0f, 1.0f);
  // An `ends` of 1 would divide by zero, so it is handled apart. Across, the default look reaches
  // half strength at a share of 0.32: (0.32 - 0.04) / 0.56.
  const float down = _look.ends < 1 ? std::clamp((1 - share.y) / (1 - _look.ends), 0.0f, 1.0f) : 1;
  return along * down;
}

void CardScene::draw(Canvas& canvas) {
  if (size().x < 1 || size().y < 1) return;
  // The flag is set before loading, so later draws don't ask again.
  if (!std::exchange(_asked, true))
    for (const Picture& picture : _pictures) _load(picture.card);
  const auto draw_all = [&](const std::vector<Picture>& pictures, float alpha) {
    const float width = size().x / static_cast<float>(std::max<size_t>(1, pictures.size()));
    for (size_t i = 0; i < pictures.size(); ++i)
      _draw_picture(canvas, pictures[i].texture, {width * static_cast<float>(i), 0, width, size().y}, alpha);
  };
  // The old pictures stay at full opacity below; fading them too would let the background show
  // through halfway.
  if (_shown < 1) draw_all(_before, 1);
  draw_all(_pictures, _shown);
}

// Draws a mesh whose corners set the picture's opacity.
void CardScene::_draw_picture(Canvas& canvas, const TextureRef& texture, const Rect& place, float alpha) const {
  constexpr int STEPS = 12;
  if (!texture) return;
  const Vec2 picture = texture->size();
  // The larger ratio makes the picture fill its place: 500 x 500 in 400 x 200 gives 0.8, and full
  // light adds 5%.
  const float zoom = std::max(place.size.x / picture.x, place.size.y / picture.y) * (1 + LIT_ZOOM * _light);
  const float half = place.size.y / zoom / 2 / picture.y;  // of what is seen, as a share of the picture
  // Keeps the visible part within the picture. In that example half is 200 / 0.8 / 2 / 500 = 0.25,
  // so the middle may lie from 0.25 to 0.75.
  const Vec2 middle{0.5f, std::clamp(_look.middle, half, 1 - half)};
  const float night = _look.night * (1 - _light);

  std::vector<Vertex> lit, dark;
  const auto corner = [&](int column, int row) {
    Vec2 at = place.position + place.size * Vec2{static_cast<float>(column), static_cast<float>(row)} / STEPS;
    // Measured against the whole control, so with two cards only the outer right corners are cut.
    // At 2 from the top a corner size of 6 pulls the edge in by 4. The texture position is taken
    // afterwards, so the picture is trimmed there and not squeezed.
    const float cut = _look.corner - std::min(at.y, size().y - at.y);
    at.x = std::min(at.x, size().x - std::max(0.0f, cut));
    const Vec2 uv = middle + (at - place.center()) / (picture * zoom);
    const float strength = _strength(at) * alpha;
    return std::pair{Vertex{at, uv, {1, 1, 1, strength}}, Vertex{at, {}, NIGHT.with_alpha(night * strength)}};
  };
  for (int row = 0; row < STEPS; ++row)
    for (int column = 0; column < STEPS; ++column) {
      const auto a = corner(column, row), b = corner(column + 1, row), c = corner(column + 1, row + 1),
                 d = corner(column, row + 1);
      // Two triangles for each cell; the ink uses the same corners and so fades along with the
      // picture it covers.
      for (const auto& each : {a, b, c, a, c, d}) lit.push_back(each.first), dark.push_back(each.second);
    }
  canvas.triangles(lit, texture);
  canvas.triangles(dark);
}

}  // namespace qm
