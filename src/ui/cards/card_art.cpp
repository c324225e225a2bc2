/*
 * Shows a card's picture cropped to fill the control, or a color gradient with an emblem and a
 * text while there is no texture. show_card() and show_blank() set the state that draw() reads. If
 * the picture is not there yet, show_card() asks for a call when it is ready and then runs again
 * for the same card. A change of the art variant also runs it again.
 */
#include "ui/cards/card_art.h"

#include <cmath>

#include "base/json.h"
#include "cardkit/card_kit.h"
#include "ui/cards/art_variant.h"

namespace qm {

namespace {
constexpr float TURN = 6.2831853f;
constexpr Color white(float alpha) { return {1, 1, 1, alpha}; }
Vec2 around(float angle, float radius) { return Vec2(std::cos(angle), std::sin(angle)) * radius; }
}  // namespace

CardArt::CardArt() {
  pointer = Pointer::ignore;
  clip = Clip::rect;
  _icon = &add<Label>();
  _icon->cover();
  _icon->pointer = Pointer::ignore;
  _icon->set_align(Align::center, Align::center);
  _icon->override_color("font_color", white(0.92f));
  _icon->override_color("outline_color", {0, 0, 0, 0.55f});
  _icon->override_number("outline_size", 6);
  ArtVariant::changed.connect(*this, [this] {
    // A blank holds no_card(), so a change of variant leaves its color and text alone.
    if (!_card->empty()) show_card(_card);
  });
}

// The fallback serves a card without raw data and a color that does not parse. A card that has raw
// data but no "icon_color" gets the gray named here instead.
Color CardArt::icon_color(CardRef card, Color fallback) {
  return card->raw ? Color::parse(get_text(*card->raw, "icon_color", "#7a7f99")).value_or(fallback) : fallback;
}

std::string CardArt::icon_text(CardRef card) { return card->raw ? get_text(*card->raw, "icon_text") : std::string(); }

// The larger ratio wins, so the box is covered and the excess is cut off. A 400 x 600 picture in a
// 200 x 200 box has scale 0.5 and shows 400 x 400; of the 200 cut from the height, 12% or 24 goes
// at the top, which keeps the upper part in view. The sides of the picture must not be zero, nor
// both sides of the box.
Rect CardArt::crop(Vec2 picture, Vec2 box) {
  const float scale = std::max(box.x / picture.x, box.y / picture.y);
  const Vec2 shown = box / scale, cut = picture - shown;
  return {{cut.x / 2, cut.y * FOCUS_Y}, shown};
}

void CardArt::show_card(CardRef card) {
  _card = card;
  _plain = false;
  _kind = card->type == CardType::none ? CardType::unit : card->type;
  const std::string path = ArtVariant::art_path(card);  // the small copy loads in a quarter of the time
  _texture = ArtVariant::is_packed(path) ? CardKit::load_tex(path, 0) : ArtVariant::load_texture(path);
  _tint = icon_color(card, {0.5f, 0.5f, 0.6f});
  _icon->set_text(_texture ? "" : icon_text(card));
  if (!_texture)
    ArtVariant::when_ready(card, *this, [this, card](const std::string&) {
      // By the time the picture arrives, the control may show another card or already have a
      // texture; the call then does nothing.
      if (card == _card && !_texture) show_card(card);
    });
  resized();
  redraw();
}

void CardArt::show_blank(Color color, std::string text, bool plain) {
  _texture = nullptr;
  _card = no_card();
  _kind = CardType::unit;
  _plain = plain;
  _tint = color;
  _icon->set_text(std::move(text));
  resized();
  redraw();
}

void CardArt::resized() {
  // Half the shorter side within limits: 100 x 140 gives 50, 20 x 30 is raised from 10 to 14, and
  // 200 x 280 is held at 56.
  const float font_size = std::clamp(std::floor(std::min(size().x, size().y) * 0.5f), 14.0f, 56.0f);
  _icon->override_font_size("font_size", font_size);
}

void CardArt::draw(Canvas& canvas) {
  const Rect box({}, size());
  if (_texture) return canvas.picture_part(_texture, box, crop(_texture->size(), size()));
  const Color top = _tint.lightened(0.3f), bottom = _tint.darkened(0.6f);
  // The corners run from the top left around to the bottom left, so the color pairs make a
  // gradient from top to bottom.
  canvas.polygon({{}, {size().x, 0}, size(), {0, size().y}}, {top, top, bottom, bottom});
  if (_plain) return;
  if (_kind == CardType::spell)
    _draw_rune(canvas);
  else if (_kind == CardType::tactical_module)
    _draw_circuit(canvas);
  else
    _draw_shield(canvas);
}

void CardArt::_draw_rune(Canvas& canvas) const {
  const Vec2 c = size() / 2;
  const float radius = 0.46f * std::min(size().x, size().y);
  canvas.circle(c, radius, white(0.22f), 2);
  canvas.circle(c, 0.68f * radius, white(0.22f), 1.5f);
  for (int i = 0; i < 8; ++i) {
    const float angle = TURN / 8 * i;
    canvas.line(c + around(angle, 0.2f * radius), c + around(angle, radius), white(0.14f), 2);
    // Half a step further than the spoke, so the dots sit between the spokes.
    canvas.disc(c + around(angle + TURN / 16, 0.84f * radius), 2.5f, white(0.3f));
  }
}

void CardArt::_draw_circuit(Canvas& canvas) const {
  const float w = size().x, h = size().y, side = 0.28f * std::min(w, h);
  const Vec2 c = size() / 2;
  // Each share gives a trace from the left edge and its mirror image from the right. They bend to
  // the middle height at 0.38 and 0.62 of the width, which on an upright card is just inside the
  // core, whose sides lie at 0.36 and 0.64.
  for (float share : {0.2f, 0.4f, 0.6f, 0.8f}) {
    const float y = share * h;
    canvas.polyline({{0, y}, {0.3f * w, y}, {0.38f * w, c.y}}, white(0.2f), 2);
    canvas.polyline({{w, y}, {0.7f * w, y}, {0.62f * w, c.y}}, white(0.2f), 2);
    canvas.disc({0.3f * w, y}, 3, white(0.3f));
  }
  const Rect core(c - Vec2(side, side) / 2, {side, side});
  canvas.rect(core, white(0.16f));
  canvas.rect_outline(core, white(0.35f), 2);
}

void CardArt::_draw_shield(Canvas& canvas) const {
  const float w = size().x, h = size().y;
  canvas.disc({0.5f * w, 0.42f * h}, 0.45f * std::min(w, h), white(0.1f));
  // The run to the right depends on the height alone, so the slant is the same at any width.
  for (float share : {0.2f, 0.5f, 0.8f}) canvas.line({share * w, h}, {share * w + 0.5f * h, 0}, white(0.05f), 6);
}

}  // namespace qm
