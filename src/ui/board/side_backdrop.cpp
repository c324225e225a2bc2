/*
 * Shows a board skin through one of two stacked children: a picture for image skins, a color box
 * for patterns. The box is painted by a shader material, or in one plain color when shaders are
 * off.
 */
#include "ui/board/side_backdrop.h"

#include "core/player/board_skins.h"
#include "ui/toolkit/fx.h"

namespace qm {

SideBackdrop::SideBackdrop() {
  pointer = Pointer::ignore;
  clip = Clip::rect;
  cover();
  _pattern = &add<ColorBox>();
  _picture = &add<PictureBox>(nullptr, PictureBox::Mode::cover);
  for (Control* part : {static_cast<Control*>(_pattern), static_cast<Control*>(_picture)}) {
    part->pointer = Pointer::ignore;
    part->cover();
    part->hide();
  }
  hide();
}

void SideBackdrop::set_skin(std::string_view id) {
  constexpr float CORNER = 8;
  skin = BoardSkins::sanitize(std::string(id));
  set_visible(skin != BoardSkins::NONE);
  // Both are hidden first, so nothing of the previous skin stays when the kind changes or no skin
  // is chosen.
  _pattern->hide(), _picture->hide();
  if (skin == BoardSkins::NONE) return;
  const BoardSkin& look = BoardSkins::spec(skin);
  if (BoardSkins::is_image(skin)) {
    _picture->set_texture(Texture::load(BoardSkins::image_file(skin)));
    _picture->set_alpha(look.opacity);
    _picture->set_visible(_picture->texture() != nullptr);
    return;
  }
  _pattern->show();
  if (!Fx::shaders_on()) {
    // Without the material the box shows its plain color, and resized() has nothing to update.
    _pattern->material = nullptr;
    _pattern->set_color(look.b.with_alpha(look.b.a * look.opacity));
    return;
  }
  _pattern->set_color({1, 1, 1});
  _pattern->material = Fx::material("board_pattern");
  _pattern->material->set("pattern", BoardSkins::pattern_index(skin));
  _pattern->material->set("colour_a", look.a);
  _pattern->material->set("colour_b", look.b);
  _pattern->material->set("opacity", look.opacity);
  _pattern->material->set("cell_px", static_cast<float>(look.cell));
  _pattern->material->set("corner_px", CORNER);
  // The material needs the current size now, as no resize need follow a change of skin.
  resized();
}

void SideBackdrop::resized() {
  if (_pattern->material) _pattern->material->set("rect_size", size());
}

}  // namespace qm
