// The painting behind a menu look, in place of the usual background. It covers the window, centered, and has a wide and
// a tall version.
#pragma once

#include <string>
#include <string_view>

#include "scene/widgets.h"

namespace qm {

class MainMenu;

class MenuHall : public PictureBox {
 public:
  static constexpr Vec2 WIDE{1920, 1080}, TALL{1080, 1920};  // sizes of the paintings
  // `place`: a painting in assets/ui/menu, such as "stage". `night`: a color that darkens its sides.
  static MenuHall& add_to(MainMenu& menu, std::string place, Color night = {0, 0, 0, 0});
  MenuHall(std::string place, Color night);

  bool tall() const { return size().y > size().x; }
  float zoom() const;           // scale of the painting
  Vec2 at(Vec2 painted) const;  // window position of a point of the painting
  void resized() override;
  void draw(Canvas& canvas) override;

 private:
  const std::string _place;
  const Color _night;
};

}  // namespace qm
