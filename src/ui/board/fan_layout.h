// Where the cards of a hand lie: sizes, places, tilts and the poses of a raised fan, worked out from the presentation
// tokens and the number of cards. HandFan inherits all of it.
#pragma once

#include <vector>

#include "base/geometry.h"

namespace qm {

struct FanStyle {
  float spread = 0.8f;  // between the left edges of neighbours, as a share of a card's width
  float tilt = 8;       // degrees of the outermost card of a full hand, clockwise
  float drop = 6;       // extra drop of that card, in pixels
};
struct FanSpot {                 // a card at rest
  float x = 0, y = 0, tilt = 0;  // left edge, offset from the row's top, degrees
};
struct FanPose {  // added to the card's place at rest
  float dx = 0, dy = 0, scale = 1;
  bool straighten = false;
  bool resting() const { return dx == 0 && dy == 0 && scale == 1 && !straighten; }
};

class FanLayout {
 public:
  static constexpr int FULL_HAND = 8, PUSHED_NEIGHBOURS = 3;
  static constexpr Vec2 CARD{148, 218};
  static constexpr float REST_SHOWN = 0.52f, RIVAL_SHOWN = 0.62f, RIVAL_TOP = 8, BADGE_ROOM = 56, REDUCED_LIFT = 30,
                         CARD_SCALE = 0.7052f, MIN_STEP = 4;
  static constexpr double FLIGHT_STAGGER = 0.12;
  static constexpr FanStyle OWN_STYLE{1.13f, 8, 16}, RIVAL_STYLE{0.8f, -8, -14};

  // Sizes
  static float rest_scale();
  static float card_scale();  // of a rival card
  static FanStyle own_style();
  static FanStyle resting_style();  // of the player's hand
  static FanStyle rival_style();
  static float own_scale();
  static Vec2 card_size();
  static Vec2 own_card_size();
  static float own_height();
  static float rival_height();
  static float sink();  // how far the hand lies below the screen's edge on touch devices

  // A raised fan, and the card that is lifted out of it
  static float fan_scale();
  static float hover_scale();
  static float fan_lift();
  static float hover_lift();

  static float crowding(int count, float width);  // the scale of the player's cards when so many lie there
  static std::vector<FanSpot> layout(int count, float width, float card_width);  // in the rival's style
  static std::vector<FanSpot> layout(int count, float width, float card_width, const FanStyle& style);
  static std::vector<FanPose> hover_offsets(int count, int hovered, bool reduced, bool fan_hot = false);
  static std::vector<double> flight_plan(int count);  // seconds until each of `count` cards starts to fly
};

}  // namespace qm
