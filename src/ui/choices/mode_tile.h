// One way to play, as a wide button: a bar in its color, its name, what it is, and a picture of it.
#pragma once

#include <string>

#include "core/catalogue/card_db.h"
#include "scene/widgets.h"

namespace qm {

class CardScene;

class ModeTile : public Button {
 public:
  static constexpr Vec2 LEAST{590, 134};  // two fill a line of the chooser, the odd one has a line of its own
  ModeTile(std::string title, std::string about, Color accent);
  // Behind the end of the text. `middle`: the point of the pictures' height that is centered.
  void show_scene(const Cards& cards, float middle = 0.3f);
  void show_row(const Cards& cards);  // small whole cards, each lighter than the one before
  void resized() override;

 private:
  void _light(bool on);
  void _place_row(const Rect& room);
  Column* _texts;
  CardScene* _scene = nullptr;
  Control* _row = nullptr;
};

}  // namespace qm
