// One layer of a card's art, without its card: the figure that was cut out, or the ground behind it. The great moments
// let figures act alone. Where a card has no layers there is nothing to see.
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
  enum class Detail { usual, great };  // great: to fill a window; the few cards that do so have such pictures

  explicit CardFigure(CardRef card, Layer layer = Layer::figure, Detail detail = Detail::usual);
  bool has_art() const { return _texture != nullptr; }
  // Reads the pictures of a card that will fill the window, a little in each frame. They are there while they are held.
  static Task<std::vector<TextureRef>> read_great(CardRef card);
  static std::string great_file(const std::string& layer);  // of a layer's picture; itself when there is no larger one
  void set_width(float width);                              // its height follows from the picture
  static constexpr float RATIO = 936.0f / 640;

  // How it is shown; without shaders it keeps its own colours.
  using Inks = std::array<Color, 5>;  // from dark to bright
  void set_inks(const Inks& inks, float share = 1);
  void set_inked(float share);                    // how much of them
  void fade(const Sides& edges);                  // shares of the picture over which it fades out
  void cut_foot(float share);                     // leaves that much out below; the fade begins there
  void glow_only(float from, const Rect& where);  // just its brightest parts, as light; shares of the picture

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
