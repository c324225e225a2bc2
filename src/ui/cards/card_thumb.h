// A ready-made picture of a card in a long list. It is decoded only while it is near the screen, a few each frame.
#pragma once

#include <string>

#include "core/catalogue/card_def.h"
#include "core/player/card_look.h"
#include "scene/widgets.h"

namespace qm {

class CardThumb : public Control {
 public:
  static constexpr float NEAR = 0.6f, FAR = 2;  // in screen heights: where pictures are loaded, and dropped
  static constexpr int CHECK_EVERY = 6;         // frames between two checks of its position
  static constexpr int PER_FRAME = 6;           // pictures decoded in one frame, of all cards together

  CardThumb();
  CardThumb& setup(CardRef card, Color color, Vec2 box, const std::optional<Look>& look = std::nullopt);
  bool has_picture() const { return _picture.alive(); }
  Signal<> unavailable;  // there will be no picture; sent once

  void entered() override;
  void update(double dt) override;

 private:
  bool _within(float screens) const;
  void _load();
  bool _show(const std::string& path);
  void _drop();
  void _wait_for_art();
  void _give_up();

  std::string _key;
  Color _tint{1, 1, 1};
  Ref<Control> _waiting, _picture;
  bool _asked = false, _looked = false, _gave_up = false;
};

}  // namespace qm
