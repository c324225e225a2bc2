// Chooses the look of the player's half of the board: a pattern, or a picture of the player's own. A choice applies at
// once.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "scene/widgets.h"

namespace qm {

class PictureQuestion;
class SideBackdrop;

class BoardSkinPicker : public Column {
 public:
  static constexpr Vec2 SWATCH{112, 98};  // the least size
  BoardSkinPicker();
  void rebuild();  // from the stored choice and the pictures that exist now
  void choose(const std::string& id);
  const std::string& selected() const { return _selected; }
  Signal<std::string> chosen;

  // The player's own pictures. Returns the refusal of BoardSkins::import_image, which the message line shows too.
  std::string add_picture(const std::string& path);
  void open_dialog();
  Label* message;

  Button* swatch(std::string_view id) const;  // null when there is none
  void set_preview_height(float least);
  void set_columns(int columns) { _grid->set_columns(columns); }

 private:
  class Preview;
  class Swatch;
  void _mark();
  Preview* _preview;
  Grid* _grid;
  PictureQuestion* _question = nullptr;
  std::map<std::string, Swatch*, std::less<>> _swatches;
  std::string _selected;
};

}  // namespace qm
