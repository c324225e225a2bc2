// A card back or an avatar in the wardrobe. What the player has not earned yet is dark and says from which level on.
#pragma once

#include <string>

#include "scene/widgets.h"

namespace qm {

class WardrobeTile : public Button {
 public:
  WardrobeTile(std::string kind, std::string id);  // kind: "back" or "avatar"
  void set_open(bool open);
  static void draw_shelves(Canvas& canvas, const Control& tiles);  // sunk into the panel, a rail for each line of them
  void shake();                                                    // a closed one that was pressed

  const std::string kind, id;

 private:
  void _fit_label();
  Control* _art;
  Label* _label;
  Panel* _lock = nullptr;
};

}  // namespace qm
