// A player's avatar: a glyph on a colored disc.
#pragma once

#include <string>

#include "core/player/cosmetics.h"
#include "scene/control.h"

namespace qm {

class AvatarView : public Control {
 public:
  explicit AvatarView(float side = 64);
  AvatarView& setup(const std::string& id, Color ring_color = {0, 0, 0, 0});
  const Avatar& spec() const { return Cosmetics::avatar_spec(avatar_id); }
  void draw(Canvas& canvas) override;
  void resized() override { set_pivot(size() / 2); }  // its motion may run already

  std::string avatar_id = std::string(Cosmetics::DEFAULT_ID);
  Color ring{0, 0, 0, 0};  // transparent: the glyph's color

 private:
  void _draw_coin(Canvas& canvas) const;
  Control* _art;  // clipped to the disc
};

}  // namespace qm
