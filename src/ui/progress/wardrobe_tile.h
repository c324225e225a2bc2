// A card back or an avatar in the wardrobe. A locked one is dark and names the level that unlocks it.
#pragma once

#include <string>

#include "scene/widgets.h"

namespace qm {

class WardrobeTile : public Button {
 public:
  WardrobeTile(std::string kind, std::string id);  // kind: "back" or "avatar"
  void set_open(bool open);
  static void draw_shelves(Canvas& canvas, const Control& tiles);  // sunk into the panel, with a rail for each row
  void shake();                                                    // after a press on a locked one

  const std::string kind, id;

 private:
  void _fit_label();
  Control* _art;
  Label* _label;
  Panel* _lock = nullptr;
};

}  // namespace qm
