/*
 * Finds, loads and draws a single art layer of a card, whose looks are parameters of the "figure"
 * material. The constructor and a later notice both go through `_load`, which asks `path_of` for
 * the file; until there is a texture, `draw` paints nothing. `read_great` uses `path_of` too, so
 * both agree on which larger file replaces a usual one. The setters for the appearance go through
 * `_set`, which also asks for a redraw.
 */
#include "ui/cards/card_figure.h"

#include "base/text.h"
#include "ui/cards/art_variant.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

std::string path_of(CardRef card, CardFigure::Layer layer, CardFigure::Detail detail) {
  if (card->empty()) return "";
  const bool figure = layer == CardFigure::Layer::figure;
  const std::string path =
      ArtVariant::part_path(card, figure ? ArtVariant::PART_CHARACTER : ArtVariant::PART_BACKGROUND);
  return detail == CardFigure::Detail::great ? CardFigure::great_file(path) : path;
}

}  // namespace

std::string CardFigure::great_file(const std::string& path) {
  // Swaps only the leading folder and keeps the rest. A path from elsewhere, or one whose larger
  // file isn't packed, comes back unchanged; callers compare the result with the argument to learn
  // whether there is a larger file.
  constexpr std::string_view GREAT = "art/ia/great/";
  if (!starts_with(path, ArtVariant::PARTS_FOLDER)) return path;
  const std::string great = std::string(GREAT) + path.substr(ArtVariant::PARTS_FOLDER.size());
  return ArtVariant::is_packed(great) ? great : path;
}

Task<std::vector<TextureRef>> CardFigure::read_great(CardRef card) {
  std::vector<TextureRef> pictures;
  for (const Layer layer : {Layer::figure, Layer::ground}) {
    const TextureRef picture = ArtVariant::load_texture(path_of(card, layer, Detail::great));
    if (!picture) continue;
    pictures.push_back(picture);
    while (!picture->prepare(Texture::Pace::in_steps)) co_await next_frame();
  }
  co_return pictures;
}

CardFigure::CardFigure(CardRef card, Layer layer, Detail detail) : _card(card), _layer(layer), _detail(detail) {
  name = "CardFigure";
  pointer = Pointer::ignore;
  material = Fx::material("figure");
  _load();
}

void CardFigure::_load() {
  const std::string_view part = _layer == Layer::figure ? ArtVariant::PART_CHARACTER : ArtVariant::PART_BACKGROUND;
  const std::string path = path_of(_card, _layer, _detail);
  if (!path.empty())
    _texture = ArtVariant::load_texture(path);
  else if (!_card->empty())
    ArtVariant::when_part_ready(_card, part, *this, [this](const std::string&) {
      // The notice may come when a texture is already there; then nothing is loaded again.
      if (!_texture) _load();
    });
  redraw();
}

void CardFigure::set_width(float width) { set_size({width, width * RATIO}); }

void CardFigure::_set(std::string_view parameter, Material::Value value) {
  material->set(parameter, std::move(value));
  redraw();
}

void CardFigure::set_inks(const Inks& inks, float share) {
  for (size_t i = 0; i < inks.size(); ++i) _set("ink_" + std::to_string(i), inks[i]);
  set_inked(share);
}

void CardFigure::set_inked(float share) { _set("inked", share); }

void CardFigure::fade(const Sides& edges) {
  _set("fade_left", edges.left);
  _set("fade_right", edges.right);
  _set("fade_top", edges.top);
  _set("fade_bottom", edges.bottom);
}

void CardFigure::cut_foot(float share) { _set("foot", share); }

void CardFigure::glow_only(float from, const Rect& where) {
  // The material wants a center and half a size: a side from 0.2 to 0.6 gives 0.4 and 0.2.
  _set("glow_from", from);
  _set("glow_at", where.center());
  _set("glow_size", where.size / 2);
  material->blend = Blend::add;
}

void CardFigure::draw(Canvas& canvas) {
  if (_texture) canvas.picture(_texture, {{}, size()});
}

}  // namespace qm
