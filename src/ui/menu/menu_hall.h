// The painting behind a look of the menu, in place of the usual background. It covers the window around its middle, and
// is a wide or a tall one as the window is.
#pragma once

#include <string>
#include <string_view>

#include "scene/widgets.h"

namespace qm {

class MainMenu;

class MenuHall : public PictureBox {
 public:
  static constexpr Vec2 WIDE{1920, 1080}, TALL{1080, 1920};  // sizes of the paintings
  // `place`: a painting in assets/ui/menu, "stage". `night` lies over it toward its sides.
  static MenuHall& add_to(MainMenu& menu, std::string place, Color night = {0, 0, 0, 0});
  MenuHall(std::string place, Color night);

  bool tall() const { return size().y > size().x; }
  float zoom() const;           // of the painting in the window
  Vec2 at(Vec2 painted) const;  // where one of its points stands in the window
  void resized() override;
  void draw(Canvas& canvas) override;

 private:
  const std::string _place;
  const Color _night;
};

}  // namespace qm
