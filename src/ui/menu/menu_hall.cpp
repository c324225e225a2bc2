/*
 * Shows one painting across the whole window, swaps between its wide and tall version as the
 * window's shape changes, and darkens the sides if asked. zoom and at repeat the covering,
 * centered placement as numbers, so that other things can be put on points of the painting.
 */
#include "ui/menu/menu_hall.h"

#include <algorithm>
#include <utility>

#include "ui/menu/main_menu.h"
#include "ui/scenery/ambient.h"

namespace qm {

MenuHall& MenuHall::add_to(MainMenu& menu, std::string place, Color night) {
  menu.background->clear();
  menu.motes->hide();  // every hall has lights of its own
  auto& hall = menu.background->add<MenuHall>(std::move(place), night);
  hall.cover();
  menu.subtitle->override_color("outline_color", {0, 0, 0, 0.75f});  // it stands on a picture now
  menu.subtitle->override_number("outline_size", 5);
  return hall;
}

MenuHall::MenuHall(std::string place, Color night)
    : PictureBox(nullptr, Mode::cover), _place(std::move(place)), _night(night) {
  name = "MenuHall";
  pointer = Pointer::ignore;
}

void MenuHall::resized() {
  // Without a size the shape is unknown, and tall() would pick the wide version.
  if (size().x <= 0 || size().y <= 0) return;
  set_texture(Texture::load("assets/ui/menu/" + _place + (tall() ? "_tall" : "") + ".webp"));
}

void MenuHall::draw(Canvas& canvas) {
  constexpr float REACH = 0.36f;  // of the width, from each side
  PictureBox::draw(canvas);
  if (_night.a == 0) return;
  const Color gone = _night.with_alpha(0);
  for (const float edge : {0.0f, size().x}) {
    // Mirrors the reach: a width of 1000 gives 360 from the left edge and 640 from the right.
    const float inner = edge + (size().x - 2 * edge) * REACH;
    canvas.polygon({{edge, 0}, {inner, 0}, {inner, size().y}, {edge, size().y}}, {_night, gone, gone, _night});
  }
}

float MenuHall::zoom() const {
  const Vec2 painting = tall() ? TALL : WIDE;
  // The larger ratio covers both directions: 1920 by 1200 gives 1.11, and the painting's sides are
  // cut off.
  return std::max(size().x / painting.x, size().y / painting.y);
}

Vec2 MenuHall::at(Vec2 painted) const { return size() / 2 + (painted - (tall() ? TALL : WIDE) / 2) * zoom(); }

}  // namespace qm
