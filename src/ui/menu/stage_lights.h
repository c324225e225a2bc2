// The lights of the menu's theatre: footlights along the lip of the stage, the dark pit before it, and two limelights
// from above that can follow an actor.
#pragma once

#include <optional>
#include <vector>

#include "scene/control.h"

namespace qm {

class StageLights : public Control {
 public:
  StageLights();
  struct Places {
    float lip = 0;              // height of the stage's edge
    float box = 0;              // width of the gap without footlights in the middle
    std::vector<float> actors;  // x of each actor, who throws a shadow
    float floor = 0;            // height of these shadows
    bool operator==(const Places&) const = default;
  };
  void set_places(const Places& places);
  void turn_off();
  void turn_on();                           // the footlights from the middle outward, then the limelights
  void follow(std::optional<float> actor);  // empty: they cross over the middle
  void draw(Canvas& canvas) override;

 private:
  class Limelight;
  std::vector<float> _footlights() const;  // from the middle outward, left and right in turn
  void _draw_pit(Canvas& canvas) const;

  Places _places;
  Limelight* _limelights[2];
  float _lit = 1;  // share of the footlights
};

}  // namespace qm
