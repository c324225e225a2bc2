// The season pass as a shelf: the reward of every step on one rail, which is lit as far as the player has come.
#pragma once

#include "base/json_fwd.h"
#include "scene/containers.h"

namespace qm {

class PassTrack : public Scroll {
 public:
  static constexpr float NODE = 136, LINK = 22;
  explicit PassTrack(const Json& pass);
  void resized() override;  // scrolls the next step to the middle

 private:
  class Rail;
  class Dot;
  const int _next;
  Rail* _rail;
};

}  // namespace qm
