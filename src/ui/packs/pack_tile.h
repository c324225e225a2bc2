// One kind of pack on the shop's counter. Packs that the player owns lean behind it; beside it are its name, its price
// and the buttons to open it.
#pragma once

#include <functional>
#include <string>

#include "scene/widgets.h"

namespace qm {

class PackStage3D;
class PackView;

class PackTile : public Control {
 public:
  static constexpr int MOST_BEHIND = 3;

  PackTile(std::string kind, std::function<void(bool from_stock)> open);
  const std::string kind;
  Button *buy, *stock;

  void refresh(bool may_open);  // price and stock as they are now
  void rest(int place);         // now and then light passes over it; `place`: index on the counter, for the delay
  void resized() override;
  void draw(Canvas& canvas) override;

 private:
  int _price() const;
  Rect _pack_rect() const;
  Control *_light, *_mirror;
  void _set_up_stage(const std::string& finish);
  PackView *_behind[MOST_BEHIND], *_reflection, *_pack;
  PackStage3D* _stage = nullptr;  // in place of the flat pack
  PictureBox* _mirrored = nullptr;
  Column* _texts;
  Button* _pack_itself;  // a press on a pack that the player owns opens it
};

}  // namespace qm
