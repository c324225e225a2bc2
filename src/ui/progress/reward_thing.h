// A reward as a thing that stands on its rail: coins, crystals, a pack. Ink until it is earned.
#pragma once

#include "base/json_fwd.h"
#include "scene/control.h"
#include "scene/picture.h"

namespace qm {

class RewardThing : public Control {
 public:
  explicit RewardThing(const Json& reward, bool earned = true);
  void draw(Canvas& canvas) override;

 private:
  const TextureRef _picture;
  const bool _earned;
};

}  // namespace qm
