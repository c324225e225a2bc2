/*
 * Computes the places on the table from the slot layout and fits a camera to them. Lane widths and
 * gaps add up to the content width, from which slot_x() derives the positions that lane centers,
 * corners and lookups build on. camera_pose() then projects the corners to find its distance and
 * target. Nothing is stored, but the gaps read the presentation tokens at every call.
 */
#include "ui/table/board3d_layout.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "core/presentation/presentation_tokens.h"

namespace qm {

namespace {

constexpr Vec3 UP{0, 1, 0};

// A token as a share of its usual value, since the flat board's tokens are in pixels.
float tuned(std::string_view key, float least, float most) {
  // The token must exist and its usual value must not be zero. A usual 8 that is now set to 12
  // gives 1.5, before clamping.
  const double usual = PresentationTokens::token(key)->number;
  return std::clamp(static_cast<float>(PresentationTokens::num(key) / usual), least, most);
}

}  // namespace

// ----- Sizes

float Board3DLayout::cell_gap() { return CELL_GAP * tuned("arena.slot.gap", 0, 6); }
float Board3DLayout::lane_gap() { return LANE_GAP * tuned("arena.lane.gap", 0.7f, 4); }

// Larger than its slot: a card's outline fills 0.84 of the room it is drawn in, and its name has to be read.
Vec2 Board3DLayout::card() {
  constexpr float DRAWN = 1.185f;
  return CARD * (DRAWN * static_cast<float>(PresentationTokens::num("arena.card.scale")));
}

float Board3DLayout::lane_width(const Layout& layout, int lane) {
  // Three slots with the usual gap give 3 + 2 * 0.09 = 3.18. A lane without slots gets 0, not a
  // negative gap.
  const int slots = BoardLayout::slots_in(layout, lane);
  return static_cast<float>(slots) * CARD.x + static_cast<float>(std::max(slots - 1, 0)) * cell_gap();
}

float Board3DLayout::content_width(const Layout& layout) {
  float width = static_cast<float>(std::max(layout.locations - 1, 0)) * lane_gap();
  for (int lane = 0; lane < layout.locations; ++lane) width += lane_width(layout, lane);
  return width;
}

// ----- Places

float Board3DLayout::slot_x(const Layout& layout, int slot) {
  if (!layout.holds(slot)) return 0;
  // Three lanes of three slots span 3 * 3.18 + 2 * 0.7 = 10.94 with the usual gaps, so the first
  // slot lies at -5.47 + 0.5 = -4.97.
  float left = -content_width(layout) / 2;
  for (int lane = 0; lane < layout.lane(slot); ++lane) left += lane_width(layout, lane) + lane_gap();
  return left + CARD.x / 2 + static_cast<float>(layout.column(slot)) * (CARD.x + cell_gap());
}

Vec3 Board3DLayout::lane_center(const Layout& layout, int lane) {
  const SlotRange slots = layout.lane_slots(lane);
  if (slots.count == 0) return {0, 0, 0};
  return {(slot_x(layout, slots[0]) + slot_x(layout, slots[slots.count - 1])) / 2, 0, 0};
}

std::vector<Vec3> Board3DLayout::corners(const Layout& layout) {
  std::vector<Vec3> points;
  for (const int side : {FOE, OWN})
    for (int slot = 0; slot < layout.size; ++slot)
      for (const Vec2 corner : {Vec2{-1, -1}, Vec2{1, -1}, Vec2{1, 1}, Vec2{-1, 1}})
        points.push_back(slot_center(layout, side, slot) + Vec3(corner.x * CARD.x, 0, corner.y * CARD.y) / 2.0f);
  return points;
}

// ----- Under a point

std::optional<Board3DLayout::Slot> Board3DLayout::slot_at(const Layout& layout, Vec3 point) {
  // Half a gap on either side lets neighbours in a lane meet, and on the border the lower slot
  // wins. Depth gets no such allowance, which leaves the strip between the rows to header_at().
  const float reach = (CARD.x + cell_gap()) / 2;
  for (const int side : {FOE, OWN}) {
    if (std::abs(point.z - row_z(side)) > CARD.y / 2) continue;
    for (int slot = 0; slot < layout.size; ++slot)
      if (std::abs(point.x - slot_x(layout, slot)) <= reach) return Slot{side, slot};
  }
  return std::nullopt;
}

int Board3DLayout::header_at(const Layout& layout, Vec3 point) {
  if (std::abs(point.z) > ROW_GAP / 2) return -1;
  for (int lane = 0; lane < layout.locations; ++lane)
    if (std::abs(point.x - lane_center(layout, lane).x) <= (lane_width(layout, lane) + lane_gap()) / 2) return lane;
  return -1;
}

std::optional<Vec3> Board3DLayout::ray_plane(const Ray3D& ray, float height) {
  constexpr float PARALLEL = 1e-6f;
  if (std::abs(ray.direction.y) < PARALLEL) return std::nullopt;
  const float way = (height - ray.origin.y) / ray.direction.y;
  // The plane lies behind the ray's origin.
  if (way < 0) return std::nullopt;
  return ray.origin + ray.direction * way;
}

// ----- Camera

Vec3 Board3DLayout::view_direction(float pitch) {
  // 0 looks level toward the far side, 90 straight down. The pitch must stay between them:
  // project() crosses this direction with UP, and camera_pose() divides by its sine.
  return {0, -std::sin(glm::radians(pitch)), -std::cos(glm::radians(pitch))};
}

Vec2 Board3DLayout::project(Vec3 point, Vec3 camera, Vec3 target, float fov, float aspect) {
  constexpr float OUTSIDE = 1000, LEAST_DEPTH = 0.0001f;
  const Vec3 forward = glm::normalize(target - camera), right = glm::normalize(glm::cross(forward, UP)),
             up = glm::cross(right, forward), way = point - camera;
  const float depth = glm::dot(way, forward), half = std::tan(glm::radians(fov) / 2);
  // Keeps the division below away from zero, and the far value fails the test in camera_pose(), so
  // a point behind the camera counts as not fitting.
  if (depth <= LEAST_DEPTH) return {OUTSIDE, OUTSIDE};
  return {glm::dot(way, right) / depth / (half * aspect), glm::dot(way, up) / depth / half};
}

// Finds by bisection the nearest place that sees everything, then moves the target to center the board in the free
// room, and repeats both.
Board3DLayout::Pose Board3DLayout::camera_pose(const Layout& layout, float aspect, float fov, float pitch,
                                               Bands bands) {
  constexpr int PASSES = 4, HALVES = 40;
  constexpr float NEAREST = 1, FARTHEST = 400;
  std::vector<Vec3> points = corners(layout);
  // These two points also keep the list filled for a layout without slots, as points[0] is read
  // below.
  for (const float side : {-1.0f, 1.0f}) points.push_back({side * side_reach(layout), 0, 0});
  // The count is taken first because the loop appends to the list it reads.
  for (size_t i = 0, count = points.size(); i < count; ++i) points.push_back(points[i] + UP * LIFT_MARGIN);

  // The picture is 2 high in these units, so bands count double: a top band of 0.1 gives 1 - 0.2 -
  // 0.012 = 0.788.
  const float widest = 1 - FIT_MARGIN, highest = 1 - 2 * bands.top - FIT_MARGIN,
              lowest = -1 + 2 * bands.bottom + FIT_MARGIN;
  const Vec3 way = view_direction(pitch);
  Vec3 target{0, 0, 0};
  float distance = FARTHEST;
  const auto seen = [&](Vec3 point, float from) { return project(point, target - way * from, target, fov, aspect); };
  const auto fits = [&](float from) {
    return std::all_of(points.begin(), points.end(), [&](Vec3 point) {
      const Vec2 at = seen(point, from);
      return std::abs(at.x) <= widest && at.y <= highest && at.y >= lowest;
    });
  };
  for (int pass = 0; pass < PASSES; ++pass) {
    // `far` only ever takes distances that fit and `near` those that don't, so the result is
    // `far`, which stays close to FARTHEST if nothing fits.
    float near = NEAREST, far = FARTHEST;
    for (int i = 0; i < HALVES; ++i) {
      const float middle = (near + far) / 2;
      (fits(middle) ? far : near) = middle;
    }
    distance = far;
    float low = seen(points[0], distance).y, high = low;
    for (const Vec3 point : points) {
      const float y = seen(point, distance).y;
      low = std::min(low, y), high = std::max(high, y);
    }
    const float off = (low + high) / 2 - (lowest + highest) / 2;
    // Turns the error in the picture into a way along the table, which the pitch shortens in view.
    // An error of 0.1 at distance 20 with the usual camera moves the target 0.1 * 20 * 0.268 /
    // 0.899, about 0.6, to the far side. Perspective makes this approximate, hence the passes.
    target.z -= off * distance * std::tan(glm::radians(fov) / 2) / std::sin(glm::radians(pitch));
  }
  return {target - way * distance, target, fov, pitch};
}

}  // namespace qm
