#include "ui/board/fan_layout.h"

#include <algorithm>

#include "core/presentation/presentation_tokens.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

float fan_token(std::string_view key) { return static_cast<float>(PresentationTokens::num(key)); }

// How far a card rises as it grows about its middle, so that its lower edge stays in place.
float rise_of(float scale) {
  return (scale - 1) * FanLayout::CARD.y * FanLayout::own_scale() * 0.5f + FanLayout::sink();
}

}  // namespace

// Sizes

float FanLayout::rest_scale() { return fan_token("hand.own.scale"); }
float FanLayout::card_scale() { return fan_token("hand.rival.scale"); }
FanStyle FanLayout::own_style() {
  return {fan_token("hand.own.spread"), fan_token("hand.own.tilt"), fan_token("hand.own.drop")};
}
FanStyle FanLayout::resting_style() { return TouchKit::is_phone() ? own_style() : OWN_STYLE; }
FanStyle FanLayout::rival_style() {
  return {fan_token("hand.rival.spread"), -fan_token("hand.rival.tilt"), -fan_token("hand.rival.drop")};
}
float FanLayout::own_scale() { return rest_scale() * TouchKit::hand_boost(); }
Vec2 FanLayout::card_size() { return CARD * card_scale(); }
Vec2 FanLayout::own_card_size() { return CARD * own_scale(); }
// On touch screens the hand lies lower and rises when touched; on phones it always shows whole cards.
float FanLayout::own_height() {
  if (TouchKit::is_phone()) return own_card_size().y;
  return TouchKit::is_touch() ? own_card_size().y * REST_SHOWN : fan_token("hand.own.band");
}
float FanLayout::rival_height() {
  return TouchKit::is_touch() ? card_size().y * RIVAL_SHOWN : fan_token("hand.rival.band");
}
float FanLayout::sink() {
  return TouchKit::grows() ? own_card_size().y * (1 - REST_SHOWN) + fan_token("hand.own.drop") : 0;
}

// The raised fan

float FanLayout::fan_scale() { return fan_token(TouchKit::is_touch() ? "hand.fan.scale_touch" : "hand.fan.scale"); }
float FanLayout::hover_scale() {
  return fan_token(TouchKit::is_touch() ? "hand.hover.scale_touch" : "hand.hover.scale");
}
float FanLayout::fan_lift() { return rise_of(fan_scale()); }
float FanLayout::hover_lift() {
  constexpr float ABOVE = 14;
  return rise_of(fan_scale() * hover_scale()) + ABOVE;
}

// Places

// Crowded cards shrink with the distance between them, so that none covers its neighbour's numbers.
float FanLayout::crowding(int count, float width) {
  constexpr float LEAST = 0.5f;
  const float row = 1 + resting_style().spread * static_cast<float>(std::max(count, 1) - 1);
  return std::clamp(width / (own_card_size().x * row), LEAST, 1.0f);
}

std::vector<FanSpot> FanLayout::layout(int count, float width, float card_width) {
  return layout(count, width, card_width, rival_style());
}

std::vector<FanSpot> FanLayout::layout(int count, float width, float card_width, const FanStyle& style) {
  std::vector<FanSpot> spots;
  if (count <= 0) return spots;
  const float last = static_cast<float>(count - 1), middle = last / 2;
  float step = card_width * style.spread;
  if (count > 1) step = std::min(step, std::max((width - card_width) / last, MIN_STEP));
  const float left = (width - step * last - card_width) / 2;
  const float openness = std::min(static_cast<float>(count) / FULL_HAND, 1.0f);
  for (int i = 0; i < count; ++i) {
    const float t = count == 1 ? 0 : (static_cast<float>(i) - middle) / std::max(middle, 0.5f);
    spots.push_back({left + step * static_cast<float>(i), style.drop * t * t * openness, style.tilt * t * openness});
  }
  return spots;
}

std::vector<FanPose> FanLayout::hover_offsets(int count, int hovered, bool reduced, bool fan_hot) {
  std::vector<FanPose> poses(std::max(count, 0));
  const bool lifts = hovered >= 0 && hovered < count;
  const std::vector<double>& push = PresentationTokens::list("hand.hover.push");
  const float reach = TouchKit::is_touch() ? fan_token("hand.hover.push_touch") : 1;
  for (int i = 0; i < count; ++i) {
    FanPose& pose = poses[i];
    if (fan_hot || lifts) {
      pose.scale = reduced ? 1 : fan_scale();
      pose.dy = reduced ? -sink() : -fan_lift();
    }
    if (!lifts) continue;
    const int away = std::abs(i - hovered);
    if (away == 0 && reduced) {
      pose.dy = -(REDUCED_LIFT + sink());
    } else if (away == 0) {
      pose = {0, -hover_lift(), fan_scale() * hover_scale(), true};
    } else if (away <= PUSHED_NEIGHBOURS && !reduced) {
      pose.dx = static_cast<float>(push[away - 1]) * reach * (i < hovered ? -1.0f : 1.0f);
    }
  }
  return poses;
}

std::vector<double> FanLayout::flight_plan(int count) {
  std::vector<double> starts;
  for (int i = 0; i < count; ++i) starts.push_back(i * FLIGHT_STAGGER);
  return starts;
}

}  // namespace qm
