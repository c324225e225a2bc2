/*
 * Draws a card's art cut to a circle, or a tinted disc with a label over it while no texture is
 * loaded. The constructor, a new card and a change of art variant all lead to `_load`, which picks
 * the texture, sets or clears the letters and asks for a redraw. If the texture isn't there yet,
 * it waits for the art and loads again. `draw` only reads what `_load` left behind.
 */
#include "ui/cards/character_avatar.h"

#include <cmath>

#include "core/catalogue/characters.h"
#include "ui/cards/art_variant.h"
#include "ui/cards/avatar_motion.h"
#include "ui/cards/card_art.h"

namespace qm {

CharacterAvatar::CharacterAvatar(float side) {
  pointer = Pointer::ignore;
  set_minimum({side, side});
  set_size({side, side});
  _letters = &add<Label>();
  _letters->cover();
  _letters->pointer = Pointer::ignore;
  _letters->set_align(Align::center, Align::center);
  _letters->override_color("font_color", {1, 1, 1, 0.94f});
  _letters->override_color("outline_color", {0, 0, 0, 0.6f});
  _letters->override_number("outline_size", 5);
  // The size was set before the label existed, so its font size is worked out now.
  resized();
  ArtVariant::changed.connect(*this, [this] { _load(); });
  _load();
}

CharacterAvatar& CharacterAvatar::show_character(const std::string& id) {
  show_card(Characters::card(id));
  return *this;
}

void CharacterAvatar::show_card(CardRef card, bool twin) {
  // The same card with the same `twin` costs no reload or redraw.
  if (card == _card && twin == _twin) return;
  _card = card, _twin = twin;
  _load();
}

void CharacterAvatar::_load() {
  _texture = _card->empty() ? nullptr : ArtVariant::load_texture(ArtVariant::art_path(_card));
  if (!_texture && !_card->empty())
    ArtVariant::when_ready(_card, *this, [this, card = _card](const std::string&) {
      // The art may arrive after another card was shown, so only the card that asked for it loads
      // again, and only if it still has no texture.
      if (card == _card && !_texture) _load();
    });
  _letters->set_text(_texture ? "" : CardArt::icon_text(_card));
  redraw();
}

void CharacterAvatar::entered() { AvatarMotion::idle(*this); }

void CharacterAvatar::resized() {
  set_pivot(size() / 2);
  // A side of 64 gives 21 (21.76 rounded down); the limits keep letters between 10 and 48.
  if (_letters) _letters->override_font_size("font_size", std::clamp(std::floor(size().y * 0.34f), 10.0f, 48.0f));
}

void CharacterAvatar::draw(Canvas& canvas) {
  const Vec2 c = size() / 2;
  const float r = std::min(c.x, c.y);
  Polygon outline;
  for (int i = 0; i < POINTS; ++i) {
    const float angle = 6.2831853f * i / POINTS;
    outline.push_back(c + Vec2(std::cos(angle), std::sin(angle)) * r);
  }
  if (!_texture) {
    const Color tint = _card->empty() ? Color(0.42f, 0.45f, 0.55f) : CardArt::icon_color(_card, {0.42f, 0.45f, 0.55f});
    canvas.polygon(outline, tint.darkened(0.35f));
    canvas.disc(c - Vec2(0, 0.2f * r), 0.68f * r, tint.with_alpha(0.55f));
    return;
  }
  const Vec2 picture = _texture->size();
  const float side = std::min(picture.x, picture.y);
  const Rect crop = CardArt::crop(picture, {side, side});
  std::vector<Vec2> uvs;
  for (Vec2 point : outline) {
    const Vec2 from_middle = (point - c) * Vec2(_twin ? -1 : 1, 1);
    // Maps the circle onto the square crop: the left edge gives 0, the middle half of `side`, the
    // right edge all of it. Dividing by the picture's size makes shares of the texture. A twin
    // swaps left and right here, so its outline stays the same.
    uvs.push_back((crop.position + (from_middle + Vec2(r, r)) / (2 * r) * side) / picture);
  }
  constexpr Color PLAIN{1, 1, 1}, RED_INK{1, 0.42f, 0.38f};
  canvas.polygon(outline, uvs, _texture, _twin ? RED_INK : PLAIN);
}

}  // namespace qm
