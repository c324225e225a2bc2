// The emblems of the menu's entries, drawn in lines: crossed swords, a coin, a book.
#pragma once

#include <string>
#include <string_view>

#include "scene/control.h"

namespace qm {

class MenuTable {
 public:
  // Around `at`, one `unit` far to each side, in a single colour. An entry without one of its own has two cards.
  static void draw_emblem(Canvas& canvas, std::string_view entry, Vec2 at, float unit, Color ink);

  // One emblem in the middle of its box
  class Emblem : public Control {
   public:
    explicit Emblem(std::string of_entry = "", Color in_ink = {1, 1, 1});
    std::string entry;
    Color ink;
    void draw(Canvas& canvas) override;
  };
};

}  // namespace qm
