/*
 * Draws a card's art cropped into the pentagon of its frame, as a button whose own styles are
 * emptied. The constructor sets the size and loads the texture; _load runs again when ArtVariant
 * signals a change or a missing picture arrives, and requests a redraw.
 */
#include "ui/cards/card_picture.h"

#include "cardkit/card_geometry.h"
#include "cardkit/livery.h"
#include "core/catalogue/card_db.h"
#include "ui/cards/art_variant.h"
#include "ui/cards/card_art.h"
#include "ui/cards/card_frame.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

CardPicture::CardPicture(CardRef card, float scale, std::function<void()> pressed) : _card(card) {
  name = "CardPicture";
  for (const char* state : {"normal", "hover", "pressed", "hover_pressed", "disabled", "focus"})
    override_style(state, std::make_shared<EmptyStyle>());
  if (pressed)
    on_pressed.connect(std::move(pressed));
  else
    pointer = Pointer::ignore, focus_mode = FocusMode::none;
  for (Signal<>* change : {&on_focus_gained, &on_focus_lost}) change->connect([this] { redraw(); });
  ArtVariant::changed.connect(*this, [this] { _load(); });
  set_card_scale(scale);
  _load();
}

void CardPicture::set_card_scale(float scale) { set_minimum(CardGeometry::CARD_SIZE * scale); }

void CardPicture::_load() {
  _texture = _card->empty() ? nullptr : ArtVariant::load_texture(ArtVariant::art_path(_card));
  redraw();
  if (!_texture && !_card->empty())
    ArtVariant::when_ready(_card, *this, [this](const std::string&) {
      // A change signal may have loaded the picture already.
      if (!_texture) _load();
    });
}

void CardPicture::draw(Canvas& canvas) {
  constexpr float RIM = 0.035f, CUT = 0.06f;  // widths of the frame's lines, as shares of the card's
  const Polygon outline = CardFrame::pentagon(size());
  if (outline.empty() || size().x <= 0) return;
  // Grows from the first corner over the others, so the crop fits the outline's bounds, not the
  // control's.
  Rect box(outline.front(), {});
  for (const Vec2 point : outline) box = box.merged({point, {}});
  if (_texture) {
    const Vec2 picture = _texture->size();
    const Rect crop = CardArt::crop(picture, box.size);
    // Each corner's share of the box is carried over to the crop, then divided by the picture's
    // size: with a crop of 400 x 600 at (100, 0) in a picture of 600 x 600, the box's center gives
    // (0.5, 0.5).
    std::vector<Vec2> places;
    for (const Vec2 point : outline)
      places.push_back((crop.position + (point - box.position) / box.size * crop.size) / picture);
    canvas.polygon(outline, places, _texture);
  } else {
    canvas.polygon(outline, CardArt::icon_color(_card, UITheme::PANEL_LIGHT).darkened(0.4f));
  }
  // The wider line goes first, so that it stays visible on both sides of the rim: at a width of
  // 200, 12 under 7.
  canvas.polyline(outline, Livery::CUT, size().x * CUT, true);
  canvas.polyline(outline, has_focus() ? UITheme::HIGHLIGHT : Livery::GOLD, size().x * RIM, true);
}

}  // namespace qm
