// A card as one flat picture that leans toward the pointer, with foil and a glare: for any control that a screen can
// build. It is drawn once; later changes of it do not show.
#pragma once

#include <functional>
#include <memory>

#include "cardkit/card_geometry.h"
#include "scene/control.h"

namespace qm {

class PictureBox;
class Viewport;

class TiltOverlay : public Control {
 public:
  static constexpr float MARGIN = 0.08f;  // room on each side, as a share of the card
  static constexpr float EASE_RATE = 14;  // a second
  static constexpr float MAX_ANGLE = 11;  // degrees
  static constexpr int RENDER_SCALE = 2;  // pixels of its picture for each that is shown
  static constexpr int LAYER = 30;

  TiltOverlay(Vec2 card_size, const std::function<std::unique_ptr<Control>()>& make_card, float foil_strength = 0);
  const Vec2 card_size;
  bool follow = true;      // toward the pointer; false: back to flat
  Signal<> ready_to_show;  // in the third frame, when its picture is there
  Vec2 lean() const { return _lean; }

  void update(double dt) override;

 private:
  Viewport* _stage;
  PictureBox* _picture;
  Vec2 _lean;  // the pointer's distance from the middle, in halves of the card
  int _frames = 0;
};

}  // namespace qm
