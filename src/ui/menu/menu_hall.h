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
  static constexpr Vec2 WIDE{1920, 1080}, TALL{1080, 1920};    // sizes of the paintings
  static MenuHall& add_to(MainMenu& menu, std::string place);  // "stage": a painting in assets/ui/menu
  explicit MenuHall(std::string place);

  bool tall() const { return size().y > size().x; }
  float zoom() const;           // of the painting in the window
  Vec2 at(Vec2 painted) const;  // where one of its points stands in the window
  void resized() override;

 private:
  const std::string _place;
};

}  // namespace qm
