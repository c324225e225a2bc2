// One layer of a card's art without the card: the figure, or the background behind it. The great moments of a match let
// figures act alone. A card without layers shows nothing here.
#pragma once

#include <array>
#include <vector>

#include "base/task.h"
#include "core/catalogue/card_def.h"
#include "scene/widgets.h"

namespace qm {

class CardFigure : public Control {
 public:
  enum class Layer { figure, ground };
  enum class Detail { usual, great };  // great: to fill a window; only the few cards that do have such pictures

  explicit CardFigure(CardRef card, Layer layer = Layer::figure, Detail detail = Detail::usual);
  bool has_art() const { return _texture != nullptr; }
  // Loads the pictures of a card that will fill the window, a little in each frame. They stay loaded while the caller
  // holds them.
  static Task<std::vector<TextureRef>> read_great(CardRef card);
  static std::string great_file(const std::string& layer);  // the layer's larger file, or `layer` itself
  void set_width(float width);                              // its height follows from the picture
  static constexpr float RATIO = 936.0f / 640;

  // Appearance; without shaders the figure keeps its own colors.
  using Inks = std::array<Color, 5>;  // from dark to bright
  void set_inks(const Inks& inks, float share = 1);
  void set_inked(float share);                    // how far the inks replace the colors
  void fade(const Sides& edges);                  // shares of the picture over which it fades out
  void cut_foot(float share);                     // cuts off this share at the bottom; the fade begins there
  void glow_only(float from, const Rect& where);  // draws only the brightest parts, as light; in shares of the picture

  void draw(Canvas& canvas) override;

 private:
  void _load();
  void _set(std::string_view parameter, Material::Value value);
  const CardRef _card;
  const Layer _layer;
  const Detail _detail;
  TextureRef _texture;
};

}  // namespace qm
